#pragma once
// Pages of the family file's streams, 4,096 bytes each, numbered from 0. All record data is read and changed
// here.
//
// A changed page stays in memory until the pending action is committed, and its address stays as well: what
// Cache_PageForWrite and Cache_NewPage return is good until the next commit, undo or rollback. A page that
// was only read may make room for others; its address is good while fewer than 64 other pages are asked for.

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "storage/family_file.h"

inline constexpr std::size_t PageSize = 4096;
// Twice what the fullest possible file has in one stream.
inline constexpr std::uint32_t EndOfPages = 1 << 17;

// How many pages a file keeps, unless an action changes more: from the ini file, else a share of the
// machine's memory (64 to 4,096). With 4,096 it keeps more of those that were read: all that fit in a quarter
// of the memory that is free.
void Cache_Init();
void Cache_SetPageLimit(std::size_t pages);
std::size_t Cache_GetSizeKB();
// Does the cache's bookkeeping agree with itself? `report` shows a message for each broken rule, with its
// number, and one at the end. None is allowed.
bool Cache_Check(const FamilyFile* file, bool report);

// A page beyond the end of its stream reads as zeros. A page number that no stream can have raises
// ErrorBadRecord.
const std::uint8_t* Cache_PageForRead(const FamilyFile& file, FileStream stream, std::uint32_t page);
// The same for changing it, which begins with this call: the file counts as changed.
std::uint8_t* Cache_PageForWrite(FamilyFile& file, FileStream stream, std::uint32_t page);
// The page filled with zeros, whatever the stream held there: for tables that grow by a page.
std::uint8_t* Cache_NewPage(FamilyFile& file, FileStream stream, std::uint32_t page);

// Some pages of AUX.DB that were asked for last, the newest first.
std::array<std::uint32_t, 8> Cache_RecentAuxPages(const FamilyFile& file);

// For undo.cpp and saved_action.cpp.
bool Cache_IsFull(const FamilyFile& file);  // changed pages leave little room for reading and for the commit
struct ChangedPage {
    FileStream stream;
    std::uint32_t number;
    const std::uint8_t* bytes;
};
std::vector<ChangedPage> Cache_GetChangedPages(const FamilyFile& file);  // by stream and number
void Cache_DropChangedPages(FamilyFile& file);
// Writes the changed pages into their streams. They stay changed until Cache_SettlePages, when the commit is
// done.
void Cache_WriteChangedPages(FamilyFile& file);
void Cache_SettlePages(FamilyFile& file);
// For a file that was let go of meanwhile: do the unchanged pages in memory still say what the file says?
bool Cache_IsCurrent(const FamilyFile& file);
