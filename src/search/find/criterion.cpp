#include "search/find/criterion.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "platform/base/errors/error.h"

namespace {

constexpr std::size_t MostWords = 8;

std::vector<TextPattern> WordsOf(std::u16string_view text) {
    const auto in_word = [](char16_t c) { return Text_IsWordCharacter(c) || (c >= 0xD800 && c <= 0xDFFF); };
    std::vector<TextPattern> words;
    for (auto at = text.begin(); (at = std::find_if(at, text.end(), in_word)) != text.end();) {
        const auto end = std::find_if_not(at, text.end(), in_word);
        words.emplace_back(std::u16string_view(at, end));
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

bool SearchCriterion::TestText(std::u16string_view text) const {
    return compare == Compare::Contains ? pattern.IsIn(text) : text.empty() == WantsEmpty();
}

bool SearchCriterion::TestName(const NameValue& name) const {
    if (compare != Compare::Contains) return Name_IsEmpty(name) == WantsEmpty();
    return !Name_IsEmpty(name) &&
           std::ranges::all_of(words, [&](const TextPattern& word) { return word.IsIn(name.text); });
}

bool SearchCriterion::TestDate(DateValue date) const {
    return DateSearchCompare(date, dates.first, static_cast<int>(dates.compare)) &&
           (dates.second_compare == Compare::None ||
            DateSearchCompare(date, dates.second, static_cast<int>(dates.second_compare)));
}

bool SearchCriterion::TestNumber(float number) const {
    if (WantsEmpty() || number == 0) return WantsEmpty() && number == 0;
    return Holds(number, numbers.compare, numbers.first) &&
           Holds(number, numbers.second_compare, numbers.second);
}

SearchCriterion Crit_AddText(FIELDCODE field, Compare compare, std::u16string_view text) {
    SearchCriterion criterion{field, compare, TextPattern(text, {.across_lines = true})};
    const bool is_name = Field_GetType(field) == FieldType::Name;
    if (compare != Compare::Contains || !(is_name || field == SRCH_TEXT_ALL)) return criterion;
    criterion.words = WordsOf(text);
    if (is_name && criterion.words.empty()) Error(ErrorNoWordToFind);
    if (is_name && criterion.words.size() > MostWords) Error(ErrorTooManyWords);
    if (criterion.words.size() > MostWords) criterion.words.resize(MostWords);
    return criterion;
}
