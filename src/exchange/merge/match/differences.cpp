/*
 * Finds where two records disagree, counts what they have in common, and judges which of two facts
 * says more. Merge_Differences compares facts occurrence by occurrence, through Merge_ReadFact and
 * Merge_IsSameFact, and then a fixed list of single fields, for which CompareField gives a
 * verdict. Reference numbers and marriage words have rules of their own there, since a value that
 * one side lacks, or that a fact holds, need not raise a question. Sources are compared by a plain
 * list of fields. Merge_IsFieldEmpty and Merge_CopyField serve whoever acts on the result.
 */
#include "exchange/merge/match/differences.h"

#include <algorithm>
#include <ranges>
#include <variant>

#include "exchange/merge/records/marriage_words.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_ops.h"
#include "model/fields/field_text.h"
#include "model/people/individual.h"
#include "model/people/side_record.h"
#include "model/sources/sources.h"
#include "storage/file/preferences.h"
#include "storage/records/line.h"

namespace {

constexpr FIELDCODE kIndividualFields[] = {IND_AKA,    IND_SEX,      IND_DEATH_CAUSE, IND_MEDICAL, IND_HEIGHT,
                                           IND_WEIGHT, IND_STREET_1, IND_STREET_2,    IND_CITY,    IND_STATE,
                                           IND_ZIP,    IND_COUNTRY,  IND_PHONE,       IND_REF_NUM, IND_TITLE};
constexpr FIELDCODE kMarriageFields[] = {MRG_KIND, MRG_STATUS, MRG_REF_NUM};
// The title isn't among them, so two sources whose titles differ get no choice about that.
constexpr FIELDCODE kSourceFields[] = {SRC_AUTHOR,   SRC_PUBFACTS, SRC_MEDIUM, SRC_CALLNUM,
                                       SRC_LOCATION, SRC_COMMENTS, SRC_QUALITY};

// Equal raises the count of what the two have in common, Differs puts the field on the list, and
// Nothing does neither.
enum class Verdict { Nothing, Equal, Differs };

// An empty name equals only another empty one; Name_CompareExact is asked only when both have
// text.
bool IsSameName(std::u16string_view a, std::u16string_view b) {
    return a == b || (!a.empty() && !b.empty() && Name_CompareExact(Name_SetText(a), Name_SetText(b)) == 0);
}

using FieldValue = std::variant<std::u16string, float>;
// Both sides are read with the same code and so hold the same alternative, which lets `!=` compare
// the values themselves. Marriage words don't come through here.
FieldValue ReadField(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    const RecordNo n = record.number;
    switch (Field_GetType(code)) {
        case FieldType::Name: return Ind_GetName(file, n, code).text;
        case FieldType::Sex: return static_cast<float>(Ind_GetSex(file, n));
        case FieldType::Measure: return Ind_GetMeasure(file, n, code);
        case FieldType::RefNum: return Side_GetRefNum(file, record);
        case FieldType::Title: return Ind_GetTitle(file, n);
        default: return Line_ReadPart(file, Ind_GetFactLine(file, n, code), code);
    }
}

// Empty means a text without characters or a number of 0, so a measure of 0 counts as not given.
bool IsEmpty(const FieldValue& value) {
    return std::visit([]<class T>(const T& held) { return held == T(); }, value);
}

// Without automatic numbers the survivor takes a number that he lacks, so there is nothing to ask.
Verdict CompareRefNumbers(const FamilyFile& file, RecordRef gone, RecordRef survivor) {
    const std::u16string of_gone = Side_GetRefNum(file, gone), of_survivor = Side_GetRefNum(file, survivor);
    if (of_gone.empty() && of_survivor.empty()) return Verdict::Nothing;
    if (!of_gone.empty() && !of_survivor.empty())
        return of_gone == of_survivor ? Verdict::Equal : Verdict::Differs;
    // Here exactly one side has a number. With automatic numbers for people, one on the side that
    // goes always matters, but one on the survivor's side only if his record number is the higher:
    // 40 against 12 differs, 5 against 12 doesn't.
    const bool matters =
        gone.marriage ? Pref_IsAutoRefNumMrg(file)
                      : Pref_IsAutoRefNumInd(file) && (!of_gone.empty() || survivor.number > gone.number);
    return matters ? Verdict::Differs : Verdict::Equal;
}

bool IsMarriageWord(FIELDCODE code) { return code == MRG_KIND || code == MRG_STATUS; }

// A word that has a fact is compared with that, unless it meets one that stands alone.
Verdict CompareWords(const FamilyFile& file, RecordNo a, RecordNo b, FIELDCODE code) {
    // Words that differ without either standing alone are left to the comparison of facts, so that
    // the same disagreement isn't listed twice.
    const bool same = MrgWord_Get(file, a, code) == MrgWord_Get(file, b, code);
    if (!same && (MrgWord_GetAlone(file, a, code) || MrgWord_GetAlone(file, b, code)))
        return Verdict::Differs;
    return MrgWord_HasFact(file, a, code) || MrgWord_HasFact(file, b, code) ? Verdict::Nothing
                                                                            : Verdict::Equal;
}

Verdict CompareField(const FamilyFile& file, RecordRef gone, RecordRef survivor, FIELDCODE code) {
    if (Field_GetType(code) == FieldType::RefNum) return CompareRefNumbers(file, gone, survivor);
    if (IsMarriageWord(code)) return CompareWords(file, gone.number, survivor.number, code);
    const FieldValue a = ReadField(file, gone, code), b = ReadField(file, survivor, code);
    if (code == IND_AKA ? !IsSameName(std::get<0>(a), std::get<0>(b)) : a != b) return Verdict::Differs;
    return IsEmpty(a) ? Verdict::Nothing : Verdict::Equal;
}

// Whether the first date makes the other superfluous. A plain 12 Mar 1850 tells all of "Mar 1850"
// and "about 1850", but "about 1850" doesn't tell all of 1850. A month or day that the other lacks
// is no obstacle.
bool TellsAllOf(DateValue date, DateValue other) {
    if (date == other || other == DateEmpty || DateIsUnknown(other)) return true;
    if (Dup_DateUnknown(date) || DateGetQualifier(date) != DatePlain) return false;
    if (DateIsDead(other) || DateIsMarried(other)) return true;  // and not when
    const int qualifier = DateGetQualifier(other);
    return (qualifier == DatePlain || qualifier == DateAbout) && DateGetYear(date) == DateGetYear(other) &&
           (!DateGetMonth(other) || DateGetMonth(date) == DateGetMonth(other)) &&
           (!DateGetDay(other) || DateGetDay(date) == DateGetDay(other));
}

// Whether each level of the other place stands in this one, in its order.
bool TellsAllOf(const std::u16string& place, const std::u16string& other) {
    if (other.find_first_not_of(u'?') == other.npos || DateIsUnknown(DateFromString(nullptr, other).date))
        return true;
    const auto levels = [](const std::u16string& text) {
        std::vector<std::u16string> found;
        for (const auto level : std::views::split(text, u','))
            found.push_back(Name_CollapseBlanks(std::u16string(level.begin(), level.end())));
        return found;
    };
    const std::vector<std::u16string> known = levels(place);
    // "Leeds, Yorkshire, England" tells all of "Leeds, England", but not of "England, Leeds". Each
    // match moves `next` on, so a level that the other names twice must stand here twice.
    auto next = known.begin();
    return std::ranges::all_of(levels(other), [&](const std::u16string& level) {
        next = std::find(next, known.end(), level);
        return next != known.end() && (++next, true);
    });
}

// A fact of both sides gets the larger count: with 2 occurrences against 1, the second is compared
// too and can't be overlooked.
std::vector<FactTally> FactsOfBoth(const FamilyFile& file, RecordRef a, RecordRef b) {
    std::vector<FactTally> facts = Field_ListFacts(file, a);
    for (const FactTally& fact : Field_ListFacts(file, b)) {
        const auto known = std::ranges::find(facts, fact.code, &FactTally::code);
        if (known == facts.end())
            facts.push_back(fact);
        else
            known->count = std::max(known->count, fact.count);
    }
    return facts;
}

}  // namespace

bool Difference::IsChoice() const { return Fact_Number(field) == FactNone; }

// Only the first occurrence qualifies. The last comparison relies on the order of the fact numbers
// and leaves out FactMarriageStatus itself.
bool Difference::IsShownOnce() const {
    const FactNo fact = Fact_Number(field);
    return occurrence == 0 && (field == IND_NAME || field == IND_DATE_0 || field == IND_DATE_1 ||
                               (fact >= FactMarriageKind && fact < FactMarriageStatus));
}

// A date without a year counts as unknown, even if it has a day and a month.
bool Dup_DateUnknown(DateValue date) {
    return date.first == Date1stHalfEmpty || DateIsUnknown(date) || DateIsLDS(date) || DateGetYear(date) == 0;
}

// A name has no date, so DateEmpty stands in for it and comparisons of names rest on the text
// alone.
FactContent Merge_ReadFact(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    FactValue value = Fact_Get(file, record, code, occurrence);
    if (code == IND_NAME) return {DateEmpty, std::move(value.name.text)};
    return {value.date, Line_ReadPart(file, value.line, Field_FactPart(code, FactText))};
}

// Stricter than Merge_SaysMore: "about 1850" and "1850" are different facts here.
bool Merge_IsSameFact(FIELDCODE code, const FactContent& a, const FactContent& b) {
    return code == IND_NAME ? IsSameName(a.text, b.text) : a.date == b.date && a.text == b.text;
}

// Both parts must cover the other's. 1850 with "London" says more than 1850 alone, but a date
// without a place and a place without a date don't outdo each other.
bool Merge_SaysMore(const FactContent& a, const FactContent& b) {
    return TellsAllOf(a.date, b.date) && TellsAllOf(a.text, b.text) &&
           !(a.date == b.date && a.text == b.text);
}

bool Merge_HaveSameFacts(const FamilyFile& file, RecordRef a, RecordRef b, FIELDCODE code) {
    // Occurrences are compared by their number, so the same facts in another order aren't the
    // same. If neither side has the fact, the result is true.
    for (int k = std::max(Fact_Count(file, a, code), Fact_Count(file, b, code)); k-- > 0;)
        if (!Merge_IsSameFact(code, Merge_ReadFact(file, a, code, k), Merge_ReadFact(file, b, code, k)))
            return false;
    return true;
}

Differences Merge_Differences(const FamilyFile& file, RecordRef gone, RecordRef survivor,
                              std::span<const FIELDCODE> left_out) {
    Differences found;
    const auto wanted = [&](FIELDCODE code) { return std::ranges::find(left_out, code) == left_out.end(); };
    for (const auto& [code, count] : FactsOfBoth(file, gone, survivor)) {
        // Both flags stay set for the later occurrences. If number 1 of three is the first to
        // differ, 1 and 2 are listed, even if the two sides agree on 2.
        bool differs = false, filled = false;
        for (int k = 0; wanted(code) && k < count; ++k) {
            const FactContent a = Merge_ReadFact(file, gone, code, k),
                              b = Merge_ReadFact(file, survivor, code, k);
            // An unknown birth date of the record that goes is listed even when both sides agree,
            // as such an agreement proves nothing.
            differs |= !Merge_IsSameFact(code, a, b) || (code == IND_DATE_0 && Dup_DateUnknown(a.date));
            filled |= !a.IsEmpty();
            if (differs)
                found.list.push_back({code, k});
            else
                found.equal += filled;
        }
    }
    // The record that goes decides which list applies, so both must be people or both marriages.
    for (const FIELDCODE code :
         gone.marriage ? std::span<const FIELDCODE>(kMarriageFields) : kIndividualFields) {
        const Verdict verdict = wanted(code) ? CompareField(file, gone, survivor, code) : Verdict::Nothing;
        if (verdict == Verdict::Differs) found.list.push_back({code});
        found.equal += verdict == Verdict::Equal;
    }
    return found;
}

std::vector<Difference> MergeSrc_ListDifferences(const FamilyFile& file, RecordNo a, RecordNo b) {
    std::vector<Difference> list;
    for (const FIELDCODE code : kSourceFields)
        if (Cite_CompareSourceField(file, a, b, code)) list.push_back({code});
    return list;
}

bool Merge_IsFieldEmpty(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    // A word counts as present whether a fact holds it or it stands alone. ReadField knows neither
    // case, so the words must be dealt with first.
    if (IsMarriageWord(code))
        return !MrgWord_HasFact(file, record.number, code) && !MrgWord_GetAlone(file, record.number, code);
    return IsEmpty(ReadField(file, record, code));
}

// Nothing here asks whether `from` has a value; that is for the caller to decide beforehand.
void Merge_CopyField(FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code) {
    if (IsMarriageWord(code))
        MrgWord_Set(file, to.number, code, MrgWord_Get(file, from.number, code));
    else if (Field_GetType(code) == FieldType::Measure)
        Ind_SetMeasure(file, to.number, code, Ind_GetMeasure(file, from.number, code));
    else
        FieldOp_Run(file, from, to, {{FieldOp::Copy, code, code}});
}
