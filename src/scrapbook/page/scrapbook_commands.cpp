// What the menus do to the scrapbook, and what they offer there.

#include "pictures/edit/more_about_dialog.h"
#include "pictures/edit/object_verbs.h"
#include "pictures/input/insert_picture.h"
#include "pictures/input/photo_cd_dialog.h"
#include "pictures/input/scanner.h"
#include "pictures/input/scrapbook_picker.h"
#include "pictures/objects/insert_object.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/object_menus.h"
#include "platform/ui/dialogs/msgbox.h"
#include "scrapbook/page/scrapbook_state.h"
#include "scrapbook/printed/printed_view.h"
#include "storage/books/book_objects.h"
#include "storage/pages/undo.h"
#include "storage/pages/undo_view.h"
#include "storage/styles/style.h"
#include "texts/scrapbook.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_commands.h"

namespace {

// Puts attachments that already exist into the owner's list at the selected cell. The reload is
// needed because page.items is a copy of that list.
void Place(ScrapState& page, const std::vector<RecordNo>& attachments) {
    for (const RecordNo attachment : attachments)
        Attch_SetFlag(page.file(), attachment, ATTCH_IN_SCRAPBOOK, true);
    Scrap_InsertAt(page.file(), page.owner, page.selected, attachments);
    Scrap_Reload(page);
}

// The request keeps a reference to the page for its callback, so the page must outlive the paste.
// Menu and drop both use it, and the paste lands at whatever cell is selected when the callback
// runs.
PasteRequest PasteHere(ScrapState& page) {
    return {page.window, page.Current(), Scrap_GetRoom(page.file(), page.owner),
            [&page](const std::vector<RecordNo>& attachments) {
                Place(page, attachments);
                // Comes after Place, when the attachments stand in the list. It is the other end
                // of a cut, which Remove notes with Scrap_RememberCut.
                for (const RecordNo each : attachments) Scrap_FinishMove(page.file(), page.owner, each);
            }};
}

bool HasRoom(const ScrapState& page) {
    // A full scrapbook still takes a picture if the selected item is of type AttchNone. The free
    // cell has no current item, so there the remaining room alone decides.
    const bool room = Scrap_GetRoom(page.file(), page.owner) > 0 ||
                      (page.Current() && Attch_GetType(page.file(), page.Current()) == AttchNone);
    if (!room) MsgBox_Warning(page.window, Text::ScrapbookIsFull);
    return room;
}

void Insert(ScrapState& page, int command) {
    if (!HasRoom(page)) return;
    FamilyFile& file = page.file();
    // The input functions give 0 when there is nothing to place, and then the list stays as it is.
    // Obj_InsertObject takes this as a callback, while the others return the number.
    const auto place = [&](RecordNo attachment) {
        if (attachment) Place(page, {attachment});
    };
    switch (command) {
        case CommandPictureFromFile:
            return place(Pic_InsertFromFile(file, page.Current(), page.window, false));
        case CommandPictureFromCd: return place(PhotoCd_Pick(file, page.Current(), page.window, false));
        case CommandPictureFromScanner: return place(Twain_Acquire(file, page.Current(), page.window));
        case CommandInsertObject: return Obj_InsertObject(file, page.Current(), page.window, place);
    }
}

void MoreAbout(ScrapState& page) {
    const RecordNo current = page.Current();
    // On the free cell the dialog may make a new item, which needs the right to change and room
    // for it. The right is asked first, so a scrapbook that can't be changed gives no warning
    // about being full. An existing item can be shown in either case.
    if (!current && (!page.CanChange() || !HasRoom(page))) return;
    const RecordNo changed =
        Scrap_RunInfoDialog(page.file(), current, page.window, page.owner, page.IsReadOnly());
    // An item that was there before keeps its place; just a new one has to enter the list.
    // Scrap_OnCommand reloads the page afterwards.
    if (changed && !current) Scrap_InsertAt(page.file(), page.owner, page.selected, {changed});
}

// What is cut can be pasted again, but a text of a book that shows it doesn't get it back by that.
bool MayRemove(const ScrapState& page, RecordNo item, int command) {
    if (page.testing) return true;
    // "No" is the default button, so a hasty Enter removes nothing.
    constexpr unsigned question = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
    std::u16string texts;
    const auto is_it = [item](RecordNo attachment) { return attachment == item; };
    for (const std::u16string& title : Book_ListTextsWith(page.file(), is_it)) texts += title + u'\n';
    // This question takes the place of the plain one below, and a cut is asked about as well when
    // book texts show the item.
    if (!texts.empty())
        return MsgBox_StringId(page.window, Text::AskRemoveFromTexts, question, {}, {texts}) == IDYES;
    return command == CommandCut ||
           MsgBox_StringId(page.window, Text::AskDeleteFromScrapbook, question) == IDYES;
}

void Remove(ScrapState& page, int command) {
    const RecordNo item = page.Current();
    if (!item) return;
    // The order matters: first the user agrees, then a cut must reach the clipboard, and then the
    // item is detached. If the copy fails, the item stays where it is.
    const bool goes = MayRemove(page, item, command) &&
                      (command == CommandDelete || Ole_CopyToClipboard(page.file(), item));
    // Noted while the item still belongs to this owner's scrapbook, before it is detached below.
    if (goes && command == CommandCut) Scrap_RememberCut(page.file(), page.owner, item);
    if (goes)
        Obj_RunAction(page.file(), command == CommandCut ? Undo::Cut : Undo::DeletePicture,
                      [&] { Rec_DetachAttch(page.file(), item); });
}

// Menu, keys and drops all come this way.
void Change(ScrapState& page, int command) {
    // The one check for the commands below; Insert and Remove rely on it and don't ask again. It
    // also holds back undo, and whatever is done while the scrapbook has no owner.
    if (!page.CanChange()) return;
    FamilyFile& file = page.file();
    switch (command) {
        case CommandUndo: return Undo_Toggle(file);
        case CommandCut:
        case CommandDelete: return Remove(page, command);
        case CommandPaste: return Ole_Paste(file, Clipboard_GetTransfer(), PasteHere(page));
        case CommandPasteSpecial: return Ole_PasteSpecial(file, PasteHere(page));
        case CommandPictureFromFile:
        case CommandPictureFromCd:
        case CommandPictureFromScanner:
        case CommandInsertObject: return Insert(page, command);
        case CommandSort:
            Scrap_AskAndSort(file, page.owner, Style_GetPermanent(file, PermScrapbook), page.window);
            return;
        case CommandScrapbookTest: return Scrap_SelfTest(page);
    }
}

// Commands that are open to a read-only scrapbook are handled here. The rest are either verbs for
// the current object or go on to Change, which refuses them if nothing may be changed.
void Run(ScrapState& page, int command) {
    AppState& app = page.app;
    switch (command) {
        case CommandPrint:
        case CommandBatchPrint:
        case CommandPageSetup: return ScrapTable_Print(app, command);
        case CommandCopy:
            if (page.Current()) Ole_CopyToClipboard(page.file(), page.Current());
            return;
        case CommandMoreAboutObject: return MoreAbout(page);
        case CommandUploadPicture:
            return Pic_UploadScrapbookPicture(page.window, page.file(), app.individual, page.Current());
        case CommandScrapbook:
        case CommandMarriageScrapbook:
            // Without a current marriage the command leads to the person's scrapbook. Just the
            // flag is set here; the reload in Scrap_OnCommand finds the new owner and its items.
            app.scrapbook_of_marriage = command == CommandMarriageScrapbook && app.marriage;
            return;
    }
    // In archive mode a file that could otherwise be written gets VerbView in place of the verb
    // that was asked for.
    if (const std::optional<int> verb = View_VerbOfCommand(command))
        Obj_DoVerb(page.file(), page.Current(), page.window,
                   app.archive_mode && !page.file().IsReadOnly() ? VerbView : *verb);
    else
        Change(page, command);
}

// Grays whatever isn't listed and enables nothing, so a listed command that was gray before stays
// gray. Windows reports -1 as the id of an item with a submenu, so such items are grayed too.
void EnableOnly(Menu popup, std::initializer_list<int> commands) {
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (std::ranges::count(commands, GetMenuItemId(popup, i)) == 0)
            EnableMenuItem(popup, i, MF_BYPOSITION | MF_GRAYED);
}

}  // namespace

void Scrap_OnCommand(ScrapState& page, int command) {
    View_TryCommand([&] { Run(page, command); });
    // The command may have left the application without a file, and a reload would read from it.
    if (page.app.file) Scrap_Reload(page);
}

void Scrap_OnDrop(ScrapState& page, const Transfer& dropped) {
    // The cell under the mouse was selected while the drop was being offered, see OnCreate, so
    // PasteHere inserts there.
    if (page.CanChange()) View_TryCommand([&] { Ole_Paste(page.file(), dropped, PasteHere(page)); });
    Scrap_Reload(page);
}

void Scrap_OnInitMenuPopup(const ScrapState& page, Menu popup) {
    const auto gray = [&](std::initializer_list<int> commands) {
        for (const int command : commands) Menu_Gray(popup, command);
    };
    // Comes first, so that the graying below has the last word on the commands it names.
    Ole_UpdateEditMenu(page.app, page.Current(), popup);
    gray({CommandPublish, CommandZoom, CommandSource, CommandPageLines, CommandBackgroundPicture,
          CommandPictureFromScrapbook, CommandInsertCaption});
    if (page.items.empty()) gray({CommandPrint, CommandScrapbookTable, CommandSort});
    if (!page.CanChange()) gray({CommandSort});
    // The same rule as in MoreAbout: on the free cell the command would make a new item.
    if (!page.CanChange() && !page.Current()) gray({CommandMoreAboutObject});
    switch (Menu_GetPopupKey(popup)) {
        case PopupEdit: return Undo_UpdateMenu(&page.file(), popup, CommandUndo);
        case PopupPeople: return EnableOnly(popup, {CommandRelationshipCalculator, CommandSoundexCalculator});
        case PopupContents: return Menu_GrayAll(popup);
        case PopupFormat: return EnableOnly(popup, {CommandSort});
        case PopupPicture:
            if (page.CanChange()) return;
            // A double click still opens what a cell holds, as a copy that can't be changed.
            EnableOnly(popup, {CommandMoreAboutObject, CommandSlideShow, CommandFirstVerb + VerbDone});
    }
}
