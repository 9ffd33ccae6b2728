#pragma once
// The bits of a date format: how DateToStringFormat writes a date. Family files keep such a number, 0 for the
// file's own. Of a part that spans several bits the entries count up from its lowest one.

namespace DateBits {
enum : int {
    DayFirst = 0x01,
    Order = 0x07,  // all of the order
    YearOnly = 0x04,
    MonthNumber = 0x08,
    Separator = 0x30,  // blank / - .
    FirstSeparator = 0x10,
    PointSeparator = 0x30,
    ShortMonth = 0x40,  // of a number: two digits
    TwoDigitDay = 0x80,
    ShortWords = 0x100,  // "Abt" for "About"
    UpperWords = 0x200,
    LowerWords = 0x400,
    Exchange = 0x800,      // 5 MAR 1850, whatever the other bits say
    RangePrefix = 0x3000,  // nothing, "Between", "Bet."
    RangeWord = 0xC000,    // - and to &
    BetweenAnd = 0x5000,   // the first word of both
    Words = ShortWords | UpperWords | LowerWords,
    Brief = ShortMonth | ShortWords,  // Abt Mar 5, 1850
};
// Which entry of a part that spans several bits.
constexpr int Entry(int format, int part) { return (format & part) / (part & -part); }
}  // namespace DateBits
