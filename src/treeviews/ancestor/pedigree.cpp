/*
 * Grows a person's ancestors into a list of linked boxes, fills the places of missing parents and
 * numbers the result. The list is its own queue: boxes are appended while it is read from the
 * front, which keeps it in order of generation. The root is generation 0 and each step up
 * subtracts one.
 */
#include "treeviews/ancestor/pedigree.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "platform/base/progress.h"

namespace {

// Boxes point at one another, and callers go on using a box after adding more, so the list must
// not move its elements as it grows. A parent of the root makes 2 - 0 = 2 generations.
TreeNode* AddParent(Lineage& lineage, const TreeNode& child, BoxKind kind, ChartPerson who = {}) {
    lineage.ancestors = std::max(lineage.ancestors, 2 - child.generation);
    return &lineage.nodes.emplace_back(
        TreeNode{.kind = kind, .who = who, .generation = child.generation - 1, .from = &child});
}

// The parents of number 3 get 6 and 7. Above an unseen box there are only more of them, so the
// walk stops there.
void Number(LaidTree& tree, const TreeNode& node, const BigNum& number) {
    if (node.kind == BoxKind::Unseen) return;
    tree.numbers[&node] = number;
    if (node.father) Number(tree, *node.father, BigNum_Double(number));
    if (node.mother) Number(tree, *node.mother, BigNum_Increment(BigNum_Double(number)));
}

}  // namespace

bool AncLayout_BuildSlots(const FamilyFile& file, RecordNo root, const PedigreeScope& scope,
                          Lineage& lineage) {
    lineage.nodes.push_back({.who = {root, Rec_GetPrefMarriage(file, root)}});
    MarkSet with_parents;
    // One generation after the other: the list grows while it is read.
    for (std::size_t i = 0; i < lineage.nodes.size(); ++i) {
        // Checked before a box gets its parents, so the list passes the limit by two at most.
        if (std::ssize(lineage.nodes) > ChartCensus::MostBoxes) return false;
        WaitBox_CheckAbort();
        TreeNode& node = lineage.nodes[i];
        const RecordNo person = node.who.individual;
        // The root counts as 1, so a scope of one generation ends with the root alone.
        if (1 - node.generation >= scope.generations || Lineage_IsLoop(node) ||
            (!scope.duplicates && with_parents.Has(person)))
            continue;
        with_parents.Set(person, true);
        const ParentLink link = Rec_GetParentLink(file, person, 1);
        if (!link.marriage) continue;
        // Either parent can be left out without the other; record 0 is nobody and gets no box.
        RecordNo upper = link.father.left_out ? 0 : Rec_GetHusband(file, link.marriage);
        RecordNo lower = link.mother.left_out ? 0 : Rec_GetWife(file, link.marriage);
        if (scope.mother_above) std::swap(upper, lower);
        // The facts of their marriage stand once.
        if (upper) node.father = AddParent(lineage, node, BoxKind::Person, {upper, link.marriage});
        if (lower)
            node.mother = AddParent(lineage, node, BoxKind::Person, {lower, upper ? 0 : link.marriage});
    }
    LaidTree_TakeCensus(file, lineage);
    return true;
}

// Boxes added here are visited in their turn and get parents too, so 3 generations always end as 7
// boxes.
void AncLayout_FillUp(Lineage& lineage, int generations, BoxKind kind) {
    for (std::size_t i = 0; i < lineage.nodes.size(); ++i) {
        TreeNode& node = lineage.nodes[i];
        if (1 - node.generation >= generations) continue;
        if (!node.father) node.father = AddParent(lineage, node, kind);
        if (!node.mother) node.mother = AddParent(lineage, node, kind);
    }
}

void AncLayout_Number(LaidTree& tree) { Number(tree, tree.lineage->root(), {}); }
