/*
 * Keeps a suggested surname behind the caret while a name is typed. Begin puts it there after the
 * first letter, and Follow splits the field's text after a change into what the user typed and the
 * suggestion, then shows, hides or drops the latter. Call Follow only while IsOn() is true: it
 * takes behind_ apart, and substr(1) throws on an empty string. typed_ and hidden_ carry the last
 * state from one call to the next.
 */
#include "editors/page/surname_fill.h"

#include <utility>

#include "model/names/name_value.h"
#include "model/names/surname_forms.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"

namespace {

void SetText(Window edit, const std::u16string& text, int caret) {
    Window_SetText(edit, text);
    Edit_SetModified(edit);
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
    // With "J" and "Miller" the field becomes "J Miller", caret at 1; a long surname is cut so
    // that the whole fits NameMaxLength.
    behind_ = (u" " + surname).substr(0, NameMaxLength - text.size());
    SetText(edit, text + behind_, 1);
}

// Any words from the second on: "Ana García López" has hers, whatever comes behind it.
bool SurnameFill::HasSurname(const std::u16string& typed) const {
    const auto is_surname = [&](const std::u16string& words) {
        return Surname_IsFormOf(surname_, words) || others_(words);
    };
    const std::u16string text = Name_CollapseBlanks(typed);
    // For "Ana García López" it tries "García", "García López" and "López", and with a hyphen also
    // the part before it.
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
    const std::u16string text = Window_GetText(edit), surname = behind_.substr(1);
    const int caret = Edit_GetSel(edit).end;
    const std::u16string after = text.substr(static_cast<std::size_t>(caret));
    const bool blank_gone = !hidden_ && after == surname;  // deleted, or overtyped
    const bool goes_on = hidden_ ? after.empty() && text.size() > 1 : blank_gone || after.ends_with(behind_);
    if (!goes_on) {
        // He has changed the surname, or begins another name. Over a whole one he types a whole one.
        behind_.clear();
        if (String_Trim(typed_).find(u' ') != typed_.npos) others_ = [](const auto&) { return true; };
        if (text != typed_) Begin(edit, surname, others_);
        return;
    }
    const std::u16string typed = text.substr(0, text.size() - (hidden_ ? 0 : behind_.size() - blank_gone));
    // Delete behind the "J" of "J Miller" leaves "JMiller" with nothing new typed, so the surname
    // goes; overtyping the blank gives "JoMiller", and the blank is put back: "Jo Miller".
    const bool is_unwanted = typed.empty() || (blank_gone && typed == typed_) ||
                             typed.find_first_of(u",\\") != typed.npos;  // "Miller, Jane"
    const bool hides = is_unwanted || HasSurname(typed);
    if (hides != hidden_ || blank_gone) SetText(edit, hides ? typed : typed + behind_, caret);
    hidden_ = hides;
    typed_ = typed;
    if (is_unwanted) behind_.clear();
}
