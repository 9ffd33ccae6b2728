#pragma once
// Given names that may mean the same: WM for WILLIAM, PEGGY for MARGARET. The lists stand in
// resources/data/given_names.txt.

#include <string>
#include <string_view>
#include <vector>

#include "model/people/individual.h"

// The other forms, in capitals, those of the name's own lists first. SexUnknown takes lists of both.
// `initial`: the name's first letter counts as one of them. Case doesn't matter.
std::vector<std::u16string> Name_Equivalents(std::u16string_view name, Sex sex, bool initial = false);
std::vector<std::u16string> Name_ListGivenNames();  // of all lists, in capitals; some more than once
// Is it one of them? Of the short forms, "Al" and "Ben" are as often the beginning of a surname. "Alonso" is
// one unless those that are surnames, too, are left out.
bool Name_IsGivenName(std::u16string_view word, bool may_be_surname = true);
