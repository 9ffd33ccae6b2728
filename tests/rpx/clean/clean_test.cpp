#include <regex>

#include "../batch_test.h"
#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "rpx/clean/bogon_report.h"
#include "rpx/clean/estimates.h"
#include "rpx/clean/standards.h"
#include "rpx/clean/trigger_report.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "support/kept_text.h"

namespace {

struct Cleaning : BatchTest {
    std::string Report() { return report.Flush(), Get(report.path()); }
    DateValue Born(RecordNo n) const { return Ind_GetFactDate(file, n, IND_DATE_0); }
    MarkSet Strip() {
        const MarkSet living = Estimate_FindLiving(Estimate_Open(), file);
        Estimate_StripLiving(file, living);
        return living;
    }
    DateValue Died(RecordNo n) const { return Ind_GetFactDate(file, n, IND_DATE_1); }

    const std::unique_ptr<FamilyFile> open = Db_Create(home + "tree.vkw");
    FamilyFile& file = *open;
    RpxAppendFile report{home + "report", RPX_BOGON_WRITE};
    const BogonRules rules;
    const int now = DateGetYear(DateSystem());
};

TEST_F(Cleaning, WhatIsBogus) {
    EXPECT_EQ(rules.FindWords(u"Shit, what a Blow  job"), "blow job, shit");
    EXPECT_EQ(rules.FindWords(u"Dick Hooker of Scunthorpe, a bastard"), "");
    EXPECT_EQ(rules.CheckName(u"Zeus", 1900), BogonFinding::None);
    EXPECT_EQ(rules.CheckName(u"Zeus", 0), BogonFinding::Mythical);
    EXPECT_EQ(rules.CheckName(u"Bambi", 1900), BogonFinding::Fictional);
    EXPECT_EQ(rules.CheckName(u"Bambi Smith", 1900), BogonFinding::None);
    const RecordNo father = AddPerson(file, u"A Berg", SexMale, 1900),
                   mother = AddPerson(file, u"B Berg", SexFemale, 1900);
    AddFamily(file, father, mother, {AddPerson(file, u"C Berg", SexMale, 1913)});
    EXPECT_TRUE(rules.IsTooYoungParent(file, father));
    EXPECT_FALSE(rules.IsTooYoungParent(file, mother));
}

TEST_F(Cleaning, TheLastLimitThatIsReachedIsTheVerdict) {
    const auto verdict = [&](BogonLimits limits) {
        return Bogon_CheckTree(rules, file, 5, nullptr, limits, report).code;
    };
    const RecordNo n = AddPerson(file, u"John Smith");
    EXPECT_EQ(verdict({}), 0);
    Ind_SetFactLine(file, n, IND_LINE_0, u"Shit\tCreek", 1);
    EXPECT_EQ(verdict({}), RPX_TREE_BOGON_TRIGGER);
    EXPECT_HAS(Report(), "Bogon\tJohn Smith, IND_DATE_0: bad words: shit\r\n");
    AddPerson(file, u"Bambi");
    AddPerson(file, u"Grey Mare");
    EXPECT_EQ(verdict({}), RPX_TREE_BOGON_ANIMAL);
    EXPECT_EQ(verdict({.animals = 2}), RPX_TREE_BOGON_FICTIONAL);
    AddFamily(file, AddPerson(file, u"Max Moe", SexMale, 1850), 0,
              {AddPerson(file, u"Tim Moe", SexMale, 1860)});
    EXPECT_EQ(verdict({.names = 9, .animals = 9}), RPX_TREE_BOGON_ANIMAL) << "people don't breed so early";
    EXPECT_EQ(verdict({.names = 9, .animals = 9, .young_parents = 2}), RPX_TREE_BOGON_TRIGGER);
    EXPECT_HAS(Report(), "\"Max Moe\" was too young at the birth of a child");
}

TEST_F(Cleaning, TriggerLinesKeepTheirColumns) {
    const RecordNo n = AddPerson(file, u"John Smith");
    Note_Set(file, IndRef(n), std::u16string(199, u'a') + u"\tshit\r\n" + std::u16string(100, u'b'));
    Note_Set(file, MrgRef(Mrg_New(file, 0)), u"shit and fuck");
    Cite_NewSourceWithFields(file, {.title = u"Book", .author = u"A slut"});
    DBPrefsSetLabelSlot(file, 15, u"Whore");
    Trigger_CheckTree(rules, file, 5, report);
    EXPECT_HAS(Report(), "shit\tJohn Smith\tIND_ATTCHS\t" + std::string(63, 'A') + " SHIT  " +
                             std::string(57, 'B') + "\tTRIGGERTEXTEND\r\n");
    for (const char* part : {"fuck, shit\tMrg Number ", "\tCANNOT RETRIEVE SUBSTRING, SEE NOTES.\t",
                             "00000005\tslut\tMASTER_SRC\t\tBook, SRC_AUTHOR", "LABELPREFS_WIFE"})
        EXPECT_HAS(Report(), part);
}

// A word in every place where a family file has room for a text: both reports tell where.
TEST_F(Cleaning, NoTextIsPassedOver) {
    int count = 0;
    const auto word = [&] { return u"Shit " + ToUtf16(std::to_string(++count)); };
    const auto fill = [&](RecordRef record, std::initializer_list<FIELDCODE> facts, const char16_t* own) {
        std::vector<FIELDCODE> fields = facts;
        fields.push_back(record.marriage ? Field_MrgFactByName(file, own) : Field_IndFactByName(file, own));
        for (const FIELDCODE fact : fields) {
            Fact_SetLineText(file, record, fact, 0, word());
            Cite_Add(file, record, fact,
                     {Cite_NewSourceWithFields(file, {.title = u"Book"}), word(), word()});
        }
        Note_Set(file, record, word());
        const RecordNo picture = Attch_Create(file, 0);
        (record.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(file, picture, record.number);
        for (const FIELDCODE text : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
            Attch_SetText(file, picture, text, word());
        Rec_SetAttch(file, record, AttchFixedPositions + 1, picture);
    };
    const RecordNo n = AddPerson(file, u"John \\Shit\\");
    Ind_SetName(file, n, IND_AKA, Name_SetText(word()));
    Ind_SetTitle(file, n, word());
    Ind_SetRefNum(file, n, word());
    for (const FIELDCODE field : {IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY,
                                  IND_PHONE, IND_MEDICAL, IND_DEATH_CAUSE})
        Ind_SetFactLine(file, n, field, word());
    for (const FIELDCODE field : {IND_NAME, IND_MEDICAL, IND_DEATH_CAUSE})
        Cite_Add(file, IndRef(n), field,
                 {Cite_NewSourceWithFields(file, {.title = u"Book"}), word(), word()});
    fill(IndRef(n), {IND_DATE_0, IND_DATE_1, IND_DATE_2, IND_DATE_14}, u"Shit job");
    const RecordNo family = AddFamily(file, n, AddPerson(file, u"Ann Berg", SexFemale));
    Mrg_SetRefNum(file, family, word());
    fill(MrgRef(family), {MRG_DATE_0, MRG_DATE_1, MRG_DATE_2}, u"Shit wedding");
    Cite_NewSourceWithFields(file, {word(), word(), word(), word(), word(), word(), word(), word()});
    for (int slot = 0; slot < PrefLabelCount; ++slot) DBPrefsSetLabelSlot(file, slot, word());
    for (int title = 0; title < 5; ++title) DBPrefsSetTitleText(file, title, word());

    const RpxSubmitData sender{.last = "Shit"};
    Bogon_CheckTree(rules, file, 5, &sender, {}, report);
    report.Append("\r\n");
    Trigger_CheckTree(rules, file, 5, report);
    ExpectAsKept("batch_bad_words", std::regex_replace(Report(), std::regex("\r"), ""));
}

TEST_F(Cleaning, PartsOfNamesMoveOnlyWhereThereIsRoom) {
    const RecordNo doctor = AddPerson(file, u"Dr. JOHN (Jack) smith"),
                   full = AddPerson(file, u"Rev. Jim Smith"), tidy = AddPerson(file, u"Ann Smith");
    Ind_SetTitle(file, full, u"Chancellor of the Duchy");
    RpxAppendFile findings(home + "findings", RPX_BOGON_WRITE);
    RpxStandards standards(file, 5, findings, report);
    for (const RecordNo n : {doctor, full, tidy}) standards.CheckIndividual(n);
    findings.Flush();
    EXPECT_EQ(Ind_GetName(file, doctor).text + u"|" + Ind_GetTitle(file, doctor) + u"|" +
                  Ind_GetName(file, doctor, IND_AKA).text,
              u"John Smith|Dr.|Jack");
    EXPECT_TRUE(Ind_GetName(file, full).text.starts_with(u"Rev"));
    EXPECT_HAS(Get(findings.path()), "doesn't fit");
    EXPECT_EQ(standards.FindingCount(), 1u);
    EXPECT_HAS(Report(), "\tJohn Smith\tJohn\t\tSmith\t\tJack\tDr.\r\n");
    EXPECT_FALSE(Has(Report(), "Ann"));
}

TEST_F(Cleaning, NamesThatAreRightStay) {
    const std::pair<const char16_t*, const char16_t*> names[] = {
        {u"Ludwig van Beethoven", u"Ludwig van Beethoven"},
        {u"Anna de \\Brooks\\", u"Anna de \\Brooks\\"},
        {u"Earl Smith", u"Earl Smith"},
        {u"Marquis Brooks II", u"Marquis Brooks II"},
        {u"Capt.Jacob C. Parent", u"Capt. Jacob C. Parent"},
        {u"J.Robert SMITH", u"J. Robert Smith"},
        {u"\\尤\\ 氏", u"\\尤\\ 氏"},
        {u"JOHN (JACK) SMITH", u"John Smith"},
        {u"Christian, I \\Moreno\\", u"Christian I \\Moreno\\"},
        {u"CHRISTIAN I Moreno", u"Christian I Moreno"},
        {u"Christian Moreno I", u"Christian Moreno I"},
        {u"J V Smith", u"J. V. Smith"},
        {u"Robert \\Smith\\ MD", u"Robert \\Smith\\ MD"},
        {u"Mary \\[--?--]\\", u"Mary \\[--?--]\\"},
        {u"Sir John Smith", u"John Smith"},
        {u"Thomas Sr. James", u"Thomas James Sr."},
        {u"Thomas James SR", u"Thomas James Sr"},
        {u"Ann Marie \\Berg\\ iii", u"Ann Marie \\Berg\\ III"},
        {u"Thomas V. \\James\\", u"Thomas V. \\James\\"},
        {u"George Whitfield (1908)", u"George \\Whitfield\\ (1908)"},
        {u"Mary Ann (?)", u"Mary Ann (?)"},
        {u"Mary Ann \\(Smith)\\", u"Mary Ann \\Smith\\"}};
    std::vector<RecordNo> people;
    for (const auto& [typed, expected] : names) people.push_back(AddPerson(file, typed));
    RpxStandards standards(file, 5, report, report);
    for (std::size_t i = 0; i < people.size(); ++i) {
        standards.CheckIndividual(people[i]);
        EXPECT_EQ(ToUtf8(Ind_GetName(file, people[i]).text), ToUtf8(names[i].second));
    }
}

TEST_F(Cleaning, DatesThatCantBeAreCleared) {
    const RecordNo slip = AddPerson(file, u"A Berg", SexMale, 950),
                   future = AddPerson(file, u"B Berg", SexMale, now + 1),
                   baby = AddPerson(file, u"C Berg", SexMale, now),
                   old = AddPerson(file, u"D Berg", SexMale, 1200);
    const auto standardize = [&] {
        RpxStandards standards(file, 5, report, report);
        for (const RecordNo n : {slip, future, baby}) standards.CheckIndividual(n);
    };
    standardize();
    EXPECT_NE(Born(slip), DateEmpty) << "the tree goes back that far";
    EXPECT_EQ(Born(future), DateEmpty);
    EXPECT_NE(Born(baby), DateEmpty);
    Ind_SetFactDate(file, old, IND_DATE_0, DateEmpty);
    standardize();
    EXPECT_EQ(Born(slip), DateEmpty);
}

TEST_F(Cleaning, WeddingsOfTheFutureAreClearedAndFactsKeepTheirNames) {
    const RecordNo family =
                       AddFamily(file, AddPerson(file, u"A Berg"), AddPerson(file, u"B Berg", SexFemale)),
                   other = AddFamily(file, AddPerson(file, u"C Berg"), AddPerson(file, u"D Berg", SexFemale));
    Mrg_SetFactDate(file, family, MRG_DATE_0, DateSet(now + 1, 0, 0, DatePlain));
    Mrg_SetFactDate(file, other, MRG_DATE_0, DateSet(1850, 0, 0, DatePlain));
    DBPrefsSetLabelSlot(file, 3, u"Guild");
    DBPrefsSetTitleText(file, 0, u"Squire");
    DBPrefsSetCutoffYear(file, 1700);
    RpxStandards standards(file, 5, report, report);
    for (const RecordNo marriage : {family, other}) standards.CheckMarriage(marriage);
    EXPECT_EQ(Mrg_GetFactDate(file, family, MRG_DATE_0), DateEmpty);
    EXPECT_EQ(DateGetYear(Mrg_GetFactDate(file, other, MRG_DATE_0)), 1850);
    EXPECT_EQ(DBPrefsGetLabelSlot(file, 3), u"Guild");
    EXPECT_NE(DBPrefsGetTitleText(&file, 0), u"Squire");
    EXPECT_EQ(DBPrefsGetCutoffYear(&file), 1700);
}

TEST_F(Cleaning, EstimatesAndWhoIsLiving) {
    const LifeEstimator estimator = Estimate_Open();
    const DateValue stillborn = DateSet(0, 19, 0, DatePlain);
    const RecordNo father = AddPerson(file, u"Old Father"),
                   mother = AddPerson(file, u"Old Mother", SexFemale),
                   infant = AddPerson(file, u"Old Infant");
    const RecordNo wedding =
        AddFamily(file, father, mother, {AddPerson(file, u"Old Child", SexMale, 1800), infant});
    Ind_SetFactDate(file, father, IND_DATE_1, DateSet(1801, 0, 0, DatePlain));
    Ind_SetFactDate(file, infant, IND_DATE_1, stillborn);
    // The child comes first: its date must still be there when the parents are judged.
    const RecordNo hidden = AddPerson(file, u"Old Secret", SexMale, 1800),
                   parent = AddPerson(file, u"Old Parent");
    AddFamily(file, parent, AddPerson(file, u"Old Wife", SexFemale), {hidden});
    Ind_SetFactDate(file, hidden, IND_DATE_1, DateSet(0, 63, 0, DatePlain));
    const RecordNo young = AddPerson(file, u"New Born", SexMale, now - 30),
                   undated = AddPerson(file, u"No Dates"), buried = AddPerson(file, u"No Dates Either");
    Ind_SetFactLine(file, buried, IND_LINE_1, u"Boston");

    const RecordNo marked = AddPerson(file, u"New Dead", SexMale, now - 40);
    Ind_SetFactDate(file, marked, IND_DATE_1, DateFromString(nullptr, u"Deceased").date);

    // One date is enough for a guess, whichever it is; without any there is none.
    const RecordNo died = AddPerson(file, u"Only Death");
    Ind_SetFactDate(file, died, IND_DATE_1, DateSet(1820, 0, 0, DatePlain));

    const MarkSet living = Estimate_FindLiving(estimator, file);
    Estimate_Dates(estimator, file);
    EXPECT_TRUE(DateIsCMV(Born(died)));
    EXPECT_EQ(Born(undated), DateEmpty);
    EXPECT_TRUE(DateIsCMV(Born(father)) && DateIsCMV(Died(mother)) && DateIsCMV(Died(infant)));
    EXPECT_EQ(Born(infant), stillborn);
    const int married_by = DateGetYear(DateGetLastYear(Mrg_GetFactDate(file, wedding, MRG_DATE_0)));
    EXPECT_TRUE(married_by > 1780 && married_by <= 1801) << married_by;

    Estimate_StripLiving(file, living);
    EXPECT_EQ(living.Count(), 3u);
    EXPECT_FALSE(DateIsPrivate(Born(marked)));
    for (const RecordNo n : {hidden, young, undated})
        EXPECT_TRUE(living.Has(n) && DateIsPrivate(Born(n)) && Died(n) == DateEmpty);
    EXPECT_TRUE(DateIsDead(Died(buried)));
}

TEST_F(Cleaning, OddDatesAndPlacesProveNoDeath) {
    const RecordNo mistyped = AddPerson(file, u"Typo Berg", SexFemale, now - 140),
                   ranged = AddPerson(file, u"Range Berg"), placed = AddPerson(file, u"Place Berg"),
                   dead = AddPerson(file, u"Dead Berg", SexMale, now - 30);
    AddFamily(file, placed, mistyped, {AddPerson(file, u"Kid Berg", SexMale, now - 10)});
    AddFamily(file, AddPerson(file, u"Old Berg", SexMale, 1800), AddPerson(file, u"Wife Berg"), {ranged});
    Ind_SetFactDate(file, ranged, IND_DATE_0, DateFromString(nullptr, u"between 1980 and 1990").date);
    Ind_SetFactLine(file, placed, IND_LINE_1, u"(Still living)");
    Ind_SetFactLine(file, dead, IND_LINE_1, u"Livingston");
    const MarkSet living = Strip();
    for (const RecordNo n : {mistyped, ranged, placed}) EXPECT_TRUE(living.Has(n)) << n;
    EXPECT_FALSE(living.Has(dead));
}

TEST_F(Cleaning, OtherFactsTellOfLifeToo) {
    const auto with = [&](const char16_t* fact, int year, int born = 0) {
        const RecordNo n = AddPerson(file, u"Ann Berg", SexFemale, born);
        // Among relatives so old that their dates alone would make her long dead.
        AddFamily(file, AddPerson(file, u"Old Berg", SexMale, 1700), AddPerson(file, u"Wife Berg"), {n});
        Ind_SetFactDate(file, n, Field_IndFactByName(file, fact), DateSet(year, 0, 0, DatePlain));
        return n;
    };
    const RecordNo christened = with(u"Christening", now - 80), parent = AddPerson(file, u"Jim Berg"),
                   resident = with(u"Residence", now - 40), ordained = with(u"LDS Endowment", now - 20),
                   buried = with(u"Burial", now - 20), worked = with(u"Occupation", now - 80),
                   aged = AddPerson(file, u"Aunt Berg", SexFemale, now - 98),
                   seen = AddPerson(file, u"Cousin Berg", SexMale, now - 70),
                   alone = AddPerson(file, u"Parish Entry"),
                   // The year of birth must be a slip, or somebody remembers him.
        mistyped = with(u"Residence", now - 30, 1750), remembered = with(u"Memorial", now - 30, 1750),
                   imported = with(u"Imported", now - 20);
    AddFamily(file, parent, AddPerson(file, u"Joan Berg", SexFemale, 1700), {with(u"Christening", now - 30)});
    Ind_SetFactDate(file, alone, Field_IndFactByName(file, u"Christening"), DateSet(1750, 0, 0, DatePlain));
    Ind_SetFactDate(file, seen, IND_DATE_1, DateSet(now - 15, 0, 0, DateAfter));
    Ind_SetTitle(file, christened, u"Dr.");
    Ind_SetName(file, christened, IND_AKA, Name_SetText(u"Ann Formerly"));

    const MarkSet living = Strip();
    for (const RecordNo n : {christened, parent, resident, worked, aged, seen, mistyped})
        EXPECT_TRUE(living.Has(n)) << n;
    for (const RecordNo n : {ordained, buried, alone, remembered, imported}) EXPECT_FALSE(living.Has(n)) << n;
    EXPECT_EQ(Ind_GetName(file, christened).text + Ind_GetTitle(file, christened) +
                  Ind_GetName(file, christened, IND_AKA).text,
              u"Ann Berg");
}

TEST_F(Cleaning, NothingTellsWhichOfTheLivingWasAdopted) {
    const RecordNo child = AddPerson(file, u"Liv Berg", SexFemale, now - 30),
                   mother = AddPerson(file, u"Kari Moe", SexFemale, now - 50),
                   father = AddPerson(file, u"Ole Berg", SexMale, now - 55);
    AddFamily(file, father, AddPerson(file, u"Eva Berg", SexFemale, now - 55), {child});
    Rec_AddChild(file, child, {AddFamily(file, 0, mother)});
    Strip();
    EXPECT_EQ(Rec_GetParentsCount(file, child), 1);
    EXPECT_EQ(Rec_GetHusband(file, Rec_GetParents(file, child, 1)), father);
    EXPECT_EQ(Rec_GetMarriageCount(file, mother), 0);
}

TEST_F(Cleaning, AFamilyOfLivingChildrenAloneIsPrivate) {
    const RecordNo family = AddFamily(
        file, 0, 0, {AddPerson(file, u"Ann Berg", SexFemale, now - 30), AddPerson(file, u"Bo Berg")});
    Mrg_SetFactLine(file, family, MRG_LINE_0, u"Boston");
    Strip();
    EXPECT_EQ(Mrg_GetKind(file, family), 7);
    EXPECT_EQ(Mrg_GetFactLine(file, family, MRG_LINE_0), 0u);
}

}  // namespace
