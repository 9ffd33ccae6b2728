/*
 * Copies a file to the same path with another extension and shows the user one warning when that
 * fails.
 */
#include "shell/backup_copy.h"

#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/label_numbers.h"
#include "platform/base/texts.h"
#include "platform/ui/msgbox.h"
#include "storage/file_services.h"

std::string Main_BackupPath(const std::string& path) { return File_SetExt(path, Label(BackupCopyExtension)); }

void Main_CopyBackup(Window owner, const std::string& path) {
    constexpr int making_backup = 263;
    bool done = false;
    {
        // This lives to the end of the inner block, so it covers the copying and is gone before
        // the warning is shown.
        const ErrorQuiet one_message;
        done = Db_CopyFile(Main_BackupPath(path), path, making_backup);
    }
    if (done) return;
    const PaintHold hold;
    constexpr int not_made = 182;
    MsgBox_Warning(owner, not_made);
}
