/*
 * Presents the rows of a list to Qt as a model and carries owner-draw traffic to the parent
 * window. The model's changes run between Qt's begin and end calls, so that views adjust their
 * indexes in step with the stored rows. Where the owner draws, the delegate turns Qt's paint call
 * into WM_DRAWITEM; measuring and deletion reach the parent as messages too.
 */
#include "platform/ui/internal/list_model.h"

#include <QPainter>
#include <algorithm>

#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/painting.h"

// ---- rows ----

int ListModel::rowCount(const QModelIndex& parent) const { return parent.isValid() ? 0 : rows.count(); }

QVariant ListModel::data(const QModelIndex& index, int role) const {
    const int row = index.row();
    if (!rows.has(row)) return {};
    if (role == Qt::DisplayRole || role == Qt::EditRole) {
        QString text;
        CalledByQt([&] { text = QString::fromStdU16String(rows.text(row)); });
        return text;
    }
    // A row's own height wins, and 0 falls back to item_height. When both are 0 no hint is given,
    // which leaves the size to the delegate.
    const int height = rows.height(row) ? rows.height(row) : item_height;
    return role == Qt::SizeHintRole && height ? QSize(width, height) : QVariant();
}

void ListModel::Insert(int row, ListRow content) {
    beginInsertRows({}, row, row);
    rows.insert(row, std::move(content));
    endInsertRows();
}

void ListModel::Erase(int row) {
    beginRemoveRows({}, row, row);
    rows.erase(row);
    endRemoveRows();
}

void ListModel::Clear() {
    beginResetModel();
    rows.clear();
    endResetModel();
}

void ListModel::SetSource(VListRows source, std::function<LParam(int row)> data) {
    beginResetModel();
    rows.setSource(std::move(source), std::move(data));
    endResetModel();
}

void ListModel::Recount() {
    // Qt has to hear of the range before the stored count changes, so the source is asked here
    // without storing the answer. Growing from 5 to 8 announces rows 5 to 7, and shrinking from 8
    // to 5 removes the same three.
    const int before = rows.count(), now = rows.countAtSource();
    if (now > before) {
        beginInsertRows({}, before, now - 1);
        rows.recount();
        endInsertRows();
    } else if (now < before) {
        beginRemoveRows({}, now, before - 1);
        rows.recount();
        endRemoveRows();
    }
}

// ---- their owner ----

int RowOwner::Measure(int row, LParam data, int height) const {
    // `height` is what remains if the parent doesn't write another one into the item.
    MeasureItem item{type_, control_.id, row, control_.place.width(), height, data};
    Window_SendMessage(Window_Parent(control_.handle), WM_MEASUREITEM, item.id, AsParam(&item));
    return std::max(item.height, 1);
}

void RowOwner::TellDeleted(int row, LParam data) const {
    DeleteItem item{type_, control_.id, row, control_.handle, data};
    if (draws_) Window_SendMessage(Window_Parent(control_.handle), WM_DELETEITEM, item.id, AsParam(&item));
}

void RowOwner::TellAllDeleted(const ListRows& rows) const {
    // Reads each row's data, so it has to run before the rows are cleared. Rows of a source are
    // not reported.
    for (int row = rows.count() - 1; draws_ && !rows.hasSource() && row >= 0; --row)
        TellDeleted(row, rows.data(row));
}

void RowOwner::Draw(QPainter* painter, const QRect& place, int row, int state, LParam data) const {
    CalledByQt([&] {
        const PainterDevice device(painter, type_ == ODT_LISTBOX ? control_.handle : nullptr);
        const bool selected = state & ODS_SELECTED, enabled = Window_IsEnabled(control_.handle);
        DC32_SelectFont(device,
                        control_.font ? reinterpret_cast<Font>(control_.font) : Font32_Stock(SYSTEM_FONT));
        // Disabled outranks selected: such a row gets grey text on the plain window colour. All
        // this is set before the message, so that a parent that merely writes text gets fitting
        // colours.
        DC_SetTextColor(device, GetSysColor(!enabled   ? COLOR_GRAYTEXT
                                            : selected ? COLOR_HIGHLIGHTTEXT
                                                       : COLOR_WINDOWTEXT));
        DC_SetBkColor(device, GetSysColor(selected && enabled ? COLOR_HIGHLIGHT : COLOR_WINDOW));
        DC_SetBkMode(device, TRANSPARENT);
        DC_IntersectClipRect(device, FromQt(place));
        DrawItem item{
            type_,  control_.id,   row, ODA_DRAWENTIRE, state | (enabled ? 0 : ODS_DISABLED), control_.handle,
            device, FromQt(place), data};
        Window_SendMessage(Window_Parent(control_.handle), WM_DRAWITEM, item.id, AsParam(&item));
    });
}

void OwnerDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const {
    const int state = (option.state & QStyle::State_Selected ? ODS_SELECTED : 0) |
                      (option.state & QStyle::State_HasFocus ? ODS_FOCUS : 0);
    owner_.Draw(painter, option.rect, index.row(), state, model_.rows.data(index.row()));
}
