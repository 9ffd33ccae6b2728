/*
 * Creates, opens, copies, repairs and rescues family files, and checks what is then on disk, in
 * the open handle and in the error number. Many tests write a chain of 300 nines and later write
 * other bytes over it, so that the byte read back tells which write survived. Questions to the
 * user end in the function that Answer installs, which counts them, so a test can also prove that
 * nothing was asked. Whoever changes the file from outside must have it closed first, because an
 * open one is refused to others; CutPower copies it while it is open, since the unfinished state
 * is what it is after.
 */
#include "storage/file/lifecycle.h"

#include "platform/base/container/overwriting.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "storage/family_test.h"
#include "storage/file/file_services.h"
#include "storage/file/format.h"
#include "storage/file/rescue.h"
#include "storage/file/streams.h"
#include "storage/file/switches.h"
#include "storage/records/chain.h"
#include "storage/styles/style.h"
#include "support/full_disk.h"

namespace {

class LifecycleTest : public FamilyTest {
  protected:
    // Replaces the message window by one that gives the same answer to whatever is asked. The
    // count goes on over several calls, so a test that changes its answer compares with the
    // running total.
    void Answer(MessageAnswer answer) {
        Message_SetWindow([this, answer](const std::u16string&, int, const std::u16string&) {
            ++questions;
            return answer;
        });
    }

    // The file as it would be after a power cut right now.
    std::string CutPower() {
        // The handle stays open and nothing is committed here, so the copy holds what has reached
        // the disk so far. The name is fixed: a second call writes over the first copy, which must
        // be closed by then.
        const std::string copy = File_TempFile("cut.vkw");
        std::filesystem::copy_file(path, copy, std::filesystem::copy_options::overwrite_existing);
        return copy;
    }

    // Changes the file behind the program's back.
    void Tamper(const std::function<void(CompoundStorage&)>& change) {
        // Works on the storage directly, past the checks of Db_Open, and needs the file closed.
        // Without the commit the change would not be sure to reach the file.
        std::unique_ptr<CompoundStorage> root;
        ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
        change(*root);
        ASSERT_EQ(root->Commit(), S_OK);
    }

    int questions = 0;
};

// Writes one 16-bit value at a byte offset of the header stream, so the Hdr constants serve as
// offsets without any conversion.
void PutHeader(CompoundStorage& root, int offset, std::uint16_t value) {
    std::unique_ptr<CompoundStream> stream;
    ASSERT_EQ(root.OpenStream(u"GENERAL.DB", stream), S_OK);
    std::uint8_t bytes[2];
    Store16(bytes, value);
    std::size_t done = 0;
    stream->WriteAt(static_cast<std::uint64_t>(offset), bytes, 2, done);
}

}  // namespace

TEST_F(LifecycleTest, AClosedFileHoldsOnlyWhatIsKept) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Db_Close(file);
    EXPECT_FALSE(file);
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgOpenStorage(path, StgReadShared, root), S_OK);
    std::set<std::u16string> names;
    for (const CompoundElement& element : root->Elements()) names.insert(element.name);
    for (const char16_t* name :
         {u"IND.DB", u"AUX.DB", u"GENERAL.DB", u"NAME.NDX", u"BIRTH.NDX", u"SOURCE.NDX"}) {
        EXPECT_TRUE(names.contains(name)) << ToUtf8(name);
    }
    // These streams belong to a file at work; one that stayed behind would show that closing
    // didn't clear up.
    for (const char16_t* name : {u"EXTRA.DB", u"SPILLINDEX.B", u"SPILLLIST.DB"})
        EXPECT_FALSE(names.contains(name));
    // Lets go of the storage first, so that Db_Open doesn't meet a file that is still held.
    root.reset();
    file = Db_Open(path);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 9));
    EXPECT_EQ(Cache_GetUndoState(*file), UndoNothing);
}

TEST_F(LifecycleTest, ForeignAndDamagedFilesAreRefusedAndLeftAlone) {
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    struct Case {
        const char* what;
        std::function<void(CompoundStorage&)> change;
        int error;
    };
    const auto header = [](int offset, std::uint16_t value) {
        return [=](CompoundStorage& root) { PutHeader(root, offset, value); };
    };
    // An error of 0 means that the file must open. A changed letter of the notice is refused but a
    // changed digit is not, and a file without a class passes where one with a different class
    // fails. The notice has two bytes to a character, hence the doubled index of the digit.
    const Case cases[] = {
        {"format 16", header(HdrFormatVersion, 16), 526},
        {"format 20", header(HdrFormatVersion, 20), 526},
        {"format 34", header(HdrFormatVersion, 34), 525},
        {"for another program", header(HdrCompatibility, 1), 511},
        {"a letter of the notice", header(HdrFormatNotice, u'W'), 510},
        {"a digit of the notice",
         header(HdrFormatNotice + 2 * static_cast<int>(FormatNotice.find(u'3')), u'4'), 0},
        {"a header cut short",
         [](CompoundStorage& root) {
             std::unique_ptr<CompoundStream> stream;
             root.OpenStream(u"GENERAL.DB", stream);
             stream->SetSize(HeaderSize - 1);
         },
         524},
        {"a missing stream", [](CompoundStorage& root) { root.DestroyElement(u"AUX.DB"); }, 528},
        {"another class", [](CompoundStorage& root) { root.SetClass({{1}}); }, 528},
        {"no class", [](CompoundStorage& root) { root.SetClass({}); }, 0},
    };
    for (const Case& test : cases) {
        // Starts every case from the same sound bytes, since the case before has changed the file
        // and may also have opened it.
        std::ofstream(path, std::ios::binary) << sound;
        Tamper(test.change);
        // Taken after the tampering, so that the comparison below shows what Db_Open did and not
        // what the test did.
        const std::string before = *File_ReadAll(path);
        EXPECT_EQ(ErrorOf([&] { file = Db_Open(path); }), test.error) << test.what;
        EXPECT_EQ(file != nullptr, test.error == 0) << test.what;
        if (test.error) {
            EXPECT_EQ(*File_ReadAll(path), before) << test.what;
        }
        // After a refusal `file` is still null, because the error came before the assignment;
        // closing a null handle does nothing here.
        Db_Close(file);
    }
    std::ofstream(path, std::ios::binary) << "Dear diary";
    EXPECT_EQ(ErrorOf([&] { Db_Open(path); }), 528);
    EXPECT_EQ(*File_ReadAll(path), "Dear diary");
}

TEST_F(LifecycleTest, AFileInUseIsRefused) {
    EXPECT_EQ(ErrorOf([&] { Db_Open(path); }), 532);
    // The refused second opening must not have harmed the first handle, which can still write and
    // commit.
    Chain_Write(*file, 0, Bytes(10), IND_GROUP_G, 1);
    Cache_Commit(*file);
}

TEST_F(LifecycleTest, CreatingNeverTouchesAnExistingFile) {
    const std::string other = File_TempFile("letter.txt");
    std::ofstream(other) << "Dear diary";
    EXPECT_EQ(ErrorOf([&] { Db_Create(other); }), 520);
    EXPECT_EQ(*File_ReadAll(other), "Dear diary");
}

TEST_F(LifecycleTest, AnUncleanCloseIsAskedAboutOnce) {
    const RecordNo saved = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Cache_Commit(*file);
    // Not committed: the copy made next must bring back the nines of the commit above, and the
    // ones must be gone.
    Chain_Write(*file, saved, Bytes(300, 1), IND_GROUP_G, 1);
    const std::string cut = CutPower();
    Answer(AnswerCancel);
    // Two rounds, because a cancelled opening that cleared the mark of the unclean close would let
    // the second one pass without a question.
    for (int i = 1; i <= 2; ++i) {
        EXPECT_EQ(ErrorOf([&] { Db_Open(cut); }), 534);
        EXPECT_EQ(questions, i);  // cancelling doesn't hide the trace
    }
    Answer(AnswerOk);
    std::unique_ptr<FamilyFile> opened = Db_Open(cut);
    EXPECT_EQ(questions, 3);
    EXPECT_EQ(opened->header.Get16(HdrUncleanCloses), 1);
    EXPECT_EQ(Chain_Read(*opened, saved), Bytes(300, 9));
    // The largest number that the 16-bit field can hold. The file is closed properly after this,
    // so the next opening asks nothing whatever the counter says, and the total stays at 3.
    opened->header.Set16(HdrUncleanCloses, 65535);
    Cache_MarkChanged(*opened);
    Db_Close(opened);
    opened = Db_Open(cut);
    EXPECT_EQ(questions, 3);
    Db_Close(opened);

    const int edition = Vkw_Edition();
    // The edition is changed for this one opening and put back at once, as the rest of the run
    // shares it. The file is still open and so cut off uncleanly again, yet the total must not go
    // to 4.
    Vkw_RegisterVersion(Vkw_VersionMap("BATCH"));
    opened = Db_Open(CutPower());
    Vkw_RegisterVersion(edition);
    EXPECT_EQ(questions, 3) << "nobody watches the batch processor";
    Db_Close(opened);
}

TEST_F(LifecycleTest, AReadOnlyFileNeverChanges) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Db_Close(file);
    File_SetReadOnly(path, true);
    const std::string before = *File_ReadAll(path);
    file = Db_Open(path);
    // A second handle on a writable file fails with 532; on a read-only one both work side by
    // side.
    std::unique_ptr<FamilyFile> second = Db_Open(path);  // many may read it
    EXPECT_TRUE(file->IsReadOnly());
    EXPECT_EQ(Chain_Read(*second, chain), Bytes(300, 9));
    // Writing and committing raise no error, but there is nothing to undo and, as the comparison
    // of all bytes at the end shows, nothing gets to the disk.
    Undo_BeginAction(*file, 12);
    Chain_Write(*file, chain, Bytes(300, 1), IND_GROUP_G, 1);
    EXPECT_FALSE(Undo_CanUndo(*file));
    EXPECT_FALSE(Undo_GetMenuItem(file.get()).enabled);
    Cache_Commit(*file);
    Db_Close(second);
    Db_Close(file);
    EXPECT_EQ(*File_ReadAll(path), before);
    // Undone before the fixture deletes the file.
    File_SetReadOnly(path, false);
}

// An import writes the same records again and again.
TEST_F(LifecycleTest, AFileNeedsNoMoreRoomWhileItIsMadeThanInTheEnd) {
    const std::string made = File_TempFile("made.vkw");
    const auto make = [&] {
        File_Delete(made);
        std::unique_ptr<FamilyFile> work = Db_CreateWork(made);
        // The numbers start as 0, so the first round makes new chains and the three after it write
        // over the same ones. Each round writes 500 * 4000 = 2,000,000 bytes, 8,000,000 in all, of
        // which a quarter is left in the end.
        std::vector<RecordNo> chains(500);
        for (std::uint8_t round = 1; round < 5; ++round) {
            for (RecordNo& chain : chains)
                chain = Chain_Write(*work, chain, Bytes(4000, round), IND_GROUP_G, 1);
            Cache_Commit(*work);
        }
        Db_Close(work);
        EXPECT_EQ(Chain_Read(*Db_OpenWith(made, {.read_only = true}), chains.back()), Bytes(4000, 4));
    };
    make();
    // The first run had all the room it wanted and gives the final size. The second gets that and
    // 64 KB more, so it fails if the rounds pile up in the file instead of using the room of the
    // old ones again.
    const FullDisk full(std::filesystem::file_size(made) + 65536);
    make();
    File_Delete(made);
}

TEST_F(LifecycleTest, AHandleThatIsDroppedLeavesTheLastCommit) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Undo_BeginAction(*file, 12);
    Chain_Write(*file, chain, Bytes(300, 1), IND_GROUP_G, 1);
    // Drops the handle without Db_Close. What was written before Undo_BeginAction is kept and what
    // came after it is lost.
    file.reset();
    // A question would be answered with Cancel and make the opening fail, so an unclean close
    // can't go unnoticed.
    Answer(AnswerCancel);
    file = Db_Open(path);  // and it was closed properly
    EXPECT_EQ(questions, 0);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 9));
}

TEST_F(LifecycleTest, CopiesAreWholeAndTheFileStaysOpen) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    const std::string target = File_TempFile("copy.vkw");
    File_Delete(target);
    // Closes the copy again, because the next transfer has to replace it.
    const auto holds = [&](std::uint8_t byte) {
        std::unique_ptr<FamilyFile> copy = Db_Open(target);
        EXPECT_EQ(Chain_Read(*copy, chain), Bytes(300, byte));
        Db_Close(copy);
    };
    // With this answer a copy that asked before replacing would return false, so the second copy
    // below also proves that a family file is replaced unasked.
    Answer(AnswerNo);
    EXPECT_TRUE(Db_CopyTo(file, target));
    holds(9);
    Chain_Write(*file, chain, Bytes(300, 8), IND_GROUP_G, 1);
    EXPECT_TRUE(Db_CopyTo(file, target));  // a family file is replaced without a question
    holds(8);
    EXPECT_EQ(questions, 0);

    EXPECT_EQ(ErrorOf([&] { Db_CopyTo(file, path); }), 520);
    // A callback that returns false, or raises an error as in the next check, leaves the old
    // target whole: the word written here doesn't arrive, and the copy still holds eights.
    EXPECT_FALSE(Db_TransferFile(file, target, path, [](SafeFile* to) { return to->Write("half"), false; }));
    // The return type is spelled out because the body has no return from which it could be
    // deduced.
    EXPECT_EQ(ErrorOf([&] { Db_TransferFile(file, target, path, [](SafeFile*) -> bool { Error(101); }); }),
              101);
    holds(8);
    // Now the target is no family file, so the user decides: No leaves the diary as it is, Yes
    // replaces it.
    std::ofstream(target) << "Dear diary";
    EXPECT_FALSE(Db_CopyTo(file, target));
    EXPECT_EQ(*File_ReadAll(target), "Dear diary");
    Answer(AnswerYes);
    EXPECT_TRUE(Db_CopyTo(file, target));
    holds(8);

    // After all these transfers the same handle must still be able to write and undo: the sevens
    // are taken back and the eights return.
    Undo_BeginAction(*file, 12);
    Chain_Write(*file, chain, Bytes(300, 7), IND_GROUP_G, 1);
    Undo_Toggle(*file);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 8));
}

// Another program may take the file while it is let go of for a copy.
TEST_F(LifecycleTest, WhatSomebodyElseChangedMeanwhileIsNotWrittenOver) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    // Inside the callback the file is let go of, so a second handle can open it, which would
    // otherwise fail with 532. The result is the error met when the first handle takes the file
    // back.
    const auto lend_to = [&](std::uint8_t byte) {
        return ErrorOf([&] {
            Db_TransferFile(file, "", path, [&](SafeFile*) {
                std::unique_ptr<FamilyFile> other = Db_Open(path);
                Chain_Write(*other, chain, Bytes(300, byte), IND_GROUP_G, 1);
                Db_Close(other);
                return true;
            });
        });
    };
    Reopen();  // the first opening notes the format
    // The other handle did write, but the same bytes as before, and that doesn't count as a
    // change.
    EXPECT_EQ(lend_to(9), 0) << "nothing has changed";
    ASSERT_TRUE(file);
    // Now the content differs. The handle is given up and left null, so that its older state can't
    // be saved over the eights of the other one.
    EXPECT_EQ(lend_to(8), 522);
    EXPECT_FALSE(file);
    file = Db_Open(path);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 8));
}

// Nor what lies at the path when the file is taken hold of again: after a copy, or to undo what a full disk
// left half-written.
TEST_F(LifecycleTest, AnothersFileAtThePathIsNeverTakenForThisOne) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Reopen();
    // The first round swaps the file during a transfer, the second after a commit that failed for
    // want of room. Each ends with the rescued file in `file`, so the second round starts from the
    // one that the first has rescued.
    for (const bool lends : {true, false}) {
        SCOPED_TRACE(lends);
        Undo_BeginAction(*file, 12);
        Chain_Write(*file, chain, Bytes(300, 8), IND_GROUP_G, 1);
        Undo_BeginAction(*file, 12);
        const std::string before = file->path;
        const auto replace = [&] {
            // Writes beside the file and renames, which puts a different file at the path. Writing
            // to the path itself would change the very file that the handle has open.
            std::ofstream(before + "x") << "Dear diary";
            std::filesystem::rename(before + "x", before);
        };
        if (lends) {
            Db_TransferFile(file, "", path, [&](SafeFile*) { return replace(), true; });
        } else {
            const auto size = std::filesystem::file_size(before);
            // 20 * 5000 = 100,000 bytes that are not on disk yet. With the limit at the present
            // size the commit has no room for them and fails with 530.
            for (int i = 0; i < 20; ++i) Chain_Write(*file, 0, Bytes(5000, 7), IND_GROUP_G, 1);
            const FullDisk disk(size);
            EXPECT_EQ(ErrorOf([&] { Cache_Commit(*file); }), 530);
            replace();
            // Takes back the sevens, so that the eights are again what the handle must show.
            Undo_Toggle(*file);
            // With room for a single page the rescue fails too, and it must leave the handle and
            // its path as they were. Both limits end with this block, so the rescue below
            // succeeds.
            const FullDisk fuller(PageSize);
            EXPECT_EQ(Db_Rescue(*file), STG_E_MEDIUMFULL);
            EXPECT_EQ(file->path, before);
        }
        ASSERT_TRUE(file);
        EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 8));
        // The rescue writes what the handle holds to a new path and leaves the diary at the old
        // one alone.
        EXPECT_EQ(Db_Rescue(*file), S_OK);
        EXPECT_EQ(*File_ReadAll(before), "Dear diary");
        const std::string rescued = file->path;
        Db_Close(file);
        file = Db_Open(rescued);
        EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 8));
    }
    // The fixture deletes only its own path, and the rescued file lies elsewhere.
    const std::string rescued = file->path;
    Db_Close(file);
    File_Delete(rescued);
}

TEST_F(LifecycleTest, WhatIsStillInMemoryIsSavedWhenTheFileCloses) {
    // The hook runs while Db_Close is under way and changes a style. The value is found after
    // reopening only if the hooks are called before the last write.
    File_SetHooks(FileModule::Pictures, {.close = [](FamilyFile& closing) {
                      Style_SetValue(closing, Style_GetPermanent(closing, PermMap), Opt::MapLevel, 7);
                  }});
    Reopen();
    // Emptied at once, or the hook would run at later closings as well.
    File_SetHooks(FileModule::Pictures, {});
    EXPECT_EQ(Style_GetValue(*file, Style_GetPermanent(*file, PermMap), Opt::MapLevel), 7u);
}

TEST_F(LifecycleTest, ARepairRewritesTheFileOrLeavesIt) {
    const RecordNo chain = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    Db_Close(file);
    Answer(AnswerYes);
    file = Db_Repair(path);
    ASSERT_TRUE(file);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(300, 9));
    Db_Close(file);
    // The repaired file must still carry the class of a family file, by which other programs tell
    // its kind.
    ClassId id;
    EXPECT_EQ(GetClassFile(path, id), S_OK);
    EXPECT_TRUE(id == FamilyFileClass()) << "others still know what it is";
    std::ofstream(path, std::ios::binary) << "beyond repair";
    EXPECT_FALSE(Db_Repair(path));
    // With this setting the opening of a broken file ends in ErrorNotOpened, where plain text at
    // the path otherwise gives 528. The bytes must stay the same either way.
    Ini_PutString(Db_IniSection(), "OpenDashNine", u"TRUE");
    EXPECT_EQ(ErrorOf([&] { Db_Open(path); }), ErrorNotOpened);
    EXPECT_EQ(*File_ReadAll(path), "beyond repair");
}
