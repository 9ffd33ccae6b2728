/*
 * Sorts out names that end in brackets or quotes, which would otherwise pass for the surname.
 * Brackets_PutBehind moves such an ending to the suffix and notes it in brackets_misread. The
 * check of the surname then reports the move or unwraps a presumed surname, and the check of the
 * suffix deals with another name found there. All of them rely on FindLast for where the ending
 * begins.
 */
#include "search/rules/name_brackets.h"

#include <algorithm>

#include "model/names/name_endings.h"
#include "search/names/match_text.h"

namespace {

constexpr std::u16string_view Opening = u"\"([<", Closing = u"\")]>";

// Where they begin; without any, the end of the text.
std::size_t FindLast(std::u16string_view text) {
    std::size_t at = text.size();
    // Goes from the end over one group after another: in "Jones (a) (b)" it finds 10, then 6, and
    // stops at the "s". The opening is sought from end - 2, or a closing quote would be its own
    // partner.
    for (std::size_t end = at; end > 1; end = at ? at - 1 : 0) {
        const std::size_t kind = Closing.find(text[end - 1]);
        if (kind == text.npos) break;
        const std::size_t opening = text.rfind(Opening[kind], end - 2);
        if (opening == text.npos || (opening > 0 && text[opening - 1] != u' ')) break;
        at = opening;
    }
    return at;
}

bool HasLetter(std::u16string_view text) { return std::ranges::any_of(text, Match_IsLetter); }

bool HasOtherName(std::u16string_view suffix) {
    // Empty without brackets: HasLetter is then false, and the subtraction of 2 isn't reached.
    const std::u16string_view text = suffix.substr(FindLast(suffix));
    return HasLetter(text) && !Name_IsEnding(text.substr(1, text.size() - 2));  // "(Sr.)"
}

// "Mary (Smith)" and "Mary [Smith]" have a presumed surname, but "William" in front of "Bill" is his own
// name.
bool IsPresumed(std::u16string_view surname) {
    // The first closing sign must also be the last character: "(Smith) (Jones)" is two groups and
    // not a presumed surname.
    return (surname.starts_with(u'(') || surname.starts_with(u'[')) && FindLast(surname) == 0 &&
           surname.find_first_of(Closing) + 1 == surname.size();
}

}  // namespace

DataRuleNameTexts Brackets_PutBehind(DataRuleNameTexts name) {
    if (name.surname.empty() || Closing.find(name.surname.back()) == Closing.npos) return name;
    std::u16string text = name.surname;
    std::size_t at = FindLast(text);
    DataRuleNameTexts result = name;
    if (at > 0 && at < text.size()) {
        result.surname = Match_NormalizeBlanks(text.substr(0, at));
        // name.suffix is appended below and would otherwise be there twice.
        result.suffix.clear();
    } else {
        if (name.marked) return name;
        text = name.given + u' ' + text;  // of "John Smith († 1850)" only the year was taken
        // Given "John Smith (†" and surname "1850)" make a text with its brackets at 11; what is
        // before them is split anew into "John" and "Smith".
        at = FindLast(text);
        if (at == text.size()) return name;
        result = DataRule_GetNameTexts(Name_SetText(text.substr(0, at)));
        if (result.surname.empty() || (result.given.empty() && IsPresumed(name.surname))) return name;
    }
    result.suffix = Match_NormalizeBlanks(result.suffix + u' ' + text.substr(at) + u' ' + name.suffix);
    result.brackets_misread = true;
    return result;
}

NameFinding Brackets_CheckSurname(NameRuleMode mode, DataRuleNameTexts& name) {
    const std::u16string surname = name.surname;
    // Clearing the mark makes the move count once. With another name in the suffix it stays, and
    // Brackets_CheckSuffix has the finding.
    if (name.brackets_misread && !HasOtherName(name.suffix)) {
        name.brackets_misread = false;
    } else if (!IsPresumed(surname)) {
        return NameFinding::None;
    } else if (HasLetter(surname)) {
        name.surname = surname.substr(1, surname.size() - 2);
    } else {
        // "John Smith (?)" is for the user to decide: "Mary Ann (?)" has no surname.
        if (mode == NameRuleMode::Correct) name = Brackets_PutBehind(name);
    }
    return NameFinding::InvalidCharacters;
}

NameFinding Brackets_CheckSuffix(WordTable& words, NameRuleMode mode, DataRuleNameTexts& name,
                                 std::u16string& moved_out) {
    if (!HasOtherName(name.suffix)) return NameFinding::None;
    const std::size_t at = FindLast(name.suffix);
    // Only the bracketed end goes to the rule, so a suffix in front of it is kept.
    std::u16string others = name.suffix.substr(at), moved;
    const NameFinding finding = Match_ApplyGivenRule(words, NameRule::InvalidCharacters, mode, others, moved);
    name.suffix = Match_NormalizeBlanks(name.suffix.substr(0, at) + others);
    moved_out = Match_NormalizeBlanks(moved_out + u' ' + moved);
    return finding;
}
