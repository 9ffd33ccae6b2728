/*
 * Readies the controls and Fastfields at program start and ties the preferences command to a
 * rebuild of the current view.
 */
#include "viewkit/viewkit_startup.h"

#include "platform/ui/windows/message.h"
#include "viewkit/command_handlers.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/fastfields/word_lists.h"
#include "viewkit/view/view_messages.h"

void Viewkit_Startup() {
    ViewControls_Register();
    FastField_Startup();
    FastField_RegisterClasses();
    Command_SetHandler(CommandFastfieldPrefs, [](AppState& app) {
        // Posted, not sent: the rebuild waits in the message queue until this handler has
        // returned.
        if (FastField_RunPrefsDialog(app.main_window, *app.file)) Window_PostMessage(app.view, VIEW_REBUILD);
    });
}
