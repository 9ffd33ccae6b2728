#pragma once
// Keys in forms: from field to field without the mouse, and typing over what is there.
//
// The data-entry fields of a form are the enabled windows of the classes Label(8) and Label(9). They offer
// the keys below to the form first, as WM_KEYDOWN and WM_KEYUP: what the form answers with something else
// than 0 goes no further.

#include "platform/ui/windows/window.h"

enum class FormMove {
    Next,
    Previous,
    First,
    Last,
    Above,
    Below,
    After
};  // After: the next field, without buttons between
// Moves the focus, at once or when the message that is being handled is done.
void FormNav_MoveFocus(Window form, Window current, FormMove move, bool at_once);
// Tab, Enter, Up and Down, Ctrl+Home and Ctrl+End move between fields. False for any other key.
bool FormNav_HandleKey(Window form, Window current, int key, bool at_once = false);

// ---- for the classes of data-entry fields ----

// Tab, Enter, Esc, Page Up, Page Down, End, Home, Up and Down go to the form first. True when it took the
// key.
bool EditKeys_AskForm(Window edit, unsigned message, WParam key, LParam data);
// Insert mode off: selects the character that the typed one takes the place of. Call it before the field gets
// WM_CHAR.
void EditKeys_Overtype(Window edit, char16_t character);
