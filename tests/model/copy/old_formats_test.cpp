// Files of older formats, written and read.
#include "storage/file/old_formats.h"

#include "model/copy/copy_people_test.h"
#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/sources/footnote.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "support/full_disk.h"

namespace {

// Turns a file of format 28 into one of the formats before it, as they had been laid out.
void MakeOlder(const std::string& path, int version) {
    // The path must name a closed file of format 28, since the offsets below are those of its
    // layout. Each step applies to all versions up to its limit, so 17 goes through all of them,
    // while 27 only gets another version number.
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
    // Reads a whole stream, lets change work on the bytes in memory and writes them back. An
    // ASSERT that fails in here leaves only this lambda; the test is marked as failed, but
    // MakeOlder goes on with its next step.
    const auto edit = [&](const char16_t* name, const std::function<void(Bytes&)>& change) {
        std::unique_ptr<CompoundStream> stream;
        ASSERT_EQ(root->OpenStream(name, stream), S_OK);
        Bytes bytes(stream->Size());
        std::size_t done = 0;
        ASSERT_EQ(stream->ReadAt(0, bytes.data(), bytes.size(), done), S_OK);
        change(bytes);
        // The size is set as well as the bytes, or a shortened header would keep its old tail.
        ASSERT_EQ(stream->SetSize(bytes.size()), S_OK);
        ASSERT_EQ(stream->WriteAt(0, bytes.data(), bytes.size(), done), S_OK);
    };
    FILEID next = 0;
    edit(u"GENERAL.DB", [&](Bytes& header) {
        // Kept for the renaming further down, where it parts the ids already given out from those
        // that are not.
        next = LoadFileId(&header[HdrNextFileId]);
        const auto cut = [&](int offset, int length) {
            header.erase(header.begin() + offset, header.begin() + offset + length);
        };
        Store16(&header[8], static_cast<std::uint16_t>(version));
        // The cuts go from the newest format back, and each offset counts in the header as the
        // earlier cuts have left it, so their order must stay. Version 22 loses 100 + 26 = 126
        // bytes, version 17 loses 100 + 26 + 4 + 8 + 384 = 522.
        if (version <= 26) cut(4600, 100);
        if (version <= 24) cut(3950, 26);
        if (version <= 19) cut(3950, 4);
        if (version <= 18) cut(3950, 8);
        if (version <= 17) cut(4078, 384);
        EXPECT_EQ(header.size(), static_cast<std::size_t>(Db_HeaderSize(version)));
    });
    if (version <= 25) {
        edit(u"IND.DB", [](Bytes& people) {
            // Starts one record in, as number 0 stands for nobody.
            for (std::size_t at = IndRecordSize; at < people.size(); at += IndRecordSize) {
                std::uint8_t* word = &people[at + IndFlagsOffset];
                const int wide = Load16(word);
                if (wide & IndDeletedFlag) continue;
                // The low nine bits stay, bits 10 and 11 move down to 9 and 10, and bit 13 moves
                // to 11; the others are dropped. So 0x2C05 becomes 0x005 | 0x600 | 0x800 = 0xE05.
                Store16(word, static_cast<std::uint16_t>((wide & 0x1FF) | (wide >> 10 & 3) << 9 |
                                                         (wide >> 13 & 1) << 11));
            }
        });
        edit(u"AUX.DB", [&](Bytes& records) {
            for (std::size_t at = AuxRecordSize; at < records.size(); at += AuxRecordSize) {
                std::uint8_t* record = &records[at];
                // In a marriage's record the low three bits stay and bits 4 to 6 move down by one:
                // 0x52 becomes 2 | 5 << 3 = 0x2A.
                if (record[59] == AUX_MRG)
                    record[56] = static_cast<std::uint8_t>((record[56] & 7) | (record[56] >> 4 & 7) << 3);
                if (record[59] != AUX_ATTCH || version > 18) continue;
                // The value at 20 moves to 28, with 4 added in if the low half of byte 30 is zero:
                // 1 beside 0x50 gives 5. Both old places are cleared only after they have been
                // read.
                Store16(record + 28,
                        static_cast<std::uint16_t>(Load16(record + 20) | ((record[30] & 15) == 0 ? 4 : 0)));
                Store16(record + 20, 0);
                record[30] &= 0xF0;
            }
        });
    }
    if (version <= 24) {
        for (const CompoundElement& element : root->Elements()) {
            const std::optional<FILEID> id = ObjStore_ParseStreamName(element.name);
            if (!id && !element.name.starts_with(u"CHUNK")) continue;
            // Elements with an id at or above next are destroyed together with the CHUNK ones, the
            // rest renamed. With next at 12, id 11 gets its plain name and id 12 goes.
            const bool reserved = !id || *id >= next;  // nothing was, then
            ASSERT_EQ(reserved ? root->DestroyElement(element.name)
                               : root->RenameElement(element.name, u"tmp" + ObjStore_PlainName(*id)),
                      S_OK);
        }
        // The second pass takes the three letters off again. Going by way of tmp keeps a new plain
        // name from meeting an element that still has its former name.
        for (const CompoundElement& element : root->Elements())
            if (element.name.starts_with(u"tmp")) {
                ASSERT_EQ(root->RenameElement(element.name, element.name.substr(3)), S_OK);
            }
    }
    ASSERT_EQ(root->Commit(), S_OK);
}

// Marks all six people, the stranger too, so that the copy holds the whole family that
// ExpectTheFamily asks for.
struct OldFormatsTest : CopyPeopleTest {
    OldFormatsTest() { Mark({stranger, man, first, second, son, daughter}); }

    // Finds the copied records through the numbers in copied and compares them with the source
    // file, which must still be open and have the same names and sexes as when it was copied. The
    // trace adds what to each failure, as the callers run this for many versions.
    void ExpectTheFamily(const CopiedPeople& copied, const std::string& what) {
        SCOPED_TRACE(what);
        const RecordNo father = copied.individuals(man), family = copied.marriages(with_second);
        EXPECT_EQ(Ind_GetCount(*target), 6u);
        for (const RecordNo n : {stranger, man, first, second, son, daughter}) {
            EXPECT_EQ(Name(copied.individuals(n)), Rec_GetFieldText(*file, IndRef(n), IND_NAME));
            EXPECT_EQ(Ind_GetSex(*target, copied.individuals(n)), Ind_GetSex(*file, n));
        }
        // One with each wife and the one without a partner.
        EXPECT_EQ(Rec_GetMarriages(*target, father).size(), 3u);
        EXPECT_EQ(Rec_GetPrefMarriage(*target, father), family);
        EXPECT_EQ(Rec_GetWife(*target, family), copied.individuals(second));
        EXPECT_EQ(Rec_GetFather(*target, copied.individuals(daughter), true), father);
        EXPECT_EQ(Mrg_GetKind(*target, family), MarriagePartners);
        EXPECT_EQ(Mrg_GetStatus(*target, family), StatusNone);
        EXPECT_EQ(Rec_GetFieldText(*target, MrgRef(family), MRG_DATE_0), u"June 3, 1901");
        const std::vector<Citation> citations = Cite_Read(*target, MrgRef(family), MRG_DATE_0);
        // Has to stop here if the citation is missing, since its first element is read next.
        ASSERT_EQ(citations.size(), 1u);
        // The title is looked for in the finished footnote, which will do whether the book came
        // over as a source or as text.
        EXPECT_NE(SrcFmt_BuildCitation(*target, citations[0], FootnotePlain).find(u"Parish book"),
                  std::u16string::npos);
        EXPECT_EQ(Note_Get(*target, IndRef(copied.individuals(daughter))), u"Sailed in 1923.");
        const RecordNo picture = Rec_GetAttch(*target, MrgRef(family), 10);
        EXPECT_EQ(Attch_GetMrgOwner(*target, picture), family);
        EXPECT_EQ(Attch_GetText(*target, picture, ATTCH_CAPTION), u"The farm");
        // The caption is in the record alone; only opening the storage shows that the picture's
        // object was copied too.
        std::unique_ptr<CompoundStorage> storage;
        EXPECT_EQ(target->storage->OpenStorage(ObjStore_StreamName(Attch_GetObj(*target, picture)), storage),
                  S_OK);
        EXPECT_FALSE(FactLabel_List(*target, false).empty());
        EXPECT_NE(Style_GetGlobal(*target), 0u);
        for (const CheckFinding& finding : Check_Run(*target).findings)
            ADD_FAILURE() << finding.test << " " << ToUtf8(Check_Describe(finding));
    }
};

TEST_F(OldFormatsTest, EveryFormatThatIsWrittenIsReadAgain) {
    // The family is checked twice for each version. The first time the open file still tells the
    // version it was written in; after it has been closed and opened again it tells the current
    // one, so closing must have brought it up to date without loss.
    for (int version = OldestWritten; version <= CurrentFormatVersion; ++version) {
        const CopiedPeople copied = Copy({.version = version, .preferences = true});
        EXPECT_EQ(Db_GetOpenVersion(*target), version);
        ExpectTheFamily(copied, "format " + std::to_string(version));
        Db_Close(target);
        target = Db_Open(target_path);
        EXPECT_EQ(Db_GetOpenVersion(*target), CurrentFormatVersion);
        ExpectTheFamily(copied, "format " + std::to_string(version) + ", opened twice");
        Db_Close(target);
        File_Delete(target_path);
    }
}

TEST_F(OldFormatsTest, FilesFromBeforeThemOpenToo) {
    for (const int version : {17, 22, 24, 25, 26, 27}) {
        // Format 28 is what MakeOlder starts from, and the file has to be closed before its
        // streams are changed on disk.
        target = Db_CreateVersion(target_path, true, 28);
        const CopiedPeople copied = Db_CopyMarked(*file, *target, {.version = 28});
        Db_CloseAsVersion(target, 28);
        MakeOlder(target_path, version);
        // A read-only file must open and show the whole family, yet have the same bytes after it
        // is closed.
        const std::string bytes = File_ReadAll(target_path).value();
        File_SetReadOnly(target_path, true);
        target = Db_Open(target_path);
        ExpectTheFamily(copied, "read-only format " + std::to_string(version));
        Db_Close(target);
        File_SetReadOnly(target_path, false);
        EXPECT_TRUE(File_ReadAll(target_path).value() == bytes);
        // An open that fails at its end leaves a file that opens.
        File_SetHooks(FileModule::Pictures, {.open = [](FamilyFile&, const OpenedFile&) { Error(524); }});
        // The hook throws 524 while the file is being opened, and Db_Open must pass it on. The
        // hook is taken away at once, or the next open would fail as well.
        EXPECT_EQ(ErrorOf([&] { Db_Open(target_path); }), 524);
        File_SetHooks(FileModule::Pictures, {});
        target = Db_Open(target_path);
        ExpectTheFamily(copied, "format " + std::to_string(version));
        Undo_BeginAction(*target, 77);
        Ind_SetSex(*target, copied.individuals(man), SexUnknown);
        // Takes back the change of sex made just above; if it didn't, the comparison of the man's
        // sex would fail.
        Undo_Toggle(*target);
        ExpectTheFamily(copied, "undone in format " + std::to_string(version));
        Db_Close(target);
        File_Delete(target_path);
    }
}

TEST_F(OldFormatsTest, AFullDiskIsToldAtTheVeryEnd) {
    target = Db_CreateVersion(target_path, true, 30);
    Db_CopyMarked(*file, *target, {.version = 30});
    // Commits while there is room, so that the shortage is met in Db_CloseAsVersion and not
    // before.
    Cache_Commit(*target);
    {
        // The disk is full only until this block ends.
        const FullDisk full(4096);
        EXPECT_EQ(ErrorOf([&] { Db_CloseAsVersion(target, 30); }), 530);
    }
    // The same call is made again with room on the disk, so the failed one must have left the
    // target open and its records whole.
    Db_CloseAsVersion(target, 30);
    target = Db_Open(target_path);
    EXPECT_EQ(Db_GetOpenVersion(*target), 30);
}

TEST_F(OldFormatsTest, TheNameGetsItsLabelWhenFormat31IsOpened) {
    const std::u16string name = FactLabel_GetText(*file, FactName);
    // With the label gone before the file is closed, the one found afterwards can only come from
    // opening it, and must have the text it had before.
    ASSERT_TRUE(FactLabel_Delete(*file, FactName));
    Db_CloseAsVersion(file, 31);
    file = Db_Open(path);
    EXPECT_EQ(FactLabel_GetText(*file, FactName), name);
}

TEST_F(OldFormatsTest, Format31MayHaveAViewsSettingsInASecondPlace) {
    Style_SetValue(*file, Style_GetPermanent(*file, PermAncestorTree), Opt::Zoom, 123);
    Db_CloseAsVersion(file, 31);
    {
        std::unique_ptr<CompoundStorage> root;
        std::unique_ptr<CompoundStream> stream;
        ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
        ASSERT_EQ(root->OpenStream(u"GENERAL.DB", stream), S_OK);
        DbHeader header;
        std::size_t done = 0;
        stream->ReadAt(0, header.At(0), HeaderSize, done);
        // An entry takes four bytes, so second lies 50 entries, or 200 bytes, behind first.
        constexpr int first = HdrPermanentStyles + 4 * PermAncestorTree, second = first + 4 * 50;
        header.Set32(second, header.Get32(first));
        // With 0 in the first place, the style and its zoom of 123 can be found only by way of the
        // second.
        header.Set32(first, 0);
        // Writes back just as many bytes as were read, so the stream doesn't grow if its header is
        // shorter than HeaderSize.
        stream->WriteAt(0, header.At(0), done, done);
        stream.reset();
        ASSERT_EQ(root->Commit(), S_OK);
    }
    file = Db_Open(path);
    EXPECT_EQ(Style_GetValue(*file, Style_GetPermanent(*file, PermAncestorTree), Opt::Zoom), 123u);
}

// They have places for 13 facts of an individual beside birth and death; the user tells which ones go there.
TEST_F(OldFormatsTest, FormatsWithFixedFactsKeepNumbersAndTheChosenFacts) {
    const FIELDCODE job = Field_IndFactByName(*file, u"Sexton");
    std::u16string year = u"1899";
    EXPECT_TRUE(Rec_SetFieldText(*file, IndRef(daughter), job, 0, year, nullptr));
    // This choice decides where the user's own fact goes: Sexton must turn up at IND_DATE_4, with
    // its label, while IND_DATE_2 stays empty.
    Style_SetValue(*file, Style_GetPermanent(*file, PermVkwExport), Opt::Field | 3,
                   static_cast<std::uint32_t>(job));
    Ind_Delete(*file, first);
    damaged = true;  // her family still names her
    for (const int version : {28, 29}) {
        const CopiedPeople copied = Copy({.version = version});
        // The gap left by the deleted wife isn't closed up, so the daughter, who was made after
        // her, keeps her number.
        EXPECT_EQ(copied.individuals(daughter), daughter);
        EXPECT_EQ(Rec_GetFieldText(*target, IndRef(daughter), IND_DATE_4), u"1899");
        EXPECT_EQ(Rec_GetFieldText(*target, IndRef(daughter), IND_DATE_2), u"");
        EXPECT_EQ(Field_GetLabel(target.get(), IND_DATE_4), u"Sexton") << version;
        EXPECT_EQ(Ind_GetCount(*target), 5u);
        EXPECT_EQ(Rec_NewInd(*target, SexMale), first) << "its place is free there too";
        Db_Close(target);
        File_Delete(target_path);
    }
}

TEST_F(OldFormatsTest, Format28IsSortedAsItWillBeRead) {
    // Two names differ only in ü and u, and two surnames only in what follows the hyphen, so their
    // order hangs on the rules of comparison.
    const char16_t* const names[] = {u"Anna Müller", u"Anna Muller", u"Al Smith-Jones", u"John Smith"};
    const RecordNo people[] = {first, second, man, son};
    for (std::size_t i = 0; i < std::size(names); ++i)
        Ind_SetName(*file, people[i], IND_NAME, Name_SetText(names[i]));
    Ind_SetFactDate(*file, first, IND_DATE_0, DateSet(1800, 0, 0, DatePlain));
    Ind_SetFactDate(*file, second, IND_DATE_0, DateSet(1900, 0, 0, DatePlain));
    Copy({.version = 28});
    EXPECT_TRUE(Check_Run(*target).IsClean()) << Text(Check_Run(*target));
    // Compares by the settings of the file that was read back, where the short surname must come
    // before the hyphenated one.
    EXPECT_LT(DBPrefsCompareText(*target, u"Smith, John", u"Smith-Jones, Al"), 0);
    EXPECT_EQ(target->header.Get16(HdrProgramMajor), file->header.Get16(HdrProgramMajor));
}

TEST_F(OldFormatsTest, Format31KeepsAlternateNamesAsAFact) {
    Fact_SetName(*file, man, 1, Name_SetText(u"Ole Berg"));
    const RecordRef copy = IndRef(Copy({.version = 31}).individuals(man));
    // Only the main name still counts as a name; Ole Berg, set as the second, is now the text of a
    // fact.
    EXPECT_EQ(Fact_Count(*target, copy, IND_NAME), 1);
    EXPECT_EQ(Rec_GetFieldText(*target, copy, Field_IndFactByLabel(*target, u"Name (fact)", FactText)),
              u"Ole Berg");
    EXPECT_TRUE(Check_Run(*target).IsClean()) << Text(Check_Run(*target));
}

}  // namespace
