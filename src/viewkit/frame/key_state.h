#pragma once
// The keys that hold: Insert for all text fields at once, Caps Lock and Num Lock for the status bar.

void Key_InstallHook();  // watches them; reads whether the user likes to insert or to overtype
void Key_RemoveHook();
void Key_ReadInsertMode();  // again, when the setting has changed
bool Key_IsHookOn();        // the user may have switched it off

bool Key_IsInsertMode();  // else what is typed replaces what is there
bool Key_CapsLockOn();
bool Key_NumLockOn();

// Held down right now: this one alone, or none of Ctrl, Alt and Shift.
bool Key_CtrlOnly();
bool Key_ShiftOnly();
bool Key_NoModifiers();
