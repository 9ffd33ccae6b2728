// The progress box: Stop ends the job, windows go on painting, what the user types waits.

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

// Number of WM_USER messages that reached MainProc.
int posted = 0;

LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_USER) ++posted;
    return Window_DefProc(window, message, wParam, lParam);
}

TEST(ProgressBox, StopsAndLetsPostedMessagesArrive) {
    String_Initialize();
    RegisterClass({.name = "ProgressMain", .background = BACKGROUND_FACE, .procedure = MainProc});
    const Window main = Window_CreateEx(0, "ProgressMain", u"Main", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0,
                                        400, 300, nullptr, 0);
    const Window edit = Window_CreateEx(0, "EDIT", u"", WS_CHILD | WS_VISIBLE, 10, 10, 200, 25, main, 1);
    Focus_Set(edit);
    // This setting outlives the test, hence WaitBox_ResetTimes at the end.
    WaitBox_SetTimes(0);
    Drive_Play("stop\ntype later");
    // Posted before the job begins and counted before Drive_Finish, so it can arrive only while
    // the job runs.
    Window_PostMessage(main, WM_USER);
    int code = 0;
    try {
        const WaitBoxScope box(189);
        // Ends the loop after ten seconds if Stop has no effect; code then stays 0 and the test
        // fails instead of hanging.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (std::chrono::steady_clock::now() < end) WaitBox(40, 100);
    } catch (const ProgramError& error) {
        code = error.code();
    }
    EXPECT_EQ(code, 101);
    EXPECT_EQ(posted, 1);
    // The keys were played during the job but must not reach the field yet; they arrive in
    // Drive_Finish.
    EXPECT_EQ(Window_GetText(edit), u"");
    EXPECT_EQ(Focus_Get(), edit);
    Drive_Finish();
    EXPECT_EQ(Window_GetText(edit), u"later");
    WaitBox_ResetTimes();
    Window_Destroy(main);
}

TEST(ProgressBox, ATerminationSignalStopsTheJob) {
    Ui_Initialize();
    WaitBox_SetTimes(0);
    // By default SIGTERM ends the process, so it may be raised only after Ui_Initialize. It comes
    // before the job, which has to notice it at a later WaitBox call.
    std::raise(SIGTERM);
    const auto job = [] {
        const WaitBoxScope box(189);
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (std::chrono::steady_clock::now() < end) WaitBox(40, 100);
    };
    EXPECT_THROW(job(), ProgramError);
    WaitBox_ResetTimes();
    // Uses up what the signal left in the queue, until Message_Get returns false, so that the next
    // test doesn't meet it.
    for (Message message; Message_Get(message);) Message_Process(message);
}

}  // namespace
