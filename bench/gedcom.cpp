// Import of GEDCOM files: 100,000 people under 2 seconds, twice the people in twice the time.
#include <benchmark/benchmark.h>

#include "exchange/gedcom/export.h"
#include "exchange/gedcom/import.h"
#include "model/model_startup.h"
#include "platform/base/files.h"
#include "storage/lifecycle.h"
#include "storage/undo.h"

namespace {

// Families of two parents and three children, some 300 bytes for each person.
std::string MakeFile(int people) {
    static const char* given[] = {"John", "Mary", "William", "Anna", "Pavel", "Zoë", "Henry", "Ruth"};
    static const char* surnames[] = {"Smith", "Novák",    "van der Berg", "Müller",
                                     "Jones", "Kowalski", "Brown"};
    std::string file = "0 HEAD\r\n1 CHAR UTF-8\r\n";
    for (int i = 1; i <= people; ++i) {
        const std::string n = std::to_string(i), family = std::to_string(i / 5);
        file += "0 @I" + n + "@ INDI\r\n1 NAME " + given[i % 8] + " " + given[i / 8 % 8] + " /" +
                surnames[i % 7] + std::to_string(i % 997) + "/\r\n1 SEX " + (i % 2 ? "M" : "F") +
                "\r\n1 BIRT\r\n2 DATE " + std::to_string(i % 28 + 1) + " MAR " +
                std::to_string(1600 + i % 400) + "\r\n2 PLAC Springfield " + std::to_string(i % 300) +
                ", Somewhere, Far Away\r\n1 DEAT\r\n2 DATE " + std::to_string(1660 + i % 400) +
                "\r\n2 PLAC Another town, Somewhere else\r\n1 OCCU Blacksmith\r\n1 FAM" +
                (i % 5 < 2 ? "S" : "C") + " @F" + family + "@\r\n";
    }
    for (int f = 0; f <= people / 5; ++f) {
        const std::string n = std::to_string(f);
        file += "0 @F" + n + "@ FAM\r\n";
        for (int k = 0; k < 5; ++k)
            if (const int who = f * 5 + k; who >= 1 && who <= people)
                file += std::string("1 ") +
                        (k == 0   ? "HUSB"
                         : k == 1 ? "WIFE"
                                  : "CHIL") +
                        " @I" + std::to_string(who) + "@\r\n";
        file += "1 MARR\r\n2 DATE " + std::to_string(1620 + f % 380) + "\r\n";
    }
    return file + "0 TRLR\r\n";
}

void Import(benchmark::State& state) {
    Db_Startup();
    Model_Startup();
    const std::string bytes = MakeFile(static_cast<int>(state.range(0)));
    const std::string path = File_TempFile("bench.vkw");
    for (auto _ : state) {
        state.PauseTiming();
        File_Delete(path);
        auto file = Db_Create(path);
        Undo_BeginAction(*file, 0);
        state.ResumeTiming();
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(*file, content);
        import.Scan();
        import.Run({});
        Undo_BeginAction(*file, 0);
        state.PauseTiming();
        if (import.Log().Warnings()) state.SkipWithError("the import warned");
        Db_Close(file);
        state.ResumeTiming();
    }
    state.counters["MB"] = static_cast<double>(bytes.size()) / 1e6;
}
BENCHMARK(Import)->Arg(10000)->Arg(100000)->Arg(200000)->Unit(benchmark::kMillisecond)->Iterations(1);

void Export(benchmark::State& state) {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("bench.vkw");
    File_Delete(path);
    auto file = Db_Create(path);
    Undo_BeginAction(*file, 0);
    const GedContent content = Ged_OpenContent(MakeFile(100000));
    GedImporter import(*file, content);
    import.Scan();
    import.Run({});
    for (auto _ : state) Ged_Export(*file, File_TempFile("bench.ged"), {});
}
BENCHMARK(Export)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace

BENCHMARK_MAIN();
