// Charts of 10,000 boxes: building them from the family file, and painting them.

#include <benchmark/benchmark.h>

#include <deque>

#include "boxes/box_text.h"
#include "boxes/boxes_startup.h"
#include "charts/charts_startup.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "platform/base/message.h"
#include "storage/styles/style.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

namespace {

// The second number is also a switch: a Chart made with exactly this count gets its families from
// RelateByMarriage().
constexpr RecordNo kBoxes = 10000, kInLaws = 4001;

// Person 1 has descendants with their spouses. With `in_laws` the spouses have parents and siblings, too.
void Relate(FamilyFile& file, bool in_laws) {
    // The lowest number not yet given to anybody. The lambda below moves it on as it hands out
    // children.
    RecordNo next = 2;
    // Children take the next free numbers, and fewer are made if these run out at kBoxes. The
    // family is returned so that somebody who already has a number can be added as a child.
    const auto add_family = [&](RecordNo husband, RecordNo wife, int children) {
        const RecordNo family = Rec_NewMrg(file);
        Rec_AddMarriage(file, husband, family, true);
        Rec_AddMarriage(file, wife, family, false);
        for (; children > 0 && next <= kBoxes; --children) Rec_AddChild(file, next++, {family});
        return family;
    };
    // A queue of those still to marry, served in order. A pass uses at most eight numbers: a wife,
    // four children, her parents and one sibling. The margin of ten therefore keeps them all
    // within kBoxes. Each pass adds at least one child, so the queue does not run empty.
    for (std::deque<RecordNo> single{1}; next + 10 < kBoxes; single.pop_front()) {
        const RecordNo wife = next++;
        RecordNo child = next;
        // One to four children, depending on the wife's number: wife 2 has three, who are 3, 4 and
        // 5.
        add_family(single.front(), wife, 1 + wife % 4);
        // Wives in every second group of four numbers get parents. Wife 6 has the children 7, 8
        // and 9, so 10 and 11 become her parents and 12 her sibling.
        if (in_laws && wife / 4 % 2) {
            // The children have to be queued before `child` is moved on to the sibling.
            for (; child < next; ++child) single.push_back(child);
            // Skips two numbers for the parents, who are then `next - 2` and `next - 1`. Now
            // `child` is the number that the sibling will get.
            child = next += 2;
            Rec_AddChild(file, wife, {add_family(next - 2, next - 1, 1)});
        }
        // Queues the sibling if there is one, who will then marry like the rest, and otherwise the
        // children.
        for (; child < next; ++child) single.push_back(child);
        Cache_CommitIfSpilled(file);
    }
}

// Everybody is an ancestor of person 1.
void RelateUpwards(FamilyFile& file) {
    // Child n has the father 2n and the mother 2n + 1. The condition keeps the mother's number
    // within kBoxes too: the last child is 4,999, with the parents 9,998 and 9,999.
    for (RecordNo child = 1; 2 * child < kBoxes; ++child) {
        const RecordNo family = Rec_NewMrg(file);
        Rec_AddMarriage(file, 2 * child, family, true);
        Rec_AddMarriage(file, 2 * child + 1, family, false);
        Rec_AddChild(file, child, {family});
        Cache_CommitIfSpilled(file);
    }
}

// Each wife's brother marries into the next family: hardly anybody is of the same blood, and lines pass many
// rows.
void RelateByMarriage(FamilyFile& file) {
    const auto add_family = [&](RecordNo husband, RecordNo wife) {
        const RecordNo family = Rec_NewMrg(file);
        Rec_AddMarriage(file, husband, family, true);
        Rec_AddMarriage(file, wife, family, false);
        return family;
    };
    // Person 1 marries 2, whose parents are 3 and 4, and whose brother 5 is the husband of the
    // next pass. After 1,000 passes the last brother is person 4,001, which is why kInLaws is one
    // more than a multiple of four.
    for (RecordNo husband = 1; husband + 4 <= kInLaws; husband += 4) {
        add_family(husband, husband + 1);
        const RecordNo parents = add_family(husband + 2, husband + 3);
        for (const RecordNo child : {husband + 1, husband + 4}) Rec_AddChild(file, child, {parents});
    }
}

// A view of one type over a family made to suit it. The file belongs to `people` while it is
// filled, to the main window while it is shown, and to `people` again at the end.
struct Chart {
    Chart(int type, bool one_chart, RecordNo count = kBoxes) : people(count) {
        // The startups run again for each Chart, so they have to bear being repeated in one
        // program.
        Viewkit_Startup();
        Boxes_Startup();
        Charts_Startup();
        Treeviews_Startup();
        // Any question is answered at once, as nobody is there to do it.
        Message_SetWindow([](auto&&...) { return AnswerOk; });
        FamilyFile& file = *people.file;
        // Relate() stops at kBoxes whatever the count is, so in a larger file the people beyond
        // that have no relatives.
        if (type == AncestorTree)
            RelateUpwards(file);
        else if (count == kInLaws)
            RelateByMarriage(file);
        else
            Relate(file, type == AllInOneTree);
        const RecordNo style = Style_GetPermanent(file, View_StyleIndexOfType(type));
        Style_SetValue(file, style, Opt::DescendantGenerations, 99);
        // Whether the chart is in one piece or in pages is a different option for each type, and
        // for the descendant tree its sense is turned round. The types left to the last branch
        // keep the value of their style unless one chart is asked for. All this is set before the
        // view is created, so that its first build already follows it.
        if (type == OutlineTree)
            Style_SetValue(file, style, Opt::Generations, 99);
        else if (type == AncestorTree)
            Style_SetValue(file, style, Opt::TreeFormat, one_chart ? 1 : 2);
        else if (type == DescendantTree)
            Style_SetValue(file, style, Opt::DescendantBook, !one_chart);
        else if (one_chart)
            Style_SetValue(file, style, Opt::TreeFormat, 0);
        main.owner.file = std::move(people.file);
        Main_SetCurrent(main.owner, 1, 0);
        view = ViewKind_Register(type, main.owner, false);
        ViewKind_Create(*view);
        // Deals with the messages left by the creation, so that they do not fall into the measured
        // time.
        ServeMessages();
    }
    ~Chart() {
        // The window goes while the file it shows is still in place; only then is the file handed
        // back.
        Window_Destroy(view->window);
        people.file = std::move(main.owner.file);
    }

    People people;
    std::unique_ptr<ViewState> view;
    MainWindow main{{1900, 1100}};
};

void BuildChart(benchmark::State& state, int type, bool one_chart = false) {
    Chart chart(type, one_chart);
    for (auto _ : state) View_Rebuild(*chart.view);
    // The time of an empty chart would look like a very good one, so the run is reported as failed
    // instead.
    if (chart.view->empty) state.SkipWithError("nothing is shown");
    state.counters["pages"] = chart.view->pages_across * chart.view->pages_down;
}

void PaintChart(benchmark::State& state, int type, bool one_chart = false) {
    Chart chart(type, one_chart);
    // Zoom and position are set once, so every pass paints the same part.
    View_SetZoom(*chart.view, 100);
    View_ShowEnd(*chart.view, ViewLast);
    for (auto _ : state) {
        // Without this there would be nothing left to paint after the first pass.
        Window_Invalidate(chart.view->window);
        Window_Update(chart.view->window);
    }
}

// Everybody in the largest of files has a bar.
void BuildLongTimeline(benchmark::State& state) {
    Chart chart(TimelineView, false, many);
    for (auto _ : state) View_Rebuild(*chart.view);
    // There must be one bar for each person, or the time is not that of the full chart.
    if (chart.view->item_count != static_cast<int>(many)) state.SkipWithError("bars are missing");
}

// A thousand families.
void BuildInLaws(benchmark::State& state) {
    Chart chart(AllInOneTree, false, kInLaws);
    for (auto _ : state) View_Rebuild(*chart.view);
    if (chart.view->empty) state.SkipWithError("nothing is shown");
}

// Name, birth, marriage and death.
void MeasureBoxes(benchmark::State& state) {
    Chart chart(AncestorTree, true);
    const RenderContext context = Gfx_BeginRender(*chart.view);
    for (auto _ : state) {
        // One pass measures all 10,000 boxes, each from a new shape, so the time shown has to be
        // divided by that for a single box.
        for (RecordNo person = 1; person <= kBoxes; ++person) {
            BoxShape shape = Box_InitPersonShape(*chart.view, person);
            Box_MeasureIndividual(*chart.view, context, shape, {person}, {.fit = true});
        }
    }
}

BENCHMARK(MeasureBoxes)->Unit(benchmark::kMillisecond);
// The last argument asks for one chart. Where it is left out, the default false gives pages for
// the types that have the choice.
BENCHMARK_CAPTURE(BuildChart, ancestors, AncestorTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, ancestor_pages, AncestorTree)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, descendants, DescendantTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, descendant_pages, DescendantTree)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, ancestors, AncestorTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, descendants, DescendantTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, timeline, TimelineView)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, outline, OutlineTree)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, timeline, TimelineView)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, outline, OutlineTree)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildLongTimeline)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, hourglass_pages, HourglassTree)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, hourglass, HourglassTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, fan, DescendantFan)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BuildChart, all_in_one, AllInOneTree)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildInLaws)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, hourglass, HourglassTree, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, fan, DescendantFan)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PaintChart, all_in_one, AllInOneTree)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
