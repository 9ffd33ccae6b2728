#include "treeviews/tree/laid_tree.h"

#include <algorithm>

Place LaidTree_Bounds(const TreeNode& root) {
    Place bounds = root.place;
    Lineage_Walk(root, [&](const TreeNode& node) {
        if (node.kind != BoxKind::Unseen) bounds = Place_Union(bounds, node.place);
    });
    return bounds;
}

void LaidTree_TakeCensus(const FamilyFile& file, Lineage& lineage) {
    ChartCensus census(file);
    Lineage_Walk(lineage.root(),
                 [&](TreeNode& node) { node.who = census.AddBox(node.who.individual, node.who.marriage); });
    for (TreeNode& node : lineage.nodes) node.who.repeat = census.RepeatNumber(node.who.individual);
}

void LaidTree_MakeAlike(Lineage& lineage, bool width, bool height) {
    Extent greatest;
    for (const TreeNode& node : lineage.nodes)
        greatest = {std::max(greatest.width, node.size.width), std::max(greatest.height, node.size.height)};
    for (TreeNode& node : lineage.nodes)
        node.size = {width ? greatest.width : node.size.width, height ? greatest.height : node.size.height};
}
