#include "model/kin/dated_kin.h"

#include <cmath>

#include "model/kin/family_graph.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"

namespace {

// Years between two births or from a birth to another event, and how much that varies (the square of it).
struct Step {
    int years, variance;
};
constexpr Step kGeneration = {29, 64}, kCouple = {0, 25}, kToWedding = {24, 49}, kToDeath = {55, 625};

}  // namespace

std::optional<int> Life_YearOf(DateValue date) {
    if (date == DateEmpty || DateIsUnknown(date) || DateIsLDS(date) || DateIsRange(date) || DateIsCMV(date))
        return {};
    const int year = DateGetYear(date);
    return year ? std::optional(year) : std::nullopt;
}

DatedKin::DatedKin(const FamilyFile& file) : people_(Ind_GetCount(file)), guesses_(Ind_GetTableSize(file)) {
    const FamilyGraph graph(file);
    std::vector<RecordNo> found;  // the nearest to a date first
    const auto guess = [&](RecordNo n, int year, int variance) {
        if (!n || guesses_[n].is_made) return;
        guesses_[n] = {true, year, variance};
        found.push_back(n);
    };
    const auto read = [&](RecordNo n, DateValue date, Step since_birth) {
        if (const auto year = Life_YearOf(date)) guess(n, *year - since_birth.years, since_birth.variance);
    };
    const RecordNo end = Ind_GetTableSize(file);
    for (RecordNo n = 1; n < end; ++n)
        if (Ind_IsInUse(file, n)) read(n, Ind_GetFactDate(file, n, IND_DATE_0), {});
    for (RecordNo n = 1; n < end; ++n) {
        if (guesses_[n].is_made || !Ind_IsInUse(file, n)) continue;
        for (const RecordNo marriage : graph.MarriagesOf(n))
            if (Mrg_GetKind(file, marriage) == MarriageMarried)
                read(n, Mrg_GetFactDate(file, marriage, MRG_DATE_0), kToWedding);
        read(n, Ind_GetFactDate(file, n, IND_DATE_1), kToDeath);
    }
    for (std::size_t i = 0; i < found.size(); ++i) {
        const Guess from = guesses_[found[i]];
        const auto reach = [&](RecordNo n, int years, Step step) {
            guess(n, from.year + years, from.variance + step.variance);
        };
        for (const ParentLink& link : graph.ParentsOf(found[i])) {
            const FamilyGraph::Family family = graph.FamilyOf(link.marriage);
            for (const RecordNo parent : {family.husband, family.wife})
                reach(parent, -kGeneration.years, kGeneration);
        }
        for (const RecordNo marriage : graph.MarriagesOf(found[i])) {
            const FamilyGraph::Family family = graph.FamilyOf(marriage);
            for (const RecordNo partner : {family.husband, family.wife}) reach(partner, 0, kCouple);
            for (const RecordNo child : family.children) reach(child, kGeneration.years, kGeneration);
        }
    }
}

std::optional<DatedKin::Birth> DatedKin::BirthOf(RecordNo individual) const {
    if (individual >= guesses_.size() || !guesses_[individual].is_made) return {};
    const Guess& guess = guesses_[individual];
    return Birth{guess.year, static_cast<int>(2 * std::sqrt(guess.variance))};
}
