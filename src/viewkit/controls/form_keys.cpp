#include "viewkit/controls/form_keys.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "viewkit/frame/key_state.h"

namespace {

struct Field {
    Window window;
    Rect place;
};

std::vector<Field> FieldsOf(Window form) {
    std::vector<Field> fields;
    for (const Window child : Window_Children(form)) {
        const std::string& name = Window_ClassName(child);
        if ((name == Label(Name::FieldClass) || name == Label(Name::SecondFieldClass)) &&
            Window_IsEnabled(child) && Window_IsVisible(child))
            fields.push_back({child, Window_Rect(child)});
    }
    return fields;
}

// The first field in reading order, or the last.
Window Corner(const std::vector<Field>& fields, bool last) {
    const auto before = [](const Field& a, const Field& b) {
        return a.place.top != b.place.top ? a.place.top < b.place.top : a.place.left < b.place.left;
    };
    return last ? std::ranges::max_element(fields, before)->window
                : std::ranges::min_element(fields, before)->window;
}

// The field of the nearest row above or below that stands closest to the current one's left edge.
Window Neighbour(const std::vector<Field>& fields, Window current, bool above) {
    const Rect from = Window_Rect(current);
    const Field* best = nullptr;
    for (const Field& field : fields) {
        const int rows = above ? from.top - field.place.top : field.place.top - from.top;
        if (rows <= 0) continue;
        const int best_rows = !best ? 0 : std::abs(best->place.top - from.top);
        if (!best || rows < best_rows ||
            (rows == best_rows &&
             std::abs(field.place.left - from.left) < std::abs(best->place.left - from.left)))
            best = &field;
    }
    return best ? best->window : Corner(fields, above);
}

// The next field in tab order, also from a button between two of them; behind the last one the first.
Window After(Window form, const std::vector<Field>& fields, Window current) {
    const std::vector<Window> all = Window_Children(form);
    for (auto child = std::ranges::find(all, current); child != all.end(); ++child)
        if (*child != current && std::ranges::find(fields, *child, &Field::window) != fields.end())
            return *child;
    return fields.front().window;
}

}  // namespace

void FormNav_MoveFocus(Window form, Window current, FormMove move, bool at_once) {
    WParam wParam = move == FormMove::Previous;
    LParam by_window = 0;
    if (move != FormMove::Next && move != FormMove::Previous) {
        const std::vector<Field> fields = FieldsOf(form);
        if (fields.empty()) return;
        Window target = nullptr;
        switch (move) {
            case FormMove::First: target = Corner(fields, false); break;
            case FormMove::Last: target = Corner(fields, true); break;
            case FormMove::Above: target = Neighbour(fields, current, true); break;
            case FormMove::Below: target = Neighbour(fields, current, false); break;
            default: target = After(form, fields, current); break;
        }
        wParam = reinterpret_cast<WParam>(target);
        by_window = 1;
    }
    if (at_once)
        Window_SendMessage(form, WM_NEXTDLGCTL, wParam, by_window);
    else
        Window_PostMessage(form, WM_NEXTDLGCTL, wParam, by_window);
}

bool FormNav_HandleKey(Window form, Window current, int key, bool at_once) {
    if (Key_IsDown(VK_MENU)) return false;
    const bool ctrl = Key_IsDown(VK_CONTROL);
    const bool shift = Key_IsDown(VK_SHIFT);
    FormMove move;
    if (key == VK_TAB && !ctrl)
        move = shift ? FormMove::Previous : FormMove::Next;
    else if (key == VK_RETURN && !ctrl && !shift)
        move = FormMove::After;
    else if (key == VK_HOME && ctrl && !shift)
        move = FormMove::First;
    else if (key == VK_END && ctrl && !shift)
        move = FormMove::Last;
    else if (key == VK_UP && !ctrl && !shift)
        move = FormMove::Above;
    else if (key == VK_DOWN && !ctrl && !shift)
        move = FormMove::Below;
    else
        return false;
    FormNav_MoveFocus(form, current, move, at_once);
    return true;
}

bool EditKeys_AskForm(Window edit, unsigned message, WParam key, LParam data) {
    switch (key) {
        case VK_TAB:
        case VK_RETURN:
        case VK_ESCAPE:
        case VK_PRIOR:
        case VK_NEXT:
        case VK_END:
        case VK_HOME:
        case VK_UP:
        case VK_DOWN: return Window_SendMessage(Window_Parent(edit), message, key, data) != 0;
        default: return false;
    }
}

void EditKeys_Overtype(Window edit, char16_t character) {
    // The first took the old character's place.
    const bool second_half = character >= 0xDC00 && character < 0xE000;
    if (Key_IsInsertMode() || character < u' ' || second_half || Window_Style(edit) & ES_READONLY) return;
    const TextRange selection = Edit_GetSel(edit);
    const std::u16string text = Window_GetText(edit);
    const auto caret = static_cast<std::size_t>(selection.start);
    if (!selection.empty() || caret >= text.size() || text[caret] == u'\r' || text[caret] == u'\n') return;
    std::size_t end = caret + 1;
    while (Text_CharacterStart(text, end) != end) ++end;  // with its accents
    Edit_SetSel(edit, selection.start, static_cast<int>(end));
}
