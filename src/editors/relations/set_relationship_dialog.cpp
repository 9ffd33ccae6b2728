// Set Relationship: what a child is to the father and the mother of one family.

#include "editors/relations/parentage_combo.h"
#include "editors/relations/relatives_dialogs.h"
#include "texts/editors.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int Heading = 1063, FatherLabel = 1064, FatherCombo = 1066, MotherLabel = 1067, MotherCombo = 1069;

// Writes into the caller's ParentLink through a reference, so that link must outlive the dialog.
// The file is const here and stays as it is.
class SetRelationshipDialog : public DialogObject {
  public:
    SetRelationshipDialog(const FamilyFile& file, RecordNo child, ParentLink& link, bool with_siblings)
        : file_(file), child_(child), link_(link), with_siblings_(with_siblings) {}

  private:
    void OnOpen() override {
        SetText(Heading,
                Rel_Text(with_siblings_ ? Text::WithSiblings : Text::Alone, {Rel_Name(file_, child_)}));
        ShowSide(FatherLabel, FatherCombo, Rec_GetHusband(file_, link_.marriage),
                 Rec_GetFather(file_, child_, true), link_.father);
        ShowSide(MotherLabel, MotherCombo, Rec_GetWife(file_, link_.marriage),
                 Rec_GetMother(file_, child_, true), link_.mother);
    }

    // `natural` is the child's father or mother as the file has it, who may belong to another
    // family than the link's. Parentage_Fill gets true when that place is free or held by this
    // very parent. With natural 12 and parent 15 it gets false; with 12 and 12, or with natural 0,
    // true.
    void ShowSide(int label, int combo, RecordNo parent, RecordNo natural, const ParentSide& side) const {
        SetText(label, parent ? Rel_Text(Text::Parent, {Rel_Name(file_, parent)}) : Rel_Text(Text::NoParent));
        Enable({label, combo}, parent != 0);
        // Without a parent on this side the label says so, and the disabled combo is neither
        // filled nor selected.
        if (!parent) return;
        Parentage_Fill(Item(combo), !natural || natural == parent);
        Parentage_Select(Item(combo), side.parentage);
    }

    // The child is attached by now: however the dialog is left, what it shows holds.
    void OnClick(int id) override {
        if (id != IDOK && id != IDCANCEL) return;
        link_.father.parentage = Parentage_Get(Item(FatherCombo), link_.father.parentage);
        link_.mother.parentage = Parentage_Get(Item(MotherCombo), link_.mother.parentage);
        End(IDOK);
    }

    const FamilyFile& file_;
    RecordNo child_;
    ParentLink& link_;
    bool with_siblings_;
};

}  // namespace

ParentLink RelDlg_SetRelationship(Window owner, const FamilyFile& file, RecordNo child, ParentLink link,
                                  bool with_siblings) {
    // The result of Run isn't needed: OK and Cancel both write the combos' values into `link`,
    // this function's own copy, which is then returned.
    SetRelationshipDialog(file, child, link, with_siblings).Run("VKWDLGSETRELPARENTS", owner);
    return link;
}
