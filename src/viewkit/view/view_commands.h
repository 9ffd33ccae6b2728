#pragma once
// The commands that all charts and reports share, and what their menus offer. The window procedure of a view
// calls them; a kind that answers WM_COMMAND or WM_INITMENUPOPUP itself hands on the rest.

#include "platform/ui/menus/menu.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_state.h"

// What the view base does that can be undone. Undo knows by them how much has to be built again.
enum ViewAction {
    ActionPrinterSettings = 18,
    ActionZoom = 19,
    ActionPageLines = 20,
    ActionResetBoxes = 24,
    ActionDeletePicture = 47,
    ActionDeletePeople = 54,
};

void View_OnCommand(ViewState& view, int command);
void View_OnInitMenuPopup(ViewState& view, Menu popup, LParam position);
// Puts a picture that was chosen in the middle of what the window shows of the chart.
void View_PlacePictureAtCentre(ViewState& view, RecordNo attachment);
// Is it a command that opens a dialog, and nobody has entered one for this view (View_SetDialog)?
bool View_LacksDialog(const ViewState& view, int command);
