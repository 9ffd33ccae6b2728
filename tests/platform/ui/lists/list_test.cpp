// List boxes, combo boxes and buttons: what they tell, how rows are picked and found, what owners draw.

#include <QAbstractScrollArea>
#include <QAccessible>
#include <QCoreApplication>
#include <QScrollBar>
#include <QWheelEvent>
#include <QWidget>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/lists/virtual_list.h"
#include "texts/labels.h"

namespace {

// Drives list boxes, combo boxes, buttons and scroll bars with clicks, keys and messages, and
// checks both their state and what they tell their owner. The fixtures build on ControlTest: Make
// creates a control, and Told returns the notifications since it was last asked, as pairs of the
// control's id and a code, so each check covers only the steps before it. Fixtures that play the
// owner override Answer, record what arrives and pass the rest on to their base. Selections made
// by the program are expected to tell nothing, those made by the user are.
class ListTest : public ControlTest {
  protected:
    Window MakeList(unsigned style, std::initializer_list<std::u16string_view> rows = {
                                        u"Anna", u"Bert", u"Carl", u"Dora", u"Emil"}) {
        // Without LBS_NOTIFY a list box doesn't tell its owner about picked rows, so each list
        // here has it.
        const Window list = Make("LISTBOX", LBS_NOTIFY | WS_VSCROLL | style);
        for (const std::u16string_view row : rows) ListBox_Add(list, row);
        Focus_Set(list);
        // Comes last, so that nothing told while the list was filled and focused counts in the
        // test.
        told.clear();
        return list;
    }
    int RowHeight(Window list) { return static_cast<int>(Window_SendMessage(list, LB_GETITEMHEIGHT)); }
    // Two pixels below the row's upper edge: with rows 16 high, row 2 is clicked at 34. This finds
    // the row only as long as the list isn't scrolled and its rows are equally high.
    void ClickRow(Window list, int row) { Click(list, 5, row * RowHeight(list) + 2); }
};

TEST_F(ListTest, PicksOneRow) {
    const Window list = MakeList(0);
    EXPECT_EQ(ListBox_GetSel(list), -1);
    ClickRow(list, 2);
    EXPECT_EQ(ListBox_GetSel(list), 2);
    EXPECT_EQ(Told(), "7:1");
    // A click on the row that is selected already changes nothing and so tells nothing.
    ClickRow(list, 2);
    EXPECT_EQ(Told(), "");
    // Down goes from row 2 to 3 and the first End to 4. The second End finds the selection there
    // already, hence two notifications for three keys.
    Press(list, VK_DOWN);
    Press(list, VK_END);
    Press(list, VK_END);
    EXPECT_EQ(ListBox_GetSel(list), 4);
    EXPECT_EQ(Told(), "7:1 7:1");
    Type(list, u"b");
    EXPECT_EQ(ListBox_GetSel(list), 1);
    EXPECT_EQ(Told(), "7:1");
    // The double click lands on row 0 while row 1 is selected, so the change of the selection (1)
    // is told before the double click (2).
    Window_SendMessage(list, WM_LBUTTONDBLCLK, MK_LBUTTON, MakeLong(5, 2));
    EXPECT_EQ(Told(), "7:1 7:2");
    ListBox_SetSel(list, 3);
    EXPECT_EQ(Told(), "");
}

TEST_F(ListTest, SelectionStaysOnItsRow) {
    const Window list = MakeList(0);
    // Bert is selected at row 1. A row put in before him moves the selection to 2, and taking it
    // out moves it back; when Bert himself is deleted, none is selected.
    ListBox_SetSel(list, 1);
    ListBox_Insert(list, 0, u"Aaron");
    EXPECT_EQ(ListBox_GetSel(list), 2);
    ListBox_Delete(list, 0);
    EXPECT_EQ(ListBox_GetText(list, ListBox_GetSel(list)), u"Bert");
    ListBox_Delete(list, 1);
    EXPECT_EQ(ListBox_GetSel(list), -1);
}

TEST_F(ListTest, ExtendedSelection) {
    const Window list = MakeList(LBS_EXTENDEDSEL);
    ClickRow(list, 1);
    EXPECT_EQ(ListBox_SelectedRows(list), (std::vector<int>{1}));
    // The first number selects or clears and the second is the row. Row 3 is added before row 0,
    // but the rows are reported in ascending order.
    Window_SendMessage(list, LB_SETSEL, 1, 3);
    Window_SendMessage(list, LB_SETSEL, 1, 0);
    EXPECT_EQ(ListBox_SelectedRows(list), (std::vector<int>{0, 1, 3}));
    ListBox_Insert(list, 0, u"Aaron");
    EXPECT_EQ(ListBox_SelectedRows(list), (std::vector<int>{1, 2, 4}));
    // Row -1 means all rows at once.
    Window_SendMessage(list, LB_SETSEL, 0, -1);
    EXPECT_TRUE(ListBox_SelectedRows(list).empty());
}

TEST_F(ListTest, AClickThatTogglesARowLetsGoOfTheMouse) {
    const Window list = MakeList(LBS_MULTIPLESEL);
    ClickRow(list, 1);
    ClickRow(list, 3);
    EXPECT_EQ(ListBox_SelectedRows(list), (std::vector<int>{1, 3}));
    // A list that still held the mouse after the click would keep receiving its events, wherever
    // the pointer went.
    EXPECT_EQ(Capture_Get(), nullptr);
}

TEST_F(ListTest, ScrollsWhileTheMouseIsHeldBelowIt) {
    const Window list = MakeList(0);
    // With 25 rows there is enough below the visible ones to scroll to.
    for (int row = 0; row < 20; ++row) ListBox_Add(list, u"Frida");
    // The mouse messages below are sent directly, so the left button is marked as held separately.
    // Keys_ReleaseAll at the end takes that back, so that the next test doesn't find it pressed.
    Keys_Apply({.modifiers = {}, .buttons = Qt::LeftButton}, {});
    Window_SendMessage(list, WM_LBUTTONDOWN, MK_LBUTTON, MakeLong(5, 2));
    Window_SendMessage(list, WM_MOUSEMOVE, MK_LBUTTON, MakeLong(5, 100));
    // Read after the move, because moving below the list may change the selection by itself; only
    // what the ticks add should count.
    const int first = ListBox_GetSel(list);
    for (int tick = 0; tick < 3; ++tick) Window_SendMessage(list, WM_LISTSCROLL);
    EXPECT_GE(ListBox_GetSel(list), first + 3);
    Window_SendMessage(list, WM_LBUTTONUP, 0, MakeLong(5, 100));
    Keys_ReleaseAll();
}

// Typed quickly, letters are the beginning of one word; the same one again goes on to the next row with it.
TEST_F(ListTest, TypedLettersFindARow) {
    // Every case starts on Adam. For "aa" the first a goes on to Albert and the second to alma, a
    // third to Alfred. "anx" stays on Anna, as x fits no row after "an", and "bb" comes round to
    // the only row with b.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"b", u"Bert"},   {u"al", u"Albert"}, {u"alf", u"Alfred"}, {u"aa", u"alma"}, {u"aaa", u"Alfred"},
        {u"anx", u"Anna"}, {u"AN", u"Anna"},   {u"x", u"Adam"},     {u"bb", u"Bert"}};
    for (const auto& [typed, found] : cases) {
        const Window list = MakeList(0, {u"Adam", u"Albert", u"alma", u"Alfred", u"Anna", u"Bert"});
        ListBox_SetSel(list, 0);
        Type(list, typed);
        EXPECT_EQ(ToUtf8(ListBox_GetText(list, ListBox_GetSel(list))), ToUtf8(found)) << ToUtf8(typed);
        // A new list for each case keeps letters typed in one from becoming the beginning of the
        // next word.
        Window_Destroy(list);
    }
}

TEST_F(ListTest, ArrowsToTheSidesShowTheRestOfWideRows) {
    const Window list = MakeList(WS_HSCROLL);
    Window_SendMessage(list, LB_SETHORIZONTALEXTENT, 1000);
    ListBox_SetSel(list, 1);
    // Lets waiting events run, so that the scroll bar knows the width of 1000 before the keys need
    // it.
    Serve();
    const auto shift = [&] { return Widget_As<QAbstractScrollArea>(list)->horizontalScrollBar()->value(); };
    Press(list, VK_DOWN);
    EXPECT_EQ(shift(), 0);
    Press(list, VK_RIGHT);
    const int once = shift();
    EXPECT_GT(once, 0);
    Press(list, VK_RIGHT);
    Press(list, VK_LEFT);
    // Two steps to the right and one back must equal a single step, so both directions move by the
    // same amount. The selection stays where Down has put it.
    EXPECT_EQ(shift(), once);
    EXPECT_EQ(ListBox_GetSel(list), 2);
}

TEST_F(ListTest, ShowsWholeRowsOnly) {
    for (const unsigned style : {0u, unsigned{LBS_NOINTEGRALHEIGHT}}) {
        const Window list = MakeList(style);
        const int row = RowHeight(list);
        // Room for four and a half rows: with rows 16 high 72 are asked for and 64 kept, unless
        // LBS_NOINTEGRALHEIGHT leaves the height as it is.
        Window_Resize(list, 120, 4 * row + row / 2);
        EXPECT_EQ(Window_Rect(list).height(), style ? 4 * row + row / 2 : 4 * row);
        Window_Destroy(list);
    }
}

TEST_F(ListTest, SortsAndFindsWithoutCase) {
    const Window list = MakeList(LBS_SORT, {u"delta", u"Alpha", u"\u00C4rger", u"charlie", u"Alphabet"});
    std::vector<std::string> rows;
    for (int row = 0; row < ListBox_Count(list); ++row) rows.push_back(ToUtf8(ListBox_GetText(list, row)));
    // The umlaut is sorted with the letter A. By its code, U+00C4, it would come after delta.
    EXPECT_EQ(rows, (std::vector<std::string>{"Alpha", "Alphabet", "\u00C4rger", "charlie", "delta"}));
    const auto find = [&](unsigned message, int after, std::u16string text) {
        // The message carries the address of the parameter text, which lives until the call
        // returns.
        return static_cast<int>(Window_SendMessage(list, message, after, AsParam(&text)));
    };
    EXPECT_EQ(find(LB_FINDSTRING, -1, u"ALPHA"), 0);
    // The search begins behind the row given, so the match in row 0 is passed over and Alphabet in
    // row 1 is found.
    EXPECT_EQ(find(LB_FINDSTRING, 0, u"alpha"), 1);
    EXPECT_EQ(find(LB_FINDSTRING, 1, u"alpha"), 0);  // round the end
    EXPECT_EQ(find(LB_FINDSTRING, -1, u"\u00E4"), 2);
    EXPECT_EQ(find(LB_FINDSTRINGEXACT, -1, u"alph"), -1);
    // An empty text finds nothing, although every row could be said to begin with it.
    EXPECT_EQ(find(LB_FINDSTRING, -1, u""), -1);
}

// The owner of these rows measures, draws, compares and lets go of them.
class OwnerDrawTest : public ListTest {
  protected:
    LResult Answer(unsigned message, WParam wParam, LParam lParam) override {
        switch (message) {
            case WM_MEASUREITEM: {
                auto& item = *FromParam<MeasureItem>(lParam);
                // A row below 0 asks for the common height of fixed rows. Otherwise the height
                // follows from the row's data, so that data 25 gives a row of 35.
                item.height = item.row < 0 ? 30 : 10 + static_cast<int>(item.data);
                return 1;
            }
            case WM_DRAWITEM:
                // Kept as a copy, since the test looks at it after the message is over.
                drawn.push_back(*FromParam<DrawItem>(lParam));
                if (on_draw) on_draw(drawn.back());
                return 1;
            case WM_DELETEITEM: deleted.push_back(FromParam<DeleteItem>(lParam)->data); return 1;
            // The high word holds the present row. Down is answered with the row to go to, two
            // further on, and -1 leaves other keys to the list.
            case WM_VKEYTOITEM: return LoWord(wParam) == VK_DOWN ? HiWord(wParam) + 2 : -1;
        }
        return ListTest::Answer(message, wParam, lParam);
    }
    std::vector<DrawItem> drawn;
    std::function<void(const DrawItem&)> on_draw;
    std::vector<LParam> deleted;
};

TEST_F(OwnerDrawTest, RowsOfTheirOwnHeight) {
    const Window list =
        Make("LISTBOX", LBS_NOTIFY | LBS_OWNERDRAWVARIABLE | LBS_WANTKEYBOARDINPUT | WS_VSCROLL | WS_BORDER);
    // These lists keep no strings, so what is added is the row's data itself, from which
    // WM_MEASUREITEM gets the height.
    for (const LParam data : {5, 25, 10, 40, 5, 5, 5}) Window_SendMessage(list, LB_ADDSTRING, 0, data);
    ListBox_SetSel(list, 1);
    Focus_Set(list);
    Serve();
    // Forgets the first painting, so that the count below is that of one complete repaint.
    drawn.clear();
    Window_Invalidate(list);
    Serve();
    // 88 pixels inside the border: 15, 35, 20, and a part of 50.
    ASSERT_EQ(drawn.size(), 4u);
    EXPECT_EQ(drawn[1].data, 25);
    // The second row begins where the first ends, at 10 + 5 = 15.
    EXPECT_EQ(drawn[1].rect.top, 15);
    EXPECT_EQ(drawn[1].rect.height(), 35);
    EXPECT_EQ(drawn[1].state, ODS_SELECTED | ODS_FOCUS);
    EXPECT_EQ(drawn[2].state, 0);

    Press(list, VK_DOWN);  // the owner skips a row
    EXPECT_EQ(ListBox_GetSel(list), 3);
    Window_SendMessage(list, LB_DELETESTRING, 0);
    ListBox_Clear(list);
    // One row was deleted and six were cleared, and the owner must hear of each of the seven. The
    // first is the data of row 0.
    EXPECT_EQ(deleted.size(), 7u);
    EXPECT_EQ(deleted.front(), 5);
}

// Their owner writes in the colours that he finds: those of the rows that the list writes by itself.
TEST_F(OwnerDrawTest, RowsHaveTheColorsOfPlainOnes) {
    // Own gets the id 8, apart from the plain list beside it.
    const Window plain = MakeList(0), own = Make("LISTBOX", LBS_OWNERDRAWFIXED | LBS_HASSTRINGS, {}, 8);
    ListBox_Add(own, u"Anna");
    Serve();
    for (const bool enabled : {true, false}) {
        for (const int selected : {-1, 0}) {
            for (const Window list : {plain, own}) {
                Window_Enable(list, enabled);
                ListBox_SetSel(list, selected);
            }
            ColorRef text = 0, back = 0;
            on_draw = [&](const DrawItem& item) {
                // Setting a colour returns the one before it, which is how the colours that the
                // list prepared for its owner are read.
                text = DC_SetTextColor(item.device, 0);
                back = DC_SetBkColor(item.device, 0);
            };
            // Paints the list at once, so on_draw has run when the colours are compared.
            Widget_As<QWidget>(own)->grab();
            // Taken away before text and back, which it captured by reference, go out of scope.
            on_draw = {};
            const QPalette palette = Widget_As<QWidget>(plain)->palette();
            const auto group = enabled ? QPalette::Active : QPalette::Disabled;
            // A disabled list shows its selected row like the others: the text takes the disabled
            // colour, while the background still comes from the active group.
            const bool marked = selected == 0 && enabled;
            EXPECT_EQ(text, FromQt(palette.color(group, marked ? QPalette::HighlightedText : QPalette::Text)))
                << enabled << selected;
            EXPECT_EQ(back,
                      FromQt(palette.color(QPalette::Active, marked ? QPalette::Highlight : QPalette::Base)))
                << enabled << selected;
        }
    }
}

TEST_F(OwnerDrawTest, FixedRowsAskOnce) {
    const Window list = Make("LISTBOX", LBS_OWNERDRAWFIXED);
    // The list has no rows yet, so 30 can only come from the question with a row below 0.
    EXPECT_EQ(RowHeight(list), 30);
}

// Rows that the list keeps, that the owner draws, and that stay with him.
TEST_F(ListTest, ScreenReadersReadTheRows) {
    for (const unsigned style :
         {0u, unsigned{LBS_OWNERDRAWFIXED | LBS_HASSTRINGS}, unsigned{LBS_EXTENDEDSEL}}) {
        const Window list = MakeList(style);
        // The third list holds no texts but asks for them by row number. It shows that a reader
        // gets the count of 100,000 and the text of row 3 from these functions.
        if (style & LBS_EXTENDEDSEL)
            VList_SetRows(list, {.count = [] { return 100'000; },
                                 .text = [](int row) { return row == 3 ? u"Dora" : std::u16string(); }});
        // Four times Down in all: the first goes from no selection to row 0, the other three to
        // row 3.
        Press(list, VK_DOWN);
        for (int i = 0; i < 3; ++i) Press(list, VK_DOWN);
        QAccessibleInterface* read = QAccessible::queryAccessibleInterface(Widget_As<QWidget>(list));
        ASSERT_TRUE(read);
        EXPECT_EQ(read->role(), QAccessible::List);
        EXPECT_EQ(read->childCount(), ListBox_Count(list));
        ASSERT_TRUE(read->child(3));
        EXPECT_EQ(read->child(3)->text(QAccessible::Name), u"Dora");
        EXPECT_EQ(read->child(3)->role(), QAccessible::ListItem);
        // Compared with what the list itself reports, so that the reader and the list must agree
        // in all three kinds.
        EXPECT_EQ(read->child(3)->state().selected, ListBox_SelectedRows(list) == std::vector{3});
        EXPECT_FALSE(read->child(1)->state().selected);
        Window_Destroy(list);
    }
}

TEST_F(ListTest, HundredThousandRows) {
    const Window list = MakeList(0, {});
    for (int row = 0; row < 100'000; ++row) ListBox_Add(list, u"Name " + ToUtf16(std::to_string(row)));
    // The exact search ignores case, too, and has to reach the very last row.
    EXPECT_EQ(ListBox_FindExact(list, u"name 99999"), 99'999);
    Press(list, VK_END);
    Serve();
    EXPECT_EQ(ListBox_GetSel(list), 99'999);
    // The view must have followed the selection to the end: at most 19 rows can then be left from
    // the top one on.
    EXPECT_GT(Window_SendMessage(list, LB_GETTOPINDEX), 99'980);
}

// ---- combo boxes ----

class ComboTest : public ControlTest {
  protected:
    Window MakeCombo(unsigned style) {
        const Window combo = Make("COMBOBOX", style | WS_VSCROLL);
        for (const auto row : {u"Single", u"Married", u"Marriage ended"}) Combo_Add(combo, row);
        told.clear();
        return combo;
    }
};

TEST_F(ComboTest, ListAlone) {
    const Window combo = MakeCombo(CBS_DROPDOWNLIST);
    EXPECT_EQ(Combo_GetSel(combo), -1);
    Combo_SetSel(combo, 1);
    EXPECT_EQ(Window_GetText(combo), u"Married");
    EXPECT_EQ(Combo_GetSel(combo), 1);
    EXPECT_EQ(Told(), "");
    Focus_Set(combo);
    // The codes that combo boxes tell here: 3 and 4 for focus gained and lost, 1 for a new
    // selection, 6 and 5 for typed text before and after it shows, 7 and 8 for the list opened and
    // closed.
    EXPECT_EQ(Told(), "7:3");
    Press(combo, VK_DOWN);
    EXPECT_EQ(Combo_GetSel(combo), 2);
    EXPECT_EQ(Told(), "7:1");
    Combo_SetSel(combo, -1);
    EXPECT_EQ(Window_GetText(combo), u"");
    Focus_Set(owner);
    EXPECT_EQ(Told(), "7:4");
}

TEST_F(ComboTest, TextFieldWithList) {
    const Window combo = MakeCombo(CBS_DROPDOWN);
    // The text field is a window of its own inside the combo box. Focus given to the combo box
    // goes on to it, so keys must be sent there.
    const Window edit = Window_Children(combo).at(0);
    Combo_SetSel(combo, 0);
    Focus_Set(combo);
    EXPECT_EQ(Focus_Get(), edit);
    EXPECT_EQ(Told(), "7:3");
    // Selects Single, so that the first letter typed replaces it.
    Edit_SelectAll(edit);
    Type(edit, u"Ma");
    EXPECT_EQ(Window_GetText(combo), u"Ma");
    EXPECT_EQ(Combo_GetSel(combo), -1);  // what was typed is no row
    EXPECT_EQ(Told(), "7:6 7:5 7:6 7:5");
    // Down looks for the row that begins with what was typed: "Ma" leads to Married in row 1, not
    // to the first row.
    Press(edit, VK_DOWN);
    EXPECT_EQ(Window_GetText(combo), u"Married");
    EXPECT_EQ(Combo_GetSel(combo), 1);
    EXPECT_EQ(Told(), "7:1");
    // The limit holds for typing only. A selected row and a text set by the program may be longer
    // than four letters.
    Window_SendMessage(combo, CB_LIMITTEXT, 4);
    Combo_SetSel(combo, 2);
    EXPECT_EQ(Window_GetText(combo), u"Marriage ended");
    Window_SetText(combo, u"Widowed");
    EXPECT_EQ(Window_GetText(edit), u"Widowed");
    EXPECT_EQ(Told(), "");
}

TEST_F(ComboTest, HeightIsThatOfTheOpenList) {
    const Window combo = MakeCombo(CBS_DROPDOWNLIST);
    Window_Move(combo, 10, 10, 150, 200);
    // The height of 200 given above is kept for the open list; closed, the box stays about one
    // line high.
    const int closed = Window_Rect(combo).height();
    EXPECT_GT(closed, 15);
    EXPECT_LT(closed, 40);
    Window_SendMessage(combo, CB_SHOWDROPDOWN, 1);
    EXPECT_EQ(Told(), "7:7");
    EXPECT_EQ(Window_SendMessage(combo, CB_GETDROPPEDSTATE), 1);
    Window_SendMessage(combo, CB_SHOWDROPDOWN, 0);
    EXPECT_EQ(Told(), "7:8");
}

// ---- buttons ----

using ButtonTest = ControlTest;

TEST_F(ButtonTest, MarksChangeByKind) {
    struct Case {
        unsigned style;
        std::vector<int> after_clicks;
    };
    // Plain check boxes and radio buttons leave their mark to the owner and stay at 0. The
    // automatic ones change it themselves: two states alternate, three go round as 1, 2, 0, and a
    // radio button stays marked when clicked again.
    for (const Case& c :
         {Case{BS_PUSHBUTTON, {0, 0}}, Case{BS_CHECKBOX, {0, 0}}, Case{BS_AUTOCHECKBOX, {1, 0, 1}},
          Case{BS_AUTO3STATE, {1, 2, 0}}, Case{BS_RADIOBUTTON, {0}}, Case{BS_AUTORADIOBUTTON, {1, 1}}}) {
        SCOPED_TRACE(c.style);
        const Window button = Make("BUTTON", c.style, u"&Mark");
        for (const int state : c.after_clicks) {
            Click(button, 5, 45);
            EXPECT_EQ(Button_GetCheck(button), state);
        }
        // The first click also brings the focus, told once as 6 before the clicks, which are told
        // as 0. Three clicks give "7:6 7:0 7:0 7:0".
        std::string clicks = "7:6";
        for (std::size_t i = 0; i < c.after_clicks.size(); ++i) clicks += " 7:0";
        EXPECT_EQ(Told(), clicks);
        Window_Destroy(button);
        told.clear();
    }
}

TEST_F(ButtonTest, OneRadioButtonOfAGroup) {
    std::vector<Window> radios;
    // WS_GROUP begins a group, so buttons 0 to 2 and 3 to 4 belong together. Clicking 2 takes the
    // mark from 1 but leaves the one on 4, in the other group.
    for (int i = 0; i < 5; ++i)
        radios.push_back(Make("BUTTON", BS_AUTORADIOBUTTON | (i == 0 || i == 3 ? unsigned{WS_GROUP} : 0u),
                              u"Choice", 20 + i));
    for (const int i : {1, 4, 2}) Window_SendMessage(radios[i], BM_CLICK);
    std::vector<int> marks;
    for (const Window radio : radios) marks.push_back(Button_GetCheck(radio));
    EXPECT_EQ(marks, (std::vector<int>{0, 0, 1, 0, 1}));
}

TEST_F(ButtonTest, TextBesideABoxWraps) {
    const Window check = Make(Label(Name::TextCheckClass), BS_AUTOCHECKBOX);
    TextCheck_SetHeight(check, 16);
    TextCheck_SetText(check, u"Born 1850 in Philadelphia & baptised there two weeks later");
    const Rect wrapped = Window_ClientRect(check);
    EXPECT_GT(wrapped.height(), 30);
    // The click is in the far lower corner of the wrapped text, so the whole text marks the box,
    // not only its first line.
    Click(check, wrapped.right - 3, wrapped.bottom - 3);
    EXPECT_EQ(Button_GetCheck(check), 1);
    TextCheck_SetText(check, u"");
    // Without text the height falls back to the one line of 16 that was set.
    EXPECT_EQ(Window_ClientRect(check).height(), 16);
}

TEST_F(ButtonTest, FlexibleTextTellsItsHeight) {
    const Window text =
        Make(Label(Name::FlexTextClass), 0, u"A text that is much too long for a single line of this width");
    const int high = FlexText_FitHeight(text);
    Window_Resize(text, 400, 20);
    // At 400 wide the text needs fewer lines, so the height asked for anew must be less than half
    // of that at the first width.
    EXPECT_GT(high, 2 * FlexText_FitHeight(text));
    FlexText_SetText(text, u"");
    EXPECT_TRUE(FlexText_FitRect(text).empty());
    // A click is told even when there is no text left to hit.
    Click(text, 3, 3);
    EXPECT_EQ(Told(), "7:2");
}

// ---- scroll bars ----

class ScrollTest : public ControlTest {
  protected:
    LResult Answer(unsigned message, WParam wParam, LParam lParam) override {
        // Both directions land in one list as code and position, in the order of arrival.
        if (message == WM_VSCROLL || message == WM_HSCROLL)
            scrolls.push_back({LoWord(wParam), HiWord(wParam)});
        // Answers only when the thumb is let go, not while it is dragged. SCROLL_POSITION says
        // that just the position counts, so the zeros for range and page change nothing.
        if (message == WM_VSCROLL && follow && LoWord(wParam) == SB_THUMBPOSITION)
            VKW_SetScrollInfo(follow, SB_CTL, HiWord(wParam), 0, 0, 0, SCROLL_POSITION);
        return ControlTest::Answer(message, wParam, lParam);
    }
    Window follow = nullptr;  // goes where its thumb was let go
    std::vector<std::pair<int, int>> scrolls;
};

TEST_F(ScrollTest, KeysAndWheelGoWhereTheyPoint) {
    const struct {
        unsigned style;
        std::vector<std::pair<int, int>> keys;
    } cases[] = {
        {SBS_VERT,
         {{VK_UP, SB_LINEUP},
          {VK_DOWN, SB_LINEDOWN},
          {VK_PRIOR, SB_PAGEUP},
          {VK_NEXT, SB_PAGEDOWN},
          {VK_HOME, SB_TOP},
          {VK_END, SB_BOTTOM}}},
        {SBS_HORZ, {{VK_LEFT, SB_LINEUP}, {VK_RIGHT, SB_LINEDOWN}, {VK_HOME, SB_TOP}, {VK_END, SB_BOTTOM}}}};
    for (const auto& [style, keys] : cases) {
        const Window bar = Make("SCROLLBAR", style);
        VKW_SetScrollInfo(bar, SB_CTL, 50, 0, 99, 10, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        for (const auto& [key, code] : keys) {
            scrolls.clear();
            Press(bar, key);
            // Each key sends its own code and then the end of scrolling. The position is 0,
            // because only the codes of the thumb carry one.
            EXPECT_EQ(scrolls, (std::vector<std::pair<int, int>>{{code, 0}, {SB_ENDSCROLL, 0}}))
                << style << ", " << key;
        }
        for (const int turned : {120, -120}) {
            scrolls.clear();
            // 120 is one notch of a wheel. It scrolls three lines, sent as three messages and
            // closed by a single end.
            QWheelEvent wheel({5, 5}, {5, 5}, {}, {0, turned}, Qt::NoButton, Qt::NoModifier,
                              Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(Widget_As<QWidget>(bar), &wheel);
            const std::pair line(turned > 0 ? int{SB_LINEUP} : int{SB_LINEDOWN}, 0);
            EXPECT_EQ(scrolls, (std::vector<std::pair<int, int>>{line, line, line, {SB_ENDSCROLL, 0}}));
        }
        Window_Destroy(bar);
    }
}

// Where the thumb is let go counts; without a new position from its owner it goes back.
TEST_F(ScrollTest, TheThumbGoesWhereItsOwnerSays) {
    const Window bar = Make("SCROLLBAR", SBS_VERT);
    VKW_SetScrollInfo(bar, SB_CTL, 50, 0, 99, 10, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    auto& thumb = *Widget_As<QScrollBar>(bar);
    for (const bool follows : {false, true}) {
        scrolls.clear();
        follow = follows ? bar : nullptr;
        // Plays a drag through the slider itself: pressed, moved to 60 and 70, and let go below.
        thumb.setSliderDown(true);
        for (const int to : {60, 70}) thumb.setSliderPosition(to);
        EXPECT_EQ(thumb.sliderPosition(), 70) << "it stays in the user's hand";
        thumb.setSliderDown(false);
        EXPECT_EQ(scrolls,
                  (std::vector<std::pair<int, int>>{
                      {SB_THUMBTRACK, 60}, {SB_THUMBTRACK, 70}, {SB_THUMBPOSITION, 70}, {SB_ENDSCROLL, 0}}));
        // Without an answer the thumb returns to 50, so the second round starts from the same
        // place. With one, the slider, its value and the position that the program reads must all
        // agree on 70.
        EXPECT_EQ(thumb.sliderPosition(), follows ? 70 : 50);
        EXPECT_EQ(thumb.value(), follows ? 70 : 50);
        EXPECT_EQ(ScrollBar_GetPosition(bar, SB_CTL), follows ? 70 : 50);
    }
    // A click into the groove goes on by a page, and an end by clicks is an end, too.
    scrolls.clear();
    // First the arrow at the lower end, then the one at the upper end; each click is a scroll of
    // its own with its own end.
    Click(bar, 5, 88);
    Click(bar, 5, 2);
    EXPECT_EQ(scrolls, (std::vector<std::pair<int, int>>{
                           {SB_LINEDOWN, 0}, {SB_ENDSCROLL, 0}, {SB_LINEUP, 0}, {SB_ENDSCROLL, 0}}));
}

TEST_F(ScrollTest, AsksBeforeItMoves) {
    const Window bar = Make("SCROLLBAR", SBS_VERT);
    // The last position is 99 - 4 + 1 = 96, where the page of four covers 96 to 99. Asking for 200
    // is therefore cut to 96.
    VKW_SetScrollInfo(bar, SB_CTL, 96, 1, 99, 4, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    EXPECT_EQ(ScrollBar_GetPosition(bar, SB_CTL), 96);
    VKW_SetScrollInfo(bar, SB_CTL, 200, 0, 0, 0, SCROLL_POSITION);
    EXPECT_EQ(ScrollBar_GetPosition(bar, SB_CTL), 96);  // four of 99 show: the last page begins there
    Press(bar, VK_UP);
    // The key only asks. As follow is null here, no one sets a new position and the bar stays
    // where it was.
    EXPECT_EQ(ScrollBar_GetPosition(bar, SB_CTL), 96);
    EXPECT_EQ(scrolls, (std::vector<std::pair<int, int>>{{SB_LINEUP, 0}, {SB_ENDSCROLL, 0}}));
}

}  // namespace
