// Dialogs as their user meets them: Tab, Enter, Esc, marked letters; results; errors.

#include "platform/ui/dialogs/dialog.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <QPushButton>
#include <thread>

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/hasty_keys.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/windows/input.h"

namespace {

// Ends with the id of the button, unless the test wants something else.
std::function<bool(Window dialog, int id, int notification)> react;
// Ids of the controls that reported EN_SETFOCUS to Procedure, in order of arrival. SetUp empties
// it, so a test sees only its own.
std::vector<int> focused;

// The dialog procedure that most tests here share. A non-zero lParam at WM_INITDIALOG is the
// address of a std::u16string that goes into field 101, so that string must live until then. Each
// WM_COMMAND is offered to react first: true means it is dealt with and the dialog stays open,
// false lets the ending below go ahead.
LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG && lParam)
        Dialog_SetItemText(dialog, 101, *FromParam<const std::u16string>(lParam));
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam), notification = HiWord(wParam);
        if (notification == EN_SETFOCUS) focused.push_back(id);
        // An empty std::function must not be called, and tests that set no react leave it empty.
        if (react && react(dialog, id, notification)) return 0;
        // Buttons report gaining the focus under the same id. Without the test for BN_CLICKED,
        // tabbing to Cancel could already end the dialog.
        if ((id == IDOK || id == IDCANCEL) && notification == BN_CLICKED) Dialog_End(dialog, id);
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// The texts have no id; their marked letter leads to the field that follows, so Alt+S arrives in
// 102. Buttons 1 and 2 are IDOK and IDCANCEL. The order of the lines is also the order of Tab,
// which the key scripts below count on.
constexpr char Form[] = R"(
dialog 200 x 96 "Find a Name"
text     -    8  10  40  9  "&Given name:"
edit   101   56   8 136 12
text     -    8  26  40  9  "&Surname:"
edit   102   56  24 136 12
check  103    8  42  80 10  "&Match case"
radio  104    8  56  60 10  "An&y"
radio  105   72  56  60 10  "Eve&ry"
button   1   88  74  50 14  "&OK" default
button   2  142  74  50 14  "Cancel"
)";

class Dialogs : public testing::Test {
  protected:
    // The two globals outlive a test. A react left over from the one before would hold references
    // to locals that are gone.
    void SetUp() override {
        RegisterClass({.name = "DialogOwner", .background = BACKGROUND_WINDOW});
        owner = Window_CreateEx(0, "DialogOwner", u"Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 600, 500,
                                nullptr, 0);
        react = nullptr;
        focused.clear();
        Dialog_ReadTemplate("TestDialog", Form);
    }
    void TearDown() override { Window_Destroy(owner); }
    // The steps are handed over before the box opens, because VkwDlg_Box returns only when the
    // dialog has ended. The result is what Dialog_End was given, or a negative number if that is
    // what the box reports.
    int Run(std::string_view steps, LParam data = 0) {
        Drive_Play(steps);
        const int result = VkwDlg_Box("TestDialog", owner, Procedure, data);
        Drive_Finish();
        return result;
    }

    Window owner = nullptr;
};

// The one that Enter presses looks like it.
TEST_F(Dialogs, OneButtonIsMarkedAsTheOneForEnter) {
    // Created without a loop of its own, so the test itself can move the focus and look at the
    // buttons in between.
    const Window dialog = VkwDlg_Create("TestDialog", owner, Procedure);
    // Collects both ids instead of stopping at the first, so two marked buttons at once fail the
    // comparison as well as none.
    const auto marked = [&] {
        std::vector<int> ids;
        for (const int id : {IDOK, IDCANCEL})
            if (Widget_As<QPushButton>(Dialog_Item(dialog, id))->isDefault()) ids.push_back(id);
        return ids;
    };
    // The order matters: 102 comes right after Cancel and shows that the mark goes back to OK when
    // the focus moves from a button to a field.
    const std::pair<int, int> focus_and_button[] = {
        {101, IDOK}, {IDCANCEL, IDCANCEL}, {102, IDOK}, {IDOK, IDOK}, {103, IDOK}};
    for (const auto& [control, button] : focus_and_button) {
        Dialog_GoTo(Dialog_Item(dialog, control));
        EXPECT_EQ(marked(), std::vector{button}) << control;
    }
    // The focus is still on check box 103 here, so the mark moves because of the message and not
    // because a button was entered.
    Window_SendMessage(dialog, DM_SETDEFID, IDCANCEL);
    EXPECT_EQ(marked(), std::vector<int>{IDCANCEL});
    Window_Destroy(dialog);
}

// A procedure that has put the focus somewhere itself answers 0.
TEST_F(Dialogs, BeginWhereTheyAreToldTo) {
    // Static, so that the lambda can read it without a capture, as a plain procedure needs.
    static bool chooses;
    const auto procedure = [](Window dialog, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message != WM_INITDIALOG) return Procedure(dialog, message, wParam, lParam);
        Dialog_SetItemText(dialog, 101, u"Anna");
        if (chooses) Focus_Set(Dialog_Item(dialog, 102));
        // With chooses false this is 1, and the dialog puts the focus on its first field. With
        // chooses true it is 0, and the focus stays in 102.
        return !chooses;
    };
    for (const bool by_procedure : {false, true}) {
        chooses = by_procedure;
        std::u16string first, second;
        react = [&](Window dialog, int id, int) {
            // The texts are read while the controls still exist; once VkwDlg_Box has returned it
            // is too late. Returning false then lets Procedure end the dialog.
            if (id == IDOK) first = Dialog_GetItemText(dialog, 101), second = Dialog_GetItemText(dialog, 102);
            return false;
        };
        // The single x shows where the focus was: it lands in 101 or in 102.
        Drive_Play("type x\nkey Enter");
        VkwDlg_Box("TestDialog", owner, procedure);
        Drive_Finish();
        EXPECT_EQ(ToUtf8(first), by_procedure ? "Anna" : "x");  // selected, so it was replaced
        EXPECT_EQ(ToUtf8(second), by_procedure ? "x" : "");
    }
}

TEST_F(Dialogs, MessagesNameTheProgram) {
    Drive_Play("expect \"" + ToUtf8(Vkw_GetAppName()) + " needs more room\"\nkey Enter");
    // "#A" stands for the name of the program, so the step above waits for the text with the name
    // filled in.
    MsgBox_String(owner, u"#A needs more room.", MB_OK);
    Drive_Finish();
}

TEST_F(Dialogs, HelpIsGreyWhereThereIsNone) {
    Dialog_ReadTemplate("Helped",
                        "dialog 120 x 30 \"Helped\"\nbutton 1 7 7 50 14 \"OK\"\n"
                        "button 7500 63 7 50 14 \"Help\"");
    for (const bool offered : {false, true}) {
        // The offer is made before the dialog is created, and the button is looked at straight
        // after, with no message loop in between.
        Dialog_OfferHelp(offered);
        const Window dialog = VkwDlg_Create("Helped", owner, nullptr);
        EXPECT_EQ(Window_IsEnabled(Dialog_Item(dialog, ID_HELP)), offered);
        // The neighbour stays usable both times, so it is Help alone that turns grey and not the
        // whole dialog.
        EXPECT_TRUE(Window_IsEnabled(Dialog_Item(dialog, IDOK)));
        Window_Destroy(dialog);
    }
}

TEST_F(Dialogs, MessagesAreAnsweredByKeys) {
    // What Enter and Esc must return for a style. MB_DEFBUTTON2 and MB_DEFBUTTON3 move Enter but
    // not Esc: with MB_YESNOCANCEL and the second button, Enter is No and Esc is still Cancel.
    // Where Cancel is missing, Esc means No, or OK if that is the sole button.
    const struct {
        unsigned style;
        int enter, escape;
    } cases[] = {{MB_OK, IDOK, IDOK},
                 {MB_OKCANCEL, IDOK, IDCANCEL},
                 {MB_OKCANCEL | MB_DEFBUTTON2, IDCANCEL, IDCANCEL},
                 {MB_YESNO, IDYES, IDNO},
                 {MB_YESNO | MB_DEFBUTTON2 | MB_ICONQUESTION, IDNO, IDNO},
                 {MB_YESNOCANCEL, IDYES, IDCANCEL},
                 {MB_YESNOCANCEL | MB_DEFBUTTON2, IDNO, IDCANCEL},
                 {MB_YESNOCANCEL | MB_DEFBUTTON3, IDCANCEL, IDCANCEL},
                 {MB_RETRYCANCEL | MB_ICONSTOP, IDRETRY, IDCANCEL}};
    for (const auto& c : cases) {
        // Either key closes the box, so a style needs two boxes.
        for (const bool enter : {true, false}) {
            Drive_Play(enter ? "key Enter" : "key Esc");
            EXPECT_EQ(MsgBox_String(owner, u"Go on?", c.style), enter ? c.enter : c.escape) << c.style;
            Drive_Finish();
        }
    }
}

TEST_F(Dialogs, TabEnterAndEsc) {
    std::u16string text;
    react = [&](Window dialog, int id, int) {
        if (id == IDOK) text = Dialog_GetItemText(dialog, 101) + u"|" + Dialog_GetItemText(dialog, 102);
        return false;
    };
    // Passed by address through lParam, so it has to outlive the call of Run. The dialog starts
    // with this text selected, and typing Anna replaces it whole.
    const std::u16string first = u"replaced by typing";
    EXPECT_EQ(Run("type Anna\nkey Tab\ntype Smith\nkey Enter", AsParam(&first)), IDOK);
    EXPECT_EQ(text, u"Anna|Smith");
    // Two entries: 101 when the dialog opens, 102 after Tab. Enter presses OK without sending the
    // focus through another field.
    EXPECT_EQ(focused, (std::vector<int>{101, 102}));
    // The box disables its owner while it runs and has to enable it again before it returns.
    EXPECT_TRUE(Window_IsEnabled(owner));
    EXPECT_EQ(Run("key Esc"), IDCANCEL);
    EXPECT_EQ(Run("close"), IDCANCEL);
    // Enter presses the button that has the focus.
    EXPECT_EQ(Run("key Shift+Tab\nkey Enter"), IDCANCEL);
}

TEST_F(Dialogs, MarkedLettersLeadToControls) {
    // Starting values that the handler cannot produce, so a handler that never ran does not pass
    // for a result.
    int check = -1, radio = 0;
    react = [&](Window dialog, int id, int) {
        if (id != IDOK) return false;
        check = Dialog_IsChecked(dialog, 103);
        radio = Dialog_IsChecked(dialog, 105) ? 105 : 104;
        return false;
    };
    // Alt+S goes to 102 and Alt+M ticks 103. Tab then enters the radio buttons at 104, and Down
    // moves on to 105 and chooses it. Alt+O presses OK though the focus is elsewhere.
    EXPECT_EQ(Run("key Alt+S\ntype Smith\nexpect #102 = Smith\nkey Alt+M\nkey Tab\nkey Down\nkey Alt+O"),
              IDOK);
    EXPECT_EQ(check, 1);
    EXPECT_EQ(radio, 105);
}

// After a click Enter means OK, not the same button again; and only with Alt a letter presses a button.
TEST_F(Dialogs, AClickedButtonLetsGoOfEnter) {
    int clicks = 0;
    react = [&](Window, int id, int notification) {
        // The comparison counts as 0 or 1. The return below keeps the dialog open after Cancel,
        // whatever Cancel reports.
        clicks += id == IDCANCEL && notification == BN_CLICKED;
        return id == IDCANCEL;
    };
    // The first click on Cancel gives the focus back to 101, which is why Tab arrives in 102. A
    // bare o on the check box does not press OK. After the second click Enter means OK, so Cancel
    // has been clicked twice and not three times.
    EXPECT_EQ(Run("click #101\nclick Cancel\nkey Tab\ntype Smith\nexpect #102 = Smith\n"
                  "click Match case\ntype o\nclick Cancel\nkey Enter"),
              IDOK);
    EXPECT_EQ(clicks, 2);

    // Unless the dialog wants the same again. That another window was on the screen meanwhile is no wish.
    react = [&](Window dialog, int id, int notification) {
        if (id != IDCANCEL || notification != BN_CLICKED) return false;
        // The count goes on from 2. Click 3 sets the focus on Cancel, so Enter makes click 4,
        // which sends it to 101. Click 5 sets no focus and shows a message box, and the Enter
        // after that has to press OK.
        if (++clicks <= 4) Focus_Set(Dialog_Item(dialog, clicks == 3 ? IDCANCEL : 101));
        if (clicks == 5) MsgBox_String(dialog, u"Done", MB_OK);
        return true;
    };
    EXPECT_EQ(Run("click Cancel\nkey Enter\nclick Cancel\nanswer OK\nkey Enter"), IDOK);
    EXPECT_EQ(clicks, 5);
}

// A small screen with large letters. Inside, the dialog keeps the size that it was given.
TEST_F(Dialogs, OneLargerThanTheScreenScrollsToTheFocus) {
    Dialog_ReadTemplate(
        "TallDialog",
        "dialog 200 x 2000 \"Tall\"\nedit 101 8 8 99 12\nbutton 1 88 1980 50 14 \"&OK\" default");
    Rect button;
    int taken_out = 0;
    react = [&](Window dialog, int id, int) {
        // OK can report more than its click, and the measuring below makes the dialog smaller.
        // Once taken_out is set, later reports leave everything as it is.
        if (id != IDOK || taken_out) return false;
        button = Window_Rect(Dialog_Item(dialog, IDOK));
        // Taken before Dialog_Center, so a change of height by the centring would show up in
        // taken_out too.
        const int height = Window_ClientRect(dialog).height();
        Dialog_Center(dialog);
        Window_Resize(dialog, Window_Rect(dialog).width(), Window_Rect(dialog).height() - 100);
        taken_out = height - Window_ClientRect(dialog).height();
        return false;
    };
    Drive_Play("key Tab\nkey Enter");
    EXPECT_EQ(VkwDlg_Box("TallDialog", owner, Procedure), IDOK);
    Drive_Finish();
    // The button lies at 1980 of 2000 units. Its lower corner is on the desktop only if the dialog
    // scrolled when Tab moved the focus there.
    EXPECT_TRUE(Window_DesktopRect().contains({button.left, button.bottom}));
    EXPECT_EQ(taken_out, 100);
}

TEST_F(Dialogs, EndInInitNeverShows) {
    // Ends the dialog before it is shown. No steps are played, so a dialog that came up all the
    // same would wait for an answer that nobody gives.
    const WindowProc ends = [](Window dialog, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message == WM_INITDIALOG) Dialog_End(dialog, -5);
        return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    };
    EXPECT_EQ(VkwDlg_Box("TestDialog", owner, ends), -5);
    // An unknown template gives -1 from the box itself, not the -5 of the procedure.
    EXPECT_EQ(VkwDlg_Box("NoSuchDialog", owner, ends), -1);
}

TEST_F(Dialogs, ErrorInAHandlerReachesTheCaller) {
    react = [](Window, int id, int) {
        // Qt does not support exceptions that pass through its event handling, so the error has to
        // be carried past it and thrown again from VkwDlg_Box.
        if (id == 103) throw ProgramError(303);  // inside a click that Qt handles
        return false;
    };
    EXPECT_THROW(Run("click Match case"), ProgramError);
    // Leaving by an exception must undo the same things as a normal end: the owner is enabled and
    // active again.
    EXPECT_TRUE(Window_IsEnabled(owner));
    EXPECT_EQ(Window_Active(), owner);
}

// A field that asks while it is being left: the question comes before the next field has the focus.
TEST_F(Dialogs, QuestionWhileTheFocusMoves) {
    std::vector<std::string> order;
    react = [&](Window dialog, int id, int notification) {
        // The question takes the focus itself, and 101 may be left again later. The test for an
        // empty list makes sure that it is asked once.
        if (id == 101 && notification == EN_KILLFOCUS && order.empty()) {
            order.push_back("left");
            // Runs a whole box inside the handler. The focus change that caused it is still under
            // way, and "arrived" must not come before the answer.
            order.push_back(MsgBox_String(dialog, u"Keep it?", MB_YESNO) == IDYES ? "yes" : "no");
        }
        if (id == 102 && notification == EN_SETFOCUS) order.push_back("arrived");
        return false;
    };
    EXPECT_EQ(Run("key Tab\nexpect Keep it?\nanswer Yes\ntype Smith\nexpect #102 = Smith\nkey Enter"), IDOK);
    EXPECT_EQ(order, (std::vector<std::string>{"left", "yes", "arrived"}));
}

// Somebody types on while a dialog comes up that he hasn't asked for.
TEST_F(Dialogs, WhatWasTypedBeforeADialogWasSeenLeavesItAlone) {
    std::u16string name = u"Anna SMITH";
    react = [&](Window dialog, int id, int notification) {
        if (id != 101 || notification != EN_KILLFOCUS || name.empty()) return false;
        // Puts a key into the queue as if it had been typed just before the second dialog came up.
        // If it got through, the x would replace the selected name there.
        Queue_AddInput(
            {.message = {.window = Focus_Get(), .message = WM_KEYDOWN, .wParam = 'X'}, .text = u"x"});
        // Emptied before the box opens, because the inner dialog has a 101 of its own that reports
        // to this same handler. Otherwise leaving it would open a third one. The local copy keeps
        // the text alive for lParam.
        const std::u16string question = std::exchange(name, {});
        VkwDlg_Box("TestDialog", dialog, Procedure, AsParam(&question));
        return false;
    };
    // Tab opens the inner dialog, where the name must still be whole. Esc closes that one and
    // Enter the outer one.
    EXPECT_EQ(Run("type Anna\nkey Tab\nexpect #101 = Anna SMITH\nkey Esc\nkey Enter"), IDOK);
}

TEST_F(Dialogs, AKeyAnswersNoQuestionThatNobodyCanHaveSeen) {
    const Window edit = Window_CreateEx(0, "EDIT", u"", WS_CHILD | WS_VISIBLE, 0, 0, 100, 20, owner, 101);
    // Reports a key as already taken by the edit field, which is how somebody looks who is in the
    // middle of typing.
    const auto press = [&](WParam key) {
        HastyKeys_OnTaken({.window = edit, .message = WM_KEYDOWN, .wParam = key}, {});
    };
    press('A');
    // True if the key would get through to the question.
    const auto answers = [](int key, const char* text, Qt::KeyboardModifiers held = {}) {
        return !HastyKeys_Swallow(QKeyEvent(QEvent::KeyPress, key, held, text));
    };
    const auto wait = [] { std::this_thread::sleep_for(std::chrono::milliseconds(450)); };
    {
        // Stands for a question on the screen as long as this block lasts.
        const HastyKeys question;
        EXPECT_FALSE(answers(Qt::Key_Return, "\r")) << "not painted yet";
        HastyKeys_OnPaint();
        wait();
        EXPECT_TRUE(answers(Qt::Key_Space, " ")) << "he had time to look";
        // "New York", typed from papers, however slowly.
        EXPECT_FALSE(answers(Qt::Key_W, "w"));
        EXPECT_FALSE(answers(Qt::Key_Return, "\r")) << "right behind it";
        EXPECT_FALSE(answers(Qt::Key_W, "w"));
        wait();
        EXPECT_TRUE(answers(Qt::Key_Backspace, "\b")) << "no button takes it";
        EXPECT_FALSE(answers(Qt::Key_Space, " "));
        // Shift merely makes a capital letter, so this still counts as typing. Alt, further down,
        // is meant for a button and gets through.
        EXPECT_FALSE(answers(Qt::Key_Y, "Y", Qt::ShiftModifier));
        wait();
        EXPECT_TRUE(answers(Qt::Key_Y, "y", Qt::AltModifier));
        EXPECT_TRUE(answers(Qt::Key_Return, "\r"));
        Focus_Set(Window_CreateEx(0, "LISTBOX", u"", WS_CHILD | WS_VISIBLE, 0, 30, 100, 40, owner, 102));
        EXPECT_TRUE(answers(Qt::Key_M, "m")) << "it only chooses a row";
    }
    // When the last key before the question was Alt or Esc, the question was asked for. Y then
    // counts at once, without painting or waiting, although an A was typed just before.
    for (const WParam command : {VK_MENU, VK_ESCAPE}) {
        press('A');
        press(command);
        const HastyKeys question;
        EXPECT_TRUE(answers(Qt::Key_Y, "y")) << "asked for by key " << command;
    }
    HastyKeys_OnMouse();
}

}  // namespace
