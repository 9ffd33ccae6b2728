// Finds given names, surname and suffix in a typed name.
#include <algorithm>
#include <optional>
#include <vector>

#include "model/names/name_endings.h"
#include "model/names/name_equivalents.h"
#include "model/names/name_value.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/model.h"

namespace {

// Surname particles, separated by backslashes: those that may stand alone ("van", "de"), and those that
// follow another ("der" in "van der").
constexpr int texts_of_particles = 6;

using Words = std::vector<std::u16string>;

// The ids text to text + texts - 1 must be consecutive, as each loads one list. Empty pieces are
// dropped, so a doubled or closing backslash yields no word.
Words LoadWords(int text, int texts = texts_of_particles) {
    Words words;
    for (int i = 0; i < texts; ++i) {
        const std::u16string list = String_Load(static_cast<std::uint32_t>(text + i));
        for (std::size_t at = 0; at < list.size();) {
            const std::size_t end = std::min(list.find(u'\\', at), list.size());
            if (end > at) words.push_back(list.substr(at, end - at));
            at = end + 1;
        }
    }
    return words;
}

// The equal length is asked for besides, so a word that the locale holds equal but that is spelled
// with more or fewer units doesn't match.
bool Has(const Words& words, std::u16string_view word) {
    return std::ranges::any_of(words, [word](const std::u16string& listed) {
        return listed.size() == word.size() && Locale_StringCompare(listed, word, IgnoreCase) == 0;
    });
}
bool IsParticle(std::u16string_view word) {
    // Loaded at the first call and kept as long as the program runs, so a later change of the
    // texts wouldn't be noticed.
    static const Words words = LoadWords(Text::Particles);
    return Has(words, word);
}
bool IsSecondParticle(std::u16string_view word) {
    static const Words words = LoadWords(Text::SecondParticles);
    return Has(words, word);
}
bool IsAlsoGivenName(std::u16string_view word) {
    static const Words words = LoadWords(Text::GivenParticles, 1);
    // The capital tells a name from a particle: "Della" passes, "della" doesn't. Has must come
    // first. LoadWords stores no empty word, so an empty one fails there and word[0] isn't read.
    return Has(words, word) && Char_To(word[0], CharUpper) == word[0];
}

// Offsets into the parser's text, with `end` one past the last character. NameValue::Place holds
// the last character itself, hence the "- 1" wherever a token becomes a place.
struct Token {
    std::size_t first, end;
};

// Splits the text into tokens, notes which one ends the surname, takes out endings such as "III"
// and gives the rest to the parts. One object serves one Run. It keeps only a view, so the text
// must outlive it unchanged.
class Parser {
  public:
    explicit Parser(std::u16string_view text)
        : text_(text), has_marks_(std::ranges::count(text, u'\\') >= 2) {}

    // Needs a name whose parts all point at the end of the text, because only the parts that are
    // found get written. Endings go out before Assign, which would otherwise take the last of them
    // for a surname or middle name.
    void Run(NameValue& name) {
        Split();
        const std::optional<Token> endings = tokens_.empty() ? std::nullopt : TakeEndings();
        if (!tokens_.empty()) Assign(name);
        if (!endings) return;
        // A suffix beside them goes with them; one behind the given names would take them along.
        NameValue::Place& suffix = name.parts[NameSuffix];
        // In "Smith III, John, MD" the ending starts at 6, John at 11 and ", MD" at 15. One range
        // over both would hold John too, so ", MD" is given up and "III" stays.
        const std::size_t given = name.parts[NameGiven].first;
        if (given > endings->first && given < suffix.first)
            suffix = {Place(text_.size()), Place(text_.size())};
        if (suffix.first >= text_.size() || suffix.first > endings->first)
            suffix.first = Place(endings->first);
        // An empty suffix has the text's size as its last place. It counts as 0 here, so that the
        // endings' own last character wins.
        suffix.last =
            Place(std::max<std::size_t>(endings->end - 1, suffix.last < text_.size() ? suffix.last : 0));
    }

  private:
    // Both are negative, so `surname_ >= 0` means that the index of a token is known.
    static constexpr int unset = -1, none = -2;  // surname_: not known yet; a comma before everything else

    static std::uint8_t Place(std::size_t at) { return static_cast<std::uint8_t>(at); }
    std::u16string_view Word(const Token& token) const {
        return text_.substr(token.first, token.end - token.first);
    }
    int Count() const { return static_cast<int>(tokens_.size()); }
    void SkipBlanks() { at_ = std::min(text_.find_first_not_of(u' ', at_), text_.size()); }

    // Every branch moves at_ on by at least one character, so the loop ends. Once the surname is
    // settled, a further backslash is an ordinary character of a word.
    void Split() {
        for (SkipBlanks(); at_ < text_.size(); SkipBlanks()) {
            if (text_[at_] == u'\\' && surname_ == unset)
                TakeDelimited();
            else if (text_[at_] == u',')
                TakeLeadingComma();
            else
                TakePlain();
        }
    }
    // "\van der Berg\", taken as typed; "\\" is a surname that is known to be empty.
    void TakeDelimited() {
        ++at_;
        SkipBlanks();
        const std::size_t closing = std::min(text_.find(u'\\', at_), text_.size());
        Token token{at_, closing};
        while (token.end > token.first && text_[token.end - 1] == u' ') --token.end;
        // An empty surname still gets a token, placed at the end of the text where Assign skips
        // it. Without it, John in "John \\" would become the surname.
        if (token.end == token.first) token = {text_.size(), text_.size()};
        at_ = std::min(closing + 1, text_.size());
        surname_ = Count();
        delimited_ = true;
        tokens_.push_back(token);
    }
    void TakeLeadingComma() {
        ++at_;
        // ", John Paul" has no surname: John is the given name and Paul the middle name.
        if (surname_ == unset && !has_marks_) surname_ = none;
    }
    void TakePlain() {
        const std::size_t first = at_;
        // Until the surname is known a backslash ends a word as well, so "Paul\Berg\" needs no
        // blank between the two.
        at_ = std::min(text_.find_first_of(surname_ == unset ? u" ,\\" : u" ,", at_), text_.size());
        tokens_.push_back({first, at_});
        SkipBlanks();
        if (at_ >= text_.size() || text_[at_] != u',') return;
        ++at_;
        // Only the last word before the comma is noted. Whether words before it belong to the
        // surname is left to IsAllSurname and FirstOfSurname.
        if (surname_ == unset && !has_marks_) surname_ = Count() - 1;  // "Smith, John"
    }

    bool IsGeneration(const Token& token) const {
        return Name_IsGeneration(Word(token)) &&
               (token.end == text_.size() || text_[token.end] == u' ' || text_[token.end] == u',');
    }
    // Where the words begin that end a name without a comma: "III", "Jr.", "MD PhD", "d. Ä.". At least
    // `kept` tokens are others.
    int FirstEnding(int end, int kept) const {
        constexpr int longest_phrase = 2;
        for (int words = 1; words <= longest_phrase && end - words >= kept; ++words) {
            const Token &from = tokens_[static_cast<std::size_t>(end - words)],
                        &to = tokens_[static_cast<std::size_t>(end - 1)];
            const bool ends = words == 1 && IsGeneration(from);
            // Behind a comma they are a suffix anyway.
            if (ends || (!CommaBefore(from) && Name_IsNeverAName(Word({from.first, to.end}))))
                return FirstEnding(end - words, kept);
        }
        return end;
    }
    // Needs first < end. The result also covers what lies between the tokens, commas included.
    // Later tokens move down, so surname_ must point before `first`.
    Token Take(int first, int end) {
        const auto at = [&](int i) { return tokens_.begin() + i; };
        const Token taken{at(first)->first, at(end - 1)->end};
        tokens_.erase(at(first), at(end));
        return taken;
    }

    // Behind the surname or at the end.
    std::optional<Token> TakeEndings() {
        if (surname_ >= 0 && !delimited_)
            if (const auto endings = TakeEndingsOfSurname()) return endings;
        // Nothing stands behind the surname. Otherwise the search below spares the surname and
        // what precedes it, or the first token if no surname is known.
        if (surname_ == Count() - 1) return {};
        const int first = FirstEnding(Count(), std::max(surname_, 0) + 1);
        return first == Count() ? std::nullopt : std::optional(Take(first, Count()));
    }

    // "Smith III, John", "Smith, Jr., John"
    std::optional<Token> TakeEndingsOfSurname() {
        // "Smith, Jr., John" has surname_ 0 and starts with first = end = 1. "Jr." is a piece that
        // ends a name and John still follows, so `end` becomes 2 and "Jr." is taken. In "John
        // Smith, Jr." only endings follow the comma, and they are left to the caller.
        int first = FirstEnding(surname_ + 1, 1), end = surname_ + 1;
        while (!EndsName(end) && end + 1 < Count() && EndsName(end, end + 1)) ++end;
        if (first == end) return {};
        surname_ = first - 1;
        return Take(first, end);
    }

    // Whether each piece between two commas, from this token on, is one that ends a name. With `end` only
    // one piece is looked at, and it has to end there.
    bool EndsName(int first, int end = -1) const {
        while (first < Count()) {
            int next = first + 1;
            while (next < Count() && !CommaBefore(tokens_[static_cast<std::size_t>(next)])) ++next;
            // A piece passes as one phrase, like "d. Ä.", or if each of its words is an ending,
            // like "MD PhD".
            const Token piece{tokens_[static_cast<std::size_t>(first)].first,
                              tokens_[static_cast<std::size_t>(next - 1)].end};
            const auto is_ending = [&](const Token& token) { return Name_IsEnding(Word(token)); };
            if (!is_ending(piece) && !std::all_of(tokens_.begin() + first, tokens_.begin() + next, is_ending))
                return false;
            if (end >= 0) return next == end;
            first = next;
        }
        return true;
    }

    // "García López, María", but not "John Smith, Jr.", "John Smith, Knight" or "Olga Berg, of York".
    bool IsAllSurname() const {
        // EndsName is also true when nothing follows, so past this line there is a token behind
        // the surname for `behind` to refer to.
        if (delimited_ || surname_ < 1 || EndsName(surname_ + 1)) return false;
        const auto begins = [&](const Token& token, int with) {
            return (Char_Type(text_[token.first]) & with) != 0;
        };
        const Token &last = tokens_[static_cast<std::size_t>(surname_)],
                    &behind = tokens_[static_cast<std::size_t>(surname_ + 1)];
        // In "ole Ntimama" that is no name either.
        const auto is_small = [&](const Token& token) {
            // A small letter tells something only if the surname has a capital. In a name typed
            // all in small letters no word is ruled out by it.
            return begins(token, CharIsLower) && begins(last, CharIsUpper);
        };
        if (is_small(behind)) return false;
        const auto is_given = [&](const Token& token) {
            return !is_small(token) && Name_IsGivenName(Word(token), false);
        };
        // Either the word behind the comma is a known given name, or none of the words before the
        // surname's last one is.
        return Name_IsGivenName(Word(behind)) ||
               std::none_of(tokens_.begin(), tokens_.begin() + surname_, is_given);
    }

    // Particles before the surname's last word belong to it.
    int FirstOfSurname(int last) const {
        const auto word = [&](int i) { return Word(tokens_[static_cast<std::size_t>(i)]); };
        // The pair goes first: in "Jan van der Berg" it returns 1, the index of "van". The test
        // for one particle would add "der" at most and leave "van" as a middle name.
        if (last >= 2 && IsSecondParticle(word(last - 1)) && IsParticle(word(last - 2))) return last - 2;
        // Only for two words without comma or marks, where the particle would otherwise leave no
        // given name.
        if (last == 1 && surname_ == unset && IsAlsoGivenName(word(0))) return last;  // "Della Jones"
        if (last >= 1 && IsParticle(word(last - 1))) return last - 1;
        return last;
    }

    // Needs at least one token. Words before the surname mean that the given names come first;
    // otherwise they follow it, or there is no surname at all.
    void Assign(NameValue& name) const {
        const auto set = [&](NamePart part, int first, int last) {
            const Token &from = tokens_[static_cast<std::size_t>(first)],
                        &to = tokens_[static_cast<std::size_t>(last)];
            if (from.first < text_.size()) name.parts[part] = {Place(from.first), Place(to.end - 1)};
        };
        const int last_token = Count() - 1;
        int last = surname_ == none ? -1 : surname_ == unset ? last_token : surname_;
        // A marked surname is a single token and gets no particles from outside its marks.
        const int first = last < 0 || IsAllSurname() ? 0 : delimited_ ? last : FirstOfSurname(last);
        if (last >= 0) set(NameSurname, first, last);

        if (last >= 0 && first >= 1) {  // given names, surname, suffix
            set(NameGiven, 0, 0);
            if (first >= 2) set(NameMiddle, 1, first - 1);
            if (last < last_token) SetSuffix(name, last + 1);
            return;
        }
        if (last >= last_token) return;
        set(NameGiven, last + 1, last + 1);
        int middle_end = last_token;
        // Starts behind the given name, whose own comma only closes the surname. In "Smith, John
        // Paul, MD" the comma before token 3 makes ", MD" the suffix, places 16 to 19, and Paul
        // alone the middle name.
        for (int i = last + 2; i <= last_token; ++i)
            if (CommaBefore(tokens_[static_cast<std::size_t>(i)])) {
                SetSuffix(name, i);
                middle_end = i - 1;
                break;
            }
        if (middle_end >= last + 2) set(NameMiddle, last + 2, middle_end);
    }

    std::optional<std::size_t> CommaBefore(const Token& token) const {
        // At 0 there is nothing before the token, and 0 - 1 would wrap and search the whole text
        // from its end.
        const std::size_t at = token.first ? text_.find_last_not_of(u' ', token.first - 1) : text_.npos;
        return at != text_.npos && text_[at] == u',' ? std::optional(at) : std::nullopt;
    }
    // A suffix keeps the comma that it was typed with: ", Jr."
    void SetSuffix(NameValue& name, int first) const {
        const Token& token = tokens_[static_cast<std::size_t>(first)];
        name.parts[NameSuffix] = {Place(CommaBefore(token).value_or(token.first)),
                                  Place(tokens_.back().end - 1)};
    }

    std::u16string_view text_;
    bool has_marks_;  // then they name the surname, and no comma does
    std::size_t at_ = 0;
    std::vector<Token> tokens_;
    // Index in tokens_ of the surname's last word, or one of the two constants above. Whoever
    // removes tokens before it has to adjust it.
    int surname_ = unset;
    bool delimited_ = false;
};

}  // namespace

NameValue Name_SetText(std::u16string_view text) {
    NameValue name;
    name.text = text.substr(0, Text_CharacterStart(text, NameMaxLength));
    // Parts that the parser doesn't find stay like this, which is how an empty part looks. The
    // parser gets name.text and not the argument, so that places refer to the text as cut.
    name.parts.fill(
        {static_cast<std::uint8_t>(name.text.size()), static_cast<std::uint8_t>(name.text.size())});
    Parser(name.text).Run(name);
    return name;
}

std::u16string Name_CollapseBlanks(std::u16string_view text) {
    std::u16string collapsed;
    // Only blanks are merged; "a  b" becomes "a b".
    for (const char16_t c : String_Trim(text))
        if (c != u' ' || !collapsed.ends_with(u' ')) collapsed += c;
    return collapsed;
}
