// Finding places, and the map of 100,000 people.

#include <benchmark/benchmark.h>

#include "boxes/boxes_startup.h"
#include "many_people.h"
#include "maps/map_view.h"
#include "maps/maps_startup.h"
#include "storage/styles/style.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Towns from all over the table, written with all that lies around them.
std::vector<std::u16string> PlaceTexts(int count) {
    std::vector<std::u16string> texts;
    // The step spreads the texts evenly over the table: 10,000 texts take every 26th entry from
    // 13000 to 272974, and 5,000 take every 52nd. A count above 260,000 would make the step 0.
    for (int n = 0; n < count; ++n)
        texts.push_back(LocDb::Instance().FormatPlace(13000 + n * (260000 / count), LocName::Whole));
    return texts;
}

void FindPlaces(benchmark::State& state) {
    const std::vector<std::u16string> texts = PlaceTexts(10000);
    for (auto _ : state)
        for (const std::u16string& text : texts) benchmark::DoNotOptimize(PlaceSearch::Find(text));
}

struct Map {
    explicit Map(RecordNo count) : people(count) {
        Viewkit_Startup();
        Boxes_Startup();
        Maps_Startup();
        std::vector<std::u16string> texts = PlaceTexts(5000);
        // Keeps the texts for which the search settles on one place, so that each person can be
        // put on the map.
        std::erase_if(texts, [](const std::u16string& text) { return !PlaceSearch::Find(text).One(); });
        for (RecordNo n = 1; n <= count; ++n) {
            // The texts are dealt out in turn and used again when there are more people than
            // texts.
            Ind_SetFactLine(*people.file, n, IND_LINE_0, texts[n % texts.size()]);
            Cache_CommitIfSpilled(*people.file);
        }
        // The view works on the file of its owner, so the file moves there before the view is
        // registered.
        main.owner.file = std::move(people.file);
        view = ViewKind_Register(MapView, main.owner, false);
        ViewKind_Create(*view);
        ServeMessages();
    }
    // The window goes first, while the file is still in place. Then the file returns to the people
    // it was taken from.
    ~Map() {
        Window_Destroy(view->window);
        people.file = std::move(main.owner.file);
    }

    People people;
    std::unique_ptr<ViewState> view;
    MainWindow main{{1900, 1100}};
};

void BuildMap(benchmark::State& state) {
    Map map(many);
    for (auto _ : state) {
        // Forgets the places already found, so that each rebuild has to find them again.
        static_cast<MapViewState&>(*map.view).place_memory = {};
        View_Rebuild(*map.view);
    }
    // An empty map would be built quickly and give a time that means nothing.
    if (map.view->empty) state.SkipWithError("nothing is shown");
    state.counters["pages"] = map.view->pages_down;
}

void PaintMap(benchmark::State& state) {
    Map map(5000);
    for (auto _ : state) {
        // Invalidating only marks the window. The update paints it at once, within the timed loop.
        Window_Invalidate(map.view->window);
        Window_Update(map.view->window);
    }
}

BENCHMARK(FindPlaces)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildMap)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(PaintMap)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace

BENCHMARK_MAIN();
