// List boxes for screen readers: a list with its rows.

#include <QAccessibleWidget>
#include <map>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/windows/input.h"

namespace {

// Null stands for "no window", both for a null widget and for one without a record. The callers
// below pass it on unchecked.
Window WindowOf(const QWidget* widget) {
    const WindowRecord* record = widget ? Widget_Record(widget) : nullptr;
    return record ? record->handle : nullptr;
}

// Asks the list each time, so it need not hear of changes.
class RowAccess : public QAccessibleInterface {
  public:
    RowAccess(QWidget* list, int row) : list_(list), row_(row) {}

    // The list may have shrunk since this row was handed out: row 7 of a list that is down to 5
    // rows reports itself invalid.
    bool isValid() const override { return row_ < ListBox_Count(WindowOf(list_)); }
    QObject* object() const override { return nullptr; }
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(list_); }
    QAccessibleInterface* child(int) const override { return nullptr; }
    QAccessibleInterface* childAt(int, int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface*) const override { return -1; }
    QAccessible::Role role() const override { return QAccessible::ListItem; }
    void setText(QAccessible::Text, const QString&) override {}

    QString text(QAccessible::Text kind) const override {
        const Window list = WindowOf(list_);
        const unsigned style = Window_Style(list);
        // An owner-drawn list without LBS_HASSTRINGS keeps no strings for its rows, so such a row
        // gets an empty name.
        const bool has_text =
            !(style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE)) || style & LBS_HASSTRINGS;
        return kind == QAccessible::Name && has_text ? QString::fromStdU16String(ListBox_GetText(list, row_))
                                                     : QString();
    }
    QRect rect() const override {
        Rect place;
        Window_SendMessage(WindowOf(list_), LB_GETITEMRECT, row_, AsParam(&place));
        // The message answers in the list's own coordinates, but Qt wants screen ones. With the
        // list at (200, 100), a row at (0, 32) lies at (200, 132).
        return list_ ? ToQt(place).translated(list_->mapToGlobal(QPoint())) : QRect();
    }
    QAccessible::State state() const override {
        const Window list = WindowOf(list_);
        QAccessible::State state;
        state.selectable = state.focusable = true;
        // LB_GETSEL answers with a negative number for a row that doesn't exist, so a plain test
        // for nonzero would call it selected.
        state.selected = Window_SendMessage(list, LB_GETSEL, row_) > 0;
        state.focused = Focus_Get() == list && Window_SendMessage(list, LB_GETCARETINDEX) == row_;
        return state;
    }

  private:
    // Turns null when the widget is destroyed, which a row can outlive if somebody still holds it.
    const QPointer<QWidget> list_;
    const int row_;
};

class ListAccess : public QAccessibleWidget {
  public:
    explicit ListAccess(QWidget* list) : QAccessibleWidget(list, QAccessible::List) {}
    // Qt keeps registered interfaces until they are deleted by id. Without this the rows would
    // stay behind after their list.
    ~ListAccess() override {
        for (const auto& [row, id] : rows_) QAccessible::deleteAccessibleInterface(id);
    }

    int childCount() const override { return ListBox_Count(WindowOf(widget())); }
    QAccessibleInterface* child(int row) const override {
        if (row < 0 || row >= childCount()) return nullptr;
        // A row keeps the same object for as long as the list's interface lives, which
        // indexOfChild relies on when it compares pointers.
        const auto known = rows_.find(row);
        if (known != rows_.end()) return QAccessible::accessibleInterface(known->second);
        auto* made = new RowAccess(widget(), row);
        rows_[row] = QAccessible::registerAccessibleInterface(made);
        return made;
    }
    int indexOfChild(const QAccessibleInterface* child) const override {
        for (const auto& [row, id] : rows_)
            if (QAccessible::accessibleInterface(id) == child) return row;
        return -1;
    }
    // Without a caret row the index is negative, and child() turns that into null.
    QAccessibleInterface* focusChild() const override {
        return child(static_cast<int>(Window_SendMessage(WindowOf(widget()), LB_GETCARETINDEX)));
    }

  private:
    mutable std::map<int, QAccessible::Id> rows_;  // those that were asked for
};

QAccessibleInterface* Make(const QString&, QObject* object) {
    auto* widget = qobject_cast<QWidget*>(object);
    const WindowRecord* record = widget ? Widget_Record(widget) : nullptr;
    // The widget must be the one that the record itself names, not just one that leads to the
    // record. Null lets Qt try its other factories.
    const bool is_list =
        record && record->widget == widget && dynamic_cast<const ListBox*>(record->control.get());
    return is_list ? new ListAccess(widget) : nullptr;
}

}  // namespace

void ListBox::Say(int row) {
    if (!QAccessible::isActive() || Focus_Get() != window_ || !rows_.has(row)) return;
    QAccessibleEvent event(Widget_As<QWidget>(window_), QAccessible::Focus);
    // The event is the list's, and the child index is the row, which Qt resolves through
    // ListAccess::child.
    event.setChild(row);
    QAccessible::updateAccessibility(&event);
}

void ListBox_InstallAccess() { QAccessible::installFactory(Make); }
