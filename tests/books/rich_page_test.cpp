// Formatted text on paper, with everything that a line can hold.

#include "books/book_test.h"
#include "platform/ui/drawing/printed_page.h"
#include "richtext/layout/page_view.h"
#include "support/kept_text.h"

namespace {

// Text is laid out with the measures of a real device, and what comes out is checked as a printed
// page or as line heights. This function gathers one example of each thing a line can hold, from
// tabs and raised figures to an object, in paragraphs of every alignment. The first test prints
// that page in color and without and compares the drawing with a kept text, so a change here
// changes what is kept. The second test needs no printing and reads the heights from the layout.
RichTextDoc PageOfEverything() {
    RichTextDoc doc;
    RichBuilder out(doc);
    const int width = 12000;
    out.BeginParagraph({.align = ParaAlign::Center, .space_after = 200}, {.half_points = 36, .bold = true});
    out.Add(u"The Mill");
    out.BeginParagraph({.tabs = {{width, TabAlign::Right, true}}}, {});
    out.Add(u"Origins\t12");
    out.BeginParagraph({.align = ParaAlign::Justified}, {});
    RichPiece born(u"Anna Berg", RichSmallCaps);
    born.Add(u" was born at the mill");
    born.Add(u"1", RichRaised);
    born.Add(u" and lived there until it burned down, in the year of the great flood.");
    out.Add(born);
    out.SetFont({.script = RichScript::Lowered});
    out.Add(u"2");
    out.BeginParagraph({.align = ParaAlign::Right}, {.italic = true, .underline = true, .color = 0x0000FF});
    out.Add(u"red and slanted");
    out.BeginParagraph({}, {.face = u"Arial", .strike_out = true});
    out.Add(u"struck out");
    out.AddObject({4, 1200, 600});
    out.BeginParagraph(
        {.align = ParaAlign::Justified, .left_indent = 1200, .right_indent = 7400, .first_indent = -600},
        {.underline = true});
    out.Add(u"The blanks are underlined, too.");
    out.BeginParagraph({.tabs = {{3000, TabAlign::Center}}},
                       {.strike_out = true, .script = RichScript::Raised});
    out.Add(u"above\tbetween");
    return doc;
}

TEST(RichPage, HasEverythingWhereItBelongs) {
    const RichTextDoc doc = PageOfEverything();
    DeviceMeasurer measurer;
    RichLayout layout(doc, measurer);
    layout.LayOut({12000, 20000});
    std::string all;
    // Both passes go into one string, so their order is part of the kept text. The layout is made
    // once and serves both, as color does not move anything.
    for (const bool use_color : {true, false}) {
        const std::string file = Printed([&](Device device) {
            // Only page 0 is drawn, so all paragraphs have to fit into the 20000 of its height.
            Rich_DrawPage(device, layout, 0,
                          {.origin = {480, 960},
                           .use_color = use_color,
                           .draw_object = [&](int number, const Rect& place) {
                               // The layout only keeps room for the object and calls back with its
                               // number and place. 4 is the number it was added with, and a gray
                               // box stands for its contents.
                               if (number == 4) G32_FillRect(device, place, Brush(GRAY_BRUSH));
                           }});
        });
        all += ReadPages(file);
    }
    ExpectAsKept("rich_page", all);
}

TEST(RichPage, LinesHaveRoomForTheLettersOfHigherFonts) {
    RichTextDoc doc;
    RichBuilder out(doc);
    for (const char16_t* name :
         {u"Nino", u"\u10DC\u10D8\u10DC\u10DD"}) {  // in Georgian, which another font has
        out.BeginParagraph({}, {.half_points = 400});
        out.Add(name);
    }
    DeviceMeasurer measurer;
    RichLayout layout(doc, measurer);
    layout.LayOut({40000, 40000});
    EXPECT_GT(layout.LinesOf(0)[1].height, layout.LinesOf(0)[0].height);
}

}  // namespace
