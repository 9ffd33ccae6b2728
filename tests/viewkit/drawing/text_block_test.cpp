// How texts wrap and boxes grow, and where frames and rules leave room.

#include "viewkit/drawing/text_block.h"

#include <gtest/gtest.h>

#include <QImage>
#include <map>
#include <random>

#include "model/model_startup.h"
#include "model/people/individual.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/internal/painting.h"
#include "storage/file/lifecycle.h"
#include "storage/objects/attachment.h"
#include "viewkit/drawing/box_frame.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_services.h"

namespace {

class TextTest : public testing::Test {
  protected:
    TextTest() { View_SetZoomMapping(screen, 10000); }
    // Boxes are often made as wide as some text, measured with the same font and context as the
    // layout, so the expected breaks don't depend on numbers for letters.
    int Width(std::u16string_view text) { return TextBlock_MeasureItem(context, {text, font}).cx; }
    int Height() { return TextBlock_MeasureItem(context, {u"Q", font}).cy; }
    // BoxBorder_Init works out the text's area from the size and the frame, so it has to run after
    // these are set. A height of 0 goes with GrowHeight, which lets the box grow as text is added.
    static BoxShape Box(int width, int height) {
        BoxShape shape{.width = width, .height = height};
        BoxBorder_Init(shape);
        return shape;
    }
    // "first|second", the lines of a block.
    static std::string Lines(const TextBlock& block) {
        // A line that isn't text is shown as a hyphen. The bar is put in only once something
        // precedes it, so an empty first line leaves no trace: an empty line and then "one" read
        // as "one".
        std::string all;
        for (const BlockLine& line : block.lines) {
            const auto* text = std::get_if<TextLine>(&line.what);
            all += (all.empty() ? "" : "|") + (text ? ToUtf8(text->text) : "-");
        }
        return all;
    }

    ScreenDevice screen;
    const RenderContext context = Gfx_BeginRender(screen, screen);
    Font font = Font32_Create({.height = -333, .face = u"Times New Roman"});
};

TEST_F(TextTest, BreaksBetweenWordsAndTellsWhatDoesntFit) {
    struct Case {
        const char16_t* text;
        // The box gets the width of this text. With "one tw" the second word lacks room for its
        // last letter, so "two" goes to the next line.
        const char16_t* as_wide_as;
        TextLayout layout;
        const char* lines;
        AddResult result = AddResult::Added;
        bool overflow = false;
    };
    // cut adds MarkOverflow to n. Five W in a box for three show the difference: with one line
    // allowed, n adds nothing and gives TooManyLines, while cut adds WWW and sets overflow.
    // Without TextOnce the block is filled up to the 3 lines given, so "one two" is followed by
    // two empty lines.
    const int many = 9, n = TextOnce, cut = TextOnce | MarkOverflow;
    const Case cases[] = {
        {u"one two", u"one tw", {many, n}, "one|two"},
        {u"one  two", u"one tw", {many, n}, "one|two"},
        {u"Anna Smith-Miller", u"Anna Smith-M", {many, n}, "Anna Smith-|Miller"},
        {u"one\r\n\r\ntwo", u"one two", {many, n}, "one||two"},
        {u"one\n\ntwo\rsix", u"one two six", {many, n}, "one||two|six"},
        {u"WWWWW", u"WWW", {many, n}, "WWW|WW"},
        {u"WWWWW", u"WWW", {1, n}, "", AddResult::TooManyLines},
        {u"WWWWW", u"WWW", {1, cut}, "WWW", AddResult::Added, true},
        {u"a b", u"", {many, n}, "", AddResult::WordTooWide},
        {u"one two three", u"one", {2, n}, "", AddResult::TooManyLines},
        {u"one two", u"one two", {3, 0}, "one two||"},
        {u"", u"one", {3, n}, ""},
        {u"one two three four", u"one two three four", {2, n, true}, "one two|three four"},
        {u"one two", u"one", {many, n | GrowWidth}, "one two"},
        {u"e\u0301e\u0301e\u0301", u"e\u0301e\u0301", {many, n}, "e\u0301e\u0301|e\u0301"},
        {u"aa bb bb bb", u"bb bb", {many, n, false, {.indent = Width(u"b")}}, "aa bb|bb|bb"},
    };
    for (const Case& c : cases) {
        BoxShape shape = Box(Width(c.as_wide_as), 24000);
        TextBlock block;
        EXPECT_EQ(TextBlock_AddText(context, shape, block, {c.text, font}, c.layout), c.result)
            << ToUtf8(c.text);
        EXPECT_EQ(Lines(block), c.lines);
        EXPECT_EQ(block.overflow, c.overflow) << ToUtf8(c.text);
        // This holds for refused texts too: they must leave neither lines nor height behind.
        EXPECT_EQ(block.height, static_cast<int>(block.lines.size()) * Height());
    }
}

// The width that a text asks for is the least that keeps its lines as they are.
TEST_F(TextTest, ABoxAsWideAsToldHoldsItsText) {
    const auto lay_out = [&](int width) {
        BoxShape shape{.width = width};
        shape.lines = {{{24, 30}}};
        BoxBorder_Init(shape);
        TextBlock block;
        const AddedSize size =
            TextBlock_AddTextGetSize(context, shape, block, {u"Anna Maria Müller of Odense", font},
                                     {.lines = 9, .flags = TextOnce | GrowHeight});
        return std::pair(Lines(block), size.box_width);
    };
    // The width reported for the first layout is tried as the width of a second: there the lines
    // stay the same, and one unit less must break them differently.
    const auto [lines, width] = lay_out(2500);
    EXPECT_LT(width, 2500);
    EXPECT_EQ(lay_out(width).first, lines);
    EXPECT_NE(lay_out(width - 1).first, lines);
}

TEST_F(TextTest, NothingIsLostAndNoLineIsTooWide) {
    std::mt19937 random(7);
    // Letters that break in different ways: Latin, spaces, hyphen, comma, Japanese, and a Thai
    // letter with a combining accent. One unit of UTF-16 is enough for each, so picking by index
    // can't split a surrogate pair.
    const std::u16string_view alphabet = u"abcdefgiWm éß  -  ,日本語ก\u0301";
    for (int round = 0; round < 300; ++round) {
        std::u16string text;
        for (int i = random() % 120; i >= 0; --i) text += alphabet[random() % alphabet.size()];
        BoxShape shape = Box(600 + random() % 3000, 0);
        TextBlock block;
        // A text has 1 to 120 letters, so 200 lines would do even with one letter on each, and
        // GrowHeight removes the limit of height: Added is the only right answer.
        ASSERT_EQ(TextBlock_AddText(context, shape, block, {text, font},
                                    {.lines = 200, .flags = TextOnce | GrowHeight}),
                  AddResult::Added);
        std::u16string joined;
        for (const BlockLine& line : block.lines) {
            const std::u16string& part = std::get<TextLine>(line.what).text;
            EXPECT_LE(Width(part), shape.columns[0]) << ToUtf8(part);
            joined += part;
        }
        // Spaces at a break may belong to no line, so they are taken out of both texts before
        // comparing; the rest must come back in order.
        std::erase(joined, u' ');
        std::erase(text, u' ');
        EXPECT_EQ(joined, text);
        EXPECT_EQ(shape.text_height, block.height);
    }
}

// From the box's edge to its text: past the frame's lines, its notches and the shadow.
// Those of Tamil and Thai touched each other. Here the font lacks Georgian letters, and the one that has them
// is a little higher.
TEST_F(TextTest, LinesAreAsHighAsTheFontsOfTheirLetters) {
    // Replaces the fixture's font, which Height() and the layout below then use. The great size
    // makes a small difference between fonts visible in whole units.
    font = Font32_Create({.height = -10000, .face = u"Times New Roman"});
    const auto height = [&](std::u16string_view text) {
        BoxShape shape = Box(1 << 20, 0);
        TextBlock block;
        EXPECT_EQ(TextBlock_AddText(context, shape, block, {text, font}, {.lines = 2, .flags = GrowHeight}),
                  AddResult::Added);
        return block.height;
    };
    // The dash and the Greek letters must not raise the line, so the height is exactly two plain
    // lines.
    EXPECT_EQ(height(u"Nino\nChavchavadze \u2013 \u03BB\u03C3"), 2 * Height());
    // Just the first line has Georgian letters, yet both get the height of 11640: 23280 in all,
    // give or take 10 units.
    EXPECT_NEAR(height(u"\u10DC\u10D8\u10DC\u10DD\nChavchavadze"), 2 * 11640, 10);
}

TEST(Boxes, TextsKeepClearOfTheFrame) {
    const struct {
        BoxBorder border;
        BoxShadow shadow;
        Rect text;
    } cases[] = {{BoxBorder::Square, BoxShadow::None, {50, 50, 1950, 950}},
                 {BoxBorder::Square4, BoxShadow::None, {50, 50, 1950, 950}},
                 {BoxBorder::Notched, BoxShadow::None, {170, 50, 1830, 950}},
                 {BoxBorder::Notched5, BoxShadow::None, {170, 50, 1830, 950}},
                 {BoxBorder::Square, BoxShadow::RightAndBottom, {50, 50, 1854, 854}},
                 {BoxBorder::Square, BoxShadow::Bottom, {50, 50, 1950, 854}}};
    for (const auto& c : cases) {
        BoxShape shape{.width = 2000, .height = 1000, .border = c.border, .shadow = c.shadow};
        // The two lines and the gaps after them add up to 24 + 6 + 12 + 8 = 50, where the text
        // begins. Notched frames take 120 more at the left and right, giving 170, and a shadow
        // takes 96 on its side: 1950 becomes 1854.
        shape.lines = {{{24, 6}, {12, 8}}};
        BoxBorder_Init(shape);
        const Rect text{shape.text_left, shape.text_top, shape.text_left + shape.text_width,
                        shape.text_top + shape.text_height};
        EXPECT_EQ(text, c.text) << int(c.border) << ", " << int(c.shadow);
        EXPECT_EQ(shape.columns[0], text.width());
        // What isn't text stays the same when columns are set: the box then gets this rest, the
        // three widths and the two gaps between them.
        const int frame = shape.width - shape.text_width;
        BoxShape_SetColumns(shape, {2000, 500, 700});
        EXPECT_EQ(shape.width, frame + 2000 + 500 + 700 + 2 * ColumnGap);
    }
}

TEST_F(TextTest, ABoxWithoutRoomIsLeftAsItWas) {
    BoxShape shape = Box(Width(u"two"), 2 * Height());
    TextBlock block;
    const TextLayout layout{.lines = 5};
    EXPECT_EQ(TextBlock_AddText(context, shape, block, {u"one", font}, layout), AddResult::Added);
    // One line is left and two are needed. Nothing is added, not even the word that would fit;
    // with MarkOverflow below, that word is taken and overflow is set.
    EXPECT_EQ(TextBlock_AddText(context, shape, block, {u"two six", font}, layout), AddResult::NoRoom);
    EXPECT_EQ(Lines(block), "one");
    EXPECT_EQ(TextBlock_AddText(context, shape, block, {u"two six", font}, {5, TextOnce | MarkOverflow}),
              AddResult::Added);
    EXPECT_EQ(Lines(block), "one|two");
    EXPECT_TRUE(block.overflow);
}

// A rule across all columns: what was beside each other above it goes on below it.
TEST_F(TextTest, ColumnsGoOnBelowARule) {
    BoxShape shape = Box(6000, 0);
    BoxShape_SetColumns(shape, {4000, 1900, 0});
    TextBlock block;
    const PictureLine missing{.missing = MissingPicture::Frame};
    const int grow = GrowHeight;
    EXPECT_EQ(TextBlock_AddPicture(shape, block, missing, {1000, 2000}, false, 1, grow).result,
              AddResult::Added);
    TextBlock_AddText(context, shape, block, {u"Anna", font}, {1, TextOnce | GrowHeight});
    EXPECT_EQ(TextBlock_AddRule(shape, block, {100, 24, 0, {}}, 100, true, grow), AddResult::Added);
    // The rule starts below the highest column: 2000 for the picture, 100 before the rule, 24 for
    // its width and 100 after it make 2224. All three columns get that height, also the one that
    // is 0 wide, so what follows starts level.
    EXPECT_EQ(block.heights, (std::array{2224, 2224, 2224}));
    EXPECT_EQ(TextBlock_AddPicture(shape, block, missing, {5000, 1000}, false, 1).result, AddResult::NoRoom);
    EXPECT_EQ(TextBlock_AddPicture(shape, block, missing, {5000, 5000}, true, 1, grow).result,
              AddResult::TooManyLines);
    EXPECT_EQ(shape.width, 6000);
}

// Beside a higher neighbour a column stands in the middle: above, between and below rules across all of them.
TEST_F(TextTest, ShorterColumnsStandInTheMiddle) {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("columns.vkw");
    auto file = Db_Create(path);
    // View_Services() is one shared table. Its functions are replaced below by ones that refer to
    // variables of this test, so the copy has to be put back before the test ends.
    const ViewServices before = View_Services();
    std::vector<RecordNo> pictures;
    std::map<RecordNo, int> drawn;
    View_Services().object_size = [](const FamilyFile&, RecordNo) { return Size{1000, 1000}; };
    View_Services().draw_object = [&](const RenderContext&, const FamilyFile&, RecordNo picture,
                                      const Rect& room, int) { drawn[picture] = room.top; };
    BoxShape shape = Box(6000, 0);
    BoxShape_SetColumns(shape, {2000, 1000, 2000});
    TextBlock block;
    const RecordNo person = Ind_New(*file);
    const auto add = [&](int column, int height) {
        pictures.push_back(Attch_Create(*file, person));
        Attch_SetType(*file, pictures.back(), 3);
        const PictureLine picture{file.get(), pictures.back()};
        TextBlock_AddPicture(shape, block, picture, {900, height}, false, column, GrowHeight);
    };
    const auto rule = [&] { TextBlock_AddRule(shape, block, {100, 24}, 76, true, GrowHeight); };
    // The parts between rules are 3000, 2000 and 900 high, as their highest columns are. A rule
    // takes 100 + 24 + 76 = 200, so the parts start at 0, 3200 and 5400.
    add(0, 1000), add(1, 3000), add(2, 500), add(2, 700);
    rule();
    add(0, 2000), add(1, 400);
    rule();
    add(0, 300), add(2, 900);
    TextBlock_Draw(context, block, shape, {0, -shape.text_top});
    std::vector<int> tops;
    for (const RecordNo picture : pictures) tops.push_back(drawn[picture]);
    // A column is centred in its part: 1000 in 3000 starts at 1000; 500 and 700 together are 1200
    // and start at 900, the second at 1400; 400 in 2000 starts at 3200 + 800; 300 in 900 starts at
    // 5400 + 300.
    EXPECT_EQ(tops, (std::vector{1000, 0, 900, 1400, 3200, 4000, 5700, 5400}));
    View_Services() = before;
    Db_Close(file);
    File_Delete(path);
}

// A click finds the picture where it is drawn, in columns and below texts, and only those of people.
TEST_F(TextTest, ClicksFindPicturesWhereTheyAre) {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("pictures.vkw");
    auto file = Db_Create(path);
    const RecordNo person = Ind_New(*file);
    const auto picture = [&](RecordNo owner) {
        const RecordNo attachment = Attch_Create(*file, person);
        Attch_SetType(*file, attachment, 3);
        if (owner) Attch_SetIndOwner(*file, attachment, owner);
        return PictureLine{file.get(), attachment, FitRight};
    };
    const ViewServices before = View_Services();
    std::vector<Rect> drawn;
    View_Services().object_size = [](const FamilyFile&, RecordNo) { return Size{2400, 1200}; };
    View_Services().draw_object = [&](const RenderContext&, const FamilyFile&, RecordNo, const Rect& room,
                                      int fit) {
        // Notes the place that the picture itself takes within its room, at 2 to 1, which is what
        // a click is compared with.
        drawn.push_back(Obj_FitRect(room, {2400, 1200}, fit));
    };

    BoxShape shape = Box(6000, 0);
    BoxShape_SetColumns(shape, {3000, 0, 2500});
    TextBlock block;
    const PictureLine hers = picture(person), nobodys = picture(0);
    TextBlock_AddText(context, shape, block, {u"Anna", font}, {1, TextOnce | GrowHeight});
    // With true the room shrinks to the picture: 2400 by 1200 within 1000 by 1000 gives 1000 by
    // 500. The pictures in column 2 pass false, and their rooms are higher than what is drawn in
    // them.
    EXPECT_EQ(TextBlock_AddPicture(shape, block, hers, {1000, 1000}, true, 0, GrowHeight).size,
              (Size{1000, 500}));
    TextBlock_AddPicture(shape, block, hers, {2000, 3000}, false, 2, GrowHeight);
    TextBlock_AddPicture(shape, block, nobodys, {2000, 3000}, false, 2, GrowHeight);
    TextBlock_Draw(context, block, shape, {700, 800});
    ASSERT_EQ(drawn.size(), 3u);
    for (int i = 0; i < 3; ++i) {
        const Rect& r = drawn[i];
        const auto hit = TextBlock_HitTest(block, shape, {700, 800}, {r.left + 5, r.bottom - 5});
        // The third picture was made without an owner, so a click on it finds nothing although it
        // is drawn.
        ASSERT_EQ(hit.has_value(), i < 2) << i;
        if (hit) {
            EXPECT_EQ(hit->rect, r);
            // Lines are counted from 1 here, and the text is the first.
            EXPECT_EQ(hit->line, i + 2);
        }
        // FitRight leaves free room at the left of a picture; a click there, 5 units beside it,
        // finds nothing.
        EXPECT_FALSE(TextBlock_HitTest(block, shape, {700, 800}, {r.left - 5, r.bottom - 5}));
    }
    View_Services() = before;
    Db_Close(file);
    File_Delete(path);
}

// A line that is too wide shows its beginning, whatever its alignment.
TEST_F(TextTest, LinesStandWhereTheirAlignmentSays) {
    // At this zoom a pixel is 25 units: the box runs from pixel 96 to 480 of a sheet that is 600
    // wide, so ink on either side of it would be seen.
    constexpr int width = 9600, left = 2400;
    const auto ink = [&](const std::function<void(const RenderContext&)>& draw) {
        const BitmapRef sheet = Bitmap_Create(600, 100);
        {
            const BitmapDevice device(sheet);
            View_SetZoomMapping(device, ViewFullZoom);
            draw(Gfx_BeginRender(device, device));
        }
        const QImage image = Bitmap_ToImage(*sheet, {600, 100}, 1);
        // Finds the outermost columns with ink. Faint edges of letters are left out by the limit
        // of 100, and the result is turned back into units, as the distances from the two sides of
        // the box.
        int first = 600, last = -1;
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 600; ++x)
                if (qAlpha(image.pixel(x, y)) > 100) first = std::min(first, x), last = std::max(last, x);
        return std::pair(first * 25 - left, left + width - last * 25);  // beside it
    };
    const std::u16string text = u"HHH", wide(60, u'H');
    const int spare = width - Width(text);
    const struct {
        TextAlignment alignment;
        int before, after;
    } cases[] = {{TextAlignment::Left, 0, spare},
                 {TextAlignment::Centered, spare / 2, spare / 2},
                 {TextAlignment::Right, spare, 0}};
    for (const auto& c : cases) {
        const TextItem item{text, font, 0, c.alignment};
        // The same text by two ways, in a box and flowing freely; both have to stand alike.
        const auto in_a_box = ink([&](const RenderContext& on) {
            BoxShape shape = Box(width, 2000);
            TextBlock block;
            TextBlock_AddText(on, shape, block, item);
            TextBlock_Draw(on, block, shape, {left, 0});
        });
        const auto flowing = ink([&](const RenderContext& on) {
            TextBlock_LayoutWideText(on, item, {left, 0, left + width, 2400}, true);
        });
        for (const auto& [before, after] : {in_a_box, flowing}) {
            EXPECT_NEAR(before, c.before, 50);
            EXPECT_NEAR(after, c.after, 50);
        }
        for (const int frame : {0, 200}) {
            const auto [before, after] = ink([&](const RenderContext& on) {
                BoxShape shape = Box(width, 2000);
                shape.lines[0].width = frame;
                TextBlock block;
                // Put in by hand, since TextBlock_AddText would have broken 60 letters into lines.
                // The text is then wider than its column, and what goes past the frame must not be
                // drawn.
                block.lines.push_back({0, Width(wide), Height(), TextLine{wide, font, 0, c.alignment}});
                block.heights[0] = block.height = Height();
                TextBlock_Draw(on, block, shape, {left, 0}, false, true);
            });
            EXPECT_NEAR(before, frame, 50) << "it stays in its frame";
            EXPECT_NEAR(after, frame, 100);
        }
        const auto indented = ink([&](const RenderContext& on) {
            BoxShape shape = Box(width, 2000);
            TextBlock block;
            block.lines.push_back({0, Width(text), Height(), TextLine{text, font, 0, c.alignment, 600}});
            block.heights[0] = block.height = Height();
            TextBlock_Draw(on, block, shape, {left, 0});
        });
        // The indent of 600 takes room from the left. Left: 600 more before and 600 less after, so
        // the difference grows by 1200. Centred: 300 on either side, so by 600. Right: nothing
        // moves.
        EXPECT_NEAR(indented.first - indented.second,
                    c.before - c.after + (c.after ? c.before ? 600 : 1200 : 0), 100);
    }
}

TEST_F(TextTest, LongTextsFlowFromPageToPage) {
    std::u16string text;
    for (int i = 0; i < 2000; ++i) text += i % 50 == 49 ? u"end.\r\n" : u"word ";
    std::size_t at = 0;
    int pages = 0, lines = 0;
    for (; at < text.size(); ++pages) {
        ASSERT_LT(pages, 100);
        // Ten lines and 5 units more, so an eleventh can't fit and the lines can be counted by
        // dividing the height.
        const Rect page{100, 200, 100 + 8000, 200 + 10 * Height() + 5};
        const TextFlow flow =
            TextBlock_LayoutWideText(context, {std::u16string_view(text).substr(at), font}, page, false);
        ASSERT_GT(flow.taken, 0u);
        EXPECT_LE(flow.bottom, page.bottom);
        lines += (flow.bottom - page.top) / Height();
        at += flow.taken;
    }
    const Rect endless{100, 200, 8100, 1 << 30};
    // Page ends must not change the breaks: in one endless room the text takes as many lines as on
    // the pages together.
    EXPECT_EQ(TextBlock_LayoutWideText(context, {text, font}, endless, false).bottom, 200 + lines * Height());
    // In a width of 10 not one letter fits, and nothing is taken.
    EXPECT_EQ(TextBlock_LayoutWideText(context, {text, font}, {0, 0, 10, 9000}, false).taken, 0u);
}

// ---- frames ----

TEST_F(TextTest, FramesLeaveTheSameRoomBothWays) {
    const std::u16string title = u"The Smith Family";
    for (int style = 0; style < TitleFrameStyles; ++style) {
        const TitleFrame frame{style, 0, 600, {title, font}};
        // First the frame is built around a given content, then the content is found from the
        // outer size just computed: the two ways must undo each other.
        const PlacedFrame around = BoxFrame_Place(context, frame, {0, 0}, {9000, 5000}, false);
        const PlacedFrame inside =
            BoxFrame_Place(context, frame, {0, 0, around.outer.cx, around.outer.cy}, false);
        EXPECT_EQ(inside.result, FramePlace::Placed);
        EXPECT_EQ(inside.content, around.content) << style;
        EXPECT_GE(inside.content.top, Height());

        // A content of 100 is narrower than the title, so the frame is widened to hold the title
        // and the content stands in the middle, give or take a unit.
        const PlacedFrame narrow = BoxFrame_Place(context, frame, {0, 0}, {100, 5000}, false);
        const Rect& content = narrow.content;
        EXPECT_NEAR(content.left, narrow.outer.cx - content.right, 1) << style;
        EXPECT_GE(narrow.outer.cx, Width(title));
    }
}

TEST_F(TextTest, FramesTellWhatIsTooNarrow) {
    const TitleFrame frame{4, 0, 0, {u"The Smith Family of Boston, Massachusetts", font}};
    // What the frame takes from both sides, 1104 in all. Added to 2063 it is one unit too narrow
    // for the title, added to 2064 it is enough.
    const int around = 2 * (480 + 72);
    EXPECT_EQ(BoxFrame_Place(context, frame, {0, 0, 2063 + around, 9000}, false).result,
              FramePlace::TooNarrow);
    EXPECT_EQ(BoxFrame_Place(context, frame, {0, 0, 2064 + around, 9000}, false).result, FramePlace::Placed);
    EXPECT_EQ(BoxFrame_Place(context, frame, {0, 0, 3000 + around, 9000}, true).result, FramePlace::TitleCut);
    EXPECT_EQ(BoxFrame_Place(context, frame, {0, 0, 9000, around}, false).result, FramePlace::TooLow);
    // The border is hit on all four sides, and at the left even 150 outside the rectangle; the
    // middle belongs to the content.
    for (const Point on : {Point{-150, 4000}, {300, 4000}, {8700, 4000}, {4000, 300}, {4000, 8700}})
        EXPECT_TRUE(BoxFrame_HitBorder(context, frame, {0, 0, 9000, 9000}, on)) << on.x << ", " << on.y;
    EXPECT_FALSE(BoxFrame_HitBorder(context, frame, {0, 0, 9000, 9000}, {4000, 4000}));
}

TEST_F(TextTest, SectionsHaveRoomBetweenTheirRules) {
    const LineStyle line{24, 0};
    const Rect section{100, 1000, 5100, 3000};
    const int h = Height();
    // With a rule at the top, the content starts at 1000 + 24 + 50 = 1074; one at the bottom ends
    // it at 3000 - 74 = 2926. The 1122 in the third row is 72, three times the line's width, and
    // again 50. A title adds its height, and 5 more under a rule; without a rule it brings the gap
    // of 50 itself.
    const int room[][4] = {// content from and to: without a title, with one
                           {1000, 3000, 1000 + h + 50, 3000}, {1074, 2926, 1079 + h, 2926},
                           {1122, 2878, 1127 + h, 2878},      {1074, 2878, 1079 + h, 2878},
                           {1074, 3000, 1079 + h, 3000},      {1000, 2926, 1000 + h + 50, 2926}};
    for (int kind = 0; kind < 6; ++kind) {
        const Rect plain = BoxFrame_DrawSection(context, kind, line, {}, section, 50, false);
        const Rect titled =
            BoxFrame_DrawSection(context, kind, line, {u"Children", font}, section, 50, false);
        EXPECT_EQ(plain, (Rect{100, room[kind][0], 5100, room[kind][1]})) << kind;
        EXPECT_EQ(titled, (Rect{100, room[kind][2], 5100, room[kind][3]})) << kind;
    }
}

TEST(Pictures, KeepTheirProportionsAndStandWhereTheyAreTold) {
    // The room is 1000 by 500. A square fills its height, 500 by 500, and is centred at 350 unless
    // told otherwise. The last two rows are limits: 90000 by 10 would be less than a unit high and
    // gets 1, and a picture of no size gets an empty place.
    constexpr Rect room{100, 200, 1100, 700};
    const struct {
        Size picture;
        int fit;
        Rect place;
    } cases[] = {{{400, 400}, 0, {350, 200, 850, 700}},
                 {{400, 400}, FitLeft, {100, 200, 600, 700}},
                 {{400, 400}, FitRight, {600, 200, 1100, 700}},
                 {{4000, 1000}, 0, {100, 325, 1100, 575}},
                 {{4000, 1000}, FitTop, {100, 200, 1100, 450}},
                 {{4000, 1000}, FitBottom, {100, 450, 1100, 700}},
                 {{200, 100}, FitNotLarger, {500, 400, 700, 500}},
                 {{200, 100}, 0, {100, 200, 1100, 700}},
                 {{90'000, 10}, FitTop | FitLeft, {100, 200, 1100, 201}},
                 {{0, 0}, FitTop | FitLeft, {100, 200, 100, 200}}};
    for (const auto& c : cases)
        EXPECT_EQ(Obj_FitRect(room, c.picture, c.fit), c.place) << c.picture.cx << ", " << c.fit;
}

// What stands for a picture that isn't there: a frame, a symbol, or nothing.
TEST_F(TextTest, AMissingPictureHasItsPlace) {
    const std::pair<MissingPicture, std::pair<bool, bool>> cases[] = {
        {MissingPicture::Frame, {true, false}},
        {MissingPicture::Symbol, {true, true}},
        {MissingPicture::Nothing, {false, false}}};
    for (const auto& [missing, inked] : cases) {
        const BitmapRef sheet = Bitmap_Create(200, 200);
        {
            const BitmapDevice device(sheet);
            View_SetZoomMapping(device, ViewFullZoom);
            const RenderContext on = Gfx_BeginRender(device, device);
            BoxShape shape = Box(3000, 3000);
            TextBlock block;
            ASSERT_EQ(TextBlock_AddPicture(shape, block, {.missing = missing}, {2400, 2400}, false, 0).result,
                      AddResult::Added);
            TextBlock_Draw(on, block, shape, {500, 500});
        }
        const QImage image = Bitmap_ToImage(*sheet, {200, 200}, 1);
        const auto ink = [&](const Rect& area) {
            int count = 0;
            for (int y = area.top; y < area.bottom; ++y)
                for (int x = area.left; x < area.right; ++x) count += qAlpha(image.pixel(x, y)) > 60;
            return count;
        };
        // The sheet is looked at in two parts: a square well within the picture's place, where
        // just the symbol may have ink, and the rest, where a frame must give more than 100
        // pixels.
        const int inside = ink({60, 50, 110, 100});
        EXPECT_EQ(inside > 0, inked.second) << int(missing);
        EXPECT_EQ(ink({0, 0, 200, 200}) - inside > 100, inked.first) << int(missing);
    }
}

// The part of a line of which each text has its own font.
TEST_F(TextTest, TextsBesideEachOtherStandOnOneLine) {
    constexpr int width = 9600, corner = 2400;
    const Font large = Font32_Create({.height = -666, .face = u"Times New Roman"});
    // The row is aligned as a whole, by the widths of both cells together; what is left over is
    // halved for the middle.
    const int widths[] = {Width(u"HH"), TextBlock_MeasureItem(context, {u"H", large}).cx};
    const int spare = width - widths[0] - widths[1];
    const std::pair<TextAlignment, int> rows[] = {
        {TextAlignment::Left, 0}, {TextAlignment::Centered, spare / 2}, {TextAlignment::Right, spare}};
    for (const auto& [row, before] : rows) {
        TextBlockCell cells[2];
        for (TextBlockCell& cell : cells) cell.shape = Box(width, 2000);
        // Both items say Right in every row, so positions that follow row show that the item's own
        // alignment doesn't count here.
        cells[0].item = {u"HH", font, 0, TextAlignment::Right};
        cells[1].item = {u"H", large, 0, TextAlignment::Right};
        const BitmapRef sheet = Bitmap_Create(600, 100);
        {
            const BitmapDevice device(sheet);
            View_SetZoomMapping(device, ViewFullZoom);
            const RenderContext on = Gfx_BeginRender(device, device);
            EXPECT_EQ(TextBlock_AddTextToCells(on, cells, {1, TextOnce}), AddResult::Added);
            TextBlock_DrawCells(on, cells, row, {corner, 0});
        }
        EXPECT_NEAR(cells[0].left, corner + before, 5);
        EXPECT_NEAR(cells[0].right, cells[0].left + widths[0], 5);
        EXPECT_EQ(cells[1].left, cells[0].right);
        EXPECT_NEAR(cells[1].right, cells[1].left + widths[1], 5);
        const QImage image = Bitmap_ToImage(*sheet, {600, 100}, 1);
        // The lowest pixel row with ink, which for an H is the baseline. A pixel at either side is
        // left out, so that the neighbour's edge isn't counted.
        const auto lowest = [&](const TextBlockCell& cell) {
            int last = 0;
            for (int y = 0; y < 100; ++y)
                for (int x = cell.left / 25 + 1; x < cell.right / 25 - 1; ++x)
                    if (qAlpha(image.pixel(x, y)) > 120) last = y;
            return last;
        };
        EXPECT_GT(lowest(cells[1]), 0);
        EXPECT_NEAR(lowest(cells[0]), lowest(cells[1]), 1);
    }
}

TEST_F(TextTest, ATitleIsHitWhereItStands) {
    const Rect outer{500, 500, 12500, 8500};
    // The offsets tell how far below the outer top the title begins, by style. It is centred on
    // 6500, the middle of 500 and 12500.
    const int width = Width(u"The Smith Family"), offsets[] = {0, 336, 372, 576, 192, 192};
    for (int style = 0; style < TitleFrameStyles; ++style) {
        const TitleFrame frame{style, 0, 600, {u"The Smith Family", font}};
        const Rect title{6500 - width / 2, 500 + offsets[style], 6500 + width / 2,
                         500 + offsets[style] + Height()};
        const Point inside[] = {{title.left + 9, title.top + 9}, {title.right - 9, title.bottom - 9}};
        const Point outside[] = {{title.left - 250, title.top + 9},
                                 {title.right + 250, title.top + 9},
                                 {6500, title.bottom + 250}};
        for (const Point& point : inside)
            EXPECT_TRUE(BoxFrame_HitTitle(context, frame, outer, point)) << style;
        for (const Point& point : outside)
            EXPECT_FALSE(BoxFrame_HitTitle(context, frame, outer, point)) << style;
    }
}

TEST_F(TextTest, AnyNumberOfFontsBreakAlikeOnPaperAndOnTheScreen) {
    // A printer that writes PDF and a screen at a tenth of the zoom differ in resolution, yet must
    // break the text at the same places.
    const PrinterDevice printer(DC_Create({.device = PdfPrinterName}, {}));
    View_SetZoomMapping(printer.get(), ViewFullZoom);
    const ScreenDevice small;
    View_SetZoomMapping(small, ViewFullZoom / 10);
    const auto lay_out = [&](Device device, Font in) {
        const RenderContext there = Gfx_BeginRender(device, device);
        BoxShape shape = Box(5000, 0);
        TextBlock block;
        const TextItem item{u"Anna Maria Müller-Lüdenscheidt, born about 1850 in Williamsburg, Virginia", in};
        const AddedSize size = TextBlock_AddTextGetSize(there, shape, block, item,
                                                        {.lines = 30, .flags = GrowHeight | TextOnce});
        EXPECT_EQ(size.result, AddResult::Added);
        EXPECT_EQ(size.lines, std::ssize(block.lines));
        for (const BlockLine& line : block.lines) EXPECT_LE(line.width, size.box_width);
        EXPECT_LE(size.box_width, 5000);
        return Lines(block);
    };
    for (const char16_t* face : {u"Times New Roman", u"Arial", u"Courier New"}) {
        for (int i = 0; i < 40; ++i) {
            // Sizes 6 to 25, in normal and in bold, for three faces: 120 fonts.
            const Font each =
                FontCache_Intern({.height = 6 + i / 2, .weight = i % 2 ? 700 : 400, .face = face});
            ASSERT_EQ(lay_out(printer.get(), each), lay_out(small, each)) << ToUtf8(face) << " " << i;
        }
    }
    EXPECT_FALSE(lay_out(printer.get(), nullptr).empty());
}

TEST_F(TextTest, LeadersFillTheirRoomAndNoMore) {
    for (const int room : {-5, 0, 80, 1000, 17'777}) {
        // No room, or less than none, must give a count of 0: a negative count would turn into an
        // enormous length here.
        const std::u16string dots(Gfx_FillCharCount(context, font, room, u'.'), u'.');
        EXPECT_LE(Width(dots), std::max(room, 0));
        // One dot more would be too wide, so the count is the greatest that fits.
        EXPECT_GT(Width(dots + u'.'), room);
    }
}

// Each frame is the same on both sides.
TEST(Frames, AreSymmetrical) {
    for (int style = FrameSingle; style < TitleFrameStyles; ++style) {
        // The frame spans pixels 20 to 380, as 500 and 9500 are divided by 25. Its middle is 200,
        // so with an odd width of 401 the mirror image of x is 400 - x.
        const BitmapRef sheet = Bitmap_Create(401, 240);
        {
            const BitmapDevice device(sheet);
            View_SetZoomMapping(device, ViewFullZoom);
            const TextItem title{u"Ancestors of Anna", FontCache_Intern({.height = 14, .face = u"Arial"})};
            BoxFrame_Place(Gfx_BeginRender(device, device), {style, 0, 600, title}, {500, 500, 9500, 5500},
                           true, false);
        }
        const QImage image = Bitmap_ToImage(*sheet, {401, 240}, 1);
        const auto inked = [&](int x, int y) {  // or beside it: a line has no middle pixel
            for (int beside = -2; beside <= 2; ++beside)
                if (qAlpha(image.pixel(x + beside, y)) > 60) return true;
            return false;
        };
        for (int y = 0; y < 240; ++y)
            for (int x = 2; x < 399; ++x)
                if (qAlpha(image.pixel(x, y)) > 120) {
                    // A pixel above 120 needs a mirror image above 60, within 2 pixels of the
                    // exact place. The clamp keeps x + beside between 0 and 400, inside the image.
                    ASSERT_TRUE(inked(std::clamp(400 - x, 2, 398), y)) << style << ": " << x << ", " << y;
                }
    }
}

// What is measured and what is drawn come from different code: no line may run through the content.
TEST(Frames, DrawAroundTheRoomThatTheyLeave) {
    const TextItem title{u"Ancestors of Anna Smith", FontCache_Intern({.height = 14, .face = u"Arial"})};
    const Rect outer{500, 500, 9500, 5500};
    // One count runs through two sets: the title frames first, then the kinds of section, which
    // start from 0 again after the subtraction.
    for (int style = 0; style < TitleFrameStyles + SectionKinds; ++style) {
        const BitmapRef sheet = Bitmap_Create(400, 240);
        Rect content, reach;
        {
            const BitmapDevice device(sheet);
            View_SetZoomMapping(device, ViewFullZoom);
            const RenderContext context = Gfx_BeginRender(device, device);
            content =
                style < TitleFrameStyles
                    ? BoxFrame_Place(context, {style, 0, 600, title}, outer, true).content
                    : BoxFrame_DrawSection(context, style - TitleFrameStyles, {72}, title, outer, 100, true);
            // Converted while the device still has its mapping; the pixels are looked at after it
            // is gone. Ink may reach 100 units, or 4 pixels, beyond the outer edge.
            content = G32_LPtoDP(device, content);
            reach = G32_LPtoDP(device, outer.grown(100, 100));
        }
        const QImage image = Bitmap_ToImage(*sheet, {400, 240}, 1);
        int inked = 0;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                if (qAlpha(image.pixel(x, y)) == 0) continue;
                ++inked;
                ASSERT_TRUE(reach.contains({x, y}) && !content.contains({x, y}))
                    << style << ": " << x << ", " << y;
            }
        }
        // Without this, a frame that draws nothing would pass.
        EXPECT_GT(inked, 100) << style;
    }
}

}  // namespace
