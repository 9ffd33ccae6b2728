// Views of 100,000 people who are related as real ones are, and of families that are only deep or only wide.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <numeric>

#include "boxes/boxes_startup.h"
#include "charts/charts_startup.h"
#include "lifelike_people.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "model/kin/relations.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/reports_startup.h"
#include "shown_view.h"
#include "storage/styles/style.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Builds views of families whose shape is hard on the code that walks through them: lifelike ones,
// a chain of single children, islanders who married among themselves, and the offspring of one
// founder, imported from GEDCOM. Each benchmark prepares its people before the timed loop. Those
// that show a view go through Startup, which has to come before the view is made, and leave the
// loop to BuildView, while RelateIslanders times the search for relations without a view.
constexpr int kPeople = 100000, kGenerations = 60000;

void Startup() {
    // The static makes the modules start once, whichever benchmark comes first.
    static const bool started = [] {
        Viewkit_Startup();
        Boxes_Startup();
        Charts_Startup();
        Reports_Startup();
        Treeviews_Startup();
        // Message boxes are answered with OK, so that none waits for a user and stops the run.
        MsgBox_SetAnswer([](auto&&...) { return IDOK; });
        return true;
    }();
    (void)started;
}

void Build(benchmark::State& state, std::unique_ptr<FamilyFile>& file, RecordNo root, int type) {
    Startup();
    const ShownView shown(file, type, root);
    BuildView(state, *shown.view);
}

void BuildRelated(benchmark::State& state, int type) {
    // Made at the first call and shared by the kinship and timeline runs. The object is not
    // deleted, so it stays valid to the end of the program.
    static LifelikePeople& people = *new LifelikePeople(kPeople);
    Build(state, people.file, kPeople - 10, type);
}

// Each is the child of the one before. Only the first was ever dated.
void BuildDeepTimeline(benchmark::State& state) {
    People people(kGenerations);
    FamilyFile& file = *people.file;
    for (RecordNo person = 1; person <= kGenerations; ++person) {
        // Person 1 has no parents. Everybody else gets a family of their own, with the person
        // before them as its only partner.
        if (person > 1) {
            const RecordNo family = Rec_NewMrg(file);
            Rec_AddMarriage(file, person - 1, family, true);
            Rec_AddChild(file, person, {family});
            Ind_SetFactDate(file, person, IND_DATE_0, DateEmpty);
        }
        Ind_SetFactDate(file, person, IND_DATE_1, DateEmpty);
        Cache_CommitIfSpilled(file);
    }
    // Starts at the top of the chain, so there are 60,000 generations in one line. Code that goes
    // one call deeper for each generation would have to go that deep.
    Build(state, people.file, 1, TimelineView);
}

// Fifty couples came to an island, and for 21 generations nobody else did: each person is related to all
// others in many ways.
void RelateIslanders(benchmark::State& state) {
    People people(kPeople);
    FamilyFile& file = *people.file;
    // A fixed seed, so that each run marries the same people and the times can be compared.
    std::mt19937 random(1);
    std::vector<RecordNo> generation(100);
    // The founders are persons 1 to 100.
    std::iota(generation.begin(), generation.end(), 1u);
    // A couple has at most four children, who take the numbers next to next + 3, so the test with
    // next + 4 keeps them within the people of the file. The inner loop needs it too, because the
    // numbers can run out in the middle of a generation.
    for (RecordNo next = 101; next + 4 <= kPeople;) {
        // Neighbours in the list are married, and brothers and sisters were added side by side.
        // The shuffle mixes them with the rest.
        std::ranges::shuffle(generation, random);
        std::vector<RecordNo> children;
        // With an odd number of people the last one stays single.
        for (std::size_t i = 0; i + 1 < generation.size() && next + 4 <= kPeople; i += 2) {
            const RecordNo family = Rec_NewMrg(file);
            Rec_AddMarriage(file, generation[i], family, true);
            Rec_AddMarriage(file, generation[i + 1], family, false);
            // Two to four children, three on average, so a generation is about half as large again
            // as the one before.
            for (auto more = 2 + random() % 3; more > 0; --more)
                Rec_AddChild(file, children.emplace_back(next++), {family});
            Cache_CommitIfSpilled(file);
        }
        generation = std::move(children);
    }
    std::size_t relations = 0;
    for (auto _ : state) relations = Kin_BuildRelations(file, kPeople - 1000).all.size();
    state.counters["relations"] = static_cast<double>(relations);
}

// -> a GEDCOM file: a founder, his descendants, three to a couple, and whom they married.
std::string FounderFamily(int descendants) {
    // People and families are collected apart, because one person can add to both, and are joined
    // at the end.
    std::string people = "0 HEAD\n1 CHAR UTF-8\n", families;
    const auto add = [&](const std::string& id, int number, char sex) {
        // Adds 30 years whenever number + 1 reaches another power of 3. Person 20 gives 21, whose
        // logarithm to base 3 is 2.77, cut to 2, so the year is 1560.
        const std::string year =
            std::to_string(1500 + 30 * static_cast<int>(std::log(number + 1) / std::log(3)));
        people += "0 @" + id + "@ INDI\n1 NAME John" + id + " /Miller/\n1 SEX " + sex +
                  "\n1 BIRT\n2 DATE 3 MAY " + year +
                  "\n2 PLAC Voss, Hordaland, Norway\n1 NOTE Came over the sea as a child.\n";
    };
    for (int person = 0; person < descendants; ++person) {
        const std::string number = std::to_string(person);
        add("I" + number, person, 'M');
        // The children of person p are 3p + 1 to 3p + 3. Who would have a child beyond the last
        // number stays single: of 100,000, person 33332 is the last to marry, with 99999 as the
        // youngest child.
        if (3 * person + 3 >= descendants) continue;
        add("W" + number, person, 'F');
        families += "0 @F" + number + "@ FAM\n1 HUSB @I" + number + "@\n1 WIFE @W" + number + "@\n";
        for (int child = 1; child <= 3; ++child)
            families += "1 CHIL @I" + std::to_string(3 * person + child) + "@\n";
    }
    return people + families + "0 TRLR\n";
}

void BuildFounderReport(benchmark::State& state) {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("founder.vkw"), gedcom = path + ".ged";
    SafeFile text(gedcom);
    text.Write(FounderFamily(kPeople));
    // The text has to be in its file before the import reads it.
    text.Commit();
    std::unique_ptr<FamilyFile> file = Db_Create(path);
    const std::clock_t begin = std::clock();
    Ged_ImportFile(*file, path, gedcom, [](auto&&...) { return true; });
    const std::clock_t imported = std::clock();
    // The tree is 12 generations deep, so a limit of 99 lets the report reach all of it. It is set
    // before the view is made.
    Style_SetValue(*file, Style_GetPermanent(*file, PermRegister), Opt::Generations, 99);
    {
        Startup();
        // The view lives in an inner block, so that it is gone before the file is closed and
        // deleted.
        const ShownView shown(file, RegisterReport);
        const std::clock_t shown_at = std::clock();
        BuildView(state, *shown.view);
        // One build as a multiple of the import, both in processor time. Ten builds in 40 seconds
        // after an import of 2 seconds give 40 / (10 * 2) = 2. The clock starts after the view was
        // first shown, so that is not counted.
        state.counters["times_import"] = static_cast<double>(std::clock() - shown_at) /
                                         static_cast<double>(state.iterations() * (imported - begin));
    }
    Db_Close(file);
    File_Delete(path);
    File_Delete(gedcom);
}

BENCHMARK(RelateIslanders)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildFounderReport)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildRelated, kinship, KinshipReport)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildRelated, timeline, TimelineView)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildDeepTimeline)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
