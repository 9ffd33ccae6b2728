/*
 * Checks an ordered list of entries kept in one chain of records. An entry is known by its slot,
 * which stays the same while inserting, moving and deleting change its position. The main test
 * makes the same random changes to a list and to a vector and compares the two now and then. The
 * others look at a record number that is used again and at damaged bytes.
 */
#include "storage/records/chain_list.h"

#include <random>

#include "storage/family_test.h"

namespace {

// One entry as the test expects it. Its place in the vector is its position in the list, while the
// slot is whatever number the list gave it.
struct Entry {
    std::uint16_t slot;
    std::uint32_t value;
    std::uint16_t word;
    Bytes data;
};

using ChainListTest = FamilyTest;

// Goes from position to slot and back again, then reads the entry by its slot. One position past
// the end must give NoSlot.
void ExpectEqual(const FamilyFile& file, RecordNo list, const std::vector<Entry>& expected) {
    ASSERT_EQ(ChainList_GetCount(file, list), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i) {
        const std::uint16_t slot = ChainList_GetNth(file, list, i);
        ASSERT_EQ(slot, expected[i].slot) << i;
        ASSERT_EQ(ChainList_PositionOf(file, list, slot), i);
        ASSERT_EQ(ChainList_GetValue(file, list, slot), expected[i].value);
        ASSERT_EQ(ChainList_GetWord(file, list, slot), expected[i].word);
        ASSERT_EQ(ChainList_GetData(file, list, slot), expected[i].data);
    }
    ASSERT_EQ(ChainList_GetNth(file, list, expected.size()), NoSlot);
}

}  // namespace

TEST_F(ChainListTest, RandomChangesMatchAVector) {
    std::mt19937 random(7);
    const auto pick = [&](std::size_t end) { return random() % end; };
    RecordNo list = ChainList_Create(*file, 26);
    std::vector<Entry> model;
    std::size_t longest = 0;
    for (int step = 0; step < 2500; ++step) {
        const auto any = [&] { return model.begin() + static_cast<std::ptrdiff_t>(pick(model.size())); };
        // At first 6 of 8 steps insert and the rest move, about 900 inserts in 1200 steps, enough
        // to reach the limit of 512. Later 6 of 16 insert, 2 move and 8 delete, so the list slowly
        // shrinks.
        const std::size_t what = step < 1200 ? pick(8) : pick(16);  // grow, then shrink
        if (model.empty() || what < 6) {
            Entry entry{0, static_cast<std::uint32_t>(random()), static_cast<std::uint16_t>(step),
                        Bytes(26, static_cast<std::uint8_t>(step))};
            const std::size_t at = pick(model.size() + 1);
            // NoSlot in place of the entry to go before means the end of the list.
            entry.slot = ChainList_InsertBefore(*file, list, entry.value, entry.word, entry.data,
                                                at == model.size() ? NoSlot : model[at].slot);
            // A full list refuses the entry with NoSlot and stays as it was, so the vector isn't
            // changed either.
            ASSERT_EQ(entry.slot == NoSlot, model.size() == 512);
            if (entry.slot != NoSlot) model.insert(model.begin() + static_cast<std::ptrdiff_t>(at), entry);
        } else if (what < 8) {
            const auto from = any(), to = any();
            // The entry and the target's slot are copied, because erasing from the vector makes
            // both iterators invalid. The target is then looked up again by its slot. Moving an
            // entry before itself changes nothing.
            const Entry moved = *from;
            const std::uint16_t before = to->slot;
            ChainList_MoveBefore(*file, list, moved.slot, before);
            if (moved.slot != before) {
                model.erase(from);
                const auto place = std::find_if(model.begin(), model.end(),
                                                [&](const Entry& e) { return e.slot == before; });
                model.insert(place, moved);
            }
        } else {
            const auto gone = any();
            ChainList_Delete(*file, list, gone->slot);
            model.erase(gone);
        }
        longest = std::max(longest, model.size());
        if (step % 100 == 0) ExpectEqual(*file, list, model);
        // An ASSERT in ExpectEqual only leaves that function, so the test has to stop by itself.
        if (HasFatalFailure()) return;
    }
    ExpectEqual(*file, list, model);
    // The chain has 32 bytes at its head and 40 for each slot, so 512 entries would take 20512. It
    // is as long as the longest list ever was, since a deleted slot is taken before a new one is
    // added.
    EXPECT_EQ(Chain_GetLength(*file, list), 32 + longest * 40);  // slots are used again
}

// A list that takes the record number of an earlier one must not show that one's entries, nor may undo.
TEST_F(ChainListTest, ANewListUnderAnOldNumberIsEmpty) {
    const RecordNo first = ChainList_Create(*file, 0);
    ChainList_Append(*file, first, 1, 0, {});
    // The first list must be settled before the action begins, so that the undo has its entry to
    // bring back.
    Cache_Commit(*file);
    Undo_BeginAction(*file, 12);
    ChainList_Free(*file, first);
    const RecordNo second = ChainList_Create(*file, 0);
    ASSERT_EQ(second, first);
    EXPECT_EQ(ChainList_GetCount(*file, second), 0u);
    Undo_Toggle(*file);
    EXPECT_EQ(ChainList_GetCount(*file, first), 1u);
}

TEST_F(ChainListTest, DamagedListsRaiseAnError) {
    const RecordNo list = ChainList_Create(*file, 4);
    for (int i = 0; i < 3; ++i) ChainList_Append(*file, list, 0, 0, {});
    const Bytes sound = Chain_Read(*file, list);
    const std::pair<std::size_t, std::uint16_t> damages[] = {{4, 1}, {20, 5}, {22, 4}, {26, 3}, {32 + 2, 0}};
    // Each case spoils one 16-bit value in a fresh copy of the sound bytes, so no damage can hide
    // behind another. The first four lie in the head, the last in the first entry.
    for (const auto& [at, value] : damages) {
        Bytes bytes = sound;
        Store16(&bytes[at], value);
        Chain_Write(*file, list, bytes, FIELDCODE_NONE, 0);
        EXPECT_EQ(ErrorOf([&] { ChainList_GetNth(*file, list, 2); }), 521) << at;
    }
}
