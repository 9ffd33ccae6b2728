// The scrapbook's window: its messages, the mouse and the keys.

#include "model/kin/family_links.h"
#include "pictures/edit/object_verbs.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/object_menus.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/windows/input.h"
#include "scrapbook/page/scrapbook_state.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "texts/scrapbook.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_services.h"

namespace {

// The timer's id and pause serve BeginPreloading; the button's size is used both when the buttons
// are made and when they are laid out.
constexpr int kCueCard = 10, kPageButton = 24, kPreloadTimer = 1, kPreloadPause = 15;

// The scrapbook opens where it was left, also after the slide show and the printed pages.
struct LastPlace {
    // A cell and not a page, as the number of cells on a page changes with the window's size.
    int selected = 0;
};

void ShowStatus(const ScrapState& page, bool active) {
    StatusBar_SetText(page.app.status_bar, 0, active ? Scrap_GetTitle(page) : u"");
}

// The pages before and behind are read one picture at a time, while the user looks at this one.
void BeginPreloading(const ScrapState& page) {
    // Each call sets the timer under the same id with a new count, so that turning the page starts
    // again with the neighbours of the new one. The count is behind a shared pointer so that the
    // callback can advance it and copies of the callback go on with the same number.
    Timer_Set(page.window, kPreloadTimer, kPreloadPause,
              [&page, step = std::make_shared<int>()](Window window, int id) {
                  // The first refusal ends the timer, whether painting is not allowed or
                  // Scrap_PreloadOne has nothing left. The next ShowPage sets it again.
                  if (!Paint_Allowed() || !Scrap_PreloadOne(page, (*step)++)) Timer_Kill(window, id);
              });
}

// Whatever changes the selection, the items or the grid ends here, so that the remembered place,
// the two buttons, the picture on the screen and the preloading agree.
void ShowPage(const ScrapState& page) {
    File_State<LastPlace>(page.file()) = {page.selected};
    // The comparison includes equality because of the free cell: with 12 items at 12 a page, cell
    // 12 is on a second page.
    Window_Enable(Window_Item(page.window, ScrapNextPage),
                  page.First() + page.grid.PageSize() <= page.Count());
    Window_Enable(Window_Item(page.window, ScrapPreviousPage), page.First() > 0);
    // No erasing is asked for, since PaintSheet fills the whole client area itself. WM_ERASEBKGND
    // is answered with 1 for the same reason, and this avoids flicker.
    Window_Invalidate(page.window, false);
    BeginPreloading(page);
}

void LayOut(ScrapState& page) {
    Rect area;
    // The main window writes the area into this variable before the call returns.
    Window_SendMessage(page.app.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Window_Move(page.window, area.left, area.top, area.width(), area.height());
    // The selected cell stays, and its page follows from the new grid: cell 10 is on a page that
    // begins with 0 at 12 cells a page, but with 6 at 6 a page. So the grid must be set before
    // ShowPage.
    page.grid = ScrapGrid({area.width(), area.height()});
    const int top = area.height() - kPageButton - 6;
    Window_MoveTo(Window_Item(page.window, ScrapPreviousPage), 8, top);
    Window_MoveTo(Window_Item(page.window, ScrapNextPage), area.width() - ScrapEdgeWidth - kPageButton - 8,
                  top);
    ShowPage(page);
}

// A cell that is too far behind stands for the free one.
bool SelectAt(ScrapState& page, Point at) {
    const std::optional<int> cell = page.grid.CellAt(at, page.First());
    // Scrap_Select limits the number to the free cell, so a drop on an empty place further down
    // goes to the end of the list.
    if (cell) Scrap_Select(page, *cell);
    return cell.has_value();
}

void OnCreate(ScrapState& page) {
    for (const auto& [id, bitmap, tip] : {std::tuple{ScrapNextPage, u"VKWBmpPageRight", Text::NextPage},
                                          {ScrapPreviousPage, u"VKWBmpPageLeft", Text::PreviousPage}})
        Tooltip_Set(
            Window_CreateEx(0, Label(Name::PictureButtonClass), bitmap, WS_CHILD | WS_VISIBLE | BMB_NO_FOCUS,
                            0, 0, kPageButton, kPageButton, page.window, id),
            [text = tip](Window) { return String_Load(text); });
    // Asked while something is dragged over the window. The selection follows the mouse as a side
    // effect, but comes last in the condition, so it stays put when the page can't take what is
    // dragged.
    const auto accepts = [&page](const Transfer& dragged, Point at) {
        return page.CanChange() && !Ole_OfferedEntries(dragged).empty() && SelectAt(page, at);
    };
    Window_AcceptDrops(page.window,
                       {accepts, [&page](const Transfer& dropped) { Scrap_OnDrop(page, dropped); }});
    // The grid is still the default one of a single cell here. LayOut then makes the real one and
    // shows the page again.
    Scrap_Reload(page);
    LayOut(page);
}

void OnMouse(ScrapState& page, unsigned message, Point at, bool ctrl) {
    // In help mode the click belongs to the main window, and nothing here is selected.
    if (page.app.help_mode)
        return static_cast<void>(Window_SendMessage(page.app.main_window, WM_LBUTTONDOWN));
    Focus_Set(page.window);
    const std::optional<int> cell = page.grid.CellAt(at, page.First());
    if (!cell) return;
    // Selects first, because the menu and the commands below act on the current item.
    Scrap_Select(page, *cell);
    if (message == WM_RBUTTONDOWN) {
        Telemetry("Feature", "Rt Mouse Click");
        if (!page.IsReadOnly()) Ole_ContextMenu(page.app, page.Current(), at);
    } else if (*cell == page.selected && ScrapCell_Button(page.grid.PlaceOf(*cell)).contains(at)) {
        // Posted, so that the dialog opens after this mouse message is done, and by the same way
        // as from the menu.
        Window_PostMessage(page.app.main_window, WM_COMMAND, CommandMoreAboutObject);
    } else if (message == WM_LBUTTONDBLCLK) {
        Scrap_OnCommand(page, ctrl ? int{CommandViewPicture} : CommandFirstVerb + VerbPrimary);
    }
}

void OnKey(ScrapState& page, int key) {
    // Backspace deletes like Delete. Other keys go to Scrap_CellAfterKey, which gives back the
    // selected cell for those it doesn't know, and then nothing is repainted.
    if (key == VK_DELETE || key == VK_BACK) return Scrap_OnCommand(page, CommandDelete);
    Scrap_Select(page, Scrap_CellAfterKey(page.grid, page.Count(), page.selected,
                                          {key, Key_IsDown(VK_SHIFT), Key_IsDown(VK_CONTROL)}));
}

void GoTo(ScrapState& page, RecordNo individual, RecordNo marriage) {
    // Comes before the reload, which takes the owner from the application's state.
    Main_SetCurrent(page.app, individual, marriage);
    if (!page.app.archive_mode) View_Services().add_to_history(page.app, ScrapbookView, individual, marriage);
    Scrap_Reload(page);
}

bool OnBubbleHelp(const ScrapState& page, BubbleQuery& query) {
    const Point at = Window_ToClient(page.window, query.point);
    const std::optional<int> cell = page.grid.CellAt(at, page.First());
    if (!cell) return false;
    const Rect place = page.grid.PlaceOf(*cell), button = ScrapCell_Button(place);
    query.text = button.contains(at) ? Tip::CaptionButton : Tip::ScrapbookCell;
    // The query's point and the place given back are in screen coordinates, while the cells are in
    // those of the window.
    query.place = Window_MapRect(page.window, nullptr, button.contains(at) ? button : place);
    return true;
}

// For programs that test this one.
LResult OnQuery(const ScrapState& page, WParam what) {
    // The numbers are agreed with the programs that ask, so a new entry belongs at the end.
    // Unknown numbers give -1, as does the kind when the free cell is selected.
    enum { Items = 2, PageSize, FirstShown, SelectedOnPage, SelectedKind };
    switch (what) {
        case Items: return page.Count();
        case PageSize: return page.grid.PageSize();
        case FirstShown: return page.First();
        case SelectedOnPage: return page.selected - page.First();
        case SelectedKind: return page.Current() ? Attch_GetType(page.file(), page.Current()) : -1;
        default: return -1;
    }
}

// An empty result leaves the message to the default procedure. Cases that end with break answer 0.
std::optional<LResult> Handle(ScrapState& page, unsigned message, WParam wParam, LParam lParam) {
    const auto number = static_cast<RecordNo>(lParam);
    switch (message) {
        case WM_CREATE: OnCreate(page); break;
        case WM_PAINT: Scrap_Paint(page); break;
        case WM_ERASEBKGND: return 1;
        case WM_SETFOCUS: ShowStatus(page, true); break;
        case WM_KEYDOWN: OnKey(page, static_cast<int>(wParam)); break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN: OnMouse(page, message, PointOf(lParam), wParam & MK_CONTROL); break;
        case WM_COMMAND:
            // The page buttons act as the keys Page Down and Page Up, so both follow the same
            // rules at the ends of the scrapbook.
            if (LoWord(wParam) == ScrapNextPage || LoWord(wParam) == ScrapPreviousPage)
                OnKey(page, LoWord(wParam) == ScrapNextPage ? VK_NEXT : VK_PRIOR);
            else
                Scrap_OnCommand(page, LoWord(wParam));
            break;
        case WM_INITMENUPOPUP: Scrap_OnInitMenuPopup(page, reinterpret_cast<Menu>(wParam)); break;
        case VIEW_COMMIT: return 1;
        case VIEW_REBUILD:
        case VIEW_CURRENT_CHANGED:
        case MAIN_OBJECT_CHANGED: Scrap_Reload(page); break;
        case VIEW_RELAYOUT: LayOut(page); break;
        case VIEW_UPDATE_STATUS: ShowStatus(page, wParam); break;
        case VIEW_SHOWS_FAMILY: return page.owner.marriage;
        case VIEW_GO_TO_INDIVIDUAL:
            // Cleared before GoTo reloads, or the page would go on asking for the marriage's
            // scrapbook.
            page.app.scrapbook_of_marriage = false;
            GoTo(page, number, Rec_GetPrefMarriage(page.file(), number));
            return 1;
        case VIEW_GO_TO_HUSBAND:
        case VIEW_GO_TO_WIFE:
            // The number is a marriage here: the spouse is looked up in it, and both become
            // current.
            GoTo(page, (message == VIEW_GO_TO_WIFE ? Rec_GetWife : Rec_GetHusband)(page.file(), number),
                 number);
            return 1;
        // Positions outside are counted from ScrapFirstPosition, cells from 0. VIEW_GET_SLOT turns
        // a cell back by the same offset.
        case VIEW_GO_TO_SLOT: Scrap_Select(page, static_cast<int>(lParam) - ScrapFirstPosition); break;
        case VIEW_GET_SLOT: return page.selected + ScrapFirstPosition;
        case VIEW_BUBBLE_HELP: return OnBubbleHelp(page, *FromParam<BubbleQuery>(lParam));
        case MAIN_QUERY: return OnQuery(page, wParam);
        case MAIN_QUERY_FILE:  // selects a cell: wParam 0 of this page, 1 of all
            if (wParam > 1) return -1;
            // With wParam 0 the number counts from the first cell shown, so 2 on a page that
            // begins with 12 selects cell 14.
            Scrap_Select(page, static_cast<int>(lParam) + (wParam ? 0 : page.First()));
            break;
        default: return std::nullopt;
    }
    return 0;
}

LResult Scrap_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    ScrapState& page = *FromParam<ScrapState>(Window_GetLong(window, SLOT_RECORD));
    // WM_CREATE arrives before GenWnd_Create has returned, and OnCreate already needs the handle
    // for its buttons.
    page.window = window;
    try {
        // Without an open file the page's own handling is skipped, because nearly all of it reads
        // from the file.
        if (const auto answer = page.app.file ? Handle(page, message, wParam, lParam) : std::nullopt)
            return *answer;
    } catch (const ProgramError& error) {
        // Errors up to LevelQuiet end here, and the message counts as handled. Louder ones go on
        // to the caller.
        if (ErrorLevel(error.code()) > LevelQuiet) throw;
        return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

ViewPage Scrap_Create(int, AppState& app) {
    Undo_BeginAction(*app.file, 0);
    app.scrapbook_of_marriage = app.scrapbook_of_marriage && app.marriage;
    StatusBar_SetPanes(app.status_bar, StatusNumLock, {100});
    // The window has a bare pointer to this state, and its timer and drop callbacks a reference.
    // The returned page holds the state beside the window so that it lives on after this function.
    const auto page = std::make_shared<ScrapState>(app);
    // Must be set before the window is made: WM_CREATE reloads, which limits the cell to the
    // present items and stores it again as the last place.
    page->selected = File_State<LastPlace>(*app.file).selected;
    const Window window = GenWnd_Create(0, {}, WS_CHILD | WS_CLIPSIBLINGS, {}, app.main_window, 0,
                                        Scrap_WndProc, AsParam(page.get()));
    Window_Show(window);
    // Coming back from the table or the slide show counts as still being in the scrapbook, so the
    // main window isn't told of a new view.
    const bool returns = app.previous_kind == ScrapbookTable || app.previous_kind == SlideShow;
    if (!app.archive_mode && !returns) Window_PostMessage(app.main_window, MAIN_VIEW_CHANGED, kCueCard);
    return {window, page};
}

void Scrap_Reload(ScrapState& page) {
    // The order matters: the owner decides the items, and their number limits the selection. After
    // the last of 12 items is removed with the free cell 12 selected, cell 11 is the free one and
    // becomes selected.
    page.owner = Scrap_GetOwner(page.app);
    page.items = Scrap_GetItems(page.file(), page.owner);
    page.selected = std::min(page.selected, page.Count());
    ShowStatus(page, true);
    ShowPage(page);
}

void Scrap_Select(ScrapState& page, int cell) {
    // The upper limit is Count() and not the last item, as the free cell can be selected too. In
    // an empty scrapbook it is cell 0.
    cell = std::clamp(cell, 0, page.Count());
    // Selecting the same cell again neither repaints the page nor starts the preloading anew.
    if (std::exchange(page.selected, cell) != cell) ShowPage(page);
}
