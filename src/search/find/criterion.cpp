/*
 * Turns the text to find into a criterion and tests single values against one. Crit_AddText brings
 * the text into plain letters on one line, and for names and the search in all text also splits it
 * into words. The tests bring the stored value into plain letters too, so both sides have to go
 * through the same conversion or nothing would match.
 */
#include "search/find/criterion.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "platform/base/errors/error.h"
#include "platform/base/text/composing.h"
#include "platform/base/text/locale.h"
#include "search/texts/text_pattern.h"

namespace {

constexpr std::size_t MostWords = 8;

std::u16string OnOneLine(std::u16string_view text) {
    std::u16string line;
    char16_t before = 0;
    for (const char16_t c : Text_PlainLetters(text)) {
        const bool ends_line = c == u'\r' || c == u'\n';
        // A CR LF pair gives one blank, not two: "a\r\nb" becomes "a b", as the \n right after an
        // \r is dropped.
        if (!(c == u'\n' && before == u'\r')) line += ends_line ? u' ' : c;
        before = c;
    }
    return line;
}

std::vector<std::u16string> WordsOf(std::u16string_view text) {
    // Surrogates count as parts of a word, so that a character made of two units isn't cut in
    // half.
    const auto in_word = [](char16_t c) { return Text_IsWordCharacter(c) || (c >= 0xD800 && c <= 0xDFFF); };
    std::vector<std::u16string> words;
    for (auto at = text.begin(); (at = std::find_if(at, text.end(), in_word)) != text.end();) {
        const auto end = std::find_if_not(at, text.end(), in_word);
        words.push_back(Text_PlainLetters({at, end}));
        at = end;
    }
    return words;
}

bool Holds(float number, Compare compare, float bound) {
    switch (compare) {
        case Compare::Equal: return number == bound;
        case Compare::NotEqual: return number != bound;
        case Compare::AtLeast: return number >= bound;
        case Compare::Greater: return number > bound;
        case Compare::AtMost: return number <= bound;
        case Compare::Less: return number < bound;
        default: return true;
    }
}

}  // namespace

bool SearchCriterion::TestText(std::u16string_view value) const {
    if (compare != Compare::Contains) return value.empty() == WantsEmpty();
    // find() would report a match at 0 for an empty text, so that case is ruled out first.
    return !text.empty() && OnOneLine(value).find(text) != std::u16string::npos;
}

bool SearchCriterion::TestName(const NameValue& name) const {
    if (compare != Compare::Contains) return Name_IsEmpty(name) == WantsEmpty();
    const std::u16string plain = Text_PlainLetters(name.text);
    return !Name_IsEmpty(name) &&
           std::ranges::all_of(words, [&](const auto& word) { return plain.find(word) != plain.npos; });
}

bool SearchCriterion::TestDate(DateValue date) const {
    return DateSearchCompare(date, dates.first, static_cast<int>(dates.compare)) &&
           (dates.second_compare == Compare::None ||
            DateSearchCompare(date, dates.second, static_cast<int>(dates.second_compare)));
}

bool SearchCriterion::TestNumber(float number) const {
    // Without this, a missing height would pass as "at most 150". Only Empty accepts 0.
    if (WantsEmpty() || number == 0) return WantsEmpty() && number == 0;
    // A second comparison of None, and NotEmpty as the first, end in the default of Holds and let
    // the number pass.
    return Holds(number, numbers.compare, numbers.first) &&
           Holds(number, numbers.second_compare, numbers.second);
}

SearchCriterion Crit_AddText(FIELDCODE field, Compare compare, std::u16string_view text) {
    SearchCriterion criterion{field, compare, OnOneLine(text)};
    const bool is_name = Field_GetType(field) == FieldType::Name;
    if (compare != Compare::Contains || !(is_name || field == SRCH_TEXT_ALL)) return criterion;
    criterion.words = WordsOf(text);
    if (is_name && criterion.words.empty()) Error(ErrorNoWordToFind);
    // Ten words are an error for a name, but in the search of all text the last two are dropped.
    if (is_name && criterion.words.size() > MostWords) Error(ErrorTooManyWords);
    if (criterion.words.size() > MostWords) criterion.words.resize(MostWords);
    return criterion;
}
