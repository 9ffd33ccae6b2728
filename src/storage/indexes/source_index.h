#pragma once
// Master sources in the order of their titles. A title longer than 150 characters counts by its first 150;
// sources of the same title stand in the order of their numbers.
//
// Take a source out before its title changes, and put it back afterwards.

#include <string>
#include <string_view>

#include "storage/family_file.h"

void SourceNdx_Insert(FamilyFile& file, RecordNo source);
void SourceNdx_Delete(FamilyFile& file, RecordNo source);  // one that isn't in changes nothing

// Sorts them all anew, when titles sort differently than before.
void SourceNdx_Rebuild(FamilyFile& file);

// Positions count from 0.
std::uint32_t SourceNdx_GetCount(const FamilyFile& file);
RecordNo SourceNdx_GetAt(const FamilyFile& file, std::uint32_t position);  // 0 past the end

struct SourcePlace {
    std::uint32_t position = 0;
    bool found = false;  // else it is the position where the entry would stand
};
SourcePlace SourceNdx_Find(const FamilyFile& file, RecordNo source);
SourcePlace SourceNdx_FindTitle(const FamilyFile& file,
                                std::u16string_view title);  // any source of that title

// Where titles come from. The model fills it in at start-up.
void SourceNdx_SetTitles(std::u16string (*title)(const FamilyFile& file, RecordNo source));
// And which sources are deleted but still there, for their last uses: those are in no list.
void SourceNdx_SetDeletedTest(bool (*is_deleted)(const FamilyFile& file, RecordNo source));
