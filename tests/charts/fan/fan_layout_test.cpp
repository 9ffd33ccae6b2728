/*
 * Checks the geometry of fans without a window: a lineage is read from a test family, laid out as
 * rings of segments, and the angles, radii and strokes are compared with what a reader needs.
 * Random families look for overlaps and lost clicks, small ones pin down a single rule each.
 * Angles are in radians, and radii are in the same units as the measured boxes. The last test goes
 * through the steps by which a fan is made to fit a page, which change a style and not a layout.
 */
#include "charts/fan/fan_layout.h"

#include <numbers>

#include "Tree/chart_test.h"
#include "charts/fan/fan_style.h"
#include "storage/styles/style.h"

namespace {

using std::numbers::pi;

struct FanTest : ChartTest {
    // Sizes come from the measurer for tests instead of a device, so the layouts don't depend on
    // fonts.
    static FanChart LayOut(const Lineage& lineage, const FanSettings& settings) {
        return Fan_Layout(lineage, settings, [](const ChartPerson& who) {
            const Extent size = TestMeasurer().Box(who);
            return FanBoxSize{static_cast<double>(size.width), static_cast<double>(size.height)};
        });
    }
};

bool Overlap(const RingSegment& a, const RingSegment& b) {
    const auto within = [](double angle, const RingSegment& of) {
        // Adding a whole turn before fmod keeps the distance from the start positive, also across
        // zero: from 6.2 to 0.1 it is 0.1 - 6.2 + 6.283 = 0.183. Two ranges overlap when one of
        // them starts within the other.
        return std::fmod(angle - of.start + 2 * pi, 2 * pi) < of.end - of.start;
    };
    // Segments that only touch, where one ends at the radius at which the next begins, don't count
    // as overlapping.
    return a.inner < b.outer && b.inner < a.outer && (within(a.start, b) || within(b.start, a));
}

TEST_F(FanTest, RandomFansShowEveryoneInTheirAngleWithoutOverlapAndAnswerClicks) {
    for (unsigned seed = 1; seed <= 18; ++seed) {
        const RecordNo root = RandomFamily(seed, 20 * seed).front();
        for (const FanKind kind : {FanKind::Ancestors, FanKind::Descendants, FanKind::Hourglass}) {
            // The root counts as a generation, so 1 stands for nobody above him.
            const Lineage lineage(*file, root,
                                  {.ancestors = kind == FanKind::Descendants ? 1 : 7,
                                   .descendants = kind == FanKind::Ancestors ? 0 : 7,
                                   .blank_spouses = kind == FanKind::Hourglass});
            for (const FanDensity density :
                 {FanDensity::Generous, FanDensity::Condensed, FanDensity::Squished}) {
                SCOPED_TRACE(testing::Message()
                             << "seed " << seed << ", kind " << int(kind) << ", density " << int(density));
                // The shift gives 180, 360 and 90 degrees for the seeds 1, 2 and 3, and so on. As
                // the other options change with remainders by 4 and 2, the seeds mix them.
                const int degrees = 90 << seed % 3, shape = seed % 3;
                const FanChart fan =
                    LayOut(lineage, {kind, degrees, shape, density, density, seed % 4 == 0, seed % 2 == 0});
                ASSERT_EQ(fan.segments.size(), lineage.nodes.size());
                EXPECT_EQ(fan.segments.front().who.individual, root);

                for (const FanSegment& segment : fan.segments) {
                    // Starting behind the segment itself compares each pair once.
                    for (const FanSegment* other = &segment + 1; other <= &fan.segments.back(); ++other)
                        ASSERT_FALSE(Overlap(segment.shape, other->shape));
                    const Point middle = Fan_PointAt((segment.shape.inner + segment.shape.outer) / 2,
                                                     (segment.shape.start + segment.shape.end) / 2);
                    // The middle of a segment must lead back to the index of that very segment.
                    ASSERT_EQ(fan.HitTest(middle.x, middle.y), &segment - fan.segments.data());
                    // A union with a rectangle of no size changes nothing only if the point
                    // already lies within the bounds.
                    ASSERT_EQ(Place_Union(segment.bounds, {middle.x, middle.y, 0, 0}), segment.bounds);
                }
                // An hourglass and a full circle have segments on both sides of the centre, so
                // neither has a straight edge at zero.
                if (kind == FanKind::Hourglass || degrees == 360) continue;
                // Ancestors stand above the centre and descendants hang below it, so the edge
                // through the centre is the lower one or the upper one. A quarter also begins at
                // the centre sideways.
                EXPECT_NEAR(kind == FanKind::Ancestors ? fan.bounds.bottom() : fan.bounds.y, 0, 1);
                if (degrees == 90) {
                    EXPECT_NEAR(fan.bounds.x, 0, 1);
                }
                EXPECT_EQ(fan.HitTest(10, 10), -1);
            }
        }
    }
}

// Else the lines of two families would lie on each other.
TEST_F(FanTest, InAFullFanEveryBoxStaysOverItsChildren) {
    for (unsigned seed = 1; seed <= 30; ++seed) {
        SCOPED_TRACE(seed);
        const Lineage lineage(*file, RandomFamily(seed, 20 * seed).front(),
                              {.ancestors = 7, .descendants = 7});
        // Every third seed gives a fan of ancestors, where the next ring holds parents: "children"
        // below means whoever is one ring further out.
        FanRings fan(lineage.root(), seed % 3 ? FanRings::Descendants : FanRings::Ancestors,
                     FanDensity(1 + seed % 3), pi / 2);
        // The depth of the rings and the lengths along the arc are set by hand here, before
        // Fill(), because the rings are used without the full layout.
        for (FanRing& ring : fan.rings) {
            ring.depth = 3000;
            for (FanBox& box : ring.boxes) box.size.arc = TestMeasurer().Box(box.node->who).height;
        }
        fan.Fill();
        fan.Refine();
        // Refining may move boxes but not push them out of the quarter circle. The tiny allowance
        // is for rounding.
        EXPECT_LE(fan.End(), pi / 2 + 1e-9);
        for (int ring = 0; ring + 1 < std::ssize(fan.rings); ++ring) {
            for (int i = 0; i < std::ssize(fan.rings[ring].boxes); ++i) {
                // Runs are half open: {i, i + 1} is one box, and the last child is at end - 1.
                const FanRings::Run run = fan.ChildrenOf(ring, {i, i + 1});
                if (run.empty()) continue;
                const std::vector<FanBox>& children = fan.rings[ring + 1].boxes;
                const double centre = fan.rings[ring].boxes[i].centre();
                // The centre of a box may lie anywhere from the centre of its first child to that
                // of its last.
                ASSERT_GE(centre, children[run.first].centre() - 1e-9) << ring << " " << i;
                ASSERT_LE(centre, children[run.end - 1].centre() + 1e-9) << ring << " " << i;
            }
        }
    }
}

TEST_F(FanTest, TheCentreOfASquishedFanOnlyGrowsUntilTheFullestRingIsFull) {
    // With the eldest in the middle of his children, half of the ring would be lost to his brothers.
    const RecordNo root = Person();
    // The ring of the thirty brothers is the full one. Only the eldest has children, thirty as
    // well, which would pull him towards their middle.
    const std::vector<RecordNo> brothers = People(30);
    Family(root, 0, brothers);
    Family(brothers.front(), 0, People(30));
    const FanChart fan = LayOut(Lineage(*file, root, {.descendants = 3}),
                                {.kind = FanKind::Descendants, .density = FanDensity::Squished});
    // Each brother takes his angle and a gap of 250 units, turned into an angle by the inner
    // radius: at 5000 that is 0.05. If the centre is just large enough, the sum is the half
    // circle, pi.
    double taken = 0;
    for (const FanSegment& segment : fan.segments)
        if (segment.generation == 1)
            taken += segment.shape.end - segment.shape.start + 250 / segment.shape.inner;
    EXPECT_NEAR(taken, pi, 0.05);
}

TEST_F(FanTest, AGenerousFanIsFullAndFlipsTheTextsAtTheLeft) {
    const Cousins c = MarriedCousins();
    const FanChart fan = LayOut(Lineage(*file, c.child, {.ancestors = 2, .descendants = 0}),
                                {.density = FanDensity::Generous});
    EXPECT_EQ(fan.segments[1].who.individual, c.she);
    // The mother comes first and begins at angle 0. The sum that follows comes down to the end of
    // the second segment plus the gap between the two, start of the second minus end of the first,
    // and must give the half circle.
    EXPECT_NEAR(fan.segments[1].shape.start, 0, 0.001);
    // With a gap behind the last one.
    EXPECT_NEAR(2 * fan.segments[2].shape.start - fan.segments[1].shape.end + fan.segments[2].shape.end -
                    fan.segments[2].shape.start,
                pi, 0.002);

    // In a full circle each parent gets about one half, and only the texts of the second half are
    // turned.
    const FanChart flipped = LayOut(Lineage(*file, c.child, {.ancestors = 2, .descendants = 0}),
                                    {.degrees = 360, .density = FanDensity::Generous, .flip_text = true});
    EXPECT_FALSE(flipped.segments[1].inwards);
    EXPECT_TRUE(flipped.segments[2].inwards);
}

TEST_F(FanTest, InAnHourglassBothWivesAreJoinedToTheManInTheMiddleAndNotToEachOther) {
    const RecordNo root = Person();
    Family(root, Person(SexFemale));
    Family(root, Person(SexFemale));
    const FanChart fan = LayOut(Lineage(*file, root, {.blank_spouses = true}), {.kind = FanKind::Hourglass});
    EXPECT_EQ(fan.lines.size(), 4);
    // A line that joined the wives to each other would run along the ring, with two equal radii.
    // Each of the four must lead outwards.
    for (const FanStroke& line : fan.lines) EXPECT_LT(line.radius1, line.radius2);
}

TEST_F(FanTest, APageNeedsNoRoomForTheGapOutsideTheLastRing) {
    const Cousins c = MarriedCousins();
    const FanChart fan = LayOut(Lineage(*file, c.child, {.ancestors = 2, .descendants = 0}),
                                {.density = FanDensity::Generous});
    const double outer = fan.segments[1].shape.outer;
    // What is drawn ends at the outer ring, while the bounds also contain the gap behind it, which
    // is more than 100 units.
    EXPECT_NEAR(static_cast<double>(fan.drawn.right()), outer, 1);
    EXPECT_GT(static_cast<double>(fan.bounds.right()), outer + 100);
}

TEST_F(FanTest, FittingGivesUpNamesAndGenerationsLast) {
    const Cousins c = MarriedCousins();
    const RecordNo style = Style_GetPermanent(*file, PermFanBoth);
    // The name stands between the two dates, so fitting can't keep it just by dropping lines from
    // one end.
    Style_SetValue(*file, style, Opt::Field | 1, IND_DATE_1);
    Style_SetValue(*file, style, Opt::Field | 2, IND_NAME);
    Style_SetValue(*file, style, Opt::Field | 3, IND_DATE_0);
    Style_SetValue(*file, style, Opt::AncestorGenerations, 99);
    const Lineage lineage(*file, c.he, Fan_ReadScope(*file, style, FanKind::Hourglass));

    std::vector<std::pair<int, int>> generations;
    // The steps are worked out once and then taken one after the other on the same style, each on
    // top of those before.
    for (const FanFitStep& step : Fan_FitSteps(*file, style, FanKind::Hourglass, lineage)) {
        Fan_TakeStep(*file, style, step);
        // By the first step that takes away a generation, the dates must already be gone and the
        // name alone left.
        if (!step.fewer_generations) continue;
        EXPECT_EQ(Style_EnumValues(*file, style), std::vector<std::uint32_t>{IND_NAME});
        const Lineage less(*file, c.he, Fan_ReadScope(*file, style, FanKind::Hourglass));
        generations.emplace_back(less.ancestors, less.descendants);
    }
    // The generations include the man himself. First his child's goes, then those above him one by
    // one, until {1, 1} leaves only his own.
    EXPECT_EQ(generations, (std::vector<std::pair<int, int>>{{3, 1}, {2, 1}, {1, 1}}));
    EXPECT_EQ(Fan_ReadSettings(*file, style, FanKind::Hourglass).density_below, FanDensity::Squished);

    // A single fan becomes half a circle.
    const RecordNo single = Style_GetPermanent(*file, PermFanAncestor);
    for (const int degrees : {90, 180, 360}) {
        Style_SetValue(*file, single, Opt::FanDegrees, degrees);
        const auto steps = Fan_FitSteps(*file, single, FanKind::Ancestors, lineage);
        const std::vector<std::pair<StyleKey, std::uint32_t>> half{{Opt::FanDegrees, 180}};
        // The comparison gives 1 or 0: from 90 and 360 degrees there is exactly one step to a half
        // circle, and from 180 there is none.
        EXPECT_EQ(std::ranges::count(steps, half, &FanFitStep::values), degrees != 180);
    }
}

}  // namespace
