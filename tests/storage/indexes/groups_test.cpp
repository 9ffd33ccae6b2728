/*
 * Builds groups over eight known people and compares their members, read back one position at a
 * time, with literal lists. The tests change groups, sort them, delete people and copy groups, and
 * look again after undo, redo and reopening. Record numbers stand in the expected lists as plain
 * digits, so the tests rely on a new file numbering its people from 1 to 8.
 */
#include "storage/indexes/groups.h"

#include "platform/base/resources/texts.h"
#include "storage/people_test.h"

namespace {

// Eight people. By name they stand in the order of their numbers, by birth in the opposite one; person 3 also
// has an alternate name, which comes last.
struct GroupsTest : PeopleTest {
    GroupsTest() {
        for (RecordNo n = 1; n <= people.size(); ++n) {
            // Person 1 is born in 1899 and person 8 in 1892, which makes the two orders opposite.
            people[n - 1] = Add(
                {u"Person " + ToUtf16(std::to_string(n)), n == 3 ? u"Zoe" : u"", 1900 - static_cast<int>(n)});
        }
        Undo_BeginAction(*file, 20);
    }

    // Reads through the group's current order, so the same helper shows both the stored and the
    // sorted sequence.
    std::vector<RecordNo> Members(GroupNo group) const {
        std::vector<RecordNo> members;
        for (std::uint32_t i = 0; i < Group_GetSize(*file, group); ++i)
            members.push_back(Group_GetMember(*file, group, i).individual);
        return members;
    }
    GroupNo NewGroup(std::initializer_list<RecordNo> members) {
        const GroupNo group = Group_CreateList(*file);
        for (const RecordNo member : members) Group_AddMember(*file, group, member);
        return group;
    }
    void Mark(std::initializer_list<RecordNo> marked) {
        file->marks.Clear();
        for (const RecordNo person : marked) file->marks.Set(person, true);
    }

    std::array<RecordNo, 8> people;
};
using People = std::vector<RecordNo>;

TEST_F(GroupsTest, KeepsChangesOfSeveralGroupsUntilTheCommit) {
    const GroupNo a = NewGroup({5, 2, 7}), b = NewGroup({1});
    EXPECT_EQ(a, GroupFirstList);
    EXPECT_FALSE(Group_AddMember(*file, a, 2));
    Group_AddMember(*file, GroupCommon, 4);
    // Forty more groups are changed within the same action, and the first one must still read
    // correctly before anything is reopened.
    for (int i = 0; i < 40; ++i) NewGroup({people[i % 8]});
    EXPECT_EQ(Members(a), (People{5, 2, 7}));
    Reopen();
    EXPECT_EQ(Members(a), (People{5, 2, 7}));
    EXPECT_EQ(Members(b), People{1});
    EXPECT_EQ(Members(GroupCommon), People{4});
    EXPECT_TRUE(Group_IsMember(*file, 4, GroupCommon));
    EXPECT_EQ(Group_GetSize(*file, GroupEveryone), 9u) << "an alternate name is an entry of its own";
}

TEST_F(GroupsTest, ListsItsMembersInTheOrderAskedFor) {
    const GroupNo group = NewGroup({5, 2, 7});
    Group_SetOrder(*file, group, GroupOrder::NameUp);
    EXPECT_EQ(Members(group), (People{2, 5, 7}));
    // Down means the latest birth first: 2 is born in 1898, 5 in 1895 and 7 in 1893, which happens
    // to give the same list as the names going up.
    Group_SetOrder(*file, group, GroupOrder::BirthDown);
    EXPECT_EQ(Members(group), (People{2, 5, 7}));
    Group_SetOrder(*file, group, GroupOrder::NameDown);
    EXPECT_EQ(Members(group), (People{7, 5, 2}));
    // Sorting must not overwrite the sequence in which the members were added, or this couldn't
    // bring back 5, 2, 7.
    Group_SetOrder(*file, group, GroupOrder::Stored);
    EXPECT_EQ(Members(group), (People{5, 2, 7}));
    Group_MarkMembers(*file, group);
    EXPECT_EQ(file->marks.Count(), 3u);
    EXPECT_TRUE(file->marks.Has(2) && file->marks.Has(5) && file->marks.Has(7));
}

TEST_F(GroupsTest, UndoAndRedoTakeMembersBackAndForth) {
    const GroupNo a = NewGroup({1, 2}), b = NewGroup({3});
    Undo_BeginAction(*file, 50);
    Undo_BeginAction(*file, 20);
    Group_AddMember(*file, a, 4);
    Group_Delete(*file, b);
    // c gets the number b had, so undo has to bring back {3} and redo {8} under one and the same
    // number.
    const GroupNo c = NewGroup({8});
    EXPECT_EQ(c, b) << "the number is free again";
    Group_AddMember(*file, GroupCommon, 6);
    // The second round starts from a redone state instead of fresh changes.
    for (int i = 0; i < 2; ++i) {
        Undo_Toggle(*file);
        EXPECT_EQ(Members(a), (People{1, 2}));
        EXPECT_EQ(Members(b), People{3});
        EXPECT_EQ(Members(GroupCommon), People{});
        EXPECT_FALSE(Group_IsMember(*file, 6, GroupCommon));
        Undo_Toggle(*file);
        EXPECT_EQ(Members(a), (People{1, 2, 4}));
        EXPECT_EQ(Members(c), People{8});
        EXPECT_EQ(Members(GroupCommon), People{6});
    }
    Reopen();
    EXPECT_EQ(Members(a), (People{1, 2, 4}));
    EXPECT_EQ(Members(c), People{8});
}

TEST_F(GroupsTest, DeletedPeopleLeaveAtOnceAndComeBackWithUndo) {
    const GroupNo group = NewGroup({1, 2, 3, 4});
    Group_AddMember(*file, GroupCommon, 2);
    Group_SetOrder(*file, group, GroupOrder::NameDown);
    Undo_BeginAction(*file, 20);
    Remove(2);
    Remove(4);
    EXPECT_EQ(Members(group), (People{3, 1}));
    Undo_Toggle(*file);
    EXPECT_EQ(Members(group), (People{4, 3, 2, 1}));
    Undo_Toggle(*file);
    EXPECT_EQ(Members(GroupCommon), People{});
    const RecordNo meanwhile = Ind_TakeRecord(*file);
    EXPECT_GT(meanwhile, 8u) << "their numbers aren't given out before the commit";
    Undo_BeginAction(*file, 20);
    const RecordNo reused = Ind_TakeRecord(*file);
    EXPECT_TRUE(reused == 2 || reused == 4);
    // The number belongs to a person again, so the membership itself must be gone; merely skipping
    // members without a record would let the newcomer in.
    EXPECT_EQ(Members(group), (People{3, 1})) << "whoever gets the number isn't a member";
    EXPECT_FALSE(Group_IsMember(*file, reused, group));
    Reopen();
    // The chosen order doesn't outlast the reopening: this is the stored sequence, no longer
    // NameDown.
    EXPECT_EQ(Members(group), (People{1, 3}));
}

TEST_F(GroupsTest, CopiesMembersUnderTheirNewNumbers) {
    const GroupNo group = NewGroup({1, 2, 3});
    const GroupNo copy = Group_CopyToFile(*file, group, *file);
    EXPECT_TRUE(Group_Equal(*file, group, copy));
    Group_AddMember(*file, copy, 4);
    EXPECT_FALSE(Group_Equal(*file, group, copy));
    // A result of 0 drops the member. {1, 2, 3} becomes {5, 7}, and below {1, 2, 3, 4} becomes {5,
    // 7, 8}.
    const auto map = [](RecordNo n) { return n == 2 ? 0 : n + 4; };
    EXPECT_EQ(Members(Group_CopyToFile(*file, group, *file, GroupNone, false, map)), (People{5, 7}));
    Group_RemapMembers(*file, copy, map);
    EXPECT_EQ(Members(copy), (People{5, 7, 8}));
}

}  // namespace
