#include "platform/ui/internal/hasty_keys.h"

#include <QGuiApplication>
#include <chrono>

#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/windows/input.h"

namespace {

using Clock = std::chrono::steady_clock;

// Who has noticed something stops typing within this time.
constexpr auto Reaction = std::chrono::milliseconds(400);

bool typing = false;     // the last key wrote or moved on in a text; a command asks for its dialog
bool unseen = false;     // nobody can have noticed the modal window yet
Clock::time_point last;  // when it was painted, or the last hasty key

}  // namespace

HastyKeys::HastyKeys() : was_typing_(typing) {
    unseen = typing;
    last = Clock::time_point::max();
    if (unseen) Queue_RemoveKeys();
}

HastyKeys::~HastyKeys() {
    typing = was_typing_;  // the next question may follow at once
    unseen = false;
}

void HastyKeys_OnTaken(const Message& key, Qt::KeyboardModifiers held) {
    if (key.message != WM_KEYDOWN && key.message != WM_SYSKEYDOWN) return;
    const bool in_text = Window_SendMessage(key.window, WM_GETDLGCODE) & DLGC_HASSETSEL;
    const WindowRecord* dialog = Dialog_Of(key.window);
    const bool presses_ok = key.wParam == VK_RETURN && dialog && !dialog->isChild();
    const bool is_command = held & (Qt::ControlModifier | Qt::AltModifier) ||
                            (key.wParam >= VK_F1 && key.wParam <= VK_F12) || presses_ok;
    typing = in_text && !is_command;
}

void HastyKeys_OnMouse() { typing = false; }

void HastyKeys_OnPaint() {
    if (last == Clock::time_point::max()) last = Clock::now();
}

bool HastyKeys_Swallow(const QKeyEvent& event) {
    // The scripted user waits until he sees what he answers.
    if (!unseen || Ui_ScriptedUser().IsActive()) return false;
    const Clock::time_point now = Clock::now();
    unseen = last == Clock::time_point::max() || now - last < Reaction;
    if (!unseen || event.type() != QEvent::KeyPress) return unseen;
    if (last != Clock::time_point::max()) last = now;
    MessageBeep();
    return true;
}
