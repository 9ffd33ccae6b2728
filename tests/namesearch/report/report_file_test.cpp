/*
 * Takes a report of search hits through its life in a family file: built in memory in `found`,
 * written as a stream of header and packed sections, read back, updated, copied and discarded.
 * Many tests compare the lines that Hits makes before and after such a step. The tests of damage
 * go the other way: they change bytes of a written stream, put it into the file and look at which
 * numbers Check_Run finds. Offsets into the stream are written out, so a change of the header's
 * layout has to be followed here.
 */
#include <random>

#include "model/copy/copy_people.h"
#include "namesearch/report_test.h"
#include "support/kept_text.h"

namespace {

// The three people get records 1, 2 and 3 in this order, and the expected lines begin with those
// numbers.
struct ReportFile : ReportTest {
    const RecordNo ann = Person(u"Ann Lee"), bob = Person(u"Bob Lee"), cy = Person(u"Cy Lee");

    // Added out of order; `some` has them by person, then by source as in the list, then by record
    // number, so 7 comes before 900. Bob has no hit.
    void AddSome() {
        Add(cy, Land, kTwo);
        Add(ann, Land, kFour, 0, {" Ann", "Lee", 5, ' '});
        Add(ann, Census, kFive, 900);
        Add(cy, Census, kFour, 1);
        Add(ann, Census, kTwo, 7, {"", "Lee", ' ', 3});
    }
    const Lines some{"1 50:7 8", "1 50:900 14", "1 30:0 13", "3 50:1 13", "3 30:0 8"};

    // Replaces the report in the file and checks the whole file, so the rest of it must be sound
    // if the numbers are to tell of the stream.
    std::vector<int> FailedTests(ByteSpan stream) {
        NsStream_Write(*file, 0, stream, true);
        std::vector<int> tests;
        for (const CheckFinding& finding : Check_Run(*file).findings) tests.push_back(finding.test);
        return tests;
    }
};

TEST(SegBufs, APieceMovesOnlyWhenItMust) {
    struct Item {
        Segment piece;
    };
    std::vector<Item> items(2);
    SegBuf buffer;
    buffer.Rewrite(items[0].piece, Bytes{1, 2});
    buffer.Rewrite(items[1].piece, Bytes{3});
    // The second piece lies last in the buffer and grows where it is: 1 2 | 4 3, still at offset
    // 2.
    buffer.Insert(items[1].piece, 0, Bytes{4});
    EXPECT_EQ(items[1].piece.offset, 2u);
    // The first piece can't grow without running into the second, so it moves to the end, offset
    // 4. Its old bytes stay behind until Compact lays the pieces out in the order of `items`.
    buffer.Insert(items[0].piece, 1, Bytes{5});
    EXPECT_EQ(items[0].piece.offset, 4u);
    buffer.Compact(items, &Item::piece);
    EXPECT_TRUE(std::ranges::equal(buffer.All(), Bytes{1, 5, 2, 4, 3}));
}

TEST_F(ReportFile, HitsDetailsAndMarksOutlastReopening) {
    AddSome();
    EXPECT_EQ(Hits(found), some);
    EXPECT_EQ(found.FindHit(ann, Online), NoHit);
    Add(bob, Online, kTwo);
    EXPECT_EQ(found.FindHit(ann, Online), NoHit) << "the next person's";
    // Without its only detail the hit is gone as well, so Bob is missing from the lines below.
    found.RemoveDetail(found.FindHit(bob, Online), 0);
    EXPECT_FALSE(NsFile_HasReport(*file));
    found.FinishSearch(NsOnline, 9, 3, 3);
    found.Save(*file);
    // Set after Save, so after reopening these two can come from SaveFlags alone.
    found.SetChecked(found.FindHit(ann, Census, 900), true);
    found.SetMarked(found.FindHit(cy, Land), true);
    found.SaveFlags(*file);
    Reopen();

    NsFile loaded = NsFile::Load(*file);
    EXPECT_TRUE(NsFile_HasReport(*file));
    EXPECT_EQ(Hits(loaded), (Lines{some[0], some[1] + " done", some[2], some[3], some[4] + " marked"}));
    EXPECT_EQ(loaded.HitDetails(loaded.FindHit(ann, Land)), (NsDetailGroup{{"Ann", "Lee", NsNoCode, ' '}}));
    EXPECT_EQ(loaded.HitDetails(loaded.FindHit(ann, Census, 7)), (NsDetailGroup{{"", "Lee", ' ', 3}}));
}

TEST_F(ReportFile, OnlyUniqueSourcesGatherDetailsUnderOneHit) {
    // Census has SourceUnique, so its three adds make one hit with two details, A and B, the
    // second B being a duplicate. Land makes three hits and doesn't keep the record number 4.
    for (const int source : {Census, Land})
        for (const char* name : {"A", "B", "B"}) Add(bob, source, kFive, 4, {name, "Lee"});
    EXPECT_EQ(found.HitTotal(), 4u);
    const NsHitNo hit = found.FindHit(bob, Census, 4);
    EXPECT_EQ(found.HitDetails(hit).size(), 2u);
    found.RemoveDetail(hit, 0);
    // After the first removal B has moved to index 0; removing it takes the hit away too.
    found.RemoveDetail(hit, 0);
    EXPECT_EQ(Hits(NsFile::Read(found.Write())), Lines(3, "2 30:0 14"));
    EXPECT_EQ(found.AddHit(bob, 5, 0, {}), NoHit);
}

TEST(ReportStream, TheListOfPeopleHasAShortAndALongForm) {
    // People are told as the step from the one before: 5, 9 and 10 become 5, 4 and 1. The length
    // 300 is held in two bytes, 4096 in four.
    const NsIndEntry entries[] = {{5, {0, 8}, {0, 300}}, {9, {8, 4}, {300, 4096}}, {10, {12, 4}, {4396, 1}}};
    EXPECT_EQ(Ns_Unpack(NsStream_WriteIndividuals(entries)),
              (Bytes{5, 0, 0,    0, 2, 0, 0, 0, 0, 0, 0, 0, 4, 0,    0, 0,
                     1, 0, 0x2C, 1, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0x10, 0, 0}));
    const Bytes header = NsHeader_Write({.detail_size = 7, .last_method = NsOnline, .ind_count_at_build = 9});
    ASSERT_EQ(header.size(), NsHeaderSize);
    EXPECT_EQ((Bytes{header[68], header[80], header[114]}), (Bytes{7, 1, 9}));
}

// Fields that a version doesn't have yet, or that meant something else in it, are as in a new report.
TEST(ReportStream, EachVersionsHeaderIsUnderstood) {
    const auto changes = [](int version, std::uint32_t size) {
        Bytes bytes(size);
        // Every byte first holds its own index, so the result shows where a value came from: 82=20
        // means that byte 82 now has what stood at 20.
        for (std::size_t i = 0; i < size; ++i) bytes[i] = static_cast<std::uint8_t>(i);
        Store32(bytes.data(), size);
        Store32(&bytes[8], version);
        const Bytes read = NsHeader_Write(NsHeader_Read(bytes));
        std::string changed;
        // Bytes past the old size are told even when they are 0, so both sizes of a version 1
        // header give the same text.
        for (std::size_t i = 0; i < read.size(); ++i)
            if (i >= size || read[i] != bytes[i])
                changed += " " + std::to_string(i) + "=" + std::to_string(read[i]);
        return changed;
    };
    EXPECT_EQ(changes(5, NsHeaderSize), "");
    EXPECT_EQ(changes(4, NsHeaderSize), "");
    const std::string without_reminder = " 110=0 111=0 112=0 113=0 114=0 115=0 116=0 117=0";
    EXPECT_EQ(changes(3, NsHeaderSize), without_reminder);
    // The time and the size of the only search stood where nothing stands today.
    for (const std::uint32_t size : {NsHeaderSize, 76u})
        EXPECT_EQ(changes(1, size),
                  " 20=0 21=0 22=0 23=0 24=0 25=0 26=0 27=0 76=0 77=0 78=0 79=0 80=0 81=255"
                  " 82=20 83=21 84=22 85=23 86=0 87=0 88=0 89=0 90=0 91=0 92=0 93=0"
                  " 94=24 95=25 96=26 97=27 98=0 99=0 100=0 101=0 102=0 103=0 104=0 105=0"
                  " 106=0 107=0 108=0 109=0" +
                      without_reminder);
}

TEST_F(ReportFile, AnOldReportIsWidenedAndSavedWhole) {
    const Bytes sources = found.report.Serialise(),
                people = Ns_Pack(Bytes{1, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0});
    // Two hits, source and score, and behind them the record number of the one that needs it:
    // 0x1234, or 4660, for Census.
    const Bytes words = Ns_Pack(Bytes{Census, 14, Land, 9, 0x34, 0x12});
    const auto size = [](const Bytes& bytes) { return static_cast<std::uint32_t>(bytes.size()); };
    Bytes stream = NsHeader_Write({.header_size = 76,
                                   .report_version = 1,
                                   .rvt_info_size = size(sources),
                                   .ind_list_size = size(people),
                                   .cluster_list_size = size(words),
                                   .ind_count = 1,
                                   .word_count = 3,
                                   .ext_count = 1,
                                   .unused20 = 8,
                                   .unused24 = 2});
    // The sections have to start at byte 76, where this older header ends.
    stream.resize(76);
    for (const Bytes& section : {sources, people, words}) Bytes_Put(stream, section);
    NsStream_Write(*file, 0, stream, true);

    NsFile::Load(*file).StampReminder(*file);
    const NsFile loaded = NsFile::Load(*file);
    EXPECT_EQ(Hits(loaded), (Lines{"1 50:4660 14", "1 30:0 9"}));
    EXPECT_EQ(loaded.State(), NsReportState::Finished);
    stream[12] = 5;  // discs were still to be searched
    EXPECT_EQ(NsFile::Read(stream).HitTotal(), 0u);
}

TEST_F(ReportFile, WhoGetsADeletedPersonsNumberGetsNoStar) {
    AddSome();
    found.Save(*file);
    EXPECT_EQ(NsFile_IndHitLevel(*file, ann), NsNewHits);
    Undo_BeginAction(*file, 1);
    Rec_DeleteWithLinks(*file, ann);
    EXPECT_EQ(NsFile_IndHitLevel(*file, ann), NsNoHits);
    EXPECT_EQ(Hits(NsFile::Load(*file)), (Lines{some[3], some[4]})) << "though no commit has listed her";
    EXPECT_TRUE(Check_Run(*file).IsClean());
    Undo_Toggle(*file);
    EXPECT_EQ(NsFile_IndHitLevel(*file, ann), NsNewHits);
    Undo_Toggle(*file);

    // Two rounds, each with a change of its own to commit, must list her number once and not
    // twice.
    for (const int round : {1, 2}) {
        Reopen();
        Ind_SetSex(*file, bob, static_cast<Sex>(round));
        Undo_BeginAction(*file, 0);
        const Bytes listed = *NsStream_Read(*file, found.header().DeletedOffset());
        EXPECT_EQ(std::ranges::count(NsStream_ReadDeleted(listed), ann), 1);
    }
    // What follows is about a new person with Ann's old number, so the test can't go on if another
    // number is given out.
    ASSERT_EQ(Person(u"New"), ann);
    Reopen();
    EXPECT_EQ(NsFile_IndHitLevel(*file, ann), NsNoHits);
    NsFile tidy = NsFile::LoadAndTidy(*file);
    EXPECT_EQ(Hits(tidy), (Lines{some[3], some[4]}));
    // The list of deleted people is the last section. With Ann's hits tidied away it is empty, and
    // the stream ends where it would begin.
    EXPECT_EQ(NsStream_Read(*file)->size(), tidy.header().DeletedOffset());
    tidy.SetChecked(tidy.FindHit(cy, Census), true);
    tidy.SaveFlags(*file);
    EXPECT_EQ(NsFile_IndHitLevel(*file, cy), NsDoneHits);
}

TEST_F(ReportFile, ACopyHasTheHitsOfItsPeople) {
    AddSome();
    found.Save(*file);
    for (const RecordNo person : {bob, cy}) file->marks.Set(person, true);
    const std::string other = File_TempFile("copy.vkw");
    for (const bool research : {true, false}) {
        std::unique_ptr<FamilyFile> copy = Db_Create(other);
        Db_CopyMarked(*file, *copy, {.research = research});
        // Bob and Cy become 1 and 2 in the copy, so Cy's lines have to be renumbered from 3 to 2.
        EXPECT_EQ(Hits(NsFile::Load(*copy)), (research ? Lines{"2 50:1 13", "2 30:0 8"} : Lines()));
        EXPECT_TRUE(Check_Run(*copy).IsClean());
        Db_Close(copy);
        File_Delete(other);
    }
}

TEST_F(ReportFile, TheCheckNamesDamageAndResetDiscardsIt) {
    AddSome();
    const Bytes sound = found.Write();
    const struct {
        std::size_t offset;
        std::uint8_t byte;
        int test;
    } cases[] = {{0, 119, 50101}, {0, 3, 50002},  {8, 6, 50101},  {4, 9, 50102},
                 {44, 1, 50109},  {52, 9, 50308}, {56, 2, 50406}, {56, 99, 50111},
                 {70, 1, 50113},  {82, 1, 50116}, {80, 7, 50120}, {118, 9, 50002}};
    for (const auto& c : cases) {
        Bytes stream = sound;
        stream[c.offset] = c.byte;
        EXPECT_EQ(FailedTests(stream), std::vector{c.test}) << c.offset;
    }
    Bytes stream = sound;
    // What stands behind the other sections is read as the list of deleted people, and nobody in
    // this file has number 99.
    Bytes_Put32(stream, 99);
    EXPECT_EQ(FailedTests(stream), std::vector{50602});
    found.report.sources[2].names[1].clear();
    EXPECT_EQ(FailedTests(found.Write()), std::vector{50214});

    EXPECT_EQ(FailedTests(ByteSpan(sound).first(sound.size() - 9)), std::vector{50113});
    EXPECT_EQ(NsFile_IndHitLevel(*file, ann), NsNoHits);
    Rec_DeleteWithLinks(*file, bob);
    Reopen();  // the commit isn't held up
    NsReport_Reset(*file);
    EXPECT_FALSE(NsStream_Exists(*file));
    const std::string after_a_crash = File_TempFile("crash.vkw");
    // Copied while the file is still open, this is what a crash right after the reset would leave
    // on disk.
    std::filesystem::copy_file(path, after_a_crash);
    auto left = Db_Open(after_a_crash);
    EXPECT_FALSE(NsStream_Exists(*left));
    Db_Close(left);
    File_Delete(after_a_crash);
}

// What the check says when one bit of a byte is turned, its lowest or its highest: for each byte of the
// header and of the sections behind it, as they are before they are packed.
TEST_F(ReportFile, EachKindOfDamageHasItsOwnNumber) {
    AddSome();
    found.FinishSearch(NsByDiscs, 60, 3, 3);
    Bytes sound = found.Write();
    constexpr std::size_t built_time = 16;
    // The kept text must not depend on when the test runs, so the time of building is set to a
    // fixed number.
    Store32(&sound[built_time], 1'000'000'000);
    const NsFileHeader header = NsHeader_Read(sound);
    // These are views into `sound`, which therefore has to stay unchanged while they are in use.
    const NsSections sections = NsStream_Split(header, sound);

    std::string told;
    // Turns the lowest and then the highest bit of a byte, and turns each back before going on. A
    // byte is told when its findings differ from those of the byte before; byte 0 always is, since
    // `tests` holds at least " |".
    const auto damage = [&](const std::string& name, Bytes bytes, const auto& stream) {
        told += name + "\n";
        std::string last;
        for (std::size_t at = 0; at < bytes.size(); ++at) {
            std::string tests;
            for (const int bit : {1, 128}) {
                bytes[at] ^= bit;
                if (bit == 128) tests += " |";
                for (const int test : FailedTests(stream(bytes))) tests += " " + std::to_string(test);
                bytes[at] ^= bit;
            }
            if (tests != last) told += "  from byte " + std::to_string(at) + ":" + tests + "\n";
            last = tests;
        }
    };
    // Puts the stream together with one section replaced and its size corrected, so that the
    // findings are about the content and not about a wrong length. The sections must follow one
    // another in this order.
    const auto with = [&](std::uint32_t NsFileHeader::*size, ByteSpan NsSections::*section,
                          const Bytes& bytes) {
        NsFileHeader changed_header = header;
        NsSections changed = sections;
        changed_header.*size = static_cast<std::uint32_t>(bytes.size());
        changed.*section = bytes;
        Bytes stream = NsHeader_Write(changed_header);
        for (const ByteSpan each : {changed.sources, changed.individuals, changed.words, changed.details,
                                    changed.flags, changed.deleted})
            Bytes_Put(stream, each);
        return stream;
    };
    const auto copy = [](ByteSpan bytes) { return Bytes(bytes.begin(), bytes.end()); };
    damage("The header", copy(ByteSpan(sound).first(NsHeaderSize)), [&](const Bytes& bytes) {
        Bytes stream = sound;
        std::ranges::copy(bytes, stream.begin());
        return stream;
    });
    // Damaged while unpacked and then packed again, so the damage reaches the check of the content
    // instead of stopping at the unpacking.
    damage("The people", Ns_Unpack(sections.individuals), [&](const Bytes& bytes) {
        return with(&NsFileHeader::ind_list_size, &NsSections::individuals, Ns_Pack(bytes));
    });
    damage("Their hits", Ns_Unpack(sections.words), [&](const Bytes& bytes) {
        return with(&NsFileHeader::cluster_list_size, &NsSections::words, Ns_Pack(bytes));
    });
    ExpectAsKept("report_damage", told);
}

TEST_F(ReportFile, DamagedBytesAreRefusedOrCanBeUsed) {
    AddSome();
    const Bytes sound = found.Write();
    // A fixed seed gives the same damaged streams in every run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 2000; ++round) {
        Bytes stream = sound;
        stream[random() % stream.size()] ^= 1 << random() % 8;
        // Reading may refuse the stream with an error. If it doesn't, going through the hits and
        // their details must work, and their number must be HitTotal.
        Error_Try([&] {
            NsFile read = NsFile::Read(stream);
            for (NsHitNo hit = read.NextHit(NoHit); hit != NoHit; hit = read.NextHit(hit))
                read.HitDetails(hit);
            EXPECT_EQ(Hits(read).size(), read.HitTotal());
        });
    }
}

}  // namespace
