#pragma once
// One person's ancestors and descendants as the boxes of a chart, read from the family file. The hourglass,
// the vertical tree and the fans are all made of it. A person who is reached in two ways has two boxes.

#include <deque>
#include <vector>

#include "Tree/chart_sheet.h"
#include "Tree/family/direct_line.h"
#include "Tree/path/relation_path.h"

struct TreeNode {
    BoxKind kind = BoxKind::Person;
    ChartPerson who;
    int generation = 0;  // 0 the root's, negative above it
    bool on_path = false;

    // Ancestors have parents, descendants have spouses and children, and the root has both. A couple's
    // children hang from the spouse's box; a person's own are those without a known partner.
    TreeNode* father = nullptr;
    TreeNode* mother = nullptr;
    std::vector<TreeNode*> spouses;
    std::vector<TreeNode*> children;
    const TreeNode* from = nullptr;  // whose parent or child this is, on the way from the root

    // ---- what the layout works out ----
    Extent size;  // as measured
    Place place;
    bool moved = false;        // by the user
    int column_row = 0;        // from 1 in a column of children; 0 in a row of them
    bool beside = false;       // a continuation box that stands for spouses
    TreeNode* left = nullptr;  // neighbour in its row
    TreeNode* twin = nullptr;  // of a continuation box: the one at the other end
    int page = 0;              // of a continuation box: where it stands
};

enum class MissingAncestors {
    Omitted,
    TakeRoom,  // as far up as the known ones go, unseen: the tree gets the shape of a full one
    Shown,     // as empty boxes, in all generations asked for
};

struct LineageScope {
    // Generations, the root's own among them. Without any of descendants he has no spouses either.
    int ancestors = 1;
    int descendants = 1;
    bool duplicates = true;  // the ancestors and descendants of a repeated person come again with him
    MissingAncestors missing = MissingAncestors::Omitted;
    // Each parent's ancestors come before the other parent, each child's descendants before the next child.
    // Else both parents come first, all spouses, and all children of a couple. Repeated people are numbered
    // in that order.
    bool in_depth = false;
    bool blank_spouses = false;  // the root's marriages without a partner get an empty box for one
    DirectLine line;             // goes as far down as it is long, whatever `descendants` says
};

class Lineage {
  public:
    // May ask the user: see ChartCensus.
    Lineage(const FamilyFile& file, RecordNo root, const LineageScope& scope);
    Lineage() = default;  // for who adds the boxes himself, the root's first
    Lineage(const Lineage&) = delete;
    Lineage& operator=(const Lineage&) = delete;

    TreeNode& root() { return nodes.front(); }
    const TreeNode& root() const { return nodes.front(); }
    int generations() const { return ancestors + descendants - 1; }

    std::deque<TreeNode> nodes;  // a layout may add its own
    int ancestors = 1;           // generations reached, the root's own among them
    int descendants = 1;
    bool stopped = false;  // it grew too large, and is incomplete
};

// Calls back with every box that is reached from this one, parents and spouses before their relatives.
template <class Node, class Visit>
void Lineage_Walk(Node& node, const Visit& visit) {
    visit(node);
    if (node.father) Lineage_Walk<Node>(*node.father, visit);
    if (node.mother) Lineage_Walk<Node>(*node.mother, visit);
    for (TreeNode* spouse : node.spouses) Lineage_Walk<Node>(*spouse, visit);
    for (TreeNode* child : node.children) Lineage_Walk<Node>(*child, visit);
}

// By mistake somebody may be his own ancestor. His relatives don't come again where he is met again.
bool Lineage_IsLoop(const TreeNode& node);

// Those who are shown below this box.
bool Lineage_HasGrandchildren(const TreeNode& node);

// In a fan the parents are a couple, and the way to the mother leads over the father.
enum class WayToMother { Direct, OverFather };
// Sets on_path in the boxes between the two people; `roots` are those of the pages.
void Lineage_MarkPath(const std::vector<TreeNode*>& roots, const RelationEnds& ends, WayToMother way);
