#include "charts/all_in_one/forest.h"

#include <algorithm>
#include <unordered_map>

#include "model/kin/family_links.h"
#include "platform/base/progress.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"

namespace {

// Goes in depth, parents before spouses before children. The way from one end of a large family to the other
// may lead over tens of thousands, so what is left to do is kept in a list and not in calls.
class Walk {
  public:
    Walk(const FamilyFile& file, const ForestScope& scope) : file_(file), scope_(scope), census_(file) {}

    Forest Build(RecordNo root) {
        AddTree(root);
        int highest = 0, lowest = 0;
        for (const ForestBox& box : boxes_) {
            if (!box.who.individual) continue;
            highest = std::min(highest, box.generation);
            lowest = std::max(lowest, box.generation);
        }
        forest_.generations = lowest - highest + 1;

        for (RecordNo n = 1; scope_.unrelated && n < Ind_GetTableSize(file_) && !census_.WasStopped(); ++n)
            if (!census_.IsPlaced(n) && Ind_IsInUse(file_, n) && (scope_.solitary || HasRelatives(n)))
                AddTree(n);

        for (ForestBox& box : boxes_) box.who.repeat = census_.RepeatNumber(box.who.individual);
        forest_.stopped = census_.WasStopped();
        return std::move(forest_);
    }

  private:
    enum class Step { Person, Parents, Marriages, Children, Done };
    struct Task {
        Step step;
        int box;
        RecordNo family = 0;
    };
    using Tasks = std::vector<Task>;

    // They come next, in this order.
    void Do(const Tasks& tasks) { open_.insert(open_.end(), tasks.rbegin(), tasks.rend()); }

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
        forest_.trees.push_back(Add(first, 0, 0));
        Do({{Step::Person, forest_.trees.back()}});
        while (census_.MayGrow() && !open_.empty()) {
            const Task task = open_.back();
            open_.pop_back();
            const RecordNo person = boxes_[task.box].who.individual;
            switch (task.step) {
                case Step::Person:
                    if (person && !done_.Has(person))
                        Do({{Step::Parents, task.box}, {Step::Marriages, task.box}, {Step::Done, task.box}});
                    break;
                case Step::Parents: AddParents(task.box); break;
                case Step::Marriages: AddMarriages(task.box); break;
                case Step::Children: AddChildren(task.box, task.family); break;
                case Step::Done:
                    done_.Set(person, true);
                    WaitBox(done_.Count(), Ind_GetCount(file_));
                    break;
            }
        }
    }

    // ---- boxes ----

    int Add(RecordNo person, RecordNo marriage, int generation) {
        const int number = static_cast<int>(boxes_.size());
        boxes_.push_back({.who = census_.AddBox(person, marriage), .generation = generation, .head = number});
        if (!person) return number;
        const auto [last, is_first] = last_box_.try_emplace(person, number);
        if (!is_first) boxes_[number].same = std::exchange(last->second, number);
        return number;
    }
    // Behind the box and the spouses that it has so far.
    int AddBeside(int box, RecordNo person, RecordNo marriage) {
        const int added = Add(person, marriage, boxes_[box].generation);
        int last = box;
        while (boxes_[last].next != NoBox && boxes_[boxes_[last].next].partner == box)
            last = boxes_[last].next;
        boxes_[added].next = std::exchange(boxes_[last].next, added);
        boxes_[added].head = boxes_[box].head;
        return added;
    }
    // A marriage's facts stand in the spouse's box.
    int AddSpouse(int box, RecordNo spouse, RecordNo marriage) {
        const int added = AddBeside(box, spouse, marriage);
        boxes_[added].partner = box;
        boxes_[box].who.marriage = 0;
        return added;
    }
    // For lines that the person's box has no side left for.
    int AddSecondBox(int box) {
        return AddBeside(boxes_[box].partner == NoBox ? box : boxes_[box].partner, boxes_[box].who.individual,
                         0);
    }

    // ---- families ----

    // One family at a time: whom it leads to may well show the next one.
    void AddParents(int box) {
        std::vector<ParentLink> links = Rec_GetParentLinks(file_, boxes_[box].who.individual);
        if (!scope_.step_families && !links.empty()) links.resize(1);
        const int generation = boxes_[box].generation - 1;
        const bool in_sight = -generation < scope_.ancestors;
        for (const ParentLink& link : links) {
            const RecordNo family = link.marriage;
            if (shown_.Has(family)) continue;
            const RecordNo father = in_sight ? Rec_GetHusband(file_, family) : 0;
            const RecordNo mother = in_sight ? Rec_GetWife(file_, family) : 0;
            if (!father && !mother && Rec_GetChildCount(file_, family) < 2) continue;
            shown_.Set(family, true);

            const int child = boxes_[box].parent == NoBox ? box : AddSecondBox(box);
            const int first = Add(father ? father : mother, family, generation);
            const int last = father && mother ? AddSpouse(first, mother, family) : first;
            boxes_[child].parent = last;
            boxes_[last].children = {child};
            reached_from_[family] = child;
            return Do({{Step::Person, first},
                       {Step::Person, last},
                       {Step::Children, last, family},
                       {Step::Parents, box}});
        }
    }

    void AddMarriages(int box) {
        const bool is_spouse = boxes_[box].partner != NoBox;
        if (is_spouse && !scope_.step_families) return;
        Tasks tasks;
        const auto go_on = [&](int spouse, RecordNo family) {
            const Task person{Step::Person, spouse}, children{Step::Children, spouse, family};
            // A spouse's own children come before those of his other marriages.
            const bool remarried = Rec_GetMarriageCount(file_, boxes_[spouse].who.individual) > 1;
            tasks.insert(tasks.end(), {remarried ? children : person, remarried ? person : children});
        };
        if (const int mother = boxes_[box].next; mother != NoBox && boxes_[mother].partner == box)
            go_on(mother, boxes_[mother].who.marriage);

        const RecordNo person = boxes_[box].who.individual;
        int own = is_spouse ? NoBox : box;
        for (const RecordNo family : Rec_GetMarriages(file_, person)) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, family);
            if (shown_.Has(family) || (!spouse && !Rec_GetChildCount(file_, family))) continue;
            shown_.Set(family, true);
            if (own == NoBox) own = AddSecondBox(box);
            if (spouse)
                go_on(AddSpouse(own, spouse, family), family);
            else
                tasks.push_back({Step::Children, own, family});
        }
        Do(tasks);
    }

    void AddChildren(int parent, RecordNo family) {
        const int generation = boxes_[parent].generation + 1;
        if (with_children_.Has(family) || generation >= scope_.descendants) return;
        with_children_.Set(family, true);

        // The child that the walk came up from has his box.
        const auto found = reached_from_.find(family);
        const int known = found == reached_from_.end() ? NoBox : found->second;
        std::vector<int> row;
        if (known != NoBox) std::erase(boxes_[parent].children, known);
        bool known_waits = known != NoBox;
        for (const RecordNo child : Rec_GetChildren(file_, family)) {
            if (known_waits && child == boxes_[known].who.individual) {
                known_waits = false;
                row.insert(scope_.family_order ? row.end() : row.begin(), known);
            } else if (child) {
                row.push_back(Add(child, 0, generation));
            }
        }
        if (known_waits) row.push_back(known);  // the family of a damaged file doesn't name him

        Tasks tasks;
        for (const int child : row) {
            boxes_[child].parent = parent;
            boxes_[parent].children.push_back(child);
            tasks.push_back({Step::Person, child});
        }
        Do(tasks);
    }

    const FamilyFile& file_;
    const ForestScope& scope_;
    ChartCensus census_;
    Forest forest_;
    std::vector<ForestBox>& boxes_ = forest_.boxes;
    Tasks open_;
    MarkSet done_;                                    // people whose relatives are all there
    MarkSet shown_;                                   // families
    MarkSet with_children_;                           // families
    std::unordered_map<RecordNo, int> reached_from_;  // by family: a child's box
    std::unordered_map<RecordNo, int> last_box_;      // by person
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
    return Walk(file, scope).Build(root);
}

std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends) {
    if (!ends) return {};
    PathGraph graph;
    for (const ForestBox& box : forest.boxes) {
        const int number = graph.Add(box.who.individual);
        for (const int other : {box.parent, box.partner, box.same})
            if (other != NoBox) graph.Join(number, other);
    }
    return graph.Find(ends);
}
