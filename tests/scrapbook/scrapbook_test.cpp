/*
 * Checks the scrapbook below the level of its window: where cells lie and keys lead, how a
 * person's list of pictures changes, and which items and cells reach the paper. The grid tests
 * need only sizes and numbers, while the others work on a file with Anna as the owner. In that
 * file the list has nine fixed slots for preferred pictures, followed by the scrapbook's items in
 * order. Inserting and moving items touches both parts, so the tests compare the whole list. A
 * layout has to be stored in the style before its cells can be loaded from there.
 */
#include "pictures/objects/object_clipboard.h"
#include "pictures/picture_test.h"
#include "platform/ui/windows/input.h"
#include "scrapbook/page/page_geometry.h"
#include "scrapbook/printed/print_layout.h"
#include "scrapbook/scrapbook_list.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"

TEST(ScrapGrid, CellsStayInTheWindowAndApart) {
    for (Size window{400, 300}; window.cx < 4000; window.cx += 97, window.cy += 53) {
        const ScrapGrid grid(window);
        for (int cell = 0; cell < grid.PageSize(); ++cell) {
            // Asked for the second page, whose cells must lie just where those of the first do. A
            // place equal to its own overlap with the window is wholly inside it.
            const Rect place = grid.PlaceOf(cell + grid.PageSize());
            ASSERT_EQ(Rect_Intersect(place, {0, 0, window.cx, window.cy}), place);
            ASSERT_EQ(grid.CellAt({place.left, place.top}, 0), cell);
        }
    }
    // Even a window too small for a cell gets one, so a page size can be divided by.
    EXPECT_EQ(ScrapGrid({10, 10}).PageSize(), 1);
}

TEST(ScrapGrid, AsManyCellsAsHaveRoomFillTheWindow) {
    // Here next is the step from one cell to its neighbour. In the window of 1000 by 700 the last
    // cell begins at 75 + 3 * 217 = 726 and 44 + 2 * 209 = 462. With a single column or row that
    // step is multiplied by 0.
    const struct {
        Size window;
        int columns, rows;
        Point first, next;
    } cases[] = {{{400, 300}, 1, 1, {101, 54}, {0, 228}},
                 {{1000, 700}, 4, 3, {75, 44}, {217, 209}},
                 {{1920, 1080}, 8, 4, {75, 66}, {224, 252}}};
    for (const auto& [window, columns, rows, first, next] : cases) {
        SCOPED_TRACE(window.cx);
        const ScrapGrid grid(window);
        EXPECT_EQ(std::pair(grid.columns, grid.rows), std::pair(columns, rows));
        const int last = grid.PageSize() - 1;
        EXPECT_EQ(grid.PlaceOf(0).left, first.x);
        EXPECT_EQ(grid.PlaceOf(0).top, first.y);
        EXPECT_EQ(grid.PlaceOf(last).left, first.x + (columns - 1) * next.x);
        EXPECT_EQ(grid.PlaceOf(last).top, first.y + (rows - 1) * next.y);
    }
}

TEST(ScrapGrid, Keys) {
    ScrapGrid grid;
    grid.columns = 3, grid.rows = 2;
    // Pages hold six cells: 0 to 2 above 3 to 5, then 6 to 8 above 9 to 11. Right from 5 goes to
    // 9, the same row of the next page, but stays at 5 with 8 items, as 9 is past the free cell.
    // Page Down from 4 is cut to 6, the free cell of 6 items; with 5 items there is no second
    // page. Up and Down don't leave their page.
    const struct {
        int count, from;
        ScrapKey key;
        int to;
    } cases[] = {{0, 0, {VK_NEXT}, 0},
                 {0, 0, {VK_END}, 0},
                 {6, 4, {VK_NEXT}, 6},
                 {5, 4, {VK_NEXT}, 4},
                 {20, 5, {VK_RIGHT}, 9},
                 {8, 5, {VK_RIGHT}, 5},
                 {20, 9, {VK_LEFT}, 5},
                 {20, 3, {VK_LEFT}, 3},
                 {20, 4, {VK_DOWN}, 4},
                 {3, 1, {VK_DOWN}, 1},
                 {20, 7, {VK_UP}, 7},
                 {20, 10, {VK_UP}, 7},
                 {8, 6, {VK_END}, 7},
                 {6, 6, {VK_END}, 5},
                 {8, 8, {VK_TAB}, 8},
                 {8, 6, {VK_TAB, true}, 5},
                 {20, 0, {VK_END, false, true}, 19}};
    for (const auto& c : cases)
        EXPECT_EQ(Scrap_CellAfterKey(grid, c.count, c.from, c.key), c.to) << c.from << ' ' << c.key.key;
}

struct ScrapbookTest : PictureTest {
    // Cut, and pasted at the end.
    RecordNo Move(RecordNo item, RecordRef to) {
        // Copying and remembering come before detaching, while the item is still in Anna's list
        // with its preferred slots.
        Ole_CopyToClipboard(*file, item);
        Scrap_RememberCut(*file, IndRef(anna), item);
        Rec_DetachAttch(*file, item);
        RecordNo pasted = 0;
        // Pasting makes a new record, so the old number is of no use afterwards. Index 9 is beyond
        // the few items these tests have, which puts the new one last.
        Ole_Paste(*file, Clipboard_GetTransfer(), {.place = [&](const auto& made) {
            Scrap_InsertAt(*file, to, 9, made);
            Scrap_FinishMove(*file, to, pasted = made[0]);
        }});
        return pasted;
    }
    RecordNo Insert(int index, std::u16string_view caption) {
        const RecordNo item = Obj_NewCaptionedAttch(*file, caption);
        Scrap_InsertAt(*file, IndRef(anna), index, {item});
        return item;
    }
    const RecordNo style = Style_GetPermanent(*file, PermScrapbook);
};

TEST_F(ScrapbookTest, OnlyTheFirstAppendedBecomePreferredAndSortingLeavesThat) {
    // The scrapbook becomes B, c, a, b. Appended first, c takes four fixed slots, and a, appended
    // as the third, takes one. B was put in front and b came fourth, so neither gets any.
    const RecordNo c = Insert(0, u"c"), b = Insert(0, u"B"), a = Insert(2, u"a"), b2 = Insert(3, u"b");
    // Already at index 1, c isn't doubled.
    Scrap_InsertAt(*file, IndRef(anna), 1, {c});  // filled in place
    EXPECT_EQ(Rec_GetAttchs(*file, IndRef(anna)),
              (std::vector<RecordNo>{0, c, c, c, 0, a, c, 0, 0, b, c, a, b2}));
    // Sorting ignores case and reorders only the items after the fixed slots.
    Scrap_Sort(*file, IndRef(anna), style);
    EXPECT_EQ(Rec_GetAttchs(*file, IndRef(anna)),
              (std::vector<RecordNo>{0, c, c, c, 0, a, c, 0, 0, a, b, b2, c}));
}

TEST_F(ScrapbookTest, WhatIsMovedStaysPreferredAndOutOfTheShow) {
    const RecordNo a = Insert(0, u"a"), b = Insert(1, u"b");
    Attch_SetFlag(*file, a, ATTCH_NOT_IN_SHOW, true);
    const RecordNo moved = Move(a, IndRef(anna));
    EXPECT_EQ(Rec_GetAttchs(*file, IndRef(anna)),
              (std::vector<RecordNo>{0, moved, moved, moved, b, 0, moved, 0, 0, b, moved}));
    EXPECT_TRUE(Attch_GetFlag(*file, moved, ATTCH_NOT_IN_SHOW));
    // Moved to someone else, b leaves Anna's preferred slot as well, which ends up empty.
    Move(b, IndRef(Rec_NewInd(*file, SexMale)));
    EXPECT_EQ(Rec_GetAttch(*file, IndRef(anna), 5), 0u);
}

TEST_F(ScrapbookTest, WhatIsMovedIsShownAndPrintedAsBefore) {
    // The two flags are independent, so all four pairs are tried on a fresh item.
    for (const bool hidden : {false, true})
        for (const bool printed : {false, true}) {
            const RecordNo item = Insert(0, u"a");
            Attch_SetFlag(*file, item, ATTCH_NOT_IN_SHOW, hidden);
            Attch_SetFlag(*file, item, ATTCH_IN_SCRAPBOOK, printed);
            const RecordNo moved = Move(item, IndRef(anna));
            EXPECT_EQ(Attch_GetFlag(*file, moved, ATTCH_NOT_IN_SHOW), hidden) << printed;
            EXPECT_EQ(Attch_GetFlag(*file, moved, ATTCH_IN_SCRAPBOOK), printed) << hidden;
        }
}

TEST_F(ScrapbookTest, WhatIsPrintedKeepsItsNumber) {
    const RecordNo first = Insert(0, u"1"), left_out = Insert(1, u"2"), third = Insert(2, u"3");
    Attch_SetFlag(*file, left_out, ATTCH_IN_SCRAPBOOK, false);
    Attch_SetText(*file, third, ATTCH_CATEGORY, u"Wedding");
    Attch_SetObjType(*file, first, ObjTypePicture);
    const auto printed = [&](bool filter, std::u16string_view category, int type) {
        Style_SetValue(*file, style, Opt::ScrapFilter, filter);
        Style_SetString(*file, style, Opt::ScrapCategory, category);
        Style_SetValue(*file, style, Opt::ScrapType, type);
        return ScrapTable_GetItems(*file, IndRef(anna), style);
    };
    // The number is the place in the scrapbook, counted with what is left out: the third item
    // stays 3 although only two are printed. Without the filter, category and type have no effect.
    EXPECT_EQ(printed(false, u"x", ObjTypePicture), (std::vector<PrintedItem>{{first, 1}, {third, 3}}));
    EXPECT_EQ(printed(true, u"WEDDING", ObjTypeAll), (std::vector<PrintedItem>{{third, 3}}));
    EXPECT_EQ(printed(true, u"All", ObjTypePicture), (std::vector<PrintedItem>{{first, 1}}));
}

TEST(ScrapFmt, EachLayoutHasItsCells) {
    std::string text;
    const auto note = [&](const std::string& heading, const std::vector<Rect>& cells) {
        text += heading + "\n";
        for (const Rect& cell : cells)
            text += "  " + std::to_string(cell.left) + "," + std::to_string(cell.top) + " to " +
                    std::to_string(cell.right) + "," + std::to_string(cell.bottom) + "\n";
    };
    for (int preset = 0; preset < ScrapPresets; ++preset)
        note("preset " + std::to_string(preset), ScrapFmt_Preset(preset));
    note("four across, one down", ScrapFmt_Grid(4, 1));
    // No columns and no rows is a case too, and its result is kept with the others.
    note("none at all", ScrapFmt_Grid(0, 0));
    ExpectAsKept("scrapbook_layouts", text);
}

TEST_F(ScrapbookTest, Layouts) {
    constexpr Rect whole{0, 0, 10000, 10000};
    EXPECT_EQ(ScrapFmt_LoadCells(*file, style, whole), ScrapFmt_Preset(0));  // as a new file has them
    // A square of 4500 by 4500, with 2750 free on either side.
    EXPECT_EQ(ScrapFmt_Preset(2).back(), (Rect{2750, 5166, 7250, 9666}));
    EXPECT_EQ(ScrapFmt_Grid(1, 1), (std::vector<Rect>{{500, 500, 9500, 9500}}));
    Style_SetValue(*file, style, Opt::ScrapLayout, ScrapCustomLayout);
    for (const StyleKey key : {Opt::ScrapAcross, Opt::ScrapDown}) Style_SetValue(*file, style, key, 50);
    ScrapFmt_StoreLayout(*file, style);
    Style_SetValue(*file, style, Opt::ScrapCellCount, 60000);  // damaged
    // The stored count isn't relied on: the result is the 50 by 50 cells of the chosen grid.
    EXPECT_EQ(ScrapFmt_LoadCells(*file, style, whole), ScrapFmt_Grid(50, 50));
    for (const StyleKey key : {Opt::ScrapAcross, Opt::ScrapDown}) Style_SetValue(*file, style, key, 1);
    ScrapFmt_StoreLayout(*file, style);
    // Cells are kept in ten-thousandths of the page and stretched to the given area. That is 20000
    // wide here, so the left edge is 1000 + 500 * 2 = 2000 and the right one 1000 + 9500 * 2 =
    // 20000.
    EXPECT_EQ(ScrapFmt_LoadCells(*file, style, {1000, 500, 21000, 10500}),
              (std::vector<Rect>{{2000, 1000, 20000, 10000}}));
}
