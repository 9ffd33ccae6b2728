/*
 * Turns placed trees into one sheet for each root, with boxes, lines and row labels. A walk
 * through each tree adds a box and then its lines, so the places must be final by then.
 * Continuation boxes are only numbered during the walks, and get the page and number of their
 * twins after all sheets are filled, since a twin may be on a later one.
 */
#include "Tree/layout/tree_sheets.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "Tree/layout/placement.h"

namespace {

// From a box to a relative in the next row, with a step halfway.
void Connect(ChartSheet& sheet, const Place& upper, const Place& lower, bool on_path) {
    // Halfway between the two boxes, so the level part crosses the space between the rows.
    const Length middle = (upper.bottom() + lower.y) / 2;
    sheet.AddLine({upper.centre(), upper.bottom(), upper.centre(), middle}, on_path);
    sheet.AddLine({upper.centre(), middle, lower.centre(), middle}, on_path);
    sheet.AddLine({lower.centre(), middle, lower.centre(), lower.y}, on_path);
}

void AddParentLines(ChartSheet& sheet, const TreeNode& node) {
    for (const TreeNode* parent : {node.father, node.mother})
        if (parent && parent->kind != BoxKind::Unseen)
            Connect(sheet, parent->place, node.place, node.on_path && parent->on_path);
}

void AddChildLines(ChartSheet& sheet, const TreeNode& node) {
    if (node.children.empty()) return;
    const Place &parent = node.place, &first = node.children.front()->place,
                &last = node.children.back()->place;
    // Children in a column hang from one upright line near the parent's left edge, each by a short
    // branch at half its height.
    if (node.children.front()->column_row) {
        const Length x = parent.x + ChartBoxGap;
        sheet.AddLine({x, parent.bottom(), x, last.middle()});
        for (const TreeNode* child : node.children) {
            const bool on_path = node.on_path && child->on_path;
            // The path is drawn over the plain line and ends at this child, while the plain one
            // goes down to the last.
            if (on_path) sheet.AddLine({x, parent.bottom(), x, child->place.middle()}, true);
            sheet.AddLine({x, child->place.middle(), child->place.x, child->place.middle()}, on_path);
        }
        return;
    }
    const Length bar = (parent.bottom() + first.y) / 2;
    sheet.AddLine({parent.centre(), parent.bottom(), parent.centre(), bar});
    // The bar also has to reach the parent, who need not stand above the children. With the
    // parent's centre at 50 and the children's from 80 to 200, it runs from 50 to 200.
    sheet.AddLine(
        {std::min(parent.centre(), first.centre()), bar, std::max(parent.centre(), last.centre()), bar});
    for (const TreeNode* child : node.children) {
        sheet.AddLine({child->place.centre(), bar, child->place.centre(), child->place.y});
        if (node.on_path && child->on_path) Connect(sheet, parent, child->place, true);
    }
}

// From each box to the next. The way to a spouse further out passes those in between.
void AddMarriageLines(ChartSheet& sheet, const TreeNode& node) {
    if (node.spouses.empty()) return;
    std::vector<const TreeNode*> all(node.spouses.begin(), node.spouses.end());
    // Puts the person back among the spouses, so that neighbours in this list are neighbours on
    // the page.
    all.insert(all.begin() + SpousesBefore(node), &node);
    const auto on_path = [](const TreeNode* box) { return box->on_path; };
    Length narrowest = node.place.width;
    for (const TreeNode* box : all) narrowest = std::min(narrowest, box->place.width);

    for (auto next = all.begin() + 1; next != all.end(); ++next) {
        const Place &a = next[-1]->place, &b = (*next)->place;
        // In a column the boxes start at the same x but can differ in width; half the narrowest
        // width gives one upright line that meets them all.
        const Length x = a.x + narrowest / 2, y = node.place.middle();
        sheet.AddDoubleLine(
            node.column_row ? ChartLine{x, a.bottom(), x, b.y} : ChartLine{a.right(), y, b.x, y},
            node.on_path && std::any_of(all.begin(), next, on_path) && std::any_of(next, all.end(), on_path));
    }
}

}  // namespace

std::vector<ChartSheet> Tree_MakeSheets(const std::vector<TreeNode*>& roots, const LabelColumn& labels,
                                        const AddBoxLines& add_lines) {
    std::vector<ChartSheet> sheets(roots.size());
    std::unordered_map<const TreeNode*, int> continuations;  // their numbers on their sheets
    for (std::size_t page = 0; page < roots.size(); ++page) {
        ChartSheet& sheet = sheets[page];
        std::set<int> labelled{0};  // the root's generation has none
        Lineage_Walk<const TreeNode>(*roots[page], [&](const TreeNode& node) {
            if (node.kind == BoxKind::Unseen) return;
            // Must count rows as the placement does, where column boxes go further down than their
            // generation.
            const int row = node.generation + std::max(0, node.column_row - 1);
            // Taken before the box is added, so it is the index the box will have. Unseen boxes
            // have left by then and take no number.
            if (IsContinuation(node.kind)) continuations[&node] = static_cast<int>(sheet.boxes.size());
            // The insertion comes last in the condition, so a row is marked only when it really
            // gets its label, from the first box met there.
            if (labels.width && row < labels.descendants && labelled.insert(row).second)
                sheet.labels.push_back({row, labels.x, node.place.y, labels.width});
            sheet.boxes.push_back({node.kind, node.who, node.place, node.generation});
            // A given function replaces all three kinds of standard lines.
            if (add_lines) return add_lines(sheet, node);
            AddParentLines(sheet, node);
            AddMarriageLines(sheet, node);
            AddChildLines(sheet, node);
        });
    }
    for (const auto& [node, number] : continuations) {
        ChartBox& box = sheets[node->page].boxes[number];
        box.twin_page = node->twin->page;
        // Throws if the twin was not met in any of the walks, so both boxes of a pair must be
        // within the given roots.
        box.twin_box = continuations.at(node->twin);
    }
    return sheets;
}
