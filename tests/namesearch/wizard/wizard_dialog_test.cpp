// The wizard of an empty file: what it asks, and who is in the file when it closes.

#include "namesearch/wizard/wizard_dialog.h"

#include <ranges>

#include "driver/drive.h"
#include "model/kept_family.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/search_test.h"
#include "viewkit/box_view.h"

namespace {

// The family file moves into the main window for the test and back in the destructor, so that
// `file` holds it again when the base class is destroyed.
struct Wizard : KeptFamily<SearchTest> {
    Wizard() {
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            // The closing page is a message box too. It is left out, so that an empty `told` means
            // that the wizard had nothing to object to.
            const bool is_closing_page = text.starts_with(u"Next comes");
            if (!is_closing_page) told += ToUtf8(text) + "\n";
            return IDOK;
        });
        main.owner.file = std::move(file);
    }
    ~Wizard() override {
        // The answer refers to this fixture, so it has to be taken off before the fixture is gone.
        MsgBox_SetAnswer(nullptr);
        file = std::move(main.owner.file);
    }

    // Plays the steps in the wizard of a new file. "Anna Berg F 1850, Karl Berg M", the current one in
    // brackets.
    std::string Typed(const std::string& steps) {
        // A new file at the same path for each call, so that no case sees the people of the one
        // before.
        Db_Close(main.owner.file);
        File_Delete(path);
        main.owner.file = Db_Create(path);
        FamilyFile& db = *main.owner.file;
        // Nobody is current at the start, so the brackets in the result show whom the wizard has
        // made current.
        main.owner.individual = 0;
        told.clear();
        Drive_Play(steps);
        NsWizard_Run(main.owner);
        Drive_Finish();
        std::string people;
        for (RecordNo n = 1; n <= Ind_GetCount(db); ++n) {
            std::string one = ToUtf8(Rec_GetFieldText(db, IndRef(n), IND_NAME));
            // The sex is the index into the letters: 0 gives "?", 1 "M" and 2 "F".
            one += std::string(" ") + "?MF"[Ind_GetSex(db, n)];
            // Both dates get their slash even when empty: a first date alone gives "/1850/", none
            // at all gives "//".
            for (const FIELDCODE date : {IND_DATE_0, IND_DATE_1})
                one += "/" + ToUtf8(Rec_GetFieldText(db, IndRef(n), date));
            people += (people.empty() ? "" : ", ") + (n == main.owner.individual ? "[" + one + "]" : one);
        }
        return people;
    }

    MainWindow main;
    std::string told;
};

// The cases leave by Enter, OK, Esc and Close, and even Esc keeps the people typed so far.
TEST_F(Wizard, WhoIsTypedIsInTheFileHoweverItEnds) {
    const struct {
        const char *steps, *people, *told;
    } cases[] = {
        // Enter leads through all fields that are open, and then to the end.
        {"type Anna Berg\nclick Female\nkey Enter\ntype 1850\nkey Enter 8\nkey Enter", "[Anna Berg F/1850/]",
         ""},
        // The reminder comes once.
        {"type Anna Berg\nclick OK\nclick OK", "[Anna Berg ?//]", "choose Male or Female"},
        {"type Anna Berg\nclick OK\nkey Space\nclick OK", "[Anna Berg M//]", "choose Male or Female"},
        {"type Anna Berg\nclick Male\nclick Female\nkey Esc", "[Anna Berg F//]", ""},
        {"click #120\ntype Mia Lund\nkey Enter\ntype 1820\nkey Enter\ntype 1890\nclick Close",
         "[Mia Lund F/1820/1890]", ""},
        {"click OK", "", ""},
        // A name that is emptied takes its dates along.
        {"click #110\ntype Karl Berg\nkey Enter\ntype 1820\nkey Enter\nclick #110\nkey Ctrl+A\nkey Del\n"
         "click #120\nexpect #111 = \"\"\ngrey #111\ntype Mia Lund\nclick OK",
         "[Mia Lund F//]", ""},
        {"click #110\ntype Karl Berg\nclick #120\ntype Mia Berg\nclick #130\ntype Infant Berg\nclick OK",
         "[Karl Berg M//], Mia Berg F//, Infant Berg M//",
         "same surname as her spouse, Karl Berg|isn't a given name"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        EXPECT_EQ(Typed(each.steps), each.people);
        EXPECT_EQ(told.empty(), !*each.told) << told;
        // The parts between the bars may stand anywhere in the messages, in any order.
        for (const auto part : std::views::split(std::string_view(each.told), '|'))
            EXPECT_NE(told.find(std::string(part.begin(), part.end())), std::string::npos) << told;
    }
}

// The wizard asks three times: when 31 Feb is entered, when it becomes 32 Feb, and at OK because
// 32 Feb still stands. Esc puts the question off, and other people can be typed meanwhile. Only
// the 28 Feb given at the end gets into the file.
TEST_F(Wizard, ADateThatIsRefusedIsAskedAboutAgainWhenItIsChangedAndAtTheEnd) {
    EXPECT_EQ(Typed(R"(
type Anna Berg
click Female
click #101
type 31 Feb 1850
key Enter
expect "31 Feb 1850"
key Esc
click #110
type Karl Berg
click #120
type Mia Lund
click #101
key Ctrl+A
type 32 Feb 1850
key Enter
expect "32 Feb 1850"
key Esc
click OK
expect "32 Feb 1850"
key Ctrl+A
type 28 Feb 1850
key Enter
)"),
              "[Anna Berg F/February 28, 1850/], Karl Berg M//, Mia Lund F//");
}

TEST_F(Wizard, ComesOnceToAnEmptyFileThatCanBeChanged) {
    AppState& app = main.owner;
    NsWizard_Offer(false);
    EXPECT_FALSE(NsWizard_IsDue(app));
    NsWizard_Offer(true);
    EXPECT_TRUE(NsWizard_IsDue(app));
    for (const int edition : {EditionSmallViewer, EditionArchive}) {
        Vkw_RegisterVersion(edition);
        EXPECT_FALSE(NsWizard_IsDue(app));
    }
    // The usual edition is back before archive_mode is set, so that the next refusal can come from
    // that mode alone.
    Vkw_RegisterVersion(0);
    app.archive_mode = true;
    EXPECT_FALSE(NsWizard_IsDue(app));
    app.archive_mode = false;
    const RecordNo somebody = Rec_NewInd(*app.file, SexMale);
    EXPECT_FALSE(NsWizard_IsDue(app));
    // Once the only person is deleted the file counts as empty again.
    Rec_DeleteWithLinks(*app.file, somebody);
    EXPECT_TRUE(NsWizard_IsDue(app));
    // Typed makes another empty file in the same `app`, so what stops the offer now is that the
    // wizard has run, though it was left by Esc.
    Typed("key Esc");
    EXPECT_FALSE(NsWizard_IsDue(app)) << "it has been here";
    NsWizard_Offer(false);
}

}  // namespace
