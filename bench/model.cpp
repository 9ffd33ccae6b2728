// What the model costs with 100,000 people: reading a person, and relating two of any.

#include <benchmark/benchmark.h>

#include <random>

#include "model/fields/report_text.h"
#include "model/kin/family_ops.h"
#include "model/kin/life_estimate.h"
#include "model/kin/relations.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

namespace {

// Together 100,000 people, the last generation born in 2000.
constexpr int generations = 25, per_generation = 4000;

// Generations of the same size, married among themselves, so that everybody is related to nearly everybody.
FamilyFile& People() {
    // One file for all benchmarks here, built at the first call. BM_EstimateBirthYears takes birth
    // dates out of it and is registered last, so the others still find them; a benchmark added
    // after it would not.
    static const std::unique_ptr<FamilyFile> file = [] {
        Db_Startup();
        Model_Startup();
        auto made = Db_Create(File_TempFile("bench.vkw"));
        std::mt19937 random(1);
        std::vector<RecordNo> parents;
        for (int generation = 0; generation < generations; ++generation) {
            std::vector<RecordNo> marriages;
            // The first generation finds no parents and makes no marriages. Writing i + 1 on the
            // left matters, since size() - 1 would wrap around for an empty list.
            for (std::size_t i = 0; i + 1 < parents.size(); i += 2) {
                marriages.push_back(Rec_NewMrg(*made));
                Rec_AddMarriage(*made, parents[i], marriages.back(), true);
                Rec_AddMarriage(*made, parents[i + 1], marriages.back(), false);
            }
            std::vector<RecordNo> children;
            for (int i = 0; i < per_generation; ++i) {
                const RecordNo n = Rec_NewInd(*made, i % 2 ? SexFemale : SexMale);
                Ind_SetName(*made, n, IND_NAME, Name_SetText(u"Anna Maria Stavang"));
                Ind_SetFactDate(*made, n, IND_DATE_0, DateSet(1400 + 25 * generation, 3, 5, DatePlain));
                Ind_SetFactDate(*made, n, IND_DATE_1, DateSet(1460 + 25 * generation, 3, 5, DatePlain));
                for (const FIELDCODE line : {IND_LINE_0, IND_LINE_1})
                    Ind_SetFactLine(*made, n, line, u"Stavanger, Norway");
                // A marriage is drawn for each child, so the 2000 couples have two children on
                // average, and some have none.
                if (!marriages.empty()) Rec_AddChild(*made, n, {marriages[random() % marriages.size()]});
                children.push_back(n);
            }
            for (std::size_t i = 0; i < children.size(); i += 2) {
                // Exchanges even places with even places, where the men stand: with 4000 children
                // the other place is one of 0, 2, ... 3998. So the couples are mixed, but each
                // pair is still a man followed by a woman.
                std::swap(children[i], children[random() % (children.size() / 2) * 2]);
            }
            parents = std::move(children);
        }
        Cache_Commit(*made);
        return made;
    }();
    return *file;
}

// As text, the way lists and charts ask for them.
void BM_TenFieldsOfAPerson(benchmark::State& state) {
    const FamilyFile& file = People();
    RecordNo n = 5000;
    for (auto _ : state) {
        // Father, mother and spouse lead to other people's records; the rest are the person's own.
        for (const FIELDCODE field : {IND_NAME, IND_SEX, IND_DATE_0, IND_LINE_0, IND_DATE_1, IND_LINE_1,
                                      IND_FATHER, IND_MOTHER, IND_SPOUSE, IND_REF_NUM}) {
            benchmark::DoNotOptimize(Field_FormatAll(file, {n}, field));
        }
        n = 5000 + (n * 7) % 1000;
    }
}
BENCHMARK(BM_TenFieldsOfAPerson);

void BM_RelationOfTwoPeople(benchmark::State& state) {
    FamilyFile& file = People();
    RecordNo n = 1;
    for (auto _ : state) {
        // Jumps through the file and stays between 1 and the number of people: 1, 32, 993, 30,784.
        n = n * 31 % Ind_GetCount(file) + 1;
        // Built anew in each iteration, since relations belong to one person. The other person is
        // fixed, in the youngest generation.
        const Relations relations = Kin_BuildRelations(file, n, {.closest_only = true});
        benchmark::DoNotOptimize(Kin_FindRelation(relations, Ind_GetCount(file) - 5).size());
    }
}
BENCHMARK(BM_RelationOfTwoPeople)->Unit(benchmark::kMillisecond);

void BM_IsAncestor(benchmark::State& state) {
    const FamilyFile& file = People();
    // From the last generation to person 3 in the first, which is as far up as the file goes.
    for (auto _ : state) benchmark::DoNotOptimize(Kin_IsAncestor(file, Ind_GetCount(file) - 5, 3));
}
BENCHMARK(BM_IsAncestor)->Unit(benchmark::kMillisecond);

// Birth years of a tenth of the people, as if theirs were missing.
void BM_EstimateBirthYears(benchmark::State& state) {
    FamilyFile& file = People();
    const RecordNo people = Ind_GetCount(file);
    // Persons 7, 17, 27 and so on, 10,000 in all. The timed loop has to take the same steps, or it
    // would ask for years that are known. Clearing them again in a repeated call changes nothing.
    for (RecordNo n = 7; n <= people; n += 10) Ind_SetFactDate(file, n, IND_DATE_0, DateEmpty);
    // Loaded once before the loop, so reading the tables isn't timed.
    const LifeEstimator estimator = Est_LoadTables();
    for (auto _ : state)
        for (RecordNo n = 7; n <= people; n += 10)
            benchmark::DoNotOptimize(Est_BirthYear(estimator, file, n));
}
BENCHMARK(BM_EstimateBirthYears)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
