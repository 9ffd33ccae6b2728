// Menus as data: items, popups and their state.

#include "platform/ui/menus/menu.h"

#include <algorithm>
#include <charconv>
#include <memory>
#include <unordered_map>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/internal/menu_data.h"
#include "platform/ui/internal/resource_lines.h"

namespace {

// A Menu is a key into this map and no pointer to its data, so a handle that was destroyed is
// simply not found. The map is never freed, so menus can still be used while static objects are
// destroyed at exit.
std::unordered_map<std::uintptr_t, std::unique_ptr<MenuData>>& All() {
    static auto* menus = new std::unordered_map<std::uintptr_t, std::unique_ptr<MenuData>>;
    return *menus;
}

// The pointer holds only until items are added to or removed from that menu. Null for an unknown
// menu or a position out of range.
MenuItem* ItemAt(const MenuPlace& place) {
    MenuData* data = Menu_Data(place.menu);
    return data && place.position >= 0 && place.position < static_cast<int>(data->items.size())
               ? &data->items[place.position]
               : nullptr;
}

// Of the flags only these states are kept, and MF_DISABLED becomes MF_GRAYED, so later tests need
// to look at one bit. With MF_POPUP `id` carries the menu to hang in instead of a command.
MenuItem MakeItem(unsigned flags, MenuOrId id, std::u16string_view text) {
    MenuItem item{.text = std::u16string(text), .state = flags & (MF_GRAYED | MF_CHECKED | MF_SEPARATOR)};
    if (flags & MF_DISABLED) item.state |= MF_GRAYED;
    if (flags & MF_POPUP)
        item.popup = reinterpret_cast<Menu>(id.value);
    else
        item.id = static_cast<int>(id.value);
    return item;
}

// A line is "-" for a separator, starts with a number for a command, or else is the title of a
// popup. Indentation tells which menu it goes to: after "&File", an indented "12 Open" goes into
// that popup, and an unindented "&Edit" returns to the bar.
void FillFromFile(Menu bar, std::string_view text, Accelerators keys) {
    struct Level {
        Menu menu;
        int indent;  // of its lines
    };
    // The bar is the bottom level and is never popped, so back() has something to return.
    std::vector<Level> levels{{bar, 0}};
    Menu opened = nullptr;  // the popup whose first line may come next
    Resource_ForEachLine(text, [&](const ResourceLine& line) {
        // Any deeper indent opens the level, whatever its width. Without a deeper line right after
        // the title the popup stays empty.
        if (opened && line.indent > levels.back().indent) levels.push_back({opened, line.indent});
        while (levels.size() > 1 && line.indent < levels.back().indent) levels.pop_back();
        opened = nullptr;
        const Menu menu = levels.back().menu;
        if (line.whole == "-") {
            AppendMenu(menu, MF_SEPARATOR, 0);
            return;
        }
        int id = 0;
        // from_chars stops where it began when there is no number, which marks the line as a
        // title.
        const auto after = std::from_chars(line.whole.data(), line.whole.data() + line.whole.size(), id).ptr;
        if (after == line.whole.data()) {
            opened = CreatePopupMenu();
            AppendMenu(menu, MF_POPUP, opened, ToUtf16(line.whole));
            return;
        }
        std::string_view rest = line.whole.substr(after - line.whole.data());
        const auto trimmed = [](std::string_view part) {
            const std::size_t first = part.find_first_not_of(' ');
            // For blanks alone `first` is npos, which substr must not get.
            return first == std::string_view::npos
                       ? std::string_view()
                       : part.substr(first, part.find_last_not_of(' ') - first + 1);
        };
        // "12 Open | Ctrl+O" becomes "Open", a tab and "Ctrl+O". Without a bar the key comes from
        // the accelerators; a bar with nothing behind it shows no key even if they have one.
        const std::size_t bar_at = rest.find('|');
        std::string item(trimmed(rest.substr(0, bar_at)));
        const std::string_view key =
            bar_at == std::string_view::npos ? Keys_NameOf(keys, id) : trimmed(rest.substr(bar_at + 1));
        if (!key.empty()) item += "\t" + std::string(key);
        AppendMenu(menu, MF_STRING, id, ToUtf16(item));
    });
}

}  // namespace

MenuData* Menu_Data(Menu menu) {
    const auto found = All().find(reinterpret_cast<std::uintptr_t>(menu));
    return found == All().end() ? nullptr : found->second.get();
}

MenuPlace Menu_Find(Menu menu, int item, unsigned flags) {
    const MenuData* data = Menu_Data(menu);
    if (!data) return {};
    // A position counts in this menu alone, while a command is looked for in the popups too.
    if (flags & MF_BYPOSITION)
        return item >= 0 && item < static_cast<int>(data->items.size()) ? MenuPlace{menu, item} : MenuPlace{};
    // Goes depth first, so a command inside a popup is found before the same one further down in
    // this menu. A popup itself doesn't match by command.
    for (int i = 0; i < static_cast<int>(data->items.size()); ++i) {
        const MenuItem& at = data->items[i];
        if (at.popup) {
            if (const MenuPlace below = Menu_Find(at.popup, item, flags); below.menu) return below;
        } else if (at.id == item && !(at.state & MF_SEPARATOR && item == 0)) {
            return {menu, i};
        }
    }
    return {};
}

Menu CreatePopupMenu() {
    static std::uintptr_t last = 0x10000;  // no small number is a menu
    // Numbers count up and are not used again, so an old handle can't come to mean a newer menu.
    All().emplace(++last, std::make_unique<MenuData>());
    return reinterpret_cast<Menu>(last);
}

Menu LoadMenu(std::string_view name, Accelerators keys) {
    const auto text = Resource_ReadFile("menus/" + std::string(name) + ".menu");
    if (!text) return nullptr;
    const Menu bar = CreatePopupMenu();
    FillFromFile(bar, *text, keys);
    return bar;
}

void DestroyMenu(Menu menu) {
    const auto found = All().find(reinterpret_cast<std::uintptr_t>(menu));
    if (found == All().end()) return;
    // The data leaves the map before the popups are destroyed. The recursion erases other entries,
    // and a menu that is reached again on the way down is no longer found, so it ends.
    const std::unique_ptr<MenuData> data = std::move(found->second);
    All().erase(found);
    for (const MenuItem& item : data->items)
        if (item.popup) DestroyMenu(item.popup);
    MenuBar_Changed(menu);
}

Menu GetSubMenu(Menu menu, int position) {
    const MenuItem* item = ItemAt({menu, position});
    return item ? item->popup : nullptr;
}

int GetMenuItemCount(Menu menu) {
    const MenuData* data = Menu_Data(menu);
    return data ? static_cast<int>(data->items.size()) : -1;
}

int GetMenuItemId(Menu menu, int position) {
    const MenuItem* item = ItemAt({menu, position});
    if (!item || item->popup) return -1;
    return item->state & MF_SEPARATOR ? 0 : item->id;
}

std::u16string GetMenuString(Menu menu, int item, unsigned flags) {
    const MenuItem* found = ItemAt(Menu_Find(menu, item, flags));
    return found ? found->text : std::u16string();
}

int GetMenuState(Menu menu, int item, unsigned flags) {
    const MenuItem* found = ItemAt(Menu_Find(menu, item, flags));
    // MF_POPUP isn't stored in the state but derived from the popup that hangs there.
    return found ? static_cast<int>(found->state | (found->popup ? unsigned{MF_POPUP} : 0u)) : -1;
}

int EnableMenuItem(Menu menu, int item, unsigned flags) {
    const MenuPlace place = Menu_Find(menu, item, flags);
    MenuItem* found = ItemAt(place);
    if (!found) return -1;
    const unsigned before = found->state;
    const unsigned grey = flags & (MF_GRAYED | MF_DISABLED) ? unsigned{MF_GRAYED} : 0u;
    found->state = (before & ~MF_GRAYED) | grey;
    // Only a real change is reported, so setting the same state again costs the bar nothing. The
    // answer is the state before: MF_GRAYED or 0.
    if (found->state != before) MenuBar_Changed(place.menu);
    return static_cast<int>(before & MF_GRAYED);
}

int CheckMenuItem(Menu menu, int item, unsigned flags) {
    MenuItem* found = ItemAt(Menu_Find(menu, item, flags));
    if (!found) return -1;
    const unsigned before = found->state;
    // Takes the one bit from the flags, so that MF_BYPOSITION doesn't get into the state.
    found->state = (before & ~MF_CHECKED) | (flags & MF_CHECKED);
    return static_cast<int>(before & MF_CHECKED);
}

bool AppendMenu(Menu menu, unsigned flags, MenuOrId id, std::u16string_view text) {
    MenuData* data = Menu_Data(menu);
    if (!data) return false;
    data->items.push_back(MakeItem(flags, id, text));
    MenuBar_Changed(menu);
    return true;
}

bool InsertMenu(Menu menu, int before, unsigned flags, MenuOrId id, std::u16string_view text) {
    const MenuPlace place = Menu_Find(menu, before, flags);
    // When `before` isn't there, the item goes to the end of `menu` itself. Otherwise it goes into
    // the menu where `before` was found, which may be a popup further down.
    if (!place.menu) return AppendMenu(menu, flags, id, text);
    MenuData* data = Menu_Data(place.menu);
    data->items.insert(data->items.begin() + place.position, MakeItem(flags, id, text));
    MenuBar_Changed(place.menu);
    return true;
}

bool ModifyMenu(Menu menu, int item, unsigned flags, MenuOrId id, std::u16string_view text) {
    const MenuPlace place = Menu_Find(menu, item, flags);
    MenuItem* found = ItemAt(place);
    if (!found) return false;
    // The state is built anew from the flags, so an item loses its tick unless MF_CHECKED is given
    // again. The round mark has no flag and is carried over.
    MenuItem changed = MakeItem(flags, id, text);
    changed.bullet = found->bullet;
    // The old popup is remembered before the item is overwritten, and destroyed only when another
    // popup or a command takes its place.
    const Menu dropped = found->popup == changed.popup ? nullptr : found->popup;
    *found = std::move(changed);
    if (dropped) DestroyMenu(dropped);
    MenuBar_Changed(place.menu);
    return true;
}

bool DeleteMenu(Menu menu, int item, unsigned flags) {
    const MenuPlace place = Menu_Find(menu, item, flags);
    const MenuItem* found = ItemAt(place);
    if (!found) return false;
    // Read before the erase, after which `found` no longer points to this item.
    const Menu popup = found->popup;
    auto& items = Menu_Data(place.menu)->items;
    items.erase(items.begin() + place.position);
    if (popup) DestroyMenu(popup);
    MenuBar_Changed(place.menu);
    return true;
}

bool SetMenuItemBullet(Menu menu, int item, unsigned flags) {
    MenuItem* found = ItemAt(Menu_Find(menu, item, flags));
    if (found) found->bullet = true;
    return found;
}
