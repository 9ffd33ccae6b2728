// The class LISTBOX: its rows, its selection and its messages.

#include "platform/ui/internal/list_box.h"

#include <algorithm>
#include <new>

#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

namespace {

std::u16string_view TextOf(LParam lParam) { return *FromParam<const std::u16string>(lParam); }

}  // namespace

ListBox::ListBox(Window window, unsigned style) : window_(window), style_(style) {
    SetFont(0, false);
    if (style & LBS_OWNERDRAWFIXED) item_height_ = Measure(-1, 0, item_height_);
}

// ---- rows ----

int ListBox::Measure(int row, LParam data, int height) {
    MeasureItem item{ODT_LISTBOX, Window_Id(window_), row, Client().width(), height, data};
    Window_SendMessage(Window_Parent(window_), WM_MEASUREITEM, item.id, AsParam(&item));
    if (style_ & LBS_MULTICOLUMN && item.width > 0 && !column_width_) column_width_ = item.width;
    return std::max(item.height, 1);
}

void ListBox::TellDeleted(int row) {
    DeleteItem item{ODT_LISTBOX, Window_Id(window_), row, window_, rows_[row].data};
    if (isOwnerDrawn()) Window_SendMessage(Window_Parent(window_), WM_DELETEITEM, item.id, AsParam(&item));
}

LResult ListBox::Add(LParam content) {
    if (rows_.hasSource()) return LB_ERR;
    if (!(style_ & LBS_SORT)) return Insert(rows_.count(), content);
    if (hasText()) {
        const std::u16string_view text = TextOf(content);
        return Insert(
            rows_.sortedPlace([&](const ListRow& row) { return ListRows::compareTexts(row.text, text); }),
            content);
    }
    return Insert(rows_.sortedPlace([&](const ListRow& row) {
        CompareItem items{ODT_LISTBOX, Window_Id(window_), window_, -1, row.data, -1, content};
        return static_cast<int>(
            Window_SendMessage(Window_Parent(window_), WM_COMPAREITEM, items.id, AsParam(&items)));
    }),
                  content);
}

LResult ListBox::Insert(int row, LParam content) {
    if (row == -1) row = rows_.count();
    if (row < 0 || row > rows_.count() || rows_.hasSource()) return LB_ERR;
    try {
        rows_.insert(row,
                     hasText() ? ListRow{.text = std::u16string(TextOf(content))} : ListRow{.data = content});
    } catch (const std::bad_alloc&) {
        return LB_ERRSPACE;
    }
    if (style_ & LBS_OWNERDRAWVARIABLE) rows_[row].height = Measure(row, rows_[row].data, item_height_);
    // What was selected or had the focus stays so.
    if (selected_ >= row) ++selected_;
    if (rows_.count() > 1) {
        if (caret_ >= row) ++caret_;
        if (anchor_ >= row) ++anchor_;
    }
    Changed(row);
    return row;
}

LResult ListBox::Delete(int row) {
    if (!rows_.has(row) || rows_.hasSource()) return LB_ERR;
    TellDeleted(row);
    rows_.erase(row);
    if (selected_ == row)
        selected_ = -1;
    else if (selected_ > row)
        --selected_;
    const int last = std::max(rows_.count() - 1, 0);
    for (int* place : {&caret_, &anchor_}) *place = std::min(*place > row ? *place - 1 : *place, last);
    if (top_ > 0 && top_ > LastTop()) top_ = LastTop(), row = 0;
    Changed(row);
    return rows_.count();
}

void ListBox::Reset() {
    for (int row = rows_.count() - 1; isOwnerDrawn() && !rows_.hasSource() && row >= 0; --row)
        TellDeleted(row);
    rows_.clear();
    if (const auto keyed = std::move(keyed_)) keyed->DropAll();
    selected_ = -1;
    caret_ = anchor_ = top_ = shift_ = 0;
    Changed(0);
}

LResult ListBox::GetText(int row, LParam out) const {
    if (!rows_.has(row)) return LB_ERR;
    if (!hasText()) {
        *FromParam<LParam>(out) = rows_.data(row);
        return sizeof(LParam);
    }
    auto& text = *FromParam<std::u16string>(out);
    text = rows_.text(row);
    return static_cast<LResult>(text.size());
}

void ListBox::SetSource(VListRows rows) {
    Reset();
    rows_.setSource(std::move(rows));
    Changed(0);
}

void ListBox::Refresh() {
    if (!rows_.hasSource()) return;
    if (keyed_) {
        keyed_->Refresh();
        return TakeKeyedRows();
    }
    rows_.recount();
    const int last = rows_.count() - 1;
    selected_ = std::min(selected_, last);
    for (int* place : {&caret_, &anchor_}) *place = std::clamp(*place, 0, std::max(last, 0));
    Changed(0);
}

// ---- selection ----

void ListBox::Notify(int notification) {
    if (style_ & LBS_NOTIFY) Control_Tell(window_, notification);
}

void ListBox::Choose(int row) {
    if (keyed_) keyed_->Select(row < 0 ? std::nullopt : std::optional(rows_.data(row)));
    if (row == selected_) return;
    if (rows_.has(selected_)) RowChanged(selected_);
    selected_ = row;
    if (row >= 0) RowChanged(row);
}

bool ListBox::Mark(int row, bool on) {
    if (rows_.isSelected(row) == on) return false;
    rows_.select(row, on);
    RowChanged(row);
    return true;
}

bool ListBox::MarkOnly(int first, int last) {
    if (first > last) std::swap(first, last);
    bool changed = false;
    for (int row = 0; row < rows_.count(); ++row) changed |= Mark(row, row >= first && row <= last);
    return changed;
}

void ListBox::MoveCaret(int row) {
    if (row == caret_) return;
    if (rows_.has(caret_)) RowChanged(caret_);
    caret_ = row;
    RowChanged(row);
    Say(row);
}

LResult ListBox::ChooseAndShow(int row) {
    if (selectsMany() || !rows_.has(row)) {
        Choose(-1);
        return LB_ERR;
    }
    Choose(row);
    MoveCaret(row);
    Show(row);
    return row;
}

LResult ListBox::MarkOne(int row, bool on) {
    if (!selectsMany() || row >= rows_.count()) return LB_ERR;
    if (row < 0) {
        for (int all = 0; all < rows_.count(); ++all) Mark(all, on);
        return 0;
    }
    Mark(row, on);
    MoveCaret(row);
    anchor_ = row;
    if (on) Show(row);
    return 0;
}

LResult ListBox::MarkRange(int first, int last) {
    if (!selectsMany()) return LB_ERR;
    const int end = std::min(std::max(first, last) + 1, rows_.count());
    for (int row = std::max(std::min(first, last), 0); row < end; ++row) Mark(row, first <= last);
    return 0;
}

std::vector<int> ListBox::SelectedRows() const {
    std::vector<int> selected;
    for (int row = 0; row < rows_.count(); ++row)
        if (isSelected(row)) selected.push_back(row);
    return selected;
}

// ---- messages ----

std::optional<LResult> ListBox::AnswerAboutRows(unsigned message, WParam wParam, LParam lParam) {
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LB_ADDSTRING: return Add(lParam);
        case LB_INSERTSTRING: return Insert(row, lParam);
        case LB_DELETESTRING: return Delete(row);
        case LB_RESETCONTENT: Reset(); return 0;
        case LB_GETCOUNT: return rows_.count();
        case LB_GETTEXT: return GetText(row, lParam);
        case LB_GETTEXTLEN:
            return !rows_.has(row) ? LB_ERR
                   : hasText()     ? static_cast<LResult>(rows_.text(row).size())
                                   : static_cast<LResult>(sizeof(LParam));
        case LB_GETITEMDATA: return rows_.has(row) ? rows_.data(row) : LB_ERR;
        case LB_SETITEMDATA:
            if (!rows_.has(row) || rows_.hasSource()) return LB_ERR;
            rows_[row].data = lParam;
            return 0;
        case LB_FINDSTRING: return rows_.find(row, TextOf(lParam), false);
        case LB_FINDSTRINGEXACT: return rows_.find(row, TextOf(lParam), true);
    }
    return std::nullopt;
}

std::optional<LResult> ListBox::AnswerAboutSelection(unsigned message, WParam wParam, LParam lParam) {
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LB_SELECTSTRING: {
            const int found = rows_.find(row, TextOf(lParam), false);
            if (found >= 0) ChooseAndShow(found);
            return found;
        }
        case LB_SETCURSEL: return ChooseAndShow(row);
        case LB_GETCURSEL: return !selectsMany() ? selected_ : rows_.has(caret_) ? caret_ : LB_ERR;
        case LB_GETSEL: return rows_.has(row) ? isSelected(row) : LB_ERR;
        case LB_SETSEL: return MarkOne(static_cast<int>(lParam), wParam);
        case LB_SELITEMRANGEEX: return MarkRange(row, static_cast<int>(lParam));
        case LB_GETSELCOUNT: return selectsMany() ? std::ssize(SelectedRows()) : LB_ERR;
        case LB_GETSELITEMS: {
            const std::vector<int> selected = SelectedRows();
            auto& out = *FromParam<std::vector<int>>(lParam);
            out.insert(out.end(), selected.begin(), selected.end());
            return std::ssize(selected);
        }
        case LB_SETCARETINDEX:
            if (!rows_.has(row)) return LB_ERR;
            MoveCaret(row);
            Show(row);
            return 0;
        case LB_GETCARETINDEX: return caret_;
    }
    return std::nullopt;
}

std::optional<LResult> ListBox::AnswerAboutView(unsigned message, WParam wParam, LParam lParam) {
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LB_GETTOPINDEX: return top_;
        case LB_SETTOPINDEX:
            if (!rows_.has(row)) return LB_ERR;
            SetTop(row);
            return 0;
        case LB_GETITEMRECT:
            Settle();
            if (!rows_.has(row)) return LB_ERR;
            *FromParam<Rect>(lParam) = RectOf(row);
            return 0;
        case LB_GETITEMHEIGHT: return rows_.has(row) ? HeightOf(row) : item_height_;
        case LB_SETITEMHEIGHT: {
            const int height = static_cast<int>(lParam);
            if (height < 1) return LB_ERR;
            if (hasHeights() && rows_.has(row))
                rows_[row].height = height;
            else
                item_height_ = height;
            FitHeight();
            FitKeyedRows();
            Changed(0);
            return 0;
        }
        case LB_SETCOLUMNWIDTH:
            column_width_ = std::max(row, 1);
            Changed(0);
            return 0;
        case LB_GETHORIZONTALEXTENT: return extent_;
        case LB_SETHORIZONTALEXTENT:
            if (row != extent_) {
                extent_ = row;
                Changed(rows_.count());
            }
            return 0;
        case LB_SETTABSTOPS: {
            tab_stops_.clear();
            const int* stops = FromParam<const int>(lParam);
            for (int i = 0; i < row; ++i) tab_stops_.push_back(Dialog_MapRect({0, 0, stops[i], 0}).right);
            Changed(0);
            return 1;
        }
    }
    return std::nullopt;
}

LResult ListBox::Handle(unsigned message, WParam wParam, LParam lParam) {
    for (const auto answer_about :
         {&ListBox::AnswerAboutRows, &ListBox::AnswerAboutSelection, &ListBox::AnswerAboutView})
        if (const auto answer = (this->*answer_about)(message, wParam, lParam)) return *answer;
    switch (message) {
        case WM_SETFONT:
            SetFont(wParam, lParam);
            FitKeyedRows();
            return 0;
        case WM_SETREDRAW:
            redraw_ = wParam;
            if (redraw_) Changed(0);
            return 0;
        case WM_ENABLE: Window_Invalidate(window_); return 0;
        case WM_SIZE:
            if (!fitting_ && !settling_) {
                given_height_ = Window_Record(window_)->place.height();
                FitHeight();
            }
            FitKeyedRows();
            bars_stale_ = true;
            Settle();
            Window_Invalidate(window_);
            return 0;
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(); return 0;
        case WM_VSCROLL: Scroll(LoWord(wParam), HiWord(wParam)); return 0;
        case WM_HSCROLL: ScrollSideways(LoWord(wParam), HiWord(wParam)); return 0;
        case WM_MOUSEWHEEL: {
            by_wheel_ = true;
            const LResult answer = Window_DefProc(window_, message, wParam, lParam);
            by_wheel_ = false;
            return answer;
        }
        case WM_LISTSCROLL: AutoScroll(); return 0;

        case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            if (rows_.has(caret_)) RowChanged(caret_);
            Window_Record(window_)->frame->update();
            if (message == WM_KILLFOCUS)
                Release();
            else
                Control_TakeName(window_), Say(caret_);
            Notify(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Focus_Set(window_);
            if (Focus_Get() == window_) Press(PointOf(lParam), message == WM_LBUTTONDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            if (dragging_) Drag(PointOf(lParam));
            return 0;
        case WM_LBUTTONUP: Release(); return 0;
        case WM_KEYDOWN: return Key(static_cast<int>(wParam));
        case WM_CHAR: Type(static_cast<char16_t>(wParam)); return 0;
        case WM_DESTROY: Reset(); break;
    }
    return Window_DefProc(window_, message, wParam, lParam);
}

namespace {

LResult ListBox_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE) {
        WindowRecord* record = Window_Record(window);
        record->control = std::make_shared<ListBox>(window, record->style);
        return 0;
    }
    const WindowRecord* record = Window_Record(window);
    if (!record || !record->control) return Window_DefProc(window, message, wParam, lParam);
    const std::shared_ptr<ControlState> state = record->control;  // it may be destroyed by what it does
    return Control_Collect(window,
                           [&] { return static_cast<ListBox&>(*state).Handle(message, wParam, lParam); });
}

}  // namespace

void VList_SetRows(Window list, VListRows rows) {
    if (auto* box = dynamic_cast<ListBox*>(State_Of<ControlState>(list))) box->SetSource(std::move(rows));
}

void VList_Refresh(Window list) {
    if (auto* box = dynamic_cast<ListBox*>(State_Of<ControlState>(list))) box->Refresh();
}

void ListBox_RegisterClass() {
    ListBox_InstallAccess();
    Class_SetScrolls(RegisterClass({.name = Label(ClassListBox),
                                    .style = CS_DBLCLKS,
                                    .background = BACKGROUND_WINDOW,
                                    .procedure = ListBox_WndProc}));
}
