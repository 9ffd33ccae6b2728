#pragma once
// Starting and ending the window system, and facts about the desktop.

#include <functional>
#include <string>

// Starts it. Harmless when repeated, and done by itself when the first window or font is made.
void Ui_Initialize();
// After the last window is gone.
void Ui_Uninitialize();

// Is this program running already, for the same settings? Then its main window is brought to the front, it
// gets the file that the user wants to see, and this run can end; Silent: it hasn't answered for some
// seconds. Else this run is the one that later ones will find: `open` gets their files, at any time, also
// while a dialog is open.
enum class RunBefore { None, Answered, Silent };
RunBefore Ui_ActivateRunning(const std::string& file = {},
                             std::function<void(const std::string& file)> open = {});

// The question alone: that run notices nothing, and later ones won't find this one.
bool Ui_IsRunning();
// Only the main loop is running, and no dialog or menu is open: a timer may do something of its own.
bool Ui_WaitsForCommand();
// A top-level window takes the whole screen, the desktop's panels too.
void Ui_CoverScreen(struct WindowHandle* window);

// False in tests and batch runs, whose windows nobody sees.
bool Ui_IsOnDesktop();
// Where the user keeps documents, with a slash at the end. Made when missing.
std::string Desktop_DocumentsFolder();

enum : int {
    SM_CXSCREEN = 0,
    SM_CYSCREEN = 1,
    SM_CXVSCROLL = 2,
    SM_CYHSCROLL = 3,
    SM_CYCAPTION = 4,
    SM_CXBORDER = 5,
    SM_CYBORDER = 6,
    SM_CYMENU = 15,
    SM_CYCURSOR = 14,
    SM_CXFRAME = 32,
    SM_CYFRAME = 33,
    SM_CXMENUCHECK = 71,
    SM_CYMENUCHECK = 72,
};
int GetSystemMetrics(int what);  // pixels

// The number of the message that asks the main window for help: wParam 0, lParam a topic, dialog, control or
// command.
unsigned HelpMessage();
