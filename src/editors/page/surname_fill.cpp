#include "editors/page/surname_fill.h"

#include <algorithm>

#include "model/names/name_equivalents.h"
#include "model/names/name_value.h"
#include "model/names/names_in_file.h"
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

void SurnameFill::Begin(Window edit, const FamilyFile& file, const std::u16string& surname,
                        const std::u16string& fathers) {
    const std::u16string text = Window_GetText(edit);
    if (text.size() != 1 || String_Trim(text).empty() || surname.empty()) return;
    if (text == u"\\") return;  // a surname is being typed
    file_ = &file;
    fathers_ = fathers;
    hidden_ = false;
    typed_ = text;
    behind_ = (u" " + surname).substr(0, NameMaxLength - text.size());
    SetAroundCaret(edit, text, behind_);
}

bool SurnameFill::IsSurname(const std::u16string& words) const {
    if (Surname_IsFormOf(fathers_, words)) return true;
    const auto is_in_file = [&](const std::u16string& surname) { return Name_IsSurnameOf(*file_, surname); };
    const bool is_there = is_in_file(words);
    // "Zalewska", where only Zalewski is known; but "Martina" isn't Martin's surname.
    if (!is_there && (Name_IsGivenName(words) || std::ranges::none_of(Surname_Forms(words), is_in_file)))
        return false;
    return !Name_IsGivenNameOf(*file_, words);
}

// Any words from the second on: "Ana García López" has hers, whatever comes behind it.
bool SurnameFill::HasSurname(const std::u16string& typed) {
    const std::u16string text = Name_CollapseBlanks(typed);
    if (text.ends_with(behind_)) return true;
    for (std::size_t begin = text.find(u' '); begin != text.npos; begin = text.find(u' ', begin + 1)) {
        for (std::size_t end = begin; end != text.npos;) {
            end = text.find(u' ', end + 1);
            const std::u16string words = text.substr(begin + 1, end == text.npos ? end : end - begin - 1);
            const auto [known, is_new] = known_.try_emplace(words);
            if (is_new) known->second = IsSurname(words);
            if (known->second) return true;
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
