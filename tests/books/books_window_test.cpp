// The Books window: what keys, buttons, menus and drags do to the book.

#include "books/book_test.h"
#include "books/window/books_view.h"
#include "driver/drive.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/images/image.h"
#include "storage/books/book_numbering.h"

namespace {

// Each test plays a script of clicks and keys against a freshly made book and then reads the book
// from the file, so what counts is what was stored, not what the window shows. After builds the
// book, makes it the current one, runs the script in a workspace and returns the titles, leaving
// depths and flags in marks for tests that ask about more than order. The book is deleted at the
// end of each run, but saved views live outside it and pass from one After to the next within a
// test. Other tests open the view themselves and measure or draw its list rows directly. Steps
// such as grey and looks check something while the script runs, so some tests have no EXPECT of
// their own.
struct BooksWindowTest : BookTest {
    // A new book in a new window. -> its items behind the title page
    std::string After(const std::string& steps, int command = 0, const std::string& next = {}) {
        // The new book gets a title page by itself, so the first text added stands at position 1.
        const RecordNo shown = BookList_NewBook(*file, u"The Bergs", {});
        for (const char16_t* title : {u"Anna", u"Berta", u"Clara"})
            BookList_Add(*file, shown, BookMaxItems, {BookTextItem, title}, {});
        // The index comes last, and the expected orders rely on that: what is added in the window
        // lands in front of it.
        BookList_Add(*file, shown, BookMaxItems, {BookIndex, u"Index"}, {});
        // The view is not told which book to show, so the current one must be set before it is
        // created.
        BookList_SetCurrent(*file, shown);
        InWorkspace([&](AppState& app) {
            const ViewPage page = BooksView_Create(BooksView, app);
            app.view = page.window;
            Focus_Set(page.window);
            Drive_Play(steps);
            Drive_Finish();
            // 0 stands for no command. Otherwise the first steps have to be finished before the
            // command is sent, or an undo would find nothing to take back.
            if (command) {
                Window_SendMessage(app.view, WM_COMMAND, command);
                Drive_Play(next);
                Drive_Finish();
            }
            // app.view is set to null before the window goes, so nobody finds a dying window
            // there.
            Window_Destroy(std::exchange(app.view, nullptr));
        });
        const std::string titles = Titles(*file, shown);
        // Several calls in one test share this string, so it holds the items of the latest call
        // only.
        marks.clear();
        for (const BookEntry& entry : Book_GetEntries(*file, shown))
            marks += std::to_string(entry.depth) +
                     std::to_string(Style_GetValue(*file, entry.style, Opt::ItemFlags)) + " ";
        Book_Delete(*file, shown);
        // Cuts off the title page: "The Bergs;Anna;Index;" would give "Anna;Index;". Without a
        // semicolon, npos + 1 wraps round to 0 and the whole string comes back.
        return titles.substr(titles.find(';') + 1);
    }
    // One pair for each item, title page first. "17 " is an item at depth 1 with flags 7, "06 "
    // one at depth 0 with flags 6.
    std::string marks;  // of all items then: depth, and the flags
    std::string SavedViews() { return Titles(*file, Book_GetSavedViews(*file)); }
};

// The edges matter as much as the moves: the first item cannot go above the title page, the last
// text cannot pass the index, and the title page cannot be removed. After a removal the selection
// lands on a neighbour, which is why Remove twice from Clara takes Berta too. A row dragged
// upwards ends in front of its target, one dragged downwards ends behind it.
TEST_F(BooksWindowTest, ItemsAreAddedOrderedAndRemoved) {
    const struct {
        const char *steps, *expected;
    } cases[] = {
        {"click Berta\nclick Move Up", "Berta;Anna;Clara;Index;"},
        {"click Berta\nclick Move Down\nclick Move Down", "Anna;Clara;Berta;Index;"},
        {"click Anna\nclick Move Up", "Anna;Berta;Clara;Index;"},
        {"click Clara\nkey Up\nkey Del", "Anna;Clara;Index;"},
        {"click Clara\nclick Remove\nclick Remove", "Anna;Index;"},
        {"click Title Page\nclick Remove", "Anna;Berta;Clara;Index;"},
        {"click Calendar\nkey Enter", "Anna;Berta;Clara;Calendar;Index;"},
        // The selection goes on to the next one that can be added.
        {"click Calendar\nclick #1001\nclick #1001", "Anna;Berta;Clara;Calendar;Custom Report;Index;"},
        // Lines between the groups are passed over.
        {"click Timeline\nkey Down 2\nkey Enter", "Anna;Berta;Clara;Calendar;Index;"},
        {"click Calendar\nkey Up 2\nkey Enter", "Anna;Berta;Clara;Timeline;Index;"},
        {"double Calendar", "Anna;Berta;Clara;Calendar;Index;"},
        {"click Calendar\nkey Tab\nkey Enter", "Anna;Berta;Clara;Calendar;Index;"},
        {"click Anna\nkey Tab\nkey Shift+Tab\nkey Del", "Berta;Clara;Index;"},
        {"drag Clara to Anna", "Clara;Anna;Berta;Index;"},
        {"drag Anna to Clara", "Berta;Clara;Anna;Index;"},
        {"drag Anna to Title Page", "Anna;Berta;Clara;Index;"},
        {"drag Calendar to Berta", "Anna;Calendar;Berta;Clara;Index;"},
        {"right Berta\nclick Remove Item", "Anna;Clara;Index;"},
        {"right Title Page\ngrey Remove Item\nkey Esc", "Anna;Berta;Clara;Index;"},
        {"right Calendar\ngrey Delete Saved View", "Anna;Berta;Clara;Index;"},
        {"right Calendar\nclick Add to Book", "Anna;Berta;Clara;Calendar;Index;"},
        {"click Berta\nclick Properties\nkey Ctrl+A\ntype Bertha\nanswer OK", "Anna;Bertha;Clara;Index;"},
    };
    // The script is printed with a failure, as it is the only thing that tells the cases apart.
    for (const auto& each : cases) EXPECT_EQ(After(each.steps), each.expected) << each.steps;
}

TEST_F(BooksWindowTest, ThinLinesPartTheGroupsOfItems) {
    BookList_SetCurrent(*file, book);
    InWorkspace([&](AppState& app) {
        const ViewPage page = BooksView_Create(BooksView, app);
        const Window list = Dialog_Item(page.window, AvailableList);
        // Sets keep each height once, so a size of 1 means that all rows of that kind are equally
        // high.
        std::set<int> of_items, of_lines;
        for (int row = 0; row < ListBox_Count(list); ++row) {
            Rect place;
            Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&place));
            (ListBox_GetText(list, row).empty() ? of_lines : of_items).insert(place.height());
        }
        // Both kinds must exist before begin() is read below, since an empty set has no first
        // element.
        ASSERT_EQ(std::pair(of_items.size(), of_lines.size()), std::pair(std::size_t{1}, std::size_t{1}));
        // A line has less than half the height of an item: beside items of 17 pixels it may have
        // 8, as 16 < 17, but not 9.
        EXPECT_LT(2 * *of_lines.begin(), *of_items.begin());
        Window_Destroy(page.window);
    });
}

// Where the dragged row would come to stand: above the row under the mouse, or below it on the way down.
TEST_F(BooksWindowTest, AMarkShowsWhereAnItemWouldGo) {
    for (const char16_t* title : {u"Anna", u"Berta", u"Clara"}) Add(BookTextItem, title);
    BookList_SetCurrent(*file, book);
    InWorkspace([&](AppState& app) {
        const ViewPage page = BooksView_Create(BooksView, app);
        const Window list = Dialog_Item(page.window, OutlineList);
        const auto drag = [&](int from, int to) {
            const auto middle = [&](int row) {
                Rect place;
                Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&place));
                // Mouse messages carry x in the low word and y in the high word. The point lies
                // halfway down the row, so it is clearly in this row and no other.
                return MakeLong(place.left + 50, (place.top + place.bottom) / 2);
            };
            Window_SendMessage(list, WM_LBUTTONDOWN, MK_LBUTTON, middle(from));
            Window_SendMessage(list, WM_MOUSEMOVE, MK_LBUTTON, middle(to));
            std::string marks;
            for (int row = 0; row < ListBox_Count(list); ++row) {
                // Each row is drawn into a picture of its own while the button is still down,
                // because the mark belongs to the drag.
                const PicImage drawn = Image_Draw({200, 30}, [&](Device device) {
                    BooksView_DrawItem(BooksView_Of(page.window), {.id = OutlineList,
                                                                   .row = row,
                                                                   .window = list,
                                                                   .device = device,
                                                                   .rect = {0, 0, 200, 30}});
                });
                // The first and last of the 30 pixel rows are the edges where a mark can be.
                // Column 190 is near the right end of the 200, and black there counts as the mark.
                for (const int y : {0, 29})
                    if (Image_GetPixel(drawn, {190, y}) == 0)
                        marks += std::to_string(row) + (y ? " below" : " above");
            }
            // Letting go over the starting row ends the drag, so that the next call begins with no
            // button held.
            Window_SendMessage(list, WM_LBUTTONUP, 0, middle(from));
            return marks;
        };
        EXPECT_EQ(drag(3, 1), "1 above");
        EXPECT_EQ(drag(1, 3), "3 below");
        // A row held over itself would go nowhere, so neither edge is marked.
        EXPECT_EQ(drag(2, 2), "");
        Window_Destroy(page.window);
    });
}

// The second script can only click Berta if the undo has brought her row back into the open
// window. A stored book that was right behind a stale list would fail here.
TEST_F(BooksWindowTest, AnUndoneStepIsSeenInTheList) {
    EXPECT_EQ(After("click Berta\nclick Remove", CommandUndo, "click Berta\nclick Move Up"),
              "Berta;Anna;Clara;Index;");
}

TEST_F(BooksWindowTest, WhatAnItemIsLikeIsChosenInItsProperties) {
    After("click Berta");
    // The starting point for the comparisons below: texts have flags 6, the index 4 and the title
    // page 0.
    EXPECT_EQ(marks, "00 06 06 06 04 ");
    After("click Berta\nclick Properties\nclick #1000\nclick #1003\nanswer OK");
    // Of Berta's two clicks, #1000 takes the depth from 0 to 1 and #1003 adds the bit 1, which
    // makes 6 into 7.
    EXPECT_EQ(marks, "00 06 17 06 04 ");
    After("click Clara\nclick Properties\nclick #1004\nclick #1005\nanswer OK");
    // These two boxes together clear the bits 2 and 4, so 6 becomes 0 while the depth stays.
    EXPECT_EQ(marks, "00 06 06 00 04 ");
    After("click Clara\nclick Properties\nclick #1000\nclick #1003\nanswer Cancel");
    // The same clicks as for Berta, but Cancel must leave nothing of them behind.
    EXPECT_EQ(marks, "00 06 06 06 04 ");
}

// Clara is moved down a level first, so that the outline has items at two depths when it is looked
// at.
TEST_F(BooksWindowTest, ShowsWhatCanBeAddedAndTheOutline) {
    After(
        "click Clara\nclick Properties\nclick #1000\nanswer OK\nlooks books_outline\nclick Calendar\n"
        "looks books_available");
}

// #1001 adds the selected item to the book, so it is grey while something in the outline is
// selected, and the outline's own buttons are grey while Calendar is. The clicks in between show
// that they come alive again.
TEST_F(BooksWindowTest, ButtonsAreGreyWhereTheyWouldDoNothing) {
    After(
        "click Calendar\ngrey Remove\ngrey Edit\ngrey Properties\ngrey Move Up\ngrey Move Down\n"
        "click Anna\ngrey #1001\nclick Remove\nclick Calendar\nclick #1001\nclick Title Page\ngrey #1001");
}

TEST_F(BooksWindowTest, AnItemDraggedToTheLeftIsASavedView) {
    After("drag Index to Calendar");
    // The index is no item to keep as a view, so dragging it leaves none.
    EXPECT_EQ(SavedViews(), "");
    // Timeline stands in both lists once it is added. Two Tabs lead to the outline, End to the
    // index and Up to the added Timeline just before it.
    After(
        "click Timeline\nclick #1001\nclick Timeline\nkey Tab 2\nkey End\nkey Up\nclick Properties\nkey "
        "Ctrl+A\n"
        "type Years\nanswer OK\ndrag Years to Calendar");
    EXPECT_EQ(SavedViews(), "Years;");
    // This is another book than the one Years came from, so the view must have been stored apart
    // from it.
    EXPECT_EQ(After("double Years"), "Anna;Berta;Clara;Years;Index;");
    After("right Years\nclick Delete Saved View");
    EXPECT_EQ(SavedViews(), "");
}

TEST_F(BooksWindowTest, APartOfAChapterIsAChapterOfItsOwnInTheNextBook) {
    After(
        "click Timeline\nclick #1001\nclick Timeline\nkey Tab 2\nkey End\nkey Up\nclick Properties\nkey "
        "Ctrl+A\ntype Years\nclick #1000\nanswer OK\ndrag Years to Calendar");
    // Years is the fifth pair, 16: one level down, with the usual flags 6.
    EXPECT_EQ(marks, "00 06 06 06 16 04 ");
    After("double Years");
    // Taken from the saved view, it comes in at depth 0 with its flags unchanged.
    EXPECT_EQ(marks, "00 06 06 06 06 04 ");
}

}  // namespace
