#include "shell/main_services.h"

#include "platform/base/error.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"
#include "shell/view_switch.h"
#include "storage/undo.h"
#include "viewkit/view_messages.h"

bool Main_OnPendingError(MainState& main) {
    const int level = ErrorLevel(ErrorGet());
    if (level == 5) {
        if (main.app.archive_mode) Main_LeaveArchiveFile(main);
        // The view goes first: it must not be painted while its file is being closed.
        Main_ShowView(main, EmptyView, {.check = false, .commit = false, .history = false});
        Main_CloseFile(main);
        ErrorClear();
        Main_UpdateTitle(main);
        return false;
    }
    Undo_AbortAction(main.app.file.get(), 5);
    if (level > 5) return true;
    if (main.view_kind <= FamilyPage && main.app.file) return true;
    ErrorClear();
    Main_ShowView(main, main.app.file ? FamilyPage : EmptyView, {.check = false});
    return ErrorGet() != 0;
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
    main.focus_pane = pane;
    if (const Window focus = Focus_Get(); focus != pane && !Window_IsChild(pane, focus)) Focus_Set(pane);
}
