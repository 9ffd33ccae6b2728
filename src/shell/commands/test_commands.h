#pragma once
// The commands with which a test's window arms storage/file/test_hook.h. Each is answered by the same
// command, posted to that window. No menu or key leads to them, and no other program can send one.

#include "platform/ui/windows/window.h"

enum TestCommand : int {
    TestReset = 12001,  // value: the test's window
    TestSetEvent = 12002,
    TestArm = 12003,     // value: which check fails, counted from 1
    TestReport = 12004,  // answered with the number of checks so far; so is every check itself
};

// `value` is the lParam of WM_COMMAND. False for any other command.
bool TestHook_OnCommand(int command, LParam value);
