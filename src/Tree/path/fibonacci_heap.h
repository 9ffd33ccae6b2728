#pragma once
// A queue of the numbers 0 to count - 1 by their distance: a Fibonacci heap, for which a shorter distance is
// cheap. Which of several equally near ones comes first is part of its contract: a highlighted relationship
// takes the same way each time that the file is opened, whoever opens it.

#include <array>
#include <vector>

class FibonacciHeap {
  public:
    static constexpr int Far = 0x7FFFFFFF;

    explicit FibonacciHeap(int count);  // all of them, and all far

    bool empty() const { return nearest_ == None; }
    int DistanceOf(int number) const { return nodes_[number].distance; }
    int TakeNearest();
    void BringNearer(int number, int distance);  // one that wasn't taken

  private:
    static constexpr int None = -1;
    struct Node {
        int distance = Far;
        int left = None, right = None;  // a ring of brothers
        int parent = None, child = None;
        int degree = 0;     // children
        bool lost = false;  // a child, since it has its parent
    };

    void Unlink(int node);
    void PutRightOf(int place, int node);
    void MakeChild(int node, int parent);
    void Cut(int node);
    void Consolidate();

    std::vector<Node> nodes_;
    int nearest_ = None;
};
