// Every fact that somebody, or one of his marriages, has more than once: a row for each occurrence.

#include "model/facts/facts.h"
#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "reports/columns/item_cells.h"
#include "reports/document/recorded_facts.h"
#include "texts/reports.h"

namespace {

// In the order of the headings in AlternateFacts_Table; Cell is asked by these numbers.
enum Columns { NameColumn, FactColumn, ValueColumn };

// Puts the separator in only when there is text on both sides: "1850" and an empty text give
// "1850" without a trailing "; ".
std::u16string Joined(const std::u16string& first, std::u16string_view between,
                      const std::u16string& second) {
    return first.empty() || second.empty() ? first + second : first + std::u16string(between) + second;
}

// The constructor settles which rows there are, while Cell composes their texts anew at each call.
// The file is held by reference and must outlive the rows.
class AlternateRows : public RptRows {
  public:
    explicit AlternateRows(const ReportSource& source)
        : file_(source.file), walk_(source.file, FactOrder::ByCaption) {
        const ItemCells cells(source);
        // Names follow the style's first item; without items they keep the default set at the
        // member.
        if (!cells.items().empty()) name_style_ = cells.items().front().format.name.style;
        const std::vector<RecordNo> people = Style_IncludedPeople(source.file, source.style);
        for (std::size_t i = 0; i < people.size(); ++i) {
            RowLayout_Progress(i, people.size());
            Add({people[i]}, IndRef(people[i]));
            // A marriage follows the facts of the person it was reached from. When both partners
            // are included it is listed twice, each time with the other one as the spouse.
            for (const RecordNo marriage : Rec_GetMarriages(file_, people[i]))
                Add({people[i], marriage}, MrgRef(marriage));
        }
    }

    std::size_t Count() const override { return rows_.size(); }
    RowPeople People(std::size_t row) const override {
        return {rows_[row].whose.individual, rows_[row].whose.marriage};
    }

    std::u16string Cell(std::size_t index, int column) const override {
        const Row& row = rows_[index];
        if (column == ValueColumn) return Value(row);
        // Occurrences are counted from 0 in the row and from 1 in the caption.
        if (column == FactColumn)
            return Field_GetCaption(&file_, row.code, Caption::Name, row.whose.marriage,
                                    {row.occurrence + 1});
        // The spouse takes the line below the name, whichever row that belongs to.
        const auto is_high = [&](const Row& first) {
            return Value(first).find(u'\n') != std::u16string::npos;
        };
        // A first row with citations is two lines high and has space for the spouse under the
        // name. If it is one line high, the spouse goes into the name column of the second row
        // instead.
        if (row.position == 0)
            return Joined(Rec_IndName(file_, row.whose.individual, name_style_), u"\r\n",
                          row.whose.marriage && is_high(row) ? Spouse(row) : u"");
        // Position 1 means that the row before is position 0 of the same marriage, so index - 1 is
        // valid.
        return row.position == 1 && row.whose.marriage && !is_high(rows_[index - 1]) ? Spouse(row) : u"";
    }

  private:
    struct Row {
        FieldRow whose;
        FIELDCODE code;
        int occurrence;
        int position;  // among the rows of its person or marriage
    };

    // Positions run on through all repeated facts of one record: two births and two deaths get 0
    // to 3, so the name appears once. Facts that occur once are skipped and use up no position.
    void Add(FieldRow whose, RecordRef record) {
        if (!Fact_HasFieldRefs(file_, record)) return;
        int position = 0;
        for (const RecordedFact& fact : walk_.FactsOf(record))
            if (fact.count > 1) rows_.push_back({whose, fact.code, fact.occurrence, position++});
    }

    std::u16string Spouse(const Row& row) const {
        return String_Load(Text::WithSpouse) +
               Rec_IndName(file_, Rec_GetSpouse(file_, row.whose.individual, row.whose.marriage),
                           name_style_);
    }

    // Date and text share a line and the citations go below, as in "1850; Boston" with its sources
    // under it. Cell judges a row's height by that line break, so a change of layout here also
    // moves the spouse. Names are shown without a date.
    std::u16string Value(const Row& row) const {
        const auto part = [&](FactPart which) {
            return Field_FormatAll(file_, row.whose, Field_FactPart(row.code, which),
                                   {.occurrence = row.occurrence, .name = {.placeholder = true}});
        };
        return Joined(
            Joined(row.code == IND_NAME ? u"" : part(FactDate), u"; ", Text_AsPiece(part(FactText))), u"\r\n",
            part(FactCitations));
    }

    const FamilyFile& file_;
    const FactWalk walk_;
    int name_style_ = NameSurnameFirst;
    std::vector<Row> rows_;
};

}  // namespace

ReportTable AlternateFacts_Table(const ReportSource& source) {
    return {std::make_unique<AlternateRows>(source),
            {String_Load(Text::AlternateNameHeading), String_Load(Text::Fact), String_Load(Text::Value)}};
}
