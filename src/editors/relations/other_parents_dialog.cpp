// Other Parents: all sets of parents that somebody has.

#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_values.h"
#include "model/kin/family_ops.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int ParentsList = 1004, PreferredFather = 1005, PreferredMother = 1006, CreateButton = 1007,
              PreferredLabel = 1008, MakePreferred = 1009, AndText = 1011;

// Sets of parents are counted from 1, rows of the list from 0. A newly preferred set is only
// marked in preferred_ while the dialog is open; Finish is what changes the records.
class OtherParentsDialog : public DialogObject {
  public:
    OtherParentsDialog(FamilyFile& file, RecordNo child, int position, bool read_only, bool can_create)
        : file_(file),
          child_(child),
          position_(position),
          read_only_(read_only),
          can_create_(can_create && !read_only) {}

    // The caller reads this after the dialog has ended. Cancel leaves it at its defaults.
    ParentsChoice choice;

  private:
    int Count() const { return Rec_GetParentsCount(file_, child_); }

    void OnOpen() override {
        ListBox_SetTabStops(Item(ParentsList), {10});
        ShowFamilies();
        // This must follow ShowFamilies, which puts back the selection it found, and at first
        // there is none. Position 1 is row 0.
        ListBox_SetSel(Item(ParentsList), position_ - 1);
        // The title is its own pattern, so the name can be put in only once.
        Window_SetText(window(), Text_Format(Window_GetText(window()), {Rel_Name(file_, child_)}));
        Enable({CreateButton}, can_create_ && Count() < MostRelatives);
        Enable({PreferredFather, PreferredMother, AndText, PreferredLabel, MakePreferred},
               !read_only_ && Count() > 0);
        Focus(ParentsList);
    }

    void ShowFamilies() const {
        const Window list = Item(ParentsList);
        // Clearing the list drops the selection, so it is read before and set again after.
        const int selected = ListBox_GetSel(list), count = Count();
        ListBox_Clear(list);
        int unnamed = 0;
        for (int i = 1; i <= count; ++i)
            ListBox_Add(list,
                        (i == preferred_ ? String_Load(Text::PreferredMark) : std::u16string()) + u"\t" +
                            Describe(Rec_GetParentLink(file_, child_, i), unnamed),
                        i);
        ListBox_SetSel(list, selected);
        const RecordNo family = count ? Rec_GetParents(file_, child_, preferred_) : 0;
        // A missing parent has two texts: unknown when there is a set of parents, and no father or
        // no mother when there is none at all.
        const auto name = [&](RecordNo parent, int missing) {
            return parent ? Rel_Name(file_, parent) : String_Load(count ? Text::UnknownParent : missing);
        };
        SetText(PreferredFather, name(family ? Rec_GetHusband(file_, family) : 0, Text::NoFather));
        SetText(PreferredMother, name(family ? Rec_GetWife(file_, family) : 0, Text::NoMother));
    }

    // Parents nobody knows by name are numbered.
    std::u16string Describe(const ParentLink& link, int& unnamed) const {
        const auto tie = [](const ParentSide& side) {
            return FldValue_Text(ValueTable::Parentage, side.parentage);
        };
        const RecordNo father = Rec_GetHusband(file_, link.marriage);
        const RecordNo mother = Rec_GetWife(file_, link.marriage);
        if (father && mother)
            return Rel_Text(Text::BothParents, {Rel_Name(file_, mother), tie(link.mother),
                                                Rel_Name(file_, father), tie(link.father)});
        if (father) return Rel_Text(Text::OneParent, {Rel_Name(file_, father), tie(link.father)});
        if (mother) return Rel_Text(Text::OneParent, {Rel_Name(file_, mother), tie(link.mother)});
        // The counter belongs to the caller and grows with each unnamed set, so the sets must be
        // described in ascending order. If only sets 2 and 4 are unnamed, they get the numbers 1
        // and 2.
        return Rel_Text(Text::UnnamedParents, {static_cast<long long>(++unnamed)});
    }

    // With a read-only file nothing is done, whatever was marked. Otherwise there is something to
    // do when another set than the first is preferred or new parents were asked for.
    void Finish() {
        choice.acts = !read_only_ && (preferred_ > 1 || choice.create);
        if (choice.acts) {
            // The undo action must exist before the records change, and its scope closes before
            // the dialog ends.
            const UndoAction action(file_, Undo::OtherParents);
            // Set 1 is the preferred one already, so moving it would change nothing.
            if (preferred_ > 1) Rec_MakeParentsFirst(file_, child_, preferred_);
        }
        End(IDOK);
    }

    void OnClick(int id) override {
        const int position = ListBox_GetSel(Item(ParentsList)) + 1;  // 0: none is selected
        switch (id) {
            case IDOK:
                // The family is looked up before Finish reorders the sets. With A, B, C, row B
                // selected and C preferred, the order becomes C, A, B, and position 2 would then
                // give A.
                if (position) choice.marriage = Rec_GetParents(file_, child_, position);
                return Finish();
            case IDCANCEL: return End(IDCANCEL);
            case MakePreferred:
                if (position) preferred_ = position;
                // Redrawing moves the mark and the names of the preferred parents. No record
                // changes yet, so Cancel drops it.
                return ShowFamilies();
            case CreateButton: {
                // Without a selected row the link is empty.
                const ParentLink link = position ? Rec_GetParentLink(file_, child_, position) : ParentLink{};
                choice.create = RelDlg_NewParents(file_, child_, link, choice.parents, window());
                // If the inner dialog is cancelled, this one stays open and create is false.
                if (choice.create) Finish();
            }
        }
    }

    void OnNotice(int id, int notification) override {
        if (id == ParentsList && notification == LBN_DBLCLK) OnClick(IDOK);
    }

    FamilyFile& file_;
    RecordNo child_;
    int position_;
    bool read_only_, can_create_;
    // Counted from 1. The first set is preferred when the dialog opens.
    int preferred_ = 1;
};

}  // namespace

ParentsChoice RelDlg_OtherParents(FamilyFile& file, RecordNo individual, int position, bool read_only,
                                  Window owner, bool can_create) {
    OtherParentsDialog dialog(file, individual, position, read_only, can_create);
    // How the dialog ended needn't be looked at: the defaults in the choice already tell of a
    // Cancel.
    dialog.Run("VKWDLGOTHERPARENTS", owner);
    return dialog.choice;
}
