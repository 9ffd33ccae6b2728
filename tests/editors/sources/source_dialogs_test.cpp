// Citations and master sources in their dialogs: what each step leaves in the file.

#include "editors/sources/source_dialogs.h"

#include "driver/drive.h"
#include "model/model_test.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct SourceDialogsTest : ModelTest {
    // Members are initialised before this body runs, so john, declared further down, can already
    // be cited here.
    SourceDialogsTest() {
        Viewkit_Startup();
        for (const char16_t* title : {u"Atlas", u"Bible", u"Census"})
            Cite_Add(*file, john, IND_DATE_0,
                     {.source = Cite_NewSourceWithFields(*file, {.title = title, .medium = u"Book"}),
                      .page = std::u16string(1, title[0])});
        Cache_Commit(*file);
    }
    // The steps are handed over before run is called, because the dialog opened in run does not
    // come back until a step closes it.
    void Play(const std::string& steps, const std::function<void()>& run) {
        Drive_Play(steps);
        run();
        Drive_Finish();
    }
    // "Atlas A|Bible B: the text", with + when the footnote has the text, and ! when it is the user's own.
    std::string Citations() {
        std::string all;
        for (const Citation& each : Cite_Read(*file, john, IND_DATE_0))
            all += (all.empty() ? "" : "|") +
                   ToUtf8(Cite_ReadSource(*file, each.source).title + u" " + each.page +
                          (each.text.empty() ? u"" : u": ") + each.text) +
                   (each.shows_text ? "+" : "") + (each.footnote.empty() ? "" : "!");
        return all;
    }
    // Lists title, author and medium in the order of the index. An empty author leaves "Atlas
    // /Book", and a renamed source moves: Atlas turned into Maps comes last, after Census.
    std::string Sources() {
        std::string all;
        for (std::uint32_t i = 0; i < SourceNdx_GetCount(*file); ++i) {
            const MasterSource source = Cite_ReadSource(*file, SourceNdx_GetAt(*file, i));
            all += (i ? "|" : "") + ToUtf8(source.title + u" " + source.author + u"/" + source.medium);
        }
        return all;
    }

    MainWindow main;
    // Taken from main, so it has to stay declared below it: members are initialised in the order
    // of their declaration.
    const Window owner = main.owner.main_window;
    const RecordRef john = IndRef(Rec_NewInd(*file, SexMale));
};

TEST_F(SourceDialogsTest, CitationsAreBrowsedChangedAndDeleted) {
    // The numbers are control ids. By the steps below, 1006 and 1007 go one citation back and on,
    // 1008 and 1009 to the first and last; 1011 is the title, 1014 the text, 1015 the page, 1016
    // the footnote, and 1024 switches the text in the footnote on or off.
    const struct {
        // Leaving a changed title brings a question unless only its capitals differ. Over Atlas,
        // typing Census and answering No makes this citation point to Census; typing Almanac and
        // answering Yes gives it that title, and Cancel puts Atlas back. A citation left with
        // nothing is refused at OK and has to be deleted.
        const char *steps, *expected;
    } cases[] = {
        {"expect \"Source 1 of 3\"\ngrey #1006\ngrey #1008\nclick #1007\nexpect \"Source 2 of 3\"\n"
         "click #1015\nkey Ctrl+A\ntype 20\nclick #1009\nexpect \"Source 3 of 3\"\ngrey #1007\ngrey #1009\n"
         "click #1014\ntype Told\nclick #1006\nexpect #1015 = 20\nclick #1008\nexpect #1015 = A\nclick OK",
         "Atlas A|Bible 20|Census C: Told"},
        {"click #1007\nclick Delete\nanswer Yes\nexpect \"Source 2 of 2\"\nexpect #1011 = Census\nclick OK",
         "Atlas A|Census C"},
        {"click New\nexpect \"Source 4 of 4\"\ngrey Delete\ngrey Edit Master Source\ntype Diary\nkey Tab\n"
         "type D\nclick #1014\ntype Long ago\nkey Tab\nexpect #1016 = Diary, D, Long ago.\nclick #1024\n"
         "expect #1016 = Diary, D.\nclick OK",
         "Atlas A|Bible B|Census C|Diary D: Long ago"},
        {"key Ctrl+A\ntype Census\nkey Tab\nanswer No\nclick OK", "Census A|Bible B|Census C"},
        {"key Ctrl+A\ntype Almanac\nkey Tab\nanswer Yes\nclick OK", "Almanac A|Bible B|Census C"},
        {"key Ctrl+A\ntype Almanac\nkey Tab\nanswer Cancel\nexpect #1011 = Atlas\nclick OK",
         "Atlas A|Bible B|Census C"},
        {"key Ctrl+A\ntype ATLAS\nkey Tab\nclick OK", "ATLAS A|Bible B|Census C"},
        {"key Ctrl+A\ntype ATLAS\nkey Tab\nclick Cancel", "Atlas A|Bible B|Census C"},
        {"key Ctrl+A\nkey Del\nkey Tab\nanswer Yes\ngrey Edit Master Source\nclick OK",
         " A|Bible B|Census C"},
        {"grey Restore footnote\nclick #1016\nkey Ctrl+A\ntype Mine\nclick #1015\nclick OK",
         "Atlas A!|Bible B|Census C"},
        {"click #1016\nkey Ctrl+A\ntype Mine\nclick #1015\nclick Restore footnote\nanswer Yes\nexpect #1016 "
         "= Atlas, A.\n"
         "click OK",
         "Atlas A|Bible B|Census C"},
        {"click Find Master Source\ntype ce\nkey Enter\nanswer OK\nexpect #1011 = Census\nclick OK",
         "Census A|Bible B|Census C"},
        {"click Find Master Source\nkey Esc\nexpect #1011 = Atlas\nclick OK", "Atlas A|Bible B|Census C"},
        {"click Find Master Source\ntype ce\nkey Enter\nanswer Cancel\nexpect #1011 = Atlas\nclick OK",
         "Atlas A|Bible B|Census C"},
        {"click Edit Master Source\nclick #1012\ntype Ann Gray\nclick OK\nexpect #1016 = Ann Gray, Atlas, "
         "A.\n"
         "click OK",
         "Atlas A|Bible B|Census C"},
        {"click #1015\nkey Ctrl+A\ntype 99\nclick Cancel", "Atlas A|Bible B|Census C"},
        {"click #1015\nkey Ctrl+A\nkey Del\nkey Shift+Tab\nkey Ctrl+A\nkey Del\nkey Tab\nanswer Yes\nclick "
         "OK\n"
         "expect Nothing is left of this citation\nanswer OK\nclick Delete\nanswer Yes\nclick OK",
         "Bible B|Census C"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        // Both lists are needed: giving Atlas the author Ann Gray changes the master source but
        // leaves the line of citations as it was.
        const std::string before = Citations(), sources = Sources();
        bool changed = false;
        Play(each.steps, [&] { changed = Src_RunSourcesDialog(owner, *file, {john, IND_DATE_0}, {}); });
        EXPECT_EQ(Citations(), each.expected);
        // True is due exactly when the file differs, so typing 99 and then Cancel must give false.
        EXPECT_EQ(changed, Citations() != before || Sources() != sources);
        // One toggle has to take back all that the dialog did to the citations. That also restores
        // the three of them for the next case.
        if (changed) Undo_Toggle(*file);
        EXPECT_EQ(Citations(), before);
    }
    // Read only still allows browsing: 1007 goes on to Bible, where the typed x has no effect.
    Play("grey New\ngrey Delete\ngrey #1024\nclick #1007\ntype x\nexpect #1011 = Bible\nclick OK", [&] {
        EXPECT_FALSE(Src_RunSourcesDialog(owner, *file, {john, IND_DATE_0}, {.read_only = true}));
    });
}

TEST_F(SourceDialogsTest, MasterSourcesAreBrowsedChangedAndDeleted) {
    // A title already in use is questioned. When Atlas is renamed to Bible, OK lets two Bibles
    // stand and Cancel returns to Atlas; for a new source, OK goes to the existing Bible at 2 of 3
    // instead. A new source left without a title is not kept.
    const struct {
        const char *steps, *expected;
    } cases[] = {
        {"expect \"Master Source 1 of 3: Atlas\"\ngrey #1006\nclick #1007\nchoose #1019 Website\nclick "
         "#1009\n"
         "grey #1007\nclick #1012\ntype Town\nclick #1006\nexpect #1019 = Website\nclick OK",
         "Atlas /Book|Bible /Website|Census Town/Book"},
        {"click New\ngrey #1012\ngrey #1019\ngrey Delete\ntype Baptisms\nkey Tab\ntype Rev. Gray\nclick New\n"
         "expect #1012 = \"\"\nclick OK",
         "Atlas /Book|Baptisms Rev. Gray/Book|Bible /Book|Census /Book"},
        {"click #1009\nclick Delete\nanswer Yes\nexpect \"Master Source 2 of 2\"\nclick OK",
         "Atlas /Book|Bible /Book"},
        {"key Ctrl+A\nkey Del\nkey Tab\nanswer OK\nexpect #1011 = Atlas\nkey Esc",
         "Atlas /Book|Bible /Book|Census /Book"},
        {"key Ctrl+A\ntype Maps\nkey Tab\nanswer Yes\nexpect \"Master Source 3 of 3\"\nclick OK",
         "Bible /Book|Census /Book|Maps /Book"},
        {"key Ctrl+A\ntype ATLAS\nkey Tab\nclick OK", "ATLAS /Book|Bible /Book|Census /Book"},
        {"key Ctrl+A\ntype ATLAS\nkey Tab\nclick Cancel", "Atlas /Book|Bible /Book|Census /Book"},
        {"key Ctrl+A\ntype Maps\nkey Tab\nanswer No\nexpect #1011 = Atlas\nclick OK",
         "Atlas /Book|Bible /Book|Census /Book"},
        {"key Ctrl+A\ntype Bible\nkey Tab\nanswer Yes\nexpect already\nanswer Cancel\nexpect #1011 = Atlas\n"
         "click OK",
         "Atlas /Book|Bible /Book|Census /Book"},
        {"key Ctrl+A\ntype Bible\nkey Tab\nanswer Yes\nanswer OK\nclick OK",
         "Bible /Book|Bible /Book|Census /Book"},
        {"click New\ntype Bible\nkey Tab\nexpect already\nanswer OK\nexpect \"Master Source 2 of 3\"\n"
         "click #1012\ntype Luther\nclick OK",
         "Atlas /Book|Bible Luther/Book|Census /Book"},
        {"click Find Master Source\ntype ce\nkey Enter\nexpect \"Master Source 3 of 3\"\nclick #1012\ntype "
         "Town\n"
         "click #1008\nexpect #1011 = Atlas\nclick OK",
         "Atlas /Book|Bible /Book|Census Town/Book"},
        {"click Delete\nexpect \"1\"\nanswer No\nclick OK", "Atlas /Book|Bible /Book|Census /Book"},
        {"click #1012\ntype Ann\nclick Cancel", "Atlas /Book|Bible /Book|Census /Book"},
        {"key Esc", "Atlas /Book|Bible /Book|Census /Book"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        const std::string before = Sources();
        bool changed = false;
        Play(each.steps, [&] { changed = Src_EditMasterSources(owner, *file, false); });
        EXPECT_EQ(Sources(), each.expected);
        // Skipped when nothing changed, since the toggle would then act on something older than
        // this case.
        if (changed) Undo_Toggle(*file);
        EXPECT_EQ(Sources(), before);
    }
}

TEST_F(SourceDialogsTest, EachFieldOfAMasterSourceHasItsPlace) {
    // Pairs a control with the member it should fill. The texts all differ, so two fields that
    // changed places would be noticed.
    const std::tuple<int, const char*, std::u16string MasterSource::*> fields[] = {
        {1012, "Ann Gray", &MasterSource::author},         {1013, "London, 1900", &MasterSource::publication},
        {1020, "QA 12", &MasterSource::call_number},       {1021, "Town library", &MasterSource::location},
        {1022, "Torn in places", &MasterSource::comments}, {1023, "Poor", &MasterSource::quality}};
    std::string typing, shown;
    for (const auto& [id, text, field] : fields) {
        // Typed with a blank at either end but expected without: " Ann Gray " has to come back as
        // "Ann Gray".
        typing += "click #" + std::to_string(id) + "\ntype \" " + text + " \"\n";
        shown += "expect #" + std::to_string(id) + " = " + text + "\n";
    }
    const RecordNo atlas = Cite_FindSourceByTitle(*file, u"Atlas");
    // Going to the next source and back makes the dialog fill its fields again from what it
    // stored, so shown checks more than the typing.
    Play(typing + "click #1007\nclick #1006\n" + shown + "click OK",
         [&] { EXPECT_TRUE(Src_EditMasterSources(owner, *file, false)); });
    for (const auto& [id, text, field] : fields)
        EXPECT_EQ(ToUtf8(Cite_ReadSource(*file, atlas).*field), text) << id;
    // The x typed into the author must not arrive, as shown still expects Ann Gray there.
    Play("grey New\ngrey Delete\ngrey #1019\nclick #1012\ntype x\n" + shown + "click OK",
         [&] { EXPECT_FALSE(Src_EditMasterSources(owner, *file, true)); });
}

TEST_F(SourceDialogsTest, ASourceIsFoundByTheBeginningOfItsTitle) {
    // Sorts after Census, because n comes before r. The list is then Atlas, Bible, Census,
    // Ceramics.
    Cite_NewSourceWithFields(*file, {.title = u"Ceramics"});
    // The search starts on Bible. Typing ce stops at Census, the first match; Down goes on to
    // Ceramics and clears the typed letters. With x nothing matches, so Bible stays. The first Esc
    // only clears the typing, the second leaves with no source.
    const struct {
        const char *steps, *found;
    } cases[] = {
        {"key Enter", "Bible"},
        {"type ce\nkey Enter", "Census"},
        {"type ce\nkey Down\nexpect #101 = \"\"\nkey Enter", "Ceramics"},
        {"type x\nkey Enter", "Bible"},
        {"double Atlas", "Atlas"},
        {"key Ctrl+End\nkey Up\nclick OK", "Census"},
        {"key Ctrl+Home\nkey Enter", "Atlas"},
        {"type at\nkey Esc\nexpect #101 = \"\"\nkey Esc", ""},
    };
    const RecordNo bible = Cite_FindSourceByTitle(*file, u"Bible");
    for (const auto& each : cases)
        Play(each.steps, [&] {
            EXPECT_EQ(ToUtf8(Cite_ReadSource(*file, SrcNdx_Run(owner, *file, bible)).title), each.found)
                << each.steps;
        });
}

}  // namespace
