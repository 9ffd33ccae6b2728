/*
 * Keeps the main window's file, current people and view in step while files are opened, moved and
 * closed. Main_SwapFile empties the view, closes the old file through Main_TryCloseFile, then
 * takes over the new file with its people and shows the family page. Main_CloseFile does the
 * closing itself, both there and for Main_CloseAll, which has fallbacks in place of questions.
 * Moves of files arrive in guard.moves and pass through Main_FollowFiles into untold_moves.
 * Main_TellMoves shows them, or Main_CloseAll leaves the last one in the settings for
 * Main_TellLastMove.
 */
#include "shell/main_state.h"

#include <utility>

#include "model/kin/family_links.h"
#include "pictures/objects/open_objects.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/message.h"
#include "platform/ui/windows/session.h"
#include "shell/files/append_commands.h"
#include "shell/files/archive_file.h"
#include "shell/files/backup_copy.h"
#include "shell/start/edition.h"
#include "shell/start/startup_file.h"
#include "shell/views/view_switch.h"
#include "storage/file/lifecycle.h"
#include "storage/file/lineage.h"
#include "storage/file/preferences.h"
#include "storage/file/streams.h"
#include "storage/indexes/name_index.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

namespace {

// Main_CloseAll writes this pair and Main_TellLastMove reads it. An empty MovedFrom means that
// there is nothing to tell, whatever MovedTo still holds.
constexpr char kMovedFrom[] = "MovedFrom", kMovedTo[] = "MovedTo";

}  // namespace

MainState* Main_GetState(Window main_window) {
    return FromParam<MainState>(Window_GetLong(main_window, SLOT_RECORD));
}

void Main_ReadSettings(MainState& main) {
    const std::string section = ToUtf8(String_Load(Text::PreferencesSection));
    main.makes_backup = Ini_GetBool(section, ToUtf8(String_Load(Text::BackupKey)), true);
    main.may_replace_files = Ini_GetBool(section, ToUtf8(String_Load(Text::ReplaceKey)), false);
    main.may_use_removable = Ini_GetBool(Label(Name::ProgramSection), Label(Name::RemovableKey), false);
    main.left_out = Edition_LeftOutCommands();
}

bool Main_CommitView(const MainState& main) {
    if (!main.app.view || Window_SendMessage(main.app.view, VIEW_COMMIT, CommitNow)) return true;
    // Posted rather than sent, so the view takes it up after the caller has seen the refusal and
    // backed out.
    Window_PostMessage(main.app.view, VIEW_COMMIT, CommitAgain);
    return false;
}

void Main_TakeFirst(AppState& app) {
    const RecordNo first = NameNdx_GetAt(*app.file, 0).individual;
    Main_SetCurrent(app, first, first ? Rec_GetPrefMarriage(*app.file, first) : 0);
}

// Persons and marriages are numbered apart, so gone.marriage has to decide first: deleting
// marriage 7 must leave person 7 current. With person 7 and marriage 3 current, deleting marriage
// 3 leaves 7 and 0, while deleting person 7 makes the first of the index current.
void Main_ForgetRecord(FamilyFile& file, RecordRef gone) {
    MainState* main = Main_GetState(GlobalWnd());
    if (!main || main->app.file.get() != &file) return;
    AppState& app = main->app;
    if (!app.archive_mode) main->history.ForgetDeleted(file);
    if (gone.marriage && app.marriage == gone.number) {
        Main_SetCurrent(main->app, app.individual, 0);
    } else if (!gone.marriage && app.individual == gone.number) {
        Main_TakeFirst(app);
    }
}

Workspace Main_WorkspaceOf(std::unique_ptr<FamilyFile> file) {
    // Both numbers are read before the move below, which leaves file null.
    const RecordNo individual = DBPrefsGetCurrentInd(*file), marriage = DBPrefsGetCurrentMrg(*file);
    return {std::move(file), individual, marriage};
}

// Needs an open file. When nothing differs it returns early, so that merely looking at a file
// doesn't mark it changed.
void Main_StoreCurrent(const MainState& main) {
    FamilyFile& file = *main.app.file;
    if (DBPrefsGetCurrentInd(file) == main.app.individual && DBPrefsGetCurrentMrg(file) == main.app.marriage)
        return;
    DBPrefsSetCurrentInd(file, main.app.individual);
    DBPrefsSetCurrentMrg(file, main.app.marriage);
    Cache_MarkChanged(file);
}

std::u16string Main_GetFileTitle(const MainState& main) {
    if (!main.app.archive_mode) return main.app.file ? File_Title(main.path) : u"";
    return Text_Format(String_Load(Text::ArchiveTitle), {static_cast<long long>(main.archive_number)});
}

// The moves are applied in their order, so a path that went from A to B and then from B to C ends
// at C. The exchange empties guard.moves, and none is handled twice.
void Main_FollowFiles(MainState& main) {
    for (FileMove& move : std::exchange(main.guard.moves, {})) {
        if (main.path == move.from) {
            main.path = move.to;
            Main_StoreLastFile(main);  // the next start finds it also when this run is killed
            Main_UpdateTitle(main);
        }
        if (move.is_new) main.untold_moves.push_back(std::move(move));
    }
}

void Main_TellMoves(MainState& main) {
    Main_FollowFiles(main);
    if (Session_IsEnding()) return;  // the next start tells it
    // The list is emptied before the first box opens, so a call made while it is open doesn't tell
    // the same moves again.
    for (const FileMove& move : std::exchange(main.untold_moves, {}))
        MsgBox_StringId(main.app.main_window, Text::FileRescued, MB_OK | MB_ICONEXCLAMATION, {},
                        {File_Title(move.from), ToUtf16(move.to)});
}

void Main_TellLastMove(MainState& main) {
    const std::u16string from = Ini_GetString(Label(Name::ProgramSection), kMovedFrom, {});
    if (from.empty()) return;
    // Cleared before the box is shown: the message comes once, even if the run ends while it is
    // open.
    Ini_PutString(Label(Name::ProgramSection), kMovedFrom, {});
    MsgBox_StringId(main.app.main_window, Text::SavedElsewhere, MB_OK | MB_ICONEXCLAMATION, {},
                    {File_Title(ToUtf8(from)), Ini_GetString(Label(Name::ProgramSection), kMovedTo, {})});
}

// Tries the file's present place, then the guard's folder, then /var/tmp/. A folder counts only
// when the file can go on there and the commit succeeds as well.
bool Main_SaveAnywhere(const MainState& main, FamilyFile& file) {
    const auto save = [&] { Cache_Commit(file); };
    try {
        save();
        return true;
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelEndsCommand) return false;  // another place wouldn't help
    }
    for (const std::string& folder : {main.guard.folder, std::string("/var/tmp/")})
        if (Db_GoOnIn(file, folder) == S_OK && Error_Try(save)) return true;
    return false;
}

void Main_SecureFiles(MainState& main) {
    for (FamilyFile* file : {main.app.file.get(), main.own.file.get()}) {
        if (!file) continue;
        Cache_Commit(*file);
        Db_Retry(*file, [&] { return Db_Rescue(*file, true); });
    }
    Main_TellMoves(main);
}

// Takes over opened in any case. Until the old file is closed each way out closes the new one, and
// when only the closing failed, the family page comes back in place of the empty view.
bool Main_SwapFile(MainState& main, Workspace opened) {
    // The view first: it may ask the user, and it must not see its file being closed.
    if (!Obj_PrepareClose(main.app.file.get(), main.app.main_window) ||
        !Main_ShowView(main, EmptyView, {.toolbars = false, .history = false})) {
        Db_Close(opened.file);
        return false;
    }
    View_Services().close_find(main.app);
    if (!Main_TryCloseFile(main)) {
        Db_Close(opened.file);
        Main_ShowView(main, FamilyPage, {.check = false});
        return false;
    }
    main.app.file = std::move(opened.file);
    Db_Guard(*main.app.file, main.guard);
    // A privatized copy leaves path alone, so the next start opens the file that was shown before
    // it.
    if (!DBPrefsIsPrivatized(main.app.file.get())) main.path = main.app.file->path;
    Main_SetCurrent(main.app, opened.individual, opened.marriage);
    Main_ShowView(main, FamilyPage, {.check = false});
    Main_FindSafetyCopy(main);
    return true;
}

void Main_CloseFile(MainState& main, Changes changes) {
    std::unique_ptr<FamilyFile>& file = main.app.file;
    if (!file) return;
    // The second commit is needed because Main_StoreCurrent may mark the file changed again after
    // the first.
    const auto finish = [&] {
        Cache_Commit(*file);
        if (file->IsReadOnly()) return;
        Main_StoreCurrent(main);
        Cache_Commit(*file);
    };
    bool in_order = changes == Changes::Keep;
    // With everything saved, finish is tried quietly. If it fails and the file is in its place,
    // in_order becomes false and the file is closed without an error. If the file isn't in its
    // place, or something was unsaved from the start, finish runs unguarded: its error goes to the
    // caller while the file is still open.
    if (const bool is_saved = Undo_IsSaved(*file); in_order && !(is_saved && Error_Try(finish))) {
        // On a full disk no question is worth it when all is saved: the next start finishes the rest, as
        // after a crash.
        in_order = !is_saved || !Db_IsInPlace(*file);
        if (in_order) finish();
    }
    if (!in_order) {
        Error_Try([&] {
            if (file->undo.half_written) Db_ReopenStorage(*file);  // back to what was committed
            Db_Retry(*file, [&] { return Db_Rescue(*file); });
        });
    }
    const bool drops_safety_copy = in_order && !Lineage_IsDamaged(*file);
    Main_FollowFiles(main);
    // Counted before the closing. A higher number afterwards shows that the file was moved while
    // it was being closed, and then what lies at path is left alone.
    const std::size_t moves = main.untold_moves.size();
    const std::string path = file->path;
    const bool in_place = Db_IsInPlace(*file);  // else somebody else's file may lie there
    const bool is_private =
        DBPrefsIsPrivatized(file.get()) && File_CheckExt(path, Label(Name::PrivateExtension));
    const bool is_changeable = in_order && !file->IsReadOnly();
    in_order ? Db_Close(file) : file.reset();
    Main_FollowFiles(main);
    // Record numbers mean nothing without their file, so Back and the current people go with it.
    main.history = {};
    Main_SetCurrent(main.app, 0, 0);
    if (!in_place || main.untold_moves.size() != moves) {
        // Nothing there is ours to delete or to copy.
    } else if (is_private) {
        File_SetReadOnly(path, false);
        File_Delete(path);
    } else if (is_changeable && main.makes_backup) {
        Main_CopyBackup(main, path);
    }
    if (main.safety_copy.empty()) return;
    if (drops_safety_copy)
        File_Delete(main.safety_copy);
    else
        MsgBox_StringId(main.app.main_window, Text::SafetyCopyKept, MB_OK | MB_ICONINFORMATION, {},
                        {ToUtf16(main.safety_copy)});
    main.safety_copy.clear();
}

bool Main_TryCloseFile(MainState& main) {
    try {
        Main_CloseFile(main, Changes::Keep);
        Main_TellMoves(main);
        return true;
    } catch (const ProgramError& error) {
        // Without a file the closing itself is over and the error came later, so there is nothing
        // left to ask about.
        if (ErrorLevel(error.code()) > LevelClosesFile || !main.app.file) throw;
        const int question = Db_IsDeleted(*main.app.file) ? Text::AskCloseLost : Text::AskCloseUnsaved;
        // The second button is the default: a hasty Enter keeps the file open. The view is gone by
        // now, so on false the caller has to show one again.
        const bool gives_up = MsgBox_StringId(main.app.main_window, question,
                                              MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES;
        if (gives_up) Main_CloseFile(main, Changes::Discard);
        return gives_up;
    }
}

void Main_CloseAll(MainState& main) {
    const ErrorQuiet no_boxes;
    // What is pending is whole, unless the file itself is what fails.
    const bool keeps = ErrorLevel(main.error) <= LevelEndsCommand;
    Main_ShowView(main, EmptyView,
                  {.notice = false, .check = false, .commit = !main.error, .history = false});
    Main_LeaveArchiveFile(main);
    // Done ahead of the closing, so that a full disk has already been left for another folder when
    // Main_CloseFile commits.
    if (main.app.file && keeps) Main_SaveAnywhere(main, *main.app.file);
    try {
        Main_CloseFile(main, keeps ? Changes::Keep : Changes::Discard);
    } catch (const ProgramError&) {
        // Discarding skips the commits that have just failed and goes back to what was committed
        // last.
        Main_CloseFile(main, Changes::Discard);
    }
    if (main.untold_moves.empty()) return;
    // The settings have room for one move, so the latest is kept.
    const FileMove move = std::exchange(main.untold_moves, {}).back();  // the session may be ending
    Ini_PutString(Label(Name::ProgramSection), kMovedFrom, ToUtf16(move.from));
    Ini_PutString(Label(Name::ProgramSection), kMovedTo, ToUtf16(move.to));
}
