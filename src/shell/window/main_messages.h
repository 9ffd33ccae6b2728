#pragma once
// What views, dialogs and tests ask of the main window by message (MainMessage,
// viewkit/view/view_messages.h).

#include <optional>

#include "shell/main_state.h"

// None for a message that isn't one of them.
std::optional<LResult> Main_OnPrivateMessage(MainState& main, unsigned message, WParam wParam, LParam lParam);
