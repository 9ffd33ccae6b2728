#pragma once
// The commands that all charts and reports share, and what their menus offer. The window procedure of a view
// calls them; a kind that answers WM_COMMAND or WM_INITMENUPOPUP itself hands on the rest.

#include <functional>
#include <optional>

#include "platform/ui/menus/menu.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_state.h"

// What can be done with a picture or object.
enum ObjVerb {
    VerbPrimary = 0,  // a double click: views a picture, plays a sound or film, opens any other object
    VerbOpen = 1,     // an object, in the desktop's program for it
    VerbDone = 2,     // with that program
    VerbView = -1,
    VerbEdit = -2,
    VerbRetake = -101,  // a picture, from its file or disc
    VerbContrast = -103,
};
std::optional<int> View_VerbOfCommand(int command);

void View_OnCommand(ViewState& view, int command);
// False when an error ended it. Then its own action is taken back, never the one that the user did before.
bool View_TryCommand(const std::function<void()>& command);
void View_OnInitMenuPopup(ViewState& view, Menu popup, LParam position);
// Puts a picture that was chosen in the middle of what the window shows of the chart.
void View_PlacePictureAtCentre(ViewState& view, RecordNo attachment);
// Is it a command that opens a dialog, and nobody has entered one for this view (View_SetDialog)?
bool View_LacksDialog(const ViewState& view, int command);
