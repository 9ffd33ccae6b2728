// The last action outlasts a kill and a power cut, and can still be taken back.

#include "platform/base/container/fake_disk.h"
#include "storage/file/streams.h"
#include "storage/indexes/btree.h"
#include "storage/indexes/groups.h"
#include "storage/objects/object_store.h"
#include "storage/people_test.h"
#include "storage/records/aux_record.h"
#include "storage/stored_notes.h"
#include "support/full_disk.h"

namespace {

// Of everything that lies in the pages, in streams of its own or only in memory.
struct SavedActionTest : WithNotes<PeopleTest> {
    // The action is begun last, so everything before it belongs to the state an undo comes back
    // to. The five people share one birth year, and `before` expects them in the order of their
    // record numbers.
    SavedActionTest() {
        for (int i = 0; i < 5; ++i) Add({u"Person " + std::u16string(1, u'a' + i), u"", 1900});
        group = Group_CreateList(*file);
        for (const RecordNo n : {1, 2, 3}) Group_AddMember(*file, group, n);
        changed = NewNote("old"), deleted = NewNote("doomed");
        Undo_BeginAction(*file, 20);
    }

    // Touches people, groups and notes, so that whatever a save or an undo leaves out shows up.
    // Person 3, now born in 1700, comes first, the child of 1950 gets record 6 and comes last, and
    // person 2 is gone from the group too: "3 1 4 5 6 | 1 3 6". Content doesn't show the deleted
    // and the created note; the tests read them by id.
    void Act() {
        Remove(2);
        Change(3, {u"Renamed", u"", 1700});
        const RecordNo child = Add({u"Child", u"", 1950});
        Group_AddMember(*file, group, child);
        Group_AddMember(*file, Group_CreateList(*file), 1);
        WriteNote(changed, "new, and longer");
        ObjStore_FreeFileId(*file, deleted);
        created = NewNote("created");
    }

    // Drops the streams before the storage they were opened from, without going through Db_Close.
    // The power cut test needs it twice: to put a fake disk under an open file, and to leave that
    // disk after the cut.
    void LetGo() {
        File_RunRelease(*file);
        for (auto& stream : file->streams) stream.reset();
        file->storage.reset();
    }

    // People by birth, the group's members, how many groups, the note that changes.
    std::string Content() const {
        std::string text;
        for (std::uint32_t i = 0; i < NameNdx_GetCount(*file, IndList::All, IndOrder::ByBirth); ++i)
            text += std::to_string(NameNdx_GetAt(*file, i, IndList::All, IndOrder::ByBirth).individual) + " ";
        text += "| ";
        for (std::uint32_t i = 0; i < Group_GetSize(*file, group); ++i)
            text += std::to_string(Group_GetMember(*file, group, i).individual) + " ";
        int groups = 0;
        for (GroupNo n = Group_NextList(*file); n; n = Group_NextList(*file, n)) ++groups;
        return text + "| " + std::to_string(groups) + " | " + ReadNote(changed);
    }
    const std::string before = "1 2 3 4 5 | 1 2 3 | 1 | old",
                      after = "3 1 4 5 6 | 1 3 6 | 2 | new, and longer";

    GroupNo group;
    FILEID changed = 0, deleted = 0, created = 0;
};

TEST_F(SavedActionTest, IsFoundAfterAKillAsItWasLeft) {
    EXPECT_EQ(Content(), before);
    Act();
    // The callback sees what the next start would find. The running file then goes on with its
    // unsaved action, as the checks after the save show.
    AfterAKill([&] { EXPECT_EQ(Content(), before) << "nothing was saved yet"; });
    for (int i = 0; i < 2; ++i) {
        Undo_Save(*file);
        EXPECT_EQ(Content(), after);
        // While the file stays open the deleted note must remain readable, as an undo would need
        // it again.
        EXPECT_EQ(ReadNote(deleted), "doomed");
        AfterAKill([&] {
            EXPECT_EQ(Content(), after);
            EXPECT_EQ(ReadNote(created), "created");
            EXPECT_EQ(ReadNote(deleted), "") << "the action is over";
        });
        Undo_Toggle(*file);
        EXPECT_EQ(Content(), before);
        Undo_Save(*file);
        AfterAKill([&] {
            EXPECT_EQ(Content(), before);
            EXPECT_EQ(ReadNote(deleted), "doomed");
            EXPECT_EQ(ReadNote(created), "") << "its id is free";
        });
        Undo_Toggle(*file);
        EXPECT_EQ(Content(), after);
    }
    // What joins the action later is saved with it, and taken back with it.
    Undo_Save(*file);
    // No action is begun here, so the new member joins action 20, and the one toggle below takes
    // back what both saves wrote.
    Group_AddMember(*file, group, 5);
    Undo_Save(*file);
    AfterAKill([&] { EXPECT_TRUE(Group_IsMember(*file, 5, group)); });
    Undo_Toggle(*file);
    EXPECT_EQ(Content(), before);
    // Beginning the next action settles the undone state, so a kill can't bring the old action
    // back.
    Undo_BeginAction(*file, 20);
    AfterAKill([&] { EXPECT_EQ(Content(), before); });
}

// As when the user has confirmed some replacements, and the next one fails.
TEST_F(SavedActionTest, OfAHeldActionAnErrorTakesBackOnlyWhatCameAfterTheSave) {
    // The save below marks the point an error goes back to, while a toggle still goes back to the
    // beginning of the held action.
    const CacheHold hold(*file);
    Act();
    Undo_Save(*file);
    // Act overwrites `created` whenever it runs, also in `fail`, so the id of the saved note is
    // kept apart.
    const FILEID confirmed = created;
    for (int i = 0; i < 2; ++i) {
        const auto fail = [&] {
            const UndoAction step(*file, 0);
            Act();
            ErrorLongJmp(ErrorCancelled);
        };
        EXPECT_EQ(ErrorOf(fail), ErrorCancelled);
        EXPECT_EQ(Content(), after);
        EXPECT_EQ(ReadNote(confirmed), "created");
        EXPECT_TRUE(Cache_IsHeld(*file));
    }
    Undo_Toggle(*file);
    EXPECT_EQ(Content(), before);
    Undo_Toggle(*file);
    EXPECT_EQ(Content(), after);
}

// Somebody else may look at the file before its owner opens it again.
TEST_F(SavedActionTest, AReadOnlyFileShowsItAndStaysAsItIs) {
    Act();
    Undo_Save(*file);
    const std::string copy = File_TempFile("killed.vkw");
    std::filesystem::copy_file(path, copy);
    const std::string bytes = *File_ReadAll(copy);
    File_SetReadOnly(copy, true);
    // Content reads through `file`, so the copy has to take its place for a while. The running
    // file is put back at the end, for the fixture to close.
    std::unique_ptr<FamilyFile> running = std::exchange(file, nullptr);
    file = Db_Open(copy);
    EXPECT_TRUE(file->IsReadOnly());
    EXPECT_EQ(Content(), after);
    Db_Close(file);
    EXPECT_TRUE(*File_ReadAll(copy) == bytes);
    File_SetReadOnly(copy, false);
    File_Delete(copy);
    file = std::move(running);
}

// The power fails right after the save, or at any write of the next one.
TEST_F(SavedActionTest, OutlastsAPowerCut) {
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    int cuts = 0;
    // Round 0 has power for no write of the second save, round 1 for one, and so on, until a round
    // ends with the disk still alive.
    for (bool dead = true; dead; ++cuts) {
        std::ofstream(path, std::ios::binary) << sound;
        file = Db_Open(path);
        FakeDisk disk;
        disk.bytes.assign(sound.begin(), sound.end());
        disk.Save();
        LetGo();
        ASSERT_EQ(
            StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, file->storage),
            S_OK);
        // Index i picks both the name here and the place in file->streams, so the order must
        // match, and a further stream needs its name in this list.
        const char16_t* const streams[] = {u"IND.DB",   u"AUX.DB",    u"GENERAL.DB",
                                           u"NAME.NDX", u"BIRTH.NDX", u"SOURCE.NDX"};
        for (int i = 0; i < FileStreamCount; ++i)
            ASSERT_EQ(file->storage->OpenStream(streams[i], file->streams[i]), S_OK);

        Undo_BeginAction(*file, 20);
        Act();
        Undo_Save(*file);
        // Set only after the first save, which is therefore complete in every round. From here on
        // `after` is on the disk, and the cut hits the save of the undone state.
        disk.power_for = cuts;
        Undo_Toggle(*file);
        Undo_Save(*file);
        // If the disk lived through the second save, only `before` will do. After a cut either
        // state is right, but never a mixture.
        const bool undone = !(dead = disk.dead);
        // Seeded with the number of the round, so that a failing round can be repeated.
        std::mt19937 random(static_cast<unsigned>(cuts));
        disk.Restart(&random);
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(disk.bytes.data()),
                   static_cast<std::streamsize>(disk.bytes.size()));
        LetGo();
        file.reset();
        file = Db_Open(path);
        const std::string found = Content();
        EXPECT_TRUE(found == before || (found == after && !undone)) << cuts << ": " << found;
        // GoogleTest calls TearDown once, after the whole test; called by hand, it covers the file
        // of each round.
        TearDown();
        Db_Close(file);
    }
    // The count includes the last round, which survived. More than 3 means that at least rounds 0,
    // 1 and 2 lost their power, so the loop did test something.
    EXPECT_GT(cuts, 3);
}

TEST_F(SavedActionTest, OnAFullDiskItStaysPendingAndTheUserReadsSoOnce) {
    int told = 0;
    Message_SetWindow([&](const std::u16string&, int, const std::u16string&) { return ++told, AnswerOk; });
    Act();
    // So many new records need room that a disk limited to the present file size doesn't have.
    for (int i = 0; i < 20000; ++i) Aux_Alloc(*file, IND_DATE_0, 0);
    {
        const FullDisk full(std::filesystem::file_size(path));
        // Three saves fail, each with a further change pending, yet the user is told once. The
        // toggles below show that the action in memory has not suffered.
        for (int i = 0; i < 3; ++i) {
            Group_AddMember(*file, group, 4);
            Undo_Save(*file);
        }
        EXPECT_EQ(told, 1);
        Undo_Toggle(*file);
        EXPECT_EQ(Content(), before);
        Undo_Toggle(*file);
    }
    Undo_Save(*file);
    AfterAKill([&] { EXPECT_EQ(ReadNote(changed), "new, and longer"); });
    told = 0;
    // A commit that fails in the middle, after the save: both states are still there.
    {
        const FullDisk full(std::filesystem::file_size(path));
        // A new action first has to commit the last one, which fails here with 530. The last one
        // must then still be there to toggle both ways.
        EXPECT_EQ(ErrorOf([&] { Undo_BeginAction(*file, 21); }), 530);
        Undo_Toggle(*file);
        EXPECT_EQ(Content(), before);
        Undo_Toggle(*file);
        EXPECT_EQ(ReadNote(changed), "new, and longer");
        EXPECT_EQ(ReadNote(created), "created");
    }
    AfterAKill([&] { EXPECT_EQ(ReadNote(changed), "new, and longer"); });
    // Undone, and the next action can't begin: the undone one isn't brought back by halves.
    Undo_Toggle(*file);
    {
        const FullDisk full(4096);
        EXPECT_NE(ErrorOf([&] { Undo_BeginAction(*file, 21); }), 0);
        // After the failed start this toggle must do nothing: the content stays as it was before
        // the action, and the menu offers no redo.
        Undo_Toggle(*file);
        EXPECT_EQ(Content(), before);
        EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
    }
    Undo_BeginAction(*file, 21);
    EXPECT_EQ(Content(), before);
    Reopen();
    EXPECT_EQ(Content(), before);
}

}  // namespace

// What the user entered has its place there once a repair has made the index anew.
TEST_F(SavedActionTest, IsSavedAlsoWhenAnIndexIsDamaged) {
    damaged = true;
    constexpr std::uint32_t nowhere = 5000;
    // The root now names a page that this small index doesn't have. Add still passes, and the
    // error comes up only in the save.
    file->header.Set32(HdrNameIndex + TreeRoot, nowhere);
    const RecordNo child = Add({u"Child", u"", 1950});
    EXPECT_EQ(ErrorOf([&] { Undo_Save(*file); }), ErrorBadRecord);
    // The save raised an error because of the index, but the person's record must have reached the
    // file all the same.
    AfterAKill([&] { EXPECT_TRUE(Ind_IsInUse(*file, child)); });
    file.reset();
}
