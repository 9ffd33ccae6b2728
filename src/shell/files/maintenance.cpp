/*
 * Passes the open family file to the storage routines that check, repair or reset it. The commands
 * take everything from the command call and keep no state between them. Where the view may show
 * something outdated afterwards, it is told to rebuild itself.
 */
#include "shell/files/maintenance.h"

#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/windows/message.h"
#include "shell/files/check_dialog.h"
#include "shell/files/file_chooser_dialog.h"
#include "storage/backup/backup_copy.h"
#include "storage/check/index_check.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/indexes/groups.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

void Main_SortByLocale(const CommandCall& call) {
    FamilyFile& file = *call.main.app.file;
    (call.argument ? DBPrefsSetLocaleSort : DBPrefsClearLocaleSort)(file);
    // Posted, so the view rebuilds from the message loop after this command has returned.
    Window_PostMessage(call.main.app.view, VIEW_REBUILD);
}

void Main_CheckIndexes(const CommandCall& call) { NameNdx_CheckAndRepair(*call.main.app.file, true); }

void Main_CheckCache(const CommandCall& call) { Cache_Check(call.main.app.file.get(), true); }

void Main_CheckFile(const CommandCall& call) {
    const Window owner = call.main.app.main_window;
    // During a name search the check has to be confirmed; any answer but yes leaves.
    if (call.main.app.view_kind == KinseekerReport &&
        Message_Show(String_Load(Text::StartCheck), MessageYesNo | MessageQuestion, AnswerNo) != AnswerYes)
        return;
    FamilyFile& file = *call.main.app.file;
    if (!call.argument) return Check_RunDialog(owner, file);
    // Worked out before the dialog, as a string of its own: Main_OpenPath may replace the file
    // that `file` refers to.
    const std::string backup = BackupCopy_Path(file.path);
    // True from the fixer means going on with the backup copy instead of this file.
    if (Check_RunFixerDialog(owner, file)) return static_cast<void>(Main_OpenPath(call.main, backup));
    Window_PostMessage(call.main.app.view, VIEW_REBUILD);
}

void Main_ShowFileInfo(const CommandCall& call) { Db_ShowFileInfo(*call.main.app.file); }

void Main_ClearCommonGroup(const CommandCall& call) {
    FamilyFile& file = *call.main.app.file;
    // Lives to the end of the function and so spans the whole clearing.
    const UndoAction action(file, 0);
    Group_ClearWithProgress(file, GroupCommon);
}
