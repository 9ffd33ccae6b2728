// What others ask of the main window by message.

#include "model/people/attachment_list.h"
#include "shell/commands/test_commands.h"
#include "shell/shell_test.h"
#include "storage/file/test_hook.h"
#include "storage/objects/object_store.h"
#include "storage/styles/view_type.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"

namespace {

TEST_F(ShellTest, DeletingAnObjectDeletesAllWhoShareIt) {
    Open(MakeFile());
    FamilyFile& file = *main.app.file;
    RecordNo first = 0;
    for (int i = 0; i < 3; ++i) {
        // The first picture gets the stored object and the next two join its ring, so three
        // attachments of three people lead to one object.
        const RecordNo person = Rec_NewInd(file, SexMale), picture = Attch_Create(file, person);
        Attch_SetIndOwner(file, picture, person);
        if (first)
            Attch_JoinObjectRing(file, picture, first);
        else
            Attch_SetObj(file, picture, ObjStore_NewFileId(file, ObjKind::Storage));
        Rec_SetAttch(file, IndRef(person), 10, picture);
        if (!first) first = picture;
    }
    TestPage::log.clear();
    // Both messages are posted before anything runs, so the second still carries a record number
    // whose record the first has deleted by then.
    for (int i = 0; i < 2; ++i)
        Window_PostMessage(main.app.main_window, MAIN_DELETE_OBJECT, AsParam(&file), first);
    Run();
    for (const RecordNo person : {2, 3, 4}) EXPECT_EQ(Rec_GetScrapbookCount(file, IndRef(person)), 0);
    // Compares only the message number of an entry. Two messages were posted, yet three entries
    // are due, as many as there were attachments sharing the object.
    EXPECT_EQ(std::ranges::count(TestPage::log, MAIN_DELETE_OBJECT, &std::pair<unsigned, WParam>::first), 3);
    EXPECT_TRUE(boxes.empty()) << "the second message finds nothing";
}

// What the view changes while it rebuilds still belongs to the one step of undo.
TEST_F(ShellTest, TheHoldEndsAfterTheRebuild) {
    Open(MakeFile());
    Cache_SetHold(*main.app.file, true);
    // Posted, so it waits in the queue until Run, while the next message is sent and overtakes it.
    // The hold has to outlast that one, for the rebuild is still to come.
    Window_PostMessage(main.app.view, VIEW_REBUILD);
    Window_SendMessage(main.app.main_window, MAIN_REBUILD_DONE);
    EXPECT_TRUE(Cache_IsHeld(*main.app.file));
    Run();
    EXPECT_FALSE(Cache_IsHeld(*main.app.file));
}

// Over the grey beside a narrow page the main window gets it.
TEST_F(ShellTest, TheWheelScrollsAChartFromAnywhere) {
    // Static, because the window procedure below captures nothing and still has to reach it; hence
    // it is emptied first.
    static std::vector<int> turned;
    turned.clear();
    ViewKind_SetMaker(
        {AncestorTree},
        {.record =
             [](int type, AppState& workspace) {
                 auto view = std::make_unique<ViewState>();
                 View_InitState(*view, type, &workspace);
                 return view;
             },
         .create =
             [](ViewState& view) {
                 return View_CreateWindow(
                     view, [](Window window, unsigned message, WParam wParam, LParam lParam) -> LResult {
                         if (message != WM_MOUSEWHEEL && message != WM_MOUSEHWHEEL)
                             return View_DefWndProc(window, message, wParam, lParam);
                         // The high word carries the turn as a signed number: without the cast,
                         // -120 would come out as 65416.
                         return turned.push_back(static_cast<std::int16_t>(HiWord(wParam))), 0;
                     });
             }});
    Open(MakeFile());
    for (const int kind : {FamilyPage, AncestorTree}) {
        Main_ShowView(main, kind);
        Window_SendMessage(main.app.main_window, WM_MOUSEWHEEL, MakeLong(0, -120));
        Window_SendMessage(main.app.main_window, WM_MOUSEHWHEEL, MakeLong(0, 60));
        // Only the tree has the window made above, so the family page leaves the list empty. It
        // has to come first, because the list isn't emptied between the two kinds.
        EXPECT_EQ(turned, kind == FamilyPage ? std::vector<int>() : (std::vector{-120, 60}));
    }
}

TEST_F(ShellTest, TipsOfTheStatusBar) {
    Open(MakeFile());
    const Rect bar = Window_Rect(main.app.status_bar);
    for (const auto& [kind, text] :
         {std::pair{FamilyPage, 191}, {ScrapbookView, 1091}, {NotesPage, 1491}, {MapView, 0}}) {
        Main_ShowView(main, kind);
        BubbleQuery query{.point = {bar.left + 40, (bar.top + bar.bottom) / 2}};
        // The answer is compared with a truth value, so it has to be exactly 1 where there is a
        // tip and 0 on the map, where the text stays 0 too.
        EXPECT_EQ(Window_SendMessage(main.app.main_window, VIEW_BUBBLE_HELP, 0, AsParam(&query)), text != 0);
        EXPECT_EQ(query.text, text);
    }
}

TEST_F(ShellTest, TestHookFillsTheTable) {
    Open(MakeFile());
    const auto send = [&](int command, LParam value) {
        Window_SendMessage(main.app.main_window, WM_COMMAND, command, value);
    };
    const auto can_add = [&] { return Error_Try([&] { Rec_NewInd(*main.app.file, SexMale); }); };
    send(TestReset, AsParam(main.app.view));
    send(TestSetEvent, TestTableFull);
    // Armed with 2, the second addition fails, and the ones before and after it succeed.
    send(TestArm, 2);
    EXPECT_TRUE(can_add());
    EXPECT_FALSE(can_add());
    EXPECT_TRUE(can_add());
    std::string told;
    // The reports went to the view, which was named in the reset. Nothing has emptied its queue
    // since, so 1, 2 and 3 are still waiting there in order.
    for (Message message; Message_Peek(message, main.app.view);)
        if (message.message == WM_COMMAND && message.wParam == TestReport)
            told += std::to_string(message.lParam);
    EXPECT_EQ(told, "123");

    send(TestReset, 0);
    send(TestArm, 0);  // the first
    EXPECT_FALSE(can_add());
    send(TestReset, 0);
}

}  // namespace
