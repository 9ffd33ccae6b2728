// The family file at the size of a large one, 100,000 people: what it costs to make, open, change and read
// it, in time, in calls of the system and in memory.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <numeric>

#include "many_people.h"
#include "storage/file/rescue.h"
#include "storage/pages/page_cache.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"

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
    struct stat info;
    if (fstat(file, &info) == 0 && info.st_nlink > 0)
        ++writes;  // not to the nameless copy: it waits for no disk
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

constexpr int action_edit = 77;

People& Large() {
    static People people(many);
    return people;
}

// The most memory that the program takes while this lives, beyond what it had and beyond the page cache's
// size, which is a firm one here: the greatest would grow with the file.
class MemoryWatch {
  public:
    MemoryWatch() {
        Cache_SetPageLimit(4000);
        malloc_trim(0);
        std::ofstream("/proc/self/clear_refs") << 5;  // forgets the highest use so far
        before_ = Kb("VmRSS:");
    }
    double MbBeyondCache() const {
        return std::max(0.0, Kb("VmHWM:") - before_ - static_cast<double>(Cache_GetSizeKB())) / 1024;
    }

  private:
    static double Kb(std::string_view name) {
        std::ifstream status("/proc/self/status");
        for (std::string line; std::getline(status, line);)
            if (line.starts_with(name)) return std::stod(line.substr(name.size()));
        return 0;
    }
    double before_ = 0;
};

// A birth date, which also moves the person in both orders.
void ChangeOneFact(People& people) {
    FamilyFile& file = *people.file;
    Undo_BeginAction(file, action_edit);
    Ind_SetFactDate(file, 1 + people.random() % Ind_GetCount(file), IND_DATE_0, people.SomeDate());
}

void StorageCreate(benchmark::State& state) {
    Names();
    const MemoryWatch memory;
    for (auto _ : state) People people(many);
    state.counters["MB_beyond_cache"] = memory.MbBeyondCache();
}
BENCHMARK(StorageCreate)->Unit(benchmark::kMillisecond);

void StorageOpen(benchmark::State& state) {
    People& people = Large();
    for (auto _ : state) {
        state.PauseTiming();
        Db_Close(people.file);
        bytes_read = 0;
        state.ResumeTiming();
        people.file = Db_Open(people.path);
    }
    state.counters["KB_read"] = static_cast<double>(bytes_read) / 1024;
}
BENCHMARK(StorageOpen)->Unit(benchmark::kMillisecond);

// What `store` costs after one changed fact, in a file that is kept safe from other programs.
void StoreOneFact(benchmark::State& state, void (*store)(FamilyFile&)) {
    People& people = Large();
    static FileGuard guard;
    Db_Guard(*people.file, guard);
    while (guard.is_copying) Db_ContinueCopy(*people.file);
    for (auto _ : state) {
        state.PauseTiming();
        ChangeOneFact(people);
        writes = flushes = 0;
        state.ResumeTiming();
        store(*people.file);
        state.counters["writes"] += static_cast<double>(writes);
        state.counters["flushes"] += static_cast<double>(flushes);
    }
    for (auto& [name, counter] : state.counters) counter.flags = benchmark::Counter::kAvgIterations;
}

void StorageCommitOneFact(benchmark::State& state) { StoreOneFact(state, Cache_Commit); }
BENCHMARK(StorageCommitOneFact)->Unit(benchmark::kMicrosecond)->Iterations(1000);

// The same, kept while it can still be undone.
void StorageSaveOneFact(benchmark::State& state) { StoreOneFact(state, Undo_Save); }
BENCHMARK(StorageSaveOneFact)->Unit(benchmark::kMicrosecond)->Iterations(1000);

// A change with its commit, beside the same in a file of a hundredth of the size.
void StorageEditBesideSmallFile(benchmark::State& state) {
    People small(many / 100);
    People* const files[] = {&small, &Large()};
    double spent[2] = {};
    for (auto _ : state) {
        for (const int i : {0, 1}) {
            const std::clock_t start = std::clock();
            ChangeOneFact(*files[i]);
            Cache_Commit(*files[i]->file);
            spent[i] += static_cast<double>(std::clock() - start);
        }
    }
    state.counters["times_small"] = spent[1] / spent[0];
}
BENCHMARK(StorageEditBesideSmallFile)->Unit(benchmark::kMicrosecond)->Iterations(1000);

// Everybody's place of birth, in the order of the file (0) and in any order (1).
void StorageReadEverybody(benchmark::State& state) {
    People& people = Large();
    std::vector<RecordNo> order(many);
    std::iota(order.begin(), order.end(), 1);
    if (state.range(0)) std::ranges::shuffle(order, people.random);
    Db_Close(people.file);
    const MemoryWatch memory;
    people.file = Db_Open(people.path);
    for (auto _ : state)
        for (const RecordNo n : order)
            benchmark::DoNotOptimize(
                Line_ReadPart(*people.file, Ind_GetFactLine(*people.file, n, IND_LINE_0), IND_LINE_0));
    state.SetItemsProcessed(static_cast<std::int64_t>(state.iterations() * many));
    state.counters["MB_beyond_cache"] = memory.MbBeyondCache();
}
BENCHMARK(StorageReadEverybody)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
