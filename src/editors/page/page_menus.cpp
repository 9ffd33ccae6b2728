/*
 * Builds and updates the menus of editor pages, and carries out text commands on an edit field.
 * Page_MakeFieldMenu only lists the commands, Page_UpdateEditMenu sets which of them are live, and
 * Page_RunTextCommand turns a chosen one into a message to the field. The other functions gray
 * what a page has no use for.
 */
#include "editors/page/page_menus.h"

#include "editors/editor_services.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/shared.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_registry.h"

namespace {

void Append(Menu menu, int command, int text) {
    // A place for an argument in the text is filled with nothing.
    Menu_AppendText(menu, command, Text_Format(String_Load(text), {std::u16string()}));
}

}  // namespace

void Page_Gray(Menu menu, std::initializer_list<int> commands) {
    for (const int command : commands) Menu_Gray(menu, command);
}

void Page_UpdateMenu(Menu popup) {
    switch (Menu_GetPopupKey(popup)) {
        case PopupFile:
            Page_Gray(popup, {CommandSaveView, CommandSaveViewAs, CommandPublish});
            // Printing stays live only if a print_page service has been set.
            if (!Editor_Services().print_page)
                Page_Gray(popup, {CommandPrint, CommandBatchPrint, CommandPageSetup});
            break;
        case PopupPicture:
        case PopupContents:
        case PopupFormat: Menu_GrayAll(popup); break;
        case PopupBooks:
            // No book is open.
            Page_Gray(popup, {CommandBookProperties, CommandHeaderAndFooter, CommandAddBookItem,
                              CommandEditBookItem, CommandItemProperties, CommandRemoveItem});
            break;
        default: break;
    }
}

void Page_OfferPictures(Menu menu, bool on) {
    // Both are needed: the caller's consent and a registered maker for the scrapbook view.
    for (const int command :
         {CommandPictureFromFile, CommandPictureFromCd, CommandPictureFromScanner, CommandInsertObject})
        Menu_Enable(menu, command, on && ViewKind_GetMaker(ScrapbookView));
}

void Page_UpdateEditMenu(Menu menu, Window edit, bool read_only) {
    // Without a field the selection isn't asked for, and the commands that need one stay gray.
    const bool selected = edit && !Edit_GetSel(edit).empty();
    const bool may_write = edit && !read_only;
    // Graying everything first makes gray the rule, so a new menu entry stays gray until it is
    // named below. With text selected in a read-only field, Copy and Select All come back, but
    // Cut, Delete and Paste don't.
    Menu_GrayAll(menu);
    Menu_Enable(menu, CommandCopy, selected);
    Menu_Enable(menu, CommandCut, selected && may_write);
    Menu_Enable(menu, CommandDelete, selected && may_write);
    Menu_Enable(menu, CommandPaste, may_write);
    Menu_Enable(menu, CommandSelectAll, edit != nullptr);
    for (const int command : {CommandFind, CommandFindErrors, CommandMasterSources, CommandReplace})
        Menu_Enable(menu, command);
    for (const int command : {CommandSpellCheck, CommandNewToDo}) Menu_Enable(menu, command, !read_only);
}

// The menu passes to the caller, who must see to its destruction.
Menu Page_MakeFieldMenu() {
    const Menu menu = CreatePopupMenu();
    Append(menu, CommandUndo, Text::Undo);
    Page_AppendToMenu(menu, CommandCut, Text::MenuCut);
    Append(menu, CommandCopy, Text::MenuCopy);
    Append(menu, CommandPaste, Text::MenuPaste);
    Append(menu, CommandDelete, Text::MenuDelete);
    Page_AppendToMenu(menu, CommandSelectAll, Text::MenuSelectAll);
    return menu;
}

void Page_AppendToMenu(Menu menu, int command, int text) {
    // The separator goes before the entry, so Cut and Select All each begin a new group.
    AppendMenu(menu, MF_SEPARATOR, 0);
    Append(menu, command, text);
}

// False means that the command isn't handled here. That includes Undo, although the field menu
// offers it.
bool Page_RunTextCommand(Window edit, int command) {
    switch (command) {
        case CommandCut: Window_SendMessage(edit, WM_CUT); return true;
        case CommandCopy: Window_SendMessage(edit, WM_COPY); return true;
        case CommandPaste: Window_SendMessage(edit, WM_PASTE); return true;
        case CommandDelete: Window_SendMessage(edit, WM_CLEAR); return true;
        case CommandSelectAll: Edit_SelectAll(edit); return true;
        default: return false;
    }
}

bool Page_IsPrintCommand(int command) {
    // The same three commands that Page_UpdateMenu grays without a print service; the two lists
    // must stay alike.
    return command == CommandPrint || command == CommandBatchPrint || command == CommandPageSetup;
}
