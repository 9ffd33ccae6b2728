#pragma once
// Help on what the user points at: Shift+F1 turns the mouse into a question mark, and the next click or
// command tells about itself instead of doing its work.

#include "platform/ui/windows/message.h"
#include "shell/main_state.h"

inline constexpr int HelpOnToolbar = 17650000;
inline constexpr int HelpOnProgram = 10000;

// Answers HelpMessage(): what is asked stands there.
void Main_OnHelpMessage(MainState& main, WParam what, LParam topic);
void Help_Begin(MainState& main);
void Help_End(MainState& main);
// Ends the mode and shows the topic.
void Help_Ask(MainState& main, LParam topic);
