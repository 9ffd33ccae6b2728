/*
 * Starts the choice of a family file for the purpose given in the command table, and backs up the
 * open file to a place the user names.
 */
#include "shell/file_commands.h"

#include "platform/base/error.h"
#include "platform/ui/msgbox.h"
#include "shell/file_chooser_dialog.h"
#include "shell/save_file.h"
#include "shell/view_switch.h"
#include "storage/backup.h"
#include "storage/backup_dialog.h"

void Main_ChooseFamilyFile(const CommandCall& call) { Main_ChooseFile(call.main, static_cast<FilePurpose>(call.argument)); }

void Main_BackupFile(const CommandCall& call) {
    MainState& main = call.main;
    const std::string destination = Backup_AskDestination(main.app.main_window, main.app.file->path);
    // An empty destination means that there is nowhere to write to, so the file isn't lent and no
    // backup is made.
    if (!destination.empty()) Main_LendFile(main, [&](auto& file) { return Backup_Run(file, destination); });
}
