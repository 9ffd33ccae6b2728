#pragma once
// The two help files (resources/help) and the ways into them: the Help menu, F1, and tips under the mouse.

#include <string>

#include "shell/commands/commands.h"

std::string Help_ProgramFile();  // how to use the program
std::string Help_GuideFile();    // where to look for ancestors

// Before the main window is made: from then on Help buttons and Shift+F1 lead somewhere.
void Help_Offer(MainState& main);
// F1 and the tips of the main window, for as long as it lives.
void Help_Attach(MainState& main);
void Help_Detach(MainState& main);

// The argument is a HelpCommand (viewkit/help/help.h).
void Help_ShowPages(const CommandCall& call);
void Help_ShowGuide(const CommandCall& call);
// In no menu: other parts send it.
inline constexpr int CommandHelpOnline = 498;
void Help_ShowOnlineTopic(const CommandCall& call);
