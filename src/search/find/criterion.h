#pragma once
// What a search asks for: one field, and one thing about its value. record_match.h knows where the values
// are.

#include <string>
#include <string_view>
#include <vector>

#include "model/names/name_value.h"
#include "platform/base/dates/date.h"
#include "storage/records/field_code.h"

// The numbers are those of DateRelation.
enum class Compare { Equal, NotEqual, AtLeast, Greater, AtMost, Less, Empty, NotEmpty, Contains, None = 10 };

struct SearchChoice {
    int value = 0;
    bool negated = false;
    bool operator==(const SearchChoice&) const = default;
};

// One bound, or two when the second has a comparison.
template <class Value>
struct SearchRange {
    Compare compare = Compare::None;
    Value first = {};
    Compare second_compare = Compare::None;
    Value second = {};
    bool operator==(const SearchRange&) const = default;
};

struct SearchCriterion {
    FIELDCODE field = FIELDCODE_NONE;
    Compare compare = Compare::None;
    std::u16string text = {};                // in plain letters
    std::vector<std::u16string> words = {};  // of a name, in plain letters
    SearchRange<DateValue> dates = {};
    SearchRange<float> numbers = {};  // centimetres or grams
    SearchChoice choice = {};

    bool WantsEmpty() const { return compare == Compare::Empty; }
    // Capitals and accents don't count (Text_PlainLetters), and a line break is a blank.
    bool TestText(std::u16string_view value) const;
    bool TestName(const NameValue& name) const;  // has every word, anywhere and in any order
    bool TestDate(DateValue date) const;
    bool TestNumber(float number) const;  // 0 is none
    bool TestChoice(int value) const { return (value == choice.value) != choice.negated; }
};

// Empty, NotEmpty or Contains. A name to find has one to eight words, or ErrorNoWordToFind or
// ErrorTooManyWords is raised.
SearchCriterion Crit_AddText(FIELDCODE field, Compare compare, std::u16string_view text = {});
inline SearchCriterion Crit_AddDate(FIELDCODE field, const SearchRange<DateValue>& dates) {
    return {.field = field, .compare = dates.compare, .dates = dates};
}
inline SearchCriterion Crit_AddNumber(FIELDCODE field, const SearchRange<float>& numbers) {
    return {.field = field, .compare = numbers.compare, .numbers = numbers};
}
inline SearchCriterion Crit_AddChoice(FIELDCODE field, SearchChoice choice) {
    return {.field = field, .choice = choice};
}
inline SearchCriterion Crit_AddNone(FIELDCODE field) { return {.field = field}; }
