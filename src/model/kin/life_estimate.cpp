#include "model/kin/life_estimate.h"

#include <algorithm>
#include <unordered_set>

#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/data_table.h"
#include "platform/base/resources/resource_file.h"
#include "storage/types.h"

namespace {

constexpr double certainty = 95;
constexpr std::size_t most_people = 1000, most_estimates = 100;
constexpr int most_steps =
    30;  // to a dated relative: beyond it DatedKin does, as an estimate spans centuries
constexpr int assumed_natural = 6;  // parentage that counts like birth
// Statuses of ordinances that tell how old somebody became: as a month of a word date.
enum { StatusStillborn = 19, StatusInfant = 20, StatusChild = 24, StatusDead26 = 26, StatusDead27 = 27 };

using Histogram = YearHistogram;
using Span = LifeEstimator::Span;
using enum LifeEstimator::Span;

std::optional<int> Born(const FamilyFile& file, RecordNo n) {
    return n ? Life_YearOf(Ind_GetFactDate(file, n, IND_DATE_0)) : std::nullopt;
}
std::optional<int> Died(const FamilyFile& file, RecordNo n) {
    return n && !Life_IsDummyDeath(file, n) ? Life_YearOf(Ind_GetFactDate(file, n, IND_DATE_1))
                                            : std::nullopt;
}
std::optional<int> Married(const FamilyFile& file, RecordNo marriage) {
    return Life_YearOf(Mrg_GetFactDate(file, marriage, MRG_DATE_0));
}

struct Parents {
    RecordNo father = 0, mother = 0;
};
Parents ParentsOf(const FamilyFile& file, RecordNo n) {
    if (!Rec_GetParentsCount(file, n)) return {};
    const ParentLink link = Rec_GetParentLink(file, n, 1);
    const auto by_birth = [](const ParentSide& side) {
        return side.parentage == ParentageNatural || side.parentage == assumed_natural;
    };
    return {by_birth(link.father) ? Rec_GetHusband(file, link.marriage) : 0,
            by_birth(link.mother) ? Rec_GetWife(file, link.marriage) : 0};
}

void Above(Histogram& histogram, std::optional<int> year, int more) {
    if (year) histogram.TruncateAbove(*year + more);
}
void Below(Histogram& histogram, std::optional<int> year, int more) {
    if (year) histogram.TruncateBelow(*year + more);
}

// What somebody's own facts and those of close relatives rule out.
void ConstrainBirth(const FamilyFile& file, RecordNo n, Histogram& birth) {
    Above(birth, Died(file, n), 0);
    Below(birth, Died(file, n), -120);
    const Parents parents = ParentsOf(file, n);
    Below(birth, Born(file, parents.father), 12);
    Above(birth, Died(file, parents.father), 2);
    Below(birth, Born(file, parents.mother), 10);
    Above(birth, Died(file, parents.mother), 1);
    for (const RecordNo marriage : Rec_GetMarriages(file, n)) {
        Above(birth, Married(file, marriage), -10);
        Above(birth, Died(file, Rec_GetSpouse(file, n, marriage)), -10);
        for (const RecordNo child : Rec_GetChildren(file, marriage)) {
            Above(birth, Born(file, child), -10);
            Above(birth, Died(file, child), -10);
        }
    }
}
void ConstrainDeath(const FamilyFile& file, RecordNo n, Histogram& death) {
    Below(death, Born(file, n), 0);
    const Parents parents = ParentsOf(file, n);
    Below(death, Born(file, parents.father), 12);
    Below(death, Born(file, parents.mother), 10);
    for (const RecordNo marriage : Rec_GetMarriages(file, n)) {
        Below(death, Married(file, marriage), 0);
        Below(death, Born(file, Rec_GetSpouse(file, n, marriage)), 10);
        for (const RecordNo child : Rec_GetChildren(file, marriage)) Below(death, Born(file, child), -2);
    }
}

// Nothing that is estimated lies in the future.
std::optional<YearBounds> UpToNow(std::optional<YearBounds> bounds) {
    const int now = DateGetYear(DateSystem());
    if (bounds) *bounds = {std::min(bounds->low, now), std::min(bounds->high, now)};
    return bounds;
}

Histogram From(const Histogram& span, int year) {
    Histogram shifted = span;
    shifted.Shift(year);
    return shifted;
}

// From relatives so far off that the years between them are no more than guessed, or of whom only deaths are
// known. None where the dates of the forefathers would have somebody born in the future.
std::optional<YearHistogram> BirthByFarKin(const LifeEstimator& estimator, const FamilyFile& file,
                                           RecordNo individual) {
    const auto guess = Est_GetDatedKin(estimator, file).BirthOf(individual);
    if (!guess || guess->year - guess->spread > DateGetYear(DateSystem())) return {};
    Histogram birth = Histogram::Uniform(guess->year - guess->spread, guess->year + guess->spread);
    ConstrainBirth(file, individual, birth);
    return birth;
}

// Goes from relative to relative, the nearest first, until dates are found; all of that distance count.
std::optional<YearHistogram> Birth(const LifeEstimator& estimator, const FamilyFile& file,
                                   RecordNo individual) {
    struct Node {
        RecordNo individual;
        std::size_t parent;
        int depth;
        Span back;  // from this relative's birth to that of the one before
    };
    if (estimator.dated_kin && !Est_GetDatedKin(estimator, file).BirthOf(individual)) return {};
    std::vector<Node> nodes = {{individual, 0, 0, SpanCount}};
    std::unordered_set<RecordNo> seen = {individual};
    std::vector<Histogram> estimates;
    int found_depth = -1;
    bool knows_more = false;  // than this search can find

    for (std::size_t q = 0; q < nodes.size(); ++q) {
        const Node node = nodes[q];
        if (found_depth >= 0 && node.depth > found_depth) break;
        const RecordNo person = node.individual;
        const auto estimate = [&](Span span, int year) {
            found_depth = node.depth;
            if (estimates.size() >= most_estimates) return;
            Histogram birth = From(estimator.spans[span], year);
            ConstrainBirth(file, person, birth);
            for (std::size_t p = q; p; p = nodes[p].parent) {
                birth.Convolve(estimator.spans[nodes[p].back]);
                ConstrainBirth(file, nodes[nodes[p].parent].individual, birth);
            }
            estimates.push_back(std::move(birth));
        };
        const auto visit = [&](RecordNo relative, Span span) {
            if (!relative || seen.contains(relative)) return;
            if (const auto year = Born(file, relative)) return estimate(span, *year);
            knows_more |= nodes.size() >= most_people || node.depth == most_steps || Died(file, relative);
            if (nodes.size() >= most_people || node.depth == most_steps) return;
            seen.insert(relative);
            nodes.push_back({relative, q, node.depth + 1, span});
        };
        const Parents parents = ParentsOf(file, person);
        visit(parents.father, FatherToChild);
        visit(parents.mother, MotherToChild);
        for (const RecordNo marriage : Rec_GetMarriages(file, person)) {
            const bool husband = Rec_GetHusband(file, marriage) == person;
            if (const auto year = Married(file, marriage);
                year && Mrg_GetKind(file, marriage) == MarriageMarried)
                estimate(husband ? MarriageToHusband : MarriageToWife, *year);
            visit(husband ? Rec_GetWife(file, marriage) : Rec_GetHusband(file, marriage),
                  husband ? WifeToHusband : HusbandToWife);
            for (const RecordNo child : Rec_GetChildren(file, marriage))
                visit(child, husband ? ChildToFather : ChildToMother);
        }
    }
    if (!estimates.empty())
        if (Histogram mixed = Histogram::Mix(estimates); mixed.Bounds(certainty)) return mixed;
    const auto death = Died(file, individual);
    if (!death) return knows_more ? BirthByFarKin(estimator, file, individual) : std::nullopt;
    Histogram birth =
        From(estimator.spans[Ind_GetSex(file, individual) == SexMale ? DeathToMan : DeathToWoman], *death);
    ConstrainBirth(file, individual, birth);
    return birth;
}

// `birth`: for somebody who isn't known to be born in some year.
std::optional<YearHistogram> Death(const LifeEstimator& estimator, const FamilyFile& file,
                                   RecordNo individual, std::optional<Histogram> birth) {
    const Histogram& life =
        estimator.spans[Ind_GetSex(file, individual) == SexMale ? ManToDeath : WomanToDeath];
    std::optional<Histogram> death;
    if (const auto born = Born(file, individual)) {
        death = From(life, *born);
        const DateValue date = Ind_GetFactDate(file, individual, IND_DATE_1);
        const int status = DateIsLDS(date) ? DateGetMonth(date) : 0;
        if (status == StatusStillborn) death->TruncateAbove(*born);
        if (status == StatusInfant) death->TruncateAbove(*born + 1);
        if (status == StatusChild) {
            death->TruncateBelow(*born + 1);
            death->TruncateAbove(*born + 17);
            death->Scale(*born + 8, *born + 17, 0.1);
        }
    } else {
        death = std::move(birth);
        if (death) death->Convolve(life);
    }
    if (death) ConstrainDeath(file, individual, *death);
    return death;
}

std::optional<YearHistogram> Death(const LifeEstimator& estimator, const FamilyFile& file,
                                   RecordNo individual) {
    return Death(estimator, file, individual,
                 Born(file, individual) ? std::nullopt : Birth(estimator, file, individual));
}

std::optional<YearHistogram> Marriage(const LifeEstimator& estimator, const FamilyFile& file,
                                      RecordNo partner, Span span) {
    if (!partner) return {};
    if (const auto born = Born(file, partner)) return From(estimator.spans[span], *born);
    auto year = Birth(estimator, file, partner);
    if (year) year->Convolve(estimator.spans[span]);
    return year;
}

template <class Kin>
const Kin& Walked(std::shared_ptr<const Kin>& kin, const FamilyFile& file) {
    if (!kin || kin->CountPeople() != Ind_GetCount(file)) kin = std::make_shared<Kin>(file);
    return *kin;
}

}  // namespace

LifeEstimator Est_LoadTables() {
    LifeEstimator estimator;
    const std::vector<std::uint8_t> tables =
        DataTable_Compile(Resource_ReadFile("data/life_spans.table").value_or(""));
    std::size_t at = 0;
    for (int span = 0; span < static_cast<int>(estimator.spans.size()) && at + 10 <= tables.size();
         span += 2) {
        const int first = static_cast<std::int32_t>(Load32(&tables[at + 4]));
        std::vector<std::uint32_t> weights(Load16(&tables[at + 8]));
        at += 10;
        for (std::uint32_t& weight : weights) {
            if (at + 4 > tables.size()) break;
            weight = Load32(&tables[at]);
            at += 4;
        }
        estimator.spans[static_cast<std::size_t>(span)] = Histogram(first, std::move(weights));
        estimator.spans[static_cast<std::size_t>(span + 1)] =
            estimator.spans[static_cast<std::size_t>(span)].Mirrored();
    }
    return estimator;
}

const DatedKin& Est_GetDatedKin(const LifeEstimator& estimator, const FamilyFile& file) {
    return Walked(estimator.dated_kin, file);
}

std::optional<YearBounds> Est_BirthYear(const LifeEstimator& estimator, const FamilyFile& file,
                                        RecordNo individual) {
    if (Born(file, individual)) return {};
    const auto birth = Birth(estimator, file, individual);
    return birth ? UpToNow(birth->Bounds(certainty)) : std::nullopt;
}

std::optional<YearBounds> Est_DeathYear(const LifeEstimator& estimator, const FamilyFile& file,
                                        RecordNo individual) {
    const auto death = Death(estimator, file, individual);
    return death ? UpToNow(death->Bounds(certainty)) : std::nullopt;
}

LifeYears Est_LifeYears(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual) {
    LifeYears years;
    std::optional<Histogram> birth;
    if (!Born(file, individual)) birth = Birth(estimator, file, individual);
    if (birth) years.birth = UpToNow(birth->Bounds(certainty));
    if (const auto death = Death(estimator, file, individual, std::move(birth)))
        years.death = UpToNow(death->Bounds(certainty));
    return years;
}

std::optional<YearBounds> Est_MarriageYear(const LifeEstimator& estimator, const FamilyFile& file,
                                           RecordNo marriage) {
    if (Mrg_GetKind(file, marriage) != MarriageMarried) return {};
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    std::vector<Histogram> sides;
    for (auto side : {Marriage(estimator, file, husband, HusbandToMarriage),
                      Marriage(estimator, file, wife, WifeToMarriage)})
        if (side) sides.push_back(std::move(*side));
    if (sides.empty()) return {};
    Histogram year = Histogram::Mix(sides);
    Above(year, Life_YearOf(Mrg_GetFactDate(file, marriage, MRG_DATE_1)), 0);
    for (const RecordNo partner : {husband, wife}) {
        Below(year, Born(file, partner), 10);
        Above(year, Died(file, partner), 0);
    }
    return UpToNow(year.Bounds(certainty));
}

bool Est_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                     DateValue date, int oldest) {
    const int year = DateGetYear(DateGetLastYear(date));
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0),
                    death = Ind_GetFactDate(file, individual, IND_DATE_1);
    if (Died(file, individual) && !Life_IsLastNews(death) && DateGetYear(DateGetLastYear(death)) <= year)
        return false;
    const bool lacks_year = death != DateEmpty && !DateIsLDS(death) && !DateGetYear(death) &&
                            !Life_IsDummyDeath(file, individual);
    if (DateIsDead(death) || lacks_year) return false;  // "12 May" is a death, too
    if (DateIsPrivate(birth) || DateIsPrivate(death)) return true;
    for (const DateValue known : {birth, death})
        if (DateIsLDS(known))
            for (const int status : {StatusStillborn, StatusInfant, StatusChild, StatusDead26, StatusDead27})
                if (DateGetMonth(known) == status) return false;
    if (Life_IsBuried(file, individual, date)) return false;
    const auto born = Life_YearsOf(birth);
    return (born && born->low >= year - oldest) ||
           Walked(estimator.birth_votes, file).MayBeBornSince(individual, year - oldest);
}

void Est_NarrowDeathRanges(FamilyFile& file) {
    const auto first_year = [](DateValue date) {
        return DateIsCMV(date) ? DateGetYear(DateGetFirstYear(date)) : 0;
    };
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        const DateValue death = Ind_GetFactDate(file, n, IND_DATE_1);
        if (!DateIsCMV(death)) continue;
        int alive = 0;
        for (const RecordNo marriage : Rec_GetMarriages(file, n)) {
            alive = std::max(alive, first_year(Mrg_GetFactDate(file, marriage, MRG_DATE_0)));
            for (const RecordNo child : Rec_GetChildren(file, marriage))
                alive = std::max(alive, first_year(Ind_GetFactDate(file, child, IND_DATE_0)));
        }
        const int last = DateGetYear(DateGetLastYear(death));
        if (first_year(death) < alive && alive < last)
            Ind_SetFactDate(file, n, IND_DATE_1, DateRangeSet(alive, last, DateGetQualifier(death)));
    }
}
