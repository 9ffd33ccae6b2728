/*
 * Lays out and draws the calendar in a view window. CalView_Startup registers the makers of its
 * state and window, and CalView_WndProc then passes on the messages. Build reads the options,
 * collects the events, measures one layout that serves all pages and has Calendar_Paginate share
 * out the events. Draw only reads that result from CalendarState, so a change of options, events
 * or fonts shows after the next Build.
 */
#include "reports/calendar/calendar_view.h"

#include "boxes/box_border.h"
#include "boxes/chart_title.h"
#include "boxes/page_background.h"
#include "boxes/page_bands.h"
#include "model/people/individual.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/calendar/calendar_pages.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/reports.h"
#include "viewkit/drawing/box_frame.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/view/view_warnings.h"

namespace {

enum Formats { WeekdayFormat = 2041, NumberFormat = 2042, HeadingFormat = 2044 };
constexpr int kGap = 288, kCueCard = 6, kSunday = 7;

// Filled by Build and read by the drawing functions. The pages hold index ranges into the events,
// so neither may be replaced without the other.
struct CalendarState : ViewState {
    CalendarOptions options;
    CalendarYear events;
    std::vector<CalendarPage> pages;

    std::u16string heading;
    Rect heading_place;
    int weekdays_top = 0;
    bool long_weekdays = true;
    CalendarGrid grid;
    std::optional<Rect> footnote;
};

// Both measuring and drawing go through here, so the frame that LayOutPage reckons with is placed
// by the same rules as the one that Draw paints.
PlacedFrame PlaceTitle(const CalendarState& view, const RenderContext& context, std::u16string_view title,
                       bool draw) {
    const ChartLook& look = Box_Look(view);
    return BoxFrame_Place(
        context,
        {look.page_border, look.page_border_color, TitleMargin, Box_GetFormat(view, SlotTitle).Item(title)},
        Rect{0, 0, view.page_metrics.printable.cx, Box_UsablePageHeight(view)}, draw);
}

void LayOutPage(CalendarState& view, const RenderContext& context) {
    const auto text_in = [&](int format) { return CellText(context, Box_GetFormat(view, format).font); };
    // The real titles differ from page to page, so one letter stands in for them and the result is
    // used for all pages. The content of the frame is the room for everything else.
    Rect room = PlaceTitle(view, context, u"Q", false).content;
    view.heading = Style_GetString(*view.owner->file, view.style, Opt::Title);
    view.heading_place = {room.left, room.top, room.right,
                          room.top + text_in(HeadingFormat).Wrap(view.heading, room.width()).height()};
    // An empty heading takes neither height nor gap: the weekdays then start at the top of the
    // room.
    view.weekdays_top = view.heading.empty() ? room.top : view.heading_place.bottom + kGap;
    CellText weekdays = text_in(WeekdayFormat);
    // The grid gets what remains below the weekdays, so it can only be sized after the heading has
    // been wrapped and the weekday font measured.
    room.top = view.weekdays_top + weekdays.line_height() + kGap;
    view.grid = CalendarGrid::In(room, Box_GetLinePen(view).width, text_in(NumberFormat).line_height());
    view.long_weekdays = true;
    // One long name that is wider than a cell switches the whole row to short names, so the two
    // forms are never mixed.
    for (int weekday = 1; weekday <= kSunday; ++weekday)
        view.long_weekdays &=
            weekdays.Wrap(DateDayString(weekday, true), CellText::Unlimited).width <= view.grid.cell.cx;

    // No month reaches the last five days of the sixth week.
    const Rect first = view.grid.Cell(37), last = view.grid.Cell(41).grown(view.grid.line, view.grid.line);
    // A month of 31 days that starts in cell 6 ends in cell 36, which leaves cells 37 to 41 free.
    // The footnote may fill these, less a margin, and is set against their lower right corner; a
    // larger one is held to this size.
    const Size most{last.right - first.left - TitleMargin, last.height() - TitleMargin};
    // A rebuild may find that there is no footnote any more, and Draw goes by whether this is set.
    view.footnote.reset();
    if (const std::optional<Size> size = Box_MeasureFootnote(view, context, most.cx))
        view.footnote = Rect{last.right - std::min(size->cx, most.cx),
                             last.bottom - std::min(size->cy, most.cy), last.right, last.bottom};
}

// The span points into the view's events and must not be kept beyond the next Build. It is empty
// for a day with nothing left to show on this page.
std::span<const CalEvent> EventsOn(const CalendarState& view, const CalendarPage& page, int day) {
    const CalendarPage::Events shown = page.days[day - 1];
    return std::span(view.events.On(page.month, day)).subspan(shown.first, shown.end - shown.first);
}

// Tells the book's index who stands on which page, counted from 1. It follows the pages' ranges,
// so somebody whose event moved to a further page of the month is entered under that page, and
// events that found no cell are not entered.
void RecordBookPages(CalendarState& view) {
    if (!BookPage_IsIndexPass(view)) return;
    BookPage_BeginItem(view);
    for (int page = 1; page <= std::ssize(view.pages); ++page)
        for (int day = 1; day <= 31; ++day)
            for (const CalEvent& event : EventsOn(view, view.pages[page - 1], day))
                BookPage_AddPage(view, page, std::array{event.individual, event.wife});
}

void Build(CalendarState& view) {
    FamilyFile& file = *view.owner->file;
    // The user may stop the collecting below. With the pages gone first, no old ranges are left to
    // be applied to other events.
    view.pages.clear();
    // LayOutPage and the pagination measure with these formats, so they must be loaded before
    // either runs.
    Box_LoadFormats(view);
    view.options = CalView_ReadOptions(file, view.style);
    // Kept outside the block so that the warning comes after the progress box has closed.
    bool has_room = false;
    {
        const WaitBoxScope progress(Text::LayingOutCalendar);
        WaitBox_SetRange(0, 60);
        // Blank boxes get an empty year: the grid and day numbers are still laid out, one page for
        // each month.
        view.events = view.blank_boxes
                          ? CalendarYear()
                          : Calendar_CollectEvents(file, view.style, view.options,
                                                   Calendar_ReadHolidays(file, view.options.year));
        WaitBox_SetRange(60, 100);
        const RenderContext context = Gfx_BeginRender(view);
        LayOutPage(view, context);
        CellText text(context, Box_GetFormat(view, SlotCalendarEvents).font);
        has_room = view.grid.EventsPlace(0).height() >= text.line_height();
        if (!view.grid.Cell(0).empty())
            view.pages = Calendar_Paginate(view.events, view.options, view.grid, text);
    }
    // The extent is at least one page even when there are none, which is why Draw checks the page
    // number itself.
    View_SetExtentPages(view, view.page_metrics.printable.cx,
                        std::max(1, static_cast<int>(view.pages.size())));
    RecordBookPages(view);
    if (View_IsNews(view, Text::CalendarDaysTooSmall, !has_room))
        MsgBox_Warning(view.window, Text::CalendarDaysTooSmall);
}

std::u16string TitleOf(const CalendarState& view, const CalendarPage& page) {
    const CalendarOptions& options = view.options;
    const std::u16string month = Text_Format(u"%s %d", {DateMonthString(page.month, true), options.year}),
                         kind = String_Load(options.birthdays && options.anniversaries ? Text::Both
                                            : options.birthdays                        ? Text::Birthdays
                                                                                       : Text::Anniversaries);
    // The page count is added only when the month runs to several pages, as for the second of
    // three.
    return Text_Format(String_Load(Text::CalendarTitle), {month, kind}) +
           (page.of > 1 ? Text_Format(String_Load(Text::PageOfMonth), {page.number, page.of}) : u"");
}

void DrawWeekdays(const CalendarState& view, const RenderContext& context) {
    for (int weekday = 1; weekday <= kSunday; ++weekday) {
        // Sunday is 7 and goes to cell 0; Monday to Saturday keep their numbers as columns. Only
        // the sides of the cell are used, as the names stand above the grid.
        const Rect column = view.grid.Cell(weekday % kSunday);
        const std::u16string name = DateDayString(weekday, view.long_weekdays);
        CellText_Draw(context, Box_GetFormat(view, WeekdayFormat).Item(name, TextAlignment::Centered),
                      {column.left, view.weekdays_top, column.right, view.grid.origin.y});
    }
}

void DrawDay(const CalendarState& view, const RenderContext& context, const CalendarPage& page, int day,
             int index) {
    const CalendarGrid& grid = view.grid;
    const Rect cell = grid.Cell(index);
    // The lines around the cell count too, or a repaint that touches just a border would leave it
    // undrawn.
    if (!Box_RectsIntersect(cell.grown(grid.line, grid.line), view.drawing_rect)) return;
    Gfx_SelectPen(context, PS_SOLID, grid.line, Box_GetLinePen(view).color);
    Gfx_SelectBrush(context, Box_DesignOf(view, 0).fill);
    // The pen is centred on the frame's path. With lines of 10 and a cell that starts at 100, the
    // path runs at 95 and the line covers 90 to 100, so neighbouring days draw their common line
    // in the same place.
    const Rect frame = cell.grown(grid.line / 2, grid.line / 2);
    G32_Polygon(context.drawing, std::array<Point, 4>{{{frame.left, frame.top},
                                                       {frame.right, frame.top},
                                                       {frame.right, frame.bottom},
                                                       {frame.left, frame.bottom}}});
    const std::u16string number = Text_Format(u"%d", {day});
    CellText_Draw(context, Box_GetFormat(view, NumberFormat).Item(number), grid.NumberPlace(index));
    Rect room = grid.EventsPlace(index);
    // Each text moves the top down by the height it took. Font, width and hanging indent must be
    // those that FillCell measured with, or the events chosen for the page would not fit the cell.
    for (const CalEvent& event : EventsOn(view, page, day))
        room.top += CellText_Draw(context, Box_GetFormat(view, SlotCalendarEvents).Item(event.text), room,
                                  CalendarHangingIndent);
}

void Draw(const CalendarState& view) {
    if (view.page < 1 || view.page > std::ssize(view.pages)) return;
    const CalendarPage& page = view.pages[view.page - 1];
    const RenderContext context = Gfx_BeginRender(view);
    Box_PaintBackground(view, context, Box_Look(view).page_border);
    PlaceTitle(view, context, TitleOf(view, page), true);
    CellText_Draw(context, Box_GetFormat(view, HeadingFormat).Item(view.heading), view.heading_place);
    DrawWeekdays(view, context);
    // A month that begins on a Wednesday has its first day in cell 3 and its 31st in cell 33.
    // Cells before and after the month get no frame.
    const int year = view.options.year, first = Calendar_FirstCell(year, page.month);
    for (int day = 1; day <= DateLastDayOfMonth(page.month, year); ++day)
        DrawDay(view, context, page, day, first + day - 1);
    if (view.footnote) Box_DrawFootnote(view, context, *view.footnote);
}

// Replaces the marks in the file by those of the birthdays. It goes by the collected events rather
// than the pages, so people whose cells were too small are marked as well. Holidays name nobody
// and an event with a wife is an anniversary; both are passed over.
void MarkBirthdays(const CalendarState& view, FIELDCODE mark) {
    FamilyFile& file = *view.owner->file;
    Cache_ClearMarks(file);
    for (const auto& month : view.events.days)
        for (const std::vector<CalEvent>& day : month)
            for (const CalEvent& event : day)
                if (event.individual && !event.wife) Ind_SetFlag(file, event.individual, mark, true);
}

LResult CalView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The cast relies on MakeRecord having made the state of each window that uses this procedure.
    auto& view = static_cast<CalendarState&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD: Build(view); return 0;
        case VIEW_DRAW: Draw(view); return 0;
        case VIEW_GET_END: return View_AnswerPageEnd(view, lParam);
        case VIEW_MARK_SELECTED: MarkBirthdays(view, static_cast<FIELDCODE>(wParam)); return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& workspace) {
    auto view = std::make_unique<CalendarState>();
    View_InitState(*view, type, &workspace);
    view->paged = view->printing.one_page_wide = true;
    // Commands that this view does not offer.
    view->unsupported.insert({PopupPeople, CommandBatchPrint, CommandGenerations, CommandOptions,
                              CommandFormat, CommandMaximumWidths, CommandSort, CommandBackgroundPicture});
    return view;
}

Window CreateView(ViewState& view) {
    const Window window = View_CreateWindow(view, CalView_WndProc);
    View_PostChanged(view, kCueCard);
    return window;
}

}  // namespace

void CalView_Startup() {
    // The state is made first, by MakeRecord, and CreateView then opens a window on it.
    ViewKind_SetMaker({CalendarView}, {.record = MakeRecord, .create = CreateView});
    View_SetDialog(CommandItems, {PermCalendar}, CalItemsDlg_Run);
}
