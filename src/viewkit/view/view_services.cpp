/*
 * Keeps the one ViewServices record of the program and the table of menu dialogs in it.
 * View_SetDialog files a dialog under a command and a style index, and View_FindDialog looks for
 * the view's own index before it takes the entry for every style. The text style dialog is entered
 * when the record is made.
 */
#include "viewkit/view/view_services.h"

#include "viewkit/dialogs/text_format_dialog.h"

namespace {

constexpr int EveryStyle = -1;

bool ChooseTextStyles(ViewState& view) {
    return view.owner->file && TextFmt_RunDialog(view.window, *view.owner->file,
                                                 {.style = view.style,
                                                  .kind = view.style_index,
                                                  .fixed_size = view.forced_font_size,
                                                  .slide_show = view.of_archive_page});
}

}  // namespace

ViewServices& View_Services() {
    static ViewServices services{.dialogs = {{{CommandTextStyles, EveryStyle}, ChooseTextStyles}}};
    return services;
}

void View_SetDialog(int command, std::initializer_list<int> style_indexes, Service<bool(ViewState&)> dialog) {
    auto& dialogs = View_Services().dialogs;
    // An empty list replaces the entry that View_FindDialog falls back on; entries for single
    // styles still come before it.
    if (style_indexes.size() == 0) dialogs[{command, EveryStyle}] = dialog;
    for (const int index : style_indexes) dialogs[{command, index}] = dialog;
}

const Service<bool(ViewState&)>* View_FindDialog(const ViewState& view, int command) {
    const auto& dialogs = View_Services().dialogs;
    auto found = dialogs.find({command, view.style_index});
    if (found == dialogs.end()) found = dialogs.find({command, EveryStyle});
    return found == dialogs.end() ? nullptr : &found->second;
}
