// Reads dates the way genealogists write them: the text becomes tokens, tokens become a day, a month or a
// year, and two of these a range. What could mean two things is read as this program writes it, else as most
// people do.
#include <algorithm>
#include <array>
#include <span>
#include <utility>

#include "platform/base/dates/date.h"
#include "platform/base/dates/date_parts.h"
#include "platform/base/dates/date_tokens.h"
#include "platform/base/text/locale.h"

namespace {

using Meaning = DateMeaning;
using Token = DateToken;
using TokenView = std::span<const Token>;

// A day, a month or a year.
struct Day {
    DateParts parts;
    int error = DateNotUnderstood;
};

class DateReader {
  public:
    DateReader(const FamilyFile* file, bool with_points) : cutoff_(DateCutoffYear(file)) {
        const int format = DateFormatOf(file);
        const bool writes_points = (format >> 4 & 3) == 3;
        writes_numbers_ = format & 8;
        day_first_ = (format & 1) || (with_points && !writes_points);
    }

    DateParse Read(TokenView tokens) const {
        auto has = [&](Meaning meaning) {
            return std::any_of(tokens.begin(), tokens.end(),
                               [&](const Token& t) { return t.meaning == meaning; });
        };
        if (tokens.empty() || has(Meaning::Unknown)) return {DateEmpty, DateNotUnderstood};
        if (has(Meaning::BeforeChrist)) return {DateEmpty, DateOutOfRange};
        if (tokens.front().meaning == Meaning::Interpreted) tokens = tokens.subspan(1);
        if (tokens.size() > 1 && tokens.back().meaning == Meaning::Question)
            return ReadQualified(tokens.first(tokens.size() - 1), DateAbout);
        if (tokens.empty()) return {DateEmpty, DateNotUnderstood};

        const TokenView rest = tokens.subspan(1);
        switch (tokens.front().meaning) {
            case Meaning::Before:
                // "prior to"
                if (!rest.empty() && rest.front().meaning == Meaning::To)
                    return ReadQualified(rest.subspan(1), DateBefore);
                [[fallthrough]];
            case Meaning::To: return ReadQualified(rest, DateBefore);
            case Meaning::After: return ReadQualified(rest, DateAfter);
            case Meaning::About: return ReadQualified(rest, DateAbout);
            case Meaning::Estimated: return ReadEstimated(rest);
            case Meaning::Between: return ReadRange(rest, RangeBetween);
            case Meaning::From: {
                const DateParse range = ReadRange(rest, RangePeriod);
                return range.error == DateNotUnderstood ? ReadQualified(rest, DateAfter) : range;
            }
            default: return ReadQualified(tokens, DatePlain);
        }
    }

  private:
    DateParse ReadQualified(TokenView tokens, int qualifier) const {
        const Day day = ReadDay(tokens);
        if (day.error == DateNotUnderstood && (qualifier == DatePlain || qualifier == DateAbout))
            return ReadRange(tokens, RangeBetween);
        if (day.error != DateGood && day.error != DateTwoDigitYear) return {DateEmpty, day.error};
        return {{day.parts.Half(qualifier), Date2ndHalfEmpty}, day.error};
    }

    DateParse ReadEstimated(TokenView tokens) const {
        // A single date is an "about" like any other. Two years are an estimated span, even two equal ones.
        const DateParse parse = ReadQualified(tokens, DateAbout);
        if (parse.error || DateGetMonth(parse.date) || DateGetQualifier(parse.date) == DateAbout)
            return parse;
        const int first = DateGetYear(parse.date), last = DateGetYear(DateGetLastYear(parse.date));
        return {DateRangeSet(first, last, DateSpan5)};
    }

    DateParse ReadRange(TokenView tokens, int kind) const {
        if (tokens.size() == 1 && tokens[0].meaning == Meaning::Decade) return ReadDecade(tokens[0].value);
        // The plainest link first: a dash may also stand inside a date.
        for (int rank = 0; rank < 4; ++rank) {
            for (std::size_t i = 1; i + 1 < tokens.size(); ++i) {
                if (LinkRank(tokens, i) != rank) continue;
                const DateParse range = Join(tokens.first(i), tokens.subspan(i + 1), kind);
                if (range.error != DateNotUnderstood) return range;
            }
        }
        return {DateEmpty, DateNotUnderstood};
    }

    static int LinkRank(TokenView tokens, std::size_t i) {
        switch (tokens[i].meaning) {
            case Meaning::And:
            case Meaning::To: return 0;
            case Meaning::Dash: return tokens[i].spaced && tokens[i + 1].spaced ? 1 : 2;
            // 1850/51, or the night of 5/6 March.
            case Meaning::Slash: return i == 1 ? 3 : -1;
            default: return -1;
        }
    }

    static DateParse ReadDecade(int year) {
        const int years = year % 100 == 0 ? 100 : 10;
        if (year % years) return {DateEmpty, DateNotUnderstood};
        DateValue range =
            DateBetween(DateSet(year, 0, 0, DatePlain), DateSet(year + years - 1, 0, 0, DatePlain));
        const int error = DateValidate(range);
        return {error ? DateEmpty : range, error};
    }

    DateParse Join(TokenView left, TokenView right, int kind) const {
        Day from = ReadDay(left), to = ReadDay(right);
        // 1850-51
        if (left.back().IsNumber() && right.size() == 1 && from.parts.year >= 100 &&
            IsLaterYear(left.back(), right[0])) {
            const int unit = right[0].digits == 1 ? 10 : 100;
            to = {{from.parts.year - from.parts.year % unit + right[0].value}, DateGood};
        }
        // 5-10 March 1850, but 1/1/1 may be anything
        const bool names_month = std::ranges::find(right, Meaning::Month, &Token::meaning) != right.end();
        if (left.size() == 1 && left[0].IsNumber() && !left[0].IsYear() && to.parts.month && to.parts.day &&
            (names_month || to.parts.year)) {
            from = to;
            from.parts.day = left[0].value;
            if (from.error == DateGood) from.error = from.parts.Error(cutoff_);
        }
        for (const Day& day : {from, to})
            if (day.error != DateGood && day.error != DateTwoDigitYear) return {DateEmpty, day.error};
        // March - April 1850
        if (!from.parts.year && !from.error) from.parts.year = to.parts.year;
        if (!to.parts.year && !to.error) to.parts.year = from.parts.year;

        DateValue range = DateRangeOf(from.parts, to.parts, kind);
        if (from.error || to.error) return {range, DateTwoDigitYear};
        const int error = DateValidateUpTo(range, cutoff_);
        return {error ? DateEmpty : range, error};
    }

    // Does a short number go on from a year, as in 1850-51 or 1856-9? If not, it may be a month: 1850-05.
    static bool IsLaterYear(const Token& year, const Token& number) {
        return number.IsNumber() && year.digits > 2 &&
               ((number.digits == 2 && number.value > year.value % 100) ||
                (number.digits == 1 && number.value > year.value % 10));
    }

    // A year and the one after, which may have any number of digits: 1731/2, 1731/32, 1699/00. With a dash
    // only behind a month: 10 February 1731-32.
    static bool IsDoubleYear(TokenView years, bool after_month) {
        const Token &year = years[0], &sign = years[1], &next = years[2];
        if (!year.IsNumber() || year.digits < 3 || !next.IsNumber()) return false;
        const bool dash = sign.meaning == Meaning::Dash && !sign.spaced && next.digits < 3 && after_month;
        const int unit = next.digits == 1 ? 10 : next.digits == 2 ? 100 : 100000;
        return (sign.meaning == Meaning::Slash || dash) && (year.value + 1) % unit == next.value;
    }

    Day ReadDay(TokenView tokens) const {
        const std::size_t n = tokens.size();
        if (n >= 3 && IsDoubleYear(tokens.last(3), n > 3)) {
            Day day = ReadDay(tokens.first(n - 2));
            if (day.error != DateGood && day.error != DateImpossibleDay) return day;
            ++day.parts.year;
            day.parts.double_year = true;
            day.error = day.parts.Error(cutoff_);
            // In later times two years are a range, but for 12 March 1850/51.
            const bool range = day.error && (n == 3 || tokens[n - 2].meaning == Meaning::Dash);
            return range ? Day{} : day;
        }

        Numbers numbers;
        DateParts parts;
        for (std::size_t i = 0; i < n; ++i) {
            const Token& token = tokens[i];
            if (token.IsNumber() && numbers.count < 3) {
                numbers.without_sign = i > 0 && tokens[i - 1].IsNumber();
                numbers.all[numbers.count++] = token;
            } else if (token.meaning == Meaning::Month && !parts.month) {
                parts.month = token.value;
                numbers.before_month = numbers.count;
            } else if (!token.IsSign() || i == 0 || i + 1 == n || tokens[i - 1].IsSign()) {
                return {};
            }
        }
        Token year;
        const bool understood =
            parts.month ? SortOutWithMonth(numbers, parts, year) : SortOut(numbers, parts, year);
        // 00/00/0000 is no date, nor is a year of one digit.
        if (!understood || year.digits == 1 || (!parts.month && !year.value && year.digits != 2)) return {};
        if (year.digits == 2) {
            const int error = parts.Error(cutoff_);
            parts.year = year.value;
            return {parts, error ? error : DateTwoDigitYear};
        }
        parts.year = year.value;
        return {parts, parts.Error(cutoff_)};
    }

    struct Numbers {
        std::array<Token, 3> all;
        std::size_t count = 0, before_month = 0;
        bool without_sign = false;  // between the last two
    };

    // Which number is the day, which the year, beside the name of a month?
    static bool SortOutWithMonth(const Numbers& numbers, DateParts& parts, Token& year) {
        const auto& [a, b, c] = numbers.all;
        if (numbers.count == 3 || (a.IsYear() && b.IsYear())) return false;
        // In "5-10 March" neither is.
        if (numbers.before_month == 2 && !a.IsYear() && !b.IsYear()) return false;
        const bool year_first = a.IsYear();
        if (numbers.count == 2 || year_first) year = year_first ? a : b;
        if (numbers.count == 2 || !year_first) parts.day = (year_first ? b : a).value;
        return true;
    }

    // The same where the month is a number, too.
    bool SortOut(const Numbers& numbers, DateParts& parts, Token& year) const {
        const auto& [a, b, c] = numbers.all;
        switch (numbers.count) {
            case 1: year = a; return true;
            case 2:
                if (a.IsYear() && (b.IsYear() || IsLaterYear(a, b))) return false;
                // 1,850 and 1 850 are years with a mark for the thousands, not January 850.
                if (numbers.without_sign && b.digits == 3 && (b.comma || !writes_numbers_)) return false;
                if (a.IsYear() || b.IsYear()) {
                    year = a.IsYear() ? a : b;
                    parts.month = (a.IsYear() ? b : a).value;
                    return true;
                }
                SetDayAndMonth(parts, a.value, b.value);
                return parts.month && parts.Error(cutoff_) == DateGood;
            case 3:
                if (b.IsYear() || (a.IsYear() && c.IsYear())) return false;
                year = a.IsYear() ? a : c;
                if (a.IsYear()) {
                    parts.month = b.value;
                    parts.day = c.value;
                } else {
                    SetDayAndMonth(parts, a.value, b.value);
                }
                return true;
            default: return false;
        }
    }

    void SetDayAndMonth(DateParts& parts, int first, int second) const {
        parts.day = day_first_ ? first : second;
        parts.month = day_first_ ? second : first;
        // 25/3 can only mean one thing.
        if (parts.month > 12 && parts.day <= 12) std::swap(parts.month, parts.day);
    }

    int cutoff_;
    bool day_first_ = false;
    bool writes_numbers_ = false;  // for months
};

// The file's own words for "about" may be anything, so they are looked for in the text itself.
void ReplaceOwnWord(const FamilyFile* file, std::u16string& text) {
    if (text[0] >= u'0' && text[0] <= u'9') return;  // a date as most are
    for (bool abbreviated : {false, true}) {
        const std::u16string own = String_Convert(DateAboutWord(file, abbreviated), CharLower);
        if (!text.starts_with(own) || text.size() == own.size() || Char_Type(text[own.size()]) & CharIsLetter)
            continue;
        text.replace(0, own.size(), u"about ");
        return;
    }
}

// What exchange files write before a day of these two calendars. Other calendars aren't understood.
void RemoveCalendars(std::u16string& text) {
    for (std::u16string_view calendar : {u"@#dgregorian@", u"@#djulian@"}) {
        for (std::size_t at; (at = text.find(calendar)) != std::u16string::npos;)
            text.erase(at, calendar.size());
    }
}

// "3.5.1850" is written where the day comes first.
bool HasPoints(std::u16string_view text) {
    const auto is_digit = [&](std::size_t at) {
        return at < text.size() && text[at] >= u'0' && text[at] <= u'9';
    };
    for (std::size_t at = text.find(u'.'); at != text.npos; at = text.find(u'.', at + 1)) {
        std::size_t next = at + 1;
        while (next < text.size() && text[next] == u' ') ++next;
        if (at && is_digit(at - 1) && is_digit(next)) return true;
    }
    return false;
}

}  // namespace

DateParse DateFromString(const FamilyFile* file, std::u16string_view typed) {
    std::u16string text = String_Convert(String_Trim(typed), CharLower);
    if (text.empty()) return {DateEmpty};
    for (const DateWord& word : DateWords()) {
        if (word.text.size() == text.size() && String_Convert(word.text, CharLower) == text)
            return {DateSet(0, word.code, 0, DatePlain)};
    }
    ReplaceOwnWord(file, text);
    RemoveCalendars(text);
    return DateReader(file, HasPoints(text)).Read(DateTokens(text));
}
