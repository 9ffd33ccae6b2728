/*
 * Handles the menu commands that choose, back up and compact the family file open in the main
 * state. Backup and plain copy borrow the open file through Main_LendFile. Compacting goes
 * further: it writes a full copy under a work name, closes the original just before the copy takes
 * its place, and then opens the path again. Each command asks or checks first and leaves the file
 * as it was when the answer is no.
 */
#include "shell/files/file_commands.h"

#include "namesearch/view/results_notice_dialog.h"
#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/files/copy_marked.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/save_file.h"
#include "shell/views/view_switch.h"
#include "storage/backup/backup.h"
#include "storage/backup/backup_dialog.h"
#include "storage/file/file_services.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

void Main_ChooseFamilyFile(const CommandCall& call) {
    MainState& main = call.main;
    const auto purpose = static_cast<FilePurpose>(call.argument);
    const bool opens = purpose == FilePurpose::Open || purpose == FilePurpose::Import;
    // An empty path from before, or the same path again, ends the command below: the name search
    // is offered when one file has replaced another.
    const std::string before = main.path;
    if (!Main_ChooseFile(main, purpose) || !opens || before.empty() || main.path == before) return;
    if (NsDlg_PickResult(main.app.main_window, *main.app.file)) Main_ShowView(main, KinseekerReport);
}

void Main_BackupFile(const CommandCall& call) {
    MainState& main = call.main;
    const std::string destination = Backup_AskDestination(main.app.main_window, main.app.file->path);
    if (destination.empty()) return;
    // A file of exactly 4,294,967,295 bytes still goes to the backup; one byte more takes the
    // plain copy below.
    if (Db_GetFileSize(*main.app.file) <= UINT32_MAX)
        return static_cast<void>(
            Main_LendFile(main, [&](auto& file) { return Backup_Run(file, destination); }));
    // More than a backup can hold. Only pictures make it so large, and they wouldn't pack anyway.
    const std::string copy =
        File_FreeName(File_SetExt(destination, File_Split(main.app.file->path).extension));
    bool copied = false;
    Main_LendFile(main, [&](auto& file) { return copied = Db_CopyTo(file, copy); });
    if (copied)
        MsgBox_StringId(main.app.main_window, Text::CopiedPlainly, MB_OK | MB_ICONINFORMATION, {},
                        {ToUtf16(copy)});
}

void Main_CompactFile(const CommandCall& call) {
    MainState& main = call.main;
    if (main.app.file->IsReadOnly()) {
        MsgBox_StringId(main.app.main_window, Text::CopyCanOnlyBeRead, MB_OK | MB_ICONSTOP);
        return;
    }
    if (main.app.view_kind == KinseekerReport) {
        MsgBox_StringId(main.app.main_window, Text::NotWhileSearching, MB_OK | MB_ICONSTOP);
        return;
    }
    Main_SecureFiles(main);
    // Read after Main_SecureFiles, because that call can change the file's path; the second call
    // below is compared with this one.
    const std::string path = main.app.file->path;
    // Sent, not posted, so the view has dealt with it before Main_StoreCurrent runs.
    Window_SendMessage(main.app.view, VIEW_MAKE_CURRENT);
    Main_StoreCurrent(main);
    Main_Attempt([&] {
        Main_PutInPlace(path, [&](const std::string& work_path) {
            Main_CopyEverybody(*main.app.file, work_path);
            Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
            Main_SecureFiles(main);  // copying takes its time: another's file may lie there by now
            // Leaving here keeps the original open and the work file from replacing anything. The
            // empty view is undone at the end.
            if (main.app.file->path != path) ErrorLongJmp(ErrorCancelled);
            // The original has to be closed by now: when this returns, Main_PutInPlace renames the
            // work file to its path.
            Main_CloseFile(main, Changes::Keep);
        });
        return true;
    });
    // No open file means that the closing above was reached. The path is opened again, whether it
    // holds the compacted copy or, after a failed rename, still the original.
    if (!main.app.file)
        Main_OpenPath(main, path);
    else if (main.app.view_kind == EmptyView)
        Main_ShowView(main, FamilyPage, {.check = false});
}
