// The orders of individuals at 100,000 people: what a new person, a new name, a typed name and a position cost.
#include <benchmark/benchmark.h>

#include <random>
#include <string>

#include "platform/base/files.h"
#include "storage/ind_record.h"
#include "storage/lifecycle.h"
#include "storage/name_index.h"
#include "storage/undo.h"

namespace {

constexpr int name_at = 24;

std::u16string SomeName(std::mt19937& random) {
    const char16_t* syllables[] = {u"an", u"ber", u"dal", u"er", u"gar", u"hol", u"jon", u"ki", u"lin", u"mar", u"nor", u"ols", u"per", u"ri", u"sen", u"ton"};
    const char16_t* given[] = {u"Anna", u"Anna Maria", u"Elizabeth", u"Jean", u"John", u"John Henry", u"Mary", u"Thomas", u"William"};
    std::u16string surname = syllables[random() % 16];
    surname[0] -= 32;
    for (int i = 0; i < 2; ++i) surname += syllables[random() % 16];
    return (surname + u", " + given[random() % 9]).substr(0, 24);
}

void SetName(FamilyFile& file, RecordNo n, const std::u16string& name) {
    std::uint8_t* record = Ind_GetForWrite(file, n);
    Store32(record, static_cast<std::uint32_t>(1700 + n % 200) << 16 | 2);
    for (std::size_t i = 0; i <= name.size(); ++i) Store16(record + name_at + 2 * i, i < name.size() ? name[i] : 0);
}

StoredNameBytes StoredName(const FamilyFile& file, IndEntry entry) {
    StoredNameBytes bytes{};
    std::copy_n(Ind_Get(file, entry.individual) + name_at, 50, &bytes[8]);
    return bytes;
}
std::u16string Text(std::span<const std::uint8_t> name) {
    std::u16string text;
    for (std::size_t i = 8; Load16(&name[i]); i += 2) text += static_cast<char16_t>(Load16(&name[i]));
    return text;
}

struct People {
    explicit People(std::int64_t count, bool together = true) {
        Db_Startup();
        NameNdx_SetPeople({StoredName, Text, [](const FamilyFile&, RecordNo) { return false; },
                           [](const FamilyFile& of, RecordNo n) { return Load32(Ind_Get(of, n)); }});
        file = Db_Create(path);
        const auto add = [&] {
            for (std::int64_t i = 0; i < count; ++i) {
                const RecordNo n = Ind_TakeRecord(*file);
                SetName(*file, n, SomeName(random));
                NameNdx_Insert(*file, n);
            }
        };
        together ? NameNdx_InsertTogether(*file, add) : add();
    }
    ~People() {
        Db_Close(file);
        File_Delete(path);
    }
    std::string path = File_TempFile("bench.vkw");
    std::unique_ptr<FamilyFile> file;
    std::mt19937 random{1};
};

void CreatePeople(benchmark::State& state) {
    for (auto _ : state) People people(100000, state.range(0));
}
BENCHMARK(CreatePeople)->ArgName("together")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void Rename(benchmark::State& state) {
    People people(state.range(0));
    for (auto _ : state) {
        const RecordNo n = 1 + people.random() % static_cast<RecordNo>(state.range(0));
        NameNdx_Delete(*people.file, n);
        SetName(*people.file, n, SomeName(people.random));
        NameNdx_Insert(*people.file, n);
    }
}
BENCHMARK(Rename)->ArgName("people")->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void FindTypedName(benchmark::State& state) {
    People people(100000);
    for (auto _ : state) {
        const std::u16string name = SomeName(people.random);
        benchmark::DoNotOptimize(NameNdx_FindPrefix(*people.file, name.substr(0, state.range(0))));
    }
}
BENCHMARK(FindTypedName)->ArgName("letters")->Arg(1)->Arg(3)->Arg(12)->Arg(24)->Unit(benchmark::kMicrosecond);

void ReadPosition(benchmark::State& state) {
    People people(100000);
    std::uint32_t next = 0;
    for (auto _ : state) {
        const std::uint32_t position = state.range(0) ? people.random() : next++;
        benchmark::DoNotOptimize(NameNdx_GetAt(*people.file, position % 100000));
    }
}
BENCHMARK(ReadPosition)->ArgName("anywhere")->Arg(0)->Arg(1);

}  // namespace

BENCHMARK_MAIN();
