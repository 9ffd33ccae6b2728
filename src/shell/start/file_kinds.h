#pragma once

// Enters the program in the desktop's menu, with the kinds of files that a double click opens with it. A
// failure isn't worth a word; without a desktop nothing is done.
void AppReg_Setup();
