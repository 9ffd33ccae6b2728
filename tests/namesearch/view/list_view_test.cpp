// Keys and clicks in the lists of the research journal and of a name search's matches.

#include "namesearch/view/list_view.h"

#include "boxes/boxes_startup.h"
#include "driver/drive.h"
#include "namesearch/report_test.h"
#include "namesearch/rows/journal_list.h"
#include "namesearch/view/list_content.h"
#include "namesearch/view/results_notice_dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/clipboard.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "tables/tables_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Plays keys and clicks in a real view of the test's file. Each message box is answered with OK at
// once and its text kept in told, since nobody is there to close it.
struct ListView : ReportTest {
    ListView() {
        Viewkit_Startup();
        Boxes_Startup();
        Tables_Startup();
        NsView_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) { return told = ToUtf8(text), IDOK; });
    }
    // The answer refers to this fixture, so it must be gone before the fixture is.
    ~ListView() override { MsgBox_SetAnswer(nullptr); }

    // Shows the file in a new view, plays the steps there and closes it again. The view reaches
    // the file through its owner, so the file is moved there and back, and the test can't use it
    // in between. What the view keeps in the file is still there for the next Play.
    void Play(int type, const std::string& steps) {
        main.owner.file = std::move(file);
        const std::unique_ptr<ViewState> view = ViewKind_Register(type, main.owner, false);
        ViewKind_Create(*view);
        Drive_Play(steps);
        Drive_Finish();
        // Copied after the steps and before the window goes, so a test finds the view's last state
        // on the clipboard.
        View_CopyToClipboard(*view);
        Window_Destroy(view->window);
        file = std::move(main.owner.file);
    }
    // The items that are done; all are open again afterwards.
    std::string Done() {
        std::string done;
        for (const TodoItem& item : NsJournal_List(*file, {}))
            if (item.done) {
                done += ToUtf8(item.text);
                // Opening the item again lets each case start from the same journal, although they
                // all use one file.
                NsJournal_SetDone(*file, item.index, false);
            }
        return done;
    }

    MainWindow main;
    std::string told;
};

TEST_F(ListView, KeysSelectFromRowToRow) {
    for (const char16_t* text : {u"a", u"b", u"c"}) NsJournal_Store(*file, {0, text, u"", DateEmpty, 5});
    // The journal is shown once before the cases, and then each item longer than one letter is
    // deleted, so that just a, b and c are left to move among.
    Play(ResearchJournal, "key Esc");
    for (const TodoItem& item : NsJournal_List(*file, {}))
        if (item.text.size() > 1) NsJournal_Delete(*file, item.index);
    // Space turns the selected item to done or back, and does nothing while no row is selected.
    // With no selection Down takes the first row and Up the last; at either end the selection
    // stays. Ctrl+Down leaves it where it is, so Space still reaches b.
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

TEST_F(ListView, IsCopiedAsATable) {
    // Storing returns the item's index, which SetDone needs. Below, the priority of 2 is copied as
    // two stars and done as an X.
    NsJournal_SetDone(*file, NsJournal_Store(*file, {0, u"Write", u"Court", Date(u"4 Mar 1999"), 2}), true);
    Play(ResearchJournal, "click Write");
    // A row that has a text only in its first cell still gets its four tabs, so that the columns
    // agree when the table is pasted.
    EXPECT_EQ(ToUtf8(Clipboard_GetText()),
              "Research Journal\nDone\tPriority\tTo do\tCategory\tDate\n"
              "Your list of things to find out\t\t\t\t\nX\t**\tWrite\tCourt\tMarch 4, 1999\n");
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
    // The service stands for the whole program and refers to a local variable here, so it is
    // emptied before the test ends.
    View_Services().order_disc = [&](Window, std::uint32_t disc) { ordered = disc; };

    // The cases build on one another: each finds the marks, the selected row and the opened rows
    // that the last one left. So the second case needs no click to undo the first, and their order
    // can't be changed.
    const struct {
        const char *steps, *census, *land;  // and the marks that the two matches have then
    } cases[] = {
        {"click \"Source 50\"\nkey Space", " done", ""},
        {"key Space", "", ""},  // it is still selected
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
        // Each line has the person, the source and record, the score and then the marks: "1 50:7
        // 14" is person 1 in record 7 of source 50. The match online is compared as well, to show
        // that no step touches a neighbour.
        EXPECT_EQ(Hits(NsFile::Load(*file)), (Lines{std::string("1 50:7 14") + each.census, "1 1001:0 13",
                                                    std::string("2 30:0 14") + each.land}))
            << each.steps;
    }
    Play(KinseekerReport, "right \"Source 30\"\nclick Order This Disc");
    // The service gets the id of the source whose row was clicked.
    EXPECT_EQ(ordered, 30u);
    View_Services().order_disc = {};
}

TEST_F(ListView, DamagedDetailsAreToldWhenTheyAreOpened) {
    damaged = true;
    Add(Person(u"John Miller"), Land, kFive, 0, {"Jno.", "Miller"});
    found.FinishSearch(NsByDiscs, 60, 1, 1);
    found.Save(*file);
    const NsFileHeader& header = found.header();
    // The details lie directly before the flags, so their start is the offset of the flags less
    // their size. Only they are overwritten: the header and the hits stay readable, so the person
    // is still listed and the damage shows when the match is opened.
    NsStream_Write(*file, header.FlagsOffset() - header.detail_size, Bytes(header.detail_size, 0xFF), false);
    Play(KinseekerReport, "expect \"Miller, John\"\ndouble \"Source 30\"\nexpect \"are damaged\"");
}

TEST_F(ListView, OnePersonsMatchesAreListedUntilAllAreAskedFor) {
    const RecordNo john = Person(u"John Miller"), mary = Person(u"Mary Stone", SexFemale);
    Add(john, Land, kFive);
    Add(mary, Census, kFive, 7);
    found.FinishSearch(NsByDiscs, 60, 2, 2);
    found.Save(*file);
    // The subject holds for the next view only. The first Play uses it up, so the second one lists
    // everybody again.
    NsView_SetSubject(*file, mary);
    Play(KinseekerReport, "expect \"Only the matches of Mary Stone\"\nexpect not \"Miller, John\"");
    Play(KinseekerReport, "expect not \"Only the matches\"\nexpect \"Miller, John\"");
    NsView_SetSubject(*file, mary);
    // A subject who is deleted before the view opens must not leave an empty list; all matches are
    // shown instead.
    Rec_DeleteWithLinks(*file, mary);
    Play(KinseekerReport, "expect not \"Only the matches\"\nexpect \"Miller, John\"");
}

TEST_F(ListView, AReportThatHasNothingToShowSaysWhy) {
    Play(KinseekerReport, "expect \"holds no search results\"");
    Add(Person(u"John Miller"), Land, kFive);
    // Discs are still pending and FinishSearch was not called, which is how a search that was
    // broken off looks.
    found.SetPendingDiscs(1);
    found.Save(*file);
    Play(KinseekerReport, "expect \"was never finished\"");
    damaged = true;
    const Bytes newer{99};  // the report's version
    // Only the version is changed and the rest of the report stays as it was, so it must be the
    // version that makes the view refuse it.
    NsStream_Write(*file, 8, newer, false);
    Play(KinseekerReport, "expect \"written by a newer version\"");
}

// At the opening of a file, once for each search.
TEST_F(ListView, NewMatchesAreAnnounced) {
    const RecordNo john = Person(u"John Miller");
    std::string asked;
    int answer = IDYES;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return asked = ToUtf8(text), answer; });
    // Tells the three outcomes apart: no question at all, a question answered with Yes, and one
    // answered with No. The last text is cleared first, or an old question would count as a new
    // one.
    const auto announced = [&] {
        asked.clear();
        const bool shows = NsDlg_PickResult(nullptr, *file);
        return asked.empty() ? "nothing" : shows ? "shown" : "later";
    };
    EXPECT_STREQ(announced(), "nothing");
    const NsHitNo weak = Add(john, Land, kTwo);
    found.FinishSearch(NsByDiscs, 60, 1, 1);
    found.Save(*file);
    EXPECT_STREQ(announced(), "nothing") << "it is no good one";
    // The same match is changed step by step, so that each answer depends on one thing alone:
    // first its score, then whether it is checked.
    found.SetScore(weak, kFour);
    found.SetChecked(weak, true);
    found.Save(*file);
    EXPECT_STREQ(announced(), "nothing") << "he has seen to it";
    found.SetChecked(weak, false);
    found.Save(*file);
    EXPECT_STREQ(announced(), "shown");
    // Nothing was saved from here in between, so the dialog itself must have kept in the file that
    // he was told.
    EXPECT_STREQ(announced(), "nothing") << "he knows";
    answer = IDNO;
    // The report in memory knows nothing of the announcement. Saving it puts back the state
    // before, and the match counts as new once more.
    found.Save(*file);
    // After a No the dialog tells where the report is found later. The steps are given beforehand,
    // because the call doesn't return until that notice is answered.
    Drive_Play("expect \"View > Name Search > Kinseeker Report\"\nanswer OK");
    EXPECT_STREQ(announced(), "later");
    Drive_Finish();
}

// No page would hold it.
TEST_F(ListView, ATextWithVeryManyLinesLosesItsLineBreaks) {
    std::u16string text;
    // 200 lines, each break of which must become a single space, as the text expected below shows.
    for (int line = 0; line < 200; ++line) text += u"a\r\n";
    NsJournal_Store(*file, {0, text, u"", DateEmpty, 1});
    Play(ResearchJournal, "expect \"a a a a a a\"");
}

// Everything that the list says, for each way to choose and to sort the matches.
TEST_F(ListView, AllRowsOfTheReport) {
    const RecordNo zed = Person(u"Zed Young", SexMale, u"1850"),
                   amy = Person(u"Amy Adams", SexFemale, u"1840"), bo = Person(u"Bo Berg"),
                   cy = Person(u"Cy Dahl");
    Family(zed, amy);
    // Surname and numbers are the same for each match, so the rows differ only by what the calls
    // name.
    const auto add = [&](RecordNo person, int source, int score, std::uint32_t record, const char* name) {
        return Add(person, source, score, record, {name, "Young", 75, 17});
    };
    add(zed, Marriages, kFive, 0, "Zedekiah");
    add(amy, Marriages, kFour, 0, "Amy");
    add(zed, Census, kFour, 9, "Z.");
    add(amy, Census, kFour, 9, "A.");
    // A match without a given name, in the same source as the one before but in another record.
    add(amy, Census, kFour, 10, "");
    add(bo, Land, kFive, 0, "Bo");
    add(cy, Online, kFour, 0, "Cyrus");
    // The name has one byte beyond ASCII, which must come out as a letter in the listing.
    add(cy, Land, kTwo, 0, "C\xFFr");
    // Adds twelve people from Lnn down to Ann, against the alphabet, so that a list sorted by name
    // can't be right merely by the order of entry.
    for (char16_t letter = u'L'; letter > u'@'; --letter)
        add(Person(std::u16string(1, letter) + u"nn Moe"), Land, kFour, 0, "N.");
    found.SetNew(found.FindHit(bo, Land), false);
    found.SetChecked(found.FindHit(bo, Land), true);
    found.SetMarked(found.FindHit(cy, Online), true);
    found.FinishSearch(NsByDiscs, 60, 2, 2);
    found.Save(*file);

    main.owner.file = std::move(file);
    // Moving the file hands over its ownership but not its place in memory, so this reference
    // stays good until the end of the test.
    FamilyFile& db = *main.owner.file;
    const std::unique_ptr<ViewState> view = ViewKind_Register(KinseekerReport, main.owner, false);
    view->style = Style_GetPermanent(db, view->style_index);
    std::string listed;
    // Makes new content for each listing, because the options are read from the style and have
    // changed since the last one.
    const auto list = [&](const std::string& how, bool opened = false) {
        const auto content = NsResults_MakeContent(*view);
        NsListSelection selected;
        content->Load(selected);
        // Count is asked again on each round, since unfolding a row puts new ones after it. The
        // loop then comes to those as well and opens them in turn.
        for (std::size_t row = 0; opened && row < content->Count(); ++row)
            if (selected = row; content->Row(row).fold == NsListRow::Closed)
                content->Run(NsListAction::Unfold, selected);
        listed += "==== " + how + "\n";
        for (std::size_t n = 0; n < content->Count(); ++n) {
            const NsListRow row = content->Row(n);
            // The sign shows whether the row can be folded and how it stands. The box is left out
            // where a row has no done state, which is different from one that is not done.
            listed += std::string(2 * row.indent, ' ') + "-+v"[row.fold] +
                      (row.done ? *row.done ? "[x] " : "[ ] " : "") + std::string(row.stars, '*');
            for (const std::u16string& text : row.texts) listed += " | " + ToUtf8(text);
            listed += "\n";
        }
    };
    // Writes to the style of the view. Each change stays for the listings after it, so all stars
    // and the last sorting still hold at the end.
    const auto set = [&](StyleKey key, std::uint32_t value) { Style_SetValue(db, view->style, key, value); };
    list("as it is new");
    list("all opened", true);
    set(Opt::AllStars, 1);
    for (const auto& [sort, name] : {std::pair(NsSort_Pack(SortBySource, SortByStars), "source, stars"),
                                     {NsSort_Pack(SortByIndividual, SortByNothing), "person"},
                                     {NsSort_Pack(SortByStars, SortByIndividual), "stars, person"}}) {
        set(Opt::SearchSort, sort);
        list(std::string("all stars, by ") + name);
    }
    set(Opt::ShowNotDone, 0);
    list("done");
    set(Opt::ShowNotDone, 1);
    set(Opt::ShowDone, 0);
    list("not done");
    set(Opt::FilterSources, 1);
    // The switch set before and the list of ids are kept apart, and the filter needs both.
    NsOptions_SetSourceIds(db, view->style, {40, NsOnlineSourceId});
    list("not done, of two sources");
    NsView_SetSubject(db, zed);
    list("of one person");
    // The fixture gets its file back before the comparison, while the listing no longer needs it.
    file = std::move(main.owner.file);
    ExpectAsKept("matches_listed", listed);
}

}  // namespace
