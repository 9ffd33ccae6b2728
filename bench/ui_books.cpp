// A book of 1,000 pages with contents and index, and a key in a text of 100 pages.

#include <benchmark/benchmark.h>

#include "books/books_startup.h"
#include "books/contents/book_list.h"
#include "books/output/item_loop.h"
#include "books/text/text_canvas.h"
#include "boxes/boxes_startup.h"
#include "many_people.h"
#include "model/kin/family_ops.h"
#include "reports/reports_startup.h"
#include "richtext/builder.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

// The number of people bounds the loop that makes families; the number of trees has to stay below
// the number of descendants it leaves.
constexpr RecordNo kPeople = 9000, kTrees = 300;

// Everybody descends from person 1 or has married somebody who does. The book has his report, an ancestor
// tree for some hundred of them, and a long text.
struct Library {
    // The people are already there when this body runs, because members are made first. The
    // families, the book and its text are written while `people` still owns the file.
    Library() {
        Viewkit_Startup();
        Boxes_Startup();
        Reports_Startup();
        Treeviews_Startup();
        Books_Startup();
        FamilyFile& file = *people.file;
        std::vector<RecordNo> descendants = {1};
        // Each pass takes four new numbers, a spouse and three children, and goes on to the next
        // descendant in order of birth. Person 1 marries 2 and has 3, 4 and 5; then 3 marries 6
        // and has 7, 8 and 9.
        for (RecordNo next = 2, i = 0; next + 3 <= kPeople; ++i) {
            const RecordNo family = Rec_NewMrg(file);
            Rec_AddMarriage(file, descendants[i], family, true);
            Rec_AddMarriage(file, next++, family, false);
            for (int child = 0; child < 3; ++child)
                Rec_AddChild(file, descendants.emplace_back(next++), {family});
            Cache_CommitIfSpilled(file);
        }
        // The loop above makes nine generations, so a limit of 99 leaves none out of the report.
        Style_SetValue(file, Style_GetPermanent(file, PermRegister), Opt::Generations, 99);
        book = BookList_NewBook(file, u"Everybody", u"Somebody");
        const auto add = [&](BookItemKind kind, RecordNo person) {
            return BookList_Add(file, book, BookMaxItems, {kind, u"An item"}, {person, 0});
        };
        add(BookContents, 0);
        text = add(BookTextItem, 0);
        add(BookRegister, 1);
        // Counted from the end of the list, these are the last born. They are in the youngest
        // generation, where the ancestor trees reach farthest back.
        for (RecordNo i = 0; i < kTrees; ++i) add(BookAncestorTree, descendants[descendants.size() - 1 - i]);
        add(BookIndex, 0);

        // The sentence has 50 characters with its space, so a paragraph has 400 and the whole text
        // 400,000.
        BookText written;
        RichBuilder out(written.doc);
        for (int paragraph = 0; paragraph < 1000; ++paragraph) {
            out.BeginParagraph({}, {});
            for (int i = 0; i < 8; ++i) out.Add(u"The mill stood by the river until the great fire. ");
        }
        BookText_Save(file, text, written);
        // From here on `people.file` is empty, and the benchmarks reach the file through
        // `main.owner`.
        main.owner.file = std::move(people.file);
    }

    People people{kPeople};
    RecordNo book = 0;
    BookItem text;
    MainWindow main{{1200, 1100}};
};

Library& TheLibrary() {
    static Library& library = *new Library;  // made once, and left to the program's end
    return library;
}

void PaginateBook(benchmark::State& state) {
    Library& library = TheLibrary();
    for (auto _ : state)
        state.counters["pages"] = BookLoop_Repaginate(library.main.owner, library.book).total();
}
BENCHMARK(PaginateBook)->Unit(benchmark::kMillisecond);

// On the first page, so that all that follows may move.
void TypeInBookText(benchmark::State& state) {
    Library& library = TheLibrary();
    // The view belongs to this item, and the editing and the canvas work on that view, so it has
    // to outlive both.
    const ShownItem shown(library.main.owner, library.text);
    auto& view = static_cast<TextEdView&>(shown.view());
    TextEditing editing(view.text, view.layout);
    TextCanvas canvas(view, editing);
    canvas.Create(library.main.owner.main_window, false);
    constexpr std::u16string_view typed = u"Some more words for a paragraph of its own.\r";
    std::size_t next = 0;
    for (auto _ : state) {
        // One character for each pass. The text has 44 with the return at its end, so every 44th
        // key ends a paragraph and the words start over.
        Window_SendMessage(canvas.window(), WM_CHAR, typed[next++ % typed.size()]);
        // Painting at once puts the redrawing into the time of the key.
        Window_Update(canvas.window());
    }
    state.counters["pages"] = static_cast<double>(view.layout.page_count());
    Window_Destroy(canvas.window());
}
BENCHMARK(TypeInBookText)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
