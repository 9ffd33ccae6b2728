#pragma once
// The text of a name on a label or in a box, as an ItemFormat asks for it: one person, or all who live at one
// address. "Mrs. Mary J. Smith", "The John P. Smith Family", "John, Mary, Tim and Ann Smith".

#include <string>

#include "model/fields/item_format.h"
#include "storage/indexes/groups.h"

// Whom a label or box is for. Styles keep the numbers (Opt::LabelsPer).
enum NameItemMode { NameOfFamily = 1, NameOfIndividual = 2, NameOfPartners = 3 };

// NameOfIndividual: the person alone, within the preferred marriage. Any other mode: the household of
// `marriage`, which is the spouse and the children who belong to the group and share the person's address.
// `fallback`: who has no alternate name goes by the name. `occurrence` chooses among the person's names.
std::u16string ItemText_Name(const FamilyFile& file, RecordNo individual, RecordNo marriage, GroupNo group,
                             const ItemFormat& format, int mode, bool fallback = true, int occurrence = 0);
