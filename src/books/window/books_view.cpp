/*
 * Builds the Books window and passes its messages on. The state is made first, then the window,
 * its buttons and its two lists; then the book is read, everything is placed, and the earlier
 * selection returns before the window is shown. From then on, button clicks and double clicks in a
 * list turn into commands, while a change of selection goes to BooksView_Select. The helpers share
 * one BooksViewState, which the window procedure gets from the window itself.
 */
#include "books/window/books_view.h"

#include <algorithm>

#include "platform/base/settings/settings.h"
#include "platform/base/text/direction.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "texts/books.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kCueCard = 13;
constexpr int kMargin = 12, kTitleHeight = 30, kButtonWidth = 96, kButtonHeight = 26;
// Below this size the controls no longer shrink with the window. At the height 317 the lists are
// 317 - 42 - 12 = 263 high, and the last button still ends above that, at 225 + 26 = 251.
constexpr Size kSmallest{600, 317};

// In the order of the Tab key.
constexpr struct {
    // `top` is counted in pixels from the top edge of the lists.
    int id, text, top;
} kButtons[] = {{AddButton, Text::AddItemButton, 0},    {RemoveButton, Text::RemoveItemButton, 45},
                {EditButton, Text::EditItemButton, 75}, {PropertiesButton, Text::ItemPropertiesButton, 105},
                {UpButton, Text::MoveUpButton, 150},    {DownButton, Text::MoveDownButton, 180},
                {HelpButton, Text::BookHelpButton, 225}};

// The row that was selected when the window went.
struct RememberedRow : BookRow {};

struct UsualFont {
    const char16_t* face = u"";  // the desktop's
    int height = 12;             // where the desktop's letters are 12 pixels high
    int weight = 400;
};
// `key` names its settings.
Font FontOf(const std::string& key, const UsualFont& usual = {}) {
    // The desktop's font supplies whatever isn't replaced below. For the face, the settings go
    // before the usual face, and that before the desktop's.
    LogFont font = Font32_GetLogFont(Font32_Stock(SYSTEM_FONT));
    if (*usual.face) font.face = usual.face;
    font.face = Ini_GetString(Label(Name::ProgramSection), key, font.face);
    const int height = Ini_GetFontSize(Label(Name::ProgramSection), key + "Size", 0);
    // A negative height means the height of the letters without the space above them. Without a
    // setting the font grows with the desktop's but doesn't fall below the usual height: for a
    // usual 17, a desktop height of -16 gives -23, and one of -10 gives -17 instead of -14.
    font.height = height > 0 ? -height : std::min(MulDiv(font.height, usual.height, 12), -usual.height);
    font.weight = usual.weight;
    return Font32_Create(font);
}

// Stands before the button's own procedure, which CreateControls keeps in SLOT_USER, and handles
// only Tab and Enter itself.
LResult Button_WndProc(Window button, unsigned message, WParam wParam, LParam lParam) {
    if (BooksView_MoveFocus(BooksView_Of(Window_Parent(button)), button, message, wParam)) return 0;
    // Outside a dialog a button answers the space bar but not Enter, so Enter is turned into a
    // click.
    if (message == WM_KEYDOWN && wParam == VK_RETURN) return Window_SendMessage(button, BM_CLICK);
    const auto own = reinterpret_cast<WindowProc>(Window_GetLong(button, SLOT_USER));
    return Window_CallProcedure(own, button, message, wParam, lParam);
}

void CreateControls(BooksViewState& view) {
    view.title_font = FontOf("BooksTitlesFont", {u"Times New Roman", 17, 700});
    view.icons = Bitmap_Load("VKWBmpBooksListItems");
    for (const auto& row : kButtons) {
        const Window button = Window_CreateEx(0, Label(Name::ButtonClass), String_Load(row.text),
                                              WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, kButtonWidth,
                                              kButtonHeight, view.window, row.id);
        Window_SendMessage(button, WM_SETFONT, AsParam(FontOf("BooksButtonsFont")));
        // Window_SetProcedure returns the procedure that was there before. Button_WndProc needs it
        // for everything that it doesn't handle.
        Window_SetLong(button, SLOT_USER,
                       reinterpret_cast<LParam>(Window_SetProcedure(button, Button_WndProc)));
    }
    BooksView_CreateList(view, OutlineList, FontOf("BooksOutlineFont", {u"Arial"}));
    BooksView_CreateList(view, AvailableList, FontOf("BooksAvailableFont", {u"Arial"}));
    // The title above the list is only painted, so the list needs a name of its own for screen
    // readers.
    Control_SetSpokenName(view.Control(AvailableList), String_Load(Text::AvailableTitle));
}

void Layout(const BooksViewState& view) {
    Rect area;
    Window_SendMessage(view.owner->main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Window_Move(view.window, area.left, area.top, area.width(), area.height());
    const int width = std::max(area.width(), kSmallest.cx), top = kMargin + kTitleHeight;
    const int height = std::max(area.height(), kSmallest.cy) - top - kMargin;
    // The buttons stand in the middle, with equal panes beside them. In an area 800 wide the
    // column starts at 352 and a pane is 328 wide: the left list runs from 12 to 340, the buttons
    // from 352 to 448, the right list from 460 to 788.
    const int column = (width - kButtonWidth) / 2, pane = column - 2 * kMargin;
    for (const auto& row : kButtons) Window_MoveTo(view.Control(row.id), column, top + row.top);
    Window_Move(view.Control(AvailableList), kMargin, top, pane, height);
    Window_Move(view.Control(OutlineList), width - kMargin - pane, top, pane, height);
    Window_Invalidate(view.window);
}

void Paint(const BooksViewState& view) {
    const PaintDevice device(view.window);
    G32_FillRect(device, device.rect(), Brush(ColorFace));
    // The background is filled by now, so the window isn't left unpainted when there is no file.
    if (!Paint_Allowed() || !view.owner->file) return;
    DC32_SelectFont(device, view.title_font);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorButtonText));
    const auto title = [&](int list, const std::u16string& text) {
        // The list's place comes in screen coordinates. Taking it from the control keeps the title
        // above its list wherever Layout has put it.
        const Rect pane = Window_MapRect(nullptr, view.window, Window_Rect(view.Control(list)));
        DC_ExtTextOutClipWithEllipsis(device, pane.left, kMargin, ETO_CLIPPED,
                                      {pane.left, kMargin, pane.right, pane.top}, text);
    };
    title(AvailableList, String_Load(Text::AvailableTitle));
    // Without a book, or when the shown one is gone, the right title is left out.
    if (Book_IsBook(view.file(), view.shown_book))
        title(OutlineList,
              Text_Sentence(String_Load(Text::OutlineTitle), {Book_GetTitle(view.file(), view.shown_book)}));
}

void UpdateMenu(BooksViewState& view, Menu popup, LParam position) {
    // Runs first, so that what BooksView_CanRun says of these commands has the last word.
    View_OnInitMenuPopup(view, popup, position);
    for (const int command :
         {CommandPrint, CommandPublish, CommandBookProperties, CommandHeaderAndFooter, CommandAddBookItem,
          CommandEditBookItem, CommandItemProperties, CommandRemoveItem})
        Menu_Enable(popup, command, BooksView_CanRun(view, command));
}

void OnListNotice(BooksViewState& view, int list, int notification) {
    if (notification == LBN_SELCHANGE) BooksView_Select(view, {list, ListBox_GetSel(view.Control(list))});
    // A double click edits an item of the outline, but adds one from the available list.
    if (notification == LBN_DBLCLK)
        BooksView_OnCommand(view, list == OutlineList ? CommandEditBookItem : CommandAddBookItem);
}

LResult BooksView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    BooksViewState& view = BooksView_Of(window);
    switch (message) {
        // The controls are found through this handle, so it has to be set before any of them is
        // created.
        case WM_CREATE: view.window = window; return 0;
        case WM_DESTROY:
            // Kept with the file for the next time the window is made. When the file is already
            // closed there is nowhere to keep it.
            if (view.owner->file) File_State<RememberedRow>(view.file()) = {BooksView_GetSelection(view)};
            break;
        case WM_PAINT: Paint(view); return 0;
        // Says that the background is done; Paint fills it together with the rest, which avoids
        // flicker.
        case WM_ERASEBKGND: return 1;
        // The window has no use for the keyboard itself and hands it to the list with the selected
        // row.
        case WM_SETFOCUS: Focus_Set(view.Control(BooksView_GetSelection(view).list)); return 0;
        case WM_DRAWITEM: BooksView_DrawItem(view, *FromParam<DrawItem>(lParam)); return 1;
        case WM_MEASUREITEM: BooksView_MeasureItem(view, *FromParam<MeasureItem>(lParam)); return 1;
        case WM_INITMENUPOPUP: UpdateMenu(view, reinterpret_cast<Menu>(wParam), lParam); return 0;
        case WM_COMMAND:
            // The lists are told by their ids. Everything else is a command, from a menu or key
            // when lParam is 0, or from a button. Other button notices, such as a change of focus,
            // are dropped.
            if (LoWord(wParam) == OutlineList || LoWord(wParam) == AvailableList)
                OnListNotice(view, LoWord(wParam), HiWord(wParam));
            else if (!lParam || HiWord(wParam) == BN_CLICKED)
                BooksView_OnCommand(view, LoWord(wParam));
            return 0;
        case VIEW_COMMIT: return 1;
        case VIEW_REBUILD:
        case VIEW_CURRENT_CHANGED: BooksView_ReloadLists(view); return 0;
        case VIEW_RELAYOUT: Layout(view); return 0;
        case VIEW_TAKES_COMMAND: return wParam == CommandSpellCheck && lParam == 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

bool BooksView_MoveFocus(const BooksViewState& view, Window control, unsigned message, WParam key) {
    // The key going down has already moved the focus. The character that follows is swallowed, so
    // that the control doesn't answer it.
    if (message == WM_CHAR && key == u'\t') return true;
    if (message != WM_KEYDOWN || key != VK_TAB) return false;
    std::vector<Window> ring = Window_Children(view.window);
    if (Key_IsDown(VK_SHIFT)) std::ranges::reverse(ring);
    // Begins the ring behind the control and puts the control itself last: from B in A B C D comes
    // C D A B. With Shift the ring is reversed first, which gives A D C B.
    std::ranges::rotate(ring, std::ranges::find(ring, control) + 1);
    // As the control that has the focus is enabled and stands last, one is found; if all others
    // are disabled, the focus stays. The control must be a child of this window.
    Focus_Set(*std::ranges::find_if(ring, Window_IsEnabled));
    return true;
}

void BooksView_UpdateButtons(const BooksViewState& view) {
    const bool in_outline = BooksView_SelectedIn(view, OutlineList).has_value();
    for (const auto& row : kButtons) {
        // With a row of the available list selected only Add works; with one of the outline
        // selected, all but Add. Help works in either case, even in a file that can't be changed.
        const bool on = row.id == HelpButton || (view.CanChange() && in_outline == (row.id != AddButton));
        // Before the button is disabled: a disabled window that keeps the focus would leave the
        // keyboard without effect.
        if (!on && Focus_Get() == view.Control(row.id))
            Focus_Set(view.Control(BooksView_GetSelection(view).list));
        Window_Enable(view.Control(row.id), on);
    }
}

ViewPage BooksView_Create(int type, AppState& app) {
    // The window keeps only a plain pointer to the state. The returned page shares in owning it
    // and has to outlive the window's messages.
    const auto view = std::make_shared<BooksViewState>();
    View_InitState(*view, type, &app);
    view->style = Style_GetPermanent(*app.file, PermBooks);
    view->unsupported = {CommandBatchPrint,
                         CommandPageSetup,
                         CommandExportView,
                         PopupPeople,
                         PopupPicture,
                         PopupContents,
                         PopupFormat,
                         CommandRelationshipCalculator,
                         CommandSoundexCalculator};
    View_Services().close_find(app);
    StatusBar_SetPanes(app.status_bar, StatusNumLock, {100});
    // The pointer is passed as a ViewState, since BooksView_Of reads it back as one before it
    // casts to BooksViewState.
    GenWnd_Create(0, {}, WS_CHILD | WS_CLIPSIBLINGS, {}, app.main_window, 0, BooksView_WndProc,
                  AsParam(static_cast<ViewState*>(view.get())));
    try {
        CreateControls(*view);
        BooksView_OnCommand(*view, CommandReloadBook);
    } catch (...) {
        // The window must go while the state still exists, because WM_DESTROY reads the selection
        // from it.
        Window_Destroy(view->window);
        throw;
    }
    Layout(*view);
    // Only now, as the lists must have their rows before one can be selected.
    BooksView_Select(*view, File_State<RememberedRow>(*app.file));
    // The window was created hidden, so the user doesn't see it being filled and laid out.
    Window_Show(view->window);
    View_PostChanged(*view, kCueCard);
    if (DBPrefsIsPrivatized(app.file.get())) MsgBox_StringId(app.main_window, Text::IsPrivateNow, MB_OK);
    return {view->window, view};
}
