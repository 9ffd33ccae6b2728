#pragma once
// What the main window does for the views and for the message loop.

#include "shell/main_state.h"

// An error that nobody caught while a message was handled. By its level the action is taken back and a safe
// view shown, or the file is closed. True when the program must end.
bool Main_OnPendingError(MainState& main);

// To a pane that isn't the focus pane any more.
inline constexpr unsigned PANE_LOST_FOCUS = 3027;
// MAIN_GET_PANE and MAIN_SET_FOCUS_PANE
Window Main_GetPane(const MainState& main, int which);
void Main_SetFocusPane(MainState& main, Window pane);

// The archive viewer asks for the family file that it has unpacked. The user's own file is set aside
// meanwhile, and comes back when it can't be opened.
inline constexpr unsigned MAIN_OPEN_ARCHIVE_FILE = 2081;  // lParam const ArchiveFile
struct ArchiveFile {
    std::string path;
    int number = 0;           // of the archive, for the title
    RecordNo individual = 0;  // to begin with; 0: the list of all
};
void Main_OpenArchiveFile(MainState& main, const ArchiveFile& archive);
