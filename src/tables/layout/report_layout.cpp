/*
 * Cuts the rows of a report into pages, paints them and keeps track of the selected row. Paginate
 * measures everything once and stores just the first row of each page. Where the rows stand on a
 * page is worked out again by Fill each time painting, a click or scrolling asks for it. That
 * gives the same places as long as the rows, their sizes and the two rooms stay as Paginate left
 * them. SetRows throws the pages away, so Paginate has to follow it before anything can be shown.
 */
#include "tables/layout/report_layout.h"

#include "boxes/box_formats.h"
#include "boxes/chart_title.h"
#include "boxes/page_background.h"
#include "boxes/page_bands.h"
#include "platform/base/progress.h"
#include "storage/styles/style.h"
#include "viewkit/drawing/box_frame.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

// The page starts go first, because they are indexes into the old rows. With null rows the
// selection is left as it was, and the caller has to clear it.
void RptLayout::SetRows(std::unique_ptr<RowLayout> rows) {
    first_rows_.clear();
    rows_ = std::move(rows);
    if (!selection_ || !rows_) return;
    const RptRows& now = rows_->rows();
    const RecordNo selected = selection_->people.individual;
    std::size_t row = selection_->row;
    // The old row number is tried first, since the same person may stand in several rows.
    // Otherwise the first row about him is taken.
    if (row >= now.Count() || now.People(row).individual != selected)
        for (row = 0; row < now.Count() && now.People(row).individual != selected;) ++row;
    // The people are read again from the new rows, and a selected picture is dropped.
    selection_ = row < now.Count() ? std::optional(Selection{row, now.People(row)}) : std::nullopt;
}

int RptLayout::PageWidth() const {
    return options.page_width ? options.page_width : view_.page_metrics.printable.cx;
}

// Answers what title and rules leave of the page.
Rect RptLayout::Frame(const RenderContext& context, int page, bool draw) const {
    // Uses width_, so Paginate must set that before it asks for a frame.
    const Rect whole{0, 0, width_, Box_UsablePageHeight(view_)};
    if (!options.framed) return whole;
    const ChartLook& look = Box_Look(view_);
    const bool titled = page == 1 || view_.Setting(Opt::TitleOnEveryPage);
    if (draw) Box_PaintBackground(view_, context);
    const TextItem title = Box_GetFormat(view_, SlotTitle)
                               .Item(titled ? title_ : std::u16string_view(), TextAlignment::Centered);
    return BoxFrame_DrawSection(context, look.page_border, {look.pen.width, look.page_border_color}, title,
                                whole, options.gap, draw);
}

// Each place depends on those before it, so a page is filled from its first row down. A `first`
// equal to the row count gives a page without rows.
RptLayout::PageRows RptLayout::Fill(std::size_t first, const Rect& room) const {
    PageRows page{first, {}};
    for (std::size_t row = first; row < rows_->rows().Count(); ++row) {
        const std::optional<Rect> place = rows_->Place(row, page.places, room);
        if (!place) break;
        page.places.push_back(*place);
    }
    return page;
}

int RptLayout::Paginate() {
    // Emptied before measuring: if the user stops that, the exception leaves a layout with no
    // pages, and nothing tries to draw it.
    first_rows_.clear();
    const WaitBoxScope progress(options.progress_text);
    const RenderContext context = Gfx_BeginRender(view_);
    title_ = options.title ? *options.title : Box_GetTitleText(view_);
    int flags = rows_->Measure(context, {PageWidth(), Box_UsablePageHeight(view_)});
    width_ = std::max(PageWidth(), rows_->Width());
    if (options.framed)
        width_ =
            std::max(width_, TextBlock_MeasureItem(context, Box_GetFormat(view_, SlotTitle).Item(title_)).cx);
    // Page 2 stands for all later pages, as the frame differs between the first page and the
    // others at most by the title.
    first_room_ = Frame(context, 1, false);
    later_room_ = Frame(context, 2, false);
    first_room_.top += rows_->HeadingHeight();
    later_room_.top += rows_->HeadingHeight();

    std::size_t row = 0;
    // Runs at least once, so a report without rows still has one page, with its title.
    do {
        // The start is stored before RowsOn is asked, because page_count() is then the number of
        // this new page.
        first_rows_.push_back(row);
        const PageRows page = RowsOn(page_count());
        // The default Place shortens a row only when it is the first on its page. A row 900 high
        // in a room of 700 gets a place of 700, and is reported as cut.
        if (page.places.size() == 1 && page.places[0].height() < rows_->RowSize(row).cy) flags |= RptTextCut;
        // The loop ends because a page takes at least its first row. A layout with its own Place
        // must keep to that.
        row += page.places.size();
    } while (row < rows_->rows().Count());
    PlaceFootnote(context);
    View_SetExtentPages(view_, width_, page_count());
    RecordBookPages();
    return flags;
}

void RptLayout::PlaceFootnote(const RenderContext& context) {
    footnote_.reset();
    if (!options.framed) return;
    const Size size = Box_MeasureFootnote(view_, context, PageWidth()).value_or(Size{});
    // A page that has only the footnote gets no headings, so its room begins higher by their
    // height.
    const int empty_top = later_room_.top - rows_->HeadingHeight();
    if (size.cy == 0 || size.cy > later_room_.bottom - empty_top) return;
    const Rect room = Room(page_count());
    const PageRows last = RowsOn(page_count());
    int top = last.places.empty() ? room.top : last.places.back().bottom + options.gap;
    if (top + size.cy > room.bottom) {
        // A page that starts at the row count has no rows. PlaceOf is not misled by it, since real
        // row numbers are smaller.
        first_rows_.push_back(rows_->rows().Count());
        top = empty_top;
    }
    footnote_ = Rect{0, top, size.cx, top + size.cy};
}

void RptLayout::RecordBookPages() const {
    if (!BookPage_IsIndexPass(view_)) return;
    BookPage_BeginItem(view_);
    const RptRows& rows = rows_->rows();
    // Counts the pages that begin at or before the row. With page starts 0, 12 and 25, row 12 is
    // on page 2. The rows go upwards, so the count need not start again.
    int page = 0;
    for (std::size_t row = 0; row < rows.Count(); ++row) {
        while (page < page_count() && first_rows_[page] <= row) ++page;
        const RowPeople people = rows.People(row);
        BookPage_AddPage(view_, page, std::array{people.individual, people.partner});
    }
}

RptLayout::PageRows RptLayout::RowsOn(int page) const {
    return page < 1 || page > page_count() ? PageRows() : Fill(first_rows_[page - 1], Room(page));
}

ViewPlace RptLayout::PlaceOf(std::size_t row) const {
    // The number of pages that start at or before the row is also its page number, counted from 1.
    // Without pages it is 0, RowsOn then answers nothing, and so does this method.
    const auto page = static_cast<int>(std::ranges::upper_bound(first_rows_, row) - first_rows_.begin());
    const PageRows rows = RowsOn(page);
    return row - rows.first < rows.places.size()
               ? ViewPlace{.rect = rows.places[row - rows.first], .page = page}
               : ViewPlace();
}

std::optional<std::size_t> RptLayout::RowAt(const ViewPoint& point) const {
    const PageRows rows = RowsOn(point.page);
    const auto hit = std::ranges::find_if(rows.places, [&](const Rect& place) {
        return place.contains({point.x, point.y});
    });
    if (hit == rows.places.end()) return {};
    return rows.first + (hit - rows.places.begin());
}

void RptLayout::PaintPage() const {
    const int page = view_.page;
    if (page < 1 || page > page_count()) return;
    const RenderContext context = Gfx_BeginRender(view_);
    // The frame is painted first, so that the rows come on top of its background. Its top is where
    // the headings go.
    const int top = Frame(context, page, true).top;
    const PageRows rows = RowsOn(page);
    if (!rows.places.empty()) rows_->DrawHeadings(context, top);
    const Rect& visible = view_.drawing_rect;
    std::size_t row = rows.first;
    for (const Rect& place : rows.places) {
        // The selection is shown on the screen, but not on paper or other devices.
        const bool selected = context.kind == DeviceKind::Display && selection_ && selection_->row == row;
        // A row outside the part being drawn is skipped, yet it still counts, or the next rows
        // would be drawn with the wrong content.
        if (place.bottom >= visible.top && place.top <= visible.bottom) {
            rows_->DrawRow(context, row, place, visible,
                           selected && selection_->picture ? selection_->picture->line : -1);
            if (selected && !selection_->picture && rows_->CanHighlight(row))
                G32_InvertRect(context.drawing, place);
        }
        ++row;
    }
    if (footnote_ && page == page_count()) Box_DrawFootnote(view_, context, *footnote_);
}

void RptLayout::Select(std::optional<Selection> selection) {
    if (selection && !selection->people.individual) selection.reset();
    // After the swap `selection` holds the old one. Both rows are then repainted, one to lose its
    // mark and one to gain it.
    std::swap(selection_, selection);
    for (const std::optional<Selection>& changed : {selection, selection_})
        if (changed && page_count()) {
            const ViewPlace place = PlaceOf(changed->row);
            if (place.page >= View_TopPage(view_) && place.page <= View_LastVisiblePage(view_))
                Window_InvalidateRect(view_.window, View_RectToDevice(view_, place).grown(2, 2));
        }
}

void RptLayout::SelectAt(const ViewPoint& point) {
    const std::optional<std::size_t> row = RowAt(point);
    // A click between or beside the rows clears the selection. On a page without rows it changes
    // nothing.
    if (!row) return RowsOn(point.page).places.empty() ? void() : Deselect();
    Selection selection{*row, rows_->rows().People(*row)};
    selection.picture =
        rows_->HitPicture(Gfx_BeginRender(view_), *row, PlaceOf(*row).rect, {point.x, point.y});
    Select(selection);
}

void RptLayout::GoToRow(std::size_t row) {
    if (!page_count() || row >= rows_->rows().Count()) return;
    ViewPlace place = PlaceOf(row);
    place.rect.right = std::min(place.rect.right, place.rect.left + ViewInch);  // its beginning
    // Scrolling comes before Select, which repaints just the pages in view.
    View_ScrollIntoView(view_, place);
    Select(Selection{row, rows_->rows().People(row)});
    View_UpdateStatusBar(view_);
}
