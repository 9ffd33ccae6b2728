#pragma once
// The rows of list boxes and combo boxes.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/lists/virtual_list.h"

struct ListRow {
    std::u16string text;
    LParam data = 0;  // without strings, the row itself
    int height = 0;   // where each row has its own
};

class ListRows {
  public:
    ListRows() = default;
    ~ListRows() { clear(); }
    ListRows(const ListRows&) = delete;
    ListRows& operator=(const ListRows&) = delete;

    int count() const { return source_.text ? count_ : static_cast<int>(rows_.size()); }
    bool has(int row) const { return row >= 0 && row < count(); }
    std::u16string text(int row) const { return source_.text ? source_.text(row) : rows_[row]->text; }
    LParam data(int row) const {
        return source_data_ ? source_data_(row) : source_.text ? row : rows_[row]->data;
    }
    int height(int row) const { return source_.text ? 0 : rows_[row]->height; }

    // Rows of its own, which have all that a ListRow has.
    ListRow& operator[](int row) { return *rows_[row]; }
    const ListRow& operator[](int row) const { return *rows_[row]; }

    void insert(int row, ListRow content);
    void erase(int row);
    void clear();

    // Rows that stay with their owner: from now on there are no others.
    void setSource(VListRows source, std::function<LParam(int row)> data = {});
    bool hasSource() const { return source_.text != nullptr; }
    void recount() { count_ = countAtSource(); }
    int countAtSource() const;

    // Where a new row belongs: after all that do not come later. `compare` answers below 0 when the row comes
    // first.
    int sortedPlace(const std::function<int(const ListRow& row)>& compare) const;
    static int compareTexts(std::u16string_view a, std::u16string_view b);

    // The next row after `after`, round the end to the beginning, that begins with the text or is the text.
    // Case does not count. An empty text finds nothing. -1 none.
    int find(int after, std::u16string_view text, bool whole) const;

  private:
    VListRows source_;
    std::function<LParam(int row)> source_data_;  // without it a row's data is its number
    int count_ = 0;                               // of the owner's rows
    // Plain pointers: a row finds its place among 100,000 others five times faster.
    std::vector<ListRow*> rows_;
};
