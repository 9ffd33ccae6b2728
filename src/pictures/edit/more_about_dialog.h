#pragma once
// More About Picture/Object: its texts, and what its owner prefers it for.

#include "model/people/record_ref.h"
#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// The attachment when something was changed, in one action; else 0. For attachment 0 one is made that is only
// a caption, and the caller puts it into the owner's scrapbook. A picture on a chart has no owner.
RecordNo Scrap_RunInfoDialog(FamilyFile& file, RecordNo attachment, Window window, RecordRef owner,
                             bool read_only);
RecordRef Obj_GetOwner(const FamilyFile& file, RecordNo attachment);  // number 0: none
