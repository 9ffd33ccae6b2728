// What the research journal and the report list: each answer in their dialogs, and what is kept of it.

#include "namesearch/view/option_dialogs.h"

#include "driver/drive.h"
#include "namesearch/namesearch_commands.h"
#include "namesearch/report_test.h"
#include "namesearch/rows/display_options.h"
#include "namesearch/rows/journal_list.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/include/people_choice.h"
#include "search/include/scope_dialogs.h"
#include "storage/styles/view_type.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Keeps the file with the main window for the whole test, because the dialogs reach it through the
// owner of their view. The tests therefore use main.owner.file, as file itself is empty until the
// destructor.
struct ListOptions : ReportTest {
    ListOptions() {
        Viewkit_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) { return told = ToUtf8(text), IDOK; });
        Person(u"Zed Young");
        Person(u"Amy Adams");
        for (const char16_t* category : {u"Church", u"Court"})
            NsJournal_Store(*file, {0, u"Write", category, DateEmpty, 1});
        found.Save(*file);
        main.owner.file = std::move(file);
    }
    ~ListOptions() override {
        MsgBox_SetAnswer(nullptr);
        Vkw_RegisterVersion(0);
        // Given back here because the destructor of ReportTest runs after this one.
        file = std::move(main.owner.file);
    }

    // Plays the steps in the dialog of a view whose style is as new, and answers what the view shows then.
    std::string Chosen(bool (*dialog)(ViewState&), int type, const std::string& steps) {
        FamilyFile& db = *main.owner.file;
        // The dialogs need no view on the screen, just its owner, type and style, so these are
        // filled in by hand.
        ViewState view;
        view.owner = &main.owner;
        view.window = main.owner.main_window;
        view.type = type;
        view.style_index = type == KinseekerReport ? PermKinseekerReport : PermResearchJournal;
        view.style = Style_GetPermanent(db, view.style_index);
        told.clear();
        // The steps are given before the dialog opens, since the call returns only when it is
        // closed.
        Drive_Play(steps);
        const bool changed = dialog(view);
        Drive_Finish();

        // Loaded anew from the style, so the answer tells what was kept and not what the dialog
        // showed. A dialog that was given up gets "as before" in front, with the options that
        // still hold.
        const NsOptions options = NsOptions_Load(db, view.style);
        std::string text = changed ? "" : "as before: ";
        text += options.show_done && options.show_not_done ? "all" : options.show_done ? "done" : "not done";
        if (options.all_stars) text += ", all stars";
        // The people are there only while the list is limited to them, and likewise the sources
        // and categories below. Without a limit nothing is added to the text.
        if (options.people)
            for (const RecordNo n : Group_ListMembers(db, *options.people))
                text += ", " + ToUtf8(Rec_GetFieldText(db, IndRef(n), IND_NAME));
        if (options.source_ids)
            for (const int id : *options.source_ids) text += ", source " + std::to_string(id);
        if (options.categories)
            for (const std::u16string& category : *options.categories) text += ", " + ToUtf8(category);
        text += "; by";
        // The journal and the report each have their own order in the options, so the type decides
        // which one is told.
        for (const int code :
             NsSort_Codes(type == KinseekerReport ? options.report_sort : options.journal_sort))
            text += " " + std::to_string(code);
        return text;
    }

    MainWindow main;
    std::string told;
};

// Each dialog begins with what the last one has left.
TEST_F(ListOptions, WhichMatchesAreListed) {
    // Choices stay in the file from case to case, so the order counts. Button 1012 turns all stars
    // on in the second case and off in the third. In the last one the emptied selection is
    // refused, so both dialogs must still be cancelled and source 40 remains.
    const std::pair<const char*, const char*> cases[] = {
        {"click Not Done\nclick Cancel", "as before: all; by 3 6"},
        {"click #1001\nclick #1012\nclick OK", "done, all stars; by 3 6"},
        {"expect #1001\nclick #1002\nclick #1012\nclick OK", "not done; by 3 6"},
        {"click #1003\nclick #1009\ntype young\nclick #104\nclick OK\nclick OK", "all, Zed Young; by 3 6"},
        // He stays chosen while all are shown, and comes back.
        {"click #1007\nclick OK", "all; by 3 6"},
        {"click #1008\nclick OK", "all, Zed Young; by 3 6"},
        {"click #1011\ndouble \"Source 40\"\nclick OK\nclick OK", "all, source 40; by 3 6"},
        {"click #1009\nclick #108\nclick OK\nclick OK\nclick Cancel", "as before: all, source 40; by 3 6"},
    };
    for (const auto& [steps, listed] : cases)
        EXPECT_EQ(Chosen(NsDlg_ItemsToDisplay, KinseekerReport, steps), listed) << steps;
    // Typed messages are cleared at the start of each Chosen, so this is what the last case was
    // told.
    EXPECT_NE(told.find("Nothing is chosen"), std::string::npos);
    // This dialog changes the stars alone: the choice of source 40, made in the other one, must
    // survive it.
    EXPECT_EQ(Chosen(NsDlg_LevelOption, KinseekerReport, "click #1002\nclick OK"),
              "all, all stars, source 40; by 3 6");
    EXPECT_EQ(Chosen(NsDlg_LevelOption, KinseekerReport, "click #1001\nclick OK"), "all, source 40; by 3 6");
}

TEST_F(ListOptions, WhichItemsOfTheJournalAreListed) {
    // In the first case no category has been chosen yet, so OK is refused and Cancel has to close
    // the dialog. Later Court is remembered while all categories are shown, and button 1005 brings
    // it back. No code follows "by" because the journal has no order of its own yet.
    const std::pair<const char*, const char*> cases[] = {
        {"click #1005\nclick OK\nclick Cancel", "as before: all; by"},
        {"click #1002\nclick #1006\ndouble Court\nclick OK\nclick OK", "not done, Court; by"},
        {"click #1006\nclick Cancel\nclick #1001\nclick OK", "done, Court; by"},
        {"click #1004\nclick #1003\nclick OK", "all; by"},
        {"click #1005\nclick OK", "all, Court; by"},
    };
    for (const auto& [steps, listed] : cases)
        EXPECT_EQ(Chosen(NsDlg_ItemsToDisplay, ResearchJournal, steps), listed) << steps;
}

TEST_F(ListOptions, TheirOrder) {
    // The codes are those of the two keys: Stars is 6 and Individual 1, while 7 stands for (none).
    // The journal sorts by one key only, so its second box is grey and its second code is 7. Cases
    // that expect a value before they change it check that the dialog shows what was kept.
    const struct {
        int type;
        const char *steps, *listed;
    } cases[] = {
        {KinseekerReport, "choose #1003 Stars\nchoose #1004 Individual\nclick OK", "all; by 6 1"},
        {KinseekerReport, "expect #1003 = Stars\nexpect #1004 = Individual\nchoose #1004 (none)\nclick OK",
         "all; by 6 7"},
        {KinseekerReport, "click Use Defaults\nexpect #1003 = Category\nexpect #1004 = Stars\nclick OK",
         "all; by 3 6"},
        {ResearchJournal, "grey #1002\nchoose #1001 Date\nclick OK", "all; by 4 7"},
        {ResearchJournal, "expect #1001 = Date\nclick Use Defaults\nexpect #1001 = Priority\nclick OK",
         "all; by 6 7"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Chosen(NsDlg_Sort, each.type, each.steps), each.listed) << each.steps;
}

// Where a search server is set, the report asks whom to search for, and tells how long that takes.
TEST_F(ListOptions, WhomToSearchFor) {
    NameSearch_Startup();
    // The folder is set for the whole program and must be put back at the end, as must the
    // server's name.
    Drive_SetSystemFolder(File_TempFile("no-drives") + "/");
    // Only whether the dialog was accepted matters here; the options in the text are ignored.
    const auto ask = [&](const char* steps) {
        return Chosen(IndInc_RunScopeDialog, KinseekerReport, steps).starts_with("as before") ? "no" : "yes";
    };
    // OK is refused while no server is set, which gives "no" although nobody clicked Cancel.
    EXPECT_STREQ(ask("looks search_people\nclick OK"), "no");
    EXPECT_NE(told.find("No search server is set"), std::string::npos);
    Ini_PutString("QNS", "ServerName", u"search.example.org");
    EXPECT_STREQ(ask("click OK"), "yes");

    FamilyFile& db = *main.owner.file;
    // Once the report has a finished search the dialog looks different, so it is compared with
    // another picture.
    found.FinishSearch(NsOnline, 7200, 2, 2);
    found.Save(db);
    EXPECT_STREQ(ask("looks search_people_again\nclick OK"), "yes");
    // With Zed and Amy from the fixture that makes 502 people, the number that the message must
    // name.
    for (int n = 0; n < 500; ++n) Rec_NewInd(db, SexMale);
    EXPECT_STREQ(ask("click OK"), "yes");
    EXPECT_NE(told.find("502"), std::string::npos) << told;
    // Cancel in the message goes back to the dialog instead of closing it, so a second Cancel is
    // needed. This answer also replaces the fixture's, and told is no longer filled.
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDCANCEL; });
    EXPECT_STREQ(ask("click OK\nclick Cancel"), "no");
    Ini_PutString("QNS", "ServerName", {});
    Drive_SetSystemFolder("/");
}

}  // namespace
