/*
 * Shows a Cancel box during a long job and tells the job when to stop. The dialog's procedure only
 * sets cancelled_ through a pointer; IsCancelled, called through stand_in_, handles the box's
 * messages and reads that flag.
 */
#include "viewkit/printing/print_progress.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/viewkit.h"

// The box and stand_in_ hold addresses inside this object, so it must not move.
PrintProgress::PrintProgress(std::string_view dialog_template, Window owner)
    : job_(Text::Printing),
      owner_(owner),
      owner_was_enabled_(Window_IsEnabled(owner)),
      stand_in_([this] { return IsCancelled(); }) {
    window_ = VkwDlg_Create(dialog_template, owner, Procedure, AsParam(&cancelled_));
    Window_Enable(owner_, false);
    Dialog_Center(window_);
    Window_Show(window_, SW_SHOW);
}

PrintProgress::~PrintProgress() {
    // Enabled before the box goes, or Windows would activate some other window. An owner that was
    // disabled before stays so.
    Window_Enable(owner_, owner_was_enabled_);
    Window_Destroy(window_);
}

void PrintProgress::Serve() { WaitBox_Update(); }

bool PrintProgress::IsCancelled() {
    for (Message message; !cancelled_ && Message_Peek(message, window_);) {
        // WM_QUIT arrives despite the window filter. It is posted again for the outer message
        // loop, and cancelled_ ends this loop, which would otherwise fetch it forever.
        if (message.message == WM_QUIT) {
            Message_PostQuit(static_cast<int>(message.wParam));
            cancelled_ = true;
        } else {
            Message_Process(message);
        }
    }
    return cancelled_;
}

LResult PrintProgress::Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) Window_SetLong(dialog, SLOT_USER, lParam);
    if (message == WM_COMMAND && LoWord(wParam) == IDCANCEL && HiWord(wParam) == BN_CLICKED) {
        *FromParam<bool>(Window_GetLong(dialog, SLOT_USER)) = true;
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}
