// Creating and destroying windows, what they answer by default, and their relatives.

#include "platform/ui/windows/window.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>
#include <climits>

#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

Window main_window = nullptr;

// Only top-level windows are fitted to the desktop; for a child, a default becomes 0. On a desktop
// 1000 wide that starts at 0, a default width gives 1000 * 4 / 5 = 800 and a default x gives (1000
// - 800) / 2 = 100. The sizes must be settled first, as centring uses them.
Rect FirstPlace(const WindowRecord& record, int x, int y, int width, int height) {
    if (record.isChild()) {
        const auto or_zero = [](int value) { return value == DEFAULT_POSITION ? 0 : value; };
        x = or_zero(x), y = or_zero(y);
        return {x, y, x + or_zero(width), y + or_zero(height)};
    }
    const Rect desktop = Window_DesktopRect();
    if (width == DEFAULT_POSITION) width = desktop.width() * 4 / 5;
    if (height == DEFAULT_POSITION) height = desktop.height() * 4 / 5;
    if (x == DEFAULT_POSITION) x = desktop.left + (desktop.width() - width) / 2;
    if (y == DEFAULT_POSITION) y = desktop.top + (desktop.height() - height) / 2;
    return {x, y, x + width, y + height};
}

// Tells the window and then all below it. Errors wait until everybody knows.
void TellAll(Window window, unsigned message, bool children_first, std::exception_ptr& error) {
    const WindowRecord* record = Window_Record(window);
    // A handler called earlier may have destroyed this window, so it is looked up by handle and
    // skipped when gone.
    if (!record) return;
    const auto tell = [&] {
        try {
            Window_SendMessage(window, message);
        } catch (...) {
            if (!error) error = std::current_exception();
        }
    };
    if (!children_first) tell();
    // Window_Children hands out a list of its own, so handlers that add or remove children don't
    // disturb this loop.
    for (const Window child : Window_Children(window)) TellAll(child, message, children_first, error);
    if (children_first) tell();
}

// Marks the whole tree before anyone is told. A handler of WM_DESTROY that calls Window_Destroy on
// any window in it then returns at once instead of starting a second round.
void MarkDestroying(WindowRecord* record) {
    record->destroying = true;
    for (WindowRecord* child : record->children) MarkDestroying(child);
}

LResult SetText(WindowRecord& record, const std::u16string& text) {
    record.text = text;
    if (!record.isChild() && record.frame) record.frame->setWindowTitle(QString::fromStdU16String(text));
    return 1;
}

// The wheel scrolls the innermost window round it that takes scroll messages.
bool scroll_left_alone = false;
// A window counts as taking the scroll message when it doesn't reach Window_DefProc, which sets
// scroll_left_alone. With 3 steps, a window that takes them gets three line messages and then
// SB_ENDSCROLL; one that ignores the first gets no more, and its parent is tried.
void ScrollByWheel(Window window, unsigned message, int steps) {
    const unsigned scroll = message == WM_MOUSEWHEEL ? WM_VSCROLL : WM_HSCROLL;
    // The signs differ: a positive vertical step goes up, while a positive horizontal one goes
    // right.
    const bool back = message == WM_MOUSEWHEEL ? steps > 0 : steps < 0;
    for (; window; window = Window_Parent(window)) {
        scroll_left_alone = false;
        for (int line = 0; line < std::abs(steps) && !scroll_left_alone; ++line)
            Window_SendMessage(window, scroll, back ? SB_LINEUP : SB_LINEDOWN);
        if (!scroll_left_alone) {
            Window_SendMessage(window, scroll, SB_ENDSCROLL);
            return;
        }
        const WindowRecord* record = Window_Record(window);
        // Window_Parent answers the owner for a top-level window, so without this stop the wheel
        // over a dialog would scroll the window behind it.
        if (!record || !record->isChild()) return;
    }
}

}  // namespace

Window Window_CreateEx(unsigned ex_style, std::string_view class_name, std::u16string_view title,
                       unsigned style, int x, int y, int width, int height, Window parent,
                       MenuOrId menu_or_id, LParam parameter) {
    Ui_Initialize();
    const ClassRecord* type = Class_Find(class_name);
    WindowRecord* around = Window_Record(parent);
    // A destroyed parent has no record either, so a child of one is refused as well.
    if (!type || (style & WS_CHILD && !around)) return nullptr;

    auto* record = new WindowRecord;
    record->type = type;
    record->procedure = type->description.procedure;
    // The window isn't marked visible while its creation messages run. The untouched style still
    // goes into CreateInfo and decides about showing it at the end.
    record->style = style & ~WS_VISIBLE;
    record->ex_style = ex_style;
    record->text = title;
    if (style & WS_CHILD) {
        record->parent = around;
        record->id = static_cast<int>(menu_or_id.value);
    } else {
        while (around && around->parent) around = around->parent;
        // The owner is thus a top-level window even if the caller named a control. Window_Destroy
        // relies on it: it looks for owned windows only when a top-level window goes.
        record->owner = around;
        record->menu = reinterpret_cast<Menu>(menu_or_id.value);
    }
    // Messages and lookups go by handle, so the record has to be registered before the first one
    // is sent.
    Record_Add(record);
    const Window window = record->handle;
    Frame_Create(*record);
    SetText(*record, record->text);
    if (record->menu) Menu_AttachBar(*record);

    try {
        const Rect place = FirstPlace(*record, x, y, width, height);
        // This lies on the stack and holds views of the caller's strings. A handler that needs any
        // of it later must copy it.
        const CreateInfo info{parameter, record->id, parent, style, ex_style, type->description.name,
                              title,     place};
        // WM_CREATE isn't sent after a refused WM_NCCREATE, but Window_Destroy sends WM_DESTROY
        // and WM_NCDESTROY either way. A procedure must cope with these two without having seen
        // WM_CREATE.
        if (Window_SendMessage(window, WM_NCCREATE, 0, AsParam(&info)) == 0 ||
            Window_SendMessage(window, WM_CREATE, 0, AsParam(&info)) == -1) {
            Window_Destroy(window);
            return nullptr;
        }
        // Looked up again because a handler may have destroyed the window. A place that is no
        // longer empty means that the window moved itself, and then the requested place is
        // dropped.
        const WindowRecord* made = Window_Record(window);
        if (made && made->place == Rect())
            Window_Move(window, place.left, place.top, place.width(), place.height());
        if (style & WS_VISIBLE) Window_Show(window, style & WS_MAXIMIZE ? SW_MAXIMIZE : SW_SHOW);
    } catch (...) {
        Window_Destroy(window);
        throw;
    }
    // Moving and showing send messages too, and the window may not have survived them.
    return Window_Is(window) ? window : nullptr;
}

// The order is: owned windows, focus, the two messages, and last the record, so handlers can still
// ask the window for its text, style and children. Errors on the way are held back until the
// record is removed. For a window that is gone or already being destroyed, the call does nothing.
void Window_Destroy(Window window) {
    WindowRecord* record = Window_Record(window);
    if (!record || record->destroying) return;
    std::exception_ptr error;
    const auto guarded = [&](auto&& step) {
        try {
            step();
        } catch (...) {
            // Only the first error is kept; later ones are dropped so that every step still gets
            // its turn.
            if (!error) error = std::current_exception();
        }
    };
    if (!record->isChild()) {
        const std::vector<WindowRecord*> all = Record_TopLevels();
        for (const WindowRecord* other : all)
            if (other->owner == record) guarded([&] { Window_Destroy(other->handle); });
    }
    guarded([&] {
        Focus_LeaveWindow(*record);
    });  // its edits store what they hold, while everything still stands
    // Leaving the focus runs handlers, which may have destroyed this very window. The handle is
    // checked first, since the record may be read only if it still exists.
    if (!Window_Record(window) || record->destroying) return;
    MarkDestroying(record);
    TellAll(window, WM_DESTROY, false, error);
    TellAll(window, WM_NCDESTROY, true, error);
    if (record->frame) record->frame->hide();
    Record_Remove(record);
    // Handlers of the two messages could still reach the main window through GlobalWnd; from here
    // on it answers none.
    if (main_window == window) main_window = nullptr;
    if (error) std::rethrow_exception(error);
}

// The end of the line for messages that a window's procedure passes on. What isn't listed is
// answered with 0.
LResult Window_DefProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    WindowRecord* record = Window_Record(window);
    if (!record) return 0;
    switch (message) {
        case WM_NCCREATE: return 1;
        case WM_SETTEXT: return SetText(*record, *FromParam<const std::u16string>(lParam));
        case WM_GETTEXT: {
            std::u16string& out = *FromParam<std::u16string>(lParam);
            out = record->text;
            // wParam is the greatest length wanted: "Smith" with 3 gives "Smi" and the answer 3. A
            // negative one, as Window_GetText sends, means no limit.
            if (wParam >= 0 && out.size() > static_cast<std::size_t>(wParam)) out.resize(wParam);
            return static_cast<LResult>(out.size());
        }
        case WM_GETTEXTLENGTH: return static_cast<LResult>(record->text.size());
        case WM_SETFONT: record->font = wParam; return 0;
        case WM_GETFONT: return record->font;
        case WM_CLOSE: Window_Destroy(window); return 0;
        case WM_QUERYENDSESSION: return 1;
        case WM_PAINT: {
            PaintDevice paint(window);
            return 0;
        }
        case WM_ERASEBKGND: {
            const int background = record->type->description.background;
            if (background == BACKGROUND_NONE || record->ex_style & WS_EX_TRANSPARENT) return 0;
            // Colours are stored as index + 1, so a background of 6 asks for system colour 5.
            // White is -1 and has to be picked out before that sum.
            G32_FillRect(
                reinterpret_cast<Device>(wParam), Window_ClientRect(window),
                background == BACKGROUND_WHITE ? Brush(WHITE_BRUSH) : Brush_FromSysColor(background - 1));
            return 1;
        }
        case WM_ACTIVATE:
            if (LoWord(wParam) != 0 && !Window_IsMinimized(window)) {
                // The window that last had the focus may be destroyed or disabled by now; then the
                // focus goes to the window itself.
                const WindowRecord* last = Window_Record(record->last_focus);
                Focus_Set(last && Window_IsEnabled(last->handle) ? last->handle : window);
                if (record->dialog) record->dialog->placed_focus = nullptr;  // it is only back
            }
            return 0;
        case WM_SYSCOMMAND:
            // Windows keeps the low four bits of the command for itself, so they are masked off
            // before comparing: 0xF063 counts as 0xF060.
            switch (wParam & 0xFFF0) {
                case SC_CLOSE: Window_SendMessage(window, WM_CLOSE); break;
                case SC_MINIMIZE: Window_Show(window, SW_MINIMIZE); break;
                case SC_MAXIMIZE: Window_Show(window, SW_MAXIMIZE); break;
                case SC_RESTORE: Window_Show(window, SW_RESTORE); break;
            }
            return 0;
        case WM_KEYDOWN:
            if (wParam == VK_F10 && !Key_IsDown(VK_SHIFT)) Menu_OpenByLetter(Window_TopLevel(window), 0);
            return 0;
        case WM_SYSCHAR:
            // The space is let off the beep even when no menu answers to it.
            if (!Menu_OpenByLetter(Window_TopLevel(window), static_cast<char16_t>(wParam)) && wParam != ' ')
                MessageBeep();
            return 0;
        case WM_SETCURSOR: {
            // The parent may want another one over its children.
            if (record->isChild() && Window_SendMessage(Window_Parent(window), message, wParam, lParam))
                return 1;
            // wParam names the window under the mouse. A parent that was asked on behalf of its
            // child finds another handle here and answers 0, which leaves the child to show its
            // own cursor.
            if (reinterpret_cast<Window>(wParam) != window) return 0;
            Cursor_Show(record->type->description.cursor);
            return 1;
        }
        case WM_MOUSEACTIVATE:
            // Children pass the question up, so the top-level window's procedure decides for all
            // of them.
            return record->isChild() ? Window_SendMessage(Window_Parent(window), message, wParam, lParam) : 1;
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL: {
            // One notch of a usual wheel is 120, which makes 3 lines. The cast keeps the sign:
            // 0xFF88 is -120 and gives -3. Turns of less than 40 come to 0.
            const int steps = static_cast<std::int16_t>(HiWord(wParam)) / 40;
            if (message == WM_MOUSEWHEEL && LoWord(wParam) & MK_SHIFT)
                ScrollByWheel(window, WM_MOUSEHWHEEL, -steps);
            else
                ScrollByWheel(window, message, steps);
            return 0;
        }
        case WM_VSCROLL:
        // This is how ScrollByWheel learns that the window's own procedure didn't want the
        // message.
        case WM_HSCROLL: scroll_left_alone = true; return 0;
        case WM_CTLCOLOR:
        case WM_CTLCOLORMSGBOX:
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSCROLLBAR:
        case WM_CTLCOLORSTATIC: return 0;
    }
    return 0;
}

void Window_SetText(Window window, std::u16string_view text) {
    // The message carries a pointer to a whole string, which a view can't supply. It is valid only
    // until the send returns.
    const std::u16string copy(text);
    Window_SendMessage(window, WM_SETTEXT, 0, AsParam(&copy));
}

std::u16string Window_GetText(Window window) {
    std::u16string text;
    Window_SendMessage(window, WM_GETTEXT, -1, AsParam(&text));
    return text;
}

void Window_ReplaceTextTokens(Window window) {
    const std::u16string text = Window_GetText(window);
    // Windows without a token get no WM_SETTEXT, so their handlers aren't bothered.
    if (const std::u16string replaced = Text_ReplaceTokens(text); replaced != text)
        Window_SetText(window, replaced);
    for (const Window child : Window_Children(window)) Window_ReplaceTextTokens(child);
}

bool Window_Is(Window window) { return Window_Record(window) != nullptr; }

unsigned Window_Style(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record ? record->style : 0;
}

void Window_SetStyle(Window window, unsigned style) {
    // These bits can't be changed here; the record's own are kept. WS_CHILD in particular has to
    // agree with whether the record has a parent or an owner.
    constexpr unsigned fixed = WS_CHILD | WS_VISIBLE | WS_DISABLED;
    if (WindowRecord* record = Window_Record(window))
        record->style = (style & ~fixed) | (record->style & fixed);
}

int Window_Id(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record ? record->id : 0;
}

const std::string& Window_ClassName(Window window) {
    // The answer is a reference, so the empty name must outlive the call.
    static const std::string none;
    const WindowRecord* record = Window_Record(window);
    return record ? record->type->description.name : none;
}

Window Window_Parent(Window window) {
    const WindowRecord* record = Window_Record(window);
    const WindowRecord* parent = !record ? nullptr : record->isChild() ? record->parent : record->owner;
    return parent ? parent->handle : nullptr;
}

bool Window_IsChild(Window parent, Window window) {
    const WindowRecord* above = Window_Record(parent);
    const WindowRecord* record = Window_Record(window);
    if (!above || !record) return false;
    // Starts at the parent, so a window isn't its own child. Owners aren't followed: a dialog is
    // no child of the window that owns it.
    for (record = record->parent; record; record = record->parent)
        if (record == above) return true;
    return false;
}

std::vector<Window> Window_Children(Window window) {
    std::vector<Window> children;
    if (const WindowRecord* record = Window_Record(window)) {
        children.reserve(record->children.size());
        for (const WindowRecord* child : record->children) children.push_back(child->handle);
    }
    return children;
}

Window Window_Item(Window parent, int id) {
    if (const WindowRecord* record = Window_Record(parent))
        for (const WindowRecord* child : record->children)
            if (child->id == id) return child->handle;
    return nullptr;
}

Window Window_TopLevel(Window window) {
    const WindowRecord* record = Window_Record(window);
    while (record && record->parent) record = record->parent;
    return record ? record->handle : nullptr;
}

Window Window_LastActivePopup(Window owner) {
    Window last = owner;
    // One pass that follows the chain as it goes: if A owns B, B owns C and they are listed in
    // that order, last moves from A to B to C. Hidden popups are passed over, and so is what they
    // own.
    for (const WindowRecord* record : Record_TopLevels())
        if (record->owner && record->owner->handle == last && Window_IsVisible(record->handle))
            last = record->handle;
    return last;
}

void SetGlobalWnd(Window window) { main_window = window; }
Window GlobalWnd() { return main_window; }
