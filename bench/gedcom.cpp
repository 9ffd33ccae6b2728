// GEDCOM files: 100,000 people come in under 2 seconds and go out under 1, both in under 300 MB of memory;
// twice the people take twice the time.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>
#include <fstream>

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/import/import_file.h"
#include "exchange/gedcom/lines/markup.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"

namespace {

// The most memory that the whole process holds while this lives, as the kernel counts it.
class PeakMemory {
  public:
    PeakMemory() {
        malloc_trim(0);  // what earlier benchmarks freed
        // Writing 5 here sets the kernel's peak back to what the process holds now. The stream is
        // a temporary, so it is flushed and closed at the end of this statement. What is still
        // held at this moment stays in the figure.
        std::ofstream("/proc/self/clear_refs") << "5";
    }
    double Megabytes() const {
        std::ifstream status("/proc/self/status");
        double kilobytes = 0;
        // Goes through the file word by word until the label, and takes the number after it. The
        // kernel's unit is 1024 bytes, so 300,000 becomes 307.2 MB. If the label is missing, the
        // result is 0.
        for (std::string word; status >> word;)
            if (word == "VmHWM:") status >> kilobytes;
        return kilobytes * 1024 / 1e6;
    }
};

// Families of two parents and three children, some 300 bytes for each person. Every fourth birth cites a
// source, every tenth person has a note.
std::string MakeFile(int people) {
    static const char* given[] = {"John", "Mary", "William", "Anna", "Pavel", "Zoë", "Henry", "Ruth"};
    static const char* surnames[] = {"Smith", "Novák",    "van der Berg", "Müller",
                                     "Jones", "Kowalski", "Brown"};
    std::string file = "0 HEAD\r\n1 CHAR UTF-8\r\n";
    for (int i = 1; i <= people; ++i) {
        // Family f has the people 5f to 5f + 4: persons 5 and 6 are the parents in F1, and 7, 8
        // and 9 the children. The remainder of i by 5 chooses FAMS or FAMC below, and must agree
        // with the roles given in the family records.
        const std::string n = std::to_string(i), family = std::to_string(i / 5);
        // Seven surnames with a number up to 996 behind them make 6979 different ones. Death comes
        // sixty years after birth.
        file += "0 @I" + n + "@ INDI\r\n1 NAME " + given[i % 8] + " " + given[i / 8 % 8] + " /" +
                surnames[i % 7] + std::to_string(i % 997) + "/\r\n1 SEX " + (i % 2 ? "M" : "F") +
                "\r\n1 BIRT\r\n2 DATE " + std::to_string(i % 28 + 1) + " MAR " +
                std::to_string(1600 + i % 400) + "\r\n2 PLAC Springfield " + std::to_string(i % 300) +
                ", Somewhere, Far Away\r\n" + (i % 4 ? "" : "2 SOUR @S1@\r\n3 PAGE " + n + "\r\n") +
                "1 DEAT\r\n2 DATE " + std::to_string(1660 + i % 400) +
                "\r\n2 PLAC Another town, Somewhere else\r\n1 OCCU Blacksmith\r\n1 FAM" +
                (i % 5 < 2 ? "S" : "C") + " @F" + family + "@\r\n";
        if (i % 10 == 0)
            file += "1 NOTE Came over the sea as a child, and never spoke of it.\r\n2 CONT Ask aunt " + n +
                    ".\r\n";
    }
    // The last number is included, since people / 5 is the family of the last person: of 10,000
    // people, number 10,000 stands alone in F2000.
    for (int f = 0; f <= people / 5; ++f) {
        const std::string n = std::to_string(f);
        file += "0 @F" + n + "@ FAM\r\n";
        // Number 0 doesn't exist, so F0 has a wife and children but no husband; numbers beyond the
        // last person are left out likewise.
        for (int k = 0; k < 5; ++k)
            if (const int who = f * 5 + k; who >= 1 && who <= people)
                file += std::string("1 ") +
                        (k == 0   ? "HUSB"
                         : k == 1 ? "WIFE"
                                  : "CHIL") +
                        " @I" + std::to_string(who) + "@\r\n";
        file += "1 MARR\r\n2 DATE " + std::to_string(1620 + f % 380) + "\r\n";
    }
    return file + "0 @S1@ SOUR\r\n1 TITL Parish register\r\n0 TRLR\r\n";
}

std::string WriteFile(int people) {
    const std::string path = File_TempFile("bench.ged");
    SafeFile out(path);
    out.Write(MakeFile(people));
    out.Commit();
    return path;
}

std::unique_ptr<FamilyFile> NewFile() {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("bench.vkw");
    // This runs again for each size of Import and for Export, so a file left by an earlier one is
    // removed before the new one is created.
    File_Delete(path);
    return Db_Create(path);
}

// -> the number of warnings
int Read(FamilyFile& file, const std::string& path) {
    return Ged_ImportFile(file, file.path, path, [](auto&&...) { return true; }).warnings;
}

void Import(benchmark::State& state) {
    const std::string path = WriteFile(static_cast<int>(state.range(0)));
    auto file = NewFile();
    // Begins after the GEDCOM text has been written and its string freed, so the peak is that of
    // the import and not of making its input.
    const PeakMemory memory;
    // A second iteration would import into a file that is already filled, hence the single one.
    for (auto _ : state)
        if (Read(*file, path)) state.SkipWithError("the import warned");
    state.counters["peak_MB"] = memory.Megabytes();
    state.counters["file_MB"] = static_cast<double>(std::filesystem::file_size(path)) / 1e6;
    Db_Close(file);
}
BENCHMARK(Import)->Arg(10000)->Arg(100000)->Arg(200000)->Unit(benchmark::kMillisecond)->Iterations(1);

void Export(benchmark::State& state) {
    auto file = NewFile();
    Read(*file, WriteFile(100000));
    // The import above is neither timed nor part of the peak, except for the memory that the open
    // file still holds.
    const PeakMemory memory;
    for (auto _ : state) Ged_Export(*file, File_TempFile("bench.ged"), {});
    state.counters["peak_MB"] = memory.Megabytes();
    Db_Close(file);
}
BENCHMARK(Export)->Unit(benchmark::kMillisecond)->Iterations(1);

void ReadNoteOfMarks(benchmark::State& state) {
    std::u16string note = u"<p>";
    // None of these tags is closed. A reader that looked for the missing '>' anew from each '<'
    // would search up to 300,000 characters 100,000 times, and the time would show it.
    for (int i = 0; i < 100000; ++i) note += u"<b ";
    for (auto _ : state) benchmark::DoNotOptimize(Ged_WithoutMarkup(note));
}
BENCHMARK(ReadNoteOfMarks)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
