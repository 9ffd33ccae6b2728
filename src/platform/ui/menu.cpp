/*
 * Does nothing: a menu bar takes no height, and letters, dialog messages and idle calls are all
 * declined.
 */
#include "platform/ui/internal/windows.h"
void Menu_AttachBar(WindowRecord&) {}
int Menu_BarHeight(const WindowRecord&, int) { return 0; }
bool Menu_OpenByLetter(Window, char16_t) { return false; }
bool Message_IsDialog(const Message&) { return false; }
void MessageBeep(int) {}
#include "platform/ui/internal/driver.h"
void Driver_Start() {}
bool Driver_OnIdle() { return false; }
