// What is drawn on paper, and how a PDF file says it.

#include <QFontDatabase>
#include <QImage>
#include <regex>

#include "platform/ui/drawing/arcs.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/printed_page.h"
#include "platform/ui/windows/application.h"
#include "support/kept_text.h"
#include "support/paths.h"

namespace {

// A cell is one inch square, and all drawing here is in units of 2400 to the inch. A drawing has
// to keep between 0 and 2400 both ways, or it lands in the cell next to it.
constexpr int kCell = 2400;  // an inch

// The font is selected first because the output uses whatever the device holds. The colour is set
// on each call, black if none is named, so no text takes over the colour of the text before it.
void Write(Device device, const LogFont& font, std::u16string_view text, std::uint32_t color = 0) {
    DC32_SelectFont(device, Font32_Create(font));
    DC_SetTextColor(device, color);
    DC_ExtTextOut(device, 200, 200, 0, nullptr, text);
}

// Red is in the lowest byte here, unlike the pixels of a QImage, where the same red is 0xFFFF0000.
constexpr std::uint32_t kRed = 0x0000FF, kGreen = 0x008000;
// 600 units are a quarter of an inch, which is 18 points.
const LogFont kPlain{.height = -600, .face = u"Arial"};
const Rect kBox{400, 400, 2000, 1600};

// Each on a cell of its own, beginning at 0, 0.
const std::pair<const char*, std::function<void(Device)>> kThings[] = {
    {"text", [](Device device) { Write(device, kPlain, u"Anna"); }},
    {"red text", [](Device device) { Write(device, kPlain, u"Berg", kRed); }},
    {"artificial bold",
     [](Device device) {
         // Plain Bars has no bold letters, so weight 700 has to be made up from the plain ones.
         // The order of the things around it matters: the next one is ordinary text in the same
         // green, where anything left over from the bold would show.
         Write(device, {.height = -1600, .weight = 700, .face = u"Plain Bars"}, u"II", kGreen);
     }},
    {"text in the same colour", [](Device device) { Write(device, kPlain, u"Carl", kGreen); }},
    {"artificial bold in another colour",
     [](Device device) {
         // Bold again, but in red, and followed by the same font and colour without the weight, so
         // that only the boldness has to go away.
         Write(device, {.height = -1600, .weight = 700, .face = u"Plain Bars"}, u"II", kRed);
     }},
    {"the same font, not bold",
     [](Device device) { Write(device, {.height = -1600, .face = u"Plain Bars"}, u"II", kRed); }},
    {"turned text",
     [](Device device) { Write(device, {.height = -500, .escapement = 3300, .face = u"Arial"}, u"Dora"); }},
    {"stretched text",
     [](Device device) { Write(device, {.height = -500, .width = 500, .face = u"Arial"}, u"Eva"); }},
    {"underlined text",
     [](Device device) {
         Write(device, {.height = -500, .underline = 1, .strike_out = 1, .face = u"Arial"}, u"Finn");
     }},
    {"thick line",
     [](Device device) {
         // The line lies half to each side of the edge, so 200 units reach from about 300 to 2100
         // across and still stay within the cell.
         DC_SelectPen(device, Pen32_Create(PS_SOLID, 200, kGreen));
         G32_Rectangle(device, kBox);
     }},
    {"filled with the colour of the last text",
     [](Device device) { G32_FillRect(device, kBox, Brush_Create(kRed)); }},
    {"dashed line",
     [](Device device) {
         DC_SelectPen(device, Pen32_Create(PS_DASH, 100, kRed));
         G32_MoveToEx(device, 200, 400);
         G32_LineTo(device, 2200, 2000);
     }},
    {"thin line",
     [](Device device) {
         DC_SelectPen(device, Pen32_Create(PS_SOLID, 0, 0));
         G32_MoveToEx(device, 200, 400);
         G32_LineTo(device, 2200, 2000);
     }},
    {"cut off",
     [](Device device) {
         const SavedDevice saved(device);
         DC_IntersectClipRect(device, kBox);
         // Both areas apply together: what is left of kBox is 400 to 1200 across and 400 to 1600
         // down.
         DC_IntersectClipRect(device, {0, 0, 1200, 2400});
         Write(device, {.height = -1000, .face = u"Arial"}, u"Gerda", kRed);
     }},
    {"ring",
     [](Device device) {
         const SavedDevice saved(device);
         // From 200, 2200 the 1800 units of the ring reach 2000 across and 400 from the top, so it
         // stays in its cell.
         G32_SetOffset(device, 200, 2200);
         G32_FilledArc(device, {600, 1800, 0, 1.5},
                       {ArcFrameLine, Pen32_Create(PS_SOLID, 48, kRed), Brush(LTGRAY_BRUSH), nullptr, 0});
     }},
    {"picture",
     [](Device device) { Bitmap_Paint(device, kBox, *Bitmap_Load("BmpCorruptImg"), BitmapDisabled); }},
    {"drawing with faint parts", [](Device device) { Bitmap_Paint(device, kBox, *Bitmap_Load("Detached")); }},
    {"text after it", [](Device device) { Write(device, kPlain, u"Hans"); }},
};
constexpr int kAcross = 5;
const int kThingCount = static_cast<int>(std::size(kThings));

// Cells are counted along rows of kAcross. The origin is negative to move the drawing right and
// down: number 7 is in column 2 of row 1, so its origin is -4800, -2400 and its 0, 0 falls two
// inches across and one down. The state is saved before the mapping changes, so that mapping, pens
// and colours end with the cell.
void DrawInCell(Device device, int number, const std::function<void(Device)>& draw) {
    const SavedDevice saved(device);
    Mapping mapping = InchesOn(device);
    mapping.window_origin = {-(number % kAcross) * kCell, -(number / kAcross) * kCell};
    DC_SetMapping(device, mapping);
    draw(device);
}
void DrawCell(Device device, int number) { DrawInCell(device, number, kThings[number].second); }

void AddPlainBars() {  // its only letter is I, and it has no bold one
    Ui_Initialize();
    const std::string font = SourceFolder() + "/tests/platform/ui/drawing/plain_bars.ttf";
    // Qt needs its application before it can take fonts, hence the initialization above. It
    // answers with a number from 0 up, or -1 if the file can't be loaded.
    ASSERT_GE(QFontDatabase::addApplicationFont(QString::fromStdString(font)), 0);
}

// At 100 pixels to the inch a cell becomes 100 pixels wide and high. With -singlefile the tool
// adds just ".png" to the name, without a page number. A picture that can't be loaded is an empty
// QImage, so the exit code is checked as well.
QImage LookOf(const std::string& pdf) {
    const std::string picture = TempFile("look");
    EXPECT_EQ(std::system(("pdftoppm -r 100 -png -singlefile " + pdf + " " + picture).c_str()), 0);
    return QImage(QString::fromStdString(picture + ".png"));
}

// A page says only what changes from one thing to the next.
TEST(PdfPage, NothingChangesTheLooksOfWhatFollows) {
    AddPlainBars();
    const QImage together = LookOf(Printed([](Device device) {
        for (int i = 0; i < kThingCount; ++i) DrawCell(device, i);
    }));
    for (int i = 0; i < kThingCount; ++i) {
        // Drawn alone, a thing still goes to its own cell, so both pages have it on the same
        // pixels and can be compared exactly.
        const QImage alone = LookOf(Printed([i](Device device) { DrawCell(device, i); }));
        // The drawing begins 25 pixels, a quarter of an inch, from the corner of the paper. Thing
        // 7 is at 25 + 200 across and 25 + 100 down.
        const QRect cell(25 + i % kAcross * 100, 25 + i / kAcross * 100, 100, 100);
        EXPECT_EQ(together.copy(cell), alone.copy(cell)) << kThings[i].first;
    }
}

TEST(PdfPage, HasItsLettersInTheirShapes) {
    AddPlainBars();
    const QImage paper = LookOf(Printed([](Device device) {  // bars from 0.2 to 0.4 inches, 0.7 high
        DC32_SelectFont(device, Font32_Create({.height = -2400, .face = u"Plain Bars"}));
        DC_SetTextColor(device, kRed);
        DC_ExtTextOut(device, 0, 0, 0, nullptr, u"II");
    }));
    // The points are well off the edges: 30 and 90 are within the two bars, 10 and 50 beside them,
    // and at 30 across, 5 is above the bar, 85 below and 15 just inside its top. ~0u is opaque
    // white. The first entry is spelled out as a tuple to give the others their type.
    for (const auto& [x, y, color] : {std::tuple(30, 50, 0xFFFF0000u),
                                      {90, 50, 0xFFFF0000u},
                                      {10, 50, ~0u},
                                      {50, 50, ~0u},
                                      {30, 5, ~0u},
                                      {30, 85, ~0u},
                                      {30, 15, 0xFFFF0000u}})
        EXPECT_EQ(paper.pixel(25 + x, 25 + y), color) << x << ", " << y;
}

// A line for each thing that it says; codes of letters beyond ASCII as "?".
std::string ContentOf(const std::string& pdf) {
    const std::string file = File_ReadAll(pdf).value();
    // Gives the place just after the words, where the value belonging to them begins.
    const auto behind = [&](const std::string& words, std::size_t from = 0) {
        return file.find(words, from) + words.size();
    };
    const int number = std::atoi(file.c_str() + behind("/Contents "));
    // The line break in front keeps object 5 from being found in "15 0 obj".
    const std::size_t object = behind("\n" + std::to_string(number) + " 0 obj\n");
    const int length = std::atoi(file.c_str() + behind("/Length ", object));
    // The length must come from the file, as packed bytes may include zeros or anything that looks
    // like an end.
    const QByteArray packed(file.c_str() + behind("stream\n", object), length);
    // Qt wants the length of what comes out before it; any will do.
    std::string content = qUncompress(QByteArray("\0\1\0\0", 4) + packed).toStdString();
    // Bytes from 128 up are caught whether char is signed or not: they are either below the space
    // or above "~".
    std::ranges::replace_if(
        content, [](char c) { return c < ' ' || c > '~'; }, '?');
    // A word of letters, perhaps with a star as in "f*", ends what it belongs to, so the space
    // after it becomes a line break: "1 0 0 RG 6 w " turns into "1 0 0 RG" and "6 w", each on its
    // line.
    return std::regex_replace(content, std::regex("(^| )([A-Za-z]+\\*?) "), " $2\n");
}

TEST(PdfPage, SaysWhatIsDrawnInPoints) {
    AddPlainBars();
    // All things go on one page, so the kept text also shows what is left unsaid between one and
    // the next. A point is 1/72 inch: the pen of 200 units is 6 points wide.
    const std::string content = ContentOf(Printed([](Device device) {
        for (int i = 0; i < kThingCount; ++i) DrawCell(device, i);
    }));
    // By how much letters become wider hangs on what Qt takes for their usual width.
    ExpectAsKept("pdf_page", std::regex_replace(content, std::regex(R"(BT 1\.\d+ 0\.0+ )"), "BT (wider) 0 "));
}

TEST(PdfPage, WithoutColorsIsGrey) {
    const std::string pdf = Printed(
        [](Device device) {
            // The same things as before, with their reds, greens and pictures, so there is colour
            // to lose.
            for (int i = 0; i < kThingCount; ++i) DrawCell(device, i);
        },
        {.fields = DM_COLOR, .color = DMCOLOR_MONOCHROME});
    const QImage paper = LookOf(pdf);
    // Saturation is 0 just where red, green and blue are equal. One flag for the whole page gives
    // one failure instead of one for each coloured pixel.
    bool grey = true;
    for (int y = 0; y < paper.height(); ++y)
        for (int x = 0; x < paper.width(); ++x) grey &= QColor(paper.pixel(x, y)).saturation() == 0;
    EXPECT_TRUE(grey);
}

// This compares what the file says, not its pixels, so pdftoppm isn't needed; nor is Plain Bars,
// as the texts are all in Arial.
TEST(PdfPage, HasTextsAndShapesWhereTheyBelong) {
    const auto text = [](int format, std::u16string_view words) {
        // Format and words are captured by value because this call is over when the drawing runs.
        // The view stays valid since it is given literals.
        return [=](Device device) {
            DC32_SelectFont(device, Font32_Create({.height = -240, .face = u"Arial"}));
            Rect rect = kBox;
            DrawText(device, words, rect, format);
        };
    };
    const auto ring = [](ArcFrame frame) {
        // The frame is copied for the same reason. Only it differs between the rings below, so
        // differences in what they say come from the frame.
        return [=](Device device) {
            G32_SetOffset(device, 200, 2200);
            G32_FilledArc(
                device, {600, 1800, 0.2, 1.4},
                {frame, Pen32_Create(PS_SOLID, 48, kRed), Brush_Create(kGreen), Brush(GRAY_BRUSH), 96});
        };
    };
    // Used by reference for a closed shape and an open line, which is fine as the page is printed
    // before the test ends.
    const Point corners[] = {{400, 400}, {2000, 400}, {1200, 1600}};
    const std::function<void(Device)> things[] = {
        text(0, u"two\r\nlines"),
        text(DT_CENTER | DT_SINGLELINE | DT_VCENTER, u"&middle"),
        text(DT_RIGHT | DT_SINGLELINE | DT_BOTTOM, u"corner"),
        text(DT_WORDBREAK | DT_END_ELLIPSIS, u"As long as seven lines need it, at least, if not longer"),
        text(DT_SINGLELINE | DT_END_ELLIPSIS | DT_CENTER, u"Far too long for it"),
        text(DT_WORDBREAK | DT_NOCLIP | DT_NOPREFIX, u"a & b need more lines than there are, all of them"),
        [](Device device) {
            // Both texts hang on the 200, 200 of Write, this one by its lower right corner and the
            // next by the middle of its top. The escapement counts tenths of a degree, so 900 runs
            // straight up.
            DC_SetTextAlign(device, TA_RIGHT | TA_BOTTOM);
            Write(device, {.height = -240, .escapement = 900, .face = u"Arial"}, u"up");
            DC_SetTextAlign(device, TA_CENTER | TA_TOP);
            Write(device, kPlain, u"centre");
        },
        [](Device device) {
            // The background is painted along with the letters, so mode and colour have to be set
            // before the text.
            DC_SetBkMode(device, OPAQUE);
            DC_SetBkColor(device, kGreen);
            Write(device, kPlain, u"on green");
        },
        [](Device device) { G32_FrameRect(device, kBox, Brush_Create(kRed)); },
        [](Device device) {
            DC_SelectBrush(device, Brush_Create(kGreen));
            G32_Ellipse(device, kBox);
        },
        [](Device device) {
            // This style keeps the whole line within the box; an ordinary pen of 100 would stick
            // out by 50 on each side.
            DC_SelectPen(device, Pen32_Create(PS_INSIDEFRAME, 100, kRed));
            G32_Rectangle(device, kBox);
        },
        [&](Device device) {
            DC_SelectPen(device, Pen32_Create(PS_DOT, 60, kRed));
            G32_Polygon(device, corners);
        },
        [&](Device device) { G32_Polyline(device, corners); },
        ring(ArcFrameNone),
        ring(ArcFrameNotched),
        ring(ArcFrameDouble),
        ring(ArcFrameShadow),
        ring(ArcFrameNotchedShadow),
    };
    ExpectAsKept("pdf_shapes", ContentOf(Printed([&](Device device) {
                     // DrawInCell is called directly because DrawCell looks its number up in
                     // kThings, not in this list.
                     for (int i = 0; i < std::ssize(things); ++i) DrawInCell(device, i, things[i]);
                 })));
}

}  // namespace
