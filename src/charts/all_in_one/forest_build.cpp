#include "charts/all_in_one/forest_build.h"

#include <algorithm>

#include "charts/all_in_one/deep_calls.h"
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
            forest_.generations = lowest_ - highest_ + 1;
            for (RecordNo n = 1; scope_.unrelated && n < Ind_GetTableSize(file_); ++n)
                if (!census_.IsPlaced(n) && Ind_IsInUse(file_, n) && (scope_.solitary || HasRelatives(n)))
                    AddTree(n);
            for (ForestBox& box : boxes_) box.who.repeat = census_.RepeatNumber(box.who.individual);
        } catch (const GivenUp&) {
            forest_.stopped = true;
        }
        return std::move(forest_);
    }

  private:
    struct GivenUp {};  // ends the walk at once, however deep it is

    bool HasRelatives(RecordNo person) const {
        const auto has_children = [&](RecordNo family, int more_than) {
            return Rec_GetChildCount(file_, family) > more_than;
        };
        return std::ranges::any_of(Rec_GetMarriages(file_, person),
                                   [&](RecordNo family) {
                                       return Rec_GetSpouse(file_, person, family) || has_children(family, 0);
                                   }) ||
               std::ranges::any_of(Rec_GetParentLinks(file_, person), [&](const ParentLink& link) {
                   return Rec_GetSpouse(file_, 0, link.marriage) || has_children(link.marriage, 1);
               });
    }

    void AddTree(RecordNo first) {
        const int box = Add(first, 0, 0);
        forest_.trees.push_back(box);
        forest_.PutInto(forest_.AddRow(NoBox, NoBox), box);
        DeepCall_Run(Walk(box, 0));
    }

    bool IsInSight(int generation) const {
        return -generation < scope_.ancestors && generation < scope_.descendants;
    }
    bool MayGrow() {
        const std::int64_t pieces = std::ssize(boxes_);
        if (scope_.partly && census_.IsLarge(pieces)) return false;
        if (!census_.MayGrow(pieces)) throw GivenUp();
        // Memory that isn't used costs nothing, but millions of pieces that move to a larger place do.
        if (pieces > ChartCensus::PiecesToAsk) boxes_.reserve(ChartCensus::MostPieces * 11 / 10);
        return true;
    }

    // ---- people ----

    // Adds the relatives of a box, and the children of the family that led there.
    DeepCall Walk(int box, RecordNo family) {
        const RecordNo person = boxes_[box].who.individual;
        if (!MayGrow()) co_return;
        if (person && !done_.Has(person)) {
            highest_ = std::min(highest_, boxes_[box].generation);
            lowest_ = std::max(lowest_, boxes_[box].generation);
            co_await AddParents(box);
            co_await AddSpouses(box);
            WaitBox(done_.Count(), Ind_GetCount(file_));
        }
        co_await AddChildren(box, family);
        if (person) done_.Set(person, true);
    }

    DeepCall AddParents(int box) {
        const RecordNo person = boxes_[box].who.individual;
        const int generation = boxes_[box].generation - 1;
        std::vector<ParentLink> links = Rec_GetParentLinks(file_, person);
        if (!scope_.step_families && !links.empty()) links.resize(1);
        for (const ParentLink& link : links) {
            const RecordNo family = link.marriage;
            if (shown_.Has(family)) continue;
            const RecordNo father = IsInSight(generation) ? Rec_GetHusband(file_, family) : 0;
            const RecordNo mother = IsInSight(generation) ? Rec_GetWife(file_, family) : 0;
            if (!father && !mother && Rec_GetChildCount(file_, family) < 2) continue;
            shown_.Set(family, true);

            const int child = boxes_[box].parent == NoBox ? box : AddSecondBox(box);
            const int first = Add(father ? father : mother, family, generation);
            PutAbove(child, first);
            const int last = father && mother ? AddSpouse(first, mother, family) : first;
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
        for (auto family = families.begin(); family != families.end(); ++family) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, *family);
            if (shown_.Has(*family)) {
                reached_by = family;
            } else if (spouse || Rec_GetChildCount(file_, *family)) {
                shown_.Set(*family, true);
                if (is_spouse && own == box) own = AddSecondBox(box);
                if (spouse) AddSpouse(own, spouse, *family);
            }
        }
        if (reached_by != families.end()) std::rotate(families.begin(), reached_by, reached_by + 1);
        if (boxes_[own].last_spouse != NoBox) boxes_[own].who.marriage = 0;

        for (const RecordNo family : families) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, family);
            if (!spouse) {
                co_await AddChildren(own, family);
                continue;
            }
            const int beside = FindSpouse(own, family);
            if (beside == NoBox) continue;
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
            if (scope_.family_order) {
                if (known != children.begin()) {
                    if (boxes_[box].parent == parent) Lift(boxes_[box].row, box);
                    int line = box;
                    while (boxes_[line].parent != parent) line = boxes_[line].parent;
                    for (auto child = children.begin(); child != known; ++child) {
                        const int elder = Add(*child, 0, generation);
                        forest_.AddChild(parent, elder, line);
                        forest_.PutInto(boxes_[line].row, elder, line);
                    }
                }
            } else {
                co_await Walk(box, 0);
                const int below = forest_.rows[boxes_[parent].row].below;
                Lift(below, forest_.rows[below].last);
            }
        }
        for (const RecordNo child : children) {
            if (!MayGrow()) co_return;
            int box = FindChild(parent, child);
            if (box == NoBox) {
                box = Add(child, 0, generation);
                PutBelow(parent, box);
                forest_.AddChild(parent, box);
            }
            co_await Walk(box, 0);
        }
    }

    int FindSpouse(int person, RecordNo family) const {
        int box = boxes_[person].last_spouse;
        while (box != NoBox && box != person && boxes_[box].who.marriage != family) box = boxes_[box].left;
        return box == person ? NoBox : box;
    }
    int FindChild(int parent, RecordNo child) const {
        int line = boxes_[parent].first_child;
        while (line != NoBox && boxes_[boxes_[line].leads_to].who.individual != child)
            line = boxes_[line].younger;
        return line == NoBox ? NoBox : boxes_[line].leads_to;
    }

    // ---- their boxes ----

    int Add(RecordNo person, RecordNo marriage, int generation) {
        const int box = static_cast<int>(boxes_.size());
        boxes_.push_back(
            {.who = census_.AddBox(person, marriage), .generation = generation, .leads_to = box});
        return box;
    }

    void PutRightOf(int left, int box) { forest_.PutInto(boxes_[left].row, box, boxes_[left].right); }

    // A marriage's facts stand in the spouse's box.
    int AddSpouse(int person, RecordNo spouse, RecordNo family) {
        const int box = Add(spouse, family, boxes_[person].generation);
        PutRightOf(forest_.LastOfGroup(person), box);
        boxes_[box].partner = person;
        boxes_[person].last_spouse = box;
        return box;
    }

    // For lines that the person's box has no side left for.
    int AddSecondBox(int of) {
        const int box = Add(boxes_[of].who.individual, 0, boxes_[of].generation);
        boxes_[box].same = of;
        PutRightOf(forest_.LastOfGroup(boxes_[of].partner == NoBox ? of : boxes_[of].partner), box);
        return box;
    }

    void PutAbove(int child, int box) {
        const int row = Lift(boxes_[child].row, child);
        int next = boxes_[child].right;
        while (next != NoBox && boxes_[next].parent == NoBox) next = boxes_[next].right;
        forest_.PutInto(row, box, next == NoBox ? NoBox : boxes_[next].parent);
    }

    void PutBelow(int parent, int box) {
        const int row = boxes_[parent].row, below = forest_.rows[row].below;
        if (below == NoBox) return forest_.PutInto(forest_.AddRow(row, NoBox), box);

        int next = boxes_[parent].right;
        while (next != NoBox && boxes_[next].first_child == NoBox) next = boxes_[next].right;
        if (next != NoBox) {
            if (const int child = boxes_[next].first_child; !forest_.IsConnector(child)) Lift(below, child);
            const int line = boxes_[next].first_child;
            forest_.PutInto(boxes_[line].row, box, line);
        } else if (const int last = forest_.rows[below].last;
                   !scope_.family_order && forest_.IsConnector(last)) {
            forest_.PutInto(Lift(below, last), box);
        } else {
            forest_.PutInto(below, box);
        }
    }

    // Makes room above a row: for the parents of the box, or for others of its generation.
    int Lift(int row, int box) {
        for (;;) {
            const int lifted = forest_.AddRow(forest_.rows[row].above, row);
            bool is_behind = false, has_risen = false;
            for (int each = forest_.rows[row].first, next; each != NoBox; each = next) {
                next = boxes_[each].right;
                if (is_behind && MayRise(each)) {
                    forest_.TakeOut(each);
                    forest_.PutInto(lifted, each);
                    has_risen = true;
                } else if (boxes_[each].parent != NoBox) {
                    forest_.PutInto(lifted, forest_.AddConnector(each));
                }
                is_behind = is_behind || each == box;
            }
            if (!has_risen) return lifted;
        }
    }

    // Those whose relatives are still to come.
    bool MayRise(int box) const {
        const ForestBox& own = boxes_[box];
        return own.who.individual && !done_.Has(own.who.individual) && own.partner == NoBox &&
               own.last_spouse == NoBox && own.first_child == NoBox;
    }

    const FamilyFile& file_;
    const ForestScope& scope_;
    ChartCensus census_;
    Forest forest_;
    std::vector<ForestBox>& boxes_ = forest_.boxes;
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
