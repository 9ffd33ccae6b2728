// All menus as the user finds them: what each item is called, and what is grey, where he is.

#include <set>

#include "driver/drive.h"
#include "platform/ui/menus/menu.h"
#include "shell/whole_program.h"
#include "storage/styles/view_type.h"
#include "support/described_menus.h"
#include "support/kept_text.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_items.h"

namespace {

// Walks through the menu bar as if the user opened one menu after the other, and writes down what
// stands there. OpenAll fills the three lists anew; Describe and DescribeWords turn them into
// text, and the tests compare that text with a kept one. What was seen in the first place stays in
// first and usual_words for the whole test.
class OfferedMenus : public WholeProgram {
  protected:
    struct OpenedMenu {
        std::string name, items;  // "(grey)", "*where the user is*"
    };

    // Sends the message that a menu gets just before it is shown, so that the program can set
    // names, grey and ticks; only then are the items read. Submenus are opened the same way, by
    // recursion.
    void Open(Menu menu, int position, const std::string& name) {
        Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(menu), position);
        // An index and not a reference: opening a submenu appends to the same vector, which may
        // move its elements. For the same reason the entry is looked up again for each item below.
        const std::size_t own = opened.size();
        opened.push_back({name, {}});
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const std::string text = MenuItemName(menu, i);
            if (text.empty()) continue;
            words.push_back(text);
            // An item that leads to a submenu has no command of its own, so only its text is kept.
            if (!GetSubMenu(menu, i)) commands.emplace_back(GetMenuItemId(menu, i), name + " > " + text);
            const int state = GetMenuState(menu, i, MF_BYPOSITION);
            // The first half of the mark goes before the text and the second half after it: "()"
            // makes "(Undo)", and an empty mark adds nothing. Grey is asked first, so a ticked
            // item that is grey shows only as grey.
            const std::string mark = state & MF_GRAYED ? "()" : state & MF_CHECKED ? "**" : "";
            std::string& items = opened[own].items;
            items += (items.empty() ? "" : ", ") + mark.substr(0, 1) + text + mark.substr(mark.size() / 2);
            // A grey submenu can't be opened by the user either, so what is in it goes unrecorded.
            if (GetSubMenu(menu, i) && !(state & MF_GRAYED)) Open(GetSubMenu(menu, i), i, text);
        }
    }
    void OpenAll() {
        opened.clear();
        commands.clear();
        words.clear();
        const Menu bar = GetMenu(main.app.main_window);
        for (int i = 0; i < GetMenuItemCount(bar); ++i) Open(GetSubMenu(bar, i), i, MenuItemName(bar, i));
    }
    // Only the menus that aren't as in the first place.
    std::string Describe(const std::string& where) {
        // try_emplace stores a menu only when its name is new. Later places are therefore compared
        // with the first sight of that menu, not with the place before.
        OpenAll();
        std::string text = where + "\n";
        for (const OpenedMenu& menu : opened)
            if (const auto [place, is_new] = first.try_emplace(menu.name, menu.items);
                is_new || place->second != menu.items)
                text += "  " + menu.name + ": " + menu.items + "\n";
        return text;
    }
    // Those that the family page hasn't; ~ stands for the name of the kind.
    std::string DescribeWords(int kind) {
        OpenAll();
        const std::string name = ToUtf8(ViewKind_GetName(kind));
        std::string text = "  " + name + ":";
        for (std::string word : words) {
            if (usual_words.contains(word)) continue;
            // Only the first occurrence is replaced. If the kind were called "Notes", "Print
            // Notes" would become "Print ~", so that kinds with the same item read alike.
            if (const std::size_t at = word.find(name); at != word.npos) word.replace(at, name.size(), "~");
            text += " " + word + ",";
        }
        return text + "\n";
    }

    void OnDialog(Window dialog) override {
        // The same dialog may be reported more than once in a row; remembering it in left keeps
        // its title from being written twice.
        if (dialog != left) came += "[" + ToUtf8(Window_GetText(dialog)) + "] ";
        left = dialog;
        WholeProgram::OnDialog(dialog);
    }

    std::vector<OpenedMenu> opened;
    std::vector<std::pair<int, std::string>> commands;  // of all items
    std::string came;                                   // when an item was chosen
    Window left = nullptr;
    std::vector<std::string> words;
    std::map<std::string, std::string> first;
    std::set<std::string> usual_words;
};

TEST_F(OfferedMenus, AreCalledAndGreyAsBefore) {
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
        {"The husband again: nothing is left of the other views", FamilyPage, "click #101"},
    };
    std::string all;
    for (const auto& place : places) {
        Main_ShowView(main, place.kind);
        Run();
        Drive_Play(place.steps);
        Drive_Finish();
        all += Describe(place.where);
        // Filled once, after the family page has been described. DescribeWords further down
        // depends on it.
        if (usual_words.empty()) usual_words.insert(words.begin(), words.end());
    }
    main.app.file->read_only = true;
    for (const int kind : {FamilyPage, NotesPage, AncestorTree}) {
        Main_ShowView(main, kind);
        Run();
        all += Describe("Read-only: " + ToUtf8(ViewKind_GetName(kind)));
    }
    main.app.file->read_only = false;
    all += "Other words in each kind of view\n";
    // Goes through the numbers between the two kinds, so it relies on their order. A kind that
    // doesn't come up when asked for is left out below.
    for (int kind = AncestorTree; kind <= PublishingCenter; ++kind) {
        Main_ShowView(main, kind);
        Run();
        if (main.app.view_kind == kind) all += DescribeWords(kind);
    }
    Main_ShowView(main, FamilyPage);
    // The count is taken once and the loop goes down from it, so it doesn't matter if the count
    // falls while people are deleted.
    for (RecordNo person = Ind_GetCount(*main.app.file); person > 0; --person)
        Rec_DeleteWithLinks(*main.app.file, person);
    // The people were deleted directly in the file, so the view has to be told before the menus
    // are read.
    Window_SendMessage(main.app.view, VIEW_REBUILD);
    all += Describe("Nobody is in the file");
    // The empty view comes first, so that no page of the file is showing when the file is closed.
    Main_ShowView(main, EmptyView);
    Main_CloseFile(main, Changes::Keep);
    all += Describe("Without a file");

    ExpectAsKept("menus", all);
}

// Each item of the family page's menus is chosen: which dialog, message or view comes?
TEST_F(OfferedMenus, LeadWhereTheyLedBefore) {
    MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
        came += "\"" + ToUtf8(text).substr(0, 70) + "\" ";
        const unsigned buttons = style & 7;
        // The lowest three bits of the style say which buttons there are. The answer declines
        // where that is possible: No if there is a No, OK if there is nothing else, and otherwise
        // Cancel.
        return buttons == MB_YESNO || buttons == MB_YESNOCANCEL ? IDNO : buttons ? IDCANCEL : IDOK;
    });
    std::string all;
    // These wait for devices, for the web or other programs, need a dictionary, or stay open.
    constexpr int left_out[] = {CommandExit,       CommandPrint,      CommandBatchPrint, CommandPageSetup,
                                CommandContribute, CommandSpellCheck, CommandFind};
    constexpr std::string_view menus_left_out[] = {"Picture", "Books", "Internet", "Help"};
    // Read once, before the loop: OpenAll empties commands, so calling it inside would pull the
    // list away from under the iteration.
    OpenAll();
    for (const auto& [command, name] : commands) {
        if (std::ranges::count(left_out, command) ||
            std::ranges::any_of(menus_left_out,
                                [&](std::string_view menu) { return name.starts_with(menu); }))
            continue;
        Main_ShowView(main, FamilyPage);
        Run();
        // Asked again here, on a fresh family page, because the commands chosen before may have
        // changed what is possible.
        if (!Main_IsCommandEnabled(main, command)) continue;
        came.clear();
        left = nullptr;
        Main_SendCommand(main, command);
        Run();
        if (main.app.view_kind != FamilyPage) came += ToUtf8(ViewKind_GetName(main.app.view_kind));
        all += name + ": " + came + "\n";
    }
    ExpectAsKept("menu_items", all);
}

// By the command's own line, unless it means something else here. That is gone with the menu.
TEST_F(OfferedMenus, AreExplainedInTheStatusBar) {
    const Menu bar = GetMenu(main.app.main_window);
    const auto select = [&](int item, unsigned flags, Menu menu) {
        // The low word holds the command, or the position if the item opens a menu; the high word
        // holds the flags.
        Window_SendMessage(main.app.main_window, WM_MENUSELECT, MakeLong(item, flags), AsParam(menu));
        return ToUtf8(StatusBar_GetText(main.app.status_bar, 0));
    };
    std::string all;
    for (int i = 0; i < GetMenuItemCount(bar); ++i)
        all += MenuItemName(bar, i) + ": " + select(i, MF_POPUP, bar) + "\n";
    for (const int kind : {FamilyPage, NotesPage, MarriageNotesPage, KinseekerReport}) {
        Main_ShowView(main, kind);
        all += ToUtf8(ViewKind_GetName(kind)) + "\n";
        OpenAll();
        // A command's own line has the number 3320 plus the command, so command 100 would have
        // string 3420. Only lines that differ from it are written down.
        for (const auto& [command, name] : commands)
            if (const std::string line = select(command, 0, bar); line != ToUtf8(String_Load(3320 + command)))
                all += "  " + name + ": " + line + "\n";
    }
    // Flags of 0xFFFF without a menu are how Windows says that the menu was closed.
    EXPECT_EQ(select(0, 0xFFFF, nullptr), "");
    ExpectAsKept("menu_lines", all);
}

}  // namespace
