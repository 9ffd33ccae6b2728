// What keys, the mouse and commands do in a view of a family file.

#include <QCursor>

#include "driver/drive.h"
#include "model/people/attachment_list.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/windows/application.h"
#include "storage/objects/attachment.h"
#include "storage/styles/view_type.h"
#include "viewkit/family_view.h"
#include "viewkit/view/view_commands.h"

namespace {

// Drives an open view through window messages, played keys and commands, and checks what becomes
// of the view, its file and its surroundings. Message boxes are answered from a member that a test
// may change between two commands, and their texts are collected. Services and callbacks are
// replaced by recorders, so a test sees what was asked for without the real work being done. What
// a test prepares in the style or in the pages before opening is there when the view is first
// built; posted messages have to be served before results are read.
class ViewActions : public FamilyView {
  protected:
    // The answer is looked up when a box appears, not when this is installed, so a test can agree
    // to one question and refuse the next.
    ViewActions() {
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            told.push_back(ToUtf8(text));
            return answer;
        });
    }
    // The installed function holds a pointer to this object and must not outlive it.
    ~ViewActions() override { MsgBox_SetAnswer({}); }

    // When the button comes up it is no longer held, so that message carries no keys whatever the
    // caller passed.
    void Mouse(unsigned message, Point pixel, int keys = MK_LBUTTON) {
        Window_SendMessage(view.window, message, message == WM_LBUTTONUP ? 0 : keys,
                           MakeLong(pixel.x, pixel.y));
    }
    // The result holds for the present zoom and scroll position only; after either changes it has
    // to be asked for again.
    Point Middle(int box) {
        const Rect place =
            View_RectToDevice(view, {.rect = view.boxes[box].place, .page = view.boxes[box].page});
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }
    int answer = IDOK;
    std::vector<std::string> told;
};

TEST_F(ViewActions, OnlyBoxesOfCustomTreesMove) {
    // The first two stand for no text at all: with moves a drop is expected, with no_boxes nothing
    // happens. Larger values are the numbers of the texts that tell why the box stays.
    constexpr int moves = 0, no_boxes = 1, not_in_format = 6690, not_at_all = 6689;
    const struct {
        int type;
        StyleKey key;
        std::uint32_t value;
        int text;
    } cases[] = {{AncestorTree, Opt::TreeFormat, 1, moves},
                 {AncestorTree, Opt::TreeFormat, 0, not_in_format},
                 {AncestorTree, Opt::TreeFormat, 2, not_in_format},
                 {DescendantTree, Opt::DescendantBook, 0, moves},
                 {DescendantTree, Opt::DescendantBook, 1, not_in_format},
                 {AncestorFan, Opt::TreeFormat, 1, not_at_all},
                 {HourglassTree, Opt::TreeFormat, 1, not_at_all},
                 {VerticalTree, Opt::TreeFormat, 1, not_at_all},
                 {AllInOneTree, Opt::TreeFormat, 1, not_at_all},
                 {TimelineView, Opt::TreeFormat, 1, no_boxes},
                 {OutlineTree, Opt::TreeFormat, 1, no_boxes}};
    for (const auto& c : cases) {
        Open(c.type);
        // The view is open already, so the drag has to go by the style as it is now, not as it was
        // when the view was built.
        Style_SetValue(File(), view.style, c.key, c.value);
        const Point from = Middle(0);
        Mouse(WM_LBUTTONDOWN, from);
        // Twenty pixels are well beyond the few that still count as a click.
        Mouse(WM_MOUSEMOVE, {from.x + 20, from.y});
        Mouse(WM_LBUTTONUP, {from.x + 20, from.y});
        // Reading and resetting in one step gives the next case a count and a list that start
        // empty.
        EXPECT_EQ(std::exchange(view.drops, 0), c.text == moves) << c.type << ", " << c.value;
        EXPECT_EQ(std::exchange(told, {}),
                  c.text > no_boxes ? std::vector{ToUtf8(String_Load(c.text))} : std::vector<std::string>())
            << c.type << ", " << c.value;
        // A refused drag has to let go of the mouse just as a finished one does.
        EXPECT_EQ(Capture_Get(), nullptr);
        // The next case opens the same view object again, so its window goes first, and box 0
        // returns to the place that a successful drop took it from.
        Window_Destroy(view.window);
        view.boxes[0].place = {0, 0, 1800, 500};
    }
    constexpr int not_in_books = 6691;
    Open(AncestorTree);
    // Being in a book is a reason of its own, with its own text, and it is told while the mouse
    // still moves, before the button comes up.
    view.book_item = true;
    Mouse(WM_LBUTTONDOWN, Middle(0));
    Mouse(WM_MOUSEMOVE, {Middle(0).x + 20, Middle(0).y});
    EXPECT_EQ(told, std::vector{ToUtf8(String_Load(not_in_books))});
}

TEST_F(ViewActions, ABoxAtTheBorderTakesTheViewAlong) {
    Open(AncestorTree);
    Style_SetValue(File(), view.style, Opt::TreeFormat, 1);
    // Away from the upper left corner, so that there is room to scroll to all four sides.
    View_SetScrollPos(view, {10000, 30000});
    const Rect client = Window_ClientRect(view.window);
    const Point middle{client.width() / 2, client.height() / 2};
    // Three pixels outside the window on one side and in the middle of the other direction, so
    // that one axis alone should move.
    const struct {
        Point to;
        int across, down;
    } cases[] = {{{client.right + 3, middle.y}, 1, 0},
                 {{-3, middle.y}, -1, 0},
                 {{middle.x, client.bottom + 3}, 0, 1},
                 {{middle.x, -3}, 0, -1}};
    for (const auto& c : cases) {
        view.boxes = {{{0, 0, 90'000, 90'000}, 0, u"Anna"}};  // wherever it is pressed
        const ScrollPosition before = View_GetScrollPos(view);
        const Point screen = Window_ToScreen(view.window, c.to);
        // The real pointer goes there as well, and what that sets off is served before the button
        // is pressed, so it does not mix with the drag.
        QCursor::setPos(screen.x, screen.y);
        ServeMessages();
        Mouse(WM_LBUTTONDOWN, middle);
        Mouse(WM_MOUSEMOVE, c.to);
        const auto moved = [&] {
            return View_GetScrollPos(view).x != before.x || View_GetScrollPos(view).y != before.y;
        };
        // The scrolling may come with a later message instead of the mouse move itself, so
        // messages are handled until the position differs. If nothing scrolled, this would go on
        // waiting.
        for (Message message; !moved() && Message_Get(message);) Message_Process(message);
        const ScrollPosition now = View_GetScrollPos(view);
        // How far it went depends on when the loop stopped; the direction does not.
        const auto sign = [](std::int64_t way) { return way > 0 ? 1 : way < 0 ? -1 : 0; };
        EXPECT_EQ(sign(now.x - before.x), c.across);
        EXPECT_EQ(sign(now.y - before.y), c.down);
        Mouse(WM_LBUTTONUP, c.to);
    }
    const ScrollPosition dropped = View_GetScrollPos(view);
    bool later = false;  // than the next scrolling would be
    // Waits 400 milliseconds with messages being handled, so that scrolling which outlived the
    // drag would show. The timer ends itself on its first call.
    Timer_Set(nullptr, 0, 400, [&](Window, int id) {
        Timer_Kill(nullptr, id);
        later = true;
    });
    for (Message message; !later && Message_Get(message);) Message_Process(message);
    // The last case pulled the view upwards, so it is the vertical position that would still
    // change.
    EXPECT_EQ(View_GetScrollPos(view).y, dropped.y);
}

TEST_F(ViewActions, WhatIsTypedGoesToTheNameBox) {
    // The window procedure below captures nothing, so what it reads and writes has to be static.
    // The text is cleared because it would survive a second run.
    static std::u16string typed;
    static LResult flags;
    typed.clear();
    const WindowProc procedure = [](Window window, unsigned message, WParam wParam,
                                    LParam lParam) -> LResult {
        // The view asks the toolbar for its state, and this reply decides whether typed letters
        // are passed on.
        if (message == TOOLBAR_GET_STATE) return flags;
        if (message == WM_CHAR) typed += static_cast<char16_t>(wParam);
        return Window_DefProc(window, message, wParam, lParam);
    };
    main.toolbar =
        GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, {0, 0, 9, 9}, main.owner.main_window, 0, procedure);
    Open(CustomReport, true);
    flags = ToolbarPlain;
    Window_SendMessage(view.window, WM_CHAR, u'x', 1);
    EXPECT_EQ(typed, u"");
    flags = ToolbarNameBox;
    // The carriage return in the middle is held back, while the letters on both sides of it
    // arrive.
    for (const char16_t letter : {u'B', u'\r', u'r'}) Window_SendMessage(view.window, WM_CHAR, letter, 1);
    EXPECT_EQ(typed, u"Br");
    EXPECT_EQ(main.focus_pane, main.toolbar);
    Focus_Set(main.owner.main_window);
    // The view hands the focus on to the pane that was noted when the typing began.
    Focus_Set(view.window);  // as when the program comes back to the front
    EXPECT_EQ(Focus_Get(), main.toolbar);
}

TEST_F(ViewActions, TheButtonsBesideTheBarTurnPages) {
    // The pages must exist before the window does, since opening already builds the view.
    view.BreakIntoPages(28, 800);
    Open(CustomReport, true);
    // A button needs both the press and the release; three pixels in from its corner is still on
    // it. The page returned is the one on top afterwards.
    const auto click = [&](Window button) {
        for (const unsigned message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            Window_SendMessage(button, message, MK_LBUTTON, MakeLong(3, 3));
        return View_TopPage(view);
    };
    EXPECT_EQ(click(view.panels->vertical.forward), 2);
    EXPECT_EQ(click(view.panels->vertical.forward), 3);
    EXPECT_EQ(click(view.panels->vertical.back), 2);
}

TEST_F(ViewActions, OnlyWhatDoesNotFitCanBeScrolled) {
    Open(AncestorTree);
    // The blank after the first word joins the two names, so both bars give one readable text and
    // none gives an empty one.
    const auto bars = [&] {
        return std::string(Window_IsVisible(view.panels->vertical.window) ? "down " : "") +
               (Window_IsVisible(view.panels->horizontal.window) ? "across" : "");
    };
    EXPECT_EQ(bars(), "down across");
    // Zero is no percentage but fits the whole chart into the window, which leaves nothing to
    // scroll.
    View_SetZoom(view, 0);
    EXPECT_EQ(bars(), "");
    View_SetZoom(view, 100);
    EXPECT_EQ(bars(), "down across");
}

// While a long change goes on nothing of the old picture is drawn.
TEST_F(ViewActions, ASuspendedViewIsBlank) {
    Open(AncestorTree);
    int drawn = 0;
    view.on_draw = [&] { ++drawn; };
    for (const bool suspended : {true, false}) {
        View_SuspendPaint(view, suspended);
        // Reset after the switch, since switching may itself cause drawing. What is counted comes
        // from the invalidation below.
        drawn = 0;
        Window_Invalidate(view.window);
        Window_Update(view.window);
        EXPECT_EQ(drawn > 0, !suspended);
    }
}

TEST_F(ViewActions, KeysScroll) {
    Open(TimelineView);
    // Far enough from the borders that a step of 600 or half a window is not cut short.
    const ScrollPosition start{6000, 30000};
    const Size window = view.window_size;
    const std::int64_t right = view.panels->horizontal.maximum;
    // Moves the view to that end in order to learn where it is. This happens while the table is
    // filled, so the loop has to put the view back to the start before it plays a key.
    const auto end = [&](ViewEnd which) {
        View_ShowEnd(view, which);
        return View_GetScrollPos(view);
    };
    const std::pair<const char*, ScrollPosition> cases[] = {
        {"Up", {start.x, start.y - 600}},
        {"Down", {start.x, start.y + 600}},
        {"Left", {start.x - 600, start.y}},
        {"Right", {start.x + 600, start.y}},
        {"PgUp", {start.x, start.y - window.cy / 2}},
        {"PgDn", {start.x, start.y + window.cy / 2}},
        {"Ctrl+Left", {0, start.y}},
        {"Ctrl+Right", {start.x + window.cx / 2, start.y}},
        {"Home", {0, start.y}},
        {"End", {right, start.y}},
        {"Ctrl+Home", end(ViewHome)},
        {"Ctrl+End", end(ViewLast)},
    };
    for (const auto& [key, to] : cases) {
        View_SetScrollPos(view, start);
        // The key goes the way of a real one, through the driver, and the messages it leaves are
        // served before the position is read.
        Drive_Play("key " + std::string(key));
        Drive_Finish();
        ServeMessages();
        EXPECT_EQ(View_GetScrollPos(view).x, to.x) << key;
        EXPECT_EQ(View_GetScrollPos(view).y, to.y) << key;
    }
}

TEST_F(ViewActions, AClickTakesTheFocusUnlessTheViewIsPrinted) {
    Open(AncestorTree);
    // The printed round comes first, while nothing is selected yet: its click must leave the
    // selection at -1, and the same click afterwards selects box 1.
    for (const bool printed : {true, false}) {
        Focus_Set(main.owner.main_window);
        view.painting_allowed = !printed;
        Mouse(WM_LBUTTONDOWN, Middle(1));
        Mouse(WM_LBUTTONUP, Middle(1));
        EXPECT_EQ(Focus_Get(), printed ? main.owner.main_window : view.window);
        EXPECT_EQ(view.selected, printed ? -1 : 1);
    }
}

TEST_F(ViewActions, OthersTellTheViewWhatChanged) {
    Open(AncestorTree);
    int built = 0, drawn = 0;
    view.on_build = [&] { ++built; };
    view.on_draw = [&] { ++drawn; };
    // Work that is still pending is done before the counters are cleared, so that what is counted
    // belongs to this message alone. The second pass lets posted messages and invalid parts take
    // effect before the result is taken.
    const auto tell = [&](unsigned message, WParam what) {
        ServeMessages();
        Window_Update(view.window);
        built = drawn = 0;
        Window_SendMessage(view.window, message, what);
        ServeMessages();
        Window_Update(view.window);
        return std::pair(built, drawn > 0);
    };
    // With 1 the view is built again and drawn, with 0 it is just drawn.
    EXPECT_EQ(tell(MAIN_OBJECT_CHANGED, 1), std::pair(1, true)) << "a picture has another size";
    EXPECT_EQ(tell(MAIN_OBJECT_CHANGED, 0), std::pair(0, true)) << "it looks different";
    EXPECT_EQ(tell(WM_WININICHANGE, 0), std::pair(1, true)) << "another printer measures the texts";
    view.painting_allowed = false;
    EXPECT_EQ(tell(WM_WININICHANGE, 0), std::pair(0, false)) << "while it is printed";
    view.painting_allowed = true;

    // The mark is there beforehand and no box was clicked, so the view has to take it off and not
    // merely leave it unset.
    Ind_SetFlag(File(), 1, IND_TEMP_1, true);
    Window_SendMessage(view.window, VIEW_MARK_SELECTED, IND_TEMP_1);
    EXPECT_FALSE(Ind_GetFlag(File(), 1, IND_TEMP_1));
}

// By more than a twentieth, to one side or the other.
TEST_F(ViewActions, AChartOfAnotherSizeIsNoticed) {
    Open(AncestorTree);
    Style_SetValue(File(), view.style, Opt::ChartWidth, 1000);
    Style_SetValue(File(), view.style, Opt::ChartHeight, 2000);
    // A twentieth of 1000 is 50 and of 2000 is 100, so 950 to 1050 across and 1900 to 2100 down
    // pass, both ends included. One unit more in either direction counts as a change.
    const std::pair<Size, bool> cases[] = {{{1000, 2000}, false}, {{1050, 1900}, false}, {{950, 2100}, false},
                                           {{1051, 2000}, true},  {{949, 2000}, true},   {{1000, 2101}, true},
                                           {{1000, 1899}, true}};
    for (const auto& [size, changed] : cases) {
        view.chart = size;
        EXPECT_EQ(View_ChartSizeChanged(view), changed) << size.cx << " x " << size.cy;
    }
}

// Where a whole page fills the window, a notch of the wheel turns it, and finer steps add up.
TEST_F(ViewActions, TheWheelTurnsWholePages) {
    view.BreakIntoPages(28, 800);
    Open(CustomReport, true);
    View_SetZoom(view, 0);
    // From page 1, a notch of -120 leads to 2. The first -60 is kept, the second completes a notch
    // and leads to 3. Then 120 goes back to 2, and 240 would pass the beginning but stops at page
    // 1.
    const std::pair<int, int> turns[] = {{-120, 2}, {-60, 2}, {-60, 3}, {120, 2}, {240, 1}};
    for (const auto& [turned, page] : turns) {
        Window_SendMessage(view.window, WM_MOUSEWHEEL, MakeLong(0, turned));
        EXPECT_EQ(View_TopPage(view), page) << turned;
    }
}

TEST_F(ViewActions, ClicksOpenWhatTheyHit) {
    Open(AncestorTree);
    std::vector<std::string> done;
    ViewServices& services = View_Services();
    // These take the place of what would start a program, open a menu or show a dialog, and write
    // down what they were called with.
    services.run_object = [&](ViewState&, RecordNo object, const Rect&, int verb) {
        return done.push_back("runs " + std::to_string(object) + ": " + std::to_string(verb)), false;
    };
    services.context_menu = [&](ViewState&, RecordNo object, Point) {
        done.push_back("menu of " + std::to_string(object));
    };
    View_SetDialog(CommandPictureProperties, {},
                   [&](ViewState&) { return done.push_back("properties"), false; });
    // Without an object a double click on the box asks for the family page. With one it runs the
    // object, and Ctrl changes the verb from 0 to -1. If the picture is a placed one, its
    // properties open instead.
    const struct {
        const char* what;
        unsigned message;
        int keys;
        RecordNo object;
        int placed;
        std::vector<std::string> done;
        std::vector<int> commands;
    } cases[] = {
        {"a person", WM_LBUTTONDBLCLK, MK_LBUTTON, 0, -1, {}, {CommandFamilyPage}},
        {"a picture", WM_LBUTTONDBLCLK, MK_LBUTTON, 7, -1, {"runs 7: 0"}, {}},
        {"a picture to look at", WM_LBUTTONDBLCLK, MK_LBUTTON | MK_CONTROL, 7, -1, {"runs 7: -1"}, {}},
        {"a placed picture", WM_LBUTTONDBLCLK, MK_LBUTTON, 7, 0, {"properties"}, {}},
        {"the right button", WM_RBUTTONDOWN, MK_RBUTTON, 7, -1, {"menu of 7"}, {}},
        {"one click", WM_LBUTTONDOWN, MK_LBUTTON, 7, -1, {}, {}},
    };
    for (const auto& c : cases) {
        view.object = c.object;
        view.selected_picture = c.placed;
        Mouse(c.message, Middle(0), c.keys);
        // Sent after double clicks and the right button too, so that no press is left over for the
        // next case.
        Mouse(WM_LBUTTONUP, Middle(0));
        // A command that is posted and not sent reaches the main window just here.
        ServeMessages();
        EXPECT_EQ(std::exchange(done, {}), c.done) << c.what;
        EXPECT_EQ(std::exchange(main.commands, {}), c.commands) << c.what;
    }
}

TEST_F(ViewActions, CommandsReachTheSelectedPicture) {
    Open(AncestorTree);
    std::vector<int> verbs;
    RecordNo copied = 0;
    View_Services().run_object = [&](ViewState&, RecordNo, const Rect&, int verb) {
        return verbs.push_back(verb), false;
    };
    View_Services().copy_object = [&](ViewState&, RecordNo object) { copied = object; };
    // The last two are counted from CommandFirstVerb: the first itself asks for VerbPrimary, the
    // one two further on for VerbDone.
    const int commands[] = {CommandViewPicture, CommandEditPicture, CommandRetakePicture,
                            CommandContrast,    CommandFirstVerb,   CommandFirstVerb + 2};
    for (const int command : commands) View_OnCommand(view, command);
    EXPECT_EQ(verbs, std::vector<int>()) << "nothing is selected";
    view.object = 9;
    for (const int command : commands) View_OnCommand(view, command);
    EXPECT_EQ(verbs, (std::vector<int>{VerbView, VerbEdit, VerbRetake, VerbContrast, VerbPrimary, VerbDone}));
    // With a picture selected the command copies that picture, through the service.
    View_OnCommand(view, CommandCopy);
    EXPECT_EQ(copied, 9u);
}

TEST_F(ViewActions, MovedBoxesGoBackWhenTheUserAgrees) {
    Open(AncestorTree);
    // What the eight bytes say does not matter here, just that something is stored.
    Style_SetBytes(File(), view.style, Opt::MovedBoxes, Bytes(8, 1));
    // Begins a new action, so that the undo at the end takes back the reset and not the storing of
    // these bytes.
    Undo_BeginAction(File(), 0);
    int built = 0;
    view.on_build = [&] { ++built; };
    const auto kept = [&] { return Style_GetBytes(File(), view.style, Opt::MovedBoxes).size(); };
    answer = IDCANCEL;
    View_OnCommand(view, CommandResetBoxes);
    EXPECT_EQ(kept(), 8u);
    EXPECT_EQ(built, 0);
    answer = IDOK;
    // Resetting also gives up the selection of a placed picture, which has to be there first for
    // that to show.
    view.selected_picture = 0;
    View_OnCommand(view, CommandResetBoxes);
    EXPECT_EQ(view.selected_picture, -1);
    EXPECT_EQ(kept(), 0u);
    EXPECT_EQ(built, 1);
    EXPECT_FALSE(view.boxes_moved);
    // Undo restores the stored bytes and also the flag in the view that is derived from them.
    View_OnCommand(view, CommandUndo);
    EXPECT_EQ(kept(), 8u);
    EXPECT_TRUE(view.boxes_moved);
}

TEST_F(ViewActions, APlacedPictureIsDeletedWhenTheUserAgrees) {
    Open(AncestorTree);
    int removed = 0;
    View_Services().remove_picture = [&](ViewState&) { ++removed; };
    const auto try_it = [&](int says) {
        answer = says;
        View_OnCommand(view, CommandDelete);
        return std::exchange(removed, 0);
    };
    // The object is selected but is not a placed picture, so nothing is removed and not even a
    // question is asked.
    view.object = Attch_Create(File(), 1);
    EXPECT_EQ(try_it(IDYES), 0) << "it belongs to a person";
    EXPECT_TRUE(told.empty());
    view.selected_picture = 0;
    EXPECT_EQ(try_it(IDNO), 0);
    EXPECT_EQ(view.selected_picture, 0);
    // Yes is not enough where the file may not be written.
    File().read_only = true;
    EXPECT_EQ(try_it(IDYES), 0);
    File().read_only = false;
    EXPECT_EQ(try_it(IDYES), 1);
    EXPECT_EQ(view.selected_picture, -1);

    // The key does the same.
    for (const int selected : {-1, 0}) {
        // The last answer was yes and still holds. With -1 no removal is expected, with 0 exactly
        // one, hence the sum below.
        view.selected_picture = selected;
        Drive_Play("key Del");
        Drive_Finish();
        EXPECT_EQ(std::exchange(removed, 0), selected + 1);
    }
}

// It may have changed half of what the view shows.
TEST_F(ViewActions, ACommandThatFailedBuildsTheViewAnew) {
    Open(AncestorTree);
    int built = 0, code = 0;
    view.on_build = [&] { ++built; };
    // The code is captured by reference, so one dialog can fail in a different way each time it is
    // called.
    View_Services().dialogs[{CommandFormat, -1}] = [&](ViewState&) -> bool { ErrorLongJmp(code); };
    // Both errors end inside the command. A cancelled one causes one build, one that found nothing
    // to do causes none.
    for (const auto& [error, times] : {std::pair(ErrorCancelled, 1), std::pair(ErrorNothingToDo, 0)}) {
        code = error;
        View_OnCommand(view, CommandFormat);
        EXPECT_EQ(std::exchange(built, 0), times) << error;
    }
    // A fault of the file is not swallowed but reaches the caller.
    code = ErrorFileFault;
    EXPECT_THROW(View_OnCommand(view, CommandFormat), ProgramError);
    // The entry refers to local variables of this test and must be gone before they are.
    View_Services().dialogs.erase({CommandFormat, -1});
}

TEST_F(ViewActions, ANewPictureLiesInTheMiddleOfTheWindow) {
    Open(AncestorTree);
    View_SetScrollPos(view, {7000, 20000});
    View_Services().object_size = [](const FamilyFile&, RecordNo) { return Size{2400, 1200}; };
    Point corner;
    // Keeps the corner that was chosen and places nothing. The middle of the picture lies half its
    // size from there, 1200 across and 600 down.
    View_Services().place_picture = [&](ViewState&, Point at, RecordNo) { corner = at; };
    View_PlacePictureAtCentre(view, 1);
    const Rect client = Window_ClientRect(view.window);
    const Rect placed =
        View_RectToDevice(view, {.rect = {corner.x, corner.y, corner.x + 2400, corner.y + 1200}});
    EXPECT_NEAR((placed.left + placed.right) / 2, client.width() / 2, 1);
    EXPECT_NEAR((placed.top + placed.bottom) / 2, client.height() / 2, 1);
}

// Of a book's item the book decides; else the view's own settings do.
TEST_F(ViewActions, HeadersAndFootersLeaveTheContentItsRoom) {
    // Outside a book the last book flags are ignored, and a footer without numbers is left out. In
    // a book the view's own flags are ignored instead, and its footer is drawn even with the
    // numbers off.
    const struct {
        const char* what;
        bool book, header, footer, book_header, book_footer, numbers;
        const char* drawn;
    } cases[] = {{"nothing", false, false, false, true, true, true, "content 0"},
                 {"a header", false, true, false, false, false, false, "header 0, content 1000"},
                 {"a footer", false, false, true, false, false, true, "footer 9000, content 0"},
                 {"no numbers", false, false, true, false, false, false, "content 0"},
                 {"a book's header", true, false, true, true, false, true, "header 0, content 1000"},
                 {"a book's footer", true, true, false, false, true, false, "footer 9000, content 0"}};
    Open(CustomReport, true);
    // Without the date, the page numbers alone decide whether the view's own footer has something
    // to show.
    Style_SetValue(File(), view.style, Opt::PrintDate, 0);
    std::string drawn;
    int top = 0;
    // The window origin is the negative of where drawing starts: an origin of -1000 is noted as
    // 1000, the room that the header takes.
    const auto note = [&](const char* what) {
        const int y = -DC_GetMapping(view.drawing).window_origin.y;
        drawn += (drawn.empty() ? "" : ", ") + std::string(what) + " " + std::to_string(y - top);
    };
    View_Services().draw_header = [&](ViewState&) { note("header"); };
    View_Services().draw_footer = [&](ViewState&) { note("footer"); };
    view.on_draw = [&] { note("content"); };
    for (const auto& c : cases) {
        view.book_item = c.book;
        view.header = c.header, view.footer = c.footer;
        view.book_header = c.book_header, view.book_footer = c.book_footer;
        view.header_height = 1000, view.footer_offset = c.header && !c.book ? 8000 : 9000;
        Style_SetValue(File(), view.style, Opt::PageNumbers, c.numbers);
        drawn.clear();
        const ScreenDevice screen;
        const ViewDrawing drawing(view, screen);
        View_SetZoomMapping(screen, ViewFullZoom);
        View_DrawPage(view);
        EXPECT_EQ(drawn, c.drawn) << c.what;
    }
}

// An empty view that is shown again is about whoever is the current person now.
TEST_F(ViewActions, GoesToTheCurrentPerson) {
    Open(AncestorTree);
    main.owner.individual = 1;
    int built = 0;
    // A build counts only if the new person is already in place when it runs.
    view.on_build = [&] { built += view.primary_individual == 1; };
    EXPECT_EQ(Window_SendMessage(view.window, VIEW_GO_TO_CURRENT), 1);
    EXPECT_EQ(built, 1);
}

// The next command is explained, not carried out.
TEST_F(ViewActions, InHelpModeACommandIsExplained) {
    Open(AncestorTree);
    view.clipboard_text = u"Anna";
    // Emptied first, so that text found later could only come from the command.
    Clipboard_Open(nullptr);
    Clipboard_Empty();
    Clipboard_Close();
    main.owner.help_mode = true;
    View_OnCommand(view, CommandCopy);
    ServeMessages();
    EXPECT_FALSE(Clipboard_HasText());
    EXPECT_EQ(main.explained, std::vector<int>{CommandCopy});
    // Nobody has switched the help mode off in between: explaining one command ended it, and the
    // second one is carried out.
    View_OnCommand(view, CommandCopy);
    EXPECT_EQ(Clipboard_GetText(), u"Anna");
}

TEST_F(ViewActions, AViewBeginsAsItsStyleSays) {
    // Written before the view is opened, because the view takes these values over when it starts.
    const RecordNo style = Style_GetPermanent(File(), PermAncestorTree);
    for (const auto& [key, value] : {std::pair{Opt::Zoom, 75u},
                                     {Opt::PageLines, 1u},
                                     {Opt::BookItem, 1u},
                                     {Opt::Book, 5u},
                                     {Opt::BookStyle, 6u},
                                     {Opt::ItemIndex, 3u}})
        Style_SetValue(File(), style, key, value);
    main.owner.individual = 1;
    Open(AncestorTree);
    EXPECT_EQ(view.zoom_level, 75);
    EXPECT_TRUE(view.page_lines && view.book_item);
    EXPECT_EQ(view.book, 5u);
    EXPECT_EQ(view.book_style, 6u);
    EXPECT_EQ(view.item_index, 3);
    EXPECT_EQ(view.Setting(Opt::ItemIndex), 3u) << "of the item, not of its book";
    EXPECT_EQ(view.primary_individual, 1u);
    EXPECT_TRUE(view.center_short_texts);
    EXPECT_FALSE(view.omit_empty_lines);
}

}  // namespace
