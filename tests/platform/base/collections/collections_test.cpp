/*
 * Fills small containers, packs and sorts them, and compares the outcome with values worked out by
 * hand or by the standard library. The sorting cases share a fixture that picks the algorithm
 * through a setting, so they run twice; the others stand alone. Much of the weight lies on the
 * edges: offsets far outside, a buffer given to itself, packed data that can't be unpacked, and
 * comparisons that contradict themselves.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <numeric>
#include <random>

#include "platform/base/collections/bit_set.h"
#include "platform/base/collections/buf_array.h"
#include "platform/base/collections/byte_buf.h"
#include "platform/base/collections/dyn_str.h"
#include "platform/base/collections/key_map.h"
#include "platform/base/collections/paged_array.h"
#include "platform/base/collections/sort_items.h"
#include "platform/base/collections/str_hash.h"
#include "platform/base/errors/debug_report.h"
#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "texts/labels.h"

namespace {

using namespace std::string_literals;

TEST(PagedArray, ElementsBeginAsZeroAndNeverMove) {
    PagedArray<int> array;
    int& early = PagedArray_At(array, 5) = 7;
    EXPECT_EQ(PagedArray_At(array, 2'000'000), 0);
    EXPECT_EQ(&PagedArray_At(array, 5), &early);
    // Reading creates a page too: 5 and 2,000,000 lie on different ones, and the far one was only
    // read. Its coming must not move the elements already there.
    EXPECT_EQ(std::ranges::count_if(array.pages, [](const auto& page) { return page != nullptr; }), 2);
    PagedArray_Free(array);
    EXPECT_EQ(PagedArray_At(array, 5), 0);
}

TEST(BitSet, NumbersBeyondTheLastMarkAreOff) {
    BitSet set;
    BitSet_Set(set, 70'000);
    BitSet_Set(set, 3);
    EXPECT_FALSE(BitSet_TestAndClear(set, UINT32_MAX));
    EXPECT_TRUE(BitSet_TestAndClear(set, 70'000));
    EXPECT_FALSE(BitSet_Test(set, 70'000));
    EXPECT_TRUE(BitSet_Test(set, 3));
}

std::string Content(const ByteBuf& buffer) { return {buffer.At(0).begin(), buffer.At(0).end()}; }

TEST(ByteBuf, TextsJoinOrStayApart) {
    ByteBuf buffer;
    buffer.AppendText("ab");
    buffer.AppendText("cd");
    buffer.AppendSz("ef");
    buffer.InsertText(1, "-");
    EXPECT_EQ(Content(buffer), "a-bcd\0ef\0"s);
    // Six bytes go, which leaves "a-" and a zero. The buffer is then its own source twice: it is
    // doubled to six bytes, and the two from offset 4 on are put in at 1. Growing must not spoil
    // the source while it is read.
    buffer.Erase(2, 6);
    buffer.AppendBuf(buffer);
    buffer.Insert(1, buffer.At(4));
    EXPECT_EQ(Content(buffer), "a-\0-\0a-\0"s);
}

TEST(ByteBuf, NoOffsetLeadsOutside) {
    ByteBuf buffer, other;
    buffer.InsertText(SIZE_MAX, "abcdef");
    std::uint8_t out[4];
    EXPECT_EQ(buffer.Read(out, 4), 2u);
    // 7 is just past the six bytes, and the largest value makes a sum of offset and count wrap
    // round: 2 + SIZE_MAX is 1. AppendRange refuses a range that doesn't fit and appends nothing,
    // whereas Erase cuts its count to what is there.
    for (const std::size_t far : {std::size_t{7}, std::size_t{UINT32_MAX}, SIZE_MAX}) {
        EXPECT_EQ(buffer.Read(out, far), 0u);
        EXPECT_FALSE(other.AppendRange(buffer, far, 2));
        EXPECT_FALSE(other.AppendRange(buffer, 2, far));
        buffer.Erase(far, far);
    }
    EXPECT_TRUE(other.AppendRange(buffer, 4, 2));
    EXPECT_EQ(Content(other), "ef");
    buffer.Erase(2, SIZE_MAX);
    EXPECT_EQ(Content(buffer), "ab");

    DwordArray array;
    array.SetCount(2);
    EXPECT_THROW(array.At(2), std::out_of_range);
}

TEST(ByteBuf, ComesBackFromPackingOrTellsThatItDoesnt) {
    ByteBuf plain;
    for (int i = 0; i < 3000; ++i) plain.AppendSz("Anna " + std::to_string(i));
    for (const bool binary : {false, true}) {
        ByteBuf packed, back;
        packed.Implode({}, binary);
        back.Explode(packed);
        packed.Implode(plain, binary);
        back.InsertText(0, "head");
        back.Explode(packed);
        EXPECT_EQ(Content(back), "head" + Content(plain));

        EXPECT_THROW(back.Explode(packed, 100), ProgramError);
        packed.Reserve(packed.Length() / 2, true);
        EXPECT_THROW(back.Explode(packed), ProgramError);
        // Explode appends to what is there, so a failure halfway could leave a part behind. Both
        // failed calls must leave just "head" and the texts of the good one.
        EXPECT_EQ(back.Length(), 4 + plain.Length());
    }
}

TEST(KeyMap, TheFirstValueStaysUnlessItIsReplaced) {
    KeyMap map;
    EXPECT_EQ(map.Lookup(1, 2, 3), KeyMap::None);
    EXPECT_EQ(map.Lookup(1, 2, 3, 7), 7);
    EXPECT_EQ(map.Lookup(1, 2, 3, 9), 7);
    EXPECT_EQ(map.Lookup(3, 2, 1), KeyMap::None);
    EXPECT_EQ(map.Lookup(1, 2, 3, 9, true), 9);
    EXPECT_EQ(map.Lookup(1, 2, 3), 9);
}

TEST(StrHash, ANumberNamesItsTextForGood) {
    StrHash set;
    const int census = set.Add(u"Census"), church = set.Add(u"Church"), wills = set.Add(u"Éire");
    EXPECT_EQ(set.StringAt(census), u"Census");
    // Case is ignored, also beyond ASCII, and the known number comes back, but an accent does tell
    // texts apart. Find adds nothing, so the count stays at three.
    EXPECT_EQ(set.Add(u"CHURCH"), church);
    EXPECT_EQ(set.Find(u"éire"), wills);
    EXPECT_EQ(set.Find(u"Eire"), StrHash::None);
    EXPECT_EQ(set.Count(), 3);
}

TEST(DynStr, FormatsAnyLengthAndItself) {
    const std::string note(100'000, 'x');
    DynStr text(note);
    // Two arguments point into the buffer that receives the result, so they must be read before it
    // is overwritten. The result has 100,000 + 1 + 100,000 + 1 + 3 = 200,005 characters.
    text.Format("%s|%s|%03d", text.Text(), text.Text(), 7);
    EXPECT_EQ(text.Text(), note + "|" + note + "|007");

    text.Assign("/home");
    // strcat needs the old text and its zero in the locked buffer. The 10 are 5 characters of
    // "/home" and 5 of "/anna".
    std::strcat(text.LockBuffer(10).data(), "/anna");
    text.UnlockBuffer();
    EXPECT_EQ(text.Concat("/").Text(), "/home/anna/"s);
}

TEST(DebugReport, OnlyFailedChecksAreShownAndTheRunGoesOn) {
    std::vector<std::u16string> shown;
    Message_SetWindow([&](const std::u16string& text, int, const std::u16string& title) {
        shown.push_back(title + u"|" + text);
        return AnswerOk;
    });
    const std::string check(5000, 'x');
    Dbg_Report("%s: %s(%d)\n", "eNew", "tree", 7);
    // A message with this mark in front is shown. What follows up to the next exclamation mark is
    // the title, the rest is the text, without the newline at its end.
    Dbg_Report("!OBNOXIOUS!DISOBEYED!%s != db: %s(%d)\n", check.c_str(), "tree", 12);
    Dbg_Report("!OBNOXIOUS!");
    Message_SetWindow({});
    EXPECT_EQ(shown, (std::vector{u"DISOBEYED|" + ToUtf16(check) + u" != db: tree(12)", u"|"s}));
}

// The constructor writes the parameter into the setting before the test body runs, true for heap
// sort. The generator starts from the same seed in each test, so a failure can be repeated.
class SortItems : public testing::TestWithParam<bool> {
  protected:
    SortItems() { Ini_PutBool(Label(Name::ProgramSection), "UseHeapSort", GetParam()); }
    static void Sort(std::vector<int>& items, const std::function<int(int, int)>& compare) {
        Sort_Items(
            items.size(), [&](std::size_t a, std::size_t b) { return compare(items.at(a), items.at(b)); },
            [&](std::size_t a, std::size_t b) { std::swap(items.at(a), items.at(b)); }, true);
    }
    std::mt19937 random{5};
};

TEST_P(SortItems, OrdersWithFewComparisonsAlsoWhenMostAreEqual) {
    for (const int count : {0, 1, 2, 3, 4, 17, 5000}) {
        for (const unsigned kinds : {0u, 1u, 2u, 7u, 100'000u}) {  // 0: up and down again
            std::vector<int> items(count);
            // For 4 items without kinds this gives 0, 1, 2, 1; a single kind makes all items
            // equal.
            for (int i = 0; i < count; ++i)
                items[i] = kinds ? static_cast<int>(random() % kinds) : std::min(i, count - i);
            std::vector<int> expected = items;
            std::ranges::sort(expected);
            int comparisons = 0;
            Sort(items, [&](int a, int b) { return ++comparisons, a - b; });
            ASSERT_EQ(items, expected) << count << " " << kinds;
            // For 5000 items this allows 300,000 comparisons, while comparing each pair once would
            // take about 12.5 million.
            ASSERT_LE(comparisons, 60 * count) << count << " " << kinds;
        }
    }
}

TEST_P(SortItems, TellsItsProgressOnlyWhereItIsWanted) {
    for (const bool wanted : {false, true}) {
        int boxes = 0;
        Sort_Items(
            9, [&](std::size_t, std::size_t) { return boxes = WaitBox_ActiveRanges(), 0; },
            [](std::size_t, std::size_t) {}, wanted);
        EXPECT_EQ(boxes, wanted);
    }
}

TEST_P(SortItems, EndsAndKeepsAllWhenTheComparisonLies) {
    int turn = 1;
    // These answer always greater, always less, turn about, and at random. Swaps can't lose an
    // item, so what matters is that the sort ends and asks for no index outside 0 to 299, on which
    // at() would throw.
    const std::function<int(int, int)> liars[] = {
        [](int, int) { return 1; }, [](int, int) { return -1; }, [&](int, int) { return turn = -turn; },
        [&](int, int) { return static_cast<int>(random() % 3) - 1; }};
    std::vector<int> all(300);
    std::iota(all.begin(), all.end(), 0);
    for (const auto& liar : liars) {
        std::vector<int> items = all;
        Sort(items, liar);
        EXPECT_TRUE(std::ranges::is_permutation(items, all));
    }
}

INSTANTIATE_TEST_SUITE_P(QuickAndHeap, SortItems, testing::Bool());

}  // namespace
