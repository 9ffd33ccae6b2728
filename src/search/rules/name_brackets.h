#pragma once
// What stands in brackets or quotes at the end of a name: "Mary Jones (née Smith)" has another name there,
// and "George Whitfield (1908-1979)" his years. Neither is the surname, although it comes last.

#include "search/rules/data_rules.h"

// The texts of a name as it was typed, with the brackets that were taken for the surname in the suffix.
DataRuleNameTexts Brackets_PutBehind(DataRuleNameTexts name);

// Both change the name in every mode, as the rules for names do (name_rules.h).
//
// Are there brackets in the surname, or were there? Those around all of it are taken away.
NameFinding Brackets_CheckSurname(NameRuleMode mode, DataRuleNameTexts& name);
// Another name in the suffix goes to `moved_out`, behind what is there.
NameFinding Brackets_CheckSuffix(WordTable& words, NameRuleMode mode, DataRuleNameTexts& name,
                                 std::u16string& moved_out);
