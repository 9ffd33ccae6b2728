/*
 * Counts the checks of the armed event and makes the one numbered `target` fail.
 */
#include "storage/file/test_hook.h"

TestHook& TestHook_State() {
    static TestHook hook;
    return hook;
}

bool TestHook_Check(TestEvent event) {
    TestHook& hook = TestHook_State();
    const bool fires = hook.armed && hook.event == event && ++hook.hits == hook.target;
    if (hook.report) hook.report(hook.hits);
    return fires;
}
