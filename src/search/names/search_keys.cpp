/*
 * Turns names into keys that can be compared in spite of their spelling: Soundex codes, folded or
 * case-swapped keys, and lists of folded words. For the keys, MarkGroups divides the given names
 * and JoinParticles closes up the surname; the word lists join particles in a loop of their own.
 * Match_MakeFastFindKey picks the layout by the table's version and builds the newer ones on
 * Match_MakeSearchKeys. Where titles are taken out, this comes before the given names are folded
 * or divided, because Match_ExtractTitleWords shortens the text it gets.
 */
#include "search/names/search_keys.h"

#include <algorithm>

#include "platform/base/text/locale.h"

namespace {

constexpr char16_t kGivenNames = 1, kGroup = 31;

// '0' for what vowels are like, 'X' for what is no letter.
char SoundexCode(char16_t c) {
    constexpr std::string_view codes = "01230120022455012623010202";  // A to Z
    // These count like vowels, so under VowelsSeparate they part two equal codes.
    if (Match_IsDigit(c) || c == u'\'' || c == u'_') return '0';
    const char16_t upper = Match_Upper(c);
    if (upper >= u'A' && upper <= u'Z') return codes[upper - u'A'];
    // Latin-1 capitals: Ç, Ð and Ñ are coded like C, D and N, other accented letters like vowels,
    // and ×, Þ and ß as no letter.
    switch (upper) {
        case 199: return '2';
        case 208: return '3';
        case 209: return '5';
        case 215:
        case 222:
        case 223: return 'X';
        default: return upper >= 192 && upper <= 221 ? '0' : 'X';
    }
}

std::u16string Upper(std::u16string_view text) {
    std::u16string upper(text);
    // Changes a to z and nothing else, so an é stays small in the keys of versions 2 and 3.
    std::transform(upper.begin(), upper.end(), upper.begin(),
                   [](char16_t c) { return c >= u'a' && c <= u'z' ? static_cast<char16_t>(c - 32) : c; });
    return upper;
}

// "VAN DER BERG" -> "VANDERBERG"
std::u16string JoinParticles(std::u16string_view folded) {
    std::u16string joined;
    // Where the current group begins in `joined`. At the second blank of "VAN DER BERG" the text
    // asked about is "VANDER", so particles already joined must be known as particles too.
    std::size_t group = 0;
    for (const char16_t c : folded) {
        if (c != u' ') {
            joined += c;
        } else if (!Match_IsParticle(std::u16string_view(joined).substr(group))) {
            joined += c;
            group = joined.size();
        }
    }
    return joined;
}

// "John, Jr." and "John III" are two groups each.
std::u16string MarkGroups(std::u16string_view names) {
    std::u16string given = Match_NormalizeBlanks(names);
    for (std::size_t comma; (comma = given.find(u',')) != given.npos;) {
        given[comma] = kGroup;
        given.erase(comma + 1, std::min(given.find_first_not_of(u' ', comma + 1), given.size()) - comma - 1);
    }
    // "John III" has its blank replaced by the mark. In "John, III" the mark from the comma
    // already stands before the numeral, so no second one is set.
    if (const std::size_t suffix = Match_FindRomanSuffix(given);
        suffix != given.npos && suffix > 0 && given[suffix - 1] == u' ') {
        const std::size_t end = given.find_last_not_of(u' ', suffix - 1) + 1;
        given.replace(end, suffix - end, 1, kGroup);
    }
    return given;
}

class FoldedWords {
  public:
    FoldedWords(const WordTable& words, std::u16string_view extra) : words_(words), extra_(extra) {}
    void Add(std::u16string_view word) {
        const std::u16string folded = Match_FoldText(words_.Folding(), word, extra_);
        // A word that folds to nothing is left out, so separators in a row leave no empty entry in
        // the list.
        if (folded.empty()) return;
        if (!text_.empty()) text_ += u',';
        text_ += folded;
    }
    void AddParts(std::u16string_view text, std::u16string_view separators) {
        for (std::size_t at = 0; at < text.size();) {
            const std::size_t end = std::min(text.find_first_of(separators, at), text.size());
            Add(text.substr(at, end - at));
            at = end + 1;
        }
    }
    std::u16string Take() { return std::move(text_); }

  private:
    const WordTable& words_;
    std::u16string_view extra_;
    std::u16string text_;
};

}  // namespace

std::u16string Match_Soundex(std::u16string_view name, SoundexRule rule) {
    if (name.empty()) return u"    ";
    std::u16string code = {name[0]};
    // The first letter's code counts as the previous one: in Pfister the f has the code of P and
    // is dropped, which gives P236.
    char previous = SoundexCode(name[0]);
    for (std::size_t i = 1; i < name.size() && code.size() < 4; ++i) {
        const char next = SoundexCode(name[i]);
        if (next >= '1' && next <= '6') {
            if (next != previous) code += static_cast<char16_t>(next);
            previous = next;
        } else if (rule == SoundexRule::AllSeparate || (rule == SoundexRule::VowelsSeparate && next == '0')) {
            // Forgets the previous code, so the same digit may follow again. Tymczak is T522 when
            // vowels separate, because of the a between z and k, and T520 under Plain.
            previous = '0';
        }
    }
    code.resize(4, u'0');
    return code;
}

std::u16string Match_MakeFastFindKey(const WordTable& words, std::u16string_view surname,
                                     std::u16string_view given) {
    std::u16string key, given_key;
    switch (words.Version()) {
        case 2:
        case 3:
            key = Upper(surname);
            given_key = Upper(given);
            break;
        case 4:
        case 5: {
            // Titles are cut from a copy, so that these keys begin the given names with a real
            // name.
            std::u16string without_titles(given);
            Match_ExtractTitleWords(words, without_titles, WordBeginsName);
            SearchKeys keys = Match_MakeSearchKeys(words, surname, without_titles, {});
            key = std::move(keys.surname);
            given_key = std::move(keys.given);
            break;
        }
        default: return u"FastFind key wrong version error";
    }
    // Without given names the character 1 is left out too, and the key is the bare surname.
    return given_key.empty() ? key : key + kGivenNames + given_key;
}

// Titles stay in `given` here: to match a FastFind key, the caller must take them out first.
SearchKeys Match_MakeSearchKeys(const WordTable& words, std::u16string_view surname,
                                std::u16string_view given, std::u16string_view other) {
    const FoldTable table = words.Folding();
    return {JoinParticles(Match_FoldText(table, surname)), Match_FoldText(table, MarkGroups(given)),
            Match_FoldText(table, other)};
}

SearchKeys Match_MakeCaseKeys(std::u16string_view surname, std::u16string_view given,
                              std::u16string_view other) {
    return {Match_SwapCase(std::u16string(surname)), Match_SwapCase(MarkGroups(given)),
            Match_SwapCase(std::u16string(other))};
}

GivenNameParts Match_SplitGivenNames(const WordTable& words, std::u16string given) {
    GivenNameParts parts;
    parts.titles = Match_ExtractTitleWords(words, given, WordBeginsName);
    given = Match_NormalizeBlanks(given);
    parts.first = given.substr(0, given.find_first_of(u" ,"));
    const std::u16string rest = given.substr(parts.first.size());
    // The numeral is looked for behind the first name, which therefore can't be taken for one. In
    // " Paul Henry III" it is found at 12, so the middle names are "Paul Henry" and the suffix is
    // "III".
    const std::size_t middle_end = std::min({rest.find(u','), Match_FindRomanSuffix(rest), rest.size()});
    parts.middle = Match_NormalizeBlanks(rest.substr(0, middle_end));
    parts.suffix = rest.substr(std::min(rest.find_first_not_of(u" ,", middle_end), rest.size()));
    return parts;
}

NameWordLists Match_MakeNameWordLists(const WordTable& words, std::u16string_view surname,
                                      std::u16string given, std::u16string_view extra) {
    NameWordLists lists;
    FoldedWords surnames(words, extra), first(words, extra), others(words, extra);

    std::u16string joined;
    for (std::size_t at = 0; at < surname.size();) {
        const std::size_t end = std::min(surname.find_first_of(u" -'", at), surname.size());
        joined += surname.substr(at, end - at);
        // Particles gather in `joined` until another word follows, so "van Berg" is one entry. A
        // particle that ends the surname stands by itself; if a separator comes after it, the Add
        // behind the loop saves it.
        if (!Match_IsParticle(joined) || end == surname.size()) {
            surnames.Add(joined);
            joined.clear();
        }
        at = end + 1;
    }
    surnames.Add(joined);

    // This also cuts the titles from `given`, so it must come before the first name is looked for.
    // "Jean-Paul Marie" then puts Jean and Paul in one list and Marie in the other.
    first.AddParts(Match_ExtractTitleWords(words, given, WordBeginsName), u" ,");
    given = Match_NormalizeBlanks(given);
    const std::size_t first_end = std::min(given.find_first_of(u" ,"), given.size());
    first.AddParts(std::u16string_view(given).substr(0, first_end), u"-");
    others.AddParts(std::u16string_view(given).substr(first_end), u" ,");
    return {surnames.Take(), first.Take(), others.Take()};
}

namespace {

// In "[--?--]" the hyphens join nothing, and needn't.
bool IsOfSigns(std::u16string_view text, std::size_t at) {
    // The stretch around the hyphen, up to a blank or backslash on either side or the end of the
    // text.
    const std::size_t first = text.find_last_of(u" \\", at) + 1, end = text.find_first_of(u" \\", at);
    return std::ranges::none_of(text.substr(first, end == text.npos ? end : end - first), Match_IsLetter);
}

}  // namespace

std::u16string Match_MarkStrayHyphens(std::u16string text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'-' || IsOfSigns(text, i)) continue;
        const bool at_end = i == 0 || i + 1 == text.size();
        const bool half_joined = !at_end && (text[i - 1] == u' ') != (text[i + 1] == u' ');
        if (at_end || half_joined || text[i - 1] == u'?' || text[i + 1] == u'-') text[i] = u'?';
    }
    return text;
}

std::u16string Soundex_OfTypedName(std::u16string_view typed) {
    // Letters that are no plain one with an accent, and what English clerks wrote.
    constexpr std::u16string_view own = u"ŁłØøĐđÐðÆæŒœÞþß", plain = u"LlOoDdDdAaOoTts";
    static_assert(own.size() == plain.size());
    std::u16string name;
    // Composed first, so that a letter and an accent typed separately are looked up as one
    // character. What stands before the first letter is skipped.
    for (const char16_t c : Text_Compose(typed)) {
        const std::size_t at = own.find(c);
        if (!name.empty() || (Char_Type(c) & CharIsLetter))
            name += at == own.npos ? Char_StripAccent(c) : plain[at];
    }
    std::u16string code = Match_Soundex(name, SoundexRule::AllSeparate);
    // Match_Soundex leaves the first letter as it was. There is a first character even without any
    // letter, as an empty name gives four blanks.
    code[0] = Char_To(code[0], CharUpper);
    return code;
}
