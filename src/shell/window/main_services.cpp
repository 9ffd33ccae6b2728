/*
 * Hands functions of the main window to the editors, the views and the deletion of records, which
 * call them through tables and a listener without including the shell. It has to run before those
 * services are used.
 */
#include "shell/window/main_services.h"

#include "editors/editor_services.h"
#include "model/people/deletion.h"
#include "reports/fgs/sheet_view.h"
#include "shell/help/research_topics.h"
#include "shell/toolbar/toolbar.h"
#include "shell/views/view_manager.h"
#include "shell/views/view_switch.h"

namespace {

// The service for a function of the main window. Workspaces of other windows get the empty answer.
template <class Result, class... Arguments>
auto Serve(Result (*function)(MainState&, Arguments...)) {
    // The main window's state is looked up at the call, not when the services are filled in, so
    // the window needn't exist yet.
    return [function](AppState& app, Arguments... arguments) {
        MainState* main = Main_GetState(app.main_window);
        return main ? function(*main, arguments...) : Result();
    };
}

void AddToHistory(MainState& main, int kind, RecordNo individual, RecordNo marriage) {
    // The place is made for the current people first; the given ones then replace them, as they
    // may be others.
    HistoryEntry place = ViewMgr_GetPlace(main, kind);
    place.individual = individual;
    place.marriage = marriage;
    main.history.Add(place);
    Toolbar_Update(main.app);
}

void ForgetBook(MainState& main, RecordNo book) {
    main.history.Forget({book});
    Toolbar_Update(main.app);
}

}  // namespace

void Main_StartServices() {
    Editor_Services().print_page = FgsView_PrintPage;
    Editor_Services().show_search_tips = HelpTopic_ShowForPerson;
    Rec_AddDeletionListener(Main_ForgetRecord);
    ViewServices& services = View_Services();
    services.add_to_history = Serve(AddToHistory);
    services.forget_book = Serve(ForgetBook);
    services.show_view = Serve(
        +[](MainState& main, int kind) { return Main_ShowView(main, kind, {.history = kind != SlideShow}); });
    // A function pointer carries no default arguments, so this wrapper supplies the one for
    // history; the plus sign turns the lambda into such a pointer.
    services.open_item =
        Serve(+[](MainState& main, const BookItem& item) { return Main_OpenItem(main, item); });
    services.close_item = Serve(ViewMgr_CloseWindowItem);
    services.check_item_person = Serve(ViewMgr_CheckItemPerson);
    services.update_toolbar = Toolbar_Update;
    services.update_title = [](Window main_window) {
        if (MainState* main = Main_GetState(main_window)) Main_UpdateTitle(*main);
    };
}
