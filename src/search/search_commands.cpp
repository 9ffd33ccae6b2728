#include "search/search_commands.h"

#include "search/find/find_dialog.h"
#include "search/include/include_dialog.h"
#include "search/include/scope_dialogs.h"
#include "viewkit/command_handlers.h"
#include "viewkit/view/view_services.h"

void Search_Startup() {
    Find_Startup();
    Command_SetHandler(CommandFind, [](AppState& app) { Find_Control(app, FindAction::Open); });
    View_SetDialog(CommandPeopleToInclude, {}, IndInc_RunScopeDialog);
    View_Services().choose_batch = [](ViewState& view) {
        return IndInc_RunDialog(view.owner->main_window, *view.owner->file, GroupCommon,
                                {view.style, view.style_index, true});
    };
}
