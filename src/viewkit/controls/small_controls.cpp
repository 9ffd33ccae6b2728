/*
 * Registers the small dialog controls and holds the procedures of four of them. Three extend a
 * stock combo box or button: their procedure handles a few messages and passes the rest to
 * SuperClass_WndProc with the number of its class. The combo box also replaces the procedure of
 * its text field, to catch keys that the box itself wouldn't see. The line is a class of its own
 * that only paints.
 */
#include "viewkit/controls/small_controls.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/frame/key_state.h"

namespace {

// The numbers under which the extended classes were registered; the procedures need them to reach
// the class beneath. A combo_class of 0 also means that registration is still to come.
int combo_class = 0;
WindowProc combo_edit_procedure = nullptr;  // of the text field in any combo box
int no_focus_class = 0;
int key_class = 0;

// ---- a combo box that completes ----

// Only when the text grew at its end: who deletes the proposed rest wants the short word.
void Complete(Window combo, Window edit) {
    const int slot = SuperClass_WindowDataOffset(combo_class);
    const std::u16string typed = Window_GetText(edit);
    const auto length = static_cast<LParam>(typed.size());
    // Stores the new length and gets the previous one in one go, before any return, so the next
    // change is compared with this text. With 2 stored, "Ber" has grown and gets a proposal; with
    // 3 stored, a deletion that leaves "Ber" gets none.
    const bool grew = length > Window_SetLong(combo, slot, length);
    // The caret must stand at the end with nothing selected, or typing in the middle of a word
    // would replace what follows.
    if (!grew || Edit_GetSel(edit) != TextRange{int(length), int(length)}) return;
    const auto row = static_cast<int>(Window_SendMessage(combo, CB_FINDSTRING, -1, AsParam(&typed)));
    if (row < 0) return;
    Window_SetText(edit, Combo_GetText(combo, row));
    // Text set by the program doesn't count as the user's change, so the mark is set by hand.
    Edit_SetModified(edit);
    // The proposed rest is selected, so the next character typed replaces it.
    Edit_SetSel(edit, static_cast<int>(length), -1);
}

// The keys that scroll a page do so from its combo box, too; the others belong to the text or the list.
LResult ComboEditProc(Window edit, unsigned message, WParam wParam, LParam lParam) {
    const bool scrolls = Key_CtrlOnly()
                             ? wParam == VK_HOME || wParam == VK_END || wParam == VK_UP || wParam == VK_DOWN
                             : Key_NoModifiers() && (wParam == VK_PRIOR || wParam == VK_NEXT);
    if (message == WM_KEYDOWN && scrolls && EditKeys_AskForm(Window_Parent(edit), message, wParam, lParam))
        return 0;
    return combo_edit_procedure(edit, message, wParam, lParam);
}

LResult ComboProc(Window combo, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE) {
        // The box makes its text field while it handles WM_CREATE, so the field can be looked up
        // only afterwards. A box without children keeps its keys as they are.
        const LResult answer = SuperClass_WndProc(combo_class, combo, message, wParam, lParam);
        const std::vector<Window> children = Window_Children(combo);
        if (!children.empty()) combo_edit_procedure = Window_SetProcedure(children.front(), ComboEditProc);
        return answer;
    }
    // Before the box tells its owner of the change, so that the owner reads the whole word.
    if (message == WM_COMMAND && HiWord(wParam) == EN_UPDATE)
        Complete(combo, reinterpret_cast<Window>(lParam));
    return SuperClass_WndProc(combo_class, combo, message, wParam, lParam);
}

// ---- buttons ----

LResult NoFocusProc(Window button, unsigned message, WParam wParam, LParam lParam) {
    // The button goes first, so that the click is dealt with before the focus moves. If that has
    // already put the focus elsewhere, it stays there.
    const LResult answer = SuperClass_WndProc(no_focus_class, button, message, wParam, lParam);
    if (message == WM_LBUTTONUP && Focus_Get() == button) Focus_Set(Window_Parent(button));
    return answer;
}

LResult KeyProc(Window button, unsigned message, WParam wParam, LParam lParam) {
    // Without DLGC_WANTALLKEYS the dialog would use up Tab, Enter, Esc and the arrows before the
    // button got a WM_KEYDOWN.
    if (message == WM_GETDLGCODE) return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON | DLGC_WANTALLKEYS;
    if (message == WM_KEYDOWN || message == WM_KEYUP) {
        const bool sideways = wParam == VK_LEFT || wParam == VK_RIGHT;
        // Left and Right go to the parent as plain messages, where any answer but 0 means that
        // they were used; other keys take the way of the entry fields. What nobody uses reaches
        // the button.
        if (sideways ? Window_SendMessage(Window_Parent(button), message, wParam, lParam) != 0
                     : EditKeys_AskForm(button, message, wParam, lParam))
            return 0;
    }
    return SuperClass_WndProc(key_class, button, message, wParam, lParam);
}

// ---- a line ----

constexpr unsigned RaisedLine = 1;  // style: with a lit edge

LResult LineProc(Window line, unsigned message, WParam wParam, LParam lParam) {
    if (message != WM_PAINT) return Window_DefProc(line, message, wParam, lParam);
    const PaintDevice device(line);
    const Rect client = Window_ClientRect(line);
    // A client area of 200 by 2 gives a horizontal line, with the shadow in row 0 and the lit edge
    // in row 1. A square one counts as vertical.
    const bool across = client.right > client.bottom;
    const auto draw = [&](int offset, int color) {
        G32_FillRect(
            device,
            across ? Rect{0, offset, client.right, offset + 1} : Rect{offset, 0, offset + 1, client.bottom},
            Brush(color));
    };
    draw(0, ColorShadow);
    if (Window_Style(line) & RaisedLine) draw(1, ColorHighlight);
    return 0;
}

}  // namespace

void ViewControls_Register() {
    BmButton_Register();
    SpinEdit_Register();
    PicPreview_Register();
    RegisterClass({.name = Label(Name::LineClass), .background = BACKGROUND_FACE, .procedure = LineProc});
    // The extended classes are registered once; a second call stops here.
    if (combo_class) return;
    combo_class =
        SuperClass_Register(Label(Name::CompletingComboClass), Label(Name::ComboBoxClass), ComboProc);
    no_focus_class =
        SuperClass_Register(Label(Name::NoFocusButtonClass), Label(Name::ButtonClass), NoFocusProc);
    key_class = SuperClass_Register(Label(Name::KeyButtonClass), Label(Name::ButtonClass), KeyProc);
}
