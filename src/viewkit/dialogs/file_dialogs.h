#pragma once
// The desktop's Open and Save windows, for callers that want a yes or a no. When the window can't be shown
// the user is told and may try again; giving up raises the error.

#include "platform/ui/dialogs/common_dialogs.h"

bool CommDlg_GetOpenFileName(FileDialog& dialog);
bool CommDlg_GetSaveFileName(FileDialog& dialog);
