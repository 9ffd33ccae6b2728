/*
 * Runs the window of a chart: builds it, fits it with title and footnote to a window or a page,
 * draws it and answers the view's messages. Rebuild empties the view and calls its Build, whose
 * result decides whether the view is shown or stays empty. Before that it notes whom the user was
 * looking at, and the next VIEW_RELAYOUT takes this note and scrolls so that the person keeps
 * their spot on the screen. The functions after the anonymous namespace serve the single charts
 * with framing, questions, colours and pens.
 */
#include "charts/chart_view.h"

#include <algorithm>

#include "Tree/family/direct_line.h"
#include "boxes/chart_title.h"
#include "model/people/individual.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/books/books.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/shared.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_services.h"

namespace {

// The progress box lets messages through, and none of them may find half a chart.
class Building {
  public:
    explicit Building(ChartView& view) : view_(view) {
        // Set before anything is cleared, so that a message coming in between finds an empty view
        // and no stale contents.
        view.empty = true;
        View_SuspendPaint(view, true);
        view.Clear();
        view.footnote.reset();
        view.picture = 0;
        view.item_count = 0;
    }
    // Runs when Build throws as well, so painting resumes either way. The view still counts as
    // empty here; Rebuild settles that afterwards.
    ~Building() { View_SuspendPaint(view_, false); }
    Building(const Building&) = delete;
    Building& operator=(const Building&) = delete;

  private:
    ChartView& view_;
    const CursorScope wait_;
};

void EnterIntoBookIndex(ChartView& view) {
    if (!BookPage_IsIndexPass(view)) return;
    BookPage_BeginItem(view);
    int page = 0;
    // Pages count from 1, and one without people still takes its number: the third list is page 3
    // even if the second is empty.
    for (const std::vector<RecordNo>& people : view.PeopleByPage()) BookPage_AddPage(view, ++page, people);
}

Point CentreOnScreen(const ChartView& view, const ViewPlace& place) {
    const Rect rect = View_RectToDevice(view, place);
    // Kept in screen coordinates, which stay comparable when the window itself moves or changes
    // before the new layout is there.
    return Window_ToScreen(view.window, {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
}

// The root, as long as it is in sight; else whoever is nearest to the middle of the window.
ChartView::Watched FindWatched(const ChartView& view) {
    if (view.paged) return {.paged = true};
    RecordNo person = view.primary_individual;
    std::optional<ViewPlace> place = view.PlaceOfPerson(person);
    if (!place || !Box_RectsIntersect(View_RectToDevice(view, *place), Window_ClientRect(view.window))) {
        person = view.PersonNear(View_WindowCentre(view));
        place = view.PlaceOfPerson(person);
    }
    // Person 0 means that nobody was found; Follow then shows the beginning of the chart.
    return {place ? person : 0, place ? CentreOnScreen(view, *place) : Point()};
}

// The window goes on showing what the user looked at, however the chart grew or shrank around it.
void Follow(ChartView& view, const ChartView::Watched& watched) {
    View_Relayout(view, false, view.zoom_level);
    // From pages to pages the position is left as the layout made it. A change between paged and
    // not, or a person who is no longer in the chart, leads to the beginning instead.
    if (view.empty || (watched.paged && view.paged)) return;
    std::optional<ViewPlace> place;
    if (!watched.paged && !view.paged && watched.person) place = view.PlaceOfPerson(watched.person);
    if (!place) return View_ShowEnd(view, ViewHome);
    const auto in_chart = [&](Point on_screen) {
        return View_DeviceToLogical(view, Window_ToClient(view.window, on_screen));
    };
    // Both points are read in the new layout. If the old spot on the screen now shows x 1000 and
    // the person stands at 1400, a scroll position of 200 becomes 600, which brings the person
    // back to that spot.
    const ViewPoint from = in_chart(watched.centre), to = in_chart(CentreOnScreen(view, *place));
    const ScrollPosition now = View_GetScrollPos(view);
    View_SetScrollPos(view, {now.x + to.x - from.x, now.y + to.y - from.y});
    Window_Invalidate(view.window);
}

// A view whose build fails stays empty.
void Rebuild(ChartView& view) {
    bool built = false, stopped = false;
    // A second build may come before the window was fitted to the first.
    if (view.built_before && !view.empty && !view.print_only && !view.full_screen && !view.watched)
        view.watched = FindWatched(view);
    view.chart = {};
    try {
        const Building building(view);
        Box_LoadFormats(view);
        // The file is tested first, as the root can only be looked up in an open one. A root no
        // longer in use gives an empty view, not an error.
        built = view.owner->file && Ind_IsInUse(view.file(), view.primary_individual) && view.Build();
    } catch (const ProgramError& error) {
        // A book has to stop, too.
        if (error.code() != ErrorCancelled || view.print_only) throw;
        // Only a cancelled build outside a book gets here. Other errors leave the function with
        // the view still marked empty by Building.
        stopped = true;
    }
    if (built) {
        view.built_before = true;
        EnterIntoBookIndex(view);
    } else {
        // Build may have given up halfway, so what it has already put into the view goes.
        view.Clear();
    }
    View_SetEmpty(view, !built, stopped);
}

void Draw(ChartView& view) {
    const RenderContext context = Gfx_BeginRender(view);
    Box_PaintPageTitle(view, context);
    view.Draw(context);
    // On pages the footnote belongs to the first one alone, and it is drawn only if the part being
    // painted touches it.
    if (view.footnote && (!view.paged || view.page == 1) &&
        Box_RectsIntersect(*view.footnote, view.drawing_rect))
        Box_DrawFootnote(view, context, *view.footnote);
}

void MarkShown(ChartView& view, FIELDCODE mark) {
    // Old marks go first, so that afterwards the people of this chart carry the mark and not those
    // of an earlier one as well.
    Cache_ClearMarks(view.file());
    for (const std::vector<RecordNo>& people : view.PeopleByPage())
        for (const RecordNo individual : people)
            if (Ind_IsInUse(view.file(), individual)) Ind_SetFlag(view.file(), individual, mark, true);
}

bool Publish(ChartView& view) {
    return !view.empty && View_Services().upload_people(view, Box_GetWholeTitle(view));
}

ChartPerson SelectedPerson(const ChartView& view) {
    const ChartPerson who = view.empty ? ChartPerson{} : view.Selected();
    // The selection dates from the last build and the person may have been deleted since. Callers
    // test the individual for 0.
    return who.individual && Ind_IsInUse(view.file(), who.individual) ? who : ChartPerson{};
}

LResult ChartView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* state = static_cast<ChartView*>(View_GetState(window));
    // Messages can arrive before the state is attached or knows its window; those get the default
    // treatment.
    if (!state || state->window != window) return View_DefWndProc(window, message, wParam, lParam);
    ChartView& view = *state;
    // The chart itself is asked first and can so override each message below.
    if (const std::optional<LResult> answer = view.Answer(message, wParam, lParam)) return *answer;
    switch (message) {
        case VIEW_REBUILD:
        case VIEW_LAYOUT_AGAIN: Rebuild(view); return 0;
        case VIEW_GO_TO_CURRENT:
        case VIEW_CURRENT_CHANGED:  // another root's chart is looked at from its beginning
            View_TakeCurrent(view);
            View_Rebuild(view);
            View_ShowEnd(view, ViewHome);
            return message == VIEW_GO_TO_CURRENT;
        case VIEW_RELAYOUT:
            if (!view.watched) break;
            // Taken out as it is used: a later relayout without a build before it gets the default
            // treatment and does not scroll back to an old spot.
            Follow(view, *std::exchange(view.watched, std::nullopt));
            return 0;
        case VIEW_DRAW: Draw(view); return 0;
        case VIEW_GET_END: {
            auto& place = *FromParam<ViewPlace>(lParam);
            // The caller's place is question and answer in one: its `which` says what is wanted.
            // In an empty view it is left untouched.
            if (!view.empty) place = view.PlaceOf(place.which);
            return !view.empty;
        }
        case VIEW_CLICK: view.Select(*FromParam<const ViewPoint>(lParam)); return 0;
        case WM_LBUTTONDBLCLK:
            if (!view.empty && view.OpenSelected()) return 0;
            break;
        case VIEW_GET_INDIVIDUAL: return SelectedPerson(view).individual;
        case VIEW_GET_OBJECT: return view.picture;
        case VIEW_GET_OBJECT_PLACE:
            *FromParam<ViewPlace>(lParam) = view.picture_place;
            // The place is written even when there is no picture, so only this answer tells
            // whether it counts.
            return view.picture != 0;
        case VIEW_FORGET_OBJECT: view.picture = 0; return 0;
        case VIEW_MAKE_CURRENT:
            if (const ChartPerson who = SelectedPerson(view); who.individual)
                Main_SetCurrent(*view.owner, who.individual, who.marriage);
            return 0;
        case VIEW_MARK_SELECTED: MarkShown(view, static_cast<FIELDCODE>(wParam)); return 0;
        case VIEW_PUBLISH: return Publish(view);
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

// The chart with the footnote below it.
struct Content {
    Content(const ChartView& view, Extent of_chart, int footnote_width)
        : chart{CutToInt(of_chart.width), CutToInt(of_chart.height)},
          footnote(Box_MeasureFootnote(view, Gfx_BeginRender(view), footnote_width)),
          size(chart) {
        // A chart of 1000 by 600 with a footnote of 1200 by 100 takes 1200 across and 700 plus the
        // gap down. The sum is made in 64 bits, as the cut height may already be close to the
        // largest int.
        if (footnote)
            size = {std::max(size.cx, footnote->cx),
                    CutToInt(std::int64_t{size.cy} + FootnoteGap + footnote->cy)};
    }

    // -> the chart's corner
    Point PutInto(ChartView& view, const Rect& room) const {
        if (footnote) view.footnote = Rect{0, -footnote->cy, footnote->cx, 0}.moved(room.left, room.bottom);
        // The footnote sits at the lower left of the room, while the chart is centred across.
        // Down, chart, gap and footnote are centred as one block, which keeps the chart clear of
        // the footnote.
        return {room.left + (room.width() - chart.cx) / 2, room.top + (room.height() - size.cy) / 2};
    }

    const Size chart;
    const std::optional<Size> footnote;
    Size size;
};

}  // namespace

void ChartView_Init(ChartView& view, int type, AppState& workspace) {
    View_InitState(view, type, &workspace);
    view.unsupported.insert({CommandBatchPrint, CommandSort});
    // Publish relies on this test, as it calls upload_people directly.
    if (View_Services().upload_people && View_IsPublishable(type)) view.unsupported.erase(CommandPublish);
}

Window ChartView_CreateWindow(ViewState& view, CueCards cards) {
    const Window window = View_CreateWindow(view, ChartView_WndProc);
    // A chart without a cue card of its own for books shows the usual one there, too.
    View_PostChanged(view, view.book_item && cards.in_book ? cards.in_book : cards.own);
    return window;
}

// ---- building ----

int ChartView_Ask(const ChartView& view, int text, unsigned style) {
    // Questions may come out of a running build, so the hold lasts until the message box has been
    // answered.
    const WaitBoxHold hold;
    // While a book is gone through, nothing else tells which chart is meant.
    const BookItem item{view.print_only ? view.book : 0, static_cast<std::uint16_t>(view.item_index)};
    return MsgBox_StringId(view.owner->main_window, text, style,
                           item ? Book_GetItemTitle(*view.owner->file, item) : u"");
}

void ChartView_TellTooLarge(const ChartView& view) {
    ChartView_Ask(view, Text::TooLarge, MB_OK | MB_ICONEXCLAMATION);
}

bool ChartView_LowerGenerations(ChartView& view, std::span<const StyleKey> keys, bool further) {
    constexpr int few = 4;
    bool changed = false;
    for (const StyleKey key : keys) {
        const int now = Chart_Generations(view.Setting(key));
        // Anything above 4 drops to 4 at once; `further` then takes one off at a time, down to 1.
        // Settings of 9 and 3 become 4 and 3, or with `further` 4 and 2. The result is false once
        // nothing can be lowered, which lets a caller stop trying.
        const int lower = now > few ? few : further ? std::max(1, now - 1) : now;
        if (lower == now) continue;
        Style_SetValue(view.file(), view.style, key, lower);
        changed = true;
    }
    return changed;
}

DirectLine ChartView_ReadDirectLine(ChartView& view) {
    DirectLine line = DirectLine_Read(view.file(), view.style, view.primary_individual);
    // Both ways are needed, because the set outlives a build and the setting may have changed
    // since the last one.
    if (line.on)
        view.unsupported.insert(CommandGenerations);
    else
        view.unsupported.erase(CommandGenerations);
    return line;
}

void ChartView_SetPaged(ChartView& view, bool paged) {
    view.center_across = view.center_down = !paged;
    view.page = 0;
    // The page metrics are worked out anew only on a change. This has to come before the page or
    // the title is measured.
    if (std::exchange(view.paged, paged) != paged) Print_ComputePageMetrics(view);
}

Rect ChartView_PageRect(const ChartView& view) {
    return {0, 0, view.page_metrics.printable.cx, view.footer_offset};
}

std::optional<Point> ChartView_FrameChart(ChartView& view, Extent chart) {
    ChartView_SetPaged(view, false);
    // Half the range of int is left for the title, the frame and the footnote, which are still to
    // be added.
    if (std::max(chart.width, chart.height) < INT_MAX / 2) {
        const Content content(view, chart, 0);
        view.chart = content.size;
        const PlacedFrame frame = Box_MeasurePageTitle(view, content.size);
        if (View_SetExtent(view, frame.outer.cx, frame.outer.cy)) return content.PutInto(view, frame.content);
    }
    // Reached by a chart beyond the limit above and also by one whose full extent View_SetExtent
    // turns down.
    ChartView_TellTooLarge(view);
    return std::nullopt;
}

std::optional<Point> ChartView_FrameOnPage(ChartView& view, Extent chart) {
    ChartView_SetPaged(view, true);
    const Rect page = ChartView_PageRect(view), room = Box_MeasurePageTitle(view, page).content;
    const Content content(view, chart, room.width());
    // No message here, unlike in ChartView_FrameChart: the caller learns that the page is too
    // small and decides what to do. The view stays paged, and no footnote has been placed yet.
    if (content.size.cx > room.width() || content.size.cy > room.height()) return std::nullopt;
    View_SetExtentPages(view, page.width(), 1);
    return content.PutInto(view, room);
}

// ---- painting ----

Rect ToRect(const Place& place) {
    // The edges are cut, not width and height, so two places that share an edge still share it
    // afterwards.
    return {CutToInt(place.x), CutToInt(place.y), CutToInt(place.right()), CutToInt(place.bottom())};
}

BoxContent ChartView_ContentOf(const ChartPerson& who) {
    return {.individual = who.individual,
            .marriage = who.marriage,
            .family_suppressed = !who.marriage,
            .printed_number = who.repeat};
}

BoxDesign ChartView_DesignOf(const ChartView& view, const RenderContext& context, RecordNo individual,
                             int generation) {
    constexpr ColorRef black = 0, white = Color_FromRGB(255, 255, 255);
    BoxDesign design = Box_DesignOf(view, individual);
    // Comes before the generation colours, so without colour everything is black on white whatever
    // the settings say.
    if (!context.use_color) return {design.style, black, white, black};
    if (!Box_Look(view).color_generations) return design;
    // Counts by distance from generation 0, which gets colour 1; generations 2 and -2 both get
    // colour 3.
    const ColorRef color = Box_CycleColour(std::abs(generation) + 1);
    return {design.style, color, white, color};
}

void ChartView_SelectLinePen(const ChartView& view, const RenderContext& context, bool on_path, bool thin) {
    const LinePen pen = Box_GetLinePen(view);
    Gfx_SelectPen(context, PS_SOLID, thin ? 1 : pen.width,
                  on_path ? view.Setting(Opt::RelationColor) : pen.color);
}

void ChartView_Invalidate(const ChartView& view, const ViewPlace& place) {
    // Two pixels more on each side, so that what is drawn slightly over the edge of the box is
    // renewed with it.
    Window_InvalidateRect(view.window, View_RectToDevice(view, place).grown(2, 2));
}
