// The view base with a view of boxes: what is drawn, hit, moved, copied and printed must lie in the same
// place.

#include <gtest/gtest.h>

#include <QImage>
#include <cstdlib>
#include <random>
#include <set>

#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/services/clipboard.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_services.h"

namespace {

// The largest difference in brightness. A letter may lie a quarter of a pixel beside itself, a line may not.
int Difference(const QImage& a, const QImage& b) {
    // Pictures of different size cannot be compared pixel by pixel and count as different as black
    // and white.
    if (a.size() != b.size()) return 255;
    int most = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x)
            most = std::max(most, std::abs(qGray(a.pixel(x, y)) - qGray(b.pixel(x, y))));
    return most;
}

class ViewTest : public testing::Test {
  protected:
    // The services are shared by all views, and tests put functions there that refer to their own
    // local variables. Those must not stay for the next test.
    ~ViewTest() override {
        MsgBox_SetAnswer({});
        View_Services() = {};
    }

    // Creating the window already builds the contents, so whether the view has pages must be
    // settled before that, and after the state was initialised.
    void Open(int type = 3, bool paged = false) {
        View_InitState(view, type, &main.owner);
        view.paged = paged;
        View_CreateWindow(view, BoxView_WndProc);
        ServeMessages();
    }
    // The page breaks come first for the same reason: the first build needs them.
    void OpenReport() {
        view.BreakIntoPages(28, 800);
        Open(9, true);
    }
    // Paints what is still invalid and nothing more, so a part that was wrongly left valid stays
    // visible. One common pixel format makes the pictures comparable.
    QImage Shown() {
        Window_Update(view.window);
        return Window_Surface(view.window)->image().convertToFormat(QImage::Format_RGB32);
    }
    // As if it had never been scrolled, dragged over or marked.
    QImage PaintedAnew() {
        Window_Invalidate(view.window);
        return Shown();
    }
    void Mouse(unsigned message, Point pixel) {
        Window_SendMessage(view.window, message, message == WM_LBUTTONUP ? 0 : MK_LBUTTON,
                           MakeLong(pixel.x, pixel.y));
    }
    void Key(int key) { Window_SendMessage(view.window, WM_KEYDOWN, key, 1); }
    // Depends on the zoom and scroll position of the moment, so a value kept across either of them
    // is out of date.
    Point Middle(int box) {
        const Rect place =
            View_RectToDevice(view, {.rect = view.boxes[box].place, .page = view.boxes[box].page});
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    // Members are destroyed in reverse order, so the main window goes while this object is still
    // there.
    BoxView view;  // outlives its window
    MainWindow main;
};

// ---- one mapping for drawing and mouse ----

struct MappingCase {
    // In percent, with 0 for fitting into the window.
    int zoom;
    bool paged;
    // The height of the header, where 0 means that there is none.
    int header;
    int margin;
    ScrollPosition scrolled;
    friend void PrintTo(const MappingCase& how, std::ostream* out) {
        *out << how.zoom << " %" << (how.paged ? " in pages" : "") << ", margin " << how.margin << ", scrolled "
             << how.scrolled.x << ' ' << how.scrolled.y;
    }
};
class ViewMapping : public ViewTest, public testing::WithParamInterface<MappingCase> {};

TEST_P(ViewMapping, ClicksHitWhatIsDrawnThere) {
    const MappingCase& how = GetParam();
    // Twenty columns and a hundred rows of boxes sized 1800 by 500, placed 2400 apart across and
    // 800 down.
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    if (how.paged)
        OpenReport();
    else
        Open();
    view.header = how.header != 0;
    view.header_height = how.header;
    view.page_metrics.margins = {how.margin, how.margin, 1200, 1200};
    View_SetZoom(view, how.zoom);
    View_SetScrollPos(view, how.scrolled);

    const Rect client = Window_ClientRect(view.window);
    const Point middle{client.width() / 2, client.height() / 2};
    const auto distance = [&](int box) {
        return std::hypot(Middle(box).x - middle.x, Middle(box).y - middle.y);
    };
    // The box nearest to the middle of the window is painted red, so that it is in sight whatever
    // the zoom and the position.
    view.red = 0;
    for (int box = 1; box < static_cast<int>(view.boxes.size()); ++box)
        if (distance(box) < distance(view.red)) view.red = box;

    const QImage image = PaintedAnew();
    int found = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            // Pure red alone counts; pixels blended at the border or under letters are passed
            // over.
            if (image.pixelColor(x, y) != QColor(255, 0, 0)) continue;
            ++found;
            Mouse(WM_LBUTTONDOWN, {x, y});
            ASSERT_EQ(view.selected, view.red) << x << ", " << y;
            // From pixel to chart and back again may lose one pixel by rounding, not more.
            const Point back = View_LogicalToDevice(view, View_DeviceToLogical(view, {x, y}));
            ASSERT_LE(std::abs(back.x - x), 1);
            ASSERT_LE(std::abs(back.y - y), 1);
            // Together with the step of the loop this tries one pixel in eight.
            x += 7;
        }
    }
    // Without a red pixel the loops above would have proved nothing.
    EXPECT_GT(found, 0);
}

// At 100 % a pixel is 25 units, so 5001 and 7003 do not fall on whole pixels, which is where
// drawing and mouse could round differently. At 25 % a pixel is 100 units, and 20017 does the
// same.
INSTANTIATE_TEST_SUITE_P(Views, ViewMapping,
                         testing::Values(MappingCase{100, false, 0, 1200, {}},
                                         MappingCase{100, false, 0, 600, {5001, 7003}},
                                         MappingCase{25, false, 0, 1200, {0, 20017}},
                                         MappingCase{200, false, 0, 0, {20011, 60007}},
                                         MappingCase{75, true, 0, 1200, {0, 0}},
                                         MappingCase{100, true, 1111, 1200, {2001, 52803}},
                                         MappingCase{0, true, 500, 1200, {0, 26400}},
                                         MappingCase{200, true, 0, 900, {77, 30000}}));

// ---- what is painted stays right however it came there ----

TEST_F(ViewTest, ScrollingShowsWhatAFreshPaintWould) {
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    // A fixed seed, so that a failure can be repeated.
    std::mt19937 random(7);
    for (const bool paged : {false, true}) {
        if (paged)
            OpenReport();
        else
            Open();
        for (const int zoom : {100, 75, 25, 200}) {
            View_SetZoom(view, zoom);
            Shown();
            for (int i = 0; i < 8; ++i) {
                const int codes[] = {SB_LINEUP, SB_LINEDOWN, SB_PAGEDOWN, SB_THUMBTRACK, SB_NEXTPAGE};
                View_Scroll(view, random() % 2, codes[random() % 5], random() % 30000);
            }
            // Has to be taken before the fresh paint, which would cover up what scrolling left
            // behind.
            const QImage scrolled = Shown();
            // Less than 130 leaves room for letters that are slightly shifted, while a black line
            // missing on white would give 255.
            ASSERT_LT(Difference(scrolled, PaintedAnew()), 130) << paged << " " << zoom;
        }
        Window_Destroy(view.window);
    }
}

// ---- pages ----

TEST_F(ViewTest, EveryPlaceOfAChartLiesOnAPage) {
    Open();
    std::mt19937 random(11);
    // Both ends are included: 0 to 3 gives four values, so about one round in four has joined
    // pages.
    const auto pick = [&](int low, int high) { return low + static_cast<int>(random() % (high - low + 1)); };
    for (int i = 0; i < 20000; ++i) {
        PageMetrics& page = view.page_metrics;
        page.printable = {pick(0, 30000), pick(1, 30000)};
        page.overlap = {pick(0, 700), pick(0, 700)};
        // Twice 1200 is added for the margins, in both directions.
        page.paper = {page.printable.cx + 2400, page.printable.cy + 2400};
        page.join_across = pick(0, 3) == 0;
        // The shift found in the last round must not enter into this one.
        view.centring = {};
        const int left = pick(-90000, 90000);
        const Rect content{left, -500, left + pick(0, 90000), 40000};
        View_SetContentRect(view, content);
        ASSERT_GE(view.pages_across, 1);
        // Where the strip in common is as wide as the page, a further page gains nothing and no
        // number of pages would do. At least one page is still demanded above.
        if (page.printable.cx <= page.overlap.cx) continue;  // paper too small for anything
        // A first page gives its full width, each further one that width less the overlap. Three
        // pages of 18000 with 600 in common reach 3 x 17400 + 600 = 52800. Joined pages use the
        // whole paper.
        const int end = page.join_across
                            ? view.pages_across * page.paper.cx
                            : view.pages_across * (page.printable.cx - page.overlap.cx) + page.overlap.cx;
        // The shift must bring both ends of the content between 0 and the end of the last page,
        // also when the content begins at a negative place.
        ASSERT_GE(content.left + view.centring.x, 0) << i;
        ASSERT_LE(content.right + view.centring.x, end) << i;
    }
}

// As when the user moves a box upwards.
TEST_F(ViewTest, WhatFitsOnOnePageTakesOne) {
    Open();
    for (const bool centred : {true, false}) {
        for (const bool joined : {true, false}) {
            const Size room = view.page_metrics.printable;
            view.page_metrics.join_down = view.page_metrics.join_across = joined;
            view.center_across = view.center_down = centred;
            View_SetExtent(view, room.cx / 2, room.cy / 2);
            // A third and a half make five sixths of the page, so it still fits although it begins
            // before zero.
            View_SetContentRect(view, {-room.cx / 3, -room.cy / 3, room.cx / 2, room.cy / 2});
            EXPECT_EQ(view.pages_across * view.pages_down, 1) << centred << joined;
            // Now a third and a whole page, which is too much in both directions: two pages across
            // and two down.
            View_SetContentRect(view, {-room.cx / 3, -room.cy / 3, room.cx, room.cy});
            EXPECT_EQ(view.pages_across * view.pages_down, 4) << centred << joined;
        }
    }
}

TEST_F(ViewTest, PagesOfAReportHaveNoLimit) {
    Open(9, true);
    // Two million pages are accepted as they are, without being cut to a limit.
    EXPECT_TRUE(View_SetExtentPages(view, 18000, 2'000'000));
    Window_SendMessage(view.window, VIEW_RELAYOUT);
    // Far beyond the end, yet it must stop at the last page, and reckoning with so large a number
    // must not overflow.
    View_Scroll(view, true, SB_THUMBPOSITION, INT64_MAX / 2);
    EXPECT_EQ(View_TopPage(view), 2'000'000);
}

TEST_F(ViewTest, StaysUntilTheThumbIsLetGo) {
    Open(9, true);
    View_SetExtentPages(view, 18000, 100);
    Window_SendMessage(view.window, VIEW_RELAYOUT);
    // While the thumb is held the report neither moves nor says that it did; the same position
    // moves it on release.
    EXPECT_FALSE(View_Scroll(view, true, SB_THUMBTRACK, 300'000));
    EXPECT_EQ(View_GetScrollPos(view).y, 0);
    EXPECT_TRUE(View_Scroll(view, true, SB_THUMBPOSITION, 300'000));
}

// ---- moving boxes ----

class ViewDragging : public ViewTest {
  protected:
    void OpenTree() {
        view.Fill(20, 100, {1800, 500}, {2400, 800});
        Open(4);  // without a family file its tree is a custom one
    }
    // Handles messages until one more drop has happened. The count is taken on entry, so this must
    // be called while the drop is still to come, or it waits for another one.
    void WaitForDrop() {
        const int before = view.drops;
        for (Message message; view.drops == before && Message_Get(message);) Message_Process(message);
    }
};

TEST_F(ViewDragging, TheBoxGoesAsFarAsTheMouse) {
    OpenTree();
    for (const int zoom : {50, 100, 200}) {
        SCOPED_TRACE(zoom);
        View_SetZoom(view, zoom);
        View_ShowEnd(view, ViewHome);
        const QImage before = PaintedAnew();
        const Point from = Middle(0);
        Mouse(WM_LBUTTONDOWN, from);
        // Four pixels either way still count as a click, so the box stays and the same starting
        // point serves for the next press.
        Mouse(WM_MOUSEMOVE, {from.x + 4, from.y - 4});
        Mouse(WM_LBUTTONUP, {from.x + 4, from.y - 4});
        EXPECT_EQ(view.drops, 0);

        Mouse(WM_LBUTTONDOWN, from);
        // The fifth pixel makes it a drag.
        Mouse(WM_MOUSEMOVE, {from.x + 5, from.y});
        EXPECT_TRUE(view.drag.dragging);
        Mouse(WM_MOUSEMOVE, {from.x + 48, from.y + 24});
        Mouse(WM_LBUTTONUP, {from.x + 48, from.y + 24});
        EXPECT_EQ(view.drops, 1);
        // At 100 % 96 pixels are 2400 units, so 48 pixels make 1200. At 50 % the same way makes
        // 2400 and at 200 % it makes 600.
        EXPECT_NEAR(view.dropped.x, 48 * 2400 / (96 * zoom / 100), 1);
        EXPECT_NEAR(view.dropped.y, 24 * 2400 / (96 * zoom / 100), 1);
        EXPECT_EQ(Capture_Get(), nullptr);
        EXPECT_TRUE(Shown() == PaintedAnew());

        // With the box back in place and nothing selected the picture has to equal the first one
        // exactly, so not a pixel of an outline may remain.
        view.boxes[0].place = {0, 0, 1800, 500};
        view.selected = -1;
        view.drops = 0;
        EXPECT_TRUE(PaintedAnew() == before);
    }
}

TEST_F(ViewDragging, OutlinesSurviveScrollingAndLeaveNoTrace) {
    OpenTree();
    // Pressed before the picture is taken, so that the selection is already in it and the outline
    // is the sole difference later.
    Mouse(WM_LBUTTONDOWN, Middle(43));
    const QImage before = PaintedAnew();
    const Point from = Middle(43);
    Mouse(WM_MOUSEMOVE, {from.x + 60, from.y + 30});
    EXPECT_FALSE(Shown() == before);
    // The outline is on the screen while its background moves and while part of it is painted
    // over; the next move has to erase it at the right place all the same.
    View_Scroll(view, true, SB_LINEDOWN);
    Window_InvalidateRect(view.window,
                          {from.x, from.y, from.x + 90, from.y + 40});  // another window lay there
    Mouse(WM_MOUSEMOVE, {from.x + 61, from.y + 33});
    View_Scroll(view, true, SB_LINEUP);
    Window_InvalidateRect(view.window, {from.x, from.y, from.x + 90, from.y + 40}, false);
    Mouse(WM_RBUTTONDOWN, from);  // gives the move up
    EXPECT_EQ(view.drops, 0);
    EXPECT_TRUE(Shown() == PaintedAnew());
}

TEST_F(ViewDragging, KeysMoveByPixelsAndDropOnce) {
    OpenTree();
    Mouse(WM_LBUTTONDOWN, Middle(43));
    // Press and release at one place select the box, which the keys then move.
    Mouse(WM_LBUTTONUP, Middle(43));
    const Rect place = view.boxes[43].place;
    Key(VK_RIGHT);
    Key(VK_RIGHT);
    Key(VK_DOWN);
    // No button is held, so this is no drag and must not disturb or end the move by keys.
    Window_SendMessage(view.window, WM_MOUSEMOVE, 0, MakeLong(5, 5));  // the table shakes
    EXPECT_EQ(view.drops, 0);
    // The keys are collected and dropped together a little later, by a message that is served
    // here.
    WaitForDrop();
    // A key moves by one pixel, 25 units at 100 %: two to the right make 50, one down makes 25.
    EXPECT_EQ(view.boxes[43].place, place.moved(50, 25));

    // Still waiting when the mouse is pressed elsewhere, so the press must drop it first: from 50
    // back to 25.
    Key(VK_LEFT);
    Mouse(WM_LBUTTONDOWN, Middle(65));  // finishes the move of the first box, then selects another
    Mouse(WM_LBUTTONUP, Middle(65));
    EXPECT_EQ(view.drops, 2);
    EXPECT_EQ(view.boxes[43].place, place.moved(25, 25));
    EXPECT_EQ(view.selected, 65);
    EXPECT_TRUE(Shown() == PaintedAnew());

    // Closing the window must not lose a move that is still waiting.
    Key(VK_LEFT);
    Window_Destroy(view.window);
    EXPECT_EQ(view.drops, 3);
}

// A command must find the boxes where the user sees them: Undo would take back the action before the move.
TEST_F(ViewDragging, CommandsFindTheMoveDoneOrGivenUp) {
    OpenTree();
    const Point from = Middle(43);
    Mouse(WM_LBUTTONDOWN, from);
    Mouse(WM_LBUTTONUP, from);
    Key(VK_RIGHT);
    // The waiting move is dropped before the command runs, so the count is 1 at once and nobody
    // waits for it.
    View_OnCommand(view, CommandUndo);
    EXPECT_EQ(view.drops, 1);

    // The old point still hits: the box went one pixel to the right and is 72 pixels wide.
    Mouse(WM_LBUTTONDOWN, from);
    Mouse(WM_MOUSEMOVE, {from.x + 40, from.y});
    Key(VK_RIGHT);  // the mouse has the box
    Mouse(WM_LBUTTONUP, {from.x + 40, from.y});
    EXPECT_EQ(view.drops, 2);
    // Forty pixels of 25 units. Had the key counted as well, it would be 1025.
    EXPECT_EQ(view.dropped.x, 1000);

    Mouse(WM_LBUTTONDOWN, from);
    Mouse(WM_MOUSEMOVE, {from.x + 40, from.y});
    // A drag in progress is given up by a command, so letting go afterwards drops nothing.
    View_OnCommand(view, CommandZoomIn);
    Mouse(WM_LBUTTONUP, {from.x + 40, from.y});
    EXPECT_EQ(view.drops, 2);
    EXPECT_TRUE(Shown() == PaintedAnew());
}

TEST_F(ViewDragging, TellsOnceWhyABoxStays) {
    std::vector<std::u16string> told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told.push_back(text), IDOK; });
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    Open(47);
    const Point from = Middle(0);
    Mouse(WM_LBUTTONDOWN, from);
    // Nineteen small moves, of which all from the fifth pixel on would be a reason to tell it.
    for (int x = 1; x < 20; ++x) Mouse(WM_MOUSEMOVE, {from.x + x, from.y});
    Mouse(WM_LBUTTONUP, from);
    EXPECT_EQ(told, std::vector{String_Load(6689)});
    const std::int64_t before = View_GetScrollPos(view).y;
    // A selected box that cannot be moved leaves the arrow keys to the view: one line of 600
    // units, and no second message.
    Key(VK_DOWN);  // scrolls instead
    EXPECT_EQ(View_GetScrollPos(view).y - before, 600);
    EXPECT_EQ(told.size(), 1u);
}

// ---- errors ----

// Where pages end, as the paper will have it.
TEST_F(ViewTest, PageLinesStandAtTheMargins) {
    view.Fill(20, 40, {1800, 500}, {2400, 800});
    Open(3);
    const QImage plain = PaintedAnew();
    View_OnCommand(view, CommandPageLines);
    const QImage lined = PaintedAnew();
    const auto changed = [&](int x) {  // pixels of that column
        int count = 0;
        for (int y = 0; y < plain.height(); ++y) count += plain.pixel(x, y) != lined.pixel(x, y);
        return count;
    };
    const PageMetrics& page = view.page_metrics;
    const int first = View_RectToDevice(view, {.rect = {view.origin.x, view.origin.y, 0, 0}}).left;
    std::set<int> columns, expected;
    // A sixth of the height is enough, so a line counts even where it is broken or covered by
    // boxes.
    for (int x = 0; x < plain.width(); ++x)
        if (changed(x) > plain.height() / 6) columns.insert(x);
    // The next page begins one page less the strip in common further on, and the page before it
    // ends after that strip. Units are divided by 25 to get pixels at 100 %.
    const int next = first + (page.printable.cx - page.overlap.cx) / 25;
    for (const int x : {first, next, next + page.overlap.cx / 25})
        if (x >= 0 && x < plain.width()) expected.insert(x);
    EXPECT_EQ(columns, expected);
    // The same command switches the lines off again, and nothing of them may stay.
    View_OnCommand(view, CommandPageLines);
    EXPECT_EQ(Difference(PaintedAnew(), plain), 0);
}

// In the middle of the window, unless that would waste its room on paper beside the chart.
TEST_F(ViewTest, ABoxIsShownWithWhatSurroundsIt) {
    // The room kept at the edge is 480 units, which is 19 whole pixels at 100 %.
    constexpr int columns = 20, rows = 100, border = 480 / 25;
    view.Fill(columns, rows, {1800, 500}, {2400, 800});
    Open(3);
    // The gap behind the last box does not belong to the chart, hence less 600 across and less 300
    // down: 47400 by 79700.
    const Rect chart{0, 0, columns * 2400 - 600, rows * 800 - 300}, window = Window_ClientRect(view.window);
    const auto show = [&](int column, int row) {
        const int box = row * columns + column;
        // The view goes to whatever box is last in the list, so the wanted one is exchanged for it
        // and put back afterwards. The places on the chart do not change.
        std::swap(view.boxes[box], view.boxes.back());  // the one that Ctrl+End leads to
        View_ShowEnd(view, ViewLast);
        std::swap(view.boxes[box], view.boxes.back());
        return View_RectToDevice(view, {.rect = chart});
    };
    const Rect first = show(0, 0);
    EXPECT_NEAR(first.left, border, 2);
    EXPECT_NEAR(first.top, border, 2);
    const Rect last = show(columns - 1, rows - 1);
    EXPECT_NEAR(last.right, window.right - border, 2);
    EXPECT_NEAR(last.bottom, window.bottom - border, 2);
    show(10, 50);
    EXPECT_NEAR(Middle(50 * columns + 10).x, window.right / 2, 2);
    EXPECT_NEAR(Middle(50 * columns + 10).y, window.bottom / 2, 2);
    // In the first column the left edge of the chart decides, while the row is still brought to
    // the middle: both directions are settled separately.
    const Rect beside = show(0, 50);
    EXPECT_NEAR(beside.left, border, 2);
    EXPECT_NEAR(Middle(50 * columns).y, window.bottom / 2, 2);
}

// Where the margins begin, and where one page ends and the next begins.
TEST_F(ViewTest, AReportsPageLinesStandOnEachPage) {
    view.Fill(4, 200, {1800, 500}, {2400, 800});
    OpenReport();
    View_SetZoom(view, 25);
    const QImage plain = PaintedAnew();
    View_OnCommand(view, CommandPageLines);
    const QImage lined = PaintedAnew();
    std::set<int> rows, expected;
    for (int y = 0; y < plain.height(); ++y) {
        int changed = 0;
        for (int x = 0; x < plain.width(); ++x) changed += plain.pixel(x, y) != lined.pixel(x, y);
        // More than 50 changed pixels in a row make a line across; anything shorter is taken for
        // something else.
        if (changed > 50) rows.insert(y);
    }
    const PageMetrics& page = view.page_metrics;
    // Heights on a page are counted from the top margin, so the paper ends at its full height less
    // that margin, and the content ends a bottom margin before that.
    const int below = page.paper.cy - page.margins.top;
    for (int number = 1; number <= 3; ++number)
        for (const int y : {0, below - page.margins.bottom, below})
            if (const int row = View_RectToDevice(view, {.rect = {0, y, 0, y}, .page = number}).top;
                row < plain.height())
                expected.insert(row);
    // Makes sure that lines of more than one page are in sight; otherwise the comparison would say
    // little.
    EXPECT_GT(expected.size(), 4u);
    EXPECT_EQ(rows, expected);
}

// Whatever its proportions. Its edges show then, since nothing can be scrolled.
TEST_F(ViewTest, FittedIntoTheWindowAChartIsSeenWhole) {
    for (const auto& [columns, rows] : {std::pair(1, 1), {1, 60}, {30, 1}, {30, 60}}) {
        view.boxes.clear();
        view.Fill(columns, rows, {1800, 500}, {2400, 800});
        Open(3);
        // Gives four letters for left, right, top and bottom. An x means that the outermost pixels
        // of that side are dark from end to end.
        const auto edges = [&] {  // those that are dark all along
            const QImage image = PaintedAnew();
            const int right = image.width() - 1, bottom = image.height() - 1;
            std::string dark;
            for (const Rect& edge : {Rect{0, 0, 0, bottom}, Rect{right, 0, right, bottom},
                                     Rect{0, 0, right, 0}, Rect{0, bottom, right, bottom}}) {
                bool all = true;
                for (int x = edge.left; x <= edge.right; ++x)
                    for (int y = edge.top; y <= edge.bottom; ++y) all = all && qGray(image.pixel(x, y)) < 50;
                dark += all ? 'x' : '-';
            }
            return dark;
        };
        View_SetZoom(view, 200);
        EXPECT_EQ(edges(), "----") << columns << " x " << rows;
        View_SetZoom(view, 0);
        const Edges& margins = view.page_metrics.margins;
        // The chart's zero lies inside the margins, so the paper begins at minus the margins and
        // extends by the total size.
        const Rect paper{-margins.left, -margins.top, static_cast<int>(view.total_width) - margins.left,
                         static_cast<int>(view.total_height) - margins.top};
        const Rect seen = View_RectToDevice(view, {.rect = paper}), window = Window_ClientRect(view.window);
        EXPECT_TRUE(seen.left >= 0 && seen.top >= 0) << columns << " x " << rows;
        EXPECT_TRUE(seen.right <= window.right + 1 && seen.bottom <= window.bottom + 1)
            << columns << " x " << rows;
        // In one direction at least nine tenths of the window must be used, so a chart that is
        // simply made tiny does not pass.
        EXPECT_TRUE(seen.width() > window.width() * 0.9 || seen.height() > window.height() * 0.9);
        EXPECT_EQ(edges(), "xxxx") << columns << " x " << rows;
        Window_Destroy(view.window);
    }
}

TEST_F(ViewTest, AStoppedBuildLeavesAnEmptyViewAndOthersGoOn) {
    int told = 0;
    MsgBox_SetAnswer([&](const std::u16string&, unsigned) { return ++told, IDOK; });
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    Open(3);
    constexpr int stopped = 101, damaged = 161, ordinary = 118;
    // This code means that the build was stopped: it is told in one message and does not reach the
    // caller, and the view stays usable with a single empty page.
    view.on_build = [] { ErrorLongJmp(stopped); };
    View_Rebuild(view);
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(Window_SendMessage(view.window, VIEW_IS_EMPTY));
    EXPECT_EQ(view.pages_across, 1);
    EXPECT_EQ(view.pages_down, 1);
    // Boxes are still in the list, but an empty view must not let them be hit.
    Mouse(WM_LBUTTONDOWN, {100, 100});
    EXPECT_EQ(view.selected, -1);

    for (const int code : {damaged, ordinary}) {
        view.on_build = [=] { ErrorLongJmp(code); };
        // Other errors are passed on to the caller and not turned into an empty view.
        EXPECT_THROW(View_Rebuild(view), ProgramError);
    }
    view.on_build = {};
    // With the cause gone, going to the current person builds the view again and it can be drawn
    // and clicked.
    EXPECT_EQ(Window_SendMessage(view.window, VIEW_GO_TO_CURRENT), 1);
    PaintedAnew();
    EXPECT_GT(view.drawn, 0);
    Mouse(WM_LBUTTONDOWN, Middle(0));
    EXPECT_EQ(view.selected, 0);
}

TEST_F(ViewTest, AnErrorWhileItIsMadeLeavesNoWindow) {
    constexpr int damaged = 161;
    view.on_build = [] { ErrorLongJmp(damaged); };
    // The error arises in the first build, inside the creation of the window, so the half-made
    // window has to be removed on the way out and the owner must forget the view.
    EXPECT_THROW(Open(), ProgramError);
    EXPECT_EQ(view.window, nullptr);
    EXPECT_EQ(main.owner.view, nullptr);
    for (const Window child : Window_Children(main.owner.main_window))
        EXPECT_EQ(child, main.owner.status_bar);
}

TEST_F(ViewTest, AFailedCopyKeepsTheClipboardAndTheView) {
    view.Fill(20, 10, {1800, 500}, {2400, 800});
    Open();
    view.clipboard_text = u"Anna 0";
    // A copy that succeeds puts a known text on the clipboard, which the failing one must leave
    // there.
    View_OnCommand(view, CommandCopy);
    EXPECT_EQ(Clipboard_GetText(), u"Anna 0");

    // Fails while the text is being made. The command keeps the error to itself, and the clipboard
    // must not have been emptied by then.
    view.on_text = [] { ErrorLongJmp(118); };
    View_OnCommand(view, CommandCopy);
    EXPECT_EQ(Clipboard_GetText(), u"Anna 0");
    // Cleared so that drawing after the failure shows, and not what was drawn before.
    view.drawn = 0;
    PaintedAnew();
    EXPECT_GT(view.drawn, 0);
}

// ---- zoom ----

TEST_F(ViewTest, ZoomStepsFromWhatIsShown) {
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    Open();
    // The level is what was chosen, 0 for fitting; shown is the percentage that resulted. Steps go
    // from the latter: fitted at 63, in leads to 75 and out to 50. At the ends, 200 and 25 stay,
    // and out from a fitted 10 stays fitted.
    struct {
        int level, shown, command, expected;
    } const cases[] = {
        {100, 100, CommandZoomIn, 200}, {200, 200, CommandZoomIn, 200}, {200, 200, CommandZoomOut, 100},
        {25, 25, CommandZoomOut, 25},   {0, 63, CommandZoomIn, 75},     {0, 63, CommandZoomOut, 50},
        {0, 10, CommandZoomIn, 25},     {0, 10, CommandZoomOut, 0},     {60, 60, CommandZoomIn, 75}};
    for (const auto& row : cases) {
        view.zoom_level = row.level;
        // The view keeps this in hundredths of a percent, 6300 for 63.
        view.zoom = row.shown * 100;
        View_OnCommand(view, row.command);
        EXPECT_EQ(view.zoom_level, row.expected) << row.level << " " << row.shown << " " << row.command;
    }
}

TEST_F(ViewTest, ZoomingKeepsTheMiddle) {
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    Open();
    View_SetScrollPos(view, {20000, 40000});
    // Kept in units of the chart, so it can be compared across zooms. The 100 allowed below are
    // four pixels at 100 %, for the rounding of three changes.
    const ViewPoint before = View_WindowCentre(view);
    View_SetZoom(view, 200);
    View_SetZoom(view, 75);
    View_SetZoom(view, 100);
    EXPECT_NEAR(View_WindowCentre(view).x, before.x, 100);
    EXPECT_NEAR(View_WindowCentre(view).y, before.y, 100);
}

TEST_F(ViewTest, AReportKeepsItsPageWhenItIsZoomedFromFit) {
    view.Fill(2, 280, {1800, 500}, {2400, 800});
    OpenReport();
    View_SetZoom(view, 0);
    // Six steps from page 1 lead to page 7, which must still be on top once the page no longer
    // fits the window.
    for (int page = 1; page < 7; ++page) View_Scroll(view, true, SB_NEXTPAGE);
    View_SetZoom(view, 100);
    EXPECT_EQ(View_TopPage(view), 7);
}

TEST_F(ViewTest, TheWheelWithShiftGoesSideways) {
    view.Fill(20, 100, {1800, 500}, {2400, 800});
    Open();
    const ScrollPosition before = View_GetScrollPos(view);
    // The low half carries the keys and the high half the turn. Turning towards the user with
    // Shift goes right and leaves the height alone.
    Window_SendMessage(view.window, WM_MOUSEWHEEL, MakeLong(MK_SHIFT, -120));
    EXPECT_GT(View_GetScrollPos(view).x, before.x);
    EXPECT_EQ(View_GetScrollPos(view).y, before.y);
}

}  // namespace
