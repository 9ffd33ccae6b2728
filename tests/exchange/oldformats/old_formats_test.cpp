/*
 * Each test builds the bytes of an old file in memory, runs them through an importer by way of
 * Dos, Multi or Single, and compares the records that arrive in `*file`, or the log that comes
 * back, with literal expectations. Imports add to what the file already holds, so a second import
 * in one test continues the record numbers. Tests that expect an error, or that try many inputs in
 * turn, go through Refusal, which rolls the file back so that the next input starts from the same
 * state.
 */
#include "old_formats_test.h"

#include <random>

#include "model/every_field.h"

namespace {

// On a failure `text` is evaluated a second time for the message, so an import passed here
// directly would run again.
#define EXPECT_HAS(text, part) EXPECT_NE(std::string(text).find(part), std::string::npos) << text

TEST_F(OldFormatsTest, ADosFileComesWhole) {
    const std::string log = Dos(DosSample(DosRecord(11, 9, 0, "Regiment")));
    EXPECT_EQ(Ind_GetCount(*file), 3u);
    EXPECT_EQ(Get(1, IND_NAME), "José Müller");
    // Text number 2 stands twice in the sample, first as Köln and then as Bonn. The first one is
    // expected to win.
    EXPECT_EQ(Fact(IndRef(1), u"Birth"), "March 5, 1850|Köln");
    EXPECT_EQ(Cite_Read(*file, IndRef(1), IND_DATE_0).at(0).text, u"Family Bible");
    EXPECT_EQ(Fact(IndRef(1), u"Burial"), "1921|");
    // The labels "Trade:  " and "trade" differ in case, colon and blanks, yet must fold into one
    // fact with two occurrences. Neither has a date, so each part begins with the bar.
    EXPECT_EQ(Fact(IndRef(1), u"Trade") + Fact(IndRef(1), u"Trade", 1), "|Smith|Miller");
    EXPECT_NE(Field_IndFactByLabel(*file, u"Regiment", FactDate), FIELDCODE_NONE) << "nobody has one yet";
    // A lone carriage return becomes a blank, the one before \x1c! becomes a line break, and \x1b
    // with the letter behind it disappears.
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"He was tall.\r\nCafé.");
    EXPECT_EQ(Get(1, IND_MEDICAL), "possibly Gout");
    // The same stored numbers, 1800 and 150, read as 5 ft 10 in and 150 lb in the next test. That
    // is 177.8 cm, within 1.3 of 179, and 68038.9 g, within 1 of 68039.
    EXPECT_NEAR(Ind_GetMeasure(*file, 1, IND_HEIGHT), 179, 1.3);
    EXPECT_NEAR(Ind_GetMeasure(*file, 1, IND_WEIGHT), 68039, 1);
    const RecordNo family = Rec_GetMarriage(*file, 1, 1);
    EXPECT_EQ(Mrg_GetStatus(*file, family), StatusDivorced);
    // The family names just its first child, 2. Child 3 is reached through the sibling link in the
    // record of 2, so this also checks the order of the chain.
    EXPECT_EQ(Rec_GetChildren(*file, family), (std::vector<RecordNo>{2, 3}));
    EXPECT_EQ(Rec_GetParentLink(*file, 2, 1).father, ParentSide());
    EXPECT_EQ(Rec_GetParentLink(*file, 3, 1).father, (ParentSide{ParentageAdopted, true}));
    EXPECT_EQ(Ind_GetSex(*file, 2), SexUnknown);
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), 2u);
    EXPECT_EQ(Field_GetLabel(file.get(), MRG_HUSBAND), u"Man");
    // Ann's birth has an ordinary month and day but the year 9880. The date is left out, the
    // person is kept, and the log says why.
    EXPECT_EQ(Get(2, IND_DATE_0), "");
    EXPECT_HAS(log, "Ann Müller: the date is impossible");

    // Of the fourth only the christening is known, or a marriage, or that she had children with two men.
    Dos(DosSample(DosRecord(1, 10, 4, DosDate(1900, 0, 0))));
    // The new records follow those of the first import: three people before, and four now instead
    // of three, because person 4 is no longer empty.
    EXPECT_EQ(Ind_GetCount(*file), 3u + 4u);
    Dos(DosSample(DosRecord(1, 3, 4, Word(7)) + DosRecord(2, 0, 7, Word(3)) + DosRecord(1, 3, 3, Word(7)) +
                  DosRecord(2, 1, 7, Word(4)) + DosRecord(2, 7, 7, DosDate(1899, 0, 0))));
    EXPECT_EQ(Ind_GetCount(*file), 7u + 4u);
    // Families 1 and 7 both name person 4, and tag 4 of family 1 carries the 7 that leads on to
    // the second one.
    Dos(DosSample(DosRecord(1, 3, 4, Word(1)) + DosRecord(1, 19, 4, Word(2)) + DosRecord(2, 1, 1, Word(4)) +
                  DosRecord(2, 4, 1, Word(7)) + DosRecord(1, 3, 3, Word(7)) + DosRecord(2, 0, 7, Word(3)) +
                  DosRecord(2, 1, 7, Word(4))));
    EXPECT_EQ(Ind_GetCount(*file), 11u + 4u);
}

// With something behind every tag that the format has.
TEST_F(OldFormatsTest, EveryFieldOfADosFile) {
    std::string bytes =
        DosRecord(0, 0, 0, "VKeeper") + DosRecord(0, 4, 0, Long(2) + Word(40)) + DosRecord(0, 5, 0, Word(1)) +
        DosRecord(0, 6, 0, Word(1)) + DosRecord(0, 7, 0, Word(4)) + DosRecord(0, 8, 0, Word(1950)) +
        DosRecord(1, 0, 1, "Tom Berg") + DosRecord(1, 0, 2, "Ida Lund") + DosRecord(1, 3, 1, Word(1)) +
        DosRecord(1, 3, 2, Word(1)) + DosRecord(2, 0, 1, Word(1)) + DosRecord(2, 1, 1, Word(2)) +
        DosRecord(1, 4, 1, Word(2)) + DosRecord(1, 5, 1, Word(3));
    unsigned text = 3, year = 1800;
    // The text behind a tag is its own address, such as "T1.8" for type 1, tag 8. If two fields
    // were swapped, the expectation below would show which tag went where.
    const auto name = [](int type, int tag) {
        return "T" + std::to_string(type) + "." + std::to_string(tag);
    };
    // The first tuple spells out the type and the braced ones after it take it over. `text` is
    // raised before use, so the numbers start at 4: type 1, tag 8 refers to text 4, which holds
    // "T1.8" and must come out as IND_LINE_0.
    for (const auto& [type, record, tags] : {std::tuple(1, 1u, std::vector{8, 9, 14, 15, 11, 12, 17, 18}),
                                             {2, 1u, {8, 9}},
                                             {5, 2u, {2, 3, 4, 5, 6, 7, 8, 9}}})
        for (const int tag : tags)
            ++text,
                bytes += DosRecord(type, tag, record, Word(text)) + DosRecord(7, 0, text, name(type, tag));
    // Each date gets a year of its own, counted up in the order of the lists: tag 7 of the person
    // is 1801, tag 10 is 1802, and the last event, tag 5 of type 4, is 1809.
    for (const auto& [type, record, tags] :
         {std::tuple(1, 1u, std::vector{7, 10, 13, 16}), {2, 1u, {7, 10}}, {4, 3u, {3, 4, 5}}})
        for (const int tag : tags) bytes += DosRecord(type, tag, record, DosDate(++year, 0, 0));
    // These tags carry their words in the payload itself, not the number of a text.
    for (const int tag : {6, 7, 8}) bytes += DosRecord(4, tag, 3, name(4, tag));
    // The remainder runs through the three answers. Tag 11 gives 2, "possibly"; tag 12 gives 0 and
    // is left out; tag 13 gives 1 and is named plainly.
    for (const int tag : {11, 12, 13, 14, 15, 16, 17, 18})
        bytes += DosRecord(11, tag, 0, name(11, tag)) + DosRecord(5, tag, 2, Word(tag % 3));
    for (int tag = 0; tag < 11; ++tag) bytes += DosRecord(21, tag, 0, name(21, tag));
    Dos(bytes + DosRecord(5, 0, 2, Word(1800)) + DosRecord(5, 1, 2, Word(150)) +
        DosRecord(5, 10, 2, "Fever") + DosRecord(1, 6, 1, Word(71)) + DosRecord(2, 6, 1, Word(72)) +
        DosRecord(2, 5, 1, Word(3)) + DosRecord(2, 11, 1, "T2.11") + DosRecord(0, 1, 0));
    const RecordNo style = Style_GetPermanent(*file, PermFamilyGroupSheet);
    // The submitter is stored by a separate call. It loads `source` again, which still holds the
    // bytes that Dos wrote.
    OldFile_StoreSubmitter(OldFile_Load(source), *file, style);
    std::u16string submitter;
    // The keys stand in the order of tags 0 to 10 of type 21, so the joined string shows each tag
    // in its field.
    for (const StyleKey key :
         {Opt::UserFirstName, Opt::UserMiddleName, Opt::UserLastName, Opt::UserAddress1, Opt::UserAddress2,
          Opt::UserCity, Opt::UserState, Opt::UserZip, Opt::UserCountry, Opt::UserPhone, Opt::UserDate})
        submitter += Style_GetString(*file, style, key) + u' ';
    EXPECT_EQ(ToUtf8(submitter), "T21.0 T21.1 T21.2 T21.3 T21.4 T21.5 T21.6 T21.7 T21.8 T21.9 T21.10 ");
    // The comparison covers the whole listing, so a field that the converter newly fills, or no
    // longer fills, fails here. No record gives a sex, hence the question mark.
    EXPECT_EQ(EveryField(*file, IndRef(1)), R"(
Burial | 1804
Burial, citations | T1.18
Burial, text | T1.17
Christening | 1802
Christening, citations | T1.12
Christening, text | T1.11
Education, text | T5.6
Event 1 | 1807
Event 1, text | T4.6
Event 2 | 1808
Event 2, text | T4.7
Event 3 | 1809
Event 3, text | T4.8
IND_DATE_0 | 1801
IND_DATE_1 | 1803
IND_DEATH_CAUSE | Fever
IND_HEIGHT | 5 ft 10 in
IND_HEIGHT_DIV | 5
IND_HEIGHT_MOD | 10
IND_IN_BOOKS | yes
IND_IN_CALENDAR | yes
IND_LINE_0 | T1.8
IND_LINE_1 | T1.14
IND_MEDICAL | possibly T11.11, T11.13, possibly T11.14, T11.16, possibly T11.17
IND_NAME | Tom Berg
IND_PREF_MRG | 1
IND_REF_NUM | 71
IND_SEX | ?
IND_SOURCE_0 | T1.9
IND_SOURCE_1 | T1.15
IND_WEIGHT | 150 lb 0 oz
IND_WEIGHT_DIV | 150
IND_WEIGHT_MOD | 0
Immigration, text | T5.3
Military, text | T5.8
Naturalized, text | T5.4
Occupation, text | T5.2
Other, text | T5.5
Religion, text | T5.7
Residence, text | T5.9
)");
    EXPECT_EQ(EveryField(*file, MrgRef(Rec_GetMarriage(*file, 1, 1))), R"(
MRG_DATE_0 | 1805
MRG_KIND | Married
MRG_LINE_0 | T2.8
MRG_REF_NUM | 72
MRG_SOURCE_0 | T2.9
MRG_STATUS | Annulled
Sealed to spouse | 1806
Sealed to spouse, text | T2.11
)");
    EXPECT_EQ(DBPrefsGetDateFormat(file.get()), 321);
    EXPECT_EQ(DBPrefsGetCutoffYear(file.get()), 1950);
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), 1u);
}

TEST_F(OldFormatsTest, EveryStatusOfADosMarriage) {
    std::string all;
    for (unsigned status = 0; status < 8; ++status) {
        Dos(DosSample(DosRecord(2, 5, 1, Word(status))));
        // Every round adds three people, so the husband of the round is 1, 4, 7 and so on.
        const RecordRef marriage = MrgRef(Rec_GetMarriage(*file, 1 + 3 * status, 1));
        for (const FIELDCODE field : {MRG_KIND, MRG_STATUS})
            all += ToUtf8(Rec_GetFieldText(*file, marriage, field)) + ' ';
    }
    // Kind and status alternate, a pair for each value from 0 to 7. The sample already sets 2 for
    // this family, so the test also relies on the later record winning.
    EXPECT_EQ(all,
              "Unknown None Married None Married Divorced Married Annulled Married Separated Friends None "
              "Partners None Other None ");
}

TEST_F(OldFormatsTest, ADamagedDosFileIsRefused) {
    // The last record has no payload and is five bytes long, so cutting five bytes from `whole`
    // takes away exactly the end mark.
    const std::string whole = DosSample();
    // Each row pairs the bytes with the expected error, 0 meaning that the file is accepted. Most
    // rows add one record to the good sample: family 10 lies beyond the 9 announced there, two
    // bytes are too few for a date, and the 18 letters have the length of a note's head but not
    // its beginning. In the last row family 1 begins its children with person 4, who does not name
    // it as the parents' family.
    const std::pair<std::string, int> cases[] = {
        {DosRecord(0, 0, 0, "Quillantharovex 5") + DosRecord(0, 1, 0), ErrorNoOldFile},
        {DosRecord(0, 0, 0, "Quillantharovex 4") + DosRecord(0, 1, 0), 0},
        {whole.substr(0, whole.size() - 5), ErrorOldFileDamaged},
        {DosRecord(0, 0, 0, "VKeeper") + DosRecord(1, 0, 1, "Early") + DosRecord(0, 1, 0),
         ErrorOldFileDamaged},
        {DosSample(DosRecord(0, 4, 0, Long(1) + Word(1))), ErrorOldFileDamaged},
        {DosSample(DosRecord(1, 1, 4, Word(10))), ErrorOldFileDamaged},
        {DosSample(DosRecord(0, 2, 0, Word(0x0500))), ErrorOldFileDamaged},  // of a later version
        {DosSample(DosRecord(1, 7, 4, "ab")), ErrorOldFileDamaged},
        {DosSample(DosRecord(66, 0, 2, Word(18)) + std::string(18, 'x')), ErrorOldFileDamaged},
        {DosSample(DosRecord(1, 2, 3, Word(2))), ErrorOldFileLinks},  // a ring of siblings
        {DosSample(DosRecord(2, 3, 1, Word(1))), ErrorOldFileLinks},  // of families
        {DosSample(DosRecord(1, 8, 2, Word(2))), ErrorOldFileLinks},  // a shared place
        {DosSample(DosRecord(2, 2, 1, Word(4))), ErrorOldFileLinks},
    };
    // The rollback in Refusal lets all rows start from the same file. The pointer difference
    // prints the index of the row that failed.
    for (const auto& one : cases) EXPECT_EQ(Refusal([&] { Dos(one.first); }), one.second) << &one - cases;
}

TEST_F(OldFormatsTest, WhoIsHisOwnAncestorStandsInTheLog) {
    damaged = true;
    // Person 1 is husband in family 1 and becomes its child too. The second record puts him at the
    // end of the sibling chain, 2 to 3 to 1, so that both directions agree and the import gets as
    // far as the log.
    EXPECT_HAS(Dos(DosSample(DosRecord(1, 1, 1, Word(1)) + DosRecord(1, 2, 3, Word(1)))), "own ancestor");
}

TEST_F(OldFormatsTest, TheMultiFileDatabaseComesWhole) {
    // MORE.TXT must be there before the import, and WriteBytes makes no folders, so the folder is
    // created ahead of Write.
    std::filesystem::create_directories(folder);
    WriteBytes(folder + "MORE.TXT", "Three");
    const std::string log = Multi({});
    EXPECT_EQ(Ind_GetCount(*file), 3u);
    const NameValue name = Ind_GetName(*file, 1);
    EXPECT_EQ(Name_GetPart(name, NameSurname), u"van Berg");
    EXPECT_EQ(Name_GetPart(name, NameSuffix), u", Jr.");
    EXPECT_EQ(Name_GetPart(Ind_GetName(*file, 2), NameGiven), u"Zoé");
    // All four name numbers of person 3 point to the same 19 letters. Written out they would need
    // 79 characters; with the two middle ones cut to initials 45 are left.
    EXPECT_EQ(Get(3, IND_NAME), "Abcdefghijklmnopqrs A. A. Abcdefghijklmnopqrs");
    // The sample stores 1731 with a byte of 1 behind the date, and the year is expected to come
    // out one higher.
    EXPECT_EQ(Fact(IndRef(1), u"Birth"), "February 10, 1732|York, England");
    EXPECT_EQ(Fact(IndRef(1), u"LDS Baptism"), "January 2, 1900|SLAKE");
    // The long line runs over the end of the first note block, and the "b" from the second must
    // join it without a break. A leading byte of 1 before "Two" asks for an empty line. The text
    // of MORE.TXT comes last.
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"One\r\n" + std::u16string(248, u'a') + u"b\r\n\r\nTwo\r\nThree");
    const RecordNo family = Rec_GetNaturalParents(*file, 3);
    EXPECT_EQ(Fact(MrgRef(family), u"LDS Sealing to Spouse"), "January 1, 1901|SLAKE");
    EXPECT_EQ(Mrg_GetStatus(*file, family), StatusDivorced);
    EXPECT_EQ(Style_GetString(*file, Style_GetPermanent(*file, PermFamilyGroupSheet), Opt::UserFirstName),
              u"Eve Ross");
    EXPECT_HAS(log, "Zoé: the date is impossible");
    EXPECT_HAS(log, "shortened");
}

TEST_F(OldFormatsTest, TheFiveFilesAreKnownByTheirShapes) {
    // The names run against the order of the parts and say nothing, so the contents have to tell
    // the files apart. The people are in e.dat, the names in c.dat and the submitter in a.dat.
    const std::string people = MultiSample().Write(folder, {"e.dat", "d.dat", "c.dat", "b.dat", "a.dat"});
    EXPECT_FALSE(MultiDb_IsDatabase(folder + "c.dat"));
    // The suggestion is the name of the folder, since e.dat would tell the user nothing.
    EXPECT_EQ(File_Split(MultiDb_SuggestFileName(people)).name, "SMITH");
    Log(MultiDb_Import(people, {*file, path, true}));
    EXPECT_EQ(Fact(IndRef(1), u"LDS Baptism"), "January 2, 1900|SLAKE");
    // With one of the five gone the rest no longer count as a database.
    File_Delete(folder + "a.dat");
    EXPECT_FALSE(MultiDb_IsDatabase(people));
}

TEST_F(OldFormatsTest, AnIdReadsNoFileOutsideTheFolder) {
    const std::string secret = WriteBytes(File_TempFile("x"), "secret");
    std::filesystem::create_directories(folder);
    std::filesystem::create_symlink(secret, folder + "link");
    // One id climbs out of the folder by its path, the other stays inside but is a link that leads
    // out. The zero ends the id, as the rest of MORE.TXT still stands behind it.
    for (const std::string& id : {"../x\0"s, "link\0"s}) {
        MultiSample sample;
        Put(sample.people, 92 + 80, id);
        Refusal([&] {
            Multi(sample);
            // The note must stop at its own last line. The check sits inside the import's lambda
            // because Refusal rolls the records back afterwards.
            EXPECT_TRUE(Note_Get(*file, IndRef(1)).ends_with(u"Two"));
        });
    }
}

TEST_F(OldFormatsTest, TheSingleFileDatabaseComesWhole) {
    const std::string log = Single(SingleSample().bytes);
    EXPECT_TRUE(SingleDb_IsDatabase(source));
    EXPECT_EQ(Get(2, IND_NAME), "Zoé Ross");
    EXPECT_EQ(Fact(IndRef(1), u"Birth"), "March 5, 1850|York, England");
    // The sample stores 1900 and a last byte of 5, which is read as a span up to 1905.
    EXPECT_EQ(Ind_GetFactDate(*file, 2, IND_DATE_1), DateFromString(nullptr, u"Bet 1900 and 1905").date);
    // The stored month is 13 with no year or day, and here it is a status word. In a birth date,
    // as Zoé has it, the same 13 is impossible and goes to the log.
    EXPECT_EQ(Fact(IndRef(1), u"LDS Baptism"), "BIC|SLAKE");
    EXPECT_EQ(Fact(IndRef(3), u"LDS Sealing to Parents", 1), "January 1, 1902|");
    // Pieces end with a zero, and the byte after it says how the next one joins: 0 continues the
    // line, so "Two" and " more" meet, and 1 starts a new paragraph.
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"One\r\nTwo more\r\n\r\nThree");
    const RecordNo family = Rec_GetNaturalParents(*file, 3);
    EXPECT_EQ(Note_Get(*file, MrgRef(family)), u"Wed");
    // Tom is the natural child of two families. The first keeps that, the second link stays
    // without a kind of parentage, and the log mentions it.
    EXPECT_EQ(Rec_GetParentLink(*file, 3, 2).father.parentage, ParentageNone);
    for (const auto& [record, fact] : {std::pair(IndRef(1), IND_DATE_0), {MrgRef(family), MRG_DATE_0}}) {
        const Citation citation = Cite_Read(*file, record, fact).at(0);
        const MasterSource cited = Cite_ReadSource(*file, citation.source);
        EXPECT_EQ(cited.title + cited.author + cited.publication + cited.call_number + cited.location +
                      citation.page + citation.text,
                  u"RegisterAbel1899C 7Archive;Leedsp. 7Wed");
    }
    EXPECT_HAS(log, "Zoé Ross: the date is impossible");
    EXPECT_HAS(log, "Tom Smith has a second pair");
}

TEST_F(OldFormatsTest, EveryPlaceAndSourceOfTheSingleFileDatabase) {
    using S = SingleSample;
    SingleSample sample;
    // The events lie 38 bytes apart, with the place at 6 and the source at 26. Each place is named
    // after its offset, so P98 under Death ties that event to offset 98.
    for (const std::size_t event : {22, 60, 98, 136}) {
        Put(sample.bytes, S::At(2, 1) + event + 6, sample.String("P" + std::to_string(event)));
        Put(sample.bytes, S::At(2, 1) + event + 26, Long(1));
    }
    Put(sample.bytes, S::At(2, 1) + 196 + 6, sample.String("OGDEN") + Long(1));
    Put(sample.bytes, S::At(3, 1) + 17 + 6, sample.String("Rye"));
    Put(sample.bytes, S::At(3, 1) + 55 + 6, sample.String("PROVO") + Long(1));
    Single(sample.bytes);
    // The birth keeps England from the sample because just the first part of its place is
    // replaced. The baptism is left as it was and has no source, hence the empty brackets.
    EXPECT_EQ(PlacesAndSources(IndRef(1)),
              "Birth P22, England (Wedp. 7) Death P98 (Wedp. 7) Christening P60 (Wedp. 7) "
              "Burial P136 (Wedp. 7) LDS Baptism SLAKE () LDS Endowment OGDEN (Wedp. 7) ");
    EXPECT_EQ(PlacesAndSources(MrgRef(Rec_GetNaturalParents(*file, 3))),
              "Marriage Rye (Wedp. 7) LDS Sealing to Spouse PROVO (Wedp. 7) ");
}

TEST_F(OldFormatsTest, EveryPlaceOfTheMultiFileDatabase) {
    MultiSample sample;
    // The offsets 11, 23, 35 and 47 give the names 5, 6, 7 and 8, so no two events share a first
    // place: York, England, SLAKE and the long name.
    for (const std::size_t event : {11, 23, 35, 47})
        Put(sample.people, 92 + event + 4, Word(static_cast<unsigned>(event - 11) / 12 + 5) + Word(6));
    Put(sample.families, 28 + 6 + 4, Word(6));
    // The closing zero is needed at offset 0, where the rest of "Eve Ross" would otherwise follow
    // "S0".
    for (const std::size_t at : {0, 41, 82, 123, 164, 190, 216})
        Put(sample.submitter, 224 + at, "S" + std::to_string(at) + '\0');
    Multi(sample);
    std::u16string submitter;
    for (const StyleKey key : {Opt::UserFirstName, Opt::UserAddress1, Opt::UserAddress2, Opt::UserCity,
                               Opt::UserPhone, Opt::UserMiddleName, Opt::UserLastName})
        submitter += Style_GetString(*file, Style_GetPermanent(*file, PermFamilyGroupSheet), key) + u' ';
    EXPECT_EQ(ToUtf8(submitter), "S0 S41 S82 S123 S164 S190 S216 ");
    EXPECT_EQ(PlacesAndSources(IndRef(1)),
              "Birth York, England () Death SLAKE, England () Christening England, England () "
              "Burial Abcdefghijklmnopqrs, England () LDS Baptism SLAKE () ");
    EXPECT_EQ(PlacesAndSources(MrgRef(Rec_GetNaturalParents(*file, 3))),
              "Marriage England () LDS Sealing to Spouse SLAKE () ");
}

TEST_F(OldFormatsTest, EveryStatusWordIsADate) {
    // The bounds are ids of strings, with 16574 left out, so 18 texts are read. Renumbering the
    // strings means changing them here.
    for (std::uint32_t text = 16563; text <= 16581; ++text)
        if (text != 16574) {
            EXPECT_EQ(DateFromString(nullptr, String_Load(text)).error, DateGood)
                << ToUtf8(String_Load(text));
        }
}

TEST_F(OldFormatsTest, CutAndRingedDatabasesAreRefused) {
    using S = SingleSample;
    // Some rows turn a link on its own record, such as note 1 continuing in note 1. Others point
    // past the end: person 4 of three, or a string offset near the top of the 32-bit range.
    for (const auto& [at, bytes] : {std::pair(S::At(4, 1), Long(1)),
                                    {S::At(6, 1) + 115, Long(1)},
                                    {S::At(5, 2) + 9, Long(2)},
                                    {14, Long(0xFFFFFFFF)},
                                    {86, Long(99)},
                                    {S::At(3, 1) + 5, Long(4)},
                                    {S::At(2, 1) + 1, Long(0xFFFFFFF0)},
                                    {2048 + 4, Word(2)}}) {
        SingleSample sample;
        Put(sample.bytes, at, bytes);
        EXPECT_EQ(Refusal([&] { Single(sample.bytes); }), ErrorDatabaseCut) << at;
    }
    using M = MultiSample;
    // A pointer to member picks the file that a row changes. The first row sends note block 2 back
    // to block 1, the third asks for name 99 of eight, and the last for person 5 of four.
    for (const auto& [part, at, bytes] : {std::tuple(&M::notes, 512, Word(1)),
                                          {&M::people, 1, "9999999999"},
                                          {&M::people, 92, Word(99)},
                                          {&M::families, 28, Word(5)}}) {
        MultiSample sample;
        Put(sample.*part, at, bytes);
        EXPECT_EQ(Refusal([&] { Multi(sample); }), ErrorDatabaseCut) << at;
    }
}

// Whatever is taken in must make a sound family file.
TEST_F(OldFormatsTest, ChangedBytesDoNoHarm) {
    keeps = false;  // damaged dates are read by the day on which that happens
    // The seed is fixed, so each run makes the same changes. A round depends on all draws before
    // it and can be repeated just by starting from round 0.
    std::mt19937 random(1);
    // Draws that hit a zero byte are not counted, so the bytes need something other than zero
    // before the last one, or the loop would not end. Leaving out the last position keeps `at + 1`
    // in range. Half of the new values are below 5, which makes small but wrong numbers and links
    // likely.
    const auto spoil = [&](std::string& bytes) {
        for (int changed = 0; changed < 2;)  // beside a byte that says something
            if (const std::size_t at = random() % (bytes.size() - 1); bytes[at])
                bytes[at + random() % 2] = static_cast<char>(random() % 2 ? random() % 5 : random()),
                                      ++changed;
    };
    for (int round = 0; round < 100 && !HasFailure(); ++round) {
        std::string dos = DosSample();
        MultiSample multi;
        SingleSample single;
        for (std::string* bytes : {&dos, &multi.people, &multi.families, &single.bytes}) spoil(*bytes);
        SCOPED_TRACE(round);
        // Being refused and being accepted are both fine, so the result is not looked at. On
        // success Refusal runs TearDown on what came in.
        Refusal([&] { Dos(dos); });
        Refusal([&] { Multi(multi); });
        Refusal([&] { Single(single.bytes); });
    }
}

}  // namespace
