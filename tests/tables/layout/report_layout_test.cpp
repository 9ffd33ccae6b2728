/*
 * Checks how a report's rows are measured, divided into pages, drawn and copied. Show stores the
 * cells in a Table and creates its window; the rebuild message then loads the formats, wraps the
 * cells in a ColumnLayout and paginates, leaving the result in found. The layout works on copies,
 * so a test that changes a Table's fields afterwards must call View_Rebuild before it looks again.
 * The outline tests put in rows of their own with SetRows and call Paginate themselves.
 */
#include "tables/layout/report_layout.h"

#include "boxes/box_formats.h"
#include "boxes/page_bands.h"
#include "driver/drive.h"
#include "platform/ui/services/clipboard.h"
#include "support/kept_text.h"
#include "tables/layout/cell_text.h"
#include "tables/layout/column_layout.h"
#include "tables/layout/outline_layout.h"
#include "tables/layout/table_text.h"
#include "tables/table_test.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_paint.h"

namespace {

using Cells = std::vector<std::vector<std::u16string>>;

// Row n is about individual n + 1.
struct FixedRows : OutlineRows {
    explicit FixedRows(Cells cells) : cells(std::move(cells)) {}
    std::size_t Count() const override { return cells.size(); }
    std::u16string Cell(std::size_t row, int column) const override {
        // The exchange clears the flag before the error is raised, so one request stops a single
        // read and later reads succeed.
        if (std::exchange(stopped, false)) Error(ErrorCancelled);
        return cells[row][column];
    }
    RowPeople People(std::size_t row) const override { return {static_cast<RecordNo>(row + 1)}; }
    // Each row is one level deeper than the row before, so twelve rows reach depth 11.
    int Depth(std::size_t row) const override { return static_cast<int>(row); }
    Cells cells;
    // Static because the layout owns the rows, and a test has no pointer to them once they are
    // handed over.
    static inline bool stopped = false;  // by the user, at the next cell
};

struct Table : ViewState {
    RptLayout layout{*this};
    Cells cells;
    int name_width = 0, width = 0;
    bool wraps = false, beside = false;
    std::u16string heading = u"Text";
    int found = 0;

    // The cast relies on the window's state being a Table, which holds because Show is what
    // creates windows with this procedure.
    static LResult WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
        auto& view = static_cast<Table&>(*View_GetState(window));
        if (message != VIEW_REBUILD)
            return RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
        Box_LoadFormats(view);
        const TextItem look = Box_GetFormat(view, SlotSmallText).Item({});
        // Cells are copied, not moved, so that the table can be rebuilt again from the same or
        // changed cells. The old layout is replaced, and references into it end here.
        view.layout.SetRows(std::make_unique<ColumnLayout>(
            std::make_unique<FixedRows>(view.cells),
            std::vector<RptColumn>{{u"Name", look, view.name_width, 600, view.wraps},
                                   {view.heading, look, view.width, 0, view.wraps, view.beside}}));
        // 0 means that nothing had to be reported; otherwise this is a code such as RptTooWide or
        // RptTextCut.
        view.found = view.layout.Paginate();
        return 0;
    }
};

// Words(2) is "word word ", with a space at the end, and Words(0) is empty. A negative count must
// not be passed, as the loop ends only at zero.
std::u16string Words(int count) {
    std::u16string text;
    while (count--) text += u"word ";
    return text;
}

struct LayoutTest : TableTest {
    // Lend closes the view of an earlier call, so a Table& from that call dangles after the next
    // one.
    Table& Show(Cells cells, int width = 0, std::u16string heading = u"Text") {
        Lend();
        auto& table = static_cast<Table&>(*(view = std::make_unique<Table>()));
        View_InitState(table, CustomReport, &main.owner);
        RptLayout_InitView(table);
        table.cells = std::move(cells);
        table.width = width;
        table.heading = std::move(heading);
        table.book_pages = &index;
        // Comes last because the tests read found and the page counts straight after Show, so
        // cells, widths, heading and index must be set before the window is built.
        View_CreateWindow(table, Table::WndProc);
        return table;
    }
    BookPages index;
};

TEST_F(LayoutTest, EveryRowStandsOnceInsideAPageAndIsFoundThere) {
    Cells cells;
    // The texts run from 0 to 39 words in mixed order (0, 7, 14 and so on, then 2 after 35), so
    // that rows of different heights meet at the page ends.
    for (int i = 0; i < 300; ++i) cells.push_back({u"Anna", Words(i * 7 % 40)});
    const Table& table = Show(cells, 4000);
    EXPECT_EQ(table.found, 0);
    ASSERT_GT(table.pages_down, 10);
    // Counts on across the pages, so a row that is skipped or repeated at a page break shifts the
    // numbers that follow.
    std::size_t row = 0;
    for (int page = 1; page <= table.pages_down; ++page) {
        int bottom = 0;
        for (const Rect& place : table.layout.RowsOn(page).places) {
            EXPECT_GE(place.top, bottom);
            bottom = place.bottom;
            EXPECT_EQ(table.layout.RowAt({place.left, place.top, page}), row);
            EXPECT_EQ(table.layout.PlaceOf(row).page, page);
            // People of row n have number n + 1, so row is raised before it is compared. Pages
            // count from 1, but the index from 0.
            EXPECT_EQ(std::ranges::count(index.people[page - 1], ++row), 1);
        }
        EXPECT_LE(bottom, Box_UsablePageHeight(table));
    }
    EXPECT_EQ(row, cells.size());
}

TEST_F(LayoutTest, HeadingsRowsAndFootnoteAreDrawn) {
    Style_SetString(db(), StyleOf(PermList), Opt::Footnote, u"Compiled in 1999");
    Show({{u"Anna", Words(9)}, {u"Bert", u""}, {u"Carl and Dora", u"two\r\nlines"}}, 900);
    Drive_Play("looks table");
    Drive_Finish();
}

TEST_F(LayoutTest, ALetterWiderThanItsCellKeepsItsAccent) {
    const Table& table = Show({});
    const RenderContext context = Gfx_BeginRender(table);
    CellText cell(context, Box_GetFormat(table, SlotSmallText).Item({}).font);
    std::vector<std::u16string> lines;
    for (const CellLines::Line& line : cell.Wrap(u"A\u0301b \U00020000c", 1, 9).lines)
        lines.emplace_back(line.text);
    EXPECT_EQ(lines, (std::vector<std::u16string>{u"A\u0301", u"b", u"\U00020000", u"c"}));
}

TEST_F(LayoutTest, ARowHigherThanAPageStandsAloneAndTheFootnoteGetsAPageOfItsOwn) {
    EXPECT_EQ(Show({}).pages_down, 1);
    const Cells cells = {{u"a", u""}, {u"b", Words(90)}};
    // Ninety words in a column of 900 are higher than a page, so the text is cut and reported. Row
    // a keeps the first page and row b gets the second.
    EXPECT_EQ(Show(cells, 900).found, RptTextCut);
    EXPECT_EQ(view->pages_down, 2);
    Style_SetString(db(), StyleOf(PermList), Opt::Footnote, u"Compiled in 1999");
    // The same rows now need a third page, since the footnote finds no room below the cut row.
    EXPECT_EQ(Show(cells, 900).pages_down, 3);
    ExpectAsKept("footnote_alone",
                 PaperOf({{"on paper", {}}}, [&](const auto&) -> ViewState& { return *view; }));
}

TEST_F(LayoutTest, AColumnWithoutAWidthIsAsWideAsItsTexts) {
    Table& table = Show({{Words(12), Words(14)}});
    EXPECT_EQ(table.found, RptTooWide);
    EXPECT_EQ(table.pages_across, 2);
    // Too wide but still one line high: without wraps the text goes on across sheets instead of
    // down.
    EXPECT_EQ(
        table.layout.row_layout()->RowSize(0).cy,
        CellText(Gfx_BeginRender(table), Box_GetFormat(table, SlotSmallText).Item({}).font).line_height());
}

TEST_F(LayoutTest, TheWidestColumnWrapsRatherThanTakeAnotherSheet) {
    // The long text stands once in the second column and once in the first, so the choice must
    // follow the width and not the position.
    const Cells cases[] = {{{u"Anna", Words(30)}, {u"Bert", u"short"}},
                           {{Words(30), u"Anna"}, {u"short", u"Bert"}}};
    for (const Cells& cells : cases) {
        Table& table = Show(cells);
        EXPECT_EQ(table.found, RptTooWide);
        table.wraps = true;
        for (const int heading : {1, 18}) {  // that wraps, too, rather than take the room
            table.heading = Words(heading);
            View_Rebuild(table);
            EXPECT_EQ(table.found, 0);
            EXPECT_EQ(table.pages_across, 1);
            // Fetched after the rebuild, which has replaced the layout. The 30 words take two
            // lines beside a row of one.
            const RowLayout& rows = *table.layout.row_layout();
            EXPECT_EQ(rows.RowSize(0).cy, 2 * rows.RowSize(1).cy);
        }
    }
    // 150 letters without a space offer no place to break, so even with wraps on a second sheet is
    // needed.
    Table& table = Show({{u"Anna", std::u16string(150, u'x')}});
    table.wraps = true;
    View_Rebuild(table);
    EXPECT_EQ(table.pages_across, 2) << "no word is torn";
}

TEST_F(LayoutTest, WhatBelongsToALineStandsBesideItHoweverTheLinesBeforeWrap) {
    // The 30 words wrap at a width of 4000 and push Bert down; Adopted, the second line of the
    // other cell, has to move down with him.
    Table& table = Show({{Words(30) + u"\r\nBert", u"Natural\r\nAdopted"}});
    table.beside = true;
    table.name_width = 4000;
    View_Rebuild(table);
    Drive_Play("looks beside");
    Drive_Finish();
}

TEST_F(LayoutTest, HeadingsWrapRatherThanTakeAnotherSheet) {
    // wraps is off here, which concerns the cells: the heading of 30 words still breaks, to more
    // than twice a row's height.
    const Table& table = Show({{u"Anna", u"Married"}}, 0, Words(30));
    EXPECT_EQ(table.found, 0);
    EXPECT_EQ(table.pages_across, 1);
    EXPECT_GT(table.layout.row_layout()->HeadingHeight(), 2 * table.layout.row_layout()->RowSize(0).cy);
}

TEST_F(LayoutTest, AnOutlineTellsWhenItsRowsDoNotFit) {
    Table& table = Show({});
    auto owned = std::make_unique<OutlineLayout>(
        std::make_unique<FixedRows>(Cells(12, {u"Anna Smith", u"", u"1850"})),
        OutlineFormat{.look = Box_GetFormat(table, SlotSmallText).Item({}), .texts = 3, .indent = 1400});
    // Stays valid after the move below, because the layout keeps the same object until SetRows is
    // called again.
    OutlineLayout& outline = *owned;
    table.layout.SetRows(std::move(owned));
    // The deepest of the twelve rows is indented 11 times: 15400 at an indent of 1400, but 6600 at
    // 600, which fits.
    EXPECT_NE(table.layout.Paginate(), 0);
    outline.format.indent = 600;
    EXPECT_EQ(table.layout.Paginate(), 0);
    // The rows have equal texts, so their widths differ by the indents alone.
    EXPECT_EQ(outline.RowSize(11).cx - outline.RowSize(0).cx, 11 * 600);
}

TEST_F(LayoutTest, AnOutlineIsCopiedWithItsIndents) {
    Table& table = Show({});
    table.layout.SetRows(std::make_unique<OutlineLayout>(
        std::make_unique<FixedRows>(
            Cells{{u"Otto Berg", u"1820"}, {u"Adam Berg", u"1850"}, {u"Dag Berg", u"1875"}}),
        OutlineFormat{
            .look = Box_GetFormat(table, SlotSmallText).Item({}), .texts = 2, .fill = u'.', .indent = 1200}));
    table.layout.Paginate();
    std::u16string text;
    Table_WriteText(*table.layout.row_layout(), u"Descendants",
                    [&](std::u16string_view line) { text += line; });
    // The fill stands for the indent's width: 13 dots for one level and 27 for two, so the number
    // isn't simply 13 for each level.
    EXPECT_EQ(ToUtf8(text),
              "Descendants\r\n\t\tOtto Berg\t1820\r\n.............\t\tAdam Berg\t1850\r\n"
              "...........................\t\tDag Berg\t1875\r\n");
}

TEST_F(LayoutTest, CopyQuotesWhatWouldTearARowAndAStoppedOneLeavesTheClipboardAlone) {
    Table& table = Show({{u"Łukasz \"Luke\"", u"Main St.\r\nBergen"}, {u"a\tb", u""}});
    View_CopyToClipboard(table);
    // A cell with a quote, tab or line break is put in quotes, its own quotes are doubled and its
    // \r\n becomes \n. An empty cell leaves just the tab before it.
    const std::u16string copied =
        u"Custom Report\nName\tText\n\"Łukasz \"\"Luke\"\"\"\t\"Main St.\nBergen\"\n\"a\tb\"\t\n";
    EXPECT_EQ(ToUtf8(Clipboard_GetText()), ToUtf8(copied));
    ExpectAsKept("copied_table", Clipboard_GetRichText());

    table.cells = {{u"other", u""}};
    View_Rebuild(table);
    // Set after the rebuild, which reads cells too and would use up the flag. The new cells differ
    // from the copied ones, so a copy that went through would show.
    FixedRows::stopped = true;
    View_CopyToClipboard(table);
    EXPECT_EQ(Clipboard_GetText(), copied);
}

}  // namespace
