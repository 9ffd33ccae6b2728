/*
 * Settles which TooBigAction to take: some offers are answered at once, the others in a dialog
 * whose template depends on the offer. The offered bits go to the procedure as lParam, where they
 * enable the buttons, and the bit of the button clicked comes back as the dialog's result.
 */
#include "viewkit/dialogs/too_big_dialog.h"

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"

namespace {

constexpr struct {
    int id;
    TooBigAction action;
} kButtons[] = {
    {100, TooBigUndo}, {101, TooBigAccept}, {103, TooBigItems}, {104, TooBigCustom}, {105, TooBigFont}};

LResult TooBig_DlgProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // An offer of 18 enables 101 and 105 and disables the others. A button that the template
        // in use lacks is skipped.
        for (const auto& button : kButtons)
            if (const Window item = Dialog_Item(dialog, button.id))
                Window_Enable(item, lParam & button.action);
        return 1;
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        for (const auto& button : kButtons)
            if (LoWord(wParam) == button.id) return Dialog_End(dialog, button.action), 0;
        if (LoWord(wParam) == IDCANCEL) return Dialog_End(dialog, 0), 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

TooBigAction ViewTooBig_Ask(const ViewState& view, unsigned offered) {
    if (offered & TooBigGoOn) return TooBigGoOn;
    // The custom report doesn't speak up from behind another program.
    if (offered == (TooBigAccept | TooBigUndo) || (view.type == CustomReport && !Task_IsActive()))
        return TooBigAccept;
    const int name = offered == TooBigAccept ? Name::CutTemplate
                     : offered & TooBigFont  ? Name::PagesTemplate
                                             : Name::OnePageTemplate;
    const auto answer = VkwDlg_Box(Label(name), view.owner->main_window, TooBig_DlgProc, offered);
    // Cancel ends the dialog with 0, which is no action's bit.
    if (answer <= 0) Error(ErrorCancelled);
    return static_cast<TooBigAction>(answer);
}
