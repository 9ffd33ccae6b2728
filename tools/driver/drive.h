#pragma once
// A scripted user for tests: plays the steps of tools/README.md through the same events as a person's keys
// and clicks.
//
//   Drive_Play("type Anna\nclick OK");                 // waits until the program waits for its user
//   EXPECT_EQ(VkwDlg_Box("VKWDlgName", main, Proc), 1);  // ... as it does here
//   Drive_Finish();                                    // plays what is left
//
// or in one: EXPECT_EQ(Drive_Played("type Anna\nclick OK", [&] { return VkwDlg_Box("VKWDlgName", main, Proc);
// }), 1);
//
// A step that can't be done within five seconds raises std::runtime_error from the loop that waited; it says
// what was expected and shows the window tree.

#include <string_view>

void Drive_Play(std::string_view steps);
void Drive_Finish();
template <class Run>
auto Drive_Played(std::string_view steps, Run run) {
    Drive_Play(steps);
    const auto answer = run();
    Drive_Finish();
    return answer;
}

// For a whole program, first in main: plays the script that $VINEKEEP_DRIVE names, then the program ends. Or
// saves a picture of its first window as $VINEKEEP_PICTURE.
void Drive_FromEnvironment();
