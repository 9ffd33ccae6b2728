/*
 * Keeps a number, a scroll bar and a text in step: each message handled changes the value, limits
 * it and then writes it to both controls.
 */
#include "viewkit/controls/value_bar.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"

// The bar itself counts from 0: messages carry its position without a sign.
bool ValueBar::Follow(Window dialog, unsigned message, WParam wParam) {
    if (message != WM_INITDIALOG && message != WM_HSCROLL) return false;
    constexpr int page = 10;
    // WM_INITDIALOG borrows a code that no case handles, so the value is shown without a move.
    switch (message == WM_HSCROLL ? LoWord(wParam) : SB_ENDSCROLL) {
        case SB_LINEUP: --value; break;
        case SB_LINEDOWN: ++value; break;
        case SB_PAGEUP:
        case SB_TOP: value -= page; break;
        case SB_PAGEDOWN:
        case SB_BOTTOM: value += page; break;
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: value = minimum + HiWord(wParam); break;
    }
    value = std::clamp(value, minimum, maximum);
    // The end includes page - 1 so that the thumb can reach the maximum: for -50 to 50 the bar
    // runs to 109, its last place is 100, and that gives 50.
    VKW_SetScrollInfo(Dialog_Item(dialog, control), SB_CTL, value - minimum, 0, maximum - minimum + page - 1,
                      page, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    Dialog_SetItemText(dialog, number, ToUtf16(std::to_string(value)));
    return true;
}
