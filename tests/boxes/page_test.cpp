// What stands round the boxes: title, footnote, header and footer, background, placed pictures.

#include "boxes/boxes_test.h"
#include "boxes/chart_title.h"
#include "boxes/continuation_box.h"
#include "boxes/page_background.h"
#include "boxes/page_bands.h"
#include "boxes/placed_pictures.h"
#include "platform/ui/images/image.h"
#include "support/kept_text.h"

namespace {

using PageTest = BoxesTest;

// A title typed by the user is stored with the person or family it was written for, and it holds
// only as long as the view is rooted there. Otherwise the automatic title comes back. The steps
// build on each other: the page count set in the middle is still in force when the root changes.
TEST_F(PageTest, TheUsersTitleHoldsForThePersonItWasWrittenFor) {
    // The title must follow the view's own person, John, and not the one now chosen in the
    // application.
    app.individual = mary;  // chosen since the view was built
    EXPECT_EQ(Box_GetTitleText(view), u"Ancestors of John Paul Smith");
    // The percent sign and the %s must come out untouched, so the text may not be used as a format
    // on its way to the title.
    Style_SetString(family(), view.style, Opt::Title, u"100% Smith %s");
    Set({{Opt::AutomaticTitle, 0}, {Opt::TitleIndividual, john}});
    EXPECT_EQ(Box_GetTitleText(view), u"100% Smith %s");
    view.paged = true;
    view.page = 2;
    view.pages_down = 3;
    EXPECT_EQ(Box_GetTitleText(view), u"100% Smith %s (2 of 3)");
    EXPECT_EQ(Box_GetWholeTitle(view), u"100% Smith %s") << "as the web service gets it";
    // The title was written for John, so with Mary as root it no longer applies, while the page
    // count is still added.
    view.primary_individual = mary;
    EXPECT_EQ(Box_GetTitleText(view), u"Ancestors of Mary Jones (2 of 3)");
    // As an item of a book the view drops its page count, although paged is still set.
    view.book_item = true;
    EXPECT_EQ(Box_GetTitleText(view), u"Ancestors of Mary Jones");

    Use(MapView);
    Style_SetString(family(), view.style, Opt::Title, u"100% Smith %s");
    Set({{Opt::AutomaticTitle, 0}});
    EXPECT_EQ(Box_GetWindowTitleText(view), u"100% Smith %s");
    Use(ResearchJournal);
    Style_SetString(family(), view.style, Opt::Title, u"To do");
    Set({{Opt::AutomaticTitle, 0}, {Opt::TitleIndividual, mary}});
    EXPECT_EQ(Box_GetTitleText(view), u"To do");
    Use(ScrapbookTable);
    view.family_rooted = true;
    view.primary_marriage = marriage;
    EXPECT_EQ(Box_GetTitleText(view), u"Family of John Paul Smith and Mary Jones");
    Style_SetString(family(), view.style, Opt::FamilyTitle, u"Our wedding");
    Set({{Opt::AutomaticTitle, 0}, {Opt::TitleFamily, marriage}});
    EXPECT_EQ(Box_GetTitleText(view), u"Our wedding");
    // The stored title now belongs to another family than the one in the view, so the automatic
    // one is used.
    Set({{Opt::TitleFamily, marriage + 1}});
    EXPECT_EQ(Box_GetTitleText(view), u"Family of John Paul Smith and Mary Jones");
}

TEST_F(PageTest, EveryViewHasItsTitle) {
    std::string text;
    // Each view gives one line, with the automatic title before the bar and the window title after
    // it.
    const auto note = [&](const std::string& heading) {
        text += heading + ": " + ToUtf8(Box_GetAutoTitle(view)) + " | " +
                ToUtf8(Box_GetWindowTitleText(view)) + "\n";
    };
    // The view types are walked as plain numbers, and those without a style index are left out.
    for (int type = AncestorTree; type <= ResearchJournal; ++type) {
        if (!View_StyleIndexOfType(type)) continue;
        Use(type);
        note("view " + std::to_string(type));
    }
    for (const int type : {DescendantTree, OutlineTree, DescendantFan}) {
        Use(type);
        Set({{Opt::AllDescendants, 0}});
        note("direct line, view " + std::to_string(type));
    }
    view.family_rooted = true;
    for (const int kind : {MarriageMarried, MarriageFriends, MarriagePartners, MarriageSingle}) {
        Mrg_SetKind(family(), marriage, kind);
        // Record 0 stands for a view that is rooted in a family but has no marriage to name, so
        // each kind gives two lines.
        for (const RecordNo of : {marriage, RecordNo{0}}) {
            view.primary_marriage = of;
            text +=
                "marriage of kind " + std::to_string(kind) + ": " + ToUtf8(Box_GetCoupleTitle(view)) + "\n";
        }
    }
    // The first new marriage has no partner at all, the second only Mary. The heading says 0 or 1
    // accordingly, since record numbers do not belong in the kept text.
    for (const RecordNo parent : {RecordNo{0}, mary}) {
        view.primary_marriage = Rec_NewMrg(family());
        if (parent) Rec_AddMarriage(family(), parent, view.primary_marriage, false);
        text += "marriage of " + std::to_string(parent != 0) + ": " + ToUtf8(Box_GetCoupleTitle(view)) + "\n";
    }
    ExpectAsKept("view_titles", text);
}

// Measuring and drawing must break the lines alike, so the footnote is drawn into exactly the
// rectangle that was measured for it.
TEST_F(PageTest, AFootnoteKeepsItsLinesAndWrapsOnlyWhereItMust) {
    const RenderContext context = Gfx_BeginRender(view);
    // Without a text there is no size at all, rather than an empty one, so callers have to check
    // before they take the value.
    EXPECT_FALSE(Box_MeasureFootnote(view, context));
    // The pairs \r\n, the single \n and the odd \r\r\n each end one line. The empty line after
    // "one" is kept, while the break at the very end adds no further line.
    Style_SetString(family(), view.style, Opt::Footnote, u"one\r\n\r\ntwo\nthree and four\r\r\nfive\r\n");
    const Size size = Box_MeasureFootnote(view, context).value();
    Box_DrawFootnote(view, context, {0, 0, size.cx, size.cy});
    EXPECT_EQ(Lines(), "one||two|three and four|five|");
    // Now 100 units are missing from the natural width. Only the longest line has to wrap, and it
    // does so between words.
    const Size narrow = Box_MeasureFootnote(view, context, size.cx - 100).value();
    Box_DrawFootnote(view, context, {0, 0, narrow.cx, narrow.cy});
    EXPECT_EQ(Lines(), "one||two|three and|four|five|");
}

// The heights and offsets are read right after the options are set, so setting them has to renew
// the page metrics as well.
TEST_F(PageTest, HeaderAndFooterTakeRoomOnlyWhenTheyAreThere) {
    Use(CustomReport);
    view.footer = true;
    Set({{Opt::PageNumbers, 0}});
    // The footer is switched on but has nothing to show, so it starts at the very bottom of the
    // printable area and takes no room.
    EXPECT_EQ(view.footer_offset, view.page_metrics.printable.cy);
    Set({{Opt::PrintDate, 2}});
    EXPECT_GT(view.footer_height, 0);
    Set({{Opt::PrintDate, 0}});
    // Page 2 gets 70005 + 2 - 1 = 70006, a number that would not fit into 16 bits.
    Set({{Opt::PageNumbers, 1}, {Opt::FirstPage, 70005}});
    EXPECT_GT(view.footer_height, 0);
    EXPECT_EQ(view.footer_offset + view.footer_height, view.page_metrics.printable.cy);
    EXPECT_EQ(Box_PageNumberText(view, 2), u"70006");

    view.book_item = true;
    std::u16string head = u"head";
    // The service reads head by reference, so the text can grow further down without the service
    // being set again.
    View_Services().book_page_text = [&](const ViewState&, bool footer) { return footer ? u"foot" : head; };
    // Both bands are switched on and the service has text for both, yet with these item flags only
    // the header gets room.
    Set({{Opt::ItemFlags, 2}, {Opt::Header, 1}, {Opt::Footer, 1}});
    EXPECT_GT(view.header_height, 0);
    EXPECT_EQ(view.footer_height, 0);
    Box_PaintHeader(view);
    EXPECT_EQ(Lines(), "head|");
    // This makes 4 + 50 * 15 = 754 characters, far too many for the band. The header has to stay a
    // single line and end in an ellipsis instead of wrapping.
    for (int i = 0; i < 50; ++i) head += u" of a long book";
    Box_PaintHeader(view);
    EXPECT_TRUE(Lines().starts_with("head of") && Lines().ends_with("…|")) << Lines();
}

TEST_F(PageTest, TheArrowToAnotherPageStandsAndPointsWhereItIsTold) {
    constexpr ColorRef red = 0xFF;
    // The box is measured in view units but examined in pixels, so its size is divided by the same
    // 10 that the mapping below uses.
    constexpr int units = 10, frame = 8;  // of a pixel; in pixels
    const Size size = Box_MeasureContinuation(view, Gfx_BeginRender(view));
    const Size pixels{size.cx / units, size.cy / units};
    for (const bool first : {false, true})
        for (const bool left : {false, true}) {
            const PicImage image = Image_Draw(pixels, [&](Device device) {
                DC_SetMapping(device, {{}, {units, units}, {}, {1, 1}});
                Box_DrawContinuation(view, Gfx_BeginRender(device, device, true), {0, 0, size.cx, size.cy},
                                     {.colors = {.frame = red, .fill = Color_FromRGB(255, 255, 255)},
                                      .page = 2,
                                      .arrow_first = first,
                                      .points_left = left});
            });
            // Frame and arrow are both red. The outer 8 pixels are skipped on every side, so that
            // only the arrow's red is counted, column by column.
            std::vector<int> heights;  // of the arrow, from its left to its right
            int begin = 0;
            for (int x = frame; x < pixels.cx - frame; ++x) {
                int height = 0;
                for (int y = frame; y < pixels.cy - frame; ++y)
                    height += Image_GetPixel(image, {x, y}) == red;
                // This has to come before the height is stored, because the empty list is what
                // marks the first column of the arrow.
                if (height && heights.empty()) begin = x;
                if (height) heights.push_back(height);
            }
            ASSERT_GT(heights.size(), 5u);
            // An arrow that comes first begins in the left third of the box. One that points left
            // is lowest at its left end, so its columns grow towards the right.
            EXPECT_EQ(begin < pixels.cx / 3, first);
            EXPECT_EQ(heights.front() < heights.back(), left);
        }
}

// The window shows 0 to 3000 across and 5500 to 6500 down. With tiles of 1000, that touches three
// columns and the rows from 5000 and 6000, which makes 6 tiles. Painting the whole content would
// take 3 * 1000.
TEST_F(PageTest, OnlyTheTilesInSightArePaintedAndNothingIsStored) {
    Set({{Opt::Backdrop, Picture({1000, 1000})},
         {Opt::BackdropShown, 1},
         {Opt::BackdropTiled, 1},
         {Opt::BackdropFade, 50}});
    view.content = {2500, 1000000};
    const auto paint = [&] {
        Image_Draw({300, 100}, [&](Device device) {
            DC_SetMapping(device, {{0, 5500}, {10, 10}, {}, {1, 1}});
            DC_IntersectClipRect(device, {0, 5500, 3000, 6500});
            Box_PaintBackground(view, Gfx_BeginRender(device, device));
        });
    };
    paint();
    ASSERT_EQ(painted.size(), 6u);
    EXPECT_EQ(painted.front(), (Rect{0, 5000, 1000, 6000}));
    EXPECT_EQ(brightness, 90);

    painted.clear();
    // A tile of 30 by 60 is enlarged to an eighth of an inch in width. The height follows in the
    // same proportion of 1 to 2, which gives a quarter of an inch.
    Set({{Opt::Backdrop, Picture({30, 60})}});
    paint();
    EXPECT_EQ(painted.front().width(), ViewInch / 8) << "or there would be too many";
    EXPECT_EQ(painted.front().height(), ViewInch / 4);

    Set({{Opt::Backdrop, 0}});
    // Committing first leaves the file unchanged, so that a change found afterwards can only come
    // from painting.
    Cache_Commit(family());
    paint();
    EXPECT_FALSE(Cache_IsChanged(&family()));
}

TEST_F(PageTest, TheBackgroundStaysInsideTheNotchesOfItsFrame) {
    constexpr ColorRef green = Color_FromRGB(0, 128, 0), white = Color_FromRGB(255, 255, 255);
    Set({{Opt::Background, green}, {Opt::PageBorder, FrameNotched}});
    view.content = {2000, 1500};
    const PicImage image = Image_Draw({200, 150}, [&](Device device) {
        DC_SetMapping(device, {{}, {10, 10}, {}, {1, 1}});
        Box_PaintBackground(view, Gfx_BeginRender(device, device), FrameNotched);
    });
    // At 10 units to a pixel the content fills the whole image. The notch at the top left covers
    // pixel 40 but no longer pixel 55, and between the notches the colour reaches close to the
    // edges.
    for (const Point corner : {Point{40, 40}, Point{160, 40}, Point{40, 110}})
        EXPECT_EQ(Image_GetPixel(image, corner), white);
    for (const Point inside : {Point{5, 75}, Point{100, 5}, Point{100, 145}, Point{55, 55}})
        EXPECT_EQ(Image_GetPixel(image, inside), green);
}

TEST_F(PageTest, ACaptionOnAChartIsAsWideAsTheUserWantsIt) {
    const RecordNo caption = Attch_Create(family(), 0);
    Attch_SetText(family(), caption, ATTCH_CAPTION, u"The farm by the river, before the flood");
    damaged = true;
    Box_PlacePicture(view, {0, 0}, caption);
    // The width is kept in the style, so the pictures are loaded again before their extent is
    // read. The same text then needs more lines in one inch than in three.
    const auto size = [&](float inches) {
        Style_SetFloat(family(), view.style, Opt::CaptionWidth, inches);
        Box_LoadPictures(view);
        return Box_GetPicturesExtent(view).value();
    };
    const Rect narrow = size(1), wide = size(3);
    EXPECT_LT(narrow.width(), wide.width());
    EXPECT_GT(narrow.height(), wide.height());
}

TEST_F(PageTest, PlacedPicturesAreScaledMovedAndFoundFromTheTop) {
    const RecordNo lower = Picture({2000, 1000}), upper = Picture({2000, 1000});
    Box_PlacePicture(view, {0, 0}, lower);
    Box_PlacePicture(view, {500, 0}, upper);
    // The pictures overlap from 500 to 2000, and there the one placed last is found first. At 100
    // only the lower one can be hit, and passing true also selects it for the calls below.
    EXPECT_EQ(Box_HitPicture(view, {600, 100}, false), upper);
    EXPECT_EQ(Box_HitPicture(view, {100, 100}, true), lower);
    const int width = Box_SelectedPicture(view)->width;
    // Half of 2000 is 1000, hence the width minus 1000. The left edge stays at 0 while scaling, so
    // the move then takes it to -3000.
    Box_ScaleSelectedPicture(view, 50);
    Box_MoveSelectedPicture(view, {-3000, 40});
    EXPECT_EQ(Box_SelectedPicture(view)->width, width - 1000);
    EXPECT_EQ(Box_GetPicturesExtent(view).value().left, -3000);
    Box_RemoveSelectedPicture(view);
    EXPECT_FALSE(Box_SelectedPicture(view));
    // This point lay inside the moved picture, so it would still be hit if removing had only
    // cleared the selection.
    EXPECT_EQ(Box_HitPicture(view, {-2900, 100}, false), 0u);
    // The removal has reached the stored list too, where the upper picture has become the first
    // entry.
    EXPECT_EQ(BoxDelta_LoadPictures(family(), view.style).at(0).attachment, upper);
}

}  // namespace
