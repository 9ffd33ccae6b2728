// The keyboard in dialogs: Tab, arrows, Enter, Esc and marked letters.

#include <QChar>
#include <algorithm>

#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/input.h"

namespace {

// The control's own style bits decide; a hidden or disabled parent isn't looked at.
bool CanHaveFocus(const WindowRecord& record) {
    return record.style & WS_VISIBLE && !(record.style & WS_DISABLED);
}

// Asks without a key, so the answer is about the control in general. Message_IsDialog asks again
// with the key pressed.
int CodeOf(Window control) { return static_cast<int>(Window_SendMessage(control, WM_GETDLGCODE)); }

bool IsPushButton(Window control) { return CodeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON); }
bool IsRadio(Window control) { return CodeOf(control) & DLGC_RADIOBUTTON; }
bool IsOn(Window button) { return Window_SendMessage(button, BM_GETCHECK) != 0; }

// The controls between two beginnings of groups.
std::vector<Window> GroupOf(const WindowRecord& dialog, Window control) {
    const auto& all = dialog.children;
    const auto here =
        std::find_if(all.begin(), all.end(), [&](const WindowRecord* r) { return r->handle == control; });
    // A window that isn't a direct child of the dialog has no group here, so callers have to
    // expect an empty list.
    if (here == all.end()) return {};
    auto first = here;
    while (first != all.begin() && !((*first)->style & WS_GROUP)) --first;
    // Starting behind the control keeps its own WS_GROUP from ending the group at once. With A
    // (group), B, C (group) and B as the control, first goes back to A and last stops at C: the
    // group is A and B.
    auto last = here + 1;
    while (last != all.end() && !((*last)->style & WS_GROUP)) ++last;
    std::vector<Window> group;
    // Controls that can't have the focus are dropped only after the ends are found, so a hidden
    // one with WS_GROUP still parts two groups.
    for (; first != last; ++first)
        if (CanHaveFocus(**first)) group.push_back((*first)->handle);
    return group;
}

// Of a set of radio buttons Tab reaches only the one that is on, or the first when none is.
bool IsStop(const WindowRecord& dialog, const WindowRecord& control) {
    if (!CanHaveFocus(control) || !(control.style & WS_TABSTOP)) return false;
    if (!IsRadio(control.handle) || IsOn(control.handle)) return true;
    std::vector<Window> group = GroupOf(dialog, control.handle);
    std::erase_if(group, [](Window window) { return !IsRadio(window); });
    // The control has passed the tests for focus and radio, so it is in the group itself and
    // front() has something to return. A choice that is on but disabled isn't in the group; the
    // first usable one is the stop then.
    return group.front() == control.handle && std::none_of(group.begin(), group.end(), IsOn);
}

// From the first key that moves the focus on, buttons show that they have it.
void ShowFocusOnButtons(const WindowRecord& dialog) {
    if (dialog.widget) dialog.widget->window()->setAttribute(Qt::WA_KeyboardFocusChange);
}

// The control itself, or the direct child of the dialog that holds it.
const WindowRecord* ChildHolding(const WindowRecord& dialog, Window window) {
    // Climbs the parents. From the dialog itself, or from a window outside it, the climb runs past
    // the top and gives null.
    const WindowRecord* record = Window_Record(window);
    while (record && record->parent != &dialog) record = record->parent;
    return record;
}

// A disabled button only beeps. Where the dialog has no button with this id the command is sent
// all the same, with a null button, so Enter and Esc reach dialogs without OK or Cancel.
void Press(Window dialog, int id) {
    const Window button = Window_Item(dialog, id);
    if (button && !Window_IsEnabled(button))
        MessageBeep();
    else
        Window_SendCommand(dialog, id, BN_CLICKED, button);
}

void PressEnter(const WindowRecord& dialog, Window focus) {
    if (IsPushButton(focus)) {
        Press(dialog.handle, Window_Id(focus));
        return;
    }
    // An answer of 0 means that no default is set, and IDOK takes its place.
    const int id = static_cast<int>(Window_SendMessage(dialog.handle, DM_GETDEFID));
    Press(dialog.handle, id ? id : IDOK);
}

void MoveInGroup(const WindowRecord& dialog, Window focus, bool back) {
    const std::vector<Window> group = GroupOf(dialog, focus);
    const auto here = std::find(group.begin(), group.end(), focus);
    if (here == group.end() || group.size() < 2) return;
    const std::size_t at = here - group.begin();
    // Going back adds size - 1 instead of subtracting 1, which keeps the unsigned sum from falling
    // below zero. In a group of 3, back from 0 gives (0 + 2) % 3 = 2, and on from 2 gives 3 % 3 =
    // 0.
    const Window to = group[(at + (back ? group.size() - 1 : 1)) % group.size()];
    if (!(CodeOf(to) & (DLGC_BUTTON | DLGC_RADIOBUTTON))) return;
    Focus_Set(to);
    // Code that runs on the change of focus may send it elsewhere; a choice that didn't get the
    // focus mustn't be turned on.
    if (IsRadio(to) && Focus_Get() == to) Window_SendMessage(to, BM_CLICK);
}

bool HasMark(const std::u16string& text, char16_t letter) {
    const auto folded = [](char16_t c) { return QChar(c).toCaseFolded(); };
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'&') continue;
        // The second ++i steps over the character after the mark, so "&&" counts as a plain
        // ampersand. In "A && &B" the pair at 2 and 3 is passed, and the mark at 5 compares B, in
        // either case, with the letter.
        if (text[++i] != u'&' && folded(text[i]) == folded(letter)) return true;
    }
    return false;
}

// The letter marked in a text leads to the control after it, that of a button presses it.
bool GoToMarked(const WindowRecord& dialog, Window focus, char16_t letter) {
    // A copy, so that the loops don't depend on dialog.children staying as it is while messages
    // run the controls' code.
    const std::vector<WindowRecord*> all = dialog.children;
    const WindowRecord* holder = ChildHolding(dialog, focus);
    // Begins behind the focused control and comes round to it last, so repeated presses step
    // through controls that share a letter. With marks at 1 and 4 of 6 and the focus on 1, start
    // is 2 and 4 is found first; from 4, start is 5 and 1 comes first.
    const std::size_t start = holder ? std::find(all.begin(), all.end(), holder) - all.begin() + 1 : 0;
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const std::size_t at = (start + i) % all.size();
        // Controls that take characters or have a selection are left out: their text is what the
        // user typed, not a label.
        if (CanHaveFocus(*all[at]) && !(CodeOf(all[at]->handle) & (DLGC_WANTCHARS | DLGC_HASSETSEL)) &&
            HasMark(Window_GetText(all[at]->handle), letter))
            found.push_back(at);
    }
    if (found.empty()) return false;
    const WindowRecord* marked = all[found.front()];
    if (CodeOf(marked->handle) & DLGC_BUTTON) {
        const Window button = marked->handle;
        Focus_Set(button);
        // A letter that several controls share only moves the focus; the user still has to press
        // the button.
        if (found.size() > 1 || Focus_Get() != button) return true;
        Dialog_Click(button, focus, [&] { Window_SendMessage(button, BM_CLICK); });
        return true;
    }
    // From a label on to the next control that can have the focus and isn't static. This doesn't
    // wrap: a label with nothing behind it leaves the key unused.
    for (std::size_t at = found.front() + 1; at < all.size(); ++at) {
        if (!CanHaveFocus(*all[at]) || CodeOf(all[at]->handle) & DLGC_STATIC) continue;
        Dialog_GoTo(all[at]->handle);
        return true;
    }
    return false;
}

}  // namespace

WindowRecord* Dialog_Of(Window window) {
    // Starts with the window itself, so a dialog is its own answer and a page inside a dialog
    // comes before the outer one.
    WindowRecord* record = Window_Record(window);
    while (record && !record->dialog) record = record->parent;
    return record;
}

Window Dialog_NextControl(Window dialog, Window control, bool back) {
    const WindowRecord* record = Window_Record(dialog);
    if (!record || record->children.empty()) return nullptr;
    const auto& all = record->children;
    const std::size_t count = all.size();
    const WindowRecord* holder = ChildHolding(*record, control);
    // Without a holder the start is chosen so that the first step lands on an end: back from 0
    // goes to count - 1, forward from count - 1 goes to 0.
    std::size_t at = holder ? std::find(all.begin(), all.end(), holder) - all.begin() : back ? 0 : count - 1;
    // The last of the count steps comes back to the starting control, so a lone stop is its own
    // neighbour.
    for (std::size_t i = 0; i < count; ++i) {
        at = (at + (back ? count - 1 : 1)) % count;
        if (IsStop(*record, *all[at])) return all[at]->handle;
    }
    return nullptr;
}

void Dialog_GoTo(Window control) {
    Focus_Set(control);
    if (Focus_Get() == control && CodeOf(control) & DLGC_HASSETSEL)
        Window_SendMessage(control, EM_SETSEL, 0, -1);
}

void Dialog_FocusMoved(Window control) {
    const WindowRecord* dialog = Dialog_Of(control);
    if (!dialog) return;
    DialogState& state = *dialog->dialog;
    // The default look goes with the focus from one push button to the next, and returns to the
    // button of default_id when another kind of control has the focus.
    const Window now = IsPushButton(control) ? control : Window_Item(dialog->handle, state.default_id);
    if (now == state.shown_default) return;
    Window_SendMessage(state.shown_default, BM_SETSTYLE, BS_PUSHBUTTON, 1);
    Window_SendMessage(now, BM_SETSTYLE, BS_DEFPUSHBUTTON, 1);
    state.shown_default = now;
}

void Dialog_Click(Window button, Window before, const std::function<void()>& click) {
    // Cleared before the click, so that finding the button here afterwards means it was put there
    // during the click, and the focus then stays on it.
    if (const WindowRecord* dialog = Dialog_Of(button)) dialog->dialog->placed_focus = nullptr;
    click();
    // The click can close the dialog, so the record is looked up anew from the handle; the pointer
    // from before it mustn't be used.
    const WindowRecord* dialog = Dialog_Of(button);
    // The pages of a view have no button that Enter presses.
    if (!dialog || dialog->isChild() || dialog->dialog->ended || Focus_Get() != button ||
        dialog->dialog->placed_focus == button || !IsPushButton(button))
        return;
    if (IsRadio(before))  // the button may have turned on another choice
        for (const Window choice : GroupOf(*dialog, before))
            if (IsRadio(choice) && IsOn(choice)) before = choice;
    const WindowRecord* record = Window_Record(before);
    // When the control from before can't take the focus back, or is a push button itself, the
    // default button gets it.
    if (!record || !CanHaveFocus(*record) || IsPushButton(before) ||
        !Window_IsChild(dialog->handle, before)) {
        const int id = static_cast<int>(Window_SendMessage(dialog->handle, DM_GETDEFID));
        record = Window_Record(Window_Item(dialog->handle, id ? id : IDOK));
    }
    if (record && CanHaveFocus(*record)) Focus_Set(record->handle);
}

bool Message_IsDialog(const Message& message) {
    const WindowRecord* dialog = Dialog_Of(message.window);
    // The innermost dialog round the window gets the key, not the outermost.
    return dialog && Message_IsDialog(dialog->handle, message);
}

bool Message_IsDialog(Window window, const Message& message) {
    const WindowRecord* dialog = Window_Record(window);
    if (!dialog || !dialog->dialog || (message.window != window && !Window_IsChild(window, message.window)))
        return false;
    const Window focus = message.window;
    const bool back = Key_IsDown(VK_SHIFT);
    switch (message.message) {
        case WM_KEYDOWN: {
            // The control sees the very key and message, so it can claim one key and leave another
            // to the dialog.
            const int wants =
                static_cast<int>(Window_SendMessage(focus, WM_GETDLGCODE, message.wParam, AsParam(&message)));
            // Only this answer keeps Enter and Esc from the dialog; the narrower ones below
            // protect Tab or the arrows.
            if (wants & DLGC_WANTALLKEYS) return false;
            switch (message.wParam) {
                case VK_TAB:
                    if (wants & DLGC_WANTTAB || Key_IsDown(VK_CONTROL)) return false;
                    ShowFocusOnButtons(*dialog);
                    if (const Window next = Dialog_NextControl(window, focus, back)) Dialog_GoTo(next);
                    return true;
                case VK_LEFT:
                case VK_UP:
                case VK_RIGHT:
                case VK_DOWN:
                    if (wants & DLGC_WANTARROWS) return false;
                    ShowFocusOnButtons(*dialog);
                    // The arrow counts as used even when the group has nowhere to go.
                    MoveInGroup(*dialog, focus, message.wParam == VK_LEFT || message.wParam == VK_UP);
                    return true;
                case VK_RETURN: PressEnter(*dialog, focus); return true;
                case VK_ESCAPE: Press(window, IDCANCEL); return true;
            }
            return false;
        }
        // A letter that no control is marked with returns false, which leaves the message to the
        // window's usual handling.
        case WM_SYSCHAR: return GoToMarked(*dialog, focus, static_cast<char16_t>(message.wParam));
    }
    return false;
}
