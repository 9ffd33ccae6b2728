/*
 * Builds the Internet menu from the program's fixed items and the user's own, and carries out or
 * refuses what is chosen there. An item is written as "text|address|flags"; the fixture puts the
 * user's items into the settings, builds the menu and turns it into one line of text that the
 * tests compare. The host name, the edition and the order of the items decide what is shown, what
 * is grey and what lands in a submenu. These settings outlive a test, so the fixture clears them
 * at its end.
 */
#include "online/menu/internet_menu.h"

#include <gtest/gtest.h>

#include "online/menu/menu_items.h"
#include "online/service/service_settings.h"
#include "online/service/web_pages.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/command_ids.h"

namespace {

TEST(InetMenuItem, KeepsWhatAFieldLeavesEmpty) {
    InetMenuItem item;
    InetMenu_ParseItem(u"Archives|https://a.org|36", item);
    EXPECT_EQ(item.flags, InetOpensSubmenu);
    // The same item is parsed again: text and address stay when their fields are empty, but the
    // flags go back to plain.
    InetMenu_ParseItem(u"|", item);
    EXPECT_EQ(item.text, u"Archives");
    EXPECT_EQ(item.address, "https://a.org");
    EXPECT_EQ(item.flags, InetPlain);
    // The 200 and 2000 letters are cut to 2042 together, and the fourth field is ignored.
    InetMenu_ParseItem(std::u16string(200, u't') + u'|' + std::u16string(2000, u'a') + u"|1|2", item);
    EXPECT_EQ(item.text.size() + item.address.size(), 127u + 1915u);
    EXPECT_EQ(item.flags, InetGreyed | InetPlain);
}

struct InternetMenu : testing::Test {
    // The item has to be there before the menu is built; a menu that starts with CommandFindErrors
    // is left alone, as a test below shows.
    InternetMenu() { AppendMenu(popup, MF_STRING, CommandGoOnline, u"Go Online"); }
    ~InternetMenu() override {
        DestroyMenu(popup);
        Vkw_RegisterVersion(0);
        Online_SetHostName({});
        // Empties the keys 1 to 30, more than any test here fills.
        Own(std::vector<std::u16string>(30));
    }
    static void Own(const std::vector<std::u16string>& items) {
        // Keys count from 1. A shorter list doesn't clear what a longer one has left under the
        // later keys.
        for (int key = 0; const std::u16string& item : items)
            Ini_PutString("Menus", std::to_string(++key), item);
    }
    // Fixed items by their commands, the user's by their texts; what is grey in brackets.
    static std::string Picture(Menu menu) {
        std::string picture;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            // The id is 0 for a separator and negative for an item that opens a submenu, which
            // therefore has to be shown by its text.
            const int id = GetMenuItemId(menu, i);
            const bool own = id < 0 || (id >= CommandFirstAddress && id <= CommandLastAddress);
            std::string item = !id   ? "-"
                               : own ? ToUtf8(GetMenuString(menu, i, MF_BYPOSITION))
                                     : std::to_string(id);
            if (id && GetMenuState(menu, i, MF_BYPOSITION) & MF_GRAYED) item = '[' + item + ']';
            if (id < 0) item += '{' + Picture(GetSubMenu(menu, i)) + '}';
            picture += (i ? " " : "") + item;
        }
        return picture;
    }
    std::string Built() {
        // The same popup is built again and again, so each build has to replace the items of the
        // one before.
        EXPECT_TRUE(InetMenu_Build(app, popup, can_run));
        return Picture(popup);
    }

    AppState app;
    // Lets every command run, so whatever is grey in a picture is grey for another reason.
    const std::function<bool(int)> can_run = [](int) { return true; };
    Menu popup = CreatePopupMenu();
};

TEST_F(InternetMenu, WithoutAHostOnlyTheWayToOneIsOpen) {
    Own({u"Far|https://a.org|0", u"Near|/near|0"});
    // Without a host even the item with a full address of its own is grey.
    EXPECT_EQ(Built(), "450 [451] [452] [453] [454] [455] [456] [457] - [Far] [Near] - [439] - 496 497 498");
    Online_SetHostName("https://example.org");
    EXPECT_EQ(Built(), "450 [451] 452 453 454 [455] 456 457 - Far Near - 439 - 496 497 498");
    // The viewer edition leaves out the user's own items.
    Vkw_RegisterVersion(EditionViewer);
    EXPECT_EQ(Built().find("Far"), std::string::npos);
}

TEST_F(InternetMenu, HasFiveSubmenusAtMost) {
    Online_SetHostName("https://example.org");
    // "early" is dropped because no submenu is there yet, and so are the items without a text and
    // the one without an address. A gets two entries, the second one grey. F would be the sixth
    // submenu and is dropped, so "late" goes into E, the last that was made.
    Own({u"early|/x|64", u"A||32", u"a|/x|64", u"||66", u"grey|/x|65", u"", u"top|/x|0", u"B||32", u"C||32",
         u"D||32", u"E||32", u"F||32", u"late|/x|64", u"nowhere||0"});
    EXPECT_NE(Built().find("457 - A{a - [grey]} top B{} C{} D{} E{late} - 439"), std::string::npos)
        << Picture(popup);
}

// A submenu opens after the menu that it is in, which has made it already.
TEST_F(InternetMenu, OnlyTheMenuItselfIsMadeWhenItOpens) {
    Online_SetHostName("https://example.org");
    Own({u"top|/x|0", u"A||32", u"a|/x|64", u"b|/x|65"});
    Built();
    Menu submenu = nullptr;
    // GetSubMenu gives null for items without a submenu, so what remains is the menu of A.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (const Menu found = GetSubMenu(popup, i)) submenu = found;
    ASSERT_TRUE(submenu);
    // The submenu is accepted but stays as it was made; building it anew would lose its two
    // entries.
    EXPECT_TRUE(InetMenu_Build(app, submenu, can_run));
    EXPECT_EQ(Picture(submenu), "a [b]");
    const Menu other = CreatePopupMenu();
    AppendMenu(other, MF_STRING, CommandFindErrors, u"Find Error");
    EXPECT_FALSE(InetMenu_Build(app, other, can_run));
    EXPECT_EQ(GetMenuItemCount(other), 1);
    // This menu hangs in no other one, so it must be destroyed here, while the submenu goes with
    // its popup.
    DestroyMenu(other);
}

TEST_F(InternetMenu, EachLetterHasItsOwnKey) {
    // The setting has no text, so only the address of the second letter changes; the first keeps
    // its own.
    Ini_PutString("Menus", "Create2", u"|mailto:office@example.org|0");
    const std::vector<InetMenuItem> items = InetMenu_Load(0);
    EXPECT_EQ(items[6].address, "/letters/relative");
    EXPECT_EQ(items[7].address, "mailto:office@example.org");
    // Empty fields change nothing, so this brings the built-in item back.
    Ini_PutString("Menus", "Create2", u"|");
}

TEST_F(InternetMenu, WhatCantBeDoneIsTold) {
    std::string told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told = ToUtf8(text), IDOK; });
    Online_SetHostName("https://example.org");
    Own({u"Gone|/no/such/program|8", u"Secret|file:///etc/passwd|0"});
    // The user's items get their commands in order from CommandFirstAddress on, here without a
    // menu having been built.
    InetMenu_Execute(app, CommandFirstAddress);
    EXPECT_NE(told.find("/no/such/program"), std::string::npos) << told;
    InetMenu_Execute(app, CommandFirstAddress + 1);
    EXPECT_NE(told.find("was not opened"), std::string::npos) << told;
    Online_ReportError(nullptr, OnlineNoBrowser);
    EXPECT_NE(told.find("No browser could be started"), std::string::npos) << told;
    told.clear();
    InetMenu_Execute(app, CommandInetContribute);
    EXPECT_EQ(told, "") << "without a family file it is grey";
    Online_SetHostName({});
    InetMenu_Execute(app, CommandFindOnline);
    EXPECT_NE(told.find("No web service is set"), std::string::npos) << told;

    // New items are announced once.
    Ini_PutBool("Menus", "InternetMenuNew", true);
    InetMenu_NotifyNew(nullptr);
    // Takes the message and empties `told` in one go, so that the second call can be seen to say
    // nothing.
    EXPECT_EQ(std::exchange(told, {}), "The Internet menu has new items.");
    InetMenu_NotifyNew(nullptr);
    EXPECT_EQ(told, "");
    // The answer refers to the local `told` and must not outlive it.
    MsgBox_SetAnswer(nullptr);
}

// What the menu offers to publish, and the command that does it, for each kind of view.
TEST_F(InternetMenu, EachViewIsPublishedInItsWay) {
    constexpr int first_view_name = 1184;
    std::string ways;
    for (int kind = FamilyPage; kind <= PublishingCenter; ++kind) {
        // The names of the views are texts in a row, so the kind is added to the number of the
        // first.
        const std::string name = ToUtf8(String_Load(first_view_name + kind));
        if (name.empty()) continue;  // no view has that number any more
        const InetPublishing way = InetMenu_PublishingOf(kind);
        InetMenuItem item;
        InetMenu_ParseItem(String_Load(way.text), item);
        // Command 0 means that this kind of view can't be published, which the list marks as grey.
        ways += name + ": " + (way.command ? "" : "(grey) ") + std::to_string(way.command) + " " +
                ToUtf8(item.text) + "\n";
    }
    ExpectAsKept("publishing", ways);
}

}  // namespace
