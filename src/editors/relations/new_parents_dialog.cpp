// New Parents: two for a child, or one beside the father or the mother that it has.

#include <array>

#include "editors/relations/parentage_combo.h"
#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_values.h"
#include "platform/base/text/direction.h"
#include "platform/ui/controls/controls.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

// The three choices must stay consecutive and in this order: OnClick tests them as a range, and
// Choice() turns them into an index, as 1033 - 1031 = 2 for NewMother.
constexpr int BothNew = 1031, NewFather = 1032, NewMother = 1033, ChildBox = 1034;
constexpr int FatherLabel = 1035, FatherCombo = 1036, FatherFixed = 1037, MotherLabel = 1038,
              MotherCombo = 1039, MotherFixed = 1040;

constexpr int Adopted = 2;

// On a button "&" marks a letter.
std::u16string ButtonName(const FamilyFile& file, RecordNo individual) {
    if (!individual) return u"?";
    std::u16string name = Rel_Name(file, individual);
    // Each "&" is doubled, so "A & B" becomes "A && B". The search goes on two places further, or
    // it would find the inserted sign again and never end.
    for (std::size_t at = name.find(u'&'); at != name.npos; at = name.find(u'&', at + 2))
        name.insert(at, 1, u'&');
    return name;
}

// The caller's NewParents is written only on OK; after Cancel it is as it was before.
class NewParentsDialog : public DialogObject {
  public:
    NewParentsDialog(const FamilyFile& file, RecordNo child, const ParentLink& current, NewParents& parents)
        : file_(file), child_(child), current_(current), parents_(parents) {}

  private:
    void OnOpen() override {
        const RecordNo father = Rec_GetHusband(file_, current_.marriage);
        const RecordNo mother = Rec_GetWife(file_, current_.marriage);
        // The text of each control is its own pattern, so it can be filled in only once, while the
        // dialog opens.
        Format(ChildBox, {ButtonName(file_, child_)});
        // The choice of a new father names the mother, since she is the one who stays, and the
        // other way round.
        Format(NewFather, {ButtonName(file_, mother)});
        Format(NewMother, {ButtonName(file_, father)});
        const auto describe = [this](int id, RecordNo parent, int parentage) {
            Format(id, {parent ? Rel_Name(file_, parent) : u"?",
                        FldValue_Text(ValueTable::Parentage, parentage)});
        };
        describe(FatherFixed, father, current_.father.parentage);
        describe(MotherFixed, mother, current_.mother.parentage);
        // Somebody must be there to stay, and the new couple is one more marriage for that parent:
        // with 99 the choice is disabled.
        Enable({NewFather}, mother && Rec_GetMarriageCount(file_, mother) < MostRelatives);
        Enable({NewMother}, father && Rec_GetMarriageCount(file_, father) < MostRelatives);
        SetOn(BothNew, true);
        Parentage_Fill(Item(FatherCombo), !Rec_GetFather(file_, child_, true));
        Parentage_Fill(Item(MotherCombo), !Rec_GetMother(file_, child_, true));
        // The combos must be filled by now, as only a row that exists can be selected.
        ShowChoice();
    }

    void Format(int id, const std::vector<TextArg>& arguments) const {
        SetText(id, Text_Sentence(Text(id), arguments));
    }

    std::size_t Choice() const { return static_cast<std::size_t>(choice_ - BothNew); }

    // Each side shows either the combo for a new parent or the fixed text for the one who stays.
    // The combos then get back what was last picked under this choice.
    void ShowChoice() const {
        const bool father = choice_ != NewMother, mother = choice_ != NewFather;
        Show({FatherLabel, FatherCombo}, father);
        Show({MotherLabel, MotherCombo}, mother);
        Show({FatherFixed}, !father);
        Show({MotherFixed}, !mother);
        Parentage_Select(Item(FatherCombo), to_father_[Choice()]);
        Parentage_Select(Item(MotherCombo), to_mother_[Choice()]);
    }

    void Store() const {
        // This replaces the whole structure, so nothing is left from what the caller passed in.
        // Both combos are read, also a hidden one, whose value is overwritten below.
        parents_ = {.to_father = {Parentage_Get(Item(FatherCombo), Adopted)},
                    .to_mother = {Parentage_Get(Item(MotherCombo), Adopted)}};
        // With two new parents no family is kept, so kept_from stays at its default.
        if (choice_ == BothNew) return;
        // Whoever stays keeps the tie.
        parents_.kept_from = current_.marriage;
        parents_.keep_mother = choice_ == NewFather;
        parents_.keep_father = choice_ == NewMother;
        if (parents_.keep_mother)
            parents_.to_mother = current_.mother;
        else
            parents_.to_father = current_.father;
    }

    void OnClick(int id) override {
        if (id >= BothNew && id <= NewMother) {
            choice_ = id;
            return ShowChoice();
        }
        // The combos are read before the dialog is ended.
        if (id == IDOK) Store();
        if (id == IDOK || id == IDCANCEL) End(id);
    }

    void OnNotice(int id, int notification) override {
        // What is picked is remembered for the current choice only, so going to another choice and
        // back doesn't lose it.
        if (notification != CBN_SELCHANGE) return;
        (id == FatherCombo ? to_father_ : to_mother_)[Choice()] = Parentage_Get(Item(id), Adopted);
    }

    // The file and the result are held by reference and must outlive the dialog; the current link
    // is a copy.
    const FamilyFile& file_;
    RecordNo child_;
    ParentLink current_;
    NewParents& parents_;
    int choice_ = BothNew;
    // For each choice: what the new parents are to the child.
    std::array<int, 3> to_father_{Adopted, ParentageStep, 0};
    // The order is BothNew, NewFather, NewMother. The 0 stands where the combo is hidden and the
    // current tie is used instead.
    std::array<int, 3> to_mother_{Adopted, 0, ParentageStep};
};

}  // namespace

bool RelDlg_NewParents(const FamilyFile& file, RecordNo individual, const ParentLink& current,
                       NewParents& parents, Window owner) {
    return NewParentsDialog(file, individual, current, parents).Run("VKWDLGNEWPARENTS", owner) == IDOK;
}
