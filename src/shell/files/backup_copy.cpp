#include "shell/files/backup_copy.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/file_services.h"

std::string Main_BackupPath(const std::string& path) { return File_SetExt(path, Label(BackupCopyExtension)); }

void Main_CopyBackup(Window owner, const std::string& path) {
    constexpr int making_backup = 263;
    bool done = false;
    {
        const ErrorQuiet one_message;
        done = Db_CopyFile(Main_BackupPath(path), path, making_backup);
    }
    if (done) return;
    const PaintHold hold;
    constexpr int not_made = 182;
    MsgBox_Warning(owner, not_made);
}
