#include "treeviews/ancestor/pedigree_placement.h"

#include <algorithm>
#include <optional>

namespace {

constexpr Length kContinuationGap = 240;
constexpr Length kColumnClearance = 48;  // columns that are closer count as overlapping
constexpr Length kFar = INT64_MAX / 4;

bool Touch(const Place& a, const Place& b) {
    return a.x <= b.right() && b.x <= a.right() && a.y <= b.bottom() && b.y <= a.bottom();
}

bool HasParents(const TreeNode* node) { return node && (node->father || node->mother); }

// What a branch takes of one column, boxes and lines, from the top of the branch's first box.
struct Span {
    Length top = kFar;
    Length bottom = -kFar;
    bool empty() const { return top > bottom; }
    void Add(Length from, Length to) { top = std::min(top, from), bottom = std::max(bottom, to); }
};
// The last column first, so that a child adds its own at the end.
using Outline = std::vector<Span>;

// Branches are put together from the oldest generation on. Until the end each box's y counts from its
// child's.
class Placer {
  public:
    Placer(const TreeNode& root, const std::vector<PedigreeColumn>& columns, const PedigreeSettings& settings)
        : root_(root),
          columns_(columns),
          last_(static_cast<int>(columns.size()) - 1),
          settings_(settings),
          gap_(settings.columns.gap + settings.spread) {}

    Outline PlaceBranch(TreeNode& node) const {
        const int column = ColumnOf(node);
        node.place = {columns_[column].x, 0, columns_[column].width, node.size.height};
        Outline outline(last_ - column + 1);
        if (node.father && node.father->kind == BoxKind::ContinuedOn)
            PlaceContinuation(node, outline);
        else if (HasParents(&node))
            PlaceParents(node, outline);
        outline.back().Add(0, node.place.height);
        return outline;
    }

    static void MakeAbsolute(TreeNode& node, Length y) {
        node.place.y += y;
        for (TreeNode* parent : {node.father, node.mother})
            if (parent) MakeAbsolute(*parent, node.place.y);
    }

  private:
    int ColumnOf(const TreeNode& node) const { return root_.generation - node.generation; }
    int ColumnAt(std::size_t index) const { return last_ - static_cast<int>(index); }
    bool Overlap(int a, int b) const {
        const auto [left, right] = std::minmax(a, b);
        // A fishtail begins where the column before it ends.
        const bool beside = right == left + 1 && columns_[right].x == columns_[left].right();
        return !beside && columns_[right].x < columns_[left].right() + kColumnClearance;
    }

    void PlaceContinuation(TreeNode& node, Outline& outline) const {
        TreeNode& box = *node.father;
        box.place = {node.place.right() + kContinuationGap, (node.place.height - box.size.height) / 2,
                     box.size.width, box.size.height};
        for (std::size_t i = 0; i < outline.size(); ++i)
            if (columns_[ColumnAt(i)].x < box.place.right() + kColumnClearance)
                outline[i].Add(std::min<Length>(box.place.y, 0),
                               std::max(box.place.bottom(), node.place.height));
    }

    // ---- a child and its parents ----

    bool IsFishtail(const TreeNode& parent) const {
        return settings_.columns.connection == Connection::Fishtail && ColumnOf(parent) == last_;
    }
    bool Touches(const TreeNode& child, const TreeNode& parent) const {
        if (settings_.columns.connection != Connection::Overlap || HasParents(&parent)) return false;
        return settings_.squished || (!HasParents(child.father) && !HasParents(child.mother));
    }

    // The least distance between the facing edges of child and parent; negative where they stand side by
    // side.
    Length Clearance(const TreeNode& child, const TreeNode& parent, const Outline& branch, bool above) const {
        const Length height = parent.place.height;
        if (IsFishtail(parent)) return (settings_.columns.gap - height) / 2;
        if (Touches(child, parent)) return 0;
        Length clearance = gap_;
        for (std::size_t i = branch.size(); i-- > 0 && Overlap(ColumnOf(child), ColumnAt(i));)
            if (!branch[i].empty())
                clearance = std::max(clearance, gap_ + (above ? branch[i].bottom - height : -branch[i].top));
        return clearance;
    }

    // The least distance from the upper parent's top to the lower one's.
    Length Separation(const Outline& upper, const Outline& lower, Length gap) const {
        Length separation = 0, lowest = -kFar, highest = kFar;
        for (std::size_t i = 0; i < upper.size(); ++i) {
            lowest = std::max(lowest, upper[i].bottom);
            highest = std::min(highest, lower[i].top);
            if (!settings_.squished) continue;
            // Each pair of columns that overlap, from its left one.
            for (std::size_t j = i + 1; j-- > 0 && Overlap(ColumnAt(i), ColumnAt(j));)
                separation =
                    std::max({separation, upper[i].bottom - lower[j].top, upper[j].bottom - lower[i].top});
            // Fishtails share an edge with the column before them, and only their own child is to touch them.
            if (i == 1 && settings_.columns.connection == Connection::Fishtail)
                separation =
                    std::max({separation, upper[1].bottom - lower[0].top, upper[0].bottom - lower[1].top});
        }
        return gap + (settings_.squished ? separation : lowest - highest);
    }

    void PlaceParents(TreeNode& node, Outline& outline) const {
        TreeNode *father = node.father, *mother = node.mother;
        const Outline upper = father ? PlaceBranch(*father) : Outline(),
                      lower = mother ? PlaceBranch(*mother) : Outline();
        Length above = father ? Clearance(node, *father, upper, true) : 0,
               below = mother ? Clearance(node, *mother, lower, false) : 0;
        if (father && mother) {
            const bool couple = IsFishtail(*father) || (Touches(node, *father) && Touches(node, *mother));
            const Length both = Separation(upper, lower, couple ? settings_.columns.gap : gap_) -
                                father->place.height - node.place.height;
            ShareOut(std::max(both, above + below), node, above, below);
        }
        if (father) Attach(node, *father, -above - father->place.height, upper, outline);
        if (mother) Attach(node, *mother, node.place.height + below, lower, outline);
    }

    // The room above and below a child, which is `both` together.
    void ShareOut(Length both, const TreeNode& node, Length& above, Length& below) const {
        if (!settings_.squished && !IsFishtail(*node.father)) {
            above = below = std::max({above, below, (both + 1) / 2});
        } else if (Touches(node, *node.father) != Touches(node, *node.mother)) {
            above = Touches(node, *node.father) ? 0 : both;
            below = both - above;
        } else {
            above = IsFishtail(*node.father) ? above + (both - above - below) / 2
                                             : std::clamp(both / 2, above, both - below);
            below = both - above;
        }
    }

    static void Attach(const TreeNode& child, TreeNode& parent, Length y, const Outline& branch,
                       Outline& outline) {
        parent.place.y = y;
        for (std::size_t i = 0; i < branch.size(); ++i)
            if (!branch[i].empty()) outline[i].Add(y + branch[i].top, y + branch[i].bottom);
        if (!Touch(child.place, parent.place))
            outline.back().Add(parent.place.middle(), parent.place.middle());
    }

    const TreeNode& root_;
    const std::vector<PedigreeColumn>& columns_;
    const int last_;
    const PedigreeSettings& settings_;
    const Length gap_;
};

void AddLine(ChartSheet& sheet, const Place& child, const Place& parent, bool on_path) {
    if (Touch(child, parent)) return;
    const Length x = child.centre(), y = parent.middle();
    const bool right = parent.centre() > x, above = y < child.middle();
    const Length side = right ? parent.x : parent.right(), edge = above ? child.y : child.bottom();
    if (y >= child.y && y <= child.bottom())
        return sheet.AddLine({right ? child.right() : child.x, y, side, y}, on_path);
    if (x >= parent.x && x <= parent.right())
        return sheet.AddLine({x, edge, x, above ? parent.bottom() : parent.y}, on_path);
    sheet.AddLine({x, edge, x, y}, on_path);
    sheet.AddLine({x, y, side, y}, on_path);
}

}  // namespace

PlacedPedigree Pedigree_Place(TreeNode& root, const PedigreeSettings& settings) {
    PedigreeColumns all = Pedigree_MakeColumns(root, settings.columns);
    Placer(root, all.columns, settings).PlaceBranch(root);
    Placer::MakeAbsolute(root, 0);
    Place bounds = LaidTree_Bounds(root);
    bounds.y -= all.label_height;
    bounds.height += all.label_height;
    return {bounds, std::move(all.labels)};
}

PlacedPedigree Pedigree_PlaceSpread(TreeNode& root, PedigreeSettings settings, Length height) {
    Length fits = 0;
    for (Length too_much = height; too_much - fits > 1;) {
        settings.spread = (fits + too_much) / 2;
        (Pedigree_Place(root, settings).bounds.height <= height ? fits : too_much) = settings.spread;
    }
    settings.spread = fits;
    return Pedigree_Place(root, settings);
}

void Pedigree_AddLines(ChartSheet& sheet, const TreeNode& node) {
    for (const TreeNode* parent : {node.father, node.mother})
        if (parent && parent->kind != BoxKind::Unseen)
            AddLine(sheet, node.place, parent->place, node.on_path && parent->on_path);
}
