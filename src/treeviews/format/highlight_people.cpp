/*
 * Finds, offers and checks the two people whose relationship a chart highlights. The pair in the
 * style is used while its first person still exists; otherwise the root and a relative who suits
 * the chart's direction take its place. Choosing and checking both have the chart's window put a
 * temporary mark on the people it shows, and then list the marked people or look the pair up among
 * them. The mark is shared by the whole file, so ShownMarks clears it before and after, and two of
 * them must not be alive together.
 */
#include "treeviews/format/highlight_people.h"

#include "charts/all_in_one/all_in_one_view.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/index/people_index_dialog.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/treeviews.h"
#include "treeviews/format/format_common.h"

namespace {

constexpr int Married = 2;  // a marriage's kind

// Gives 0 for no person, a number beyond the table or a deleted record. The range is tested before
// the flag, so no flag is read outside the table.
RecordNo IfThere(const FamilyFile& file, RecordNo person) {
    return person && person <= Ind_GetTableSize(file) && !Ind_GetFlag(file, person, IND_DELETED) ? person : 0;
}

RecordNo FirstOf(std::initializer_list<RecordNo> people) {
    for (const RecordNo person : people)
        if (person) return person;
    return 0;
}

// Looks only at the first set of parents, and gives 0 for an only child.
RecordNo SiblingOf(const FamilyFile& file, RecordNo person) {
    if (Rec_GetParentsCount(file, person) > 0)
        for (const RecordNo child : Rec_GetChildren(file, Rec_GetParents(file, person, 1)))
            if (child != person) return child;
    return 0;
}

// Spouse and child count only if the view's primary marriage is of the kind Married. As parent,
// the natural father goes before the natural mother. 0 means that nobody fits.
RecordNo NearRelative(const ViewState& view, RecordNo person) {
    const FamilyFile& file = *view.owner->file;
    const RecordNo marriage = view.primary_marriage;
    const bool married = marriage && Mrg_GetKind(file, marriage) == Married;
    const std::vector<RecordNo> children =
        married ? Rec_GetChildren(file, marriage) : std::vector<RecordNo>();
    const RecordNo spouse = married ? Ind_GetPrefSpouse(file, person) : 0,
                   child = children.empty() ? 0 : children.front(),
                   parent = FirstOf({Rec_GetNaturalFather(file, person), Rec_GetNaturalMother(file, person)});
    // The candidates follow the chart's direction: a descendant chart is offered no parent, and
    // the charts left to the default, such as the ancestor tree, only a parent.
    switch (view.style_index) {
        case PermDescendantTree:
        case PermFanDescendant: return FirstOf({spouse, child});
        case PermHourglass:
        case PermFanBoth: return FirstOf({spouse, parent, child});
        case PermAllInOneTree: return FirstOf({spouse, parent, child, SiblingOf(file, person)});
        default: return parent;
    }
}

// The work mark, on everybody whom the chart shows.
class ShownMarks {
  public:
    // Marks left by earlier work would pass for shown people, so they go first. The message is
    // sent, not posted: the marks are set when the constructor ends.
    explicit ShownMarks(const ViewState& view) : file_(*view.owner->file) {
        Cache_ClearMarks(file_);
        Window_SendMessage(view.window, VIEW_MARK_SELECTED, IND_TEMP_1);
    }
    // This also runs after TreeStyles_CheckPair, which builds neither of the two lists.
    ~ShownMarks() {
        NameNdx_FreeMarkedList(file_, IndOrder::ByName);
        NameNdx_FreeMarkedList(file_, IndOrder::ByBirth);
        Cache_ClearMarks(file_);
    }
    // A copy would clear the marks at its end while the other object still counted on them.
    ShownMarks(const ShownMarks&) = delete;
    ShownMarks& operator=(const ShownMarks&) = delete;

    bool Has(RecordNo person) const { return person && Ind_GetFlag(file_, person, IND_TEMP_1); }

  private:
    FamilyFile& file_;
};

}  // namespace

HighlightPeople TreeStyles_DefaultInds(const ViewState& view) {
    const FamilyFile& file = *view.owner->file;
    const HighlightPeople stored{IfThere(file, view.Setting(Opt::RelationFrom)),
                                 IfThere(file, view.Setting(Opt::RelationTo))};
    const RecordNo root = IfThere(file, view.primary_individual);
    // A missing second person alone brings no replacement: a stored 12 with a deleted 30 gives 12
    // and 0.
    return stored.first || !root ? stored : HighlightPeople{root, NearRelative(view, root)};
}

RecordNo TreeStyles_ChooseInd(Window owner, const ViewState& view, RecordNo selected) {
    FamilyFile& file = *view.owner->file;
    // The marks must be set before the lists are built from them, and must last until the index
    // dialog has returned. As a local, this object sees to both.
    const ShownMarks marks(view);
    NameNdx_BuildMarkedList(file, IndOrder::ByName);
    NameNdx_BuildMarkedList(file, IndOrder::ByBirth);
    return IndIndex_Run(owner, file,
                        {.selected = selected, .list = IndList::Marked, .can_go_to_family = false})
        .individual;
}

bool TreeStyles_CheckPair(Window owner, const ViewState& view, HighlightPeople people) {
    // The inner function ends the life of the marks before the connection is tested and before a
    // message waits for the user.
    const bool shown = [&] {
        const ShownMarks marks(view);
        return marks.Has(people.first) && marks.Has(people.second);
    }();
    // An all-in-one tree can show people who aren't connected, so only there is the link tested.
    // The same person twice passes without the test.
    const bool sound = shown && (view.type != AllInOneTree || people.first == people.second ||
                                 AllInOne_AreConnected(view, people.first, people.second));
    if (!sound) MsgBox_Warning(owner, shown ? Text::NotConnected : Text::BothMustBeInTree);
    return sound;
}
