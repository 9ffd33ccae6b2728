/*
 * Pushes boxes out of the strips that neighbouring pages share, first down and then across. Both
 * directions use the same one-dimensional sweep, which writes new starts straight into the tree's
 * nodes.
 */
#include "treeviews/tree/tree_breaks.h"

#include <algorithm>
#include <unordered_map>

namespace {

// `start` points into a node's place, while `size` may exceed the box's own width where a column
// is wider.
struct Box {
    Length* start;
    Length size;
    Length end() const { return *start + size; }
};

bool KeepOutOfStrips(std::vector<Box>& boxes, Length page, Length overlap, Length line) {
    std::ranges::sort(boxes, {}, &Box::end);
    // Where the first of those begins that end no earlier than this one.
    std::vector<Length> first(boxes.size());
    for (std::size_t i = boxes.size(); i-- > 0;)
        first[i] = i + 1 < boxes.size() ? std::min(*boxes[i].start, first[i + 1]) : *boxes[i].start;

    std::vector<std::size_t> too_large;
    for (std::size_t i = 0; i < boxes.size(); ++i)
        if (boxes[i].size > page - 2 * overlap - 2 * line) too_large.push_back(i);
    Length shift = 0;
    bool fit = true;
    std::size_t i = 0;
    for (Length strip = page - overlap; i < boxes.size(); strip += page - overlap) {
        for (; i < boxes.size() && boxes[i].end() + shift < strip; ++i) *boxes[i].start += shift;
        if (i == boxes.size() || first[i] + shift > strip + overlap) continue;
        fit = fit && std::ranges::none_of(too_large, [&](std::size_t large) {
                  return large >= i && *boxes[large].start + shift <= strip + overlap;
              });
        if (fit) shift += strip + overlap + line - (first[i] + shift);
    }
    return fit;
}

}  // namespace

bool LaidTree_AvoidPageBreaks(TreeNode& root, const PageGrid& grid) {
    std::vector<Box> down, across;
    std::unordered_map<const TreeNode*, Length> columns;  // their widths, by each box in them
    Lineage_Walk(root, [&](TreeNode& node) {
        if (node.kind == BoxKind::Unseen) return;
        // Boxes of a column count as wide as its widest, so they aren't parted by a break. The
        // walk must reach a parent before its children for this to work.
        if (!node.children.empty() && node.children[0]->column_row) {
            std::vector<TreeNode*> column = node.children;
            for (const TreeNode* child : node.children)
                column.insert(column.end(), child->spouses.begin(), child->spouses.end());
            const Length widest = std::ranges::max(column, {}, [](const TreeNode* box) {
                                      return box->place.width;
                                  })->place.width;
            for (const TreeNode* box : column) columns[box] = widest;
        }
        const auto column = columns.find(&node);
        down.push_back({&node.place.y, node.place.height});
        across.push_back({&node.place.x, column == columns.end() ? node.place.width : column->second});
    });
    // Kept in a variable so that a failure downwards doesn't skip the pass across.
    const bool fits_down = KeepOutOfStrips(down, grid.page.height, grid.overlap.height, grid.line);
    return KeepOutOfStrips(across, grid.page.width, grid.overlap.width, grid.line) && fits_down;
}
