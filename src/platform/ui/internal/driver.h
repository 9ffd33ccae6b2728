#pragma once
// The scripted user inside the program; see tools/README.md.

void Driver_Start();   // when the environment names a script or a picture
bool Driver_OnIdle();  // nothing is left to do: does the next step. False when there is none
bool Driver_IsActive();  // somebody answers dialogs, though there is no display
