#pragma once
// Find File: searches the disks, or one folder and all below it, for a file whose place the user has
// forgotten.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

// The filter is written like a FileDialog's: "Pictures|*.png;*.jpg|All Files|*|". True when the user ended
// with Open: the path is then the file that he chose, or empty when he chose none.
bool FindFile_Run(Window owner, std::u16string_view filter, std::string& path);

inline constexpr int FILEDLG_FIND = 999;  // the button in the page of a file dialog
// What that button does: the file found goes into the dialog's name field. False when there is none.
bool FindFile_RunForDialog(Window file_dialog, std::u16string_view filter);
