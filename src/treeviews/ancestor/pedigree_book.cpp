#include "treeviews/ancestor/pedigree_book.h"

#include <utility>

#include "Tree/layout/placement.h"
#include "model/people/individual.h"
#include "platform/base/progress.h"

namespace {

constexpr int kMostGenerationsOnPage = 15;

class Splitter {
  public:
    Splitter(const FamilyFile& file, LaidTree& tree, const PedigreeSettings& settings,
             const PageSplitting& splitting)
        : file_(file), tree_(tree), settings_(settings), splitting_(splitting) {}

    bool Split() {
        const auto people = std::ssize(tree_.lineage->nodes);
        tree_.pages = {{&tree_.lineage->root()}};
        for (std::size_t page = 0; page < tree_.pages.size(); ++page) {
            if (!FillPage(static_cast<int>(page))) return false;
            WaitBox(std::min<long long>(placed_, people), people);
        }
        return true;
    }

  private:
    using Parents = std::pair<TreeNode*, TreeNode*>;

    TreeNode& Add(TreeNode node) { return tree_.lineage->nodes.emplace_back(std::move(node)); }

    // A continuation box takes the place of the parents.
    void Close(TreeNode* node) {
        if (!node || (!node->father && !node->mother)) return;
        hidden_[node] = {node->father, std::exchange(node->mother, nullptr)};
        node->father = &Add({.kind = BoxKind::ContinuedOn,
                             .generation = node->generation - 1,
                             .size = splitting_.continuation});
    }
    void Reopen(TreeNode* node) {
        const auto found = hidden_.find(node);
        if (found == hidden_.end()) return;
        std::tie(node->father, node->mother) = found->second;
        hidden_.erase(found);
    }

    bool Fits(TreeNode& root, const Place& room) const {
        const Place bounds = Pedigree_Place(root, settings_).bounds;
        return bounds.width <= room.width && bounds.height <= room.height;
    }

    // Shows the person's parents if the page holds them.
    bool TryParents(TreeNode& root, TreeNode& node, const Place& room) {
        Reopen(&node);
        Close(node.father);
        Close(node.mother);
        if (Fits(root, room)) return true;
        Reopen(node.father);
        Reopen(node.mother);
        Close(&node);
        return false;
    }

    bool FillPage(int page) {
        TreeNode& root = *tree_.pages[page].root;
        TreeNode& head = root.kind != BoxKind::ContinuedFrom ? root
                         : root.father                       ? *root.father
                                                             : *root.mother;
        Place room = splitting_.room;
        if (page == 0) room.height -= splitting_.footnote;

        Close(&head);
        std::vector<TreeNode*> people{&head};
        for (std::size_t i = 0; i < people.size(); ++i) {
            TreeNode& node = *people[i];
            if (!hidden_.contains(&node) || head.generation - node.generation + 1 >= kMostGenerationsOnPage)
                continue;
            if (!TryParents(root, node, room)) {
                if (&node == &head) return false;
                continue;
            }
            for (TreeNode* parent : {node.father, node.mother})
                if (parent) people.push_back(parent);
        }
        placed_ += std::ssize(people) - 1;

        PlacedPedigree placed = Pedigree_Place(root, settings_);
        const Place& bounds = placed.bounds;
        if (bounds.width > room.width || bounds.height > room.height) return false;
        const auto spare = [&](Length has, Length needs) {
            return splitting_.centred ? (has - needs) / 2 : 0;
        };
        Tree_Move(root, room.x + spare(room.width, bounds.width) - bounds.x,
                  room.y + spare(room.height, bounds.height) - bounds.y);
        tree_.pages[page].labels = std::move(placed.labels);
        // The pages that follow come in the order of their boxes, from top to bottom.
        Lineage_Walk(root, [&](TreeNode& node) {
            if (hidden_.contains(&node)) AddPageFor(node, page);
        });
        hidden_.clear();
        return true;
    }

    void AddPageFor(const TreeNode& node, int page) {
        const auto [father, mother] = hidden_.at(&node);
        TreeNode& clone = Add({.kind = BoxKind::Clone,
                               .who = node.who,
                               .generation = node.generation,
                               .father = father,
                               .mother = mother,
                               .size = node.size});
        if (const auto number = tree_.numbers.find(&node); number != tree_.numbers.end())
            tree_.numbers.emplace(&clone, BigNum(number->second));
        TreeNode& back = Add({.kind = BoxKind::ContinuedFrom,
                              .generation = node.generation + 1,
                              .size = splitting_.continuation,
                              .twin = node.father,
                              .page = static_cast<int>(tree_.pages.size())});
        (Ind_GetSex(file_, node.who.individual) == SexFemale ? back.mother : back.father) = &clone;
        node.father->twin = &back;
        node.father->page = page;
        tree_.pages.push_back({&back});
    }

    const FamilyFile& file_;
    LaidTree& tree_;
    const PedigreeSettings& settings_;
    const PageSplitting& splitting_;
    std::unordered_map<const TreeNode*, Parents> hidden_;  // of the page in hand
    long long placed_ = 0;
};

}  // namespace

bool Pedigree_SplitIntoPages(const FamilyFile& file, LaidTree& tree, const PedigreeSettings& settings,
                             const PageSplitting& splitting) {
    return Splitter(file, tree, settings, splitting).Split();
}
