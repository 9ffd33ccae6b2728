// What the random test can't see: placement, limits and damage.

#include "storage/family_test.h"
#include "storage/records/alt_chain.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"
#include "storage/records/marks.h"

namespace {
using RecordsTest = FamilyTest;
}

TEST_F(RecordsTest, AnOwnersRecordsStayTogether) {
    // People come one after the other, and get more data later on, when their records are in use again.
    constexpr RecordNo people = 1000;
    std::vector<std::set<RecordNo>> pages(people + 1);
    for (RecordNo owner = 1; owner <= people; ++owner) {
        // A page has 64 records, so the division gives the page. The set keeps each page once,
        // however many of the owner's records are on it.
        for (int i = 0; i < 5; ++i) pages[owner].insert(Aux_Alloc(*file, IND_GROUP_A + i, owner) / 64);
    }
    Reopen();
    for (RecordNo owner = 1; owner <= people; ++owner) {
        // Reads a record on the owner's page first, so that the page has been in use just before
        // the sixth record is asked for.
        Aux_Get(*file, *pages[owner].begin() * 64 + 1);
        pages[owner].insert(Aux_Alloc(*file, IND_GROUP_H, owner) / 64);
    }
    std::size_t spread = 0;
    for (const auto& of_owner : pages) spread += of_owner.size();
    // With every owner on a single page the sum would be 1000. Up to 1249 is accepted, as some
    // must run over the end of a page.
    EXPECT_LT(spread, people * 5 / 4);
}

TEST_F(RecordsTest, FreedRecordsAreUsedAgain) {
    std::vector<RecordNo> records;
    for (int i = 0; i < 5000; ++i) records.push_back(Aux_Alloc(*file, AUX_SRC, static_cast<RecordNo>(i)));
    const RecordNo size = Aux_GetCount(*file);
    for (const RecordNo n : records) Aux_Free(*file, n);
    const RecordNo in_use = Aux_GetInUse(*file);
    Aux_Free(*file, records[0]);  // a second time does nothing
    EXPECT_EQ(Aux_GetInUse(*file), in_use);
    std::set<RecordNo> again;
    for (int i = 0; i < 4900; ++i) again.insert(Aux_Alloc(*file, AUX_SRC, 0));
    // A record given out twice would make the set smaller. The unchanged count below shows that
    // freed records were taken before the file grew.
    EXPECT_EQ(again.size(), 4900u);  // none twice
    EXPECT_EQ(Aux_GetCount(*file), size);
}

TEST_F(RecordsTest, LimitsAreErrorsAndChangeNothing) {
    // 65535 bytes are the most a chain can hold. One byte more must raise an error before anything
    // of the old content is touched.
    const RecordNo chain = Chain_Write(*file, 0, Bytes(65535, 7), IND_GROUP_G, 1);
    EXPECT_NE(ErrorOf([&] { Chain_WriteAt(*file, chain, 65535, Bytes(1), 65536, IND_GROUP_G, 1); }), 0);
    EXPECT_EQ(Chain_Read(*file, chain), Bytes(65535, 7));
    Bytes out(10);
    // Ten bytes from 65526 would end at 65536, one past the end, so nothing is read. From 65525
    // they just fit.
    EXPECT_FALSE(Chain_ReadAt(*file, chain, 65526, out));
    EXPECT_TRUE(Chain_ReadAt(*file, chain, 65525, out));

    // With its closing zero this text takes 2 * 32767 = 65534 bytes. One more letter would need
    // 65536, more than a chain can hold.
    const std::u16string longest(32766, u'x');
    RecordNo line = Line_WritePart(*file, 1, 0, IND_MEDICAL, longest);
    EXPECT_NE(ErrorOf([&] { Line_WritePart(*file, 1, line, IND_MEDICAL, longest + u"x"); }), 0);
    EXPECT_EQ(Line_ReadPart(*file, line, IND_MEDICAL), longest);

    // The table claims to be full and to have no free pages. The 200 records are more than three
    // pages' worth, so room left on a page already begun can't hide the limit.
    file->header.Set32(HdrAuxTableSize, AuxMaxRecords);
    file->header.Set32(HdrAuxFreePages, 0);
    EXPECT_EQ(ErrorOf([&] {
                  for (int i = 0; i < 200; ++i) Aux_Alloc(*file, AUX_SRC, 0);
              }),
              301);
}

// A looped or broken link must end every walk.
TEST_F(RecordsTest, DamagedLinksRaiseAnErrorOrEnd) {
    RecordNo chain = Chain_Write(*file, 0, Bytes(500, 7), IND_GROUP_G, 1);
    // A record begins with the number of the next one, and the first record of a chain has the
    // length of the whole after it.
    const RecordNo second = Load32(Aux_Get(*file, chain));
    Store32(Aux_GetForWrite(*file, second), chain);  // a circle
    // The length ends the walk here, not the link. Chain_Free below has to come to an end on the
    // same circle.
    EXPECT_EQ(Chain_Read(*file, chain).size(), 500u);
    Chain_Free(*file, chain);

    chain = Chain_Write(*file, 0, Bytes(500, 7), IND_GROUP_G, 1);
    Store32(Aux_GetForWrite(*file, chain), 0);  // cut short
    EXPECT_EQ(ErrorOf([&] { Chain_Read(*file, chain); }), 523);
    // This is 65536, one more than the longest chain.
    Store32(Aux_GetForWrite(*file, chain) + 4, 0x10000);  // a length that no chain has
    EXPECT_EQ(ErrorOf([&] { Chain_Read(*file, chain); }), 523);

    file->header.Set32(HdrAuxFreePages, chain);  // the list of free pages names a record in use
    for (int i = 0; i < 200; ++i) EXPECT_NE(Aux_Alloc(*file, AUX_SRC, 0), chain);

    const RecordNo array = AltChain_Create(*file, 295);
    // Leads the array into the broken chain from above, so the error has to come through
    // AltChain_Read as well.
    Store32(Aux_GetForWrite(*file, array) + 4, chain);
    Bytes out(59);
    EXPECT_EQ(ErrorOf([&] { AltChain_Read(*file, array, 0, out); }), 523);
}

TEST_F(RecordsTest, TextsInAnyScriptComeBackLetterByLetter) {
    const std::u16string texts[] = {u"Møller \u2013 \u201CAnna\u201D €", u"Иванов", u"王小明", u"\U0001D11E"};
    RecordNo line = 0;
    // Each write can return another record number, so the result replaces the old one.
    for (int i = 0; i < 4; ++i) line = Line_WritePart(*file, 1, line, IND_STREET_1 + i, texts[i]);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(Line_ReadPart(*file, line, IND_STREET_1 + i), texts[i]);
    // In the file the euro sign is unit 0x80, as in files of old.
    const Bytes stored = Chain_Read(*file, line);
    // The first text has 17 units and the euro sign is the last, so it lies at byte 32.
    EXPECT_EQ(Load16(&stored[2 * (texts[0].size() - 1)]), 0x80);
    // Texts behind the last one aren't kept.
    for (int i = 1; i < 4; ++i) line = Line_WritePart(*file, 1, line, IND_STREET_1 + i, u"");
    // The emptied parts take their closing zeros with them: 17 units and one zero make 36 bytes.
    // With the last text gone there is no line any more, and the number is 0.
    EXPECT_EQ(Chain_GetLength(*file, line), 2 * (texts[0].size() + 1));
    EXPECT_EQ(Line_WritePart(*file, 1, line, IND_STREET_1, u""), 0u);
}

TEST_F(RecordsTest, PastedTabsAndLineEndsBecomeBlanks) {
    // In a field of one line the tab, the carriage return and the line feed each become a blank,
    // hence the two before Bergen. The two fields below may have several lines and lose only the
    // tab.
    const std::u16string pasted = u"1\tThe old mill\r\nBergen";
    EXPECT_EQ(Line_ReadPart(*file, Line_WritePart(*file, 1, 0, IND_CITY, pasted), IND_CITY),
              u"1 The old mill  Bergen");
    for (const FIELDCODE field : {IND_MEDICAL, SRC_COMMENTS})
        EXPECT_EQ(Line_ReadPart(*file, Line_WritePart(*file, 1, 0, field, pasted), field),
                  u"1 The old mill\r\nBergen");
}

TEST(MarkSetTest, CountsAndRanksMatchASet) {
    MarkSet marks;
    std::set<RecordNo> model;
    for (std::uint32_t i = 0; i < 3000; ++i) {
        // The product may wrap around, which is well defined for unsigned numbers. The results lie
        // between 1 and 300000, scattered and with some repeats.
        const RecordNo n = 1 + i * i * 7919 % 300000;
        // Every third step takes a number out if it is in the set. The first step finds the set
        // empty and puts one in, so the division by Count has no zero to meet.
        const bool on = i % 3 != 0 || !model.contains(n);
        marks.Set(n, on);
        if (on) {
            model.insert(n);
        } else {
            model.erase(n);
        }
        const std::uint32_t rank = i * 31 % marks.Count();
        if (i % 10 == 0) {
            ASSERT_EQ(marks.Nth(rank), *std::next(model.begin(), rank));
        }
    }
    ASSERT_EQ(marks.Count(), model.size());
    std::uint32_t rank = 0;
    for (const RecordNo n : model) ASSERT_EQ(marks.Nth(rank++), n);
    // Ranks start at 0, so this one is just past the last number and gives 0, which is no record.
    EXPECT_EQ(marks.Nth(rank), 0u);
    EXPECT_EQ(ErrorOf([&] { marks.Set(6029312, true); }), 523);
}

TEST_F(RecordsTest, FreeingADamagedChainLeavesOtherRecordsAlone) {
    const RecordNo others = Chain_Write(*file, 0, Bytes(120, 7), IND_GROUP_G, 2);
    const RecordNo head = Chain_Write(*file, 0, Bytes(30, 1), IND_GROUP_G, 1);
    // Links the chain of owner 1 into that of owner 2. Freeing the first must stop at the record
    // that isn't its own.
    Store32(Aux_GetForWrite(*file, head), others);
    Chain_Free(*file, head);
    EXPECT_TRUE(Aux_IsFree(*file, head));
    EXPECT_FALSE(Aux_IsFree(*file, others));
}

TEST_F(RecordsTest, WhoIsDeletedTwiceIsFreedOnce) {
    const RecordNo n = Ind_TakeRecord(*file);
    // The second release must find the record already free. If it counted again, the number of
    // people would not end at 0.
    for (int i = 0; i < 2; ++i) Ind_ReleaseRecord(*file, n);
    Cache_Commit(*file);
    EXPECT_EQ(Ind_GetCount(*file), 0u);
}
