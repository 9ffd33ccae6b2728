#pragma once
// The dialog in which the user chooses the toolbar's buttons and their order.

#include <string>
#include <vector>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/windows/window.h"

struct ToolbarCustomize {
    static constexpr int MaxButtons = 25;
    struct Button {
        int command = 0;
        std::u16string name;
        BitmapRef picture;
    };
    std::vector<Button> available;
    std::vector<int> chosen;  // commands in the toolbar's order
    bool reset = false;       // the user wants the standard buttons back
};

// Non-zero when the user confirmed; only then the record has changed.
int CustomTlbrDialog(Window owner, ToolbarCustomize& record);
