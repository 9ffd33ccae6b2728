// The focus, and what is being typed.

#include "editors/family/family_page_state.h"
#include "model/names/name_format.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"

namespace {

void SetBeforeCaret(FamPage& page, const std::u16string& before, const std::u16string& after) {
    FamPage_PutText(page, page.now.current, before + after);
    const int caret = static_cast<int>(before.size());
    Edit_SetSel(ControlOf(page, page.now.current), caret, caret);
}

// The first letter of a new child's name brings the surname along: of the first child, else of the parents.
void FillSurname(FamPage& page) {
    const int control = page.now.current;
    const FamilyFile& file = FileOf(page);
    const std::u16string text = Window_GetText(ControlOf(page, control));
    if (!IsChildControl(control) || text.size() != 1 || FamPage_FieldIsBlank(page, control) ||
        FamPage_PersonOf(page, control) || !DBPrefsFillsSurname(&file))
        return;
    const ShownFamily& family = page.now.family;
    RecordNo bearer = Family_Child(file, family, 1);
    if (!bearer) bearer = family.husband ? family.husband : family.wife;
    const std::u16string surname = bearer ? Name_GetSurname(Ind_GetName(file, bearer)) : std::u16string();
    if (surname.empty()) return;
    page.filled = {text, (u" " + surname).substr(0, NameMaxLength - text.size())};
    SetBeforeCaret(page, text, page.filled.behind);
}

// Whoever types the surname all the same doesn't get it twice, and one press of Delete removes it for another
// one.
void CheckFilled(FamPage& page) {
    const Window edit = ControlOf(page, page.now.current);
    auto& [typed, behind] = page.filled;
    const std::u16string text = Window_GetText(edit);
    const std::u16string before = text.substr(0, static_cast<std::size_t>(Edit_GetSel(edit).end));
    const std::u16string after = text.substr(before.size());
    const bool blank_gone = after == behind.substr(1);
    if (after == behind ? before.ends_with(behind) : blank_gone && before == typed) {
        SetBeforeCaret(page, before, {});
        behind.clear();
    } else if (blank_gone) {
        SetBeforeCaret(page, before, behind);  // typed over: insert mode is off
    } else if (after != behind) {
        behind.clear();  // the user is elsewhere in the text
    }
    typed = before;
}

}  // namespace

void FamPage_FocusTo(const FamPage& page, int control) {
    if (!Task_IsActive()) return;
    Window_PostMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(ControlOf(page, control)), 1);
}

void FamPage_EnterField(FamPage& page, int control) {
    page.now.current = control;
    page.typing.goes_on = false;
    page.half_named = 0;
    page.filled = {};
}

bool FamPage_HasTypedText(const FamPage& page) {
    return FamPage_Control(page.now.current).kind == PageControlKind::Edit &&
           Edit_IsModified(ControlOf(page, page.now.current));
}

void FamPage_DropTypedText(FamPage& page) {
    for (const PageControl& control : FamPage_Controls())
        if (control.kind == PageControlKind::Edit) Edit_SetModified(ControlOf(page, control.id), false);
}

bool FamPage_FieldIsBlank(const FamPage& page, int control) {
    return String_Trim(Window_GetText(ControlOf(page, control))).empty();
}

void FamPage_PutText(FamPage& page, int control, std::u16string_view text) {
    const PageFlag loading(page.loading);
    Window_SetText(ControlOf(page, control), text);
    Edit_SetModified(ControlOf(page, control));
}

void FamPage_OnFocus(FamPage& page, int control) {
    if (control != page.now.current) {
        if (FamPage_HasTypedText(page) && !FamPage_CommitCurrent(page, false))
            return FamPage_FocusTo(page, page.now.current);
        FamPage_EnterField(page, control);
    }
    FamPage_UpdateStatus(page, true, true);
}

void FamPage_OnTyping(FamPage& page, int control) {
    if (page.loading || page.committing) return;
    // Text that is dropped into a field comes without the focus.
    if (control != page.now.current) Focus_Set(ControlOf(page, control));
    if (control != page.now.current) return;
    FamPage_RememberTyping(page);
    if (!IsNameField(control)) return;
    if (page.filled.behind.empty())
        FillSurname(page);
    else
        CheckFilled(page);
    if (!FamPage_PersonOf(page, control)) FamPage_UpdateEnables(page);
}
