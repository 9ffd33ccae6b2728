// Reads dates the way genealogists write them: the text becomes tokens, tokens become a day, a month or a
// year, and two of these a range. What could mean two things is read as this program writes it, else as most
// people do.
#include <algorithm>
#include <array>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/base/dates/date.h"
#include "platform/base/dates/date_format.h"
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
    int day_place = -1;  // of the token that is the day

    bool IsUnderstood() const { return error == DateGood || error == DateTwoDigitYear; }
    bool HasYear() const { return parts.year || error == DateTwoDigitYear; }
};

// In which order the parts of a date may stand: day, month, year. The first that fits counts.
constexpr std::string_view AllOrders[] = {"y", "m", "dm", "md", "my", "ym", "dmy", "mdy", "ymd", "ydm"};

class DateReader {
  public:
    DateReader(const FamilyFile* file, bool with_points) : cutoff_(DateCutoffYear(file)) {
        const int format = DateFormatOf(file);
        const bool writes_points = (format & DateBits::Separator) == DateBits::PointSeparator;
        writes_numbers_ = format & DateBits::MonthNumber;
        day_first_ = (format & DateBits::DayFirst) || (with_points && !writes_points);
    }

    DateParse Read(TokenView tokens) const {
        auto has = [&](Meaning meaning) {
            return std::any_of(tokens.begin(), tokens.end(),
                               [&](const Token& t) { return t.meaning == meaning; });
        };
        if (tokens.empty() || has(Meaning::Unknown)) return {DateEmpty, DateNotUnderstood};
        if (has(Meaning::BeforeChrist)) return {DateEmpty, DateOutOfRange};
        if (tokens.front().meaning == Meaning::Interpreted) tokens = tokens.subspan(1);
        if (tokens.size() > 1 && tokens.back().meaning == Meaning::Question) {
            const DateParse date = ReadQualified(tokens.first(tokens.size() - 1), DateAbout);
            // In "5 March ?" only the year is in question.
            const bool is_year = tokens.back().spaced && !date.error && !DateGetYear(date.date);
            return is_year ? DateParse{DateEmpty, DateNotUnderstood} : date;
        }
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
            case Meaning::From: return ReadFrom(rest);
            default: return ReadQualified(tokens, DatePlain);
        }
    }

  private:
    DateParse ReadQualified(TokenView tokens, int qualifier) const {
        const Day day = ReadDay(tokens);
        const DateValue date{day.parts.Half(qualifier), Date2ndHalfEmpty};
        if (day.IsUnderstood() || (day.error == DateTwoMeanings && day.HasYear())) return {date, day.error};
        const bool may_be_range = qualifier == DatePlain || qualifier == DateAbout;
        if (may_be_range && day.error == DateNotUnderstood) return ReadRange(tokens, RangeBetween);
        if (may_be_range && day.error == DateTwoMeanings)
            return {ReadRange(tokens, RangeBetween).date, day.error};
        return {DateEmpty, day.error};
    }

    DateParse ReadEstimated(TokenView tokens) const {
        // A single date is an "about" like any other. Two years are an estimated span, even two equal ones.
        const DateParse parse = ReadQualified(tokens, DateAbout);
        const bool double_year = DateParts::Of(parse.date.first).double_year;
        if (parse.error || DateGetMonth(parse.date) ||
            (DateGetQualifier(parse.date) == DateAbout && !double_year))
            return parse;
        const int first = DateGetYear(parse.date), last = DateGetYear(DateGetLastYear(parse.date));
        return {DateRangeSet(first - double_year, last, DateSpan5)};
    }

    DateParse ReadFrom(TokenView tokens) const {
        const Day day = ReadDay(tokens);
        const bool two_years = day.parts.double_year && !day.parts.month;  // "from 1731/32"
        if (day.IsUnderstood() && !two_years) return ReadQualified(tokens, DateAfter);
        const DateParse range = ReadRange(tokens, RangePeriod);
        return {range.date, two_years || day.error == DateTwoMeanings ? DateTwoMeanings : range.error};
    }

    DateParse ReadRange(TokenView tokens, int kind) const {
        if (tokens.size() == 1 && tokens[0].meaning == Meaning::Decade && kind == RangeBetween)
            return ReadDecade(tokens[0].value);
        // The plainest link first: a dash may also stand inside a date.
        for (int rank = 0; rank < 4; ++rank) {
            for (std::size_t i = 1; i + 1 < tokens.size(); ++i) {
                if (LinkRank(tokens, i) != rank) continue;
                const DateParse range = Join(tokens, i, kind);
                if (range.error != DateNotUnderstood) return range;
            }
        }
        return {DateEmpty, DateNotUnderstood};
    }

    static int LinkRank(TokenView tokens, std::size_t i) {
        switch (tokens[i].meaning) {
            case Meaning::And:
            case Meaning::Or:
            case Meaning::To: return 0;
            case Meaning::Dash: return tokens[i].spaced && tokens[i + 1].spaced ? 1 : 2;
            case Meaning::Slash: return 3;  // 1850/51, or the night of 5/6 March
            default: return -1;
        }
    }

    static DateParse ReadDecade(int year) {
        const int years = year % 100 == 0 ? 100 : 10;
        if (year % years) return {DateEmpty, DateNotUnderstood};
        DateValue range =
            DateBetween(DateSet(year, 0, 0, DatePlain), DateSet(year + years - 1, 0, 0, DatePlain));
        int error = DateValidate(range);
        if (!error && year >= 1900 && years == 100) error = DateTwoMeanings;  // the 1900s end with 1909, too
        return {error && error != DateTwoMeanings ? DateEmpty : range, error};
    }

    // The range of the dates before and behind tokens[link].
    DateParse Join(TokenView tokens, std::size_t link, int kind) const {
        const TokenView left = tokens.first(link), right = tokens.subspan(link + 1);
        if (right.size() == 1 && IsLaterYear(left.back(), right[0])) {
            const bool may_be_day = left.size() > 1;  // "August 1914-18"
            return Range(ReadDay(left), {{LaterYear(left.back(), right[0])}, DateGood}, kind, may_be_day);
        }
        // What both have in common may stand once: "5-10 March 1850", "March 10-12, 1850". In "1/2/11/1850" a
        // slash may be anything.
        const bool slash = tokens[link].meaning == Meaning::Slash;
        const bool is_link = !slash || link == 1 || HasMonth(tokens);
        for (std::size_t n = is_link ? std::min(left.size(), right.size()) : 0; n > 0; --n) {
            const TokenView own = left.last(n);
            if (!std::ranges::equal(own, right.first(n), MayDiffer)) continue;
            const Day from = ReadDay(Joined(left, right.subspan(n))),
                      to = ReadDay(Joined(left.first(left.size() - n), right));
            const bool days = from.day_place >= own.front().place && from.day_place <= own.back().place;
            const bool months = from.day_place < 0 && own.front().meaning == Meaning::Month;
            const bool is_doubtful =  // "3-5-7", but not "3/5 - 3/7"
                left.size() != right.size() && !from.HasYear() && !HasMonth(left) && !HasMonth(right);
            if (from.error != DateNotUnderstood && to.error != DateNotUnderstood && (days || months) &&
                from.parts != to.parts && !is_doubtful)
                return Range(from, to, kind);
        }
        const Day from = ReadDay(left);
        Day to = ReadDay(right);
        const bool are_good = from.error == DateGood && to.error == DateGood;
        const bool takes_year = are_good && from.HasYear() && !to.HasYear() && HasMonth(right);
        if (takes_year) to.parts.year = from.parts.year;  // "5 March 1850 - 8 April"
        if (from.IsUnderstood() && to.IsUnderstood() && from.HasYear() != to.HasYear())
            return {DateEmpty, DateNotUnderstood};
        // "10-March 1850" doesn't tell what the shorter one leaves out.
        const auto is_day = [](TokenView tokens) {
            return tokens.size() == 1 && tokens[0].IsNumber() && !tokens[0].IsYear();
        };
        const bool must_be_alike =
            slash || tokens[link].meaning == Meaning::Or || is_day(left) || is_day(right);
        const bool is_odd = must_be_alike && !std::ranges::equal(left, right, IsAlike);
        const bool is_doubtful = takes_year || (is_odd && !slash && are_good);  // "March 1850 or 1851"
        if (is_odd && !is_doubtful) return {DateEmpty, DateNotUnderstood};
        return Range(from, to, kind, is_doubtful);
    }

    DateParse Range(const Day& from, const Day& to, int kind, bool is_doubtful = false) const {
        for (const Day& day : {from, to})
            if (!day.IsUnderstood()) return {DateEmpty, day.error};
        DateValue range = DateRangeOf(from.parts, to.parts, kind);
        if (from.error || to.error) return {range, DateTwoDigitYear};
        if (const int error = DateValidateUpTo(range, cutoff_)) return {DateEmpty, error};
        return {range, is_doubtful ? DateTwoMeanings : DateGood};
    }

    static std::vector<Token> Joined(TokenView first, TokenView second) {
        std::vector<Token> tokens(first.begin(), first.end());
        tokens.insert(tokens.end(), second.begin(), second.end());
        return tokens;
    }

    static bool HasMonth(TokenView tokens) {
        return std::ranges::find(tokens, Meaning::Month, &Token::meaning) != tokens.end();
    }
    static bool IsAlike(const Token& a, const Token& b) {
        return a.meaning == b.meaning && a.IsYear() == b.IsYear();
    }
    static bool MayDiffer(const Token& a, const Token& b) { return IsAlike(a, b) && !a.IsYear(); }

    // Does a short number go on from a year, as in 1850-51, 1856-9 or 1899-00?
    static bool IsLaterYear(const Token& year, const Token& number) {
        if (!year.IsNumber() || !number.IsNumber() || year.digits < 3 || number.digits > 2) return false;
        const int unit = number.digits == 1 ? 10 : 100;
        return number.value > year.value % unit || (year.value + 1) % unit == number.value;
    }
    static int LaterYear(const Token& year, const Token& number) {
        const int unit = number.digits == 1 ? 10 : 100;
        const int later = year.value - year.value % unit + number.value;
        return later > year.value ? later : later + unit;
    }

    // A year and the one after, which may have any number of digits: 1731/2, 1731/32, 1699/00. With a dash
    // only beside a month: 10 February 1731-32.
    static bool IsDoubleYear(TokenView years, bool beside_month) {
        const Token &year = years[0], &sign = years[1], &next = years[2];
        if (!year.IsNumber() || year.digits < 3 || !next.IsNumber()) return false;
        const bool dash = sign.meaning == Meaning::Dash && !sign.spaced && !next.spaced && beside_month;
        const int unit = next.digits == 1 ? 10 : next.digits == 2 ? 100 : 100000;
        return (sign.meaning == Meaning::Slash || dash) && (year.value + 1) % unit == next.value;
    }

    Day ReadDay(TokenView tokens) const {
        const Day plain = ReadParts(tokens);
        const bool alone = tokens.size() == 3;
        if (!alone && plain.error != DateNotUnderstood) return plain;  // 1701-02-03
        for (std::size_t i = 0; i + 2 < tokens.size(); ++i) {
            if (!IsDoubleYear(tokens.subspan(i, 3), !alone)) continue;
            Day day = ReadParts(Joined(tokens.first(i + 1), tokens.subspan(i + 3)));
            if (day.error != DateGood && day.error != DateImpossibleDay) return day;
            ++day.parts.year;
            day.parts.double_year = true;
            day.error = day.parts.Error(cutoff_);
            if (alone && day.error) break;  // in later times two years are a range
            // "April 1850-1851" may be one, too, and so may "1731/1732".
            const bool dash = tokens[i + 1].meaning == Meaning::Dash;
            if (day.error == DateNoDoubleYear && dash) return {{}, DateTwoMeanings};
            if (alone && tokens[i + 2].digits > 2) day.error = DateTwoMeanings;
            return day;
        }
        return plain;
    }

    // The same without double years.
    Day ReadParts(TokenView tokens) const {
        std::vector<Token> parts;
        std::string signs;  // before each part
        for (std::size_t i = 0; i < tokens.size(); ++i) {
            if (tokens[i].IsSign()) {
                if (i == 0 || i + 1 == tokens.size() || tokens[i - 1].IsSign()) return {};
            } else if (tokens[i].IsNumber() || tokens[i].meaning == Meaning::Month) {
                parts.push_back(tokens[i]);
                signs += SignBefore(tokens, i);
            } else {
                return {};
            }
        }
        const bool named = HasMonth(parts);
        // "March 1,850"
        const bool has_thousands =
            std::ranges::adjacent_find(parts, [](const Token& a, const Token& b) {
                return a.digits == 1 && b.digits == 3 && b.place == a.place + 1 && b.comma != b.spaced;
            }) != parts.end();
        if (named && has_thousands) return {};
        for (const std::string_view order : AllOrders) {
            if (order.size() == parts.size() && Fits(parts, order, signs, named))
                return named ? DayOf(parts, order) : DayInNumbers(parts, order, signs);
        }
        return {};
    }

    static char SignBefore(TokenView tokens, std::size_t i) {
        if (i == 0 || !tokens[i - 1].IsSign()) return ' ';
        const int rank = LinkRank(tokens, i - 1);
        return rank == 1 ? '=' : rank == 2 ? '-' : '/';  // = for a dash with blanks around it
    }

    bool Fits(std::span<const Token> parts, std::string_view order, std::string_view signs,
              bool named) const {
        const bool alike = order.size() < 3 || signs[1] == signs[2];
        for (std::size_t i = 0; i < parts.size(); ++i) {
            const Token& part = parts[i];
            if (named && (order[i] == 'm') != (part.meaning == Meaning::Month)) return false;
            // Only the last of three may be a year without being longer than a day.
            const bool may_be_year =
                part.IsYear() || order.size() == 1 || (i == 2 && alike && part.digits == 2);
            if (part.IsNumber() && (order[i] == 'y' ? !may_be_year : part.IsYear())) return false;
        }
        if (named) return order != "ydm" || signs[1] == ' ';  // "1620-1 February" is a double year
        switch (order.size()) {
            case 1: return true;
            case 2:
                return signs[1] != '=' &&
                       (order == "my" || order == "ym" || order[0] == (day_first_ ? 'd' : 'm'));
            default:
                if (order[0] == 'y') return order == "ymd" && alike;
                // Not in "3-12/1850". In "3/4, 1850" and "3/4-1850" the year stands apart.
                return order[0] == (day_first_ ? 'd' : 'm') && (alike || signs[1] == '/');
        }
    }

    Day DayOf(std::span<const Token> parts, std::string_view order) const {
        Day day{.error = DateGood};
        Token year;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            if (order[i] == 'y') year = parts[i];
            if (order[i] == 'm') day.parts.month = parts[i].value;
            if (order[i] != 'd') continue;
            day.parts.day = parts[i].value;
            day.day_place = parts[i].place;
        }
        // 25/3 can only mean one thing.
        if (day.parts.month > 12 && day.parts.day && day.parts.day <= 12 && order[0] != 'y') {
            std::swap(day.parts.month, day.parts.day);
            for (std::size_t i = 0; i < parts.size(); ++i)
                if (order[i] == 'm') day.day_place = parts[i].place;
        }
        // 00/00/0000 is no date, nor is a year of one digit.
        if (year.digits == 1 || (!day.parts.month && !year.value && year.digits != 2)) return {};
        const int error = year.digits == 2 ? day.parts.Error(cutoff_) : DateGood;
        day.parts.year = year.value;
        day.error = year.digits != 2 ? day.parts.Error(cutoff_) : error ? error : DateTwoDigitYear;
        return day;
    }

    // The same where the month is a number, too.
    Day DayInNumbers(std::span<const Token> parts, std::string_view order, std::string_view signs) const {
        Day day = DayOf(parts, order);
        // 1,850 and 1 850 are years with a mark for the thousands, not January 850.
        const bool thousands =
            order == "my" && signs[1] == ' ' && parts[1].digits == 3 && (parts[1].comma || !writes_numbers_);
        const bool no_day =
            order.size() == 2 && order.find('d') != order.npos && (day.error || !day.parts.month);
        const bool no_month = order == "ym" && parts[1].value == 0;
        const bool counted =
            std::ranges::any_of(parts, [&](const Token& part) {  // "5th of the 3rd", "5 of 1850"
                return (part.ordinal && part.place != day.day_place) ||
                       (part.led && part.place != parts.front().place);
            });
        if (thousands || no_day || no_month || counted) return {};
        // "1905-06" is a month or two years, and so is "1850-3".
        if (order == "ym" && IsLaterYear(parts[0], parts[1]))
            return {.error = day.IsUnderstood() ? DateTwoMeanings : DateNotUnderstood};
        // "3/4-1850" is written where the day comes first.
        if (!day_first_ && order == "mdy" && signs[1] == '/' && (signs[2] == '-' || signs[2] == '=') &&
            day.parts.day <= 12 && day.parts.day != day.parts.month)
            day.error = DateTwoMeanings;
        return day;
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
