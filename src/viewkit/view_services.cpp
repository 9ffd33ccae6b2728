/*
 * Holds the program's one set of services, made at the first call with the text format dialog
 * already entered under 311.
 */
#include "viewkit/view_services.h"

#include "viewkit/text_format_dialog.h"

ViewServices& View_Services() {
    static ViewServices services{.dialogs = {{311, [](ViewState& view) {
                                                  return TextFmt_RunDialog(view.window, *view.owner->file,
                                                                           {view.style, view.style_index});
                                              }}}};
    return services;
}
