#pragma once
// The one road from one view to another.

#include <string_view>

#include "shell/main_state.h"
#include "storage/styles/view_type.h"

struct ShowOptions {
    bool toolbars = true;  // they follow the view
    bool notice = true;    // tells the user that it is done, if he is in another program meanwhile
    bool check = true;    // asks whether to save what is shown; showing the same view again only refreshes it
    bool commit = true;   // the old view makes its selected people the current ones
    bool history = true;  // Back and Forward reach it
};

// Shows a kind of view (ViewType) of the workspace. A view that can't be made gives way to the family page,
// and that to the empty view; errors of level 5 and more come back here. False when the user wants to stay
// where he was.
bool Main_ShowView(MainState& main, int kind, const ShowOptions& options = {});

// The window's title. `detail` is the name of a saved view or book item; without one it is found out.
void Main_UpdateTitle(MainState& main, std::u16string_view detail = {});

std::string Main_GetUsageName(int kind);  // in usage events

// Tells the view on the screen that the workspace's current person or family is another.
void Main_ShowCurrent(MainState& main);
