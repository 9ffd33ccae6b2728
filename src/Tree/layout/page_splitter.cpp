#include "Tree/layout/page_splitter.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <unordered_map>
#include <utility>

#include "Tree/layout/placement.h"
#include "platform/base/progress.h"

namespace {

using Boxes = std::vector<TreeNode*>;

bool EndsInContinuation(const Boxes& boxes) {
    return !boxes.empty() && boxes.back()->kind == BoxKind::ContinuedOn;
}

// How many of them may go to another page. A page keeps the first of those for whom it was made.
std::size_t Movable(const Boxes& boxes, bool keep_one = false) {
    const bool continues = !boxes.empty() && boxes.front()->kind == BoxKind::ContinuedFrom;
    const std::size_t people = boxes.size() - continues - EndsInContinuation(boxes);
    return people && (continues || keep_one) ? people - 1 : people;
}

class Splitter {
  public:
    Splitter(Lineage& lineage, const PageSplitting& splitting) : lineage_(lineage), splitting_(splitting) {}

    TreePages Split() {
        const auto estimate = static_cast<long long>(lineage_.nodes.size() / 10);
        pages_.roots = {&lineage_.root()};
        for (std::size_t page = 0; page < pages_.roots.size(); ++page) {
            if (pages_.roots.size() > TreeMostPages) return {.fit = TreeFit::BoxTooBig};
            FitPage(*pages_.roots[page], page == 0);
            AddPagesAfter(static_cast<int>(page));
            WaitBox(static_cast<long long>(page), std::max<long long>(estimate, std::ssize(pages_.roots)));
        }
        return pages_;
    }

  private:
    // What was taken from a box of the page in hand. It only becomes a page when the box itself stays.
    struct Cut {
        TreeNode* father = nullptr;
        TreeNode* mother = nullptr;
        Boxes spouses;  // the last one first
        Boxes children;
    };

    enum Side { Ancestors, Descendants };
    using PlaceRows = std::function<PlacedSide(int rows)>;
    using FitsPage = std::function<bool(const Place& bounds)>;

    // ---- one page ----

    void FitPage(TreeNode& root, bool first) {
        Place room = splitting_.room;
        if (first) room.height -= splitting_.footnote;
        Place bounds = FitAncestors(root, first, room);
        bounds = FitDescendants(root, bounds, room);
        if (!Fits(bounds, room)) pages_.fit = TreeFit::Overfull;

        const auto spare = [&](Length has, Length needs) {
            return splitting_.centred ? std::max<Length>(0, has - needs) / 2 : 0;
        };
        Tree_Move(root, room.x + spare(room.width, bounds.width) - bounds.x,
                  room.y + spare(room.height, bounds.height) - bounds.y);
    }

    static bool Fits(const Place& bounds, const Place& room) {
        return bounds.width <= room.width && bounds.height <= room.height;
    }

    Place FitAncestors(TreeNode& root, bool first, const Place& room) {
        // On the first page the root stands in the middle, and the lower half is kept for his descendants.
        Length below = 0;
        if (first) {
            for (const TreeNode* spouse : root.spouses) below = std::max(below, spouse->size.height);
            if (lineage_.descendants > 1) below = room.height / 2;
        }
        const auto needed = [&](const Place& bounds) {
            if (!first) return bounds;
            const Place mirrored{root.size.width - bounds.right(), 0, bounds.width, below};
            return Place_Union(bounds, mirrored);
        };
        return FitSide([&](int rows) { return Tree_PlaceAncestors(root, AncestorSpacing::Squished, rows); },
                       [&](const Place& bounds) { return Fits(needed(bounds), room); }, Ancestors);
    }

    Place FitDescendants(TreeNode& root, const Place& above, const Place& room) {
        return Place_Union(
            above,
            FitSide([&](int rows) { return Tree_PlaceDescendants(root, false, rows, {splitting_.row_gap}); },
                    [&](const Place& bounds) { return Fits(Place_Union(above, bounds), room); },
                    Descendants));
    }

    // Takes in one row after the other, and cuts until they fit. -> the bounds
    Place FitSide(const PlaceRows& place, const FitsPage& fits, Side which) {
        for (int rows = 1;; ++rows) {
            PlacedSide side;
            do side = place(rows);
            while (!fits(side.bounds) && (which == Ancestors ? CutAncestors(side) : CutDescendants(side)));
            if (std::ssize(side.rows) >= rows) continue;
            TakeBackSmallCuts(side, which, [&] { return fits(place(rows).bounds); });
            return place(rows).bounds;
        }
    }

    // A continuation box is about as wide as a person's, and later cuts may have made room: nobody should get
    // a page of his own when he can stay.
    void TakeBackSmallCuts(const PlacedSide& side, Side which, const std::function<bool()>& still_fits) {
        for (const Boxes& row : side.rows) {
            for (TreeNode* node : row) {
                const auto found = cuts_.find(node);
                if (found == cuts_.end() || !IsSmall(found->second)) continue;
                // The root's row is on both sides, and only the ancestors' side can tell whether parents fit.
                if ((found->second.father || found->second.mother) != (which == Ancestors)) continue;
                const TreeNode with_cut = *node;
                Restore(*node, found->second);
                if (still_fits())
                    cuts_.erase(found);
                else
                    *node = with_cut;
            }
        }
    }

    // It leads to no further generation.
    static bool IsSmall(const Cut& cut) {
        const auto is_last = [](const TreeNode* box) {
            return !box || (!box->father && !box->mother && box->children.empty());
        };
        return is_last(cut.father) && is_last(cut.mother) && std::ranges::all_of(cut.spouses, is_last) &&
               std::ranges::all_of(cut.children, [&](const TreeNode* child) {
                   return is_last(child) && std::ranges::all_of(child->spouses, is_last);
               });
    }

    // ---- what goes: the least, as far from the root as can be ----

    bool CutAncestors(const PlacedSide& side) {
        for (const Boxes& row : side.rows | std::views::reverse | std::views::drop(1)) {
            for (TreeNode* node : row | std::views::reverse) {
                const TreeNode* parent = node->father ? node->father : node->mother;
                if (node->kind != BoxKind::Person || !parent || IsContinuation(parent->kind)) continue;
                Rejoin(node->father);
                Rejoin(node->mother);
                Cut& cut = cuts_[node];
                cut.father = std::exchange(node->father, &AddContinuation(node->generation - 1));
                cut.mother = std::exchange(node->mother, nullptr);
                return true;
            }
        }
        return false;
    }

    bool CutDescendants(const PlacedSide& side) {
        // The last row comes last: its children aren't on the page yet, only its spouses can go.
        for (const Boxes& row : side.rows | std::views::reverse | std::views::drop(1))
            if (CutSpouse(row) || CutChild(row)) return true;
        return CutSpouse(side.rows.back());
    }

    bool CutSpouse(const Boxes& row) {
        const auto spouses = [&](const TreeNode* node) {
            // In the place of a single spouse a continuation box would gain nothing.
            return node->spouses.size() < 2 ? 0 : Movable(node->spouses, node == &lineage_.root());
        };
        TreeNode* node = std::ranges::max(row, {}, spouses);
        if (!spouses(node)) return false;
        MoveLast(node->spouses, cuts_[node].spouses, node->generation);
        node->spouses.back()->beside = true;
        return true;
    }

    bool CutChild(const Boxes& row) {
        TreeNode* node =
            std::ranges::max(row, {}, [](const TreeNode* each) { return Movable(each->children); });
        if (!Movable(node->children)) return false;
        MoveLast(node->children, cuts_[node].children, node->generation + 1);
        return true;
    }

    void MoveLast(Boxes& boxes, Boxes& moved, int generation) {
        if (moved.empty()) boxes.push_back(&AddContinuation(generation));
        const auto last = boxes.end() - 2;
        Rejoin(moved.emplace_back(*last));
        boxes.erase(last);
    }

    // Whoever goes to another page gets back what was taken from him and his: there it may well fit.
    void Rejoin(TreeNode* node) {
        if (!node) return;
        for (TreeNode* relative : RelativesOnPage(*node)) Rejoin(relative);
        const auto found = cuts_.find(node);
        if (found == cuts_.end()) return;
        Restore(*node, found->second);
        cuts_.erase(found);
    }

    static void Restore(TreeNode& node, const Cut& cut) {
        if (cut.father || cut.mother) node.father = cut.father, node.mother = cut.mother;
        for (auto [boxes, moved] :
             {std::pair(&node.spouses, &cut.spouses), std::pair(&node.children, &cut.children)}) {
            if (moved->empty()) continue;
            boxes->pop_back();
            boxes->insert(boxes->end(), moved->rbegin(), moved->rend());
        }
    }

    static Boxes RelativesOnPage(const TreeNode& node) {
        Boxes all = node.spouses;
        all.insert(all.end(), node.children.begin(), node.children.end());
        all.insert(all.end(), {node.father, node.mother});
        // A box that was never placed has lost nobody, and its relatives haven't either.
        std::erase_if(all, [](const TreeNode* each) { return !each || !each->place.width; });
        return all;
    }

    // ---- the pages that follow ----

    TreeNode& AddContinuation(int generation, BoxKind kind = BoxKind::ContinuedOn) {
        return lineage_.nodes.emplace_back(
            TreeNode{.kind = kind, .generation = generation, .size = splitting_.continuation});
    }
    TreeNode& AddClone(const TreeNode& node) {
        return lineage_.nodes.emplace_back(TreeNode{
            .kind = BoxKind::Clone, .who = node.who, .generation = node.generation, .size = node.size});
    }
    // The other end of a continuation box, for the page that is added next.
    TreeNode& AddWayBack(TreeNode& way_on, int page, int generation) {
        TreeNode& back = AddContinuation(generation, BoxKind::ContinuedFrom);
        back.beside = way_on.beside;
        back.twin = &way_on;
        back.page = static_cast<int>(pages_.roots.size());
        way_on.twin = &back;
        way_on.page = page;
        return back;
    }
    Boxes Continued(const Boxes& boxes, const Boxes& moved, int page) {
        Boxes all{&AddWayBack(*boxes.back(), page, boxes.back()->generation)};
        all.insert(all.end(), moved.rbegin(), moved.rend());
        return all;
    }

    void AddPagesAfter(int page) {
        std::unordered_map<const TreeNode*, const TreeNode*> partners;  // by spouse
        Lineage_Walk(*pages_.roots[page], [&](TreeNode& node) {
            for (const TreeNode* spouse : node.spouses) partners[spouse] = &node;
            const auto found = cuts_.find(&node);
            if (found == cuts_.end()) return;
            const Cut& cut = found->second;
            if (cut.father || cut.mother) {
                TreeNode& back = AddWayBack(*node.father, page, node.generation + 1);
                back.father = &AddClone(node);
                back.father->father = cut.father;
                back.father->mother = cut.mother;
                pages_.roots.push_back(&back);
            }
            if (!cut.spouses.empty()) {
                TreeNode& clone = AddClone(node);
                clone.spouses = Continued(node.spouses, cut.spouses, page);
                pages_.roots.push_back(&clone);
            }
            if (!cut.children.empty()) {
                TreeNode* head = &AddClone(node);
                head->children = Continued(node.children, cut.children, page);
                if (const auto partner = partners.find(&node); partner != partners.end()) {
                    TreeNode* spouse = std::exchange(head, &AddClone(*partner->second));
                    head->spouses = {spouse};
                }
                pages_.roots.push_back(head);
            }
        });
        cuts_.clear();
    }

    Lineage& lineage_;
    const PageSplitting& splitting_;
    TreePages pages_;
    std::unordered_map<const TreeNode*, Cut> cuts_;
};

}  // namespace

TreePages Tree_SplitIntoPages(Lineage& lineage, const PageSplitting& splitting) {
    return Splitter(lineage, splitting).Split();
}
