#pragma once
// What a window shows, control by control, and how that differs from what it showed before. Each window
// stands once, as it looks when it opens, in tests/looks/windows; all else that is kept of it tells only what
// differs.

#include <string>
#include <vector>

#include "support/line_differences.h"

struct ControlLook {
    std::string name;  // "#168"; its text, in quotes, where it has no number
    std::string mark;  // <> button, <<>> the one that Enter presses, [x] check box, (o) radio button, = field
    std::string text;
    std::string entries;  // of a combo box
    std::string tip;      // how it begins
    bool grey = false;
    std::vector<int> place;  // left, top, width, height; none for what its window places anew all the time
    TextLines rows;          // of a list, or what it draws
};

struct WindowLook {
    std::string kind;  // a dialog's template, the name of a view, the title of one of the desktop's dialogs
    std::vector<ControlLook> controls;  // the first is the window itself, with its title
    std::string focus;                  // on which of them
};

// For a file that holds one window, and back.
std::string Look_Write(const WindowLook& look);
WindowLook Look_Read(const std::string& kind, const std::string& text);

// A line for each control that differs, which says only what of it does; none when all is the same. Places
// may differ by some pixels.
std::string Look_Changes(const WindowLook& before, const WindowLook& now);
// The same of lines: "+" before each that is new and "-" before what is gone, in the order of the screen.
std::string Lines_Changes(const TextLines& before, const TextLines& now, double tolerance);
