#pragma once
// What the list of chosen items calls each: not only what it is, but how its options make it look.

#include <string>

#include "model/names/record_names.h"
#include "tables/items/item_list.h"

std::u16string ItemCaption_Get(const ItemsOwner& owner, unsigned line);

// ---- names ----

// The styles that can be chosen for Opt::NameFormat, each also with NameInCapitals. The first are for every
// view; the rest put the surname on a line of its own and are for boxes.
inline constexpr int NameChoices[] = {NameFull,
                                      NameMiddleInitial,
                                      NameSurnameFirst,
                                      NameFirstAndLast,
                                      NameInitials,
                                      NameFirstInitial,
                                      NameLastOnly,
                                      NameOnTwoLines + NameFull,
                                      NameOnTwoLines + NameMiddleInitial,
                                      NameOnTwoLines + NameSurnameFirst,
                                      NameOnTwoLines + NameFirstAndLast,
                                      NameOnTwoLines + NameInitials,
                                      NameOnTwoLines + NameFirstInitial};
inline constexpr int OneLineNameChoices = 7;
bool Items_HasTreeNames(int style_index);

struct NameSample {
    int format = NameFull;
    bool number = false;
    bool title = false;
    AkaUse aka = AkaUse::None;
};
// "First M. Last". `line_break` stands where a format of two lines breaks.
std::u16string ItemCaption_Name(const NameSample& sample, std::u16string_view line_break = u" / ");

// ---- dates ----

// `flags` are DateLineFlags. As a sample it reads like a box; else it tells in one line what is shown.
std::u16string ItemCaption_Date(const FamilyFile& file, FIELDCODE code, unsigned flags, bool sample);
