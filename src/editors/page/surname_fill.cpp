#include "editors/page/surname_fill.h"

#include "model/names/name_value.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"

namespace {

void SetAroundCaret(Window edit, const std::u16string& before, const std::u16string& after) {
    Window_SetText(edit, before + after);
    Edit_SetModified(edit);
    const int caret = static_cast<int>(before.size());
    Edit_SetSel(edit, caret, caret);
}

}  // namespace

void SurnameFill::Begin(Window edit, const std::u16string& surname) {
    const std::u16string text = Window_GetText(edit);
    if (text.size() != 1 || String_Trim(text).empty() || surname.empty()) return;
    if (text == u"\\") return;  // a surname is being typed
    typed_ = text;
    behind_ = (u" " + surname).substr(0, NameMaxLength - text.size());
    SetAroundCaret(edit, text, behind_);
}

void SurnameFill::Follow(Window edit) {
    const std::u16string text = Window_GetText(edit);
    const std::u16string before = text.substr(0, static_cast<std::size_t>(Edit_GetSel(edit).end));
    const std::u16string after = text.substr(before.size());
    const bool blank_gone = after == behind_.substr(1);
    const bool surname_typed = before.find_first_of(u",\\") != before.npos;  // "Miller, Jane"
    const bool typed_too = before.ends_with(behind_) && (after == behind_ || blank_gone);
    if (surname_typed || typed_too || (blank_gone && before == typed_)) {
        SetAroundCaret(edit, before, {});
        behind_.clear();
    } else if (blank_gone) {
        SetAroundCaret(edit, before, behind_);  // typed over: insert mode is off
    } else if (after != behind_) {
        behind_.clear();  // the user is elsewhere in the text
    }
    typed_ = before;
}
