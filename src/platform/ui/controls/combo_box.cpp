// The class COMBOBOX: Qt's combo box over our own rows. The text field of a drop-down is a window of its own,
// an EDIT.

#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QScreen>
#include <QStylePainter>
#include <QWheelEvent>
#include <algorithm>
#include <optional>

#include "platform/base/resources/texts.h"
#include "platform/ui/internal/edit_field.h"
#include "platform/ui/internal/list_model.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

constexpr int EditId = 1001;
constexpr int ClosedMargin = 8;  // what a closed box is higher than its text

class ComboWidget;

// Answers the messages of one box. Combo_WndProc hands them to Handle, which asks AnswerAboutRows,
// then AnswerAboutText, then its own switch, and leaves the rest to Control_DefProc. The rows live
// in the model here and the widget shows them. The current row is Qt's index unless typed_
// overrides it. Where there is an edit, the shown text lives in edit_, so a newly picked row has
// to be written there too.
class ComboState : public ControlState {
  public:
    ComboState(WindowRecord& record, ComboWidget* widget);

    LResult Handle(unsigned message, WParam wParam, LParam lParam);
    void Picked(int row);
    bool PickTyped();

    ListModel model;
    const RowOwner owner;

  private:
    // Of the messages CB_... and those about texts; none: it is another one.
    std::optional<LResult> AnswerAboutRows(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> AnswerAboutText(unsigned message, WParam wParam, LParam lParam);
    bool hasText() const { return !owner.draws() || record_.style & CBS_HASSTRINGS; }
    bool hasEdit() const { return (record_.style & 3) != CBS_DROPDOWNLIST; }
    int Selected() const;
    void Select(int row);
    int Add(LParam content);
    int Insert(int row, LParam content);
    int ClosedHeight() const;
    void Place(Rect& place);
    LResult FromEdit(int notification);

    WindowRecord& record_;
    ComboWidget* const widget_;
    // Null for a CBS_DROPDOWNLIST box, and for the others until WM_CREATE has adopted the line
    // edit.
    Window edit_ = nullptr;
    bool typed_ = false;  // the text field holds something else than the row picked last
    // The height the caller asked for last, open list included, while record_.place keeps the
    // closed one; 0 until the box is first placed.
    int drop_height_ = 0;
    int field_height_ = 0;  // set by CB_SETITEMHEIGHT

    friend class ComboWidget;
};

class ComboWidget : public QComboBox {
  public:
    ComboWidget(WindowRecord& record, QWidget* parent) : QComboBox(parent), record_(record) {
        // Otherwise Return in the text field would add the typed text as a new row.
        setInsertPolicy(NoInsert);
        setPlaceholderText(QStringLiteral(" "));  // or the first row would select itself
    }

    // The cast holds because Combo_RegisterClass puts a ComboState into the record, but only after
    // both constructors have run: neither of them may come here.
    ComboState& State() const { return static_cast<ComboState&>(*record_.control); }
    bool isOpen() const { return open_; }

    void showPopup() override {
        if (open_ || !count()) return;
        ComboState& state = State();
        // Plain rows follow the font at each opening. An owner's rows keep the height from
        // WM_CREATE or CB_SETITEMHEIGHT, and their delegate is made once, at the first opening.
        if (!state.owner.draws())
            state.model.item_height = fontMetrics().height() + 4;
        else if (!dynamic_cast<OwnerDelegate*>(view()->itemDelegate()))
            setItemDelegate(new OwnerDelegate(state.owner, state.model, this));
        constexpr int worth_no_scrolling = 12;  // a list that hides one or two of its rows misleads
        // The caller's height less the closed box is what is left for rows: 400 with a box of 24
        // and rows of 20 gives 376 / 20 = 18 rows, while 200 would give 8 and is raised to 12.
        setMaxVisibleItems(
            std::max((state.drop_height_ - height()) / state.model.item_height, worth_no_scrolling));
        // The list may be wider than its box, up to half the screen: a widest text of 200 asks for
        // 230.
        view()->setMinimumWidth(std::min(WidestRow() + 30, screen()->availableGeometry().width() / 2));
        // Told before Qt opens the list, so rows the owner adds now are shown. The row limit and
        // the width above are already settled, and CB_GETDROPPEDSTATE still answers 0.
        Control_Tell(record_.handle, CBN_DROPDOWN);
        open_ = true;
        QComboBox::showPopup();
    }
    void hidePopup() override {
        QComboBox::hidePopup();
        // Qt may call this for a list that is not open; the exchange gives one CBN_CLOSEUP for one
        // opening.
        if (std::exchange(open_, false)) Control_Tell(record_.handle, CBN_CLOSEUP);
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        if (!isEditable())
            Control_TakeColors(record_.handle, *this, isEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
        // The owner paints the closed box only when there is no edit, since an edit paints its own
        // text. With no current row the field stays empty.
        if (!State().owner.draws() || isEditable()) return QComboBox::paintEvent(event);
        QStylePainter painter(this);
        QStyleOptionComboBox option;
        initStyleOption(&option);
        option.editable = true;  // the owner paints on a field, not on a button
        painter.drawComplexControl(QStyle::CC_ComboBox, option);
        const QRect field =
            style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
        if (currentIndex() >= 0)
            State().owner.Draw(&painter, field, currentIndex(),
                               ODS_COMBOBOXEDIT | (hasFocus() && !open_ ? ODS_SELECTED | ODS_FOCUS : 0),
                               State().model.rows.data(currentIndex()));
    }
    // A page that scrolls under the mouse must not change what its boxes hold.
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
    // False tells Qt that there is no next widget, so Tab does not move Qt's focus from here.
    bool focusNextPrevChild(bool) override { return false; }

  private:
    int WidestRow() const {
        const ListRows& rows = State().model.rows;
        int widest = 0;
        // Measuring stops after 500 rows, so that a very long list still opens quickly; a wider
        // text further down does not count.
        for (int row = 0; row < std::min(rows.count(), 500); ++row)
            widest =
                std::max(widest, fontMetrics().horizontalAdvance(QString::fromStdU16String(rows[row].text)));
        return widest;
    }

    WindowRecord& record_;
    bool open_ = false;
};

// Stands before the edit's own procedure. Up, Down and F4, which is VK_F1 + 3, go to the box, with
// or without Alt for the arrows, because they concern the rows; everything else stays with the
// edit.
LResult ComboEdit_WndProc(Window edit, unsigned message, WParam wParam, LParam lParam) {
    static const WindowProc base = Class_Find(Label(Name::EditClass))->description.procedure;
    const bool opens = (message == WM_SYSKEYDOWN && (wParam == VK_DOWN || wParam == VK_UP)) ||
                       (message == WM_KEYDOWN && wParam == VK_F1 + 3);
    if (opens || (message == WM_KEYDOWN && (wParam == VK_DOWN || wParam == VK_UP)))
        return Window_SendMessage(Window_Parent(edit), message, wParam, lParam);
    return base(edit, message, wParam, lParam);
}

ComboState::ComboState(WindowRecord& record, ComboWidget* widget)
    : owner(record, ODT_COMBOBOX, record.style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)),
      record_(record),
      widget_(widget) {
    widget->setModel(&model);
    // Qt emits activated only for a choice of the user, not for setCurrentIndex, so CB_SETCURSEL
    // sends no CBN_SELCHANGE.
    QObject::connect(widget, &QComboBox::activated, widget, [this](int row) { Picked(row); });
    if (!hasEdit()) return;
    QLineEdit* line = LineEdit_Make(widget);
    widget->setLineEdit(line);
    // Qt's default completer would add letters to the text that nobody typed.
    widget->setCompleter(nullptr);
    QObject::disconnect(line, &QLineEdit::editingFinished, widget, nullptr);  // it would pick a row by itself
}

// After row 2 was picked and a letter typed, Qt's index is still 2, but the box answers CB_ERR, as
// its text belongs to no row.
int ComboState::Selected() const { return typed_ ? CB_ERR : widget_->currentIndex(); }

// Takes -1 for no row, which also empties the edit; any other row must exist, as it is not checked
// here. The flag is cleared last, so that it ends up false even if writing the text reports a
// change.
void ComboState::Select(int row) {
    CallQt([&] { widget_->setCurrentIndex(row); });
    if (edit_)
        Window_SetText(edit_,
                       row < 0 ? std::u16string() : model.rows[row].text);  // whole, whatever its limit
    typed_ = false;
}

// The user picked a row, in the open list or with the arrow keys.
void ComboState::Picked(int row) {
    if (edit_) {
        Window_SetText(edit_, model.rows[row].text);
        Edit_SelectAll(edit_);
    }
    // Cleared before the owner is told, so that CB_GETCURSEL inside CBN_SELCHANGE answers the new
    // row.
    typed_ = false;
    Control_Tell(record_.handle, CBN_SELCHANGE);
}

// An arrow key after some letters picks the first row that begins with them.
bool ComboState::PickTyped() {
    const std::u16string text = typed_ ? Window_GetText(edit_) : std::u16string();
    const int row = model.rows.find(-1, text, false);
    if (row < 0) return false;
    CallQt([&] { widget_->setCurrentIndex(row); });
    if (model.rows[row].text == text) return false;  // it stands there already: on to the next
    Picked(row);
    return true;
}

// ---- rows ----

int ComboState::Add(LParam content) {
    // Sorting needs texts to compare, so rows that hold only the owner's data are appended even
    // with CBS_SORT.
    if (!(record_.style & CBS_SORT) || !hasText()) return Insert(-1, content);
    const std::u16string& text = *FromParam<const std::u16string>(content);
    return Insert(
        model.rows.sortedPlace([&](const ListRow& row) { return ListRows::compareTexts(row.text, text); }),
        content);
}

// With 3 rows, 0 to 3 are valid places, -1 means the end and 4 gives CB_ERR. The text is copied
// from the caller's string; without strings the parameter itself becomes the row's data.
int ComboState::Insert(int row, LParam content) {
    if (row == -1) row = model.rows.count();
    if (row < 0 || row > model.rows.count()) return CB_ERR;
    ListRow added =
        hasText() ? ListRow{.text = *FromParam<const std::u16string>(content)} : ListRow{.data = content};
    CallQt([&] { model.Insert(row, std::move(added)); });
    return row;
}

// ---- size: the height that callers give counts with the open list ----

int ComboState::ClosedHeight() const {
    // A font 16 high gives a box of 24. A height of 20 from CB_SETITEMHEIGHT takes precedence and
    // gives 20 + 8 - 2 = 26.
    return field_height_ ? field_height_ + ClosedMargin - 2 : widget_->fontMetrics().height() + ClosedMargin;
}

// Changes the caller's rectangle before it takes effect: a height of 200 is kept in drop_height_,
// and the box itself gets only ClosedHeight().
void ComboState::Place(Rect& place) {
    drop_height_ = place.height();
    place.bottom = place.top + ClosedHeight();
}

// ---- messages ----

LResult ComboState::FromEdit(int notification) {
    switch (notification) {
        case EN_SETFOCUS:
            Control_TakeName(record_.handle);
            widget_->lineEdit()->setAccessibleName(widget_->accessibleName());
            Control_Tell(record_.handle, CBN_SETFOCUS);
            break;
        case EN_KILLFOCUS: Control_Tell(record_.handle, CBN_KILLFOCUS); break;
        case EN_UPDATE:
            // Set before the owner hears of it, so that CB_GETCURSEL already answers CB_ERR there.
            typed_ = true;
            Control_Tell(record_.handle, CBN_EDITUPDATE);
            break;
        case EN_CHANGE: Control_Tell(record_.handle, CBN_EDITCHANGE); break;
    }
    return 0;
}

std::optional<LResult> ComboState::AnswerAboutRows(unsigned message, WParam wParam, LParam lParam) {
    ListRows& rows = model.rows;
    const int row = static_cast<int>(wParam);
    // A function, so that lParam is read as a string only for the messages that carry one.
    const auto text = [&]() -> std::u16string_view { return *FromParam<const std::u16string>(lParam); };
    switch (message) {
        case CB_ADDSTRING: return Add(lParam);
        case CB_DELETESTRING:
            if (!rows.has(row)) return CB_ERR;
            // The owner is told while the row still exists. A current row is then deselected
            // before it goes, or Qt would move on to a neighbour by itself.
            owner.TellDeleted(row, rows[row].data);
            if (row == widget_->currentIndex()) Select(-1);
            CallQt([&] { model.Erase(row); });
            return rows.count();
        case CB_RESETCONTENT:
            owner.TellAllDeleted(model.rows);
            Select(-1);
            CallQt([&] { model.Clear(); });
            return 0;
        case CB_GETCOUNT: return rows.count();
        case CB_GETLBTEXT:
            if (!rows.has(row)) return CB_ERR;
            if (!hasText())
                *FromParam<LParam>(lParam) = rows[row].data;
            else
                *FromParam<std::u16string>(lParam) = rows[row].text;
            // The answer is the length in UTF-16 units or, for rows without strings, the size of
            // the data written.
            return hasText() ? static_cast<LResult>(rows[row].text.size())
                             : static_cast<LResult>(sizeof(LParam));
        case CB_GETITEMDATA: return rows.has(row) ? rows[row].data : CB_ERR;
        case CB_SETITEMDATA:
            if (!rows.has(row)) return CB_ERR;
            rows[row].data = lParam;
            return 0;
        case CB_FINDSTRING: return rows.find(row, text(), false);
        case CB_FINDSTRINGEXACT: return rows.find(row, text(), true);
        case CB_GETCURSEL: return Selected();
        // A row that does not exist, -1 included, clears the selection and answers CB_ERR.
        case CB_SETCURSEL: Select(rows.has(row) ? row : -1); return rows.has(row) ? row : CB_ERR;
    }
    return std::nullopt;
}

std::optional<LResult> ComboState::AnswerAboutText(unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case CB_LIMITTEXT: return Window_SendMessage(edit_, EM_LIMITTEXT, wParam);
        case CB_SETEDITSEL:
            // An end of 0xFFFF stands for -1, the end of the text: 0 and 0xFFFF select all of it.
            Edit_SetSel(edit_, LoWord(lParam), HiWord(lParam) == 0xFFFF ? -1 : HiWord(lParam));
            return 1;
        case WM_SETTEXT:
            // A text set from outside counts as typed, even if it equals that of a row. Without an
            // edit there is nowhere to put it.
            typed_ = edit_ != nullptr;
            return edit_ ? Window_SendMessage(edit_, message, wParam, lParam) : CB_ERR;
        case WM_GETTEXT:
        case WM_GETTEXTLENGTH: {
            if (edit_) return Window_SendMessage(edit_, message, wParam, lParam);
            std::u16string shown = Selected() >= 0 ? model.rows[Selected()].text : std::u16string();
            // wParam is the most units to hand over, and a negative one sets no limit. For
            // "Monday" and 3 the caller gets "Mon" and the answer 3; WM_GETTEXTLENGTH still
            // answers 6.
            if (message == WM_GETTEXT && wParam >= 0 && shown.size() > static_cast<std::size_t>(wParam))
                shown.resize(wParam);
            if (message == WM_GETTEXT) *FromParam<std::u16string>(lParam) = shown;
            return static_cast<LResult>(shown.size());
        }
        case WM_CUT:
        case WM_COPY:
        case WM_PASTE:
        case WM_CLEAR:
        case WM_UNDO: return Window_SendMessage(edit_, message);
    }
    return std::nullopt;
}

LResult ComboState::Handle(unsigned message, WParam wParam, LParam lParam) {
    if (const auto answer = AnswerAboutRows(message, wParam, lParam)) return *answer;
    if (const auto answer = AnswerAboutText(message, wParam, lParam)) return *answer;
    const int row = static_cast<int>(wParam);
    switch (message) {
        case CB_SHOWDROPDOWN: CallQt([&] { wParam ? widget_->showPopup() : widget_->hidePopup(); }); return 1;
        case CB_GETDROPPEDSTATE: return widget_->isOpen();
        case CB_GETITEMHEIGHT:
            // A row of -1 asks for the closed field, and so does any row of a box that its owner
            // does not draw.
            return row >= 0 && owner.draws() ? model.item_height
                   : field_height_           ? field_height_
                                             : widget_->fontMetrics().height();
        case CB_SETITEMHEIGHT:
            if (lParam < 1) return CB_ERR;
            if (row >= 0) {
                model.item_height = static_cast<int>(lParam);
                return 0;
            }
            field_height_ = static_cast<int>(lParam);
            // Placed again with the full height, because Place takes what it gets for the height
            // with the list: the closed height would overwrite drop_height_.
            Window_Move(record_.handle, record_.place.left, record_.place.top, record_.place.width(),
                        drop_height_);
            return 0;

        case WM_CREATE:
            if (owner.draws()) model.item_height = owner.Measure(-1, 0, widget_->fontMetrics().height());
            if (hasEdit()) {
                // The line edit becomes a window of its own. Its record must exist before the
                // edit's state is attached, and the new procedure comes last, over the one of its
                // class.
                edit_ = Control_Adopt(record_.handle, widget_->lineEdit(), Label(Name::EditClass), EditId);
                LineEdit_Attach(*Window_Record(edit_), widget_->lineEdit());
                State_Of<EditField>(edit_)->typed_only = true;
                Window_SetProcedure(edit_, ComboEdit_WndProc);
            }
            return 0;
        case WM_DESTROY: owner.TellAllDeleted(model.rows); break;
        case WM_WINDOWPOSCHANGING: Place(*FromParam<Rect>(lParam)); return 0;
        case WM_SETFONT:
            // The font goes to the widget first, as ClosedHeight() measures it. A box not yet
            // placed has no height to repeat.
            Control_DefProc(record_.handle, message, wParam, lParam);
            if (drop_height_)
                Window_Move(record_.handle, record_.place.left, record_.place.top, record_.place.width(),
                            drop_height_);
            return 0;
        case WM_COMMAND: return reinterpret_cast<Window>(lParam) == edit_ ? FromEdit(HiWord(wParam)) : 0;
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORSTATIC:  // of the text field: the parent knows only the box
            return Window_SendMessage(Window_Parent(record_.handle), message, wParam,
                                      reinterpret_cast<LParam>(record_.handle));

        // DLGC_HASSETSEL makes a dialog select the text with EM_SETSEL when the focus arrives; the
        // case below passes that on to the edit.
        case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS | (edit_ ? DLGC_HASSETSEL : 0);
        case EM_SETSEL: return Window_SendMessage(edit_, message, wParam, lParam);
        case WM_SETFOCUS:
            // With an edit, CBN_SETFOCUS comes from FromEdit once the edit has the focus; telling
            // it here too would double it. The same goes for CBN_KILLFOCUS below.
            if (edit_) {
                Focus_Set(edit_);
            } else {
                Control_TakeName(record_.handle);
                Control_Tell(record_.handle, CBN_SETFOCUS);
            }
            return 0;
        case WM_KILLFOCUS:
            Control_DefProc(record_.handle, message, wParam, lParam);
            if (!edit_) Control_Tell(record_.handle, CBN_KILLFOCUS);
            return 0;
        case WM_SYSKEYDOWN:
            if (wParam == VK_DOWN || wParam == VK_UP) return Handle(CB_SHOWDROPDOWN, !widget_->isOpen(), 0);
            break;
        case WM_KEYDOWN:
            if ((wParam == VK_DOWN || wParam == VK_UP) && PickTyped()) return 0;
            break;
    }
    return Control_DefProc(record_.handle, message, wParam, lParam);
}

LResult Combo_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const WindowRecord* record = Window_Record(window);
    if (!record || !record->control) return Control_DefProc(window, message, wParam, lParam);
    // A copy that keeps the state alive until Handle returns, even if the owner destroys the box
    // while it is being told something.
    const std::shared_ptr<ControlState> state = record->control;
    return Control_Collect(window,
                           [&] { return static_cast<ComboState&>(*state).Handle(message, wParam, lParam); });
}

}  // namespace

void Combo_RegisterClass() {
    Control_RegisterClass({.name = Label(Name::ComboBoxClass), .procedure = Combo_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              auto* widget = new ComboWidget(record, parent);
                              record.control = std::make_shared<ComboState>(record, widget);
                              return widget;
                          });
}
