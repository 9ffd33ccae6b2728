/*
 * Follows Insert and the lock keys, and answers which modifiers are held. The keyboard hook passes
 * messages to Watch, which flips insert_mode or notices a lock key, then refreshes the status bar.
 * Insert mode is kept here, while lock states are asked from the system each time; without the
 * hook, insert_mode stays as the settings gave it.
 */
#include "viewkit/frame/key_state.h"

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "viewkit/frame/status_bar.h"

namespace {

int hook = 0;
bool insert_mode = true;

constexpr LParam kWasDown = LParam{1} << 30;  // the key repeats by itself

void Watch(const Message& message) {
    // A held Insert key would otherwise flip the mode with every repeat.
    if ((message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) || message.lParam & kWasDown)
        return;
    switch (message.wParam) {
        case VK_INSERT:
            // Shift+Insert and Ctrl+Insert are for the clipboard and leave the mode alone.
            if (!Key_NoModifiers()) return;
            insert_mode = !insert_mode;
            break;
        case VK_CAPITAL:
        case VK_NUMLOCK: break;
        default: return;
    }
    StatusBar_RefreshIndicators();
}

enum Modifier { Ctrl = 1, Shift = 2, Alt = 4 };
// One number for the three keys, so "only Ctrl" is a plain comparison: Ctrl with Shift gives 3,
// not 1.
int ModifiersDown() {
    return (Key_IsDown(VK_CONTROL) ? Ctrl : 0) | (Key_IsDown(VK_SHIFT) ? Shift : 0) |
           (Key_IsDown(VK_MENU) ? Alt : 0);
}

}  // namespace

void Key_ReadInsertMode() {
    insert_mode = Ini_GetBool(ToUtf8(String_Load(Text::PreferencesSection)),
                              ToUtf8(String_Load(Text::InsertKey)), true);
    StatusBar_RefreshIndicators();
}

void Key_InstallHook() {
    Key_ReadInsertMode();
    // A second call adds no second hook.
    if (hook || !Ini_GetBool(Label(Name::ProgramSection), Label(Name::KeyboardHookKey), true)) return;
    hook = Hook_Set(Hook::Keyboard, [](const Message& message) {
        Watch(message);
        return false;
    });
}

void Key_RemoveHook() {
    if (hook) Hook_Remove(hook);
    hook = 0;
}

bool Key_IsHookOn() { return hook != 0; }
bool Key_IsInsertMode() { return insert_mode; }
bool Key_CapsLockOn() { return Key_IsToggled(VK_CAPITAL); }
bool Key_NumLockOn() { return Key_IsToggled(VK_NUMLOCK); }
bool Key_CtrlOnly() { return ModifiersDown() == Ctrl; }
bool Key_ShiftOnly() { return ModifiersDown() == Shift; }
bool Key_NoModifiers() { return ModifiersDown() == 0; }
