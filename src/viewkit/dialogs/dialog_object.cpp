/*
 * Connects a dialog window to its DialogObject: Run and Create pass the object along, Procedure
 * stores it in the window at WM_INITDIALOG and from then on turns messages into calls of the
 * virtual functions.
 */
#include "viewkit/dialogs/dialog_object.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/message.h"

int DialogObject::Run(std::string_view name, Window owner) {
    return VkwDlg_Box(name, owner, Procedure, AsParam(this));
}
void DialogObject::Create(std::string_view name, Window owner) {
    VkwDlg_Create(name, owner, Procedure, AsParam(this));
}

void DialogObject::Enable(std::initializer_list<int> ids, bool on) const {
    for (const int id : ids) Window_Enable(Item(id), on);
}

void DialogObject::Show(std::initializer_list<int> ids, bool on) const {
    for (const int id : ids) Window_Show(Item(id), on ? SW_SHOW : SW_HIDE);
}

void DialogObject::Focus(int id) {
    // Makes WM_INITDIALOG answer false, or the dialog would move the focus to its first field
    // after OnOpen.
    focus_chosen_ = true;
    Window_SendMessage(window_, WM_NEXTDLGCTL, AsParam(Item(id)), 1);
}

void DialogObject::SetHelpTopic(int topic) const { SetText(ID_HELP_TOPIC, ToUtf16(std::to_string(topic))); }

LResult DialogObject::Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
    auto* const self = FromParam<DialogObject>(Window_GetLong(dialog, SLOT_DIALOG_RECORD));
    // Messages that come before WM_INITDIALOG or after WM_DESTROY have no object.
    if (!self) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    switch (message) {
        case WM_INITDIALOG:
            // Set before OnOpen, because Item, SetText and the other helpers work through it.
            self->window_ = dialog;
            self->focus_chosen_ = false;
            self->OnOpen();
            return !self->focus_chosen_;
        case WM_DESTROY:
            Window_SetLong(dialog, SLOT_DIALOG_RECORD, 0);
            // The object may belong to another window by now, whose handle must stay.
            if (self->window_ == dialog) self->window_ = nullptr;
            break;
        case WM_SIZE: self->OnSize(); break;
        case WM_KEYDOWN: return self->OnKey(static_cast<int>(wParam));
        case WM_COMMAND:
            if (LoWord(wParam) == ID_HELP) break;
            // BN_CLICKED is 0, the same code that Esc and the close box send, so these reach
            // OnClick too.
            if (HiWord(wParam) == BN_CLICKED)
                self->OnClick(LoWord(wParam));
            else
                self->OnNotice(LoWord(wParam), HiWord(wParam));
            return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}
