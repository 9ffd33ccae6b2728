#pragma once
// The state of a LISTBOX: what it shows and how rows are picked. list_box.cpp serves its messages,
// list_box_view.cpp places, scrolls and paints the rows, list_box_input.cpp follows mouse and keys,
// list_box_access.cpp tells screen readers, list_box_keyed.cpp serves rows that are known only by key.

#include <chrono>
#include <memory>

#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/list_keyed_rows.h"
#include "platform/ui/internal/list_rows.h"

class ListBox : public ControlState {
  public:
    ListBox(Window window, unsigned style);
    LResult Handle(unsigned message, WParam wParam, LParam lParam);
    void SetSource(VListRows rows);
    void Refresh();
    void SetKeys(VListKeys keys);
    std::optional<VListKey> SelectedKey() const;
    bool SelectKey(std::optional<VListKey> key);

  private:
    // ---- the messages LB_..., by what they are about; none: it is another one ----
    std::optional<LResult> AnswerAboutRows(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> AnswerAboutSelection(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> AnswerAboutView(unsigned message, WParam wParam, LParam lParam);

    // ---- rows ----
    bool hasText() const {
        return !(style_ & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE)) || style_ & LBS_HASSTRINGS;
    }
    bool hasHeights() const { return style_ & LBS_OWNERDRAWVARIABLE && !rows_.hasSource(); }
    bool isOwnerDrawn() const { return style_ & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
    LResult Add(LParam content);
    LResult Insert(int row, LParam content);
    LResult Delete(int row);
    void Reset();
    LResult GetText(int row, LParam out) const;
    void TellDeleted(int row);
    int Measure(int row, LParam data, int height);

    // ---- selection ----
    bool selectsMany() const { return !keyed_ && style_ & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    // Whose selection goes along with pages and the scroll bar.
    bool walksByPages() const { return rows_.hasSource() && !keyed_ && !selectsMany(); }
    bool isSelected(int row) const { return selectsMany() ? rows_.isSelected(row) : row == selected_; }
    bool Mark(int row, bool on);         // several selected; true when it changed
    bool MarkOnly(int first, int last);  // and no others
    void Choose(int row);                // one selected, or -1; tells nobody
    // These answer LB_ERR in a list that selects in the other way.
    LResult ChooseAndShow(int row);
    LResult MarkOne(int row, bool on);       // -1: all
    LResult MarkRange(int first, int last);  // takes the marks away when it runs backwards
    std::vector<int> SelectedRows() const;
    void Notify(int notification);
    void MoveCaret(int row);
    void Say(int row);  // to screen readers, when the list has the focus

    // ---- view ----
    Rect Client() const { return Window_ClientRect(window_); }
    int HeightOf(int row) const { return hasHeights() ? rows_[row].height : item_height_; }
    int RowsPerColumn() const;
    Rect RectOf(int row) const;
    int RowAt(Point point) const;  // the nearest one that shows; -1 below the last
    int FittingRows() const;       // whole rows from the top one on
    int PageStep() const { return std::max(FittingRows() - 1, 1); }
    int LastTop() const;
    void SetTop(int row);
    void Show(int row);  // scrolls it into view
    void Scroll(int code, int position);
    bool ChooseByBar(int code);  // true when that was all
    void ScrollSideways(int code, int position);
    void Changed(int from_row);  // rows from there on look different or lie elsewhere
    void RowChanged(int row);
    void Settle();     // scroll bars catch up with the rows
    void FitHeight();  // to whole rows
    void SetFont(WParam font, bool repaint);
    Font TextFont() const;
    void Paint();
    void DrawRow(Device device, int row, BrushRef back, ColorRef text);
    void DrawTexts(Device device, const Rect& rect, const std::u16string& text);

    // ---- input ----
    void Press(Point point, bool twice);
    void Drag(Point point);
    void Release();
    void AutoScroll();
    LResult Key(int key);
    void Type(char16_t c);
    void GoTo(int row);
    bool StepSelection(int rows);

    // ---- rows by key ----
    void TakeKeyedRows();              // after keyed_ has moved
    void FitKeyedRows();               // after a change of how many fit
    bool MoveKeyedSelection(int key);  // false for a key that moves nothing
    void ScrollKeyed(int code, int position);

    const Window window_;
    const unsigned style_;
    ListRows rows_;
    std::unique_ptr<KeyedRows> keyed_;  // where rows_ are only those that show
    int selected_ = -1;                 // where one row is
    int caret_ = 0;                     // the row with the focus
    int anchor_ = 0;                    // where a selected range began

    int item_height_ = 0;
    int column_width_ = 0;
    int top_ = 0;                 // the first row that shows
    bool thumb_dragged_ = false;  // of the scroll bar, and not let go yet
    bool by_wheel_ = false;       // the scroll messages of right now
    int shift_ = 0;               // pixels scrolled sideways
    int extent_ = 0;              // width of the rows, where it was set
    std::vector<int> tab_stops_;  // pixels
    bool redraw_ = true;
    bool bars_stale_ = true;
    bool settling_ = false;
    int given_height_ = 0;  // by others, before FitHeight cut it
    bool fitting_ = false;

    bool dragging_ = false;
    Point last_drag_;
    std::u16string typed_;  // to find a row by
    std::chrono::steady_clock::time_point typed_at_;
};

void ListBox_InstallAccess();  // for screen readers
