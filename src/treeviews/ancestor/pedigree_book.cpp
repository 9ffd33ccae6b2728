/*
 * Cuts a lineage into pages while working through a page list that grows on the way. For each
 * page, FitWidth opens generations until the paper is full, FitHeight closes people until the
 * height fits, and TakeContinued collects those who go on elsewhere. Once the page is placed,
 * AddPageFor appends a page for each of them. hidden_ ties the steps together: it holds the real
 * parents of those who show a continuation box, and is empty again before the next page starts.
 */
#include "treeviews/ancestor/pedigree_book.h"

#include <algorithm>
#include <utility>

#include "model/people/individual.h"
#include "platform/base/progress.h"

namespace {

// FitWidth stops here however wide the paper is; the box that leads back counts as a column.
constexpr std::size_t kMostColumns = 15;

using People = std::vector<TreeNode*>;

class Splitter {
  public:
    Splitter(const FamilyFile& file, LaidTree& tree, const PedigreeSettings& settings,
             const SinglePages& paper)
        : file_(file), tree_(tree), settings_(settings), paper_(paper) {}

    bool Split() {
        const auto people = std::ssize(tree_.lineage->nodes);
        tree_.pages = {{&tree_.lineage->root()}};
        // Goes by index, because AddPageFor appends to the list and may move its elements.
        for (std::size_t page = 0; page < tree_.pages.size(); ++page) {
            if (!FillPage(static_cast<int>(page))) return false;
            // placed_ can pass the number of people, since whoever heads a later page is counted
            // there again.
            WaitBox(std::min<long long>(placed_, people), people);
        }
        return true;
    }

  private:
    using Parents = std::pair<TreeNode*, TreeNode*>;

    // A continuation box takes the place of the parents.
    void Close(TreeNode* node) {
        // Without parents there is nothing to continue, and the box stays as it is.
        if (!node || (!node->father && !node->mother)) return;
        // The box must not be closed already, or its continuation box would be saved over the real
        // parents and these would be lost.
        hidden_[node] = {node->father, std::exchange(node->mother, nullptr)};
        node->father = &Tree_AddWayOn(*tree_.lineage, paper_, node->generation - 1);
    }
    // Undoes Close; does nothing for a box that isn't closed.
    void Open(TreeNode* node) {
        const auto found = hidden_.find(node);
        if (found == hidden_.end()) return;
        std::tie(node->father, node->mother) = found->second;
        hidden_.erase(found);
    }

    // Who is on the page, the person whom it is made for first, and each generation from top to bottom.
    std::vector<People> Generations() const {
        // Index 0 is head_, also when a box that leads back stands before it, and Cut counts its
        // generations the same way. The empty generation that ends the loop is dropped.
        std::vector<People> all{{head_}};
        while (!all.back().empty()) {
            People next;
            for (const TreeNode* node : all.back())
                for (TreeNode* parent : {node->father, node->mother})
                    if (parent && parent->kind != BoxKind::ContinuedOn) next.push_back(parent);
            all.push_back(std::move(next));
        }
        all.pop_back();
        return all;
    }

    // ---- one page ----

    bool FillPage(int page) {
        root_ = tree_.pages[page].root;
        // A box that leads back has a single parent, in whichever slot AddPageFor chose.
        head_ = root_->kind != BoxKind::ContinuedFrom ? root_ : root_->father ? root_->father : root_->mother;
        room_ = paper_.RoomOn(page);
        if (!FitWidth() || !FitHeight()) return false;
        // Comes before the placement, because it removes some continuation boxes that would
        // otherwise still take up room.
        const std::vector<Continued> continued = TakeContinued();

        PlacedPedigree placed = AncLayout_Place(*root_, settings_);
        LaidTree_PutOnPage(*root_, placed.bounds, paper_, page);
        tree_.pages[page].labels = std::move(placed.labels);
        for (const auto& [node, parents] : continued) AddPageFor(*node, parents, page);
        return true;
    }

    // Shows as many generations as the page is wide enough for.
    bool FitWidth() {
        Close(head_);
        People last{head_};
        // The least is a person with parents, two columns, or three with the box that leads back.
        for (std::size_t columns = head_ == root_ ? 2 : 3; columns <= kMostColumns && !last.empty();
             ++columns) {
            People next;
            for (TreeNode* node : last) {
                // Everybody in `last` was closed before, so whoever isn't hidden has no parents.
                if (!hidden_.contains(node)) continue;
                Open(node);
                for (TreeNode* parent : {node->father, node->mother}) {
                    if (!parent) continue;
                    // Closed at once, so that the width is measured with the continuation boxes
                    // this generation would need.
                    Close(parent);
                    next.push_back(parent);
                }
            }
            if (!next.empty() && AncLayout_SetupColumns(*root_, settings_.columns).width > room_.width) {
                // Takes the new generation back: it loses its continuation boxes, and the one
                // before gets its own again.
                std::ranges::for_each(next, [&](TreeNode* parent) { Open(parent); });
                std::ranges::for_each(last, [&](TreeNode* node) { Close(node); });
                // If `last` is still the first person, not even the parents fit, and the whole
                // book fails.
                return last.front() != head_;
            }
            last = std::move(next);
        }
        return true;
    }

    // One cut that is enough, as far from the root as can be. While there is none, the last one of one
    // generation after the other goes on without ancestors.
    bool FitHeight() {
        // With five generations, `last` is 4. The first round tries one person of generation 3,
        // then each of 2 and of 1; if no single cut will do, one of generation 1 stays closed and
        // the next round does the same down to generation 2.
        if (Fits()) return true;
        const int last = static_cast<int>(Generations().size()) - 1;
        for (int least = 1; least < last; ++least) {
            if (Cut(last - 1, Try::First)) return true;
            for (int generation = last - 2; generation >= least; --generation)
                if (Cut(generation, Try::Each)) return true;
            if (Cut(least, Try::EachAndKeepLast)) return true;
        }
        // Works back towards the root, closing one more in each generation. After generation 1
        // only the first person and the parents are left; generation 0 is never cut, so if that is
        // too high the page fails.
        for (int generation = last - 1; generation > 0; --generation)
            if (Cut(generation, Try::EachAndKeepLast)) return true;
        return false;
    }

    bool Fits() const {
        const Place bounds = AncLayout_Place(*root_, settings_).bounds;
        return bounds.width <= room_.width && bounds.height <= room_.height;
    }

    enum class Try { First, Each, EachAndKeepLast };
    bool Cut(int generation, Try which) {
        WaitBox_CheckAbort();
        const std::vector<People> all = Generations();
        if (generation >= std::ssize(all)) return false;
        People people = all[generation];
        // Those already closed, and those without parents, have nothing to give.
        std::erase_if(people, [&](TreeNode* node) {
            return hidden_.contains(node) || (!node->father && !node->mother);
        });
        if (which == Try::First && !people.empty()) people.resize(1);
        std::vector<Length> heights;
        AddHeights(*head_, 1, heights);
        for (TreeNode* node : people) {
            // Most cuts leave far too much: that needs no layout to be seen.
            std::vector<Length> left = heights;
            // Takes off the person with all ancestors, then adds the person again. With room for
            // 1000 and eight boxes of 150 in generation 3, a cut in generation 3 leaves 1200 there
            // and is passed over; one in generation 2 removes two of them, and 900 is worth a
            // layout.
            AddHeights(*node, -1, left);
            left[generation] += node->size.height;
            if (std::ranges::max(left) > room_.height) continue;
            Close(node);
            if (Fits()) return true;
            Open(node);
        }
        // The tries above were all undone; this cut stays, and the next call starts from a smaller
        // page.
        if (which == Try::EachAndKeepLast && !people.empty()) Close(people.back());
        return false;
    }
    // Of all boxes in each generation.
    void AddHeights(const TreeNode& node, int times, std::vector<Length>& heights) const {
        const auto generation = static_cast<std::size_t>(head_->generation - node.generation);
        if (heights.size() <= generation) heights.resize(generation + 1);
        heights[generation] += times * node.size.height;
        for (const TreeNode* parent : {node.father, node.mother})
            if (parent && parent->kind != BoxKind::ContinuedOn) AddHeights(*parent, times, heights);
    }

    // ---- the pages that follow ----

    struct Continued {
        TreeNode* node;
        Parents parents;
    };
    // Those on the page who have more ancestors. Who has another box before it goes on from there.
    std::vector<Continued> TakeContinued() {
        std::vector<Continued> continued;
        MarkSet before;
        for (const People& generation : Generations()) {
            for (TreeNode* node : generation) {
                ++placed_;
                // Generations run upwards from the first person, so the box nearest to that person
                // goes on, and a later one just loses its continuation box.
                const bool again = before.Has(node->who.individual);
                before.Set(node->who.individual, true);
                const auto found = hidden_.find(node);
                if (found == hidden_.end()) continue;
                if (again)
                    node->father = nullptr;
                else
                    continued.push_back({node, found->second});
                // Erased without Open: the box keeps its continuation box, while the real parents
                // are handed to the clone.
                hidden_.erase(found);
            }
        }
        // The others have gone to a later page, and start anew there.
        while (!hidden_.empty()) Open(hidden_.begin()->first);
        return continued;
    }

    void AddPageFor(const TreeNode& node, const Parents& parents, int page) {
        // The clone takes over the real parents. node.father has to be the continuation box by
        // now, as it is linked with the box that leads back.
        TreeNode& clone = Tree_AddClone(*tree_.lineage, node);
        std::tie(clone.father, clone.mother) = parents;
        // Numbers are looked up by box, so the clone needs an entry of its own.
        if (const auto number = tree_.numbers.find(&node); number != tree_.numbers.end())
            tree_.numbers.emplace(&clone, BigNum(number->second));
        // pages.size() is the index that the new page is about to get, so this must come before
        // the push_back.
        TreeNode& back =
            Tree_AddWayBack(*tree_.lineage, *node.father, node.generation + 1, page, tree_.pages.size());
        (Ind_GetSex(file_, node.who.individual) == SexFemale ? back.mother : back.father) = &clone;
        tree_.pages.push_back({&back});
    }

    const FamilyFile& file_;
    LaidTree& tree_;
    const PedigreeSettings& settings_;
    const SinglePages& paper_;

    // Of the page in hand.
    TreeNode* root_ = nullptr;  // its first box
    TreeNode* head_ = nullptr;  // the first person
    Place room_;
    // From a closed box to its real parents, which nothing else on the page points to from there.
    std::unordered_map<TreeNode*, Parents> hidden_;
    // Runs on over all pages and serves only the progress display.
    long long placed_ = 0;
};

}  // namespace

bool AncLayout_LayoutBook(const FamilyFile& file, LaidTree& tree, const PedigreeSettings& settings,
                          const SinglePages& pages) {
    return Splitter(file, tree, settings, pages).Split();
}
