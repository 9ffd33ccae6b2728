#pragma once
// A top-level window of the program's own that the user must close before he goes on, as he must a dialog.

#include <functional>

#include "platform/ui/menus/menu.h"

// Shows it (SW_...) and serves all messages until `done` says so; its owner takes no input meanwhile. It is
// hidden again then. A termination signal raises ErrorCancelled.
void Window_RunModal(Window window, int show, Accelerators keys, const std::function<bool()>& done);

// Does this dialog keep input from all windows but its own?
bool Window_IsModal(Window dialog);
