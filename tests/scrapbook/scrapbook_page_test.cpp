// The scrapbook on the screen, as its user meets it: what keys, clicks, menus and drops do.

#include "boxes/boxes_startup.h"
#include "driver/drive.h"
#include "model/fields/field_text.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/picture_test.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "scrapbook/page/scrapbook_state.h"
#include "scrapbook/printed/print_layout.h"
#include "scrapbook/scrapbook_startup.h"
#include "search/include/people_choice.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

namespace {

// A fixture that plays the main window around one scrapbook page. The file has one holder at a
// time: Open moves it from the fixture into main.owner and Close moves it back. Tests therefore
// fill *file before Open, and reach the data through main.owner or State() while the page is open.
class ScrapbookPage : public PictureTest {
  protected:
    ScrapbookPage() {
        Viewkit_Startup(), Boxes_Startup(), Scrapbook_Startup();
        ViewControls_Register(), FastField_RegisterClasses();
        // Message boxes end here instead of on the screen: the text is kept in told and the
        // current answer goes back, so no test waits for a person. As answer is read at the moment
        // of the question, a test can change it between two keys.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            told.push_back(ToUtf8(text));
            return answer;
        });
    }
    // The handler holds a pointer to this fixture, so it has to be gone before the fixture is.
    ~ScrapbookPage() override { MsgBox_SetAnswer(nullptr); }
    void TearDown() override {
        // This comes first so that the file is back in the fixture when the base class tears down.
        Close();
        PictureTest::TearDown();
    }

    void Open() {
        main.owner.file = std::move(file);
        main.owner.view_kind = ScrapbookView;
        // Anna is only the default: a person set by the test, or left current by an earlier visit
        // to the page, stays.
        if (!main.owner.individual) main.owner.individual = anna;
        page = ViewKind_GetMaker(ScrapbookView)->page(ScrapbookView, main.owner);
    }
    void Close() {
        // With no file in main.owner there is nothing to close: the page was never opened, or the
        // test has already taken the file back. That lets TearDown call this after any test.
        if (!main.owner.file) return;
        // The window goes while main.owner still has the file, so whatever it does on its way out
        // finds the file in place.
        Window_Destroy(page.window);
        file = std::move(main.owner.file);
    }
    // The cast is unchecked, so this needs a page that Open has made.
    const ScrapState& State() const { return *static_cast<const ScrapState*>(page.record.get()); }
    void Do(int command) { Window_SendMessage(page.window, WM_COMMAND, command); }
    void Press(int key) { Window_SendMessage(page.window, WM_KEYDOWN, key); }
    void Click(Point at, unsigned message = WM_LBUTTONDOWN) {
        Window_SendMessage(page.window, message, 0, MakeLong(at.x, at.y));
    }
    Point MiddleOf(int cell) const {
        const Rect place = State().grid.PlaceOf(cell);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    // The captions in their order; the selected one stands in brackets.
    std::string Shown() const {
        std::string shown;
        // One step beyond the items, because the free cell after the last one is shown too. At
        // gives 0 there, so an empty scrapbook reads "[free]". A selected caption has no space
        // after it, hence "Mill [Ship]Farm free ".
        for (int cell = 0; cell <= State().Count(); ++cell) {
            const RecordNo item = State().At(cell);
            const std::string caption =
                item ? ToUtf8(Attch_GetText(State().file(), item, ATTCH_CAPTION)) : "free";
            shown += cell == State().selected ? "[" + caption + "]" : caption + " ";
        }
        return shown;
    }
    // Works on *file, so it must be called while no page is open.
    void AddCaptions(std::initializer_list<std::u16string_view> captions) {
        for (const std::u16string_view caption : captions) Own(Obj_NewCaptionedAttch(*file, caption));
    }

    MainWindow main;
    ViewPage page;
    std::vector<std::string> told;
    int answer = IDYES;
};

TEST_F(ScrapbookPage, DeletingAsksAndUndoTakesItBack) {
    AddCaptions({u"Mill", u"Ship", u"Farm"});
    Open();
    Press(VK_HOME);
    Click(MiddleOf(1));
    EXPECT_EQ(Shown(), "Mill [Ship]Farm free ");
    // A refused question is still noted in told. That is why two equal texts are expected below:
    // one for this Delete and one for the Backspace that is agreed to.
    answer = IDNO;
    Press(VK_DELETE);
    EXPECT_EQ(Shown(), "Mill [Ship]Farm free ");
    answer = IDYES;
    Press(VK_BACK);
    EXPECT_EQ(Shown(), "Mill [Farm]free ");
    EXPECT_EQ(told, std::vector<std::string>(2, "Do you want to delete this from the scrapbook?"));
    // Undo puts the item back in its old cell, 1, and selects it, rather than adding it at the
    // end.
    Do(CommandUndo);
    EXPECT_EQ(Shown(), "Mill [Ship]Farm free ");
    // End stops at the last item, so it takes a Tab more to stand on the free cell.
    Press(VK_END);
    Press(VK_TAB);
    Press(VK_DELETE);
    EXPECT_EQ(Shown(), "Mill Ship Farm [free]") << "there is nothing to delete";
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(ScrapbookPage, CuttingAndPastingMovesWithoutAQuestionAndCopyingLeavesIt) {
    AddCaptions({u"Mill", u"Ship", u"Farm"});
    Open();
    Press(VK_HOME);
    Do(CommandCut);
    EXPECT_EQ(Shown(), "[Ship]Farm free ");
    // The selection is now on Farm, in cell 1. Pasting puts Mill before the selected item and
    // selects it, so Farm moves on to cell 2.
    Press(VK_RIGHT);
    Do(CommandPaste);
    EXPECT_EQ(Shown(), "Ship [Mill]Farm free ");
    Do(CommandCopy);
    Press(VK_HOME);
    Do(CommandPaste);
    EXPECT_EQ(Shown(), "[Mill]Ship Mill Farm free ");
    EXPECT_TRUE(told.empty());
    // An empty clipboard changes nothing, but it is the first thing in this test that the user is
    // told about.
    Clipboard_Offer({});
    Do(CommandPaste);
    EXPECT_EQ(Shown(), "[Mill]Ship Mill Farm free ");
    EXPECT_EQ(told.size(), 1u);
}

TEST_F(ScrapbookPage, MoreAboutTheFreeCellMakesACaptionThere) {
    AddCaptions({u"Mill"});
    Open();
    Press(VK_END);
    Press(VK_TAB);
    // The script is set up before the command, because it has to be ready when the dialog opens.
    Drive_Play("type The ship\nclick OK");
    Do(CommandMoreAboutObject);
    Drive_Finish();
    EXPECT_EQ(Shown(), "Mill [The ship]free ");
    const Rect button = ScrapCell_Button(State().grid.PlaceOf(0));
    main.commands.clear();
    // Three pixels inside its corner, the point belongs to the button and not just to the cell.
    // Such a click does two things: it selects cell 0 and sends the main window a command, which
    // is looked for after the waiting messages are served.
    Click({button.left + 3, button.top + 3});
    ServeMessages();
    EXPECT_EQ(main.commands, std::vector<int>{CommandMoreAboutObject});
    EXPECT_EQ(Shown(), "[Mill]The ship free ");
}

TEST_F(ScrapbookPage, TurnsItsPagesByKeysAndButtonsAndOpensWhereItWasLeft) {
    // Twenty items and the free cell make 21 cells. Only their number matters, so they share a
    // caption.
    for (int i = 0; i < 20; ++i) AddCaptions({u"x"});
    Open();
    const int size = State().grid.PageSize();
    const Window next = Window_Item(page.window, ScrapNextPage),
                 previous = Window_Item(page.window, ScrapPreviousPage);
    EXPECT_TRUE(Window_IsEnabled(next));
    EXPECT_FALSE(Window_IsEnabled(previous));
    Do(ScrapNextPage);
    EXPECT_EQ(State().First(), size);
    EXPECT_TRUE(Window_IsEnabled(previous));
    while (Window_IsEnabled(next)) Press(VK_NEXT);
    // The last page is the one with the free cell, number 20. With 12 cells to a page it begins at
    // 20 / 12 * 12 = 12, with 6 at 18.
    EXPECT_EQ(State().First(), 20 / size * size);
    const int last = State().selected;
    Close();
    Open();
    EXPECT_EQ(State().selected, last);
    Do(ScrapPreviousPage);
    // Turning a page keeps the place on it, so the selection moves by exactly one page size.
    EXPECT_EQ(State().selected, last - size);
}

TEST_F(ScrapbookPage, ATipTellsTheButtonFromItsPlaceAndStandsBesideIt) {
    Open();
    const Rect place = State().grid.PlaceOf(0), button = ScrapCell_Button(place);
    // The question is put in screen coordinates and the place comes back in them too, so both are
    // converted to compare with the grid's own rectangles.
    const auto ask = [&](Point at) {
        BubbleQuery query{.point = Window_ToScreen(page.window, at)};
        Window_SendMessage(page.window, VIEW_BUBBLE_HELP, 0, AsParam(&query));
        return std::pair(query.text, Window_MapRect(nullptr, page.window, query.place));
    };
    constexpr int tip_button = 1000, tip_place = 1001;
    EXPECT_EQ(ask({(button.left + button.right) / 2, (button.top + button.bottom) / 2}),
              std::pair(tip_button, button));
    EXPECT_EQ(ask(MiddleOf(0)), std::pair(tip_place, place));
    // This point lies in the margin before the first cell, where no tip is given.
    EXPECT_EQ(ask({1, 1}).first, 0);
}

TEST_F(ScrapbookPage, ShowsThePersonOrTheMarriageThatIsWanted) {
    const RecordNo otto = Rec_NewInd(*file, SexMale), marriage = Rec_NewMrg(*file);
    Ind_SetName(*file, anna, IND_NAME, Name_SetText(u"Anna Berg"));
    Ind_SetName(*file, otto, IND_NAME, Name_SetText(u"Otto Dahl"));
    Rec_AddMarriage(*file, anna, marriage, false);
    Rec_AddMarriage(*file, otto, marriage, true);
    const RecordNo wedding = Obj_NewCaptionedAttch(*file, u"Wedding");
    // The wedding belongs to the marriage and Mill to Anna herself, so the captions tell which of
    // the two scrapbooks is on the page.
    Scrap_InsertAt(*file, MrgRef(marriage), 0, {wedding});
    AddCaptions({u"Mill"});
    main.owner.marriage = marriage;
    Open();
    EXPECT_EQ(Scrap_GetTitle(State()), u"Scrapbook of Anna Berg");
    Do(CommandMarriageScrapbook);
    EXPECT_EQ(Shown(), "[Wedding]free ");
    EXPECT_EQ(Scrap_GetTitle(State()), u"Marriage of Otto Dahl and Anna Berg");
    EXPECT_TRUE(Window_SendMessage(page.window, VIEW_SHOWS_FAMILY));
    Do(CommandScrapbook);
    EXPECT_EQ(Shown(), "[Mill]free ");
    // Otto has nothing of his own. The wedding picture doesn't show here, though he is in that
    // marriage.
    Window_SendMessage(page.window, VIEW_GO_TO_INDIVIDUAL, 0, otto);
    EXPECT_EQ(Shown(), "[free]");
    Window_SendMessage(page.window, VIEW_GO_TO_WIFE, 0, marriage);
    EXPECT_EQ(main.owner.individual, anna);
}

TEST_F(ScrapbookPage, EachSettingIsSeenOnPaper) {
    AddCaptions({u"Mill", u"Ship"});
    for (const auto& [color, caption] : {std::pair(kRed, u"Farm"), {kBlue, u"Barn"}}) {
        const RecordNo picture = Add(color);
        Attch_SetText(*file, picture, ATTCH_CAPTION, caption);
        Attch_SetText(*file, picture, ATTCH_CATEGORY, caption);
    }
    const int index = View_StyleIndexOfType(ScrapbookTable);
    // Taken once, before the loop replaces the permanent style, so that each variant starts from
    // the same settings and not from those of the variant before.
    const RecordNo own = Style_GetPermanent(*file, index);
    main.owner.individual = anna;
    // Kept outside the function below, which returns a reference to it that must stay good while
    // the paper is drawn.
    std::unique_ptr<ViewState> printed;
    const auto close = [&] {
        if (!printed) return;
        Window_Destroy(printed->window);
        file = std::move(main.owner.file);
    };
    const std::string paper = PaperOf(
        {{"as in a new file", {}},
         {"second layout", {{Opt::ScrapLayout, 1}}},
         {"third layout", {{Opt::ScrapLayout, 2}}},
         {"numbers and kinds", {{Opt::Field | 1, ATTCH_SCRAPBOOK_NUM}, {Opt::Field | 2, ATTCH_OBJ_TYPE}}},
         {"the title on every page", {{Opt::ScrapLayout, 2}, {Opt::TitleOnEveryPage, 1}}}},
        [&](const VariantSettings& settings) -> ViewState& {
            // The previous view has to give the file back first, since the lines below write the
            // new style through *file.
            close();
            const RecordNo style = VariantStyle(*file, own, settings);
            // The layout is stored as cells in the style, so this follows the choice of layout and
            // precedes the making of the view.
            ScrapFmt_StoreLayout(*file, style);
            Style_SetPermanent(*file, index, style);
            main.owner.file = std::move(file);
            printed = ViewKind_Register(ScrapbookTable, main.owner, true);
            ViewKind_Create(*printed);
            return *printed;
        });
    close();
    ExpectAsKept("scrapbook_settings", paper);
}

TEST_F(ScrapbookPage, PrintsNoSheetForAnEmptyOneAndSaysSo) {
    const std::string pdf = File_TempFile("scrapbooks.pdf"), info = File_TempFile("pages.txt");
    const RecordNo otto = Rec_NewInd(*file, SexMale);
    AddCaptions({u"Mill"});
    Style_SetValue(*file, Style_GetPermanent(*file, View_StyleIndexOfType(ScrapbookTable)), Opt::Field | 1,
                   ATTCH_CAPTION);
    Open();
    const struct {
        std::vector<RecordNo> people;
        std::vector<std::string> told;
    } cases[] = {{{otto, anna}, {"Some scrapbooks are empty, and were not printed."}}, {{anna}, {}}};
    // Both cases must give a single page: Otto's empty scrapbook adds a message but no sheet, and
    // Anna alone brings no message.
    for (const auto& c : cases) {
        told.clear();
        View_Services().choose_batch = [&](ViewState&) {
            Group_SetMembers(*main.owner.file, GroupCommon, c.people);
            return true;
        };
        Drive_Play("click #1\nfile " + pdf);
        Do(CommandBatchPrint);
        Drive_Finish();
        EXPECT_EQ(told, c.told);
        // Needs the pdfinfo tool on the machine. A failure ends the test here, as the page count
        // below would have nothing to read.
        ASSERT_EQ(std::system(("pdfinfo " + pdf + " > " + info).c_str()), 0);
        EXPECT_NE(File_ReadAll(info).value_or("").find("Pages:           1\n"), std::string::npos);
        // Removed each time, so that the second case can't pass on the first one's pages.
        File_Delete(pdf);
    }
    // The function refers to the loop's variables, so it must not outlast them.
    View_Services().choose_batch = {};
    File_Delete(info);
}

TEST_F(ScrapbookPage, OnPaperAnEmptyOneTellsWhereToAddPictures) {
    const RecordNo otto = Rec_NewInd(*file, SexMale);
    AddCaptions({u"Mill"});
    Open();
    const std::unique_ptr<ViewState> printed = ViewKind_Register(ScrapbookTable, main.owner, false);
    ViewKind_Create(*printed);
    // One view is led from empty to filled and back, which shows that both marks are set anew each
    // time and not only switched on.
    for (const RecordNo person : {otto, anna, otto}) {
        Main_SetCurrent(main.owner, person, 0);
        Window_SendMessage(printed->window, VIEW_CURRENT_CHANGED);
        EXPECT_EQ(printed->empty, person == otto);
        EXPECT_EQ(printed->bare_text != 0, person == otto);
    }
    Window_Destroy(printed->window);
}

TEST_F(ScrapbookPage, NothingChangesInAFileFromADisc) {
    AddCaptions({u"Mill", u"Ship"});
    // Set before the page is made. As the answer to any question would be yes, an empty told shows
    // that the user isn't even asked.
    main.owner.archive_mode = true;
    Open();
    for (const int command :
         {CommandDelete, CommandCut, CommandPaste, CommandUndo, CommandSort, CommandInsertObject})
        Do(command);
    EXPECT_EQ(Shown(), "[Mill]Ship free ");
    EXPECT_TRUE(told.empty());
}

}  // namespace
