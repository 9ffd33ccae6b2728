/*
 * Fills each page by trial: the next hidden person is put among the boxes, the whole page is laid
 * out again, and whoever makes it too large is taken back. This changes the lists of spouses and
 * children in the tree itself, which then hold what the page shows and its continuation boxes.
 * When nobody more fits, those still hidden go to clones that head new pages, and these are filled
 * in turn. The hidden people are found by the addresses of those lists, so nodes must not move
 * meanwhile.
 */
#include "treeviews/descendant/progeny_book.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <utility>

#include "Tree/layout/placement.h"
#include "platform/base/progress.h"
#include "treeviews/descendant/progeny_placement.h"

namespace {

using Boxes = std::vector<TreeNode*>;  // someone's spouses or children

class Splitter {
  public:
    Splitter(Lineage& lineage, const SinglePages& paper) : lineage_(lineage), paper_(paper) {}

    Boxes Split() {
        const auto people = static_cast<long long>(lineage_.nodes.size());
        pages_ = {{&lineage_.root()}};
        Boxes roots;
        // pages_ grows during this loop, as a filled page appends those that go on from it.
        for (int page = 0; page < std::ssize(pages_); ++page) {
            if (pages_.size() > TreeMostPages || !FillPage(page)) return {};
            AddPagesAfter(page);
            roots.push_back(pages_[page].root);
            WaitBox(std::min(shown_, people), people);
        }
        return roots;
    }

  private:
    // Spouses or children who aren't on the page, the next one last.
    struct Hidden {
        Boxes boxes;
        TreeNode* way_on = nullptr;  // the continuation box in their place
        int before = 0, all = 0;     // children before the next one, on earlier pages too; and all of them
    };
    struct Page {
        TreeNode* root = nullptr;
        Boxes* continues = nullptr;  // none for the first page
        int before = 0, all = 0;
    };

    // ---- who is on the page ----

    void Hide(Boxes& boxes, std::size_t keep, bool spouses) {
        // With `keep` 1, A B C becomes A and the way on, while C B wait in reverse, so that B is
        // taken from the end first. `all` counts only those who wait, here 2. A list no longer
        // than `keep` gets no entry.
        if (boxes.size() <= keep) return;
        Hidden& hidden = hidden_[&boxes];
        hidden.boxes.assign(boxes.rbegin(), boxes.rend() - static_cast<std::ptrdiff_t>(keep));
        hidden.all = static_cast<int>(hidden.boxes.size());
        hidden.way_on = &Tree_AddWayOn(lineage_, paper_, boxes.back()->generation, spouses);
        boxes.resize(keep);
        boxes.push_back(hidden.way_on);
    }
    void Unhide(Boxes& boxes) {
        const auto found = hidden_.find(&boxes);
        if (found == hidden_.end()) return;
        // Right only while nobody hidden from this list has been shown since: the last box must be
        // the way on.
        boxes.pop_back();
        boxes.insert(boxes.end(), found->second.boxes.rbegin(), found->second.boxes.rend());
        hidden_.erase(found);
    }
    // Of somebody new on the page there is the first spouse, and no children.
    template <class Visit>
    static void ForRelatives(TreeNode& node, const Visit& visit) {
        visit(node.spouses, true);
        visit(node.children, false);
        if (!node.spouses.empty()) visit(node.spouses.front()->children, false);
    }

    // Puts the next one where the way on stood and moves that behind, or drops it after the last
    // one. Hiding the relatives adds entries to hidden_, but an unordered_map keeps references to
    // its elements valid, `hidden` among them.
    TreeNode& Show(Hidden& hidden, Boxes& boxes) {
        TreeNode& next = *hidden.boxes.back();
        ForRelatives(next, [&](Boxes& relatives, bool spouses) { Hide(relatives, spouses, spouses); });
        boxes.back() = &next;
        hidden.boxes.pop_back();
        if (!hidden.boxes.empty()) boxes.push_back(hidden.way_on);
        ++hidden.before;
        return next;
    }
    // Undoes the latest Show of this list and no earlier one: the relatives must still be as Show
    // hid them.
    void TakeBack(Hidden& hidden, Boxes& boxes) {
        if (!hidden.boxes.empty()) boxes.pop_back();
        TreeNode& last = *boxes.back();
        ForRelatives(last, [&](Boxes& relatives, bool) { Unhide(relatives); });
        boxes.back() = hidden.way_on;
        hidden.boxes.push_back(&last);
        --hidden.before;
    }

    // ---- one page ----

    bool FillPage(int number) {
        const Page page = pages_[number];
        TreeNode& root = *page.root;
        const Place room = paper_.RoomOn(number);
        Place bounds;
        // Lays out the whole page as it is now, so places and bounds belong to the latest try,
        // even to a failed one.
        const auto fits = [&] {
            bounds = DescLay_PlaceBoxes(root, ProgenyStyle::Rows, true);
            return bounds.width <= room.width && bounds.height <= room.height;
        };
        // By how far they are from the root; later siblings count as further.
        std::multimap<int, Boxes*> queue;
        const auto add = [&](Boxes& boxes, int level) {
            if (IsCut(boxes)) queue.emplace(level, &boxes);
        };
        // A list that fails isn't queued again and stays cut on this page, while others may still
        // grow.
        const auto try_next = [&](Boxes& boxes, int level) {
            Hidden& hidden = hidden_.at(&boxes);
            TreeNode& next = Show(hidden, boxes);
            if (!fits()) {
                TakeBack(hidden, boxes);
                return false;
            }
            ++shown_;
            // Spouses keep their level. Of four children starting at level 2, the first leaves 2 +
            // 6/4 = 3 for the second, then come 3 + 9/4 = 5 and 5 + 12/4 = 8. In a family of ten
            // the first two add nothing, as 6/10 and 9/10 give 0.
            add(boxes, hidden.way_on->beside ? level : level + (3 * hidden.before + 3) / hidden.all);
            ForRelatives(next, [&](Boxes& relatives, bool spouses) { add(relatives, level + !spouses); });
            return true;
        };

        if (page.continues) {
            Hide(*page.continues, 1, page.continues->front()->beside);
            Hidden& hidden = hidden_.at(page.continues);
            // The counts go on from the earlier page, so levels rise as if the family were still
            // in one piece.
            if (page.all) hidden.before = page.before, hidden.all = page.all;
            // A page without anyone new would be followed by another just like it, without end.
            if (!try_next(*page.continues, hidden.way_on->beside ? 1 : 2)) return false;
        } else {
            ForRelatives(root, [&](Boxes& relatives, bool spouses) { Hide(relatives, spouses, spouses); });
            if (!fits()) return false;
            // The first family begins before the next spouse comes.
            Boxes& children = root.spouses.empty() ? root.children : root.spouses.front()->children;
            if (hidden_.contains(&children)) try_next(children, 2);
            add(root.spouses, 1);
            if (&children != &root.children) add(root.children, 2);
        }
        while (!queue.empty()) {
            // Among equal levels, the list queued first has its turn first.
            const auto [level, boxes] = *queue.begin();
            queue.erase(queue.begin());
            try_next(*boxes, level);
        }

        // The last try may have failed and left its places behind; what is on the page now has
        // fitted before.
        fits();
        LaidTree_PutOnPage(root, bounds, paper_, number);
        return true;
    }

    // ---- the pages that follow ----

    // They come in the order of their continuation boxes, row by row.
    void AddPagesAfter(int page) {
        std::vector<std::pair<TreeNode*, TreeNode*>> boxes;  // with the descendant of their group
        const auto add_group = [&](TreeNode& node) {
            if (IsContinuation(node.kind)) return;
            if (IsCut(node.spouses)) {
                TreeNode& clone = Tree_AddClone(lineage_, node);
                Continue(node.spouses, clone.spouses, clone, page);
            }
            Boxes group = node.spouses;
            group.insert(group.begin() + SpousesBefore(node), &node);
            for (TreeNode* box : group) boxes.emplace_back(box, &node);
        };
        add_group(*pages_[page].root);
        for (std::size_t i = 0; i < boxes.size(); ++i) {
            // A copy, because add_group makes the vector grow and may move its elements.
            const auto [box, descendant] = boxes[i];
            for (TreeNode* child : box->children) add_group(*child);
            if (!IsCut(box->children)) continue;
            TreeNode& clone = Tree_AddClone(lineage_, *box);
            TreeNode* root = &clone;
            // The children of a spouse need the whole couple above them, so the descendant is
            // cloned too, with this one spouse.
            if (box != descendant) {
                root = &Tree_AddClone(lineage_, *descendant);
                root->spouses = {&clone};
            }
            Continue(box->children, clone.children, *root, page);
        }
        hidden_.clear();
    }
    bool IsCut(const Boxes& boxes) const {
        const auto found = hidden_.find(&boxes);
        // A list that was shown to its end keeps its entry, with no boxes in it.
        return found != hidden_.end() && !found->second.boxes.empty();
    }
    void Continue(const Boxes& from, Boxes& to, TreeNode& root, int page) {
        const Hidden& hidden = hidden_.at(&from);
        // The size of pages_ is the number that the new page is about to get.
        to = {&Tree_AddWayBack(lineage_, *hidden.way_on, hidden.way_on->generation, page, pages_.size())};
        to.insert(to.end(), hidden.boxes.rbegin(), hidden.boxes.rend());
        pages_.push_back({&root, &to, hidden.before, hidden.all});
    }

    Lineage& lineage_;
    const SinglePages& paper_;
    std::vector<Page> pages_;
    std::unordered_map<const Boxes*, Hidden> hidden_;  // from the page in hand
    long long shown_ = 0;
};

}  // namespace

std::vector<TreeNode*> DescPage_Paginate(Lineage& lineage, const SinglePages& pages) {
    return Splitter(lineage, pages).Split();
}
