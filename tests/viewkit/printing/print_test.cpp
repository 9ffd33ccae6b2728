// Views on paper: the page that a style asks for, and the same picture there as on the screen.

#include <gtest/gtest.h>

#include <QImage>
#include <cmath>
#include <cstdlib>
#include <map>

#include "driver/drive.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/surface.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"
#include "viewkit/printing/print_document.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Runs the printing commands of a view from end to end and examines what comes out. A test fills a
// BoxView with boxes, opens it on known paper, plays scripted answers into the dialogs while a
// command runs, and then reads the PDF with command line tools, compares its pixels with the
// window's, or looks at the view and its style. The boxes are filled in before the view is opened,
// so that the page counts are right at once. Only the order of sheets is checked without a view,
// by calling the function that computes it.
constexpr int kPixel = ViewInch / 96;  // at 100 %

// The file, the view and the main window are new for each test. A test can open several kinds of
// view in turn, but they share the one view object, so the window of one is destroyed before the
// next is opened.
class PrintTest : public testing::Test {
  protected:
    PrintTest() {
        // Storage comes first, then the model, then the views, and the file is created when all
        // three are ready.
        Db_Startup();
        Model_Startup();
        Viewkit_Startup();
        main.owner.file = Db_Create(path);
    }
    ~PrintTest() override {
        // The window goes before the file, since the view works on records in it.
        Window_Destroy(view.window);
        Db_Close(main.owner.file);
        File_Delete(path);
        File_Delete(pdf);
    }
    FamilyFile& File() { return *main.owner.file; }

    // On Letter paper, whatever printers this machine has, and with margins of whole pixels.
    void Open(int type, bool paged) {
        // The order matters: the state names the style, the style takes the paper and margins, and
        // the window is made last. Tests read page_metrics and pages_across right after this.
        View_InitState(view, type, &main.owner);
        view.paged = paged;
        view.style = Style_GetPermanent(File(), view.style_index);
        // The fields mask tells which values count: here orientation 1, portrait, and paper 1,
        // Letter. In view units that is 20400 by 26400, at 2400 to the inch.
        Print_SettingsToStyle(view,
                              {{.device = PdfPrinterName},
                               {.fields = DM_PAPERSIZE | DM_ORIENTATION, .orientation = 1, .paper_size = 1}});
        for (const StyleKey margin : {Opt::MarginLeft, Opt::MarginTop, Opt::MarginRight, Opt::MarginBottom})
            Style_SetFloat(File(), view.style, margin, 0.4951f);
        Style_SetValue(File(), view.style, Opt::Zoom, 100);
        Style_SetValue(File(), view.style, Opt::PageLines, 0);
        View_CreateWindow(view, BoxView_WndProc);
    }
    // Texts that fill several lines, in scripts that break in their own ways.
    void FillWithTexts(int columns, int rows) {
        // Boxes of 2300 by 1900 stand 2400 by 2000 apart, so 10 columns take 24000 units. That is
        // more than a Letter page holds upright and just fits on one laid sideways; several tests
        // count on this.
        view.Fill(columns, rows, {2300, 1900}, {2400, 2000});
        const char16_t* texts[] = {
            u"Łukasz Müller-Lüdenscheidt, born about 1850 in Gdańsk",
            u"Αικατερίνη Παπαδοπούλου γεννήθηκε στην Αθήνα", u"יעקב בן אברהם נולד בירושלים",
            u"山田太郎は明治三十年に東京で生まれました。", u"A\tnote\r\n\r\nof three lines"};
        for (std::size_t i = 0; i < view.boxes.size(); ++i) view.boxes[i].text = texts[i % std::size(texts)];
    }
    // The steps are handed over before the command starts, because its dialogs are modal and it
    // returns only when they have closed.
    void Command(int command, const std::string& steps) {
        Drive_Play(steps);
        View_OnCommand(view, command);
        Drive_Finish();
    }
    // Gives what a PDF tool tells about the printed file. pdftotext needs the dash to write to
    // standard output, while pdfinfo does so by itself.
    std::string Printed(const std::string& tool) {
        const std::string out = File_TempFile("printed.txt");
        EXPECT_EQ(std::system((tool + " " + pdf + (tool == "pdfinfo" ? "" : " -") + " > " + out).c_str()), 0);
        return File_ReadAll(out).value_or("");
    }
    // At 96 dots to the inch a pixel on paper is a pixel on the screen at 100 %, so a Letter page
    // becomes 816 by 1056. With -singlefile the tool adds no page number to the name, only the
    // .png.
    QImage Paper(int page) {
        const std::string png = File_TempFile("page"), number = std::to_string(page);
        EXPECT_EQ(
            std::system(("pdftoppm -singlefile -r 96 -png -f " + number + " " + pdf + " " + png).c_str()), 0);
        return QImage(QString::fromStdString(png + ".png"));
    }
    QImage Screen(ScrollPosition scrolled) {
        View_SetScrollPos(view, scrolled);
        // A view that couldn't scroll so far would show another part, and the comparison would
        // then fail for the wrong reason.
        EXPECT_EQ(View_GetScrollPos(view).x, scrolled.x);
        Window_Invalidate(view.window);
        // Draws at once, so that the image read next isn't the one from before scrolling.
        Window_Update(view.window);
        return Window_Surface(view.window)->image();
    }
    // A word that went to another line, or a line that moved, changes how dark some small square is.
    static void ExpectAlike(const QImage& screen, const QImage& paper, const Rect& part) {
        // Averages over squares of 20 by 20 pixels even out small differences in how the edges of
        // letters are smoothed.
        constexpr int side = 20;
        const auto darkness = [](const QImage& image, int left, int top) {
            double sum = 0;
            for (int y = top; y < top + side; ++y)
                for (int x = left; x < left + side; ++x) sum += 255 - qGray(image.pixel(x, y));
            return sum / side / side;
        };
        double most = 0;
        // Squares that would reach past the part, or below the window's image, are left out.
        for (int y = part.top; y + side <= std::min(part.bottom, screen.height()); y += side) {
            for (int x = part.left; x + side <= part.right; x += side) {
                // Darkness runs from 0 to 255. A difference of 30 over 400 pixels is about 47
                // pixels turned from white to black, which is less than a word that moved.
                ASSERT_NEAR(darkness(screen, x, y), darkness(paper, x, y), 30) << x << ", " << y;
                most = std::max(most, darkness(paper, x, y));
            }
        }
        // Two empty images would be alike as well, so at least one square has to be fairly dark.
        EXPECT_GT(most, 50);
    }

    const std::string path = File_TempFile("print.vkw"), pdf = File_TempFile("view.pdf");
    BoxView view;
    MainWindow main;
};

TEST_F(PrintTest, APageOfAReportIsTheOneOnTheScreen) {
    FillWithTexts(7, 60);
    // 60 rows at 11 to a page make 6 pages, the last with 5 rows.
    view.BreakIntoPages(11, 2000);
    Open(CustomReport, true);
    view.header = true;
    view.header_height = 1000;
    // Scrolling by the height of one sheet brings the second page to the top of the window.
    const QImage screen = Screen({0, view.page_metrics.paper.cy});
    // A page has 11 rows of 7 boxes, so index 77 is the first past page one. It is selected after
    // the picture of the screen was taken: a selection drawn on paper would show as a difference.
    view.selected = 11 * 7;  // isn't printed
    for (int i = 0; i <= view.selected; ++i) Ind_New(File());
    Command(CommandPrint, "click #1\nfile " + pdf);
    EXPECT_NE(Printed("pdfinfo").find("Pages:           6"), std::string::npos);
    ExpectAlike(screen, Paper(2), {20, 0, 800, 1056});
}

TEST_F(PrintTest, APageOfAChartIsThatPartOfTheScreen) {
    FillWithTexts(25, 30);
    Open(AncestorTree, false);
    const PageMetrics& page = view.page_metrics;
    // Neighbouring sheets repeat a quarter of an inch, 600 units, and the scroll position below
    // allows for that.
    ASSERT_EQ(page.overlap, (Size{600, 600}));
    // As a tree whose first person isn't its corner.
    for (BoxView::Box& box : view.boxes) box.place = box.place.moved(-3000, -5000);
    // 25 columns of 2400 and 30 rows of 2000 make 60000 each way, moved by the same amount as the
    // boxes.
    View_SetContentRect(view, {-3000, -5000, 57000, 55000});
    Window_SendMessage(view.window, VIEW_RELAYOUT);
    // A sheet advances by its printable size less the overlap. Two steps across and one down lead
    // to the third sheet of the second row.
    const QImage screen = Screen({2 * (page.printable.cx - 600), page.printable.cy - 600});
    Command(CommandPrintNow, "file " + pdf);
    // Sheets are numbered row by row from 1, so the third of the second row comes after one full
    // row and two more.
    const QImage paper = Paper(view.pages_across + 3);
    const int margin = page.margins.left / kPixel;
    // The scroll position leads to where the printable area begins, and the margins around it have
    // no counterpart on the screen, so the compared part is drawn in by their width on all sides.
    ExpectAlike(screen, paper, Rect{0, 0, paper.width(), paper.height()}.grown(-margin, -margin));
    // Just outside the left margin the paper has to be white from top to bottom, though the
    // neighbouring boxes go on there.
    for (int y = 0; y < paper.height(); ++y) ASSERT_EQ(qGray(paper.pixel(margin - 2, y)), 255) << y;
}

TEST_F(PrintTest, SheetsWithNothingOnThemAreLeftOut) {
    FillWithTexts(25, 30);
    // Only the first and the last box remain, in opposite corners of a chart of more than four
    // sheets.
    view.boxes.erase(view.boxes.begin() + 1, view.boxes.end() - 1);
    Open(AncestorTree, false);
    ASSERT_GT(view.pages_across * view.pages_down, 4);
    Command(CommandPrintNow, "answer No\nfile " + pdf);
    // The line break after the 2 keeps 20 or more pages from passing.
    EXPECT_NE(Printed("pdfinfo").find("Pages:           2\n"), std::string::npos);
}

TEST_F(PrintTest, PrintsThePagesAndCopiesThatWereAskedFor) {
    view.Fill(1, 4, {4000, 500}, {4000, 800});
    // One box of 800 to a page gives four pages.
    view.BreakIntoPages(1, 800);
    Open(CustomReport, true);
    // From page 2 to page 3, in 2 copies.
    const std::string choice = "click #1152\nkey Ctrl+A\ntype 2\nkey Tab\ntype 3\nkey Tab\ntype 2\n";
    const auto numbers = [&] {
        std::string text = Printed("pdftotext");
        // The boxes' texts hold numbers counted from 0, so pages 2 and 3 leave the digits 1 and 2.
        std::erase_if(text, [](char c) { return !std::isdigit(c); });
        return File_Delete(pdf), text;
    };
    Command(CommandPrint, choice + "click #1\nfile " + pdf);
    EXPECT_EQ(numbers(), "1212");
    // Collating is on to begin with, and the click turns it off: now both copies of a page come
    // together.
    Command(CommandPrint, choice + "click Collate\nclick #1\nfile " + pdf);
    EXPECT_EQ(numbers(), "1122");
}

// Texts have no colours to choose, and only boxes can be printed blank.
TEST_F(PrintTest, OffersWhatTheViewCanDo) {
    constexpr int color = 101, blank = 100;
    const struct {
        int type;
        bool color, blank;
    } cases[] = {{AncestorTree, true, true},
                 {CustomReport, true, true},
                 {TimelineView, true, false},
                 {RegisterReport, false, false},
                 {BibliographyReport, false, false}};
    FillWithTexts(2, 2);
    for (const auto& c : cases) {
        Open(c.type, c.type != AncestorTree && c.type != TimelineView);
        std::pair<bool, bool> offered;
        // The dialog is modal, so a timer looks at it from within its message loop. Until it
        // opens, the last active popup is the main window itself.
        const int look = Timer_Set(nullptr, 0, 10, [&](Window, int id) {
            const Window dialog = Window_LastActivePopup(main.owner.main_window);
            if (dialog == main.owner.main_window) return;
            // Stopped before anything else, so that the dialog is examined once.
            Timer_Kill(nullptr, id);
            offered = {Window_IsEnabled(Window_Item(dialog, color)),
                       Window_IsEnabled(Window_Item(dialog, blank))};
            Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
        });
        View_OnCommand(view, CommandPrint);
        Timer_Kill(nullptr, look);
        EXPECT_EQ(offered, std::pair(c.color, c.blank)) << c.type;
        Window_Destroy(view.window);
    }
}

// What the dialogs ask of each kind of view: "(Color)" is grey, "[x]" ticked. Printers and papers are the
// machine's.
TEST_F(PrintTest, DialogsAskAsBefore) {
    constexpr int of_the_machine[] = {1024, 1088, 1136, 1137};
    // A batch first asks for people. Answering with person 1 lets its dialog open, with somebody
    // to print.
    View_Services().choose_batch = [&](ViewState&) { return Group_AddMember(File(), GroupCommon, 1), true; };
    FillWithTexts(2, 2);
    Ind_New(File());
    std::string all;
    std::map<int, std::string> last;
    const auto describe = [&](Window dialog) {
        // One line for a dialog: its title, then its visible controls that have a text. The
        // buttons for OK, Cancel and Help are left out.
        std::string line = ToUtf8(Window_GetText(dialog)) + ":";
        for (const Window control : Window_Children(dialog)) {
            const int id = Window_Id(control);
            const std::string text = ToUtf8(Window_GetText(control));
            if (!Window_IsVisible(control) || text.empty() || id == IDOK || id == IDCANCEL || id == ID_HELP ||
                std::ranges::count(of_the_machine, id))
                continue;
            const std::string mark = Button_GetCheck(control) == 1 ? "[x]" : "";
            line += Window_IsEnabled(control) ? " " + mark + text + "," : " " + mark + "(" + text + "),";
        }
        return line;
    };
    const auto ask = [&](int kind, int sheet_mode) {
        const std::string name = ToUtf8(ViewKind_GetName(kind));
        // Passes over kinds that have no style or no name, and books.
        if (!View_StyleIndexOfType(kind) || name.empty() || kind == BooksView) return;
        Open(kind, kind != AncestorTree);
        view.printing.sheet_mode = sheet_mode;
        all += name + "\n";
        for (const int command : {CommandPrint + 0, CommandPageSetup + 0, CommandBatchPrint + 0}) {
            Window seen = nullptr;
            const int look = Timer_Set(nullptr, 0, 5, [&](Window, int) {
                const Window dialog = Window_LastActivePopup(main.owner.main_window);
                // The timer can fire again before the posted Cancel is handled, and seen keeps the
                // same dialog from being told twice.
                if (dialog == main.owner.main_window || dialog == seen) return;
                seen = dialog;
                std::string line = describe(dialog);
                // With its own name replaced, a kind whose dialog is otherwise like another's
                // gives the same line.
                for (std::size_t at; (at = line.find(name)) != line.npos;) line.replace(at, name.size(), "~");
                // The exchange stores the new line and returns the one before, so a dialog is
                // written only where it differs from the last one for that command.
                if (std::exchange(last[command], line) != line) all += "  " + line + "\n";
                Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
            });
            View_OnCommand(view, command);
            Timer_Kill(nullptr, look);
        }
        Window_Destroy(view.window);
    };
    for (int kind = AncestorTree; kind <= ResearchJournal; ++kind) ask(kind, 0);
    for (int page = 1; page <= 5; ++page) ask(GroupSheet, page);  // the editors' pages are printed as sheets
    // The services outlive the test, and the function holds a reference to its fixture.
    View_Services().choose_batch = {};
    ExpectAsKept("print_dialogs", all);
}

TEST_F(PrintTest, HelpTellsAboutTheDialog) {
    FillWithTexts(2, 2);
    View_Services().choose_batch = [](ViewState&) { return true; };
    SetGlobalWnd(main.owner.main_window);
    Open(AncestorTree, false);
    for (const int command : {CommandPrint + 0, CommandPageSetup + 0, CommandBatchPrint + 0})
        Command(command, "click Help\nclick Cancel");
    // Serves the messages still waiting before what was explained is compared.
    ServeMessages();
    EXPECT_EQ(main.explained, (std::vector{CommandPrint + 0, CommandPageSetup + 0, CommandBatchPrint + 0}));
    SetGlobalWnd(nullptr);
    View_Services().choose_batch = {};
}

TEST_F(PrintTest, WithoutColourLinesAreBlack) {
    FillWithTexts(2, 2);  // in frames of dark blue
    Open(AncestorTree, false);
    for (const bool color : {true, false}) {
        // The colour box is ticked at first, so only the second round clicks it.
        Command(CommandPrint, std::string(color ? "" : "click #101\n") + "click #1\nfile " + pdf);
        const QImage paper = Paper(1);
        int blue = 0, black = 0;
        for (int y = 0; y < paper.height(); ++y)
            for (int x = 0; x < paper.width(); ++x) {
                const QRgb pixel = paper.pixel(x, y);
                // Dark blue has clearly more blue than red, while black, grey and white have them
                // equal. A count of 500 pixels is needed, so that a few stray ones decide nothing.
                blue += qBlue(pixel) > qRed(pixel) + 80;
                black += qGray(pixel) < 10;
            }
        EXPECT_EQ(blue > 500, color);
        EXPECT_EQ(black > 500, !color);
        File_Delete(pdf);
    }
}

// To be filled in by hand.
TEST_F(PrintTest, BoxesAreBlankOnlyOnPaper) {
    FillWithTexts(2, 2);
    Open(AncestorTree, false);
    std::vector<bool> blank;
    // The hook also runs when the window is drawn, and only drawing for a printer is noted.
    view.on_draw = [&] {
        if (DC_Capabilities(view.drawing, TECHNOLOGY) == TechnologyPrinter) blank.push_back(view.blank_boxes);
    };
    Command(CommandPrint, "click #100\nclick #1\nfile " + pdf);
    // A single entry also tells that the four boxes took one sheet.
    EXPECT_EQ(blank, std::vector{true});
    EXPECT_FALSE(view.blank_boxes);
}

TEST_F(PrintTest, AFailedRunLeavesNoDocumentAndTakesNothingBack) {
    FillWithTexts(7, 60);
    Open(AncestorTree, false);
    // Another zoom than the 100 that Open sets, to see that it survives a run broken off halfway.
    View_SetZoom(view, 50);
    // Breaks off while the second page is drawn, when the first is already done.
    view.on_draw = [&] {
        if (view.page == 2 && view.drawing && DC_Capabilities(view.drawing, TECHNOLOGY) == 2)
            ErrorLongJmp(ErrorCancelled);
    };
    Command(CommandPrintNow, "file " + pdf);
    // Neither the finished name nor the partial file beside it may remain.
    EXPECT_FALSE(File_Exists(pdf) || File_Exists(pdf + ".part"));
    EXPECT_EQ(View_StoredZoom(view), 50);
    // The window has to draw again afterwards, so the count starts anew.
    view.drawn = 0;
    Screen({});
    EXPECT_GT(view.drawn, 0);
}

TEST_F(PrintTest, ThePageIsChosenKeptAndUndone) {
    FillWithTexts(10, 10);
    Open(AncestorTree, false);
    // 24000 units of boxes don't fit the roughly 18000 between the margins of an upright Letter
    // page. A4 laid sideways leaves more than 25000, which makes it one sheet across.
    EXPECT_EQ(view.pages_across, 2);
    Command(CommandPageSetup, "choose #1137 A4\nclick Landscape\nclick OK");
    EXPECT_NEAR(view.page_metrics.paper.cx, 297 * ViewInch / 25.4, 20);
    EXPECT_EQ(view.pages_across, 1);
    // 9 is the number of A4 among the paper sizes of Windows.
    EXPECT_EQ(Style_GetValue(File(), view.style, Opt::PaperSize), 9u);
    Command(CommandPageSetup, "click OK");  // nothing was changed: the last step can still be undone
    View_OnCommand(view, CommandUndo);
    // Letter again, 8.5 by 11 inches at 2400 to the inch.
    EXPECT_EQ(view.page_metrics.paper, (Size{20400, 26400}));
    EXPECT_EQ(view.pages_across, 2);
}

TEST_F(PrintTest, PaperBelongsToThePrinterThatItWasChosenFor) {
    Open(AncestorTree, false);
    Command(CommandPageSetup, "choose #1137 A5\nclick Landscape\nclick OK");
    EXPECT_NEAR(view.page_metrics.paper.cx, 210 * ViewInch / 25.4, 20);
    Style_SetString(File(), view.style, Opt::PrinterName, u"The default printer of another house");
    Print_ComputePageMetrics(view);
    // Paper chosen for another printer doesn't count, but the page still lies sideways. 260 mm is
    // more than the 210 of A5 and less than Letter or A4 in that position, so either default
    // passes.
    EXPECT_GT(view.page_metrics.paper.cx, 260 * ViewInch / 25.4);
}

TEST_F(PrintTest, MarginsAreKeptAndImpossibleOnesAreMended) {
    FillWithTexts(10, 10);
    Open(AncestorTree, false);
    // The old number is selected first, so that typing replaces it.
    const auto set = [](int control, const std::string& inches) {
        return "click #" + std::to_string(control) + " at 5,5\nkey Ctrl+A\ntype " + inches + "\n";
    };
    // A reference, so it shows the new metrics after each command.
    const PageMetrics& page = view.page_metrics;
    Command(CommandPageSetup, set(115, "1") + "click Overlap pages\nclick OK");
    EXPECT_NEAR(page.margins.left, ViewInch, 12);
    EXPECT_EQ(page.overlap, Size());
    for (const auto& [control, margin] : {std::pair(111, &Edges::top), std::pair(113, &Edges::bottom),
                                          std::pair(115, &Edges::left), std::pair(117, &Edges::right)}) {
        // A margin of 0 brings a message and becomes a quarter of an inch. It is then set to 1, so
        // that the next round meets only its own message.
        Command(CommandPageSetup, set(control, "0") + "click OK\nexpect widened\nanswer OK");
        EXPECT_NEAR(page.margins.*margin, ViewInch / 4, 12) << control;
        Command(CommandPageSetup, set(control, "1") + "click OK");
        EXPECT_NEAR(page.margins.*margin, ViewInch, 12) << control;
    }
    // 8 inches on the left and 1 on the right are more than the 8.5 of the paper. The margins give
    // way until one inch is left to print on.
    Command(CommandPageSetup, set(115, "8") + "click OK\nexpect narrower\nanswer OK");
    EXPECT_NEAR(page.printable.cx, ViewInch, 50);
    Command(CommandPageSetup, "click OK");  // what was mended passes
}

TEST_F(PrintTest, LengthsAreAskedInCentimetresWhereTheFileHasThem) {
    FillWithTexts(2, 2);
    DBPrefsSetMetric(File(), true);
    Open(AncestorTree, false);
    const std::string left = "click #115 at 5,5\nkey Ctrl+A\ntype ";
    Command(CommandPageSetup,
            "expect \"Margins (in cms)\"\nexpect not \"(in inches)\"\n" + left + "2.54\nclick OK");
    // 2.54 cm are one inch.
    EXPECT_NEAR(view.page_metrics.margins.left, ViewInch, 12);
    // 127 cm are 50 inches, and 128 is just too much. After the message the typing goes on without
    // a click, so the focus has to be in the same field again.
    Command(CommandPageSetup,
            left + "128\nclick OK\nexpect \"from 0.00 to 127.00\"\nanswer OK\nkey Ctrl+A\ntype 3\nclick OK");
    EXPECT_NEAR(view.page_metrics.margins.left, 3 * ViewInch / 2.54, 24);
    Window_Destroy(view.window);
    Open(LabelsView, true);
    Command(CommandPageSetup, "looks label_stocks_metric\nclick Cancel");
}

TEST_F(PrintTest, ASetupInsidePrintCountsOnlyWithIt) {
    FillWithTexts(10, 10);
    Open(AncestorTree, false);
    // The inner OKs accept the brightness and the setup, and the Print dialog is still open after
    // them.
    const std::string setup =
        "click Setup\nclick Landscape\nclick Brightness\nkey Right 3\nexpect #101 = 3\nclick OK\nclick OK\n";
    // Cancelling Print also drops what was accepted in Setup.
    Command(CommandPrint, setup + "click Cancel");
    EXPECT_EQ(view.pages_across, 2);
    EXPECT_EQ(view.brightness, 0);
    Command(CommandPrint, setup + "click #1\nfile " + pdf);
    EXPECT_EQ(view.pages_across, 1);
    EXPECT_EQ(view.brightness, 3);
    // In points, 72 to the inch: Letter on its side, 11 by 8.5 inches.
    EXPECT_NE(Printed("pdfinfo").find("792 x 612"), std::string::npos);
}

TEST_F(PrintTest, LabelsGetThePaperOfTheirStock) {
    FillWithTexts(2, 2);
    Open(LabelsView, true);
    Command(CommandPageSetup, "click #302\ntype L7160\nclick OK");
    // The style keeps a number for the stock, not the name that was typed.
    EXPECT_EQ(Style_GetValue(File(), view.style, Opt::LabelStock), 605u);
    Command(CommandPrintNow, "file " + pdf);
    EXPECT_NE(Printed("pdfinfo").find("(A4)"), std::string::npos);

    // An endless form has labels up to its edges, where this printer can't print.
    Command(CommandPageSetup, "click #302\ntype 4010\nclick OK\nexpect \"up to its edges\"\nanswer OK");
    EXPECT_NEAR(view.page_metrics.paper.cx, 3.5 * ViewInch, 12);
    EXPECT_NEAR(view.page_metrics.paper.cy, 12 * ViewInch, 12);
}

TEST_F(PrintTest, ABatchPrintsACoupleOnceIntoOneFile) {
    view.Fill(1, 2, {4000, 500}, {4000, 800});
    view.BreakIntoPages(1, 800);
    Open(CustomReport, true);
    view.printing.by_family = true;
    const RecordNo husband = Ind_New(File()), wife = Ind_New(File()), single = Ind_New(File()),
                   couple = Mrg_New(File(), husband);
    Ind_SetSex(File(), wife, SexFemale);
    Rec_AddMarriage(File(), husband, couple, true);
    Rec_AddMarriage(File(), wife, couple, false);
    Main_SetCurrent(main.owner, wife, couple);
    View_Services().choose_batch = [&](ViewState&) {
        // The wife is added first and is also the current person, yet the couple is printed under
        // the husband. The single person isn't printed by family at all.
        for (const RecordNo person : {wife, husband, single}) Group_AddMember(File(), GroupCommon, person);
        return true;
    };
    std::vector<std::pair<RecordNo, int>> printed;  // for whom, and after how many pages
    view.on_draw = [&] {
        // Counts only the first page of each person, and only on paper.
        if (view.batch && view.page == 1 && DC_Capabilities(view.drawing, TECHNOLOGY) == 2)
            printed.emplace_back(view.primary_individual, view.pages_before);
    };
    Command(CommandBatchPrint, "click #202\nclick #207 at 5,5\nkey Ctrl+A\ntype 7\nclick #1\nfile " + pdf);
    EXPECT_EQ(printed, (decltype(printed){{husband, 0}}));
    EXPECT_EQ(Style_GetValue(File(), view.style, Opt::FirstPage), 7u);

    printed.clear();
    File_Delete(pdf);
    view.printing.by_family = false;
    std::vector<std::string> counts;  // what the box tells while each page is drawn
    const auto note_printed = view.on_draw;
    // Wraps the earlier hook, so that printed is still filled.
    view.on_draw = [&] {
        note_printed();
        const Window box = Window_LastActivePopup(main.owner.main_window);
        const std::string count = ToUtf8(Dialog_GetItemText(box, 100));
        const bool on_paper = DC_Capabilities(view.drawing, TECHNOLOGY) == TechnologyPrinter;
        // The box is read while a page is being drawn, so it tells how many were finished before:
        // 0 to 5 for six pages.
        if (on_paper && (counts.empty() || counts.back() != count)) counts.push_back(count);
    };
    Command(CommandBatchPrint, "expect #207 = 7\nclick #1\nfile " + pdf);
    EXPECT_EQ(counts, (std::vector<std::string>{"Pages printed: 0", "Pages printed: 1", "Pages printed: 2",
                                                "Pages printed: 3", "Pages printed: 4", "Pages printed: 5"}));
    // Two pages for each person, so the next begin after 2 and after 4.
    EXPECT_EQ(printed, (decltype(printed){{wife, 0}, {husband, 2}, {single, 4}}));
    EXPECT_NE(Printed("pdfinfo").find("Pages:           6"), std::string::npos);
    // Printing goes through other people, and the current one has to be the wife again afterwards.
    EXPECT_EQ(main.owner.individual, wife);
    EXPECT_FALSE(main.owner.batch_print);

    // A number to begin with, and a title of the user's own, are looked at first.
    Style_SetValue(File(), view.style, Opt::AutomaticTitle, 0);
    Style_SetString(File(), view.style, Opt::Title, u"Ann's uncles");
    const int pages = static_cast<int>(printed.size());
    Command(CommandBatchPrint, "click #1\nexpect \"Ann's uncles\"\nanswer Cancel");
    Command(CommandBatchPrint,
            "click #207 at 5,5\nkey Ctrl+A\ntype 0\nclick #1\nanswer OK\nexpect from 1 to 99999\n"
            "answer OK\nclick Cancel");
    // Both runs were given up in the dialogs, so the hook has noted nobody new.
    EXPECT_EQ(std::ssize(printed), pages);
    Style_SetValue(File(), view.style, Opt::AutomaticTitle, 1);

    File_Delete(pdf);
    view.on_draw = [&] {
        // Cancels at the second person, when pages of the first are already in the file.
        if (view.batch && view.pages_before) Window_SendMessage(Window_Active(), WM_COMMAND, IDCANCEL);
    };
    Command(CommandBatchPrint, "click #1\nfile " + pdf);
    EXPECT_FALSE(File_Exists(pdf) || File_Exists(pdf + ".part"));
    EXPECT_TRUE(Window_IsEnabled(main.owner.main_window));
    View_Services().choose_batch = {};
}

// There is nothing to choose people for.
TEST_F(PrintTest, AReportWithoutColumnsIsNotPrintedForMany) {
    FillWithTexts(2, 2);
    int asked = 0;
    // Counts the questions and answers as if nobody was chosen, so no dialog follows.
    View_Services().choose_batch = [&](ViewState&) { return ++asked, false; };
    Open(CustomReport, true);
    View_OnCommand(view, CommandBatchPrint);
    EXPECT_EQ(asked, 1);
    // Takes away the report's column, after which the command stops before the question.
    Style_SetValue(File(), view.style, Opt::Field | 1, 0);
    View_OnCommand(view, CommandBatchPrint);
    EXPECT_EQ(asked, 1);
    Window_Destroy(view.window);
    Open(NotesPage, true);  // never has any
    View_OnCommand(view, CommandBatchPrint);
    EXPECT_EQ(asked, 2);
    View_Services().choose_batch = {};
}

// Of two sheets across and two down, 1 and 2 are the upper row and 3 and 4 the lower. Sheets
// joined downwards go column by column, 1 3 2 4. Without collating, a joined strip is repeated
// whole, 1 3 1 3, rather than sheet by sheet. A range that ends at 9 stops at the last sheet, 4.
TEST(SheetOrder, PagesThatJoinStayTogether) {
    const struct {
        PageMetrics page;
        SheetRange range;
        std::vector<int> order;
    } cases[] = {{{}, {.first = 3, .last = 9}, {3, 4}},
                 {{.join_down = true}, {.copies = 2}, {1, 3, 2, 4, 1, 3, 2, 4}},
                 {{.join_down = true}, {.copies = 2, .collate = false}, {1, 3, 1, 3, 2, 4, 2, 4}},
                 {{.join_across = true}, {.copies = 2, .collate = false}, {1, 2, 1, 2, 3, 4, 3, 4}}};
    for (const auto& each : cases) EXPECT_EQ(Print_SheetOrder(2, 2, each.page, each.range), each.order);
}

TEST_F(PrintTest, AnySettingsLeaveAPageToDrawOn) {
    FillWithTexts(2, 2);
    Open(AncestorTree, false);
    // These go straight into the style, past the checks of the dialog. A comparison with NAN is
    // false, so a plain test against a limit wouldn't catch it.
    for (const float margin : {0.f, 4.f, 900.f, -1.f, 1e30f, NAN}) {
        for (const std::uint32_t paper : {0u, 256u, 0xFFFFFFFFu}) {
            Style_SetFloat(File(), view.style, Opt::MarginLeft, margin);
            Style_SetFloat(File(), view.style, Opt::MarginRight, margin);
            Style_SetValue(File(), view.style, Opt::PaperSize, paper);
            Print_SetupView(view, true);
            const PageMetrics& page = view.page_metrics;
            EXPECT_GE(page.printable.cx, ViewInch) << margin;
            EXPECT_GE(page.margins.left, page.unprintable.left) << margin;
            // The margins and the printable width have to add up exactly to the paper, also after
            // they were mended.
            EXPECT_EQ(page.margins.left + page.printable.cx + page.margins.right, page.paper.cx) << margin;
        }
    }
}

}  // namespace
