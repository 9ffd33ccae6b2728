/*
 * Places the boxes of one fan in rings, as angles from 0 up to the span. The constructor lists
 * them depth first, and the indexes kept in each box rely on that order. Once the boxes are
 * measured, Fill places them again and again until the radius or the gaps suit the span, and
 * Refine then closes holes and centres parents over their children. Both work from 0, so Turn has
 * to come last. Throughout, a box's centre is meant to lie between those of its first and last
 * child.
 */
#include "charts/fan/fan_rings.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/base/progress.h"

namespace {

constexpr double kRingGap = 1000, kBoxGap = 500;

// Halves the way between a value at which the fan fits and one at which it doesn't, until the fan is full.
template <class Needed>
double Approach(double fits, double too_much, double span, const Needed& needed) {
    constexpr double close_enough = 0.001;  // radians
    constexpr int most_rounds = 60;
    // Works whether the value that fits is the larger or the smaller one. Every try places the fan
    // anew, and the last may have been one that didn't fit, so the caller has to place it once
    // more with the result.
    for (int round = 0; round < most_rounds; ++round) {
        const double middle = (fits + too_much) / 2, angle = needed(middle);
        (angle <= span ? fits : too_much) = middle;
        if (angle <= span && span - angle <= close_enough) break;
    }
    return fits;
}

}  // namespace

// A squished fan halves both gaps. The boxes get their order here but neither size nor angle: they
// must be measured before Fill.
FanRings::FanRings(const TreeNode& root, Side side, FanDensity density, double span)
    : ring_gap(density == FanDensity::Squished ? kRingGap / 2 : kRingGap),
      density_(density),
      span_(span),
      gap_(density == FanDensity::Squished ? kBoxGap / 2 : kBoxGap) {
    side == Ancestors ? AddAncestor(root, 0) : AddDescendant(root, 0, false);
}

// ---- who stands where ----

void FanRings::AddBox(const TreeNode& node, std::size_t ring, bool spouse) {
    if (rings.size() <= ring) rings.resize(ring + 1);
    const auto count = [&](std::size_t of) {
        return of < rings.size() ? static_cast<int>(rings[of].boxes.size()) : 0;
    };
    // The parent is the box that was last added to the ring before. `children` is where the next
    // ring goes on, even for a box without any; the same value in the following box marks where
    // its children end.
    rings[ring].boxes.push_back({.node = &node,
                                 .spouse = spouse,
                                 .parent = ring ? count(ring - 1) - 1 : 0,
                                 .children = count(ring + 1)});
}

// The mother first: in a fan that opens upwards she is at the right.
void FanRings::AddAncestor(const TreeNode& node, std::size_t ring) {
    AddBox(node, ring, false);
    for (const TreeNode* parent : {node.mother, node.father})
        if (parent) AddAncestor(*parent, ring + 1);
}

void FanRings::AddDescendant(const TreeNode& node, std::size_t ring, bool spouse) {
    // The children come before the spouses: a spouse added first would be the last box of this
    // ring, and the children would be counted as hers.
    AddBox(node, ring, spouse);
    for (const TreeNode* child : node.children) AddDescendant(*child, ring + 1, false);
    for (const TreeNode* each : node.spouses) AddDescendant(*each, ring, true);
}

FanRings::Run FanRings::ChildrenOf(int ring, Run parents) const {
    if (ring + 1 == std::ssize(rings)) return {};
    // A box's children end where those of the next box begin. With starts of 0, 2 and 2 and five
    // boxes in the next ring, the boxes have {0, 2}, {2, 2}, which is empty, and {2, 5}.
    const auto begin = [&](int box) {
        return box < std::ssize(rings[ring].boxes) ? rings[ring].boxes[box].children
                                                   : static_cast<int>(rings[ring + 1].boxes.size());
    };
    return {begin(parents.first), begin(parents.end)};
}

double FanRings::LastChild(int ring, Run run) const {
    // Spouses at the end of the run are passed over, as lines run to the children only. The run
    // must not be empty.
    int last = run.end - 1;
    while (rings[ring].boxes[last].spouse) --last;
    return rings[ring].boxes[last].centre();
}

// ---- the whole fan ----

void FanRings::Fill() {
    if (const double needed = Place(); needed > span_) {
        // The fan needs more than the span, so it gets a larger hole in the middle, where the same
        // lengths take smaller angles. The first guess scales the outer radius: 10000 with 4.0
        // needed in 3.2 gives 12500. It is doubled until it fits, and then the least radius that
        // fits is searched for.
        double depths = centre;
        for (const FanRing& ring : rings) depths += ring.depth;
        const auto with_centre = [&](double radius) {
            centre = radius;
            return Place();
        };
        double wide = depths * needed / span_;
        while (with_centre(wide) > span_) wide *= 2;
        with_centre(Approach(wide, 0, span_, with_centre));
    } else if (IsGenerous()) {
        const auto with_gap = [&](double gap) {
            gap_ = gap;
            return Place();
        };
        // There is room left, so the gaps are doubled until the span is reached or the angle stops
        // changing. If 1000 still fits and 2000 doesn't, the search goes on between these two.
        double gap = gap_, before = -1, angle = needed;
        while (angle < span_ && angle != before) before = std::exchange(angle, with_gap(gap *= 2));
        with_gap(angle < span_ ? gap : Approach(gap / 2, gap, span_, with_gap));
    }
}

double FanRings::Place(bool with_root) {
    WaitBox_CheckAbort();
    double inner = centre;
    for (FanRing& ring : rings) {
        // Each ring starts where the one before it ends, gap included. A length along the arc
        // becomes an angle by the inner radius, where a box is narrowest; at radius 0 there is no
        // such angle, and the width is 0.
        ring.inner = std::exchange(inner, inner + ring.depth);
        for (FanBox& box : ring.boxes) box.width = ring.inner > 0 ? box.size.arc / ring.inner : 0;
    }
    // In an hourglass the root is drawn as a disc and must not take up any of the circle here.
    if (!with_root) rings[0].boxes[0].width = 0;
    PlaceRun(0, FirstRing(), 0, 0);

    // Its last box may come next to the first, or to another fan.
    const auto fullest =
        std::ranges::max_element(rings, {}, [](const FanRing& ring) { return ring.boxes.back().end(); });
    const double gap = GapAngle(static_cast<int>(fullest - rings.begin()));
    // Only what the first box doesn't already leave free is added: an end at 3.0 with a gap of
    // 0.05 and a first box at 0.02 makes 3.03.
    return fullest->boxes.back().end() + std::max(0.0, gap - fullest->boxes.front().start);
}

void FanRings::Refine() {
    // A generous fan was already centred by PlaceRun. For the others the order matters: closing up
    // first leaves the space in which parents and children can then be centred.
    if (IsGenerous()) return;
    CompactRun(0, FirstRing(), span_);
    CentreRun(0, FirstRing(), span_);
}

double FanRings::End() const {
    // Without the gap behind the last box, which Place adds to its result.
    double end = 0;
    for (const FanRing& ring : rings) end = std::max(end, ring.boxes.back().end());
    return end;
}

void FanRings::Turn(double angle) {
    for (FanRing& ring : rings)
        for (FanBox& box : ring.boxes) box.start += angle;
}

// ---- what a box has to keep clear of ----

double FanRings::EarliestStart(int ring, int box) const {
    const std::vector<FanBox>& boxes = rings[ring].boxes;
    // In a squished fan a box minds only its neighbour. Otherwise it also stays behind the box
    // before its parent, and behind the last child of the boxes before it, which is the one just
    // ahead of `children`.
    double start = box ? boxes[box - 1].end() + GapAngle(ring) : 0;
    if (density_ == FanDensity::Squished) return start;
    if (ring && boxes[box].parent)
        start = std::max(start, rings[ring - 1].boxes[boxes[box].parent - 1].end());
    if (boxes[box].children) start = std::max(start, rings[ring + 1].boxes[boxes[box].children - 1].end());
    return start;
}

// `beyond_uncle`: how far it may pass the box that follows its parent.
double FanRings::LatestStart(int ring, int box, double beyond_uncle) const {
    const FanBox& own = rings[ring].boxes[box];
    double end = span_;
    // Rings and boxes that don't exist set no limit, so the span alone holds the last box. If the
    // next box starts at 1.0, with a gap of 0.02 and an own width of 0.1, the latest start is
    // 0.88.
    const auto keep_before = [&](int of, int next, double gap) {
        if (of >= 0 && of < std::ssize(rings) && next < std::ssize(rings[of].boxes))
            end = std::min(end, rings[of].boxes[next].start - gap);
    };
    keep_before(ring, box + 1, GapAngle(ring));
    keep_before(ring - 1, own.parent + 1, -beyond_uncle);
    keep_before(ring + 1, ChildrenOf(ring, {box, box + 1}).end, 0);
    return end - own.width;
}

// How far boxes can move on with all that follows from them: the last one of each ring decides.
double FanRings::RoomBehind(int ring, Run run) const {
    // With the whole span allowed beyond it, the box after the parent sets no limit in the first
    // ring; from the next ring on it does.
    double room = span_, beyond_uncle = span_;
    for (; !run.empty(); run = ChildrenOf(ring++, run)) {
        const int last = run.end - 1;
        room = std::min(room, LatestStart(ring, last, beyond_uncle) - rings[ring].boxes[last].start);
        beyond_uncle = 0;
    }
    return std::max(0.0, room);
}

// ---- placing ----
// Nothing stands behind the boxes in hand yet, so moving them on never harms.

// `parent`: the centre that the last child has to reach. `end`: of all that is placed; -> the new one
double FanRings::PlaceRun(int ring, Run run, double parent, double end) {
    std::vector<FanBox>& boxes = rings[ring].boxes;
    int last = run.end - 1;
    while (boxes[last].spouse) --last;
    for (int i = run.first; i < run.end; ++i) {
        FanBox& box = boxes[i];
        // The box takes the first free place, and the last child goes on until it reaches its
        // parent's centre. Its own children are placed against that position. Where the first of
        // them had to start further on, the box follows, which keeps its centre between its first
        // and last child.
        box.start = EarliestStart(ring, i);
        // In a generous fan nothing starts before the end of all that was placed earlier, in
        // whatever ring, so branches don't reach into each other.
        if (IsGenerous()) box.start = std::max(box.start, end);
        if (i == last) box.start = std::max(box.start, parent - box.width / 2);
        if (const Run children = ChildrenOf(ring, {i, i + 1}); !children.empty()) {
            const double children_end = PlaceRun(ring + 1, children, box.centre(), end);
            end = std::max(end, children_end);
            const double first_child = FirstChild(ring + 1, children),
                         last_child = LastChild(ring + 1, children), middle = (first_child + last_child) / 2;
            box.start = std::max(box.start, first_child - box.width / 2);
            if (IsGenerous()) {
                // When the box ends furthest out, its children move to its middle, otherwise the
                // box moves to theirs. With children at 0.2 and 0.6 their middle is 0.4; a box
                // centred at 0.5 that ends last moves them on by 0.1.
                if (const double excess = box.centre() - middle; box.end() >= end) {
                    if (excess > 0) Move(ring + 1, children, std::max(excess, end - children_end));
                } else if (middle - box.width / 2 < end) {
                    box.start = std::max(box.start, middle - box.width / 2);
                }
            }
        }
        end = std::max(end, box.end());
    }
    return end;
}

void FanRings::Move(int ring, Run run, double angle) {
    // Moves everything by the same angle, so the distances within the branch stay. Nothing is
    // checked here: the caller has to know that there is room.
    for (; !run.empty(); run = ChildrenOf(ring++, run))
        for (int i = run.first; i < run.end; ++i) rings[ring].boxes[i].start += angle;
}

// ---- refining: from the last box to the first, always onwards ----

// -> how far the first one could follow
double FanRings::CloseUp(int ring, Run run, double angle) {
    // The last box moves by the full angle, those before it by no more than that and only as far
    // as the next one now allows. Children move just as far as their parent has passed the last of
    // them: if he moves 0.3 and was 0.1 short of it, they get 0.2. The caller must have made sure
    // of the room for the last box.
    for (int i = run.end - 1; i >= run.first; --i) {
        FanBox& box = rings[ring].boxes[i];
        if (i + 1 < run.end) angle = std::clamp(LatestStart(ring, i) - box.start, 0.0, angle);
        box.start += angle;
        const Run children = ChildrenOf(ring, {i, i + 1});
        if (children.empty()) continue;
        if (const double excess = box.centre() - LastChild(ring + 1, children); excess > 0)
            angle = CloseUp(ring + 1, children, excess);
    }
    return angle;
}

// `limit`: the centre that the first one mustn't pass. -> whether any moved
bool FanRings::CompactRun(int ring, Run run, double limit) {
    constexpr double too_little = 0.000001;
    bool moved = false;
    for (int i = run.end - 1; i >= run.first; --i) {
        FanBox& box = rings[ring].boxes[i];
        const bool is_last = i == run.end - 1;
        if (const Run children = ChildrenOf(ring, {i, i + 1}); !children.empty()) {
            // The children may close up only as far as their parent can follow, and the first box
            // of a run is bound by its own parent's limit too.
            double latest = LatestStart(ring, i) + box.width / 2;
            if (i == run.first) latest = std::min(latest, limit);
            const bool children_moved = CompactRun(ring + 1, children, latest);
            // The first child must not end up beyond its parent's centre, so the parent follows
            // it. The last box of a run moves for no other reason; the others are also drawn
            // towards the box behind them.
            const double behind = FirstChild(ring + 1, children) - box.centre();
            if (behind > 0 && (children_moved || !is_last)) box.start += behind;
            moved = moved || children_moved;
        }
        if (is_last) continue;
        const double room = std::min(RoomBehind(ring, {i, i + 1}), limit - box.centre());
        if (room <= too_little) continue;
        WaitBox_CheckAbort();
        CloseUp(ring, {i, i + 1}, room);
        moved = true;
        // Closing up may have opened room further out, so the same box is tried again until less
        // than `too_little` is left. The last box never gets here, so the index stays within the
        // run.
        ++i;  // once more
    }
    return moved;
}

void FanRings::CentreRun(int ring, Run run, double limit) {
    for (int i = run.end - 1; i >= run.first; --i) {
        const Run children = ChildrenOf(ring, {i, i + 1});
        if (children.empty()) continue;
        FanBox& box = rings[ring].boxes[i];
        double latest = LatestStart(ring, i) + box.width / 2;
        if (i == run.first) latest = std::min(latest, limit);
        // The children's own branches are centred first, because that can still shift the middle
        // which is read next.
        CentreRun(ring + 1, children, latest);
        const double middle = (FirstChild(ring + 1, children) + LastChild(ring + 1, children)) / 2,
                     missing = middle - box.centre();
        // A box short of the middle moves on as far as it may: with the middle at 1.2, its centre
        // at 1.1 and 1.15 the latest, by 0.05. Beyond the middle it stays, and its children come
        // after it with all that follows from them, as far as there is room. Nothing moves back,
        // so what was settled behind it holds.
        if (missing >= 0)
            box.start += std::clamp(latest - box.centre(), 0.0, missing);
        else
            Move(ring + 1, children, std::min(-missing, RoomBehind(ring + 1, children)));
    }
}
