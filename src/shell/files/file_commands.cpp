#include "shell/files/file_commands.h"

#include "platform/ui/dialogs/msgbox.h"
#include "shell/files/copy_marked.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/save_file.h"
#include "shell/views/view_switch.h"
#include "storage/backup/backup.h"
#include "storage/backup/backup_dialog.h"
#include "viewkit/view/view_messages.h"

void Main_ChooseFamilyFile(const CommandCall& call) {
    Main_ChooseFile(call.main, static_cast<FilePurpose>(call.argument));
}

void Main_BackupFile(const CommandCall& call) {
    MainState& main = call.main;
    const std::string destination = Backup_AskDestination(main.app.main_window, main.app.file->path);
    if (!destination.empty()) Main_LendFile(main, [&](auto& file) { return Backup_Run(file, destination); });
}

void Main_CompactFile(const CommandCall& call) {
    MainState& main = call.main;
    if (main.app.file->IsReadOnly()) {
        constexpr int can_only_be_read = 213;
        MsgBox_StringId(main.app.main_window, can_only_be_read, MB_OK | MB_ICONSTOP);
        return;
    }
    if (main.app.view_kind == KinseekerReport) {
        constexpr int not_while_searching = 5185;
        MsgBox_StringId(main.app.main_window, not_while_searching, MB_OK | MB_ICONSTOP);
        return;
    }
    const std::string path = main.app.file->path;
    Window_SendMessage(main.app.view, VIEW_MAKE_CURRENT);
    Main_StoreCurrent(main);
    Main_Attempt([&] {
        Main_PutInPlace(path, [&](const std::string& work_path) {
            Main_CopyEverybody(*main.app.file, work_path);
            Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
            Main_CloseFile(main);
        });
        return true;
    });
    if (!main.app.file)
        Main_OpenPath(main, path);
    else if (main.app.view_kind == EmptyView)
        Main_ShowView(main, FamilyPage, {.check = false});
}
