/*
 * Writes dates as English text and reads such text back. DateToString gets a format number and
 * hands it to DateToStringFormat, which joins day, month and year with spaces. DateFromString
 * splits at spaces and matches words against the short names from DateMonthString, so both
 * directions depend on one month table.
 */
#include <array>
#include <vector>

#include "platform/base/date.h"
#include "platform/base/locale.h"

namespace {

constexpr std::array<std::u16string_view, 12> kMonths = {
    u"January", u"February", u"March",     u"April",   u"May",      u"June",
    u"July",    u"August",   u"September", u"October", u"November", u"December"};

int (*cutoff_year)(const FamilyFile*) = nullptr;
int (*date_format)(const FamilyFile*) = nullptr;
std::uint32_t (*locale_id)(const FamilyFile*) = nullptr;

std::u16string Number(int value) {
    const std::string digits = std::to_string(value);
    return {digits.begin(), digits.end()};
}

}  // namespace

void FunctionSet_DBPrefsGetCutoffYear(int (*function)(const FamilyFile*)) { cutoff_year = function; }
void FunctionSet_DBPrefsGetDateFormat(int (*function)(const FamilyFile*)) { date_format = function; }
void FunctionSet_DBPrefsGetLocaleId(std::uint32_t (*function)(const FamilyFile*)) { locale_id = function; }

std::u16string DateMonthString(int month, int full) {
    if (month < 1 || month > 12) return {};
    return std::u16string(full ? kMonths[month - 1] : kMonths[month - 1].substr(0, 3));
}

std::u16string DateToStringFormat(const FamilyFile*, DateValue date, int format) {
    if (date == DateEmpty) return {};
    std::u16string text;
    const bool full = !(format & 0x40);
    if (DateGetDay(date)) text += Number(DateGetDay(date)) + u" ";
    if (DateGetMonth(date)) text += DateMonthString(DateGetMonth(date), full) + u" ";
    return text + Number(DateGetYear(date));
}

std::u16string DateToString(const FamilyFile* file, DateValue date) {
    // Without a registered function the format is 256, whose bit 0x40 is clear, so the month is
    // spelled in full: 12 March 1850.
    return DateToStringFormat(file, date, date_format ? date_format(file) : 256);
}

DateParse DateFromString(const FamilyFile*, std::u16string_view text) {
    int year = 0, month = 0, day = 0;
    for (std::size_t i = 0; i < text.size();) {
        std::size_t end = i;
        while (end < text.size() && text[end] != u' ') ++end;
        const std::u16string_view word = text.substr(i, end - i);
        i = end + 1;
        if (word.empty()) continue;
        if (word[0] >= u'0' && word[0] <= u'9') {
            // Reading stops at the first non-digit, so "12th" gives 12, and after five characters,
            // which keeps the value within an int. Up to 31 it is the day, above that the year.
            int value = 0;
            for (char16_t c : word.substr(0, 5)) {
                if (c < u'0' || c > u'9') break;
                value = value * 10 + (c - u'0');
            }
            (value > 31 ? year : day) = value;
            continue;
        }
        // Three letters decide, so "Sept" matches September; a shorter word matches no month.
        const std::u16string start = String_Convert(word.substr(0, 3), CharLower);
        int found = 0;
        for (int m = 1; m <= 12; ++m)
            if (String_Convert(DateMonthString(m, 0), CharLower) == start) found = m;
        if (!found) return {DateEmpty, DateNotUnderstood};
        month = found;
    }
    // Blank text ends here with all parts 0, which DateSet packs into DateEmpty.
    return {DateSet(year, month, day, DatePlain), DateGood};
}
