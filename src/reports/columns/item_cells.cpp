/*
 * Turns the items of a style into columns and words their cells on demand. The constructor reads
 * the items and their formats once; Headings and Text both go by that list, so a column number
 * means the same item in each. Text answers a few codes with routines of its own and leaves the
 * others to Field_FormatAll. ItemCells_Table joins a copy of the cells to a list of people or
 * couples. Anything that changes the columns, such as AddSecondAddressLine, therefore has to come
 * before the headings are taken or a table is made.
 */
#include "reports/columns/item_cells.h"

#include <algorithm>
#include <utility>

#include "model/fields/field_values.h"
#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "tables/items/item_list.h"

namespace {

// Has its own copy of the cells, but that copy still refers to the file, which must outlive the
// rows.
class ItemRows : public RptRows {
  public:
    ItemRows(ItemCells cells, std::vector<RowPeople> rows)
        : cells_(std::move(cells)), rows_(std::move(rows)) {}
    std::size_t Count() const override { return rows_.size(); }
    RowPeople People(std::size_t row) const override { return rows_[row]; }
    std::u16string Cell(std::size_t row, int column) const override {
        return cells_.Text({rows_[row].individual, rows_[row].marriage}, column);
    }

  private:
    const ItemCells cells_;
    const std::vector<RowPeople> rows_;
};

}  // namespace

ItemCells::ItemCells(const ReportSource& source) : file_(source.file) {
    const bool wraps = Style_GetValue(file_, source.style, Opt::FixedColumns) != 0;
    StyleKey line = 0;
    for (const FIELDCODE code : Style_EnumValues(file_, source.style)) {
        // Lines count from 1, in the order of the style's items, and are part of the keys under
        // which an item's own options are found. An item skipped here without counting would shift
        // the options of all that follow.
        ++line;
        NameOptions name = Style_GetNameOptions(file_, source.style, line);
        name.placeholder = code == IND_NAME;
        items_.push_back({code,
                          {.date_format = DBPrefsGetDateFormat(&file_),
                           .name = name,
                           .join = wraps ? Join::Lines : Join::Blanks},
                          Style_GetValue(file_, source.style, Opt::AllOccurrences | line) != 0});
    }
}

// Gives the new column the format and options of the first, and does nothing if there is no such
// item. Later columns move up by one: an item at 2, right after the street at 1, is then at 3.
void ItemCells::AddSecondAddressLine() {
    const auto first = std::ranges::find(items_, IND_STREET_1, &Item::code);
    if (first == items_.end()) return;
    // Copied before the insertion, which may move the items.
    Item second = *first;
    second.code = IND_STREET_2;
    items_.insert(first + 1, second);
}

std::vector<std::u16string> ItemCells::Headings() const {
    std::vector<std::u16string> headings;
    for (const Item& item : items_) headings.push_back(Field_GetCaption(&file_, item.code, Caption::Heading));
    return headings;
}

// A line for each parent: the name, or how the child is related.
std::u16string ItemCells::Parents(RecordNo child, bool names) const {
    std::u16string text;
    bool first = true;
    for (const ParentLink& link : Rec_GetParentLinks(file_, child))
        for (const auto& [parent, side] : {std::pair{Rec_GetHusband(file_, link.marriage), link.father},
                                           std::pair{Rec_GetWife(file_, link.marriage), link.mother}}) {
            if (!parent) continue;
            // A flag tells whether this is the first line, not an empty text: a first relation
            // without words must still keep its line, or the next would move up beside the wrong
            // parent.
            if (!std::exchange(first, false)) text += u"\r\n";
            text += names ? Rec_IndName(file_, parent, NameSurnameFirst)
                          : FldValue_Text(ValueTable::Parentage, side.parentage);
        }
    return text;
}

std::u16string ItemCells::NextAge(RecordNo individual) const {
    const DateValue birth = Ind_GetFactDate(file_, individual, IND_DATE_0);
    // One more than the years completed: after 49 years the answer is 50. The text stays empty
    // unless the birth is before today and the age is at most OldestAge.
    const int age = DateDeltaYears(birth, today_) + 1;
    return DateCompare(birth, today_) < 0 && age <= OldestAge ? Text_Format(u"%d", {age}) : u"";
}

// The column must be an index into items(). The codes in the switch are answered for the person as
// a whole and don't regard the occurrence.
std::u16string ItemCells::Text(FieldRow row, int column, int occurrence) const {
    const Item& item = items_[column];
    switch (item.code) {
        case IND_PARENTAGES_1: return Rec_ParentagesText(file_, row.individual);
        case IND_PARENT_MULTILINE: return Parents(row.individual, true);
        case IND_PRNTREL_MULTILINE: return Parents(row.individual, false);
        case IND_AGEATNEXTBDAY: return NextAge(row.individual);
    }
    // The row is a copy, so filling in the marriage doesn't reach the caller. It is looked up only
    // for fields of a marriage, and a marriage that was given is kept.
    if (!row.marriage && Field_GetClass(item.code) == FieldClass::Marriage)
        row.marriage = Rec_GetPrefMarriage(file_, row.individual);
    if (item.code == MRG_HUSBAND || item.code == MRG_WIFE) {
        // Someone without a marriage has neither a husband nor a wife to name.
        if (!row.marriage) return {};
        return Rec_IndName(file_,
                           (item.code == MRG_HUSBAND ? Rec_GetHusband : Rec_GetWife)(file_, row.marriage),
                           NameBriefSurnameFirst);
    }
    // The item's format is shared by all rows, so the occurrence is set in a copy.
    FieldFormat format = item.format;
    format.occurrence = occurrence;
    return Field_FormatAll(file_, row, item.code, format);
}

// The rows take a copy of the cells, so the caller's may go once the table is made.
ReportTable ItemCells_Table(const ItemCells& cells, std::vector<RowPeople> rows) {
    return {std::make_unique<ItemRows>(cells, std::move(rows)), cells.Headings()};
}
