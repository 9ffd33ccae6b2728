/*
 * Keeps the numbers as trees in which no child is nearer than its parent; the roots form one ring,
 * and nearest_ points into it. BringNearer only cuts nodes loose into that ring, and TakeNearest
 * makes up for it by joining roots again. Links are indices into nodes_. The order in which rings
 * are spliced decides between equal distances, so even a harmless-looking reordering can change
 * which number is taken first.
 */
#include "Tree/path/fibonacci_heap.h"

#include <utility>

FibonacciHeap::FibonacciHeap(int count) : nodes_(count) {
    for (int node = 0; node < count; ++node) {
        nodes_[node].left = nodes_[node].right = node;
        // Each goes directly behind 0, so that four numbers stand in the ring as 0, 3, 2, 1.
        if (node) PutRightOf(0, node);
    }
    if (count) nearest_ = 0;
}

// The node's own links stay as they were; relink it before the ring is walked from it.
void FibonacciHeap::Unlink(int node) {
    nodes_[nodes_[node].left].right = nodes_[node].right;
    nodes_[nodes_[node].right].left = nodes_[node].left;
}

void FibonacciHeap::PutRightOf(int place, int node) {
    const int next = nodes_[place].right;
    nodes_[node].left = place;
    nodes_[node].right = next;
    nodes_[place].right = nodes_[next].left = node;
}

void FibonacciHeap::MakeChild(int node, int parent) {
    Unlink(node);
    int& child = nodes_[parent].child;
    if (child == None)
        child = nodes_[node].left = nodes_[node].right = node;
    else
        PutRightOf(child, node);
    nodes_[node].parent = parent;
    nodes_[node].lost = false;
    ++nodes_[parent].degree;
}

int FibonacciHeap::TakeNearest() {
    const int taken = nearest_;
    int child = nodes_[taken].child;
    // Counted by degree, since the ring of children dissolves on the way. For the same reason the
    // next child is read before PutRightOf overwrites the link.
    for (int left = nodes_[taken].degree; left > 0; --left) {
        const int next = nodes_[child].right;
        PutRightOf(taken, child);
        nodes_[child].parent = None;
        child = next;
    }
    // Any other root will do here, as Consolidate looks for the real nearest. The children have to
    // be roots by now, or a lone root with children would pass for the last node.
    nearest_ = nodes_[taken].right == taken ? None : nodes_[taken].right;
    Unlink(taken);
    if (nearest_ != None) Consolidate();
    return taken;
}

// Joins trees until all differ in the number of their root's children.
void FibonacciHeap::Consolidate() {
    std::array<int, 64> by_degree;
    by_degree.fill(None);
    // The roots are copied first, because MakeChild takes nodes out of the ring that the loop
    // would be following.
    std::vector<int> roots;
    int root = nearest_;
    do roots.push_back(root);
    while ((root = nodes_[root].right) != nearest_);
    for (int tree : roots) {
        int degree = nodes_[tree].degree;
        // Roots with 0, 0 and 1 children: the first two join to one with 1, which joins the third
        // to one with 2. At equal distance the later tree stays on top.
        for (; by_degree[degree] != None; ++degree) {
            int other = std::exchange(by_degree[degree], None);
            if (nodes_[tree].distance > nodes_[other].distance) std::swap(tree, other);
            MakeChild(other, tree);
        }
        by_degree[degree] = tree;
    }
    nearest_ = None;
    for (const int tree : by_degree) {
        if (tree == None) continue;
        if (nearest_ == None) {
            nearest_ = tree;
            continue;
        }
        Unlink(tree);
        PutRightOf(nearest_, tree);
        if (nodes_[tree].distance < nodes_[nearest_].distance) nearest_ = tree;
    }
}

void FibonacciHeap::Cut(int node) {
    Node& parent = nodes_[nodes_[node].parent];
    // This needs the node's old right neighbour, so it comes before PutRightOf.
    if (--parent.degree == 0)
        parent.child = None;
    else if (parent.child == node)
        parent.child = nodes_[node].right;
    Unlink(node);
    PutRightOf(nearest_, node);
    nodes_[node].parent = None;
    nodes_[node].lost = false;
}

void FibonacciHeap::BringNearer(int number, int distance) {
    nodes_[number].distance = distance;
    if (int parent = nodes_[number].parent; parent != None && distance < nodes_[parent].distance) {
        Cut(number);
        // Whoever loses a second child becomes a root as well.
        while (nodes_[parent].parent != None) {
            // A first loss only leaves a mark; with the second the parent is cut too, and the
            // check goes on above it.
            if (!std::exchange(nodes_[parent].lost, true)) break;
            const int above = nodes_[parent].parent;
            Cut(parent);
            parent = above;
        }
    }
    if (distance < nodes_[nearest_].distance) nearest_ = number;
}
