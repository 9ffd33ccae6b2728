/*
 * Checks how the lines of a legend are laid out in columns around a map, on one wall sheet or on
 * several pages. Lines and Room make the input; the layout functions write a page and corner into
 * each line they place and return the map's corner and the totals. ExpectSound compares both
 * against the rules that hold for any size, and the other tests pin down single cases with exact
 * numbers. A second layout overwrites the corners, so each must be checked before the next.
 */
#include "maps/legend_flow.h"

#include <gtest/gtest.h>

#include <random>

namespace {

std::vector<LegendLine> Lines(int count) {
    std::mt19937 random(count);
    std::vector<LegendLine> lines;
    for (int n = 0; n < count; ++n)
        lines.push_back({.kind = n % 5 ? LegendLine::Fact : LegendLine::Heading,
                         .height = 300 + static_cast<int>(random() % 900)});
    return lines;
}

LegendRoom Room(Size map, int column_width) {
    return {.map = map,
            .column_width = column_width,
            .printable = {24000, 17000},
            .page = {24000, 16000},
            .footnote_height = 1000};
}

// All lines are there in reading order, apart from each other and from the map, and are found again.
void ExpectSound(std::span<const LegendLine> lines, const LegendRoom& room, const LegendFlow& flow,
                 Size bounds) {
    ASSERT_EQ(flow.placed, lines.size());
    const Rect map = Rect{0, 0, room.map.cx, room.map.cy}.moved(flow.map.x, flow.map.y);
    // Page, left edge and bottom of the line before. Tuples compare from the left, so a line must
    // be on a later page, in a column further right, or no higher than that bottom.
    std::tuple end(1, 0, 0);
    for (const LegendLine& line : lines) {
        const Rect rect = Rect{0, 0, room.column_width, line.height}.moved(line.corner.x, line.corner.y);
        ASSERT_GE(std::tuple(line.page, rect.left, rect.top), end);
        end = {line.page, rect.left, rect.bottom};
        ASSERT_TRUE(line.page > 1 || Rect_Intersect(rect, map).empty());
        ASSERT_TRUE(rect.right <= bounds.cx && rect.bottom <= bounds.cy);
        // Asks for a strip one unit wide at the column's right edge. The lines found must include
        // this one and all belong to one column.
        const auto found = LegendFlow_Find(lines, room.column_width, line.page, rect.right - 1, rect.right);
        ASSERT_TRUE(&line >= found.data() && &line < found.data() + found.size());
        ASSERT_EQ(found.front().corner.x, found.back().corner.x);
    }
}

TEST(LegendFlow, NoLineIsLostOrCoveredWhateverTheSizes) {
    for (const Size map : {Size{2400, 1200}, {9000, 14000}, {22800, 9000}, {22800, 15000}})
        for (const int count : {0, 1, 3, 40, 700}) {
            std::vector<LegendLine> lines = Lines(count);
            for (const int width : {2400, 4800, 28800}) {
                const LegendFlow flow = LegendFlow_OnWall(lines, Room(map, width));
                ExpectSound(lines, Room(map, width), flow, flow.sheet);
                EXPECT_TRUE(lines.empty() ? flow.map.x == kMapAir : lines[0].corner.x == 0);
            }
            for (const int columns : {1, 2, 4}) {
                const LegendRoom room = Room(map, LegendFlow_ColumnWidth(24000, columns));
                const LegendFlow flow = LegendFlow_OnPages(lines, room);
                ExpectSound(lines, room, flow, room.page);
                EXPECT_EQ(flow.pages, lines.empty() ? 1 : lines.back().page);
                // Page 1 keeps 1000 free for the footnote: 16000 - 1000 = 15000. A heading needs
                // 600 more below it: one of 500 at 14000 would reach 15100 and has to move on.
                for (const LegendLine& line : lines)
                    EXPECT_LE(line.corner.y + line.height + (line.kind == LegendLine::Heading ? 600 : 0),
                              line.page == 1 ? 15000 : 16000);
            }
        }
}

TEST(LegendFlow, BeginsBesideBelowOrAfterTheMap) {
    const auto first = [](Size map, bool with_map) {
        std::vector<LegendLine> lines = Lines(2);
        LegendRoom room = Room(map, 5520);
        room.start_with_map = with_map;
        const Point corner = LegendFlow_OnPages(lines, room).map;
        return std::tuple(lines[0].page, lines[0].corner.y, corner.x, corner.y);
    };
    EXPECT_EQ(first({9000, 14000}, true), std::tuple(1, 0, 10500, 500));
    // The legend begins 600 below the map: 9000 + 600 = 9600.
    EXPECT_EQ(first({22800, 9000}, true), std::tuple(1, 9600, 600, 0));
    EXPECT_EQ(first({22800, 14000}, true), std::tuple(2, 0, 600, 500));
    // With the map alone on page 1, it is centred in the height left there: (15000 - 9000) / 2 =
    // 3000.
    EXPECT_EQ(first({22800, 9000}, false), std::tuple(2, 0, 600, 3000));
}

TEST(LegendFlow, AHeadingNearlyAsHighAsAPageStaysAndAHigherLineEndsTheFlow) {
    // 15900 + 600 exceeds a page, yet the heading is placed, on page 2. The next line would end at
    // 16200 and goes to page 3; 16001 fits on no page.
    std::vector<LegendLine> lines{
        {.kind = LegendLine::Heading, .height = 15900}, {.height = 300}, {.height = 16001}};
    const LegendFlow flow = LegendFlow_OnPages(lines, Room({22800, 9000}, 23520));
    EXPECT_EQ(flow.placed, 2u);
    EXPECT_EQ(flow.pages, 3);
}

TEST(LegendFlow, AWallWithALongLegendIsNoStrip) {
    std::vector<LegendLine> lines = Lines(20000);
    const Size sheet = LegendFlow_OnWall(lines, Room({22800, 9000}, 4800)).sheet;
    EXPECT_LT(sheet.cx, 2 * sheet.cy);
    EXPECT_LT(sheet.cy, 2 * sheet.cx);
}

TEST(LegendFlow, TheColumnsOfAWallEndAboutLevel) {
    std::vector<LegendLine> lines = Lines(700);
    const LegendFlow flow = LegendFlow_OnWall(lines, Room({40000, 20000}, 4800));
    std::map<int, int> bottoms;
    // Later lines overwrite earlier ones, so each column keeps the bottom of its last line.
    for (const LegendLine& line : lines) bottoms[line.corner.x] = line.corner.y + line.height;
    // The last column takes what is left over and may be short.
    bottoms.erase(std::prev(bottoms.end()));
    for (const auto& [x, bottom] : bottoms) EXPECT_GT(bottom, flow.sheet.cy * 3 / 4);
}

}  // namespace
