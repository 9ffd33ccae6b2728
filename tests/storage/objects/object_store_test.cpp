/*
 * Checks that stored objects, both plain streams and pictures with streams inside, follow undo,
 * commit, copying and comparison as whole units. Undo_BeginAction commits the action before it and
 * opens a new one, Undo_Toggle goes back and forth within the current one, and Reopen shows what
 * was really saved. Several tests let a commit fail on a full disk and then go on with undo, redo
 * or another save. The fixture starts an action before each test and supplies pictures and failing
 * commits.
 */
#include "storage/objects/object_store.h"

#include "storage/family_test.h"
#include "storage/file/streams.h"
#include "storage/indexes/groups.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_compare.h"
#include "storage/records/ind_record.h"
#include "storage/stored_notes.h"
#include "support/full_disk.h"

namespace {

struct ObjectStoreTest : WithNotes<FamilyTest> {
    ObjectStoreTest() { Undo_BeginAction(*file, 20); }

    FILEID NewPicture() {
        // The id is reserved first, and the storage is then created under the name made from it.
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
        std::unique_ptr<CompoundStorage> storage;
        EXPECT_EQ(file->storage->CreateStorage(ObjStore_StreamName(id), false, storage), S_OK);
        for (const char16_t* name : {u"\x03IMAGE.DB", u"\x03THUMBNAIL.DB"}) {
            std::unique_ptr<CompoundStream> stream;
            EXPECT_EQ(storage->CreateStream(name, false, stream), S_OK);
        }
        return id;
    }
    bool HasPicture(FILEID id) const {
        std::unique_ptr<CompoundStorage> storage;
        return file->storage->OpenStorage(ObjStore_StreamName(id), storage) == S_OK &&
               storage->Elements().size() == 2;
    }
    // No file can grow beyond `room`.
    void FailToCommit(std::uint64_t room) {
        // Gives the commit so many new records to write that it cannot succeed within the room
        // left.
        for (int i = 0; i < 20000; ++i) Aux_Alloc(*file, IND_DATE_0, 0);
        // The limit ends when this method returns, so whatever the test does next has a working
        // disk again.
        const FullDisk full(room);
        EXPECT_NE(ErrorOf([&] { Undo_BeginAction(*file, 21); }), 0);
    }
};

TEST(ObjectNameTest, SpreadsIdsOverTheDirectory) {
    const std::pair<FILEID, const char16_t*> names[] = {{1, u"F800000000000.FIN"},
                                                        {2, u"F400000000000.FIN"},
                                                        {3, u"FC00000000000.FIN"},
                                                        {5, u"F600000000000.FIN"},
                                                        {16, u"F080000000000.FIN"},
                                                        {FILEID{1} << 32, u"F000000008000.FIN"},
                                                        {0x123456789AB, u"F23456789AB80.FIN"}};
    // Each pair is checked both ways. The name must be exactly the expected one, since objects are
    // found by it, and parsing must recover the id.
    for (const auto& [id, name] : names) {
        EXPECT_EQ(ObjStore_StreamName(id), name);
        EXPECT_EQ(ObjStore_ParseStreamName(name), id);
    }
    // The file's other streams must not be taken for objects, nor names with eleven or thirteen
    // digits after the F, nor one with a digit that is not hexadecimal.
    for (const char16_t* other :
         {u"GENERAL.DB", u"CHUNK00000", u"F80000000000.FIN", u"F8000000000000.FIN", u"F80000000000G.FIN"})
        EXPECT_FALSE(ObjStore_ParseStreamName(other));
}

TEST_F(ObjectStoreTest, UndoAndRedoBringBackWholeObjects) {
    const FILEID a = NewNote("first"), b = NewNote("other");
    Undo_BeginAction(*file, 20);
    // One note grows and then shrinks within the action, and another becomes empty. The copy for
    // undo has to be the state before the first of these writes.
    WriteNote(a, "second, and longer than before");
    WriteNote(b, "");
    WriteNote(a, "3");
    const FILEID c = NewNote("new");
    for (int i = 0; i < 2; ++i) {
        Undo_Toggle(*file);
        EXPECT_EQ(ReadNote(a), "first");
        EXPECT_EQ(ReadNote(b), "other");
        Undo_Toggle(*file);
        EXPECT_EQ(ReadNote(a), "3");
        EXPECT_EQ(ReadNote(b), "");
        EXPECT_EQ(ReadNote(c), "new");
    }
    // Left undone on purpose: beginning another action from here gives up the redo, and with it
    // the note c.
    Undo_Toggle(*file);
    Undo_BeginAction(*file, 20);
    EXPECT_EQ(ReadNote(c), "") << "what the undone action made is dropped";
    EXPECT_EQ(NewNote("later"), c) << "and its id is free";
    // Shows that the state after the undo is also what the disk holds, with the reused id carrying
    // the new text.
    Reopen();
    EXPECT_EQ(ReadNote(a), "first");
    EXPECT_EQ(ReadNote(c), "later");
}

TEST_F(ObjectStoreTest, ReleasedIdsAreReusedAfterTheCommitOnly) {
    const FILEID note = NewNote("text");
    Undo_BeginAction(*file, 20);
    ObjStore_FreeFileId(*file, note);
    EXPECT_EQ(ReadNote(note), "text");
    // The note is marked as freed but not yet gone, so a new note must get another number or an
    // undo would find its place taken.
    EXPECT_NE(NewNote("x"), note);
    // Takes back the freeing, and the action begun next commits that. From there the same steps
    // run again without an undo.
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
    const FILEID picture = NewPicture();
    // The empty note stands for an id that is in use although its stream has no bytes.
    const FILEID note = NewNote("a neighbour's note"), empty = NewNote("");
    // Precondition of the whole test: the note's number follows the picture's directly.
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
    // Nothing is ever written to these ids, so the reservation itself must keep them apart, also
    // when the two kinds are mixed.
    for (int i = 0; i < 3000; ++i)
        ids.insert(ObjStore_NewFileId(*file, i % 5 ? ObjKind::Stream : ObjKind::Part));
    EXPECT_EQ(ids.size(), 3000u);
}

TEST_F(ObjectStoreTest, CopiesObjectsIntoAnotherFile) {
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    const FILEID note = NewNote(std::string(100000, 'n'));
    const FILEID copy = ObjStore_CopyObject(*file, note, *other, false);
    // The last argument is true for a picture, which is a storage with streams inside, and false
    // for a note, which is a single stream.
    const FILEID picture = ObjStore_CopyObject(*file, NewPicture(), *other, true);
    // The helpers look into the fixture's file, so the other one takes its place while the copies
    // are read. It must be swapped back before the close below, or the fixture would lose its own
    // file.
    std::swap(file, other);
    EXPECT_TRUE(HasPicture(picture));
    EXPECT_EQ(ReadNote(copy), std::string(100000, 'n'));
    std::swap(file, other);
    // Id 0 means no object, so there is nothing to copy and the result is 0 again.
    EXPECT_EQ(ObjStore_CopyObject(*file, 0, *other, false), 0u);
    Db_Close(other);
    File_Delete(other_path);
}

// People who are merged keep one of two pictures that are the same.
TEST_F(ObjectStoreTest, PicturesAreTheSameWhenAllTheirBytesAre) {
    // Makes a picture with the given image bytes. With a second argument it also gets an inner
    // storage holding one empty stream of that name.
    const auto picture = [&](const std::string& image, const char16_t* more = nullptr) {
        const FILEID id = NewPicture();
        std::unique_ptr<CompoundStorage> storage, inner;
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        EXPECT_EQ(file->storage->OpenStorage(ObjStore_StreamName(id), storage), S_OK);
        EXPECT_EQ(storage->OpenStream(u"\x03IMAGE.DB", stream), S_OK);
        EXPECT_EQ(stream->WriteAt(0, image.data(), image.size(), done), S_OK);
        if (!more) return id;
        EXPECT_EQ(storage->CreateStorage(u"INNER", false, inner), S_OK);
        EXPECT_EQ(inner->CreateStream(more, false, stream), S_OK);
        return id;
    };
    // The images are 150000 bytes long and differ in the last byte only or in the first only, so a
    // comparison that stops early or looks only at the end would be caught.
    std::string image(150000, 'i'), last_differs = image, first_differs = image;
    last_differs.back() = first_differs.front() = 'j';
    const FILEID one = picture(image), nested = picture(image, u"A");
    EXPECT_TRUE(ObjStore_SameContent(*file, one, one));
    EXPECT_TRUE(ObjStore_SameContent(*file, one, picture(image)));
    EXPECT_TRUE(ObjStore_SameContent(*file, nested, picture(image, u"A")));
    // Besides changed bytes, one byte more, an additional inner storage and the id of no object
    // all make a difference.
    for (const FILEID other :
         {picture(last_differs), picture(first_differs), picture(image + "i"), nested, FILEID{0}})
        EXPECT_FALSE(ObjStore_SameContent(*file, one, other));
    // Both inner streams are empty, so only their names A and B tell these two apart: names inside
    // a storage count as content.
    EXPECT_FALSE(ObjStore_SameContent(*file, nested, picture(image, u"B")));
}

// The copies for undo go to the temporary folder. When it is full, what was saved before must stay good.
TEST_F(ObjectStoreTest, FullDiskWhileSavingForUndoLosesNothing) {
    const FILEID a = NewNote("first"), b = NewNote(std::string(200000, 'b'));
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second");
    {
        // The limit is lifted at the end of this block, so the undo that follows can work
        // normally. What it relies on is the copy of the first note, made before the failure.
        const FullDisk full(100000);
        EXPECT_EQ(ErrorOf([&] { ObjStore_JournalObject(*file, b); }), 101);
    }
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "first");
    EXPECT_EQ(ReadNote(b), std::string(200000, 'b'));
}

// However often it fails, and although there is no room for copies either.
TEST_F(ObjectStoreTest, AfterFailedCommitsTheNextOneSavesAll) {
    const FILEID edited = NewNote("first"), deleted = NewNote("a secret");
    Undo_BeginAction(*file, 20);
    WriteNote(edited, "second");
    ObjStore_FreeFileId(*file, deleted);
    const FILEID added = NewNote("other"), picture = NewPicture();
    // Each failed attempt leaves the action open with its changes, and the next one adds another
    // 20000 records to it.
    for (int i = 0; i < 3; ++i) FailToCommit(0);
    Reopen();
    EXPECT_EQ(ReadNote(edited), "second");
    EXPECT_EQ(ReadNote(added), "other");
    // Freeing must survive the failures too, so that the deleted text is really gone after the
    // save.
    EXPECT_EQ(ReadNote(deleted), "");
    EXPECT_TRUE(HasPicture(picture));
}

TEST_F(ObjectStoreTest, WhatAnUndoAfterAFailedCommitCannotKeepIsNotRedone) {
    const FILEID note = NewNote("first");
    Undo_BeginAction(*file, 20);
    WriteNote(note, "second");
    // The picture belongs to the action, so the undo below takes it back together with the text.
    NewPicture();
    FailToCommit(std::filesystem::file_size(path));
    Undo_Toggle(*file);
    // The undo itself works, but no redo may be offered. The toggle after it must therefore change
    // nothing, and the first text is what gets saved.
    EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
    Undo_Toggle(*file);
    Reopen();
    EXPECT_EQ(ReadNote(note), "first");
}

// Such as the person shown last, which is stored without an action.
TEST_F(ObjectStoreTest, AChangeAfterAnUndoLeavesNothingOfTheUndoneObjects) {
    const FILEID freed = NewNote("old");
    ObjStore_FreeFileId(*file, freed);
    Undo_BeginAction(*file, 20);
    // The first new note has to land on the freed id, so that the undo deals with one reused id
    // and one new one.
    ASSERT_EQ(NewNote("taken back"), freed);
    const FILEID fresh = NewNote("this too");
    Undo_Toggle(*file);
    // Makes the file count as changed outside any action, so that reopening saves it in the undone
    // state.
    Cache_MarkChanged(*file);
    Reopen();
    EXPECT_EQ(ReadNote(freed), "");
    EXPECT_EQ(ReadNote(fresh), "");
    // Both ids are free again and given out in the same order as before.
    EXPECT_EQ(NewNote("a"), freed);
    EXPECT_EQ(NewNote("b"), fresh);
}

TEST_F(ObjectStoreTest, AfterAFailedCommitUndoAndRedoStillWork) {
    const FILEID a = NewNote("first"), deleted = NewNote("a secret");
    GroupNo groups[40];
    for (GroupNo& group : groups) group = Group_CreateList(*file);
    // Saves everything and starts afresh, so that the groups have to be read from the file again.
    Reopen();
    Undo_BeginAction(*file, 20);
    WriteNote(a, "second");
    ObjStore_FreeFileId(*file, deleted);
    Group_AddMember(*file, groups[0], Ind_TakeRecord(*file));
    FailToCommit(std::filesystem::file_size(path));
    // Written after the failed commit but still part of the same action, so the redo has to bring
    // it back as well.
    const FILEID added = NewNote("new");
    for (const GroupNo group : groups) Group_GetSize(*file, group);  // more than stay in memory
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "first");
    // The freed note returns with the undo and is gone again after the redo, just as the changed
    // text and the group's member go back and forth.
    EXPECT_EQ(ReadNote(deleted), "a secret");
    EXPECT_EQ(Group_GetSize(*file, groups[0]), 0u);
    Undo_Toggle(*file);
    EXPECT_EQ(ReadNote(a), "second");
    Reopen();
    EXPECT_EQ(ReadNote(a), "second");
    EXPECT_EQ(ReadNote(added), "new");
    EXPECT_EQ(ReadNote(deleted), "");
    EXPECT_EQ(Group_GetSize(*file, groups[0]), 1u);
}

}  // namespace
