/*
 * Keeps one table from kind to maker, made on first use; ViewKind_SetMaker fills it, and
 * ViewKind_Register and then ViewKind_Create look up the same kind to make a record and its
 * window.
 */
#include "viewkit/view/view_registry.h"

#include <map>

namespace {

std::map<int, ViewMaker>& Makers() {
    static std::map<int, ViewMaker> makers;
    return makers;
}

}  // namespace

void ViewKind_SetMaker(std::initializer_list<int> types, const ViewMaker& maker) {
    for (const int type : types)
        if (maker.record || maker.page)
            Makers()[type] = maker;
        else
            Makers().erase(type);
}

// The pointer stays good until the kind is taken away; a new maker for it is written into the same
// place.
const ViewMaker* ViewKind_GetMaker(int type) {
    const auto found = Makers().find(type);
    return found == Makers().end() ? nullptr : &found->second;
}

std::unique_ptr<ViewState> ViewKind_Register(int type, AppState& workspace, bool print_only) {
    const ViewMaker* maker = ViewKind_GetMaker(type);
    if (!maker || !maker->record) return nullptr;
    std::unique_ptr<ViewState> view = maker->record(type, workspace);
    view->print_only = print_only;
    return view;
}

Window ViewKind_Create(ViewState& view) {
    const ViewMaker* maker = ViewKind_GetMaker(view.type);
    return maker && maker->create ? maker->create(view) : nullptr;
}
