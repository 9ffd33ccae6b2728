/*
 * Runs a window as a modal one: a ModalScope blocks its owner while Modal_Loop serves messages.
 */
#include "platform/ui/windows/modal_window.h"

#include "platform/ui/internal/modal.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

void Window_RunModal(Window window, int show, Accelerators keys, const std::function<bool()>& done) {
    Capture_Release();
    ModalScope modal(Window_Parent(window));
    Window_Show(window, show);
    Modal_Loop(done, [&](const Message& message) {
        return Window_TopLevel(message.window) == window && TranslateAccelerator(window, keys, message);
    });
    // Before the hide, so the owner is no longer blocked when this window goes.
    modal.release();
    Window_Hide(window);
    // Still not done: a termination signal raises its error here.
    if (!done()) Session_GiveUpQuestion();
}

bool Window_IsModal(Window dialog) {
    const WindowRecord* record = Window_Record(dialog);
    return record && record->frame && record->frame->isModal();
}
