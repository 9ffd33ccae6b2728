// Search results with three hits for each of 100,000 people: reading them, and building their rows.

#include <benchmark/benchmark.h>

#include "many_people.h"
#include "namesearch/report/file_report.h"
#include "namesearch/rows/result_model.h"

namespace {

// The lambda runs on the first call only, so both benchmarks share one file. Its People object is
// never deleted, which keeps the returned reference valid until the program ends.
FamilyFile& WithReport() {
    static People& people = []() -> People& {
        People& made = *new People(many);
        NsFile report;
        report.report.version = 22;
        report.report.sources = {{.id = 1, .flags = SourceExtended | SourceByRecord},
                                 {.id = 2, .flags = SourceOfCouples},
                                 {.id = 3}};
        // Scores run from 11 to 14: person 1 gets 13, 14 and 11 from sources 1, 2 and 3.
        for (RecordNo n = 1; n <= many; ++n)
            for (int source = 1; source <= 3; ++source)
                report.SetScore(report.AddHit(n, source, n / 2, {"Ann", "Lee"}), 11 + (n + source) % 4);
        report.Save(*made.file);
        return made;
    }();
    return *people.file;
}

void SearchStars(benchmark::State& state) {
    FamilyFile& file = WithReport();
    for (auto _ : state) {
        // Without this the level could come from a report that is already cached, and the reading
        // would go unmeasured.
        NsFile_FreeCache(file);
        benchmark::DoNotOptimize(NsFile_IndHitLevel(file, 1));
    }
}
BENCHMARK(SearchStars)->Iterations(1);

void SearchResultRows(benchmark::State& state) {
    FamilyFile& file = WithReport();
    for (auto _ : state) {
        // Loaded inside the loop, so the time covers the reading as well as the rows.
        NsFile report = NsFile::Load(file);
        benchmark::DoNotOptimize(
            NsModel(file, report, {.report_sort = SortByIndividual, .all_stars = true}).LineTotal());
    }
}
BENCHMARK(SearchResultRows)->Iterations(1);

}  // namespace

BENCHMARK_MAIN();
