// Appending and merging, with a user who takes everybody and agrees to everything.
#include <benchmark/benchmark.h>

#include <numeric>

#include "exchange/merge/append.h"
#include "exchange/merge/match/duplicates.h"
#include "exchange/merge/report/report_rows.h"
#include "lifelike_people.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "model/sources/sources.h"
#include "platform/base/resources/texts.h"
#include "storage/records/ind_record.h"

namespace {

// Answers the questions of appending and merging without waiting for anybody. With `choice` set to
// Cancel, the benchmarks of duplicates time the search and not the merging.
struct WillingUser : AppendQuestions {
    std::optional<std::vector<RecordNo>> ChoosePeople(FamilyFile& source) override {
        std::vector<RecordNo> all;
        for (RecordNo n = 1; n < Ind_GetTableSize(source); ++n) all.push_back(n);
        return all;
    }
    AppendChoice AskWhatToDo(MergeJob&) override { return choice; }
    ReviewEnd Review(MergeJob&, PairReview& review) override {
        // Merges before asking for the next pair, so the review must start on a pair.
        do review.Merge();
        while (review.Next());
        return ReviewEnd::Done;
    }
    bool MayGiveUp() override { return false; }
    // The report is built and its rows are counted although nobody sees it, so its cost is part of
    // the time.
    void ShowResult(MergeJob& job) override { benchmark::DoNotOptimize(MergeReport(job, true).Count()); }
    AppendChoice choice = AppendChoice::Merge;
};

// Ten generations of couples with two children each. `undated`: one in so many has no dates.
struct Families : People {
    // The people come from People with dates of their own; here births are replaced and deaths are
    // emptied. `count` has to be at least 10, or a generation would be empty and the year would
    // divide by 0.
    explicit Families(RecordNo count, RecordNo undated = 0) : People(count) {
        const RecordNo generation = count / 10;
        std::vector<RecordNo> children(generation);
        // With 100,000 people a generation is 10,000, so person 10,001 is born between 1730 and
        // 1739.
        for (RecordNo n = 1; n <= count; ++n) {
            const int year =
                1700 + 30 * static_cast<int>((n - 1) / generation) + static_cast<int>(random() % 10);
            const bool dated = !undated || n % undated;
            Ind_SetFactDate(*file, n, IND_DATE_0,
                            dated ? DateSet(year, 1 + n % 12, 1 + n % 28, DatePlain) : DateEmpty);
            Ind_SetFactDate(*file, n, IND_DATE_1, DateEmpty);
        }
        // Stops before the last generation, which has no children. With 10 people a generation is
        // one person, who can't form a couple, so all ten stay unrelated.
        for (RecordNo first = 1; generation > 1 && first + generation <= count; first += generation) {
            std::iota(children.begin(), children.end(), first + generation);
            // Couples are neighbours by number, so without shuffling the two children of a couple
            // would marry each other.
            std::ranges::shuffle(children, random);
            for (RecordNo i = 0; i + 1 < generation; i += 2) {
                const RecordNo family = Rec_NewMrg(*file);
                // Couple i and i + 1 gets the children at the same two places of the shuffled
                // list, so with an even generation everybody after the first has one pair of
                // parents.
                for (const RecordNo k : {i, i + 1}) {
                    Rec_AddMarriage(*file, first + k, family, k == i);
                    Rec_AddChild(*file, children[k], {family, {}, {}});
                }
            }
        }
        Cache_Commit(*file);
    }
};

void AppendTen(benchmark::State& state) {
    Families target(many), source(10);
    WillingUser user;
    for (auto _ : state) Append_File(*target.file, {*source.file, u"Ten"}, user);
}
BENCHMARK(AppendTen)->Unit(benchmark::kMillisecond)->Iterations(1);

void MergeWithCopy(benchmark::State& state) {
    // Both start from the same seeds and the same count, so the second is a copy of the first,
    // with equal names, dates and families.
    Families target(10000), source(10000);
    WillingUser user;
    for (auto _ : state) Append_File(*target.file, {*source.file, u"Copy"}, user);
    // Without merging there would be 20,000 people; up to 100 may stay unmatched.
    if (Ind_GetCount(*target.file) > 10100) state.SkipWithError("the copy wasn't merged");
}
BENCHMARK(MergeWithCopy)->Unit(benchmark::kMillisecond)->Iterations(1);

void FindDuplicates(benchmark::State& state) {
    Families people(many, 5);
    WillingUser user;
    user.choice = AppendChoice::Cancel;
    for (auto _ : state) Merge_Duplicates(*people.file, user);
}
BENCHMARK(FindDuplicates)->Unit(benchmark::kMillisecond)->Iterations(1);

void FindDuplicatesInLifelikeFamily(benchmark::State& state) {
    LifelikePeople people(static_cast<int>(state.range(0)));
    WillingUser user;
    user.choice = AppendChoice::Cancel;
    for (auto _ : state) Merge_Duplicates(*people.file, user);
}
BENCHMARK(FindDuplicatesInLifelikeFamily)
    ->Arg(12000)
    ->Arg(59000)
    ->Arg(118000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

// "Birth certificate", each with another number.
void FindEqualSources(benchmark::State& state) {
    // One person, because just the file is needed.
    People people(1);
    for (int i = 0; i < 7200; ++i)
        Cite_WriteSource(*people.file, Cite_NewSource(*people.file),
                         {.title = u"Birth certificate", .call_number = ToUtf16(std::to_string(i))});
    // The title alone can't tell these sources apart: comparing all with all would take 25,916,400
    // pairs.
    for (auto _ : state) benchmark::DoNotOptimize(Dup_FindSources(*people.file));
}
BENCHMARK(FindEqualSources)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace

BENCHMARK_MAIN();
