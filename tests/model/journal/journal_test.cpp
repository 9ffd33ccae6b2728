/*
 * Tests the to-do items of a family file through adding, reopening, undo, copying, damage and
 * repair, and the filling of text templates. Tests write through Journal and read back through
 * JournalReader or a further Journal on the same file, so all of them must see the same state.
 * Items are numbered from 1, and an index of 0 from Add means that the item was refused. A deleted
 * item can leave an empty slot between others, which keeps their numbers and is filled by a later
 * Add.
 */
#include "model/journal/journal.h"

#include "model/copy/copy_people.h"
#include "model/copy/repair_copy.h"
#include "model/journal/todo_templates.h"
#include "model/model_test.h"
#include "platform/base/message.h"
#include "storage/records/chain.h"

namespace {

struct JournalTest : ModelTest {
    // Works through a Journal of its own, also while the test holds another. The 0 of a refused
    // item is passed on, and the loops that fill the journal end on it.
    int Add(std::u16string_view text, TodoType type = TodoOwn) {
        Journal journal(*file);
        const int index = journal.Add(type);
        if (index) journal.SetText(index, TODO_NOTE1, text);
        return index;
    }
    // Static and given the file, so that it can read copies and repaired files too.
    static std::vector<std::string> Texts(const FamilyFile& of) {
        const JournalReader journal(of);
        std::vector<std::string> texts;
        for (const TODOREC& record : journal.Records())
            texts.push_back(ToUtf8(journal.GetText(record, TODO_NOTE1)));
        return texts;
    }
    using Lines = std::vector<std::string>;
};

TEST_F(JournalTest, OnlyWhoAsksForThemMakesTheFirstItems) {
    EXPECT_EQ(Journal_CountItems(*file), 0);
    Journal journal(*file);
    journal.MakeDefaults();
    // The second call must add nothing: four items remain.
    journal.MakeDefaults();
    std::vector<int> types;
    for (const TODOREC& record : journal.Records()) types.push_back(record.Type());
    EXPECT_EQ(types, (std::vector{5, 1, 7, 8}));
    EXPECT_EQ(Texts(*file)[3], "Note a source for every fact");
    EXPECT_EQ(journal.Get(4).Stars(), 4);
    // Making the first items leaves no step to undo.
    EXPECT_FALSE(Undo_CanUndo(*file));
}

TEST_F(JournalTest, AnItemComesBackLetterByLetter) {
    Journal journal(*file);
    const int index = Add(u"Kirchenbuch Łódź 教会");
    EXPECT_EQ(journal.Get(index).Date(), DateEmpty);
    Journal_SetToDoCategory(*file, index, u"Архивы и библиотеки");
    journal.SetDate(index, DateSet(1999, 3, 4, DatePlain));
    journal.SetStars(index, 3);
    journal.SetFlag(index, TODO_DONE, true);
    Reopen();
    // The journal above was made before the file was reopened, so new readers are used from here
    // on.
    const TODOREC record = JournalReader(*file).Get(index);
    EXPECT_EQ(Journal_GetToDo(*file, index)->text, u"Kirchenbuch Łódź 教会");
    // The category is cut to 15 characters, counted as letters and not as UTF-8 bytes; the note
    // keeps its full length.
    EXPECT_EQ(Journal_GetToDo(*file, index)->category, u"Архивы и библио");
    EXPECT_EQ(record.Date(), DateSet(1999, 3, 4, DatePlain));
    // Compares the stored word itself, so a change in its layout fails here even if setters and
    // getters still agree.
    EXPECT_EQ(record.Word(0), 0x130003u);
}

TEST_F(JournalTest, EachCategoryIsOfferedOnce) {
    for (const char16_t* category : {u"Letters", u"", u"Archives", u"Letters"})
        Journal_SetToDoCategory(*file, Add(u"x"), category);
    // In the order of first use, not of the alphabet, and without the empty one.
    EXPECT_EQ(JournalReader(*file).Categories(), (std::vector<std::u16string>{u"Letters", u"Archives"}));
}

TEST_F(JournalTest, SlotsAreUsedAgainAndUndoLeavesNoStaleCopy) {
    Journal journal(*file);
    for (const auto* text : {u"a", u"b", u"c"}) Add(text);
    journal.Delete(2);
    EXPECT_EQ(Add(u"d"), 2);
    Undo_BeginAction(*file, 1);
    journal.Delete(3);
    EXPECT_EQ(journal.Count(), 2);
    Undo_Toggle(*file);
    Undo_BeginAction(*file, 1);
    // This journal was in use before the undo. If it held on to its own copy of the list, this
    // write would put back a list without c.
    journal.SetStars(1, 2);
    EXPECT_EQ(Texts(*file), (Lines{"a", "d", "c"}));
}

TEST_F(JournalTest, EachKindHasItsOwnLimit) {
    Journal journal(*file);
    while (Add(u"found", TodoOfSearch)) {
    }
    EXPECT_EQ(journal.CountSearchItems(), 900);
    journal.DeleteSearchItems();
    while (Add(u"own")) {
    }
    EXPECT_EQ(journal.Count(), 999);
    EXPECT_FALSE(journal.CanAdd());
    // The limits are counted by kind: with 999 own items no further own one fits, but a found one
    // still gets number 1000.
    EXPECT_EQ(Add(u"found", TodoOfSearch), 1000);
}

TEST_F(JournalTest, CopiesAndRepairsKeepItUnlessTheyAreForStrangers) {
    // Db_CopyMarked goes by the marks, so there has to be a marked person.
    file->marks.Set(Rec_NewInd(*file, SexMale), true);
    for (const auto* text : {u"a", u"b", u"c"}) Add(text);
    Journal(*file).Delete(2);
    Undo_BeginAction(*file, 0);
    const std::string other = File_TempFile("copy.vkw");
    for (const bool research : {true, false}) {
        std::unique_ptr<FamilyFile> copy = Db_Create(other);
        Db_CopyMarked(*file, *copy, {.research = research});
        // A research copy keeps the empty slot, so c is still item 3. Any other copy gets no
        // journal.
        EXPECT_EQ(Texts(*copy), (research ? Lines{"a", "", "c"} : Lines()));
        EXPECT_TRUE(Check_Run(*copy).IsClean());
        Db_Close(copy);
        // The next round creates a file of the same name.
        File_Delete(other);
    }
    Check_CopyRepaired(*file, other);
    std::unique_ptr<FamilyFile> repaired = Db_Open(other);
    EXPECT_EQ(Texts(*repaired), (Lines{"a", "", "c"}));
    Db_Close(repaired);
    File_Delete(other);
}

TEST_F(JournalTest, EachKindOfDamageIsNamedAndMended) {
    Add(u"a");
    const struct {
        std::size_t offset;
        Bytes bytes;
        int test;
    } cases[] = {{0, {12, 0, 15}, 51100}, {0, {22, 0, 6}, 51110},   {3, {1}, 51120},
                 {4, {1}, 51130},         {8, {0, 0, 0, 0}, 51140}, {11, {1}, 51142},
                 {12, {1}, 51150},        {16, {255, 255}, 51161},  {28, {1}, 51180}};
    for (const auto& c : cases) {
        Undo_BeginAction(*file, 1);
        Chain_WriteAt(*file, file->header.Get32(HdrJournalList), c.offset, c.bytes, 32, TODO_LIST, 0);
        const CheckReport report = Check_Run(*file);
        // ASSERT, as the lines below read the first finding.
        ASSERT_EQ(report.count, 1u) << Text(report);
        EXPECT_EQ(report.findings[0].test, c.test);
        EXPECT_TRUE(Check_Describe(report.findings[0]).starts_with(u"Research Journal has "));
        EXPECT_TRUE(Check_RunFix(*file).left.IsClean()) << c.test;
        // Only damage within the four bytes from kTextAt costs the text; after any other the
        // repair must bring back "a".
        const bool text_is_lost = c.offset >= TODOREC::kTextAt && c.offset < TODOREC::kTextAt + 4;
        EXPECT_EQ(Texts(*file), Lines{text_is_lost ? "" : "a"}) << c.test;
        // Replaces the mended item, so that the next case starts from a sound one.
        Journal(*file).Delete(1);
        Add(u"a");
    }
}

TEST_F(JournalTest, ACopyAsksBeforeItLosesItemsThatTheRepairBringsBack) {
    file->marks.Set(Rec_NewInd(*file, SexMale), true);
    for (const auto* text : {u"a", u"b", u"c"}) Add(text);
    // The header now points to a place where no list can be read, though the items themselves are
    // untouched.
    file->header.Set32(HdrJournalList, 5000000);
    const std::string other = File_TempFile("copy.vkw");
    std::unique_ptr<FamilyFile> copy = Db_Create(other);
    Message_SetWindow([](auto&&...) { return AnswerNo; });
    EXPECT_EQ(ErrorOf([&] { Db_CopyMarked(*file, *copy); }), ErrorCancelled);
    // The answer is set for the whole program, not for a file, so it is taken back for what
    // follows.
    Message_SetWindow({});
    copy.reset();
    File_Delete(other);
    EXPECT_TRUE(Check_RunFix(*file).left.IsClean());
    EXPECT_EQ(Texts(*file), (Lines{"a", "b", "c"}));
}

TEST(TodoTemplates, TokensAndTheirAlternatives) {
    // With a value, the part from %else to %end is dropped; with an empty one it takes the value's
    // place. An %else that does not follow the token directly is plain text. Without %end only the
    // word %else goes, hence "vY". A value is not searched again, so a %ps inside it stays.
    const struct {
        const char16_t *text, *value, *result;
    } cases[] = {{u"A%ps%elseY%endB", u"%", u"A%B"},
                 {u"A%ps%elseY%endB", u"", u"AYB"},
                 {u"A%psX%elseY%endB", u"%", u"A%X%elseY%endB"},
                 {u"%ps%elseY", u"v", u"vY"},
                 {u"%ps and %ps", u"<%ps>", u"<%ps> and <%ps>"}};
    for (const auto& c : cases)
        EXPECT_EQ(ToUtf8(Template_Substitute(c.text, u"%ps", c.value)), ToUtf8(c.result));
}

}  // namespace
