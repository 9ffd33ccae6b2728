#include "exchange/merge/match/namesakes.h"

#include <algorithm>

#include "exchange/merge/match/differences.h"
#include "platform/base/progress.h"

namespace {

constexpr int kNarrowYears = 10;

}  // namespace

Namesakes::Namesakes(Matcher& matcher, std::span<const RecordNo> people) : matcher_(matcher) {
    for (std::uint32_t i = 0; i < people.size(); ++i) {
        WaitBox_CheckAbort();
        const Matcher::Person& person = matcher.Know(people[i]);
        const YearBounds years = Dup_YearsOf(person.birth);
        const bool vague = Dup_DateUnknown(person.birth) || years.high - years.low > kNarrowYears;
        groups_[matcher.SurnameGroup(people[i])][person.name->parts[NameSurname]]
               [person.name->parts[NameGiven]]
                   .push_back({vague, vague ? 0 : years.low, i, people[i]});
    }
    for (auto& [start, surnames] : groups_)
        for (auto& [surname, given_names] : surnames)
            for (auto& [given, bucket] : given_names) std::ranges::sort(bucket);
}

auto Namesakes::FindBuckets(RecordNo individual) -> const std::vector<const Bucket*>& {
    const Matcher::Person& person = matcher_.Know(individual);
    const SimilarNames::Key& name = *person.name;
    if (last_name_ == std::pair(name.exact, person.sex)) return buckets_;
    last_name_ = {name.exact, person.sex};
    buckets_.clear();
    if (const auto group = groups_.find(matcher_.SurnameGroup(individual)); group != groups_.end())
        for (const auto& [surname, given_names] : group->second)
            if (matcher_.Names().AreSurnamesNear(name.parts[NameSurname], surname))
                for (const auto& [given, bucket] : given_names)
                    if (matcher_.Names().MayBeGivenName(name, given, person.sex)) buckets_.push_back(&bucket);
    return buckets_;
}

std::vector<RecordNo> Namesakes::FindAfter(RecordNo individual) {
    const DateValue birth = matcher_.Know(individual).birth;
    const YearBounds years = Dup_DateUnknown(birth) ? YearBounds{0, INT16_MAX} : Dup_YearsOf(birth);
    std::vector<Place> found;
    for (const Bucket* bucket : FindBuckets(individual)) {
        auto other = std::ranges::lower_bound(*bucket, std::pair(false, years.low - kNarrowYears), {},
                                              [](const Place& it) { return std::pair(it.vague, it.year); });
        for (; other != bucket->end(); ++other)
            if (other->individual > individual && (other->vague || other->year <= years.high))
                found.push_back(*other);
    }
    std::ranges::sort(found);
    std::vector<RecordNo> people(found.size());
    std::ranges::transform(found, people.begin(), &Place::individual);
    return people;
}
