/*
 * Deals with errors that reach the main window, passes the keyboard between its panes and puts an
 * archive's file on show. An error is graded by its level: mild ones rebuild the view or fall back
 * to the family page, level 5 closes the file and may offer a repair, and higher ones go back to
 * the caller. Before a file is closed or exchanged the empty view is shown, so that no view still
 * works on it.
 */
#include "shell/main_services.h"

#include <utility>

#include "model/family_links.h"
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/texts.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/check_dialog.h"
#include "shell/file_chooser_dialog.h"
#include "shell/view_switch.h"
#include "storage/check.h"
#include "storage/lifecycle.h"
#include "storage/undo.h"
#include "viewkit/view_messages.h"

namespace {

constexpr ShowOptions kNoQuestions{.check = false, .commit = false, .history = false};

// A file that can't be shown can't be checked from the menu either.
void OfferRepair(MainState& main, const std::string& path) {
    constexpr int offer = 94040;
    const Window window = main.app.main_window;
    if (MsgBox_StringId(window, offer, MB_YESNO | MB_ICONQUESTION, {}, {File_Title(path)}) != IDYES) return;
    bool sound = false;  // else showing it would only fail again
    // When the file doesn't open, or the check after the fixer still finds something, sound stays
    // false and nothing is shown.
    Error_Try([&] {
        std::unique_ptr<FamilyFile> file = Db_Open(path);
        if (!file) return;
        Check_RunFixerDialog(window, *file);
        sound = Check_Run(*file).IsClean();
        Db_Close(file);
    });
    if (sound) Main_OpenPath(main, path);
}

void CloseDamagedFile(MainState& main) {
    constexpr int bad_record = 523;
    // Taken before ErrorClear wipes the code. A repair is offered for this one error only, and not
    // while an archive's file is shown.
    const bool can_be_mended = ErrorGet() == bad_record && !main.app.archive_mode;
    const std::string path = main.path;
    Main_ShowView(main, EmptyView, kNoQuestions);  // the view mustn't see its file being closed
    if (main.app.archive_mode) Main_LeaveArchiveFile(main);
    Main_CloseFile(main);
    ErrorClear();
    Main_UpdateTitle(main);
    if (can_be_mended && !path.empty()) OfferRepair(main, path);
}

}  // namespace

// True leaves the error pending for the caller; false means that it was dealt with here. If a view
// kind above FamilyPage fails, the family page replaces it and recovering is set. If that page
// then fails too, is_safe and recovering are both true, and the answer is true.
bool Main_OnPendingError(MainState& main) {
    constexpr int disc_changed = 161;  // the user's own file has nothing to do with it
    if (ErrorGet() == disc_changed) {
        ErrorClear();
        Window_PostMessage(main.app.view, VIEW_DISC_CHANGED);
        return false;
    }
    const int level = ErrorLevel(ErrorGet());
    if (level == 5) {
        CloseDamagedFile(main);
        return false;
    }
    Undo_AbortAction(main.app.file.get(), 5);
    // Safe views only recover once: an error that comes back by itself would never end.
    const bool is_safe = main.view_kind <= FamilyPage;
    if (level > 5 || (is_safe && main.recovering)) return true;
    // Set before the view is rebuilt: the rebuild runs inside this call and may fail itself.
    main.recovering = true;
    ErrorClear();
    if (is_safe)
        Window_SendMessage(main.app.view, VIEW_REBUILD);
    else
        Main_ShowView(main, FamilyPage, {.check = false, .commit = false});
    return false;
}

Window Main_GetPane(const MainState& main, int which) {
    switch (which) {
        case PaneView: return main.app.view;
        case PaneToolbar: return main.app.toolbar;
        case PaneFocus: return main.focus_pane;
        default: return nullptr;
    }
}

void Main_SetFocusPane(MainState& main, Window pane) {
    // The new pane is noted first, so focus_pane is already right while the old one handles its
    // message.
    const Window previous = std::exchange(main.focus_pane, pane);
    if (previous && previous != pane) Window_SendMessage(previous, PANE_LOST_FOCUS);
    if (const Window focus = Focus_Get(); focus != pane && !Window_IsChild(pane, focus)) Focus_Set(pane);
}

void Main_OpenArchiveFile(MainState& main, const ArchiveFile& archive) {
    std::unique_ptr<FamilyFile> file;
    // Opened before anything else is touched: on failure the present file and view stay as they
    // are.
    if (!Error_Try([&] { file = Db_Open(archive.path); })) {
        constexpr int not_opened = 94003;
        MsgBox_StringId(main.app.main_window, not_opened, MB_OK | MB_ICONEXCLAMATION);
        return;
    }
    Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
    // Going from one archive to the next must not overwrite own, which still holds the user's
    // file.
    if (!main.app.archive_mode) main.own = {std::move(main.app.file), main.app.individual, main.app.marriage};
    main.app.file = std::move(file);
    main.app.archive_mode = true;
    main.archive_number = archive.number;
    Main_SetCurrent(main, archive.individual,
                    archive.individual ? Rec_GetPrefMarriage(*main.app.file, archive.individual) : 0);
    Main_ShowView(main, archive.individual ? FamilyPage : CustomReport, {.notice = false, .check = false});
}
