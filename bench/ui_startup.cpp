// The program itself, from its start until the family of a file with 100,000 people is on the screen.

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "model/people/individual.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"

namespace {

std::string MakeFile() {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("start.vkw");
    auto file = Db_Create(path);
    RecordNo person = 0;
    for (int i = 0; i < 100000; ++i) person = Rec_NewInd(*file, SexMale);
    Ind_SetName(*file, person, IND_NAME, Name_SetText(u"Ludvig Stavang"));
    DBPrefsSetCurrentInd(*file, person);
    Db_Close(file);
    return path;
}

// By the clock, with the scripted user's own start. He ends the program without closing the file, so each
// start gets a new copy of it.
void StartProgram(benchmark::State& state) {
    const std::string made = MakeFile(), path = File_TempFile("copy.vkw"),
                      script = File_TempFile("start.drive");
    std::ofstream(script) << "expect #101 = Ludvig Stavang\n";
    setenv("VINEKEEP_PROGRAM", VINEKEEP_PROGRAM, 1);
    const std::string command = "'" VINEKEEP_DRIVE "' '" + script + "' '" + path + "'";
    std::chrono::duration<double, std::milli> total{};
    for (auto _ : state) {
        std::filesystem::copy_file(made, path, std::filesystem::copy_options::overwrite_existing);
        const auto start = std::chrono::steady_clock::now();
        if (std::system(command.c_str()) != 0) return state.SkipWithError("the family wasn't shown");
        total += std::chrono::steady_clock::now() - start;
    }
    state.counters["clock_ms"] = total.count() / static_cast<double>(state.iterations());
}
BENCHMARK(StartProgram)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
