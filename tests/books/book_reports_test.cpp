// What a book writes by itself: its index with each of its settings, its contents, and the texts that new
// items begin with.

#include "books/index/book_reports.h"

#include "books/book_test.h"
#include "books/contents/standard_texts.h"
#include "books/output/item_loop.h"
#include "platform/base/progress.h"
#include "reports/document/rich_report_view.h"
#include "reports/narrative/genealogy_reports.h"
#include "richtext/whole_document.h"
#include "support/kept_text.h"

namespace {

// Collects what the reports and texts of a test write, each under a heading and indented by two
// spaces, in one string that is compared with a kept text at the end.
struct BookReportsTest : BookTest {
    void Note(const std::string& heading, const RichTextDoc& doc) {
        all += heading + "\n";
        for (const std::string& line : InLines(doc)) all += "  " + line + "\n";
    }
    ReportInput InputFor(RecordNo style) {
        // Each font slot gets its own size, so that the slots can be told apart: 2040 gives 20
        // half points and 2041 gives 21.
        const auto font = [](int slot) { return CharFormat{.half_points = 20 + slot - 2040}; };
        return {*file, style, 0, u"", 17000, font};
    }
    std::string all;
};

TEST_F(BookReportsTest, TheIndexIsWrittenAsItsSettingsSay) {
    // The names are chosen for their difficulties: a prefix, a suffix and an accent, two first
    // names, backslashes, a surname alone, and no name at all.
    const RecordNo otto = Named(u"Otto von Éck, Jr."), ann = Named(u"Ann Maria Eder", SexFemale),
                   bea = Named(u"Bea \\\\", SexFemale), carl = Named(u"\\Eder"), dan = Named(u"Dan Eder"),
                   nobody = Named(u"");
    Ind_SetTitle(*file, dan, u"Dr.");
    Ind_SetName(*file, ann, IND_AKA, Name_SetText(u"Nan Zed"));
    Family(otto, ann, {bea, carl, dan, nobody});
    // Three sheets of the same family in a row give its people runs of pages, while the tree
    // behind them adds only Dan and his parents.
    for (const char16_t* title : {u"First", u"Second", u"Third"}) Add(BookGroupSheet, title, otto);
    Add(BookAncestorTree, u"Fourth", dan);
    Book_SetStartPage(*file, book, 5);
    EXPECT_EQ(InWorkspace([&](AppState& app) { BookLoop_Repaginate(app, book); }), 0) << messages;
    // The index is added after the pass, so it isn't among the items that were gone through.
    const RecordNo style = Book_GetItemStyle(*file, Add(BookIndex, u"Index"));
    for (const bool letters : {false, true})
        for (const bool grouped : {false, true}) {
            Style_SetValue(*file, style, Opt::IndexLetters, letters);
            Style_SetValue(*file, style, Opt::GroupFirstNames, grouped);
            Note(std::string(letters ? "with letters" : "without letters") + (grouped ? ", grouped" : ""),
                 BookIndexReport_New(InputFor(style), book)->Write());
        }
    ExpectAsKept("book_index_forms", all);
}

TEST_F(BookReportsTest, TheContentsListWhatFollowsThem) {
    // Seventy line breaks make each text longer than a page, so the numbers in the contents rise
    // by more than one. One item has no title, to show how such a line is written.
    for (const char16_t* title : {u"Preface", u"Origins", u"The Mill", u"", u"The River", u"Names"})
        BookText_Save(*file, Add(BookTextItem, title), TextOf(std::u16string(70, u'\n')));
    const std::vector<BookItem> items = Book_GetItems(*file, book);
    // Places 3 and 4, "The Mill" and the item without a title, become sub-items of "Origins".
    for (const int sub : {3, 4}) Book_SetItemDepth(*file, items[sub], 1);
    Book_SetItemFlag(*file, items[5], ItemStartsOdd, true);
    // Place 2 is between the preface and "Origins", so the preface comes before the contents and
    // isn't listed.
    const BookItem contents = BookList_Add(*file, book, 2, {BookContents, u"Contents"}, {});
    for (const bool roman : {false, true}) {
        Book_SetRomanFront(*file, book, roman);
        // The Roman front changes the page numbers behind it, so the pages are counted again for
        // each form.
        EXPECT_EQ(InWorkspace([&](AppState& app) { BookLoop_Repaginate(app, book); }), 0) << messages;
        Note(roman ? "behind roman pages" : "behind the preface",
             BookContentsReport_New(InputFor(Book_GetItemStyle(*file, contents)), book)->Write());
    }
    ExpectAsKept("book_contents_forms", all);
}

TEST_F(BookReportsTest, NewTextsBeginWithTheirUsualWords) {
    Note("title page", BookText_Load(*file, Book_GetItems(*file, book).at(0)).doc);
    for (const StandardText& text : StandardText_List()) {
        const BookItem item = StandardText_Add(*file, book, BookMaxItems, text);
        Note(ToUtf8(Book_GetItemTitle(*file, item)) + ", running heads " +
                 std::to_string(Style_GetValue(*file, Book_GetItemStyle(*file, item), Opt::ItemFlags)),
             BookText_Load(*file, item).doc);
    }
    const std::string year = std::to_string(DateGetYear(DateSystem()));
    // The year is replaced so that the kept text stays valid next year. The loop ends because the
    // replacement has no digits.
    for (std::size_t at; (at = all.find(year)) != all.npos;) all.replace(at, year.size(), "(this year)");
    ExpectAsKept("book_new_texts", all);
}

// Each report looks at the box while it is written.
TEST_F(BookReportsTest, OneBoxTellsHowFarThePagesAreCounted) {
    static std::vector<int> parts;
    static int part;
    parts.clear();
    // This stands in for the usual register and opens a box of its own inside that of the pass.
    // The function has no captures, so it records in statics.
    RichReportView_Enter({RegisterReport}, {.make = [](ViewState&, const ReportInput& input) {
                             WaitBox(0, 1);
                             WaitBox_Update();
                             parts.push_back(part);
                             return RegisterRpt_Create(input);
                         }});
    const RecordNo ann = Named(u"Ann Lee");
    for (const char16_t* title : {u"One", u"Two", u"Three"}) Add(BookRegister, title, ann);
    // Without a waiting time the box shows at once, however quick the pass is.
    WaitBox_SetTimes(0);
    int closed = 0;
    WaitBox_SetWindow(
        {.show = [](int, int percent) { return part = percent, false; }, .close = [&] { ++closed; }});
    EXPECT_EQ(InWorkspace([&](AppState& app) { BookLoop_Repaginate(app, book); }), 0) << messages;
    // The window's functions refer to a local variable, so they must be taken out before the test
    // ends.
    WaitBox_SetWindow({});
    WaitBox_ResetTimes();
    // With the title page the book has four items, so the three registers begin at 25, 50 and 75
    // percent. The inner boxes neither start again from 0 nor close the outer one.
    EXPECT_EQ(parts, (std::vector{25, 50, 75}));
    EXPECT_EQ(closed, 1);
}

}  // namespace
