#pragma once
// Who makes the window of each kind of view. The folder that owns a kind tells it at start-up; the main
// window, the books and the printing make views only through here, so none of them knows the others.
//
//     ViewKind_SetMaker({TimelineView}, {.record = Timeline_MakeRecord, .create = Timeline_CreateWindow});
//     ViewKind_SetMaker({FamilyPage}, {.page = FamPage_Create});

#include <functional>
#include <initializer_list>
#include <memory>

#include "viewkit/view/view_state.h"

// A page of controls that fills the view area: a child of the main window, placed by itself where
// MAIN_GET_VIEW_AREA says.
struct ViewPage {
    Window window = nullptr;
    std::shared_ptr<void> record;  // kept until nobody can be inside the window's procedure any more
};

struct ViewMaker {
    // Charts and reports: a new record, set up for the kind (View_InitState and what the kind adds), and its
    // window.
    std::function<std::unique_ptr<ViewState>(int type, AppState& workspace)> record;
    std::function<Window(ViewState& view)> create;
    // Everything else. No window: the empty view stays.
    std::function<ViewPage(int type, AppState& workspace)> page;
};

// An empty maker takes the kinds away.
void ViewKind_SetMaker(std::initializer_list<int> types, const ViewMaker& maker);
const ViewMaker* ViewKind_GetMaker(int type);  // none for kinds that nobody makes

// A chart or report beside the main window's, to count its pages or to print it. None for kinds that only the
// main window shows. The caller keeps the record for as long as the window lives.
std::unique_ptr<ViewState> ViewKind_Register(int type, AppState& workspace, bool print_only);
Window ViewKind_Create(ViewState& view);
