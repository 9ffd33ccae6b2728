// Container files beside plain ones, packing, and what opening reads. The counters hold the promised figures.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <random>

#include "platform/base/container/compound_file.h"
#include "platform/base/container/file_source.h"
#include "platform/base/files/files.h"
#include "platform/base/packing/packer.h"
#include "platform/base/resources/texts.h"

namespace {

constexpr std::size_t kPage = 4096;

// Beside the build, not in a folder that may lie in memory.
std::string BenchFile(const char* name) {
    // An empty name gives the folder itself, which main uses to remove it with all that is in it.
    std::string folder = File_ModulePath() + "files/";
    std::filesystem::create_directories(folder);
    return folder + name;
}

// A disk without room would only end in a crash.
void Must(StgResult result, const std::string& path) {
    // Any other result ends the process, so callers use what they have opened without a test of
    // their own.
    if (result == S_OK) return;
    std::fprintf(stderr, "%s can't be made or opened: %x\n", path.c_str(), static_cast<unsigned>(result));
    std::exit(1);
}

double Seconds(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// `read` and `written` are bytes, `writes` and `flushes` are calls.
struct Counts {
    std::size_t read = 0, writes = 0, written = 0, flushes = 0;
};

// Stands between a container and its real source, and counts what the container asks for before
// passing it on. It owns the source but merely refers to the counts, which must outlive the
// storage opened over it.
class CountingSource : public ByteSource {
  public:
    CountingSource(std::unique_ptr<ByteSource> source, Counts& counts)
        : source_(std::move(source)), counts_(counts) {}
    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) override {
        // The bytes asked for, not those delivered: a read that ends early at the end of the file
        // counts in full.
        counts_.read += count;
        return source_->ReadAt(offset, buffer, count, done);
    }
    StgResult WriteAt(std::uint64_t offset, const void* bytes, std::size_t count,
                      std::size_t& done) override {
        ++counts_.writes;
        counts_.written += count;
        return source_->WriteAt(offset, bytes, count, done);
    }
    StgResult Flush() override { return ++counts_.flushes, source_->Flush(); }
    // Flushing a part counts as one flush, like flushing the whole, however long the range is.
    StgResult FlushRange(std::uint64_t offset, std::uint64_t count) override {
        return ++counts_.flushes, source_->FlushRange(offset, count);
    }
    StgResult SetSize(std::uint64_t size) override { return source_->SetSize(size); }
    StgResult Size(std::uint64_t& size) override { return source_->Size(size); }

  private:
    std::unique_ptr<ByteSource> source_;
    Counts& counts_;
};

// The file source goes into the counting one, and that into the storage, so the storage returned
// owns the whole chain. `counts` stays with the caller, who can read or clear it while the storage
// is open.
std::unique_ptr<CompoundStorage> OpenCounted(const std::string& path, Counts& counts) {
    std::unique_ptr<ByteSource> source;
    std::unique_ptr<CompoundStorage> root;
    Must(FileSource_Open(path, StgReadWrite, source), path);
    Must(StgOpenStorageOnILockBytes(std::make_unique<CountingSource>(std::move(source), counts), StgReadWrite,
                                    root),
         path);
    return root;
}

// A file with one stream of that many pages.
void MakeContainer(const std::string& path, std::size_t pages) {
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    Must(StgCreateDocfile(path, StgReadWrite | StgCreate, root), path);
    Must(root->CreateStream(u"IND.DB", false, stream), path);
    // Written in steps of 256 pages, which is 1 MiB. `pages` should be a multiple of 256, since a
    // smaller rest would be rounded up: 25,600 pages take 100 steps and make 100 MiB.
    std::vector<char> bytes(256 * kPage, 'p');
    std::size_t done = 0;
    for (std::size_t page = 0; page < pages; page += 256)
        stream->WriteAt(page * kPage, bytes.data(), bytes.size(), done);
    root->Commit();
}

// A commit of changed pages, spread over the stream, and the same bytes written to a plain file and flushed.
void CommitBesidePlainFile(benchmark::State& state) {
    const std::size_t pages = state.range(0), all = 25600;
    std::string path = BenchFile("commit.vkw"), plain_path = BenchFile("plain");
    MakeContainer(path, all);
    Counts counts;
    std::unique_ptr<CompoundStorage> root = OpenCounted(path, counts);
    std::unique_ptr<CompoundStream> stream;
    Must(root->OpenStream(u"IND.DB", stream), path);
    int plain = open(plain_path.c_str(), O_RDWR | O_CREAT | O_TRUNC, 0600);
    std::vector<char> page(kPage);
    double container_time = 0, plain_time = 0;
    int round = 0;
    auto run = [&] {
        ++round;
        std::size_t done = 0;
        container_time += Seconds([&] {
            for (std::size_t i = 0; i < pages; ++i) {
                // The filling depends on the round and the page, so a page gets other bytes than
                // in the round before, and neighbours in the buffer's sequence differ.
                std::memset(page.data(), round + static_cast<int>(i), kPage);
                // Places lie 21 pages apart and move on by one page a round: round 1 writes pages
                // 1, 22, 43. With 1000 pages the last is 20,979 + round, still below 25,600 in
                // these 31 rounds, so no page is written twice in one round.
                stream->WriteAt((i * 21 + round) % all * kPage, page.data(), kPage, done);
            }
            root->Commit();
        });
        plain_time += Seconds([&] {
            for (std::size_t i = 0; i < pages; ++i) {
                std::memset(page.data(), round + static_cast<int>(i), kPage);
                if (pwrite(plain, page.data(), kPage, i * kPage) < 0) state.SkipWithError("no room");
            }
            // Without this the plain file would be timed for writing into the system's memory,
            // while the container's commit is compared as a lasting one.
            fdatasync(plain);
        });
    };
    // A first round outside the measurement: it makes the plain file grow from nothing, whereas
    // later rounds overwrite what is there. Times and counts are then cleared, and `counts` can be
    // cleared in place because the open container refers to this same object.
    run();
    container_time = plain_time = 0;
    counts = {};
    for (auto _ : state) run();
    auto rounds = static_cast<double>(state.iterations());
    // The times that the benchmark library prints cover both files together; these counters tell
    // them apart. 60 ms for the container and 20 ms for the plain file give 3.
    state.counters["times_plain"] = container_time / plain_time;
    state.counters["commit_ms"] = container_time / rounds * 1000;
    state.counters["flushes"] = static_cast<double>(counts.flushes) / rounds;
    // Includes whatever the container writes for itself, so the surplus over the argument is its
    // own bookkeeping.
    state.counters["pages_written"] = static_cast<double>(counts.written) / kPage / rounds;
    close(plain);
}
BENCHMARK(CommitBesidePlainFile)->Arg(1)->Arg(1000)->Unit(benchmark::kMillisecond)->Iterations(30);

void OpenLargeContainer(benchmark::State& state) {
    std::string path = BenchFile("large.vkw");
    MakeContainer(path, 51200);
    Counts counts;
    // The storage is dropped at once, so closing is timed with opening. The counts add up over the
    // iterations and are divided by them below; making the file doesn't pass through the counting
    // source.
    for (auto _ : state) benchmark::DoNotOptimize(OpenCounted(path, counts));
    state.counters["bytes_read"] = static_cast<double>(counts.read) / static_cast<double>(state.iterations());
}
BENCHMARK(OpenLargeContainer)->Unit(benchmark::kMicrosecond);

// The first thing that a session adds. There is no free space for it, which only the whole table tells.
void GrowLargeContainer(benchmark::State& state) {
    std::string path = BenchFile("large.vkw");
    MakeContainer(path, 51200);
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    std::vector<char> picture(16 * kPage, 'x');
    std::size_t done = 0;
    int made = 0;
    for (auto _ : state) {
        // Opening anew makes each iteration the first growth of a session. The stream goes before
        // the storage it came from, and both go before the file is opened again, all with the
        // clock stopped.
        state.PauseTiming();
        stream.reset();
        root.reset();
        Must(StgOpenStorage(path, StgReadWrite, root), path);
        state.ResumeTiming();
        // Earlier pictures have been committed to the same file, so a new one needs a name of its
        // own.
        Must(root->CreateStream(u"picture" + ToUtf16(std::to_string(made++)), false, stream), path);
        stream->WriteAt(0, picture.data(), picture.size(), done);
        root->Commit();
    }
}
BENCHMARK(GrowLargeContainer)->Unit(benchmark::kMillisecond)->Iterations(30);

// Notes are small streams of their own, tens of thousands in a file.
void SmallStreams(benchmark::State& state) {
    std::string path = BenchFile("notes.vkw");
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    Must(StgCreateDocfile(path, StgReadWrite | StgCreate, root), path);
    std::vector<char> note(300, 'n');
    std::size_t done = 0;
    int made = 0;
    // Scatters the names, so that they aren't created in sorted order: 1 gives NOTE7919 and 127
    // gives NOTE5710. Numbers below 1,000,003 don't collide, as that is a prime, but the product
    // has to fit an int, which holds up to about 271,000.
    auto name = [](int number) { return u"NOTE" + ToUtf16(std::to_string(number * 7919 % 1000003)); };
    double making = 0, finding = 0;
    for (auto _ : state) {
        making += Seconds([&] {
            Must(root->CreateStream(name(made++), false, stream), path);
            stream->WriteAt(0, note.data(), note.size(), done);
        });
        stream.reset();
        finding += Seconds([&] {
            // One from the middle of those made so far: after 10 notes it is number 5. It exists
            // even in the first round, where made is 1 and number 0 is sought.
            Must(root->OpenStream(name(made / 2), stream), path);
            stream->ReadAt(0, note.data(), note.size(), done);
        });
        stream.reset();
    }
    state.counters["create_us"] = making / made * 1e6;
    state.counters["open_us"] = finding / made * 1e6;
}
BENCHMARK(SmallStreams)->Iterations(50000);

// Records with names, dates and numbers, as the blocks of a family file hold them.
std::vector<std::uint8_t> Records() {
    std::mt19937 random(1);
    std::string text;
    const char* names[] = {"Anna",    "Johann", "Maria",  "Friedrich", "Elizabeth",
                           "William", "Bell",   "Carter", "Miller"};
    // Reads as size < (8 << 20), so about 8 MiB, with the last record running over. The fixed seed
    // above gives the same bytes in each run, which keeps the packed size comparable.
    while (text.size() < 8 << 20) {
        text += names[random() % 9];
        text += ' ';
        text += names[random() % 9];
        std::uint32_t numbers[5] = {static_cast<std::uint32_t>(random() % 100000), 0, 7 << 16, 2, 0};
        text.append(reinterpret_cast<char*>(numbers), sizeof numbers);
    }
    return {text.begin(), text.end()};
}

void PackRecords(benchmark::State& state) {
    std::vector<std::uint8_t> bytes = Records(), packed;
    for (auto _ : state) packed = Pack(bytes);
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * bytes.size()));
    state.counters["shrinks_to"] = static_cast<double>(packed.size()) / static_cast<double>(bytes.size());
}
BENCHMARK(PackRecords)->Unit(benchmark::kMillisecond);

// The slowest kind: few different bytes in no order, so that every place resembles many earlier ones.
void PackDullData(benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<std::uint8_t> bytes(4 << 20);
    // The argument is the number of different byte values: 2 gives zeros and ones.
    for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(random() % state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(Pack(bytes));
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * bytes.size()));
}
BENCHMARK(PackDullData)->Arg(2)->Arg(7)->Unit(benchmark::kMillisecond);

void UnpackRecords(benchmark::State& state) {
    std::vector<std::uint8_t> packed = Pack(Records()), bytes;
    for (auto _ : state) Unpack(packed, bytes, SIZE_MAX);
    // Counted in unpacked bytes, as in PackRecords, so the two speeds can be compared.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * bytes.size()));
}
BENCHMARK(UnpackRecords)->Unit(benchmark::kMillisecond);

}  // namespace

// Takes the place of BENCHMARK_MAIN, because the folder has to be removed after the last
// benchmark, when the files in it are closed.
int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(BenchFile(""));
}
