// A chart with thousands of boxes to be seen at once, in a large window: painting, scrolling and zooming it.

#include <benchmark/benchmark.h>

#include "viewkit/box_view.h"

namespace {

struct Chart {
    BoxView view;  // outlives its window
    MainWindow main{{1900, 1100}};

    explicit Chart(int zoom) {
        view.Fill(100, 1000, {1800, 500}, {2400, 800});
        View_InitState(view, 3, &main.owner);
        View_CreateWindow(view, BoxView_WndProc);
        View_SetZoom(view, zoom);
        ServeMessages();
    }
    void Paint() {
        Window_Invalidate(view.window);
        Window_Update(view.window);
    }
};

void Repaint(benchmark::State& state) {
    Chart chart(static_cast<int>(state.range(0)));
    for (auto _ : state) chart.Paint();
    state.counters["boxes"] = chart.view.drawn;
}
BENCHMARK(Repaint)->Arg(100)->Arg(50)->Arg(25)->Unit(benchmark::kMillisecond);

// Boxes with a name, dates and places, which have to be wrapped.
void RepaintFullBoxes(benchmark::State& state) {
    Chart chart(25);
    for (BoxView::Box& box : chart.view.boxes) {
        box.text += u" Smith-Miller\r\nborn 12 May 1850 in Boston, Massachusetts\r\ndied about 1921";
        const int x = box.place.left / 2400 * 4200, y = box.place.top / 800 * 2150;
        box.place = {x, y, x + 4000, y + 2000};
    }
    View_Rebuild(chart.view);
    for (auto _ : state) chart.Paint();
    state.counters["boxes"] = chart.view.drawn;
}
BENCHMARK(RepaintFullBoxes)->Unit(benchmark::kMillisecond);

void ScrollByALine(benchmark::State& state) {
    Chart chart(35);
    bool down = true;
    for (auto _ : state)
        if (!View_Scroll(chart.view, true, down ? SB_LINEDOWN : SB_LINEUP)) down = !down;
}
BENCHMARK(ScrollByALine)->Unit(benchmark::kMillisecond);

void Zoom(benchmark::State& state) {
    Chart chart(50);
    for (auto _ : state) {
        View_SetZoom(chart.view, 75);
        View_SetZoom(chart.view, 50);
    }
}
BENCHMARK(Zoom)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
