// Saved views: a chart's settings kept under a name, whatever happens while one is shown.

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "driver/drive.h"
#include "editors/family/family_page.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/views/view_manager.h"
#include "shell/views/view_switch.h"
#include "shell/window/main_services.h"
#include "shell/window/main_window.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "viewkit/box_view.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Drives saved views through the main window on a temporary file of three people, while the test
// answers dialogs and message boxes. The fixture registers a plain box view for two kinds, creates
// the file and opens it as a user would. Do plays dialog steps around a command; Shown and Kept
// turn what is on the screen and in the file into short strings to compare. The message boxes
// share `answer` and `asked`: the reply is set before the command that asks, and the texts are
// read afterwards. While a saved view is shown, its settings are lent to the permanent slot of its
// kind.
constexpr int Tree = 3, Timeline = 53;
constexpr int Save = 233, SaveAs = 425, List = 234, CloseView = 235, Back = 437, Forward = 436;

class SavedViews : public testing::Test {
  protected:
    SavedViews() {
        Db_Startup();
        Model_Startup();
        ViewControls_Register();
        Viewkit_Startup();
        FamPage_Startup();
        // Both kinds are made as the same box view with fixed contents, so the tests depend on
        // settings, people and places and not on what a chart draws.
        ViewKind_SetMaker(
            {Tree, Timeline},
            {.record =
                 [](int type, AppState& workspace) {
                     auto view = std::make_unique<BoxView>();
                     View_InitState(*view, type, &workspace);
                     view->Fill(2, 2, {2400, 1200}, {3000, 1800});
                     return view;
                 },
             .create = [](ViewState& view) { return View_CreateWindow(view, BoxView_WndProc); }});
        // The lambda reads `answer` when a question comes up, not when it is installed, so a test
        // can change the reply between two commands. It holds `this`, which is why the destructor
        // takes it away again.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            asked.push_back(ToUtf8(text));
            return answer;
        });
        std::filesystem::remove(path);
        std::unique_ptr<FamilyFile> file = Db_Create(path);
        // The tests count on these three having the numbers 1, 2 and 3.
        for (int i = 0; i < 3; ++i) Rec_NewInd(*file, SexMale);
        Db_Close(file);
        Start();
    }
    ~SavedViews() override {
        End();
        MsgBox_SetAnswer(nullptr);
        // The registration isn't tied to the fixture, so empty makers take the place of those made
        // here.
        for (const int kind : {Tree, Timeline}) ViewKind_SetMaker({kind}, {});
        std::filesystem::remove(path);
    }
    // Kept apart from the constructor because ASSERT_TRUE needs a function that returns void, and
    // because a test can call End and then Start to open the same file a second time.
    void Start() {
        main = std::make_unique<MainState>();
        Main_CreateWindow(*main);
        main->makes_backup = false;
        Main_ShowWindows(*main);
        ASSERT_TRUE(Main_OpenPath(*main, path));
        Main_SetCurrent(main->app, 1, 0);
    }
    void End() {
        Main_CloseAll(*main);
        Window_Destroy(main->app.main_window);
        ServeMessages();
    }

    FamilyFile& File() { return *main->app.file; }
    // The steps are handed over before the command is sent: a command that opens a dialog may not
    // return until the dialog is closed, and then it would be too late to play them.
    void Do(int command, const char* steps = "") {
        Drive_Play(steps);
        Main_SendCommand(*main, command);
        Drive_Finish();
    }
    // A timeline at that zoom, saved under a name, which is then shown.
    void SaveTimeline(int zoom, const std::string& name) {
        Main_ShowView(*main, Timeline);
        SetZoom(zoom);
        Do(SaveAs, ("type " + name + "\nclick Save").c_str());
    }
    // Writes to the style that the chart is using. With a saved view open that is the saved view's
    // style, so the zoom of the plain timeline stays as it was.
    void SetZoom(std::uint32_t zoom) {
        Undo_BeginAction(File(), 1);
        Style_SetValue(File(), main->chart->style, Opt::Zoom, zoom);
    }
    static std::uint32_t ZoomIn(const FamilyFile& file, RecordNo style) {
        return Style_GetValue(file, style, Opt::Zoom);
    }
    // "<view's own zoom> <name>:<zoom>:<person> ..."
    std::string Kept() {
        // When a timeline is lent, the permanent slot holds the saved view's style and the
        // timeline's own one is parked. Its own zoom must then be read from `parked`, or the first
        // number would be that of the saved view.
        const LentSlot lent = Style_GetLentSlot(File());
        std::string all = std::to_string(ZoomIn(
            File(), lent.number == PermTimeline ? lent.parked : Style_GetPermanent(File(), PermTimeline)));
        for (const BookItem& item : Book_GetItems(File(), Book_GetSavedViews(File())))
            all += " " + ToUtf8(Book_GetItemTitle(File(), item)) + ":" +
                   std::to_string(ZoomIn(File(), Book_GetItemStyle(File(), item))) + ":" +
                   std::to_string(Book_GetItemPerson(File(), item).individual);
        return all;
    }
    // Gives the kind, the title if a saved view is shown, and the current person: "53 Møller of 1"
    // for a saved timeline, "53 of 2" for the plain one.
    std::string Shown() {
        const BookItem item = ViewMgr_GetShownItem(main->app);
        return std::to_string(main->app.view_kind) +
               (item ? " " + ToUtf8(Book_GetItemTitle(File(), item)) : "") + " of " +
               std::to_string(main->app.individual);
    }

    // The process number keeps test programs that run at the same time from sharing one file.
    const std::string path =
        (std::filesystem::temp_directory_path() / ("vinekeep-views-" + std::to_string(getpid()) + ".vkw"))
            .string();
    std::vector<std::string> asked;
    // Cancel is what a test gets unless it says otherwise, so a question it didn't expect stops
    // the step and shows up in the result.
    int answer = IDCANCEL;
    std::unique_ptr<MainState> main;
};

TEST_F(SavedViews, AskAboutChangesWhenTheUserLeaves) {
    SaveTimeline(50, "Møller");
    EXPECT_EQ(Shown(), "53 Møller of 1");
    EXPECT_TRUE(Main_ShowView(*main, FamilyPage));  // nothing was changed: nobody is asked
    EXPECT_TRUE(asked.empty());
    // The part of Kept before the first space is the timeline's own zoom, which none of the cases
    // below may change.
    const std::string own = Kept().substr(0, Kept().find(' '));

    struct Case {
        int answer;
        bool leaves;
        std::string kept;
    };
    // After Cancel the view is still open with 75, so that round ends with a No, which brings back
    // 50 for the next one. Yes comes last because it stores 75 for good.
    for (const Case& c : {Case{IDCANCEL, false, "75"}, Case{IDNO, true, "50"}, Case{IDYES, true, "75"}}) {
        Do(List, "click Møller\nclick Open");
        SetZoom(75);
        answer = c.answer;
        EXPECT_EQ(Main_ShowView(*main, FamilyPage), c.leaves);
        EXPECT_EQ(asked, std::vector<std::string>{"You changed \"Møller\". Save the changes?"});
        EXPECT_EQ(Kept(), own + " Møller:" + c.kept + ":1");
        if (!c.leaves) {
            EXPECT_EQ(Shown(), "53 Møller of 1");
            answer = IDNO;
            EXPECT_TRUE(Main_ShowView(*main, FamilyPage));
        }
        asked.clear();
    }
}

// As books are printed: beside the main window's view, and without a question.
TEST_F(SavedViews, AreLentAndGivenBackWithoutAView) {
    const std::string own = Kept();
    Main_SetCurrent(main->app, 2, 0);
    const BookItem item = ViewMgr_AddWindowItem(main->app, Book_GetSavedViews(File()),
                                                BookKind_FromView(Timeline, PermTimeline), u"Years");
    // Person 1 is current again, so a 2 in the results below must come from the item.
    Main_SetCurrent(main->app, 1, 0);
    // The window stays on the family page, kind 2, while the item's person becomes current. That
    // gives "2 of 2", without a title, though the item is lent to the timeline's slot.
    ViewMgr_LoadItem(File(), item);
    ViewMgr_ActivateItem(main->app, item);
    EXPECT_EQ(ViewMgr_GetShownItem(File(), PermTimeline), item);
    EXPECT_EQ(Shown(), "2 of 2");
    // Written to the permanent slot, where the item is lent at the moment. The 33 must therefore
    // end up in "Years" and not in the timeline's own settings.
    Style_SetValue(File(), Style_GetPermanent(File(), PermTimeline), Opt::Zoom, 33);
    ViewMgr_CloseItem(main->app);
    EXPECT_FALSE(ViewMgr_GetShownItem(File(), PermTimeline));
    EXPECT_EQ(Kept(), own + " Years:33:2");
    EXPECT_TRUE(asked.empty());
}

TEST_F(SavedViews, LowerFoldersReachThemByTheServices) {
    // View_Services() hands out a table that Main_StartServices changes. The copy is put back at
    // the end, so that later tests find it as it was.
    const ViewServices before = View_Services();
    Main_StartServices();
    AppState& app = *Main_GetAppState(main->app.main_window);
    const RecordNo book = Book_New(File(), u"Us");
    const BookItem item =
        ViewMgr_AddWindowItem(app, book, BookKind_FromView(Timeline, PermTimeline), u"Years");
    EXPECT_TRUE(View_Services().open_item(app, item));
    EXPECT_EQ(Shown(), "53 Years of 1");
    SetZoom(75);
    // Refused, because the zoom was changed and the answer is still Cancel. With Yes the next line
    // can leave the view.
    EXPECT_FALSE(View_Services().close_item(app));
    answer = IDYES;
    EXPECT_TRUE(View_Services().show_view(app, Tree));
    // With the book forgotten, its timeline is no longer a place to go back to: one step from the
    // tree leads past it to the family page.
    View_Services().forget_book(app, book);
    Do(Back);
    EXPECT_EQ(app.view_kind, FamilyPage);
    View_Services() = before;
}

TEST_F(SavedViews, NothingIsLostWhenTheProgramIsKilled) {
    SaveTimeline(50, "Kept");
    const std::string own = Kept().substr(0, Kept().find(' '));
    SetZoom(75);
    // Committed while the saved view is still lent. The copy must nevertheless open with
    // everything in its place: the timeline's own zoom in the permanent slot, 75 in the item and
    // nothing parked.
    Cache_Commit(File());
    SetZoom(90);  // not committed
    const std::string copy = path + ".killed";
    // Copied while the main window still has the file open, so the copy is what a killed program
    // would leave behind.
    std::filesystem::copy_file(path, copy, std::filesystem::copy_options::overwrite_existing);
    answer = IDOK;  // the file wasn't closed properly
    std::unique_ptr<FamilyFile> file = Db_Open(copy);
    EXPECT_EQ(Style_GetLentSlot(*file).parked, 0u);
    EXPECT_EQ(std::to_string(ZoomIn(*file, Style_GetPermanent(*file, PermTimeline))), own);
    const std::vector<BookItem> items = Book_GetItems(*file, Book_GetSavedViews(*file));
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(ZoomIn(*file, Book_GetItemStyle(*file, items[0])), 75u);
    Db_Close(file);
    std::filesystem::remove(copy);
}

TEST_F(SavedViews, BackAndForwardTellThemApart) {
    SaveTimeline(50, "One");
    Main_SetCurrent(main->app, 2, 0);
    Do(CloseView);  // refused: the person changed, and the answer is Cancel
    EXPECT_EQ(Shown(), "53 One of 2");
    // No gives up the change of person too, so the plain timeline comes up with person 1.
    answer = IDNO;
    // Holding the old record keeps it alive, so a new one can't get the same address and pass for
    // it in the comparison below.
    const std::shared_ptr before = main->view_record;
    Do(CloseView);
    EXPECT_EQ(Shown(), "53 of 1");
    EXPECT_NE(main->view_record, before) << "drawn as the saved view has it";
    Main_SetCurrent(main->app, 2, 0);
    SaveTimeline(60, "Two");
    Main_ShowView(*main, FamilyPage);
    // Three places of kind 53 lie behind the family page and differ only in item and person. Back
    // three times goes over "Two" and the plain timeline to "One"; Forward twice returns to "Two".
    std::string way;
    for (const int command : {Back, Back, Back, Forward, Forward}) {
        Do(command);
        way += Shown() + "; ";
    }
    EXPECT_EQ(way, "53 Two of 2; 53 of 2; 53 One of 1; 53 of 2; 53 Two of 2; ");
    Main_ShowView(*main, FamilyPage);
    // `answer` is still No here, so "Two" must remain in the list for the second attempt to click.
    // Once it is deleted, Back passes over its place to the plain timeline.
    Do(List, "click Two\nclick Delete\nclick Close");  // asked: No
    answer = IDYES;
    Do(List, "click Two\nclick Delete\nclick Close");
    Do(Back);
    EXPECT_EQ(Shown(), "53 of 2");
}

TEST_F(SavedViews, MovedBoxesAreKeptOrGivenUp) {
    const auto move_boxes = [this] {
        Main_ShowView(*main, Tree);
        // Nothing is dragged here: the bytes go straight into the style, and the chart's flag is
        // then brought into line with them.
        Style_SetBytes(File(), main->chart->style, Opt::MovedBoxes, Bytes(36));
        View_UpdateMovedFlag(*main->chart);
    };
    move_boxes();
    // Leaving is tried three times. Cancel stays, Yes followed by Esc at the name stays as well
    // with the boxes still moved, and only Yes followed by Save leaves.
    EXPECT_FALSE(Main_ShowView(*main, FamilyPage));
    answer = IDYES;
    Drive_Play("key Esc");  // the question for the name
    EXPECT_FALSE(Main_ShowView(*main, FamilyPage));
    EXPECT_TRUE(main->chart->boxes_moved);
    Drive_Play("click Save");
    EXPECT_TRUE(Main_ShowView(*main, FamilyPage));
    Drive_Finish();
    // The moved boxes went into the new saved view. The tree's own settings hold none, and Back
    // finds them where they were saved.
    EXPECT_EQ(Style_GetValue(File(), Style_GetPermanent(File(), PermAncestorTree), Opt::MovedBoxes), 0u);
    Do(Back);
    EXPECT_TRUE(ViewMgr_GetShownItem(main->app));
    EXPECT_TRUE(main->chart->boxes_moved);
}

TEST_F(SavedViews, WhoseFileCantBeChangedIsOnlyLookedAt) {
    SaveTimeline(50, "Anna");
    // Closed and opened again, so that the main window meets a file that is read-only from the
    // start.
    End();
    File_SetReadOnly(path, true);
    Start();
    // Questions asked up to here, while opening included, don't count.
    asked.clear();
    Do(List, "click Anna\nclick Open");
    EXPECT_EQ(Shown(), "53 Anna of 1");
    // Set directly and not with SetZoom, which would begin an undo action in a file that can't be
    // changed.
    Style_SetValue(File(), main->chart->style, Opt::Zoom, 75);
    EXPECT_FALSE(Main_ShowView(*main, FamilyPage));
    // Cancel stayed in the view; OK leaves it and drops the 75. That makes two questions, and
    // "Anna" still has 50.
    answer = IDOK;
    EXPECT_TRUE(Main_ShowView(*main, FamilyPage));
    EXPECT_EQ(asked.size(), 2u);
    EXPECT_EQ(Kept().substr(Kept().find(' ')), " Anna:50:1");
    // Given back before the fixture closes and removes the file.
    File_SetReadOnly(path, false);
}

TEST_F(SavedViews, ShowSomebodyElseWhenTheirPersonIsGone) {
    SaveTimeline(50, "Gone");
    Do(CloseView);
    Main_SetCurrent(main->app, 2, 0);
    Ind_Delete(File(), 1);
    Cache_Commit(File());
    EXPECT_EQ(Rec_NewInd(File(), SexFemale), 1u);  // a stranger gets the number
    Do(List, "click Gone\nclick Open");            // the answer is Cancel
    EXPECT_EQ(Shown(), "53 of 2");
    answer = IDOK;
    // OK leads on to a list, where the keys choose person 3 for the one who is gone. The stranger
    // who now has number 1 must not be taken for him.
    Do(List, "click Gone\nclick Open\nkey Down 2\nkey Enter");
    EXPECT_EQ(Shown(), "53 Gone of 3");
    EXPECT_EQ(asked.size(), 2u);
}

TEST_F(SavedViews, LeadBackToTheFamilyPageWhenNobodyTakesThePlaceOfWhoIsGone) {
    SaveTimeline(50, "Gone");
    const BookItem item = ViewMgr_GetShownItem(main->app);
    // The place names person 2, who still exists, while the item was saved of person 1, who is
    // deleted below. Back therefore reaches the item and has to ask about its person.
    main->history.Replace({Timeline, 2, 0, item, Book_GetItemStyle(File(), item)});  // as the index does
    Main_ShowView(*main, FamilyPage);
    Main_SetCurrent(main->app, 3, 0);
    Main_ShowView(*main, Tree);
    Ind_Delete(File(), 1);
    Cache_Commit(File());
    Do(Back);  // the answer is Cancel
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_EQ(Shown(), "2 of 2");
    // Cancel led to the family page of person 2; a further step back must not come upon the same
    // question.
    Do(Back);
    EXPECT_EQ(asked.size(), 1u) << "it isn't asked again and again";
}

TEST_F(SavedViews, WhoseTitleNamesSomebodyGoneAreRenamedIfTheUserLikes) {
    Ind_SetName(File(), 3, IND_NAME, Name_SetText(u"Nils"));
    const RecordNo book = Book_New(File(), u"Book");
    struct Case {
        std::u16string title;
        int answer;
        std::string expected;
    };
    // "Our tree" names nobody and stays even with Yes. "Ancestor Tree of Olaf" becomes "Ancestor
    // Tree of Nils" with Yes and stays with No.
    for (const Case& c :
         {Case{u"Our tree", IDYES, "Our tree"}, Case{u"Ancestor Tree of Olaf", IDNO, "Ancestor Tree of Olaf"},
          Case{u"Ancestor Tree of Olaf", IDYES, "Ancestor Tree of Nils"}}) {
        const RecordNo gone = Rec_NewInd(File(), SexMale);
        Main_SetCurrent(main->app, gone, 0);
        const BookItem item =
            ViewMgr_AddWindowItem(main->app, book, BookKind_FromView(Tree, PermAncestorTree), c.title);
        Main_SetCurrent(main->app, 3, 0);
        Ind_Delete(File(), gone);
        Cache_Commit(File());
        // Only a question with Yes and No gets the answer of the case. Others get OK, so that
        // somebody can be chosen in each round whether or not the title is to change.
        MsgBox_SetAnswer([&](const std::u16string&, unsigned style) {
            return (style & MB_YESNO) == MB_YESNO ? c.answer : IDOK;
        });
        Drive_Play("type Nils\nkey Enter");
        EXPECT_TRUE(ViewMgr_CheckItemPerson(*main, item));
        Drive_Finish();
        EXPECT_EQ(ToUtf8(Book_GetItemTitle(File(), item)), c.expected);
    }
}

TEST_F(SavedViews, NoMoreThanFitIn) {
    SaveTimeline(50, "Last");
    const BookItem item = ViewMgr_GetShownItem(main->app);
    // Fills the book until Book_InsertItem returns an empty item; the loop needs no body.
    while (Book_InsertItem(File(), item.book, Book_GetItemKind(File(), item))) {
    }
    // No steps are played, since the full book must be reported before a name is asked for. The
    // view that was shown stays.
    Do(SaveAs);
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_EQ(Book_GetItemCount(File(), item.book), BookMaxItems);
    EXPECT_EQ(Shown(), "53 Last of 1");
}

TEST_F(SavedViews, TheListCopiesDeletesAndTakesBack) {
    SaveTimeline(50, "Anna");
    answer = IDYES;
    // The first copy is saved and deleted, the second is saved and then lost, because Esc takes
    // back what was done in the list. One item is left.
    Do(List,
       "click Copy\nexpect #1005 = Copy of Anna\nclick Save\nexpect \"Copy of Anna\"\nclick Delete\n"
       "click Anna\nclick Copy\nclick Save\nexpect \"Copy of Anna\"\nkey Esc");
    EXPECT_EQ(Book_GetItemCount(File(), Book_GetSavedViews(File())), 1u);
    asked.clear();
    // Deleting "Anna" fails because she is shown. "ANNA" is refused as the same name in other
    // letters, and typing 2 after it gives "ANNA2". Close, unlike Esc, keeps the changes.
    Do(List,
       "click Anna\nclick Delete\nclick Copy\nchoose #1005 Anna\ntype ANNA\nclick Save\ntype 2\nclick "
       "Save\nclick Close");
    EXPECT_EQ(asked.size(), 3u);  // delete it? It is shown; the name is taken
    EXPECT_EQ(Kept().substr(Kept().find(' ')), " Anna:50:1 ANNA2:50:1");
    EXPECT_EQ(Shown(), "53 Anna of 1");
}

TEST_F(SavedViews, ADoubleClickOpensOneAndHelpDoesNot) {
    SaveTimeline(50, "Anna");
    SaveTimeline(60, "Berg");
    Main_ShowView(*main, FamilyPage);
    // Selecting a line and asking for help opens nothing, so the family page, kind 2, is still
    // there.
    Do(List, "click Anna\nclick Help\nexpect Copy\nclick Close");
    EXPECT_EQ(Shown(), "2 of 1");
    Do(List, "double Anna\nkey Esc");
    EXPECT_EQ(Shown(), "53 Anna of 1");
}

TEST_F(SavedViews, WhoseDeletionIsTakenBackAreStillPlacesToGoBackTo) {
    SaveTimeline(50, "Anna");
    SaveTimeline(60, "Berg");
    Main_ShowView(*main, FamilyPage);
    answer = IDYES;
    // Anna is gone from the list until Esc takes the deletion back. Her place must survive that,
    // so the second step back reaches her behind Berg.
    Do(List, "click Anna\nclick Delete\nexpect not Anna\nkey Esc");
    Do(Back);
    EXPECT_EQ(Shown(), "53 Berg of 1");
    Do(Back);
    EXPECT_EQ(Shown(), "53 Anna of 1");
}

TEST_F(SavedViews, BackLeadsToWhomTheIndexLeft) {
    const ViewServices before = View_Services();
    Main_StartServices();
    std::string way;
    // Each visit to the index goes one person down, from 1 to 2 to 3. All places are family pages
    // and differ only in the person, so Back leads over 2 to 1 and Forward to 2 again.
    for (const int command : {CommandIndex + 0, CommandIndex + 0, Back, Back, Forward}) {
        Do(command, command == CommandIndex ? "key Down\nkey Enter" : "");
        way += Shown() + "; ";
    }
    EXPECT_EQ(way, "2 of 2; 2 of 3; 2 of 2; 2 of 1; 2 of 2; ");
    View_Services() = before;
}

// The tree of somebody else has no room for them: whoever would rather keep them stays.
TEST_F(SavedViews, MovedBoxesKeepTheIndexFromShowingSomebodyElse) {
    Main_ShowView(*main, Tree);
    Style_SetBytes(File(), main->chart->style, Opt::MovedBoxes, Bytes(36));
    View_UpdateMovedFlag(*main->chart);
    Do(CommandIndex, "key Enter");  // the same person
    EXPECT_TRUE(asked.empty());
    // Cancel has to come first: it keeps person 1 and the moved boxes, so there is still something
    // to ask about when No gives them up and shows person 2.
    for (const auto& [says, shown] : {std::pair(IDCANCEL, "3 of 1"), std::pair(IDNO, "3 of 2")}) {
        answer = says;
        Do(CommandIndex, "key Down\nkey Enter");
        EXPECT_EQ(Shown(), shown);
        EXPECT_EQ(main->chart->boxes_moved, says == IDCANCEL);
    }
    EXPECT_EQ(asked.size(), 2u);
}

TEST_F(SavedViews, MovedBoxesStayWithTheirPerson) {
    Main_ShowView(*main, Tree);
    Style_SetBytes(File(), main->chart->style, Opt::MovedBoxes, Bytes(36));
    View_UpdateMovedFlag(*main->chart);
    answer = IDYES;
    // Yes and Save store the boxes on the way to somebody else. The new item must belong to person
    // 1, whose tree it was, and not to whoever is current afterwards.
    Do(CommandIndex, "key Down\nclick \"Go to Family Page\"\nclick Save");
    EXPECT_NE(main->app.individual, 1u);
    EXPECT_EQ(Book_GetItemPerson(File(), Book_GetItems(File(), Book_GetSavedViews(File())).at(0)).individual,
              1u);
}

TEST_F(SavedViews, WhatIsUndoneInAChartCanBeRedone) {
    Main_ShowView(*main, Tree);
    View_SetZoom(*main->chart, 50);
    // The same command does both: the first time it takes the zoom of 50 back, the second time it
    // brings it again.
    Do(CommandUndo);
    EXPECT_NE(main->chart->zoom_level, 50);
    Do(CommandUndo);
    EXPECT_EQ(main->chart->zoom_level, 50);
}

}  // namespace
