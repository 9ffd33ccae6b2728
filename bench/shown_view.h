#pragma once
// A view as the main window shows it, and how long it takes to build.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <utility>

#include "platform/base/progress.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_registry.h"

// Borrows the family file as long as it is there.
struct ShownView {
    ShownView(std::unique_ptr<FamilyFile>& of, int type, RecordNo root = 1) : file(of) {
        main.owner.file = std::move(file);
        Main_SetCurrent(main.owner, root, 0);
        view = ViewKind_Register(type, main.owner, false);
        ViewKind_Create(*view);
        ServeMessages();
    }
    ~ShownView() {
        Window_Destroy(view->window);
        file = std::move(main.owner.file);
    }

    std::unique_ptr<FamilyFile>& file;
    std::unique_ptr<ViewState> view;
    MainWindow main{{1900, 1100}};
};

// Also tells the longest that no messages are served.
inline void BuildView(benchmark::State& state, ViewState& view) {
    using Clock = std::chrono::steady_clock;
    Clock::time_point served;
    std::chrono::duration<double, std::milli> longest{};
    const auto serve = [&] {
        const Clock::time_point before = std::exchange(served, Clock::now());
        longest = std::max<decltype(longest)>(longest, served - before);
    };
    WaitBox_SetWindow({.show = [&](int, int) { return serve(), false; }, .close = [] {}, .pump = serve});
    for (auto _ : state) {
        served = Clock::now();
        View_Rebuild(view);
        serve();
    }
    WaitBox_SetWindow({});
    if (view.empty) state.SkipWithError("nothing is shown");
    state.counters["pages"] = view.pages_down;
    state.counters["longest_pause"] = longest.count();
}
