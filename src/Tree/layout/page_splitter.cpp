#include "Tree/layout/page_splitter.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "Tree/layout/placement.h"
#include "platform/base/progress.h"

namespace {

using Boxes = std::vector<TreeNode*>;

class Splitter {
  public:
    Splitter(Lineage& lineage, const PageSplitting& splitting) : lineage_(lineage), splitting_(splitting) {}

    TreePages Split() {
        const auto estimate = static_cast<long long>(lineage_.nodes.size() / 10);
        pages_.roots = {&lineage_.root()};
        for (page_ = 0; page_ < std::ssize(pages_.roots); ++page_) {
            if (pages_.roots.size() > TreeMostPages || !FitPage()) return {.fit = TreeFit::BoxTooBig};
            for (const Cut& cut : cuts_) pages_.roots.push_back(&AddPageOf(cut));
            cuts_.clear();
            WaitBox(page_, std::max<long long>(estimate, std::ssize(pages_.roots)));
        }
        return pages_;
    }

  private:
    // What was taken from a box of the page in hand.
    struct Cut {
        TreeNode* node;
        Boxes TreeNode::*relatives;  // his spouses or his children; null: his parents
        TreeNode* partner;           // of a spouse
        Boxes moved;                 // father and mother, or the others with the last one first
    };
    using CutFromRow = bool (Splitter::*)(const Boxes& row);

    TreeNode& PageRoot() const { return *pages_.roots[page_]; }

    // ---- one page ----

    // False when the first page is too small for the root with his next relatives.
    bool FitPage() {
        TreeNode& root = PageRoot();
        const Place room = splitting_.pages.RoomOn(page_);
        Place limits = splitting_.limits.width ? splitting_.limits : splitting_.pages.room;
        if (page_ == 0) limits.height = std::min(limits.bottom(), room.bottom()) - limits.y;
        Place bounds;
        const auto fit_side = [&](CutFromRow cut, const std::function<PlacedSide(int rows)>& place) {
            return FitSide(cut, place, room, limits, bounds);
        };
        bool fits = fit_side(&Splitter::CutParents, [&](int rows) {
            return Tree_PlaceAncestors(root, AncestorSpacing::Squished, rows);
        });
        fits &= fit_side(&Splitter::CutSpouseOrChild,
                         [&](int rows) { return Tree_PlaceDescendants(root, false, rows); });
        if (!fits) pages_.fit = TreeFit::Overfull;

        // What is too much for the room reaches out of it on both sides.
        const auto start = [&](Length from, Length has, Length needs, Length least, Length end) {
            if (splitting_.pages.centred || needs > has) from += (has - needs) / 2;
            return std::max(least, std::min(from, end - needs));
        };
        Tree_Move(root, start(room.x, room.width, bounds.width, limits.x, limits.right()) - bounds.x,
                  start(room.y, room.height, bounds.height, limits.y, limits.bottom()) - bounds.y);
        return fits || page_ > 0;
    }

    // Takes in one row after the other. When that is too much, the last row gives way to continuation boxes,
    // one by one. If those don't go in either, not even into the margins, what is nearer to the root goes.
    // `bounds`: of the page so far.
    bool FitSide(CutFromRow cut, const std::function<PlacedSide(int rows)>& place, const Place& room,
                 const Place& limits, Place& bounds) {
        for (int rows = 1;; ++rows) {
            PlacedSide side;
            Place all;
            const auto cut_nearer = [&] {
                const auto nearer = side.rows | std::views::reverse | std::views::drop(2);
                return std::ranges::any_of(nearer, [&](const Boxes& row) { return (this->*cut)(row); });
            };
            do {
                side = place(rows);
                all = Place_Union(bounds, side.bounds);
            } while ((!Fits(all, room) && (this->*cut)(side.rows[std::max(2, int(side.rows.size())) - 2])) ||
                     (!Fits(all, limits) && cut_nearer()));
            if (std::ssize(side.rows) >= rows) continue;
            bounds = all;
            return Fits(bounds, limits);
        }
    }

    bool Fits(const Place& bounds, const Place& room) const {
        const Extent page = splitting_.page;
        if (page_ > 0) return bounds.width <= room.width && bounds.height <= room.height;
        const Place on_page{(page.width - PageRoot().size.width) / 2 + bounds.x, page.height / 2 + bounds.y,
                            bounds.width, bounds.height};
        return Place_Union(room, on_page) == room;
    }

    // ---- what goes ----

    // Those of the last one who has any.
    bool CutParents(const Boxes& row) {
        for (TreeNode* node : row | std::views::reverse) {
            const TreeNode* parent = node->father ? node->father : node->mother;
            if (!parent || IsContinuation(parent->kind) || node->kind != BoxKind::Person ||
                node == &lineage_.root())
                continue;
            Rejoin(node->father);
            Rejoin(node->mother);
            cuts_.push_back({node, nullptr, nullptr, {node->father, node->mother}});
            node->father = &Tree_AddWayOn(lineage_, splitting_.pages, node->generation - 1);
            node->mother = nullptr;
            return true;
        }
        return false;
    }

    // The last spouse of whoever has most, else the last child.
    bool CutSpouseOrChild(const Boxes& row) {
        TreeNode& root = PageRoot();
        const auto spouses = [](const TreeNode* node) { return node->spouses.size(); };
        const auto children = [&](const TreeNode* node) {
            const bool heads_page =
                node == &root || (page_ > 0 && root.spouses.size() == 1 && node == root.spouses.front());
            return HasMovable(node->children, heads_page) ? node->children.size() : 0;
        };
        const auto cut_spouse = [&](TreeNode& node) {
            if (spouses(&node) < 2 || !HasMovable(node.spouses, &node == &root)) return false;
            MoveLast(node, &TreeNode::spouses, nullptr);
            return true;
        };
        if (cut_spouse(*std::ranges::max(row, {}, spouses))) return true;
        if (TreeNode* node = std::ranges::max(row, {}, children); children(node)) {
            const auto partner = std::ranges::find_if(
                row, [&](const TreeNode* each) { return std::ranges::count(each->spouses, node) > 0; });
            MoveLast(*node, &TreeNode::children, partner == row.end() ? nullptr : *partner);
            return true;
        }
        // The child that the page has to keep may have spouses to spare.
        if (row.front() != &root) return false;
        const TreeNode& parent =
            root.children.empty() && !root.spouses.empty() ? *root.spouses.front() : root;
        return std::ranges::any_of(parent.children, [&](TreeNode* child) { return cut_spouse(*child); });
    }

    // A page keeps one of those for whom it was made.
    static bool HasMovable(const Boxes& boxes, bool heads_page) {
        const auto people =
            std::ranges::count_if(boxes, [](const TreeNode* box) { return !IsContinuation(box->kind); });
        return people > (heads_page && people < std::ssize(boxes) ? 1 : 0);
    }

    void MoveLast(TreeNode& node, Boxes TreeNode::*relatives, TreeNode* partner) {
        Boxes& boxes = node.*relatives;
        const auto is_cut = [&](const Cut& cut) { return cut.node == &node && cut.relatives == relatives; };
        if (std::ranges::none_of(cuts_, is_cut)) {
            const bool beside = relatives == &TreeNode::spouses;
            const int generation = beside ? node.generation : node.generation + 1;
            boxes.push_back(&Tree_AddWayOn(lineage_, splitting_.pages, generation, beside));
            cuts_.push_back({&node, relatives, partner, {}});
        }
        const auto last = boxes.end() - 2;
        Rejoin(*last);
        std::ranges::find_if(cuts_, is_cut)->moved.push_back(*last);
        boxes.erase(last);
    }

    // Whoever goes to another page gets back what was taken from him and his: there it may well fit.
    void Rejoin(TreeNode* node) {
        // A box that was never placed has lost nobody, and its relatives haven't either.
        if (!node || !node->place.width) return;
        Rejoin(node->father);
        Rejoin(node->mother);
        for (Boxes TreeNode::*relatives : {&TreeNode::spouses, &TreeNode::children})
            for (TreeNode* each : node->*relatives) Rejoin(each);
        std::erase_if(cuts_, [&](const Cut& cut) {
            if (cut.node != node) return false;
            if (!cut.relatives) {
                node->father = cut.moved[0];
                node->mother = cut.moved[1];
                return true;
            }
            Boxes& boxes = node->*cut.relatives;
            boxes.pop_back();
            boxes.insert(boxes.end(), cut.moved.rbegin(), cut.moved.rend());
            return true;
        });
    }

    // ---- the pages that follow ----

    // To this page, from the one that is added next.
    TreeNode* AddWayBack(TreeNode& way_on, int generation) {
        return &Tree_AddWayBack(lineage_, way_on, generation, page_, pages_.roots.size());
    }

    // -> its root
    TreeNode& AddPageOf(const Cut& cut) {
        TreeNode& clone = Tree_AddClone(lineage_, *cut.node);
        if (!cut.relatives) {
            clone.father = cut.moved[0];
            clone.mother = cut.moved[1];
            TreeNode* back = AddWayBack(*cut.node->father, clone.generation + 1);
            back->father = &clone;
            return *back;
        }
        TreeNode& way_on = *(cut.node->*cut.relatives).back();
        Boxes& boxes = clone.*cut.relatives;
        boxes = {AddWayBack(way_on, way_on.generation)};
        boxes.insert(boxes.end(), cut.moved.rbegin(), cut.moved.rend());
        if (!cut.partner) return clone;
        TreeNode& partner = Tree_AddClone(lineage_, *cut.partner);
        partner.spouses = {&clone};
        return partner;
    }

    Lineage& lineage_;
    const PageSplitting& splitting_;
    TreePages pages_;
    int page_ = 0;
    std::vector<Cut> cuts_;  // in the order of their pages
};

}  // namespace

TreePages Tree_SplitIntoPages(Lineage& lineage, const PageSplitting& splitting) {
    return Splitter(lineage, splitting).Split();
}
