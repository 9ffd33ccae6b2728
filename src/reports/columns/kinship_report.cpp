// Everybody who is related to one person: a row for each way in which they are. Who has an alternate name is
// listed under that as well.

#include "model/fields/report_text.h"
#include "model/kin/kin_words.h"
#include "model/kin/relations.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "reports/columns/report_rows.h"
#include "storage/indexes/name_index.h"
#include "storage/styles/style.h"
#include "texts/reports.h"

namespace {

// The values are text numbers, so a column serves both to load its heading and to choose its cell.
// The order of the columns comes from the lists at the end, not from here.
enum Column {
    Name = Text::KinshipNameHeading,
    Relationship = Text::Relationship,
    CivilDegree = Text::CivilDegree,
    CanonDegree = Text::CanonDegree,
    BirthDate = Text::BirthDate
};  // the texts of their headings

RelationOptions OptionsOf(const ReportSource& source) {
    const auto value = [&](StyleKey key) {
        return static_cast<int>(Style_GetValue(source.file, source.style, key));
    };
    // While the limits are off each goes out as 0, whatever number the style keeps: 4 generations
    // of ancestors become 0. The dialog accepts nothing below 1, so 0 can't be a number chosen
    // there.
    const auto limit = [&](StyleKey key) { return value(Opt::LimitKinship) ? value(key) : 0; };
    return {.ancestors = limit(Opt::AncestorGenerations),
            .descendants = limit(Opt::DescendantGenerations),
            .cousins = limit(Opt::CousinDegree),
            .natural_only = value(Opt::NaturalOnly) != 0,
            .closest_only = value(Opt::ClosestOnly) != 0};
}

// Does all its searching in the constructor and keeps one row for each relation found; the texts
// are made in Cell. It also notes the row at which each entry of the marked list starts.
class KinshipRows : public RptRows {
  public:
    KinshipRows(const ReportSource& source, std::vector<Column> columns)
        : file_(source.file), root_(source.root), columns_(std::move(columns)) {
        // The old list goes even when there is no root. The table then has no rows and
        // first_rows() is empty.
        NameNdx_FreeMarkedList(file_);
        if (!root_) return;
        const Relations relations = Kin_BuildRelations(source.file, root_, OptionsOf(source));
        // Built after the relations. The rows follow this list entry by entry, so its order is
        // that of the report.
        const std::uint32_t count = NameNdx_BuildMarkedList(file_);
        for (std::uint32_t i = 0; i < count; ++i)
            AddRows(relations, NameNdx_GetAt(file_, i, IndList::Marked));
    }

    // For each entry of the marked list.
    const std::vector<std::size_t>& first_rows() const { return first_rows_; }

    std::size_t Count() const override { return rows_.size(); }
    RowPeople People(std::size_t row) const override { return {rows_[row].relation.individual}; }

    std::u16string Cell(std::size_t row, int column) const override {
        const auto& [relation, first, by_aka] = rows_[row];
        const bool blood = relation.kind == RelationKind::Blood;
        switch (columns_[column]) {
            // Name and birth stand only in the first row of an entry; its further relations follow
            // beneath with both left blank.
            case Name: return first ? Rec_IndName(file_, relation.individual, NameSurnameFirst, by_aka) : u"";
            case BirthDate: return first ? Field_FormatAll(file_, {relation.individual}, IND_DATE_0) : u"";
            case Relationship: return RelText_Phrase(file_, root_, relation);
            // The civil degree adds the steps up and down, the canon degree takes the longer side.
            // First cousins, 2 up and 2 down, get 4 and 2; with 2 up and 1 down it is 3 and 2.
            // Only blood relations have degrees.
            case CivilDegree: return blood ? RelText_RomanNumeral(relation.up + relation.down) : u"";
            case CanonDegree:
                return blood ? ToUtf16(std::to_string(std::max(relation.up, relation.down))) : u"";
        }
        return {};
    }

  private:
    struct Row {
        // Held by value, because the Relations it is taken from last only as long as the
        // constructor.
        Relation relation;
        bool first;  // of its name
        bool by_aka;
    };

    void AddRows(const Relations& relations, const IndEntry& name) {
        // Noted before any row is added. An entry with three relations that starts at row 5 takes
        // rows 5 to 7, of which only row 5 is `first`, and the next entry starts at 8. An entry
        // for which nothing is found still gets its place here, with the same start as the next.
        first_rows_.push_back(rows_.size());
        for (const Relation& relation : Kin_FindRelation(relations, name.individual))
            rows_.push_back({relation, rows_.size() == first_rows_.back(), name.variant != 0});
    }

    const FamilyFile& file_;
    const RecordNo root_;
    const std::vector<Column> columns_;
    std::vector<Row> rows_;
    std::vector<std::size_t> first_rows_;
};

ReportTable TableOf(const ReportSource& source, const std::vector<Column>& columns) {
    auto rows = std::make_unique<KinshipRows>(source, columns);
    // The first rows must be read before `rows` is moved into the table and becomes null.
    ReportTable table{.relatives = rows->first_rows()};
    table.rows = std::move(rows);
    const std::u16string root = Rec_IndName(source.file, source.root, NameWithoutSuffix);
    // The headings are patterns into which the root person's name is put.
    for (const Column column : columns) table.headings.push_back(Text_Format(String_Load(column), {root}));
    return table;
}

}  // namespace

// Both reports list the same relations and differ only in their columns: this one shows the
// degrees, the other the birth date.
ReportTable Kinship_Table(const ReportSource& source) {
    return TableOf(source, {Name, Relationship, CivilDegree, CanonDegree});
}
ReportTable Relationship_Table(const ReportSource& source) {
    return TableOf(source, {Name, BirthDate, Relationship});
}
