#include "charts/fan/fan_rings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "platform/base/progress.h"

namespace {

constexpr double kRingGap = 1000, kBoxGap = 500;

// Halves the way between a value at which the fan fits and one at which it doesn't, until the fan is full.
template <class Needed>
double Approach(double fits, double too_much, double span, const Needed& needed) {
    constexpr double close_enough = 0.001;  // radians
    constexpr int most_rounds = 60;
    for (int round = 0; round < most_rounds; ++round) {
        const double middle = (fits + too_much) / 2, angle = needed(middle);
        (angle <= span ? fits : too_much) = middle;
        if (angle <= span && span - angle <= close_enough) break;
    }
    return fits;
}

}  // namespace

FanRings::FanRings(const TreeNode& root, Side side, bool with_root, FanDensity density)
    : ring_gap(density == FanDensity::Squished ? kRingGap / 2 : kRingGap),
      density_(density),
      is_half_(!with_root),
      least_gap_(density == FanDensity::Squished ? kBoxGap / 2 : kBoxGap) {
    if (with_root) {
        side == Ancestors ? AddAncestor(root, 0) : AddDescendant(root, 0, false);
    } else if (side == Ancestors) {
        for (const TreeNode* parent : {root.mother, root.father})
            if (parent) AddAncestor(*parent, 0);
    } else {
        for (const TreeNode* spouse : root.spouses) AddDescendant(*spouse, 0, false);
    }
}

// ---- who stands where ----

void FanRings::AddBox(const TreeNode& node, std::size_t ring, bool spouse) {
    if (rings.size() <= ring) rings.resize(ring + 1);
    const auto count = [&](std::size_t of) {
        return of < rings.size() ? static_cast<int>(rings[of].boxes.size()) : 0;
    };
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
    AddBox(node, ring, spouse);
    for (const TreeNode* child : node.children) AddDescendant(*child, ring + 1, false);
    for (const TreeNode* each : node.spouses) AddDescendant(*each, ring, true);
}

FanRings::Run FanRings::ChildrenOf(int ring, Run parents) const {
    if (ring + 1 == std::ssize(rings)) return {};
    const auto begin = [&](int box) {
        return box < std::ssize(rings[ring].boxes) ? rings[ring].boxes[box].children
                                                   : static_cast<int>(rings[ring + 1].boxes.size());
    };
    return {begin(parents.first), begin(parents.end)};
}

double FanRings::MiddleOf(int ring, Run run) const {
    const std::vector<FanBox>& boxes = rings[ring].boxes;
    int last = run.end - 1;
    while (boxes[last].spouse) --last;
    return (boxes[run.first].centre() + boxes[last].centre()) / 2;
}

// ---- angles ----

double FanRings::RadiusFor(double span, double least) {
    const auto needed = [&](double radius) { return NeededAngle(radius, least_gap_, span); };
    double radius = least;
    while (needed(radius) > span) radius *= 2;
    return radius == least ? least : Approach(radius, radius / 2, span, needed);
}

double FanRings::Place(double radius, double span) {
    const auto needed = [&](double gap) { return NeededAngle(radius, gap, span); };
    double gap = least_gap_;
    const bool has_gaps =
        std::ranges::any_of(rings, [](const FanRing& ring) { return ring.boxes.size() > 1; });
    if (density_ == FanDensity::Generous && has_gaps) {
        while (needed(2 * gap) <= span) gap *= 2;
        gap = Approach(gap, 2 * gap, span, needed);
    }
    needed(gap);
    double end = 0;
    for (const FanRing& ring : rings) end = std::max(end, ring.boxes.back().end());
    return end;
}

void FanRings::Turn(double angle) {
    for (FanRing& ring : rings)
        for (FanBox& box : ring.boxes) box.start += angle;
}

double FanRings::NeededAngle(double radius, double gap, double span) {
    WaitBox_CheckAbort();
    if (rings.empty()) return 0;
    for (FanRing& ring : rings) {
        ring.inner = radius;
        radius += ring.depth;
    }
    gap_ = gap;
    end_ = 0;
    placed_.assign(rings.size(), 0);
    PlaceRun(0, {0, static_cast<int>(rings.front().boxes.size())});

    // Closing up may have left the beginning empty.
    double first = std::numeric_limits<double>::max(), needed = 0;
    for (const FanRing& ring : rings) first = std::min(first, ring.boxes.front().start);
    Turn(-first);
    // Where the last box comes next to the first, or to another fan, it needs a gap as well.
    const double last_gap = is_half_ || span > std::numbers::pi ? gap : 0;
    for (const FanRing& ring : rings)
        needed = std::max(needed, ring.boxes.back().end() +
                                      std::max(0.0, last_gap / ring.inner - ring.boxes.front().start));
    return needed;
}

// Nothing is placed behind the branch in hand, so moving it on never harms.
void FanRings::PlaceRun(int ring, Run run) {
    std::vector<FanBox>& boxes = rings[ring].boxes;
    for (int i = run.first; i < run.end; ++i) {
        FanBox& box = boxes[i];
        box.width = box.size.arc / rings[ring].inner;
        const double earliest = EarliestStart(ring, i);
        box.start = earliest;
        if (const Run children = ChildrenOf(ring, {i, i + 1}); !children.empty()) {
            PlaceRun(ring + 1, children);
            box.start = MiddleOf(ring + 1, children) - box.width / 2;
            if (box.start < earliest) MoveBranch(ring, i, earliest - box.start);
        }
        placed_[ring] = i + 1;
        end_ = std::max(end_, box.end());
    }
    // Close up to the last one, unless the fan is generous. A person goes to his spouse in any case.
    for (int i = run.end - 2; i >= run.first; --i) {
        if (!boxes[i].spouse && boxes[i + 1].spouse && ChildrenOf(ring, {i, i + 1}).empty())
            MoveBranch(ring, i, boxes[i + 1].start - gap_ / rings[ring].inner - boxes[i].end());
        else if (density_ != FanDensity::Generous)
            MoveBranch(ring, i, RoomBehind(ring, i));
    }
}

double FanRings::EarliestStart(int ring, int box) const {
    const FanBox& own = rings[ring].boxes[box];
    double start = box ? rings[ring].boxes[box - 1].end() + gap_ / rings[ring].inner : 0;
    if (density_ == FanDensity::Squished) return start;
    if (ring && own.parent) start = std::max(start, rings[ring - 1].boxes[own.parent - 1].end());
    if (own.children) start = std::max(start, rings[ring + 1].boxes[own.children - 1].end());
    return density_ == FanDensity::Generous ? std::max(start, end_) : start;
}

// How far a box can move on with its branch: the last box of each ring decides.
double FanRings::RoomBehind(int ring, int box) const {
    double room = std::numeric_limits<double>::max();
    int inside_end = -1;
    for (Run run{box, box + 1}; !run.empty(); ++ring) {
        const Run children = ChildrenOf(ring, run);
        const double end = rings[ring].boxes[run.end - 1].end();
        const auto keep_before = [&](int of, int next, double gap) {
            if (next >= 0 && of < std::ssize(rings) && next < placed_[of])
                room = std::min(room, rings[of].boxes[next].start - gap - end);
        };
        keep_before(ring, run.end, gap_ / rings[ring].inner);
        if (density_ == FanDensity::Condensed) {
            keep_before(ring - 1, inside_end, 0);
            keep_before(ring + 1, children.end, 0);
        }
        inside_end = run.end;
        run = children;
    }
    return std::max(0.0, room);
}

void FanRings::MoveBranch(int ring, int box, double angle) {
    if (angle <= 0) return;
    for (Run run{box, box + 1}; !run.empty(); run = ChildrenOf(ring++, run)) {
        for (int i = run.first; i < run.end; ++i) rings[ring].boxes[i].start += angle;
        end_ = std::max(end_, rings[ring].boxes[run.end - 1].end());
    }
}
