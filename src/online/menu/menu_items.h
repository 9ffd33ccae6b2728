#pragma once
// The items of the Internet menu that the settings can change or add. docs/online.md tells their keys.

#include <string>
#include <string_view>
#include <vector>

enum InetItemFlag : unsigned {
    InetGreyed = 1,
    InetSeparator = 2,
    // The other way round in the settings. Nothing is added to any address, with it or without.
    InetPlain = 4,
    InetRunsProgram = 8,
    InetWantsGedcom = 16,
    InetOpensSubmenu = 32,
    InetInSubmenu = 64,
};

struct InetMenuItem {
    int command = 0;
    std::u16string text;
    std::string address;  // as Online_Resolve takes it, or a program's path
    unsigned flags = 0;

    bool Is(InetItemFlag flag) const { return flags & flag; }
};

// "text|address|flags". An empty text or address leaves the item's.
void InetMenu_ParseItem(std::u16string_view stored, InetMenuItem& item);

// The eight fixed items, then the user's own. Publish has the words for that kind of view.
std::vector<InetMenuItem> InetMenu_Load(int view_kind);

// What Publish does in a kind of view.
struct InetPublishing {
    int command = 0;  // 0: nothing
    int text = 0;
    const char* event = "Unknown Report/Tree Publish";
};
InetPublishing InetMenu_PublishingOf(int view_kind);
