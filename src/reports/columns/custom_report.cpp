// The custom report: the user's columns, in the user's order, with a row for each occurrence of a fact where
// he asked for them all.

#include <map>

#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "model/people/record_sort.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "reports/columns/item_cells.h"
#include "storage/styles/style.h"
#include "tables/items/custom_sort.h"

namespace {

// Takes the cheapest way to the order the style asks for: the stored order, one of the orders the
// file keeps ready, or a real sort on up to two keys. Group_People picks the group's people in
// each case, so who is listed doesn't depend on the sort.
std::vector<RecordNo> SortedPeople(const ReportSource& source, const ItemCells& cells) {
    FamilyFile& file = source.file;
    const GroupNo group = Style_GetValue(file, source.style, Opt::Group);
    const auto [first, second] = Style_GetCustomSort(file, source.style);
    // Without a first key a second one is not looked at.
    if (!first.code) return Group_People(file, group, GroupOrder::Stored);

    // Names are sorted as the first column of names writes them.
    const auto named = std::ranges::find(
        cells.items(), FieldType::Name, [](const ItemCells::Item& item) { return Field_GetType(item.code); });
    // With no name column, names are compared surname first.
    const NameOptions name =
        named == cells.items().end() ? NameOptions{NameSurnameFirst} : named->format.name;

    // The file has two orders ready.
    const bool as_indexed = !second.code || (second.code == IND_NAME && name.style == NameSurnameFirst);
    if (first.code == IND_NAME && as_indexed && !name.married)
        return Group_People(file, group, first.ascending ? GroupOrder::NameUp : GroupOrder::NameDown);
    // The ready birth order serves only when birth is the sole key; with a second key the people
    // must really be sorted.
    if (first.code == IND_DATE_0 && !second.code)
        return Group_People(file, group, first.ascending ? GroupOrder::BirthUp : GroupOrder::BirthDown);

    // One or two keys get here. Both carry the name options, so that a name key compares names as
    // their column shows them.
    std::vector<SortKey> keys;
    for (const CustomSortKey& key : {first, second})
        if (key.code) keys.push_back({key.code, key.ascending, name.style, name.married});
    // A key may be a field of a marriage, so each person enters the sort together with the
    // preferred one.
    std::vector<FieldRow> rows;
    for (const RecordNo person : Group_People(file, group, GroupOrder::NameUp))
        rows.push_back({person, Rec_GetPrefMarriage(file, person)});
    std::vector<RecordNo> people;
    // The sort answers positions in rows, not records, so each is looked up there.
    for (const std::size_t i : RecSort_Sort(file, rows, keys, true)) people.push_back(rows[i].individual);
    return people;
}

// Holds only who is in each row and which occurrence of each fact it shows; the texts are made
// when Cell is asked. The constructor must have grouped the columns into facts_ before the first
// Add, because each row takes up facts_.size() entries of occurrences_. It keeps a reference to
// the file, which has to outlive the rows.
class CustomRows : public RptRows {
  public:
    CustomRows(const FamilyFile& file, ItemCells cells) : file_(file), cells_(std::move(cells)) {
        // Date, place and sources of one fact go through its occurrences together.
        std::map<FIELDCODE, int> by_fact;
        // Reads the member, as the parameter has been moved from. With a name in column 0 and the
        // date and place of one fact, all occurrences, in 1 and 2, fact_of_column_ becomes {-1, 0,
        // 0} and facts_ {{1, 2}}.
        for (const ItemCells::Item& item : cells_.items()) {
            const auto column = static_cast<int>(fact_of_column_.size());
            if (!item.all_occurrences) {
                fact_of_column_.push_back(kSingle);
                continue;
            }
            const auto [fact, is_new] =
                by_fact.try_emplace(Field_FactPart(item.code, FactDate), static_cast<int>(facts_.size()));
            if (is_new) facts_.emplace_back();
            facts_[fact->second].push_back(column);
            fact_of_column_.push_back(fact->second);
        }
    }

    // Gives the person as many rows as the fact with the most occurrences to show, and at least
    // one. With three for one fact and one for another, three rows and six entries are added; the
    // second fact has index -1 in the last two rows.
    void Add(RecordNo person) {
        std::vector<std::vector<Occurrence>> shown;
        std::size_t count = 1;
        for (const std::vector<int>& columns : facts_)
            count = std::max(count, shown.emplace_back(OccurrencesOf(person, columns)).size());
        for (std::size_t i = 0; i < count; ++i) {
            rows_.push_back({person, i == 0});
            for (const std::vector<Occurrence>& of_fact : shown)
                occurrences_.push_back(i < of_fact.size() ? of_fact[i] : Occurrence());
        }
    }

    std::size_t Count() const override { return rows_.size(); }
    RowPeople People(std::size_t row) const override { return {rows_[row].person}; }

    std::u16string Cell(std::size_t row, int column) const override {
        const FieldRow person{rows_[row].person};
        const int fact = fact_of_column_[column];
        // A column of single values is filled in the person's first row only, so that it isn't
        // repeated beside further occurrences.
        if (fact == kSingle) return rows_[row].first ? cells_.Text(person, column) : u"";
        // The entries lie row by row: with two facts, fact 1 of row 2 is entry 2 * 2 + 1 = 5.
        const Occurrence occurrence = occurrences_[row * facts_.size() + fact];
        if (occurrence.index < 0) return {};
        const std::u16string text = cells_.Text(person, column, occurrence.index);
        return occurrence.numbered ? Text_Sentence(u"%d: %s", {occurrence.index + 1, text}) : text;
    }

  private:
    static constexpr int kSingle = -1;
    struct Row {
        RecordNo person;
        bool first;
    };
    struct Occurrence {
        int index = -1;  // none is left for this row
        bool numbered = false;
    };

    // Those of which any of the columns has something to say.
    std::vector<Occurrence> OccurrencesOf(RecordNo person, const std::vector<int>& columns) const {
        // Field_FactCount is called directly here, without ItemCells::Text to fill in the
        // preferred marriage, so the row has to bring it.
        const FieldRow row{person, Rec_GetPrefMarriage(file_, person)};
        // The columns of a group belong to one fact, so the first can count for them all. A group
        // is never empty: it gets a column as soon as it is made.
        const int count = Field_FactCount(file_, row, cells_.items()[columns.front()].code);
        // A fact found once or not at all is shown without a number.
        if (count <= 1) return {{0, false}};
        std::vector<Occurrence> found;
        // Keeps the index in the file, so numbers may skip: if only occurrences 0 and 2 have text,
        // the rows say 1 and 3. The result can be empty; Add then leaves the fact's cells blank.
        for (int i = 0; i < count; ++i)
            if (std::ranges::any_of(columns,
                                    [&](int column) { return !cells_.Text(row, column, i).empty(); }))
                found.push_back({i, true});
        return found;
    }

    const FamilyFile& file_;
    const ItemCells cells_;
    std::vector<std::vector<int>> facts_;  // those that show all occurrences, each with its columns
    std::vector<int> fact_of_column_;
    std::vector<Row> rows_;
    std::vector<Occurrence> occurrences_;  // for each row, one for each of facts_
};

}  // namespace

// The rows get their own copy of the cells, which leaves this one intact for the headings. People
// are added in sorted order, and that is the order of the rows.
ReportTable Custom_Table(const ReportSource& source) {
    const ItemCells cells(source);
    const std::vector<RecordNo> people = SortedPeople(source, cells);
    auto rows = std::make_unique<CustomRows>(source.file, cells);
    for (std::size_t i = 0; i < people.size(); ++i) {
        RowLayout_Progress(i, people.size());
        rows->Add(people[i]);
    }
    return {std::move(rows), cells.Headings()};
}
