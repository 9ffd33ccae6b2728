// The submitter record in its files, and the ids of volumes.

#include "../batch_test.h"
#include "rpx/disc/index_entry.h"
#include "rpx/disc/tree_info.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/sequence.h"
#include "rpx/submission/submit_stream.h"
#include "rpx/submission/volume_id.h"
#include "support/kept_text.h"

namespace {

// A record with a long field, letters beyond ASCII and several status bits, which the tests write
// out and read back.
struct Formats : BatchTest {
    Formats() {
        record.mailing = 123;
        // The accent is a combining mark of its own after the letter, so the name has more code
        // points than visible letters.
        record.last = "Ивано́ва";
        record.city = std::string(255, 'c');
        record.submitted = "03/04/1999";
        record.status = RpxBadDisk | RpxMultiFloppyError | RpxIndividualsRemoved;
    }
    // Replaces the whole line that begins with the key, its line end included, so an empty line
    // argument removes it. The key must occur in the text, or replace throws. The first match
    // counts, so a key must not turn up earlier inside another line.
    std::string With(const std::string& key, const std::string& line) const {
        std::string text = RpxSubmitData_ToText(record);
        const std::size_t at = text.find(key);
        return text.replace(at, text.find('\n', at) + 1 - at, line);
    }
    // Initialised before the body of the constructor runs, which then changes only some of its
    // fields.
    RpxSubmitData record = RpxSubmitData_Init(41);
};

TEST_F(Formats, TheDataFileGivesTheRecordBack) {
    record.primary = true;
    const std::string text = RpxSubmitData_ToText(record);
    // One line end for each line, so a field added to the data file changes this number.
    EXPECT_EQ(std::ranges::count(text, '\n'), 26);
    EXPECT_HAS(
        text,
        "\r\nMAILING #:          0000000123\r\nSEQUENCE:           00000041\r\nPRIMARY:            yes\r\n");
    EXPECT_HAS(text, "STATUS:             BMX\r\n");
    EXPECT_EQ(RpxSubmitData_FromText(text), record);
}

TEST_F(Formats, WhatADataFileMayHold) {
    // A line may be missing only where the reader can do without it: ORIGINAL ID may, CITY may
    // not. Doubled lines, unknown labels and values that can't be read refuse the whole file. The
    // replaced lines end in a bare \n, which is accepted among the others with \r\n.
    const struct {
        std::string key, line;
        bool reads;
    } cases[] = {{"ORIGINAL ID:", "", true},
                 {"STATUS:", "status: a, c\n", true},
                 {"MAILING #:", "MAILING #: un\n", true},
                 {"CITY:", "", false},
                 {"CITY:", "CITY: a\nCITY: b\n", false},
                 {"CITY:", "CITY: a\nTOWN: b\n", false},
                 {"STATUS:", "STATUS: Q\n", false},
                 {"PRIMARY:", "PRIMARY: perhaps\n", false},
                 {"SUBMITTED:", "SUBMITTED: soon\n", false},
                 {"VERSION:", "VERSION: 9.00\n", false}};
    for (const auto& c : cases)
        EXPECT_EQ(RpxSubmitData_FromText(With(c.key, c.line)).has_value(), c.reads) << c.line;
    // Small letters, commas and spaces are allowed in a status, and each letter sets a bit of its
    // own.
    EXPECT_EQ(RpxSubmitData_FromText(With("STATUS:", "status: a, c\n"))->status, 0x808u);
}

TEST_F(Formats, NothingThatAContributorTypesSpoilsTheFiles) {
    for (const char* date :
         {"last spring", "31/31/1999", "Abt 1999", "May 1999", "4 Mar 99", "Bet 1990 and 1995", "1999",
          "Abt 4 Mar 1999", "After 4 Mar 1999", "4 Mar 1999?"}) {
        RpxSubmitData typed = RpxSubmitData_Init(1);
        // The first name tries to begin a STATUS line of its own. The last name takes 600 bytes,
        // as each letter has two in UTF-8.
        RpxSubmitData_TakeUser(
            typed, {.first = u"Ann\r\nSTATUS: C", .last = std::u16string(300, u'ж'), .date = ToUtf16(date)});
        // A date that can't be used isn't dropped: either the field is filled or the warnings
        // quote what was typed.
        EXPECT_EQ(typed.submitted.empty(), Has(typed.warnings, date)) << date;
        // Cut to 254 and not 255 bytes, because 127 whole letters fit and half a letter must not
        // remain.
        EXPECT_EQ(typed.last.size(), 254u);
        EXPECT_EQ(RpxSubmitData_FromText(RpxSubmitData_ToText(typed)), typed) << date;
        EXPECT_EQ(RpxSubmit_FromBytes(RpxSubmit_ToBytes(typed)), typed) << date;
    }
}

TEST_F(Formats, AnInformationFileFillsOnlyWhatIsEmpty) {
    // The single byte F6 is an ö in Latin-1 and comes out as UTF-8. The r behind it ends the
    // escape; a letter from a to f would be read as part of it.
    RpxSubmitData_MergeInfo(
        record, "a|b|1/2/2000|c|Berg|J\xF6rg||1 Elm St||Town|il|62701|USA|j@b.org|555\r\n|||||||Other");
    // Date and last name stay as the record had them, and the USA isn't written as a country.
    EXPECT_EQ(
        Rpx_Join({record.submitted, record.last, record.first, record.country, record.email, record.phone},
                 "|"),
        "03/04/1999|Ивано́ва|Jörg||j@b.org|555");
}

TEST_F(Formats, TheStreamIsWholeOrRefused) {
    const Bytes bytes = RpxSubmit_ToBytes(record);
    EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 16),
              (Bytes{'V', 'E', 'R', 'S', 4, 0, 4, 0, 0, 0, 0, 0, 1, 0, 255, 255}));
    // Every shorter beginning of the stream must be refused, down to no bytes at all.
    for (std::size_t size = 0; size < bytes.size(); ++size)
        EXPECT_FALSE(RpxSubmit_FromBytes(std::span(bytes).first(size)));

    const std::string path = home + "a.vkw";
    // A new family file has no submission record yet, which is another error than a file that
    // can't be read, as in the last check.
    auto file = Db_Create(path);
    Db_Close(file);
    EXPECT_EQ(CodeOf([&] { RpxSubmit_ReadFile(path); }), RPX_SUBMIT_MISSING);
    RpxSubmit_WriteFile(path, record, true);
    const RpxSubmitData shorter = RpxSubmitData_Init(2);
    // With true the record may only be created, so the second write fails and leaves the first as
    // it was. With false it is replaced, and nothing of the longer record may remain behind the
    // shorter one.
    EXPECT_EQ(CodeOf([&] { RpxSubmit_WriteFile(path, shorter, true); }), RPX_SUBMIT_CREATE);
    EXPECT_EQ(RpxSubmit_ReadFile(path), record);
    RpxSubmit_WriteFile(path, shorter, false);
    EXPECT_EQ(RpxSubmit_ReadFile(path), shorter);
    EXPECT_EQ(CodeOf([&] { RpxSubmit_ReadFile(root + "customer.map"); }), RPX_SUBMIT_READ);
}

// Each field on its own place: records of earlier runs are still read.
TEST_F(Formats, TheBytesOfAllRecords) {
    std::string dump;
    // Rows of zeros are left out to keep the text short, but the offsets and the size in the
    // heading still show where the others stand and how long the record is.
    const auto add = [&](const char* name, std::string_view bytes) {
        dump += std::string(name) + ", " + std::to_string(bytes.size()) + " bytes\n";
        for (std::size_t at = 0; at < bytes.size(); at += 16) {
            const std::string_view row = bytes.substr(at, 16);
            if (row.find_first_not_of('\0') == row.npos) continue;
            // Room for the longest offset: 20 digits, a space and the closing zero.
            char text[24];
            std::snprintf(text, sizeof text, "%5zu ", at);
            dump += text;
            for (const unsigned char c : row) {
                std::snprintf(text, sizeof text, " %02X", c);
                dump += text;
            }
            dump += "\n";
        }
    };
    const DateValue date = DateSet(1999, 3, 4, DatePlain);
    // The numbers differ from field to field, so two fields that change places are seen in the
    // dump.
    record = {.mailing = 0x101,
              .sequence = 0x102,
              .submitted = "s",
              .received = "r",
              .entered = true,
              .original_file = "of",
              .original_format = "ff",
              .original_creator = "cc",
              .original_size = 0x103,
              .warnings = "ww",
              .status = RpxBadDisk};
    // Gives each address field the next letter, for the same reason.
    for (char letter = 'a'; const RpxAddressField& field : RpxAddressFields) record.*field.text = letter++;
    const Bytes stream = RpxSubmit_ToBytes(record);
    add("The submitter", {reinterpret_cast<const char*>(stream.data()), stream.size()});
    // The record is a temporary that lives until add returns, so its bytes can be viewed without a
    // copy.
    add("A tree", RpxTreeInfo_ToRecord({.sequence = 0x201,
                                        .title = "title",
                                        .submitter = "submitter",
                                        .date = date,
                                        .individuals = 0x202,
                                        .surnames = {"one", "two"},
                                        .localities = {14, 22, 27},
                                        .foreign = {79, 121},
                                        .first_years = {1750, 1760},
                                        .last_year = 1990,
                                        .with_data = 0x203,
                                        .with_notes = 0x204,
                                        .scrapbook_items = 0x205,
                                        .extra_books = 0x206,
                                        .sources = 0x207})
                      .bytes());
    add("A person", RpxIndivEntry_ToRecord(
                        {0x301, 0x302, "surname", "given", date, DateSet(2001, 5, 6, DatePlain), 3, 4, 5, 6})
                        .bytes());
    ExpectAsKept("batch_records", dump);
}

TEST_F(Formats, VolumeIds) {
    // The numbers 1 and 3 give 000001 and 03, and the 4 before the $ is their sum.
    EXPECT_EQ(RpxVolId_Build({1, 3}), "00000103L4$");
    // 46655 is 36 * 36 * 36 - 1, the most that three digits to the base 36 can hold.
    for (const RpxVolumeId id :
         {RpxVolumeId{46655, 46655, true, RpxTitleIn}, RpxVolumeId{5, 254, false, RpxTitleMulti}})
        EXPECT_EQ(RpxVolId_Parse(*RpxVolId_Build(id)), id);
    // 254 is still read back, as shown above, and 255 no more.
    EXPECT_FALSE(RpxVolId_Parse(*RpxVolId_Build({5, 255})));
    // Among these are a small letter, a sum that should be 4, an unknown letter, and a $ that is
    // wrong or missing.
    for (const char* label :
         {"00000103l4$", "00000103L5$", "00000103X4$", "00000103L4#", "00000103L4", "", "ZZZZZZ01LV$"})
        EXPECT_FALSE(RpxVolId_Parse(label)) << label;
}

TEST_F(Formats, TheCounterWaitsForWhoeverHoldsIt) {
    const std::string counter = root + "SEQUENCE.DAT";
    Put(counter, "41\n");
    const int other = File_Open(counter, FileReadWriteExclusive);
    // The run asks this while it waits for the counter. The third time the other holder lets go
    // and the answer is still no; from the tenth on it is yes, so a wait that never ends can't
    // hang the test.
    op.stops = [&, asked = 0]() mutable { return ++asked == 3 ? File_Close(other), false : asked > 9; };
    RpxRun run(op);
    // Returns the first of the three numbers, 41 to 43, and leaves 44 as the next, padded to eight
    // digits.
    EXPECT_EQ(RpxSeq_Allocate(run, 3), 41);
    EXPECT_EQ(Get(counter), "00000044");
    Put(counter, "none");
    EXPECT_EQ(CodeOf([&] { RpxSeq_Allocate(run, 1); }), RPX_SEQ_BAD);
}

}  // namespace
