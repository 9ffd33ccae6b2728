#pragma once
// Which buttons the toolbars have, for each kind of view.

#include <span>
#include <vector>

inline constexpr int ToolbarGap = -1;  // in place of a command: room between two buttons

struct ToolbarButton {
    int command;
    int bitmap = 0;  // label
    int tip = 0;     // text of the help library
    int menu = 0;    // first of several commands that it offers: see Toolbar_GetMenu
    int width_level = 0;
    const char* event = nullptr;  // its name in usage events
};

// 0 below 800 pixels, 1 below 1024, 2 above: narrow windows have fewer buttons.
int Toolbar_WidthLevel(int width);
// `archive`: the file of an archive disc is shown. `custom`: the commands that the user chose, if any.
std::vector<ToolbarButton> Toolbar_GetSet(int view_kind, bool archive, int width_level,
                                          const std::vector<int>& custom);
std::span<const ToolbarButton> Toolbar_GetChoice();  // what the user can choose from
bool Toolbar_CanBeChosen(int command);
// The vertical bar with the tools of charts and reports; empty for views without.
std::vector<ToolbarButton> Toolbar_GetFormatSet(int view_kind);

struct ToolbarMenuItem {
    int command;
    int text;
};
const std::vector<ToolbarMenuItem>& Toolbar_GetMenu(int menu);
