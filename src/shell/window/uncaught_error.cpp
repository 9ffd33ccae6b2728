#include "shell/window/uncaught_error.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "shell/files/archive_file.h"
#include "shell/files/check_dialog.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/open_file.h"
#include "shell/views/view_switch.h"
#include "storage/backup/backup_copy.h"
#include "storage/check/check.h"
#include "storage/file/lifecycle.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr ShowOptions kNoQuestions{.check = false, .commit = false, .history = false};

void OfferBackup(MainState& main, std::string path) {
    if (Main_OfferBackupCopy(main.app.main_window, path)) Main_OpenPath(main, path);
}

// A file that can't be shown can't be checked from the menu either.
void OfferRepair(MainState& main, const std::string& path) {
    const Window window = main.app.main_window;
    if (MsgBox_StringId(window, Text::AskMendDamage, MB_YESNO | MB_ICONQUESTION, {}, {File_Title(path)}) !=
        IDYES)
        return;
    std::unique_ptr<FamilyFile> file;
    if (!Error_Try([&] { file = Db_Open(path); })) return OfferBackup(main, path);
    bool sound = false, wants_backup = false;  // what isn't sound would only fail again
    try {
        wants_backup = Check_RunFixerDialog(window, *file);
        sound = Check_Run(*file).IsClean();
        Db_Close(file);
    } catch (const ProgramError& error) {  // the user has read that it isn't saved
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        file.reset();
        return OfferBackup(main, path);
    }
    if (sound || wants_backup) Main_OpenPath(main, wants_backup ? BackupCopy_Path(path) : path);
}

void CloseDamagedFile(MainState& main) {
    const int error = main.app.archive_mode ? 0 : main.error;
    Main_ShowView(main, EmptyView, kNoQuestions);  // the view mustn't see its file being closed
    Main_LeaveArchiveFile(main);
    Main_CloseFile(main, Changes::Discard);
    main.error = 0;
    Main_UpdateTitle(main);
    const std::string path = main.path;  // closing may have rescued it to another
    if (path.empty()) return;
    if (error == ErrorBadRecord) OfferRepair(main, path);
    if (error == ErrorReadFault) OfferBackup(main, path);
}

}  // namespace

bool Main_OnUncaughtError(MainState& main) {
    if (main.error == ErrorDiscChanged) {  // the user's own file has nothing to do with it
        main.error = 0;
        Window_PostMessage(main.app.view, VIEW_DISC_CHANGED);
        return false;
    }
    const int level = ErrorLevel(main.error);
    if (level == LevelClosesFile) {
        CloseDamagedFile(main);
        return false;
    }
    // Safe views only recover once: an error that comes back by itself would never end.
    const bool is_safe = main.app.view_kind <= FamilyPage;
    if (level > LevelClosesFile || (is_safe && main.recovering)) return true;
    main.recovering = true;
    main.error = 0;
    if (is_safe)
        Window_SendMessage(main.app.view, VIEW_REBUILD);
    else
        Main_ShowView(main, FamilyPage, {.check = false, .commit = false});
    return false;
}
