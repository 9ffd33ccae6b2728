#include "editors/page/surname_fill.h"

#include <utility>

#include "model/names/name_value.h"
#include "model/names/surname_forms.h"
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

void SurnameFill::Begin(Window edit, const std::u16string& surname,
                        std::function<bool(const std::u16string&)> others) {
    const std::u16string text = Window_GetText(edit);
    if (text.size() != 1 || String_Trim(text).empty() || surname.empty()) return;
    if (text == u"\\") return;  // a surname is being typed
    surname_ = surname;
    std::erase(surname_, u'\\');
    others_ = std::move(others);
    hidden_ = false;
    typed_ = text;
    behind_ = (u" " + surname).substr(0, NameMaxLength - text.size());
    SetAroundCaret(edit, text, behind_);
}

// Any words from the second on: "Ana García López" has hers, whatever comes behind it.
bool SurnameFill::HasSurname(const std::u16string& typed) const {
    const auto is_surname = [&](const std::u16string& words) {
        return Surname_IsFormOf(surname_, words) || others_(words);
    };
    const std::u16string text = Name_CollapseBlanks(typed);
    for (std::size_t begin = text.find(u' '); begin != text.npos; begin = text.find(u' ', begin + 1)) {
        for (std::size_t end = begin; end != text.npos;) {
            end = text.find(u' ', end + 1);
            const std::u16string words = text.substr(begin + 1, end == text.npos ? end : end - begin - 1);
            if (is_surname(words) || is_surname(words.substr(0, words.find(u'-')))) return true;
        }
    }
    return false;
}

void SurnameFill::Follow(Window edit) {
    const std::u16string text = Window_GetText(edit);
    const std::u16string before = text.substr(0, static_cast<std::size_t>(Edit_GetSel(edit).end));
    const std::u16string after = text.substr(before.size()), expected = hidden_ ? u"" : behind_;
    const bool blank_gone = !hidden_ && after == behind_.substr(1);
    const bool surname_typed = before.find_first_of(u",\\") != before.npos;  // "Miller, Jane"
    if (surname_typed || (blank_gone && before == typed_) || (hidden_ && before.empty())) {
        SetAroundCaret(edit, before, {});
        behind_.clear();
    } else if (after != expected && !blank_gone) {
        behind_.clear();  // the user is elsewhere in the text
    } else if (const bool hides = HasSurname(before); hides != hidden_ || blank_gone) {
        hidden_ = hides;
        SetAroundCaret(edit, before, hides ? u"" : behind_);
    }
    typed_ = before;
}
