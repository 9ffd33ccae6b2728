/*
 * Shows a box with a text, a title and a named bitmap, and waits for OK. The three strings travel
 * by address in one record, which the procedure reads once, at WM_INITDIALOG, and doesn't keep.
 */
#include "viewkit/dialogs/picture_message_dialog.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"

namespace {

constexpr int ItemText = 100, ItemPicture = 101;

struct PictureMessage {
    std::u16string_view text, title, bitmap;
};

LResult MessageProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        const auto& record = *FromParam<const PictureMessage>(lParam);
        Window_SetText(dialog, record.title);
        BmPicture_SetBitmapName(Dialog_Item(dialog, ItemPicture), record.bitmap);
        Dialog_SetItemText(dialog, ItemText, record.text);
        return 1;
    }
    // Only OK: what the picture shows should have been seen.
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED && LoWord(wParam) == IDOK) {
        Dialog_End(dialog, 1);
        return 0;
    }
    // IDCANCEL isn't treated here; like the rest it goes to the shared procedure.
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

void PicMsgBox_Show(Window owner, std::u16string_view text, std::u16string_view title,
                    std::u16string_view bitmap) {
    // Holds views, not copies. The record and the caller's strings have to last until VkwDlg_Box
    // returns.
    const PictureMessage record{text, title, bitmap};
    VkwDlg_Box(Label(Name::PictureMessageTemplate), owner, MessageProc, AsParam(&record));
}
