// The family file at the size of a large one: 100,000 people with five records each. The counters of Open and
// Commit tell how many bytes were read and written; neither may grow with the file.
#include <benchmark/benchmark.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <random>

#include "platform/base/files.h"
#include "storage/chain.h"
#include "storage/ind_record.h"
#include "storage/lifecycle.h"
#include "storage/undo.h"

namespace {

std::uint64_t bytes_read, writes, flushes;

}  // namespace

// Counted on the way to the system.
extern "C" ssize_t pread(int file, void* to, std::size_t count, off_t offset) {
    const long done = syscall(SYS_pread64, file, to, count, offset);
    if (done > 0) bytes_read += static_cast<std::uint64_t>(done);
    return done;
}
extern "C" ssize_t pwrite(int file, const void* from, std::size_t count, off_t offset) {
    ++writes;
    return syscall(SYS_pwrite64, file, from, count, offset);
}
extern "C" int fdatasync(int file) {
    ++flushes;
    return static_cast<int>(syscall(SYS_fdatasync, file));
}
extern "C" int msync(void* from, std::size_t count, int flags) {
    ++flushes;
    return static_cast<int>(syscall(SYS_msync, from, count, flags));
}

namespace {

constexpr RecordNo people = 100000;

void AddPeople(FamilyFile& file, RecordNo count) {
    Undo_BeginAction(file, 0);
    for (RecordNo i = 0; i < count; ++i) {
        const RecordNo n = Ind_TakeRecord(file);
        for (int chain = 0; chain < 5; ++chain) {
            Store32(Ind_GetForWrite(file, n) + 4 * chain,
                    Chain_Write(file, 0, Bytes(40, 'x'), IND_LINE_0, n));
        }
        Cache_CommitIfSpilled(file);
    }
    Cache_Commit(file);
}

const std::string& LargeFile() {
    static const std::string path = [] {
        Db_Startup();
        const std::string name = File_TempFile("large.vkw");
        std::unique_ptr<FamilyFile> file = Db_Create(name);
        AddPeople(*file, people);
        Db_Close(file);
        return name;
    }();
    return path;
}

std::unique_ptr<FamilyFile> OpenLarge() { return Db_Open(LargeFile()); }

long MemoryKb() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmRSS:")) return std::stol(line.substr(6));
    }
    return 0;
}

void StorageCreate(benchmark::State& state) {
    Db_Startup();
    for (auto _ : state) {
        const std::string name = File_TempFile("new.vkw");
        File_Delete(name);
        std::unique_ptr<FamilyFile> file = Db_Create(name);
        AddPeople(*file, people);
        Db_Close(file);
    }
}
BENCHMARK(StorageCreate)->Unit(benchmark::kMillisecond);

void StorageOpen(benchmark::State& state) {
    LargeFile();
    for (auto _ : state) {
        bytes_read = 0;
        std::unique_ptr<FamilyFile> file = OpenLarge();
        state.PauseTiming();
        state.counters["KB_read"] = static_cast<double>(bytes_read) / 1024;
        Db_Close(file);
        state.ResumeTiming();
    }
}
BENCHMARK(StorageOpen)->Unit(benchmark::kMillisecond);

void StorageCommitOneFact(benchmark::State& state) {
    std::unique_ptr<FamilyFile> file = OpenLarge();
    std::mt19937 random(1);
    std::uint8_t text[40] = {};
    for (auto _ : state) {
        const RecordNo n = 1 + random() % people;
        ++text[0];
        Undo_BeginAction(*file, 12);
        Chain_Write(*file, Load32(Ind_Get(*file, n)), text, IND_LINE_0, n);
        writes = flushes = 0;
        Cache_Commit(*file);
        state.counters["writes"] = static_cast<double>(writes);
        state.counters["flushes"] = static_cast<double>(flushes);
    }
    Db_Close(file);
}
BENCHMARK(StorageCommitOneFact)->Unit(benchmark::kMicrosecond);

// The same, kept while it can still be undone.
void StorageSaveOneFact(benchmark::State& state) {
    std::unique_ptr<FamilyFile> file = OpenLarge();
    std::mt19937 random(1);
    std::uint8_t text[40] = {0, 1};  // not what StorageCommitOneFact left
    for (auto _ : state) {
        state.PauseTiming();
        const RecordNo n = 1 + random() % people;
        ++text[0];
        Undo_BeginAction(*file, 12);
        Chain_Write(*file, Load32(Ind_Get(*file, n)), text, IND_LINE_0, n);
        writes = flushes = 0;
        state.ResumeTiming();
        Undo_Save(*file);
        state.counters["writes"] = static_cast<double>(writes);
        state.counters["flushes"] = static_cast<double>(flushes);
    }
    Db_Close(file);
}
BENCHMARK(StorageSaveOneFact)->Unit(benchmark::kMicrosecond)->Iterations(1000);

// Everybody's first text, in the order of the file (0) and in any order (1).
void StorageReadEverybody(benchmark::State& state) {
    std::unique_ptr<FamilyFile> file = OpenLarge();
    std::vector<RecordNo> order(people);
    for (RecordNo i = 0; i < people; ++i) order[i] = i + 1;
    if (state.range(0)) std::shuffle(order.begin(), order.end(), std::mt19937(1));
    for (auto _ : state) {
        for (const RecordNo n : order) benchmark::DoNotOptimize(Chain_Read(*file, Load32(Ind_Get(*file, n))));
    }
    state.SetItemsProcessed(static_cast<std::int64_t>(state.iterations() * people));
    state.counters["MB"] = static_cast<double>(MemoryKb()) / 1024;
    Db_Close(file);
}
BENCHMARK(StorageReadEverybody)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
