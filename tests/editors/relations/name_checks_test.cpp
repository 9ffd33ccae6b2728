/*
 * Checks the questions asked when a name is typed over another, and the doubts raised about a new
 * surname or given name. Message boxes are answered by the fixture, which keeps the text of the
 * last one, so a test clears it, calls a check and reads what was said. An empty text means that
 * no box came up.
 */
#include "editors/relations/name_checks.h"

#include "editors/relations/people_commands_test.h"
#include "platform/ui/dialogs/msgbox.h"

namespace {

struct NameChecksTest : PeopleCommandsTest {
    NameChecksTest() {
        // The comma stores the text first and then returns the answer. Each box overwrites the
        // last, so only the final one of a call can be read.
        MsgBox_SetAnswer(
            [this](const std::u16string& text, unsigned) { return read = ToUtf8(text), answer; });
    }
    // The handler holds a pointer to this fixture and must not outlive it.
    ~NameChecksTest() override { MsgBox_SetAnswer(nullptr); }

    std::string read;
    int answer = IDYES;
};

// The one who is shown beside the name says nothing new: another relative tells who it is.
TEST_F(NameChecksTest, AnotherNameIsAskedAboutByARelativeWhoIsNotShown) {
    // Mary has a second family with Bob, outside the shown one. Renaming her there names Bob,
    // since John and Ann are already on view. John has no relative elsewhere, so he gets the plain
    // question.
    const RecordNo shown = Family(john, mary, {ann}).marriage;
    Family(0, mary, {bob});
    const RecordNo zoe = Person(u"Zoe Hill", SexFemale);
    Family(bob, zoe, {});
    const struct {
        RecordNo person, marriage;
        const char* text;
    } cases[] = {
        {john, shown, "Do you want to change the name of John Smith to Max Wood?"},
        {john, 0, "You typed Max Wood over the name of the spouse of Mary Jones."},
        {mary, shown, "You typed Max Wood over the name of a parent of Bob Smith."},
        {ann, shown, "Do you want to change the name of Ann Smith to Max Wood?"},
        {ann, 0, "You typed Max Wood over the name of a child of John Smith."},
        {bob, 0, "You typed Max Wood over the name of the spouse of Zoe Hill."},
    };
    for (const auto& each : cases) {
        answer = IDYES;
        // The blanks round the name are cut off before it is asked about. After a No a second box
        // says that the name stays, and that is the text left in "read".
        EXPECT_TRUE(
            Rel_ConfirmRename(nullptr, *file, each.person, each.marriage, u" Max Wood ", Rename::Ask));
        EXPECT_TRUE(read.starts_with(each.text)) << read << "\n" << each.text;
        answer = IDNO;
        EXPECT_FALSE(Rel_ConfirmRename(nullptr, *file, each.person, each.marriage, u"Max Wood", Rename::Ask));
        EXPECT_EQ(read, "The name stays as it was.");
    }
    answer = IDYES;
    // The same person and marriage as in the row that named John Smith, but here the plain
    // question is asked.
    EXPECT_TRUE(Rel_ConfirmRename(nullptr, *file, ann, 0, u"Max Wood", Rename::AskOnFactsPage));
    EXPECT_TRUE(read.starts_with("Do you want to change the name of Ann Smith")) << read;
    // Cleared so that the empty text below proves three calls silent: a name that differs by a
    // blank only, Allow and Refuse.
    read.clear();
    EXPECT_TRUE(Rel_ConfirmRename(nullptr, *file, john, shown, u"John Smith ", Rename::Ask));
    EXPECT_TRUE(Rel_ConfirmRename(nullptr, *file, john, shown, u"Max", Rename::Allow));
    EXPECT_FALSE(Rel_ConfirmRename(nullptr, *file, john, shown, u"Max", Rename::Refuse));
    EXPECT_EQ(read, "");
    // A blank name is refused although the answer is still Yes, and the user is told.
    EXPECT_FALSE(Rel_ConfirmRename(nullptr, *file, john, shown, u" ", Rename::Ask));
    EXPECT_NE(read, "");
}

TEST_F(NameChecksTest, AMarriedNameAndATitleAreDoubted) {
    Family(john, mary, {});
    // The new name is stored first, because the checks get only the one before it and read the
    // present one from the file. The text is cut at its first comma.
    const auto rename = [&](const char16_t* name, const char16_t* surname_before,
                            const char16_t* given_before) {
        Ind_SetName(*file, mary, IND_NAME, Name_SetText(name));
        read.clear();
        Rel_CheckSpouseSurname(nullptr, *file, mary, surname_before);
        Rel_CheckGivenNames(nullptr, *file, mary, given_before);
        return read.substr(0, read.find(','));
    };
    // A doubt needs a change: her husband's surname is doubted when it was Jones before, but not
    // when it was already "smith", whatever the case. In the same way "Mrs." passes if the given
    // names began with it before.
    EXPECT_EQ(rename(u"Mary Smith", u"Jones", u"Mary"), "Mary Smith has the same surname as her spouse");
    EXPECT_EQ(rename(u"Mary Smith", u"smith", u"Mary"), "") << "it had been so before";
    EXPECT_EQ(rename(u"Mary Jones", u"Smith", u"Mary"), "");
    EXPECT_EQ(rename(u"Mrs. Mary Jones", u"Jones", u"Mary"),
              "This name begins with a word that isn't a given name");
    EXPECT_EQ(rename(u"Mrs. Mary Jones", u"Jones", u"Mrs."), "");
}

}  // namespace
