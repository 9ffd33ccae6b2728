#pragma once
// A number that the user sets with a scroll bar in a dialog, and reads in a text beside it.

#include "platform/ui/windows/message.h"

struct ValueBar {
    int control = 0;  // ids in the dialog
    int number = 0;
    int minimum = 0, maximum = 100;
    int value = 0;

    // Give it the dialog's messages. True for those after which the value is shown anew: WM_INITDIALOG and
    // scrolling.
    bool Follow(Window dialog, unsigned message, WParam wParam);
};
