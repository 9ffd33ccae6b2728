/*
 * Makes the extra boxes that join pages: one that leads on, the same person again, and one that
 * leads back. The two continuation boxes of a pair point at each other and hold their own page
 * numbers, which the drawing of the sheets relies on.
 */
#include "Tree/layout/single_pages.h"

TreeNode& Tree_AddWayOn(Lineage& lineage, const SinglePages& pages, int generation, bool beside) {
    return lineage.nodes.emplace_back(TreeNode{.kind = BoxKind::ContinuedOn,
                                               .generation = generation,
                                               .size = pages.continuation,
                                               .beside = beside});
}

// Takes over the measured size, so the copy needs no measuring. Relatives, spouses and on_path are
// not carried over.
TreeNode& Tree_AddClone(Lineage& lineage, const TreeNode& node) {
    return lineage.nodes.emplace_back(
        TreeNode{.kind = BoxKind::Clone, .who = node.who, .generation = node.generation, .size = node.size});
}

TreeNode& Tree_AddWayBack(Lineage& lineage, TreeNode& way_on, int generation, int page, std::size_t next) {
    TreeNode& back = lineage.nodes.emplace_back(TreeNode{.kind = BoxKind::ContinuedFrom,
                                                         .generation = generation,
                                                         .size = way_on.size,
                                                         .beside = way_on.beside,
                                                         .twin = &way_on,
                                                         .page = static_cast<int>(next)});
    // Completes the pair. For a box on page 0 that continues on page 3, this one gets 0 and the
    // new one 3.
    way_on.twin = &back;
    way_on.page = page;
    return back;
}
