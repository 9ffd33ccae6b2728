// Key numbers, the characters that keys write, and which keys are held.

#include "platform/ui/internal/keys.h"

#include <QGuiApplication>
#include <algorithm>
#include <bitset>
#include <iterator>

#include "platform/ui/windows/input.h"

namespace {

// Translates Qt key events into VK_ numbers and characters, and remembers which keys and mouse
// buttons are held. For an event, Key_FromQt gives the number, Key_Text the characters and Keys_Of
// a snapshot of modifiers, buttons and locks. Keys_Apply writes that snapshot into the shared
// bitsets when message.cpp takes the message from its queue. Key_IsDown and Keys_Modifiers
// therefore answer for the message being handled, not for the keyboard as it is at this moment.
struct KeyPair {
    int virtual_key;
    int qt;
};
// The order matters where a number stands twice, because Key_ToQt takes the first match: VK_RETURN
// becomes Key_Return, not Key_Enter, and VK_TAB becomes Key_Tab, not Key_Backtab.
constexpr KeyPair Pairs[] = {
    {VK_BACK, Qt::Key_Backspace},  {VK_TAB, Qt::Key_Tab},           {VK_TAB, Qt::Key_Backtab},
    {VK_RETURN, Qt::Key_Return},   {VK_RETURN, Qt::Key_Enter},      {VK_SHIFT, Qt::Key_Shift},
    {VK_CONTROL, Qt::Key_Control}, {VK_MENU, Qt::Key_Alt},          {VK_MENU, Qt::Key_AltGr},
    {VK_PAUSE, Qt::Key_Pause},     {VK_CAPITAL, Qt::Key_CapsLock},  {VK_ESCAPE, Qt::Key_Escape},
    {VK_SPACE, Qt::Key_Space},     {VK_PRIOR, Qt::Key_PageUp},      {VK_NEXT, Qt::Key_PageDown},
    {VK_END, Qt::Key_End},         {VK_HOME, Qt::Key_Home},         {VK_LEFT, Qt::Key_Left},
    {VK_UP, Qt::Key_Up},           {VK_RIGHT, Qt::Key_Right},       {VK_DOWN, Qt::Key_Down},
    {VK_SNAPSHOT, Qt::Key_Print},  {VK_INSERT, Qt::Key_Insert},     {VK_DELETE, Qt::Key_Delete},
    {VK_HELP, Qt::Key_Help},       {VK_LWIN, Qt::Key_Meta},         {VK_APPS, Qt::Key_Menu},
    {VK_NUMLOCK, Qt::Key_NumLock}, {VK_SCROLL, Qt::Key_ScrollLock},
};

// Indexed by VK_ number. The bitset's [] does not check its index, so a number from outside must
// be tested for 0 to 255 first.
std::bitset<256> down;
std::bitset<256> toggled;
quint64 last_time = 0;

bool IsLetterOrDigit(int key) { return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z'); }

}  // namespace

// Answers 0 for a key without a number, such as punctuation on the main keyboard.
int Key_FromQt(const QKeyEvent& event) {
    const int key = event.key();
    // The keypad goes first because its digits have the same Qt key as the main row. Keypad 5
    // gives 96 + 5 = 101, the 5 of the main row gives 53. Other keypad keys, such as Enter, fall
    // through to the table.
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9) return VK_NUMPAD0 + key - Qt::Key_0;
        switch (key) {
            case Qt::Key_Asterisk: return VK_MULTIPLY;
            case Qt::Key_Plus: return VK_ADD;
            case Qt::Key_Minus: return VK_SUBTRACT;
            case Qt::Key_Slash: return VK_DIVIDE;
            case Qt::Key_Period:
            case Qt::Key_Comma: return VK_DECIMAL;
        }
    }
    if (IsLetterOrDigit(key)) return key;
    // Both ranges run without gaps, so the distance carries over: F5 gives 112 + 4 = 116.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return VK_F1 + key - Qt::Key_F1;
    const auto pair =
        std::find_if(std::begin(Pairs), std::end(Pairs), [&](const KeyPair& p) { return p.qt == key; });
    return pair == std::end(Pairs) ? 0 : pair->virtual_key;
}

// Not a full inverse of Key_FromQt: keypad digits come back as plain digits without the keypad
// modifier, and the keypad operators give Key_unknown.
int Key_ToQt(int virtual_key) {
    if (IsLetterOrDigit(virtual_key)) return virtual_key;
    if (virtual_key >= VK_NUMPAD0 && virtual_key < VK_NUMPAD0 + 10)
        return Qt::Key_0 + virtual_key - VK_NUMPAD0;
    if (virtual_key >= VK_F1 && virtual_key < VK_F1 + 24) return Qt::Key_F1 + virtual_key - VK_F1;
    const auto pair = std::find_if(std::begin(Pairs), std::end(Pairs),
                                   [&](const KeyPair& p) { return p.virtual_key == virtual_key; });
    return pair == std::end(Pairs) ? Qt::Key_unknown : pair->qt;
}

std::u16string Key_Text(const QKeyEvent& event, int virtual_key) {
    const bool control = event.modifiers() & Qt::ControlModifier;
    const bool alt = event.modifiers() & Qt::AltModifier;
    switch (virtual_key) {
        case VK_RETURN: return control ? u"\n" : u"\r";
        case VK_TAB: return control ? u"" : u"\t";
        case VK_ESCAPE: return u"\x1B";
        case VK_BACK: return control ? u"\x7F" : u"\b";
        case VK_DELETE: return u"";
    }
    // Ctrl with a letter gives its place in the alphabet: Ctrl+C is 67 - 65 + 1 = 3. With Alt held
    // too the event's own text counts, since some layouts type characters with Ctrl+Alt.
    if (control && !alt && virtual_key >= 'A' && virtual_key <= 'Z')
        return {static_cast<char16_t>(virtual_key - 'A' + 1)};
    const std::u16string text = event.text().toStdU16String();
    return !text.empty() && text[0] >= u' ' && text[0] != 0x7F ? text : std::u16string();
}

// 0 counts as writing, because a key without a number can still carry text.
bool Key_Writes(int virtual_key) {
    return virtual_key == 0 || virtual_key == VK_BACK || virtual_key == VK_TAB || virtual_key == VK_RETURN ||
           virtual_key == VK_ESCAPE || virtual_key == VK_SPACE || IsLetterOrDigit(virtual_key) ||
           (virtual_key >= VK_NUMPAD0 && virtual_key <= VK_DIVIDE);
}

KeysHeld Keys_Of(const QInputEvent& event, Qt::MouseButtons buttons) {
    // A lock of -1 means not told; Keys_Apply then leaves the toggled keys as they are.
    KeysHeld held{event.modifiers(), buttons, -1, event.timestamp()};
    // The window system tells the locks only with keys; its bits are the same on X11 and Wayland.
    if (event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease) {
        static const bool tells = QGuiApplication::platformName() != u"offscreen";
        const auto& key = static_cast<const QKeyEvent&>(event);
        // Native bit 2 becomes bit 1 (Caps Lock) and native bit 16 becomes bit 2 (Num Lock), so 18
        // gives 3, both on.
        if (tells) held.lock = (key.nativeModifiers() & 2 ? 1 : 0) | (key.nativeModifiers() & 16 ? 2 : 0);
    }
    return held;
}

void Keys_Apply(const KeysHeld& held, const Message& message) {
    if (held.time) last_time = held.time;
    const int key = static_cast<int>(message.wParam);
    const bool press = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const bool release = message.message == WM_KEYUP || message.message == WM_SYSKEYUP;
    // Must be read before the next line overwrites it: it tells a first press from a repeat, which
    // must not flip a lock again.
    const bool was_down = (press || release) && key > 0 && key < 256 && down[key];
    if ((press || release) && key > 0 && key < 256) down[key] = press;
    // These come after the key's own bit and overrule it for Shift, Ctrl and Alt. They also
    // correct a release that was missed.
    down[VK_SHIFT] = held.modifiers & Qt::ShiftModifier;
    down[VK_CONTROL] = held.modifiers & Qt::ControlModifier;
    down[VK_MENU] = held.modifiers & Qt::AltModifier;
    down[VK_LBUTTON] = held.buttons & Qt::LeftButton;
    down[VK_RBUTTON] = held.buttons & Qt::RightButton;
    down[VK_MBUTTON] = held.buttons & Qt::MiddleButton;
    if (held.lock >= 0) {
        toggled[VK_CAPITAL] = held.lock & 1;
        toggled[VK_NUMLOCK] = held.lock & 2;
    }
    // The event of the lock key itself still tells the state before it.
    if (press && !was_down && (key == VK_CAPITAL || key == VK_NUMLOCK)) toggled.flip(key);
}

quint64 Keys_Time() { return last_time; }

// Locks stay as they are. The next applied message sets modifiers and mouse buttons again from its
// snapshot.
void Keys_ReleaseAll() { down.reset(); }

Qt::KeyboardModifiers Keys_Modifiers() {
    Qt::KeyboardModifiers modifiers;
    if (down[VK_SHIFT]) modifiers |= Qt::ShiftModifier;
    if (down[VK_CONTROL]) modifiers |= Qt::ControlModifier;
    if (down[VK_MENU]) modifiers |= Qt::AltModifier;
    return modifiers;
}

Qt::MouseButtons Keys_Buttons() {
    Qt::MouseButtons buttons;
    if (down[VK_LBUTTON]) buttons |= Qt::LeftButton;
    if (down[VK_RBUTTON]) buttons |= Qt::RightButton;
    if (down[VK_MBUTTON]) buttons |= Qt::MiddleButton;
    return buttons;
}

bool Key_IsDown(int key) { return key >= 0 && key < 256 && down[key]; }
bool Key_IsToggled(int key) { return key >= 0 && key < 256 && toggled[key]; }
// For modifiers and mouse buttons this lasts only until the next Keys_Apply, which sets them again
// if they are still held.
void Key_Clear(int key) {
    if (key >= 0 && key < 256) down.reset(key);
}
