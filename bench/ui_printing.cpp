// A long report into a PDF file: its time, and the memory that it takes on the way.

#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "platform/base/files/files.h"
#include "viewkit/box_view.h"
#include "viewkit/printing/print_document.h"

namespace {

// Prints a report of 2,000 pages to a PDF file and notes the most memory that the process has
// held. The boxes are filled in and broken into pages before the view gets its state and window,
// and the loop then prints that one view again and again.
double PeakMegabytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Linux counts this in kilobytes, so 204800 gives 200.
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

void PrintPages(benchmark::State& state) {
    constexpr int pages = 2000, rows = 50;
    BoxView view;
    MainWindow main;
    // 2,000 * 50 = 100,000 rows, 450 high and 470 apart.
    view.Fill(1, pages * rows, {17000, 450}, {17000, 470});
    for (BoxView::Box& box : view.boxes)
        box.text += u" Smith-Miller, born 12 May 1850 in Boston, Massachusetts, died about 1921";
    view.BreakIntoPages(rows, 470);
    View_InitState(view, CustomReport, &main.owner);
    view.paged = true;
    View_CreateWindow(view, BoxView_WndProc);
    const std::string pdf = File_TempFile("bench.pdf");
    for (auto _ : state) {
        PrintDocument document(Print_SettingsFromStyle(view), u"Bench", pdf);
        document.Print(view);
        document.Finish();
    }
    // A peak does not fall again, so it includes the making of the boxes and the window as well as
    // the printing.
    state.counters["peak_mb"] = PeakMegabytes();
    File_Delete(pdf);
}
BENCHMARK(PrintPages)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
