/*
 * Paints box borders and lays out double connectors, then checks the first by their pixels and the
 * second by their geometry. A border is drawn on grey paper and probed at five points, so the
 * paper's grey shows where a style leaves the ground free. The two lines of a connector are
 * compared segment by segment, and the middle between their ends must be the point that they lead
 * to.
 */
#include "boxes/box_border.h"

#include <gtest/gtest.h>

#include "boxes/connectors.h"
#include "platform/ui/images/image.h"

namespace {

constexpr ColorRef kBlack = 0, kWhite = 0xFFFFFF, kPaper = 0x808080, kRed = 0xFF, kGreen = 0xFF00,
                   kBlue = 0xFF0000;

// One pixel for ten units.
PicImage Painted(const BoxShape& shape, bool use_color) {
    return Image_Draw({240, 120}, [&](Device device) {
        // Filled before the mapping is set, so this rectangle counts in pixels. The 240 by 120
        // pixels are then just the 2400 by 1200 units of the shape.
        G32_FillRect(device, {0, 0, 240, 120}, Brush_Create(kPaper));
        DC_SetMapping(device, {{}, {10, 10}, {}, {1, 1}});
        BoxBorder_Draw(Gfx_BeginRender(device, device, use_color), shape, {});
    });
}

TEST(BoxBorder, EachStyleHasItsFrameCornerAndShadowAlsoWithoutColours) {
    const struct {
        int style;
        ColorRef left_edge, corner, second_line, below, right;
    } cases[] = {
        {BoxPlain, kGreen, kGreen, kGreen, kGreen, kGreen},
        {BoxSingle, kRed, kRed, kGreen, kGreen, kGreen},
        {BoxNotched, kRed, kPaper, kGreen, kGreen, kGreen},
        {BoxDouble, kRed, kRed, kRed, kGreen, kGreen},
        {BoxNotchedShadow, kRed, kPaper, kGreen, kBlue, kGreen},
        {BoxShadowed, kRed, kRed, kGreen, kBlue, kBlue},
    };
    for (const auto& test : cases) {
        const BoxShape shape =
            BoxShape_Sized(Box_MakeShape({test.style, kRed, kGreen, kBlue}, 40), {2400, 1200});
        for (const bool use_color : {true, false}) {
            const PicImage image = Painted(shape, use_color);
            const auto expect = [&](Point at, ColorRef color) {
                // Without colours the green fill becomes white and the red lines and blue shadows
                // become black. The paper was painted beforehand and stays grey.
                if (!use_color && color != kPaper) color = color == kGreen ? kWhite : kBlack;
                EXPECT_EQ(Image_GetPixel(image, at), color)
                    << "style " << test.style << " at " << at.x << "," << at.y;
            };
            expect({1, 60}, test.left_edge);
            expect({1, 1}, test.corner);
            expect({13, 60}, test.second_line);
            // This probe and the next lie seven pixels from the lower and the right edge.
            // BoxNotchedShadow is blue only at the lower one, BoxShadowed at both.
            expect({120, 113}, test.below);
            expect({233, 60}, test.right);
        }
    }
}

TEST(Connectors, TheTwoLinesOfADoubleOneNeverCross) {
    // Compares the rectangles around two segments. For a level or upright segment that is the
    // segment itself; for slanted ones the check is stricter than a true crossing.
    const auto cross = [](Point a, Point b, Point c, Point d) {
        const auto box = [](Point p, Point q) {
            return Rect{std::min(p.x, q.x), std::min(p.y, q.y), std::max(p.x, q.x), std::max(p.y, q.y)};
        };
        return Box_RectsIntersect(box(a, b), box(c, d));
    };
    // Straight on, stepping to either side and turning a corner to either side: a turn decides
    // which of the two lines is the inner one, so both directions are needed.
    const std::pair<Anchor, Anchor> cases[] = {
        {{{0, 0}, Side::Right}, {{500, 0}, Side::Left}},
        {{{0, 0}, Side::Right}, {{500, 300}, Side::Left}},
        {{{0, 0}, Side::Right}, {{500, -300}, Side::Left}},
        {{{0, 0}, Side::Bottom}, {{300, 500}, Side::Top}},
        {{{0, 0}, Side::Bottom}, {{-300, 500}, Side::Top}},
        {{{0, 0}, Side::Right}, {{300, 500}, Side::Top}},
        {{{0, 0}, Side::Left}, {{-300, 500}, Side::Top}},
        {{{0, 0}, Side::Right}, {{300, -500}, Side::Bottom}},
    };
    for (const auto& [from, to] : cases) {
        const auto [one, other] = Conn_DoubleLine({.width = 24}, 48, from, to);
        for (std::size_t i = 1; i < one.size(); ++i)
            for (std::size_t j = 1; j < other.size(); ++j)
                EXPECT_FALSE(cross(one[i - 1], one[i], other[j - 1], other[j]))
                    << to.point.x << "," << to.point.y;
        EXPECT_EQ((Point{(one.back().x + other.back().x) / 2, (one.back().y + other.back().y) / 2}),
                  to.point);
    }
}

}  // namespace
