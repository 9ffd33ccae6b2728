// What one control of each kind costs to make, and a list with a row for each of 100,000 people.

#include <benchmark/benchmark.h>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/lists/virtual_list.h"
#include "platform/ui/windows/input.h"

namespace {

// The owner is visible because its children would not be painted otherwise.
Window MakeOwner() {
    RegisterClass({.name = "BenchOwner", .background = BACKGROUND_FACE});
    return Window_CreateEx(0, "BenchOwner", u"Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 800, 600,
                           nullptr, 0);
}

// Until all has been painted.
void Show() {
    // Ends as soon as no message is waiting; the paint messages are among those it handles.
    for (Message message; Message_Peek(message);) Message_Process(message);
}

void OneOfEach(benchmark::State& state, const char* class_name, unsigned style) {
    const Window owner = MakeOwner();
    for (auto _ : state) {
        // Only this call is timed. Destroying the control and serving its messages happen while
        // the clock stands, so that neither piles up from pass to pass.
        const Window control = Window_CreateEx(0, class_name, u"Born in", WS_CHILD | WS_VISIBLE | style, 10,
                                               10, 100, 20, owner, 1);
        state.PauseTiming();
        Window_Destroy(control);
        Show();
        state.ResumeTiming();
    }
    Window_Destroy(owner);
}
BENCHMARK_CAPTURE(OneOfEach, Static, "STATIC", 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OneOfEach, Edit, "EDIT", 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OneOfEach, Lines, "EDIT", ES_MULTILINE)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OneOfEach, Button, "BUTTON", 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OneOfEach, List, "LISTBOX", 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OneOfEach, Combo, "COMBOBOX", CBS_DROPDOWN)->Unit(benchmark::kMicrosecond);

// A list box in a window of its own. `style` is added to the common ones, and destroying the owner
// takes the list with it.
class People {
  public:
    explicit People(unsigned style) : owner_(MakeOwner()) {
        list = Window_CreateEx(0, "LISTBOX", {}, WS_CHILD | WS_VISIBLE | WS_VSCROLL | style, 0, 0, 400, 500,
                               owner_, 1);
    }
    ~People() { Window_Destroy(owner_); }
    void Fill() {
        // The seed is fixed and unsigned arithmetic wraps round, so each call adds the same
        // 100,000 texts in the same order. The first is "1015568748".
        unsigned random = 1;
        for (int i = 0; i < 100'000; ++i) {
            random = random * 1664525 + 1013904223;
            ListBox_Add(list, ToUtf16(std::to_string(random)));
        }
    }
    Window list;

  private:
    Window owner_;
};

void AddPeople(benchmark::State& state) {
    People people(static_cast<unsigned>(state.range(0)));
    for (auto _ : state) {
        people.Fill();
        state.PauseTiming();
        // Each pass has to start with an empty list, but emptying it is not part of the measured
        // time.
        ListBox_Clear(people.list);
        state.ResumeTiming();
    }
}
// Once in the order of adding, and once with the list sorting each new row into its place.
BENCHMARK(AddPeople)->Arg(0)->Arg(LBS_SORT)->Unit(benchmark::kMillisecond);

void FindPerson(benchmark::State& state) {
    People people(0);
    people.Fill();
    // The list does not sort, so this row stands last, behind 100,000 others that consist of
    // digits. The search has to pass them all, and to ignore case to find it.
    ListBox_Add(people.list, u"Zacharias");
    for (auto _ : state) benchmark::DoNotOptimize(ListBox_FindExact(people.list, u"zacharias"));
}
BENCHMARK(FindPerson)->Unit(benchmark::kMicrosecond);

void ScrollPeople(benchmark::State& state) {
    People people(0);
    people.Fill();
    bool back = false;
    for (auto _ : state) {
        // One page down and then one up, so the list never comes to its end and each message
        // really scrolls.
        Window_SendMessage(people.list, WM_VSCROLL, back ? SB_PAGEUP : SB_PAGEDOWN);
        Show();
        back = !back;
    }
}
BENCHMARK(ScrollPeople)->Unit(benchmark::kMicrosecond);

// The same people, kept by the owner of the list.
class OwnPeople {
  public:
    OwnPeople() : people_(LBS_EXTENDEDSEL), list(people_.list) {
        // Adding 100,000 gives each number six digits: the rows run from "Person 100000" to
        // "Person 199999".
        for (int i = 0; i < 100'000; ++i) names_.push_back(ToUtf16("Person " + std::to_string(100'000 + i)));
        Fill();
        Focus_Set(list);
    }
    void Fill() {
        // The list is given no texts, only the means to ask for them. Both functions hold `this`,
        // so the object must not move while the list may call them.
        VList_SetRows(list, {.count = [this] { return static_cast<int>(names_.size()); },
                             .text = [this](int row) { return names_[row]; }});
    }

  private:
    People people_;
    std::vector<std::u16string> names_;

  public:
    // Declared after `people_`, because members are made in this order and it takes its value from
    // there.
    const Window list;
};

void ShowOwnPeople(benchmark::State& state) {
    OwnPeople people;
    for (auto _ : state) {
        // Sets the rows anew, so each pass pays for that and for painting what is visible.
        people.Fill();
        Show();
    }
}
BENCHMARK(ShowOwnPeople)->Unit(benchmark::kMicrosecond);

void ScrollOwnPeople(benchmark::State& state) {
    OwnPeople people;
    bool back = false;
    for (auto _ : state) {
        // End and Home by turns, so each pass jumps across the whole list.
        Window_SendMessage(people.list, WM_KEYDOWN, back ? VK_HOME : VK_END);
        Show();
        back = !back;
    }
}
BENCHMARK(ScrollOwnPeople)->Unit(benchmark::kMicrosecond);

void SelectAllOwnPeople(benchmark::State& state) {
    OwnPeople people;
    for (auto _ : state) {
        // The row -1 stands for all rows, which needs a list with multiple selection, hence the
        // style in OwnPeople. The second message clears them again, so each pass starts with
        // nothing selected.
        Window_SendMessage(people.list, LB_SETSEL, 1, -1);
        Show();
        Window_SendMessage(people.list, LB_SETSEL, 0, -1);
        Show();
    }
}
BENCHMARK(SelectAllOwnPeople)->Unit(benchmark::kMicrosecond);

void TypeToOwnPerson(benchmark::State& state) {
    OwnPeople people;
    // The last row, written with a small letter. The search starts before the first row, so it has
    // to go through the whole list and ignore case.
    std::u16string last = u"person 199999";
    for (auto _ : state)
        benchmark::DoNotOptimize(Window_SendMessage(people.list, LB_FINDSTRING, -1, AsParam(&last)));
}
BENCHMARK(TypeToOwnPerson)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
