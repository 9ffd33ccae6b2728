// What windows and messages cost. Wanted: 1,000 controls in under 100 ms, a message under 200 ns beyond its
// procedure.

#include <benchmark/benchmark.h>

#include "platform/ui/controls/controls.h"

namespace {

// WM_USER costs one addition here, so nearly all of the measured time is delivery.
LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    return message == WM_USER ? wParam + 1 : Window_DefProc(window, message, wParam, lParam);
}

// The class has to be registered before a window can be created by its name.
Window MakeMain() {
    RegisterClass({.name = "BenchMain", .background = BACKGROUND_FACE, .procedure = Procedure});
    return Window_CreateEx(0, "BenchMain", u"Bench", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 800, 600,
                           nullptr, 0);
}

void SendMessage(benchmark::State& state) {
    const Window window = MakeMain();
    WParam value = 0;
    // Each answer is the next message's parameter, 0, 1, 2 and so on, so every call depends on the
    // one before.
    for (auto _ : state) benchmark::DoNotOptimize(value = Window_SendMessage(window, WM_USER, value));
    Window_Destroy(window);
}
BENCHMARK(SendMessage);

void PostAndDispatch(benchmark::State& state) {
    const Window window = MakeMain();
    Message message;
    for (auto _ : state) {
        // One message is posted and one fetched in each round, so the rounds don't pile up a
        // queue.
        Window_PostMessage(window, WM_USER);
        Message_Get(message);
        Message_Dispatch(message);
    }
    Window_Destroy(window);
}
BENCHMARK(PostAndDispatch);

// A mixture as dialogs have it; the time of one iteration is that of 1,000 controls.
void Create1000Controls(benchmark::State& state) {
    constexpr std::pair<const char*, unsigned> kinds[] = {{"STATIC", 0},
                                                          {"EDIT", WS_BORDER | WS_TABSTOP},
                                                          {"BUTTON", WS_TABSTOP},
                                                          {"BUTTON", BS_AUTOCHECKBOX | WS_TABSTOP}};
    for (auto _ : state) {
        const Window window = MakeMain();
        // The four kinds take turns, 250 of each. Control 37 is an EDIT at x 560, y 18. Rows are 6
        // apart and controls 22 high, so they overlap, and the last row still starts at 594 in a
        // window of 600.
        for (int i = 0; i < 1000; ++i) {
            const auto& [name, style] = kinds[i % std::size(kinds)];
            Window_CreateEx(0, name, u"Text", WS_CHILD | WS_VISIBLE | style, i % 10 * 80, i / 10 * 6, 75, 22,
                            window, i);
        }
        // The clock stands still while the window is destroyed. Registering the class and creating
        // the main window do count.
        state.PauseTiming();
        Window_Destroy(window);
        state.ResumeTiming();
    }
}
BENCHMARK(Create1000Controls)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
