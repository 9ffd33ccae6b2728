/*
 * Checks that objects such as notes and pictures follow undo, commit, a full disk and copying
 * between files as whole units. The fixture opens an undo action before each test, and each later
 * Undo_BeginAction commits what went before and starts a new unit. Undo_Toggle switches between
 * the state before the current action and the state after it, so two calls in a row are an undo
 * and a redo. Tests that end with Reopen also check what reached the disk.
 */
#include "storage/object_store.h"

#include "storage/attachment.h"
#include "storage/family_test.h"
#include "storage/groups.h"
#include "storage/ind_record.h"
#include "storage/stored_notes.h"
#include "storage/streams.h"
#include "support/full_disk.h"

namespace {

struct ObjectStoreTest : WithNotes<FamilyTest> {
    ObjectStoreTest() { Undo_BeginAction(*file, 20); }
};

// Ids 1, 2 and 3 already differ in the first digit after the F (8, 4 and C), so neighbours do not
// share a prefix. Each name must also parse back to its id.
TEST(ObjectNameTest, SpreadsIdsOverTheDirectory) {
    const std::pair<FILEID, const char16_t*> names[] = {{1, u"F800000000000.FIN"},
                                                        {2, u"F400000000000.FIN"},
                                                        {3, u"FC00000000000.FIN"},
                                                        {5, u"F600000000000.FIN"},
                                                        {16, u"F080000000000.FIN"},
                                                        {FILEID{1} << 32, u"F000000008000.FIN"},
                                                        {0x123456789AB, u"F23456789AB80.FIN"}};
    for (const auto& [id, name] : names) {
        EXPECT_EQ(ObjStore_StreamName(id), name);
        EXPECT_EQ(ObjStore_ParseStreamName(name), id);
    }
    // Of the names that look like an object's, one has a digit too few, one a digit too many and
    // one a G where a hex digit belongs.
    for (const char16_t* other :
         {u"GENERAL.DB", u"CHUNK00000", u"F80000000000.FIN", u"F8000000000000.FIN", u"F80000000000G.FIN"})
        EXPECT_FALSE(ObjStore_ParseStreamName(other));
}

TEST_F(ObjectStoreTest, UndoAndRedoBringBackWholeObjects) {
    const FILEID a = NewNote("first"), b = NewNote("other");
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second, and longer than before");
    WriteNote(b, "");
    // The second write to the same note must not replace the copy kept for undo: undo has to give
    // "first", not the longer text in between.
    WriteNote(a, "3");
    const FILEID c = NewNote("new");
    // The second round shows that a redo leaves everything needed for another undo.
    for (int i = 0; i < 2; ++i) {
        Undo_Toggle(*file);
        EXPECT_EQ(ReadNote(a), "first");
        EXPECT_EQ(ReadNote(b), "other");
        Undo_Toggle(*file);
        EXPECT_EQ(ReadNote(a), "3");
        EXPECT_EQ(ReadNote(b), "");
        EXPECT_EQ(ReadNote(c), "new");
    }
    // This third kind of toggle stays undone, and the action begun next makes that final, so
    // nothing is left to redo.
    Undo_Toggle(*file);
    Undo_BeginAction(*file, 20);
    EXPECT_EQ(ReadNote(c), "") << "what the undone action made is dropped";
    EXPECT_EQ(NewNote("later"), c) << "and its id is free";
    Reopen();
    EXPECT_EQ(ReadNote(a), "first");
    EXPECT_EQ(ReadNote(c), "later");
}

TEST_F(ObjectStoreTest, ReleasedIdsAreReusedAfterTheCommitOnly) {
    const FILEID note = NewNote("text");
    Undo_BeginAction(*file, 20);
    // Freeing only takes effect with the commit. Until then the text stays readable and the id is
    // not given out, because an undo may still need both.
    ObjStore_FreeFileId(*file, note);
    EXPECT_EQ(ReadNote(note), "text");
    EXPECT_NE(NewNote("x"), note);
    Undo_Toggle(*file);
    Undo_BeginAction(*file, 20);
    EXPECT_EQ(ReadNote(note), "text") << "undo keeps the object";
    ObjStore_FreeFileId(*file, note);
    Undo_BeginAction(*file, 20);
    EXPECT_EQ(ReadNote(note), "");
    EXPECT_EQ(NewNote("y"), note);
}

// A picture's storage takes further ids; the note that happens to have the next number is somebody else's.
TEST_F(ObjectStoreTest, DeletingAPictureLeavesTheNextNoteWhole) {
    const FILEID picture = ObjStore_NewFileId(*file, ObjKind::Storage);
    {
        std::unique_ptr<CompoundStorage> storage;
        ASSERT_EQ(file->storage->CreateStorage(ObjStore_StreamName(picture), false, storage), S_OK);
        for (const char16_t* name : {u"\x03IMAGE.DB", u"\x03THUMBNAIL.DB"}) {
            std::unique_ptr<CompoundStream> stream;
            ASSERT_EQ(storage->CreateStream(name, false, stream), S_OK);
        }
    }
    const FILEID note = NewNote("a neighbour's note"), empty = NewNote("");
    // The test means something only if the note has the number right after the picture's, so it
    // stops here otherwise.
    ASSERT_EQ(note, picture + 1);
    Undo_BeginAction(*file, 20);
    ObjStore_FreeFileId(*file, picture);
    Undo_BeginAction(*file, 20);
    EXPECT_EQ(ReadNote(note), "a neighbour's note");
    EXPECT_EQ(ReadNote(picture), "");
    EXPECT_EQ(NewNote("reuses the picture's id"), picture);
    EXPECT_NE(NewNote("another"), empty) << "an empty note keeps its id too";
}

TEST_F(ObjectStoreTest, NeverRunsOutOfReservedIds) {
    std::set<FILEID> ids;
    // Every fifth id is a Part, which makes 600 of them among 2400 Streams. A number given out
    // twice would leave the set smaller than 3000.
    for (int i = 0; i < 3000; ++i)
        ids.insert(ObjStore_NewFileId(*file, i % 5 ? ObjKind::Stream : ObjKind::Part));
    EXPECT_EQ(ids.size(), 3000u);
}

TEST_F(ObjectStoreTest, CopiesObjectsIntoAnotherFile) {
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    const FILEID note = NewNote(std::string(100000, 'n'));
    const FILEID copy = ObjStore_CopyObject(*file, note, *other, false);
    // ReadNote reads from the fixture's file, so the two are swapped to look into the copy and
    // swapped back before the other one is closed.
    std::swap(file, other);
    EXPECT_EQ(ReadNote(copy), std::string(100000, 'n'));
    std::swap(file, other);
    EXPECT_EQ(ObjStore_CopyObject(*file, 0, *other, false), 0u);
    Db_Close(other);
    File_Delete(other_path);
}

// The copies for undo go to the temporary folder. When it is full, what was saved before must stay good.
TEST_F(ObjectStoreTest, FullDiskWhileSavingForUndoLosesNothing) {
    const FILEID a = NewNote("first"), b = NewNote(std::string(200000, 'b'));
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second");
    {
        // The copy of b needs 200000 bytes and finds room for 100000. The failure must not spoil
        // the copy of a, which was made before it.
        const FullDisk full(100000);
        EXPECT_EQ(ErrorOf([&] { ObjStore_JournalObject(*file, b); }), 101);
    }
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "first");
    EXPECT_EQ(ReadNote(b), std::string(200000, 'b'));
}

TEST_F(ObjectStoreTest, AfterAFailedCommitTheNextOneSavesAll) {
    const FILEID a = NewNote("first");
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second");
    const FILEID b = NewNote("other");
    // The new records give the commit more to write than fits into the file's present size, which
    // is the limit set below.
    for (int i = 0; i < 20000; ++i) Aux_Alloc(*file, IND_DATE_0, 0);
    {
        const FullDisk full(std::filesystem::file_size(path));
        EXPECT_NE(ErrorOf([&] { Undo_BeginAction(*file, 21); }), 0);
    }
    Reopen();
    EXPECT_EQ(ReadNote(a), "second");
    EXPECT_EQ(ReadNote(b), "other");
}

// The action changes an object and a group, and both have to go back and forth together after the
// commit has failed.
TEST_F(ObjectStoreTest, AfterAFailedCommitUndoAndRedoStillWork) {
    const FILEID a = NewNote("first");
    const GroupNo group = Group_CreateList(*file);
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second");
    Group_AddMember(*file, group, Ind_TakeRecord(*file));
    for (int i = 0; i < 20000; ++i) Aux_Alloc(*file, IND_DATE_0, 0);
    {
        const FullDisk full(std::filesystem::file_size(path));
        EXPECT_NE(ErrorOf([&] { Undo_BeginAction(*file, 21); }), 0);
    }
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "first");
    EXPECT_EQ(Group_GetSize(*file, group), 0u);
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "second");
    Reopen();
    EXPECT_EQ(ReadNote(a), "second");
    EXPECT_EQ(Group_GetSize(*file, group), 1u);
}

}  // namespace
