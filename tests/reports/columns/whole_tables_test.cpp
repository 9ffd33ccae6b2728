// Each report of columns about one large family: all its rows, and what each setting makes of them.

#include <map>

#include "reports/columns/report_rows.h"
#include "reports/known_family.h"
#include "tables/items/custom_sort.h"
#include "tables/items/item_list.h"

namespace {

using Lines = std::vector<std::string>;
using Settings = std::vector<std::pair<StyleKey, std::uint32_t>>;

// Collects its tables as text in one string, which each test compares with a kept text at its end.
// A table with the same rows as an earlier one is noted by a reference to that one, which shows at
// once the settings that change nothing.
struct WholeTables : KnownFamily {
    using Maker = ReportTable (*)(const ReportSource&);

    // The headings, and each row with | between its cells. Behind it stands whom a click on it selects, and
    // who is beside him.
    Lines Rows(Maker make, int style_index) const {
        const ReportTable table = make({db(), StyleOf(style_index), john});
        Lines lines(1 + table.rows->Count());
        for (std::size_t line = 0; line < lines.size(); ++line) {
            for (int column = 0; column < std::ssize(table.headings); ++column)
                lines[line] += (column ? "|" : "") +
                               ToUtf8(line ? table.rows->Cell(line - 1, column) : table.headings[column]);
            // A line break within a cell becomes a slash and its carriage return goes, so that a
            // row stays one line: an address of two lines reads "Main St./Norway".
            std::ranges::replace(lines[line], '\n', '/');
            std::erase(lines[line], '\r');
            // The headings stand for nobody, and line - 1 would wrap round to a huge row number.
            if (!line) continue;
            const RowPeople people = table.rows->People(line - 1);
            lines[line] += "  (" + std::to_string(people.individual) + (people.marriage ? ", married" : "") +
                           (people.partner ? " to " + std::to_string(people.partner) : "") + ")";
        }
        return lines;
    }
    void Note(const std::string& heading, const Lines& rows) {
        // The key is the whole table with its headings and people, so two tables are the same only
        // if all of that is. The heading noted is that of the first one, as try_emplace leaves an
        // entry that is there alone.
        const auto [like, is_new] = seen_.try_emplace(rows, heading);
        all += heading + (is_new ? "\n" : ": the same as " + like->second + "\n");
        if (!is_new) return;
        for (const std::string& row : rows) all += "  " + row + "\n";
    }
    void NoteTable(const std::string& name, Maker make, int style_index,
                   const std::vector<std::pair<std::string, Settings>>& variants) {
        // The table with its own settings comes first, so the variants can refer to it.
        Note(name, Rows(make, style_index));
        const RecordNo own = StyleOf(style_index);
        for (const auto& [heading, settings] : variants) {
            // Each variant starts from a new copy of the report's own style, so its settings reach
            // neither that style nor the next variant.
            Style_SetPermanent(db(), style_index, Style_CopyToFile(db(), own, db()));
            for (const auto& [key, value] : settings) Set(style_index, key, value);
            Note(name + ", " + heading, Rows(make, style_index));
        }
        // The own style takes its place again, so that later tables of this report start without
        // the last variant's settings.
        Style_SetPermanent(db(), style_index, own);
    }
    std::string all;

  private:
    std::map<Lines, std::string> seen_;  // the heading of the first table with those rows
};

TEST_F(WholeTables, ListTheRightPeopleInTheirOrder) {
    // Only these two are in the group, which the variant "of a couple" limits the reports to.
    for (const RecordNo person : {mary, john}) Group_AddMember(db(), GroupCommon, person);
    const Settings by_name_down = {{Opt::SortField, IND_NAME}, {Opt::SortAscending, 0}},
                   by_date = {{Opt::SortField, IND_DATE_0}, {Opt::SortAscending, 1}},
                   by_date_down = {{Opt::SortField, IND_DATE_0}, {Opt::SortAscending, 0}};
    for (const auto& [name, make, style] : {std::tuple("Medical", &Medical_Table, PermMedical),
                                            {"Address", Address_Table, PermAddress},
                                            {"Parentage", Parentage_Table, PermParent},
                                            {"Marriage", Marriage_Table, PermMarriage},
                                            {"Ordinances", LdsOrdinance_Table, PermLdsIndividual},
                                            {"Sealings", LdsSealing_Table, PermLdsMarriage},
                                            {"Alternate Facts", AlternateFacts_Table, PermAlternateFacts}})
        NoteTable(name, make, style,
                  {{"by name, downwards", by_name_down},
                   {"by date", by_date},
                   {"by date, downwards", by_date_down},
                   {"unsorted", {{Opt::SortField, 0}}},
                   {"of a couple", {{Opt::Group, GroupCommon}}}});
    ExpectAsKept("whole_tables", all);
}

TEST_F(WholeTables, TheCustomReportWritesAndSortsAsItsOptionsSay) {
    // Without a title on somebody, the variant with titles would have nothing to show.
    Ind_SetTitle(db(), john, u"Dr.");
    // The name is the first column, and the options of a column have its position in their key.
    constexpr StyleKey name = 1;
    NoteTable("Custom", Custom_Table, PermList,
              {{"first names first", {{Opt::NameFormat | name, NameFull}}},
               {"in capitals", {{Opt::NameFormat | name, NameUpperFull}}},
               {"with titles", {{Opt::NameFormat | name, NameFull}, {Opt::NameTitle | name, 1}}},
               {"with married names", {{Opt::MarriedNames | name, 1}}},
               {"by alternate names", {{Opt::UseAka | name, 1}}},
               {"with alternate names within", {{Opt::UseAka | name, 1}, {Opt::AkaPlace | name, 1}}}});
    const std::pair<const char*, CustomSort> orders[] = {
        {"by name, downwards", {{{IND_NAME, false}}}},
        {"by birth", {{{IND_DATE_0}}}},
        {"by birth, downwards", {{{IND_DATE_0, false}}}},
        {"by death, then name", {{{IND_DATE_1}, {IND_NAME}}}},
        {"by death, then name, downwards", {{{IND_DATE_1, false}, {IND_NAME, false}}}},
        {"by name, then birth", {{{IND_NAME}, {IND_DATE_0}}}},
        {"unsorted", {}}};
    for (const auto& [heading, order] : orders) {
        // The own style may be changed directly here, as each pass replaces the whole order; the
        // empty one at the end takes sorting away.
        Style_SetCustomSort(db(), StyleOf(PermList), order);
        Note("Custom, " + std::string(heading), Rows(Custom_Table, PermList));
    }
    ExpectAsKept("whole_custom_orders", all);
}

// Every column that is offered, as many at a time as the report takes.
TEST_F(WholeTables, TheCustomReportTellsEverything) {
    // What is told of a person comes from several tables, so it is gathered by record number.
    std::map<RecordNo, std::string> told;
    const ItemsOwner owner{db(), StyleOf(PermList), PermList};
    // Writes down the filled cells of the present columns and then removes those columns, which
    // makes room for the next ones. The table has to be built before that. Removing position 1
    // until nothing is left relies on the others moving up.
    const auto tell = [&] {
        const ReportTable table = Custom_Table({db(), owner.style});
        for (std::size_t row = 0; row < table.rows->Count(); ++row)
            for (int column = 0; column < std::ssize(table.headings); ++column)
                if (std::u16string cell = table.rows->Cell(row, column); !cell.empty()) {
                    std::ranges::replace(cell, u'\n', u'/');
                    std::erase(cell, u'\r');
                    // The person comes from the row and not from a name cell, as the name is only
                    // in one of the tables and further occurrences leave it blank.
                    told[table.rows->People(row).individual] +=
                        "  " + ToUtf8(table.headings[column]) + ": " + ToUtf8(cell) + "\n";
                }
        while (!Items_Chosen(owner).empty()) Style_RemoveSubIndex(db(), owner.style, 1);
    };
    // This first call is only there to remove the columns that a new style starts with; what it
    // told is thrown away.
    tell();
    told.clear();
    for (const FIELDCODE code : ItemsDlg_LoadAvailable(db(), PermList)) {
        // Items_Append gives the position of the new column, and the option is set for just that
        // one, so that each further occurrence is told too.
        Set(PermList, Opt::AllOccurrences | Items_Append(owner, code), 1);
        if (std::ssize(Items_Chosen(owner)) == Items_Limit(PermList)) tell();
    }
    // The last columns needn't reach the limit, so they are told here.
    tell();
    for (const auto& [person, lines] : told) all += std::to_string(person) + "\n" + lines;
    ExpectAsKept("whole_custom_report", all);
}

}  // namespace
