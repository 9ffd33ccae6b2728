#pragma once
// What the user entered on a find page, and how it becomes a criterion.
//
// "=" alone asks for an empty field and "!=" for one that isn't. Dates and numbers may stand behind <, <=, >,
// >= or =, and two of them with ".." between are a range.

#include <map>
#include <optional>
#include <string>

#include "model/fields/field_text.h"
#include "search/find/find_fields.h"

inline constexpr int FindTextLimit = 80;

// Each kind of value is kept while another field is chosen.
struct FindValues {
    FIELDCODE field = IND_NAME;
    std::u16string text = {}, category = {}, name = {};
    std::map<ValueTable, SearchChoice> choices = {};

    std::u16string& Typed(FindValue kind) {
        return kind == FindValue::Name ? name : kind == FindValue::Category ? category : text;
    }
    SearchChoice Chosen(const FindChoices& of) const {
        const auto found = choices.find(of.table);
        return found == choices.end() ? of.entries.front() : found->second;
    }
};

// The typed value is tidied: "1850..1900" becomes ">= 1850 .. <= 1900". None when it is refused; `ask` has
// told the user why.
std::optional<SearchCriterion> Find_CompileValue(const FamilyFile& file, FindPage page, FindValues& values,
                                                 FieldQuestions& ask);
