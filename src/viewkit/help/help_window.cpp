// The help window: topics at the left, narrowed by what is typed above them, and the chosen one's text.

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/modal_window.h"
#include "texts/viewkit.h"
#include "viewkit/help/help.h"
#include "viewkit/help/help_file.h"

namespace {

enum : int { KeyField = 101, TopicList = 102, TitleText = 103, TopicText = 104 };

// There is one window; it shows one file at a time.
struct HelpWindow {
    // Keeps its old value after the window is destroyed, so ask Window_Is before relying on it.
    Window dialog = nullptr;
    DlgItems designed;
    std::string file;
    HelpTopics topics;

    Window Item(int id) const { return Dialog_Item(dialog, id); }

    void ShowChosen() const {
        const int row = ListBox_GetSel(Item(TopicList));
        const HelpTopic none{.text = String_Load(Text::NoTopicFound)};
        // A row's data is the topic's place in `topics`, since a search changes the order: row 0
        // may be topic 7. Without a row, a topic made here says that nothing was found.
        const HelpTopic& topic = row < 0 ? none : topics[ListBox_GetData(Item(TopicList), row)];
        Window_SetText(Item(TitleText), topic.title);
        Window_SetText(Item(TopicText), topic.text);
    }

    // With an empty key field the search gives all topics in the file's order, so a row is then
    // also a topic's place. WinHelp relies on that when it passes the place of a context.
    void List(int chosen_row) const {
        ListBox_Clear(Item(TopicList));
        for (const int place : HelpFile_Search(topics, Window_GetText(Item(KeyField))))
            ListBox_Add(Item(TopicList), topics[place].title, place);
        ListBox_SetSel(Item(TopicList), chosen_row);
        // Choosing a row from the program sends no LBN_SELCHANGE, so the text has to be brought up
        // to date here.
        ShowChosen();
    }

    // The list grows downwards, the text both ways.
    void Arrange() const {
        Rect before;
        // Nothing is moved as long as the designed places haven't been noted.
        if (!DlgItems_FindRect(designed, dialog, before)) return;
        const Rect now = Window_ClientRect(dialog);
        // Measured from the designed size and not from the last one, so errors can't add up.
        // Designed 400 wide and now 500, the text gets 100 wider and the button moves 100 to the
        // right.
        const int wider = now.width() - before.width(), higher = now.height() - before.height();
        const auto change = [&](int id, int dx, int dy, int width, int height) {
            if (Rect place; DlgItems_FindRect(designed, Item(id), place))
                Window_Move(Item(id), place.left + dx, place.top + dy, place.width() + width,
                            place.height() + height);
        };
        change(TopicList, 0, 0, 0, higher);
        change(TitleText, 0, 0, wider, 0);
        change(TopicText, 0, 0, wider, higher);
        change(IDCANCEL, wider, higher, 0, 0);
    }
} help;

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const int id = LoWord(wParam), notification = HiWord(wParam);
    switch (message) {
        case WM_INITDIALOG: {
            help.dialog = dialog;
            // Notes the places as designed, before any change of size; Arrange reckons from them.
            help.designed = DlgItems_Allocate(dialog);
            LogFont bold = Font32_GetLogFont(Font32_Stock(SYSTEM_FONT));
            bold.weight = 700;
            Dialog_SendItem(dialog, TitleText, WM_SETFONT, AsParam(Font32_Create(bold)));
            return 1;
        }
        case WM_SIZE: help.Arrange(); return 0;
        case WM_COMMAND:
            // After each change of what is typed the first row is chosen, the likeliest topic.
            if (id == KeyField && notification == EN_CHANGE) help.List(0);
            if (id == TopicList && notification == LBN_SELCHANGE) help.ShowChosen();
            if (id == IDCANCEL && notification == BN_CLICKED) Window_Destroy(dialog);
            return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// A modal dialog keeps input from all windows but its own, so help on it has to belong to it. At other times
// the window stands by itself.
Window OwnerFor(Window asking) {
    const Window front = Window_LastActivePopup(Window_TopLevel(asking));
    // When the help window itself is in front, its own owner is looked at, since it can't belong
    // to itself.
    const Window owner = front == help.dialog ? Window_Parent(front) : front;
    return Window_IsModal(owner) ? owner : nullptr;
}

}  // namespace

bool WinHelp(Window window, const std::string& file, HelpCommand command, int context,
             std::u16string_view key) {
    const std::string path = command == HELP_HELPONHELP ? Resource_Folder() + "help/using_help.hlp" : file;
    const bool shows_file = Window_Is(help.dialog) && help.file == path;
    if (command == HELP_QUIT && shows_file) Window_Destroy(help.dialog);
    // Quitting ends here whether or not a window was closed. A forced file that is already shown
    // keeps its topic and what was typed.
    if (command == HELP_QUIT || (command == HELP_FORCEFILE && shows_file)) return true;

    // Read before the window is touched: when it fails, an open help window keeps its file and
    // topics.
    HelpTopics topics = HelpFile_Load(path);
    if (topics.empty()) {
        MsgBox_StringId(Window_LastActivePopup(Window_TopLevel(window)), Text::NoHelpFile,
                        MB_OK | MB_ICONINFORMATION, {}, {ToUtf16(path)});
        return false;
    }
    const Window owner = OwnerFor(window);
    // A window gets its owner when it is made, so another owner takes a new window. The next line
    // makes it, and WM_INITDIALOG puts it into help.dialog.
    if (Window_Parent(help.dialog) != owner) Window_Destroy(help.dialog);
    if (!Window_Is(help.dialog) && !VkwDlg_Create("VKWDlgHelp", owner, Procedure)) return false;
    help.file = path;
    help.topics = std::move(topics);
    // Changing the field can already run List through EN_CHANGE, so the topics must be in place
    // before. The call after it then chooses the right row.
    Window_SetText(help.Item(KeyField), command == HELP_PARTIALKEY ? key : std::u16string_view());
    help.List(command == HELP_CONTEXT ? HelpFile_FindNearest(help.topics, context) : 0);
    Window_Show(help.dialog, Window_IsMinimized(help.dialog) ? SW_RESTORE : SW_SHOW);
    Window_BringToTop(help.dialog);
    // A search goes on with typing, anything else with moving through the list.
    Focus_Set(help.Item(command == HELP_PARTIALKEY ? KeyField : TopicList));
    return true;
}
