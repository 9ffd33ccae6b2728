// Reads dates the way genealogists write them: the text becomes tokens, tokens become a day (or month, or year),
// and days become ranges. What could mean two things is read as this program writes it, else as most people do.
#include <algorithm>
#include <utility>
#include <vector>

#include "platform/base/date.h"
#include "platform/base/date_parts.h"
#include "platform/base/locale.h"

namespace {

enum class Meaning {
    Unknown,
    Filler,
    Number,
    Decade,  // 1850s
    Month,
    Dash,
    Slash,
    Question,
    About,
    Estimated,
    Before,
    After,
    Between,
    From,
    To,
    And,
    Interpreted,
    BeforeChrist,
};

struct Keyword {
    std::u16string_view word;
    Meaning meaning;
};

constexpr Keyword Keywords[] = {
    {u"about", Meaning::About},         {u"abt", Meaning::About},       {u"circa", Meaning::About},
    {u"cir", Meaning::About},           {u"ca", Meaning::About},        {u"c", Meaning::About},
    {u"around", Meaning::About},        {u"approx", Meaning::About},    {u"approximately", Meaning::About},
    {u"cal", Meaning::About},           {u"calc", Meaning::About},      {u"calculated", Meaning::About},
    {u"say", Meaning::About},           {u"~", Meaning::About},         {u"est", Meaning::Estimated},
    {u"estimated", Meaning::Estimated}, {u"before", Meaning::Before},   {u"bef", Meaning::Before},
    {u"bfr", Meaning::Before},          {u"prior", Meaning::Before},    {u"by", Meaning::Before},
    {u"<", Meaning::Before},            {u"after", Meaning::After},     {u"aft", Meaning::After},
    {u"since", Meaning::After},         {u">", Meaning::After},         {u"between", Meaning::Between},
    {u"bet", Meaning::Between},         {u"betw", Meaning::Between},    {u"btw", Meaning::Between},
    {u"btwn", Meaning::Between},        {u"from", Meaning::From},       {u"to", Meaning::To},
    {u"until", Meaning::To},            {u"till", Meaning::To},         {u"through", Meaning::To},
    {u"thru", Meaning::To},             {u"and", Meaning::And},         {u"&", Meaning::And},
    {u"or", Meaning::And},              {u"int", Meaning::Interpreted}, {u"bc", Meaning::BeforeChrist},
    {u"bce", Meaning::BeforeChrist},    {u"ad", Meaning::Filler},       {u"on", Meaning::Filler},
    {u"in", Meaning::Filler},           {u"the", Meaning::Filler},      {u"of", Meaning::Filler}};

constexpr std::u16string_view Weekdays[] = {u"Monday", u"Tuesday",  u"Wednesday", u"Thursday",
                                            u"Friday", u"Saturday", u"Sunday"};

struct Token {
    Meaning meaning = Meaning::Unknown;
    int value = 0;        // of a number or month
    int digits = 0;       // of a number
    bool spaced = false;  // a blank stands before it

    bool IsNumber() const { return meaning == Meaning::Number; }
    bool IsSign() const { return meaning == Meaning::Dash || meaning == Meaning::Slash; }
    // Can't be a day or month.
    bool IsYear() const { return digits > 2 || value > 31; }
};
using Tokens = std::vector<Token>;
using TokenView = std::span<const Token>;

// The longest text that makes sense, a range of two double years in numbers, has fewer.
constexpr std::size_t MostTokens = 24;

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsLetter(char16_t c) { return (Char_Type(c) & 0x100) != 0; }
bool IsBlank(char16_t c) { return (Char_Type(c) & 8) != 0; }

// "sept" is September; three letters are enough. The word is in lower case.
bool Abbreviates(std::u16string_view word, std::u16string_view name) {
    return word.size() >= 3 && String_Convert(name, CharLower).starts_with(word);
}

// Cuts a text in lower case into tokens. One Unknown token makes the whole text not a date.
class Tokenizer {
  public:
    explicit Tokenizer(std::u16string_view text) : text_(text) {}

    Tokens Run() {
        while (at_ < text_.size() && tokens_.size() < MostTokens) {
            const char16_t c = text_[at_];
            if (IsDigit(c)) {
                TakeNumber();
            } else if (IsLetter(c)) {
                TakeWord();
            } else if (IsBlank(c) || c == u'.' || c == u',' || (c == u'\'' && at_ + 1 < text_.size())) {
                spaced_ = spaced_ || IsBlank(c);
                ++at_;
            } else if (c == u'(' && !tokens_.empty() && tokens_.front().meaning == Meaning::Interpreted) {
                break;  // the words that the date was taken from
            } else {
                Add({SignMeaning(c)});
                ++at_;
            }
        }
        if (at_ < text_.size() && tokens_.size() == MostTokens) Add({Meaning::Unknown});
        return std::move(tokens_);
    }

  private:
    void Add(Token token) {
        token.spaced = std::exchange(spaced_, false);
        if (token.meaning != Meaning::Filler) tokens_.push_back(token);
    }

    void TakeNumber() {
        Token number{Meaning::Number};
        for (; at_ < text_.size() && IsDigit(text_[at_]); ++at_, ++number.digits)
            number.value = std::min(number.value * 10 + (text_[at_] - u'0'), 99999);
        const std::u16string_view rest = text_.substr(at_);
        for (std::u16string_view ending : {u"st", u"nd", u"rd", u"th", u"s"}) {
            if (!rest.starts_with(ending) || (rest.size() > ending.size() && IsLetter(rest[ending.size()]))) continue;
            at_ += ending.size();
            if (ending == u"s") number.meaning = Meaning::Decade;
            break;
        }
        Add(number);
    }

    void TakeWord() {
        auto letter = [&](std::size_t i) { return i < text_.size() && IsLetter(text_[i]); };
        std::u16string word;
        while (letter(at_)) {
            word += text_[at_++];
            // "B.C." is one word.
            const bool initial = word.size() == 1 || text_[at_ - 2] == u'.';
            if (initial && at_ < text_.size() && text_[at_] == u'.' && letter(at_ + 1) && !letter(at_ + 2)) ++at_;
        }
        Add(WordToken(word));
    }

    static Token WordToken(std::u16string_view word) {
        for (std::size_t month = 0; month < DateMonths.size(); ++month)
            if (Abbreviates(word, DateMonths[month])) return {Meaning::Month, static_cast<int>(month) + 1};
        for (std::u16string_view day : Weekdays)
            if (Abbreviates(word, day)) return {Meaning::Filler};
        return {Find(word)};
    }

    static Meaning Find(std::u16string_view word) {
        for (const Keyword& keyword : Keywords)
            if (keyword.word == word) return keyword.meaning;
        return Meaning::Unknown;
    }

    static Meaning SignMeaning(char16_t c) {
        switch (c) {
            case u'-':
            case u'\u2010':
            case u'\u2011':
            case u'\u2012':
            case u'\u2013':
            case u'\u2014':
            case u'\u2212': return Meaning::Dash;
            case u'/': return Meaning::Slash;
            case u'?': return Meaning::Question;
            default: return Find({&c, 1});
        }
    }

    std::u16string_view text_;
    std::size_t at_ = 0;
    bool spaced_ = false;
    Tokens tokens_;
};

struct Day {
    DateParts parts;
    int error = DateNotUnderstood;
};

class DateReader {
  public:
    explicit DateReader(const FamilyFile* file)
        : cutoff_(DateCutoffYear(file)), day_first_((DateFormatOf(file) & 1) != 0) {}

    DateParse Read(TokenView tokens) const {
        auto has = [&](Meaning meaning) {
            return std::any_of(tokens.begin(), tokens.end(), [&](const Token& t) { return t.meaning == meaning; });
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
                if (!rest.empty() && rest.front().meaning == Meaning::To) return ReadQualified(rest.subspan(1), DateBefore);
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
        // A single date is an "about" like any other; two years are an estimated span, even when they are the same.
        const DateParse parse = ReadQualified(tokens, DateAbout);
        if (parse.error || DateGetMonth(parse.date) || DateGetQualifier(parse.date) == DateAbout) return parse;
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
        DateValue range = DateBetween(DateSet(year, 0, 0, DatePlain), DateSet(year + years - 1, 0, 0, DatePlain));
        const int error = DateValidate(range);
        return {error ? DateEmpty : range, error};
    }

    DateParse Join(TokenView left, TokenView right, int kind) const {
        Day from = ReadDay(left), to = ReadDay(right);
        // 1850-51
        if (left.back().IsNumber() && right.size() == 1 && from.parts.year >= 100 && IsLaterYear(left.back(), right[0])) {
            const int unit = right[0].digits == 1 ? 10 : 100;
            to = {{from.parts.year - from.parts.year % unit + right[0].value}, DateGood};
        }
        // 5-10 March 1850
        if (left.size() == 1 && left[0].IsNumber() && !left[0].IsYear() && to.parts.month && to.parts.day) {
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

    // Is the number the year after, written with one digit or more: 1731/2, 1731/32, 1699/00?
    static bool IsNextYear(const Token& year, const Token& number) {
        if (!year.IsNumber() || year.digits < 3 || !number.IsNumber()) return false;
        const int unit = number.digits == 1 ? 10 : number.digits == 2 ? 100 : 100000;
        return (year.value + 1) % unit == number.value;
    }

    // One day, month or year.
    Day ReadDay(TokenView tokens) const {
        const std::size_t n = tokens.size();
        if (n >= 3 && tokens[n - 2].IsSign() && IsNextYear(tokens[n - 3], tokens[n - 1])) {
            Day day = ReadDay(tokens.first(n - 2));
            if (day.error != DateGood && day.error != DateImpossibleDay) return day;
            ++day.parts.year;
            day.parts.double_year = true;
            day.error = day.parts.Error(cutoff_);
            // Later than double years go, or with a dash, two years alone are a range.
            const bool range = tokens[n - 2].meaning == Meaning::Dash ? n == 3 || day.error : n == 3 && day.error;
            return range ? Day{} : day;
        }

        const Token* numbers[3];
        std::size_t count = 0;
        DateParts parts;
        for (std::size_t i = 0; i < n; ++i) {
            const Token& token = tokens[i];
            if (token.IsNumber() && count < 3) {
                numbers[count++] = &token;
            } else if (token.meaning == Meaning::Month && !parts.month) {
                parts.month = token.value;
            } else if (!token.IsSign() || i == 0 || i + 1 == n || tokens[i - 1].IsSign()) {
                return {};
            }
        }
        const Token* year = nullptr;
        if (parts.month) {
            if (count == 3) return {};
            for (std::size_t i = 0; i < count; ++i) {
                const bool is_year = numbers[i]->IsYear() || (i == 1 && !year);
                if (is_year && year) return {};
                if (is_year) {
                    year = numbers[i];
                } else {
                    parts.day = numbers[i]->value;
                }
            }
        } else if (count == 3) {
            const bool year_first = numbers[0]->IsYear();
            year = numbers[year_first ? 0 : 2];
            if (year_first) {
                parts.month = numbers[1]->value;
                parts.day = numbers[2]->value;
            } else {
                SetDayAndMonth(parts, numbers[0]->value, numbers[1]->value);
            }
        } else if (count == 2) {
            const bool first = numbers[0]->IsYear(), second = numbers[1]->IsYear();
            if (first && (second || IsLaterYear(*numbers[0], *numbers[1]))) return {};
            if (first || second) {
                year = numbers[first ? 0 : 1];
                parts.month = numbers[first ? 1 : 0]->value;
            } else {
                SetDayAndMonth(parts, numbers[0]->value, numbers[1]->value);
                if (parts.Error(cutoff_)) return {};
            }
        } else if (count == 1) {
            year = numbers[0];
        }
        if (!year) return {parts, parts.month ? parts.Error(cutoff_) : DateNotUnderstood};
        if (year->digits == 1) return {};
        if (year->digits == 2) {
            const int error = parts.Error(cutoff_);
            parts.year = year->value;
            return {parts, error ? error : DateTwoDigitYear};
        }
        parts.year = year->value;
        return {parts, parts.Error(cutoff_)};
    }

    void SetDayAndMonth(DateParts& parts, int first, int second) const {
        parts.day = day_first_ ? first : second;
        parts.month = day_first_ ? second : first;
        // 25/3 can only mean one thing.
        if (parts.month > 12 && parts.day <= 12) std::swap(parts.month, parts.day);
    }

    int cutoff_;
    bool day_first_;
};

// The file's own words for "about" may be anything, so they are looked for in the text itself.
void ReplaceOwnWord(const FamilyFile* file, std::u16string& text) {
    for (bool abbreviated : {false, true}) {
        const std::u16string own = String_Convert(DateAboutWord(file, abbreviated), CharLower);
        if (!text.starts_with(own) || text.size() == own.size() || IsLetter(text[own.size()])) continue;
        text.replace(0, own.size(), u"about ");
        return;
    }
}

// What exchange files write before a day of these two calendars. Other calendars aren't understood.
void RemoveCalendars(std::u16string& text) {
    for (std::u16string_view calendar : {u"@#dgregorian@", u"@#djulian@"}) {
        for (std::size_t at; (at = text.find(calendar)) != std::u16string::npos;) text.erase(at, calendar.size());
    }
}

}  // namespace

DateParse DateFromString(const FamilyFile* file, std::u16string_view typed) {
    std::u16string text = String_Convert(String_Trim(typed), CharLower);
    if (text.empty()) return {DateEmpty};
    for (const DateWord& word : DateWords()) {
        if (String_Convert(word.text, CharLower) == text) return {DateSet(0, word.code, 0, DatePlain)};
    }
    ReplaceOwnWord(file, text);
    RemoveCalendars(text);
    const Tokens tokens = Tokenizer(text).Run();
    return DateReader(file).Read(tokens);
}
