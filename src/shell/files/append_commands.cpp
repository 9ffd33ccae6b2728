#include "shell/files/append_commands.h"

#include "exchange/merge/dialogs/append_dialogs.h"
#include "model/kin/family_links.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/session.h"
#include "shell/files/archive_file.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/import_file.h"
#include "shell/files/save_file.h"
#include "shell/views/view_switch.h"
#include "storage/file/file_services.h"
#include "storage/file/preferences.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

namespace {

using Work = std::function<AppendOutcome(FamilyFile& target, AppendQuestions&)>;

std::string SafetyCopyOf(const FamilyFile& file) {
    return File_SetExt(file.path, Label(Name::SafetyExtension));
}

// `older`: the copy of the change before, which can be taken back next.
void PutSafetyCopyBack(MainState& main, const std::string& older = {}) {
    Main_SecureFiles(main);
    Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
    View_Services().close_find(main.app);
    Main_LeaveArchiveFile(main);
    const std::string path = main.app.file->path;
    const std::string copy = std::exchange(main.safety_copy, {});  // closing would delete it
    // What is taken back isn't worth a backup copy: the last one is of the time before it.
    const bool makes_backup = std::exchange(main.makes_backup, false);
    const bool restored = Main_TryCloseFile(main) && File_Rename(copy, path);
    main.makes_backup = makes_backup;
    // Before a file is opened, which cleans up.
    if (!restored || (!older.empty() && File_Rename(older, copy))) main.safety_copy = copy;
    main.app.file ? Main_ShowView(main, FamilyPage, {.check = false}) : Main_OpenPath(main, path);
    if (!restored) Error(ErrorNoSafetyCopy);
}

// False when the user's file is as it was.
bool RunWithSafetyCopy(MainState& main, const Work& work) {
    std::unique_ptr<FamilyFile>& own = main.app.archive_mode ? main.own.file : main.app.file;
    const std::string copy = SafetyCopyOf(*own);
    // The one before comes back when nothing changes. What a crash leaves of it goes at the next start, which
    // tells of the new one: that has more.
    const std::string last =
        File_Exists(copy) ? File_GetTempFileNameIn(File_Split(copy).folder, ".vkw") : std::string();
    if (!last.empty()) File_Rename(copy, last);
    AppendOutcome outcome = AppendOutcome::Cancelled;
    Main_Attempt([&] {
        if (!Main_LendFile(main, [&](auto&) { return Db_CopyTo(own, copy); })) return false;
        File_KeepPermissions(own->path, copy);
        AppendDialogs ask(main.app.main_window, main.app);
        outcome = work(*own, ask);
        return true;
    });
    if (outcome == AppendOutcome::Cancelled) {
        last.empty() ? File_Delete(copy) : File_Rename(last, copy);
        return false;
    }
    if (const std::string before = std::exchange(main.safety_copy, copy); before != copy) File_Delete(before);
    if (outcome == AppendOutcome::GivenUp && !Session_IsEnding()) {
        PutSafetyCopyBack(main, last);
        return false;
    }
    if (!last.empty()) File_Delete(last);
    if (Session_IsEnding()) main.safety_copy.clear();  // in the middle: the user finds it at the next start
    return true;
}

// The file knows who is current afterwards: a survivor takes the place, and a rollback gives it back.
bool RunOnShownFile(MainState& main, const Work& work) {
    Window_SendMessage(main.app.view, VIEW_MAKE_CURRENT);
    Main_StoreCurrent(main);
    const bool changed = RunWithSafetyCopy(main, work);
    if (!main.app.file) return false;
    const FamilyFile& file = *main.app.file;
    if (Ind_IsInUse(file, DBPrefsGetCurrentInd(file))) {
        Main_SetCurrent(main.app, DBPrefsGetCurrentInd(file), DBPrefsGetCurrentMrg(file));
    } else {
        Main_TakeFirst(main.app);
    }
    View_Services().close_find(main.app);
    if (main.app.view_kind == FamilyPage)
        Main_ShowCurrent(main);
    else
        Main_ShowView(main, FamilyPage, {.check = false, .history = false});
    return changed;
}

void MergeArchiveFile(MainState& main) {
    const std::u16string title = Main_GetFileTitle(main);
    const Contribution origin{0, static_cast<std::uint32_t>(main.archive_number), title, title};
    const bool changed = RunWithSafetyCopy(main, [&](FamilyFile& own, AppendQuestions& ask) {
        return Append_File(own, {*main.app.file, title, &origin}, ask);
    });
    if (changed) Main_ShowView(main, ArchiveView, {.check = false});
}

}  // namespace

bool Main_AppendFile(MainState& main, const std::string& path) {
    return RunOnShownFile(main, [&](FamilyFile& target, AppendQuestions& ask) {
        return Main_GetImportKind(path) == ImportKind::None
                   ? Append_File(target, path, ask)
                   : Main_ImportInto(main.app.main_window, target, path, ask);
    });
}

void Main_MergeDuplicates(const CommandCall& call) {
    MainState& main = call.main;
    if (MsgBox_StringId(main.app.main_window, Text::AskMergeDuplicates, MB_OKCANCEL | MB_ICONEXCLAMATION) !=
        IDOK)
        return;
    if (main.app.archive_mode) return MergeArchiveFile(main);
    RunOnShownFile(main, [&](FamilyFile& file, AppendQuestions& ask) {
        // The page may show somebody who is merged away.
        Main_ShowView(main, EmptyView,
                      {.toolbars = false, .notice = false, .check = false, .history = false});
        return Merge_Duplicates(file, ask);
    });
}

void Main_UndoAppend(const CommandCall& call) {
    MainState& main = call.main;
    if (!File_Exists(main.safety_copy)) {
        main.safety_copy.clear();
        Error(ErrorNoSafetyCopy);
    }
    if (MsgBox_StringId(main.app.main_window, Text::AskUndo, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) !=
        IDYES)
        return;
    PutSafetyCopyBack(main);
}

void Main_FindSafetyCopy(MainState& main) {
    const std::string copy = SafetyCopyOf(*main.app.file);
    if (copy == main.safety_copy || !File_Exists(copy) || main.app.file->IsReadOnly()) return;
    main.safety_copy = copy;
    MsgBox_StringId(main.app.main_window, Text::CopyFound, MB_OK | MB_ICONINFORMATION, {},
                    {File_Title(main.app.file->path)});
}
