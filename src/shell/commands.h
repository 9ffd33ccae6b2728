#pragma once
// Commands: every menu item, key and toolbar button sends WM_COMMAND with a number to the main window.
//
// commands.cpp has one table of those that the main window carries out, each with its function:
//
//     {100, "Menu->File", "New", NewFile},
//
// All others go to the active view. A command that is greyed in the menu is not carried out, wherever it comes from.

#include "shell/main_state.h"

struct CommandCall {
    MainState& main;
    int command = 0;
    int notification = 0;
    Window control = nullptr;
};

// Answers WM_COMMAND of the main window.
void Main_OnCommand(const CommandCall& call);
// As if the user had chosen it, without the test whether it is greyed: for other parts of the program.
void Main_SendCommand(MainState& main, int command);
// Passes it on to the active view, if there is one.
void Main_ForwardCommand(const CommandCall& call);

// False for menu items whose part of the program isn't there.
bool Main_HasCommand(int command);
// What the menu says about the command right now. Commands without a menu item are enabled.
bool Main_IsCommandEnabled(MainState& main, int command);
