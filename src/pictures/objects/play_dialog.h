#pragma once
// Plays an object that is a sound or a film, in a window that closes at its end.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

void Ole_PlayObject(const FamilyFile& file, RecordNo attachment, Window owner);
