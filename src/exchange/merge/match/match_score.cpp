#include "exchange/merge/match/match_score.h"

#include <algorithm>
#include <map>
#include <utility>

#include "exchange/merge/match/differences.h"
#include "model/kin/family_links.h"
#include "model/kin/relations.h"
#include "storage/records/ind_record.h"

namespace {

constexpr MatchScore kSame{12, true}, kSimilar{6}, kUnknown{1}, kExcluded{.excluded = true};
// So that the user is always asked about two who differ in nothing but their death.
constexpr MatchScore kDeathsDiffer{.asked = true};
constexpr RecordNo kLargeFile = 1000;
constexpr int kFirstYear = 100, kVagueYears = 5, kMonth = 32;
constexpr FIELDCODE kScoredApart[] = {IND_NAME, IND_DATE_0, IND_DATE_1};

bool IsSpan(DateValue date) {
    return DateIsRange(date) || DateIsCMV(date) || DateGetQualifier(date) == DateBefore ||
           DateGetQualifier(date) == DateAbout || DateGetQualifier(date) == DateAfter;
}

MatchScore ScoreDeath(DateValue a, DateValue b) {
    if (a != b) return kDeathsDiffer;
    return Dup_DateUnknown(a) ? MatchScore{1, true} : kSame;
}

}  // namespace

DateValue Dup_EstimateDate(YearBounds years) {
    if (years.low < kFirstYear) return DateSet(std::max(years.high, kFirstYear), 0, 0, DatePlain);
    return DateRangeSet(years.low, years.high, DateSpan5);
}

YearBounds Dup_YearsOf(DateValue date) {
    if (DateIsRange(date) || DateIsCMV(date))
        return {DateGetYear(DateGetFirstYear(date)), DateGetYear(DateGetLastYear(date))};
    const int year = DateGetYear(date), qualifier = DateGetQualifier(date);
    return {year - (qualifier == DateBefore || qualifier == DateAbout ? kVagueYears : 0),
            year + (qualifier == DateAfter || qualifier == DateAbout ? kVagueYears : 0)};
}

bool Dup_DatesOverlap(DateValue a, DateValue b) {
    const YearBounds of_a = Dup_YearsOf(a), of_b = Dup_YearsOf(b);
    if (of_a.high < of_b.low || of_b.high < of_a.low) return false;
    const auto is_year = [](DateValue date) { return !DateGetMonth(date) && !DateGetDay(date); };
    if (IsSpan(a) || IsSpan(b) || is_year(a) || is_year(b)) return true;
    return !(DateGetDay(a) && DateGetDay(b)) && DateGetMonth(a) == DateGetMonth(b);
}

bool Dup_IsToTheDay(DateValue date) {
    return !Dup_DateUnknown(date) && !IsSpan(date) && DateGetMonth(date) && DateGetDay(date);
}

bool Merge_MayMerge(const FamilyFile& file, RecordNo a, RecordNo b) {
    const auto joins_both = [&](RecordNo marriage) { return Rec_GetSpouse(file, a, marriage) == b; };
    return std::ranges::none_of(Rec_GetMarriages(file, a), joins_both) && !Kin_IsEitherAncestor(file, a, b);
}

Matcher::Matcher(const FamilyFile& file, RecordNo first_appended)
    : file_(file),
      first_appended_(first_appended),
      surname_letters_(Ind_GetCount(file) >= kLargeFile ? 3 : 1),
      people_(Ind_GetTableSize(file)) {}

const Matcher::Person& Matcher::Know(RecordNo individual) {
    if (individual >= people_.size()) Ind_Get(file_, individual);  // a damaged link: this raises the error
    Person& person = people_.at(individual);
    if (!person.name) {
        person.name = names_.KeyOf(Ind_GetName(file_, individual));
        person.sex = Ind_GetSex(file_, individual);
        person.birth = Ind_GetFactDate(file_, individual, IND_DATE_0);
        person.death = Ind_GetFactDate(file_, individual, IND_DATE_1);
    }
    return person;
}

std::u16string Matcher::SurnameGroup(RecordNo individual) {
    return std::u16string(names_.SurnameStart(*Know(individual).name, surname_letters_));
}

std::optional<YearBounds> Matcher::EstimateBirth(RecordNo individual) {
    Person& person = people_[individual];
    if (!std::exchange(person.estimated, true)) {
        if (!estimator_) estimator_ = Est_LoadTables();
        person.estimate = Est_BirthYear(*estimator_, file_, individual);
    }
    return person.estimate;
}

bool Matcher::IsBornOnKnownDay(RecordNo individual) {
    const auto day_of = [&](RecordNo n) {
        const DateValue birth = Know(n).birth;
        return Dup_IsToTheDay(birth) ? DateGetMonth(birth) * kMonth + DateGetDay(birth) : 0;
    };
    if (!common_days_) {
        std::map<int, int> births;
        int all = 0;
        for (RecordNo n = 1; n < people_.size(); ++n)
            if (const int day = Ind_IsInUse(file_, n) ? day_of(n) : 0) ++births[day], ++all;
        common_days_.emplace();
        constexpr int common_part = 20, by_chance = 5;
        for (const auto& [day, count] : births)
            if (count > by_chance && count * common_part > all) common_days_->push_back(day);
    }
    const int day = day_of(individual);
    return day && std::ranges::find(*common_days_, day) == common_days_->end();
}

bool Matcher::Merge_LacksMatchData(RecordNo individual) {
    return !Know(individual).name->exact || !IsBornOnKnownDay(individual);
}

MatchScore Matcher::ScoreNames(RecordNo first, RecordNo second) {
    const Person &p = Know(first), &q = Know(second);
    if (p.name->exact == q.name->exact) return p.name->exact ? kSame : kSimilar;
    const bool similar =
        names_.AreSimilar(*p.name, *q.name, p.sex) &&
        names_.SurnameStart(*p.name, surname_letters_) == names_.SurnameStart(*q.name, surname_letters_);
    return similar ? kSimilar : kExcluded;
}

MatchScore Matcher::ScoreBirth(RecordNo first, RecordNo second) {
    DateValue of_first = Know(first).birth, of_second = Know(second).birth;
    const bool same = of_first == of_second;
    if (same && !Dup_DateUnknown(of_first)) return kSame;
    if (Dup_DateUnknown(of_first)) {
        if (!EstimateBirth(first)) return same && !EstimateBirth(second) ? kSimilar : kUnknown;
        of_first = Dup_EstimateDate(*EstimateBirth(first));
    }
    if (Dup_DateUnknown(of_second)) {
        if (!EstimateBirth(second)) return kUnknown;
        of_second = Dup_EstimateDate(*EstimateBirth(second));
    }
    return !Dup_DatesOverlap(of_first, of_second) ? kExcluded : same ? kSame : kSimilar;
}

// Of children with one name each side may know another: who died young, or who had a family.
bool Matcher::MayBeNamesakes(RecordNo first, RecordNo second) {
    if ((Rec_GetMarriageCount(file_, first) == 0) != (Rec_GetMarriageCount(file_, second) == 0)) return true;
    const auto is_namesake = [&](RecordNo sibling) {
        const Person &one = Know(first), &other = Know(sibling);
        return sibling != first && sibling != second && one.sex == other.sex &&
               names_.AreSimilar(*one.name, *other.name, one.sex) &&
               Ind_GetImportStatus(file_, sibling) != ImportMerged;
    };
    std::vector<RecordNo> without_double;
    for (const RecordNo member : {first, second})
        for (const ParentLink& link : Rec_GetParentLinks(file_, member))
            for (const RecordNo sibling : Rec_GetChildren(file_, link.marriage)) {
                if (!is_namesake(sibling)) continue;
                const auto twin = std::ranges::find_if(without_double, [&](RecordNo other) {
                    return (sibling < first_appended_) != (other < first_appended_) &&
                           IsSamePerson(sibling, other) && Know(sibling).birth == Know(other).birth;
                });
                if (twin == without_double.end())
                    without_double.push_back(sibling);
                else
                    without_double.erase(twin);
            }
    return !without_double.empty();
}

// Names and years are shared by strangers, a day hardly ever. The points know only the preferred name and
// dates. And a family may well have two children of one name, unless it has them because it was merged with
// its copy.
bool Matcher::MayBeCertain(RecordNo first, RecordNo second) {
    const bool is_copy = (first < first_appended_) != (second < first_appended_);
    return (is_copy || !Rec_AreSiblings(file_, first, second)) &&
           !(Dup_DateUnknown(Know(first).birth) && MayBeNamesakes(first, second)) &&
           (IsBornOnKnownDay(first) || ShareKnownRelative(first, second)) &&
           std::ranges::all_of(kScoredApart, [&](FIELDCODE code) {
               return Merge_HaveSameFacts(file_, IndRef(first), IndRef(second), code);
           });
}

Matcher::Result Matcher::Dup_ScorePair(RecordNo first, RecordNo second) {
    MatchScore own = ScoreNames(first, second);
    if (!own.excluded) own = own + ScoreBirth(first, second);
    if (own.excluded) return {kExcluded};

    const Relatives relatives = MatchRelatives(first, second);
    const MatchScore of_relatives =
        relatives.parents.score + relatives.marriages.score + relatives.children.score;
    if (of_relatives.excluded) return {kExcluded, true};

    const Differences fields = Merge_Differences(file_, IndRef(second), IndRef(first), kScoredApart);
    own = own + MatchScore{fields.equal, fields.list.empty()} +
          ScoreDeath(Know(first).death, Know(second).death);
    MatchScore score = own + of_relatives;
    const Person &p = Know(first), &q = Know(second);
    const bool alike = of_relatives.certain && relatives.both_or_neither && fields.list.empty() &&
                       p.name->exact == q.name->exact && p.birth == q.birth && p.death == q.death;
    score.certain = score.certain && alike && MayBeCertain(first, second);
    return {score, false, !own.certain, alike};
}
