#pragma once
// The boxes of one fan on their rings, and the angles that they take there: from 0 on against the clock, each
// box in the middle of those that follow from it in the next ring. Before the empty centre has to grow, the
// boxes of a fan that isn't generous give that up: then they stand anywhere between the first and the last of
// them.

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
    double wish = 0;  // for its centre, while the fan is squeezed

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
    // Without `with_root` the first ring holds his parents, or his spouses.
    FanRings(const TreeNode& root, Side side, bool with_root, FanDensity density);

    std::vector<FanRing> rings;  // the caller sets the sizes of the boxes and the depths
    const double ring_gap;

    struct Run {
        int first = 0, end = 0;
        bool empty() const { return first == end; }
    };
    Run FirstRing() const { return {0, rings.empty() ? 0 : static_cast<int>(rings[0].boxes.size())}; }
    Run ChildrenOf(int ring, Run parents) const;  // with their spouses
    double MiddleOf(int ring, Run run) const;     // between the first and the last that are no spouses

    // The least radius of the empty centre, from `least` on, at which all boxes fit into the angle.
    double RadiusFor(double span, double least);
    // Gives all boxes their angles. -> where the last one ends
    double Place(double radius, double span);
    void Turn(double angle);

  private:
    void AddAncestor(const TreeNode& node, std::size_t ring);
    void AddDescendant(const TreeNode& node, std::size_t ring, bool spouse);
    void AddBox(const TreeNode& node, std::size_t ring, bool spouse);

    int LastChild(int ring, Run run) const;  // that is no spouse

    void SetMeasures(double radius, double gap);
    double NeededAngle(double span) const;
    double LastGap(int ring, double span) const;
    bool IsChildless(int ring, int box) const { return ChildrenOf(ring, {box, box + 1}).empty(); }
    bool LeadsToSpouse(int ring, int box) const;
    double EarliestStart(int ring, int box) const;
    double LatestEnd(int ring, int box, double span) const;

    // Each places all boxes. -> the angle that they need
    double PlaceCentred(double radius, double gap, double span);
    double PlaceTightly(double radius, double span);

    void CentreRun(int ring, Run run);
    double RoomBehind(int ring, int box) const;
    void MoveBranch(int ring, int box, double angle);

    void PackRun(int ring, Run run, double parent);
    void LoosenRun(int ring, Run run, double parent_latest, double span);

    const FanDensity density_;
    const bool is_half_;      // of an hourglass
    const double least_gap_;  // between neighbours
    // While angles are worked out
    double gap_ = 0;
    double end_ = 0;           // of all that is placed
    std::vector<int> placed_;  // boxes of each ring
};
