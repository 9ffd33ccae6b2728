// One large contribution through the whole batch processor.

#include <benchmark/benchmark.h>

#include "many_people.h"
#include "model/kin/link_lists.h"
#include "model/people/marriage.h"
#include "rpx/entry.h"

namespace {

// Families of four, in which each father is a child of an earlier one. Every fifth person has no dates.
void MakeFamilies(FamilyFile& file, RecordNo count) {
    for (RecordNo n = 1; n + 3 <= count; n += 4) {
        // The father is the second child of the family before: at n = 5 he is person 4, and person
        // 5 stays without relatives. At n = 1, 41 or 81 a new line starts with person n himself as
        // the father, so a full line has ten generations.
        const RecordNo husband = n > 4 && n % 40 != 1 ? n - 1 : n, marriage = Mrg_New(file, husband);
        // Thirty years lie between generations: n = 5 gives 1730, n = 37 gives 1970, and n = 41
        // starts at 1700 again. The children get the birth year of the next family's parents.
        const int born = 1700 + static_cast<int>(n % 40 / 4) * 30;
        for (RecordNo one = n; one < n + 4; ++one) {
            const int year = born + (one < n + 2 ? 0 : 30);
            Ind_SetFactDate(file, one, IND_DATE_0, one % 5 ? DateSet(year, 5, 1, DatePlain) : DateEmpty);
            Ind_SetFactDate(file, one, IND_DATE_1,
                            one % 5 && year < 1950 ? DateSet(year + 70, 5, 1, DatePlain) : DateEmpty);
        }
        // The marriage names its partners and children here, and they name the marriage in the two
        // loops below. A change at one end needs the same change at the other.
        Mrg_SetKind(file, marriage, MarriageMarried);
        Links_SetHusband(file, marriage, husband);
        Links_SetWife(file, marriage, n + 1);
        Links_SetChildren(file, marriage, std::vector{n + 2, n + 3});
        for (const RecordNo partner : {husband, n + 1})
            Links_SetMarriages(file, partner, std::vector{marriage});
        for (const RecordNo child : {n + 2, n + 3})
            Links_SetParents(file, child, std::vector{ParentLink{marriage}});
        Cache_CommitIfSpilled(file);
    }
}

void OneFile(benchmark::State& state) {
    const auto count = static_cast<RecordNo>(state.range(0));
    Rpx_Startup();
    People people(count);
    MakeFamilies(*people.file, count);
    // The run gets the path and not the open file, so the file is closed first.
    Db_Close(people.file);
    RpxOperator nobody;
    RpxRun run(nobody, {.input = people.path});
    for (auto _ : state)
        if (const RpxError error = Rpx_RunStage(RpxMode::All, run)) state.SkipWithError(error.Text().c_str());
}
BENCHMARK(OneFile)
    ->Name("BatchOneFile")
    ->Arg(many / 10)
    ->Arg(many)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
