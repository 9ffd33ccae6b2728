#pragma once
// A control that shows a picture of the family file in a sunken frame: class VKWClassPicturePreview.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

void PicPreview_Register();  // harmless when repeated
// The file must stay open while the picture shows. Attachment 0 leaves the frame empty.
void PicPreview_Show(Window preview, const FamilyFile& file, RecordNo attachment);
