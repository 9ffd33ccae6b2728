#pragma once
// What the main window knows: the workspace shown, the view in it, and the family files beside it. One for
// the whole run.

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "model/people/record_ref.h"
#include "shell/views/view_history.h"
#include "storage/backup/backup_copy.h"
#include "storage/file/rescue.h"
#include "storage/styles/view_type.h"
#include "viewkit/app_state.h"
#include "viewkit/view/view_services.h"

// A family file with its current people that isn't the one shown: just opened, or set aside.
struct Workspace {
    std::unique_ptr<FamilyFile> file;
    RecordNo individual = 0;
    RecordNo marriage = 0;
};

struct MainState {
    FileGuard guard;
    // The workspace shown. Views keep its address.
    AppState app;
    // What nobody caught, while the message loop handles it or ends the program because of it; else 0.
    // Nothing is stored or asked meanwhile. Lower folders get it by MAIN_QUERY.
    int error = 0;
    // The user's own file, while an archive's file is shown (app.archive_mode).
    Workspace own;
    int archive_number = 0;

    // The family file shown, or the last one: the next start opens it again. Never a privatized copy or an
    // archive's file.
    std::string path;
    std::vector<FileMove> untold_moves;
    // Copy of the file as it was before another one was appended. Deleted when the file is closed in good
    // order.
    std::string safety_copy;
    BackupCopies backups;

    int individual_page = FactsPage;  // page of More About shown last
    int marriage_page = MarriageFactsPage;
    // The view's record, and those of views that are gone while somebody may still be inside them.
    std::shared_ptr<void> view_record;
    std::vector<std::shared_ptr<void>> old_records;
    ViewState* chart = nullptr;                        // the view's record, when it is a chart or report
    std::chrono::steady_clock::time_point view_since;  // when it was shown
    Window focus_pane = nullptr;  // view, toolbar or find page: who had the keyboard last
    bool recovering = false;      // an error was handled, and the user has done nothing since

    ViewHistory history;
    // Of saved views whose changes the user gave up, while a view still shows them.
    std::vector<RecordNo> old_styles;

    int menu_item = 0;  // command that the user points at in a menu, for help on it
    // Shows a page of help. Without one there is no help, and nothing leads to it.
    Service<void(LParam topic)> show_help;
    int help_key_hook = 0;

    // The program's own settings, read when the window is made and after its preferences changed.
    bool makes_backup = true;        // when a file is closed
    bool may_replace_files = false;  // new files may take the place of old ones, after a question
    bool may_use_removable = false;  // family files may lie on removable disks

    std::vector<int> custom_buttons;  // of the toolbar; empty for the standard ones
    std::vector<int> left_out;        // commands that this copy of the program doesn't have

    Window splash = nullptr;
    std::string first_file;  // named on the command line
    // The user started the program once more, with this file.
    std::string asked_file;

    // The desktop changed while the program wasn't active.
    bool settings_changed = false;
    bool view_outdated = false;
};

// None for other windows.
MainState* Main_GetState(Window main_window);
void Main_ReadSettings(MainState& main);

// Has the view store what is being typed. False when it refuses: the user is led to what is wrong.
bool Main_CommitView(const MainState& main);

// The first person of the index becomes the current one; nobody, when the file has no people.
void Main_TakeFirst(AppState& app);
// A deleted person or marriage isn't the current one any longer, and Back doesn't lead there. The model calls
// it (Rec_AddDeletionListener).
void Main_ForgetRecord(FamilyFile& file, RecordRef gone);

// ---- the family file ----

// With the people that were current when it was closed.
Workspace Main_WorkspaceOf(std::unique_ptr<FamilyFile> file);
// Notes the current people in the file, for the next time that it is opened.
void Main_StoreCurrent(const MainState& main);
// Of the file shown, for the user: its name, or the archive's number.
std::u16string Main_GetFileTitle(const MainState& main);

// When another program took a family file away or put another in its place (Db_Rescue), the next start opens
// the one where the family is now,
void Main_FollowFiles(MainState& main);
// and the user reads it. Call this where no dialog is open.
void Main_TellMoves(MainState& main);
// What the last run could tell nobody: it ended by itself, or with the session.
void Main_TellLastMove(MainState& main);
// Saves without a question, on another drive when its own is full. False when it can't be saved anywhere.
bool Main_SaveAnywhere(const MainState& main, FamilyFile& file);
// Before something is done with the files at their paths: all is saved, and lies there.
void Main_SecureFiles(MainState& main);

// Shows the opened file in place of the present one. False when the user wants to stay, or the present file
// can't be saved: it is still shown then, and the opened one is closed again.
bool Main_SwapFile(MainState& main, Workspace opened);
// Of what was changed since the last commit. What Undo_Save has saved is kept in any case.
enum class Changes { Keep, Discard };
// Closes the file shown; its view must be gone. A privatized copy is deleted, other files get their backup
// copy. When its changes can't be saved, the error comes back here and the file is still open. To discard
// them always succeeds.
void Main_CloseFile(MainState& main, Changes changes);
// The same for the user: a file that can't be saved stays open, unless he gives up what he did last. False:
// still open.
bool Main_TryCloseFile(MainState& main);
// View and file, and an archive's file before the user's own. Asks nothing: what can't be saved stays as it
// was committed last.
void Main_CloseAll(MainState& main);
