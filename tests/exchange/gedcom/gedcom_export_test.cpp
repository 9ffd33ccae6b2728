/*
 * Exports families and reads them back, to show what survives the way, what is reported as lost
 * and what each destination gets. The round trips take Describe's text of the family, export it,
 * empty the family with StartAnew, import the bytes and compare the new text with the old one.
 * Export leaves the reported losses in losses and an import leaves its count in warnings, so both
 * are checked before the next run. Other tests look straight at the written text. Those that harm
 * the stored family on purpose set damaged.
 */
#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/submitter.h"
#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/journal/journal.h"
#include "model/kept_family.h"
#include "model/names/name_format.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "storage/objects/object_store.h"
#include "storage/records/line.h"

namespace {

// Rich enough that something is lost when a step forgets it.
constexpr const char* rich = R"(0 @I1@ INDI
1 NAME Jean Paul /de la Crôix/, Jr.
2 SOUR @S1@
3 PAGE 12
1 NAME John /Cross/
1 SEX M
1 TITL Dr.
1 BIRT
2 DATE BET 1 MAR 1850 AND 1851
2 PLAC Étables, France
2 SOUR @S1@
3 PAGE f. 7
3 DATA
4 TEXT He was born @@ home
1 DEAT
2 DATE 1900
2 CAUS Fever
1 OCCU Baker
2 DATE 1880
1 EVEN
2 TYPE Shipwreck
2 DATE ABT 1879
2 PLAC Ocean
1 EVEN 180.5 cm
2 TYPE Height
1 EVEN 75.25 kg
2 TYPE Weight
1 ALIA Jack /Cross/
1 _MDCL Gout
2 SOUR The doctor
3 PAGE 2
3 TEXT It hurts
1 REFN A-7
1 ADDR Rue 1
2 CONT Étables
1 PHON 555
1 NOTE First line
2 CONT
2 CONT Third line, which is so long that it has to be broken somewhere, and then broken once more, because it goes on and on
2 CONC  and on and on and on until nobody remembers how it began, and still there is more to come before it ends at last. The end.
1 FAMS @F2@
1 FAMS @F1@
0 @I2@ INDI
1 NAME Anna /Müller/
1 SEX F
1 DEAT Y
1 ADOP
2 DATE 1860
1 FAMC @F3@
2 PEDI birth
0 @I3@ INDI
1 NAME Eva /de la Crôix/
1 FAMC @F1@
0 @I4@ INDI
1 NAME Bea /Smith/
1 DEAT
2 CAUS Old age
0 @I5@ INDI
1 NAME Kim /Smith/
1 EMIG Y
1 FAMC @F2@
1 FAMC @F1@
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 DATE 1875
2 PLAC Paris
1 DIV
2 DATE 1880
1 CHIL @I3@
2 ADOP
1 CHIL @I5@
2 _FREL Step
1 NOTE About the family
0 @F2@ FAM
1 HUSB @I1@
1 WIFE @I4@
1 CHIL @I5@
1 MARR Y
0 @I6@ INDI
1 SOUR Hearsay
0 @F3@ FAM
1 HUSB @I6@
1 CHIL @I2@
1 CHIL @I4@
2 _FREL Step
2 _MREL Step
1 _MKIND Partners
1 _MSTAT Separated
0 @S2@ SOUR
1 TITL Not cited yet
0 @S1@ SOUR
1 TITL Régistre
1 AUTH Curé
1 NOTE Hard to read
1 NOTE Good
1 REPO
2 NOTE Town hall
2 CALN 3/4
3 MEDI Manuscript
)";

// Puts a whole family into one text, so that a single comparison covers people, marriages,
// citations and sources, and a difference can be read in the output.
struct GedExportTest : KeptFamily<GedcomTest> {
    // All that the records say, read without the export's help.
    std::string Describe() {
        std::u16string all;
        // The bar closes empty entries too, so a text that moves to the neighbouring field is
        // noticed: "Baker||" is not "|Baker|".
        const auto add = [&](const std::u16string& text) { all += text + u"|"; };
        // A source is given by its title and not by its number, which may change on the way. The
        // flag for showing the text counts only where there is a text, so a flag set on a citation
        // without one makes no difference.
        const auto cited = [&](RecordRef record, FIELDCODE code, int occurrence) {
            for (const Citation& c : Cite_Read(*file, record, code, occurrence))
                add(Cite_ReadSource(*file, c.source).title + u"/" + c.page + u"/" + c.text + u"/" +
                    c.footnote + (c.shows_text && !c.text.empty() ? u" shown" : u""));
        };
        // Serves people and marriages alike. A fact is given by its label, since the codes of
        // added labels are handed out by the family file and may differ after an import.
        const auto describe = [&](RecordRef record) {
            for (const FactTally& tally : Field_ListFacts(*file, record))
                for (int i = 0; i < tally.count; ++i) {
                    add(Field_GetLabel(file.get(), tally.code));
                    // The tally carries one code for the fact; Field_FactPart turns it into the
                    // code of its date or its text, and i picks the occurrence.
                    for (const FactPart part : {FactDate, FactText})
                        add(Rec_GetFieldText(*file, record, Field_FactPart(tally.code, part), i));
                    cited(record, tally.code, i);
                }
            add(Note_Get(*file, record) + u"\n");
        };
        // Records count from 1, and the table size is the first number past the end. As people are
        // described by rising number, they must also come back in the same order.
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n) {
            if (!Ind_IsInUse(*file, n)) continue;
            describe(IndRef(n));
            for (const FIELDCODE code :
                 {IND_SEX, IND_AKA, IND_TITLE, IND_REF_NUM, IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE,
                  IND_ZIP, IND_COUNTRY, IND_PHONE, IND_MEDICAL, IND_DEATH_CAUSE})
                add(Rec_GetFieldText(*file, IndRef(n), code));
            // Measures are compared as stored numbers, so that rounding for display can't hide a
            // change: 75.25 kg is 75250.
            for (const FIELDCODE code : {IND_HEIGHT, IND_WEIGHT})
                add(ToUtf16(std::to_string(Ind_GetMeasure(*file, n, code))));
            for (const FIELDCODE code : {IND_MEDICAL, IND_DEATH_CAUSE}) cited(IndRef(n), code, 0);
            // Someone without a preferred spouse gives his own name here, so that no name is asked
            // for record 0.
            add(Rec_IndName(*file, Ind_GetPrefSpouse(*file, n) ? Ind_GetPrefSpouse(*file, n) : n, NameFull));
            // The marriage is told by the number of its wife, followed by both parentages, and by
            // F or M when that side is left out.
            for (const ParentLink& link : Rec_GetParentLinks(*file, n))
                add(ToUtf16(std::to_string(Rec_GetWife(*file, link.marriage)) + ":" +
                            std::to_string(link.father.parentage) + std::to_string(link.mother.parentage) +
                            (link.father.left_out ? "F" : "") + (link.mother.left_out ? "M" : "")));
            // Marriages are reached through their spouses, so one with two spouses is described
            // twice. This also checks the order of marriages for each of them, and the order of
            // the children within.
            for (const RecordNo marriage : Rec_GetMarriages(*file, n)) {
                add(Mrg_GetRefNum(*file, marriage));
                for (const RecordNo child : Rec_GetChildren(*file, marriage))
                    add(Ind_GetName(*file, child).text);
                for (const FIELDCODE code : {MRG_KIND, MRG_STATUS, MRG_REF_NUM})
                    add(Rec_GetFieldText(*file, MrgRef(marriage), code));
                describe(MrgRef(marriage));
            }
        }
        // Going through the index also finds sources that nobody cites, such as "Not cited yet" in
        // the rich text.
        for (std::uint32_t i = 0; i < SourceNdx_GetCount(*file); ++i) {
            const MasterSource s = Cite_ReadSource(*file, SourceNdx_GetAt(*file, i));
            for (const std::u16string& text : {s.title, s.author, s.publication, s.comments, s.quality,
                                               s.location, s.call_number, s.medium})
                add(text);
        }
        return ToUtf8(all);
    }
    static bool Has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }
};

TEST_F(GedExportTest, NothingIsLostOnTheWayOutAndBack) {
    const std::string log = Import(rich);
    EXPECT_EQ(warnings, 0) << log;
    // Jean Paul names @F2@ before @F1@, so his marriage with Bea, person 4, is the preferred one,
    // although @F1@ comes first among the families.
    EXPECT_EQ(Rec_GetPrefMarriage(*file, 1), Rec_GetMarriage(*file, 4, 1));
    EXPECT_EQ(Ind_GetMeasure(*file, 1, IND_WEIGHT), 75250);
    const std::string before = Describe();
    // Three destinations times five character sets make 15 files. All are written before the first
    // StartAnew, so each comes from the first import and not from the result of another round.
    std::vector<std::string> files;
    for (const GedDestination destination :
         {GedDestination::General, GedDestination::Vinekeep, GedDestination::Other})
        for (const GedCharset set : {GedCharset::Utf8, GedCharset::Ansel, GedCharset::Ansi, GedCharset::IbmPc,
                                     GedCharset::Macintosh}) {
            GedExportOptions options;
            options.destination = destination;
            options.charset = set;
            // Indentation and long tags ride along with one character set each, which tries them
            // with each destination without further loops.
            options.indent = set == GedCharset::Ansi;
            options.abbreviate = set != GedCharset::Macintosh;
            files.push_back(Export(options));
            // The accented letters of the text exist in all five character sets, so not even the
            // one-byte ones may report a loss.
            EXPECT_TRUE(losses.empty());
        }
    // The first file is the one for General in UTF-8, as the loops begin with these.
    EXPECT_TRUE(Has(files[0], "2 DATE BET 1 MAR 1850 AND 1851\r\n2 PLAC Étables, France")) << files[0];
    for (const std::string& bytes : files) {
        StartAnew();
        const std::string again = ImportAll(bytes);
        EXPECT_EQ(warnings, 0) << again << bytes;
        ASSERT_EQ(Describe(), before) << bytes;
    }
}

// As the dialogs store it: each field has a text of its own.
TEST_F(GedExportTest, ATypedFamilyComesBackWhole) {
    const RecordNo man = Rec_NewInd(*file, SexMale), woman = Rec_NewInd(*file, SexFemale),
                   marriage = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, man, marriage, true);
    Rec_AddMarriage(*file, woman, marriage, false);
    // Words and dates draw on one counter, so no two texts are equal and a swap of two fields
    // shows: the first word is w1801. It starts at 1800 because the same numbers serve as years.
    int number = 1800;
    const auto word = [&] { return u"w" + ToUtf16(std::to_string(++number)); };
    const auto date = [&] { return DateFromString(file.get(), ToUtf16(std::to_string(++number))).date; };
    const RecordNo source =
        Cite_NewSourceWithFields(*file, {word(), word(), word(), word(), word(), word(), word(), u"Letter"});
    // Nothing cites this source, and most of its fields are empty; it has to come back all the
    // same.
    Cite_NewSourceWithFields(*file, {.title = word(), .quality = word()});
    // Adds five citations: three of the source, of which two differ only in the last flag, and two
    // with source 0, which have no source record behind them. Different parts are left empty, so a
    // part that slips into a gap is noticed.
    const auto cite = [&](RecordRef record, FIELDCODE code) {
        for (const bool shown : {true, false})
            Cite_Add(*file, record, code, {source, word(), word(), {}, shown});
        Cite_Add(*file, record, code, {source, {}, word(), word()});
        Cite_Add(*file, record, code, {0, word(), {}, {}, true});
        Cite_Add(*file, record, code, {0, word(), word(), word()});
    };
    Ind_SetName(*file, man, IND_NAME, Name_SetText(u"Jan van Dyk"));
    Ind_SetName(*file, woman, IND_NAME, Name_SetText(u"Eva Lund"));
    Ind_SetName(*file, man, IND_AKA, Name_SetText(u"Johnny Dike"));
    Ind_SetTitle(*file, man, u"Dr.");
    Ind_SetRefNum(*file, man, u"A-7");
    Mrg_SetRefNum(*file, marriage, u"M-7");
    // Relies on the codes from the first street line to the phone being consecutive; a code put
    // between them would be filled as well.
    for (FIELDCODE code = IND_STREET_1; code <= IND_PHONE; ++code) Ind_SetFactLine(*file, man, code, word());
    for (const FIELDCODE code : {IND_MEDICAL, IND_DEATH_CAUSE}) {
        Ind_SetFactLine(*file, man, code, word());
        cite(IndRef(man), code);
    }
    // The order counts, as one entry is picked by its index below: 0 to 14 are the built-in dates,
    // 15 to 17 the three added labels, and the marriage's facts follow.
    std::vector<std::pair<RecordRef, FIELDCODE>> facts;
    for (FIELDCODE code = IND_DATE_0; code <= IND_DATE_14; ++code) facts.push_back({IndRef(man), code});
    for (const char16_t* name : {u"Twin", u"Eyes", u"Military Service"})
        facts.push_back({IndRef(man), Fact_FieldCode(FactLabel_FindOrAdd(*file, false, name), FactDate)});
    for (const FIELDCODE code : {MRG_DATE_0, MRG_DATE_1, MRG_DATE_2})
        facts.push_back({MrgRef(marriage), code});
    Mrg_SetKind(*file, marriage, MarriageMarried);
    Mrg_SetStatus(*file, marriage, StatusDivorced);
    for (const auto& [record, code] : facts) {
        Fact_SetDate(*file, record, code, 0, date());
        Fact_SetLineText(*file, record, code, 0, word() + u", Springfield, Illinois");
        cite(record, code);
    }
    cite(IndRef(man), IND_NAME);
    // Entry 15 is Twin. The woman gets it without a date, and with a text that an import could
    // mistake for a mere sign that the fact happened.
    Fact_SetLineText(*file, IndRef(woman), facts[15].second, 0, u"Yes");
    // These years are sorted neither up nor down, so an import that put children in order of birth
    // would change the description.
    for (const int year : {1890, 1870, 1880}) {  // in the user's order
        const RecordNo child = Rec_NewInd(*file, SexFemale);
        Ind_SetName(*file, child, IND_NAME, Name_SetText(word() + u" van Dyk"));
        Ind_SetFactDate(*file, child, IND_DATE_0,
                        DateFromString(file.get(), ToUtf16(std::to_string(year))).date);
        // The three children cover both flags: 1870 has the first one set, 1880 the second, and
        // 1890 neither.
        Rec_AddChild(*file, child,
                     {marriage, {ParentageNatural, year == 1870}, {ParentageStep, year == 1880}});
    }
    // What looks like markup here is plain text: a step that took the tags or the &amp; at their
    // word would change the note.
    Note_Set(*file, IndRef(man), u"If a < b,\r\n<b>then</b> &amp; there");
    Note_Set(*file, MrgRef(marriage), word());
    const RecordNo second = Rec_NewMrg(*file);
    Mrg_SetRefNum(*file, second, u"M-8");
    Rec_AddMarriage(*file, man, second, true);
    Rec_AddMarriage(*file, Rec_NewInd(*file, SexFemale), second, false);
    // The preferred marriage is the later one, so it can't come back right merely by taking the
    // first.
    Ind_SetNumber(*file, man, IND_PREF_MRG, 2);

    const std::string before = Describe();
    for (const GedDestination destination : {GedDestination::General, GedDestination::Vinekeep}) {
        GedExportOptions options;
        options.destination = destination;
        // From the second round on, the export starts from what the round before has imported.
        // That is sound because the ASSERT below ends the test as soon as the descriptions differ.
        const std::string bytes = Export(options);
        EXPECT_TRUE(losses.empty());
        StartAnew();
        const std::string log = ImportAll(bytes);
        EXPECT_EQ(warnings, 0) << log;
        ASSERT_EQ(Describe(), before) << bytes;
    }
}

TEST_F(GedExportTest, WhatEachDestinationTakes) {
    // The added person has a temple ordinance with a date that isn't a calendar date, which the
    // destinations write differently: General gives "(BIC)" and a place, Temple gives BIC and
    // TEMP.
    Import(rich + std::string("0 @I7@ INDI\n1 BAPL\n2 DATE BIC\n2 TEMP SLAKE\n"));
    // One row for each destination: parts that must be written, parts that must be missing, and
    // the kinds of loss in the order they are reported.
    struct Case {
        GedDestination destination;
        std::vector<const char*> has, lacks;
        std::vector<GedLoss::Kind> lost;
    };
    using enum GedDestination;
    // The same facts take different shapes. Kim's emigration without a date is a bare line for
    // General but gets an empty DATE line for Other. Temple and Archive take no cause of death and
    // only one pair of parents, so both report these two losses; Kim is the one with two pairs.
    for (const Case& c :
         {Case{General,
               {"2 CAUS Fever", "1 EMIG\r\n1 ", "2 DATE (BIC)", "2 PLAC SLAKE", "2 TYPE aka"},
               {"_SCHEMA", "ALIA", "UNKNOWN"},
               {}},
          {Vinekeep, {"4 _LABL Burial", "2 _FREL Natural", "1 _MSTAT Divorced", "1 ALIA Jack"}, {}, {}},
          {Other, {"2 CAUS Fever", "1 EMIG\r\n2 DATE\r\n"}, {"UNKNOWN"}, {}},
          {Temple,
           {"2 DATE BIC\r", "2 TEMP SLAKE"},
           {"CAUS"},
           {GedLoss::DeathCause, GedLoss::FurtherParents}},
          {Archive,
           {"2 PLAC SLAKE"},
           {"CAUS", "2 _MREL Natural"},
           {GedLoss::DeathCause, GedLoss::FurtherParents}}}) {
        GedExportOptions options;
        options.destination = c.destination;
        const std::string text = Export(options);
        for (const char* part : c.has) EXPECT_TRUE(Has(text, part)) << part << text;
        for (const char* part : c.lacks) EXPECT_FALSE(Has(text, part)) << part << text;
        // The lengths must match too, so a kind is reported once however many people it concerns:
        // Jean Paul and Bea both have a cause of death, yet there is one DeathCause.
        EXPECT_TRUE(std::ranges::equal(losses, c.lost, {}, &GedLoss::kind)) << text;
    }
}

TEST_F(GedExportTest, NotesForOldReaders) {
    const RecordNo n = Rec_NewInd(*file, SexMale);
    // The lengths sit at the limit of 74 characters for a line. The 100 letters have no space and
    // are cut into 74 and 26; the 70 letters with " and" make 74, so "more" moves on; 68 letters
    // with " whole" make exactly 74 and stay together.
    const std::string word(100, 'x'), line(70, 'y'), full = std::string(68, 'z') + " whole";
    Note_Set(*file, IndRef(n), ToUtf16(word + "\r\n\r\n" + line + " and more\r\n" + full + "\r\nend"));
    GedExportOptions options;
    options.version_55 = false;
    const std::string first = "1 NOTE " + word.substr(0, 74) + "\r\n2 CONT " + word.substr(74) + "\r\n";
    const std::string second = line + " and\r\n2 CONT more\r\n2 CONT " + full + "\r\n2 CONT end\r\n";
    // For General an empty line of the note stays as a CONT without text.
    EXPECT_TRUE(Has(Export(options), first + "2 CONT\r\n2 CONT " + second)) << Export(options);
    options.destination = GedDestination::Temple;
    // For Temple the empty line is dropped and what follows it starts a NOTE of its own.
    EXPECT_TRUE(Has(Export(options), first + "1 NOTE " + second)) << Export(options);
}

TEST_F(GedExportTest, AsksBeforeAnythingIsLost) {
    // The harmless name comes first, so the loss must point to the person who has the letter and
    // not just to the first one.
    const RecordNo plain = Rec_NewInd(*file, SexMale), polish = Rec_NewInd(*file, SexMale);
    Ind_SetName(*file, plain, IND_NAME, Name_SetText(u"John Smith"));
    Ind_SetName(*file, polish, IND_NAME, Name_SetText(u"Łukasz Nowak"));
    const RecordNo picture = Attch_Create(*file, polish);
    Attch_SetIndOwner(*file, picture, polish);
    Rec_SetAttch(*file, IndRef(polish), AttchFixedPositions + 1, picture);
    damaged = true;  // a picture without its image
    Journal journal(*file);
    journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, u"Ask the archive");
    // The old content shows later whether the refused export has touched its target.
    const std::string out = WriteFile("Иван.ged", "old");
    GedExportOptions options;
    // The Western set has no Ł; in UTF-8 there would be no letter to lose.
    options.charset = GedCharset::Ansi;
    // The comma keeps the losses for the checks below and then returns false, which refuses the
    // export.
    const auto refuse = [&](const std::vector<GedLoss>& lost) { return losses = lost, false; };
    // A refusal ends in error 101, the same that a stopped import raises.
    EXPECT_EQ(ErrorOf([&] { Ged_Export(*file, out, options, refuse); }), 101);
    ASSERT_EQ(losses.size(), 3u);
    EXPECT_EQ(losses[0].letter, u'Ł');
    EXPECT_EQ(losses[0].individual, polish);
    EXPECT_EQ(losses[1].kind, GedLoss::Pictures);
    EXPECT_EQ(losses[2].kind, GedLoss::Journal);
    EXPECT_EQ(File_ReadAll(out), "old");
}

TEST_F(GedExportTest, WhatIsLostOfAFamilyOrInTheHeaderIsAskedToo) {
    const RecordNo wife = Rec_NewInd(*file, SexFemale), marriage = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, wife, marriage, false);
    GedExportOptions options;
    options.charset = GedCharset::Ansi;
    Ged_StoreSubmitter(*file, {.last = u"Łuk"});
    Export(options);
    ASSERT_EQ(losses.size(), 1u);
    EXPECT_EQ(losses[0].letter, u'Ł');
    // The letter stands in the submitter's name, which belongs to nobody in the family, so the
    // individual is 0.
    EXPECT_EQ(losses[0].individual, 0u);
    Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"Āda");
    const RecordNo picture = Attch_Create(*file, wife);
    Attch_SetMrgOwner(*file, picture, marriage);
    Rec_SetAttch(*file, MrgRef(marriage), AttchFixedPositions + 1, picture);
    damaged = true;  // a picture without its image
    Export(options);
    // The submitter's letter is still there, but only one letter is reported, and now it is the
    // one from the marriage.
    ASSERT_EQ(losses.size(), 2u);
    EXPECT_EQ(losses[0].letter, u'Ā');
    // A marriage has no individual of its own, so the loss is laid to its spouse, here the wife as
    // the only one.
    EXPECT_EQ(losses[0].individual, wife);
    EXPECT_EQ(losses[1].kind, GedLoss::Pictures);
    EXPECT_EQ(losses[1].individual, wife);
}

TEST_F(GedExportTest, TheUsersChoicesAreKept) {
    // The character set is left out, since it isn't kept with the other choices; its return to
    // UTF-8 is checked apart.
    const auto all = [](const GedExportOptions& o) {
        return std::tuple(o.destination, o.version_55, o.indent, o.abbreviate);
    };
    const GedExportOptions choices[] = {{.destination = GedDestination::Archive},
                                        {.destination = GedDestination::Temple, .version_55 = false},
                                        {.indent = true},
                                        {.charset = GedCharset::Ansel, .abbreviate = false}};
    // Each choice is stored over the one before, so a default must be stored as well: after Temple
    // with version_55 off, the next choice has to bring it back on.
    for (const GedExportOptions& chosen : choices) {
        Ged_StoreExportOptions(*file, chosen);
        EXPECT_EQ(all(Ged_LoadExportOptions(*file)), all(chosen)) << &chosen - choices;
        EXPECT_EQ(Ged_LoadExportOptions(*file).charset, GedCharset::Utf8);
    }
}

TEST_F(GedExportTest, ANoteThatCantBeReadStopsNobodysExport) {
    for (const std::u16string name : {u"Anna Berg", u"Bert Berg"}) {
        const RecordNo n = Rec_NewInd(*file, SexMale);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        Note_Set(*file, IndRef(n), u"The note of " + name);
    }
    const RecordNo note = Rec_GetAttch(*file, IndRef(Person(u"Anna Berg")), AttchNotePosition);
    // Only the stream with the text goes. The note's record stays, so the export still expects a
    // text and fails when it reads it.
    file->storage->DestroyElement(ObjStore_StreamName(Attch_GetObj(*file, note)));
    damaged = true;
    std::u16string told;
    // The message is caught here and answered with OK, so that its words can be checked.
    Message_SetWindow([&](const std::u16string& text, int, const std::u16string&) {
        told = text;
        return AnswerOk;
    });
    const std::string text = Export();
    // "[...]" stands in for the lost text, and Bert's note proves that the export went on after
    // Anna.
    EXPECT_TRUE(Has(text, "[...]") && Has(text, "The note of Bert Berg")) << text;
    EXPECT_NE(told.find(u"Anna Berg"), told.npos) << ToUtf8(told);
}

TEST_F(GedExportTest, OnlyMarkedPeopleWithTheirFamilies) {
    Import(rich);
    // Anna and Eva are marked, Jean Paul is not. Their family is written without a husband, @F2@
    // has no marked member, and the sources are missing because only he cites them.
    for (const RecordNo n : {2u, 3u}) Ind_SetFlag(*file, n, IND_TEMP_1, true);
    GedExportOptions options;
    options.mark = IND_TEMP_1;
    const std::string text = Export(options);
    EXPECT_TRUE(Has(text, "1 WIFE @I02@")) << text;
    for (const char* part : {"de la Crôix/, Jr.", "HUSB", "@F2@", "@ SOUR"})
        EXPECT_FALSE(Has(text, part)) << part;
}

TEST_F(GedExportTest, EveryFactCitesTheOrigin) {
    Import("0 @I1@ INDI\n1 NAME Ann /Lee/\n1 BIRT\n2 DATE 1850\n");
    GedExportOptions options;
    // The two tildes part the description into separate fields of the source; the medium
    // Electronic is added to it.
    options.origin = Ged_SourceOfDescription(u"Volume 3~~Printed 1998");
    const std::string text = Export(options);
    StartAnew();
    ImportAll(text);
    for (const FIELDCODE code : {IND_NAME, IND_DATE_0}) {
        // ASSERT is needed because the next line takes the first citation without asking whether
        // there is one.
        ASSERT_EQ(Cite_Count(*file, IndRef(1), code), 1);
        const MasterSource source = Cite_ReadSource(*file, Cite_Read(*file, IndRef(1), code)[0].source);
        EXPECT_EQ(source.title + source.author + source.publication + source.medium,
                  u"Volume 3Printed 1998Electronic");
    }
}

TEST_F(GedExportTest, AnUploadNamesItsSender) {
    Rec_NewInd(*file, SexMale);
    const UserInfo user{u"Ann", u"May",     u"Lee", u"1 Main St", u"Flat 2", u"New Salem",
                        u"IL",  u"62701-1", u"USA", u"555",       {}};
    Ged_StoreSubmitter(*file, user);
    std::string where, text;
    // The file lives only during the call, so its text is read inside the function that receives
    // the path.
    EXPECT_TRUE(Ged_ExportAndUpload(*file, FIELDCODE_NONE,
                                    [&](const std::string& sent) { text = *File_ReadAll(where = sent); }));
    EXPECT_FALSE(File_Exists(where));
    // The path is noted before the error is raised, so that the check below can tell that a failed
    // upload removes its file too.
    EXPECT_FALSE(Ged_ExportAndUpload(*file, FIELDCODE_NONE,
                                     [&](const std::string& sent) { where = sent, ErrorLongJmp(130); }));
    EXPECT_FALSE(File_Exists(where));

    // The marked person is female and the unmarked one male, so the SEX lines tell who was
    // written.
    Ind_SetFlag(*file, Rec_NewInd(*file, SexFemale), IND_TEMP_1, true);
    // The path of the failed upload is free again and serves as the target here.
    Ged_ExportToPath(*file, where, IND_TEMP_1, GedDestination::Archive, false);
    const std::string marked = *File_ReadAll(where);
    EXPECT_TRUE(Has(marked, "1 DEST ARCHIVE") && Has(marked, "1 SEX F")) << marked;
    EXPECT_FALSE(Has(marked, "SUBM") || Has(marked, "1 SEX M")) << marked;

    StartAnew();
    GedImportOptions batch;
    batch.batch = true;
    ImportAll(text, batch);
    UserInfo read = UserInfo_Load(*file);
    // The export adds the date itself, so it is only checked for being there and then taken out;
    // the rest must equal the user, who has none.
    EXPECT_FALSE(std::exchange(read.date, {}).empty());
    EXPECT_TRUE(read == user) << text;
}

}  // namespace
