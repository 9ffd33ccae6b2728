#pragma once
// A number to type, or to step with two arrows and the keys Up and Down: class Label(16), "VKWClassEditNum"
// in dialogs.
//
// Give it its range after it was made; until then it takes 0 to 100. What is typed is brought into the range
// when it is asked for, not before: "1" is on the way to "15". An empty field counts as 0.
// The parent hears of every change with EN_CHANGE.

#include "platform/ui/windows/window.h"

void SpinEdit_Register();  // harmless when repeated

// Whole numbers. `limit` is how many characters can be typed.
void SpinEdit_SetInt(Window edit, int value, int step, int minimum, int maximum, int limit);
int SpinEdit_GetInt(Window edit);
// The same for numbers beyond an int.
void SpinEdit_SetLong(Window edit, long value, long step, long minimum, long maximum, int limit);
long SpinEdit_GetLong(Window edit);
// Shown with two decimals and the desktop's decimal separator; point and comma are understood.
void SpinEdit_SetReal(Window edit, double value, double step, double minimum, double maximum, int limit);
double SpinEdit_GetReal(Window edit);
void SpinEdit_SetMaximum(Window edit, double maximum);  // for the arrows; what it shows stays

void SpinEdit_Clear(Window edit);  // shows no number, as for several items that differ
