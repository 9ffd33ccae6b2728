// Title, other name, reference number, and what the individual is to the parents of one family.

#include "editors/more_about/field_page.h"
#include "editors/more_about/field_pages.h"
#include "editors/relations/parentage_combo.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_values.h"
#include "model/kin/family_ops.h"
#include "model/names/name_format.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/help.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"

namespace {

// The other name is completed from the words of IND_NAME, not from its own field.
constexpr PageField kFields[] = {
    {1097, IND_TITLE, TitleMaxLength, Tip::PersonalTitle},
    {1098, IND_AKA, NameMaxLength, Tip::Nickname, IND_NAME},
    {1099, IND_REF_NUM, 11, Tip::FilingNumber},
};
// These are no text fields: Load fills them itself, and OnControl stores them as soon as they are
// changed.
constexpr int CalendarBox = 1100, NameFormatCaption = 1108, NameFormatCombo = 1109;

// One parent's row of controls, with the texts for it. Father and mother go through the same code,
// and `father` picks the half of the ParentLink.
struct Side {
    bool father;
    int caption, combo, box;
    int nobody, has_natural, gives_up_natural;  // texts
};
// The father has to come first, as ControlOf takes index 0 for him.
constexpr Side kSides[] = {
    {true, 1102, 1103, 1104, Text::TheFather, Text::HasNaturalFather, Text::GivesUpNaturalFather},
    {false, 1105, 1106, 1107, Text::TheMother, Text::HasNaturalMother, Text::GivesUpNaturalMother}};

class Lineage : public FieldPage {
  public:
    explicit Lineage(MoreAbout& view) : FieldPage(view, "VKWDlgVWMALineage", kFields) {}

    // A child who was reached through one of its families shows that one.
    void Open() override {
        // Set before the base class opens the page, so that whatever is loaded there already shows
        // this family.
        parents_ = view_.app.marriage;
        FieldPage::Open();
    }

    void OnMenuCommand(int command) override {
        if (command != CommandOtherParents || !HasRecord()) return FieldPage::OnMenuCommand(command);
        // Asked before parents_ changes, since Link depends on it. The application's marriage
        // follows the choice only if it was the family shown here; another one, such as the
        // individual's own, is left alone.
        const bool is_current = view_.app.marriage == Link().marriage;
        const RecordNo shown = Link().marriage;
        const RecordNo chosen =
            RelDlg_OtherParents(File(), Person(), Position(), IsReadOnly(), window_, false).marriage;
        // Without a choice the family shown is kept by its record, because its position may have
        // changed in the dialog.
        parents_ = chosen ? chosen : shown;
        if (is_current) view_.app.marriage = parents_;
        Reload();
    }

    void UpdateMenu(Menu popup) override {
        FieldPage::UpdateMenu(popup);
        Menu_Enable(popup, CommandOtherParents, HasRecord() && Rec_GetParentsCount(File(), Person()) > 1);
    }

  private:
    // Choosing other preferred parents changes the positions: the family is remembered, not its number.
    int Position() const { return std::max(1, parents_ ? Rec_FindParents(File(), parents_, Person()) : 0); }
    // Without a record the link is empty: Parent then gives 0, and Load shows nobody on both
    // sides.
    ParentLink Link() const {
        return HasRecord() ? Rec_GetParentLink(File(), Person(), Position()) : ParentLink{};
    }
    RecordNo Parent(const Side& side) const {
        const RecordNo marriage = Link().marriage;
        return !marriage ? 0 : side.father ? Rec_GetHusband(File(), marriage) : Rec_GetWife(File(), marriage);
    }
    ParentSide Tie(const Side& side) const { return side.father ? Link().father : Link().mother; }

    void SetUp() override {
        FieldPage::SetUp();
        SetTip(CalendarBox, Tip::Calendar);
        SetTip(NameFormatCombo, Tip::NameFormat);
        // Load selects an entry by the stored number, and OnControl stores the selected index. The
        // entries must therefore stay in the order of the stored values.
        for (int format = WifeWithSurname; format <= WifeKeepsName; ++format)
            Combo_Add(Item(NameFormatCombo), FldValue_Text(ValueTable::NameFormat, format));
        for (const Side& side : kSides) {
            Parentage_Fill(Item(side.combo), true);
            SetTip(side.combo, Tip::Parentage);
            SetTip(side.box, Tip::LeaveOut);
        }
    }

    void Load() override {
        FieldPage::Load();
        const FamilyFile& file = File();
        const bool there = HasRecord(), writable = !IsReadOnly();
        // The box shows the opposite of the flag: it is checked for who is not in the calendar.
        // OnControl turns it round again.
        Dialog_Check(window_, CalendarBox, there && !Ind_GetFlag(file, Person(), IND_IN_CALENDAR));
        Enable(CalendarBox, writable);

        const bool woman = there && Ind_GetSex(file, Person()) == SexFemale;
        // Stays 0 for anybody but a woman with a marriage, which disables the choice of a name
        // format. It is also disabled if that marriage gives no surname.
        const RecordNo marriage = woman ? Rec_GetPrefMarriage(file, Person()) : 0;
        if (woman) Combo_SetSel(Item(NameFormatCombo), Ind_GetNumber(file, Person(), IND_NAME_FMT));
        for (const int id : {NameFormatCaption, NameFormatCombo}) {
            SetVisible(id, woman);
            Enable(id, writable && marriage && Mrg_GivesSurname(file, marriage));
        }

        for (const Side& side : kSides) {
            const RecordNo parent = Parent(side);
            SetField(side.caption, Rel_Text(Text::RelationshipWith,
                                            {parent ? Rel_Name(file, parent) : Rel_Text(side.nobody)}));
            // Without a parent nothing is selected and the box is unchecked, so no tie of somebody
            // else stays in sight.
            Parentage_Select(Item(side.combo), parent ? Tie(side).parentage : -1);
            Dialog_Check(window_, side.box, parent && Tie(side).left_out);
            Enable(side.caption, parent != 0);
            // In a read-only file these are disabled while the caption of an existing parent is
            // not.
            for (const int id : {side.combo, side.box}) Enable(id, parent && writable);
        }
    }

    int ControlOf(FIELDCODE code) const override {
        if (code == IND_IN_CALENDAR) return CalendarBox;
        if (code != SRCH_PARENTAGE) return FieldPage::ControlOf(code);
        // What was found may concern either parent; the user lands on the father's list, or on the
        // mother's if the family has no father.
        return kSides[Parent(kSides[0]) ? 0 : 1].combo;
    }

    // By birth everybody has one father and one mother, and giving one up is seldom meant.
    bool MayChange(const Side& side, int parentage) const {
        // The natural parent can belong to another family than the one shown, hence the comparison
        // with the parent on this side.
        const RecordNo natural =
            side.father ? Rec_GetFather(File(), Person(), true) : Rec_GetMother(File(), Person(), true);
        const bool is_natural = natural == Parent(side);
        // Nothing to ask if there is no natural parent yet, if the natural one stays natural, or
        // if another stays something else. What remains is giving up the natural parent, which the
        // user must confirm, or making a second one natural, which is refused.
        if (!natural || is_natural == (parentage == ParentageNatural)) return true;
        const std::vector<TextArg> names{Rel_Name(File(), natural), Rel_Name(File(), Person())};
        if (is_natural)
            return MsgBox_StringId(window_, side.gives_up_natural, MB_YESNO | MB_ICONEXCLAMATION, {},
                                   names) == IDYES;
        MsgBox_StringId(window_, side.has_natural, MB_OK | MB_ICONINFORMATION, {}, names);
        return false;
    }

    void StoreTie(const Side& side) {
        const ParentSide before = Tie(side);
        const ParentSide tie{Parentage_Get(Item(side.combo), before.parentage),
                             Dialog_IsChecked(window_, side.box) != 0};
        // Leaves before the undo action is made, so neither an unchanged nor a refused tie leaves
        // an empty step in Undo. If only the box has changed, parentage is equal and MayChange
        // isn't asked.
        if (tie == before || (tie.parentage != before.parentage && !MayChange(side, tie.parentage))) return;
        // The whole link is read again and one half replaced, which keeps the tie to the other
        // parent as it was.
        ParentLink link = Link();
        (side.father ? link.father : link.mother) = tie;
        // Covers both calls below, so that the link and what is synchronised with it are undone
        // together.
        const UndoAction action(File(), Undo::Lineage);
        Rec_SetParentLink(File(), Person(), Position(), link);
        Rec_SyncParentLinks(File(), Person(), Position(), side.father);
    }

    void OnControl(int id, int notification) override {
        if (notification != BN_CLICKED && notification != CBN_SELCHANGE) return;
        // Goes through Storing because MayChange can put up a message box, and nothing else may be
        // stored meanwhile. It also keeps a read-only file unchanged.
        Storing([&](bool) {
            // Only for the two controls stored right here. StoreTie makes its own action, once it
            // is sure that there is something to store.
            if (id == CalendarBox || id == NameFormatCombo) Undo_BeginAction(File(), Undo::Lineage);
            if (id == CalendarBox)
                Ind_SetFlag(File(), Person(), IND_IN_CALENDAR, !Dialog_IsChecked(window_, id));
            if (id == NameFormatCombo) Ind_SetNumber(File(), Person(), IND_NAME_FMT, Combo_GetSel(Item(id)));
            for (const Side& side : kSides)
                if (id == side.combo || id == side.box) StoreTie(side);
            return true;
        });
        // Also after a refusal: the list then goes back to the stored parentage instead of showing
        // what wasn't accepted.
        Refresh();
    }

    RecordNo parents_ = 0;  // if it is none of the individual's, the preferred parents are shown
};

}  // namespace

std::unique_ptr<AboutPage> LineagePage_Make(MoreAbout& view) { return std::make_unique<Lineage>(view); }
