// Words typed before: what they propose, and how they lie in the family file.

#include <gtest/gtest.h>

#include <map>

#include "model/model_test.h"
#include "storage/file/file_hooks.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

// Adds in the order given, so the last argument is the word typed latest and gets index 0 in the
// list.
WordList Make(std::initializer_list<const char16_t*> words) {
    WordList list;
    for (const char16_t* word : words) list.Add(word);
    return list;
}

TEST(WordList, KeepsTheLatestAndTheirSpelling) {
    // Case is ignored when words are compared, but the latest spelling wins: BOSTON replaces
    // Boston and moves to the front, before Salem. The single letter x isn't kept at all, which
    // leaves two words.
    WordList list = Make({u"Boston", u"x", u"Salem", u"BOSTON"});
    ASSERT_EQ(list.Count(), 2u);
    EXPECT_EQ(list.Word(0), u"BOSTON");
    // Makes sixty different words, from Place AA0 (i = 0) over Place AA1 (i = 26) to Place HH2 (i
    // = 59). That is enough to fill the list and to push out Salem, the oldest one.
    for (int i = 0; i < 60; ++i)
        list.Add(u"Place " + std::u16string(2, char16_t(u'A' + i % 26)) + char16_t(u'0' + i / 26));
    EXPECT_EQ(list.Count(), WordList::Capacity);
    EXPECT_EQ(list.Find(u"Salem"), -1);

    list.Add(std::u16string(40000, u'x'));
    EXPECT_EQ(list.Count(), WordList::Capacity) << "a word that doesn't fit pushes none out";
    const WordList names = Make({u"Smythe", u"smith", u"Smart"});
    // The beginning is compared without regard to case. Smart is the first in the alphabet here,
    // but also the latest word, so the next test tries both orders.
    EXPECT_EQ(names.Word(names.FindBeginning(u"sm")), u"Smart");
    EXPECT_EQ(names.FindBeginning(u"smu"), -1);
    // Every word begins with the empty text, yet nothing is proposed before a letter is typed.
    EXPECT_EQ(names.FindBeginning(u""), -1);
    const WordList doubtful = Make({u"Salem?"});
    // A word ending in a question mark is proposed while letters are missing, but no longer when
    // only the mark is: whoever typed Salem would otherwise get the doubt added.
    EXPECT_EQ(doubtful.FindBeginning(u"Sale"), 0);
    EXPECT_EQ(doubtful.FindBeginning(u"Salem"), -1);
}

TEST(WordList, ProposesTheFirstInTheAlphabetHoweverTheyWereTyped) {
    // Smith begins Smithson, so it comes first in the alphabet. In one of the two lists it is the
    // older word, which shows that age doesn't decide.
    for (const WordList& list : {Make({u"Smith", u"Smithson"}), Make({u"Smithson", u"Smith"})})
        EXPECT_EQ(list.Word(list.FindBeginning(u"smi")), u"Smith");
}

TEST(WordList, ComesBackByteForByteOrEmpty) {
    WordList list = Make({u"Boston", u"Łódź", u"Salem"});
    // Typing a word again moves it to the front without a second entry: the order is now Boston,
    // Salem, Łódź.
    list.Add(u"Boston");
    const Bytes bytes = list.Save();
    const WordList again = WordList::Load(bytes);
    ASSERT_EQ(again.Count(), 3u);
    EXPECT_EQ(again.Word(0), u"Boston");
    EXPECT_EQ(again.Word(2), u"Łódź");
    EXPECT_EQ(again.Save(), bytes);
    // A list that was read without trouble has nothing new to be saved.
    EXPECT_FALSE(again.changed);

    // Each case damages its own copy of the good bytes. The result must be an empty list that also
    // says it has changed, which tells it from one that was saved empty.
    const auto broken = [&bytes](auto change) {
        Bytes copy = bytes;
        change(copy);
        const WordList result = WordList::Load(copy);
        return result.Count() == 0 && result.changed;
    };
    EXPECT_TRUE(broken([](Bytes& b) { b.resize(20); }));
    EXPECT_TRUE(broken([](Bytes& b) { b.pop_back(); }));
    EXPECT_TRUE(broken([](Bytes& b) { b[0] = 1; }));
    EXPECT_TRUE(broken([](Bytes& b) {
        // With the low byte first these two make 0x7FFF, or 32767, far more words than the bytes
        // can hold.
        b[4] = 0xFF;
        b[5] = 0x7F;
    }));                                                   // a huge count
    EXPECT_TRUE(broken([](Bytes& b) { b[32] = b[34]; }));  // one place twice
}

struct WordListsTest : ModelTest {
    WordListsTest() { FastField_Startup(); }
};

TEST_F(WordListsTest, ComeAlongIntoACopy) {
    // Boston is added last, so finding it at index 0 of the copy shows that the order came along
    // and not just the words.
    for (const char16_t* place : {u"Salem", u"Boston"}) FastField_GetList(*file, IND_LINE_2)->Add(place);
    const auto copy = std::make_shared<FamilyFile>();
    File_RunCopy(*file, *copy, {});
    ASSERT_EQ(FastField_GetList(*copy, IND_LINE_2)->Count(), 2u);
    EXPECT_EQ(FastField_GetList(*copy, IND_LINE_2)->Word(0), u"Boston");
}

// What was typed in one field is offered in those of its kind, and in no others.
TEST_F(WordListsTest, OnlyFieldsOfOneKindShareWords) {
    const std::vector<std::vector<FIELDCODE>> kinds = {{IND_LINE_0, IND_LINE_1, MRG_LINE_0, MRG_LINE_2},
                                                       {IND_STREET_1, IND_STREET_2},
                                                       {IND_LINE_2},
                                                       {IND_LINE_14},
                                                       {IND_DEATH_CAUSE},
                                                       {ATTCH_CATEGORY},
                                                       {IND_CITY},
                                                       {IND_STATE},
                                                       {IND_ZIP},
                                                       {IND_COUNTRY},
                                                       {IND_NAME},
                                                       {SRC_TITLE},
                                                       {SRC_AUTHOR},
                                                       {SRC_PUBFACTS},
                                                       {SRC_LOCATION}};
    // Remembers for each list the first kind that led to it. Lists are told apart by address, not
    // by content, as all are empty here.
    std::map<const WordList*, std::size_t> seen;
    for (std::size_t kind = 0; kind < kinds.size(); ++kind)
        for (const FIELDCODE field : kinds[kind]) {
            const WordList* words = FastField_GetList(*file, field).get();
            ASSERT_NE(words, nullptr) << field;
            // emplace leaves an existing entry alone and returns it. If a field of another kind
            // gets the same list, the kind stored there is the earlier one, and the comparison
            // fails.
            EXPECT_EQ(seen.emplace(words, kind).first->second, kind) << field;
        }
    // Catches the opposite case, fields of one kind with separate lists: if IND_STREET_2 had its
    // own, each check above would pass, but there would be 16 lists for 15 kinds.
    EXPECT_EQ(seen.size(), kinds.size());
}

TEST_F(WordListsTest, StayWithTheFile) {
    FastField_GetList(*file, IND_LINE_2)->Add(u"Salem");
    Reopen();
    ASSERT_EQ(FastField_GetList(*file, IND_LINE_2)->Count(), 1u);
    EXPECT_EQ(FastField_GetList(*file, IND_LINE_4)->Count(), 0u);
    // A field that keeps no words gives null, whereas one without any words yet gives an empty
    // list, as IND_LINE_4 does.
    EXPECT_EQ(FastField_GetList(*file, IND_SEX), nullptr);
    EXPECT_TRUE(FastField_IsOn(*file, IND_LINE_2));
    FastField_SetOn(*file, IND_LINE_2, false);
    EXPECT_FALSE(FastField_IsOn(*file, IND_LINE_2));
    // Switching is done for one list, so other fields go on proposing.
    EXPECT_TRUE(FastField_IsOn(*file, IND_LINE_4));
}

}  // namespace
