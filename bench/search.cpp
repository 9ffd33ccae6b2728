// Finding, replacing, checking and hiding among 100,000 people.

#include <benchmark/benchmark.h>

#include "lifelike_people.h"
#include "many_people.h"
#include "model/copy/copy_people.h"
#include "model/kin/family_ops.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "search/find/record_match.h"
#include "search/include/people_choice.h"
#include "search/index/people_list.h"
#include "search/replace/file_texts.h"
#include "search/rules/error_scan.h"
#include "search/tools/privatize.h"

namespace {

// Couples with two children, who lived seventy years each; the youngest tenth are living. Every other one was
// born on the farm that is replaced, and has a citation; every twentieth has a note.
FamilyFile& Family() {
    // Made on the first call and shared by the benchmarks that call this, so whoever changes the
    // file has to roll it back, or the later ones measure other data.
    static People people(many);
    static const bool made = [] {
        FamilyFile& file = *people.file;
        const RecordNo source =
            Cite_NewSourceWithFields(file, {.title = u"Parish book", .author = u"Ole Berg"});
        RecordNo marriage = 0;
        for (RecordNo n = 1; n <= many; ++n) {
            // Of 100,000 people, those from 90,001 on are living and belong to the year 2000. For
            // the others the year rises by one for each thousand: person 50,001 gets 1750.
            const bool living = n > many / 10 * 9;
            const int born = living ? 2000 : 1700 + static_cast<int>(n / 1000);
            Ind_SetSex(file, n, n % 2 ? SexMale : SexFemale);
            // People come in fours: the first two are the couple, the last two their children,
            // born 20 years after them. Persons 1 and 2 are born in 1700, persons 3 and 4 in 1720.
            Ind_SetFactDate(file, n, IND_DATE_0,
                            DateSet(born + (n % 4 == 3 || n % 4 == 0 ? 20 : 0), 5, 1, DatePlain));
            Ind_SetFactDate(file, n, IND_DATE_1, living ? DateEmpty : DateSet(born + 70, 5, 1, DatePlain));
            // The living have an empty date for this event, and its line is emptied too, so that
            // neither tells of a death.
            if (living) Ind_SetFactLine(file, n, IND_LINE_1, {});
            if (n % 2) {
                Ind_SetFactLine(file, n, IND_LINE_0, u"Kvamme, Voss, Norway");
                Cite_Add(file, IndRef(n), IND_DATE_0, {.source = source, .page = u"page 12"});
            }
            if (n % 20 == 0) Note_Set(file, IndRef(n), std::u16string(500, u'a'));
            // The first of each four makes the family, and `marriage` keeps it for the next three
            // passes. Persons 5 and 6 marry in it, then 7 and 8 become its children. The last
            // argument of the marriage is true for the odd one, who is the man.
            if (n % 4 == 1) marriage = Rec_NewMrg(file);
            if (n % 4 == 1 || n % 4 == 2)
                Rec_AddMarriage(file, n, marriage, n % 2);
            else
                Rec_AddChild(file, n, {marriage, {}, {}});
            Cache_CommitIfSpilled(file);
        }
        // This is the state to which the rollbacks in the benchmarks below return.
        Cache_Commit(file);
        return true;
    }();
    // Nothing else reads the flag, which exists only so that its initializer runs once.
    benchmark::DoNotOptimize(&made);
    return *people.file;
}

// The file and the criterion are ready before the loop, so only the search is timed.
void FindPeople(benchmark::State& state, const std::function<SearchCriterion()>& make) {
    const FamilyFile& file = Family();
    const SearchCriterion criterion = make();
    for (auto _ : state) benchmark::DoNotOptimize(Crit_FindAll(file, criterion));
}
BENCHMARK_CAPTURE(FindPeople, name, [] { return Crit_AddText(IND_NAME, Compare::Contains, u"olsen john"); });
// The parts after the year are zero, while the stored births have them filled in. The year 1750
// lies within the range that Family() hands out: parents from 50,000 on and children from 30,000
// on have it.
BENCHMARK_CAPTURE(FindPeople, date, [] {
    return Crit_AddDate(IND_DATE_0, {Compare::Equal, DateSet(1750, 0, 0, DatePlain)});
});
BENCHMARK_CAPTURE(FindPeople, any_text,
                  [] { return Crit_AddText(SRCH_TEXT_ALL, Compare::Contains, u"łódź"); });

void ScanForErrors(benchmark::State& state) {
    const FamilyFile& file = Family();
    for (auto _ : state) {
        // A scan runs forward until FindNext() gives false, so each pass needs a new one. The
        // counter is set, not added to, and shows the errors of one scan.
        DataErrScan scan(file, {});
        int errors = 0;
        while (scan.FindNext()) ++errors;
        state.counters["errors"] = errors;
    }
}
BENCHMARK(ScanForErrors);

void ListMarriedNames(benchmark::State& state) {
    const FamilyFile& file = Family();
    for (auto _ : state) {
        IndexOptions options{.married_names = true};
        // The list is built anew and thrown away in each pass; the count is what keeps the work
        // from being optimized away.
        benchmark::DoNotOptimize(PeopleList(file, options).Count());
    }
}
BENCHMARK(ListMarriedNames);

void IncludeEverybody(benchmark::State& state) {
    FamilyFile& file = Family();
    for (auto _ : state) {
        PeopleChoice choice(file, {}, GroupOrder::NameUp);
        choice.Add(People_Everybody(file));
        Group_SetMembers(file, GroupCommon, choice.Members());
    }
    // Each pass sets the same members again, so one rollback after the loop is enough to give the
    // shared file back as it was.
    Cache_Rollback(file);
}
BENCHMARK(IncludeEverybody);

void ReplaceAll(benchmark::State& state) {
    FamilyFile& file = Family();
    for (auto _ : state) {
        // The new text contains the old one. Without the rollback in each pass the next would find
        // its own result and make "Kvammesetset" of it, and the lines would grow from pass to
        // pass.
        ReplaceRequest request{u"Kvamme", u"Kvammeset"};
        ReplaceRun run(file, request, ReplaceAction::ReplaceAll, {});
        run.Walk([&] { Replace_SearchFile(run); });
        state.counters["hits"] = static_cast<double>(run.count());
        Cache_SetHold(file, false);
        // This is inside the timed loop, so the result includes the cost of taking the changes
        // back.
        Cache_Rollback(file);
    }
}
BENCHMARK(ReplaceAll);

// `fill` is what differs between the two captures. Creating, closing and deleting the target are
// timed with it, and since the file is deleted each time, every pass starts from a new one.
void Copy(benchmark::State& state, void (*fill)(FamilyFile& source, FamilyFile& target)) {
    FamilyFile& file = Family();
    const std::string path = File_TempFile("copy.vkw");
    for (auto _ : state) {
        std::unique_ptr<FamilyFile> copy = Db_Create(path);
        fill(file, *copy);
        Db_Close(copy);
        File_Delete(path);
    }
}
void TellWhoMayLive(benchmark::State& state) {
    const LifelikePeople people(many);
    // The tables are loaded inside, so each measured pass pays for them as well as for the 100,000
    // answers.
    const auto tell = [&] {
        const LifeEstimator estimator = Est_LoadTables();
        int living = 0;
        for (RecordNo n = 1; n <= many; ++n)
            living += Privatize_MayBeLiving(estimator, *people.file, n, DateSystem());
        return living;
    };
    tell();  // whoever asks has read the whole file already, to copy or to show it
    for (auto _ : state) state.counters["living"] = tell();
}
BENCHMARK(TellWhoMayLive);

BENCHMARK_CAPTURE(Copy, everybody, Db_CopyEverybody);
BENCHMARK_CAPTURE(Copy, living_hidden, Privatize_Copy);

}  // namespace

BENCHMARK_MAIN();
