/*
 * Turns the links between family records into boxes, the root first, then ancestors, then spouses
 * and children, and can mark the way between two people in them. Builder adds each box to the
 * lineage's deque, where it keeps its address, so boxes can point to each other while more are
 * added. Before relatives are added the census is asked, and a no ends the growth there.
 * Lineage_MarkPath needs no records: it works on finished boxes, also those of several pages.
 */
#include "Tree/family/lineage.h"

#include <algorithm>
#include <unordered_map>

#include "model/kin/family_links.h"

namespace {

class Builder {
  public:
    Builder(const FamilyFile& file, const LineageScope& scope, Lineage& lineage)
        : file_(file),
          scope_(scope),
          lineage_(lineage),
          census_(file),
          most_descendants_(scope.line.on ? ChartMostGenerations : scope.descendants) {}

    void Build(RecordNo individual) {
        TreeNode& root = Add(individual, 0, 0);
        if (ClaimParents(root)) AddParents(root);
        // Gaps are filled after the known ancestors: AddMissing has to see which parents are
        // there, and TakeRoom goes by the generations that AddParents has reached.
        if (scope_.missing == MissingAncestors::Shown) AddMissing(root, scope_.ancestors, BoxKind::Empty);
        if (scope_.missing == MissingAncestors::TakeRoom)
            AddMissing(root, lineage_.ancestors, BoxKind::Unseen);
        if (scope_.descendants > 0) AddFamilies(root);

        for (TreeNode& node : lineage_.nodes) node.who.repeat = census_.RepeatNumber(node.who.individual);
        lineage_.stopped = census_.WasStopped();
    }

  private:
    TreeNode& Add(RecordNo individual, RecordNo marriage, int generation, BoxKind nobody = BoxKind::Empty) {
        lineage_.ancestors = std::max(lineage_.ancestors, 1 - generation);
        lineage_.descendants = std::max(lineage_.descendants, 1 + generation);
        return lineage_.nodes.emplace_back(TreeNode{.kind = individual ? BoxKind::Person : nobody,
                                                    .who = census_.AddBox(individual, marriage),
                                                    .generation = generation});
    }

    // Without duplicates, relatives go to the first box that has room for them: at the chart's edge they
    // would be lost.
    bool Claim(MarkSet& claimed, RecordNo record) {
        if (!scope_.duplicates && claimed.Has(record)) return false;
        claimed.Set(record, true);
        return true;
    }
    // The claim comes last because it is kept: a box at the edge or in a loop must not take the
    // parents from a later one that can show them. With 3 generations of ancestors, generation -1
    // passes as 2 < 3, and -2 fails.
    bool ClaimParents(const TreeNode& node) {
        return 1 - node.generation < scope_.ancestors && !Lineage_IsLoop(node) &&
               Claim(with_parents_, node.who.individual);
    }

    void AddParents(TreeNode& node) {
        const ParentLink link = Rec_GetParentLink(file_, node.who.individual, 1);
        if (!link.marriage || !census_.MayGrow()) return;
        const RecordNo father = link.father.left_out ? 0 : Rec_GetHusband(file_, link.marriage);
        const RecordNo mother = link.mother.left_out ? 0 : Rec_GetWife(file_, link.marriage);
        // The father's box carries the marriage and the mother's gets 0. The result tells whether
        // to go on upwards from the parent.
        const auto add_father = [&] {
            if (father) node.father = &Add(father, link.marriage, node.generation - 1);
            if (father) node.father->from = &node;
            return father && ClaimParents(*node.father);
        };
        const auto add_mother = [&] {
            if (mother) node.mother = &Add(mother, 0, node.generation - 1);
            if (mother) node.mother->from = &node;
            return mother && ClaimParents(*node.mother);
        };
        if (scope_.in_depth) {
            if (add_father()) AddParents(*node.father);
            if (add_mother()) AddParents(*node.mother);
            return;
        }
        // The mother claims hers before the father's side may meet her again, further up.
        const bool fathers = add_father(), mothers = add_mother();
        if (fathers) AddParents(*node.father);
        if (mothers) AddParents(*node.mother);
    }

    // Goes through known parents too, since gaps may lie higher up. Each generation doubles the
    // boxes, 3 of them making 1 + 2 + 4, so MayGrow is asked again on the way.
    void AddMissing(TreeNode& node, int generations, BoxKind kind) {
        if (1 - node.generation >= generations || !census_.MayGrow()) return;
        for (TreeNode** parent : {&node.father, &node.mother}) {
            if (!*parent) *parent = &Add(0, 0, node.generation - 1, kind);
            AddMissing(**parent, generations, kind);
        }
    }

    void AddFamilies(TreeNode& node) {
        const RecordNo individual = node.who.individual;
        if (!scope_.line.GoesOnFrom(individual) || Lineage_IsLoop(node) || !census_.MayGrow()) return;
        std::vector<std::pair<const TreeNode*, RecordNo>> families;  // whom the children hang from
        for (const RecordNo marriage : Rec_GetMarriages(file_, individual)) {
            const RecordNo spouse = Rec_GetSpouse(file_, individual, marriage);
            if (spouse && !scope_.line.Has(spouse)) continue;
            TreeNode* parent = &node;
            if (spouse || (scope_.blank_spouses && node.generation == 0))
                parent = node.spouses.emplace_back(&Add(spouse, marriage, node.generation));
            // In the last generation spouses still come, but no children: with 2 generations, 1 +
            // 1 >= 2 stops at the root's children. The marriage is claimed, not the person, so
            // without duplicates its children come once even if both partners are descendants.
            if (node.generation + 1 >= most_descendants_ || !Claim(with_children_, marriage)) continue;
            if (scope_.in_depth)
                AddChildren(node, *parent, marriage);
            else
                families.emplace_back(parent, marriage);
        }
        if (families.empty()) return;
        // Families are matched by the address of the box, not by the person: someone married twice
        // to the same spouse has two spouse boxes, each with its own children.
        const auto add_children_of = [&](TreeNode& parent) {
            for (const auto& [of, marriage] : families)
                if (of == &parent) AddChildren(node, parent, marriage);
            for (TreeNode* child : parent.children) AddFamilies(*child);
        };
        add_children_of(node);
        for (TreeNode* spouse : node.spouses) add_children_of(*spouse);
    }

    // The children hang from `parent`, often the spouse's box, while `from` is the person through
    // whom the way from the root leads. Lineage_IsLoop depends on that: its search would end at a
    // spouse's box, which has no `from`.
    void AddChildren(const TreeNode& from, TreeNode& parent, RecordNo marriage) {
        for (const RecordNo child : Rec_GetChildren(file_, marriage)) {
            if (!IsShown(child, marriage) || !census_.MayGrow()) continue;
            TreeNode& node = *parent.children.emplace_back(&Add(child, 0, parent.generation + 1));
            node.from = &from;
            if (scope_.in_depth) AddFamilies(node);
        }
    }

    // One parent left out is enough to hide the child here, whereas AddParents drops only that
    // parent.
    bool IsShown(RecordNo child, RecordNo marriage) const {
        if (!child || (!scope_.line.Has(child) && !scope_.line.siblings)) return false;
        const ParentLink link = Rec_GetParentLink(file_, child, Rec_FindParents(file_, marriage, child));
        return !link.father.left_out && !link.mother.left_out;
    }

    const FamilyFile& file_;
    const LineageScope& scope_;
    Lineage& lineage_;
    ChartCensus census_;
    const int most_descendants_;
    MarkSet with_parents_;   // people
    MarkSet with_children_;  // marriages
};

}  // namespace

Lineage::Lineage(const FamilyFile& file, RecordNo root, const LineageScope& scope) {
    Builder(file, scope, *this).Build(root);
}

// Somebody counts as met again only if his other box lies on this one's own way to the root. An
// ancestor shared by two branches is no loop, and neither is a spouse, whose `from` stays null.
bool Lineage_IsLoop(const TreeNode& node) {
    const TreeNode* before = node.from;
    while (before && before->who.individual != node.who.individual) before = before->from;
    return before;
}

// Only children that hang from this very box count; for those with a known partner the spouse's
// box has to be asked.
bool Lineage_HasGrandchildren(const TreeNode& node) {
    const auto has_children = [](const TreeNode* parent) { return !parent->children.empty(); };
    return std::ranges::any_of(node.children, [&](const TreeNode* child) {
        return has_children(child) || std::ranges::any_of(child->spouses, has_children);
    });
}

// Sets marks but clears none, so boxes marked before stay marked.
void Lineage_MarkPath(const std::vector<TreeNode*>& roots, const RelationEnds& ends, WayToMother way) {
    if (!ends) return;
    PathGraph graph;
    std::vector<TreeNode*> boxes;
    std::unordered_map<const TreeNode*, int> numbers;
    // The graph's numbers serve as indexes into `boxes` at the end, so a box has to enter both
    // together. Continuation boxes go in as 0, for nobody.
    const auto add = [&](TreeNode& node) {
        numbers[&node] = graph.Add(IsContinuation(node.kind) ? 0 : node.who.individual);
        boxes.push_back(&node);
    };
    for (TreeNode* root : roots) {
        add(*root);
        for (TreeNode* parent : {root->father, root->mother})
            if (parent) Lineage_Walk(*parent, add);
        // Of a root all spouses come before the first one's children.
        for (TreeNode* spouse : root->spouses) add(*spouse);
        for (const TreeNode* parent : root->spouses)
            for (TreeNode* child : parent->children) Lineage_Walk(*child, add);
        for (TreeNode* child : root->children) Lineage_Walk(*child, add);
    }

    // From each box first to parents, then to spouses, to children, and on to another page.
    const auto add_way = [&](const TreeNode* from, const TreeNode* to) {
        // A missing relative makes no way. `at` throws for a box that no root reaches, so a twin's
        // page must be among the roots.
        if (from && to) graph.AddWay(numbers.at(from), numbers.at(to));
    };
    const bool as_couple = way == WayToMother::OverFather;
    const auto mother_of = [&](const TreeNode* box) {
        // Without a father's box the mother keeps her direct way, or nothing would lead to her.
        return as_couple && box->father ? nullptr : box->mother;
    };
    for (const TreeNode* box : boxes) {
        add_way(box, box->father);
        add_way(box, mother_of(box));
        for (const TreeNode* child : box->children) add_way(child, box);
    }
    for (const TreeNode* box : boxes) {
        const auto marry = [&](const TreeNode* a, const TreeNode* b) { add_way(a, b), add_way(b, a); };
        if (as_couple) marry(box->father, box->mother);
        for (const TreeNode* spouse : box->spouses) marry(box, spouse);
    }
    for (const TreeNode* box : boxes) {
        add_way(box->father, box);
        add_way(mother_of(box), box);
        for (const TreeNode* child : box->children) add_way(box, child);
    }
    for (const TreeNode* box : boxes)
        if (IsContinuation(box->kind)) add_way(box, box->twin);
    for (const int box : graph.Find(ends)) boxes[box]->on_path = true;
}
