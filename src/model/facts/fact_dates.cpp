/*
 * Works out ages and picks the first or last child or marriage. Between computes the ages; Choose
 * makes each pick, with Born or Married telling it which date to read. Fact_DateOfAge joins a
 * report's code to such a pick and gives the date, from which Fact_AgeAtDate can tell the age.
 */
#include "model/facts/fact_dates.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"

namespace {

// A date for which DateIsLDS holds is treated like one without a year.
bool HasYear(DateValue date) { return DateGetYear(date) != 0 && !DateIsLDS(date); }
bool HasDay(DateValue date) { return DateGetQualifier(date) == DatePlain && DateGetDay(date) != 0; }

// From "about 1850" to 3 June 1900 the age is known but not exact, because only the second is a
// plain date with a day.
FactAge Between(DateValue from, DateValue to) {
    if (!HasYear(from) || !HasYear(to)) return {};
    return {DateDeltaYears(from, to), true, HasDay(from) && HasDay(to)};
}

// Record 0 has the empty date, so that a pick that found nobody can be passed on without a test.
DateValue Born(const FamilyFile& file, RecordNo n) {
    return n ? Ind_GetFactDate(file, n, IND_DATE_0) : DateEmpty;
}
DateValue Married(const FamilyFile& file, RecordNo n) {
    return n ? Mrg_GetFactDate(file, n, MRG_DATE_0) : DateEmpty;
}

enum End { Earliest, Latest };

// Of equal dates the earliest is the last in the list, the latest the first.
RecordNo Choose(const FamilyFile& file, const std::vector<RecordNo>& records,
                DateValue (*date_of)(const FamilyFile&, RecordNo), End end) {
    RecordNo chosen = 0;
    DateValue best = DateEmpty;
    for (const RecordNo record : records) {
        const DateValue date = date_of(file, record);
        // A date with a year beats one without. Otherwise Latest takes only what is truly later,
        // while Earliest also takes an equal date, which is how ties go to opposite ends of the
        // list. Births of 1850, none and 1848 give the third child as the earliest.
        const bool better = HasYear(date) != HasYear(best)
                                ? HasYear(date)
                                : (Fact_CompareTimes(date, best) > 0) == (end == Latest);
        // The first record is taken even without a date, so the answer is 0 only for an empty
        // list.
        if (chosen && !better) continue;
        chosen = record;
        best = date;
    }
    return chosen;
}

// Children come in the order of the marriages and within each of these in family order, which
// decides between equal birth dates.
std::vector<RecordNo> AllChildren(const FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> children;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual))
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            if (std::ranges::find(children, child) == children.end()) children.push_back(child);
    return children;
}

}  // namespace

int Fact_CompareTimes(DateValue a, DateValue b) {
    // The same question asked both ways round. With `a` in 1900 and `b` in 1850 only the first
    // holds, which gives 1; if both or neither hold the result is 0.
    return DateSearchCompare(b, a, DateEarlier) - DateSearchCompare(a, b, DateEarlier);
}

FactAge Fact_AgeAtDate(const FamilyFile& file, RecordNo individual, DateValue date) {
    return Between(Born(file, individual), date);
}
FactAge Fact_MarriageAgeAtDate(const FamilyFile& file, RecordNo marriage, DateValue date) {
    return Between(Married(file, marriage), date);
}

RecordNo Fact_EarliestChildAll(const FamilyFile& file, RecordNo individual) {
    return Choose(file, AllChildren(file, individual), Born, Earliest);
}
RecordNo Fact_LatestChildAll(const FamilyFile& file, RecordNo individual) {
    return Choose(file, AllChildren(file, individual), Born, Latest);
}
RecordNo Fact_EarliestMarriage(const FamilyFile& file, RecordNo individual) {
    return Choose(file, Rec_GetMarriages(file, individual), Married, Earliest);
}

std::optional<int> Fact_Count(const FamilyFile& file, RecordNo individual, FIELDCODE code) {
    if (code != RPT_NUMCHILD) return {};
    return individual ? static_cast<int>(AllChildren(file, individual).size()) : 0;
}

DateValue Fact_DateOfAge(const FamilyFile& file, RecordNo individual, FIELDCODE code) {
    switch (code) {
        case RPT_AGEBIRTHFIRSTCHLD: return Born(file, Fact_EarliestChildAll(file, individual));
        case RPT_AGEBIRTHLASTCHLD: return Born(file, Fact_LatestChildAll(file, individual));
        case RPT_AGEDEATH: return Ind_GetFactDate(file, individual, IND_DATE_1);
        case RPT_AGEMRG: return Married(file, Fact_EarliestMarriage(file, individual));
        default: return DateEmpty;
    }
}
