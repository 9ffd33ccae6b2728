#pragma once
// Searches a folder and all below it for files, while the dialog that shows the search stays alive.

#include <functional>
#include <string>

#include "platform/ui/windows/window.h"

struct DirWalk {
    Window dialog = nullptr;  // its messages are served on the way; closing it stops the walk
    std::function<void(const std::string& path)> found;
    std::function<void(const std::string& folder)> in_folder;  // where the walk is, to be shown
    bool aborted = false;
};

// The path is a folder and patterns for the names: "/home/anna/*.vkw;*.ged". Links aren't followed, nor the
// system's own folders entered. True when the walk was stopped, as the end of the program does, too.
bool DirWalk_Run(DirWalk& walk, const std::string& path);
void DirWalk_Abort(DirWalk& walk);  // from a call-back, or from the dialog's Stop button
