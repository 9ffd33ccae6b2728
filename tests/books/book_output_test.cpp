// Going through a whole book: pages, the index, ranges, limits, publishing.

#include "books/book_test.h"
#include "books/contents/running_heads.h"
#include "books/index/book_reports.h"
#include "books/index/index_data.h"
#include "books/output/book_print.h"
#include "books/output/item_loop.h"
#include "books/output/publish.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/drawing/printed_page.h"
#include "texts/labels.h"

namespace {

using BookOutputTest = BookTest;

// Three or more pages in a row become a range, as 4, 5, 6 do, while the pair 9, 10 stays a list.
// The true marks a Roman number. Roman and Arabic pages don't join: ii and 3 follow each other as
// numbers, but the range begins at 3.
TEST(BookIndex, JoinsRunsOfThreeAndMore) {
    EXPECT_EQ(BookIndex_FormatPages({{4}, {5}, {6}, {9}, {10}, {12}}), u"4-6, 9, 10, 12");
    EXPECT_EQ(BookIndex_FormatPages({{1, true}, {2, true}, {3}, {4}, {5}}), u"i, ii, 3-5");
}

TEST(BookPrint, TakesOnlyRangesThatTheBookHas) {
    // title, i-ii, iii, 1-3, 5-6, and 7-9 kept free; behind the title, iii and 3 a blank page
    const BookNumbering book({{BookTitlePage},
                              {BookTextItem, 2},
                              {BookContents},
                              {BookTextItem, 3},
                              {BookTextItem, 2, true},
                              {BookPlaceholder, 3}},
                             1, true);
    // Blank pages count only between printed ones: ii to 2 gives ii, iii, the blank, 1 and 2, five
    // in all. From 4, itself blank, to the end gives just 5 and 6, since the pages kept free
    // aren't printed, and 1 to 4 stops after 3. Case and spaces around a number don't matter, and
    // an empty end means the end of the book. Refused are an empty start, a reversed range, a page
    // the book hasn't got, and text that isn't a number or is too large for one.
    const struct {
        const char16_t *from, *to;
        int pages;  // 0: refused
    } cases[] = {{u"ii", u"2", 5},        {u"II", u" iii ", 2}, {u"3", u"5", 3},  {u"4", u"", 2},
                 {u"1", u"4", 3},         {u"5", u"iii", 0},    {u"iv", u"2", 0}, {u"2", u"1", 0},
                 {u"1", u"10", 0},        {u"1", u"7b", 0},     {u"", u"2", 0},   {u"0", u"2", 0},
                 {u"99999999999", u"", 0}};
    for (const auto& each : cases) {
        const std::optional<BookRange> range = BookPrint_PageRange(book, each.from, each.to);
        EXPECT_EQ(range ? BookPrint_CountPages(book, *range) : 0, each.pages)
            << ToUtf8(each.from) << "-" << ToUtf8(each.to);
    }
}

TEST(BookPrint, PrintsWholeItems) {
    const BookNumbering book(
        {{BookTitlePage}, {BookTextItem, 3}, {BookTextItem, 2, true}, {BookPlaceholder, 3}}, 1, false);
    // Each case is the first item, the last item and the pages. The whole book has 8: the title
    // page and its blank back, 1 to 3, a blank, 5 and 6. The placeholder adds none, and the third
    // item printed alone leaves out the blank before it.
    const std::array<int, 3> cases[] = {{0, 3, 8}, {0, 2, 8}, {1, 1, 3}, {2, 2, 2}};
    for (const auto& [first, last, pages] : cases)
        EXPECT_EQ(BookPrint_CountPages(book, BookPrint_ItemRange(book, first, last)), pages) << first << last;
}

TEST_F(BookOutputTest, ASubItemIsHeadedByItsChapter) {
    Add(BookTextItem, u"Origins");
    const BookItem sub = Add(BookTextItem, u"The Mill");
    Book_SetItemDepth(*file, sub, 1);
    const std::pair<RunningHead, const char16_t*> heads[] = {
        {HeadNothing, u""},
        {HeadBook, u"Müller {1} \\ 李"},
        {HeadBookAndChapter, u"Müller {1} \\ 李: Origins"},
        {HeadChapter, u"Origins"},
        {HeadChapterAndPage, u"Origins: 4"},
        {HeadPage, u"4"}};
    // "Origins" takes page 1, so the sub-item begins on 2 and its third page is 4. Its chapter is
    // the nearest item above it that isn't a sub-item, and not its own title.
    for (const auto& [head, text] : heads) EXPECT_EQ(RunningHead_Text(*file, sub, 3, head), text) << head;
}

TEST_F(BookOutputTest, TheIndexNamesThePagesOnWhichPeopleStand) {
    const RecordNo emil = Named(u"Emil Éck"), carl = Named(u"Carl Eder"),
                   dora = Named(u"Dora Eder", SexFemale);
    Named(u"Not Shown");
    Ind_SetName(*file, carl, IND_AKA, Name_SetText(u"Charly Brown"));
    Family(emil, dora, {carl});
    // Sixty line breaks fill pages 1 and 2. Carl's tree with his parents is then page 3, the free
    // pages are 4 to 6, Dora's tree is 7 and the index 8.
    BookText_Save(*file, Add(BookTextItem, u"Two pages"), TextOf(std::u16string(60, u'\n')));
    Add(BookAncestorTree, u"Tree", carl);
    Book_SetItemPageCount(*file, Add(BookPlaceholder, u"Free"), 3);
    Add(BookAncestorTree, u"Dora alone", dora);
    const RecordNo style = Book_GetItemStyle(*file, Add(BookIndex, u"Index"));
    Style_SetValue(*file, style, Opt::IndexLetters, 1);
    Style_SetValue(*file, style, Opt::GroupFirstNames, 1);

    Main_SetCurrent(main.owner, emil, 0);
    // Committing here keeps the changes made so far out of the count, so that the pass over the
    // whole book can be seen to add a single commit.
    Cache_Commit(*file);
    const int commits = file->undo.commits;
    EXPECT_EQ(InWorkspace([&](AppState& app) { EXPECT_EQ(BookLoop_Repaginate(app, book).last_page(), 8); }),
              0)
        << messages;
    EXPECT_EQ(file->undo.commits, commits + 1);
    // The pass goes through items of Carl and Dora, yet the window must be back at Emil when it
    // ends.
    EXPECT_EQ(main.owner.individual, emil);

    const ReportInput input{*file, style, 0, u"", 15000, [](int) { return CharFormat(); }};
    // Carl stands under both of his names, each pointing to the other. "Éck" is sorted as if it
    // had no accent, under E and before "Eder". Dora is on 3 as Carl's mother and on 7 by herself,
    // and the person whom no item shows is missing.
    EXPECT_EQ(ToUtf8(BookText_Flat(BookIndexReport_New(input, book)->Write())),
              "B\nBrown -\nCharly (name: Carl Eder): 3\n"
              "E\nÉck -\nEmil: 3\nEder -\nCarl (also known as Charly Brown): 3\nDora: 3, 7");
}

// The main window takes input again when the last page is printed, before the box closes.
TEST_F(BookOutputTest, TheBoxCountsThePagesOfAllCopies) {
    BookText_Save(*file, Add(BookTextItem, u"Two pages"), TextOf(std::u16string(60, u'\n')));
    const std::string path = File_TempFile("copies.pdf");
    // The window procedure is a lambda without captures, as it has to turn into a plain function
    // pointer. What it uses must therefore be static, and the text is cleared because statics
    // outlive a run of the test.
    static WindowProc own;
    static std::string told;
    told.clear();
    own =
        Window_SetProcedure(main.owner.main_window, [](Window window, unsigned message, WParam w, LParam l) {
            constexpr int page_line = 1102;
            // WM_ENABLE with a nonzero w means that the window is being enabled. The box is still
            // the last active popup then, so its page line can be read in its final state.
            if (message == WM_ENABLE && w)
                told += ToUtf8(Window_GetText(Dialog_Item(Window_LastActivePopup(window), page_line))) + ";";
            return Window_CallProcedure(own, window, message, w, l);
        });
    // InWorkspace returns an error instead of letting it out, so the old window procedure is put
    // back below even when printing fails.
    const int error = InWorkspace([&](AppState& app) {
        const BookNumbering pages = BookLoop_Repaginate(app, book);
        // Counting the pages may show a box as well. Clearing the text here leaves only what
        // printing tells.
        told.clear();
        const std::size_t last = pages.items().size() - 1;
        BookPrint_Run(app, book, {.range = BookPrint_ItemRange(pages, 0, last), .copies = 3, .file = path});
    });
    Window_SetProcedure(main.owner.main_window, own);
    EXPECT_EQ(error, 0) << messages;
    // The title page and two text pages make three, and three copies nine. The blank back of the
    // title page isn't counted.
    EXPECT_EQ(told, "9 of 9;");
    File_Delete(path);
}

TEST_F(BookOutputTest, AnItemThatCantBeShownIsNamedAndStopsThePass) {
    const RecordNo ann = Named(u"Ann Lee"), bob = Named(u"Bob Lee"),
                   own = Style_GetPermanent(*file, PermTimeline);
    // Ann has no dates, so there is nothing for a timeline to show and the pass has to give up on
    // this item.
    Add(BookTimeline, u"Nobody has a date", ann);
    Main_SetCurrent(main.owner, bob, 0);
    EXPECT_EQ(InWorkspace([&](AppState& app) { BookLoop_Repaginate(app, book); }), ErrorCancelled);
    EXPECT_TRUE(messages.starts_with("\"Nobody has a date\"")) << messages;
    // A pass that stops halfway must leave things as they were: the window's person, the permanent
    // timeline style and a cache that isn't held.
    EXPECT_EQ(main.owner.individual, bob);
    EXPECT_EQ(Style_GetPermanent(*file, PermTimeline), own);
    EXPECT_FALSE(Cache_IsHeld(*file));
}

TEST_F(BookOutputTest, EachPrintedCopyHasItsBlankBacks) {
    BookText_Save(*file, Add(BookTextItem, u"One page"), TextOf(u"The beginning"));
    const BookItem last = Add(BookTextItem, u"Begins on the right");
    BookText_Save(*file, last, TextOf(u"The end"));
    Style_SetValue(*file, Book_GetItemStyle(*file, last), Opt::ItemFlags, ItemStartsOdd | ItemHasFooter);
    const std::string pdf = File_TempFile("book.pdf"), text = File_TempFile("book.txt");
    EXPECT_EQ(InWorkspace([&](AppState& app) {
                  const BookNumbering numbering = BookLoop_Repaginate(app, book);
                  BookPrint_Run(app, book,
                                {.range = BookPrint_ItemRange(numbering, 1, 2), .copies = 2, .file = pdf});
              }),
              0)
        << messages;
    ASSERT_EQ(std::system(("pdftotext " + pdf + " " + text).c_str()), 0);
    const std::string pages = File_ReadAll(text).value_or("");
    // pdftotext ends each page with a form feed. A copy is page 1, a blank 2 and page 3, because
    // the last item begins on an odd page, so two copies give 6.
    EXPECT_EQ(std::ranges::count(pages, '\f'), 6);
    // Finding "The end" at two different places shows that the text is in both copies.
    EXPECT_TRUE(pages.ends_with("\f") && pages.find("The end") < pages.rfind("The end")) << pages;
    for (const std::string& path : {pdf, text}) File_Delete(path);
}

// The fronts of sheets are bound at their left.
TEST_F(BookOutputTest, MirroredMarginsLieAtTheBinding) {
    for (const char16_t* words : {u"One", u"Two"})
        BookText_Save(*file, Add(BookTextItem, words), TextOf(words));
    for (const BookItem& item : Book_GetItems(*file, book)) {
        Style_SetFloat(*file, Book_GetItemStyle(*file, item), Opt::MarginLeft, 2);
        Style_SetFloat(*file, Book_GetItemStyle(*file, item), Opt::MarginRight, 0.5f);
    }
    const std::string pdf = File_TempFile("mirrored.pdf");
    EXPECT_EQ(InWorkspace([&](AppState& app) {
                  const BookNumbering numbering = BookLoop_Repaginate(app, book);
                  BookPrint_Run(
                      app, book,
                      {.range = BookPrint_ItemRange(numbering, 0, 2), .mirror_margins = true, .file = pdf});
              }),
              0)
        << messages;
    const std::string pages = ReadPages(pdf);
    std::string places;  // of each word: its sheet's side, and how far from the left
    int side = 0;
    std::istringstream lines(pages);
    // Lines that start with "page " begin a new side. For a word, the part from '@' up to the
    // comma is its distance from the left edge.
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("page ")) ++side;
        for (const char* word : {"\"One\"", "\"Two\""})
            if (line.find(word) != line.npos)
                places +=
                    std::to_string(side) + line.substr(line.find('@'), line.find(',') - line.find('@')) + " ";
    }
    // Distances are in points, 72 to the inch. The title page and its blank back are sides 1 and
    // 2. "One" is on a front with the 2 inch margin at its left, 144, and "Two" on a back, where
    // the margins change places and 0.5 inch gives 36.
    EXPECT_EQ(places, "3@144 4@36 ") << pages;
    File_Delete(pdf);
}

// The second page of the book is the second row of the report's sheets.
TEST_F(BookOutputTest, AWideReportTakesARowOfSheetsForEachPage) {
    for (int i = 100; i < 200; ++i) Named(u"Al Berg" + ToUtf16(std::to_string(i)));
    const RecordNo style = Book_GetItemStyle(*file, Add(BookCustomReport, u"People"));
    Style_SetValue(*file, style, Opt::FixedColumns, 1);
    Style_SetFloat(*file, style, Opt::ColumnWidth | 1, 9);
    const std::string pdf = File_TempFile("wide.pdf");
    EXPECT_EQ(InWorkspace([&](AppState& app) {
                  BookLoop_Repaginate(app, book);
                  // Both ends are the same page: item 1, the report, and its page 2.
                  BookPrint_Run(app, book, {.range = {{1, 2}, {1, 2}}, .file = pdf});
              }),
              0)
        << messages;
    const std::string pages = ReadPages(pdf);
    const auto count = [&](const std::string& text) {
        int found = 0;
        for (std::size_t at = 0; (at = pages.find(text, at)) != pages.npos; ++at) ++found;
        return found;
    };
    // One page of the book comes out as two sheets side by side. The last name is on it once, and
    // the first name, which belongs to page 1, isn't there.
    EXPECT_EQ(count("page "), 2) << pages;
    EXPECT_EQ(count("Berg199"), 1);
    EXPECT_EQ(count("Berg100"), 0);
    File_Delete(pdf);
}

TEST_F(BookOutputTest, PublishingCompletesTheBookAndKeepsTheLimits) {
    const RecordNo child = Named(u"Ann Lee");
    Family(Named(u"Bob Lee"), Named(u"Eve Lee", SexFemale), {child});
    Add(BookAncestorTree, u"Ann's tree", child);
    int contributed = 0;
    // The publisher only counts the calls that were told to contribute, so a book sent without
    // contributing leaves the number as it is.
    Books_SetPublisher({.describe = [](const AppState&) { return u"To the site."; },
                        .send = [&](AppState&, bool contribute) { contributed += contribute; }});
    const auto publish = [&](long most) {
        Ini_PutInt(Label(Name::ProgramSection), "MaxIndsPerTree", most);
        return InWorkspace([&](AppState& app) { BooksView_Publish(app, book); });
    };
    // The tree shows Ann and her parents, three people, so a limit of 2 refuses it. The index and
    // the contents were offered before that, and they stay in the book.
    EXPECT_EQ(publish(2), ErrorCancelled);
    EXPECT_LT(messages.find("needs an index"), messages.find("needs a table of contents")) << messages;
    EXPECT_NE(messages.find("\"Ann's tree\" shows more than 2 people"), std::string::npos) << messages;
    EXPECT_EQ(Titles(*file, book), "Title Page;Table of Contents;Ann's tree;Index;");
    EXPECT_EQ(contributed, 0);

    EXPECT_EQ(publish(3), 0);
    EXPECT_EQ(contributed, 1);
    messages.clear();
    // Each list answers the boxes in their order. Cancelling the first box ends it all, while OK
    // and then No sends the book without contributing.
    answers = {IDCANCEL};
    EXPECT_EQ(publish(3), ErrorCancelled);
    answers = {IDOK, IDNO};
    EXPECT_EQ(publish(3), 0);
    Book_DeleteItem(*file, Book_FindItemKind(*file, book, BookIndex));
    // With the index missing, the No now answers the offer to add one, so nothing is sent and the
    // book stays without it.
    answers = {IDOK, IDNO};
    EXPECT_EQ(publish(3), ErrorCancelled);
    EXPECT_EQ(Titles(*file, book), "Title Page;Table of Contents;Ann's tree;");
    EXPECT_EQ(contributed, 1);
    // The limit is a setting of the program and not of the family file, so it would outlast this
    // test.
    Ini_PutInt(Label(Name::ProgramSection), "MaxIndsPerTree", 2000);
}

}  // namespace
