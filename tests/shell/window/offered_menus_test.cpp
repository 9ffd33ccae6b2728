// All menus as the user finds them: what each item is called, and what is grey, where he is.

#include <fstream>

#include "driver/drive.h"
#include "platform/ui/menus/menu.h"
#include "shell/whole_program.h"
#include "storage/styles/view_type.h"
#include "support/paths.h"
#include "viewkit/command_ids.h"

namespace {

class OfferedMenus : public WholeProgram {
  protected:
    // A line for each menu: "(grey)", "*where the user is*".
    void Describe(Menu menu, int position, const std::string& name) {
        Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(menu), position);
        std::string line;
        std::vector<std::pair<Menu, int>> popups;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const std::string text = Plain(GetMenuString(menu, i, MF_BYPOSITION));
            if (text.empty()) continue;
            const int state = GetMenuState(menu, i, MF_BYPOSITION);
            const char* const marks = state & MF_GRAYED ? "()" : state & MF_CHECKED ? "**" : "";
            line += (line.empty() ? "" : ", ") + std::string(marks, *marks ? 1 : 0) + text +
                    (*marks ? marks + 1 : "");
            if (GetSubMenu(menu, i) && !(state & MF_GRAYED)) popups.emplace_back(GetSubMenu(menu, i), i);
        }
        // Only what isn't as in the first place.
        if (const auto before = first.find(name); before == first.end() || before->second != line)
            all += "  " + name + ": " + line + "\n";
        first.try_emplace(name, line);
        for (const auto& [popup, at] : popups)
            Describe(popup, at, Plain(GetMenuString(menu, at, MF_BYPOSITION)));
    }
    static std::string Plain(std::u16string text) {
        std::erase(text, u'&');
        return ToUtf8(text.substr(0, text.find(u'\t')));
    }
    void DescribeAll(const std::string& where) {
        all += where + "\n";
        const Menu bar = GetMenu(main.app.main_window);
        for (int i = 0; i < GetMenuItemCount(bar); ++i)
            Describe(GetSubMenu(bar, i), i, Plain(GetMenuString(bar, i, MF_BYPOSITION)));
    }
    void Play(const std::string& steps) {
        Drive_Play(steps);
        Drive_Finish();
    }

    std::string all;
    std::map<std::string, std::string> first;  // by the menu
};

TEST_F(OfferedMenus, AreThoseOfTheFile) {
    const struct {
        const char* where;
        int kind;
        const char* steps;
    } places[] = {
        {"On the family page, at the husband", FamilyPage, "click #101"},
        {"At a child", FamilyPage, "click #170"},
        {"At the next child, who isn't there yet", FamilyPage, "click #180"},
        {"On the marriage's date, a word selected", FamilyPage, "click #159\ntype 1875\nkey Ctrl+A"},
        {"Facts, at the birth", FactsPage, "click #1002"},
        {"Notes of the marriage", MarriageNotesPage, "type A party"},
        {"A tree", AncestorTree, ""},
        {"A report", CustomReport, ""},
        {"Books, at what can be added", BooksView, ""},
        {"The scrapbook", ScrapbookView, ""},
    };
    for (const auto& place : places) {
        Main_ShowView(main, place.kind);
        Run();
        Play(place.steps);
        DescribeAll(place.where);
    }
    Main_ShowView(main, EmptyView);
    Main_CloseFile(main, Changes::Keep);
    DescribeAll("Without a file");

    const std::string path = SourceFolder() + "/tests/looks/menus.txt";
    if (std::getenv("VINEKEEP_LOOKS")) std::ofstream(path) << all;  // see "Looks" in tools/README.md
    std::istringstream now(all), kept(File_ReadAll(path).value_or(""));
    std::string where;
    for (std::string line, expected; std::getline(now, line);) {
        if (!line.starts_with(' ')) where = line;
        std::getline(kept, expected);
        ASSERT_EQ(line, expected) << where;
    }
}

}  // namespace
