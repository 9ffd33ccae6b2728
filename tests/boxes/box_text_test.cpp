/*
 * Measures and draws the boxes of people and checks the lines, sizes, hits and columns that come
 * out. A test sets the options of the lines, lets Measure lay out a box, and reads the result with
 * Lines(). Drawing fills the same text block as measuring, so Lines() tells only of the last box
 * laid out and has to be read before the next one. The shape that Measure returns is what Draw and
 * the hit test work with.
 */
#include "boxes/boxes_test.h"
#include "model/people/attachment_list.h"

namespace {

struct BoxTextTest : BoxesTest {
    // Begins with a new shape each time, so no size is carried over from an earlier box. Whether
    // everything found room is left in fitted, where the next call overwrites it.
    BoxShape Measure(const BoxContent& content, const BoxLayout& layout = {.fit = true}) {
        BoxShape shape = Box_InitPersonShape(view, content.individual);
        fitted = Box_MeasureIndividual(view, Gfx_BeginRender(view), shape, content, layout);
        return shape;
    }
    bool Draw(const BoxShape& shape, const BoxContent& content, const BoxLayout& layout = {}) {
        return Box_DrawIndividual(view, Gfx_BeginRender(view), shape, {}, content, layout);
    }
    bool fitted = false;
};

TEST_F(BoxTextTest, EachSexHasItsOwnBox) {
    Ind_SetSex(family(), child, SexUnknown);
    Set({{Opt::MaleBox, BoxDouble},
         {Opt::FemaleBox, BoxNotched},
         {Opt::UnknownBox, BoxShadowed},
         {Opt::FemaleFill, 0xFF}});
    // Record 0 is nobody, and gets the box for an unknown sex.
    for (const auto& [person, style] :
         {std::pair(john, BoxDouble), {mary, BoxNotched}, {child, BoxShadowed}, {RecordNo{0}, BoxShadowed}})
        EXPECT_EQ(Box_DesignOf(view, person).style, style) << person;
    EXPECT_EQ(Box_InitPersonShape(view, mary).fill, 0xFFu);
}

TEST_F(BoxTextTest, ALongValueIsShortenedAndDrawnAsItWasMeasured) {
    const BoxShape shape = Measure({john, marriage});
    const std::string measured = Lines();
    EXPECT_TRUE(fitted);
    EXPECT_EQ(measured, "John Paul Smith|b. Sep 12, 1850 in Springfield, IL|m. 1875|d. Abt 1920|");
    EXPECT_LE(shape.width, Box_Look(view).box_width);
    // With fit or without, the drawing must choose the same short forms as the measurement: "Sep"
    // for September, and the place without county and country.
    for (const bool fit : {true, false}) {
        EXPECT_TRUE(Draw(shape, {john, marriage}, {.fit = fit}));
        EXPECT_EQ(Lines(), measured);
    }
}

TEST_F(BoxTextTest, WhatIsTooLongInItsShortestFormEndsInAnEllipsis) {
    // Changes the loaded look and not the style. At this width even the shortest form of the birth
    // is too long, so fitted is false, but the box still keeps to its 2000.
    Box_Look(view).box_width = 2000;
    EXPECT_LE(Measure({john}).width, 2000);
    EXPECT_FALSE(fitted);
    EXPECT_NE(Lines().find("b. Sep 12,"), std::string::npos);
    EXPECT_NE(Lines().find("…|"), std::string::npos) << Lines();
}

TEST_F(BoxTextTest, BoxesThatAreAlikeKeepRoomForTheLongestName) {
    Name(mary, u"Mary Elizabeth Wilhelmina Cholmondeley");
    // Written before SetLines, which ends by loading the formats and so takes the new width along.
    Style_SetFloat(family(), view.style, Opt::BoxWidth, 1.6f);
    SetLines({IND_NAME, IND_DATE_1}, {{Opt::WordWrap | 1, 1}});
    // The first round lets the view record how many lines each person's name needs. Only then can
    // his box, measured with the recorded counts, become as high as hers; the empty second line in
    // his text below is the room for her wrapped name.
    for (const RecordNo person : {john, mary}) Measure({person}, {});
    const BoxShape his = Measure({john}, {.recorded_counts = true}),
                   hers = Measure({mary}, {.recorded_counts = true});
    EXPECT_EQ(his.height, hers.height);
    EXPECT_TRUE(Draw(hers, {john}));
    EXPECT_EQ(Lines(), "John Paul Smith||Abt 1920|");
    EXPECT_TRUE(Draw(hers, {mary}));
    EXPECT_NE(Lines().find("Cholmondeley"), std::string::npos) << Lines();
}

TEST_F(BoxTextTest, EmptyLinesStayUnlessTheViewOmitsThem) {
    const int with_empty = Measure({mary}).height;
    // A name and three empty lines, for birth, marriage and death.
    EXPECT_EQ(Lines(), "Mary Jones||||");
    view.omit_empty_lines = true;
    const BoxShape shape = Measure({mary});
    EXPECT_LT(shape.height, with_empty);
    EXPECT_EQ(Lines(), "Mary Jones|");
    // A blank box shows no text at all, not even the printed number.
    view.blank_boxes = true;
    Draw(shape, {.individual = mary, .printed_number = 1}, {.fit = true});
    EXPECT_EQ(Lines(), "");
}

TEST_F(BoxTextTest, EveryOccurrenceGetsANumberedLine) {
    // Index 1 is the second occurrence; the fixture gave the first, "Abt 1920". RPT_STANDARDNUM
    // has no number for this content and adds no line, not even an empty one.
    Ind_SetFactDate(family(), john, IND_DATE_1, DateSet(1921, 0, 0, DatePlain), 1);
    SetLines({IND_DATE_1, RPT_LINE, RPT_STANDARDNUM}, {{Opt::AllOccurrences | 1, 1}});
    Measure({john});
    EXPECT_EQ(Lines(), "Died 1: Abt 1920|Died 2: 1921|--|");
}

TEST_F(BoxTextTest, APictureStandsBesideTheTextAndIsFoundThere) {
    const RecordNo picture = Picture({4800, 9600});
    Attch_SetIndOwner(family(), picture, john);
    Attch_SetText(family(), picture, ATTCH_CAPTION, u"At home");
    // Position 4 is where an AncestorTree looks for its preferred picture.
    Rec_SetAttch(family(), IndRef(john), 4, picture);
    SetLines({IND_NAME, IND_PHOTO_OBJ}, {{Opt::PictureColumn | 2, 1}, {Opt::PictureCaption | 2, 1}});
    const BoxShape measured = Measure({john});
    EXPECT_EQ(Lines(), "John Paul Smith|[]|At home|");
    EXPECT_GT(measured.text_height, ViewInch);

    const BoxShape larger = BoxShape_Sized(measured, {measured.width + 1000, measured.height});
    Draw(larger, {john}, {.fit = true});
    // Measuring paints nothing, so the one entry comes from Draw. Its 1200 by 2400 is a quarter of
    // 4800 by 9600 each way, and the picture starts where the text of the larger box does.
    ASSERT_EQ(painted.size(), 1u);
    EXPECT_EQ(painted[0], (Rect{0, 0, 1200, 2400}.moved(larger.text_left, larger.text_top)));
    const auto hit = [&](Point point) {
        return Box_HitIndividual(view, Gfx_BeginRender(view), larger, {}, {john}, {.fit = true}, point);
    };
    EXPECT_EQ(hit({600, 600}).value().attachment, picture);
    EXPECT_FALSE(hit({2000, 600}));

    // A long caption goes on below, and leaves the name its room.
    Attch_SetText(family(), picture, ATTCH_CAPTION, u"The farm in spring, before the new barn was built");
    EXPECT_LE(Measure({john}).columns[1], ViewInch);
    EXPECT_TRUE(Lines().starts_with("John Paul Smith|[]|The farm")) << Lines();
    EXPECT_TRUE(Lines().ends_with("built|")) << Lines();
}

TEST_F(BoxTextTest, SiblingsShareABoxThatGrowsForThem) {
    Name(child, u"Tom Smith");
    const RecordNo sister = Rec_NewInd(family(), SexFemale);
    Name(sister, u"Ann Smith");
    Rec_AddChild(family(), sister, {marriage});
    SetLines({IND_NAME});
    BoxShape shape = Box_InitPersonShape(view);
    // Only the sister is handed over with a printed number, so only her line shows one. A rule
    // parts the two children.
    const auto people = Box_Siblings(family(), marriage, {.individual = sister, .printed_number = 1});
    EXPECT_TRUE(Box_MeasurePeople(view, Gfx_BeginRender(view), shape, people));
    EXPECT_EQ(Lines(), "Tom Smith|--|[1] Ann Smith|");
    EXPECT_EQ(shape.text_height, TextBlock_Get().height);
}

TEST(BoxColumns, NarrowOnesKeepTheirWidth) {
    // The numbers leave 100 between neighbouring columns. Of 3100, two columns share 3000: one
    // that wants 1000 gets it and the other has 2000 left, while 3100 and 2000 both exceed half
    // and get 1500 each. Three columns share 2900, which is 966 each after rounding down. Wishes
    // that fit together stay as they are.
    const struct {
        BoxColumns wanted, got;
    } cases[] = {{{1000, 3000, 0}, {1000, 2000, 0}},
                 {{500, 600, 700}, {500, 600, 700}},
                 {{3100, 2000, 0}, {1500, 1500, 0}},
                 {{3000, 3000, 3000}, {966, 966, 966}}};
    for (const auto& test : cases) {
        BoxShape shape = BoxShape_Sized({}, {3100, 0});
        BoxShape_FitColumns(shape, test.wanted);
        EXPECT_EQ(shape.columns, test.got);
    }
}

TEST_F(BoxTextTest, ADeletedFactTakesAllItsOptionsOutOfTheCustomReport) {
    Use(CustomReport);
    SetLines({FirstCustomCode + 600, IND_NAME},
             {{Opt::Color | 1, 1}, {Opt::Color | 2, 2}, {Opt::PictureColumn | 2, 9}});
    ASSERT_EQ(Box_Look(view).line_count(), 1);
    EXPECT_EQ(Box_GetFormat(view, 1).color, 2u);
    EXPECT_EQ(Box_GetFormat(view, 1).column, 0);
    EXPECT_EQ(Style_EnumValues(family(), view.style), std::vector<std::uint32_t>{IND_NAME});
}

}  // namespace
