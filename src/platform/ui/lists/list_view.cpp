// The list view of a LISTBOX: its frame and colours, its rows, and how keys and clicks move in it.

#include <QCoreApplication>
#include <QPaintEvent>
#include <QScrollBar>
#include <algorithm>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/internal/scripted_user.h"

namespace {

// 10'000 / 20 = 500: the thumb has a fixed size, because the number of items needn't be known.
constexpr int KeyedThumbSize = VListThumbRange / 20;
constexpr int kSideStep = 20;  // pixels

// Texts with tabs stand in columns.
class ColumnsDelegate : public QStyledItemDelegate {
  public:
    explicit ColumnsDelegate(ListView* view) : QStyledItemDelegate(view), view_(*view) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        QStyleOptionViewItem row = option;
        initStyleOption(&row, index);
        // Takes the text out of the option, so that the style draws the row without it and the
        // columns can follow on top.
        const QStringList parts = std::exchange(row.text, {}).split(u'\t');
        const QStyle& style = *view_.style();
        style.drawControl(QStyle::CE_ItemViewItem, &row, painter, &view_);
        const QPalette::ColorRole role =
            row.state & QStyle::State_Selected ? QPalette::HighlightedText : QPalette::Text;
        const int margin = style.pixelMetric(QStyle::PM_FocusFrameHMargin, &row, &view_) + 1;
        QRect place = row.rect.adjusted(margin, 0, -margin, 0);
        for (const QString& part : parts) {
            // Compared by address, so that an earlier column with the same text isn't taken for
            // the last one.
            const bool last = &part == &parts.back();
            style.drawItemText(painter, place, Qt::AlignVCenter | Qt::TextSingleLine, row.palette,
                               row.state & QStyle::State_Enabled,
                               last ? row.fontMetrics.elidedText(part, Qt::ElideRight, place.width()) : part,
                               role);
            Ui_ScriptedUser().OnTextDrawn(view_.handle(), place,
                                          {QStringView(part).utf16(), static_cast<std::size_t>(part.size())},
                                          nullptr);
            // Stops count from the left edge of the row, not of the view, so the end of the text
            // is converted to that and the stop back again.
            const int end = place.left() + row.fontMetrics.horizontalAdvance(part) - row.rect.left();
            place.setLeft(row.rect.left() + NextStop(end, row.fontMetrics));
        }
    }

  private:
    // One stop stands for all its multiples.
    int NextStop(int from, const QFontMetrics& font) const {
        // The stops must ascend for this search. With stops 50 and 120 a text that ends at 60
        // continues at 120; behind the last stop the default of eight average characters takes
        // over. With the single stop 50 it continues at (60 / 50 + 1) * 50 = 100. A text that ends
        // exactly on a stop moves on to the next.
        const std::vector<int>& stops = view_.tab_stops;
        const auto next = std::ranges::upper_bound(stops, from);
        if (stops.size() > 1 && next != stops.end()) return *next;
        const int every = std::max(stops.size() == 1 ? stops[0] : font.averageCharWidth() * 8, 1);
        return (from / every + 1) * every;
    }

    const ListView& view_;
};

}  // namespace

ListView::ListView(WindowRecord& record, QWidget* parent) : QListView(parent), record_(record) {
    const unsigned style = record.style;
    setFrameStyle(style & WS_BORDER ? QFrame::Box | QFrame::Plain : int{QFrame::NoFrame});
    // LBS_EXTENDEDSEL wins when both styles are set.
    setSelectionMode(style & LBS_EXTENDEDSEL   ? ExtendedSelection
                     : style & LBS_MULTIPLESEL ? MultiSelection
                                               : SingleSelection);
    setVerticalScrollBarPolicy(style & WS_VSCROLL ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    setHorizontalScrollBarPolicy(style & WS_HSCROLL ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    horizontalScrollBar()->setSingleStep(kSideStep);  // Qt's own would be the widest row
    setEditTriggers(NoEditTriggers);
    // With uniform sizes Qt takes one row's size for all, which would be wrong where the owner
    // measures each row.
    setUniformItemSizes(!(style & LBS_OWNERDRAWVARIABLE));
    if (style & LBS_USETABSTOPS) setItemDelegate(new ColumnsDelegate(this));
}

int ListView::PageStep() const {
    // One row less than fits, so that a row of the old page stays in sight: 200 pixels with rows
    // of 20 give 9. The inner bound prevents a division by 0 or by a negative hint, the outer one
    // makes a page move at least one row.
    return std::max(viewport()->height() / std::max(sizeHintForRow(0), 1) - 1, 1);
}

void ListView::MoveFocus(int row) {
    // setCurrentIndex asks selectionCommand what to select; while this is set the answer is to
    // change nothing.
    keeps_selection_ = true;
    setCurrentIndex(model()->index(row, 0));
    keeps_selection_ = false;
}

void ListView::SettleSize() {
    // Qt holds back the resize event of a widget that isn't shown yet. Sending it now lays the
    // rows out for the present size, and the attribute is cleared first so that Qt doesn't deliver
    // it again.
    if (!testAttribute(Qt::WA_PendingResizeEvent)) return;
    setAttribute(Qt::WA_PendingResizeEvent, false);
    QResizeEvent event(size(), QSize());
    QCoreApplication::sendEvent(this, &event);
}

void ListView::updateGeometries() {
    if (!keyed) return QListView::updateGeometries();
    // By keys the model holds just the rows in view, so a range worked out from them would say
    // nothing about the whole list. The range is set before the value, because the bar clamps the
    // value to it.
    verticalScrollBar()->setRange(0, keyed->showsAll() ? 0 : VListThumbRange);
    verticalScrollBar()->setPageStep(KeyedThumbSize);
    verticalScrollBar()->setValue(keyed->thumb());
}

void ListView::scrollContentsBy(int dx, int dy) {
    // By keys the bar's value is a place in VListThumbRange and no distance in pixels, so it must
    // not shift the rows.
    if (keyed) dy = 0;
    Ui_ScriptedUser().OnTextMoved(record_.handle, viewport()->rect(), dx, dy);
    QListView::scrollContentsBy(dx, dy);
}

// The frame; the rows have a widget and a paint event of their own.
bool ListView::event(QEvent* event) {
    if (event->type() != QEvent::Paint) return QListView::event(event);
    if (frameShape() == NoFrame) return true;
    QPainter painter(this);
    Border_Paint(painter, rect(), Border_Color(palette(), hasFocus()));
    return true;
}

void ListView::paintEvent(QPaintEvent* event) {
    Control_TakeColors(record_.handle, *this, WM_CTLCOLORLISTBOX);
    // Texts in the part to be repainted are reported gone before the rows are drawn, since drawing
    // reports them afresh.
    for (const QRect& part : event->region()) Ui_ScriptedUser().OnTextGone(record_.handle, part);
    QListView::paintEvent(event);
}

QModelIndex ListView::moveCursor(CursorAction action, Qt::KeyboardModifiers) {
    // Stays at 0 for an empty list, so that the bounds of the clamp below are in order. Without a
    // current row `row` starts at -1, and a step down reaches row 0.
    const int last = std::max(model()->rowCount() - 1, 0);
    int row = currentIndex().row();
    switch (action) {
        case MoveUp:
        case MovePrevious: --row; break;
        case MoveDown:
        case MoveNext: ++row; break;
        case MovePageUp: row -= PageStep(); break;
        case MovePageDown: row += PageStep(); break;
        case MoveHome: row = 0; break;
        case MoveEnd: row = last; break;
        case MoveLeft:
        case MoveRight: break;
    }
    return model()->index(std::clamp(row, 0, last), 0);
}

QItemSelectionModel::SelectionFlags ListView::selectionCommand(const QModelIndex& index,
                                                               const QEvent* event) const {
    if (keeps_selection_) return QItemSelectionModel::NoUpdate;
    if (selectsMany()) return QListView::selectionCommand(index, event);
    // Where one row is selected, Ctrl doesn't take it away.
    return index.isValid() ? QItemSelectionModel::ClearAndSelect : QItemSelectionModel::NoUpdate;
}
