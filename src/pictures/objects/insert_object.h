#pragma once
// Picture > Object: a file of any kind, or a blank document that opens for the user to fill in.

#include "pictures/store/embedded_file.h"
#include "platform/ui/windows/window.h"

// As Pic_InsertFromFile without `replace`; `place` gives it its owner, within the action.
void Obj_InsertObject(FamilyFile& file, RecordNo attachment, Window window,
                      const std::function<void(RecordNo)>& place);
// None when it can't be read or is too large: the user is told.
std::optional<EmbeddedFile> Obj_ReadFile(Window window, const std::string& path, bool as_icon);
