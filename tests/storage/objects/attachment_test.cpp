/*
 * Checks attachments, the records that tie an object such as a picture to its owner and carry its
 * texts, dates and flags. Several attachments can share one object by duplication or by joining a
 * ring, and the object must live until the last of them is deleted and that deletion is committed.
 * Other tests cover deletion of a list by its owner, the clipboard's attachment, which goes
 * without being deleted by hand, and the independence of the stored fields.
 */
#include "storage/objects/attachment.h"

#include <algorithm>

#include "storage/family_test.h"
#include "storage/objects/attachment_origin.h"
#include "storage/objects/object_store.h"
#include "storage/records/chain.h"

namespace {

class AttachmentTest : public FamilyTest {
  protected:
    FILEID NewObject() {
        // The reserved id can be opened as a stream at once, without being created first.
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Stream);
        std::unique_ptr<CompoundStream> stream;
        EXPECT_EQ(file->storage->OpenStream(ObjStore_StreamName(id), stream), S_OK);
        std::size_t done = 0;
        stream->WriteAt(0, "picture", 7, done);
        return id;
    }
    bool HasObject(FILEID id) {
        std::unique_ptr<CompoundStream> stream;
        // A stream may exist without content, so only one with bytes in it counts as an object.
        return file->storage->OpenStream(ObjStore_StreamName(id), stream) == S_OK && stream->Size() > 0;
    }
    RecordNo NewAttachment(RecordNo individual) {
        const RecordNo n = Attch_Create(*file, individual);
        // The owner is set here because Attch_DeleteList compares it with the owner it is given.
        Attch_SetIndOwner(*file, n, individual);
        return n;
    }
};

}  // namespace

// Goes through all six orders of deleting three attachments, since any of them can be the last:
// the first one, its duplicate or the one that joined the ring.
TEST_F(AttachmentTest, TheObjectGoesWithItsLastAttachment) {
    std::vector<int> order = {0, 1, 2};
    do {
        Undo_BeginAction(*file, 12);
        const FILEID object = NewObject();
        std::vector<RecordNo> shown = {Attch_Create(*file, 1)};
        Attch_SetObj(*file, shown[0], object);
        Attch_SetText(*file, shown[0], ATTCH_CATEGORY, u"Weddings");
        // The duplicate takes over object and text, while the third attachment is never given the
        // object directly and gets its share by joining the ring.
        shown.push_back(Attch_Duplicate(*file, shown[0], 2));
        shown.push_back(Attch_Create(*file, 3));
        Attch_JoinObjectRing(*file, shown[2], shown[0]);
        EXPECT_EQ(Attch_GetText(*file, shown[1], ATTCH_CATEGORY), u"Weddings");
        for (int i = 0; i < 3; ++i) {
            // Commits the deletion of the round before. The object must still be there after none,
            // one and two deletions.
            Undo_BeginAction(*file, 47);
            EXPECT_TRUE(HasObject(object)) << i;
            Attch_Delete(*file, shown[static_cast<std::size_t>(order[static_cast<std::size_t>(i)])]);
            // Undo and redo leave the attachment deleted, but the ring has to survive being
            // restored and taken apart again.
            Undo_Toggle(*file);
            Undo_Toggle(*file);
        }
        // Only this commit makes the third deletion final, so the object is looked for after it.
        Undo_BeginAction(*file, 12);
        EXPECT_FALSE(HasObject(object));
        // The count is one past the highest record number, so it names no record.
        EXPECT_EQ(ErrorOf([&] { Attch_Delete(*file, Aux_GetCount(*file)); }), 523);
    } while (std::next_permutation(order.begin(), order.end()));
}

TEST_F(AttachmentTest, AListIsDeletedOnceAndOnlyByItsOwner) {
    const RecordNo before = Aux_GetInUse(*file);
    const RecordNo note = NewAttachment(5), picture = NewAttachment(5);
    // Ten places of four bytes each. Place 0 holds the note, places 3 and 9 the same picture, and
    // the others stay zero, which stands for no attachment.
    Bytes entries(4 * 10);
    Store32(&entries[0], note);
    Store32(&entries[4 * 3], picture);  // preferred, and in the scrapbook
    Store32(&entries[4 * 9], picture);
    const RecordNo list = Chain_Write(*file, 0, entries, IND_ATTCHS, 5);
    // Owner 6 is the wrong individual, and the next call passes 5 as the other kind of owner. Both
    // must fail before anything is deleted, or the right call below would find the list damaged.
    EXPECT_EQ(ErrorOf([&] { Attch_DeleteList(*file, list, 6, 0); }), 523);
    EXPECT_EQ(ErrorOf([&] { Attch_DeleteList(*file, list, 0, 5); }), 523);
    Attch_DeleteList(*file, list, 5, 0);
    // Deleting the attachments leaves the list's own chain, which has to be freed as well before
    // the count of used records is back where it began.
    Chain_Free(*file, list);
    EXPECT_EQ(Aux_GetInUse(*file), before);
}

TEST_F(AttachmentTest, AReplacedClipboardAttachmentGoesWithTheNextCommit) {
    const RecordNo first = Attch_Create(*file, 0), second = Attch_Create(*file, 0);
    Attch_SetClipboard(*file, first);
    Cache_Commit(*file);
    // A commit alone does not remove what the clipboard still holds.
    EXPECT_TRUE(Attch_IsAttch(*file, first));
    Attch_SetClipboard(*file, second);
    Cache_Commit(*file);
    EXPECT_TRUE(Aux_IsFree(*file, first));
    // What a clipboard holds when the file is closed goes at the next open.
    Reopen();
    EXPECT_TRUE(Aux_IsFree(*file, second));
    EXPECT_EQ(Attch_GetClipboard(*file), 0u);
}

// The scrapbook shows a caption itself; for the others it has a button, full when there is something.
TEST_F(AttachmentTest, MoreAboutAPictureIsWhatTheScrapbookDoesNotShow) {
    const RecordNo n = Attch_Create(*file, 0);
    std::string more;
    for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION}) {
        Attch_SetText(*file, n, field, u"Farm");
        EXPECT_EQ(Attch_GetText(*file, n, field), u"Farm");
        EXPECT_TRUE(Attch_HasCaptionText(*file, n));
        more += Attch_HasMoreAbout(*file, n) ? "yes " : "no ";
        // Cleared in each round, so that the next answer depends on one field alone.
        Attch_SetText(*file, n, field, u"");
        EXPECT_FALSE(Attch_HasMoreAbout(*file, n));
    }
    EXPECT_EQ(more, "no yes yes ");
    // All texts are empty by now, so the date by itself has to count.
    Attch_SetDate(*file, n, DateSet(1901, 0, 0, DatePlain));
    EXPECT_TRUE(Attch_HasMoreAbout(*file, n));
}

TEST_F(AttachmentTest, FieldsKeepApart) {
    const RecordNo n = Attch_Create(*file, 0);
    EXPECT_TRUE(Attch_GetFlag(*file, n, ATTCH_IN_SCRAPBOOK));
    EXPECT_TRUE(Attch_GetFlag(*file, n, ATTCH_SHOW_CAPTION));
    EXPECT_FALSE(Attch_HasCaptionText(*file, n));
    // Both sizes are above 65535, so a field of 16 bits would show: 70000 would come back as 4464.
    // Everything is written before anything is read, so that a field overwriting another is
    // noticed.
    Attch_SetNumber(*file, n, ATTCH_HEIGHT, 70000);
    Attch_SetNumber(*file, n, ATTCH_WIDTH, 80000);
    Attch_SetNumber(*file, n, ATTCH_CONTRAST, 9);
    Attch_SetType(*file, n, AttchNote);
    Attch_SetObjType(*file, n, 7);
    Attch_SetFlag(*file, n, ATTCH_SHOW_CAPTION, false);
    Attch_SetFlag(*file, n, ATTCH_NOT_IN_SHOW, true);
    Attch_SetMrgOwner(*file, n, 12);
    Attch_SetFlag(*file, n, ATTCH_STYLE_OWNER, false);  // changes nothing
    Attch_SetDate(*file, n, {DateSet(1901, 2, 3, DatePlain).first, 77});
    Attch_SetOrigin(*file, n, {5, 6});
    EXPECT_EQ(Attch_GetOrigin(*file, n), (AttchOrigin{5, 6}));
    EXPECT_EQ(Attch_GetNumber(*file, n, ATTCH_HEIGHT), 70000u);
    EXPECT_EQ(Attch_GetNumber(*file, n, ATTCH_WIDTH), 80000u);
    EXPECT_EQ(Attch_GetNumber(*file, n, ATTCH_CONTRAST), 9u);
    EXPECT_EQ(Attch_GetType(*file, n), AttchNote);
    EXPECT_EQ(Attch_GetObjType(*file, n), 7);
    EXPECT_FALSE(Attch_GetFlag(*file, n, ATTCH_SHOW_CAPTION));
    EXPECT_TRUE(Attch_GetFlag(*file, n, ATTCH_NOT_IN_SHOW));
    EXPECT_TRUE(Attch_GetFlag(*file, n, ATTCH_IN_SCRAPBOOK));
    EXPECT_EQ(Attch_GetMrgOwner(*file, n), 12u);
    EXPECT_EQ(Attch_GetIndOwner(*file, n), 0u);
    EXPECT_EQ(Attch_GetDate(*file, n),
              DateSet(1901, 2, 3, DatePlain));  // the second half counts only for a range
    const DateValue range = DateBetween(DateSet(1901, 2, 3, DatePlain), DateSet(1905, 0, 0, DatePlain));
    Attch_SetDate(*file, n, range);
    EXPECT_EQ(Attch_GetDate(*file, n), range);
    // No text was ever set, yet the answer has changed since the check at the start.
    EXPECT_TRUE(Attch_HasCaptionText(*file, n));
}
