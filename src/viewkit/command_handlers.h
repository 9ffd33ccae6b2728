#pragma once
// Who carries out a command of the main window. The folder that owns the command tells it at start-up; when
// it may be given stands in shell/commands/command_table.cpp. A command without a handler is grey.
//
// The handler runs when the view has stored what was being typed.

#include <functional>

#include "viewkit/app_state.h"
#include "viewkit/command_ids.h"

using CommandHandler = std::function<void(AppState&)>;

void Command_SetHandler(int command, CommandHandler handler);
const CommandHandler* Command_FindHandler(int command);  // none while nobody has taken it
