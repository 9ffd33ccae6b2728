#pragma once
// The class LISTBOX over Qt's list view. list_box.cpp serves its messages, list_box_input.cpp follows keys
// and scroll bar, list_view.cpp is the view, list_box_keyed.cpp serves rows that are known only by key.

#include <QListView>
#include <chrono>
#include <memory>

#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/list_keyed_rows.h"
#include "platform/ui/internal/list_model.h"

class ListView : public QListView {
  public:
    ListView(WindowRecord& record, QWidget* parent);

    std::vector<int> tab_stops;        // pixels
    const KeyedRows* keyed = nullptr;  // where the model holds only the rows that show

    Window handle() const { return record_.handle; }
    bool selectsMany() const { return selectionMode() != SingleSelection; }
    int PageStep() const;     // rows
    void MoveFocus(int row);  // selects nothing
    void SettleSize();        // before it shows, Qt would keep the size for itself
    void updateGeometries() override;
    // Where the scroll bar counts no rows, Qt would look for one that isn't there.
    void scrollTo(const QModelIndex& index, ScrollHint hint) override {
        if (!keyed) QListView::scrollTo(index, hint);
    }
    using QListView::executeDelayedItemsLayout;
    using QListView::scheduleDelayedItemsLayout;

  protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    int verticalOffset() const override { return keyed ? 0 : QListView::verticalOffset(); }
    bool focusNextPrevChild(bool) override { return false; }
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;

  private:
    WindowRecord& record_;
    bool keeps_selection_ = false;
};

class ListBox : public ControlState {
  public:
    ListBox(WindowRecord& record, ListView* view);
    LResult Handle(unsigned message, WParam wParam, LParam lParam);
    void SetSource(VListRows rows);
    void Refresh();
    void SetKeys(VListKeys keys);
    std::optional<VListKey> SelectedKey() const { return keyed_ ? keyed_->selected() : std::nullopt; }
    bool SelectKey(std::optional<VListKey> key);

  private:
    // What the program changes, nobody is told about.
    class ByProgram {
      public:
        explicit ByProgram(ListBox& list) : list_(list), before_(std::exchange(list.by_program_, true)) {}
        ~ByProgram() { list_.by_program_ = before_; }

      private:
        ListBox& list_;
        const bool before_;
    };

    // ---- the messages LB_..., by what they are about; none: it is another one ----
    std::optional<LResult> AnswerAboutRows(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> AnswerAboutSelection(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> AnswerAboutView(unsigned message, WParam wParam, LParam lParam);

    // ---- rows ----
    bool hasText() const { return !owner_.draws() || record_.style & LBS_HASSTRINGS; }
    bool hasHeights() const { return record_.style & LBS_OWNERDRAWVARIABLE; }
    LResult Add(LParam content);
    LResult Insert(int row, LParam content);
    LResult Delete(int row);
    void Reset();
    LResult GetText(int row, LParam out) const;

    // ---- selection ----
    QModelIndex At(int row) const { return model_.index(row, 0); }
    int Focused() const { return view_->currentIndex().row(); }
    int Selected() const;            // where one is selected; -1 none
    void Choose(int row);            // one selected, or -1
    LResult Mark(int row, bool on);  // several selected; -1: all
    std::vector<int> SelectedRows() const;
    void OnSelectionChanged();
    void Notify(int notification);

    // ---- view ----
    int Top() const;
    Rect RectOf(int row) const;
    bool Shows(int row) const;
    int DesktopHeight() const;    // of a row, in the font
    void FitHeight(Rect& place);  // to whole rows
    void SetRowHeight(int height);

    // ---- input ----
    void Press(LParam point, bool twice);
    void Drag(LParam point);
    void Release(LParam point);
    LResult Key(int key);
    void Type(char16_t c);
    void GoTo(int row);     // as the user does
    void Scroll(int code);  // SB_...
    void OnBar(int action);
    void OnThumbReleased();

    // ---- rows by key ----
    int FittingRows() const;
    void TakeKeyedRows();              // after keyed_ has moved
    void FitKeyedRows();               // after a change of how many fit
    bool MoveKeyedSelection(int key);  // false for a key that moves nothing
    void ScrollKeyed(int action);

    WindowRecord& record_;
    ListView* const view_;
    const RowOwner owner_;
    ListModel model_;
    std::unique_ptr<KeyedRows> keyed_;  // where model_ has only the rows that show
    bool by_program_ = false;
    int given_height_ = 0;  // by others, before FitHeight cut it
    LParam last_drag_ = 0;
    std::u16string typed_;  // to find a row by
    std::chrono::steady_clock::time_point typed_at_;
};
