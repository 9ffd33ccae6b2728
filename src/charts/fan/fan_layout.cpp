/*
 * Turns a family tree into segments and lines with fixed radii and angles. The boxes are measured
 * first, which gives the rings their depths; FanRings then places them from angle 0, refines that
 * and turns the whole fan to where it belongs. Last, Drawing walks the finished rings from each
 * box to its children and collects segments, lines and the highlighted path, while the chart's
 * bounds grow along. An hourglass is two such fans round one disc, whose rings have to agree in
 * radius. Nothing may move a box once Drawing has begun.
 */
#include "charts/fan/fan_layout.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "platform/base/progress.h"

namespace {

using std::numbers::pi;
using Measure = std::function<FanBoxSize(const ChartPerson&)>;
using Run = FanRings::Run;

constexpr double kTurn = 2 * pi, kQuarter = pi / 2;

// Brings an angle into the turn that begins at 0: -pi / 2 becomes 3 * pi / 2.
double Normal(double angle) { return angle - std::floor(angle / kTurn) * kTurn; }

// The corners, and the outer edge wherever it passes an axis.
Place BoundsOf(double inner, double outer, double start, double end) {
    // y is negated because angles run against the clock while y grows downwards.
    const auto at = [](double radius, double angle) {
        return Place{std::llround(radius * std::cos(angle)), std::llround(-radius * std::sin(angle)), 0, 0};
    };
    Place bounds = Place_Union(Place_Union(at(inner, start), at(inner, end)),
                               Place_Union(at(outer, start), at(outer, end)));
    // An arc reaches furthest at an axis, not at its corners. From 0.5 to 2.0 it passes pi / 2, so
    // its top is added; pi lies beyond its end. The inner edge needs no such points, as the outer
    // one reaches further there.
    for (double axis = std::ceil(start / kQuarter); axis * kQuarter <= end; ++axis)
        bounds = Place_Union(bounds, at(outer, axis * kQuarter));
    return bounds;
}

// ---- from rings to segments and lines ----

class Drawing {
  public:
    explicit Drawing(const FanSettings& settings) : settings_(settings) {}

    FanChart chart;

    // Only the start is brought into the first turn; the end keeps its distance from it and may
    // lie beyond 2 * pi, so end - start stays the true width. The reach enlarges `bounds` alone,
    // while `drawn` keeps to the visible shape.
    void AddSegment(FanSegment segment) {
        RingSegment& shape = segment.shape;
        const double width = shape.end - shape.start;
        shape.start = Normal(shape.start);
        shape.end = shape.start + width;
        segment.bounds = BoundsOf(shape.inner, shape.outer, shape.start, shape.end);
        const double outer = std::max(shape.outer, segment.reach);
        chart.bounds = Place_Union(chart.bounds, BoundsOf(shape.inner, outer, shape.start, shape.end));
        chart.drawn = Place_Union(chart.drawn, segment.bounds);
        chart.segments.push_back(segment);
    }

    // `inwards`: the way that its texts run unless they are flipped.
    void AddFan(const FanRings& fan, bool inwards) { AddRun(fan, 0, fan.FirstRing(), inwards); }

    // From a box, which ends at `radius`, to those that follow from it.
    void AddFamilyLines(const FanRings& fan, int ring, Run run, const TreeNode& parent, double radius,
                        double angle) {
        // The lines meet halfway across the gap between the rings: a stem from the parent to
        // `middle`, an arc there, and a short line from it to each child.
        const double inner = fan.rings[ring].inner, middle = inner - fan.ring_gap / 2;
        const std::span<const FanBox> boxes(&fan.rings[ring].boxes[run.first], run.end - run.first);
        const auto is_on_path = [](const FanBox& box) { return !box.spouse && box.node->on_path; };
        // Two parents may be on it without their child.
        const bool has_path = parent.on_path || std::ranges::count_if(boxes, is_on_path) > 1;
        // The first round draws the lines to all children, the second once more those on the path.
        // One child on the path below a parent who isn't gets no highlight, but two do: the arc
        // then joins them without the stem.
        for (const bool path : {false, true}) {
            // Beginning at the parent's own angle makes the arc reach the stem even where all the
            // children lie to one side of it.
            double first = angle, last = angle;
            bool any = false;
            for (const FanBox& box : boxes) {
                if (box.spouse || (path && !(has_path && is_on_path(box)))) continue;
                AddStraight({middle, box.centre(), inner, box.centre()}, path);
                first = std::min(first, box.centre());
                last = std::max(last, box.centre());
                any = true;
            }
            if (!any) continue;
            if (!path || parent.on_path) AddStraight({radius, angle, middle, angle}, path);
            AddArc(middle, first, last, path);
        }
    }

    // One half of an hourglass: all but the root, who is a disc in the middle of both.
    void AddHalf(const FanRings& fan, double disc, bool inwards) {
        // Ring 0 holds the root as box 0 and, in the half of the descendants, his spouses behind
        // him. He is drawn as the disc, so his children are handled here and the spouses' run
        // starts at box 1.
        const FanRing& ring = fan.rings[0];
        const FanBox& root = ring.boxes[0];
        if (const Run children = fan.ChildrenOf(0, {0, 1}); !children.empty()) {
            AddFamilyLines(fan, 1, children, *root.node, disc, root.centre());
            AddRun(fan, 1, children, inwards);
        }
        // Divided by the radius at each end, the distance becomes an angle that keeps it the same
        // all the way: 48 is 0.02 at a radius of 2400 and 0.01 at 4800.
        constexpr double apart = 48;  // of the lines to his spouses, each from the middle
        for (const FanBox& box : std::span(ring.boxes).subspan(1))
            for (const double side : {-apart, apart})
                AddStraight({disc, box.centre() + side / disc, ring.inner, box.centre() + side / ring.inner},
                            root.node->on_path && box.node->on_path);
        AddRun(fan, 0, {1, fan.FirstRing().end}, inwards);
    }

  private:
    void AddStraight(FanStroke line, bool path) {
        line.bounds = Place_Union(BoundsOf(line.radius1, line.radius1, line.angle1, line.angle1),
                                  BoundsOf(line.radius2, line.radius2, line.angle2, line.angle2));
        (path ? chart.path : chart.lines).push_back(line);
    }
    void AddArc(double radius, double start, double end, bool path) {
        // Nothing to join, as with an only child straight behind its parent.
        if ((end - start) * radius < 1) return;
        const FanStroke arc{radius, Normal(start), radius, Normal(start) + end - start,
                            BoundsOf(radius, radius, start, end)};
        // Between two boxes an arc can pass an axis where no segment does, so it has to count for
        // the chart's size. The straight lines don't enlarge it.
        for (Place* place : {&chart.bounds, &chart.drawn}) *place = Place_Union(*place, arc.bounds);
        (path ? chart.path : chart.lines).push_back(arc);
    }

    void AddRun(const FanRings& fan, int k, Run run, bool inwards) {
        constexpr double far_apart = 9600;  // nearer neighbours keep one direction of text
        const FanRing& ring = fan.rings[k];
        const double outer = ring.inner + ring.depth - fan.ring_gap;
        bool flipped = inwards;
        // Box by box, each with all that follows from it before its neighbour. `flipped` outlives
        // a round on purpose: close neighbours take the direction of the box before them. At an
        // inner radius of 20000, a space of 0.4 is 8000 and keeps it, one of 0.5 is 10000 and lets
        // the half of the circle decide again.
        for (int i = run.first; i < run.end; ++i) {
            const FanBox& box = ring.boxes[i];
            if (settings_.flip_text &&
                (i == run.first || (box.start - ring.boxes[i - 1].end()) * ring.inner > far_apart))
                flipped = std::cos(box.centre()) < 0;
            // The last value is the reach: a click in the gap outside a box still belongs to it.
            AddSegment({box.node->who,
                        {ring.inner, outer, box.start, box.end()},
                        std::abs(box.node->generation),
                        flipped,
                        ring.inner + ring.depth});
            // Without the root, his spouses have only each other in their ring.
            if (box.spouse && (k > 0 || run.first == 0)) AddMarriageLine(ring, i, (ring.inner + outer) / 2);

            const Run children = fan.ChildrenOf(k, {i, i + 1});
            if (children.empty()) continue;
            AddFamilyLines(fan, k + 1, children, *box.node, outer, box.centre());
            AddRun(fan, k + 1, children, inwards);
        }
    }

    // To the box before. The way to a spouse further on passes those in between.
    void AddMarriageLine(const FanRing& ring, int spouse, double radius) {
        // Spouses stand directly behind their person, so walking back over them finds him.
        int person = spouse;
        while (ring.boxes[person].spouse) --person;
        bool path = false;
        // With a person and spouses A and B in this order, a path to B also runs along the line to
        // A; a path to A leaves the line to B plain.
        for (int i = spouse; i < std::ssize(ring.boxes) && ring.boxes[i].spouse; ++i)
            path = path || ring.boxes[i].node->on_path;
        const double apart = 24 + settings_.line_width;
        for (const double side : {-apart, apart})
            AddArc(radius + side, ring.boxes[spouse - 1].end(), ring.boxes[spouse].start,
                   path && ring.boxes[person].node->on_path);
    }

    const FanSettings& settings_;
};

// ---- the three kinds ----

void MeasureRings(FanRings& fan, const Lineage& lineage, bool same_depth, const Measure& measure,
                  long long& done) {
    // The gap is part of a ring's depth and has to be taken off again wherever a box's outer edge
    // is needed. `done` belongs to the caller, so that the progress of an hourglass goes on
    // through its second half.
    double deepest = 0;
    for (FanRing& ring : fan.rings) {
        for (FanBox& box : ring.boxes) {
            box.size = measure(box.node->who);
            ring.depth = std::max(ring.depth, box.size.radial + fan.ring_gap);
            WaitBox(++done, std::ssize(lineage.nodes));
        }
        deepest = std::max(deepest, ring.depth);
    }
    if (same_depth)
        for (FanRing& ring : fan.rings) ring.depth = deepest;
}

FanChart LayOutSingle(const Lineage& lineage, const FanSettings& settings, const Measure& measure) {
    const bool downwards = settings.kind == FanKind::Descendants;
    FanRings fan(lineage.root(), downwards ? FanRings::Descendants : FanRings::Ancestors, settings.density,
                 settings.degrees * pi / 180);
    long long done = 0;
    MeasureRings(fan, lineage, settings.same_depth, measure, done);
    fan.Fill();
    fan.Refine();
    // The fan of the descendants ends at a whole turn, so a half circle opens downwards from pi.
    // Centred, a fan of 2.0 in a half circle is moved on by (pi - 2.0) / 2, about 0.57. One that
    // is wider than `open` isn't moved for that.
    const double open = settings.degrees == 90 ? kQuarter : pi;  // a fan is centred in this
    fan.Turn((settings.centred ? std::max(0.0, open - fan.End()) / 2 : 0) + (downwards ? kTurn - open : 0));

    Drawing drawing(settings);
    drawing.AddFan(fan, downwards);
    // A member isn't moved out by a plain return, which would copy the whole chart.
    return std::move(drawing.chart);
}

// The root is a disc, and both halves have their rings at the same radii: his parents where his spouses are.
FanChart LayOutHourglass(const Lineage& lineage, const FanSettings& settings, const Measure& measure,
                         double span_above, double span_below) {
    const TreeNode& root = lineage.root();
    FanRings above(root, FanRings::Ancestors, settings.density, span_above);
    FanRings below(root, FanRings::Descendants, settings.density_below, span_below);
    long long done = 0;
    for (FanRings* half : {&above, &below}) {
        MeasureRings(*half, lineage, settings.same_depth, measure, done);
        half->Fill();
    }
    // Ring k below lies at the radius of ring k + 1 above, since the root's own ring counts for
    // nothing above. Each pair takes the larger depth, or the two halves would drift apart from
    // ring to ring.
    for (std::size_t k = 0; k < std::min(above.rings.size() - 1, below.rings.size()); ++k)
        above.rings[k + 1].depth = below.rings[k].depth =
            std::max(above.rings[k + 1].depth, below.rings[k].depth);

    const FanBoxSize size = below.rings[0].boxes[0].size;
    // The root's text stays level, so his disc has to hold the diagonal of his box: 3000 by 4000
    // gives 5000. With a gap of 1000 the disc's radius is 2750, and the first ring starts at 5500
    // or further out, which leaves room for the lines.
    const double diagonal = std::hypot(size.radial, size.arc);
    const auto place = [&](double centre) {
        // Above, the root's ring is stretched to fill the middle; below, the middle is left out
        // before the spouses' ring. Both ways the next boxes start at `centre`. The result is the
        // angle that both halves need together.
        above.centre = 0;
        below.centre = above.rings[0].depth = centre;
        return above.Place(false) + below.Place(false);
    };
    // Without his box the ancestors come nearer to the centre, and need more of the circle.
    double centre = std::max({above.centre, below.centre, diagonal + below.ring_gap / 2});
    while (place(centre) > kTurn) centre *= 1.02;
    for (FanRings* half : {&above, &below}) half->Refine();
    // After Refine, which may change where a half ends. The middle of the one comes to the top,
    // that of the other to the bottom: an upper half of 2.0 then runs from about 0.57 to 2.57.
    above.Turn(kQuarter - above.End() / 2);
    below.Turn(3 * kQuarter - below.End() / 2);

    Drawing drawing(settings);
    const double disc = (diagonal + above.ring_gap / 2) / 2;
    drawing.AddSegment({.who = root.who, .shape = {0, disc, 0, kTurn}, .reach = disc});
    drawing.AddHalf(above, disc, false);
    drawing.AddHalf(below, disc, true);
    return std::move(drawing.chart);
}

FanChart LayOutHourglass(const Lineage& lineage, const FanSettings& settings, const Measure& measure) {
    const auto with = [&](int quarters_above, int quarters_below) {
        return LayOutHourglass(lineage, settings, measure, quarters_above * kQuarter,
                               quarters_below * kQuarter);
    };
    if (settings.shape == 0) return with(1, 1);
    if (settings.shape == 1) return with(2, 2);
    // The whole chart is laid out both ways, so everyone is asked for his size again, and the one
    // with the smaller surrounding rectangle is taken; when they are equal, the one with more room
    // below.
    const auto area = [](const FanChart& chart) {
        return static_cast<double>(chart.bounds.width) * static_cast<double>(chart.bounds.height);
    };
    FanChart more_above = with(3, 1), more_below = with(1, 3);
    return std::move(area(more_above) < area(more_below) ? more_above : more_below);
}

}  // namespace

FanChart Fan_Layout(const Lineage& lineage, const FanSettings& settings, const Measure& measure) {
    return settings.kind == FanKind::Hourglass ? LayOutHourglass(lineage, settings, measure)
                                               : LayOutSingle(lineage, settings, measure);
}

int FanChart::HitTest(double x, double y) const {
    // atan2 gives -pi to pi, so angles are compared by their distance from the segment's start. A
    // segment from 6.0 to 6.5 is hit at 0.1, since 0.1 - 6.0 becomes about 0.38, within its width
    // of 0.5.
    const double radius = std::hypot(x, y), angle = std::atan2(-y, x);
    const auto hit = std::ranges::find_if(segments, [&](const FanSegment& segment) {
        const RingSegment& shape = segment.shape;
        return radius >= shape.inner && radius < segment.reach &&
               Normal(angle - shape.start) <= shape.end - shape.start;
    });
    return hit == segments.end() ? -1 : static_cast<int>(hit - segments.begin());
}

Point Fan_PointAt(double radius, double angle) {
    return {static_cast<int>(std::lround(radius * std::cos(angle))),
            static_cast<int>(std::lround(-radius * std::sin(angle)))};
}
