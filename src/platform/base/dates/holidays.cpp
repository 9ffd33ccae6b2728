/*
 * Turns the bytes of a holiday list into months, days and texts for one year. Holidays_Read
 * decodes the bytes and cuts each line at its first two colons. The middle part goes to DateIn for
 * a fixed day, or to WeekdayIn for a counted weekday. Both answer DateEmpty for a rule that
 * doesn't work out, and the line is skipped. The pieces are views into one decoded string, which
 * must not change during the loop.
 */
#include "platform/base/dates/holidays.h"

#include <algorithm>

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// Takes what stands before the separator off the text. Empty when there is no separator.
std::u16string_view TakeUntil(std::u16string_view& text, char16_t separator) {
    const std::size_t end = text.find(separator);
    // The text is left untouched here, so a loop that calls this must be sure of a separator.
    if (end == text.npos) return {};
    const std::u16string_view taken = text.substr(0, end);
    text.remove_prefix(end + 1);
    return taken;
}

bool Begins(std::u16string_view text, std::u16string_view with) {
    return String_Convert(text.substr(0, with.size()), CharUpper) == String_Convert(with, CharUpper);
}

DateValue DateIn(int year, std::u16string_view day_and_month, const FamilyFile* file) {
    const auto [date, error] = DateFromString(file, day_and_month);
    DateValue day = DateSet(year, DateGetMonth(date), DateGetDay(date), DatePlain);
    // A rule that brings its own year is refused, as is a day that this year lacks, such as 29
    // February in 2023.
    return error || DateIsLDS(date) || DateGetYear(date) || DateValidate(day) ? DateEmpty : day;
}

// "2-Sun-May"
DateValue WeekdayIn(int year, std::u16string_view rule, const FamilyFile* file) {
    const std::u16string_view ordinal = TakeUntil(rule, u'-'), weekday = TakeUntil(rule, u'-');
    if (ordinal.empty() || weekday.empty()) return DateEmpty;
    // Only the month is wanted; the "1-" makes it a day that DateIn can read.
    const int month = DateGetMonth(DateIn(year, u"1-" + std::u16string(rule), file));
    std::vector<int> days;
    for (int day = 1; day <= DateLastDayOfMonth(month, year); ++day)
        if (Begins(weekday,
                   DateDayString(DateDayOfWeek(DateSet(year, month, day, DatePlain)), true).substr(0, 3)))
            days.push_back(day);
    // "4-Thursday-Nov" in 2024 collects 7, 14, 21 and 28 and takes the fourth, 28. Only the first
    // character of the number is read, and one beyond the list, such as 5 here, gives DateEmpty.
    const int which = Begins(ordinal, u"last") ? static_cast<int>(days.size()) : ordinal[0] - u'0';
    return which >= 1 && which <= std::ssize(days) ? DateSet(year, month, days[which - 1], DatePlain)
                                                   : DateEmpty;
}

}  // namespace

std::vector<Holiday> Holidays_Read(std::string_view bytes, int year, const FamilyFile* file) {
    // Left in place, the mark would become part of the first keyword, which then wouldn't be
    // recognized.
    if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
    std::u16string all = ToUtf16(bytes);
    // Bytes that don't survive the way to UTF-16 and back weren't UTF-8.
    if (ToUtf8(all) != bytes) all = FromWindows(bytes);
    // Gives the last line an end, too. Without it TakeUntil would take nothing from that line, and
    // the loop below would never finish.
    all += u'\n';

    std::vector<Holiday> holidays;
    for (std::u16string_view rest = all; !rest.empty();) {
        std::u16string_view line = TakeUntil(rest, u'\n');
        if (line.ends_with(u'\r')) line.remove_suffix(1);
        const std::u16string_view keyword = TakeUntil(line, u':'), rule = TakeUntil(line, u':');
        if (rule.empty()) continue;
        // Begins compares only the start, hence the check of the length for DATE.
        const DateValue date = keyword.size() == 4 && Begins(keyword, u"DATE") ? DateIn(year, rule, file)
                               : Begins(keyword, u"DAY")                       ? WeekdayIn(year, rule, file)
                                                                               : DateEmpty;
        if (const int month = DateGetMonth(date))
            holidays.push_back({month, std::max(1, DateGetDay(date)), std::u16string(line)});
    }
    return holidays;
}
