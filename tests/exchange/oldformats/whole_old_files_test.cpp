// What becomes of files of each older format with the habits and oddities that decades leave behind: all
// records, the preferences, and the log.
#include <regex>
#include <span>

#include "model/whole_file.h"
#include "old_formats_test.h"
#include "support/kept_text.h"

namespace {

// Builds files of three older kinds byte by byte, namely a DOS file of tagged records, a database
// of five files and a database in a single one, has the program read them, and holds the result
// against kept texts or values written here. Dos, Multi and Single each run an import and hand
// back its log; ExpectRead joins preferences, words, submitter, records and log into one text to
// compare. Several tests import repeatedly into the same fixture file, where people add up, so
// they find their own by counting back from Ind_GetCount or by noting the count beforehand.
struct WholeOldFile : OldFormatsFixture {
    // Without the heading, which says where the files lie.
    static std::string Entries(const std::string& log) {
        // The heading ends at the first three line ends in a row, six bytes, which are skipped as
        // well. A log without them is returned whole.
        const std::size_t heading = log.find("\r\n\r\n\r\n");
        return heading == log.npos ? log : log.substr(heading + 6);
    }
    // Callers pass the import itself as the second argument. Arguments are evaluated before the
    // body runs, so the file already holds the imported records when the preferences are read
    // here.
    void ExpectRead(const std::string& name, const std::string& log) {
        std::string all = "Date format " + std::to_string(DBPrefsGetDateFormat(file.get())) + ", cutoff " +
                          std::to_string(DBPrefsGetCutoffYear(file.get())) +
                          (DBPrefsIsLdsLayout(file.get()) ? ", LDS layout" : "") + ", shows " +
                          Get(DBPrefsGetCurrentInd(*file), IND_NAME) + " married to " +
                          Get(Rec_GetWife(*file, DBPrefsGetCurrentMrg(*file)), IND_NAME) + "\nWords:";
        for (int slot = 14; slot < PrefLabelCount; ++slot)
            all += " " + ToUtf8(DBPrefsGetLabelSlot(*file, slot)) + ",";
        all += "\nSubmitter:";
        for (const StyleKey key :
             {Opt::UserFirstName, Opt::UserLastName, Opt::UserAddress1, Opt::UserAddress2, Opt::UserCity,
              Opt::UserState, Opt::UserCountry, Opt::UserPhone})
            all += " " + ToUtf8(Style_GetString(*file, Style_GetPermanent(*file, PermSubmitter), key)) + ",";
        ExpectAsKept(name, all + "\n" + WholeFile(*file) + "== log\n" + Entries(log));
    }
};

// Adam and his two wives; eight children, one for each tie to the parents; two sisters whose parents nobody
// knows; couples without names, of whom only the last is known to have married.
std::string DosFamily() {
    std::string bytes;
    // Record type 1 belongs to the person numbered n, type 2 below to the couple numbered n. Tags
    // mean different things in the two types.
    const auto person = [&](unsigned n, int tag, unsigned value) {
        bytes += DosRecord(1, tag, n, Word(value));
    };
    const auto family = [&](unsigned n, int tag, unsigned value) {
        bytes += DosRecord(2, tag, n, Word(value));
    };
    // Ties a couple from both sides: each partner gets tag 19, 1 for the husband and 2 for the
    // wife, and the couple's number in tag 3; the couple gets husband, wife and first child in
    // tags 0 to 2. A partner of 0 gets no person records, so couple(3, 0, 0, 13) writes just the
    // three family records.
    const auto couple = [&](unsigned n, unsigned husband, unsigned wife, unsigned first_child) {
        for (const unsigned partner : {husband, wife})
            if (partner) person(partner, 19, partner == husband ? 1 : 2), person(partner, 3, n);
        family(n, 0, husband), family(n, 1, wife), family(n, 2, first_child);
    };
    // The 24 in tag 4 is also the highest person number used below, although 20 to 22 get no
    // records. Tag 7, the date format, stands here twice, and the later 9 lies outside the 1 to 4
    // for which ADosFileBringsItsDateFormat expects a format of its own.
    bytes += DosRecord(0, 0, 0, "VKeeper") + DosRecord(0, 2, 0, Word(0x0401)) +
             DosRecord(0, 4, 0, Long(24) + Word(60)) + DosRecord(0, 5, 0, Word(2)) +
             DosRecord(0, 6, 0, Word(1)) + DosRecord(0, 7, 0, Word(3)) + DosRecord(0, 7, 0, Word(9));
    bytes += DosRecord(1, 0, 1, "  Adam   of a name that goes on for longer than fits ") +
             DosRecord(1, 0, 2, "Eve Lund") + DosRecord(1, 0, 3, "Lilith Holm");
    couple(1, 1, 2, 4);
    couple(2, 1, 3, 0);  // its child says so himself
    // The two calls of couple() have written 1 and then 2 into Adam's tag 3. This sets it back to
    // 1, and tag 3 of couple 1 in turn names couple 2.
    person(1, 3, 1);
    family(1, 3, 2);
    // Children 4 to 11 form a chain: couple 1 names 4 as its first child, and tag 2 names the next
    // one. Tie 5, for example, makes person 9, born in 1905, with 5 in tag 20, 1 in tag 19 and 10
    // as the next child. Tie 7 writes no tag 2, which ends the chain at 11.
    for (unsigned tie = 0; tie < 8; ++tie) {
        const unsigned child = 4 + tie;
        bytes += DosRecord(1, 0, child, "Child " + std::to_string(tie)) +
                 DosRecord(1, 7, child, DosDate(1900 + tie, 0, 0));
        person(child, 1, 1), person(child, 20, tie), person(child, 19, tie & 3);
        if (tie < 7) person(child, 2, child + 1);
    }
    bytes += DosRecord(1, 0, 12, "Seth");
    // Couple 2 was written with 0 for its first child, so this record is all that leads from Seth
    // to his parents.
    person(12, 1, 2);
    couple(3, 0, 0, 13);
    bytes += DosRecord(1, 0, 13, "Ada") + DosRecord(1, 0, 14, "Zilla");
    person(13, 1, 3), person(14, 1, 3), person(13, 2, 14);
    couple(4, 15, 16, 17);  // nothing is known of them or their child
    person(17, 1, 4);
    couple(5, 18, 19, 0);
    bytes += DosRecord(2, 7, 5, DosDate(1920, 5, 0));
    // They say that they are Adam's, but he has other children.
    bytes += DosRecord(1, 0, 23, "Lost One") + DosRecord(1, 0, 24, "Lost Two");
    // The chain that starts at 4 ends at 11 and never comes to these two. They have nothing but
    // their own tag 1 to tie them to couple 1, and 23 names 24 as next.
    person(23, 1, 1), person(24, 1, 1), person(23, 2, 24);
    // What stands beside a person may be a record of its own.
    person(2, 23, 10);
    // A long text lies in a type 7 record of its own, and the field holds that record's number.
    // The numbers must differ from text to text, but they are counted apart from people: 23 and 24
    // are used for both.
    const auto text = [&](int type, int tag, unsigned n, unsigned at, const std::string& what) {
        bytes += DosRecord(type, tag, n, Word(at)) + DosRecord(7, 0, at, what);
    };
    // Record 10 of type 17 is the one that tag 23 of person 2 has just named.
    bytes += DosRecord(17, 27, 10, DosDate(1870, 1, 2)) + DosRecord(17, 28, 10, DosDate(1930, 3, 4));
    text(17, 25, 10, 21, "Church"), text(17, 22, 10, 22, "Church book");
    text(17, 26, 10, 23, "Yard"), text(17, 24, 10, 24, "Stone");
    text(17, 21, 10, 25, "Midwife"), text(17, 23, 10, 26, "Doctor");
    text(1, 8, 2, 27, "A place whose name is longer than the 42 that fit");
    // Tags 19 and 20 lead one step further, from record 10 to record 11 of type 5 and to record 12
    // of type 4. What is known of person 2 is thus spread over three records beside her own.
    bytes += DosRecord(17, 19, 10, Word(11)) + DosRecord(17, 20, 10, Word(12)) +
             DosRecord(5, 0, 11, Word(1753)) + DosRecord(5, 1, 11, Word(140));
    // Each event has its date in one tag and its text three tags higher: tag 4 holds June 7, 1884,
    // and tag 7 holds "Event 4".
    for (const int tag : {3, 4, 5})
        bytes += DosRecord(4, tag, 12, DosDate(1880u + static_cast<unsigned>(tag), 6, 7)) +
                 DosRecord(4, tag + 3, 12, "Event " + std::to_string(tag));
    // The closing record, type 0 with tag 1, is left to the callers, who first append records of
    // their own.
    return bytes + DosRecord(2, 10, 1, DosDate(1890, 9, 9)) + DosRecord(2, 11, 1, "Temple") +
           DosRecord(1, 13, 12, DosDate(9880, 2, 1));
}

TEST_F(WholeOldFile, OfDosIsReadWithTheUsersOwnWords) {
    std::string words;
    // Each word carries the number of its tag, so the kept text shows which tag went into which
    // slot. The blank in front and the colon and blank behind it show there too if they are not
    // removed.
    for (int tag = 1; tag <= 29; ++tag)
        words += DosRecord(11, tag, 0, " W" + std::to_string(tag) + " of the user's own: ");
    ExpectRead("old_dos_words", Dos(DosFamily() + words + DosRecord(0, 1, 0)));
}

TEST_F(WholeOldFile, OfDosIsReadInTheLdsLayout) {
    // Must come before ExpectRead, whose second argument runs the import; the import is to find
    // this preference already set.
    DBPrefsSetMetric(*file, true);
    ExpectRead("old_dos_lds", Dos(DosFamily() + DosRecord(0, 9, 0, Word(1)) + DosRecord(0, 1, 0)));
}

TEST_F(OldFormatsTest, ADosFileThatNamesNobodyItHasShowsItsFirst) {
    constexpr int family = 5, person = 6;
    // 25 and 61 lie one above the 24 and the 60 in tag 4 of DosFamily(). The place is written
    // behind the records with the same tags that DosFamily() already has, so the file names two
    // people or two couples.
    for (const std::string& place : {DosRecord(0, person, 0, Word(25)), DosRecord(0, family, 0, Word(61))}) {
        // Taken before the import, since the new people are added behind those already there and
        // Adam is the first of them. In the second round he is therefore another record than in
        // the first.
        const auto adam = static_cast<RecordNo>(Ind_GetCount(*file) + 1);
        Dos(DosFamily() + place + DosRecord(0, 1, 0));
        EXPECT_EQ(DBPrefsGetCurrentInd(*file), adam);
        EXPECT_EQ(DBPrefsGetCurrentMrg(*file), Rec_GetMarriage(*file, adam, 1))
            << "not the one that it names";
    }
}

TEST_F(OldFormatsTest, ADosFileBringsItsDateFormat) {
    const int standard = DBPrefsGetDateFormat(file.get());
    std::string formats;
    // 0, 5 and 8 have to come first. They are expected to leave the format as it is, which can be
    // told only while the file still has its standard one; after 1 to 4 it has another.
    for (const unsigned format : {0u, 5u, 8u, 1u, 2u, 3u, 4u}) {
        Dos(DosSample(DosRecord(0, 7, 0, Word(format))));
        const int now = DBPrefsGetDateFormat(file.get());
        // A dash needs both an unchanged format and a number outside 1 to 4. If one of those four
        // happened to give the standard format, its number would still be printed.
        formats += now == standard && (!format || format > 4) ? "- " : std::to_string(now) + " ";
    }
    EXPECT_EQ(formats, "- - - 256 257 320 321 ");
}

TEST_F(OldFormatsTest, ADosFileKnowsWhichProgramsWroteIt) {
    // The high byte is the main version and the low byte the one behind the point: 0x0301 becomes
    // 3 << 16 | 1. Without tag 100 the format's version also counts as that of the program that
    // saved the file, and the order of the two records makes no difference.
    const std::string format = DosRecord(0, 2, 0, Word(0x0301)), saved = DosRecord(0, 100, 0, Word(0x0402));
    for (const auto& [tags, saved_by] :
         {std::pair(format, 3 << 16 | 1), {format + saved, 4 << 16 | 2}, {saved + format, 4 << 16 | 2}}) {
        const OldFile old =
            OldFile_Load(WriteBytes(source, DosRecord(0, 0, 0, "VKeeper") + tags + DosRecord(0, 1, 0)));
        EXPECT_EQ(old.format_version, 3u << 16 | 1);
        EXPECT_EQ(old.saved_by_version, static_cast<std::uint32_t>(saved_by));
    }
}

// ---- the databases ----

TEST_F(OldFormatsTest, ADatabaseThatIsGoneIsToldOf) {
    // Nothing is written under this name, so both imports must stop at opening it.
    EXPECT_EQ(Refusal([&] {
                  SingleDb_Import(source + "-gone", {*file, path, true});
              }),
              ErrorDatabaseNotOpened);
    EXPECT_EQ(Refusal([&] {
                  MultiDb_Import(source + "-gone", {*file, path, true});
              }),
              ErrorDatabaseNotOpened);
}

TEST_F(WholeOldFile, OfTheMultiFileDatabaseHasDatesOfAllKinds) {
    const struct {
        unsigned year, month, day, qualifier;
        char double_year;
    } dates[] = {{1731, 2, 10, 0, 0}, {1731, 2, 10, 0, 1}, {1731, 2, 10, 0, 2}, {0, 2, 10, 0, 1},
                 {1850, 0, 0, 0, 0},  {1850, 3, 5, 1, 0},  {1850, 3, 5, 2, 0},  {1850, 3, 5, 3, 0},
                 {99, 1, 1, 0, 0},    {100, 1, 1, 0, 0},   {4095, 1, 1, 0, 0},  {4095, 1, 1, 0, 1},
                 {1850, 30, 0, 0, 0}, {1850, 31, 0, 0, 0}, {1850, 2, 30, 0, 0}, {0, 0, 31, 0, 0}};
    MultiSample sample;
    // Records of people are 92 bytes long and number 0 is the header. Cutting here keeps the
    // header and drops the people of the sample, so the dates below begin with person 1.
    sample.people.resize(92);
    for (const auto& date : dates) {
        const std::size_t at = sample.people.size();
        // Offset 2 holds the first given name, by its number among the names.
        Put(sample.people, at + 2, Word(2));
        std::string bytes = MultiDate(date.year, date.month, date.day);
        // The qualifier takes the two lowest bits of the date's third byte, so these are cleared
        // first and the rest of the byte is kept. The byte for the double year follows right
        // behind the date.
        bytes[2] = static_cast<char>((bytes[2] & ~3) | static_cast<int>(date.qualifier));
        Put(sample.people, at + 11, bytes + date.double_year);
        sample.people.resize(at + 92);
    }
    // Each month number from 0 to 31, without a year or a day, goes into a person without a name.
    for (unsigned month = 0; month < 32; ++month) {
        const std::size_t at = sample.people.size();
        Put(sample.people, at + 11, MultiDate(0, month, 0));
        sample.people.resize(at + 92);
    }
    // Has to wait until all people are in. The header, 16 dates and 32 months make 49 records, so
    // the count is 48; a count that does not fit the file makes MultiDb_IsDatabase refuse it, as a
    // later test shows.
    Put(sample.people, 1, std::to_string(sample.people.size() / 92 - 1));
    const std::string log = Multi(sample);
    std::string all;
    for (RecordNo n = 1; n <= Ind_GetCount(*file); ++n) all += Get(n, IND_DATE_0) + "\n";
    ExpectAsKept("old_multi_dates", all + Entries(log));
}

// Names and titles by their numbers among the names.
TEST_F(WholeOldFile, OfTheMultiFileDatabaseIsRead) {
    MultiSample sample;
    const std::string nineteen = "Abcdefghijklmnopqrs";
    // Numbers up to 8 belong to the sample, so the first name added here gets 9.
    unsigned names = 8;
    const auto name = [&](const std::string& text) {
        Put(sample.names, 21 * ++names + 2, text + '\0');
        // Pads a short name to its 21 bytes and cuts a long one. The 19 letters of nineteen fill
        // bytes 2 to 20, so their closing zero falls outside and is cut off: such a name has no
        // end mark.
        sample.names.resize(21 * (names + 1));
        return Word(names);
    };
    const auto person = [&](unsigned n, const std::string& surname, std::array<std::string, 3> given,
                            const std::string& title, char sex) {
        // An empty surname still gets an entry with an empty text, whereas an empty given name or
        // title is written as number 0. Both ways of having no name are thus tried.
        std::string bytes = name(surname);
        for (const std::string& one : given) bytes += one.empty() ? Word(0) : name(one);
        // Taking the larger size keeps the records behind n when n itself is one that the sample
        // already has.
        sample.people.resize(std::max(sample.people.size(), std::size_t{92} * (n + 1)));
        Put(sample.people, std::size_t{92} * n, bytes + (title.empty() ? Word(0) : name(title)) + sex);
    };
    person(5, "Berg", {"Ann", "", "  Mary "}, "Lady", 'F');
    person(6, "", {"Old", "Tom", ""}, "III", 'M');
    person(7, "de la Cruz", {nineteen, nineteen, "X."}, "Sr.", 'M');
    person(8, "", {"", "", ""}, "Jr.", 'X');
    person(9, "Berg", {"Kim", "", ""}, "", 'M');
    for (const unsigned n : {5u, 6u, 7u, 8u, 9u}) Put(sample.people, 92 * n + 78, Word(n == 9 ? 2 : 3));
    Put(sample.people, 92 * 9 + 69, MultiDate(1910, 2, 3) + Word(7));  // sealed
    Put(sample.people, 92 * 9 + 80, "  A-7     ");
    // Offset 11 is the birth. The years fall as the numbers rise, 1905, 1904 and 1903, so the
    // order by age is not the order in the file.
    for (const unsigned n : {5u, 6u, 7u}) Put(sample.people, 92 * n + 11, MultiDate(1910 - n, 1, 1));
    Put(sample.people, 1, "9");
    // 2 has a wife twice and a deleted child; 3 is deleted; 4 has two men, who come in the order of the
    // weddings.
    sample.families.resize(28 * 5);
    // Families are records of 28 bytes. Number 0 is again the header, so five records give a count
    // of 4.
    Put(sample.families, 1, "4");
    Put(sample.families, 28 * 2, Word(5) + Word(2) + Word(0) + MultiDate(1750, 1, 1));
    Put(sample.families, 28 * 3, Word(1) + Word(0));
    Put(sample.families, 28 * 4 + 27, "D");
    ExpectRead("old_multi", Multi(sample));
}

TEST_F(WholeOldFile, OfTheSingleFileDatabaseIsRead) {
    using S = SingleSample;
    SingleSample sample;
    const auto fill = [&](std::size_t at, std::size_t length, char letter) {
        Put(sample.bytes, at, std::string(length, letter));
    };
    // Each text names its own offset, so the kept text shows which part of this block went into
    // which field.
    for (std::size_t at : {0, 61, 122, 183, 244, 305, 366, 427, 453})
        Put(sample.bytes, 416 + at, "S" + std::to_string(at) + '\0');
    // 4 and 5 are adopted and of an unknown tie; 6 is deleted.
    Put(sample.bytes, 14, Long(6));
    // Offset 222 of a person names a type 5 record, whose first letter is the tie: person 4 leads
    // to record 3 with "a", person 5 to record 4 with "x".
    for (const auto& [n, letter] : {std::pair(4u, "a"), {5u, "x"}}) {
        Put(sample.bytes, S::At(2, n), "F" + sample.String("Smith") + sample.String("Child"));
        Put(sample.bytes, S::At(2, n) + 222, Long(n - 1));
        Put(sample.bytes, S::At(2, n) + 270, "  ID 7  ");
        Put(sample.bytes, S::At(5, n - 1), letter + Long(1));
    }
    Put(sample.bytes, S::At(2, 6), "D" + sample.String("Nobody"));
    // Too long for a place, and without a blank at which the log could break the line.
    const std::string part = sample.String(std::string(150, 'p'));
    // The place follows the six bytes of the birth date at offset 22. Both of its halves refer to
    // the same 150 letters.
    Put(sample.bytes, S::At(2, 5) + 22 + 6, part + part);
    // Source 2 is deleted, as is the repository of 3; 4 has too long an address, 5 a longer one.
    Put(sample.bytes, 86, Long(5));
    // Each source names the repository numbered one lower: 3 has the deleted 2, 4 has 3 and 5 has
    // 4. Here a deleted record begins with "Y", while a deleted person begins with "D".
    for (unsigned n = 2; n <= 5; ++n) {
        Put(sample.bytes, S::At(7, n), (n == 2 ? "Y" : "N") + std::to_string(n));
        Put(sample.bytes, S::At(7, n) + 123, "Title " + std::to_string(n));
        Put(sample.bytes, S::At(7, n) + 475, Long(n - 1));
    }
    Put(sample.bytes, S::At(8, 2), "Y" + "Gone"s);
    // The texts of repository 3 come to 260 letters and those of 4 to 292; only the field at 219
    // differs.
    for (const unsigned n : {3u, 4u})
        for (const auto& [at, length, letter] : {std::tuple(1, 91, 'a'),
                                                 {93, 41, 'b'},
                                                 {135, 41, 'c'},
                                                 {177, 41, 'd'},
                                                 {219, n == 3 ? 9 : 41, 'e'},
                                                 {261, 37, 'f'}})
            fill(S::At(8, n) + static_cast<std::size_t>(at), static_cast<std::size_t>(length), letter);
    // 5 has comments that leave no room.
    Put(sample.bytes, S::At(7, 5) + 459, Long(11));
    // Long texts are chains of 256-byte blocks: the number of the next one, eight bytes left zero,
    // and up to 244 letters. Blocks 11 to 18 are full and 19 has 40 letters and the closing 0,
    // together 1992.
    for (unsigned block = 11; block < 20; ++block)
        Put(sample.bytes, S::At(4, block),
            Long(block < 19 ? block + 1 : 0) + std::string(8, 0) + std::string(block < 19 ? 244 : 40, 'c'));
    // A citation with a date and a footnote, and one whose source is deleted.
    Put(sample.bytes, S::At(2, 1) + 234, Long(2));
    Put(sample.bytes, S::At(6, 2) + 5, "p. 8");
    Put(sample.bytes, S::At(6, 2) + 97, SingleDate(1899, 4, 1));
    // From offset 103 on stand the first block of the footnote, four zero bytes, the source at 111
    // and the next citation at 115. Citation 2 thus has source 3 and leads to citation 3, whose
    // source is the deleted 2.
    Put(sample.bytes, S::At(6, 2) + 103, Long(2) + std::string(4, 0) + Long(3) + Long(3));
    Put(sample.bytes, S::At(6, 3) + 5, "p. 9");
    Put(sample.bytes, S::At(6, 3) + 111, Long(2));
    ExpectRead("old_single", Single(sample.bytes));
}

// Records of one type lie in several blocks, wherever there was room, and in sections of 64 MiB.
TEST_F(OldFormatsTest, TheSingleFileDatabaseMayBeLarge) {
    constexpr std::size_t block = 8192, section = 64 << 20, in_block = 27;
    SingleSample sample;
    // Block 9 of the first section, and 1 of the second; each begins with a person of its own.
    const std::string tom = sample.String("Tom"), eve = sample.String("Eve");
    // The byte at 4096 plus the number of a block tells its type, here 2 for people. Each section
    // has such a table, so block 1 of the second one is marked in the same way further down.
    Put(sample.bytes, 4096 + 9, "\2");
    Put(sample.bytes, 4096 + 9 * block, "M" + Long(0) + tom);
    // 55 people: 1 to 27 lie in the sample's own block, 28 to 54 in block 9, and 55 is the first
    // in the second section. Hence Tom is looked for at 28 and Eve at 55, while 27 has no name.
    Put(sample.bytes, 14, Long(2 * in_block + 1));
    Put(sample.bytes, 2048 + 2 * 2, Word(2));
    Put(sample.bytes, 2048 + 22 + 2 * 2, Word(1));
    sample.bytes.resize(4096 + 10 * block);
    WriteBytes(source, sample.bytes);
    std::filesystem::resize_file(source, section + 4096 + 2 * block);  // its holes take no room
    // Opening for reading as well as writing keeps what the file has; for writing alone it would
    // be emptied.
    std::fstream file_on_disk(source, std::ios::in | std::ios::out | std::ios::binary);
    const std::string person = "F" + Long(0) + eve;
    file_on_disk.seekp(section + 4096 + 1).write("\2", 1);
    file_on_disk.seekp(section + 4096 + block).write(person.data(), std::ssize(person));
    // The bytes may still be in the stream's buffer, so it must be closed before the import reads
    // the file.
    file_on_disk.close();
    Log(SingleDb_Import(source, {*file, path, true}));
    EXPECT_EQ(
        Get(in_block, IND_NAME) + "|" + Get(in_block + 1, IND_NAME) + "|" + Get(2 * in_block + 1, IND_NAME),
        "|Tom \\\\|Eve \\\\");
}

TEST_F(OldFormatsTest, TheFiveFilesAreToldApartWhateverTheirSizes) {
    MultiSample sample;
    sample.notes.resize(256 * 21);  // as many bytes as 256 names have
    // Writes the five files under the given names and imports them if they are taken for a
    // database. The folder is emptied first, or files of an earlier round would lie beside the new
    // ones.
    const auto files = [&](std::array<const char*, 5> names) {
        std::filesystem::remove_all(folder);
        const std::string people = sample.Write(folder, names);
        if (!MultiDb_IsDatabase(people)) return std::string("no");
        Log(MultiDb_Import(people, {*file, path, true}));
        return Get(static_cast<RecordNo>(Ind_GetCount(*file) - 1), IND_NAME);
    };
    EXPECT_EQ(files({"e.dat", "d.dat", "c.dat", "b.dat", "a.dat"}), "Zoé \\\\");
    EXPECT_EQ(files({"a.dat", "b.dat", "c.dat", "d.dat", "e.dat"}), "Zoé \\\\");
    EXPECT_EQ(files({"a.dat", "b.txt", "c.dat", "d.dat", "e.dat"}), "no") << "of another kind";
    EXPECT_EQ(files({"a.dat", "MARRIAGES.DAT", "names.dat", "x.dat", "y.dat"}), "Zoé \\\\");
    // Stays in the sample from here on, so this has to be the last round.
    Put(sample.people, 1, "9");
    EXPECT_EQ(files({"a.dat", "b.dat", "c.dat", "d.dat", "e.dat"}), "no") << "its count is another";
}

struct SingleDates : WholeOldFile {
    // As births -> a line each: the date, or what the log says of it
    std::vector<std::string> Read(std::span<const std::string> dates, const std::string& text = {}) {
        using S = SingleSample;
        // More people would run beyond their block, so the dates go through one import for each
        // 27: 256 dates take nine full rounds and one of 13.
        constexpr std::size_t people_in_block = 27;
        std::vector<std::string> read;
        for (; !dates.empty(); dates = dates.subspan(std::min(people_in_block, dates.size()))) {
            const std::size_t count = std::min(people_in_block, dates.size());
            SingleSample sample;
            // Wipes the whole block of people up to the first record of type 3, so that nothing of
            // the sample's own people shows in the results.
            Put(sample.bytes, S::At(2, 1), std::string(S::At(3, 1) - S::At(2, 1), 0));
            Put(sample.bytes, 14, Long(count) + std::string(12, 0) + Long(0));
            const std::string at = sample.String(text).substr(0, 3);
            for (unsigned n = 0; n < count; ++n) {
                const std::string& date = dates[n];
                // Numbers from 100 on have three digits each, so no name is the beginning of
                // another when the log is searched.
                Put(sample.bytes, S::At(2, n + 1) + 5, sample.String("P" + std::to_string(n + 100)));
                // The word "text" stands for a date that is written out: its first byte is 1, and
                // the three bytes from the third on say where the string lies. Other entries are
                // put in as they are.
                Put(sample.bytes, S::At(2, n + 1) + 22, date == "text" ? "\1\0"s + at + "\0"s : date);
            }
            // The log breaks long messages and indents what follows. Joined again, each message is
            // one line that can be cut out whole.
            const std::string log = std::regex_replace(Single(sample.bytes), std::regex("\r\n    "), " ");
            for (std::size_t n = 0; n < count; ++n) {
                const auto person = static_cast<RecordNo>(Ind_GetCount(*file) - count + n + 1);
                std::string line = Get(person, IND_DATE_0);
                // Appends each line of the log that names this person. The step at the end moves
                // past the hit, without which the search would find the same place forever.
                for (std::size_t at = 0; (at = log.find("P" + std::to_string(n + 100), at)) != log.npos;)
                    line +=
                        " (" +
                        log.substr(log.rfind('\n', at) + 1, log.find('\r', at) - log.rfind('\n', at) - 1) +
                        ")",
                        ++at;
                // Without the number, two people with the same outcome give equal lines, which
                // ForEachByte needs to put neighbours together.
                read.push_back(std::regex_replace(line, std::regex("P1[0-9][0-9]"), "NN"));
            }
        }
        return read;
    }
    // "104-111 BIC"
    std::string ForEachByte(const std::function<std::string(char)>& date) {
        std::vector<std::string> dates;
        for (int byte = 0; byte < 256; ++byte) dates.push_back(date(static_cast<char>(byte)));
        const std::vector<std::string> read = Read(dates);
        std::string all;
        // Joins neighbouring bytes with equal results into one line. The inner loop starts at from
        // itself, so each run holds at least one byte and the outer loop moves on.
        for (std::size_t from = 0, to; from < read.size(); from = to) {
            for (to = from; to < read.size() && read[to] == read[from];) ++to;
            all += std::to_string(from) + "-" + std::to_string(to - 1) + " " + read[from] + "\n";
        }
        return all;
    }
};

TEST_F(SingleDates, AreWordsAndDaysByTheValueOfOneByte) {
    ExpectAsKept(
        "old_single_dates",
        "== alone\n" + ForEachByte([](char byte) { return "\0\0"s + byte + "\0\0\0"s; }) +
            "== behind a year\n" + ForEachByte([](char byte) { return SingleDate(1850, 0, 0, byte); }) +
            "== behind a day\n" + ForEachByte([](char byte) { return SingleDate(1850, 3, 5, byte); }));
}

TEST_F(SingleDates, SpanYearsAndMayBeTexts) {
    const std::string unread = "Please check: Birth date of NN: ",
                      year = " (" + unread + "its year lies before 100 or after 4095; it was left out.)",
                      impossible = " (" + unread + "the date is impossible; it was left out.)";
    // The fourth argument holds the day of the end in its upper five bits and the fifth the number
    // of years to add: 3 << 3 and 2 make March 5, 1850 last until March 3, 1852. A span that
    // reaches beyond 100 to 4095 is cut to these years, so 90 and 20 give 100 - 110, but 90 and 9
    // end in 99 and are left out.
    const std::pair<std::string, std::string> cases[] = {
        {SingleDate(1850, 12, 31), "December 31, 1850"},
        {SingleDate(1850, 13, 1), impossible},
        {SingleDate(1850, 2, 30), "Unknown" + impossible},
        {SingleDate(99, 1, 1), year},
        {SingleDate(100, 1, 1), "January 1, 100"},
        {SingleDate(4095, 1, 1), "January 1, 4095"},
        {SingleDate(4096, 1, 1), year},
        {SingleDate(1850, 0, 0, 0, 5), "1850 - 1855"},
        {SingleDate(1850, 3, 5, 3 << 3, 2), "March 5, 1850 - March 3, 1852"},
        {SingleDate(1850, 3, 15, 14 << 3, 2), "March 15, 1850 - March 14, 1852"},
        {SingleDate(90, 0, 0, 0, 9), year},
        {SingleDate(90, 0, 0, 0, 20), "100 - 110"},
        {SingleDate(4090, 0, 0, 0, 20), "4090 - 4095"},
        {"text", "Abt 1850"},
    };
    std::vector<std::string> dates, expected;
    for (const auto& [date, text] : cases) dates.push_back(date), expected.push_back(text);
    EXPECT_EQ(Read(dates, "About 1850"), expected);
    EXPECT_EQ(Read(std::array{"text"s}, "Full moon"),
              std::vector{"Unknown (" + unread + "\"Full moon\" is not understood; it was left out.)"});
}

TEST_F(OldFormatsTest, TextsThatAreTooLongForTheirFieldAreCutAndLogged) {
    // One length on either side of the 29999 that fit.
    for (const std::size_t length : {29990u, 30010u}) {
        MultiSample sample;
        Put(sample.people, 92 + 80, std::string(10, 0));
        sample.notes.assign(256, 0);
        std::string text(length, 'a');
        // A block has two bytes for the number of the next and 254 for text, of which the first
        // block loses one. With 29990 letters that makes 119 blocks, the last with 19. The
        // position is advanced before the number is written, so that the last block gets 0.
        for (std::size_t block = 1, at = 0; at < length; ++block) {
            const std::string part = text.substr(at, block == 1 ? 253 : 254);
            at += part.size();
            Put(sample.notes, 256 * block,
                Word(at < length ? block + 1 : 0) + (block == 1 ? "\0"s : "") + part);
            sample.notes.resize(256 * (block + 1));
        }
        const std::string log = Multi(sample);
        EXPECT_EQ(Note_Get(*file, IndRef(static_cast<RecordNo>(Ind_GetCount(*file) - 2))).size(),
                  std::min<std::size_t>(length, 29999));
        EXPECT_EQ(log.find("note") != log.npos, length > 29999) << log;
    }
    const auto cited = [&](std::size_t text, std::size_t footnote) {
        using S = SingleSample;
        SingleSample sample;
        unsigned block = 2;
        // Offset 1 leads to the text of the citation and 103 to its footnote. Both draw on the
        // same counter, so their chains never share a block: 1948 letters take blocks 3 to 10 and
        // the footnote starts at 11.
        for (const auto& [at, length] : {std::pair{1u, text}, {103u, footnote}}) {
            Put(sample.bytes, S::At(6, 1) + at, Long(block + 1));
            for (std::size_t done = 0; done < length; done += 244) {
                ++block;
                Put(sample.bytes, S::At(4, block),
                    Long(done + 244 < length ? block + 1 : 0) + std::string(8, 0) +
                        std::string(std::min<std::size_t>(244, length - done), 'a'));
            }
        }
        Put(sample.bytes, S::At(6, 1) + 97, SingleDate(1899, 0, 0));
        const std::string log = Single(sample.bytes);
        const auto person = static_cast<RecordNo>(Ind_GetCount(*file) - 2);
        const Citation citation = Cite_Read(*file, IndRef(person), IND_DATE_0).at(0);
        return std::to_string(citation.text.size()) + (citation.text.ends_with(u"1899") ? " dated " : " ") +
               std::to_string(citation.footnote.size()) +
               (log.find("citation of") == log.npos ? "" : " logged");
    };
    // The year adds four letters, and 1948 still leaves room for them. At 1949 the year is dropped
    // while the text stays whole, and the footnote loses its last letter; at 2001 the text itself
    // is cut to 2000.
    EXPECT_EQ(cited(1948, 3200), "1952 dated 3200");
    EXPECT_EQ(cited(1949, 3201), "1949 3200 logged");
    EXPECT_EQ(cited(2001, 1), "2000 1 logged");
}

// He may be the only trace of what is known.
TEST_F(OldFormatsTest, NobodyOfWhomADosFileTellsAnythingIsLeftOut) {
    // By themselves these records do not keep the person. Tags 4 and 5 hold 1 and 2, the numbers
    // under which the checks below write their records of types 5 and 4.
    const std::string start = DosRecord(0, 0, 0, "VKeeper") + DosRecord(0, 4, 0, Long(1) + Word(4)) +
                              DosRecord(1, 4, 1, Word(1)) + DosRecord(1, 5, 1, Word(2)) +
                              DosRecord(1, 6, 1, Word(71)) + DosRecord(1, 19, 1, Word(1));
    const std::string year = DosDate(1900, 0, 0), link = Word(3), text = DosRecord(7, 0, 3, "Text");
    // Runs along with the file, which keeps the people of all rounds: each check adds one when the
    // person is kept and none when he is left out.
    RecordNo people = 0;
    const auto expect_kept = [&](bool kept, int type, int tag, const std::string& payload) {
        Dos(start + text + DosRecord(type, tag, type == 4 ? 2 : 1, payload) + DosRecord(0, 1, 0));
        EXPECT_EQ(Ind_GetCount(*file), people += kept) << type << ' ' << tag;
    };
    Dos(start + DosNote(1, "A note") + DosRecord(0, 1, 0));
    EXPECT_EQ(Ind_GetCount(*file), ++people);
    expect_kept(false, 1, 6, Word(72));
    expect_kept(true, 1, 0, "Tom");
    for (const int tag : {7, 10, 13, 16}) expect_kept(true, 1, tag, year);
    for (const int tag : {8, 9, 11, 12, 14, 15, 17, 18}) expect_kept(true, 1, tag, link);
    for (const int tag : {3, 4, 5}) expect_kept(true, 4, tag, year);
    for (const int tag : {6, 7, 8}) expect_kept(true, 4, tag, "Text");
    for (const int tag : {0, 1}) expect_kept(true, 5, tag, Word(150));
    for (const int tag : {2, 3, 4, 5, 6, 7, 8, 9}) expect_kept(true, 5, tag, link);
    expect_kept(true, 5, 10, "Fever");
    // Of these marks, 1 and 2 say something about the person; 0 and 3 do not.
    for (const int tag : {11, 18})
        for (const unsigned mark : {0u, 1u, 2u, 3u}) expect_kept(mark == 1 || mark == 2, 5, tag, Word(mark));
}

}  // namespace
