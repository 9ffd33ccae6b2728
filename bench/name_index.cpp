// The orders of individuals at 100,000 people: what a new name, a typed name and a position cost.
#include "storage/indexes/name_index.h"

#include <benchmark/benchmark.h>

#include "many_people.h"

namespace {

// Each pass renames one person drawn at random and then uses the index once. The people are made
// before the loop, so their cost is not measured.
void Rename(benchmark::State& state) {
    const auto count = static_cast<RecordNo>(state.range(0));
    People people(count);
    for (auto _ : state) {
        // Record numbers start at 1, so the remainder 0 to count - 1 is moved up by one.
        Ind_SetName(*people.file, 1 + people.random() % count, IND_NAME, people.SomeName());
        // Asking for the count brings whatever the index puts off until its next use into the
        // measured time.
        NameNdx_GetCount(*people.file);
    }
}
BENCHMARK(Rename)->ArgName("people")->Arg(1000)->Arg(many)->Unit(benchmark::kMicrosecond);

void FindTypedName(benchmark::State& state) {
    People people(many);
    for (auto _ : state) {
        const std::u16string_view surname = Name_GetPart(people.SomeName(), NameSurname);
        benchmark::DoNotOptimize(NameNdx_FindPrefix(*people.file, surname.substr(0, state.range(0))));
    }
}
BENCHMARK(FindTypedName)->ArgName("letters")->Arg(1)->Arg(3)->Arg(20)->Unit(benchmark::kMicrosecond);

void ReadPosition(benchmark::State& state) {
    People people(many);
    std::uint32_t next = 0;
    for (auto _ : state) {
        // With 0 the positions go 0, 1, 2 and so on, and the remainder below starts them over
        // after the last person; with 1 they jump about.
        const auto position = static_cast<std::uint32_t>(state.range(0) ? people.random() : next++);
        benchmark::DoNotOptimize(NameNdx_GetAt(*people.file, position % many));
    }
}
BENCHMARK(ReadPosition)->ArgName("anywhere")->Arg(0)->Arg(1);

}  // namespace

BENCHMARK_MAIN();
