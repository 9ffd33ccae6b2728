#include "search/search_commands.h"

#include "search/find/find_dialog.h"
#include "search/include/scope_dialogs.h"
#include "viewkit/command_handlers.h"
#include "viewkit/view/view_services.h"

void Search_Startup() {
    Find_Startup();
    Command_SetHandler(CommandFind, [](AppState& app) { Find_Control(app, FindAction::Open); });
    View_SetDialog(CommandPeopleToInclude, {}, IndInc_RunScopeDialog);
}
