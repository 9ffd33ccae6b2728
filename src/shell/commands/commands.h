#pragma once
// Commands: every menu item, key and toolbar button sends WM_COMMAND with a number to the main window.
//
// command_table.cpp lists those that the main window carries out or decides about, with what they need. All
// others go to the active view. A command whose needs aren't met is greyed in the menu, and not carried out
// wherever it comes from.

#include <string_view>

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
    NeedsFile = 1 << 0,  // open, with or without a view
    NeedsView = 1 << 1,
    NeedsPeople = 1 << 2,    // somebody in the file
    NeedsCurrent = 1 << 3,   // a current person or marriage
    NeedsOwnFile = 1 << 4,   // not the file of an archive disc
    NeedsWritable = 1 << 5,  // a file of one's own that can be changed
    NeedsFamilyPage = 1 << 6,
    NeedsPeopleView = 1 << 7,  // a chart or report of chosen people
    // No saved view or book item is shown, no box was moved: nothing that would be asked about.
    NeedsPlainView = 1 << 8,
    NeedsSavableView = 1 << 9,
    NeedsSavedViews = 1 << 10,
    NeedsShownItem = 1 << 11,  // a saved view or book item is on the screen
    NeedsMap = 1 << 12,
    NotOnMap = 1 << 13,
    NotOnKinship = 1 << 14,
    NotAnArchiveEdition = 1 << 15,
    NeedsFreeData = 1 << 16,  // not the disc of the archive edition
    NeedsWayBack = 1 << 17,
    NeedsWayForward = 1 << 18,
    NeedsHelp = 1 << 19,         // somebody shows pages of help
    NeedsFindPage = 1 << 20,     // a view that can show what was found
    NeedsOwnWritable = 1 << 21,  // the user's own file, be it behind an archive's
    NeedsSafetyCopy = 1 << 22,   // of an append or merge
    NotOnSearchReport = 1 << 23,
    NotOnScrapbookTable = 1 << 24,
    NeedsHost = 1 << 25,  // the address of a web service
    NeedsBook = 1 << 26,  // only greys: given from elsewhere, such commands ask for the first one, or say so
    NeedsBooksWindow = 1 << 27,
    NeedsErrorView = 1 << 28,  // one that Find Error means something to
    // The private copy can't be changed, but stands for a file of one's own.
    NeedsWritableOrPrivate = 1 << 29,
};

// Such commands run even when the view refuses to store what is being typed.
inline constexpr std::string_view HelpCategory = "Menu->Help";

struct Command {
    int id;
    unsigned needs = NeedsNothing;
    void (*run)(const CommandCall&) = nullptr;
    int argument = 0;                // such as the kind of view to show
    std::string_view category = {};  // usage event
    std::string_view name = {};
};

const Command* Main_FindCommand(int id);  // none: the view decides alone
// False while that part of the program isn't there: nothing should lead to it.
bool Main_HasCommand(const MainState& main, int command);
// Are its needs met? What the view says about it comes on top (Main_IsCommandEnabled).
bool Main_CanRun(const MainState& main, int command, unsigned not_needed = NeedsNothing);
// What the menu says about the command right now.
bool Main_IsCommandEnabled(MainState& main, int command);

// The command that shows a kind of view, 0 when none does.
int Main_GetViewCommand(int kind);
