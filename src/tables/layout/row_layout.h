#pragma once
// What a table report is made of: its rows (RptRows), and how they look on a page (RowLayout).
// report_layout.h makes pages of them. Rows and columns count from 0.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "viewkit/drawing/text_block.h"

// Whom a row is about. A row without an individual can't be selected.
struct RowPeople {
    RecordNo individual = 0;
    RecordNo marriage = 0;
    RecordNo partner = 0;  // a second person in the row: for a book's index
};

// What the rows say. It changes nothing, and may be asked in any order.
class RptRows {
  public:
    virtual ~RptRows() = default;
    virtual std::size_t Count() const = 0;
    virtual std::u16string Cell(std::size_t row, int column) const = 0;
    virtual RowPeople People(std::size_t row) const = 0;
    // For a row that stands out, such as a heading among them: it may change font, colour and alignment.
    virtual void Style(std::size_t, int /*column*/, TextItem&) const {}
};

struct RptColumn {
    std::u16string heading;
    TextItem look = {};   // font, colour and alignment
    int width = 0;        // 0: as wide as its widest text
    int gap = 0;          // after it
    bool wraps = false;   // the widest of these columns does, rather than take another sheet beside the page
    bool beside = false;  // each of its lines belongs to one of the column before, however that wraps
};

// What measuring found.
enum RptFlags {
    RptTextCut = 1,  // a text has more lines than there is room for
    RptTooWide = 2,  // the rows take more than one page across
};

// column_layout.h and outline_layout.h are two of these; labels are a third.
class RowLayout {
  public:
    RowLayout(std::unique_ptr<RptRows> rows, std::vector<RptColumn> columns)
        : rows_(std::move(rows)), columns_(std::move(columns)) {}
    virtual ~RowLayout() = default;

    const RptRows& rows() const { return *rows_; }
    const std::vector<RptColumn>& columns() const { return columns_; }

    // Measures all rows for pages of that size, and may be called again. The progress box is open: see
    // RowLayout_Progress. Answers RptFlags.
    virtual int Measure(const RenderContext& context, Size page) = 0;

    // ---- after measuring; each is quick ----
    virtual int Width() const = 0;
    virtual int HeadingHeight() const { return 0; }  // at the top of each page, with the gap below
    virtual Size RowSize(std::size_t row) const = 0;
    virtual int GapBefore(std::size_t) const { return 0; }  // not at the top of a page
    // Where the row goes on a page that has `placed` already; nothing when the page is full. A page always
    // takes its first row. Rows stand one below the other unless a layout has its own way.
    virtual std::optional<Rect> Place(std::size_t row, std::span<const Rect> placed, const Rect& room) const;

    virtual void DrawHeadings(const RenderContext&, int /*top*/) const {}
    // `visible` is the part of the page that is being drawn.
    virtual void DrawRow(const RenderContext& context, std::size_t row, const Rect& place,
                         const Rect& visible, int selected_line) const = 0;
    virtual std::optional<PictureHit> HitPicture(const RenderContext&, std::size_t /*row*/,
                                                 const Rect& /*place*/, Point) const {
        return {};
    }
    virtual bool CanHighlight(std::size_t) const { return true; }

    // As files and the clipboard get it: one text for each column.
    virtual std::u16string ExportedCell(std::size_t row, int column) const {
        return rows_->Cell(row, column);
    }

  protected:
    std::unique_ptr<RptRows> rows_;
    std::vector<RptColumn> columns_;
};

// For loops over rows: moves the progress box now and then, and raises ErrorCancelled when the user stops it.
void RowLayout_Progress(std::size_t row, std::size_t count);
