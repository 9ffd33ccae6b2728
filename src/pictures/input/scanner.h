#pragma once
// Picture > Insert Picture from Scanner/Camera, through SANE's scanimage: a program of its own, so that no
// driver can take the family file down with it.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// As Pic_InsertFromFile without `replace`.
RecordNo Twain_Acquire(FamilyFile& file, RecordNo attachment, Window window);
