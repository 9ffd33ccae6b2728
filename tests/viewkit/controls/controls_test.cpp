// The program's own controls, as a user types, clicks and picks in them.

#include <QAccessible>
#include <QWidget>

#include "driver/drive.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/images/image.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/internal/widget.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/controls/value_bar.h"
#include "viewkit/dialogs/pick_list_dialog.h"
#include "viewkit/frame/key_state.h"

namespace {

// The fixture stands in for the form that owns the controls. Each test makes a control in it,
// sends messages or plays driver steps, and compares what the owner was told. Told() hands back
// the notifications gathered so far as "id:code" and empties them, so each check sees just what
// happened since the last one.
class OwnControlsTest : public ControlTest {
  protected:
    // The base comes first, then the program's own window classes are registered, since Make can't
    // create a control of a class that isn't known yet.
    void SetUp() override {
        ControlTest::SetUp();
        ViewControls_Register();
    }
    // Messages that a control sends to its form arrive here. Key presses are noted in the order
    // they come. WM_NEXTDLGCTL carries the window to go to in wParam, and the focus is set there
    // as a real dialog would do it.
    LResult Answer(unsigned message, WParam wParam, LParam lParam) override {
        if (message == WM_KEYDOWN) asked.push_back(static_cast<int>(wParam));
        if (message == WM_NEXTDLGCTL) Focus_Set(reinterpret_cast<Window>(wParam));
        return message == WM_KEYDOWN && form_takes_keys ? 1 : ControlTest::Answer(message, wParam, lParam);
    }
    // At the pace of a held button, until the condition holds.
    template <typename Done>
    void WaitFor(Done done) {
        // The loop gives up after ten seconds, so a condition that never comes true makes the next
        // expectation fail and doesn't hang the run.
        for (const auto start = std::chrono::steady_clock::now();
             !done() && std::chrono::steady_clock::now() - start < std::chrono::seconds(10);)
            Serve();
    }
    // Virtual key codes; nothing empties the list during a test, so a comparison covers every key
    // that has reached the form since the start.
    std::vector<int> asked;
    bool form_takes_keys = false;
};

// The same text is read once as a whole number from 2 to 40 and once as a real one from 0.5 to 40.
// Leading zeros don't make a number octal (010 is 10), a comma serves as the decimal point, and a
// unit behind the number is passed over. What isn't a number, or is too small, becomes the lowest
// allowed; twenty nines become the highest.
TEST_F(OwnControlsTest, SpinEditReadsWhatPeopleType) {
    const Window edit = Make(Label(16), WS_BORDER);
    const struct {
        std::u16string_view typed;
        int whole;
        double real;
    } rows[] = {
        {u"08", 8, 8},
        {u"010", 10, 10},
        {u"0x1F", 2, 0.5},
        {u"abc", 2, 0.5},
        {u"", 2, 0.5},
        {u"3,25", 3, 3.25},
        {u"3.25 cm", 3, 3.25},
        {u" 7", 7, 7},
        {u"-4", 2, 0.5},
        {u"nan", 2, 0.5},
        {u"99999999999999999999", 40, 40},
    };
    for (const auto& row : rows) {
        // Each row starts from 5 again. As no row expects 5, an old value that was left standing
        // can't pass for the one read from the text.
        SpinEdit_SetInt(edit, 5, 1, 2, 40, 30);
        Edit_SelectAll(edit);
        Edit_ReplaceSel(edit, row.typed);
        EXPECT_EQ(SpinEdit_GetInt(edit), row.whole) << ToUtf8(row.typed);
        SpinEdit_SetReal(edit, 5, 0.25, 0.5, 40, 30);
        Edit_SelectAll(edit);
        Edit_ReplaceSel(edit, row.typed);
        EXPECT_DOUBLE_EQ(SpinEdit_GetReal(edit), row.real) << ToUtf8(row.typed);
    }
}

// Both numbers lie beyond 32 bits, so a value squeezed through an int on its way would show. The
// first step gives 4999999993 + 5 = 4999999998; the second would give 5000000003 and is held at
// the maximum.
TEST_F(OwnControlsTest, SpinEditTakesLongNumbersAndStopsAtTheEnd) {
    const Window edit = Make(Label(16), WS_BORDER);
    SpinEdit_SetLong(edit, 4'999'999'993, 5, 3, 5'000'000'000, 10);
    Press(edit, VK_UP);
    EXPECT_EQ(SpinEdit_GetLong(edit), 4'999'999'998);
    Press(edit, VK_UP);
    EXPECT_EQ(Window_GetText(edit), u"5000000000");
    // An empty field reads as the minimum, which is 3 here, and not as 0.
    SpinEdit_Clear(edit);
    EXPECT_EQ(SpinEdit_GetLong(edit), 3);
}

TEST_F(OwnControlsTest, SpinEditSteps) {
    const Window edit = Make(Label(16), WS_BORDER);
    SpinEdit_SetInt(edit, 7, 5, 0, 20, 2);
    Focus_Set(edit);
    // Setting the number and the focus may have told the owner something already; that is dropped,
    // so that the step alone is checked below.
    told.clear();
    Press(edit, VK_UP);
    EXPECT_EQ(Window_GetText(edit), u"12");
    EXPECT_TRUE(Edit_IsModified(edit));
    // 0x400 is EN_UPDATE and 0x300 is EN_CHANGE: a step by key tells the owner the same as typing
    // does, and in the same order.
    EXPECT_EQ(Told(), "7:0x400 7:0x300");
    // From 12 the steps lead to 17, then to 20 in place of 22, and the third changes nothing.
    for (int i = 0; i < 3; ++i) Press(edit, VK_UP);
    EXPECT_EQ(SpinEdit_GetInt(edit), 20);
    // The 9 takes the place of the whole 20, so the click on the lower arrow counts down from
    // there: 9 - 5 = 4.
    Type(edit, u"9");
    const std::vector<Window> arrows = Window_Children(edit);
    ASSERT_EQ(arrows.size(), 2u);
    Click(arrows[1], 2, 2);
    EXPECT_EQ(SpinEdit_GetInt(edit), 4);
    // A click on an arrow must leave the focus in the field, or the user couldn't go on typing.
    EXPECT_EQ(Focus_Get(), edit);
    // Page Down isn't a step, so it is passed to the form. The list holds nothing else: the Up
    // keys before it were used up by the field itself.
    Press(edit, VK_NEXT);
    EXPECT_EQ(asked, std::vector<int>{VK_NEXT});

    // In binary, 0.1 + 0.05 comes out slightly above 0.15; the text must not show that remainder.
    SpinEdit_SetReal(edit, 0.1, 0.05, 0, 1, 5);
    Press(edit, VK_UP);
    EXPECT_EQ(Window_GetText(edit), u"0.15");
    // The arrows are windows of their own, so they have to be disabled along with the field.
    Window_Enable(edit, false);
    EXPECT_FALSE(Window_IsEnabled(arrows[0]));
}

TEST_F(OwnControlsTest, ComboBoxCompletesWhileTheTextGrows) {
    const Window combo = Make(Label(12), CBS_DROPDOWN);
    // Three hundred letters, so that a completion cut off at some shorter length is noticed.
    const std::u16string long_name(300, u'z');
    for (const std::u16string_view name :
         {std::u16string_view(u"Anna"), std::u16string_view(u"Annabelle"), std::u16string_view(long_name)})
        Combo_Add(combo, name);
    const Window edit = Window_Children(combo).at(0);
    Focus_Set(edit);
    std::u16string heard;
    // The text is read while the notification is being handled. A listener must find the completed
    // name there, not the two letters typed so far.
    react = [&](int, int notification) {
        if (notification == CBN_EDITCHANGE) heard = Window_GetText(combo);
    };
    // Two entries begin this way; the first, Anna, is proposed. Its spelling replaces the typed
    // one, which is why "An" with a capital is left once the proposal is deleted.
    Type(edit, u"an");
    EXPECT_EQ(Window_GetText(combo), u"Anna");
    EXPECT_EQ(heard, u"Anna");
    Type(edit, u"<");  // the proposal goes, and stays away
    EXPECT_EQ(Window_GetText(combo), u"An");
    Type(edit, u"<<");
    EXPECT_EQ(Window_GetText(combo), u"");
    Type(edit, u"z");
    EXPECT_EQ(Window_GetText(combo), long_name);
    // The proposed rest is selected, so the x replaces all of it. No entry begins with "zx", and
    // the text stays as typed.
    Type(edit, u"x");
    EXPECT_EQ(Window_GetText(combo), u"zx");
}

// A repeating button tells its owner again and again while it is held, so the number of clicks
// depends on time. The test waits for a count and never for a fixed period.
TEST_F(OwnControlsTest, HeldButtonRepeats) {
    const Window button = Make(Label(23), BMB_REPEAT, u"VKWBmpSpinUp");
    Click(button, 5, 5);
    EXPECT_EQ(Told(), "7:0");  // a quick click counts once
    const auto hold = [&] { Window_SendMessage(button, WM_LBUTTONDOWN, MK_LBUTTON, MakeLong(5, 5)); };
    hold();
    WaitFor([&] { return told.size() == 3; });
    // Letting go after repeats must not add another click: there are three before it and three
    // after it.
    Window_SendMessage(button, WM_LBUTTONUP, 0, MakeLong(5, 5));
    EXPECT_EQ(Told(), "7:0 7:0 7:0");

    // Something takes the mouse away while it is held: no endless clicks, and buttons still work.
    hold();
    // The capture is lost right after the press, before any repeat. The button has to notice by
    // itself, as no WM_LBUTTONUP will follow.
    Capture_Release();
    // 4 is BST_PUSHED. Waiting for it to go shows that the button has come up again, not just that
    // it has fallen silent.
    WaitFor([&] { return !(Window_SendMessage(button, BM_GETSTATE) & 4); });
    EXPECT_EQ(Told(), "");
    const Window other = Make(Label(23), BMB_CHECK, u"VKWBmpFind", 8);
    Click(other, 5, 5);
    EXPECT_EQ(Told(), "8:0");
    // A check mark is kept by a button with BMB_CHECK alone; the repeating button ignores the call
    // and goes on reporting 0.
    Button_SetCheck(other, 1);
    Button_SetCheck(button, 1);
    EXPECT_EQ(Button_GetCheck(other), 1);
    EXPECT_EQ(Button_GetCheck(button), 0);
}

// A screen reader says whether it is down, and presses it.
TEST_F(OwnControlsTest, ScreenReadersPressDrawnButtons) {
    const Window button = Make(Label(23), BMB_CHECK, u"VKWBmpFind");
    QAccessibleInterface* read = QAccessible::queryAccessibleInterface(Widget_As<QWidget>(button));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->role(), QAccessible::Button);
    EXPECT_FALSE(read->state().checked);
    // The same interface object is asked before and after, so the state must be read from the
    // button each time and not be kept from the first query.
    Button_SetCheck(button, 1);
    EXPECT_TRUE(read->state().checked);
    ASSERT_TRUE(read->actionInterface()->actionNames().contains(QAccessibleActionInterface::pressAction()));
    for (const bool enabled : {true, false}) {
        Window_Enable(button, enabled);
        // The click arrives only when Serve runs the event loop. A press that is told inside
        // doAction would keep the screen reader waiting for as long as the owner's answer takes,
        // for example while a dialog is open.
        read->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
        EXPECT_EQ(Told(), "");
        Serve();
        EXPECT_EQ(Told(), enabled ? "7:0" : "");
    }
}

TEST_F(OwnControlsTest, SpaceAndTheMousePressAButtonWhereTheyAreLetGo) {
    const Window button = Make(Label(23), 0, u"VKWBmpFind");
    // Positions are relative to the button and reach it even from outside, as they do while it
    // holds the mouse. An x of 500 lies beyond its right edge.
    const auto send = [&](unsigned message, int x) {
        Window_SendMessage(button, message, MK_LBUTTON, MakeLong(x, 5));
    };
    send(WM_LBUTTONDOWN, 5);
    send(WM_MOUSEMOVE, 500);  // beside it, and back
    // While the mouse is beside it, the held button is shown as up; coming back pushes it down
    // again, and letting go there still counts.
    EXPECT_EQ(Window_SendMessage(button, BM_GETSTATE), 0);
    send(WM_MOUSEMOVE, 5);
    send(WM_LBUTTONUP, 5);
    EXPECT_EQ(Told(), "7:0");
    send(WM_LBUTTONDOWN, 5);
    send(WM_MOUSEMOVE, 500);
    // Let go outside, the press is called off and the owner hears nothing.
    send(WM_LBUTTONUP, 500);
    EXPECT_EQ(Told(), "");
    Press(button, VK_SPACE);
    EXPECT_EQ(Told(), "7:0");
    // Return isn't a press for this button, unlike Space.
    Press(button, VK_RETURN);
    EXPECT_EQ(Told(), "");
}

// The program's own small pictures are doubled on a large button, the user's photos never.
TEST_F(OwnControlsTest, AButtonIsPaintedAnewWhenTheFocusComesAndGoes) {
    const Window button = Make(Label(23), 0, u"VKWBmpFind"), other = Make(Label(23), 0, u"VKWBmpFind", 8);
    // A window procedure is a plain function, so the lambda can't capture anything; what it needs
    // has to be static.
    static WindowProc own;
    static int painted;
    // Every message is handed on to the button's own procedure, so it behaves as before while its
    // paint messages are counted.
    own = Window_SetProcedure(button, [](Window window, unsigned message, WParam w, LParam l) {
        painted += message == WM_PAINT;
        return Window_CallProcedure(own, window, message, w, l);
    });
    // The other button has the focus at first, so that in the loop the first round brings the
    // focus to the watched button and the second takes it away.
    Focus_Set(other);
    for (const Window next : {button, other}) {
        // Paints still waiting from before are worked off first; otherwise they would be counted
        // as caused by the change of focus.
        Serve();
        painted = 0;
        Focus_Set(next);
        Serve();
        EXPECT_GT(painted, 0);
    }
}

TEST_F(OwnControlsTest, AColourThatTheListLacksIsNoneOfIts) {
    const Window list = Make(Label(Name::ComboBoxClass), CBS_DROPDOWNLIST);
    ColorList_Fill(list, false);
    ColorList_Select(list, 0xFFFFFF);
    EXPECT_EQ(Combo_GetData(list, Combo_GetSel(list)), 0xFFFFFF);
    // White was selected just before. A colour without a row must clear the selection, or the list
    // would go on showing white as the answer.
    ColorList_Select(list, 0x123456);
    EXPECT_EQ(Combo_GetSel(list), -1);
}

TEST_F(OwnControlsTest, APhotoOnAButtonKeepsItsSize) {
    // Pure red marks the photo. Doubled it would fill 60 pixels of the middle line, and a smoothed
    // or shrunken one would not give 30 either.
    const BitmapRef photo = Bitmap_Create(30, 30);
    G32_FillRect(BitmapDevice(photo), {0, 0, 30, 30}, Brush_Create(Color_FromRGB(255, 0, 0)));
    const Window button = Make(Label(23), 0, u"VKWBmpFind");
    BmButton_SetPicture(button, photo);
    Window_Update(button);
    const QImage image = Window_Surface(button)->image();
    int red = 0;
    for (int x = 0; x < image.width(); ++x) red += image.pixel(x, image.height() / 2) == qRgb(255, 0, 0);
    EXPECT_EQ(red, 30);
}

// A scroll bar counts from 0, the value from its minimum, so the position is value - minimum: 95
// stands at 195 in a bar from 0 to 200.
TEST_F(OwnControlsTest, ABarSetsTheNumberBesideIt) {
    Dialog_ReadTemplate("Bar", "dialog 100 x 30 \"Bar\"\nhscroll 101 5 5 80 10\ntext 102 5 18 40 9 \"\"");
    const Window dialog = VkwDlg_Create("Bar", owner, nullptr);
    ValueBar bar{.control = 101, .number = 102, .minimum = -100, .maximum = 100, .value = 95};
    EXPECT_TRUE(bar.Follow(dialog, WM_INITDIALOG, 0));
    EXPECT_EQ(Dialog_GetItemText(dialog, 102), u"95");
    const struct {
        int code, thumb, value;
    } cases[] = {{SB_PAGEDOWN, 0, 100}, {SB_LINEUP, 0, 99},       {SB_PAGEUP, 0, 89},
                 {SB_LINEDOWN, 0, 90},  {SB_THUMBTRACK, 20, -80}, {SB_THUMBPOSITION, 0, -100},
                 {SB_PAGEUP, 0, -100},  {SB_ENDSCROLL, 0, -100}};
    for (const auto& c : cases) {
        // The code travels in the low half of wParam and the thumb's position in the high half, as
        // Windows packs WM_HSCROLL.
        EXPECT_TRUE(bar.Follow(dialog, WM_HSCROLL, MakeLong(c.code, c.thumb)));
        EXPECT_EQ(bar.value, c.value) << c.code;
        EXPECT_EQ(Dialog_GetItemText(dialog, 102), ToUtf16(std::to_string(c.value)));
        EXPECT_EQ(ScrollBar_GetPosition(Dialog_Item(dialog, 101), SB_CTL), c.value + 100);
    }
    Window_Destroy(dialog);
}

TEST_F(OwnControlsTest, ADoubleClickOnAPreviewIsTold) {
    const Window preview = Make("VKWClassPicturePreview", 0);
    Window_SendMessage(preview, WM_LBUTTONDBLCLK, MK_LBUTTON, MakeLong(5, 5));
    // 1 is STN_DBLCLK, the code by which a static control reports a double click.
    EXPECT_EQ(Told(), "7:1");
}

TEST_F(OwnControlsTest, ANoFocusButtonGivesTheFocusBack) {
    const Window button = Make(Label(32), 0, u"Go"), edit = Make("EDIT", 0, {}, 8);
    Focus_Set(edit);
    // Throws away what setting the focus has told, so that only the click is searched for.
    Told();
    Click(button, 5, 5);
    EXPECT_NE(Told().find("7:0"), std::string::npos);
    // The press is searched for and not compared as a whole, since the moving focus may tell
    // things of its own. What counts is that the button doesn't keep the focus.
    EXPECT_NE(Focus_Get(), button);
}

TEST_F(OwnControlsTest, KeyButtonAsksItsFormFirst) {
    const Window button = Make(Label(33), 0, u"Go");
    Focus_Set(button);
    Press(button, VK_LEFT);
    Press(button, VK_TAB);
    // Arrows and Tab are offered to the form before the button uses them. The form declines here,
    // and the Space played below still presses the button.
    EXPECT_EQ(asked, (std::vector<int>{VK_LEFT, VK_TAB}));
    Drive_Play("key Space");
    Drive_Finish();
    EXPECT_NE(Told().find("7:0"), std::string::npos);
}

// With insert mode off, a typed letter replaces the one behind the caret. EditKeys_Overtype does
// this by selecting that letter before the new one comes in, so the checks look at the selection
// it leaves.
TEST_F(OwnControlsTest, OvertypeReplacesLettersAlone) {
    const Window edit = Make(Label(16), 0);
    // In UTF-16 units a is 0, b 1, the line break 2 and 3, c with its accent 4 and 5, d 6, and the
    // last letter, a surrogate pair, 7 and 8. The calls below only select, so these positions hold
    // for all of them.
    const Window lines = Make(Label(40), ES_MULTILINE, u"ab\r\nc\u0301d\U00020BB7", 8);
    Key_InstallHook();
    const auto press_insert = [&] {
        Focus_Set(edit);
        Drive_Play("key Ins");
        Drive_Finish();
    };
    press_insert();
    ASSERT_FALSE(Key_IsInsertMode());
    SpinEdit_SetInt(edit, 123, 1, 0, 9999, 4);
    Edit_SetSel(edit, 1, 1);
    Type(edit, u"9");
    EXPECT_EQ(Window_GetText(edit), u"193");
    // At the end of the text nothing is left to replace, and the 5 is simply added.
    Edit_SetSel(edit, 3, 3);
    Type(edit, u"5");
    EXPECT_EQ(Window_GetText(edit), u"1935");
    const auto overtype = [&](int at, char16_t c) {
        Edit_SetSel(lines, at, at);
        EditKeys_Overtype(lines, c);
        return Edit_GetSel(lines);
    };
    EXPECT_EQ(overtype(0, u'x'), (TextRange{0, 1}));
    EXPECT_EQ(overtype(2, u'x'), (TextRange{2, 2}));  // at a line end
    EXPECT_EQ(overtype(0, 27), (TextRange{0, 0}));    // Esc
    EXPECT_EQ(overtype(4, u'x'), (TextRange{4, 6}));  // a letter with its accent
    // 0xD842 is the first half of a letter typed in two messages. It selects both halves of the
    // old letter; the second half must then select nothing, or it would overwrite the next letter
    // too.
    EXPECT_EQ(overtype(7, 0xD842), (TextRange{7, 9}));
    EXPECT_EQ(overtype(7, 0xDFB7), (TextRange{7, 7}));  // the second half of what is typed
    // Insert mode belongs to the whole program, so it is switched back for later tests, and before
    // the hook goes, which has to see the key.
    press_insert();
    Key_RemoveHook();
}

TEST_F(OwnControlsTest, EnterGoesOnFromWhereItIs) {
    // Label(8) becomes a bare class that does nothing of its own, so the moves seen here come from
    // FormNav_MoveFocus alone.
    RegisterClass({.name = Label(8), .procedure = Window_DefProc});
    const Window first = Make(Label(8), 0), button = Make(Label(43), 0, u"More"), second = Make(Label(8), 0),
                 last = Make(Label(8), 0);
    // The starting field is handed over and needn't have the focus. With true as the last argument
    // the focus has moved by the time the call returns.
    const auto after = [&](Window current) {
        FormNav_MoveFocus(owner, current, FormMove::After, true);
        return Focus_Get();
    };
    // The button between the two fields is passed over, yet one can go on from it; after the last
    // field it starts again at the first.
    EXPECT_EQ(after(first), second);
    EXPECT_EQ(after(button), second);
    EXPECT_EQ(after(second), last);
    EXPECT_EQ(after(last), first);
}

// Fields in three rows; the last row's begins further right.
TEST_F(OwnControlsTest, ArrowsLeadToTheNearestFieldAboveOrBelow) {
    RegisterClass({.name = Label(8), .procedure = Window_DefProc});
    // Each field is 50 wide and 20 high. The fifth begins at 70, which is 30 from the right column
    // and 60 from the left, so going up from it leads to field 3.
    const Point places[] = {{10, 10}, {100, 10}, {10, 40}, {100, 40}, {70, 70}};
    std::vector<Window> fields;
    for (const Point at : places) {
        fields.push_back(Make(Label(8), 0));
        Window_Move(fields.back(), at.x, at.y, 50, 20);
    }
    // At the edges the order of the fields decides, not the distance: from field 4 Below leads to
    // 0, though 1 is nearer across, and from 0 Above leads to 4.
    const struct {
        int from;
        FormMove move;
        int to;
    } cases[] = {{0, FormMove::Below, 2}, {1, FormMove::Below, 3}, {2, FormMove::Below, 4},
                 {3, FormMove::Below, 4}, {4, FormMove::Above, 3}, {3, FormMove::Above, 1},
                 {0, FormMove::Above, 4}, {4, FormMove::Below, 0}, {2, FormMove::First, 0},
                 {2, FormMove::Last, 4}};
    for (const bool at_once : {true, false}) {
        for (const auto& c : cases) {
            Focus_Set(fields[c.from]);
            FormNav_MoveFocus(owner, fields[c.from], c.move, at_once);
            // A move that isn't made at once leaves the focus where it is until Serve works off
            // the queue; both ways must end at the same field.
            EXPECT_EQ(Focus_Get() == fields[c.from], !at_once);
            Serve();
            EXPECT_EQ(Focus_Get(), fields[c.to]) << c.from << ", " << int(c.move);
        }
    }
}

// With other modifiers they select text, or are somebody else's.
TEST_F(OwnControlsTest, WhichKeysLeadToAnotherField) {
    RegisterClass({.name = Label(9),
                   .procedure = [](Window window, unsigned message, WParam key, LParam details) -> LResult {
                       if (message == WM_KEYDOWN)
                           return FormNav_HandleKey(Window_Parent(window), window, static_cast<int>(key),
                                                    true);
                       return Window_DefProc(window, message, key, details);
                   }});
    std::vector<Window> fields;
    for (int row = 0; row < 5; ++row) {
        fields.push_back(Make(Label(9), 0));
        Window_Move(fields.back(), 10, 10 + 30 * row, 50, 20);
    }
    // Each key is played with the focus in field 2, the middle of five, so a 2 here means that the
    // key leads nowhere. Home and End need Ctrl, since alone they move the caret within a text.
    const std::pair<const char*, int> cases[] = {{"Enter", 3}, {"Shift+Enter", 2}, {"Ctrl+Enter", 2},
                                                 {"Up", 1},    {"Shift+Up", 2},    {"Ctrl+Up", 2},
                                                 {"Down", 3},  {"Shift+Down", 2},  {"Ctrl+Down", 2},
                                                 {"Home", 2},  {"Ctrl+Home", 0},   {"Ctrl+Shift+Home", 2},
                                                 {"End", 2},   {"Ctrl+End", 4},    {"Ctrl+Shift+End", 2}};
    for (const auto& [key, to] : cases) {
        Focus_Set(fields[2]);
        Drive_Play("key " + std::string(key));
        Drive_Finish();
        // The focus is turned into its place in the list; were it on none of the fields, the
        // result would be 5, which no case expects.
        EXPECT_EQ(std::ranges::find(fields, Focus_Get()) - fields.begin(), to) << key;
    }
}

// It divides a form from side to side.
TEST_F(OwnControlsTest, ALineIsDrawnAllAlong) {
    const Window line = Make("VKWClassLine", 0);
    Window_Resize(line, 90, 3);
    Window_Update(line);
    const QImage& image = Window_Surface(line)->image();
    // The outermost columns are left out. In each other column the darkest of the three pixels
    // counts, so it doesn't matter in which row the line runs.
    for (int x = 1; x < 89; ++x) {
        int darkest = 255;
        for (int y = 0; y < 3; ++y) darkest = std::min(darkest, qGray(image.pixel(x, y)));
        ASSERT_LT(darkest, 200) << x;
    }
}

TEST_F(OwnControlsTest, ColorsAreFoundByValue) {
    const Window combo = Make(Label(41), CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS);
    ColorList_Fill(combo, true);
    EXPECT_EQ(Combo_Count(combo), 41);
    ColorList_Select(combo, Color_FromRGB(0, 128, 128));
    EXPECT_EQ(ColorList_NameOf(static_cast<ColorRef>(Combo_GetData(combo, Combo_GetSel(combo)))), u"Teal");
    // NO_COLOR has a row of its own at the top, so 0 is a real find here; a colour that isn't
    // found gives -1.
    ColorList_Select(combo, NO_COLOR);
    EXPECT_EQ(Combo_GetSel(combo), 0);
    EXPECT_EQ(ColorList_NameOf(12345), u"Unknown Color");

    // Each row shows its colour beside the name.
    for (const ColorRef color : {Color_FromRGB(0, 128, 128), Color_FromRGB(255, 0, 0)}) {
        const PicImage row = Image_Draw({200, 20}, [&](Device device) {
            ColorList_DrawItem(
                {.row = 1, .device = device, .rect = {0, 0, 200, 20}, .data = static_cast<LParam>(color)});
        });
        EXPECT_EQ(Image_GetPixel(row, {12, 10}) & 0xFFFFFF, color);
        int written = 0;
        // Counting begins at 40, to the right of the colour field: teal has no red, and its low
        // byte of 0 would count as dark writing.
        for (int x = 40; x < 200; ++x) written += (Image_GetPixel(row, {x, 10}) & 0xFF) < 100;
        EXPECT_GT(written, 3);
    }
}

// The numbers are joined without a gap, which is readable only while each has one digit, as 0 to 3
// have here.
std::string Ids(const std::vector<PickListDlg::Item>& items) {
    std::string all;
    for (const PickListDlg::Item& item : items) all += std::to_string(item.id);
    return all;
}

TEST_F(OwnControlsTest, PicksFromAList) {
    PickListDlg list{.title = u"Categories", .available_caption = u"All", .chosen_caption = u"Shown"};
    // The id is the length of the list before the item is added: Wills 0, Census 1, Letters 2,
    // Maps 3.
    for (const auto name : {u"Wills", u"Census", u"Letters", u"Maps"})
        list.available.push_back({int(list.available.size()), name});
    list.chosen = {list.available[3]};
    // The steps are queued first because PickListDlg_Run doesn't return before the dialog is
    // closed. The list is kept between runs, so each starts with what the last one confirmed.
    const auto run = [&](const std::string& steps) {
        Drive_Play(steps);
        const bool confirmed = PickListDlg_Run(owner, list);
        Drive_Finish();
        return confirmed;
    };
    EXPECT_FALSE(run("click #105\nclick Cancel"));
    EXPECT_EQ(Ids(list.chosen), "3");
    // Shown by text: Census, Letters, Maps, Wills. The next row is selected after each, ready to be added.
    EXPECT_TRUE(run("choose #1002 \"Letters\"\nclick #104\nclick #104\nclick #104\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "320");
    // #105 takes over all the items; then Letters and Maps are removed, which leaves 0 and 1.
    EXPECT_TRUE(run("click #105\nchoose #1004 \"Letters\"\nclick #107\nclick #107\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "01");
    EXPECT_TRUE(run("click #105\nchoose #1004 \"Wills\"\nclick #107\nclick #107\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "13");
    // From the last row on the selection goes up.
    EXPECT_TRUE(run("click #105\nchoose #1004 \"Wills\"\nclick #107\nclick #107\nclick OK"));
    EXPECT_EQ(list.chosen.size(), 2u);
    EXPECT_TRUE(run("click #108\nchoose #1002 \"Maps\"\nclick #104\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "3");
    // A double click does the same, and what is selected in one list isn't in the other.
    EXPECT_TRUE(
        run("expect Categories\nclick #108\ndouble Census\nchoose #1004 Census\nclick #104\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "1");
    // The double click lands on the first chosen row and takes it out again.
    EXPECT_TRUE(run("double #1004 at 10,8\nclick OK"));
    EXPECT_EQ(Ids(list.chosen), "");
}

}  // namespace
