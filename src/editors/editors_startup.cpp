/*
 * Connects the editors to the program at start-up. The handler for master sources asks the view to
 * rebuild only when the source dialog reports true.
 */
#include "editors/editors_startup.h"

#include "editors/family/family_page.h"
#include "editors/more_about/more_about.h"
#include "editors/sources/source_dialogs.h"
#include "viewkit/command_handlers.h"
#include "viewkit/view/view_messages.h"

namespace {

void EditMasterSources(AppState& app) {
    if (Src_EditMasterSources(app.main_window, *app.file, app.archive_mode))
        Window_PostMessage(app.view, VIEW_REBUILD);
}

}  // namespace

void Editors_Startup() {
    FamPage_Startup();
    MoreAbout_Startup();
    Command_SetHandler(CommandMasterSources, EditMasterSources);
}
