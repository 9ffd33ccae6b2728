/*
 * Sets up the shared test hook on command and posts each answer to the window given with
 * TestReset, which has to come first if answers are wanted.
 */
#include "shell/commands/test_commands.h"

#include <algorithm>

#include "platform/ui/windows/message.h"
#include "storage/file/test_hook.h"

bool TestHook_OnCommand(int command, LParam value) {
    static Window driver = nullptr;
    TestHook& hook = TestHook_State();
    switch (command) {
        case TestReset:
            driver = reinterpret_cast<Window>(value);
            // Everything but the event goes back to its default, the report function included. It
            // is set again only when there is a window to report to.
            hook = {.event = hook.event};
            if (driver)
                hook.report = [](std::uint32_t hits) {
                    Window_PostMessage(driver, WM_COMMAND, TestReport, hits);
                };
            break;
        case TestSetEvent: hook.event = static_cast<std::uint32_t>(value); break;
        case TestArm:
            // A target of 0 becomes 1, as checks count from 1. The answer carries the corrected
            // value.
            value = hook.target = std::max(static_cast<std::uint32_t>(value), 1u);
            hook.armed = true;
            break;
        case TestReport: value = hook.hits; break;
        default: return false;
    }
    if (driver) Window_PostMessage(driver, WM_COMMAND, command, value);
    return true;
}
