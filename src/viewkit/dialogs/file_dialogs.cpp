/*
 * Runs the system's file dialogs and repeats them after a failure.
 */
#include "viewkit/dialogs/file_dialogs.h"

#include "platform/base/errors/error.h"

namespace {

bool Ask(int (*show)(FileDialog&), FileDialog& dialog, ErrorCode failure) {
    for (;;) {
        if (show(dialog)) return true;
        // An error code of 0 means that the user cancelled; otherwise the failure is reported and
        // the dialog is shown again.
        if (!CommDlgExtendedError()) return false;
        Error(failure, 1);
    }
}

}  // namespace

bool CommDlg_GetOpenFileName(FileDialog& dialog) { return Ask(GetOpenFileName, dialog, ErrorOpenDialog); }
bool CommDlg_GetSaveFileName(FileDialog& dialog) { return Ask(GetSaveFileName, dialog, ErrorSaveDialog); }
