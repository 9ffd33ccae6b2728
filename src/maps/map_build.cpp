/*
 * Turns the style of a map view into a finished sheet: the map, its places, the lines of the
 * legend and the corner of each. Map_Build runs the steps of a Builder in a fixed order, since
 * they read what earlier ones left in the view, the sheet or the members page_ and footnote_.
 * Pages and wall maps share the path up to the layout, where the legend flow sets corners that
 * MoveInto then shifts to their place inside title and border. A layout that can't go on tells the
 * user why and raises ErrorCancelled.
 */
#include "maps/map_build.h"

#include <algorithm>
#include <utility>

#include "boxes/chart_title.h"
#include "maps/map_texts.h"
#include "platform/base/errors/error.h"
#include "platform/base/errors/error_codes.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "search/location/location_dialogs.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/maps.h"
#include "texts/shared.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_warnings.h"

namespace {

class Builder {
  public:
    explicit Builder(MapViewState& view) : view_(view), file_(view.file()), sheet_(view.sheet) {}

    void Build() {
        const WaitBoxDelay at_once(0);
        const WaitBoxScope progress(Text::BuildingMap);
        // Title and footnote are measured before the map is opened, because they decide how much
        // room is left for it.
        SetUpPage();
        OpenMap();
        WaitBox_SetRange(0, 40);
        GatherPlaces();
        WaitBox_SetRange(40, 100);
        sheet_.picture = MapPicture(*view_.map);
        // The flow works with the heights that Measure finds, and the index reads the pages that
        // the flow sets, so these three keep their order.
        Measure();
        view_.paged ? LayOutPages() : LayOutWall();
        EnterIntoBookIndex();
    }

  private:
    void Tell(int text) const {
        const WaitBoxHold hold;
        MsgBox_Warning(view_.owner->main_window, text);
    }

    void SetUpPage() {
        const bool paged = view_.book_item || view_.Setting(Opt::MapLayout) == 0;
        view_.footer = view_.printing.one_page_wide = paged;
        view_.center_down = !paged;
        view_.page = 0;
        // Metrics are computed again only when the view changes between pages and wall, and after
        // both flags for it are set.
        if (std::exchange(view_.paged, paged) != paged) Print_ComputePageMetrics(view_);
        Box_LoadFormats(view_);
        sheet_.abbreviate_states = view_.Setting(Opt::ShortStates);
        sheet_.metric = DBPrefsIsMetric(&file_);

        page_ = Box_MeasurePageTitle(view_, Rect{0, 0, view_.page_metrics.printable.cx, view_.footer_offset})
                    .content;
        // A wall map has no page to limit the footnote, so it passes 0 here, and LayOutWall makes
        // the sheet at least as wide as the footnote.
        footnote_ = Box_MeasureFootnote(view_, Gfx_BeginRender(view_), paged ? page_.width() : 0);
    }

    int FootnoteRoom() const { return footnote_ ? footnote_->cy + FootnoteGap : 0; }

    void OpenMap() {
        const Size room{std::max(page_.width() - 2 * kMapAir, 1),
                        std::max(page_.height() - FootnoteRoom(), 1)};
        // An empty size tells the area dialog that there is no page to fit the map to.
        view_.map_room = view_.paged ? room : Size{};
        // If opening raises an error, the view is left with no map rather than the previous one,
        // and MapArea_Run tests for that.
        view_.map.reset();
        {
            const WaitBoxHold hold;  // it may have an error to tell
            view_.map = PicMap::OpenFromStyle(file_, view_.style);
        }
        // A style that names no map gets the default one, fitted to the page even for a wall map.
        // Saving it gives the style a map file, so the next build takes the other branch; a
        // read-only file goes through this one each time.
        if (Style_GetString(file_, view_.style, Opt::MapFile).empty()) {
            view_.map->Fit(room);
            if (file_.IsReadOnly()) return;
            Undo_BeginAction(file_, 0);
            view_.map->SaveToStyle(file_, view_.style);
        } else if (view_.paged && view_.map->Fit(room) && !view_.book_item && !view_.print_only) {
            // Fit stands before the tests for book and print, so there too the map is made
            // smaller, only without this message. The smaller size isn't saved in the style.
            Tell(Text::MadeSmaller);
        }
    }

    void GatherPlaces() {
        LocCheck check = Map_MakeCheck(view_);
        PlaceGatherer gatherer(file_, *view_.map);
        LocTally tally;
        // Can run more than once: the dialog about missing places gets it as a callback. Hence it
        // empties the gatherer first, and the tally always belongs to the places that Take hands
        // over.
        const auto collect = [&] {
            gatherer.Clear();
            return tally =
                       check.Collect([&](const PlacedFact& fact, LocNode node) { gatherer.Add(fact, node); });
        };
        // Both counts form the text that is compared: after "40 42" the same result is no news,
        // but "41 42" is. Having checked nothing at all is worth telling too.
        const auto is_news = [&] {
            return View_IsNews(view_, Text::LocationsFound, tally.found < tally.checked || !tally.checked,
                               Text_Format(u"%d %d", {tally.found, tally.checked}));
        };
        collect();
        if (!view_.print_only && is_news()) {
            LocCheck_TellMissing(view_.owner->main_window, check, tally, collect);
            is_news();  // no more: what is missing now was left so
        }
        sheet_.places = gatherer.Take();
    }

    int ColumnWidth() const {
        // The clamp also keeps a stored 0 from becoming a divisor in LegendFlow_ColumnWidth.
        if (view_.paged)
            return LegendFlow_ColumnWidth(
                page_.width(), std::clamp(view_.Setting(Opt::LegendColumns), 1u, kMostLegendColumns));
        const float inches = Style_GetFloat(file_, view_.style, Opt::LegendWidth);
        // Written so that a value that is no number fails the comparison and gets the narrowest
        // width.
        return static_cast<int>(
            (inches >= kNarrowestLegend ? std::min<float>(inches, kWidestLegend) : kNarrowestLegend) *
            ViewInch);
    }

    void Measure() {
        sheet_.column_width = ColumnWidth();
        const RenderContext context = Gfx_BeginRender(view_);
        MapTexts texts(view_, context);
        for (MapPlace& place : sheet_.places) texts.MeasureLabel(place);
        if (!view_.Setting(Opt::LabelsOverlap)) MapPlaces_CoverOverlaps(sheet_.places);
        if (view_.Setting(Opt::MapLegend) && !sheet_.places.empty()) ListLegend();
        for (std::size_t done = 0; LegendLine & line : sheet_.legend) {
            line.height = texts.Measure(line);
            WaitBox(++done, sheet_.legend.size());
        }
    }

    void ListLegend() {
        std::vector<LegendLine>& legend = sheet_.legend;
        if (view_.Setting(Opt::MapSymbolKey)) legend.push_back({LegendLine::Key});
        for (const std::size_t n : MapPlaces_LegendOrder(sheet_.places)) {
            const MapPlace& place = sheet_.places[n];
            // The index n points into sheet_.places, not into the legend's order. A place with two
            // facts and one piece of "see also" gives four lines: Heading, Fact 0, Fact 1, SeeAlso
            // 0. The first empty piece ends the last loop.
            legend.push_back({LegendLine::Heading, n});
            for (std::size_t fact = 0; fact < place.facts.size(); ++fact)
                legend.push_back({LegendLine::Fact, n, fact});
            for (std::size_t piece = 0; !MapPlace_SeeAlso(sheet_.places, place, piece).empty(); ++piece)
                legend.push_back({LegendLine::SeeAlso, n, piece});
        }
    }

    LegendRoom Room() const {
        return {.map = view_.map->SizeInUnits(),
                .column_width = sheet_.column_width,
                .printable = {view_.page_metrics.printable.cx, view_.footer_offset},
                .page = {page_.width(), page_.height()},
                .footnote_height = FootnoteRoom(),
                .start_with_map = view_.Setting(Opt::LegendOnMapPage) != 0};
    }

    void LayOutPages() {
        const LegendFlow flow = LegendFlow_OnPages(sheet_.legend, Room());
        if (flow.placed < sheet_.legend.size()) {
            Tell(Text::LineTooHigh);
            // A fact that is too high cuts the legend short: it and all lines after it are
            // dropped, and the rest is shown. With any other kind of line the build ends.
            if (sheet_.legend[flow.placed].kind != LegendLine::Fact) Error(ErrorCancelled);
            sheet_.legend.resize(flow.placed);
        }
        MoveInto(page_, flow);
        View_SetExtentPages(view_, view_.page_metrics.printable.cx, flow.pages);
    }

    void LayOutWall() {
        const LegendFlow flow = LegendFlow_OnWall(sheet_.legend, Room());
        const Size size{std::max(flow.sheet.cx, footnote_ ? footnote_->cx : 0),
                        flow.sheet.cy + FootnoteRoom()};
        const PlacedFrame frame = Box_MeasurePageTitle(view_, size);
        if (!View_SetExtent(view_, frame.outer.cx, frame.outer.cy)) {
            Tell(Text::TooLarge);
            Error(ErrorCancelled);
        }
        // A long title can make the content wider than the sheet. With 6000 against 4000 it grows
        // by -1000 on each side, which centres map and legend below the title.
        MoveInto(frame.content.grown((size.cx - frame.content.width()) / 2, 0), flow);
    }

    void MoveInto(const Rect& content, const LegendFlow& flow) {
        const auto moved = [&](Point point) { return Point{point.x + content.left, point.y + content.top}; };
        sheet_.map_corner = moved(flow.map);
        for (LegendLine& line : sheet_.legend) line.corner = moved(line.corner);
        // The footnote stands on the bottom edge: 300 high with the content ending at 5000, it
        // takes 4700 to 5000. FootnoteRoom has kept that stretch free.
        if (footnote_)
            sheet_.footnote = Rect{0, -footnote_->cy, footnote_->cx, 0}.moved(content.left, content.bottom);
    }

    // A marriage's fact names both partners, and enters neither.
    void EnterIntoBookIndex() {
        BookPage_BeginItem(view_);
        if (!BookPage_IsIndexPass(view_)) return;
        // Needs the extent from LayOutPages. Pages of lines count from 1, the vector from 0.
        std::vector<std::vector<RecordNo>> pages(view_.pages_down);
        for (const LegendLine& line : sheet_.legend) {
            if (line.kind != LegendLine::Fact) continue;
            const RecordRef record = sheet_.places[line.place].facts[line.part].record;
            if (!record.marriage) pages[line.page - 1].push_back(record.number);
        }
        // A page without people is passed on too, so that the numbers stay in step.
        for (int page = 0; const std::vector<RecordNo>& people : pages)
            BookPage_AddPage(view_, ++page, people);
    }

    MapViewState& view_;
    FamilyFile& file_;
    MapSheet& sheet_;
    Rect page_;  // what title and border leave of one
    std::optional<Size> footnote_;
};

}  // namespace

void Map_Build(MapViewState& view) { Builder(view).Build(); }

LocCheck Map_MakeCheck(MapViewState& view) {
    const ChartLook& look = Box_Look(view);
    std::vector<LocCheck::Wanted> facts;
    // Lines count from 1 here, up to and including line_count.
    for (int line = 1; line <= look.line_count(); ++line)
        facts.push_back({look.lines[line].code, look.lines[line].all_occurrences});
    return {view.file(), view.Setting(Opt::Group), std::move(facts), view.place_memory};
}
