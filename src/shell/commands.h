#pragma once
// Commands: every menu item, key and toolbar button sends WM_COMMAND with a number to the main window.
//
// command_table.cpp lists those that the main window carries out or decides about, with what they need. All
// others go to the active view. A command whose needs aren't met is greyed in the menu, and not carried out
// wherever it comes from.

#include <string_view>

#include "platform/base/texts.h"
#include "shell/main_state.h"
#include "viewkit/command_ids.h"

struct CommandCall {
    MainState& main;
    int command = 0;
    int notification = 0;      // 1 from a key, 0 from menus
    Window control = nullptr;  // a toolbar that was clicked
    int argument = 0;          // from the table
};

// Answers WM_COMMAND of the main window.
void Main_OnCommand(const CommandCall& call);
// For other parts of the program: as if the user had chosen it.
void Main_SendCommand(MainState& main, int command);
// Passes it on to the active view, if there is one.
void Main_ForwardCommand(const CommandCall& call);

// ---- the table ----

// What must be given; several add up.
enum CommandNeed : unsigned {
    NeedsNothing = 0,
    NeedsView = 1,
    NeedsPeople = 2,     // somebody in the file
    NeedsCurrent = 4,    // a current person or marriage
    NeedsOwnFile = 8,    // not the file of an archive disc
    NeedsWritable = 16,  // a file of one's own that can be changed
    NeedsFamilyPage = 32,
    NeedsPeopleView = 64,  // a chart or report of chosen people
    // No saved view or book item is shown, no box was moved: nothing that would be asked about.
    NeedsPlainView = 128,
    NotOnMap = 256,
    NeedsMap = 512,
    NotAnArchiveEdition = 1024,
    NeedsSavableView = 2048,
    NeedsSavedViews = 4096,
    NeedsShownItem = 8192,  // a saved view or book item is on the screen
    NeedsFile = 16384,      // open, with or without a view
};

struct Command {
    int id;
    unsigned needs = NeedsNothing;
    // None: that part of the program isn't there, and the command stays greyed.
    void (*run)(const CommandCall&) = nullptr;
    int argument = 0;                // of Main_ShowKind: the kind of view
    std::string_view category = {};  // usage event
    std::string_view name = {};
};

const Command* Main_FindCommand(int id);  // none: the view decides alone
// False while that part of the program isn't there: nothing should lead to it.
bool Main_HasCommand(const MainState& main, int command);
// Are its needs met? What the view says about it comes on top (Main_IsCommandEnabled).
bool Main_CanRun(const MainState& main, int command);
// What the menu says about the command right now.
bool Main_IsCommandEnabled(MainState& main, int command);

// Shows the kind of view that the table names.
void Main_ShowKind(const CommandCall& call);
// The command that shows a kind of view, 0 when none does.
int Main_GetViewCommand(int kind);
