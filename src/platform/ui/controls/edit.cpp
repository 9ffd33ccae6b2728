// The class EDIT: messages of a text field, whichever widget stands behind it.

#include <QLineEdit>

#include "platform/base/resources/texts.h"
#include "platform/base/text/composing.h"
#include "platform/ui/controls/edit_insert.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/edit_field.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "texts/platform.h"

namespace {

// A message for a text field enters at Edit_WndProc, and Handle turns it into calls on the
// window's EditField, which hides whether a widget of one line or of several stands behind it.
// Changes in the widget come back through EditField's textChanged and textCut, which tell the
// parent. Text that is too long takes another way: offerPart stores it and posts EM_OFFERPART, and
// Edit_Insert then asks the user once that message arrives. Handle runs inside Control_Collect,
// but the offer does not, since it may wait for an answer and sends messages of its own to the
// same window.
QString TextOf(LParam lParam) { return QString::fromStdU16String(*FromParam<const std::u16string>(lParam)); }

constexpr char16_t kWrapMark[] = u"\r\r\n";

std::u16string TextWithMarks(EditField& field) {
    std::u16string text = field.text().toStdU16String();
    // Goes from the last line up, because each insertion shifts only what lies behind it and the
    // earlier line starts stay right. A start that follows "\n" is a real line end and gets no
    // mark. "ab cd" wrapped before "cd" becomes "ab \r\r\ncd".
    for (int line = field.marks_wraps ? field.lineCount() - 1 : 0; line > 0; --line)
        if (const int start = field.lineStart(line); start > 0 && text[start - 1] != u'\n')
            text.insert(start, kWrapMark);
    return text;
}

LResult GetText(EditField& field, WParam most, std::u16string& out) {
    out = TextWithMarks(field);
    // A negative `most` cuts nothing. The answer counts what is left after the cut.
    if (most >= 0 && out.size() > static_cast<std::size_t>(most)) out.resize(most);
    return static_cast<LResult>(out.size());
}

// Brings both ends into the text: with 5 characters, 2 and -1 select 2 to 5. The start may end up
// behind the end, as 9 and 3 give 5 and 3, which LineField takes as a selection with its caret at
// 3.
void Select(EditField& field, int start, int end) {
    const int length = field.length();
    if (start < 0) {  // the caret stays where it is
        start = end = field.selection().end;
    } else {
        start = std::min(start, length);
        end = end < 0 || end > length ? length : end;
    }
    field.select(start, end);
}

void Undo(EditField& field) {
    // `undone` says whether the last step was an undo, so calls alternate between undo and redo.
    // It is set after the call, because the change runs through textChanged, which clears it.
    const bool back = field.undone;
    if (back ? !field.canRedo() : !field.canUndo()) return;
    CallQt([&] { back ? field.redo() : field.undo(); });
    field.undone = !back;
}

// An accent joins the letter that it is typed behind.
void Type(Window window, EditField& field, char16_t unit) {
    std::u16string typed{unit};
    if (!Text_IsComposed(typed) && !field.isReadOnly()) {
        const TextRange range = field.selection();
        std::u16string text = field.text().left(range.start).toStdU16String();
        // The unit is tried on the text before the selection. If the result is no longer than that
        // text was, it has joined the letter there: behind "cafe" an acute accent gives "café", 4
        // units still, with `start` 3.
        const std::size_t start = Text_AppendComposed(text, typed);
        if (std::ssize(text) <= range.start) {
            typed = text.substr(start);
            // Takes the old letter into the selection, so that the composed one typed next
            // replaces it.
            CallQt([&] { field.select(static_cast<int>(start), range.end); });
        }
    }
    for (const char16_t c : typed) Control_DefProc(window, WM_CHAR, c, 1);
}

// `key` may be null when no particular key is asked about; Enter is then not claimed.
int KeysWanted(const WindowRecord& record, const Message* key) {
    if (!(record.style & ES_MULTILINE)) return DLGC_WANTCHARS | DLGC_WANTARROWS | DLGC_HASSETSEL;
    // Not DLGC_HASSETSEL: Tab would select a whole note, and the next key replace it.
    const bool enter = key && key->wParam == VK_RETURN && record.style & ES_WANTRETURN;
    return DLGC_WANTCHARS | DLGC_WANTARROWS | (enter ? DLGC_WANTALLKEYS : 0);
}

LResult Handle(Window window, unsigned message, WParam wParam, LParam lParam) {
    EditField* const field = State_Of<EditField>(window);
    // Without an EditField there is nothing to act on, and the default procedure answers.
    if (!field) return Control_DefProc(window, message, wParam, lParam);
    const int first = static_cast<int>(wParam);
    switch (message) {
        case WM_SETTEXT:
            CallQt([&] { field->setText(TextOf(lParam).remove(QString::fromUtf16(kWrapMark))); });
            return 1;
        case WM_GETTEXT: return GetText(*field, wParam, *FromParam<std::u16string>(lParam));
        case WM_GETTEXTLENGTH: return field->length();
        case WM_GETDLGCODE: return KeysWanted(*Window_Record(window), FromParam<const Message>(lParam));
        case WM_SETFOCUS:
            Control_DefProc(window, message, wParam, lParam);
            field->showCaret(true);
            Control_TakeName(window);
            Control_Tell(window, EN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            field->showCaret(false);
            Control_DefProc(window, message, wParam, lParam);
            Control_Tell(window, EN_KILLFOCUS);
            return 0;

        case WM_CHAR: Type(window, *field, static_cast<char16_t>(wParam)); return 0;
        case WM_CUT:
            if (field->selection().empty()) return 0;
            // A read-only field still copies here; the case below then refuses to delete.
            field->copy();
            [[fallthrough]];
        case WM_CLEAR:
            if (!field->isReadOnly() && !field->selection().empty()) CallQt([&] { field->insert({}, true); });
            return 0;
        case WM_COPY:
            if (!field->selection().empty()) field->copy();
            return 0;
        case WM_PASTE:
            if (!field->isReadOnly()) CallQt([&] { field->paste(); });
            return 0;
        case WM_UNDO:
        case EM_UNDO: Undo(*field); return 1;
        // Follows the same switch as Undo: after an undo, the question is whether a redo is
        // possible.
        case EM_CANUNDO: return field->undone ? field->canRedo() : field->canUndo();
        case EM_EMPTYUNDOBUFFER: CallQt([&] { field->forgetUndo(); }); return 0;

        case EM_GETSEL: {
            const TextRange range = field->selection();
            // Either pointer may be 0 when the caller wants only the other end.
            if (wParam) *FromParam<int>(wParam) = range.start;
            if (lParam) *FromParam<int>(lParam) = range.end;
            return 0;
        }
        case EM_SETSEL: CallQt([&] { Select(*field, first, static_cast<int>(lParam)); }); return 0;
        case EM_REPLACESEL:  // also for a text file that is read into a note
            CallQt([&] { field->insert(Edit_Composed(TextOf(lParam)), wParam); });
            return 0;
        case EM_LIMITTEXT: field->setLimit(first); return 0;
        case EM_GETLIMITTEXT: return field->limit();
        case EM_GETMODIFY: return field->isModified();
        case EM_SETMODIFY: field->setModified(wParam); return 0;
        case EM_SETMARGINS:
            // -1 keeps a margin as it is: wParam 1 with 5 in the low word sets the left to 5 and
            // leaves the right alone.
            field->setMargins(first & 1 ? LoWord(lParam) : -1, first & 2 ? HiWord(lParam) : -1);
            return 0;
        case EM_SETREADONLY:
            field->setReadOnly(wParam);
            // The style bit is kept in step with the widget, so that whoever reads the window's
            // style sees the same state.
            Window_SetStyle(
                window, wParam ? Window_Style(window) | ES_READONLY : Window_Style(window) & ~ES_READONLY);
            return 1;

        case EM_FMTLINES: return field->marks_wraps = wParam != 0;
        case EM_GETLINECOUNT: return field->lineCount();
        case EM_LINEFROMCHAR: return field->lineOf(first < 0 ? field->selection().start : first);
        case EM_LINEINDEX: return field->lineStart(first < 0 ? field->lineOf(field->selection().end) : first);
        case EM_GETFIRSTVISIBLELINE: return field->firstVisibleLine();
        case EM_LINESCROLL: field->scrollLines(static_cast<int>(lParam)); return 1;
    }
    return Control_DefProc(window, message, wParam, lParam);
}

// Private to this file; it must not collide with an EM_ number in controls.h.
constexpr unsigned EM_OFFERPART = 0xDF;

// What fits, without a part of a word.
std::u16string_view Beginning(std::u16string_view text, std::size_t room) {
    constexpr std::u16string_view blanks = u" \r\n\t";
    // The search includes the position `end` itself, so a blank right behind the room counts: "one
    // two" with room 3 gives "one", and so does room 5. Text with no blank up to there is cut at a
    // whole character instead.
    const std::size_t end = Text_CharacterStart(text, room), word = text.find_last_of(blanks, end);
    const std::size_t last = word == text.npos ? text.npos : text.find_last_not_of(blanks, word);
    return text.substr(0, last == text.npos ? end : last + 1);
}

LResult Edit_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (EditField* const field = State_Of<EditField>(window); field && message == EM_OFFERPART) {
        // The stored text is emptied as it is handed over, so a second message finds nothing to
        // offer again.
        Edit_Insert(window, std::exchange(field->too_long, {}));
        return 0;
    }
    return Control_Collect(window, [&] { return Handle(window, message, wParam, lParam); });
}

}  // namespace

void EditField::textChanged() {
    // Any change ends the alternation of undo and redo, even a quiet one that the parent doesn't
    // hear of.
    undone = false;
    if (quiet_) return;
    Control_Tell(record_.handle, EN_UPDATE);
    Control_Tell(record_.handle, EN_CHANGE);
}

void EditField::textCut() { Control_Tell(record_.handle, EN_MAXTEXT); }

void EditField::offerPart(const QString& text) {
    // Only the latest text is kept. Posting lets the widget finish its event before a question
    // appears.
    too_long = text.toStdU16String();
    Window_PostMessage(record_.handle, EM_OFFERPART);
}

void Edit_Insert(Window edit, std::u16string_view text) {
    const TextRange selection = Edit_GetSel(edit);
    const auto limit = static_cast<long long>(Window_SendMessage(edit, EM_GETLIMITTEXT));
    // The selection is replaced, so its length counts as free: limit 10, length 8 and 3 selected
    // leave room for 5.
    const auto room = limit - Window_SendMessage(edit, WM_GETTEXTLENGTH) + selection.end - selection.start;
    if (room <= 0 && !text.empty()) {
        MsgBox_StringId(edit, Text::NothingFits, MB_OK | MB_ICONEXCLAMATION, {}, {limit});
        return;
    }
    if (std::ssize(text) > room) {
        constexpr unsigned style = MB_YESNO | MB_ICONEXCLAMATION;
        // The window may be gone by the time the question is answered, so its state is looked up
        // again before anything touches it.
        if (MsgBox_StringId(edit, Text::OnlyPartFits, style, {}, {limit}) != IDYES ||
            !State_Of<EditField>(edit))
            return;
        text = Beginning(text, static_cast<std::size_t>(room));
        Edit_SetSel(edit, selection.start, selection.end);  // the page may have looked at it meanwhile
    }
    Edit_ReplaceSel(edit, text);
}

void Edit_RegisterClass() {
    Control_RegisterClass({.name = Label(Name::EditClass), .cursor = CURSOR_IBEAM, .procedure = Edit_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              if (record.style & ES_MULTILINE) return TextEdit_Create(record, parent);
                              QLineEdit* line = LineEdit_Make(parent);
                              LineEdit_Attach(record, line);
                              return line;
                          });
}
