// What was typed, into the records.

#include <utility>

#include "editors/editor_services.h"
#include "editors/family/family_page_state.h"
#include "editors/relations/name_checks.h"
#include "model/fields/field_questions_dialog.h"
#include "model/kin/family_ops.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "search/rules/error_dialogs.h"
#include "storage/pages/undo.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"

namespace {

// A name typed where nobody is.
void MakePerson(FamPage& page, int control, std::optional<UndoAction>& action) {
    FamilyFile& file = FileOf(page);
    ShownFamily& family = page.now.family;
    const int code = IsChildControl(control)  ? Undo::NewChild
                     : control == HusbandName ? Undo::NewHusband
                                              : Undo::NewWife;
    action.emplace(file, code);
    FamPage_NameAction(page, code);
    if (IsChildControl(control)) {
        Family_AddChild(file, family);
        FamPage_AddToHistory(page, Family_Child(file, family, 1), family.marriage);
    } else {
        const RecordNo partner = Family_AddPartner(file, family, control == HusbandName);
        FamPage_AddToHistory(page, partner, family.marriage);
    }
}

// A step that changes more than the field: with the old text alone not all would be as before. 0 for others.
int ActionOf(const FamPage& page, RecordRef record, FIELDCODE field, std::u16string_view text) {
    const FamilyFile& file = FileOf(page);
    const auto has_others = [&](RecordNo partner) {
        return partner && Rec_GetMarriageCount(file, partner) > 1;
    };
    switch (field) {
        case IND_NAME: return Rel_IsRename(file, record.number, text) ? Undo::RenamePerson : 0;
        case IND_SEX: return Rec_GetMarriageCount(file, record.number) ? Undo::Typing : 0;  // changes places
        case MRG_DATE_0:  // the partners' marriages stand in order
            return has_others(page.now.family.husband) || has_others(page.now.family.wife) ? Undo::Typing : 0;
        default: return 0;
    }
}

bool Store(FamPage& page, const PageControl& control, bool interactive) {
    FamilyFile& file = FileOf(page);
    const FIELDCODE field = FamPage_Field(page, control);
    const RecordRef record = FamPage_RecordOf(page, control);
    if (!record.number || !field) return true;

    // Storing may begin an action of its own: another name, a fact of which nothing is left.
    const int running = Undo_GetAction(file);
    std::u16string text = Window_GetText(ControlOf(page, control.id));
    if (field == IND_NAME) {
        const bool same_person = record.number == page.half_named && !FamPage_FieldIsBlank(page, control.id);
        const Rename how = same_person ? Rename::Allow : interactive ? Rename::Ask : Rename::Refuse;
        if (!Rel_ConfirmRename(page.window, file, record.number, page.now.family.marriage, text, how))
            return false;
    }
    std::optional<UndoAction> own_action;
    if (const int code = ActionOf(page, record, field, text)) own_action.emplace(file, code);
    DialogQuestions questions(file, page.window);
    FieldQuestions* const ask = interactive ? &questions : nullptr;
    const bool is_burial = control.field == ThirdFactDate || control.field == ThirdFactText;
    if (!(is_burial ? Rec_SetShownFactText(file, record, field, text, ask)
                    : Rec_SetFieldText(file, record, field, 0, text, ask))) {
        if (own_action) Undo_BeginAction(file, 0);
        return false;
    }
    if (field == IND_SEX) Rec_FixMarriagesSexes(file, record.number);
    if (const int action = Undo_GetAction(file); action != running) FamPage_NameAction(page, action);
    return true;
}

// Does the field go on showing what was typed, in place of what is stored?
bool KeepsText(const FamPage& page, const PageControl& control, bool stored, bool asked) {
    // Whoever has gone to another program, to look something up, goes on where he was: behind "New ".
    if (stored)
        return !Task_IsActive() &&
               Window_GetText(ControlOf(page, control.id)) != FamPage_StoredText(page, control);
    // What the user didn't correct he has given up; only a child's date or sex waits for another try.
    return !asked || (control.owner == PageOwner::Child && control.field != IND_NAME &&
                      !FamPage_FieldIsBlank(page, control.id));
}

void WarnAboutName(const FamPage& page, RecordNo person, const NameValue& before) {
    Rel_CheckSpouseSurname(page.window, FileOf(page), person, Name_GetPart(before, NameSurname));
    Rel_CheckGivenNames(page.window, FileOf(page), person, Name_GetPart(before, NameGiven));
}

// With every hundredth person.
void OfferContribution(const FamPage& page) {
    const std::uint32_t people = Ind_GetCount(FileOf(page));
    if (people % 100 == 0 && Editor_Services().offer_contribution(page.window, people))
        Window_PostMessage(page.owner.main_window, WM_COMMAND, CommandContribute);
}

bool Commit(FamPage& page, const PageControl& control, bool interactive) {
    FamilyFile& file = FileOf(page);
    const int id = control.id;
    const bool is_name = IsNameField(id);
    const bool makes_person = is_name && !FamPage_PersonOf(page, id) && !FamPage_FieldIsBlank(page, id);
    if (FamPage_RecordOf(page, control).number) FamPage_EndUndone(page);
    std::optional<UndoAction> making;  // with the name: nobody stays without one
    if (makes_person) MakePerson(page, id, making);
    const RecordNo person = FamPage_PersonOf(page, id);
    const NameValue name_before = is_name && person ? Ind_GetName(file, person) : NameValue();

    const bool stored = Store(page, control, interactive);
    if (making) making->Keep();
    page.refusal_told = !stored && interactive;
    const bool keeps_text = KeepsText(page, control, stored, interactive);
    if (!stored && !keeps_text) FamPage_RememberRefused(page, id);
    Edit_SetModified(ControlOf(page, id), keeps_text);
    FamPage_LoadFields(page);
    if (!stored) return false;
    if (Task_IsActive())
        FamPage_EnterField(page, page.now.current);
    else if (makes_person)
        page.half_named = person;
    if (makes_person) FamPage_MakeCurrent(page);

    // An action that can be taken back waits for the next one; the main window saves it meanwhile. Everything
    // else is on the disk from here on.
    if (Undo_GetAction(file) == 0 && Cache_IsChanged(&file)) Undo_BeginAction(file, 0);
    if (interactive && person && (is_name || control.field == IND_DATE_0) &&
        FamPage_CheckDuplicates(page, person))
        return true;
    if (interactive &&
        DataErr_CheckEntry(page.window, file, FamPage_RecordOf(page, control), FamPage_Field(page, control)))
        FamPage_LoadFields(page);
    if (interactive && is_name && person) WarnAboutName(page, person, name_before);
    if (interactive && makes_person) OfferContribution(page);
    return true;
}

}  // namespace

bool FamPage_CommitField(FamPage& page, int id, bool interactive) {
    const PageControl& control = FamPage_Control(id);
    if (!page.owner.file || control.kind != PageControlKind::Edit || page.read_only) return true;
    if (page.committing) return false;
    if (!Edit_IsModified(ControlOf(page, id))) return true;

    const PageFlag committing(page.committing);
    try {
        bool stored = false;
        Undo_StoreTyped(*page.owner.file, [&] {
            stored = Commit(page, control, interactive && page.interactive && Task_IsActive());
        });
        page.refused.Stored();
        return stored;
    } catch (const ProgramError& error) {
        if (page.refused.Stays(error, ControlOf(page, id))) return false;
        FamPage_DropTypedText(page);
        if (error.code() != ErrorTooManyPeople) throw;
        FamPage_Reload(page);
        return false;
    }
}

bool FamPage_CommitCurrent(FamPage& page, bool interactive) {
    return FamPage_CommitField(page, page.now.current, interactive);
}
