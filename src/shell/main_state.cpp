#include "shell/main_state.h"

#include <utility>

#include "platform/base/error.h"
#include "platform/base/settings.h"
#include "platform/base/texts.h"
#include "platform/ui/message.h"
#include "shell/backup_copy.h"
#include "shell/view_switch.h"
#include "storage/lifecycle.h"
#include "storage/page_cache.h"
#include "storage/preferences.h"
#include "storage/undo.h"
#include "viewkit/view_messages.h"

MainState* Main_GetState(Window main_window) { return FromParam<MainState>(Window_GetLong(main_window, SLOT_RECORD)); }

void Main_ReadSettings(MainState& main) {
    const std::string section = ToUtf8(String_Load(6112));
    main.makes_backup = Ini_GetBool(section, ToUtf8(String_Load(6124)), true);
    main.may_replace_files = Ini_GetBool(section, ToUtf8(String_Load(6125)), false);
    main.may_use_removable = Ini_GetBool(Label(377), Label(379), false);
}

void Main_SetCurrent(MainState& main, RecordNo individual, RecordNo marriage) {
    main.app.individual = individual;
    main.app.marriage = marriage;
    main.app.current_changed = true;
}

namespace {

void TakeWorkspace(MainState& main, Workspace workspace) {
    main.app.file = std::move(workspace.file);
    main.path = main.app.file ? main.app.file->path : std::string();
    Main_SetCurrent(main, workspace.individual, workspace.marriage);
}

}  // namespace

void Main_SwapFile(MainState& main, Workspace opened) {
    Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
    Main_CloseFile(main);
    TakeWorkspace(main, std::move(opened));
    Main_ShowView(main, FamilyPage, {.check = false});
}

void Main_CloseFile(MainState& main) {
    std::unique_ptr<FamilyFile>& file = main.app.file;
    if (!file) return;
    if (!ErrorGet() && !file->IsReadOnly()) {
        DBPrefsSetCurrentInd(*file, main.app.individual);
        DBPrefsSetCurrentMrg(*file, main.app.marriage);
        Cache_MarkChanged(*file);
    }
    const bool needs_backup = main.makes_backup && !ErrorGet() && !file->IsReadOnly();
    const std::string path = file->path;
    Db_Close(file);
    main.history = {};
    Main_SetCurrent(main, 0, 0);
    if (needs_backup) Main_CopyBackup(main.app.main_window, path);
}

void Main_LeaveArchiveFile(MainState& main) {
    if (!main.app.archive_mode) return;
    Db_Close(main.app.file);
    main.app.archive_mode = false;
    TakeWorkspace(main, std::exchange(main.own, {}));
}

void Main_CloseAll(MainState& main) {
    Main_ShowView(main, EmptyView, {.check = false, .history = false});
    Main_LeaveArchiveFile(main);
    Main_CloseFile(main);
}
