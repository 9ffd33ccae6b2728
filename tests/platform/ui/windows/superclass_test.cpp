// A superclass sees keys and clicks before its control, and windows its timers, hooks and the end of the
// session.

#include <gtest/gtest.h>

#include <chrono>
#include <future>

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

// A superclass of the edit control is registered for each test; its procedure sees messages first,
// then eats, changes or offers them to the parent, or hands them to the control. The main window
// counts what it is offered and records the end of the session. Further tests follow timers and
// hooks through the message loop, a request from a second thread to come to the front, and a
// termination while a question is open.
int digits_eaten = 0;
int superclass = 0;

// Takes digits for itself, turns "x" into "y" and offers Up to the parent first.
LResult FieldProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The offset of the superclass's own value in each window. It counts the digits of one field,
    // while digits_eaten counts those of all fields.
    const int data = SuperClass_WindowDataOffset(superclass);
    if (message == WM_CHAR && wParam >= '0' && wParam <= '9') {
        Window_SetLong(window, data, Window_GetLong(window, data) + 1);
        ++digits_eaten;
        return 0;
    }
    // Goes on to the control with the changed character.
    if (message == WM_CHAR && wParam == 'x') wParam = 'y';
    // An answer other than zero means that the parent took the key; with zero the control gets it
    // after all.
    if (message == WM_KEYDOWN && wParam == VK_UP &&
        Window_SendMessage(Window_Parent(window), message, wParam, lParam))
        return 0;
    return SuperClass_WndProc(superclass, window, message, wParam, lParam);
}

struct {
    int ups = 0;
    std::vector<int> ended;
} main_got;

LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        // Counting before returning makes the answer for Up at least 1, which tells the field that
        // the key was taken.
        case WM_KEYDOWN: return wParam == VK_UP ? ++main_got.ups : 0;
        // Zero refuses the end of the session; the termination test relies on this refusal having
        // no effect.
        case WM_QUERYENDSESSION: return 0;
        case WM_ENDSESSION: main_got.ended.push_back(static_cast<int>(wParam)); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

class SuperClass : public testing::Test {
  protected:
    void SetUp() override {
        main_got = {};
        digits_eaten = 0;
        RegisterClass({.name = "SuperMain", .background = BACKGROUND_FACE, .procedure = MainProc});
        main = Window_CreateEx(0, "SuperMain", u"Main", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 400, 300,
                               nullptr, 0);
        superclass = SuperClass_Register("TestField", "EDIT", FieldProc);
    }
    void TearDown() override { Window_Destroy(main); }
    Window Field(int id) {
        return Window_CreateEx(0, "TestField", u"", WS_CHILD | WS_VISIBLE, 10, 10 + id * 30, 200, 25, main,
                               id);
    }

    Window main = nullptr;
};

TEST_F(SuperClass, EatsSomeKeysAndPassesOthers) {
    const Window field = Field(1), other = Field(2);
    // The digits are eaten and x becomes y, which leaves "aby". Left and c make it "abcy", Up goes
    // to the parent, and Home with Del removes the a.
    Drive_Play("click #1\ntype a1b2x\nkey Left\ntype c\nkey Up\nkey Home\nkey Del\nexpect #1 = bcy");
    Drive_Finish();
    EXPECT_EQ(digits_eaten, 2);
    EXPECT_EQ(main_got.ups, 1);
    const int data = SuperClass_WindowDataOffset(superclass);
    EXPECT_EQ(Window_GetLong(field, data), 2);
    // The value belongs to the window, so the untouched field still has zero.
    EXPECT_EQ(Window_GetLong(other, data), 0);
}

TEST_F(SuperClass, TimersCallAndHooksSwallow) {
    int calls = 0, seen = 0;
    Timer_Set(main, 1, 1, [&](Window window, int id) {
        if (++calls == 3) Timer_Kill(window, id);
    });
    // Counts a key press before deciding, so the swallowed Q is among the three. True keeps the
    // message from the field, and no q is written.
    const int hook = Hook_Set(Hook::Keyboard, [&](const Message& message) {
        seen += message.message == WM_KEYDOWN;
        return message.wParam == 'Q';
    });
    const Window field = Field(1);
    Drive_Play("click #1\ntype aqb");
    Drive_Finish();
    Hook_Remove(hook);
    EXPECT_EQ(Window_GetText(field), u"ab");
    EXPECT_EQ(seen, 3);
    // Keeps the loop running for another 50 ms, in which a timer that was not really killed would
    // call a fourth time.
    Timer_Set(nullptr, 0, 50, [](Window, int id) {
        Timer_Kill(nullptr, id);
        Message_PostQuit(0);
    });
    Message message;
    while (Message_Get(message)) Message_Process(message);
    EXPECT_EQ(calls, 3);
}

TEST_F(SuperClass, ALaterRunBringsTheMainWindowToTheFront) {
    SetGlobalWnd(main);
    // With no other run to be found, this one is not taken for it.
    EXPECT_EQ(Ui_ActivateRunning(), RunBefore::None);
    const Window other = Window_CreateEx(0, "SuperMain", u"Other", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0,
                                         100, 100, nullptr, 0);
    EXPECT_EQ(Window_Active(), other);
    std::future<RunBefore> later = std::async(std::launch::async, [] { return Ui_ActivateRunning(); });
    // The other thread waits for this one to answer, so messages have to be served until its
    // result is there. Calling get() at once would leave the request unserved, and a waiting
    // Message_Get could miss the end.
    while (later.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        if (Message message; Message_Peek(message)) Message_Process(message);
    EXPECT_EQ(later.get(), RunBefore::Answered);
    EXPECT_EQ(Window_Active(), main);
    Window_Destroy(other);
}

TEST_F(SuperClass, ATerminationSignalClosesQuestionsAndCannotBeRefused) {
    Drive_Play("expect Replace?\nterminate");
    // The open question ends with an error instead of an answer. The next one comes back as
    // cancelled with no script left to answer it.
    EXPECT_THROW(MsgBox_String(main, u"Replace?", MB_YESNO), ProgramError);
    EXPECT_EQ(MsgBox_String(main, u"Again?", MB_RETRYCANCEL), IDCANCEL);
    EXPECT_TRUE(main_got.ended.empty());  // not under the feet of who asked

    // The end of the session is told once the loop runs again: one WM_ENDSESSION with 1, although
    // the main window refused.
    for (Message message; Message_Get(message);) Message_Process(message);
    EXPECT_EQ(main_got.ended, std::vector<int>{1});
}

}  // namespace
