#include "shell/main_state.h"

#include <utility>

#include "model/family_links.h"
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/label_numbers.h"
#include "platform/base/settings.h"
#include "platform/base/texts.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/backup_copy.h"
#include "shell/view_switch.h"
#include "storage/lifecycle.h"
#include "storage/name_index.h"
#include "storage/preferences.h"
#include "storage/undo.h"

namespace {

void TakeWorkspace(MainState& main, Workspace workspace) {
    main.app.file = std::move(workspace.file);
    if (main.app.file) main.path = main.app.file->path;
    Main_SetCurrent(main, workspace.individual, workspace.marriage);
}

// What the next opening shows first.
void StoreCurrent(const MainState& main) {
    FamilyFile& file = *main.app.file;
    if (DBPrefsGetCurrentInd(file) == main.app.individual && DBPrefsGetCurrentMrg(file) == main.app.marriage)
        return;
    DBPrefsSetCurrentInd(file, main.app.individual);
    DBPrefsSetCurrentMrg(file, main.app.marriage);
    Cache_MarkChanged(file);
}

}  // namespace

MainState* Main_GetState(Window main_window) {
    return FromParam<MainState>(Window_GetLong(main_window, SLOT_RECORD));
}

void Main_ReadSettings(MainState& main) {
    const std::string section = ToUtf8(String_Load(6112));
    main.makes_backup = Ini_GetBool(section, ToUtf8(String_Load(6124)), true);
    main.may_replace_files = Ini_GetBool(section, ToUtf8(String_Load(6125)), false);
    main.may_use_removable = Ini_GetBool(Label(ProgramSection), Label(379), false);
}

void Main_SetCurrent(MainState& main, RecordNo individual, RecordNo marriage) {
    main.app.individual = individual;
    main.app.marriage = marriage;
    main.app.current_changed = true;
}

void Main_ForgetRecord(FamilyFile& file, RecordRef gone) {
    MainState* main = Main_GetState(GlobalWnd());
    if (!main || main->app.file.get() != &file) return;
    AppState& app = main->app;
    if (gone.marriage && app.marriage == gone.number) {
        Main_SetCurrent(*main, app.individual, 0);
    } else if (!gone.marriage && app.individual == gone.number) {
        const RecordNo next = NameNdx_GetAt(file, 0).individual;
        Main_SetCurrent(*main, next, next ? Rec_GetPrefMarriage(file, next) : 0);
    }
}

bool Main_SwapFile(MainState& main, Workspace opened) {
    // The view first: it may ask the user, and it must not see its file being closed.
    if (!Main_ShowView(main, EmptyView, {.toolbars = false, .history = false})) {
        Db_Close(opened.file);
        return false;
    }
    if (!Main_TryCloseFile(main)) {
        Db_Close(opened.file);
        Main_ShowView(main, FamilyPage, {.check = false});
        return false;
    }
    TakeWorkspace(main, std::move(opened));
    Main_ShowView(main, FamilyPage, {.check = false});
    return true;
}

void Main_CloseFile(MainState& main) {
    std::unique_ptr<FamilyFile>& file = main.app.file;
    if (!file) return;
    const bool in_order = !ErrorGet();
    const bool is_private = DBPrefsIsPrivatized(file.get());
    const bool is_changeable = in_order && !file->IsReadOnly();
    if (is_changeable) StoreCurrent(main);
    Db_Close(file);
    main.history = {};
    Main_SetCurrent(main, 0, 0);
    if (is_private) {
        File_SetReadOnly(main.path, false);
        File_Delete(main.path);
        main.path = File_SetExt(main.path, Label(FamilyExtension));  // the file that it was made from
    } else if (is_changeable && main.makes_backup) {
        Main_CopyBackup(main.app.main_window, main.path);
    }
    if (main.safety_copy.empty()) return;
    if (in_order)
        File_Delete(main.safety_copy);
    else
        MsgBox_StringId(main.app.main_window, 94002, MB_OK | MB_ICONINFORMATION, {},
                        {ToUtf16(main.safety_copy)});
    main.safety_copy.clear();
}

bool Main_TryCloseFile(MainState& main) {
    try {
        Main_CloseFile(main);
        return true;
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) >= 6 || !main.app.file) throw;
        const bool gives_up = MsgBox_StringId(main.app.main_window, 94004,
                                              MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES;
        if (gives_up) Main_CloseFile(main);  // with the error pending: as it was committed last
        ErrorClear();
        return gives_up;
    }
}

void Main_LeaveArchiveFile(MainState& main) {
    if (!std::exchange(main.app.archive_mode, false)) return;
    main.app.file.reset();  // it can't have changed
    TakeWorkspace(main, std::exchange(main.own, {}));
}

void Main_CloseAll(MainState& main) {
    const ErrorQuiet no_boxes;
    Main_ShowView(main, EmptyView,
                  {.notice = false, .check = false, .commit = !ErrorGet(), .history = false});
    Main_LeaveArchiveFile(main);
    try {
        Main_CloseFile(main);
    } catch (const ProgramError&) {
        Main_CloseFile(main);  // with the error pending it lets go
    }
}
