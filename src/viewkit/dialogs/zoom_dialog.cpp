/*
 * Offers the zoom levels as buttons and applies the checked one. ZoomDlg_Run lends the dialog a
 * copy of the view's level; the procedure checks the button at that level's place in ZoomLevels
 * and writes the checked level back on closing. The view itself is changed after the dialog, on
 * IDOK.
 */
#include "viewkit/dialogs/zoom_dialog.h"

#include <algorithm>
#include <iterator>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "texts/labels.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kFirstButton = 101;  // one for each of ZoomLevels

LResult DialogProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        // None in an altered file.
        const auto level = std::ranges::find(ZoomLevels, *FromParam<const int>(lParam));
        if (level != std::end(ZoomLevels))
            Button_SetCheck(
                Dialog_Item(dialog, kFirstButton + static_cast<int>(level - std::begin(ZoomLevels))), 1);
    }
    const int id = LoWord(wParam);
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED && (id == IDOK || id == IDCANCEL)) {
        int button = kFirstButton;
        // Walks ids and levels in step from 101 on, so the template's buttons must follow the
        // order of ZoomLevels. With none checked the level stays as it came. Cancel writes too,
        // but into the copy, which ZoomDlg_Run then drops.
        for (const int level : ZoomLevels)
            if (Button_GetCheck(Dialog_Item(dialog, button++)))
                *FromParam<int>(Window_GetLong(dialog, SLOT_USER)) = level;
        Dialog_End(dialog, id);
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

void ZoomDlg_Run(ViewState& view) {
    int level = view.zoom_level;
    if (VkwDlg_Box(Label(Name::ZoomTemplate), view.window, DialogProc, AsParam(&level)) == IDOK)
        View_SetZoom(view, level);
}
