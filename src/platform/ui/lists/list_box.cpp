// The class LISTBOX: its rows, its selection and its messages.

#include "platform/ui/internal/list_box.h"

#include <QScrollBar>
#include <algorithm>
#include <new>

#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

constexpr int RowPadding = 2;  // pixels of a row beside its text's height

std::u16string_view TextOf(LParam lParam) { return *FromParam<const std::u16string>(lParam); }

}  // namespace

ListBox::ListBox(WindowRecord& record, ListView* view)
    : record_(record),
      view_(view),
      owner_(record, ODT_LISTBOX, record.style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE)) {
    model_.item_height = DesktopHeight();
    view->setModel(&model_);
    if (owner_.draws()) view->setItemDelegate(new OwnerDelegate(owner_, model_, view));
    // Must follow setModel, which gives the view a new selection model; a connection made earlier
    // would listen to the wrong one.
    QObject::connect(view->selectionModel(), &QItemSelectionModel::selectionChanged, view,
                     [this] { CalledByQt([&] { OnSelectionChanged(); }); });
    const QScrollBar* bar = view->verticalScrollBar();
    QObject::connect(bar, &QScrollBar::actionTriggered, view,
                     [this](int action) { CalledByQt([&] { OnBar(action); }); });
    QObject::connect(bar, &QScrollBar::sliderReleased, view,
                     [this] { CalledByQt([&] { OnThumbReleased(); }); });
}

// ---- rows ----

LResult ListBox::Add(LParam content) {
    // Rows from a source belong to the source, so nothing can be added, inserted or deleted one by
    // one.
    if (model_.rows.hasSource()) return LB_ERR;
    if (!(record_.style & LBS_SORT)) return Insert(-1, content);
    if (hasText())
        return Insert(model_.rows.sortedPlace([text = TextOf(content)](const ListRow& row) {
            return ListRows::compareTexts(row.text, text);
        }),
                      content);
    // Rows without text are ordered by the parent. The row in the list is the first item and the
    // new one the second; an answer of 0 or less puts the new one behind it. The search halves the
    // list each time, so 1000 rows take about 10 messages.
    return Insert(model_.rows.sortedPlace([&](const ListRow& row) {
        CompareItem items{ODT_LISTBOX, record_.id, record_.handle, -1, row.data, -1, content};
        return static_cast<int>(
            Window_SendMessage(Window_Parent(record_.handle), WM_COMPAREITEM, items.id, AsParam(&items)));
    }),
                  content);
}

LResult ListBox::Insert(int row, LParam content) {
    // -1 means the end. A row equal to the count is allowed too and also appends; anything beyond
    // is refused.
    if (row == -1) row = model_.rows.count();
    if (row < 0 || row > model_.rows.count() || model_.rows.hasSource()) return LB_ERR;
    ListRow added = hasText() ? ListRow{.text = std::u16string(TextOf(content))} : ListRow{.data = content};
    // Measured before the row goes into the model, so that the view never lays it out without its
    // own height.
    if (hasHeights()) added.height = owner_.Measure(row, added.data, model_.item_height);
    // Only a lack of memory becomes an answer; other errors go on to the caller.
    try {
        CallQt([&] { model_.Insert(row, std::move(added)); });
    } catch (const std::bad_alloc&) {
        return LB_ERRSPACE;
    }
    return row;
}

LResult ListBox::Delete(int row) {
    if (!model_.rows.has(row) || model_.rows.hasSource()) return LB_ERR;
    // Told first, while the row still has the data that the owner may want to free.
    owner_.TellDeleted(row, model_.rows.data(row));
    // Read before the erase, because Qt moves the selection during it. With row 3 selected,
    // deleting row 1 chooses row 2, deleting row 3 chooses none, and deleting row 5 changes
    // nothing.
    const int selected = Selected();
    CallQt([&] { model_.Erase(row); });
    // Qt goes on to the next row.
    if (!view_->selectsMany() && row <= selected) Choose(row == selected ? -1 : selected - 1);
    return model_.rows.count();
}

// The order counts: the owner hears of the rows while they still exist, and the view lets go of
// the keyed rows before the model is emptied. DropAll comes last, on a local that keeps them alive
// until it returns.
void ListBox::Reset() {
    owner_.TellAllDeleted(model_.rows);
    view_->keyed = nullptr;
    CallQt([&] { model_.Clear(); });
    if (const auto keyed = std::move(keyed_)) keyed->DropAll();
}

// A list without texts writes the row's data to an LParam instead of a string, so the caller must
// pass the kind of target that fits the style. The answer is the size of what was written: bytes
// for data, UTF-16 units for text.
LResult ListBox::GetText(int row, LParam out) const {
    if (!model_.rows.has(row)) return LB_ERR;
    if (!hasText()) {
        *FromParam<LParam>(out) = model_.rows.data(row);
        return sizeof(LParam);
    }
    auto& text = *FromParam<std::u16string>(out);
    text = model_.rows.text(row);
    return static_cast<LResult>(text.size());
}

void ListBox::SetSource(VListRows rows) {
    // Keeps OnSelectionChanged quiet, since emptying and refilling the list is no choice of the
    // user.
    const ByProgram by_program(*this);
    Reset();
    CallQt([&] { model_.SetSource(std::move(rows)); });
}

void ListBox::Refresh() {
    const ByProgram by_program(*this);
    if (!model_.rows.hasSource()) return;
    if (keyed_) {
        keyed_->Refresh();
        return TakeKeyedRows();
    }
    const int selected = Selected();
    CallQt([&] { model_.Recount(); });
    // Keeps the selection inside a list that became shorter: with row 9 selected and 5 rows left
    // it goes to row 4, and with none left min gives -1, which clears it.
    if (!view_->selectsMany()) Choose(std::min(selected, model_.rows.count() - 1));
    // The texts may have changed even where the count did not, so what is visible is painted
    // again.
    view_->viewport()->update();
}

// ---- selection ----

void ListBox::Notify(int notification) {
    if (record_.style & LBS_NOTIFY && !std::ranges::count(notices, notification))
        Control_Tell(record_.handle, notification);
}

void ListBox::OnSelectionChanged() {
    // Only the user's choices are told to the parent. Without this, a handler of LBN_SELCHANGE
    // that sets the selection would call itself again.
    if (by_program_) return;
    if (keyed_ && Selected() >= 0) keyed_->Select(model_.rows.data(Selected()));
    Notify(LBN_SELCHANGE);
}

// The top of the first range that Qt holds, which is the whole answer only where one row can be
// selected. With several, use SelectedRows.
int ListBox::Selected() const {
    const QItemSelection& selection = view_->selectionModel()->selection();
    return selection.isEmpty() ? -1 : selection.first().top();
}

// A negative row clears the selection; any other must exist. Keyed rows remember the choice by the
// row's data, not by its number.
void ListBox::Choose(int row) {
    if (keyed_) keyed_->Select(row < 0 ? std::nullopt : std::optional(model_.rows.data(row)));
    CallQt([&] { row < 0 ? view_->clearSelection() : view_->setCurrentIndex(At(row)); });
}

LResult ListBox::Mark(int row, bool on) {
    if (!view_->selectsMany() || row >= model_.rows.count()) return LB_ERR;
    // A negative row stands for all rows.
    if (row < 0) {
        CallQt([&] { on ? view_->selectAll() : view_->clearSelection(); });
        return 0;
    }
    CallQt([&] {
        // The focus moves along with the mark. Select and Deselect touch this row only, so the
        // other marks stay.
        view_->MoveFocus(row);
        view_->selectionModel()->select(At(row),
                                        on ? QItemSelectionModel::Select : QItemSelectionModel::Deselect);
    });
    return 0;
}

std::vector<int> ListBox::SelectedRows() const {
    std::vector<int> rows;
    for (const QItemSelectionRange& range : view_->selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row) rows.push_back(row);
    // Qt keeps ranges in no promised order: 5 to 6 and then 1 to 2 come out as 1, 2, 5, 6.
    std::ranges::sort(rows);
    return rows;
}

// ---- view ----

int ListBox::Top() const {
    // Qt puts off the layout after changes; until it is done, the scroll bar may have the range
    // and value of the earlier rows.
    view_->executeDelayedItemsLayout();
    return keyed_ ? 0 : view_->verticalScrollBar()->value();
}

Rect ListBox::RectOf(int row) const {
    // visualRect counts from the viewport, which lies inside the frame. With a frame of 1 pixel, a
    // row at 0, 0 is at 1, 1 in the widget.
    return FromQt(view_->visualRect(At(row)).translated(view_->viewport()->pos()));
}

// True only for a row that is seen whole; one cut off at the bottom doesn't count.
bool ListBox::Shows(int row) const {
    return row >= 0 && view_->viewport()->rect().contains(view_->visualRect(At(row)));
}

int ListBox::DesktopHeight() const { return view_->fontMetrics().height() + RowPadding; }

// Cuts the height down to whole rows unless the style forbids it. With 100 given, a frame of 2 and
// rows of 15, 98 / 15 gives 6 rows, so 92. A box without room for more than one row keeps its
// height.
void ListBox::FitHeight(Rect& place) {
    given_height_ = place.height();
    if (record_.style & (LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE)) return;
    const int frame = 2 * view_->frameWidth(), row = model_.item_height;
    if (given_height_ > frame + row) place.bottom = place.top + (given_height_ - frame) / row * row + frame;
}

void ListBox::SetRowHeight(int height) {
    model_.item_height = height;
    view_->scheduleDelayedItemsLayout();
    // Starts from the height once asked for, not the rounded one, or the box would shrink with
    // each change. With 100 given and a frame of 2, rows of 32 fit three times (98); from an
    // earlier 92 they would fit only twice (66).
    if (given_height_)
        Window_Move(record_.handle, record_.place.left, record_.place.top, record_.place.width(),
                    given_height_);
    FitKeyedRows();
}

// ---- messages ----

std::optional<LResult> ListBox::AnswerAboutRows(unsigned message, WParam wParam, LParam lParam) {
    ListRows& rows = model_.rows;
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LB_ADDSTRING: return Add(lParam);
        case LB_INSERTSTRING: return Insert(row, lParam);
        case LB_DELETESTRING: return Delete(row);
        case LB_RESETCONTENT: Reset(); return 0;
        case LB_GETCOUNT: return rows.count();
        case LB_GETTEXT: return GetText(row, lParam);
        case LB_GETITEMDATA: return rows.has(row) ? rows.data(row) : LB_ERR;
        case LB_SETITEMDATA:
            if (!rows.has(row) || rows.hasSource()) return LB_ERR;
            rows[row].data = lParam;
            return 0;
        case LB_FINDSTRING: return rows.find(row, TextOf(lParam), false);
        case LB_FINDSTRINGEXACT: return rows.find(row, TextOf(lParam), true);
    }
    return std::nullopt;
}

std::optional<LResult> ListBox::AnswerAboutSelection(unsigned message, WParam wParam, LParam lParam) {
    const int row = static_cast<int>(wParam);
    const bool has = model_.rows.has(row), many = view_->selectsMany();
    switch (message) {
        // A row that doesn't exist, such as -1, clears the selection and still answers LB_ERR. A
        // list with multiple selection does the same for every row.
        case LB_SETCURSEL: Choose(has && !many ? row : -1); return has && !many ? row : LB_ERR;
        case LB_GETCURSEL: return many ? Focused() : Selected();
        // Here the parameters are the other way round: wParam says on or off, lParam names the
        // row.
        case LB_SETSEL: return Mark(static_cast<int>(lParam), wParam);
        case LB_GETSELITEMS: {
            const std::vector<int> selected = SelectedRows();
            auto& out = *FromParam<std::vector<int>>(lParam);
            // Appends to the caller's vector without emptying it; the answer counts only the rows
            // added here.
            out.insert(out.end(), selected.begin(), selected.end());
            return std::ssize(selected);
        }
        case LB_SETCARETINDEX:
            if (has) CallQt([&] { view_->MoveFocus(row); });
            return has ? 0 : LB_ERR;
    }
    return std::nullopt;
}

std::optional<LResult> ListBox::AnswerAboutView(unsigned message, WParam wParam, LParam lParam) {
    const int row = static_cast<int>(wParam);
    const bool has = model_.rows.has(row);
    switch (message) {
        case LB_GETTOPINDEX: return Top();
        // The layout must come first: setValue cuts off at the scroll bar's range, which may still
        // be that of fewer rows.
        case LB_SETTOPINDEX:
            Top();  // lays out
            if (has) CallQt([&] { view_->verticalScrollBar()->setValue(row); });
            return has ? 0 : LB_ERR;
        case LB_GETITEMRECT:
            if (has) *FromParam<Rect>(lParam) = RectOf(row);
            return has ? 0 : LB_ERR;
        case LB_GETITEMHEIGHT: return has && hasHeights() ? model_.rows[row].height : model_.item_height;
        case LB_SETITEMHEIGHT: {
            const int height = static_cast<int>(lParam);
            if (height < 1) return LB_ERR;
            if (hasHeights() && has) model_.rows[row].height = height;
            // Where rows have their own heights, only the one row changes, and the common height
            // is passed again just for the new layout. Otherwise the new height is for all rows.
            SetRowHeight(hasHeights() && has ? model_.item_height : height);
            return 0;
        }
        case LB_SETHORIZONTALEXTENT:
            model_.width = std::max(row, 1);
            view_->scheduleDelayedItemsLayout();
            return 0;
        case LB_SETTABSTOPS: {
            view_->tab_stops.clear();
            const int* stops = FromParam<const int>(lParam);
            // Here wParam is the number of stops. They come in dialog units and are kept in
            // pixels; a count of 0 leaves none.
            for (int i = 0; i < row; ++i)
                view_->tab_stops.push_back(Dialog_MapRect({0, 0, stops[i], 0}).right);
            view_->viewport()->update();
            return 1;
        }
    }
    return std::nullopt;
}

LResult ListBox::Handle(unsigned message, WParam wParam, LParam lParam) {
    if (message >= LB_ADDSTRING && message <= LB_FINDSTRINGEXACT) {
        const ByProgram by_program(*this);
        // Each group answers nullopt for messages that aren't its own, so the next one is asked.
        // What none of them knows goes on to the switch below and ends in Control_DefProc.
        for (const auto answer_about :
             {&ListBox::AnswerAboutRows, &ListBox::AnswerAboutSelection, &ListBox::AnswerAboutView})
            if (const auto answer = (this->*answer_about)(message, wParam, lParam)) return *answer;
    }
    switch (message) {
        case WM_CREATE:
            // One measurement, with row -1, serves all rows of a fixed height. Rows with their own
            // heights are measured in Insert.
            if (record_.style & LBS_OWNERDRAWFIXED)
                model_.item_height = owner_.Measure(-1, 0, model_.item_height);
            return 0;
        case WM_DESTROY: Reset(); break;
        case WM_SETFONT:
            // First the widget takes the font, because DesktopHeight reads the height from the
            // view. Rows that the owner draws keep theirs.
            Control_DefProc(record_.handle, message, wParam, lParam);
            if (!owner_.draws()) SetRowHeight(DesktopHeight());
            return 0;
        case WM_WINDOWPOSCHANGING: FitHeight(*FromParam<Rect>(lParam)); return 0;
        case WM_SIZE:
            CallQt([&] { view_->SettleSize(); });
            FitKeyedRows();
            return 0;
        case WM_VSCROLL: Scroll(LoWord(wParam)); return 0;
        // Repeats the last drag at the same place, so that it has an effect while the mouse rests.
        case WM_LISTSCROLL: Drag(last_drag_); return 0;

        case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_SETFOCUS:
            Control_TakeName(record_.handle);
            Notify(LBN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            Control_DefProc(record_.handle, message, wParam, lParam);
            Notify(LBN_KILLFOCUS);
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: Press(lParam, message == WM_LBUTTONDBLCLK); return 0;
        case WM_MOUSEMOVE: Drag(lParam); return 0;
        case WM_LBUTTONUP: Release(lParam); return 0;
        case WM_RBUTTONDOWN:
        // Passes by Control_DefProc, which would hand the click to the Qt widget.
        case WM_RBUTTONUP: return Window_DefProc(record_.handle, message, wParam, lParam);
        case WM_KEYDOWN: return Key(static_cast<int>(wParam));
        case WM_CHAR:
            // Control characters such as Enter, Tab and Escape are not typed text and go to
            // Control_DefProc.
            if (wParam < u' ') break;
            Type(static_cast<char16_t>(wParam));
            return 0;
    }
    return Control_DefProc(record_.handle, message, wParam, lParam);
}

namespace {

LResult ListBox_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const WindowRecord* record = Window_Record(window);
    // Messages may come while the window has no ListBox yet, or no longer; the general handling
    // serves them.
    if (!record || !record->control) return Control_DefProc(window, message, wParam, lParam);
    const std::shared_ptr<ControlState> state = record->control;  // it may be destroyed by what it does
    return Control_Collect(window,
                           [&] { return static_cast<ListBox&>(*state).Handle(message, wParam, lParam); });
}

}  // namespace

void ListBox_RegisterClass() {
    Control_RegisterClass({.name = Label(Name::ListBoxClass), .procedure = ListBox_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              // The view comes first, since the ListBox puts its model into it.
                              // The record then shares ownership of the ListBox, and
                              // ListBox_WndProc finds it there.
                              auto* view = new ListView(record, parent);
                              record.control = std::make_shared<ListBox>(record, view);
                              return view;
                          });
}
