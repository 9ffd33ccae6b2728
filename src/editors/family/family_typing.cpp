// The focus, and what is being typed.

#include "editors/family/family_page_state.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "model/names/surname_forms.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "search/find/find_dialog.h"
#include "storage/file/preferences.h"

namespace {

NameValue NameOf(const FamilyFile& file, RecordNo person) {
    return person ? Ind_GetName(file, person) : NameValue();
}

// The first letter of a new child's name brings the surname along: of the first child, if the father is its
// own, else of the parents.
void FillSurname(FamPage& page) {
    const int control = page.now.current;
    const FamilyFile& file = FileOf(page);
    // The text put in below would come back as typing. While this flag is set FamPage_OnTyping
    // ignores it.
    const PageFlag loading(page.loading);
    // Once a surname has been filled in, further letters just have to be kept in step with it, and
    // nothing is chosen anew.
    if (page.filled.IsOn()) return page.filled.Follow(ControlOf(page, control));
    if (!IsChildControl(control) || !DBPrefsFillsSurname(&file)) return;
    // An inserted child is there before its name.
    const RecordNo child = FamPage_PersonOf(page, control);
    if (child && !Name_IsEmpty(Ind_GetName(file, child))) return;
    const RecordNo father = page.now.family.husband;
    RecordNo bearer = Family_Child(file, page.now.family, 1);
    // Counts as his also when the father or the first child is missing, since there is nothing to
    // contradict it.
    const bool is_his = !father || !bearer || Rec_GetNaturalFather(file, bearer) == father;
    // The parents serve when there is no first child, when the first child is the very one being
    // named, or when it has another father.
    if (!bearer || bearer == child || !is_his) bearer = Family_Partner(page.now.family);
    const NameValue his = NameOf(file, father), hers = NameOf(file, page.now.family.wife),
                    bearers = NameOf(file, bearer);
    // Kowalska's brother is Kowalski, but a child who is called Muller has brothers of that name.
    const std::u16string_view fathers = Name_GetPart(his, NameSurname),
                              surname = Name_GetPart(bearers, NameSurname);
    // Both parts are needed: equal names need no replacing, and names that are no forms of each
    // other leave the child's own in place.
    const bool is_other_form = Locale_StringCompare(fathers, surname, IgnoreCaseAndAccents) != 0 &&
                               Surname_IsFormOf(fathers, surname);
    page.filled.Begin(
        ControlOf(page, control), Name_GetSurname(is_other_form ? his : bearers),
        [his, hers](const std::u16string& words) { return Surname_IsOfChild(words, his, hers); });
}

}  // namespace

void FamPage_FocusTo(const FamPage& page, int control) {
    // While the program isn't the active one the focus is left alone.
    if (!Task_IsActive()) return;
    // With 1 as the last argument WM_NEXTDLGCTL takes the window itself as its target. As it is
    // posted, the focus moves after the present work is done.
    Window_PostMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(ControlOf(page, control)), 1);
}

// Changes just the page's record of the field; moving the focus is left to FamPage_FocusTo.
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
    // Only the marks are cleared. The words stay in the fields until they are loaded again, but
    // they no longer count as typed.
    for (const PageControl& control : FamPage_Controls())
        if (control.kind == PageControlKind::Edit) Edit_SetModified(ControlOf(page, control.id), false);
}

bool FamPage_FieldIsBlank(const FamPage& page, int control) {
    return String_Trim(Window_GetText(ControlOf(page, control))).empty();
}

void FamPage_PutText(FamPage& page, int control, std::u16string_view text) {
    const PageFlag loading(page.loading);
    Window_SetText(ControlOf(page, control), text);
    // Setting the text of an edit control clears its mark, so the mark is set afterwards. Without
    // it the text wouldn't count as typed.
    Edit_SetModified(ControlOf(page, control));
}

void FamPage_OnFocus(FamPage& page, int control) {
    if (control != page.now.current) {
        // The text belongs to the old field, so it is stored while page.now.current still names
        // that field. If that fails, the focus is sent back and the page hasn't moved.
        if (FamPage_HasTypedText(page) && !FamPage_CommitCurrent(page, false))
            return FamPage_FocusTo(page, page.now.current);
        FamPage_EnterField(page, control);
    }
    FamPage_UpdateStatus(page, true, true);
    Find_RefreshPage(page.owner, ControlOf(page, control));
}

void FamPage_OnTyping(FamPage& page, int control) {
    if (page.loading || page.committing) return;
    // Text that is dropped into a field comes without the focus.
    if (control != page.now.current) Focus_Set(ControlOf(page, control));
    // Moving the focus runs FamPage_OnFocus, which refuses when the old field can't be stored. The
    // field is therefore compared a second time.
    if (control != page.now.current) return;
    // Comes before FillSurname, which may add words the user didn't type.
    FamPage_RememberTyping(page);
    if (!IsNameField(control)) return;
    FillSurname(page);
    if (!FamPage_PersonOf(page, control)) FamPage_UpdateEnables(page);
}
