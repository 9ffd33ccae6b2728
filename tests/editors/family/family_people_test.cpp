// The People menu on the page: scrolled rows, duplicates, and the self-test.

#include "editors/family/family_page_test.h"
#include "platform/base/settings/settings.h"
#include "texts/editors.h"

namespace {

struct FamilyPeopleTest : FamilyPageTest {
    // The first letter gives a child's place and the second marks the family: with the default
    // letter, the first two are "Ax Smith" and "Bx Smith". Beyond 26 children the initials are no
    // longer letters.
    RecordNo MakeFamily(int children, char16_t letter = u'x') {
        FamilyFile& f = *app.file;
        ShownFamily family;
        for (const bool husband : {true, false}) Family_AddPartner(f, family, husband);
        for (int i = 0; i < children; ++i) {
            const RecordNo child = Family_AddChild(f, family);
            Ind_SetName(f, child, IND_NAME,
                        Name_SetText(std::u16string{char16_t(u'A' + i), letter} + u" Smith"));
        }
        return family.marriage;
    }
    std::string Initials(RecordNo marriage) {
        std::string all;
        for (const RecordNo child : Rec_GetChildren(*app.file, marriage))
            all += Field(IndRef(child), IND_NAME)[0];
        return all;
    }
};

TEST_F(FamilyPeopleTest, ScrolledRowsMeanTheirOwnChildren) {
    // Agrees to whatever the commands ask, so that no message box stops the test.
    MsgBox_SetAnswer([](const std::u16string&, unsigned style) { return style & MB_YESNO ? IDYES : IDOK; });
    const RecordNo marriage = MakeFamily(12);
    Resize(400);
    FamPage_Show(State(), {.marriage = marriage});
    FamPage_MoveInChildren(State(), 0, 5);
    Play("click #190");
    Command(CommandInsertChild);
    Play("type Xena Smith\nclick #170");
    // X stands between F and G, far below the top of the list, so the clicked row was read with
    // the scrolling counted in.
    EXPECT_EQ(Initials(marriage), "ABCDEFXGHIJKL");
    // Moving takes two commands, one to pick the child and one at its new place. The first visible
    // row holds E, the fifth child, which ends up last.
    Command(CommandMoveChild);
    Play("key Ctrl+End");
    Command(CommandMoveChild);
    EXPECT_EQ(Initials(marriage), "ABCDFXGHIJKLE");
    Play("key Up 2");
    Command(CommandDeletePerson);
    Command(CommandSortChildren);
    // L is the one deleted, as it stood just before E, and sorting puts the others back in order
    // with X at the end.
    EXPECT_EQ(Initials(marriage), "ABCDEFGHIJKX");
}

// A row has a name, a sex and a date. The rows scroll, so that the focus never leaves them before the ends.
TEST_F(FamilyPeopleTest, KeysLeadFromChildToChild) {
    const RecordNo marriage = MakeFamily(12);
    Resize(400);
    FamPage_Show(State(), {.marriage = marriage});
    // Gives the row in the whole list, counted from 1, and the id which the same column has in the
    // first row: "8 172" is the third field of the eighth child. Outside the rows it gives the
    // column alone.
    const auto place = [&] {
        const int control = State().now.current;
        const std::string column =
            control == MarriageKindCombo ? "status" : std::to_string(InFirstRow(control));
        return IsChildControl(control) ? std::to_string(State().now.first_row + RowOf(control)) + " " + column
                                       : column;
    };
    // Each step starts where the one before it ended. From "8 170", three times Enter passes 171
    // and 172 and arrives at "9 170". Row 13 is the one after the twelfth child.
    const std::pair<const char*, const char*> steps[] = {
        {"click #170\nkey Down", "2 170"},
        {"key Down 5", "7 170"},
        {"key Tab 2", "7 172"},
        {"key Tab", "8 170"},
        {"key Enter 3", "9 170"},
        {"key Shift+Tab", "8 172"},
        {"key Up 7", "1 172"},
        {"key Shift+Tab 3", "165"},  // where they married; Tab leads past their status
        {"key Tab 2", "1 170"},
        {"key PgDn", "4 170"},
        {"key PgDn", "7 170"},
        {"key Ctrl+Down", "8 170"},
        {"key Ctrl+End", "13 170"},
        {"key Up\nkey Tab", "12 171"},
        {"key Ctrl+Home", "1 170"},
        {"key Ctrl+Up", "1 170"},
    };
    for (const auto& [keys, expected] : steps) {
        Play(keys);
        EXPECT_EQ(place(), expected) << keys;
    }
}

TEST_F(FamilyPeopleTest, ATypedDuplicateIsOfferedAndTheOneWhoRemainsIsShown) {
    // The answer is captured by reference, so the handler set here follows its later change to
    // yes. An offer made too early would be declined but still counted.
    int offers = 0, answer = IDNO;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) {
        return text.starts_with(u"Are these two") ? ++offers, answer : IDOK;
    });
    Play("type John Smith\nkey Tab\ntype 1850\nkey Tab\ntype York\nkey Tab");
    Command(CommandAddUnrelated);
    answer = IDYES;
    Play("type John Smith\nkey Tab\ntype 1850\nkey Tab\nexpect York\nanswer Merge");
    EXPECT_EQ(offers, 1);
    // York was typed only for the first John, so seeing it shows that the page has gone over to
    // the merged person.
    EXPECT_EQ(Shown(BirthPlace), "York");
    Command(CommandUndo);
    EXPECT_EQ(Ind_GetCount(*app.file), 2u);
    // Undo brings back both people, and the second never had a birth place.
    EXPECT_EQ(Shown(BirthPlace), "");
}

TEST_F(FamilyPeopleTest, TheSelfTestKeepsTheFileSoundAndNeedsASeed) {
    // The families have 0 to 4 children, 21 in all, and each has a letter of its own.
    for (int i = 0; i < 12; ++i) MakeFamily(i % 5, char16_t(u'a' + i));
    std::u16string told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told = text, IDOK; });
    Command(CommandSelfTest);
    // Without a seed the command shows no message at all.
    EXPECT_EQ(told, u"");

    // The settings are shared with the tests that run beside this one, none of which gives this command.
    Ini_PutInt("SelfTest", "Seed", 5);
    Ini_PutInt("SelfTest", "Steps", 300);
    Ini_PutInt("SelfTest", "Interval", 20);
    Ini_PutInt("SelfTest", "FirstCheck", 1);
    Command(CommandSelfTest);
    // Put back before anything is checked, so that the seed does not outlast this run.
    Ini_PutInt("SelfTest", "Seed", 0);
    // A log that cannot be read counts as empty and fails the checks below.
    const std::string log = File_ReadAll(File_SetExt(path, "STS")).value_or("");
    EXPECT_EQ(told, String_Load(Text::SelfTestPassed)) << log << Text(Check_Run(*app.file));
    EXPECT_TRUE(log.starts_with("00000001 "));
    // 315 agrees with 300 steps and 300 / 20 = 15 intervals, so a change to either setting changes
    // this count.
    EXPECT_EQ(std::ranges::count(log, '\n'), 315);
}

}  // namespace
