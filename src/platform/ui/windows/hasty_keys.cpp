#include "platform/ui/internal/hasty_keys.h"

#include <QInputMethod>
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
bool unasked = false;    // the modal window came up while somebody typed
bool in_word = false;    // the last key was one that belongs to a text and not here
Clock::time_point last;  // when the window was painted, or the last hasty key

// Texts do, and lists, where they choose a row. Only Qt knows the texts in its own dialogs.
bool FocusTakesLetters() {
    return QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool() ||
           Window_SendMessage(Focus_Get(), WM_GETDLGCODE) & DLGC_WANTCHARS;
}

// Whoever writes where nothing takes letters still looks at his papers. A blank alone presses a button, but
// the one in "New York" belongs to the name.
bool IsForAText(const QKeyEvent& event) {
    const QString text = event.text();
    return !text.isEmpty() && text[0].isPrint() && (text[0] != u' ' || in_word) &&
           !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) && !FocusTakesLetters();
}

}  // namespace

HastyKeys::HastyKeys() : was_typing_(typing) {
    unasked = typing;
    last = Clock::time_point::max();
    const std::u16string typed_ahead = unasked ? Queue_RemoveKeys() : u"";
    in_word = !typed_ahead.empty() && typed_ahead.back() > u' ';
}

HastyKeys::~HastyKeys() {
    typing = was_typing_;  // the next question may follow at once
    unasked = false;
}

void HastyKeys_OnTaken(const Message& key, Qt::KeyboardModifiers held) {
    if (key.message != WM_KEYDOWN && key.message != WM_SYSKEYDOWN) return;
    const bool in_text = Window_SendMessage(key.window, WM_GETDLGCODE) & DLGC_HASSETSEL;
    const WindowRecord* dialog = Dialog_Of(key.window);
    const bool presses_ok = key.wParam == VK_RETURN && dialog && !dialog->isChild();
    // Alt alone leads to the menus, and Esc may ask whether to leave.
    const bool is_command = held & (Qt::ControlModifier | Qt::AltModifier) || key.wParam == VK_MENU ||
                            key.wParam == VK_ESCAPE || (key.wParam >= VK_F1 && key.wParam <= VK_F12) ||
                            presses_ok;
    typing = in_text && !is_command;
}

void HastyKeys_OnMouse() { typing = unasked = false; }

void HastyKeys_OnPaint() {
    if (last == Clock::time_point::max()) last = Clock::now();
}

bool HastyKeys_Swallow(const QKeyEvent& event) {
    // The scripted user waits until he sees what he answers.
    if (!unasked || Ui_ScriptedUser().IsActive()) return false;
    const Clock::time_point now = Clock::now();
    const bool is_unseen = last == Clock::time_point::max(), is_for_a_text = IsForAText(event);
    const bool is_hasty = is_unseen || now - last < Reaction || is_for_a_text;
    if (event.type() != QEvent::KeyPress) return is_hasty;
    const bool is_shift = event.key() >= Qt::Key_Shift && event.key() <= Qt::Key_ScrollLock;
    if (!is_shift && event.key() != Qt::Key_Backspace) in_word = is_for_a_text;
    if (!is_hasty) return false;
    if (!is_unseen) last = now;
    MessageBeep();
    return true;
}
