#pragma once
// The 28 tabs of the order by name, kept in the file's header: where each letter begins. Tab 0 is for names
// without text, tab 1 for what comes before A, tabs 2 to 27 are the letters A to Z. A letter that the
// alphabet lacks belongs to the tab it sorts behind.

#include <string_view>

#include "storage/indexes/name_index.h"

inline constexpr int NameTabCount = 28;

int NameTab_Of(const FamilyFile& file, std::u16string_view text);
// Position of the tab's first entry; an empty tab has the position where that would stand. From tab 28 on:
// the count.
std::uint32_t NameTab_GetPosition(const FamilyFile& file, int tab);
IndEntry NameTab_GetFirst(const FamilyFile& file, int tab);  // individual 0 for an empty tab
void NameTab_Set(FamilyFile& file, int tab, std::uint32_t position, IndEntry first);

// An entry has come to this position, or left it.
void NameTab_Inserted(FamilyFile& file, IndEntry entry, std::uint32_t position);
void NameTab_Deleted(FamilyFile& file, std::uint32_t position);
