/*
 * Replaces the view in the main window. Main_ShowView settles which kind to show, and Switch takes
 * down the old view, makes the new one and brings status bar, toolbar, focus and title in line
 * with it. When making a view fails, Main_ShowView tries again with a simpler kind. MainState
 * carries everything between the steps.
 */
#include "shell/view_switch.h"

#include <utility>

#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/texts.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/toolbar.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_messages.h"
#include "viewkit/view_registry.h"

namespace {

void DestroyView(MainState& main) {
    // The pointer is nulled before the window is destroyed, so code that runs during the
    // destruction finds no view. The record is kept in old_records, not dropped, and outlives this
    // call.
    if (main.app.view) Window_Destroy(std::exchange(main.app.view, nullptr));
    if (main.view_record) main.old_records.push_back(std::exchange(main.view_record, nullptr));
    main.chart = nullptr;
    main.focus_pane = nullptr;
}

// None when nobody makes this kind.
Window CreateView(MainState& main, int kind) {
    const ViewMaker* maker = ViewKind_GetMaker(kind);
    if (!maker) return nullptr;
    if (maker->page) {
        ViewPage page = maker->page(kind, main.app);
        main.view_record = std::move(page.record);
        return page.window;
    }
    const std::shared_ptr<ViewState> view = maker->record(kind, main.app);
    main.view_record = view;
    // A plain pointer into the record: it stays valid only while view_record or old_records holds
    // that. Pages made above leave it null.
    main.chart = view.get();
    return maker->create(*view);
}

void Switch(MainState& main, int kind, const ShowOptions& options) {
    const int previous = main.view_kind;
    StatusBar_RedrawPanes(main.app.status_bar, false);
    // Stays EmptyView if CreateView throws, so the kind doesn't name a view that is gone.
    main.view_kind = EmptyView;
    DestroyView(main);
    main.previous_kind = previous;
    main.app.view = CreateView(main, kind);
    main.view_kind = main.app.view ? kind : EmptyView;
    main.focus_pane = main.app.view;
    if (!main.app.view) StatusBar_SetPanes(main.app.status_bar, StatusAllKeys, {100});
    if (options.history && main.app.view) main.history.Add({kind, main.app.individual, main.app.marriage});
    if (options.toolbars) Toolbar_SetButtons(main);
    Main_BuildMenuBar(main);
    if (!Task_IsActive()) {
        if (main.app.view && options.notice) MsgBox_TaskComplete();
    } else {
        Focus_Set(main.app.view ? main.app.view : main.app.main_window);
    }
    Main_UpdateTitle(main);
    Window_Invalidate(main.app.main_window);
}

}  // namespace

bool Main_ShowView(MainState& main, int kind, const ShowOptions& options) {
    if (main.app.view && main.app.file && options.commit) Window_SendMessage(main.app.view, VIEW_MAKE_CURRENT);
    if (!main.app.file) kind = EmptyView;
    for (;;) {
        try {
            Switch(main, kind, options);
            return true;
        } catch (const ProgramError& error) {
            if (kind == EmptyView || ErrorLevel(error.code()) >= 5) throw;
            ErrorClear();
            // A failing chart leads to FamilyPage, and a failing FamilyPage to EmptyView. If that
            // fails too, the error goes to the caller.
            kind = kind == FamilyPage ? EmptyView : FamilyPage;
        }
    }
}

void Main_BuildMenuBar(MainState&) {}

void Main_UpdateTitle(MainState& main, std::u16string_view detail) {
    std::u16string title = Vkw_GetAppName();
    if (main.app.file) {
        std::u16string name = File_Title(main.path);
        if (!detail.empty()) name += u" (" + std::u16string(detail) + u")";
        title = name + u" - " + title;
    }
    Window_SetText(main.app.main_window, title);
}
