/*
 * Walks from one person to parents, spouses and children, makes their boxes, and then begins
 * further trees for those left over if they are wanted. Walk, AddParents, AddSpouses and
 * AddChildren call each other, while marks on people and families keep a family from being added
 * twice and so bring the walk to an end. Where a box stands is kept in two sequences, one of rows
 * and one from left to right, since later boxes may have to go between earlier ones. Only after
 * the walk do these become plain numbers.
 */
#include "charts/all_in_one/forest_build.h"

#include <algorithm>

#include "charts/all_in_one/deep_calls.h"
#include "charts/all_in_one/sequence.h"
#include "model/kin/family_links.h"
#include "platform/base/progress.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"

namespace {

// Goes in depth, parents before spouses before children.
class Builder {
  public:
    Builder(const FamilyFile& file, const ForestScope& scope) : file_(file), scope_(scope), census_(file) {}

    Forest Build(RecordNo root) {
        try {
            AddTree(root);
            // Counted now, because the walks of the other trees move both limits as well. From -2
            // to 1 there are 4.
            forest_.generations = lowest_ - highest_ + 1;
            // Number 0 stands for nobody. Whoever was reached from an earlier tree is placed by
            // now and begins none.
            for (RecordNo n = 1; scope_.unrelated && n < Ind_GetTableSize(file_); ++n)
                if (!census_.IsPlaced(n) && Ind_IsInUse(file_, n) && (scope_.solitary || HasRelatives(n)))
                    AddTree(n);
        } catch (const GivenUp&) {
            forest_.stopped = true;
        }
        for (ForestBox& box : boxes_) box.who.repeat = census_.RepeatNumber(box.who.individual);
        NumberRows();
        NumberPlaces();
        // boxes_ refers to what is moved out here, so a Builder can build only once.
        return std::move(forest_);
    }

  private:
    struct GivenUp {};  // ends the walk at once, however deep it is

    std::vector<ParentLink> ParentsToShow(RecordNo person) const {
        std::vector<ParentLink> links = Rec_GetParentLinks(file_, person);
        if (!scope_.step_families && !links.empty()) links.resize(1);
        return links;
    }
    // Goes by the same parents as the walk: somebody with relatives only through further parents
    // counts as solitary when those aren't shown. In the parents' family the person is one of the
    // children, so a sibling takes more than 1.
    bool HasRelatives(RecordNo person) const {
        const auto has_children = [&](RecordNo family, int more_than) {
            return Rec_GetChildCount(file_, family) > more_than;
        };
        return std::ranges::any_of(Rec_GetMarriages(file_, person),
                                   [&](RecordNo family) {
                                       return Rec_GetSpouse(file_, person, family) || has_children(family, 0);
                                   }) ||
               std::ranges::any_of(ParentsToShow(person), [&](const ParentLink& link) {
                   return Rec_GetSpouse(file_, 0, link.marriage) || has_children(link.marriage, 1);
               });
    }

    // The walk of one tree ends before the next begins. That keeps its boxes together in the
    // vector, as BoxesOf needs.
    void AddTree(RecordNo first) {
        const int box = Add(first, 0, 0, AddRow(Sequence::None), Sequence::None);
        forest_.trees.push_back(box);
        DeepCall_Run(Walk(box, 0));
    }

    // The first person's own generation counts: with `ancestors` at 3, generations 0, -1 and -2
    // pass, and -3 doesn't.
    bool IsInSight(int generation) const {
        return -generation < scope_.ancestors && generation < scope_.descendants;
    }
    // There are two ways to stop. A false lets the open calls return in turn and leaves `stopped`
    // unset; the exception drops them all, and Build sets it.
    bool MayGrow() {
        if (scope_.partly && census_.IsLarge()) return false;
        if (!census_.MayGrow()) throw GivenUp();
        return true;
    }

    // ---- people ----

    // Adds the relatives of a box, and the children of the family that led there.
    DeepCall Walk(int box, RecordNo family) {
        const RecordNo person = boxes_[box].who.individual;
        if (!MayGrow()) co_return;
        // The walk can come back to someone who isn't done yet, from a parent down to the child it
        // came up from. Families that are marked by then are passed over, and the inner call adds
        // what is left.
        if (person && !done_.Has(person)) {
            highest_ = std::min(highest_, boxes_[box].generation);
            lowest_ = std::max(lowest_, boxes_[box].generation);
            co_await AddParents(box);
            co_await AddSpouses(box);
            WaitBox(done_.Count(), Ind_GetCount(file_));
        }
        // Also for someone who is done, as this family's children may hang from another box than
        // the one walked before, and for a box of nobody, which has no other relatives.
        co_await AddChildren(box, family);
        if (person) done_.Set(person, true);
    }

    DeepCall AddParents(int box) {
        const RecordNo person = boxes_[box].who.individual;
        const int generation = boxes_[box].generation - 1;
        for (const ParentLink& link : ParentsToShow(person)) {
            const RecordNo family = link.marriage;
            if (shown_.Has(family)) continue;
            const RecordNo father = IsInSight(generation) ? Rec_GetHusband(file_, family) : 0;
            const RecordNo mother = IsInSight(generation) ? Rec_GetWife(file_, family) : 0;
            // Parents out of sight count as unknown. Then the family is only worth a box for the
            // sake of siblings: with 2 children a box of nobody joins them, with 1 there is
            // nothing to join.
            if (!father && !mother && Rec_GetChildCount(file_, family) < 2) continue;
            shown_.Set(family, true);

            // A box can hang from one parent only, so each further family gets another box of the
            // same person.
            const int child = boxes_[box].parent == NoBox ? box : AddSecondBox(box);
            const int first = AddAbove(child, father ? father : mother, family);
            const int last = father && mother ? AddSpouse(first, mother, family) : first;
            // Has to come before the walks: AddChildren looks for the child among these links and
            // would otherwise make another box.
            forest_.AddChild(last, child);
            if (last != first) co_await Walk(first, 0);
            co_await Walk(last, family);  // a father who has another box may not have led there
        }
    }

    DeepCall AddSpouses(int box) {
        const RecordNo person = boxes_[box].who.individual;
        const bool is_spouse = boxes_[box].partner != NoBox;
        if (is_spouse && !scope_.step_families) co_return;

        std::vector<RecordNo> families = Rec_GetMarriages(file_, person);
        auto reached_by = families.end();
        int own = box;
        // All spouses get their boxes before any of them is walked, so the group is complete
        // before their relatives are placed.
        for (auto family = families.begin(); family != families.end(); ++family) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, *family);
            if (shown_.Has(*family)) {
                reached_by = family;
            } else if (spouse || Rec_GetChildCount(file_, *family)) {
                shown_.Set(*family, true);
                // This box belongs to the partner's group. Further marriages need a group of their
                // own, around a second box that is made once, at the first of them.
                if (is_spouse && own == box) own = AddSecondBox(box);
                if (spouse) AddSpouse(own, spouse, *family);
            }
        }
        // The family that the walk came by goes first, and the others keep their order: 5, 7, 9
        // with 9 already shown become 9, 5, 7. If several were shown, the last of them counts.
        if (reached_by != families.end()) std::rotate(families.begin(), reached_by, reached_by + 1);
        // AddAbove gave the family to the parent it placed; with a spouse there, the spouse's box
        // carries it.
        if (boxes_[own].last_spouse != NoBox) boxes_[own].who.marriage = 0;

        for (const RecordNo family : families) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, family);
            if (!spouse) {
                co_await AddChildren(own, family);
                continue;
            }
            const int beside = FindSpouse(own, family);
            // Then the family isn't in this group: it was shown elsewhere, for instance where this
            // person is the spouse.
            if (beside == NoBox) continue;
            // The spouse's walk goes to parents and other marriages first, so this family's
            // children are added ahead of it. When the walk gets to them, the family is marked and
            // nothing is added.
            if (Rec_GetMarriageCount(file_, spouse) > 1) co_await AddChildren(beside, family);
            co_await Walk(beside, family);
        }
    }

    DeepCall AddChildren(int parent, RecordNo family) {
        const int generation = boxes_[parent].generation + 1;
        if (!family || with_children_.Has(family) || !IsInSight(generation)) co_return;
        with_children_.Set(family, true);

        // The walk may have come up from one of them.
        std::vector<RecordNo> children = Rec_GetChildren(file_, family);
        std::erase(children, 0);
        const auto known =
            std::ranges::find_if(children, [&](RecordNo child) { return FindChild(parent, child) != NoBox; });
        if (known != children.end()) {
            const int box = FindChild(parent, *known);
            // In family order the elder ones are put in before him: of 4, 6, 8 with 6 known, 4
            // gets its box here and 8 in the loop below. Otherwise he is walked first, and the
            // rest follow him.
            if (scope_.family_order) {
                if (known != children.begin()) {
                    // The elder ones go into the row below the parent. If that is his own, Lift
                    // puts a row in between, and his line then runs down past them at their right.
                    if (boxes_[box].row == RowBelow(parent)) Lift(box);
                    for (auto child = children.begin(); child != known; ++child)
                        forest_.AddChild(parent, Add(*child, 0, generation, RowBelow(parent), box), box);
                }
            } else {
                co_await Walk(box, 0);
                AddRow(RowBelow(parent));  // for the others: his relatives may fill his own
            }
        }
        for (const RecordNo child : children) {
            if (!MayGrow()) co_return;
            // Finds the known child, the elder ones made above, and a child that is listed twice.
            int box = FindChild(parent, child);
            if (box == NoBox) {
                box = AddBelow(parent, child);
                forest_.AddChild(parent, box);
            }
            co_await Walk(box, 0);
        }
    }

    int FindSpouse(int person, RecordNo family) const {
        int box = boxes_[person].last_spouse;
        while (box != NoBox && box != person && boxes_[box].who.marriage != family) box = boxes_[box].beside;
        return box == person ? NoBox : box;
    }
    int FindChild(int parent, RecordNo child) const {
        int box = boxes_[parent].first_child;
        while (box != NoBox && boxes_[box].who.individual != child) box = boxes_[box].younger;
        return box;
    }

    // ---- their boxes ----

    // `right`: the box or line that it comes before.
    int Add(RecordNo person, RecordNo marriage, int generation, int row, int right) {
        // The number in order_ is also the index in boxes_, so both may grow only here, together.
        const int box = order_.Insert(right);
        boxes_.push_back({.who = census_.AddBox(person, marriage), .generation = generation, .row = row});
        in_row_[row].push_back(box);
        return box;
    }
    int AddRightOf(int left, RecordNo person, RecordNo marriage) {
        return Add(person, marriage, boxes_[left].generation, boxes_[left].row, order_.Next(left));
    }

    // A marriage's facts stand in the spouse's box.
    int AddSpouse(int person, RecordNo spouse, RecordNo family) {
        // `beside` leads back through the group: if A has the spouses B and then C, C stands
        // beside B and B beside A, while both have A as partner.
        const int last = forest_.LastOfGroup(person), box = AddRightOf(last, spouse, family);
        boxes_[box].partner = person;
        boxes_[box].beside = last;
        boxes_[person].last_spouse = box;
        return box;
    }

    // For lines that the person's box has no side left for.
    int AddSecondBox(int of) {
        // Goes right of the whole group, whichever of its boxes `of` is, so that nothing gets
        // between a couple.
        const int partner = boxes_[of].partner;
        const int box =
            AddRightOf(forest_.LastOfGroup(partner == NoBox ? of : partner), boxes_[of].who.individual, 0);
        boxes_[box].same = of;
        return box;
    }

    int AddAbove(int child, RecordNo person, RecordNo marriage) {
        // Lift returns an empty row right above the child. In order_ the parent comes just before
        // the child, so no other box or line stands between them.
        const int row = Lift(child);
        return Add(person, marriage, boxes_[child].generation - 1, row, child);
    }

    // Left of all lines from and past those who stand right of the parent.
    int AddBelow(int parent, RecordNo person) {
        const int generation = boxes_[parent].generation + 1, below = RowBelow(parent);
        if (below == Sequence::None) return Add(person, 0, generation, AddRow(below), Sequence::None);

        // The new child has to stand left of this line. If the line ends in the row below, its box
        // gets a new row above it, and the line passes the child on its way down.
        const int line = NextLine(parent);
        if (line != NoBox) {
            if (boxes_[line].row == below) Lift(line);
        } else if (!scope_.family_order && EndsInLine(below)) {
            AddRow(below);
        }
        // `below` may be out of date by now, as Lift and AddRow put rows in between; hence the new
        // look.
        return Add(person, 0, generation, RowBelow(parent), line);
    }

    // ---- rows ----

    int AddRow(int below) {
        // in_row_ is indexed by the numbers that rows_ gives out, so both grow together. Such a
        // number tells nothing about the position; only rows_ knows that.
        in_row_.emplace_back();
        return rows_.Insert(below);
    }
    int RowBelow(int box) const { return rows_.Next(boxes_[box].row); }

    bool PassesRow(int line, int row) const {
        // Neither end counts: a line from row 2 to a box in row 5 passes 3 and 4.
        const ForestBox& own = boxes_[line];
        return own.parent != NoBox && rows_.Precedes(row, own.row) &&
               rows_.Precedes(boxes_[own.parent].row, row);
    }
    // Where the next line leads to that leaves the row of a box, or passes it, at the right of the box.
    int NextLine(int box) const {
        const int row = boxes_[box].row;
        // Goes to the right step by step, so the first hit is the nearest. Boxes of the row
        // without children have no line down and are skipped.
        for (int each = order_.Next(box); each != Sequence::None; each = order_.Next(each)) {
            if (boxes_[each].row == row && boxes_[each].first_child != NoBox) return boxes_[each].first_child;
            if (PassesRow(each, row)) return each;
        }
        return NoBox;
    }
    bool EndsInLine(int row) const {
        // Coming from the right end, the first box in the row or line through it decides. There
        // has to be one, or the search would run off the left end.
        int last = order_.Last();
        while (boxes_[last].row != row && !PassesRow(last, row)) last = order_.Previous(last);
        return boxes_[last].row != row;
    }

    // Makes room above a box, for its parents or for others of its generation. -> the row above it
    // Whoever rises fills the new row, so another one follows.
    int Lift(int box) {
        for (const int row = boxes_[box].row;;) {
            // Say A, B, C share a row, A is lifted, and B and C may rise: these two fill the first
            // new row. The second goes in between them and A, nobody is left to rise, and it is
            // returned empty.
            const int lifted = AddRow(row);
            const auto stays = [&](int each) { return !order_.Precedes(box, each) || !MayRise(each); };
            // The partition may mix up the boxes of a row, which doesn't matter: order_ alone
            // tells who stands left of whom.
            const auto rising = std::ranges::partition(in_row_[row], stays);
            if (rising.empty()) return lifted;
            for (const int each : rising) boxes_[each].row = lifted;
            in_row_[lifted].assign(rising.begin(), rising.end());
            in_row_[row].erase(rising.begin(), rising.end());
        }
    }

    // Those whose relatives are still to come.
    bool MayRise(int box) const {
        // A couple shares a row and children hang from it, so a box with either can't be moved by
        // itself. A parent above is no hindrance: the new row comes right above the old one, still
        // below the parent's.
        const ForestBox& own = boxes_[box];
        return own.who.individual && !done_.Has(own.who.individual) && own.partner == NoBox &&
               own.last_spouse == NoBox && own.first_child == NoBox;
    }

    // ---- when all are there ----

    void NumberRows() {
        // Turns rows numbered in order of creation into positions from the top. Each tree then
        // counts from its own top: 5 to 8 become 0 to 3. From here on a box's row no longer fits
        // rows_ or in_row_.
        std::vector<int> number(in_row_.size());
        int next = 0;
        for (int row = rows_.First(); row != Sequence::None; row = rows_.Next(row)) number[row] = next++;
        for (int tree = 0; tree < std::ssize(forest_.trees); ++tree) {
            int top = next;
            for (const int box : forest_.BoxesOf(tree)) top = std::min(top, number[boxes_[box].row]);
            for (const int box : forest_.BoxesOf(tree)) boxes_[box].row = number[boxes_[box].row] - top;
        }
    }
    void NumberPlaces() {
        // Counts on through all trees, so a tree's places needn't begin at 0; they only tell the
        // order.
        int next = 0;
        for (int box = order_.First(); box != Sequence::None; box = order_.Next(box))
            boxes_[box].place = next++;
    }

    const FamilyFile& file_;
    const ForestScope& scope_;
    ChartCensus census_;
    Forest forest_;
    std::vector<ForestBox>& boxes_ = forest_.boxes;
    Sequence rows_;                         // from the top down
    std::vector<std::vector<int>> in_row_;  // boxes
    // From left to right. Those of one row, and the lines that pass it, stand as they do here: the line to a
    // box where the box does.
    Sequence order_;
    int highest_ = 0, lowest_ = 0;  // generations
    MarkSet done_;                  // people whose relatives are all there
    MarkSet shown_;                 // families
    MarkSet with_children_;         // families
};

}  // namespace

ForestScope Forest_ReadScope(const FamilyFile& file, RecordNo style) {
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key); };
    ForestScope scope{.step_families = value(Opt::StepFamilies) != 0,
                      .family_order = value(Opt::FamilyOrder) != 0};
    // Limits and other trees exclude each other: with every tree shown, the generations keep their
    // defaults; otherwise `unrelated` and `solitary` stay false. `partly` isn't read from the
    // style.
    if (value(Opt::EveryTree)) {
        scope.unrelated = value(Opt::UnrelatedTrees) != 0;
        scope.solitary = value(Opt::SolitaryBoxes) != 0;
    } else {
        scope.ancestors = Chart_Generations(value(Opt::AncestorGenerations));
        scope.descendants = Chart_Generations(value(Opt::DescendantGenerations));
    }
    return scope;
}

Forest Forest_Build(const FamilyFile& file, RecordNo root, const ForestScope& scope) {
    return Builder(file, scope).Build(root);
}
