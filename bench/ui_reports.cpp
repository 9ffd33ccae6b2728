// The reports of 100,000 people: building them, and painting their last page. And those of 400,000, nearly as
// many as a file can hold.

#include <benchmark/benchmark.h>

#include "boxes/boxes_startup.h"
#include "lifelike_people.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/reports_startup.h"
#include "shown_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

// All are descendants of person 1, or married to one. Every second couple has an address; nobody has died,
// and the birthdays are spread over the year.
void Relate(FamilyFile& file) {
    std::vector<RecordNo> descendants{1};
    // Each round takes a descendant from the list, gives him the next number as his wife and the
    // three after it as children. The children join the list and marry in later rounds. The loop
    // ends before a family would need numbers beyond the last person.
    for (RecordNo next = 2, i = 0; next + 4 <= many; ++i) {
        const RecordNo family = Rec_NewMrg(file), husband = descendants[i];
        Rec_AddMarriage(file, husband, family, true);
        Rec_AddMarriage(file, next++, family, false);
        // Odd rounds only, which makes it every second couple.
        if (i % 2) Ind_SetFactLine(file, husband, IND_STREET_1, Text_Format(u"%d Main Street", {i}));
        for (int child = 0; child < 3; ++child)
            Rec_AddChild(file, descendants.emplace_back(next++), {family});
        Cache_CommitIfSpilled(file);
    }
    const int this_year = DateGetYear(DateSystem());
    for (RecordNo n = 1; n <= many; ++n) {
        const auto i = static_cast<int>(n);
        // The days stop at 28, so that each date exists in each month. Person 340 gets i % 97 =
        // 49, month 1 + 4 = 5 and day 1 + 28 % 28 = 1, so 1 May, 50 years ago. Nobody was born
        // this year or more than 97 years ago.
        Ind_SetFactDate(file, n, IND_DATE_0,
                        DateSet(this_year - 1 - i % 97, 1 + i % 12, 1 + i / 12 % 28, DatePlain));
        Ind_SetFactDate(file, n, IND_DATE_1, DateEmpty);
        Cache_CommitIfSpilled(file);
    }
    // Commits what the calls in the loops may have left.
    Cache_Commit(file);
}

void Startup() {
    // Both families call this, but the modules start once.
    static const bool started = [] {
        Viewkit_Startup();
        Boxes_Startup();
        Reports_Startup();
        // A message box would wait for an answer that nobody gives.
        MsgBox_SetAnswer([](auto&&...) { return IDOK; });
        return true;
    }();
    benchmark::DoNotOptimize(started);
}

// The family is made at the first call, kept to the end of the program and shared by the reports.
// What is returned is the owning pointer itself, by reference, because the view is constructed
// with it.
std::unique_ptr<FamilyFile>& Family() {
    static People& people = []() -> People& {
        Startup();
        People& made = *new People(many);
        Relate(*made.file);
        return made;
    }();
    return people.file;
}

// Made apart from the smaller family and only when a benchmark asks for it, so a run without the
// great reports does not pay for it.
std::unique_ptr<FamilyFile>& GreatFamily() {
    static LifelikePeople& people = []() -> LifelikePeople& {
        Startup();
        return *new LifelikePeople(4 * many);
    }();
    return people.file;
}

void BuildReport(benchmark::State& state, int type) {
    // The view is made before the loop in BuildView and destroyed on return, so each report starts
    // with a view of its own.
    const ShownView report(Family(), type);
    BuildView(state, *report.view);
}

void PaintReport(benchmark::State& state, int type) {
    const ShownView report(Family(), type);
    // The last page may be only partly filled, so after going to the end the view moves back by
    // one.
    View_ShowEnd(*report.view, ViewLast);
    View_Scroll(*report.view, true, SB_PREVIOUSPAGE);  // a full one
    for (auto _ : state) {
        Window_Invalidate(report.view->window);
        Window_Update(report.view->window);
    }
}

// The name is added to that of the benchmark, as in BuildReport/custom, and can be used to run one
// report alone.
#define BUILD(name, type) BENCHMARK_CAPTURE(BuildReport, name, type)->Unit(benchmark::kMillisecond)
BUILD(custom, CustomReport);
BUILD(kinship, KinshipReport);
BUILD(birthdays, BirthdayReport);
BUILD(addresses, AddressReport);
BUILD(marriages, MarriageReport);
BUILD(parentage, ParentageReport);
BUILD(alternate_facts, AlternateFactsReport);
BUILD(data_errors, DataErrorsReport);
BUILD(calendar, CalendarView);
BUILD(labels, LabelsView);
BENCHMARK_CAPTURE(PaintReport, custom, CustomReport)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintReport, calendar, CalendarView)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintReport, labels, LabelsView)->Unit(benchmark::kMillisecond);

void BuildGreatReport(benchmark::State& state, int type) {
    const ShownView report(GreatFamily(), type);
    BuildView(state, *report.view);
}
// A single iteration, because one build of so many people takes long enough to be measured.
#define BUILD_GREAT(name, type) \
    BENCHMARK_CAPTURE(BuildGreatReport, name, type)->Unit(benchmark::kMillisecond)->Iterations(1)
BUILD_GREAT(labels, LabelsView);
BUILD_GREAT(custom, CustomReport);
BUILD_GREAT(birthdays, BirthdayReport);
BUILD_GREAT(addresses, AddressReport);
BUILD_GREAT(marriages, MarriageReport);
BUILD_GREAT(parentage, ParentageReport);
BUILD_GREAT(alternate_facts, AlternateFactsReport);
BUILD_GREAT(data_errors, DataErrorsReport);
BUILD_GREAT(documented_events, DocumentedEventsReport);
BUILD_GREAT(bibliography, BibliographyReport);
BUILD_GREAT(medical, MedicalReport);
BUILD_GREAT(calendar, CalendarView);

}  // namespace

BENCHMARK_MAIN();
