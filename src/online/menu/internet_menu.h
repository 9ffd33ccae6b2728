#pragma once
// The Internet menu: made anew from the settings whenever it opens.

#include <cstdint>
#include <functional>

#include "online/service/web_pages.h"
#include "platform/ui/menus/menu.h"
#include "viewkit/app_state.h"

// All of its commands, and those of the same kind in other menus and on the toolbar.
bool InetMenu_HasCommand(int command);

// Fills the popup and greys what can't be done now. False, and nothing is done, for the popups of other
// menus. `can_run`: whether the main window would carry out another command, to which an item leads.
bool InetMenu_Build(const AppState& app, Menu popup, const std::function<bool(int command)>& can_run);
// What goes wrong is told.
void InetMenu_Execute(AppState& app, int command);

// At the start: says once that the menu has changed, when the settings ask for that.
void InetMenu_NotifyNew(Window main_window);
// The page on which that archive disc is ordered; for 0 the list of all.
OnlineStatus InetMenu_OpenCdPage(std::uint32_t disc);
