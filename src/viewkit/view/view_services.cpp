#include "viewkit/view/view_services.h"

#include "viewkit/dialogs/text_format_dialog.h"

namespace {

bool ChooseTextStyles(ViewState& view) {
    return view.owner->file &&
           TextFmt_RunDialog(view.window, *view.owner->file, {view.style, view.style_index});
}

}  // namespace

ViewServices& View_Services() {
    static ViewServices services{.dialogs = {{CommandTextStyles, ChooseTextStyles}}};
    return services;
}
