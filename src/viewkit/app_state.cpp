/*
 * Finds a window's workspace by sending it a message, and changes what is current without telling
 * the views.
 */
#include "viewkit/app_state.h"

#include "viewkit/view/view_messages.h"

AppState* Main_GetAppState(Window main_window) {
    return FromParam<AppState>(Window_SendMessage(main_window, MAIN_GET_WORKSPACE));
}

void Main_SetCurrent(AppState& app, RecordNo individual, RecordNo marriage) {
    app.individual = individual;
    app.marriage = marriage;
}
