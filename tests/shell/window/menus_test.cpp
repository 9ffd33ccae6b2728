// The menu files: no letter leads to two items, and the keys that they show are those that work.

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/menus/menu.h"
#include "viewkit/frame/menu_tools.h"

namespace {

class Menus : public testing::TestWithParam<int> {
  protected:
    // Goes down into each popup by calling itself. letters is new in each call, as a letter need
    // be unique only among its neighbours; commands and keys gather over the whole menu.
    void Check(Menu menu, const std::string& where) {
        std::set<char16_t> letters;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const std::u16string text = GetMenuString(menu, i, MF_BYPOSITION);
            // Separators have no text.
            if (text.empty()) continue;
            const std::string name = where + ToUtf8(text);
            const std::size_t mark = text.find(u'&');
            // Ends only this call, and guards text[mark + 1] below.
            ASSERT_NE(mark, text.npos) << name;
            // 0x20 makes capitals small, so F (0x46) and f (0x66) count as one letter.
            EXPECT_TRUE(letters.insert(text[mark + 1] | 0x20).second) << name << ": the letter is taken";
            const Menu popup = GetSubMenu(menu, i);
            // Command 125 needs text 3445; a popup, which has no command, goes by its key.
            EXPECT_FALSE(
                String_Load(3320 + (popup ? Menu_GetPopupKey(popup) : GetMenuItemId(menu, i))).empty())
                << name << ": nothing for the status bar";
            if (popup) {
                Check(popup, name + " > ");
                continue;
            }
            EXPECT_TRUE(commands.insert(GetMenuItemId(menu, i)).second)
                << name << ": the command stands twice";
            if (const std::size_t tab = text.find(u'\t'); tab != text.npos)
                keys[ToUtf8(text.substr(tab + 1))] = GetMenuItemId(menu, i);
        }
    }

    std::set<int> commands;
    std::map<std::string, int> keys;  // as shown
};

TEST_P(Menus, LettersAndKeys) {
    const Menu menu = LoadMenu(Label(GetParam()), LoadAccelerators(Label(47)));
    // An empty menu would pass Check unnoticed.
    ASSERT_GT(GetMenuItemCount(menu), 0);
    Check(menu, "");
    DestroyMenu(menu);
    std::map<std::string, int> working{
        {"Alt+F4", 109}, {"Del", 650}, {"F3", 256}};  // the desktop's, and the views' own
    std::ifstream file(Resource_Folder() + "/menus/" + Label(47) + ".keys");
    for (std::string line, key; std::getline(file, line);) {
        int command = 0;
        // Lines without a key and a number are passed over, and emplace leaves the three keys
        // above as they are.
        if (std::istringstream(line) >> key >> command) working.emplace(key, command);
    }
    // A shown key that doesn't work gives 0 here and fails. Keys that work but aren't shown go
    // unreported.
    for (const auto& [key, command] : keys) EXPECT_EQ(working[key], command) << key;
}

TEST(MenuTexts, AnItemInOtherWordsKeepsItsKey) {
    const Menu menu = LoadMenu(Label(49), LoadAccelerators(Label(47)));
    // The new words come without a key, and Ctrl+F has to stay behind them.
    Menu_SetText(menu, 125, u"&Look for Somebody...");
    EXPECT_EQ(GetMenuString(menu, 125, MF_BYCOMMAND), u"&Look for Somebody...\tCtrl+F");
    DestroyMenu(menu);
}

INSTANTIATE_TEST_SUITE_P(Editions, Menus, testing::Values(49, 50, 51));

}  // namespace
