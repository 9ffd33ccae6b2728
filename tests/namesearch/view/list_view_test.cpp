// Keys and clicks in the lists of the research journal and of a name search's matches.

#include "namesearch/view/list_view.h"

#include "boxes/boxes_startup.h"
#include "driver/drive.h"
#include "namesearch/report_test.h"
#include "namesearch/rows/journal_list.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/view_type.h"
#include "tables/tables_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct ListView : ReportTest {
    ListView() {
        Viewkit_Startup();
        Boxes_Startup();
        Tables_Startup();
        NsView_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) { return told = ToUtf8(text), IDOK; });
    }
    ~ListView() override { MsgBox_SetAnswer(nullptr); }

    void Play(int type, const std::string& steps) {
        main.owner.file = std::move(file);
        const std::unique_ptr<ViewState> view = ViewKind_Register(type, main.owner, false);
        ViewKind_Create(*view);
        Drive_Play(steps);
        Drive_Finish();
        Window_Destroy(view->window);
        file = std::move(main.owner.file);
    }
    // The items that are done; all are open again afterwards.
    std::string Done() {
        std::string done;
        for (const TodoItem& item : NsJournal_List(*file, {}))
            if (item.done) {
                done += ToUtf8(item.text);
                NsJournal_SetDone(*file, item.index, false);
            }
        return done;
    }

    MainWindow main;
    std::string told;
};

TEST_F(ListView, KeysSelectFromRowToRow) {
    for (const char16_t* text : {u"a", u"b", u"c"}) NsJournal_Store(*file, {0, text, u"", DateEmpty, 5});
    Play(ResearchJournal, "key Esc");
    for (const TodoItem& item : NsJournal_List(*file, {}))
        if (item.text.size() > 1) NsJournal_Delete(*file, item.index);
    const std::pair<const char*, const char*> cases[] = {
        {"key Space", ""},
        {"key Down\nkey Space", "a"},
        {"key Up\nkey Space", "c"},
        {"key Home\nkey Down\nkey Space", "b"},
        {"key End\nkey Down\nkey Space", "c"},
        {"key End\nkey Up\nkey Space", "b"},
        {"key Home\nkey Up\nkey Space", "a"},
        {"click b\nkey Space", "b"},
        {"click b\nkey Space\nkey Space", ""},
        {"click b\nkey Ctrl+Down\nkey Space", "b"},
    };
    for (const auto& [steps, done] : cases) {
        Play(ResearchJournal, steps);
        EXPECT_EQ(Done(), done) << steps;
    }
}

TEST_F(ListView, AMatchIsOpenedMarkedDoneAndOrdered) {
    const RecordNo john = Person(u"John Miller"), mary = Person(u"Mary Stone", SexFemale);
    Family(john, mary);
    Add(john, Census, kFive, 7, {"Jno.", "Miller"});
    Add(mary, Land, kFive, 0, {"Maria", "Stone"});
    Add(john, Online, kFour, 0, {"Johann", "Miller"});
    found.FinishSearch(NsByDiscs, 60, 2, 2);
    found.Save(*file);
    std::uint32_t ordered = 0;
    View_Services().order_disc = [&](Window, std::uint32_t disc) { ordered = disc; };

    const struct {
        const char *steps, *census, *land;  // and the marks that the two matches have then
    } cases[] = {
        {"click \"Source 50\"\nkey Space", " done", ""},
        {"click \"Source 50\"\nkey Space", "", ""},
        {"right \"Source 30\"\nclick Mark", "", " marked"},
        {"right \"Source 30\"\nclick Done", "", " done marked"},
        {"right \"Source 30\"\nclick Mark", "", " done"},
        {"right \"The online service\"\nlooks match_menu_online\nkey Esc", "", " done"},
        {"right \"Matches online\"\nlooks match_menu_heading\nkey Esc", "", " done"},
        {"expect not Jno.\nclick \"Source 50\"\nkey Right\nexpect Jno. Miller\nkey Left\nexpect not Jno.", "",
         " done"},
        // What was open stays open while he is elsewhere.
        {"double \"Source 50\"\nexpect Jno. Miller", "", " done"},
        {"expect Jno. Miller\nclick \"Jno. Miller\"\nkey Left\nexpect not Jno.", "", " done"},
    };
    for (const auto& each : cases) {
        Play(KinseekerReport, each.steps);
        EXPECT_EQ(Hits(NsFile::Load(*file)), (Lines{std::string("1 50:7 14") + each.census, "1 1001:0 13",
                                                    std::string("2 30:0 14") + each.land}))
            << each.steps;
    }
    Play(KinseekerReport, "right \"Source 30\"\nclick Order This Disc");
    EXPECT_EQ(ordered, 30u);
    View_Services().order_disc = {};
}

}  // namespace
