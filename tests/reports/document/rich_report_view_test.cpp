/*
 * Runs reports inside a view and checks its pages, the copied text, a stopped rebuild and a failed
 * upload. The constructor fills the file; Show moves that file into the main window, registers a
 * view of the wanted kind and creates it. After that the tests work through window messages and
 * the state of the view. TearDown destroys the view's window and takes the file back, so each test
 * has to call Show.
 */
#include "reports/document/rich_report_view.h"

#include "boxes/boxes_startup.h"
#include "platform/base/progress.h"
#include "reports/document/report_test.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/reports_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

namespace {

class RichView : public RichReportTest {
  protected:
    RichView() : RichReportTest(PermRegister) {
        Viewkit_Startup();
        Boxes_Startup();
        Reports_Startup();
        root = Man(u"Al Day");
        child = Man(u"Bo Day", Marry(root, 0));
        std::u16string note;
        // The long note fills the first page, which puts the child on the second; the test of the
        // index depends on that.
        for (int line = 0; line < 100; ++line) note += u"a line\n";
        Note_Set(*file, IndRef(root), note);
    }
    void TearDown() override {
        Window_Destroy(view->window);
        // Show took the file out of `file`; it goes back before the base class tears down.
        file = std::move(main.owner.file);
        // The wait box and the view services outlive the fixture, so hooks left in them would
        // reach the next test.
        WaitBox_SetWindow({});
        WaitBox_ResetTimes();
        View_Services().upload = {};
        RichReportTest::TearDown();
    }
    void Show(int type, BookPages* index = nullptr) {
        // From here on `file` is empty, so people and settings have to be in place before Show.
        main.owner.file = std::move(file);
        Main_SetCurrent(main.owner, root, 0);
        view = ViewKind_Register(type, main.owner, false);
        // Must be set before the view is created, because the index is already filled when Show
        // returns.
        view->book_pages = index;
        ViewKind_Create(*view);
    }
    std::u16string CopiedText() {
        std::u16string text;
        Window_SendMessage(view->window, VIEW_GET_TEXT, 0, AsParam(&text));
        return text;
    }

    RecordNo root = 0, child = 0;
    std::unique_ptr<ViewState> view;
    MainWindow main;
};

TEST_F(RichView, TellsABooksIndexWhoStandsOnWhichPage) {
    BookPages index;
    Show(RegisterReport, &index);
    ASSERT_EQ(view->pages_down, 2);
    ASSERT_EQ(index.people.size(), 2);
    EXPECT_EQ(std::ranges::count(index.people[0], child), 0);
    EXPECT_EQ(std::ranges::count(index.people[1], child), 1);
}

TEST_F(RichView, StopLeavesItEmptyAndItCanBeBuiltAgain) {
    RichReportView_Enter({BookContentsView}, {.make = [](ViewState&, const ReportInput& input) {
                             WaitBox_Update();  // as a long report does by itself
                             return NgsRpt_Create(input);
                         }});
    Show(BookContentsView);
    // The hooks come after Show, so only the rebuild meets them and not the first build.
    WaitBox_SetTimes(0);
    WaitBox_SetWindow({.show = [](int, int) { return true; }, .close = [] {}, .pump = [] {}});
    View_Rebuild(*view);
    EXPECT_TRUE(view->empty);
    EXPECT_EQ(CopiedText(), u"");
    WaitBox_SetWindow({});
    View_Rebuild(*view);
    EXPECT_FALSE(view->empty || view->painting_suspended);
}

TEST_F(RichView, AFailedUploadLeavesNoFile) {
    std::string sent, path;
    View_Services().upload = [&](ViewState&, const std::string& file, int) -> bool {
        // The contents are read here because the file exists only during the upload. The lambda
        // never returns: ErrorLongJmp leaves it, and the test sees that as a ProgramError.
        sent = File_ReadAll(path = file).value_or("");
        ErrorLongJmp(ErrorCancelled);
    };
    Show(RegisterReport);
    EXPECT_FALSE(view->unsupported.contains(CommandPublish));
    EXPECT_THROW(Window_SendMessage(view->window, VIEW_PUBLISH), ProgramError);
    EXPECT_TRUE(Says(sent, "\\vkwnamefirst"));
    EXPECT_FALSE(File_Exists(path));
}

TEST_F(RichView, AReportInColumnsGetsItsTitleInTheCopy) {
    struct Index : ReportDoc {
        using ReportDoc::ReportDoc;
        // 120 items in 3 columns are 40 in each if shared evenly, and the test expects them on one
        // page.
        int Columns() const override { return 3; }
        std::size_t ItemCount() const override { return 120; }
        void WriteItem(std::size_t) override { Paragraph({}, u"name"); }
    };
    RichReportView_Enter({BookIndexView}, {.make = [](ViewState&, const ReportInput& input) {
                             return std::make_unique<Index>(input);
                         }});
    Show(BookIndexView);
    EXPECT_EQ(view->pages_down, 1);
    // The items all say "name", so "Index" can't come from them.
    EXPECT_TRUE(CopiedText().starts_with(u"Index"));
}

}  // namespace
