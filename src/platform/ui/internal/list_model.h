#pragma once
// What list boxes and combo boxes share: their rows for Qt's list view, and the owner who draws them.

#include <QAbstractListModel>
#include <QStyledItemDelegate>

#include "platform/ui/internal/list_rows.h"
#include "platform/ui/internal/widget.h"

class ListModel : public QAbstractListModel {
  public:
    ListRows rows;
    int item_height = 0;  // of a row that has none of its own; 0: as the desktop likes it
    int width = 1;        // of the widest row, where a list scrolls sideways

    int rowCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;

    void Insert(int row, ListRow content);
    void Erase(int row);
    void Clear();
    void SetSource(VListRows source, std::function<LParam(int row)> data = {});
    void Recount();  // the rows stay with their owner, who has more or less of them now
};

// The window round a control with rows, as far as it measures and draws them itself.
class RowOwner {
  public:
    RowOwner(const WindowRecord& control, int type, bool draws)  // ODT_...
        : control_(control), type_(type), draws_(draws) {}

    bool draws() const { return draws_; }
    int Measure(int row, LParam data, int height) const;
    void TellDeleted(int row, LParam data) const;
    void TellAllDeleted(const ListRows& rows) const;
    void Draw(QPainter* painter, const QRect& place, int row, int state, LParam data) const;

  private:
    const WindowRecord& control_;
    const int type_;
    const bool draws_;
};

class OwnerDelegate : public QStyledItemDelegate {
  public:
    OwnerDelegate(const RowOwner& owner, const ListModel& model, QObject* parent)
        : QStyledItemDelegate(parent), owner_(owner), model_(model) {}
    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;

  private:
    const RowOwner& owner_;
    const ListModel& model_;
};
