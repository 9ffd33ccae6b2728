#pragma once
// A view that only tells something and leads elsewhere: a title, a text, and buttons that give commands.

#include <string>
#include <vector>

#include "viewkit/view/view_registry.h"

struct Notice {
    struct Choice {
        int command;  // of the main window
        int bitmap;   // label
        int text;     // user text beside the button: a name, and below it what it is for
    };
    std::u16string title, text;
    std::vector<Choice> choices = {};
};

ViewPage NoticePage_Create(AppState& app, Notice notice);
