// A genealogy report of 2,000 pages: the whole of it, its layout alone, a page in its middle, and its PDF
// file.

#include <benchmark/benchmark.h>

#include <filesystem>

#include "boxes/boxes_startup.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "platform/base/files/files.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/reports_startup.h"
#include "richtext/layout/page_view.h"
#include "shown_view.h"
#include "storage/styles/style.h"
#include "viewkit/printing/print_document.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Times one long genealogy report in four ways: building its view, laying out its text, painting a
// page and printing it to a PDF file. Shown makes the family and the view at its first call, and
// all four share them. Each benchmark calls it before its timed loop, so that the cost of making
// them is in none of the times.
constexpr RecordNo kPeople = 33200;

// Everybody descends from person 1 or has married somebody who does, and each birth has its source.
struct Founder {
    Founder() {
        Viewkit_Startup();
        Boxes_Startup();
        Reports_Startup();
        FamilyFile& file = *people.file;
        // One source is made, and each birth cites it with the person's number as the page, so the
        // citations differ although the source is the same.
        const RecordNo source =
            Cite_NewSourceWithFields(file, {.title = u"Parish Register of Voss", .medium = u"Book"});
        for (RecordNo n = 1; n <= kPeople; ++n) {
            Cite_Add(file, IndRef(n), IND_DATE_0, {.source = source, .page = ToUtf16(std::to_string(n))});
            Cache_CommitIfSpilled(file);
        }
        std::vector<RecordNo> descendants = {1};
        // Each family takes four new numbers, a wife and three children, and next + 3 is the last
        // of them. Person 1 marries 2 and has 3, 4 and 5, then person 3 marries 6 and has 7, 8 and
        // 9. Each round uses one descendant and adds three, so i stays within the list.
        for (RecordNo next = 2, i = 0; next + 3 <= kPeople; ++i) {
            const RecordNo family = Rec_NewMrg(file);
            Rec_AddMarriage(file, descendants[i], family, true);
            Rec_AddMarriage(file, next++, family, false);
            for (int child = 0; child < 3; ++child)
                Rec_AddChild(file, descendants.emplace_back(next++), {family});
            Cache_CommitIfSpilled(file);
        }
        // Lifts the limit of generations far above the depth of this family. It is set in the
        // permanent style before the view is made from it.
        Style_SetValue(file, Style_GetPermanent(file, PermRegister), Opt::Generations, 99);
    }

    People people{kPeople};
};

ViewState& Shown() {
    // Made once, and left to the program's end.
    static Founder& founder = *new Founder;
    // The view is made from the founder's file, so the founder has to come first.
    static const ShownView& shown = *new ShownView(founder.people.file, RegisterReport);
    return *shown.view;
}

void BuildGenealogyReport(benchmark::State& state) { BuildView(state, Shown()); }

void LayOutGenealogyReport(benchmark::State& state) {
    const ViewState& view = Shown();
    // The same 10 points for whatever text the report asks about.
    const auto font = [](int) { return CharFormat{.half_points = 20}; };
    // The text is written once, before the loop. What is timed is breaking it into lines and
    // pages.
    const RichTextDoc doc = RegisterRpt_Create({*view.owner->file, view.style, 1, {}, 0, font})->Write();
    DeviceMeasurer measurer;
    RichLayout layout(doc, measurer);
    // Laid out for the printable part of the view's own page, and from the beginning each time.
    for (auto _ : state) layout.LayOut({view.page_metrics.printable.cx, view.page_metrics.printable.cy});
    state.counters["pages"] = static_cast<double>(layout.page_count());
}

void PaintGenealogyReport(benchmark::State& state) {
    ViewState& view = Shown();
    // Scrolled there before the loop, so only the painting is timed.
    View_ScrollIntoView(view, {.page = view.pages_down / 2});
    for (auto _ : state) {
        Window_Invalidate(view.window);
        Window_Update(view.window);
    }
}

void PrintGenealogyReport(benchmark::State& state) {
    ViewState& view = Shown();
    const std::string pdf = File_TempFile("bench.pdf");
    for (auto _ : state) {
        // A new document goes to the same path each time, so one file is left at the end.
        PrintDocument document(Print_SettingsFromStyle(view), u"Bench", pdf);
        document.Print(view);
        document.Finish();
    }
    // Read after the last document was finished and before the file is deleted.
    state.counters["bytes_per_page"] = static_cast<double>(std::filesystem::file_size(pdf)) / view.pages_down;
    File_Delete(pdf);
}

BENCHMARK(BuildGenealogyReport)->Unit(benchmark::kMillisecond);
BENCHMARK(LayOutGenealogyReport)->Unit(benchmark::kMillisecond);
BENCHMARK(PaintGenealogyReport)->Unit(benchmark::kMillisecond);
BENCHMARK(PrintGenealogyReport)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
