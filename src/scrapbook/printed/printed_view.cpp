/*
 * Lays the scrapbook out in boxes on pages and draws them, for the preview and for printing.
 * VIEW_REBUILD makes Build load the cells, pick the items, measure the texts and set the number of
 * pages. VIEW_DRAW then only reads what Build has left in the state, so a change of style or owner
 * needs a rebuild before the next drawing. Items fill the cells in order, and the page of an item
 * follows from its number alone.
 */
#include "scrapbook/printed/printed_view.h"

#include "boxes/box_border.h"
#include "boxes/box_text.h"
#include "boxes/chart_title.h"
#include "boxes/page_bands.h"
#include "model/fields/field_text.h"
#include "pictures/store/object_draw.h"
#include "pictures/store/object_records.h"
#include "platform/ui/dialogs/msgbox.h"
#include "scrapbook/printed/print_layout.h"
#include "scrapbook/scrapbook_list.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/scrapbook.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

namespace {

// Build replaces all three fields. Without cells there are no items either, which the page count
// relies on.
struct ScrapTableState : ViewState {
    std::vector<Rect> cells;
    std::vector<PrintedItem> items;
    Size picture_room;  // in each cell

    const FamilyFile& file() const { return *owner->file; }
};

// Asks the view and not the application, so that the view keeps to the record it was given.
RecordRef OwnerOf(const ViewState& view) {
    return view.family_rooted ? MrgRef(view.primary_marriage) : IndRef(view.primary_individual);
}

// Items count from 1.
CellValue ScrapTable_ItemText(const ScrapTableState& view, int item, FIELDCODE field) {
    // The number is the place in the whole scrapbook, while item counts just the printed ones;
    // after filtering the two can differ.
    const auto [attachment, number] = view.items[item - 1];
    if (field == ATTCH_OBJ_TYPE)
        return {String_Load(ObjTypeNames + Attch_GetObjType(view.file(), attachment))};
    return {field == ATTCH_SCRAPBOOK_NUM ? ToUtf16(std::to_string(number))
                                         : Rec_AttchFieldText(view.file(), attachment, field),
            attachment};
}

// Pictures get what the longest texts leave, but never less than a third.
void MeasureBoxes(ScrapTableState& view, const Rect& cell) {
    ChartLook& look = Box_Look(view);
    look.box_width = cell.width();
    look.enlarge_pictures = true;
    // The function keeps a reference to the view, which therefore has to stay where it is in
    // memory.
    look.cell_value = [&view](int item, FIELDCODE field) { return ScrapTable_ItemText(view, item, field); };
    if (view.items.empty()) return;
    const RenderContext context = Gfx_BeginRender(view);
    BoxShape shape = Box_InitPersonShape(view);
    // One shape goes through all items and gathers what they need, so that every box gets the same
    // division.
    for (int item = 1; item <= std::ssize(view.items); ++item)
        Box_MeasureIndividual(view, context, shape, {.item = item});
    // This pass works from the counts recorded in the loop, and so must follow it. Its shape
    // decides the room for pictures.
    Box_MeasureIndividual(view, context, shape, {.item = 1}, {.recorded_counts = true});
    // In a cell 300 high, texts of 120 leave 180 for the picture. Texts of 250 would leave 50, so
    // the picture gets 100 instead.
    view.picture_room = {shape.text_width, std::max(cell.height() - shape.height, cell.height() / 3)};
    for (BoxFormat& line : look.lines) line.picture.measured = view.picture_room;
}

void Build(ScrapTableState& view) {
    Box_LoadFormats(view);
    view.omit_empty_lines = true;
    view.center_short_texts = false;
    const Rect page{0, 0, view.page_metrics.printable.cx, Box_UsablePageHeight(view)};
    // The title is measured first, as the cells share what it leaves of the page.
    view.cells = ScrapFmt_LoadCells(view.file(), view.style, Box_MeasurePageTitle(view, page).content);
    view.items = view.cells.empty() ? std::vector<PrintedItem>()
                                    : ScrapTable_GetItems(view.file(), OwnerOf(view), view.style);
    // The first cell can stand for the others: within a layout they differ in size by rounding at
    // most.
    if (!view.cells.empty()) MeasureBoxes(view, view.cells.front());
    // With 6 cells, 6 items give 5 / 6 + 1 = 1 page and 7 items give 2. An empty list still gets
    // one page, and is tested first because 0 - 1 would wrap around.
    const auto pages = view.items.empty() ? 1 : (view.items.size() - 1) / view.cells.size() + 1;
    View_SetExtentPages(view, page.right, static_cast<int>(pages));
    // Asks for the unfiltered scrapbook, so one whose items are all filtered out doesn't count as
    // empty.
    const bool empty = Scrap_GetItems(view.file(), OwnerOf(view)).empty();
    view.bare_text = empty ? Text::NoPictures : 0;
    View_SetEmpty(view, empty);
}

// Each picture has its texts right below it. The middles of a row's pictures lie on one line, unless a long
// text pushes its picture up.
void DrawItem(const ScrapTableState& view, const RenderContext& context, const Rect& cell, int item) {
    BoxShape shape = BoxShape_Sized(Box_InitPersonShape(view), {cell.width(), cell.height()});
    BoxBorder_Draw(context, shape, {cell.left, cell.top});
    TextBlock& block = TextBlock_Get();
    Box_LayoutIndividual(view, context, shape, block, {.item = item});
    // The height that this item's texts leave unused, and so the most that its picture can move
    // down.
    const int spare = shape.text_height - block.height;
    const Size size = Obj_GetSize(view.file(), view.items[item - 1].attachment), room = view.picture_room;
    const int height = size == Size{} ? 0 : Obj_FitRect({0, 0, room.cx, room.cy}, size, 0).height();
    // A picture 100 high in a room of 180 moves down by 40, but by 25 if no more is to spare. The
    // inner maximum keeps the upper bound from falling below 0, which std::clamp doesn't allow.
    const int above = std::clamp((room.cy - height) / 2, 0, std::max(0, spare));
    Box_DrawIndividualText(view, context, shape, {cell.left, cell.top + above}, {.item = item});
}

void Draw(const ScrapTableState& view) {
    const RenderContext context = Gfx_BeginRender(view);
    Box_PaintPageTitle(view, context, view.page == 1 || view.Setting(Opt::TitleOnEveryPage));
    // Pages count from 1. With 6 cells, page 2 starts from 6, and the first increment makes it
    // item 7. The increment stands first in the condition below, so that cells outside the drawn
    // area are counted too.
    int item = (view.page - 1) * static_cast<int>(view.cells.size());
    for (const Rect& cell : view.cells)
        if (++item <= std::ssize(view.items) && Box_RectsIntersect(cell, view.drawing_rect))
            DrawItem(view, context, cell, item);
}

// From the preview the user goes back to the scrapbook.
void UpdateMenu(Menu popup) {
    if (Menu_GetPopupKey(popup) != PopupView) return;
    Menu_GrayAll(popup);
    for (const int command : {CommandScrapbookView, CommandZoom}) Menu_Enable(popup, command);
}

LResult ScrapTable_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<ScrapTableState&>(*View_GetState(window));
    switch (message) {
        case VIEW_CURRENT_CHANGED:
            View_TakeCurrent(view);
            View_Rebuild(view);
            return 0;
        case VIEW_REBUILD: Build(view); return 0;
        case VIEW_DRAW: Draw(view); return 0;
        case VIEW_SHOWS_FAMILY: return view.family_rooted;
        case VIEW_GET_END: return View_AnswerPageEnd(view, lParam);
        case VIEW_BATCH_END:
            if (view.batch && view.batch->some_empty)
                MsgBox_Warning(view.owner->main_window, Text::SomeWereEmpty);
            return 0;
        case WM_INITMENUPOPUP:
            // The usual handling comes first, so that UpdateMenu has the last word on what is
            // grayed.
            View_DefWndProc(window, message, wParam, lParam);
            UpdateMenu(reinterpret_cast<Menu>(wParam));
            return 0;
        case WM_COMMAND:
            if (LoWord(wParam) != CommandLeaveScrapbookTable) break;
            // Posted, so that this procedure has returned before the main window changes the view.
            Window_PostMessage(view.owner->main_window, WM_COMMAND, CommandScrapbookView);
            return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> ScrapTable_InitState(int type, AppState& app) {
    auto view = std::make_unique<ScrapTableState>();
    View_InitState(*view, type, &app);
    view->paged = view->footer = view->printing.one_page_wide = true;
    view->printing.may_overlap = view->printing.may_join = view->printing.may_be_blank = false;
    // The same condition as in Scrap_GetOwner, so that the preview opens on the scrapbook the user
    // was in.
    view->family_rooted = view->printing.by_family = app.scrapbook_of_marriage && app.marriage;
    view->unsupported.insert({PopupPeople, CommandPeopleToInclude, CommandGenerations, CommandMaximumWidths,
                              CommandBackgroundPicture});
    return view;
}

}  // namespace

ViewMaker ScrapTable_Maker() {
    return {.record = ScrapTable_InitState,
            .create = [](ViewState& view) { return View_CreateWindow(view, ScrapTable_WndProc); }};
}

void ScrapTable_Print(AppState& app, int command) {
    const std::unique_ptr<ViewState> view = ViewKind_Register(ScrapbookTable, app, true);
    // Declared after the view, so the window is destroyed first, while its state still exists.
    // That holds when an error is thrown as well.
    const std::unique_ptr<WindowHandle, decltype(&Window_Destroy)> window(ViewKind_Create(*view),
                                                                          Window_Destroy);
    // Sent and not posted: the command has to be finished before the window and the view go at the
    // end of this function.
    Window_SendMessage(window.get(), WM_COMMAND, command);
}

bool ScrapTable_Sort(ViewState& view) {
    return Scrap_AskAndSort(*view.owner->file, OwnerOf(view), view.style, view.window);
}
