// What looks wrong in the names, dates and places of the people: a row for each finding.

#include "model/fields/field_text.h"
#include "model/fields/report_text.h"
#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "reports/columns/report_rows.h"
#include "search/rules/data_rules.h"
#include "search/rules/date_rules.h"
#include "storage/indexes/name_index.h"
#include "storage/styles/style.h"

namespace {

// Beside the numbers of the rules.
enum OwnFinding {
    NoBirthDate = 1294,
    NoMarriageDate = 1295,
    Duplicate = 1298,
    Unlinked = 1299,
    AllCapitals = 1301,
    HusbandsSurname = 1302,
};
enum Texts { TextHusbandsSurname = 6390, TextAllCapitals = 6415, TextName, TextBirthDate, TextError };
enum Columns { NameColumn, BirthColumn, ErrorColumn };
constexpr int kNotWorthARow = 15;  // of the outcomes of name rules

struct Finding {
    RecordNo individual;
    int what;
    RecordNo other = 0;  // the relative that it names
    RecordNo marriage = 0;
    FIELDCODE field = FIELDCODE_NONE;
};

// "NEW YORK"; not "NY", nor what has no capitals at all, such as "1850" or a Chinese name.
bool IsAllCapitals(std::u16string_view text) {
    constexpr int upper = 1, lower = 2;
    int kinds = 0;
    for (const char16_t c : text) kinds |= Char_Type(c);
    return text.size() != 2 && (kinds & (upper | lower)) == upper;
}

class Scan {
  public:
    explicit Scan(const ReportSource& source)
        : file_(source.file),
          rules_(source.file),
          name_capitals_(Style_GetValue(file_, source.style, Opt::CheckCapitals) != 0),
          empty_dates_(Style_GetValue(file_, source.style, Opt::CheckEmptyDates) != 0) {}

    void Check(RecordNo individual) {
        who_ = individual;
        birth_ = Birth(who_);
        marriages_ = Rec_GetMarriages(file_, who_);
        std::ranges::reverse(marriages_);
        CheckName();
        CheckLinks();
        CheckDates();
        if (HasDuplicate()) Add(Duplicate);
        CheckCapitals();
    }

    std::vector<Finding> findings;

  private:
    void Add(int what, RecordNo other = 0, RecordNo marriage = 0) {
        findings.push_back({who_, what, other, marriage});
    }
    DateValue Birth(RecordNo individual) const { return Ind_GetFactDate(file_, individual, IND_DATE_0); }
    DateValue Death(RecordNo individual) const { return Ind_GetFactDate(file_, individual, IND_DATE_1); }
    std::u16string Surname(RecordNo individual) const {
        return std::u16string(Name_GetPart(Ind_GetName(file_, individual), NameSurname));
    }
    static bool HasYear(DateValue date) { return DateGetYear(date) != 0 && !DateIsLDS(date); }

    // Rules of one group say much the same, so the first that finds something speaks for it.
    void CheckNameGroup(std::initializer_list<int> codes) {
        for (const DataRuleResult& result :
             DataRule_CheckIndividual(rules_, who_, {codes.begin(), codes.size()}, NameRuleMode::Check)) {
            if (!result.outcome) continue;
            if (result.outcome != kNotWorthARow && !DataRule_ErrorText(result.outcome, file_, 0, 0).empty())
                Add(result.outcome);
            return;
        }
    }

    void CheckName() {
        CheckNameGroup({RuleSurnameHyphens, RuleGivenHyphens});
        CheckNameGroup({RuleGivenUnderscores, RuleGivenAsterisks, RuleSurnameUnderscores,
                        RuleSurnameAsterisks, RuleSurnameCommas, RuleSurnameBlanks, RuleGivenCharacters,
                        RuleGivenQuestionMarks, RuleGivenBlanks, RuleSurnameQuestionMarks,
                        RuleSurnameCharacters});
        if (name_capitals_) CheckNameGroup({RuleSurnameCapitals, RuleGivenCapitals});
        CheckNameGroup({RuleSuffixes, RuleTitles, RuleTitlesUnused});
        for (const RecordNo marriage : marriages_) {
            const RecordNo husband = Rec_GetHusband(file_, marriage);
            if (!husband || husband == who_) continue;
            const std::u16string surname = Surname(who_);
            if (!surname.empty() && surname == Surname(husband)) Add(HusbandsSurname, husband, marriage);
        }
    }

    void CheckLinks() {
        const bool has_parents = Rec_GetParentsCount(file_, who_) > 0;
        if (marriages_.empty() && !has_parents) Add(Unlinked);
        if (const RecordNo next = has_parents && HasYear(birth_) ? Rec_GetSibling(file_, who_, 1, true) : 0)
            if (HasYear(Birth(next)) && DateCompare(birth_, Birth(next)) > 0) Add(RuleChildrenOutOfOrder);
        if (!empty_dates_) return;
        if (birth_ == DateEmpty) Add(NoBirthDate);
        for (const RecordNo marriage : marriages_)
            if (const RecordNo spouse = Rec_GetSpouse(file_, who_, marriage);
                spouse && Mrg_GetFactDate(file_, marriage, MRG_DATE_0) == DateEmpty)
                Add(NoMarriageDate, spouse, marriage);
    }

    void CompareBirthWith(DateValue date, std::initializer_list<int> rules, RecordNo other = 0,
                          RecordNo marriage = 0) {
        for (const int rule : rules)
            if (DataRule_IsUnlikely(rule, birth_, date)) Add(rule, other, marriage);
    }

    void CheckDates() {
        if (!HasYear(birth_)) return;
        if (const RecordNo father = Rec_GetNaturalFather(file_, who_)) {
            CompareBirthWith(Birth(father), {RuleFatherTooYoung, RuleFatherTooOld}, father);
            CompareBirthWith(Death(father), {RuleBornAfterFatherDied}, father);
        }
        if (const RecordNo mother = Rec_GetNaturalMother(file_, who_)) {
            CompareBirthWith(Birth(mother), {RuleMotherTooYoung, RuleMotherTooOld}, mother);
            CompareBirthWith(Death(mother), {RuleBornAfterMotherDied}, mother);
        }
        CompareBirthWith(Death(who_), {RuleBornAfterDeath, RuleLivedTooLong});
        for (const RecordNo marriage : marriages_)
            if (const RecordNo spouse = Rec_GetSpouse(file_, who_, marriage))
                CompareBirthWith(Mrg_GetFactDate(file_, marriage, MRG_DATE_0), {RuleMarriedTooYoung}, spouse,
                                 marriage);
        if (const RecordNo parents = Rec_GetNaturalParents(file_, who_))
            CompareBirthWith(Mrg_GetFactDate(file_, parents, MRG_DATE_0),
                             {RuleBornLongAfterMarriage, RuleBornBeforeMarriage}, 0, parents);
    }

    // People of one name and birth date stand next to each other in the index.
    bool HasDuplicate() {
        if (birth_ == DateEmpty || DateIsUnknown(birth_)) return false;
        if (by_name_.empty()) ReadIndex();
        const auto found = position_of_.find(who_);
        if (found == position_of_.end()) return false;
        const std::size_t position = found->second;
        return std::ranges::any_of(
            std::array{by_name_[position - 1], by_name_[position + 1]}, [&](RecordNo other) {
                return other && DateCompare(Birth(other), birth_) == 0 &&
                       Name_Compare(Ind_GetName(file_, other), Ind_GetName(file_, who_)) == 0;
            });
    }

    // Without alternate names, and with nobody at both ends.
    void ReadIndex() {
        by_name_.push_back(0);
        for (std::uint32_t i = 0, count = NameNdx_GetCount(file_); i < count; ++i)
            if (const IndEntry entry = NameNdx_GetAt(file_, i); entry.variant == 0) {
                position_of_[entry.individual] = by_name_.size();
                by_name_.push_back(entry.individual);
            }
        by_name_.push_back(0);
    }

    void CheckCapitals() {
        const auto check = [&](FIELDCODE field) {
            if (Ind_GetFactLine(file_, who_, field) &&
                IsAllCapitals(Rec_GetFieldText(file_, IndRef(who_), field)))
                findings.push_back({.individual = who_, .what = AllCapitals, .field = field});
        };
        for (FIELDCODE field = IND_LINE_0; field <= IND_LINE_14; ++field) check(field);
        check(IND_DEATH_CAUSE);
        check(IND_MEDICAL);
    }

    const FamilyFile& file_;
    const DataRules rules_;
    const bool name_capitals_, empty_dates_;
    std::vector<RecordNo> by_name_;
    std::unordered_map<RecordNo, std::size_t> position_of_;

    RecordNo who_ = 0;  // is being checked
    DateValue birth_;
    std::vector<RecordNo> marriages_;  // the last one first
};

class ErrorRows : public RptRows {
  public:
    ErrorRows(const FamilyFile& file, std::vector<Finding> findings)
        : file_(file), findings_(std::move(findings)) {}

    std::size_t Count() const override { return findings_.size(); }
    RowPeople People(std::size_t row) const override { return {findings_[row].individual}; }

    std::u16string Cell(std::size_t row, int column) const override {
        const Finding& finding = findings_[row];
        if (column != ErrorColumn) {
            if (row > 0 && findings_[row - 1].individual == finding.individual) return {};
            return column == NameColumn ? Rec_IndName(file_, finding.individual, NameSurnameFirst)
                                        : Field_FormatAll(file_, {finding.individual}, IND_DATE_0);
        }
        if (finding.what == AllCapitals)
            return Text_Format(String_Load(TextAllCapitals),
                               {Field_GetCaption(&file_, finding.field, Caption::Heading)});
        if (finding.what == HusbandsSurname)
            return Text_Format(String_Load(TextHusbandsSurname),
                               {Rec_IndName(file_, finding.other, NameFull)});
        return DataRule_ErrorText(finding.what, file_, finding.marriage, finding.other);
    }

  private:
    const FamilyFile& file_;
    const std::vector<Finding> findings_;
};

}  // namespace

ReportTable DataErrors_Table(const ReportSource& source) {
    const std::vector<RecordNo> people = Style_IncludedPeople(source.file, source.style);
    Scan scan(source);
    for (std::size_t i = 0; i < people.size(); ++i) {
        RowLayout_Progress(i, people.size());
        scan.Check(people[i]);
    }
    return {std::make_unique<ErrorRows>(source.file, std::move(scan.findings)),
            {String_Load(TextName), String_Load(TextBirthDate), String_Load(TextError)}};
}
