#pragma once
// What this program has put on the clipboard last. Between object_copy.cpp and object_paste.cpp.

#include "pictures/store/object_change.h"
#include "platform/ui/services/transfer.h"

// None when `from` offers something else.
const struct CopiedObject* Ole_FindCopied(const Transfer& from);
bool Ole_CanPasteCopied(const FamilyFile& file, const CopiedObject& copied);
// A new attachment like the one that was copied, without owner.
RecordNo Ole_PasteCopied(FamilyFile& file, const CopiedObject& copied);
