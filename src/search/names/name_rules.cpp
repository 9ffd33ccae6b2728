#include "search/names/name_rules.h"

#include <algorithm>
#include <array>

#include "model/names/name_equivalents.h"

namespace {

using Text = std::u16string;
enum class Part { Surname, GivenNames };

bool Corrects(NameRuleMode mode) {
    return mode == NameRuleMode::CorrectOrGiveUp || mode == NameRuleMode::Correct;
}

// The character at a place, 0 outside the text.
char16_t At(const Text& text, std::size_t place) { return place < text.size() ? text[place] : u'\0'; }
char16_t Before(const Text& text, std::size_t place) { return place ? text[place - 1] : u'\0'; }
bool StartsWord(const Text& text, std::size_t place) { return place == 0 || text[place - 1] == u' '; }
std::size_t RunEnd(const Text& text, std::size_t place) {
    return std::min(text.find_first_not_of(text[place], place), text.size());
}

NameFinding Blanks(Text& text) {
    const Text normal = Match_NormalizeBlanks(text);
    // Blanks at the ends alone go without a word.
    const std::size_t first = text.find_first_not_of(u' ');
    const Text inner =
        first == text.npos ? Text() : text.substr(first, text.find_last_not_of(u' ') - first + 1);
    const bool found = inner != normal;
    text = normal;
    return found ? NameFinding::Blanks : NameFinding::None;
}

NameFinding Hyphens(NameRuleMode mode, Text& text) {
    // "Abd al-'Aziz", "(1908-1979)"
    const auto is_joined = [](char16_t c) {
        return Match_IsLetter(c) || Match_IsDigit(c) || c == u'\'' || c == u'’' || c == u'‘';
    };
    NameFinding finding = NameFinding::None;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t before = Before(text, i);  // "K.-H."
        if (text[i] != u'-' || ((is_joined(before) || before == u'.') && is_joined(At(text, i + 1))))
            continue;
        finding = NameFinding::Hyphen;
        if (Corrects(mode)) text[i] = u'?';
    }
    return finding;
}

NameFinding Underscores(NameRuleMode mode, Text& text) {
    const auto joins = [](char16_t c) { return Match_IsLetter(c) || Match_IsDigit(c); };
    NameFinding finding = NameFinding::None;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'_') continue;
        finding = NameFinding::Underscore;
        if (Corrects(mode)) text[i] = joins(Before(text, i)) && joins(At(text, i + 1)) ? u' ' : u'?';
    }
    return finding;
}

NameFinding Asterisks(Part part, NameRuleMode mode, Text& text) {
    const bool surname = part == Part::Surname;
    if (surname && text == u"*" && mode == NameRuleMode::CorrectOrGiveUp) return NameFinding::NotCorrectable;
    NameFinding finding = NameFinding::None;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'*') continue;
        const std::size_t end = RunEnd(text, i);
        const bool marks_word =
            surname ? Match_IsLetter(At(text, end))
                    : Match_IsUpperLetter(At(text, end)) && Match_IsLowerLetter(At(text, end + 1));
        if (StartsWord(text, i) && marks_word) {
            if (surname && mode == NameRuleMode::CorrectOrGiveUp && Match_IsLowerLetter(text[end]))
                return NameFinding::NotCorrectable;
            text.erase(i, end - i);
        } else {
            text.replace(i, 1, u"???");
            i += 2;
        }
        finding = NameFinding::Asterisk;
    }
    return finding;
}

// Periods that belong to no abbreviation: at the start of a word, and inside one. "Capt.Jacob" only lacks its
// blank. Looks at the first `end` characters and moves `end` along.
NameFinding StrayPeriods(NameRuleMode mode, Text& text, std::size_t& end) {
    NameFinding finding = NameFinding::None;
    const auto remove = [&](std::size_t from, std::size_t count) {
        text.erase(from, count);
        end -= count;
    };
    for (std::size_t i = 0; i < end; ++i) {
        if (text[i] != u'.' || !StartsWord(text, i)) continue;
        finding = NameFinding::Periods;
        if (!Corrects(mode)) continue;
        remove(i, std::min(RunEnd(text, i), end) - i);
        while (i < end && text[i] == u' ') remove(i, 1);
        if (i) --i;
    }
    for (std::size_t i = end; i-- > 0;) {
        if (text[i] != u'.' || i + 1 >= end || text[i + 1] == u' ' || text[i + 1] == u'-') continue;
        finding = NameFinding::Periods;
        if (!Corrects(mode)) continue;
        if (Match_IsUpperLetter(text[i + 1])) {
            text.insert(i + 1, 1, u' ');
            ++end;
        } else {
            remove(i, 1);
        }
    }
    return finding;
}

bool StartsLikeParticle(const Text& text, std::size_t i) {  // "D Angelo", "O Brien"
    return std::u16string_view(u"DLNO").find(text[i]) != Text::npos && At(text, i + 1) == u' ' &&
           Match_IsUpperLetter(At(text, i + 2)) && Match_IsLetter(At(text, i + 3));
}

// "Christian I" is the first of his name, and "John V" may be the fifth; only "J V" are initials for certain.
bool MayBeNumber(const Text& text, std::size_t i) {
    if (i == 0 || i + 1 < text.size() || (text[i] != u'I' && text[i] != u'V')) return false;
    const std::size_t before = text.find_last_not_of(u" ,", i - 1);
    return before != text.npos && Match_IsLetter(text[before]) && Match_IsLetter(Before(text, before));
}

NameFinding GivenPeriods(NameRuleMode mode, Text& text) {
    std::size_t end = std::min(text.find(u','), text.size());
    for (std::size_t i = 0; i + 3 < end; ++i) {
        if (!StartsWord(text, i) || !Match_IsLetter(text[i]) || text[i + 1] != u'.' ||
            !Match_IsLetter(text[i + 2]) || text[i + 3] != u'.')
            continue;
        text.insert(i + 2, 1, u' ');
        ++end;
    }
    NameFinding finding = StrayPeriods(mode, text, end);
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t before = Before(text, i), after = At(text, i + 1);
        const bool alone =
            (i == 0 || before == u' ' || before == u',') && (!after || after == u' ' || after == u',');
        if (!alone || !Match_IsUpperLetter(text[i]) || StartsLikeParticle(text, i) || MayBeNumber(text, i))
            continue;
        finding = NameFinding::Periods;
        if (Corrects(mode)) text.insert(++i, 1, u'.');
    }
    return finding;
}

NameFinding TrailingCommas(Part part, NameRuleMode mode, Text& text) {
    NameFinding finding = NameFinding::None;
    const std::size_t kept = text.find_last_not_of(u" ,") + 1;
    if (kept < text.size()) {
        finding = NameFinding::InvalidCharacters;
        if (Corrects(mode)) text.erase(kept);
    }
    if (part == Part::Surname && mode == NameRuleMode::CorrectOrGiveUp && text.find(u',') != text.npos)
        finding = NameFinding::NotCorrectable;
    return finding;
}

bool IsOrdinal(const Text& text, std::size_t after_digits) {  // "3rd"
    const Text ending = {Match_Lower(At(text, after_digits)), Match_Lower(At(text, after_digits + 1))};
    return ending == u"st" || ending == u"nd" || ending == u"rd" || ending == u"th";
}

// "Mª José", "O´Neil" and "Gal·la" are written so, and some names are kept together by a no-break space.
bool IsInvalid(char16_t c) {
    constexpr std::u16string_view used_in_names = u"\u00A0\u00AA\u00B4\u00B7\u00BA";
    return (c > 0 && c < 32) || (c >= 127 && c <= 191 && used_in_names.find(c) == Text::npos);
}

// Behind these stands another name: "Mary Smith née Jones". Not behind "und": "von und zu".
bool LeadsToAnotherName(std::u16string_view word) {
    constexpr std::u16string_view words[] = {u"née", u"nee", u"born",  u"geb.",     u"geborene",
                                             u"aka", u"AKA", u"alias", u"formerly", u"and"};
    return std::ranges::find(words, word) != std::end(words);
}

NameFinding OtherNames(const Text& text) {
    for (std::size_t begin = 0, end = 0; end < text.size(); begin = end + 1) {
        end = std::min(text.find(u' ', begin), text.size());
        if (LeadsToAnotherName(std::u16string_view(text).substr(begin, end - begin)))
            return NameFinding::Bracketed;
    }
    return NameFinding::None;
}

NameFinding InvalidCharacters(Part part, NameRuleMode mode, Text& text, Text& moved_out) {
    const bool gives_up = mode == NameRuleMode::CorrectOrGiveUp, removes = mode == NameRuleMode::Correct;
    NameFinding finding = NameFinding::None;
    const auto note = [&](bool correctable) {
        if (!correctable && gives_up)
            finding = NameFinding::NotCorrectable;
        else if (finding == NameFinding::None)
            finding = NameFinding::InvalidCharacters;
    };
    moved_out.clear();
    std::size_t delimiters = 0;
    for (std::size_t i = 0; i < text.size();) {
        const char16_t c = text[i];
        const std::size_t opening = std::u16string_view(u"\"([<").find(c);
        const bool before_letter = Match_IsLetter(At(text, i + 1));
        const bool of_name = (c == u'!' && StartsWord(text, i) && before_letter) ||  // "!Kaha", a click
                             (c == u'/' && Match_IsLetter(Before(text, i)) && before_letter);  // "a/l Muthu"
        if (IsInvalid(c)) {
            note(true);
            if (Corrects(mode)) text[i] = u'?';
            ++i;
        } else if (!of_name && std::u16string_view(u"~!@#$%^&)+={}]|:;/").find(c) != Text::npos) {
            note(false);
            if (removes)
                text.erase(i, 1);
            else
                ++i;
        } else if (Match_IsDigit(c)) {
            while (Match_IsDigit(At(text, i))) ++i;
            if (!IsOrdinal(text, i)) note(false);
        } else if (opening != Text::npos) {
            const std::size_t closing = text.find(u"\")]>"[opening], i + 1);
            if (closing == text.npos) {
                note(true);
                if (removes)
                    text.erase(i, 1);
                else
                    ++i;
                continue;
            }
            const bool has_letter =
                std::any_of(text.begin() + static_cast<std::ptrdiff_t>(i),
                            text.begin() + static_cast<std::ptrdiff_t>(closing), Match_IsLetter);
            if (has_letter)
                finding = NameFinding::Bracketed;
            else if (part == Part::Surname)  // among given names "(2)" tells two people apart
                note(true);
            if (removes && has_letter) {
                moved_out += text.substr(i + 1, closing - i - 1) + u' ';
                text.erase(i, std::min(text.find_first_not_of(u' ', closing + 1), text.size()) - i);
            } else {
                i = closing + 1;
            }
        } else {
            delimiters += c == u'\\';
            ++i;
        }
    }
    if (delimiters % 2) finding = gives_up ? NameFinding::NotCorrectable : NameFinding::InvalidCharacters;
    if (finding != NameFinding::None && Corrects(mode)) text = Match_NormalizeBlanks(text);
    moved_out = Match_NormalizeBlanks(moved_out);
    return finding == NameFinding::None && part == Part::GivenNames ? OtherNames(text) : finding;
}

NameFinding QuestionMarks(Part part, NameRuleMode mode, Text& text) {
    const bool surname = part == Part::Surname;
    NameFinding finding = NameFinding::None;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'?') continue;
        const std::size_t end = RunEnd(text, i);
        const char16_t next = At(text, end);
        if (StartsWord(text, i) && (surname ? Match_IsLetter(next) : Match_IsUpperLetter(next))) {
            if (surname && mode == NameRuleMode::CorrectOrGiveUp && Match_IsLowerLetter(next))
                return NameFinding::NotCorrectable;
            text.erase(i, end - i);
            finding = NameFinding::QuestionMarks;
        } else {
            if (end - i > 3) {
                text.erase(i + 3, end - i - 3);
                finding = NameFinding::QuestionMarks;
            }
            i = std::min(end, i + 3) - 1;
        }
    }
    return finding;
}

NameFinding Empty(Part part, NameRuleMode mode, Text& text) {
    if (!text.empty()) return NameFinding::None;
    if (part == Part::Surname && mode == NameRuleMode::Correct)
        text = u"\\\\";  // a surname that is known to be empty
    else if (Corrects(mode))
        text = u"???";
    return NameFinding::Empty;
}

// ---- capitals ----

struct Letters {
    std::size_t upper = 0, lower = 0;
    bool in_a_row = false;  // capitals, but for those of "IJsbrandy"
};
Letters CountLetters(std::u16string_view word) {
    Letters letters;
    for (std::size_t i = 0; i < word.size(); ++i) {
        const bool is_upper = Match_IsUpperLetter(word[i]);
        letters.upper += is_upper;
        letters.lower += Match_IsLowerLetter(word[i]) && word[i] != u'ß';  // which has no capital
        const bool is_dutch =
            word.substr(i ? i - 1 : 0, 2) == u"IJ" && i + 1 < word.size() && Match_IsLowerLetter(word[i + 1]);
        letters.in_a_row |= i > 0 && is_upper && Match_IsUpperLetter(word[i - 1]) && !is_dutch;
    }
    return letters;
}

// "O'BRIEN-SMITH", "MCDONALD", "McDONALD", "dAVID"; but "Karl IV." is the fourth.
Text Recased(std::u16string_view word) {
    const auto is_mark = [](char16_t c) { return std::u16string_view(u"-'’./").find(c) != Text::npos; };
    const bool keeps_capitals = CountLetters(word).lower && Match_IsUpperLetter(word[0]);
    const bool is_number = word.find_first_not_of(u"IVXivx.") == word.npos;
    Text recased(word);
    std::size_t piece = 0;
    for (std::size_t i = 0; i < word.size(); ++i) {
        if (i == piece && !Match_IsLetter(word[i])) {
            ++piece;  // "?smith"
            continue;
        }
        if (is_mark(word[i])) {
            // Behind "O'" and "Dell'" a name begins, but not in "Ng'eno" and "Sha'ul".
            const bool goes_on = (word[i] == u'\'' || word[i] == u'’') && (i - piece == 2 || i - piece == 3);
            if (!goes_on) piece = i + 1;
            continue;
        }
        const bool after_mc = i == piece + 2 && i + 1 < word.size() && Match_Upper(word[piece]) == u'M' &&
                              Match_Upper(word[piece + 1]) == u'C';
        const bool is_kept = keeps_capitals && !Match_IsUpperLetter(word[i - (i > 0)]);  // the D of "McD"
        const bool ends_word = i + 1 == word.size() || is_mark(word[i + 1]);
        if (i == piece || after_mc || is_number)
            recased[i] = Match_Upper(word[i]);
        else if (word[i] == u'Σ' && ends_word)
            recased[i] = u'ς';
        else if (!is_kept)
            recased[i] = Match_Lower(word[i]);
    }
    return recased;
}

// "van der Berg", but "Mc Donald", "O Brien" and "St. Clair"
bool IsSmallParticle(std::u16string_view word) {
    constexpr std::u16string_view with_capital[] = {u"mc", u"mac", u"o", u"st", u"saint", u"san", u"santa"};
    const std::u16string_view letters = word.substr(0, word.find(u'.'));
    const bool is_plain = letters.find_first_not_of(u"abcdefghijklmnopqrstuvwxyz") == letters.npos;
    return letters == u"der" || (is_plain && Match_IsParticle(letters) &&  // "lópez" would be "l"
                                 std::ranges::find(with_capital, letters) == std::end(with_capital));
}

// Is this word written as nobody writes a name: SMITH, smith, JOhn? Others with small and capital letters are
// right, be it "al-Khwarizmi", "FitzGerald" or "Mei-ling". `others`: of the rest of the text.
bool HasWrongCapitals(Part part, std::u16string_view word, const Letters& others, bool is_last) {
    const Letters letters = CountLetters(word);
    if (part == Part::GivenNames && LeadsToAnotherName(word)) return false;
    if (letters.upper && letters.lower) return letters.in_a_row;
    if (letters.upper == 2 && !others.in_a_row)  // "NN", or the initials of "AJ", but "WM."
        return !word.starts_with(u"NN") &&
               (part == Part::Surname || (word.size() == 3 && word.back() == u'.'));
    if (letters.upper || !letters.lower) return letters.upper > 1;
    if (letters.lower == 1 && !others.lower) return false;
    // "Sven the Dane" and "Ortega y Gasset", but "John henry"
    if (others.upper) return part == Part::GivenNames && Name_IsGivenName(word);
    const bool is_small = word.starts_with(u"ff") || word[0] == u'\'' || word[0] == u'’';  // "ffolkes", "'t"
    return (is_last || !IsSmallParticle(word)) && !is_small;
}

NameFinding Capitals(Part part, Text& text, bool write) {
    const std::size_t suffix = Match_FindRomanSuffix(text);
    const Text before = text;
    NameFinding finding = NameFinding::None;
    for (std::size_t begin = 0; begin < before.size();) {
        const std::size_t end = std::min(before.find_first_of(u" ,", begin), before.size());
        const std::u16string_view word = std::u16string_view(before).substr(begin, end - begin);
        if (begin == suffix) {
            for (std::size_t i = begin; write && i < end; ++i) text[i] = Match_Upper(text[i]);
        } else if (!word.empty() && !Match_IsDigit(word[0])) {
            const Text others =
                before.substr(0, begin) + before.substr(end, suffix > end ? suffix - end : Text::npos);
            if (HasWrongCapitals(part, word, CountLetters(others), end == before.size()) &&
                Recased(word) != word) {  // "K.S." is right
                finding = NameFinding::Capitals;
                if (write) text.replace(begin, end - begin, Recased(word));
            }
        }
        begin = end + 1;
    }
    return finding;
}

// As people write them; the first that fits counts, so the longer stand first.
constexpr std::array<std::u16string_view, 35> kWrittenParticles = {
    u"Dal",   u"da",  u"Da",     u"Dela",   u"Delos", u"del",    u"Del",    u"Den",   u"Des",
    u"de",    u"De",  u"Di",     u"Du",     u"d'",    u"D'",     u"le",     u"Le",    u"la",
    u"La",    u"Los", u"Lo",     u"L'",     u"Mac",   u"Mc",     u"O'",     u"Santa", u"San",
    u"Saint", u"St",  u"Vanden", u"Vander", u"Van",   u"Vonden", u"Vonder", u"Von"};

std::size_t WrittenParticleLength(std::u16string_view word) {
    const auto it = std::find_if(kWrittenParticles.begin(), kWrittenParticles.end(),
                                 [word](std::u16string_view particle) { return word.starts_with(particle); });
    return it == kWrittenParticles.end() ? 0 : it->size();
}

NameFinding CapitalsAfterParticle(NameRuleMode mode, Text& text) {
    NameFinding finding = NameFinding::None;
    for (std::size_t begin = 0; begin < text.size();) {
        const std::size_t end = std::min(text.find_first_of(u" -", begin), text.size());
        const std::u16string_view word = std::u16string_view(text).substr(begin, end - begin);
        const bool capitals_in_a_row =
            std::adjacent_find(word.begin(), word.end(), [](char16_t a, char16_t b) {
                return Match_IsUpperLetter(a) && Match_IsUpperLetter(b);
            }) != word.end();
        if (Match_IsAllUpper(word) || Match_IsAllLower(word) || capitals_in_a_row) {
            std::size_t kept = WrittenParticleLength(word);
            if (std::any_of(word.begin() + static_cast<std::ptrdiff_t>(kept), word.end(),
                            Match_IsLowerLetter))
                kept = 0;
            Text recased(word);
            for (std::size_t i = kept; i < recased.size(); ++i)
                recased[i] = i == kept ? Match_Upper(recased[i]) : Match_Lower(recased[i]);
            if (recased != word) finding = NameFinding::Capitals;
            if (Corrects(mode)) text.replace(begin, end - begin, recased);
        }
        begin = end + 1;
    }
    return finding;
}

NameFinding Apply(WordTable& words, Part part, NameRule rule, NameRuleMode mode, Text& text,
                  Text& moved_out) {
    const bool surname = part == Part::Surname;
    std::size_t end = text.size();
    switch (rule) {
        case NameRule::Blanks: return Blanks(text);
        case NameRule::Hyphens: return Hyphens(mode, text);
        case NameRule::Underscores: return Underscores(mode, text);
        case NameRule::Asterisks: return Asterisks(part, mode, text);
        case NameRule::Periods: return surname ? StrayPeriods(mode, text, end) : GivenPeriods(mode, text);
        case NameRule::TrailingCommas: return TrailingCommas(part, mode, text);
        case NameRule::InvalidCharacters: return InvalidCharacters(part, mode, text, moved_out);
        case NameRule::QuestionMarks: return QuestionMarks(part, mode, text);
        case NameRule::Empty: return Empty(part, mode, text);
        case NameRule::Capitals: return Capitals(part, text, Corrects(mode));
        case NameRule::CapitalsAfterParticle: return CapitalsAfterParticle(mode, text);
        case NameRule::Spelling:
            return words.spelling.HasWords(text, !surname, surname) ? NameFinding::None
                                                                    : NameFinding::Unknown;
    }
    return NameFinding::None;
}

}  // namespace

NameFinding Match_ApplyNameRule(WordTable& words, NameRule rule, NameRuleMode mode, Text& surname,
                                Text& moved_out) {
    return Apply(words, Part::Surname, rule, mode, surname, moved_out);
}

NameFinding Match_ApplyGivenRule(WordTable& words, NameRule rule, NameRuleMode mode, Text& given,
                                 Text& moved_out) {
    return Apply(words, Part::GivenNames, rule, mode, given, moved_out);
}
