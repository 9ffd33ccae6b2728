// Writes dates.
#include <utility>

#include "platform/base/dates/date.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/dates/date_parts.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/shared.h"

namespace {

using namespace DateBits;

constexpr std::size_t LongestText = 49;

std::u16string Number(int value, std::size_t digits = 1) {
    std::u16string text;
    for (; value > 0 || text.size() < digits; value /= 10) text.insert(text.begin(), u'0' + value % 10);
    return text;
}

std::u16string WriteYear(const DateParts& parts) {
    if (!parts.year) return {};
    if (!parts.double_year) return Number(parts.year);
    return Number(parts.year - 1) + u"/" + Number(parts.year % 100, 2);
}

class DateWriter {
  public:
    DateWriter(const FamilyFile* file, int format) : file_(file), format_(format) {
        // What other programs read: 5 MAR 1850.
        if (format & Exchange) format_ = Exchange | DayFirst | ShortMonth | ShortWords | UpperWords;
    }

    std::u16string Write(DateValue date) const {
        if (DateIsCMV(date) || DateIsRange(date)) return WriteRange(date);
        if (DateIsLDS(date)) return Case(StatusWord(DateGetMonth(date)));
        const std::u16string day = WriteDay(DateParts::Of(date.first));
        if (day.empty()) return {};
        switch (DateGetQualifier(date)) {
            case DateBefore: return Case(format_ & ShortWords ? u"Bef" : u"Before") + u" " + day;
            case DateAfter: return Case(format_ & ShortWords ? u"Aft" : u"After") + u" " + day;
            case DateAbout: return Case(AboutWord()) + u" " + day;
            default: return day;
        }
    }

  private:
    std::u16string Case(std::u16string_view word) const {
        if (format_ & UpperWords) return String_Convert(word, CharUpper);
        if (format_ & LowerWords) return String_Convert(word, CharLower);
        return std::u16string(word);
    }

    std::u16string AboutWord() const {
        return format_ & Exchange ? u"Abt" : DateAboutWord(file_, (format_ & ShortWords) != 0);
    }

    static std::u16string_view StatusWord(int code) {
        for (const DateWord& word : DateWords()) {
            if (word.code == code) return word.text;
        }
        return DateWords().front().text;
    }

    std::u16string WriteDay(const DateParts& parts) const {
        if (format_ & YearOnly) return WriteYear(parts);
        // A lone month as a number would not be known for one.
        const bool named = !(format_ & MonthNumber) || (!parts.year && !parts.day);
        std::u16string month, day;
        if (parts.month && named) {
            month = DateMonthString(parts.month, !(format_ & ShortMonth));
            if (format_ & Exchange) month = Case(month);
        } else if (parts.month) {
            month = Number(parts.month, format_ & ShortMonth ? 2 : 1);
        }
        if (parts.month && parts.day) day = Number(parts.day, format_ & TwoDigitDay ? 2 : 1);
        const std::u16string year = WriteYear(parts);

        const char16_t separator = u" /-."[Entry(format_, Separator)];
        if (!(format_ & DayFirst)) {
            if (named && separator == u' ' && !day.empty() && !year.empty()) day += u',';
            std::swap(day, month);
        }
        std::u16string text;
        for (std::u16string_view part :
             {std::u16string_view(day), std::u16string_view(month), std::u16string_view(year)}) {
            if (!text.empty() && !part.empty()) text += separator;
            text += part;
        }
        return text;
    }

    std::u16string WriteRange(DateValue date) const {
        const DateParts from = DateParts::Of(date.first);
        const DateParts to = DateParts::Of(DateIsCMV(date) ? DateGetLastYear(date).first : date.second);
        std::u16string before, between;
        if (DateIsRange(date) && (date.second & 7) == RangePeriod) {
            before = u"From";
            between = u"to";
        } else if (format_ & Exchange) {
            before = u"Bet";
            between = u"and";
        } else if (DateIsCMV(date)) {
            before = u"Est";
            between = u"-";
        } else {
            // The first prefix is none: its text only names it in the list of choices.
            constexpr int prefixes[] = {0, Text::Between, Text::ShortBetween, 0},
                          separators[] = {Text::Dash, Text::And, Text::To, Text::Ampersand};
            if (const int prefix = prefixes[Entry(format_, RangePrefix)]) before = String_Load(prefix);
            between = String_Load(separators[Entry(format_, RangeWord)]);
        }
        if (!before.empty()) before += u' ';
        return Case(before) + WriteDay(from) + u' ' + Case(between) + u' ' + WriteDay(to);
    }

    const FamilyFile* file_;
    int format_;
};

}  // namespace

std::u16string DateMonthString(int month, int full) {
    if (month < 1 || month > 12) return {};
    return std::u16string(full ? DateMonths[month - 1] : DateMonths[month - 1].substr(0, 3));
}

std::u16string DateDayString(int weekday, int full) {
    if (weekday < 1 || weekday > 7) return {};
    return std::u16string(full ? DateWeekdays[weekday - 1] : DateWeekdays[weekday - 1].substr(0, 3));
}

int DateYearFormat(int format) { return YearOnly | (format & Words); }

int DateNewFormat(int format, int steps) {
    for (; steps > 0; --steps) {
        // A month as a number is short, and the bit would mean two digits.
        if (!(format & ShortWords))
            format |= ShortWords;
        else if (!(format & MonthNumber))
            format |= ShortMonth;
    }
    return format;
}

std::u16string DateToStringFormat(const FamilyFile* file, DateValue date, int format) {
    if (format == 0) format = DateFormatOf(file);
    std::u16string text = DateWriter(file, format).Write(date);
    for (int steps = 1; steps <= 2 && text.size() > LongestText; ++steps)
        text = DateWriter(file, DateNewFormat(format, steps)).Write(date);
    return text;
}

std::u16string DateToString(const FamilyFile* file, DateValue date) {
    return DateToStringFormat(file, date, 0);
}
