// What is chosen in the dialogs about books and their items.

#include "books/dialogs/book_dialogs.h"

#include "books/book_test.h"
#include "books/contents/running_heads.h"
#include "books/dialogs/item_dialogs.h"
#include "books/dialogs/print_dialog.h"
#include "driver/drive.h"
#include "platform/ui/drawing/printed_page.h"
#include "support/kept_text.h"
#include "texts/books.h"

namespace {

// Plays a script of steps against a dialog. Play hands over the steps first, as the dialog runs
// inside the call to InWorkspace, and it empties messages, so that a test reads just what its last
// script brought up.
struct BookDialogsTest : BookTest {
    // Each message of a dialog is answered at once.
    void Play(std::string_view steps, const std::function<void(AppState&)>& dialog) {
        messages.clear();
        Drive_Play(steps);
        EXPECT_EQ(InWorkspace(dialog), 0);
        Drive_Finish();
    }
};

TEST_F(BookDialogsTest, PropertiesBelongToTheBook) {
    const RecordNo other = BookList_NewBook(*file, u"Other", {});
    Book_SetCreated(*file, book, DateSet(1998, 5, 14, DatePlain));
    Book_SetEdited(*file, book, DateSet(2004, 11, 2, DatePlain));
    // The first title is refused because another book has it, and the dialog stays open. What is
    // typed next replaces the refused title, and its outer blanks are dropped. The start page goes
    // the same way: 0 is below the range, and 12 is accepted.
    Play(R"(
expect #1016 = Müller {1} \ 李
expect #1017 = Ann
expect #1021 = May 14, 1998
expect #1022 = November 2, 2004
key Ctrl+A
type Other
answer OK
type " The Mill "
click #1017
key Ctrl+A
type Bert
click #1013
click #1015
key Ctrl+A
type 0
answer OK
type 12
answer OK)",
         [&](AppState& app) { EXPECT_TRUE(BookPropsDlg_Run(app.main_window, *app.file, book)); });
    EXPECT_EQ(messages,
              "Another book has this title already. Please choose a different one.\n"
              "Please type a number from 1 to 9999.\n");
    EXPECT_EQ(Book_GetTitle(*file, book), u"The Mill");
    EXPECT_EQ(Book_GetAuthor(*file, book), u"Bert");
    EXPECT_EQ(Book_GetStartPage(*file, book), 12);
    EXPECT_TRUE(Book_GetRomanFront(*file, book));
    EXPECT_EQ(Book_GetTitle(*file, other), u"Other");
}

TEST_F(BookDialogsTest, ADoubleClickChoosesABook) {
    const RecordNo other = BookList_NewBook(*file, u"Other", {});
    // The first script needs no OK, as a double click chooses and closes in one.
    for (const char* steps : {"double Other", "choose #1025 Other\nanswer OK"})
        Play(steps, [&](AppState& app) {
            EXPECT_EQ(BookChooseDlg_Run(app.main_window, *app.file, BookChoice::Open), other) << steps;
        });
    Play("answer Cancel", [&](AppState& app) {
        EXPECT_EQ(BookChooseDlg_Run(app.main_window, *app.file, BookChoice::Delete), 0);
    });
}

TEST_F(BookDialogsTest, HeaderAndFooterAreChosenWithTheirFonts) {
    Play(R"(
expect #105 = Header: 9 point Times New Roman
expect #106 = Footer: 9 point Times New Roman
choose #101 "Page number"
choose #102 Nothing
answer OK)",
         [&](AppState& app) { BookHeaderDlg_Run(app.main_window, *app.file, book); });
    const RecordNo style = Book_GetStyle(*file, book);
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Header), HeadPage);
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Footer), HeadNothing);
}

TEST_F(BookDialogsTest, ASavedViewGetsANameOfItsOwn) {
    BookList_SaveAsView(*file, Add(BookTimeline, u"Years"), u"Years", {});
    // The first OK comes before a name has been typed and is refused. So is years, since capitals
    // make no difference to whether a name is taken, and the blanks around Centuries are dropped.
    Play(R"(
expect Years
answer OK
type years
answer OK
key Ctrl+A
type " Centuries "
answer OK)",
         [&](AppState& app) {
             EXPECT_EQ(CopyItemDlg_Run(app.main_window, *app.file, u"Years"), u"Centuries");
         });
    EXPECT_EQ(messages,
              "Please type a name.\n"
              "A saved view has this name already. Please choose a different one.\n");
    // Cancel gives no value at all, which can't be taken for a name.
    Play("answer Cancel", [&](AppState& app) {
        EXPECT_EQ(CopyItemDlg_Run(app.main_window, *app.file, u"Years"), std::nullopt);
    });
}

TEST_F(BookDialogsTest, AWarningIsGivenUntilItIsSwitchedOff) {
    const auto warn = [](AppState& app) {
        BookWarningDlg_Run(app.main_window, 99, Text::LayoutChanges, Text::ViewKeepsLayout);
    };
    // The first OK leaves the warning switched on, so the second run gets it again and switches it
    // off with #1002. The third has no steps to answer a dialog with, so none may open.
    Play("looks book_warning\nanswer OK", warn);
    Play("click #1002\nanswer OK", warn);
    Play("", warn);
}

TEST_F(BookDialogsTest, CopiesAndPagesArePrintedAsTyped) {
    BookText_Save(*file, Add(BookTextItem, u"One page"), TextOf(u"The beginning"));
    // Copies begin at 1, so 0 is refused. The book holds one short text, so it has no page 9. Both
    // times the dialog stays open for another try, and Cancel ends it.
    Play(R"(
looks book_print_all
click #1006
key Ctrl+A
type 0
answer OK
click #1003
click #1005
type 9
answer OK
click #1001
click #1008
grey #1006
answer Cancel)",
         [&](AppState& app) { BookPrintDlg_Run(app, book, {}); });
    EXPECT_EQ(
        messages,
        "Please type a number from 1 to 999.\n"
        "The book doesn't have these pages. Please type the first and the last page as the book numbers "
        "them, the earlier one first.\n");
}

// Two pages in red with a broad left margin, from the dialog onto paper.
TEST_F(BookDialogsTest, ThePaperIsAsTheDialogSays) {
    BookText text;
    RichBuilder out(text.doc);
    // Only the first and the last paragraph have words. The empty ones between them push the last
    // onto the second page, so that both pages have something red to show.
    for (int line = 1; line <= 60; ++line) {
        out.BeginParagraph({}, {.color = Color_FromRGB(255, 0, 0)});
        if (line == 1 || line == 60) out.Add(u"Red");
    }
    const BookItem item = Add(BookTextItem, u"Two pages");
    BookText_Save(*file, item, text);
    // The margins differ, so mirrored ones can be told from plain ones.
    for (const auto& [margin, inches] : {std::pair(Opt::MarginLeft, 2.0), {Opt::MarginRight, 0.5}})
        Style_SetFloat(*file, Book_GetItemStyle(*file, item), margin, inches);
    Style_SetValue(*file, Book_GetStyle(*file, book), Opt::Header, HeadChapter);
    std::string all;
    // Print to File is clicked in each round, so the round of that name has no further option; the
    // other two add one click of their own.
    for (const std::string box : {"Print to File", "Mirror Margins", "Print color"}) {
        const std::string pdf = File_TempFile("paper.pdf");
        Play("click \"Selected Item\"\nclick \"Print to File\"\n" +
                 (box == "Print to File" ? "" : "click \"" + box + "\"\n") + "answer OK\nfile " + pdf,
             [&](AppState& app) { BookPrintDlg_Run(app, book, 1); });
        all += box + "\n" + ReadPages(pdf);
        File_Delete(pdf);
    }
    ExpectAsKept("book_on_paper", all);
}

}  // namespace
