// Where the rows of lists are on the screen: while keys and clicks go through them, in columns, in other
// letters, and in the open list of a combo box.

#include <QAbstractItemView>
#include <QComboBox>
#include <QImage>
#include <QScrollBar>

#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/lists/virtual_list.h"

namespace {

// Checks where list and combo box rows stand, both by what Win32 messages report and by the pixels
// that are drawn. A test makes a control, drives it with keys, clicks or messages, calls Serve
// where a change has to settle, and then asks for rows, tops and heights. MakeList sizes its lists
// in rows of the height the list itself reports, so the expected places do not depend on a certain
// font. A second fixture built on this one plays the owner that draws combo entries and logs each
// request to draw.
class RowsOnScreen : public ControlTest {
  protected:
    static int Ask(Window list, unsigned message, int row = 0) {
        return static_cast<int>(Window_SendMessage(list, message, row));
    }
    static int RowHeight(Window list) { return Ask(list, LB_GETITEMHEIGHT); }
    static Rect PlaceOf(Window list, int row) {
        Rect place;
        Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&place));
        return place;
    }
    // The row height is asked of the still empty list, so that without a border exactly `shown`
    // rows fit. Each row's text is its own index.
    Window MakeList(int rows, int shown, unsigned style = 0) {
        const Window list = Make("LISTBOX", LBS_NOTIFY | WS_VSCROLL | style);
        Window_Resize(list, 120, shown * RowHeight(list));
        for (int row = 0; row < rows; ++row) ListBox_Add(list, ToUtf16(std::to_string(row)));
        Focus_Set(list);
        Serve();
        return list;
    }
};

TEST_F(RowsOnScreen, KeysScrollNoFurtherThanTheyMust) {
    const Window list = MakeList(30, 5);
    // Each step starts where the one before ended, so their order matters. A page is one row less
    // than the five shown: Page Down from row 1 gives 1 + 4 = 5 with top 1, the next gives 9 with
    // top 5. Up to row 8 leaves the top alone, since 8 is in sight. The first Down picks row 0
    // because nothing is selected yet. The last top is 30 - 5 = 25.
    const struct {
        int key, row, top;
    } steps[] = {{VK_DOWN, 0, 0},   {VK_DOWN, 1, 0},  {VK_NEXT, 5, 1}, {VK_NEXT, 9, 5},  {VK_UP, 8, 5},
                 {VK_PRIOR, 4, 4},  {VK_PRIOR, 0, 0}, {VK_UP, 0, 0},   {VK_END, 29, 25}, {VK_DOWN, 29, 25},
                 {VK_NEXT, 29, 25}, {VK_UP, 28, 25},  {VK_HOME, 0, 0}, {VK_PRIOR, 0, 0}};
    for (const auto& [key, row, top] : steps) {
        Press(list, key);
        SCOPED_TRACE(std::to_string(key) + " to " + std::to_string(row));
        EXPECT_EQ(ListBox_GetSel(list), row);
        EXPECT_EQ(Ask(list, LB_GETTOPINDEX), top);
    }
}

TEST_F(RowsOnScreen, AClickPicksTheRowThatIsThere) {
    for (const unsigned border : {0u, unsigned{WS_BORDER}}) {
        const Window list = MakeList(30, 5, border);
        for (const int top : {0, 7, 25}) {
            Window_SendMessage(list, LB_SETTOPINDEX, top);
            for (int row = top; row < top + 4; ++row) {
                const Rect place = PlaceOf(list, row);
                // With a border the rows begin one pixel lower. If rows are 16 high and the top is
                // 7, row 9 starts at 32, or at 33 with a border.
                EXPECT_EQ(place.top, (border ? 1 : 0) + (row - top) * RowHeight(list)) << row;
                EXPECT_EQ(place.height(), RowHeight(list));
                // The first and the last pixel line of the row; bottom itself already belongs to
                // the next one.
                for (const int y : {place.top, place.bottom - 1}) {
                    // Another row is selected first, so that only the click can make the check
                    // below pass. Selecting may scroll, so the top is set again before the click.
                    ListBox_SetSel(list, top + 4);
                    Window_SendMessage(list, LB_SETTOPINDEX, top);
                    Click(list, 5, y);
                    EXPECT_EQ(ListBox_GetSel(list), row) << y;
                }
            }
        }
        Window_Destroy(list);
    }
}

// Pixels from the row's left edge.
TEST_F(RowsOnScreen, TextsWithTabsStandInColumns) {
    const auto pixels = [](int units) { return Dialog_MapRect({0, 0, units, 0}).right; };
    const Window sample = Make("LISTBOX", 0);
    const int usual = Widget_As<QWidget>(sample)->fontMetrics().averageCharWidth() * 8;
    Window_Destroy(sample);
    // Stops are in dialog units, columns in pixels. Without stops a column is eight average
    // letters wide. A single stop repeats, so {20} gives 20 and 40. Two tabs in a row use up two
    // stops: with {15, 35, 60} the second letter stands at 35.
    const struct {
        const char* what;
        std::vector<int> stops;
        const char16_t* row;
        std::vector<int> columns;
    } cases[] = {
        {"its own", {}, u"I\tI\tI", {0, usual, 2 * usual}},
        {"one for all", {20}, u"I\tI\tI", {0, pixels(20), 2 * pixels(20)}},
        {"given", {15, 50}, u"I\tI\tI", {0, pixels(15), pixels(50)}},
        {"one left empty", {15, 35, 60}, u"I\t\tI", {0, pixels(35)}},
        {"no tab", {15, 50}, u"I", {0}},
    };
    for (const auto& c : cases) {
        const Window list = Make("LISTBOX", LBS_USETABSTOPS | LBS_NOINTEGRALHEIGHT);
        Window_Resize(list, 300, 90);
        if (!c.stops.empty()) ListBox_SetTabStops(list, c.stops);
        ListBox_Add(list, c.row);
        Serve();
        const QImage look = Widget_As<QWidget>(list)->grab().toImage();
        std::vector<int> found;
        bool inside = false;
        for (int x = 0; x < look.width(); ++x) {
            bool ink = false;
            for (int y = 2; y < RowHeight(list) - 1; ++y) ink |= qGray(look.pixel(x, y)) < 160;
            if (ink && !inside) found.push_back(x);
            inside = ink;
        }
        // The loop below uses one index for both vectors, so their sizes must agree first.
        ASSERT_EQ(found.size(), c.columns.size()) << c.what;
        for (std::size_t i = 0; i < found.size(); ++i)
            EXPECT_NEAR(found[i], c.columns[i] + (i ? 1 : 4), 3) << c.what << ", column " << i;
        Window_Destroy(list);
    }
}

// The list of all people shows a stretch of them by their keys; the next search fills it with rows.
TEST_F(RowsOnScreen, RowsAfterKeysScrollAsEver) {
    const Window list = MakeList(0, 5);
    // Makes the callbacks for both directions; an empty answer beyond 0 or 999 marks the end of
    // the keys.
    const auto step = [](int by) {
        return [by](VListKey key) {
            const VListKey next = key + by;
            return next >= 0 && next < 1000 ? std::optional(next) : std::nullopt;
        };
    };
    VList_SetKeys(list,
                  {.first = [] { return std::optional<VListKey>(0); },
                   .last = [] { return std::optional<VListKey>(999); },
                   .next = step(1),
                   .previous = step(-1),
                   .at = [](int thumb) { return std::optional<VListKey>(thumb * 999 / VListThumbRange); },
                   .has = [](VListKey) { return true; },
                   .text = [](VListKey key) { return ToUtf16(std::to_string(key)); }});
    Serve();
    // Goes to the far end while the list still runs by keys. Clearing must also drop the scroll
    // range that went with them, or the bar would not count rows again: 30 rows less 5 shown is
    // 25.
    Press(list, VK_END);
    ListBox_Clear(list);
    for (int row = 0; row < 30; ++row) ListBox_Add(list, ToUtf16(std::to_string(row)));
    Serve();
    const QScrollBar& bar = *Widget_As<QAbstractScrollArea>(list)->verticalScrollBar();
    EXPECT_EQ(bar.maximum(), 25);
    Press(list, VK_END);
    EXPECT_EQ(Ask(list, LB_GETTOPINDEX), 25);
    EXPECT_EQ(ListBox_GetSel(list), 29);
    EXPECT_EQ(bar.value(), 25);
}

TEST_F(RowsOnScreen, LargerLettersTakeHigherRows) {
    const Window list = MakeList(30, 5);
    const int before = RowHeight(list), room = 5 * before;
    // A negative height measures the letters without the leading above them, so the row comes out
    // higher than the font's number: 16 before gives -24 here and a row above 24.
    const Font font = Font32_Create({.height = -before * 3 / 2, .face = u"Arial"});
    Window_SendMessage(list, WM_SETFONT, reinterpret_cast<WParam>(font), 1);
    Serve();
    EXPECT_GT(RowHeight(list), before * 3 / 2);
    EXPECT_EQ(PlaceOf(list, 1).top, RowHeight(list));
    // The window shrinks to whole rows: with 80 pixels of room and rows of 28, 80 / 28 = 2 rows,
    // so 56.
    EXPECT_EQ(Window_Rect(list).height(), room / RowHeight(list) * RowHeight(list)) << "whole rows";
    // Back at the old row height the full room returns, so the list must work from the height it
    // was once given and not from the one it shrank to.
    Window_SendMessage(list, LB_SETITEMHEIGHT, 0, before);
    Serve();
    EXPECT_EQ(PlaceOf(list, 1).top, before);
    EXPECT_EQ(Window_Rect(list).height(), room);
}

TEST_F(RowsOnScreen, AnOpenListShowsManyRowsInTheirWidth) {
    // At a height of 90 the list opens with up to twelve rows. A height of 500 allows more, and
    // there 20 is only a lower bound.
    const struct {
        int rows, height, shown;
    } cases[] = {{5, 90, 5}, {12, 90, 12}, {40, 90, 12}, {40, 500, 20}};
    for (const auto& c : cases) {
        const Window combo = Make("COMBOBOX", CBS_DROPDOWNLIST);
        Window_Move(combo, 10, 10, 80, c.height);
        const std::u16string longest = u"Married again in Philadelphia";
        // Counts from 1 because the long entry comes last and completes the number. Among 40 rows
        // it lies below those in sight, yet the open list must be wide enough for it.
        for (int row = 1; row < c.rows; ++row) Combo_Add(combo, u"Married");
        Combo_Add(combo, longest);
        auto* const box = Widget_As<QComboBox>(combo);
        Window_SendMessage(combo, CB_SHOWDROPDOWN, 1);
        Serve();
        const QWidget& view = *box->view()->viewport();
        const int shown = view.height() / box->view()->sizeHintForRow(0);
        if (c.height > 90)
            EXPECT_GE(shown, c.shown);
        else
            EXPECT_EQ(shown, c.shown);
        EXPECT_GE(view.width(), box->fontMetrics().horizontalAdvance(QString::fromStdU16String(longest)));
        EXPECT_EQ(Window_Rect(combo).width(), 80);
        Window_SendMessage(combo, CB_SHOWDROPDOWN, 0);
        Window_Destroy(combo);
    }
}

// A choice whose owner draws its entries, such as a choice of colours.
class DrawnChoice : public RowsOnScreen {
  protected:
    // The owner's side of owner drawing: it sets the entry height before answering 1, logs draw
    // requests, and leaves other messages to the base fixture.
    LResult Answer(unsigned message, WParam wParam, LParam lParam) override {
        if (message == WM_MEASUREITEM) return FromParam<MeasureItem>(lParam)->height = 24, 1;
        if (message != WM_DRAWITEM) return RowsOnScreen::Answer(message, wParam, lParam);
        const auto& item = *FromParam<const DrawItem>(lParam);
        // A line of the log reads like "1=80 closed marked": row, data, then the states that are
        // set.
        drawn += std::to_string(item.row) + "=" + std::to_string(item.data) +
                 (item.state & ODS_COMBOBOXEDIT ? " closed" : "") +
                 (item.state & ODS_SELECTED ? " marked" : "") + (item.state & ODS_DISABLED ? " off" : "") +
                 "\n";
        heights.push_back(item.rect.height());
        return 1;
    }
    // Paints twice and keeps the log of the second pass only, so that drawing left over from
    // earlier changes is not counted. `heights` belongs to the same pass.
    std::string Drawn(QWidget* widget) {
        Serve();
        widget->grab();
        drawn.clear();
        heights.clear();
        widget->grab();
        return drawn;
    }
    std::string drawn;
    std::vector<int> heights;
};

TEST_F(DrawnChoice, ShowsItsEntryAndOpenAllOfThem) {
    const Window choice = Make("COMBOBOX", CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED);
    // The style has no strings, so the number sent as lParam is the entry's data and comes back in
    // the draw request.
    for (const LParam color : {70, 80, 90}) Window_SendMessage(choice, CB_ADDSTRING, 0, color);
    auto* const box = Widget_As<QComboBox>(choice);
    EXPECT_EQ(Drawn(box), "");
    Combo_SetSel(choice, 1);
    EXPECT_EQ(Drawn(box), "1=80 closed\n");
    EXPECT_LT(heights.front(), Window_Rect(choice).height());
    Focus_Set(choice);
    EXPECT_EQ(Drawn(box), "1=80 closed marked\n");
    Window_SendMessage(choice, CB_SHOWDROPDOWN, 1);
    EXPECT_EQ(Drawn(box), "1=80 closed\n") << "the mark is in the open list";
    EXPECT_EQ(Drawn(box->view()->viewport()), "0=70\n1=80 marked\n2=90\n");
    EXPECT_EQ(heights, (std::vector<int>{24, 24, 24}));
    Window_SendMessage(choice, CB_SHOWDROPDOWN, 0);
    // A disabled choice is drawn as off and loses its mark.
    Window_Enable(choice, false);
    EXPECT_EQ(Drawn(box), "1=80 closed off\n");
}

}  // namespace
