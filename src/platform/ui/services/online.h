#pragma once
// The state of the way to the web, which leads through the desktop's browser.

// Begins a session. False when the desktop has no way to open a web address.
bool Online_Initialize();
// Ends the session; the browser is the user's and stays open.
void Online_Close();

// Has the family file been handed to the web service in this session?
void Online_SetSubmittedOnline(bool submitted);
bool Online_SubmittedOnline();
