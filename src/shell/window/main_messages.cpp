/*
 * Answers the messages by which views and dialogs reach the main window. Main_OnPrivateMessage
 * sorts them: some are answered from MainState, some are handed on to the view on the screen, and
 * the rest go to Main_OnPartnerMessage. Deleting an object and releasing the cache are posted
 * work, so their handlers look at the present state again before they act.
 */
#include "shell/window/main_messages.h"

#include <utility>

#include "model/people/attachment_list.h"
#include "platform/base/errors/error.h"
#include "platform/ui/windows/input.h"
#include "shell/commands/online_commands.h"
#include "shell/files/archive_file.h"
#include "shell/help/cue_cards.h"
#include "shell/window/main_frame.h"
#include "storage/check/check.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_messages.h"

namespace {

Window GetPane(const MainState& main, WParam which) {
    switch (which) {
        case PaneView: return main.app.view;
        case PaneToolbar: return main.app.toolbar;
        case PaneFocus: return main.focus_pane;
        default: return nullptr;
    }
}

// focus_pane already holds the new pane when the old one hears of its loss. A control inside the
// new pane keeps the focus.
void SetFocusPane(MainState& main, Window pane) {
    const Window previous = std::exchange(main.focus_pane, pane);
    if (previous && previous != pane) Window_SendMessage(previous, PANE_LOST_FOCUS);
    if (const Window focus = Focus_Get(); focus != pane && !Window_IsChild(pane, focus)) Focus_Set(pane);
}

LResult OnQuery(const MainState& main, WParam what, LParam value) {
    switch (what) {
        case QueryIsThere: return 1;
        case QueryViewKind: return main.app.view_kind;
        case QueryError: return main.error;
        default: return Window_SendMessage(main.app.view, MAIN_QUERY, what, value);
    }
}

LResult OnFileQuery(const MainState& main, WParam what, LParam value) {
    if (what == QueryFindings && main.app.file) return static_cast<LResult>(Check_Run(*main.app.file).count);
    return Window_SendMessage(main.app.view, MAIN_QUERY_FILE, what, value);
}

// A disabled main window, as under a modal dialog, gives no help. The status bar is asked before
// the view.
bool OnBubbleHelp(const MainState& main, BubbleQuery& query) {
    return Window_IsEnabled(main.app.main_window) &&
           (StatusBar_BubbleQuery(main.app.status_bar, main.app.view_kind, query) ||
            Window_SendMessage(main.app.view, VIEW_BUBBLE_HELP, 0, AsParam(&query)));
}

// The message was posted: its file may be closed by now, and its attachment gone.
void DeleteObject(const MainState& main, const FamilyFile* of, RecordNo attachment) {
    FamilyFile* file = main.app.file.get();
    // The pointer from the message is just compared, not followed, since its file may be gone.
    if (main.error || !file || file != of || !Attch_IsAttch(*file, attachment)) return;
    const UndoAction action(*file, 0);
    // Follows the chain of attachments: if 7 leads to 9 and 9 to 0, both are deleted and the loop
    // ends; one that leads to itself ends it too. The next is read, and the view told, before the
    // record is detached.
    for (RecordNo done = 0; attachment && attachment != done;) {
        done = std::exchange(attachment, Attch_GetObjOther(*file, attachment));
        Window_SendMessage(main.app.view, MAIN_DELETE_OBJECT, AsParam(file), done);
        Rec_DetachAttch(*file, done);
    }
    Undo_BeginAction(*file, 0);
    Window_SendMessage(main.app.view, VIEW_REBUILD);
}

// While a rebuild still waits in the view's queue, the message is posted again behind it. The hold
// on the cache ends when none is waiting.
void OnRebuildDone(const MainState& main) {
    if (main.app.view && Message_IsWaiting(main.app.view, VIEW_REBUILD))
        Window_PostMessage(main.app.main_window, MAIN_REBUILD_DONE);
    else if (main.app.file)
        Cache_SetHold(*main.app.file, false);
}

}  // namespace

std::optional<LResult> Main_OnPrivateMessage(MainState& main, unsigned message, WParam wParam,
                                             LParam lParam) {
    switch (message) {
        case MAIN_GET_WORKSPACE: return AsParam(&main.app);
        // lParam points to the sender's own memory, so this message has to be sent: a posted one
        // would be read after the sender had gone on.
        case MAIN_GET_VIEW_AREA: *FromParam<Rect>(lParam) = Main_GetViewArea(main); return 0;
        case MAIN_GET_PANE: return AsParam(GetPane(main, wParam));
        case MAIN_SET_FOCUS_PANE:
            if (wParam == PaneFocus) SetFocusPane(main, reinterpret_cast<Window>(lParam));
            return 0;
        case MAIN_OBJECT_CHANGED:
        case MAIN_OBJECT_CLOSED:
        case VIEW_FONTS_CHANGED: return Window_SendMessage(main.app.view, message, wParam, lParam);
        case MAIN_DELETE_OBJECT:
            DeleteObject(main, FromParam<const FamilyFile>(wParam), static_cast<RecordNo>(lParam));
            return 0;
        case MAIN_OPEN_ARCHIVE_FILE:
            Main_OpenArchiveFile(main, *FromParam<const ArchiveFile>(lParam));
            return 0;
        case MAIN_VIEW_CHANGED: CueCard_Request(main, static_cast<int>(wParam)); return 0;
        case MAIN_REBUILD_DONE: OnRebuildDone(main); return 0;
        case VIEW_BUBBLE_HELP: return OnBubbleHelp(main, *FromParam<BubbleQuery>(lParam));
        case MAIN_QUERY: return OnQuery(main, wParam, lParam);
        case MAIN_QUERY_FILE: return OnFileQuery(main, wParam, lParam);
        default: return Main_OnPartnerMessage(main, message, wParam, lParam);
    }
}
