// What the check of a whole file costs with 100,000 people, and its backup; and how long the check of 400,000
// serves nobody.

#include "storage/check/check.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <filesystem>

#include "lifelike_people.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/backup/backup.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

namespace {

constexpr int people = 100000;

// Families of four children, with names, dates and places.
std::unique_ptr<FamilyFile>& People() {
    // Built at the first call and then shared by the benchmarks that call this, so whoever changes
    // the file changes it for the later ones. Callers ask for it before their timed loop, which
    // keeps the building out of the times.
    static std::unique_ptr<FamilyFile> file = [] {
        Db_Startup();
        Model_Startup();
        auto made = Db_Create(File_TempFile("bench.vkw"));
        RecordNo marriage = 0, father = 0;
        for (int i = 0; i < people; ++i) {
            const RecordNo n = Rec_NewInd(*made, i % 2 ? SexFemale : SexMale);
            Ind_SetName(*made, n, IND_NAME,
                        Name_SetText(u"Anna Maria Magdalena " + ToUtf16(std::to_string(i))));
            for (const FIELDCODE date : {IND_DATE_0, IND_DATE_1})
                Ind_SetFactDate(*made, n, date, DateSet(1600 + i / 300, 3, 5, DatePlain));
            for (const FIELDCODE line : {IND_LINE_0, IND_LINE_1})
                Ind_SetFactLine(*made, n, line, u"Stavanger, Rogaland, Norway");
            // The order of these steps makes the families. i = 0 and i = 1 marry, and i = 2 to 5
            // become their children. At i = 5 the person is first added to the old marriage and
            // then founds the next one with i = 4, so `marriage` must not be replaced before this
            // line.
            if (marriage) Rec_AddChild(*made, n, {marriage});
            if (i % 4 == 0) father = n;
            if (i % 4 != 1) continue;
            marriage = Rec_NewMrg(*made);
            Rec_AddMarriage(*made, father, marriage, true);
            Rec_AddMarriage(*made, n, marriage, false);
        }
        Cache_Commit(*made);
        return made;
    }();
    return file;
}

void BM_CheckOf100000People(benchmark::State& state) {
    const FamilyFile& file = *People();
    for (auto _ : state) {
        if (!Check_Run(file).IsClean()) state.SkipWithError("the file should be sound");
    }
}
BENCHMARK(BM_CheckOf100000People)->Unit(benchmark::kMillisecond)->Iterations(2);

void CheckGreatFamily(benchmark::State& state) {
    const LifelikePeople family(4 * people);
    std::clock_t served = 0, longest = 0;
    const auto serve = [&] {
        // The time since the last call, and the start of the next pause. std::clock counts
        // processor time of the process, so time spent waiting for the disk is left out.
        longest = std::max(longest, std::clock() - std::exchange(served, std::clock()));
    };
    // Showing the box and pumping both count as serving, so a pause ends at either.
    WaitBox_SetWindow({.show = [&](int, int) { return serve(), false; }, .close = [] {}, .pump = serve});
    for (auto _ : state) {
        served = std::clock();
        if (!Check_Run(*family.file).IsClean()) state.SkipWithError("the file should be sound");
        // The stretch from the last pump to the end of the check is a pause too.
        serve();
    }
    // The callbacks refer to local variables of this function, so they have to go before it
    // returns.
    WaitBox_SetWindow({});
    // Clock ticks become milliseconds: with 1,000,000 ticks a second, 50,000 ticks give 50.
    state.counters["longest_pause"] = 1000.0 * static_cast<double>(longest) / CLOCKS_PER_SEC;
}
BENCHMARK(CheckGreatFamily)->Unit(benchmark::kMillisecond)->Iterations(1);

void CountBytes(benchmark::State& state) {
    // Both directions count the size of the family file and not of the backup, so their speeds can
    // be compared.
    const auto size = static_cast<std::int64_t>(std::filesystem::file_size(People()->path));
    state.SetBytesProcessed(state.iterations() * size);
}

void BackUp(benchmark::State& state) {
    std::unique_ptr<FamilyFile>& file = People();
    const std::string backup = File_TempFile("bench.fbc");
    for (auto _ : state) {
        File_Delete(backup);
        if (!Backup_Run(file, backup, true)) state.SkipWithError("no backup");
    }
    CountBytes(state);
}
BENCHMARK(BackUp)->Unit(benchmark::kMillisecond);

void Restore(benchmark::State& state) {
    const std::string backup = File_TempFile("to restore.fbc"), restored = File_TempFile("restored.vkw");
    // The benchmark library may call this function several times while it looks for a number of
    // iterations. The backup is made when it isn't there yet, so Restore doesn't depend on BackUp
    // having run.
    if (!File_Exists(backup)) Backup_Run(People(), backup, true);
    for (auto _ : state) {
        File_Delete(restored);
        if (!Backup_Restore(restored, backup)) state.SkipWithError("not restored");
    }
    CountBytes(state);
}
BENCHMARK(Restore)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
