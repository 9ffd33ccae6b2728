// What was typed, into the records.

#include "editors/family_page_state.h"
#include "editors/name_change.h"
#include "model/family_ops.h"
#include "model/field_questions_dialog.h"
#include "platform/base/error.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "storage/undo.h"
#include "viewkit/view_services.h"

namespace {

constexpr int NewHusband = 13, NewWife = 14, NewChild = 15;  // actions

void AddToHistory(FamPage& page, RecordNo individual) {
    View_Services().add_to_history(page.owner, 2, individual, page.now.family.marriage);
}

// A name typed where nobody is.
void MakePerson(FamPage& page, int control) {
    FamilyFile& file = FileOf(page);
    ShownFamily& family = page.now.family;
    if (control == HusbandName || control == WifeName) {
        const bool husband = control == HusbandName;
        FamPage_BeginAction(page, husband ? NewHusband : NewWife);
        AddToHistory(page, Family_AddPartner(file, family, husband));
        return;
    }
    FamPage_BeginAction(page, NewChild);
    const RecordNo child = Family_AddChild(file, family);
    const Window sex = ControlOf(page, control - ChildName + ChildSex);
    page.loading = true;
    Window_SetText(sex, Rec_GetFieldText(file, IndRef(child), IND_SEX));
    page.loading = false;
    AddToHistory(page, Family_Child(file, family, 1));
}

bool Store(FamPage& page, const PageControl& control, bool interactive) {
    FamilyFile& file = FileOf(page);
    const Window edit = ControlOf(page, control.id);
    const FIELDCODE field = FamPage_Field(page, control);
    const RecordRef record = control.owner == PageOwner::Marriage
                                 ? MrgRef(page.now.family.marriage)
                                 : IndRef(FamPage_PersonOf(page, control.id));
    if (!record.number || !field) return true;

    std::u16string text = Window_GetText(edit);
    if (field == IND_NAME &&
        !Name_MayReplace(file, record.number, text, page.now.family.marriage, page.window, interactive)) {
        // Without messages the text stays, and is asked about the next time.
        if (interactive) FamPage_LoadFields(page);
        return false;
    }
    DialogQuestions questions(file, page.window);
    const bool stored = Rec_SetFieldText(file, record, field, 0, text, interactive ? &questions : nullptr);
    if (stored && field == IND_SEX) Rec_FixMarriagesSexes(file, record.number);
    // Refused, the partners' fields show again what is stored; a child's keeps the text, to be corrected.
    if (stored || control.owner != PageOwner::Child) FamPage_LoadFields(page);
    return stored;
}

}  // namespace

bool FamPage_CommitField(FamPage& page, int id, bool interactive) {
    const PageControl& control = FamPage_Control(id);
    const Window edit = ControlOf(page, id);
    if (!page.owner.file || control.kind != PageControlKind::Edit || page.read_only) return true;
    if (page.committing) return false;
    if (!Edit_IsModified(edit)) return true;

    const bool makes_person = IsNameField(id) && !FamPage_PersonOf(page, id);
    if (makes_person && FamPage_FieldIsBlank(page, id)) {
        Edit_SetModified(edit, false);
        return true;
    }
    if (!makes_person && control.owner != PageOwner::Marriage && !FamPage_PersonOf(page, id)) return true;

    // Storing may begin an action of its own: another name, a fact of which nothing is left.
    const FamPageData before = page.now;
    struct Guard {
        FamPage& page;
        ~Guard() { page.committing = false; }
    } guard{page};
    page.committing = true;
    FamPage_EndUndone(page);
    if (makes_person) {
        try {
            MakePerson(page, id);
        } catch (const ProgramError& error) {
            if (error.code() != ErrorTooManyPeople) throw;
            ErrorClear();
            page.committing = false;
            FamPage_Undo(page);
            return false;
        }
    }
    const bool stored = Store(page, control, interactive && page.interactive && Task_IsActive());
    FamilyFile& file = FileOf(page);
    if (const int action = Undo_GetAction(file); action != page.action && action != 0) {
        FamPage_NameAction(page, action);
        page.before = before;
    }
    if (!stored) return false;
    Edit_SetModified(edit, false);

    // An action that can be taken back waits for the next one; the main window saves it meanwhile. Everything
    // else is on the disk from here on.
    if (Undo_GetAction(file) == 0 && Cache_IsChanged(&file)) Undo_BeginAction(file, 0);
    return true;
}

bool FamPage_CommitCurrent(FamPage& page, bool interactive) {
    return FamPage_CommitField(page, page.now.current, interactive);
}
