/*
 * Fits the Edit and Picture menus to the selected attachment and builds the menu of the right
 * mouse button. TraitsOf turns the view and the attachment into bits, and these choose the items
 * at the end of the Picture menu. The context menu doesn't work out for itself what is allowed: it
 * has the main window bring the menu bar up to date, then takes over the items that are there and
 * not grey. A command must therefore be in the bar to appear in it.
 */
#include "pictures/objects/object_menus.h"

#include <utility>

#include "pictures/edit/object_verbs.h"
#include "pictures/input/scrapbook_picker.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/open_objects.h"
#include "pictures/store/embedded_file.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/view_type.h"
#include "texts/pictures.h"
#include "texts/shared.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/menu_tools.h"

namespace {

// Stands among the command numbers, so no real command may be 0.
constexpr int kSeparator = 0;

// ---- the menu bar ----

enum Trait : unsigned {
    // TraitsOf sets exactly one of InScrapbook and OnChart: any view but the scrapbook counts as a
    // chart.
    InScrapbook = 1,
    OnChart = 2,
    Picture = 4,
    Colors = 8,   // more than two
    Source = 16,  // it came from a file or disc
    Object = 32,
    Plays = 64,
    IsOpen = 128,
    Shows = 256,  // a picture or an object
};

// The end of the Picture menu. An item is there when the selection has all its traits.
constexpr struct {
    int command;
    int text;
    // With 0 the item is there for any selection.
    unsigned traits;
} kObjectItems[] = {
    {kSeparator, 0, 0},
    {CommandMoreAboutObject, Text::MenuMoreAboutObject, 0},
    {CommandPictureCaption, Text::MenuCaptionOfPicture, OnChart},
    {CommandPictureProperties, Text::MenuProperties, OnChart},
    {CommandContrast, Text::MenuContrast, Picture | Colors},
    {CommandEditPicture, Text::MenuEditPicture, Picture},
    {CommandRetakePicture, Text::MenuTakePictureAgain, Picture | Source},
    {CommandFirstVerb + VerbPrimary, Text::MenuPlayObject, Plays},
    {CommandFirstVerb + VerbOpen, Text::MenuOpenObject, Object},
    {CommandFirstVerb + VerbDone, Text::MenuObjectDone, IsOpen},
    {kSeparator, 0, Shows},
    {CommandViewPicture, Text::MenuViewPicture, Shows},
    {CommandUploadPicture, Text::MenuSendToHomePage, Picture | InScrapbook},
    {kSeparator, 0, InScrapbook},
    {CommandSlideShow, Text::MenuPlayScrapbook, InScrapbook},
};

// Without an attachment only the place is left, and the same goes for types not named here, such
// as a caption alone.
unsigned TraitsOf(const AppState& app, RecordNo attachment) {
    const unsigned place = app.view_kind == ScrapbookView ? InScrapbook : OnChart;
    switch (attachment ? Attch_GetType(*app.file, attachment) : AttchNone) {
        case PictureFromFile:
        case PicturePhotoCd: return place | Shows | Picture | Colors | Source;
        case PictureWithoutFile: return place | Shows | Picture | Colors;
        case PictureTwoColors: return place | Shows | Picture;
        case AttchOle: {
            // The information may be missing; the object then counts as one that doesn't play.
            const auto info = Obj_GetInfo(*app.file, Attch_GetObj(*app.file, attachment));
            return place | Shows | Object | (info && info->Plays() ? Plays : 0u) |
                   (Ole_IsOpen(*app.file, attachment) ? IsOpen : 0u);
        }
        default: return place;
    }
}

void UpdatePictureMenu(const AppState& app, RecordNo attachment, Menu popup) {
    // Takes away what the last call added, or the items would pile up each time the menu opens.
    // CommandBackgroundPicture is the last fixed item and has to stay in the menu as the stop.
    // Going backwards keeps the positions still to be visited valid.
    for (int last = GetMenuItemCount(popup) - 1;
         last > 0 && GetMenuItemId(popup, last) != CommandBackgroundPicture; --last)
        DeleteMenu(popup, last, MF_BYPOSITION);
    const unsigned traits = TraitsOf(app, attachment);
    // On a chart without a selection the items that need no more than the place are shown in grey.
    // In a scrapbook they are enabled even for an empty cell.
    const unsigned state = attachment || traits & InScrapbook ? MF_ENABLED : MF_GRAYED;
    for (const auto& item : kObjectItems)
        if ((item.traits & traits) == item.traits)
            item.command ? AppendMenu(popup, state, item.command, String_Load(item.text))
                         : AppendMenu(popup, MF_SEPARATOR, 0);
    if (!Pic_CanUpload()) Menu_Gray(popup, CommandUploadPicture);
}

void NameItem(Menu popup, int command, int text, const std::u16string& name) {
    const std::u16string before = GetMenuString(popup, command, MF_BYCOMMAND);
    // Keeps the shortcut, which follows a tab: from "Cut\tCtrl+X" it takes "\tCtrl+X". Without a
    // tab `find` gives npos, and the limit to the size makes this an empty string where substr
    // would throw.
    const std::u16string key = before.substr(std::min(before.find(u'\t'), before.size()));
    Menu_SetText(popup, command, Text_Format(String_Load(text), {name}) + key);
}

// A tree of people that can only be read leaves its pictures to the scrapbooks.
bool IsReadOnlyTree(const AppState& app) {
    return (app.view_kind == AncestorTree || app.view_kind == DescendantTree) && app.file->IsReadOnly();
}

void UpdateEditItems(const AppState& app, RecordNo attachment, Menu popup) {
    const bool in_scrapbook = app.view_kind == ScrapbookView;
    // There may be no file open. The tests of `attachment` and `writable` therefore stand before
    // anything below that reads from app.file.
    const bool writable = app.file && !app.file->IsReadOnly() && !app.archive_mode;
    const std::u16string name = attachment ? String_Load(Text::PictureOrObject) : u"";
    // Without a picture, Copy takes the whole view, where it can.
    constexpr int never_copied[] = {EmptyView, BooksView, KinseekerCenter, PublishingCenter};
    const bool copies_view = !attachment && !std::ranges::count(never_copied, app.view_kind);
    // Only a scrapbook takes something in. Elsewhere the clipboard isn't asked, and the empty list
    // turns both paste commands grey.
    const auto entries =
        in_scrapbook ? Ole_OfferedEntries(Clipboard_GetTransfer()) : std::vector<PasteEntry>();
    NameItem(popup, CommandCut, Text::MenuCut, name);
    NameItem(popup, CommandCopy, Text::MenuCopy,
             copies_view ? u' ' + String_Load(ViewType_Name(app.view_kind)) : name);
    NameItem(popup, CommandDelete, Text::MenuDelete, name);
    // The entries come with the best first, so the menu names the form at the front.
    NameItem(popup, CommandPaste, Text::MenuPaste, entries.empty() ? u"" : Ole_PasteName(entries.front()));
    Menu_Enable(popup, CommandCopy, attachment && !IsReadOnlyTree(app));
    Menu_Enable(popup, CommandCut, attachment && writable);
    // A picture in a box belongs to its person: it is deleted in his scrapbook.
    Menu_Enable(
        popup, CommandDelete,
        attachment && writable && (in_scrapbook || Attch_GetFlag(*app.file, attachment, ATTCH_STYLE_OWNER)));
    for (const int command : {CommandPaste, CommandPasteSpecial})
        Menu_Enable(popup, command, writable && !entries.empty());
}

// ---- the right mouse button ----

// clang-format off
constexpr int kForView[] = {
    CommandPrint, kSeparator,
    CommandItems, CommandPeopleToInclude, CommandTitle, CommandGenerations, CommandOptions, kSeparator,
    CommandFormat, CommandMaximumWidths, CommandSort, CommandBoxStyles, CommandTextStyles, kSeparator,
    CommandBackgroundPicture};
constexpr int kForClipboard[] = {CommandCut, CommandCopy, CommandPaste, CommandPasteSpecial, CommandDelete, kSeparator};
// Ways to fill a cell, added only where there is no picture or object yet.
constexpr int kForEmptyCell[] = {CommandPictureFromFile, CommandPictureFromCd, CommandPictureFromScanner, CommandInsertObject};
// clang-format on

std::vector<int> ContextCommands(const AppState& app, RecordNo attachment) {
    const unsigned traits = TraitsOf(app, attachment);
    // Nothing is selected on a chart, so the commands are those for the view as a whole.
    if (!attachment && traits & OnChart) return {std::begin(kForView), std::end(kForView)};
    std::vector<int> commands(std::begin(kForClipboard), std::end(kForClipboard));
    // Equality and not a test of one bit: any picture or object would add further traits.
    if (traits == InScrapbook)
        commands.insert(commands.end(), std::begin(kForEmptyCell), std::end(kForEmptyCell));
    // Taken without regard to traits. Those that UpdatePictureMenu left out of the bar are dropped
    // in Ole_ContextMenu, where their state is -1.
    for (const auto& item : kObjectItems) commands.push_back(item.command);
    // One that was placed on a chart has its caption and properties there.
    if (attachment && Attch_GetFlag(*app.file, attachment, ATTCH_STYLE_OWNER))
        for (const int command : {CommandMoreAboutObject, CommandContrast}) std::erase(commands, command);
    return commands;
}

// The menu's owner. The main window would take it for one of its own popups, and fill it anew.
LResult PassOnProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // WM_INITMENUPOPUP is deliberately not among these: it is the message that would make the main
    // window fill the menu anew.
    if (message == WM_COMMAND || message == WM_MENUSELECT)
        Window_SendMessage(Window_Parent(window), message, wParam, lParam);
    return Window_DefProc(window, message, wParam, lParam);
}

// Made at the first use and found again by its id, so each main window gets one. No other child
// may have that id. Without WS_VISIBLE it is never seen.
Window OwnerIn(Window main_window) {
    constexpr int id = 31990;
    const Window owner = Window_Item(main_window, id);
    return owner ? owner : GenWnd_Create(0, {}, WS_CHILD, {}, main_window, id, PassOnProc);
}

}  // namespace

void Ole_UpdateEditMenu(const AppState& app, RecordNo attachment, Menu popup) {
    if (Menu_GetPopupKey(popup) == PopupEdit) UpdateEditItems(app, attachment, popup);
    if (Menu_GetPopupKey(popup) == PopupPicture) UpdatePictureMenu(app, attachment, popup);
}

void Ole_ContextMenu(const AppState& app, RecordNo attachment, Point at) {
    if (app.view_kind == KinseekerCenter || app.view_kind == PublishingCenter) return;
    if (attachment && IsReadOnlyTree(app)) return;
    const Menu bar = GetMenu(app.main_window);
    // Each popup gets the message it would get on opening, so that texts and grey states fit the
    // present selection. This has to come before the states are read below.
    for (int i = 0; i < GetMenuItemCount(bar); ++i)
        Window_SendMessage(app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(GetSubMenu(bar, i)),
                           i);
    // Destroys the menu on each way out, also when it stays empty.
    const std::unique_ptr<MenuHandle, decltype(&DestroyMenu)> popup(CreatePopupMenu(), DestroyMenu);
    bool separates = false;
    for (const int command : ContextCommands(app, attachment)) {
        const int state = command == kSeparator ? -1 : GetMenuState(bar, command, MF_BYCOMMAND);
        // A separator is only remembered here and written when a usable command follows. So none
        // stands first or last, and none is doubled: Print, line, grey Sort, line, Background
        // gives Print, one line, Background.
        separates = separates || (command == kSeparator && GetMenuItemCount(popup.get()) > 0);
        // Below 0 are separators and commands that the bar doesn't have at present.
        if (state < 0 || state & MF_GRAYED) continue;
        if (std::exchange(separates, false)) AppendMenu(popup.get(), MF_SEPARATOR, 0);
        // Copied from the bar, so the names that NameItem put in appear here as well.
        Menu_AppendText(popup.get(), command, GetMenuString(bar, command, MF_BYCOMMAND));
    }
    if (GetMenuItemCount(popup.get()) == 0) return;
    Key_Clear(VK_RBUTTON);
    // `at` is relative to the view, while the menu wants a place on the screen. The chosen command
    // goes to the owner window, whose PassOnProc hands it to the main window.
    TrackPopupMenu(popup.get(), Window_ToScreen(app.view, at), OwnerIn(app.main_window));
}
