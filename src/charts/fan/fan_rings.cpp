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

int FanRings::LastChild(int ring, Run run) const {
    int last = run.end - 1;
    while (rings[ring].boxes[last].spouse) --last;
    return last;
}

double FanRings::MiddleOf(int ring, Run run) const {
    const std::vector<FanBox>& boxes = rings[ring].boxes;
    return (boxes[run.first].centre() + boxes[LastChild(ring, run)].centre()) / 2;
}

// ---- angles ----

double FanRings::RadiusFor(double span, double least) {
    const auto needed = [&](double radius) {
        return density_ == FanDensity::Generous ? PlaceCentred(radius, least_gap_, span)
                                                : PlaceTightly(radius, span);
    };
    double radius = least;
    while (needed(radius) > span) radius *= 2;
    return radius == least ? least : Approach(radius, radius / 2, span, needed);
}

double FanRings::Place(double radius, double span) {
    const auto needed = [&](double gap) { return PlaceCentred(radius, gap, span); };
    double gap = least_gap_;
    const bool has_gaps =
        std::ranges::any_of(rings, [](const FanRing& ring) { return ring.boxes.size() > 1; });
    if (density_ == FanDensity::Generous && has_gaps) {
        while (needed(2 * gap) <= span) gap *= 2;
        gap = Approach(gap, 2 * gap, span, needed);
    }
    if (const double centred = needed(gap); centred > span && density_ != FanDensity::Generous) {
        // Each box comes as near as it can to where it would be if all could shrink.
        for (FanRing& ring : rings)
            for (FanBox& box : ring.boxes) box.wish = box.centre() * span / centred;
        PlaceTightly(radius, span);
        LoosenRun(0, FirstRing(), span, span);
    }
    double end = 0;
    for (const FanRing& ring : rings) end = std::max(end, ring.boxes.back().end());
    return end;
}

void FanRings::Turn(double angle) {
    for (FanRing& ring : rings)
        for (FanBox& box : ring.boxes) box.start += angle;
}

void FanRings::SetMeasures(double radius, double gap) {
    WaitBox_CheckAbort();
    gap_ = gap;
    for (FanRing& ring : rings) {
        ring.inner = radius;
        for (FanBox& box : ring.boxes) box.width = box.size.arc / radius;
        radius += ring.depth;
    }
}

// Where the last box of a ring comes next to the first, or to another fan, it needs a gap as well.
double FanRings::LastGap(int ring, double span) const {
    if (!is_half_ && span <= std::numbers::pi) return 0;
    return std::max(0.0, gap_ / rings[ring].inner - rings[ring].boxes.front().start);
}

double FanRings::NeededAngle(double span) const {
    double needed = 0;
    for (int ring = 0; ring < std::ssize(rings); ++ring)
        needed = std::max(needed, rings[ring].boxes.back().end() + LastGap(ring, span));
    return needed;
}

// ---- what a box has to keep clear of ----
// A person and his spouses are one family: those of them who have no children may stand over the others'.

bool FanRings::LeadsToSpouse(int ring, int box) const {
    const std::vector<FanBox>& boxes = rings[ring].boxes;
    return box + 1 < std::ssize(boxes) && boxes[box + 1].spouse && IsChildless(ring, box);
}

double FanRings::EarliestStart(int ring, int box) const {
    const FanBox& own = rings[ring].boxes[box];
    double start = box ? rings[ring].boxes[box - 1].end() + gap_ / rings[ring].inner : 0;
    if (density_ == FanDensity::Squished) return start;
    if (ring) {
        int before = own.parent - 1;
        while (before >= 0 && LeadsToSpouse(ring - 1, before)) --before;
        if (before >= 0) start = std::max(start, rings[ring - 1].boxes[before].end());
    }
    if (own.children && !(own.spouse && IsChildless(ring, box)))
        start = std::max(start, rings[ring + 1].boxes[own.children - 1].end());
    return density_ == FanDensity::Generous ? std::max(start, end_) : start;
}

// The same seen from the other side, when all that follows has its place.
double FanRings::LatestEnd(int ring, int box, double span) const {
    double end = span - LastGap(ring, span);
    const auto keep_before = [&](int of, int next, double gap) {
        if (of < std::ssize(rings) && next < std::ssize(rings[of].boxes))
            end = std::min(end, rings[of].boxes[next].start - gap);
    };
    keep_before(ring, box + 1, gap_ / rings[ring].inner);
    if (density_ == FanDensity::Squished) return end;
    if (ring) {
        const std::vector<FanBox>& inside = rings[ring - 1].boxes;
        int next = rings[ring].boxes[box].parent + 1;
        while (next < std::ssize(inside) && inside[next].spouse && IsChildless(ring - 1, next)) ++next;
        keep_before(ring - 1, next, 0);
    }
    if (!LeadsToSpouse(ring, box)) keep_before(ring + 1, ChildrenOf(ring, {box, box + 1}).end, 0);
    return end;
}

// ---- every box in the middle of its children ----

double FanRings::PlaceCentred(double radius, double gap, double span) {
    SetMeasures(radius, gap);
    end_ = 0;
    placed_.assign(rings.size(), 0);
    if (rings.empty()) return 0;
    CentreRun(0, FirstRing());

    // Closing up may have left the beginning empty.
    double first = std::numeric_limits<double>::max();
    for (const FanRing& ring : rings) first = std::min(first, ring.boxes.front().start);
    Turn(-first);
    return NeededAngle(span);
}

// Nothing is placed behind the branch in hand, so moving it on never harms.
void FanRings::CentreRun(int ring, Run run) {
    std::vector<FanBox>& boxes = rings[ring].boxes;
    for (int i = run.first; i < run.end; ++i) {
        FanBox& box = boxes[i];
        const double earliest = EarliestStart(ring, i);
        box.start = earliest;
        if (const Run children = ChildrenOf(ring, {i, i + 1}); !children.empty()) {
            CentreRun(ring + 1, children);
            box.start = MiddleOf(ring + 1, children) - box.width / 2;
            if (box.start < earliest) MoveBranch(ring, i, earliest - box.start);
        }
        placed_[ring] = i + 1;
        end_ = std::max(end_, box.end());
    }
    // Close up to the last one, unless the fan is generous. A person goes to his spouse in any case.
    for (int i = run.end - 2; i >= run.first; --i) {
        if (LeadsToSpouse(ring, i) && !boxes[i].spouse)
            MoveBranch(ring, i, boxes[i + 1].start - gap_ / rings[ring].inner - boxes[i].end());
        else if (density_ != FanDensity::Generous)
            MoveBranch(ring, i, RoomBehind(ring, i));
    }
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

// ---- every box somewhere over its children ----

double FanRings::PlaceTightly(double radius, double span) {
    if (rings.empty()) return 0;
    SetMeasures(radius, least_gap_);
    PackRun(0, FirstRing(), 0);
    return NeededAngle(span);
}

// Each box as early as it can be. `parent`: the centre that the last child has to reach.
void FanRings::PackRun(int ring, Run run, double parent) {
    const int last = LastChild(ring, run);
    for (int i = run.first; i < run.end; ++i) {
        FanBox& box = rings[ring].boxes[i];
        box.start = EarliestStart(ring, i);
        if (i == last) box.start = std::max(box.start, parent - box.width / 2);
        const Run children = ChildrenOf(ring, {i, i + 1});
        if (children.empty()) continue;
        PackRun(ring + 1, children, box.centre());
        box.start = std::max(box.start, rings[ring + 1].boxes[children.first].centre() - box.width / 2);
    }
}

// Moves packed boxes on, the last one first, and none back: so there is always room for those that are left.
// `parent_latest`: the centre that the first child mustn't pass.
void FanRings::LoosenRun(int ring, Run run, double parent_latest, double span) {
    for (int i = run.end - 1; i >= run.first; --i) {
        FanBox& box = rings[ring].boxes[i];
        double latest = LatestEnd(ring, i, span) - box.width / 2;
        if (i == run.first) latest = std::min(latest, parent_latest);
        double wish = i + 1 < run.end ? latest : box.wish;  // siblings and spouses close up
        if (const Run children = ChildrenOf(ring, {i, i + 1}); !children.empty()) {
            LoosenRun(ring + 1, children, latest, span);
            wish = MiddleOf(ring + 1, children);
        }
        box.start = std::max(box.start, std::min(wish, latest) - box.width / 2);
    }
}
