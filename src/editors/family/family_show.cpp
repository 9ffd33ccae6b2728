// Who is on the page, and another family onto it.

#include <utility>

#include "editors/family/family_page_state.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "storage/indexes/name_index.h"
#include "storage/records/ind_record.h"
#include "texts/shared.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

// Where the user was on the page, and who was current for the other views then.
struct LastPlace {
    FamPageData page;
    RecordNo individual = 0;
};

// The fields show the family in page.now from here on.
void Enter(FamPage& page) {
    // page.now must be complete before this runs, as the field, the texts and the status are all
    // taken from it. The focus is merely posted and arrives when the fields are already loaded.
    page.typing.control = 0;
    FamPage_EnterField(page, page.now.current);
    FamPage_LoadFields(page);
    FamPage_FocusTo(page, page.now.current);
    FamPage_UpdateStatus(page, true, false);
}

// Whoever can't be saved right now can be shown all the same. The next step saves again, and tells what is
// wrong.
void EndAction(FamPage& page) {
    Error_Try([&] { FamPage_BeginAction(page, 0); });
}

}  // namespace

// ---- who and what ----

int FamPage_ChildCount(const FamPage& page) { return Family_ChildCount(FileOf(page), page.now.family); }

// With a marriage the rows scroll: first_row 4 and row 2 give the sixth child. Without one
// first_row plays no part, and row 0 is child 1.
RecordNo FamPage_ChildInRow(const FamPage& page, int row) {
    return Family_Child(FileOf(page), page.now.family,
                        page.now.family.marriage ? page.now.first_row + row : row + 1);
}

// Gives 0 for the marriage's own fields as well as for a place where nobody is.
RecordNo FamPage_PersonOf(const FamPage& page, int control) {
    switch (FamPage_Control(control).owner) {
        case PageOwner::Husband: return page.now.family.husband;
        case PageOwner::Wife: return page.now.family.wife;
        case PageOwner::Child: return FamPage_ChildInRow(page, RowOf(control));
        default: return 0;
    }
}

// The search goes from the focused field to the husband, the wife and at last the child in the top
// row, so the result is 0 only when none of these is there.
RecordNo FamPage_FocusedPerson(const FamPage& page) {
    const ShownFamily& family = page.now.family;
    for (const RecordNo person : {FamPage_PersonOf(page, page.now.current), family.husband, family.wife})
        if (person) return person;
    return FamPage_ChildInRow(page, 0);
}

// The third fact has no fixed field code. It is found in the file by its label, and callers have
// to expect 0.
FIELDCODE FamPage_Field(const FamPage& page, const PageControl& control) {
    if (control.field != ThirdFactDate && control.field != ThirdFactText) return control.field;
    return Field_IndFactByLabel(FileOf(page), String_Load(Text::Burial),
                                control.field == ThirdFactDate ? FactDate : FactText);
}

// The number in the result is 0 when there is no marriage or nobody in the control's place, so
// callers that need a record must test it.
RecordRef FamPage_RecordOf(const FamPage& page, const PageControl& control) {
    return control.owner == PageOwner::Marriage ? MrgRef(page.now.family.marriage)
                                                : IndRef(FamPage_PersonOf(page, control.id));
}

std::u16string FamPage_StoredText(const FamPage& page, const PageControl& control) {
    const FIELDCODE field = FamPage_Field(page, control);
    return field ? Rec_GetFieldText(FileOf(page), FamPage_RecordOf(page, control), field) : std::u16string();
}

void FamPage_MakeCurrent(FamPage& page) {
    page.owner.individual = FamPage_FocusedPerson(page);
    page.owner.marriage = page.now.family.marriage;
    // The individual is stored beside the page so that FamPage_ShowAsLeft can tell whether another
    // view has made somebody else current in the meantime.
    File_State<LastPlace>(FileOf(page)) = {page.now, page.owner.individual};
}

// ---- showing ----

void FamPage_Show(FamPage& page, const FamilyToShow& what) {
    const FamilyFile& file = FileOf(page);
    // Taken and reset in one go, so the wish to keep the ties holds for a single showing.
    const bool keep_ties = std::exchange(page.keep_ties, false);
    // Read now, because page.now.family is replaced further down.
    const ParentSide to_father = page.now.family.to_father;
    const ParentSide to_mother = page.now.family.to_mother;

    ShownFamily family;
    // A marriage that is given wins. An individual alone in the request gets the preferred
    // marriage, while one marked as alone gets none, even if there is one: individual 7 with alone
    // set leads to Family_OfPerson for 7.
    const RecordNo marriage = what.marriage || !what.individual || what.alone
                                  ? what.marriage
                                  : Rec_GetPrefMarriage(file, what.individual);
    if (marriage)
        family = Family_OfMarriage(file, marriage);
    else if (what.individual)
        family = Family_OfPerson(file, what.individual);
    else
        family.lone_child = what.child;
    if (keep_ties) {
        family.to_father = to_father;
        family.to_mother = to_mother;
    }

    // This needs the field the user is leaving, so it comes before page.now.current is changed.
    FastField_Learn(ControlOf(page, page.now.current));
    FamPage_DropTypedText(page);
    page.now.family = family;
    page.now.first_row = 1;
    // Somebody alone waits for a partner: there the typing goes on.
    const bool wife = what.individual && what.individual == family.wife;
    // A focus that is asked for goes first. Otherwise somebody shown with a family gets his own
    // name field: the wife hers, the husband his. Somebody alone gets the opposite one: for a lone
    // wife both sides of the comparison are true, which gives the husband's field.
    page.now.current = what.focus                              ? what.focus
                       : what.individual && what.alone != wife ? WifeName
                                                               : HusbandName;
    // Here the husband's presence alone decides, so this also covers a request with a child but no
    // individual, for which the line above chose the husband's field.
    if (what.alone && what.child && family.husband) page.now.current = WifeName;
    Enter(page);

    const RecordNo focused = FamPage_PersonOf(page, page.now.current);
    // The one asked for stays current for the other views, even when the focus is in the partner's
    // field.
    page.owner.individual = what.individual ? what.individual : focused ? focused : what.child;
    page.owner.marriage = marriage;
    if (!what.alone) EndAction(page);
}

void FamPage_ShowCurrent(FamPage& page) {
    AppState& owner = page.owner;
    const FamilyFile& file = FileOf(page);
    // The numbers may be out of date, as the records can have been deleted since. They are cleared
    // first, so that the steps below can take 0 to mean nobody.
    if (!Ind_IsInUse(file, owner.individual)) owner.individual = 0;
    if (!Mrg_IsMrg(file, owner.marriage)) owner.marriage = 0;
    // With nothing current the first person of the name index is shown, provided the file has
    // people.
    if (!owner.individual && !owner.marriage && Ind_GetCount(file) > 0)
        owner.individual = NameNdx_GetAt(file, 0).individual;
    RecordNo individual = owner.individual;
    // Somebody who is no partner in the marriage, such as one of its children, can't have the
    // focus in a partner's field. The husband takes his place, or nobody if there is none.
    if (owner.marriage && individual != Rec_GetWife(file, owner.marriage) &&
        individual != Rec_GetHusband(file, owner.marriage))
        individual = Rec_GetHusband(file, owner.marriage);
    FamPage_Show(page, {.marriage = owner.marriage, .individual = individual});
}

void FamPage_ShowAsLeft(FamPage& page) {
    const AppState& owner = page.owner;
    // A copy, because FamPage_MakeCurrent writes over the stored one.
    const LastPlace last = File_State<LastPlace>(FileOf(page));
    const ShownFamily& family = last.page.family;
    // The old place is good only while nothing has moved: a place was kept, the other views still
    // have the same individual and marriage, and the family in the file still has the same
    // members. Otherwise what is current now is shown.
    if (!last.page.current || last.individual != owner.individual || family.marriage != owner.marriage ||
        family != Family_AsStored(FileOf(page), family))
        return FamPage_ShowCurrent(page);
    page.now = last.page;
    FamPage_KeepInRows(page);
    Enter(page);
    EndAction(page);
}

void FamPage_GoToIndividual(FamPage& page, RecordNo individual, FIELDCODE field) {
    const FamilyFile& file = FileOf(page);
    // If the typed text can't be stored, the page stays where it is, and the history gets no
    // entry.
    if (!Ind_IsInUse(file, individual) || !FamPage_CommitCurrent(page)) return;
    const RecordNo marriage = Rec_GetPrefMarriage(file, individual);
    FamPage_AddToHistory(page, individual, marriage);
    // Worked out here just to learn whether the person is the wife, which decides between the two
    // sets of fields.
    const ShownFamily family =
        marriage ? Family_OfMarriage(file, marriage) : Family_OfPerson(file, individual);
    int focus = HusbandName;
    // The husband's fields serve as the pattern, and WifeOffset leads to the wife's: a birth place
    // of hers becomes BirthPlace + WifeOffset. A field that isn't among the four leaves the focus
    // on the name.
    for (const int id : {BirthDate, BirthPlace, DeathDate, DeathPlace})
        if (FamPage_Control(id).field == field) focus = id;
    FamPage_Show(page,
                 {.individual = individual, .focus = focus + (individual == family.wife ? WifeOffset : 0)});
}

void FamPage_GoToMarriage(FamPage& page, RecordNo marriage, FIELDCODE field, bool wife) {
    const FamilyFile& file = FileOf(page);
    if (!Mrg_IsMrg(file, marriage) || !FamPage_CommitCurrent(page)) return;
    int focus = field == MRG_LINE_0 ? MarriagePlace : MarriageDate;
    if (Rec_GetHusband(file, marriage) && Rec_GetWife(file, marriage)) focus = wife ? WifeName : HusbandName;
    FamPage_Show(page, {.marriage = marriage, .focus = focus});
}

void FamPage_Reload(FamPage& page) {
    // The copy allows one comparison to cover the family, the first row and the field, whichever
    // of them the next two lines change.
    const FamPageData before = page.now;
    page.now.family = Family_AsStored(FileOf(page), page.now.family);
    FamPage_KeepInRows(page);
    if (page.now != before) {
        // The text was meant for somebody who is gone.
        Edit_SetModified(ControlOf(page, before.current), false);
        // A changed page is entered like a new one, which moves the focus. An unchanged one just
        // gets its texts loaded, so that the user's place in it isn't disturbed.
        Enter(page);
    } else {
        FamPage_LoadFields(page);
        FamPage_UpdateStatus(page, true, false);  // it names relatives
    }
    FamPage_AttachWords(page, true);
    // Comes last, as it stores page.now as the place to return to.
    FamPage_MakeCurrent(page);
}
