#pragma once
// The three trees: what an entry's key holds and how two entries compare. For name_index.cpp,
// source_index.cpp and index_check.cpp.

#include <string>

#include "storage/indexes/btree.h"
#include "storage/indexes/name_index.h"

const BTreeKind& Index_GetTree(IndOrder order);
extern const BTreeKind source_tree;

// Enters the newcomers, so that the trees are complete.
void Index_Settle(const FamilyFile& file);

const IndexedPeople& Index_GetPeople();
// One for the name, and one more with an alternate name.
std::vector<IndEntry> Index_GetEntries(const FamilyFile& file, RecordNo individual);
// The name that the entry stands for, as it sorts.
std::u16string Index_GetText(const FamilyFile& file, IndEntry entry);

// A key of a title, cut to what is kept. Record 0 comes before all sources of that title.
BTreeKey Index_MakeTitleKey(std::u16string_view title, RecordNo source);
std::u16string Index_GetTitle(const std::uint8_t* key);
