// Keys that stand for commands. The menu is asked first, so what is greyed there can't be reached by its key
// either.

#include <algorithm>
#include <charconv>
#include <iterator>
#include <map>

#include "platform/base/resources/resource_file.h"
#include "platform/base/system.h"
#include "platform/ui/internal/menu_data.h"
#include "platform/ui/internal/resource_lines.h"
#include "platform/ui/windows/input.h"

// Entries keep the order of the file, and both searches take the first that fits. `name` is the
// key as spelled there: menus show it, and it is compared with kEditingKeys.
struct AcceleratorTable {
    struct Entry {
        KeyCombination keys;
        int command;
        std::string name;
    };
    std::vector<Entry> entries;
};

namespace {

struct KeyName {
    std::string_view name;
    int key;
};
constexpr KeyName KeyNames[] = {
    {"Up", VK_UP},        {"Down", VK_DOWN},  {"Left", VK_LEFT},      {"Right", VK_RIGHT},
    {"Home", VK_HOME},    {"End", VK_END},    {"PgUp", VK_PRIOR},     {"PgDn", VK_NEXT},
    {"Ins", VK_INSERT},   {"Del", VK_DELETE}, {"Backspace", VK_BACK}, {"Tab", VK_TAB},
    {"Enter", VK_RETURN}, {"Esc", VK_ESCAPE}, {"Space", VK_SPACE},    {"Apps", VK_APPS},
    {"NumPlus", VK_ADD},  {"Alt", VK_MENU},   {"Ctrl", VK_CONTROL},   {"Shift", VK_SHIFT},
};

// By these a text is edited. Where a dialog stands beside the window, they are meant for its fields.
constexpr std::string_view kEditingKeys[] = {"Ctrl+C",    "Ctrl+V",    "Ctrl+X", "Ctrl+Z",       "Ctrl+Ins",
                                             "Shift+Ins", "Shift+Del", "Del",    "Alt+Backspace"};

// Not so a window that stands by itself, such as that of help: its keys are its own.
bool BelongsTo(Window window, Window main) {
    while (window && window != main) window = Window_Parent(window);
    // The walk stops at `main` or, past the last parent, at null. So a window belongs to itself,
    // and nothing belongs to a null `main`.
    return window;
}

}  // namespace

// Strips held keys from the front until one name is left: "Ctrl+Shift+F5" sets control and shift,
// then reads "F5". Whatever can't be read gives an empty combination, whose key is 0.
KeyCombination Key_FromName(std::string_view name) {
    KeyCombination keys;
    // A plus at the very end separates nothing: "Ctrl+" stays whole and is then found in no table.
    for (std::size_t plus; (plus = name.find('+')) != std::string_view::npos && plus + 1 < name.size();
         name.remove_prefix(plus + 1)) {
        const std::string_view held = name.substr(0, plus);
        if (held == "Ctrl")
            keys.control = true;
        else if (held == "Shift")
            keys.shift = true;
        else if (held == "Alt")
            keys.alt = true;
        else
            return {};
    }
    int number = 0;
    // The virtual key codes of capital letters and digits equal their characters. A lone "F" is
    // taken here as the letter, before function keys are tried.
    if (name.size() == 1 && ((name[0] >= 'A' && name[0] <= 'Z') || (name[0] >= '0' && name[0] <= '9'))) {
        keys.key = name[0];
    } else if (name.size() > 1 && name[0] == 'F' &&
               std::from_chars(name.data() + 1, name.data() + name.size(), number).ptr ==
                   name.data() + name.size()) {
        // The number must reach the end of the name, so "F5x" isn't a function key. "F5" gives
        // VK_F1 + 4, and "F25" gives 0.
        keys.key = number >= 1 && number <= 24 ? VK_F1 + number - 1 : 0;
    } else {
        const auto found = std::find_if(std::begin(KeyNames), std::end(KeyNames),
                                        [&](const KeyName& k) { return k.name == name; });
        keys.key = found == std::end(KeyNames) ? 0 : found->key;
    }
    // Drops the held keys as well when the key itself is unknown.
    return keys.key ? keys : KeyCombination{};
}

std::string_view Keys_NameOf(Accelerators keys, int command) {
    if (!keys) return {};
    const auto entry = std::ranges::find(keys->entries, command, &AcceleratorTable::Entry::command);
    // The view points into the table, which LoadAccelerators keeps until the program ends.
    return entry == keys->entries.end() ? std::string_view() : entry->name;
}

Accelerators LoadAccelerators(std::string_view name) {
    // Callers hold pointers to these tables, and a map doesn't move its elements when others are
    // added. A missing file isn't remembered, so the next call looks for it again.
    static std::map<std::string, AcceleratorTable, std::less<>> loaded;
    const auto known = loaded.find(name);
    if (known != loaded.end()) return &known->second;
    const auto text = Resource_ReadFile("menus/" + std::string(name) + ".keys");
    if (!text) return nullptr;
    AcceleratorTable& table = loaded[std::string(name)];
    Resource_ForEachLine(*text, [&](const ResourceLine& line) {
        AcceleratorTable::Entry entry{};
        if (line.words.size() >= 2) {
            entry.keys = Key_FromName(line.words[0].text);
            entry.command = std::atoi(line.words[1].text.c_str());
            entry.name = line.words[0].text;
        }
        // 0 means unreadable for both: atoi gives it for a word that is no number. Such a line is
        // logged and the rest still load.
        if (entry.keys.key && entry.command)
            table.entries.push_back(entry);
        else
            Log("keys " + std::string(name) + ", line " + std::to_string(line.number) +
                " can't be read: " + std::string(line.whole));
    });
    return &table;
}

bool TranslateAccelerator(Window window, Accelerators table, const Message& message) {
    if (!table || (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN)) return false;
    if (!BelongsTo(message.window, window)) return false;
    // Held keys must match exactly, so an entry for Ctrl+S doesn't answer to Ctrl+Shift+S.
    const bool shift = Key_IsDown(VK_SHIFT), control = Key_IsDown(VK_CONTROL), alt = Key_IsDown(VK_MENU);
    const auto entry =
        std::find_if(table->entries.begin(), table->entries.end(), [&](const AcceleratorTable::Entry& e) {
            return e.keys.key == message.wParam && e.keys.shift == shift && e.keys.control == control &&
                   e.keys.alt == alt;
        });
    if (entry == table->entries.end()) return false;
    // Compares top-level windows, so a field in the main window itself doesn't keep these keys
    // from being commands.
    if (Window_TopLevel(message.window) != window && std::ranges::count(kEditingKeys, entry->name))
        return false;
    // The key is taken but does nothing while the window is disabled or the mouse is captured.
    if (!Window_IsEnabled(window) || Capture_Get()) return true;
    const Menu bar = GetMenu(window);
    if (const MenuPlace place = Menu_Find(bar, entry->command, MF_BYCOMMAND); place.menu) {
        // The position of the popup on the bar, which goes with WM_INITMENUPOPUP; it stays 0 for
        // one that isn't directly on the bar.
        int position = 0;
        for (int i = 0; i < GetMenuItemCount(bar); ++i)
            if (GetSubMenu(bar, i) == place.menu) position = i;
        Window_SendMessage(window, WM_INITMENU, reinterpret_cast<WParam>(bar));
        Window_SendMessage(window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(place.menu), position);
        // Read only after both messages, because their handlers may grey or enable the item. They
        // may also remove it: the answer is then -1, which has the bit of MF_GRAYED set, hence the
        // test of the sign.
        const int state = GetMenuState(bar, entry->command, MF_BYCOMMAND);
        if (state >= 0 && state & MF_GRAYED) return true;
    }
    // The 1 in the high word tells the window that a key and not the menu sent the command.
    Window_SendMessage(window, WM_COMMAND, MakeLong(entry->command, 1));
    return true;
}
