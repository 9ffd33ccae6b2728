#pragma once
// The pictures that stand in a text item: the list under Opt::ItemObjects of its style. The text names them
// by their place in it. docs/family-file.md has the bytes.

#include <functional>
#include <set>
#include <vector>

#include "storage/books/books.h"

inline constexpr std::size_t BookMaxObjects = 100;

struct BookObjEntry {
    RecordNo attachment = 0;  // the scrapbook's own; 0: the entry was cleared
    FILEID object = 0;        // what that showed when it was placed
    bool caption = false;
    int width = 0;  // 1/2400 inch, with frame and caption
    int height = 0;
    bool operator==(const BookObjEntry&) const = default;
};

// Of a damaged list, what is there.
std::vector<BookObjEntry> Book_ReadObjectList(const FamilyFile& file, const BookItem& item);
void Book_WriteObjectList(FamilyFile& file, const BookItem& item, const std::vector<BookObjEntry>& list);
// False when the picture was deleted or replaced.
bool BookObj_IsValid(const FamilyFile& file, const BookObjEntry& entry);
// The titles of those in which such a picture stands.
std::set<std::u16string> Book_ListTextsWith(const FamilyFile& file,
                                            const std::function<bool(RecordNo attachment)>& wanted);

// When people are merged: all texts that show `from` show `to` from now on, and name its owner.
void Book_FollowPicture(FamilyFile& file, RecordNo from, RecordNo to);
// Before an edited picture gets its new object: the texts that show it go on showing it.
void Book_FollowObject(FamilyFile& file, RecordNo attachment, FILEID object);
