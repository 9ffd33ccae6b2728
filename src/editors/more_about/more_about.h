#pragma once
// More About: the view that shows one page about the current individual or marriage, under a title and beside
// the tabs that lead to the others. View kinds 13 to 19.

#include "model/people/record_ref.h"
#include "viewkit/app_state.h"

// What a page knows of the view around it.
struct MoreAbout {
    AppState& app;
    int kind = 0;  // ViewType
    // Whose page it is. The workspace may have moved on: what was typed still belongs here.
    const FamilyFile* file = nullptr;
    RecordRef record = {};
    Window window = nullptr;
    bool interactive = true;  // storing may ask and warn
};

bool MoreAbout_HasRecord(const MoreAbout& view);  // it is still there, in the open file
void MoreAbout_ShowTitle(const MoreAbout& view);

void MoreAbout_Startup();  // Editors_Startup calls it
