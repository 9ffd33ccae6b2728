// The family page, More About, sources and the index of people in a file of 100,000 people and 20,000
// sources.

#include <benchmark/benchmark.h>

#include "editors/editors_startup.h"
#include "editors/family/family_page_state.h"
#include "editors/sources/source_dialogs.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "search/index/people_list.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Times the steps of somebody who works in a very large file: moving between families, storing a
// field, typing a name, opening pages and dialogs, and searching the index. The file and the
// family page are made at the first call of ThePage and then shared by all benchmarks of the
// program, so what one of them stores is there for the next. The benchmarks send messages or call
// the page directly, then empty the message queue or force a repaint where the work on the screen
// belongs to the time.
constexpr int kFamilies = 25000, kChildren = 3, kSources = 20000;

LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The comma stores the rectangle for the sender and still returns 0.
    if (message == MAIN_GET_VIEW_AREA) return *FromParam<Rect>(lParam) = Window_ClientRect(window), 0;
    return Window_DefProc(window, message, wParam, lParam);
}

// Each family's first child is a partner in the next one.
std::unique_ptr<FamilyFile> MakeFile() {
    Db_Startup();
    Model_Startup();
    auto file = Db_Create(File_TempFile("bench.vkw"));
    RecordNo husband = Rec_NewInd(*file, SexMale);
    // The last two letters of the surname come from i, so 27 gives "Stavangbb", and there are 676
    // surnames before they repeat. The birth years run from 1500 to 1899.
    const auto name = [&](RecordNo n, int i) {
        Ind_SetName(*file, n, IND_NAME,
                    Name_SetText(u"Anna Maria Stavang" + std::u16string(1, char16_t(u'a' + i % 26)) +
                                 char16_t(u'a' + i / 26 % 26)));
        Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(1500 + i % 400, 3, 5, DatePlain));
        Ind_SetFactLine(*file, n, IND_LINE_0, u"Stavanger, Norway");
    };
    name(husband, 0);
    // Each round makes four people, a wife and three children, after the one husband at the start.
    // With people numbered from 1, round f makes wife 4f + 2 and children 4f + 3 to 4f + 5. That
    // is 100,001 people in all.
    for (int f = 0; f < kFamilies; ++f) {
        const RecordNo marriage = Rec_NewMrg(*file);
        const RecordNo wife = Rec_NewInd(*file, SexFemale);
        name(wife, f);
        Rec_AddMarriage(*file, husband, marriage, true);
        Rec_AddMarriage(*file, wife, marriage, false);
        for (int c = 0; c < kChildren; ++c) {
            // The first child is the son, because he becomes the husband of the next round.
            const RecordNo child = Rec_NewInd(*file, c ? SexFemale : SexMale);
            name(child, f + c);
            Rec_AddChild(*file, child, {marriage});
            if (c == 0) husband = child;
        }
    }
    for (int i = 0; i < kSources; ++i)
        Cite_NewSourceWithFields(*file, {.title = u"Parish register " + ToUtf16(std::to_string(i))});
    Undo_BeginAction(*file, 0);
    return file;
}

// The view is made with a reference to the app state, so both are kept together and live equally
// long.
struct Page {
    AppState app;
    ViewPage view;
};

// Returns the page at once when its window exists. Otherwise it makes the file first, then starts
// the modules and registers the window class, since the windows that follow need them.
Page& ThePage() {
    static Page page;
    if (page.view.window) return page;
    page.app.file = MakeFile();
    Viewkit_Startup();
    Editors_Startup();
    RegisterClass({.name = "BenchMain", .background = BACKGROUND_FACE, .procedure = MainProc});
    page.app.main_window =
        Window_CreateEx(0, "BenchMain", u"", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 1280, 800, nullptr, 0);
    // 4 * 12500 + 3 = 50003, the first child of round 12500 and the husband of the next. From the
    // middle of the chain there are ancestors above him and descendants below.
    page.app.individual = 4 * (kFamilies / 2) + 3;  // a husband
    page.view = ViewKind_GetMaker(2)->page(2, page.app);
    page.app.view = page.view.window;
    return page;
}

// Handles what is waiting and returns when the queue is empty. It does not wait for new messages.
void Serve() {
    Message message;
    while (Message_Peek(message)) Message_Process(message);
}

// Up to the parents and down again, until it is on the screen.
void MoveToFamily(benchmark::State& state) {
    Page& page = ThePage();
    FamPage& family = *FamPage_Of(page.view.window);
    // The direction turns after each step, so the page swings between two generations and does not
    // climb to the top of the file, however many iterations are run.
    bool up = true;
    for (auto _ : state) {
        if (up)
            FamPage_ShowParents(family, family.now.family.husband);
        else
            FamPage_ShowPerson(family, Family_Child(*page.app.file, family.now.family, 1));
        up = !up;
        Serve();
        Window_Update(page.view.window);
    }
}
BENCHMARK(MoveToFamily)->Unit(benchmark::kMillisecond);

// From the key that leaves the field to the disk.
void StoreField(benchmark::State& state) {
    Page& page = ThePage();
    FamPage& family = *FamPage_Of(page.view.window);
    int year = 1500;
    for (auto _ : state) {
        const Window field = Dialog_Item(page.view.window, BirthDate);
        // Builds the four digits one by one: 1607 gives '1', '6', '0' and '7'.
        Window_SetText(field, u"" + std::u16string(1, char16_t(u'0' + year / 1000)) +
                                  char16_t(u'0' + year / 100 % 10) + char16_t(u'0' + year / 10 % 10) +
                                  char16_t(u'0' + year % 10));
        // The text was put in by the program and not by keys, so the field is told that it has
        // changed.
        Window_SendMessage(field, 0xB9 /* modified */, 1);
        FamPage_CommitField(family, BirthDate, false);
        // Runs through 1500 to 1800 and starts again, so each commit has another year to store
        // than the one before.
        year = year == 1800 ? 1500 : year + 1;
        Serve();
    }
}
BENCHMARK(StoreField)->Unit(benchmark::kMillisecond);

// A new child's name, with the surname that comes along.
void TypeChildsName(benchmark::State& state) {
    const Page& page = ThePage();
    // Rows count from 0, so row 3 is the empty one after the three children.
    const Window field = Dialog_Item(page.view.window, InRow(ChildName, kChildren));
    const std::u16string name = u"William Howard";
    Focus_Set(field);
    for (auto _ : state) {
        for (const char16_t letter : name) Window_SendMessage(field, WM_CHAR, letter, 1);
        // Only the common beginning of the surname is compared, because its last two letters
        // differ from family to family.
        if (!Window_GetText(field).starts_with(name + u" Stavang")) state.SkipWithError("no surname came");
        state.PauseTiming();
        // The row is emptied and entered again with the clock stopped, so that each iteration
        // types into a new child's field and not behind the last name.
        FamPage_PutText(*FamPage_Of(page.view.window), InRow(ChildName, kChildren), u"");
        FamPage_EnterField(*FamPage_Of(page.view.window), InRow(ChildName, kChildren));
        state.ResumeTiming();
    }
    // The rate is thousands of letters per second, and its inverse is seconds per thousand
    // letters, which is milliseconds per letter. 100 iterations of 14 letters in 2.8 seconds give
    // 1.4 / 2.8 = 0.5, inverted 2 ms.
    state.counters["letter_ms"] =
        benchmark::Counter(static_cast<double>(state.iterations() * name.size()) / 1000,
                           benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(TypeChildsName)->Unit(benchmark::kMillisecond);

// Until it is on the screen.
void ShowMoreAbout(benchmark::State& state) {
    const int kind = static_cast<int>(state.range(0));
    for (auto _ : state) {
        // The page is made and destroyed in each iteration, so the time holds its creation, its
        // first painting and its end.
        const ViewPage view = ViewKind_GetMaker(kind)->page(kind, ThePage().app);
        Serve();
        Window_Update(view.window);
        Window_Destroy(view.window);
    }
}
// Runs once for each number from the first kind of page to the last.
BENCHMARK(ShowMoreAbout)->DenseRange(FactsPage, MarriageNotesPage)->Unit(benchmark::kMillisecond);

void StoreFactField(benchmark::State& state) {
    constexpr int date_in_first_row = 1002;
    const ViewPage view = ViewKind_GetMaker(FactsPage)->page(FactsPage, ThePage().app);
    const Window field = Dialog_Item(Window_Children(view.window).back(), date_in_first_row);
    int year = 1500;
    for (auto _ : state) {
        // The year moves on before it is used, so the first one stored is 1501.
        Window_SetText(field, ToUtf16(std::to_string(year = year == 1800 ? 1500 : year + 1)));
        Edit_SetModified(field);
        Window_SendMessage(view.window, VIEW_COMMIT, CommitSuspend);  // no questions about the date
        Window_SendMessage(view.window, VIEW_COMMIT, CommitNow);
        Serve();
    }
    Window_Destroy(view.window);
}
BENCHMARK(StoreFactField)->Unit(benchmark::kMillisecond);

// Sources, Master Source and Find Master Source, each until it is on the screen and closed again.
void ShowSourceDialog(benchmark::State& state) {
    AppState& app = ThePage().app;
    // The dialogs below keep control until they are closed, so a timer has to close them from
    // within their own message loop. As long as no popup is open, the call gives back the main
    // window itself and the tick does nothing. The dialog is painted before it is cancelled, which
    // puts the painting into the measured time.
    const int timer = Timer_Set(nullptr, 0, 1, [&app](Window, int) {
        const Window dialog = Window_LastActivePopup(app.main_window);
        if (dialog == app.main_window) return;
        Window_Update(dialog);
        Window_SendCommand(dialog, IDCANCEL, BN_CLICKED, nullptr);
    });
    for (auto _ : state) {
        if (state.range(0) == 0)
            Src_RunSourcesDialog(app.main_window, *app.file, {IndRef(app.individual), IND_DATE_0}, {});
        if (state.range(0) == 1) Src_EditMasterSources(app.main_window, *app.file, false);
        if (state.range(0) == 2)
            SrcNdx_Run(app.main_window, *app.file, SourceNdx_GetAt(*app.file, kSources / 2));
    }
    // Without this the timer would go on cancelling popups after the benchmark has ended.
    Timer_Kill(nullptr, timer);
}
BENCHMARK(ShowSourceDialog)->DenseRange(0, 2)->Unit(benchmark::kMillisecond);

void OpenIndex(benchmark::State& state) {
    const FamilyFile& file = *ThePage().app.file;
    for (auto _ : state) {
        // A new list with default options each time, so the time is that of building it from the
        // file.
        IndexOptions options;
        benchmark::DoNotOptimize(PeopleList(file, options).Count());
    }
}
BENCHMARK(OpenIndex)->Unit(benchmark::kMillisecond);

// The list is built and read ahead to its end before the loop, so only the search itself is timed.
void TypeInIndex(benchmark::State& state) {
    const FamilyFile& file = *ThePage().app.file;
    IndexOptions options;
    const PeopleList list(file, options);
    // What no name begins with is sought in all names, which were read while the user thought.
    while (list.ReadAhead()) {
    }
    for (auto _ : state) benchmark::DoNotOptimize(list.FindTyped(u"xq"));
}
BENCHMARK(TypeInIndex)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
