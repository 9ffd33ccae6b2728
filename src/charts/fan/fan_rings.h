#pragma once
// The boxes of one fan on their rings, and the angles that they take there: from 0 on against the clock, each
// box somewhere between the first and the last of those that follow from it in the next ring.

#include <vector>

#include "Tree/family/lineage.h"

// As styles keep them; any other number is generous.
enum class FanDensity {
    Generous = 1,   // each branch has a sector to itself, and the gaps grow until the fan is full
    Condensed = 2,  // a box keeps clear of other families in the rings next to its own
    Squished = 3,   // only of its neighbours, with half the gaps
};

struct FanBoxSize {
    double radial = 0;  // along its text
    double arc = 0;     // across it, at the ring's inner edge
};

struct FanBox {
    const TreeNode* node = nullptr;
    bool spouse = false;  // of the box before, or of the one whose spouse that is
    FanBoxSize size = {};
    int parent = 0;    // in the ring inside
    int children = 0;  // where its own begin in the ring outside; they end where the next box's begin
    double start = 0;  // radians
    double width = 0;

    double end() const { return start + width; }
    double centre() const { return start + width / 2; }
};

struct FanRing {
    std::vector<FanBox> boxes;
    double depth = 0;  // with the gap outside it
    double inner = 0;  // radius
};

class FanRings {
  public:
    enum Side { Ancestors, Descendants };
    FanRings(const TreeNode& root, Side side, FanDensity density, double span);

    std::vector<FanRing> rings;  // the caller sets the sizes of the boxes and the depths
    const double ring_gap;
    double centre = 2400;  // radius of the empty middle

    struct Run {
        int first = 0, end = 0;
        bool empty() const { return first == end; }
    };
    Run FirstRing() const { return {0, static_cast<int>(rings[0].boxes.size())}; }
    Run ChildrenOf(int ring, Run parents) const;  // with their spouses

    // Widens the centre until all boxes fit into the span, or the gaps of a generous fan until it is full.
    void Fill();
    // Gives the boxes the angles that the centre leaves them. In an hourglass the root stands in the middle,
    // and takes none. -> the angle that they need, with a last gap
    double Place(bool with_root = true);
    // Closes up the families of a fan that isn't generous, and centres parents, as far as there is room.
    void Refine();
    double End() const;  // of the box that reaches furthest
    void Turn(double angle);

  private:
    void AddAncestor(const TreeNode& node, std::size_t ring);
    void AddDescendant(const TreeNode& node, std::size_t ring, bool spouse);
    void AddBox(const TreeNode& node, std::size_t ring, bool spouse);

    bool IsGenerous() const { return density_ == FanDensity::Generous; }
    double GapAngle(int ring) const { return rings[ring].inner > 0 ? gap_ / rings[ring].inner : 0; }
    double FirstChild(int ring, Run run) const { return rings[ring].boxes[run.first].centre(); }
    double LastChild(int ring, Run run) const;  // that is no spouse
    double EarliestStart(int ring, int box) const;
    double LatestStart(int ring, int box, double beyond_uncle = 0) const;
    double RoomBehind(int ring, Run run) const;

    double PlaceRun(int ring, Run run, double parent, double end);
    void Move(int ring, Run run, double angle);
    double CloseUp(int ring, Run run, double angle);
    bool CompactRun(int ring, Run run, double limit);
    void CentreRun(int ring, Run run, double limit);

    const FanDensity density_;
    const double span_;
    double gap_;  // between neighbours
};
