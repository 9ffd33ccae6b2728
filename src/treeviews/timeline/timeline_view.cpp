/*
 * Turns a group of people and historical events into measured bars, places them on pages and
 * answers selection and navigation. Build gathers the entries, measures their texts, settles the
 * pages and then places the bars; painting and the lookups rely on that result. A window gets one
 * page, cut short where the room ends, while a book item gives up scale, lines and font size until
 * its bars fit. `bars` is shared by all of this: pages refer to it by index and the selection by
 * pointer, so it must keep its order and storage after Build.
 */
#include "treeviews/timeline/timeline_view.h"

#include <algorithm>
#include <utility>

#include "boxes/box_text.h"
#include "boxes/chart_title.h"
#include "boxes/label_boxes.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/included_people.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kSmallestFont = 6, kNameStyle = 30;
constexpr int kLowestBar = 600;  // of somebody without a name
constexpr std::uint32_t kWidestScale = 2;

// Stays silent under `print_only`, so callers needn't ask before they report something.
void Tell(const TimelineChart& view, int text, const std::vector<TextArg>& arguments = {},
          unsigned icon = MB_ICONEXCLAMATION) {
    const WaitBoxHold hold;
    if (!view.print_only) MsgBox_StringId(view.owner->main_window, text, icon, {}, arguments);
}

// StoreBookOrder and Shrinking::Store ask this before they write, so a print-only run leaves the
// style untouched.
bool MayStore(const TimelineChart& view) { return !view.print_only && !Undo_WasToggled(view.file()); }

// The pages of a book follow each other in time, whatever is stored: its dialogs should show that.
void StoreBookOrder(const TimelineChart& view) {
    constexpr std::pair<StyleKey, std::uint32_t> order[] = {{Opt::RightToLeft, 0},
                                                            {Opt::EventsAtBottom, 0},
                                                            {Opt::SortAscending, 1},
                                                            {Opt::SortField, IND_DATE_0}};
    // Equal values are left alone. The book's own layout doesn't wait for this: OptionsOf and
    // Build ignore the stored order for a book item.
    for (const auto& [key, value] : order)
        if (view.Setting(key) != value) Style_SetValue(view.file(), view.style, key, value);
}

TimelineOptions OptionsOf(const TimelineChart& view) {
    TimelineOptions options{
        .categories = view.Setting(Opt::HistoricalEvents) ? view.Setting(Opt::EventCategories) : 0,
        .this_year = view.this_year};
    // A book item takes just the events and the year from here; its order stays at the defaults of
    // TimelineOptions.
    if (view.book_item) return options;
    const std::uint32_t field = view.Setting(Opt::SortField);
    // A sort field of 0 keeps the given order, IND_DATE_0 sorts by birth, and any other field
    // sorts by name.
    options.order = field == IND_DATE_0 ? TimelineOrder::ByBirth
                    : field             ? TimelineOrder::ByName
                                        : TimelineOrder::AsGiven;
    options.ascending = view.Setting(Opt::SortAscending);
    options.events_at_bottom = view.Setting(Opt::EventsAtBottom);
    // The setting for married names belongs to a line of the box, counted from 1: with IND_NAME
    // third in the list, the key ends in 3. Without a name line the default stays.
    const std::vector<std::uint32_t> lines = Style_EnumValues(view.file(), view.style);
    if (const auto name = std::ranges::find(lines, IND_NAME); name != lines.end())
        options.married_names =
            view.Setting(Opt::MarriedNames | static_cast<StyleKey>(name - lines.begin() + 1));
    return options;
}

void ReportUndated(TimelineChart& view, const TimelineEntries& found) {
    if (found.entries.empty() && found.undated.empty()) return Tell(view, Text::TimelineIsEmpty);
    // The new list is remembered even when it is empty. Somebody who was undated, got a date and
    // lost it again is therefore reported a second time, while an unchanged list stays quiet.
    if (std::exchange(view.reported, found.undated) == found.undated || found.undated.empty()) return;
    if (found.undated.size() == 1)
        return Tell(view, Text::OneUndated, {Rec_IndName(view.file(), found.undated[0], kNameStyle)}, 0);
    Tell(view, found.entries.empty() ? Text::AllUndated : Text::SomeUndated);
}

// Fills in the text sizes and the size of a year's number. Both depend on the fonts and lines in
// use, so Shrinking calls this again after changing either.
void Measure(TimelineChart& view) {
    const WaitBoxScope progress(Text::Measuring);
    const RenderContext context = Gfx_BeginRender(view);
    for (TimelineBar& bar : view.bars) {
        WaitBox(&bar - view.bars.data(), std::ssize(view.bars));
        BoxShape shape = Box_InitPersonShape(view, bar.entry.individual), frame = shape;
        // Taken before measuring, because `shape` holds the size of the text afterwards.
        bar.least_width = shape.width;
        if (bar.entry.event)
            Box_MeasureTextBox(view, context, bar.entry.event->name, bar.least_width, frame, shape);
        else
            Box_MeasureIndividual(view, context, shape, view.ContentOf(bar), {.fit = true});
        // For an event the frame may be higher than its text; for a person `frame` still has the
        // height it started with. A bar never gets lower than kLowestBar.
        bar.text = {shape.width, std::max({shape.height, frame.height, kLowestBar})};
    }
    Size& most = view.scale.year_text = {};
    // Measures 0, then 1111, 2222 and so on to 9999, so that the widest digit sets the width
    // without trying each year.
    for (int digits = 0; digits <= 9999; digits += 1111) {
        const Size size = Box_MeasureNumberBox(view, context, digits);
        most = {std::max(most.cx, size.cx), std::max(most.cy, size.cy)};
    }
}

// Puts as many bars as the largest drawing can hold on a single page. It fails when not even the
// first one fits or the frame can't be made.
bool LayOutDrawing(TimelineChart& view) {
    constexpr int for_title_and_footnote = 100 * ViewInch;
    const Size most = G32_GetMax100thInches(view.measuring.get());
    const auto room = [](int hundredths) { return hundredths * (ViewInch / 100) - for_title_and_footnote; };
    TimelinePage page = Timeline_FillPage(view.bars, 0, view.scale, {room(most.cx), room(most.cy)});
    const std::optional<Point> corner = ChartView_FrameChart(view, {page.size.cx, page.size.cy});
    if (!corner || page.count == 0) return false;
    view.center_across = view.center_down = view.Setting(Opt::CenterOnPage);
    page.corner = *corner;
    view.pages = {page};
    if (page.count < view.bars.size()) Tell(view, Text::CutShort);
    // The bars left out are dropped for good, after the comparison above has noticed them. Later
    // counts and searches then cover just what is drawn.
    view.bars.resize(page.count);
    return true;
}

// Tries the pages with the present scale and sizes. `pages` and `footnote` aren't set until
// pagination has succeeded, so a failed try can be repeated after the next step of shrinking.
bool TryPages(TimelineChart& view) {
    const Rect page = ChartView_PageRect(view), room = Box_MeasurePageTitle(view, page).content;
    const std::optional<Size> note = Box_MeasureFootnote(view, Gfx_BeginRender(view), room.width());
    // The footnote stands on the first page alone, which therefore has less height than the
    // others.
    const auto pages = Timeline_Paginate(view.bars, view.scale,
                                         {room.width(), room.height() - (note ? note->cy + FootnoteGap : 0)},
                                         {room.width(), room.height()});
    if (!pages) return false;
    view.pages = *pages;
    // A page narrower than the room is centred across: 8000 in a room of 10000 starts 1000 further
    // right. Down the page it starts at the top.
    for (TimelinePage& each : view.pages)
        each.corner = {room.left + (room.width() - each.size.cx) / 2, room.top};
    if (note) view.footnote = Rect{0, -note->cy, note->cx, 0}.moved(room.left, room.bottom);
    return View_SetExtentPages(view, page.width(), static_cast<int>(pages->size()));
}

// What is given up, step by step, until every bar fits a page. The style hears of it only when that helped.
class Shrinking {
  public:
    explicit Shrinking(TimelineChart& view)
        : view_(view),
          scale_(view.Setting(Opt::YearsPerInch)),
          font_(Style_GetFont(view.file(), view.style, Opt::Font | 1)) {
        // A stored scale above kWidestScale counts as 0, so that the first step tries 1.
        if (scale_ > kWidestScale) scale_ = 0;
    }

    // Takes the mildest remedy left: the scale first, then the last line of the boxes, then the
    // font of the one remaining line. From scale 0 with three lines and font height 8, the steps
    // are scale 1, scale 2, two lines, one line, height 7 and height 6; the next call returns
    // false.
    bool Step() {
        ChartLook& look = Box_Look(view_);
        if (scale_ < kWidestScale) {
            // A new scale doesn't alter any text, so nothing has to be measured again.
            view_.scale.units_per_year = Timeline_UnitsPerYear(++scale_);
            return true;
        }
        if (look.line_count() > 1) {
            Box_ForgetLine(view_, look.line_count());
        } else if (look.line_count() == 1 && font_.height > kSmallestFont) {
            --font_.height;
            look.lines[1].font = FontCache_Intern(font_);
            font_changed_ = true;
        } else {
            return false;
        }
        Measure(view_);
        return true;
    }

    void Store() const {
        FamilyFile& file = view_.file();
        if (!MayStore(view_)) return;
        Style_SetValue(file, view_.style, Opt::YearsPerInch, scale_);
        // Removes from the end, so that the numbers of the lines still to be removed don't change.
        for (auto line = std::ssize(Style_EnumValues(file, view_.style)); line > Box_Look(view_).line_count();
             --line)
            Style_RemoveSubIndex(file, view_.style, static_cast<unsigned>(line));
        if (font_changed_) Style_SetFont(file, view_.style, Opt::Font | 1, font_);
    }

  private:
    TimelineChart& view_;
    std::uint32_t scale_;
    LogFont font_;  // of the first line
    bool font_changed_ = false;
};

// The first try is made with the user's settings as they are. Storing and telling wait for a
// success; after a failure the style keeps its values.
bool LayOutPages(TimelineChart& view) {
    ChartView_SetPaged(view, true);
    if (TryPages(view)) return true;
    for (Shrinking shrinking(view); shrinking.Step();) {
        if (!TryPages(view)) continue;
        shrinking.Store();
        Tell(view, Text::Shrunk);
        return true;
    }
    Tell(view, Text::TooLarge);
    return false;
}

}  // namespace

bool TimelineChart::Build() {
    if (!book_item) unsupported.erase(CommandSort);  // the one chart whose order the user chooses
    omit_empty_lines = true;
    this_year = DateGetYear(DateSystem());
    if (book_item && MayStore(*this)) StoreBookOrder(*this);
    // This replaces the whole scale, including `year_text`, so it must come before Measure, which
    // fills that in.
    scale = {.units_per_year = Timeline_UnitsPerYear(Setting(Opt::YearsPerInch)),
             .right_to_left = !book_item && Setting(Opt::RightToLeft) == 1,
             .gap = std::clamp(Ini_GetInt(Label(Name::ProgramSection), "TLBoxMinGap", TimelineScale().gap), 0,
                               ViewInch)};
    const TimelineEntries found = [&] {
        const WaitBoxScope progress(Text::FindingLifeYears);
        return Timeline_BuildEntries(file(), Group_People(file(), Setting(Opt::Group), GroupOrder::Stored),
                                     HistEvent_All(&file()), OptionsOf(*this));
    }();
    ReportUndated(*this, found);
    if (found.entries.empty()) return false;
    // Bars are appended to those present, so a rebuild needs Clear first.
    for (const TimelineEntry& entry : found.entries) bars.push_back({entry});
    Measure(*this);
    if (!(book_item ? LayOutPages(*this) : LayOutDrawing(*this))) return false;
    // Places depend on the final pages and scale, which shrinking may have changed until now.
    for (const TimelinePage& each : pages) Timeline_PlaceEntries(bars, each, scale);
    item_count = static_cast<int>(
        std::ranges::count_if(bars, [](const TimelineBar& bar) { return !bar.entry.event; }));
    return true;
}

// `selected` points into `bars` and must go with them. `reported` stays, so that a rebuild doesn't
// repeat the message.
void TimelineChart::Clear() {
    selected = nullptr;
    bars.clear();
    pages.clear();
}

// The inner max comes before the conversion to an unsigned type, where a negative number would
// turn huge. Of three pages, 0 gives the first and 7 the third. There must be at least one page.
const TimelinePage& TimelineChart::PageAt(int number) const {
    return pages[std::clamp<std::size_t>(std::max(number, 1), 1, pages.size()) - 1];
}

// Measuring, painting and hit testing share this content, so that a click finds the lines where
// they were drawn.
BoxContent TimelineChart::ContentOf(const TimelineBar& bar) const {
    return {bar.entry.individual, Rec_GetPrefMarriage(file(), bar.entry.individual)};
}

void TimelineChart::Select(ViewPoint point) {
    const Point at{point.x, point.y};
    selected = nullptr;
    selected_line = -1;
    picture = 0;
    // A stretch without height yields the bars at the point's own level. Events are passed over
    // and can't be selected.
    for (const TimelineBar& bar : Timeline_BarsBetween(bars, PageAt(point.page), at.y, at.y)) {
        if (bar.entry.event || !(Box_PointInRect(at, bar.bar) || Box_PointInRect(at, bar.text_place)))
            continue;
        selected = &bar;
        const Rect& text = bar.text_place;
        // Rebuilds the shape that PaintBar uses for the text; with another size or corner the hits
        // would be off.
        const BoxShape shape = BoxShape_Sized(Box_InitPersonShape(*this, bar.entry.individual), bar.text);
        if (const auto hit = Box_HitIndividual(*this, Gfx_BeginRender(*this), shape, {text.left, text.top},
                                               ContentOf(bar), {.fit = true}, at)) {
            picture = hit->attachment;
            picture_place = {.rect = hit->rect, .page = point.page};
            selected_line = hit->line;
        }
    }
    Window_Invalidate(window);
}

// The right button is for the menu of a picture; it never takes a whole bar.
std::optional<LResult> TimelineChart::Answer(unsigned message, WParam wParam, LParam lParam) {
    if (message != VIEW_CLICK || wParam != WM_RBUTTONDOWN) return std::nullopt;
    // Select runs first because it finds the picture; without one the selection is taken back.
    // Other messages return nothing and so remain unanswered here.
    Select(*FromParam<const ViewPoint>(lParam));
    if (!picture) selected = nullptr;
    return 0;
}

ChartPerson TimelineChart::Selected() const { return {selected ? selected->entry.individual : 0}; }

// Anything but ViewHome means the last bar on the last page. There must be bars, as after a
// successful Build.
ViewPlace TimelineChart::PlaceOf(ViewEnd which) const {
    const bool home = which == ViewHome;
    return {which, (home ? bars.front() : bars.back()).bar, home ? 1 : static_cast<int>(pages.size())};
}

// Compares the tops of the bars with the point: at height 1000, a top at 1200 wins over one at
// 700. Events count as farthest away, so one is returned, as 0, just when there are no people.
// `bars` must not be empty.
RecordNo TimelineChart::PersonNear(ViewPoint point) const {
    const auto way = [&](const TimelineBar& each) {
        return each.entry.individual ? std::abs(each.bar.top - point.y) : INT_MAX;
    };
    return std::ranges::min_element(bars, {}, way)->entry.individual;
}

std::optional<ViewPlace> TimelineChart::PlaceOfPerson(RecordNo person) const {
    const auto found =
        std::ranges::find(bars, person, [](const TimelineBar& each) { return each.entry.individual; });
    return found == bars.end() ? std::nullopt : std::optional(ViewPlace{.rect = found->bar});
}

// A page with nothing but events still gets its empty list, so that the lists' indexes match those
// of `pages`.
std::vector<std::vector<RecordNo>> TimelineChart::PeopleByPage() const {
    std::vector<std::vector<RecordNo>> people;
    for (const TimelinePage& each : pages) {
        std::vector<RecordNo>& on_page = people.emplace_back();
        for (const TimelineBar& bar : std::span(bars).subspan(each.first, each.count))
            if (bar.entry.individual) on_page.push_back(bar.entry.individual);
    }
    return people;
}
