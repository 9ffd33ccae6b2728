#pragma once
// The columns of a report that shows its style's items.

#include "model/fields/report_text.h"
#include "platform/base/dates/date.h"
#include "reports/columns/report_rows.h"

class ItemCells {
  public:
    struct Item {
        FIELDCODE code;
        FieldFormat format;
        bool all_occurrences;
    };

    explicit ItemCells(const ReportSource& source);
    // As on labels, where the second line of an address needs no item of its own.
    void AddSecondAddressLine();

    const std::vector<Item>& items() const { return items_; }
    std::vector<std::u16string> Headings() const;
    // Without a marriage, the individual's preferred one counts.
    std::u16string Text(FieldRow row, int column, int occurrence = 0) const;

  private:
    std::u16string Parents(RecordNo child, bool names) const;
    std::u16string NextAge(RecordNo individual) const;

    const FamilyFile& file_;
    const DateValue today_ = DateSystem();
    std::vector<Item> items_;
};

// One row for each of the people, or of the couples.
ReportTable ItemCells_Table(const ItemCells& cells, std::vector<RowPeople> rows);
