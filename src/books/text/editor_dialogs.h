#pragma once
// The dialogs of the text editor.

#include <functional>

#include "platform/ui/windows/window.h"
#include "richtext/document.h"
#include "storage/family_file.h"

// What to do with the selected letters: only what the user has changed. Nothing: cancelled.
std::function<void(CharFormat&)> TextFontDlg_Run(Window owner, const CharFormat& shown);

// All in inches; the user sees the file's unit. False: cancelled.
bool PictureWidthDlg_Run(const FamilyFile& file, Window owner, float& width, float minimum, float maximum);
