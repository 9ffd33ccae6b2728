#pragma once
// What the files of the window layer share among themselves: window.cpp, placement.cpp, message.cpp, ...

#include <string>

#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/windows/message.h"

// class.cpp
const ClassRecord* Class_Find(std::string_view name);

// record.cpp
void Record_Add(WindowRecord* record);  // gives it a handle; owns it from then on
// With all windows in it. Their handles are invalid from now on; memory and widgets go when it is safe.
void Record_Remove(WindowRecord* record);
void Record_BindWidget(const QWidget* widget, WindowRecord* record);  // null: Qt serves this widget itself
void Record_FreeRemoved();                                            // called by every loop
const std::vector<WindowRecord*>& Record_TopLevels();                 // oldest first

// frame.cpp
void Frame_Create(WindowRecord& record);       // makes widget and frame
void Frame_PlaceClient(WindowRecord& record);  // after the menu bar changed
Size Frame_LargestWindow();                    // that leaves room for its title bar
// What the screen shows of a dialog that wants that place. One that is larger than the screen scrolls; for
// the program, it has its whole size.
Rect Frame_KeepOnScreen(WindowRecord& record, const Rect& place);
void Frame_BringIntoSight(const WindowRecord& record);  // in such a dialog
void Placement_Changed(WindowRecord& record, const Rect& place,
                       int size_kind);  // from Qt: the desktop moved it

void Placement_ClientChanged(WindowRecord& record);  // scroll bars came or went: the client area follows

// message.cpp
struct InputMessage {
    Message message;
    std::u16string text;  // what the key writes
    KeysHeld held;
};
void Queue_AddInput(InputMessage event);
void Queue_RemoveWindow(Window window);
std::u16string Queue_RemoveKeys();  // what was typed ahead; answers its text
void Queue_Wake();                  // a loop that waits looks round again
Window Queue_MouseWindow();         // the one that the mouse was over last
void Queue_Serve(bool wait);        // lets Qt work once
void Queue_ServeBusy();  // during a long job: paints and delivers what is posted; keys and clicks wait
int Queue_LoopDepth();   // messages being dispatched

// painting.cpp
WindowRecord* Paint_Next();                      // a visible window with something to paint
void Paint_InvalidateAll(WindowRecord& record);  // with its children
void Paint_UpdateTree(WindowRecord& record);     // paints what is invalid in it and its children, at once
void Paint_Resize(WindowRecord& record);         // its surface follows the client area

// focus.cpp
void Focus_Activate(WindowRecord* top);        // none: another program is active now
void Focus_LeaveWindow(WindowRecord& record);  // before it is hidden or destroyed
bool Focus_WasJustActivated(const WindowRecord& top);

// input.cpp
void Input_Install();

// desktop.cpp
void Desktop_Watch();  // from now on windows hear of other colours, fonts and screens

// desktop_style.cpp
void DesktopStyle_Install();

// timer.cpp
void Timer_KillAll(Window window);
bool Timer_Next(Message& message);
void Timer_Call(const Message& message);

// menu.cpp
void Menu_AttachBar(WindowRecord& record);
int Menu_BarHeight(const WindowRecord& record, int width);
bool Menu_OpenByLetter(Window top, char16_t letter);  // a marked letter of the menu bar, or 0: the first menu

// msgbox.cpp, progress_box.cpp: the boxes of code without windows
void MsgBox_Initialize();
void ProgressBox_Initialize();

// session.cpp
void Session_Initialize();
// After a termination signal no loop waits for the user any more, and long jobs stop.
bool Session_IsTerminating();
// Then raises ErrorCancelled, in place of an answer that the user never gave.
void Session_GiveUpQuestion();
void Session_OnIdle();  // the main loop has nothing to do: takes the next step to the end
