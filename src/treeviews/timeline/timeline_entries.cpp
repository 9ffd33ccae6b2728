/*
 * Works out which bars a timeline shows and in what order. Each person's dates, helped by
 * estimates where years are missing, become a span of years; those without a start go to the
 * undated list. The spans together then decide which events are near enough to join, so people
 * must come before events. Sorting runs last, on a span over the finished entries. Entries point
 * to their events, which must therefore outlive the result.
 */
#include "treeviews/timeline/timeline_entries.h"

#include <algorithm>
#include <climits>
#include <optional>

#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/kin/life_estimate.h"
#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"
#include "platform/base/text/locale.h"

namespace {

constexpr int LongestGuessedLife = 120, FirstRealYear = 100, Married = 2;

bool IsUncertain(DateValue date) {
    const int qualifier = DateGetQualifier(date);
    return DateIsRange(date) || qualifier == DateBefore || qualifier == DateAbout || qualifier == DateAfter;
}

class LifeSpans {
  public:
    // A this_year of 2024 gives 2028, while 2020 stays 2020.
    LifeSpans(const FamilyFile& file, int this_year) : file_(file), horizon_(this_year + this_year % 10) {}

    std::optional<TimelineEntry> Of(RecordNo person) {
        const DateValue birth = Ind_GetFactDate(file_, person, IND_DATE_0),
                        death = Ind_GetFactDate(file_, person, IND_DATE_1);
        TimelineEntry life{.individual = person,
                           .start = DateGetMidYear(birth),
                           .end = DateGetMidYear(death),
                           .first = birth};
        // A year below 100, which includes a missing one, isn't taken as a real birth year and
        // calls for an estimate.
        life.start_uncertain = life.start < FirstRealYear || IsUncertain(birth);
        LifeYears years;
        if (life.start < FirstRealYear || life.end <= 0) years = Est_LifeYears(Estimator(), file_, person);
        // Without a usable estimate, a year from 1 to 99 stays as it is, but marked uncertain.
        if (life.start < FirstRealYear && years.birth && years.birth->low > 0) life.start = years.birth->low;
        if (life.start <= 0) return {};

        life.end_uncertain = life.end <= 0 || IsUncertain(death);
        if (life.end <= 0) {
            // An estimated death goes before the horizon. Someone counts as living only if no
            // death is recorded and the bar ends less than ten years before the horizon: with
            // 2028, after 2018.
            life.end = years.death && years.death->high ? years.death->high : horizon_;
            life.living = !Rec_HasDied(file_, person) && life.end > horizon_ - 10;
        }
        // Contradictory dates still give a bar: born 1850 and died 1840 becomes 1850 to 1851.
        if (life.end < life.start) life.end = life.start + 1, life.end_uncertain = true;
        // Only guessed spans are cut. Someone born in 1850 with no known death and a horizon of
        // 2028 ends in 1970 and no longer counts as living; two certain dates keep their distance,
        // however long.
        if ((life.start_uncertain || life.end_uncertain) && life.end > life.start + LongestGuessedLife)
            life.end = life.start + LongestGuessedLife, life.end_uncertain = true, life.living = false;
        return life;
    }

  private:
    // The tables are loaded when the first person needs an estimate, and then serve all the others
    // of this timeline.
    const LifeEstimator& Estimator() {
        return estimator_ ? *estimator_ : estimator_.emplace(Est_LoadTables());
    }

    const FamilyFile& file_;
    const int horizon_;  // where the bars of the living end, a little ahead of today
    std::optional<LifeEstimator> estimator_;
};

std::u16string Timeline_SortName(const FamilyFile& file, RecordNo person, bool married_names) {
    const NameValue name = Ind_GetName(file, person);
    const RecordNo marriage = married_names ? Rec_GetPrefMarriage(file, person) : 0;
    // The husband's surname is used only if the preferred marriage has the kind Married, she is
    // its wife, and both sexes are recorded to match. If one condition fails, her own name is used
    // below.
    if (marriage && Mrg_GetKind(file, marriage) == Married && Rec_GetWife(file, marriage) == person &&
        Ind_GetSex(file, person) == SexFemale)
        if (const RecordNo husband = Rec_GetHusband(file, marriage);
            husband && Ind_GetSex(file, husband) == SexMale)
            return Name_FormatWithSpouse(Ind_GetName(file, husband), name, {NameSurnameFirst},
                                         Ind_GetNumber(file, person, IND_NAME_FMT));
    return Name_Format(name, NameSurnameFirst);
}

// The keys are read once for each entry. Within a year the uncertain come first: no date can be told from
// them.
void Sort(const FamilyFile& file, std::span<TimelineEntry> entries, const TimelineOptions& options) {
    struct Keyed {
        TimelineEntry entry;
        DateValue date = DateEmpty;
        std::u16string name = {};
    };
    // AsGiven counts as not by birth, so events sorted under that order go by name.
    const bool by_birth = options.order == TimelineOrder::ByBirth;
    std::vector<Keyed> keyed;
    for (const TimelineEntry& entry : entries) {
        Keyed& key = keyed.emplace_back(entry);
        if (!by_birth)
            key.name = entry.event ? entry.event->name
                                   : Timeline_SortName(file, entry.individual, options.married_names);
        else if (!entry.start_uncertain)
            key.date = entry.first;
    }
    const auto before = [&](const Keyed& a, const Keyed& b) {
        if (!by_birth) return Locale_StringCompare(a.name, b.name, IgnoreCase) < 0;
        return a.entry.start != b.entry.start ? a.entry.start < b.entry.start
                                              : DateCompare(a.date, b.date) < 0;
    };
    // Descending order swaps the arguments instead of negating the result: negation would put
    // equal entries before each other, which a sort must not be told. Equal entries keep their
    // given order both ways.
    std::ranges::stable_sort(keyed, [&](const Keyed& a, const Keyed& b) {
        return options.ascending ? before(a, b) : before(b, a);
    });
    std::ranges::transform(keyed, entries.begin(), &Keyed::entry);
}

}  // namespace

TimelineEntries Timeline_BuildEntries(const FamilyFile& file, std::span<const RecordNo> people,
                                      std::span<const HistEvent> events, const TimelineOptions& options) {
    TimelineEntries result;
    std::vector<TimelineEntry>& entries = result.entries;
    LifeSpans lives(file, options.this_year);
    // If nobody gets a bar, latest stays 0 and no event can pass the test below.
    int earliest = INT_MAX, latest = 0;
    for (std::size_t i = 0; i < people.size(); ++i) {
        WaitBox(i, people.size());
        const std::optional<TimelineEntry> life = lives.Of(people[i]);
        if (!life) {
            result.undated.push_back(people[i]);
            continue;
        }
        entries.push_back(*life);
        earliest = std::min(earliest, life->start);
        latest = std::max(latest, life->end);
    }
    const std::size_t bars_of_people = entries.size();
    for (const HistEvent& event : events) {
        const int start = DateGetYear(event.start), end = DateGetYear(event.end);
        // An event must touch the years of the people: with bars from 1850 to 1920, one of 1845 to
        // 1849 stays out and one of 1920 to 1930 comes in. An end before the start also keeps it
        // out.
        if ((event.categories & options.categories) && start > 0 && end >= std::max(earliest, start) &&
            start <= latest)
            entries.push_back({.event = &event, .start = start, .end = end, .first = event.start});
    }
    // Taken only now, since adding entries could move them and leave the span dangling.
    const std::span<TimelineEntry> all = entries;
    const bool sorted = options.order != TimelineOrder::AsGiven;
    if (sorted) Sort(file, options.events_at_bottom ? all.first(bars_of_people) : all, options);
    // People in their given order are left alone, and the events behind them are sorted by
    // themselves.
    if (!sorted || options.events_at_bottom) Sort(file, all.subspan(bars_of_people), options);
    return result;
}
