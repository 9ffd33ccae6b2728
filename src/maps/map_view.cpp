/*
 * Runs the map as a kind of view: its window procedure answers messages by building the sheet,
 * drawing from it, or letting the user change the map or check the places. A build replaces the
 * sheet as a whole, and drawing takes its places and legend from there. Because messages are let
 * through during a build, the view carries a flag that turns away a second build and the two
 * commands until the first has ended.
 */
#include "maps/map_view.h"

#include "boxes/chart_title.h"
#include "maps/change_map_dialog.h"
#include "maps/map_build.h"
#include "maps/map_texts.h"
#include "platform/base/errors/error.h"
#include "platform/base/errors/error_codes.h"
#include "platform/ui/windows/input.h"
#include "search/location/location_dialogs.h"
#include "storage/pages/undo.h"
#include "tables/layout/report_layout.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_registry.h"

namespace {

// The progress box and the questions about places let messages through, and none of them may find half a map.
class Building {
  public:
    explicit Building(MapViewState& view) : view_(view) {
        view.building = view.empty = true;
        view.sheet = {};
        View_SuspendPaint(view, true);
    }
    // Runs on an exception, too. The view stays marked as empty here; Rebuild settles that once it
    // knows the outcome.
    ~Building() {
        view_.building = false;
        View_SuspendPaint(view_, false);
    }
    Building(const Building&) = delete;
    Building& operator=(const Building&) = delete;

  private:
    MapViewState& view_;
};

// A view whose build fails stays empty.
void Rebuild(MapViewState& view) {
    // A request that arrives during a build is dropped, not queued.
    if (view.building) return;
    // Kept for comparison, since the build may turn pages into a wall or the reverse.
    const bool was_paged = view.paged;
    bool built = false;
    try {
        // Its scope is the try block, so that the flag is down and painting resumed before the
        // handler or anything after it runs.
        const Building building(view);
        if (view.owner->file) Map_Build(view);
        // Reached only if the build didn't throw. Without a file nothing is built, and the view
        // ends up empty without an error.
        built = view.owner->file != nullptr;
    } catch (const ProgramError& error) {
        const int code = error.code();
        // When the user stops it, a book has to stop, too.
        if (ErrorLevel(code) > LevelEndsCommand || (code == ErrorCancelled && view.print_only)) throw;
        // Posted, not sent, so that the dialog opens after this message has been answered. What is
        // only printed gets no dialog and just stays empty.
        if ((code == ErrorMapMissing || code == ErrorNoMap) && !view.print_only)
            Window_PostMessage(view.window, WM_COMMAND, CommandChangeMap);
    }
    View_SetEmpty(view, !built);
    if (built && view.paged != was_paged && !view.print_only) {
        // Sent, so that the new layout is done before the view moves to its beginning.
        Window_SendMessage(view.window, VIEW_RELAYOUT);
        View_ShowEnd(view, ViewHome);
    }
}

void Draw(MapViewState& view) {
    const RenderContext context = Gfx_BeginRender(view);
    const MapSheet& sheet = view.sheet;
    const Rect& wanted = view.drawing_rect;
    // A wall counts as page 1, so it gets the legend lines of that page and the map as well.
    const int page = view.paged ? view.page : 1;
    Box_PaintPageTitle(view, context);
    DC_SetTextAlign(context.drawing, TA_LEFT);
    MapTexts texts(view, context);
    // The search narrows the lines by page and horizontally, the check below vertically. The
    // column is widened by a symbol.
    for (const LegendLine& line :
         LegendFlow_Find(sheet.legend, sheet.column_width + kMapSymbol, page, wanted.left, wanted.right))
        if (line.corner.y <= wanted.bottom && line.corner.y + line.height >= wanted.top) texts.Draw(line);
    if (page != 1) return;

    // The picture comes before the places, or it would paint over their symbols and labels.
    sheet.picture.Draw(context.drawing, sheet.map_corner, wanted, context.use_color);
    for (const MapPlace& place : sheet.places)
        if (!place.covered_by) texts.Draw(place);
    if (sheet.footnote && Box_RectsIntersect(*sheet.footnote, wanted))
        Box_DrawFootnote(view, context, *sheet.footnote);
}

// A wall begins with its map, which may stand yards from the left edge, and ends with the legend's last line.
LResult AnswerEnd(const MapViewState& view, LParam answer) {
    // Pages have the usual ends; so has a wall without a map, whose size couldn't be asked for
    // below.
    if (view.paged || !view.map) return View_AnswerPageEnd(view, answer);
    ViewPlace& end = *FromParam<ViewPlace>(answer);
    const MapSheet& sheet = view.sheet;
    // With an empty legend the map is both beginning and end, and back() isn't called on an empty
    // vector.
    const bool at_map = end.which == ViewHome || sheet.legend.empty();
    const Point corner = at_map ? sheet.map_corner : sheet.legend.back().corner;
    const Size size = at_map ? view.map->SizeInUnits() : Size{sheet.column_width, sheet.legend.back().height};
    end.rect = Rect{0, 0, size.cx, size.cy}.moved(corner.x, corner.y);
    return 1;
}

void CheckPlaces(MapViewState& view) {
    Box_LoadFormats(view);
    LocCheck check = Map_MakeCheck(view);
    LocCheck_Run(view.owner->main_window, check);
    // Rebuilt whatever came of the check, whereas a change of map rebuilds only when the dialog
    // returns true.
    View_Rebuild(view);
}

void ChangeMap(MapViewState& view) {
    if (ChangeMapDlg_Run(view)) View_Rebuild(view);
}

LResult MapView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* view = static_cast<MapViewState*>(View_GetState(window));
    // Messages may come before the window has its state, or before the state knows its window;
    // they get the default treatment.
    if (!view || view->window != window) return View_DefWndProc(window, message, wParam, lParam);
    switch (message) {
        case VIEW_REBUILD:
        // Both build everything anew; there is no lighter way to lay the map out again.
        case VIEW_LAYOUT_AGAIN: Rebuild(*view); return 0;
        case VIEW_GET_END: return AnswerEnd(*view, lParam);
        case VIEW_DRAW: Draw(*view); return 0;
        case WM_COMMAND:
            if (LoWord(wParam) != CommandCheckPlaces && LoWord(wParam) != CommandChangeMap) break;
            // Without a file or during a build the command is swallowed: it returns 0 and isn't
            // passed on. The command that Rebuild posts gets through, as the flag is down by then.
            if (view->owner->file && !view->building)
                LoWord(wParam) == CommandCheckPlaces ? CheckPlaces(*view) : ChangeMap(*view);
            return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& workspace) {
    auto view = std::make_unique<MapViewState>();
    View_InitState(*view, type, &workspace);
    view->unsupported.insert({CommandGenerations, CommandSort, CommandBoxStyles, CommandBackgroundPicture,
                              CommandBatchPrint, PopupPeople, CommandRelationshipCalculator,
                              CommandSoundexCalculator});
    return view;
}

}  // namespace

void MapView_Enter() {
    // The state and its window are made in separate steps, the window from a state that already
    // exists.
    ViewKind_SetMaker({MapView}, {.record = MakeRecord, .create = [](ViewState& view) {
                                      return View_CreateWindow(view, MapView_WndProc);
                                  }});
}
