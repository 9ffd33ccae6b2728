// What looks wrong in the names, dates and places of the people: a row for each finding.

#include <deque>
#include <map>
#include <numeric>

#include "model/fields/field_text.h"
#include "model/fields/report_text.h"
#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "reports/columns/report_rows.h"
#include "search/rules/data_rules.h"
#include "search/rules/date_rules.h"
#include "storage/indexes/name_index.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/reports.h"
#include "texts/shared.h"

namespace {

// These index Finding::cells, and the headings in DataErrors_Table stand in the same order.
enum Columns { NameColumn, BirthColumn, ErrorColumn };
constexpr int kNotWorthARow = 15;  // of the outcomes of name rules

// A row.
struct Finding {
    // The views point into Findings::texts, so a finding is of use only as long as the Findings
    // that it belongs to.
    RecordNo individual = 0;
    std::array<std::u16string_view, 3> cells = {};  // name and birth only with a person's first finding
};

// There may be a million. Neither they nor their texts move when more are added, or with the whole.
struct Findings {
    std::deque<Finding> all;
    std::deque<std::u16string> texts;  // many in each

    // Appends the text to the last block and answers a view of it there. A block is never filled
    // beyond its reserved capacity, since growing would move its characters and break the views
    // handed out before. If 10 characters are free and 20 come, a new block of at least 32000 is
    // begun; a longer text gets a block of its own size.
    std::u16string_view Keep(std::u16string_view text) {
        constexpr std::size_t many = 32000;
        if (texts.empty() || texts.back().capacity() - texts.back().size() < text.size())
            texts.emplace_back().reserve(std::max(many, text.size()));
        texts.back() += text;
        return std::u16string_view(texts.back()).substr(texts.back().size() - text.size());
    }
};

// "NEW YORK"; not "NY", nor what has no capitals at all, such as "1850" or a Chinese name.
bool IsAllCapitals(std::u16string_view text) {
    int kinds = 0;
    // The kinds of all characters are gathered in one set of bits. A single small letter adds
    // CharIsLower and the test fails; spaces and digits change neither of the two bits; an empty
    // text has none and fails too.
    for (const char16_t c : text) kinds |= Char_Type(c);
    return text.size() != 2 && (kinds & (CharIsUpper | CharIsLower)) == CharIsUpper;
}

// Checks one person after another and collects the findings. What is compared across people, the
// births and the order of names, is read once by the constructor, so Check may be called in any
// order of people. Check first sets who_, name_, birth_ and marriages_, on which the single checks
// then work without parameters. After Take the scan is used up.
class Scan {
  public:
    explicit Scan(const ReportSource& source)
        : file_(source.file),
          rules_(source.file),
          name_capitals_(Style_GetValue(file_, source.style, Opt::CheckCapitals) != 0),
          empty_dates_(Style_GetValue(file_, source.style, Opt::CheckEmptyDates) != 0),
          births_(Ind_GetTableSize(file_), DateEmpty) {
        // Needs births_ at its full size, as it sizes position_of_ by it and fills in the dates.
        ReadIndex();
    }

    // Answers how many findings there are now. They are worded while the person's records are at hand.
    std::size_t Check(RecordNo individual) {
        // Remembers where this person's findings begin, to see afterwards whether there are any
        // and which is the first.
        const std::size_t first = found_.all.size();
        who_ = individual;
        name_ = Ind_GetName(file_, who_);
        birth_ = Birth(who_);
        marriages_ = Rec_GetMarriages(file_, who_);
        std::ranges::reverse(marriages_);
        // The order of these calls is the order of a person's rows.
        CheckName();
        CheckLinks();
        CheckDates();
        if (HasDuplicate()) Add(FoundNamesake);
        CheckCapitals();
        if (found_.all.size() > first) {
            // The reference stays good during the calls of Keep, which add to the texts and not to
            // the findings.
            auto& cells = found_.all[first].cells;
            cells[NameColumn] = found_.Keep(Rec_IndName(file_, who_, NameSurnameFirst));
            cells[BirthColumn] = found_.Keep(Field_FormatAll(file_, {who_}, IND_DATE_0));
        }
        // The total is the end of this person's findings and the start of the next one's.
        return found_.all.size();
    }
    Findings Take() { return std::move(found_); }

  private:
    void AddWords(std::u16string_view words) { found_.all.push_back({who_, {{{}, {}, found_.Keep(words)}}}); }
    // `other` is the relative whom the finding names.
    void Add(int what, RecordNo other = 0, RecordNo marriage = 0) {
        // Keeps the last wording for each kind of finding and makes a new one only when the
        // relative or the marriage differs. This works because the text is made without who_:
        // whatever depends on the person checked must not go into it. `about` starts without a
        // value, so even the pair {0, 0} is worded the first time.
        Worded& last = last_worded_[what];
        if (const auto about = std::pair{other, marriage}; last.about != about)
            last = {about, DataRule_ErrorText(what, file_, marriage, other)};
        // A finding without words gives no row.
        if (!last.text.empty()) AddWords(last.text);
    }
    DateValue Birth(RecordNo individual) const {
        // Record 0 and numbers beyond the table answer DateEmpty, so a relative who doesn't exist
        // needs no test by the caller.
        return individual < births_.size() ? births_[individual] : DateEmpty;
    }
    static bool HasYear(DateValue date) { return DateGetYear(date) != 0 && !DateIsLDS(date); }

    // The first rule of a group that finds something speaks for it.
    void CheckNameGroup(const DataRuleNameTexts& name, std::span<const int> codes) {
        const DataRuleResults results = DataRule_CheckName(rules_, name, codes, NameRuleMode::Check);
        // The front result decides alone. If its outcome is kNotWorthARow, the group gives no row,
        // even when more results follow.
        if (!results.empty() && results.front().outcome != kNotWorthARow) Add(results.front().outcome);
    }

    void CheckName() {
        const DataRuleNameTexts name = DataRule_GetNameTexts(name_);
        CheckNameGroup(name, HyphenRules);
        CheckNameGroup(name, CharacterRules);
        if (name_capitals_) CheckNameGroup(name, CapitalRules);
        CheckNameGroup(name, std::array<int, 3>{RuleSuffixes, RuleTitles, RuleTitlesUnused});
        for (const RecordNo marriage : marriages_) {
            // Looks for a wife entered under her husband's surname. The person's own record is
            // passed over where he is the husband, as are people without a surname, who would
            // match a husband without one.
            const RecordNo husband = Rec_GetHusband(file_, marriage);
            if (husband && husband != who_ && !name.surname.empty() &&
                name.surname == Name_GetPart(Ind_GetName(file_, husband), NameSurname))
                AddWords(Text_Sentence(String_Load(Text::HusbandsSurname),
                                       {Rec_IndName(file_, husband, NameFull)}));
        }
    }

    void CheckLinks() {
        const bool has_parents = Rec_GetParentsCount(file_, who_) > 0;
        if (marriages_.empty() && !has_parents) Add(FoundNoRelatives);
        if (has_parents && HasYear(birth_) &&
            DataRule_IsUnlikely(RuleChildrenOutOfOrder, birth_, Birth(Rec_GetSibling(file_, who_, 1, true))))
            Add(RuleChildrenOutOfOrder);
        // What follows looks only for missing dates, which the style can turn off.
        if (!empty_dates_) return;
        if (birth_ == DateEmpty) Add(FoundNoBirthDate);
        for (const RecordNo marriage : marriages_)
            if (const RecordNo spouse = Rec_GetSpouse(file_, who_, marriage);
                spouse && Mrg_GetFactDate(file_, marriage, MRG_DATE_0) == DateEmpty)
                Add(FoundNoMarriageDate, spouse, marriage);
    }

    void CheckDates() {
        // Each rule below compares something with the birth, so without a year there is nothing to
        // do.
        if (!HasYear(birth_)) return;
        const RecordNo father = Rec_GetNaturalFather(file_, who_), mother = Rec_GetNaturalMother(file_, who_),
                       parents = Rec_GetNaturalParents(file_, who_);
        // The relative and the marriage only serve the wording; the rule sees just the two dates.
        const auto check = [&](const DateRule& rule, DateValue date, RecordNo other, RecordNo marriage = 0) {
            if (DataRule_IsUnlikely(rule.rule, birth_, date)) Add(rule.rule, other, marriage);
        };
        for (const DateRule& rule : DataRule_DateRules()) {
            if (rule.a != IND_DATE_0 || rule.rule == RuleBornAfterBurial) continue;  // Find Error does
            // Births come from the table read at the start, other dates through rules_. A missing
            // father or mother gives DateEmpty.
            const auto date_of = [&](RecordNo individual) {
                return !individual            ? DateEmpty
                       : rule.b == IND_DATE_0 ? Birth(individual)
                                              : rules_.OwnDate(individual, rule.b);
            };
            switch (rule.whose) {
                case DateRule::Own: check(rule, date_of(who_), 0); break;
                case DateRule::Fathers: check(rule, date_of(father), father); break;
                case DateRule::Mothers: check(rule, date_of(mother), mother); break;
                case DateRule::Marriages:
                    // The date belongs to the marriage, while the text also names the spouse, so
                    // both are passed on.
                    for (const RecordNo marriage : marriages_)
                        if (const RecordNo spouse = Rec_GetSpouse(file_, who_, marriage))
                            check(rule, Mrg_GetFactDate(file_, marriage, rule.b), spouse, marriage);
                    break;
                case DateRule::Parents:
                    // Here the finding concerns the marriage of the parents and names no single
                    // relative.
                    if (parents) check(rule, Mrg_GetFactDate(file_, parents, rule.b), 0, parents);
                    break;
                case DateRule::Siblings: break;  // CheckLinks does
            }
        }
    }

    // People of one name and birth date stand next to each other in the index.
    bool HasDuplicate() {
        // This test also protects the lookup below. ReadIndex fills in births only for people with
        // a place in by_name_, so whoever has none has an empty birth here and returns before
        // position 0 would be used.
        if (birth_ == DateEmpty || DateIsUnknown(birth_)) return false;
        const std::size_t position = position_of_[who_];
        // Looking at both neighbours reports each of two namesakes, whichever is checked first.
        // The zeros at the ends of by_name_ make both positions valid for the first and last
        // person, and `other` rules them out.
        return std::ranges::any_of(std::array{by_name_[position - 1], by_name_[position + 1]},
                                   [&](RecordNo other) {
                                       return other && DateCompare(Birth(other), birth_) == 0 &&
                                              Name_Compare(Ind_GetName(file_, other), name_) == 0;
                                   });
    }

    // Without alternate names, and with nobody at both ends. And everybody's birth.
    void ReadIndex() {
        position_of_.resize(births_.size());
        // The first entry belongs to nobody, so real people start at position 1, and 0 in
        // position_of_ can mean that a record isn't in the index.
        by_name_.push_back(0);
        for (std::uint32_t i = 0, count = NameNdx_GetCount(file_); i < count; ++i)
            if (const IndEntry entry = NameNdx_GetAt(file_, i); entry.variant == 0) {
                // Alternate names are left out because they would stand between people who are to
                // be neighbours, and would give one person several positions.
                position_of_[entry.individual] = by_name_.size();
                by_name_.push_back(entry.individual);
            }
        by_name_.push_back(0);
        // Goes by record number, after the positions are known. Records without a position keep
        // DateEmpty, on which HasDuplicate relies.
        for (RecordNo n = 1; n < births_.size(); ++n)
            if (position_of_[n]) births_[n] = Ind_GetFactDate(file_, n, IND_DATE_0);
    }

    void CheckCapitals() {
        const auto check = [&](FIELDCODE field) {
            // The text is only read when the person has that field.
            if (Ind_GetFactLine(file_, who_, field) &&
                IsAllCapitals(Rec_GetFieldText(file_, IndRef(who_), field)))
                AddWords(Text_Sentence(String_Load(Text::AllCapitals),
                                       {Field_GetCaption(&file_, field, Caption::Heading)}));
        };
        // Counts through the codes, so the fields from IND_LINE_0 to IND_LINE_14 must stay
        // consecutive.
        for (FIELDCODE field = IND_LINE_0; field <= IND_LINE_14; ++field) check(field);
        check(IND_DEATH_CAUSE);
        check(IND_MEDICAL);
    }

    const FamilyFile& file_;
    const DataRules rules_;
    const bool name_capitals_, empty_dates_;
    std::vector<DateValue> births_;  // of each record: they are compared with those of far-off ones
    std::vector<RecordNo> by_name_;
    std::vector<std::size_t> position_of_;  // in by_name_, for each record
    // Most findings name nobody, and those of brothers and sisters the same parents.
    struct Worded {
        std::optional<std::pair<RecordNo, RecordNo>> about;
        std::u16string text;
    };
    std::map<int, Worded> last_worded_;
    Findings found_;

    RecordNo who_ = 0;  // is being checked
    NameValue name_;
    DateValue birth_;
    std::vector<RecordNo> marriages_;  // the last one first
};

// Owns the findings and shows them in the order of the report, which differs from the order in
// which they were found. The rows are pointers into found_, so it must not change after the
// constructor; moving the deque in beforehand leaves its elements where they were.
class ErrorRows : public RptRows {
  public:
    // `ranges` of the findings, in the order of the rows.
    ErrorRows(Findings found, const std::vector<std::pair<std::size_t, std::size_t>>& ranges)
        : found_(std::move(found)) {
        rows_.reserve(found_.all.size());
        // A person without findings has an empty range and gets no row.
        for (const auto& [first, end] : ranges)
            for (std::size_t i = first; i < end; ++i) rows_.push_back(&found_.all[i]);
    }

    std::size_t Count() const override { return rows_.size(); }
    RowPeople People(std::size_t row) const override { return {rows_[row]->individual}; }

    std::u16string Cell(std::size_t row, int column) const override {
        return std::u16string(rows_[row]->cells[column]);
    }

  private:
    const Findings found_;
    std::vector<const Finding*> rows_;
};

}  // namespace

ReportTable DataErrors_Table(const ReportSource& source) {
    // The people come in the order of the report, are checked in the order of their records and
    // are put back by way of `ranges`. For the records {7, 3}, by_record is {1, 0}: record 3 is
    // checked first and its two findings give ranges[1] = {0, 2}, then one finding of record 7
    // gives ranges[0] = {2, 3}. The rows show findings 2, 0, 1.
    const std::vector<RecordNo> people = Style_IncludedPeople(source.file, source.style);
    // In the order of their records, each page of the file is read once; in that of their names, many times.
    std::vector<std::size_t> by_record(people.size());
    std::iota(by_record.begin(), by_record.end(), 0);
    std::ranges::sort(by_record, {}, [&](std::size_t i) { return people[i]; });
    Scan scan(source);
    std::vector<std::pair<std::size_t, std::size_t>> ranges(people.size());
    for (std::size_t done = 0, count = 0; const std::size_t i : by_record) {
        RowLayout_Progress(done++, people.size());
        ranges[i].first = count;
        // The end is also kept in count, where the next person's range starts.
        ranges[i].second = count = scan.Check(people[i]);
    }
    return {std::make_unique<ErrorRows>(scan.Take(), ranges),
            {String_Load(Text::Name), String_Load(Text::ErrorsBirthDate), String_Load(Text::Error)}};
}
