// The orders of individuals at 100,000 people: what new people, a new name, a typed name and a position cost.
#include "storage/name_index.h"

#include <benchmark/benchmark.h>

#include <random>
#include <string>
#include <vector>

#include "model/individual.h"
#include "model/model_startup.h"
#include "platform/base/files.h"
#include "storage/lifecycle.h"

namespace {

constexpr RecordNo many = 100000;

// Names as they are in a family file: few given names, some thousand surnames of quite different frequency.
const std::vector<NameValue>& Names() {
    static const std::vector<NameValue> names = [] {
        const char16_t* syllables[] = {u"an",  u"ber", u"dal", u"er",  u"gar", u"hol", u"jon", u"ki",
                                       u"lin", u"mar", u"nor", u"ols", u"per", u"ri",  u"sen", u"ton"};
        const char16_t* given[] = {u"Anna", u"Anna Maria", u"Elizabeth", u"Jean",   u"John",
                                   u"José", u"John Henry", u"Mary",      u"Thomas", u"William"};
        std::mt19937 random(1);
        std::vector<NameValue> all;
        for (int i = 0; i < 20000; ++i) {
            std::u16string surname;
            for (int n = 0; n < 3; ++n) surname += syllables[std::min(random() % 16, random() % 16)];
            surname[0] -= 'a' - 'A';
            all.push_back(Name_SetText(given[random() % 10] + (u' ' + surname)));
        }
        return all;
    }();
    return names;
}

struct People {
    explicit People(RecordNo count) {
        Db_Startup();
        Model_Startup();
        file = Db_Create(path);
        for (RecordNo i = 0; i < count; ++i) {
            const RecordNo n = Ind_New(*file);
            Ind_SetName(*file, n, IND_NAME, SomeName());
            Ind_SetFactDate(*file, n, IND_DATE_0,
                            DateSet(1700 + static_cast<int>(random() % 300), 5, 1, DatePlain));
        }
        NameNdx_GetCount(*file);
    }
    ~People() {
        Db_Close(file);
        File_Delete(path);
    }
    const NameValue& SomeName() { return Names()[random() % Names().size()]; }

    std::string path = File_TempFile("bench.vkw");
    std::unique_ptr<FamilyFile> file;
    std::mt19937 random{2};
};

void CreatePeople(benchmark::State& state) {
    for (auto _ : state) People people(many);
}
BENCHMARK(CreatePeople)->Unit(benchmark::kMillisecond);

void Rename(benchmark::State& state) {
    const auto count = static_cast<RecordNo>(state.range(0));
    People people(count);
    for (auto _ : state) {
        Ind_SetName(*people.file, 1 + people.random() % count, IND_NAME, people.SomeName());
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
        const auto position = static_cast<std::uint32_t>(state.range(0) ? people.random() : next++);
        benchmark::DoNotOptimize(NameNdx_GetAt(*people.file, position % many));
    }
}
BENCHMARK(ReadPosition)->ArgName("anywhere")->Arg(0)->Arg(1);

}  // namespace

BENCHMARK_MAIN();
