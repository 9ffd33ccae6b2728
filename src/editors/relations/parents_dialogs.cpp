// Other Parents, and the new parents that can be asked for there.

#include <algorithm>
#include <array>
#include <vector>

#include "editors/relations/parentage_combo.h"
#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/pages/undo.h"

namespace {

constexpr int NewParentsAction = 55;

std::u16string Word(int parentage, ValueForm form = ValueForm::Long) {
    return FldValue_Text(ValueTable::Parentage, parentage, form);
}

// ---- new parents ----

constexpr int BothNew = 1031, NewFather = 1032, NewMother = 1033, ChildBox = 1034;
constexpr int FatherLabel = 1035, FatherCombo = 1036, FatherFixed = 1037, MotherLabel = 1038,
              MotherCombo = 1039, MotherFixed = 1040;

// Also the value that is stored when a combo has nothing selected.
constexpr int Adopted = 2;

// Lives on the stack of RelDlg_NewParents while the box is open, and the dialog procedure reaches
// it through a pointer kept in the window. It is set up by the order of its fields, so the first
// four must stay as they are.
struct NewParentsDialog {
    const FamilyFile& file;
    RecordNo individual;
    ParentLink current;
    // Belongs to the caller, and is written only by StoreNewParents on OK.
    NewParents& parents;
    int choice = BothNew;
    // For each choice: what the new parents are to the child. Whoever stays keeps the tie.
    std::array<int, 3> father{Adopted, ParentageStep, 0};
    // The index is the choice minus BothNew. With NewFather, index 1, the mother's 0 goes to a
    // hidden combo and is never stored, since her current tie is taken.
    std::array<int, 3> mother{Adopted, 0, ParentageStep};
};

// Called when the dialog opens and after each change of the choice. For each parent either the
// label and combo are visible or the fixed text, never both.
void ShowChoice(Window window, const NewParentsDialog& dialog) {
    const auto show = [window](int id, bool on) {
        Window_Show(Dialog_Item(window, id), on ? SW_SHOW : SW_HIDE);
    };
    const bool father = dialog.choice != NewMother;
    const bool mother = dialog.choice != NewFather;
    for (const int id : {FatherLabel, FatherCombo}) show(id, father);
    for (const int id : {MotherLabel, MotherCombo}) show(id, mother);
    show(FatherFixed, !father);
    show(MotherFixed, !mother);
    // This relies on consecutive numbers for the three choices: NewMother gives 1033 - 1031 = 2,
    // the last entry of each array.
    const auto choice = static_cast<std::size_t>(dialog.choice - BothNew);
    // This brings back what was picked earlier under the same choice. A value that the combo
    // doesn't offer leaves it without a selection.
    Parentage_Select(Dialog_Item(window, FatherCombo), dialog.father[choice]);
    Parentage_Select(Dialog_Item(window, MotherCombo), dialog.mother[choice]);
}

// On a button "&" marks a letter.
std::u16string ButtonName(const FamilyFile& file, RecordNo individual) {
    // A question mark fills the gap where no parent is known, so the text of the button stays
    // complete.
    if (!individual) return u"?";
    std::u16string name = Rel_Name(file, individual);
    // Doubling the sign makes it show as a plain "&". The step of two passes over the pair just
    // made; a step of one would meet the second sign and go on forever.
    for (std::size_t at = name.find(u'&'); at != name.npos; at = name.find(u'&', at + 2))
        name.insert(at, 1, u'&');
    return name;
}

void OpenNewParents(Window window, const NewParentsDialog& dialog) {
    const FamilyFile& file = dialog.file;
    const RecordNo father = Rec_GetHusband(file, dialog.current.marriage);
    const RecordNo mother = Rec_GetWife(file, dialog.current.marriage);
    // The pattern is read from the control and overwritten by the result, so a second call for the
    // same control would find no places left to fill.
    const auto format = [window](int id, std::vector<TextArg> arguments) {
        Dialog_SetItemText(window, id, Text_Format(Dialog_GetItemText(window, id), arguments));
    };
    format(ChildBox, {ButtonName(file, dialog.individual)});
    // Each of these two buttons names the parent who stays beside the new one: the mother for a
    // new father, the father for a new mother.
    format(NewFather, {ButtonName(file, mother)});
    format(NewMother, {ButtonName(file, father)});
    format(FatherFixed, {father ? Rel_Name(file, father) : u"?", Word(dialog.current.father.parentage)});
    format(MotherFixed, {mother ? Rel_Name(file, mother) : u"?", Word(dialog.current.mother.parentage)});
    // A new partner means one more marriage for the parent who stays. With 98 there is room for
    // the last one, with 99 the choice is disabled.
    Window_Enable(Dialog_Item(window, NewFather),
                  mother && Rec_GetMarriageCount(file, mother) < MostRelatives);
    Window_Enable(Dialog_Item(window, NewMother),
                  father && Rec_GetMarriageCount(file, father) < MostRelatives);
    Dialog_Check(window, BothNew, 1);
    // The natural tie is offered only when the child has no such father yet, and the same goes for
    // the mother below.
    Parentage_Fill(Dialog_Item(window, FatherCombo), !Rec_GetFather(file, dialog.individual, true));
    Parentage_Fill(Dialog_Item(window, MotherCombo), !Rec_GetMother(file, dialog.individual, true));
    // Comes last, because it selects rows in the combos that were filled just before.
    ShowChoice(window, dialog);
}

// Must run while the dialog's controls still exist, as it reads the combos.
void StoreNewParents(Window window, NewParentsDialog& dialog) {
    const auto chosen = [window](int id) -> ParentSide {
        return {Parentage_Get(Dialog_Item(window, id), Adopted), false};
    };
    NewParents& parents = dialog.parents;
    // The whole structure is replaced, so the keep marks and kept_from start from their defaults.
    // What a hidden combo gives is overwritten below.
    parents = {.to_father = chosen(FatherCombo), .to_mother = chosen(MotherCombo)};
    // Two new parents keep nobody, and so no family either.
    if (dialog.choice == BothNew) return;
    parents.kept_from = dialog.current.marriage;
    // BothNew has left already, so the other branch can only be NewMother. Whoever is kept has the
    // tie copied from the current link, not from the combo.
    if (dialog.choice == NewFather) {
        parents.keep_mother = true;
        parents.to_mother = dialog.current.mother;
    } else {
        parents.keep_father = true;
        parents.to_father = dialog.current.father;
    }
}

LResult NewParentsProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // The pointer is stored first, as all later messages get their state from the window.
        Window_SetLong(window, SLOT_USER, lParam);
        OpenNewParents(window, *FromParam<NewParentsDialog>(lParam));
    }
    // Windows sends some messages before WM_INITDIALOG, when no pointer is stored yet. That is why
    // the branches below test it.
    auto* dialog = FromParam<NewParentsDialog>(Window_GetLong(window, SLOT_USER));
    if (message == WM_COMMAND && HiWord(wParam) == CBN_SELCHANGE && dialog) {
        const int id = LoWord(wParam);
        const Window combo = Dialog_Item(window, id);
        // A change of the selection means that a row is selected, so its data can be read without
        // a fallback.
        const int parentage = static_cast<int>(Combo_GetData(combo, Combo_GetSel(combo)));
        (id == FatherCombo ? dialog->father
                           : dialog->mother)[static_cast<std::size_t>(dialog->choice - BothNew)] = parentage;
        return 0;
    }
    // Escape arrives here too: Windows reports it as a click on IDCANCEL.
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED && dialog) {
        const int id = LoWord(wParam);
        switch (id) {
            case BothNew:
            case NewFather:
            case NewMother:
                dialog->choice = id;
                ShowChoice(window, *dialog);
                return 0;
            // OK stores and then goes on to the shared end, where the comparison gives 1 for OK
            // and 0 for Cancel.
            case IDOK: StoreNewParents(window, *dialog); [[fallthrough]];
            case IDCANCEL: Dialog_End(window, id == IDOK); return 0;
        }
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

// ---- other parents ----

constexpr int ParentsList = 1004, PreferredFather = 1005, PreferredMother = 1006, CreateButton = 1007,
              PreferredLabel = 1008, MakePreferred = 1009, AndText = 1011;
// These are numbers of texts, not of controls. 1005 and 1006 are also controls above, but the two
// kinds are never looked up in the same place.
constexpr int NoFatherText = 1005, NoMotherText = 1006, UnknownParent = 4221;
constexpr int UnnamedParents = 4218, BothParents = 4219, OneParent = 4220, PreferredMark = 4119;

// State of the box, shared by its procedure and the helpers below. It is filled by position in
// RelDlg_OtherParents, so the order of the fields matters.
struct ParentsDialog {
    FamilyFile& file;
    RecordNo individual;
    // The position to select at first, counted from 1. Later the selection is read from the list
    // itself.
    int selected;
    bool read_only;
    bool can_create;
    // Counted from 1. It is only a mark until EndParents moves that set to the front.
    int preferred = 1;
    // Returned to the caller as it stands when the box closes.
    ParentsChoice choice;
};

std::u16string Describe(const ParentsDialog& dialog, int position) {
    const FamilyFile& file = dialog.file;
    int unnamed = 0;
    // The number of an unnamed set is found by counting from the first set each time, so any
    // position can be described on its own. If sets 1 and 3 have neither father nor mother, set 3
    // is called number 2.
    for (int i = 1; i <= position; ++i) {
        const RecordNo family = Rec_GetParents(file, dialog.individual, i);
        if (!Rec_GetHusband(file, family) && !Rec_GetWife(file, family)) ++unnamed;
    }
    const ParentLink link = Rec_GetParentLink(file, dialog.individual, position);
    const RecordNo father = Rec_GetHusband(file, link.marriage);
    const RecordNo mother = Rec_GetWife(file, link.marriage);
    if (father && mother)
        return Text_Format(String_Load(BothParents), {Rel_Name(file, mother), Word(link.mother.parentage),
                                                      Rel_Name(file, father), Word(link.father.parentage)});
    // Exactly one of the two is known here, so the name and the tie must be taken from the same
    // side.
    if (father || mother)
        return Text_Format(String_Load(OneParent),
                           {Rel_Name(file, father ? father : mother),
                            Word(father ? link.father.parentage : link.mother.parentage)});
    return Text_Format(String_Load(UnnamedParents), {static_cast<long long>(unnamed)});
}

// Called again whenever another set becomes preferred, as the mark in front of the row and the two
// names beside the list change together.
void FillList(Window window, const ParentsDialog& dialog) {
    const FamilyFile& file = dialog.file;
    const Window list = Dialog_Item(window, ParentsList);
    // Must be read before the list is cleared, or the user's selection would be lost.
    const int selected = ListBox_GetSel(list);
    const int count = Rec_GetParentsCount(file, dialog.individual);
    ListBox_Clear(list);
    for (int i = 1; i <= count; ++i)
        ListBox_Add(list,
                    (i == dialog.preferred ? String_Load(PreferredMark) : std::u16string()) + u"\t" +
                        Describe(dialog, i),
                    i);
    ListBox_SetSel(list, selected);
    // Without any set there is no family to ask about, and 0 leads to the texts for a missing
    // parent.
    const RecordNo family = count ? Rec_GetParents(file, dialog.individual, dialog.preferred) : 0;
    const auto name = [&](RecordNo parent, int missing) {
        // One parent missing from an existing set is unknown; with no sets at all the text says
        // that there is no father or no mother.
        return parent ? Rel_Name(file, parent) : String_Load(count ? UnknownParent : missing);
    };
    Dialog_SetItemText(window, PreferredFather,
                       name(family ? Rec_GetHusband(file, family) : 0, NoFatherText));
    Dialog_SetItemText(window, PreferredMother, name(family ? Rec_GetWife(file, family) : 0, NoMotherText));
}

void OpenParents(Window window, const ParentsDialog& dialog) {
    const Window list = Dialog_Item(window, ParentsList);
    ListBox_SetTabStops(list, {10});
    FillList(window, dialog);
    // FillList has just put back an empty selection, so the wanted row is set after it. The list
    // counts from 0, hence the 1 less.
    ListBox_SetSel(list, dialog.selected - 1);
    // Like the other patterns, the title can be filled in only once.
    Window_SetText(window, Text_Format(Window_GetText(window), {Rel_Name(dialog.file, dialog.individual)}));
    const int count = Rec_GetParentsCount(dialog.file, dialog.individual);
    // A child with 99 sets of parents can't get another.
    Window_Enable(Dialog_Item(window, CreateButton),
                  dialog.can_create && !dialog.read_only && count < MostRelatives);
    for (const int id : {PreferredFather, PreferredMother, AndText, PreferredLabel, MakePreferred})
        Window_Enable(Dialog_Item(window, id), !dialog.read_only && count > 0);
}

// The common end for OK, a double click and new parents. Cancel doesn't come here, so a marked set
// is then forgotten.
void EndParents(Window window, ParentsDialog& dialog) {
    // If the first set is still the preferred one, no undo action is begun and no record is
    // touched.
    if (!dialog.read_only && dialog.preferred > 1) {
        // The action must begin before the change, so that the change belongs to it.
        Undo_BeginAction(dialog.file, NewParentsAction);
        Rec_MakeParentsFirst(dialog.file, dialog.individual, dialog.preferred);
    }
    Dialog_End(window, 1);
}

LResult ParentsProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        OpenParents(window, *FromParam<ParentsDialog>(lParam));
    }
    auto* dialog = FromParam<ParentsDialog>(Window_GetLong(window, SLOT_USER));
    // Until the pointer is stored, commands go to the default procedure as well.
    if (message != WM_COMMAND || !dialog) return VkwDlg_DefWndProc(window, message, wParam, lParam);
    const int id = LoWord(wParam);
    const int what = HiWord(wParam);
    // The row is -1 when nothing is selected, so each use below has to test it before adding 1.
    const int row = ListBox_GetSel(Dialog_Item(window, ParentsList));
    if ((id == ParentsList && what == LBN_DBLCLK) || (id == IDOK && what == BN_CLICKED)) {
        // Asked for before EndParents, which may reorder the sets. If the second of two is
        // selected and also preferred, it is at position 1 afterwards, and position 2 would name
        // the other family.
        if (row >= 0) dialog->choice.marriage = Rec_GetParents(dialog->file, dialog->individual, row + 1);
        EndParents(window, *dialog);
        return 0;
    }
    if (what == BN_CLICKED) switch (id) {
            case IDCANCEL: Dialog_End(window, 0); return 0;
            case MakePreferred:
                if (row >= 0) {
                    // Only the mark moves here. The list keeps its order until the box ends.
                    dialog->preferred = row + 1;
                    FillList(window, *dialog);
                }
                return 0;
            case CreateButton: {
                // The link of the selected row tells the next dialog who may stay. With no row
                // selected an empty link is passed.
                const ParentLink link =
                    row >= 0 ? Rec_GetParentLink(dialog->file, dialog->individual, row + 1) : ParentLink{};
                // When the user gives up there, this box stays open and nothing in the choice has
                // changed.
                if (!RelDlg_NewParents(dialog->file, dialog->individual, link, dialog->choice.parents,
                                       window))
                    return 0;
                // Tells the caller that choice.parents holds an answer. The parents aren't created
                // here.
                dialog->choice.create = true;
                EndParents(window, *dialog);
                return 0;
            }
        }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

ParentsChoice RelDlg_OtherParents(FamilyFile& file, RecordNo individual, int position, bool read_only,
                                  Window owner, bool can_create) {
    ParentsDialog dialog{file, individual, position, read_only, can_create, 1, {}};
    // The result of the box isn't needed, as after Cancel the choice still has its initial values.
    VkwDlg_Box(Label(793), owner, ParentsProc, AsParam(&dialog));
    return dialog.choice;
}

bool RelDlg_NewParents(const FamilyFile& file, RecordNo individual, const ParentLink& current,
                       NewParents& parents, Window owner) {
    NewParentsDialog dialog{file, individual, current, parents};
    // Only OK ends the box with 1, so any other ending counts as giving up, and `parents` is then
    // unchanged.
    return VkwDlg_Box(Label(794), owner, NewParentsProc, AsParam(&dialog)) == 1;
}
