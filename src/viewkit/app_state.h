#pragma once
// A workspace: the open family file and what of it is current. The main window owns it; views and editors
// keep its address for as long as they live.

#include <memory>

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

struct AppState {
    Window main_window = nullptr;
    std::unique_ptr<FamilyFile> file;  // none while no file is open

    RecordNo individual = 0;  // current; 0 none
    RecordNo marriage = 0;
    // Current again after an undo: see View_BeginEdit.
    RecordNo undo_individual = 0;
    RecordNo undo_marriage = 0;

    int view_kind = 0;  // ViewType of the active view; 0 before the first one
    int previous_kind = 0;
    bool scrapbook_of_marriage = false;  // whose scrapbook the user asked for

    Window view = nullptr;  // the active view
    Window status_bar = nullptr;
    Window toolbar = nullptr;
    Window format_bar = nullptr;  // the vertical toolbar

    bool help_mode = false;      // the next command or click asks for help instead
    bool archive_mode = false;   // the file comes from an archive CD: nothing may be changed
    bool batch_print = false;    // a view is printed once for each of many people
    bool book_printing = false;  // the main window stays disabled until the whole book is printed
};

// For whoever has only the window. None for other windows.
AppState* Main_GetAppState(Window main_window);
// Makes them the current ones, for the view that is shown next or told by VIEW_CURRENT_CHANGED.
void Main_SetCurrent(AppState& app, RecordNo individual, RecordNo marriage);
