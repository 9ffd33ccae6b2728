/*
 * Cuts a typed date into tokens: numbers, months, known words and single signs. DateTokens runs
 * one Tokenizer over the text. Run looks at the next character and lets TakeNumber or TakeWord
 * move at_ past what they read, and Add stores the result. Blanks, commas and apostrophes make no
 * tokens of their own but become flags of the word that follows. What isn't understood becomes an
 * Unknown token, not an exception, so the caller has to look for it.
 */
#include "platform/base/dates/date_tokens.h"

#include <algorithm>
#include <string>
#include <utility>

#include "platform/base/dates/date_parts.h"
#include "platform/base/text/locale.h"

namespace {

using Meaning = DateMeaning;

struct Keywords {
    Meaning meaning;
    std::u16string_view words;  // with a blank around each
};

constexpr Keywords AllKeywords[] = {
    {Meaning::About, u" about abt circa cir ca c around approx approximately cal calc calculated say ~ "},
    {Meaning::Estimated, u" est estimated "},
    {Meaning::Before, u" before bef bfr prior by < "},
    {Meaning::After, u" after aft since > "},
    {Meaning::Between, u" between bet betw btw btwn "},
    {Meaning::From, u" from "},
    {Meaning::To, u" to until till through thru "},
    {Meaning::And, u" and & "},
    {Meaning::Or, u" or "},
    {Meaning::Interpreted, u" int "},
    {Meaning::BeforeChrist, u" bc bce "},
    {Meaning::Filler, u" ad "},
    {Meaning::Leading, u" on in the of "},
    {Meaning::Dash, u" - \u2010 \u2011 \u2012 \u2013 \u2014 \u2212 "},
    {Meaning::Slash, u" / "},
    {Meaning::Question, u" ? "},
};

// The longest text that makes sense, a range of two double years in numbers, has fewer.
constexpr std::size_t MostTokens = 24;

// Below it, three digits are more often the beginning of a year than all of one: "185?".
constexpr int FirstLikelyYear = 300;

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }

bool IsLetter(char16_t c) { return (Char_Type(c) & CharIsLetter) != 0; }

bool IsBlank(char16_t c) { return (Char_Type(c) & CharIsBlank) != 0; }

// "sept" is September; three letters are enough. The names have plain letters only.
bool Abbreviates(std::u16string_view word, std::u16string_view name) {
    // Only the name's letters are folded to lower case, so a word with a capital never matches.
    // Two letters wouldn't do: "ma" fits both March and May.
    return word.size() >= 3 && word.size() <= name.size() &&
           std::equal(word.begin(), word.end(), name.begin(),
                      [](char16_t a, char16_t b) { return a == (b | 0x20); });
}

// The first match decides: months, then weekdays, then keywords. The month at index 0 gets the
// value 1. Single signs come here too, as words of one character.
DateToken WordToken(std::u16string_view word) {
    for (std::size_t month = 0; month < DateMonths.size(); ++month) {
        if (Abbreviates(word, DateMonths[month])) return {Meaning::Month, static_cast<int>(month) + 1};
    }
    for (std::u16string_view day : DateWeekdays) {
        if (Abbreviates(word, day)) return {Meaning::Weekday};
    }
    // The blanks make this a search for whole words: without them "be" would be found inside
    // "before".
    const std::u16string whole = u" " + std::u16string(word) + u" ";
    for (const Keywords& keywords : AllKeywords) {
        if (keywords.words.find(whole) != keywords.words.npos) return {keywords.meaning};
    }
    return {Meaning::Unknown};
}

class Tokenizer {
  public:
    explicit Tokenizer(std::u16string_view text) : text_(text) {}

    std::vector<DateToken> Run() {
        while (at_ < text_.size()) {
            const char16_t c = text_[at_];
            // With 24 tokens kept and text still left, the whole is given up: one Unknown replaces
            // all tokens so far.
            if (tokens_.size() == MostTokens) return {{Meaning::Unknown}};
            if (IsDigit(c)) {
                TakeNumber();
            } else if (IsLetter(c)) {
                TakeWord();
            } else if (IsBlank(c) || c == u'.' || c == u',' || c == u'\'' || c == u'\u2019') {
                // Blanks and commas are remembered until the next word takes them. An apostrophe
                // must stand directly before it: in "' 12" the blank clears the flag again.
                spaced_ = spaced_ || IsBlank(c);
                comma_ = comma_ || c == u',';
                apostrophe_ = c == u'\'' || c == u'\u2019';
                ++at_;
            } else if (c == u'(' && !tokens_.empty() && tokens_.front().meaning == Meaning::Interpreted) {
                // Only when the first kept token is Interpreted. Elsewhere the bracket goes to
                // WordToken, which finds it in no table.
                break;  // the words that the date was taken from
            } else {
                Add(WordToken({&c, 1}));
                ++at_;
            }
        }
        // tokens_ doesn't show a leading word, since Add drops it, but last_ still knows it.
        if (last_ == Meaning::Leading) return {{Meaning::Unknown}};  // "1850 on"
        // The tokens are moved out, so a Tokenizer is good for one run.
        return std::move(tokens_);
    }

  private:
    // Dropped words pass here as well: they use up the flags noted before them and set last_. So
    // in "5th of march" the month is led, though "of" isn't kept. The place counts kept tokens
    // only.
    void Add(DateToken token) {
        token.spaced = std::exchange(spaced_, false);
        token.comma = std::exchange(comma_, false);
        token.apostrophe = std::exchange(apostrophe_, false);
        token.led = last_ == Meaning::Leading;
        token.place = static_cast<int>(tokens_.size());
        last_ = token.meaning;
        // A weekday right after a small number is being counted, which no single date can express.
        // After a year, as in "1850 sunday", or a comma, as in "2, sunday", it is merely dropped.
        const bool counts_weekdays =  // "2nd Sunday of March"
            last_ == Meaning::Weekday && !token.comma && !tokens_.empty() && tokens_.back().IsNumber() &&
            !tokens_.back().IsYear();
        if (counts_weekdays) token.meaning = Meaning::Unknown;
        if (token.meaning != Meaning::Filler && token.meaning != Meaning::Leading &&
            token.meaning != Meaning::Weekday)
            tokens_.push_back(token);
    }

    void TakeNumber() {
        DateToken number{Meaning::Number};
        // Leading zeros count as digits: "012" has the value 12 but three digits, and so passes
        // for a year.
        for (; at_ < text_.size() && IsDigit(text_[at_]); ++at_, ++number.digits) {
            // The cap is applied at each digit, so a long row of them can't overflow: 99999 * 10 +
            // 9 still fits an int and falls back to 99999.
            number.value = std::min(number.value * 10 + (text_[at_] - u'0'), 99999);
        }
        const std::size_t next = text_.find_first_not_of(u" .", at_);
        // "185?" and "185 ?" become Unknown, and so does "185" with only blanks or dots after it.
        // "185" at the very end stays a number, and so does "350?", being above the limit.
        const bool hides_digit = next == text_.npos ? at_ < text_.size() : text_[next] == u'?';
        if (number.digits == 3 && number.value < FirstLikelyYear && hides_digit)
            number.meaning = Meaning::Unknown;
        // An ending counts only if no letter follows. In "5sept" the "s" therefore stays for
        // TakeWord, while "1850s" becomes a Decade with the value 1850.
        for (std::u16string_view ending : {u"st", u"nd", u"rd", u"th", u"s"}) {
            const std::size_t end = at_ + ending.size();
            if (text_.substr(at_, ending.size()) != ending || (end < text_.size() && IsLetter(text_[end])))
                continue;
            at_ = end;
            number.ordinal = ending != u"s";
            if (!number.ordinal) number.meaning = Meaning::Decade;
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
            // Steps over a dot only between single letters. "b.c." gives "bc", and Run skips the
            // last dot. "c.may" ends after "c", as two letters follow the dot, and so does
            // "c.1850", as none does.
            if (initial && text_.substr(at_, 1) == u"." && letter(at_ + 1) && !letter(at_ + 2)) ++at_;
        }
        Add(WordToken(word));
    }

    std::u16string_view text_;
    std::size_t at_ = 0;
    bool spaced_ = false, comma_ = false, apostrophe_ = false;
    Meaning last_ = Meaning::Unknown;  // of the last word
    std::vector<DateToken> tokens_;
};

}  // namespace

std::vector<DateToken> DateTokens(std::u16string_view text) { return Tokenizer(text).Run(); }
