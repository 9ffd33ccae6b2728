#pragma once
// The pages of a table report: title, rules, headings, rows, footnote; and the row that is selected.
//
//     struct MyReport : ViewState { RptLayout layout{*this}; };     // RptLayout_InitView when it is made
//
//     case VIEW_REBUILD:
//         Box_LoadFormats(view);
//         view.layout.SetRows(std::make_unique<ColumnLayout>(MakeRows(), MakeColumns()));
//         view.layout.Paginate();
//         return 0;
//     default: return RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
//
// Drawing, printing, clicks, Home and End, Copy, Export and Publish then work by themselves. All rows are
// measured once; after that everything costs one page.

#include "tables/layout/row_layout.h"
#include "texts/shared.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_state.h"

struct RptOptions {
    // Background, title, rules and footnote, as the view's style has them. Without them the rows have the
    // whole page.
    bool framed = true;
    int gap = 1200;  // below the title, and above the footnote
    int progress_text = Text::LayingOutReport;
    std::optional<std::u16string> title = {};  // in place of the view's
    int page_width = 0;                        // in place of the paper's: for a report inside a dialog
};

class RptLayout {
  public:
    explicit RptLayout(ViewState& view) : view_(view) {}
    RptOptions options;

    // There are no pages until Paginate. The selection stays with its person, if there still is a row for
    // him.
    void SetRows(std::unique_ptr<RowLayout> rows);
    // Tells the view its extent, and answers RptFlags. The user may stop it (ErrorCancelled).
    int Paginate();

    ViewState& view() const { return view_; }
    RowLayout* row_layout() const { return rows_.get(); }
    const std::u16string& title() const { return title_; }
    int page_count() const { return static_cast<int>(first_rows_.size()); }  // 0 while there are no pages

    struct PageRows {
        std::size_t first = 0;
        std::vector<Rect> places;
    };
    PageRows RowsOn(int page) const;  // pages count from 1
    ViewPlace PlaceOf(std::size_t row) const;
    std::optional<std::size_t> RowAt(const ViewPoint& point) const;

    void PaintPage() const;  // answers VIEW_DRAW

    struct Selection {
        std::size_t row = 0;
        RowPeople people;
        std::optional<PictureHit> picture = {};  // in the row
    };
    const std::optional<Selection>& selection() const { return selection_; }
    void SelectAt(const ViewPoint& point);
    void GoToRow(std::size_t row);  // selects it, and scrolls there
    void Deselect() { Select({}); }

  private:
    Rect Room(int page) const { return page == 1 ? first_room_ : later_room_; }
    Rect Frame(const RenderContext& context, int page, bool draw) const;
    PageRows Fill(std::size_t first, const Rect& room) const;
    void PlaceFootnote(const RenderContext& context);
    void RecordBookPages() const;
    void Select(std::optional<Selection> selection);
    int PageWidth() const;

    ViewState& view_;
    std::unique_ptr<RowLayout> rows_;
    std::u16string title_;
    std::vector<std::size_t> first_rows_;  // of each page
    Rect first_room_, later_room_;         // for the rows, below the headings
    int width_ = 0;
    std::optional<Rect> footnote_;  // on the last page
    std::optional<Selection> selection_;
};

// What all table reports have in common, after View_InitState: pages with a footer, Copy as text, Publish.
void RptLayout_InitView(ViewState& view);
// Answers what the layout knows of, and hands on the rest to View_DefWndProc.
LResult RptLayout_ViewMessage(RptLayout& layout, Window window, unsigned message, WParam wParam,
                              LParam lParam);
// Answers VIEW_GET_END for any view of pages.
LResult View_AnswerPageEnd(const ViewState& view, LParam place);
