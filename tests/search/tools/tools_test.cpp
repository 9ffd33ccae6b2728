#include "model/journal/journal.h"
#include "model/kept_family.h"
#include "model/people/death_text.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "search/location/locdb.h"
#include "search/names/search_keys.h"
#include "search/search_test.h"
#include "search/tools/privatize.h"
#include "search/tools/relationship.h"
#include "search/tools/typed_texts.h"
#include "storage/books/books.h"
#include "storage/objects/object_store.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"

namespace {

TEST(SoundexCalculator, BeginsAtTheFirstLetter) {
    for (const auto& [typed, code] : {std::pair{u" 1 ashcraft", u"A226"},
                                      {u"Dvořák", u"D162"},
                                      {u"Édouard", u"E363"},
                                      {u"Łukasiewicz", u"L222"},
                                      {u"Ørsted", u"O623"},
                                      {u"Voß", u"V200"},
                                      {u"", u"    "}})
        EXPECT_EQ(Soundex_OfTypedName(typed), code);
}

using Relationships = SearchTest;

TEST_F(Relationships, CousinsInLawsAndStrangers) {
    const RecordNo ole = Person(u"Ole Berg"), per = Person(u"Per Berg"),
                   kari = Person(u"Kari Berg", SexFemale), nils = Person(u"Nils Berg"),
                   anna = Person(u"Anna Dahl", SexFemale), wife = Person(u"Liv Moe", SexFemale),
                   stranger = Person(u"Tom Cole");
    Family(ole, 0, {per, kari});
    Family(per, wife, {nils});
    Family(0, kari, {anna});
    const RelationshipTexts cousins = RelCalc_Compute(*file, nils, anna);
    EXPECT_EQ(ToUtf8(cousins.sentence + cousins.degrees),
              "Nils Berg is the first cousin of Anna Dahl.Civil: IV   Canon: 2");
    EXPECT_EQ(cousins.common, ole);
    EXPECT_EQ(Cache_GetMarkCount(*file), 0u);
    EXPECT_EQ(RelCalc_Compute(*file, nils, per).common, 0u);
    EXPECT_TRUE(RelCalc_Compute(*file, wife, kari).degrees.empty());
    EXPECT_NE(RelCalc_Compute(*file, stranger, ole).sentence.find(u"not related"), std::u16string::npos);
    Family(0, wife, {stranger});
    EXPECT_EQ(ToUtf8(RelCalc_Compute(*file, stranger, nils).sentence),
              "Tom Cole is the half-brother of Nils Berg.");
    Family(per, 0, {anna});
    EXPECT_EQ(ToUtf8(RelCalc_Compute(*file, anna, stranger).sentence),
              "Anna Dahl is the stepsister of Tom Cole.");
}

TEST_F(Relationships, TheSecondPersonIsSomebodyNear) {
    const RecordNo widower = Person(u"A"), young = Person(u"B", SexMale, u"1860"),
                   old = Person(u"C", SexMale, u"1850"), alone = Person(u"D");
    const RecordNo marriage = Family(widower, 0, {young, old});
    EXPECT_EQ(RelCalc_SecondPerson(*file, widower, marriage), old);
    EXPECT_EQ(RelCalc_SecondPerson(*file, young, 0), widower);
    EXPECT_EQ(RelCalc_SecondPerson(*file, alone, 0), alone);
    const RecordNo orphan = Person(u"E");
    Family(0, 0, {alone, orphan});
    EXPECT_EQ(RelCalc_SecondPerson(*file, alone, 0), orphan);
}

using PlacesOfDeath = SearchTest;

// Nobody lives on because he died in Live Oak, Florida.
TEST_F(PlacesOfDeath, NoneReadsLikeNewsOfTheLiving) {
    const LocDb& places = LocDb::Instance();
    const LifeEstimator estimator = Est_LoadTables();
    const RecordNo jo = Person(u"Jo Berg", SexMale, u"1980");
    std::string read_so;
    int count = 0;
    for (LocNode node = 1; places.GetNodeKind(node) > LocNone; ++node, ++count) {
        const std::u16string place = places.FormatPlace(node, LocName::Whole);
        if (Life_DeniesDeath(place)) read_so += ToUtf8(place) + "\n";
    }
    EXPECT_GT(count, 200'000);
    EXPECT_EQ(read_so, "");
    for (const char16_t* place : {u"Live Oak", u"Never", u"None"}) {
        Ind_SetFactDate(*file, jo, IND_DATE_1, Date(u"4 Jun 1990"));
        Ind_SetFactLine(*file, jo, IND_LINE_1, place);
        EXPECT_FALSE(Privatize_MayBeLiving(estimator, *file, jo, DateSystem()))
            << ToUtf8(std::u16string(place));
    }
}

struct Privacy : KeptFamily<SearchTest> {
    // A picture in somebody's scrapbook, and the same on a chart.
    void OnChart(RecordNo individual, std::u16string_view content) {
        const RecordNo picture = Picture(individual, content);
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
        std::unique_ptr<CompoundStorage> storage;
        std::unique_ptr<CompoundStream> stream;
        file->storage->CreateStorage(ObjStore_StreamName(id), true, storage);
        storage->CreateStream(u"image", true, stream);
        std::size_t done = 0;
        stream->WriteAt(0, content.data(), 2 * content.size(), done);
        Attch_SetType(*file, picture, AttchOle);
        Attch_SetObj(*file, picture, id);
        const RecordNo placed = Attch_Duplicate(*file, picture, 0);
        Attch_SetFlag(*file, placed, ATTCH_STYLE_OWNER, true);
        std::vector<PlacedPicture> pictures = BoxDelta_LoadPictures(*file, Chart());
        pictures.push_back({placed, static_cast<std::uint32_t>(pictures.size() + 1)});
        BoxDelta_StorePictures(*file, Chart(), pictures);
    }
    RecordNo Chart() const { return Style_GetPermanent(*file, PermAncestorTree); }
};

TEST_F(Privacy, WhoMayBeLiving) {
    // What is known of somebody: a fact's name, "birth", "death" or that of a relative's birth or death, then
    // a date or a place.
    struct Known {
        std::u16string_view fact, date, place = {};
    };
    const struct {
        bool may_live;
        std::vector<Known> known;
    } cases[] = {
        {true, {}},
        {true, {{u"birth", u"1980"}}},
        {true, {{u"birth", u"1910"}}},
        {false, {{u"birth", u"1905"}}},
        {true, {{u"birth", u"before 1950"}}},
        {false, {{u"birth", u"before 1800"}}},
        {true, {{u"birth", u"between 1890 and 1930"}}},
        {false, {{u"birth", u"between 1800 and 1850"}}},
        {true, {{u"birth", u"after 1895"}}},  // in the 1920s, perhaps
        {false, {{u"birth", u"after 1800"}}},
        {true, {{u"birth", u"12 May"}}},
        {true, {{u"birth", u"2050"}}},  // a slip of the finger
        {false, {{u"birth", u"stillborn"}}},
        {true, {{u"birth", u"private"}, {u"father born", u"1800"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"2019"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"before 2010"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"about 2010"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"12 May"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"dead"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"infant"}}},
        {false, {{u"birth", u"1980"}, {u"death", u"child"}}},
        {true, {{u"birth", u"1980"}, {u"death", u"unknown"}}},
        {true, {{u"birth", u"1800"}, {u"death", u"private"}}},
        {true, {{u"birth", u"1980"}, {u"death", u"2050"}}},
        // Last heard of.
        {true, {{u"birth", u"1950"}, {u"death", u"after 2010"}}},
        {false, {{u"birth", u"1850"}, {u"death", u"after 1910"}}},
        {false, {{u"birth", u"1890"}, {u"death", u"after 1985"}}},  // he isn't 130
        {false, {{u"birth", u"1980"}, {u"death", u"", u"Voss"}}},
        {true, {{u"birth", u"1980"}, {u"death", u"", u"Still living"}}},
        {false, {{u"birth", u"1980"}, {u"Burial", u"", u"Voss"}}},
        {true, {{u"birth", u"1980"}, {u"Burial", u"", u"Still living"}}},
        {false, {{u"birth", u"1980"}, {u"Burial", u"after 2010"}}},
        {true, {{u"birth", u"1980"}, {u"Burial", u"2050"}}},
        {false, {{u"birth", u"1980"}, {u"Cremation", u"2015"}}},
        {false, {{u"birth", u"1980"}, {u"Cremation", u"", u"Voss"}}},
        {false, {{u"birth", u"1980"}, {u"Probate", u"2015"}}},
        {true, {{u"birth", u"1980"}, {u"LDS Baptism", u"1990"}}},
        {false, {{u"birth", u"1780"}, {u"LDS Baptism", u"1990"}}},
        {false, {{u"Christening", u"1750"}}},
        {true, {{u"Christening", u"1940"}}},
        {true, {{u"Christening", u"after 1895"}}},
        {true, {{u"Occupation", u"1990"}, {u"father born", u"1800"}}},
        {false, {{u"birth", u"1890"}, {u"Occupation", u"1975"}}},
        {true, {{u"birth", u"1890"}, {u"Occupation", u"1995"}}},  // born in 1980, it seems
        {true, {{u"birth", u"1890"}, {u"child born", u"1985"}}},
        {true, {{u"birth", u"1898"}, {u"child born", u"1975"}}},  // a father of 77, or a slip
        {true, {{u"birth", u"1885"}, {u"father born", u"1955"}}},
        {false, {{u"birth", u"1850"}, {u"father born", u"before 1950"}}},
        {true, {{u"birth", u"1885"}, {u"wife born", u"1987"}}},
        {true, {{u"birth", u"1860"}, {u"wife born", u"1920"}}},  // too young for him
        {true, {{u"birth", u"1890"}, {u"married", u"1985"}}},
        {true, {{u"birth", u"1885"}, {u"Christening", u"1985"}}},
        {true, {{u"birth", u"1885"}, {u"brother born", u"1983"}}},
        {true, {{u"birth", u"1885"}, {u"parents married", u"1980"}}},
        {true, {{u"birth", u"985"}, {u"brother born", u"1987"}}},
        {false, {{u"birth", u"1885"}, {u"parents married", u"1880"}}},
        // Here the brother's is the slip.
        {false,
         {{u"birth", u"1885"},
          {u"father born", u"1850"},
          {u"parents married", u"1880"},
          {u"brother born", u"1983"}}},
        // What those without a year pass on.
        {true, {{u"birth", u"1860"}, {u"grandchild born", u"2010"}}},
        {false, {{u"birth", u"1860"}, {u"grandchild born", u"1920"}}},
        {true, {{u"birth", u"1885"}, {u"grandfather born", u"1925"}}},
        {true, {{u"birth", u"1885"}, {u"nephew born", u"2012"}}},
        {false, {{u"birth", u"1850"}, {u"child born", u"1985"}, {u"child died", u"1950"}}},
        // Days that programs fill in
        {true, {{u"death", u"1 Jan 1900"}, {u"child born", u"1985"}}},
        {true, {{u"child born", u"1985"}, {u"child died", u"1 Jan 1900"}}},
        {true, {{u"birth", u"12 Mar 1960"}, {u"death", u"12 Mar 1960"}, {u"married", u"1984"}}},
        {false, {{u"birth", u"12 Mar 1960"}, {u"death", u"12 Mar 1960"}}},
        {false, {{u"birth", u"1985"}, {u"death", u"3 Mar 1919"}}},
        {true, {{u"birth", u"1898"}, {u"married", u"1975"}}},
        {true, {{u"married", u"1975"}, {u"wife born", u"1853"}, {u"child born", u"1876"}}},
        // One slip of the finger or one child in the wrong family makes nobody dead: neither himself...
        {true, {{u"birth", u"1839"}, {u"married", u"1963"}, {u"child born", u"1965"}}},
        {true, {{u"birth", u"1884"}, {u"wife born", u"1986"}, {u"child born", u"2012"}}},
        // ...nor wife, parents and children without a date.
        {true, {{u"wife born", u"1839"}, {u"married", u"1963"}, {u"child born", u"1965"}}},
        {true, {{u"father born", u"1839"}, {u"parents married", u"1963"}, {u"brother born", u"1965"}}},
        {true, {{u"father born", u"1872"}, {u"brother born", u"1995"}}},
        {true, {{u"father born", u"1850"}, {u"father died", u"2015"}}},
        {true, {{u"father born", u"1752"}, {u"grandfather born", u"1925"}}},
        {true, {{u"father died", u"1898"}, {u"nephew born", u"2009"}}},
        {true, {{u"married", u"1880"}, {u"child born", u"1983"}}},
        {true, {{u"father born", u"1850"}, {u"divorced", u"1999"}}},
        {true, {{u"wife born", u"1940"}, {u"child born", u"1967"}, {u"daughter born", u"1869"}}},
        {true, {{u"Marriage Banns", u"1985"}, {u"child born", u"1869"}}},
        {true, {{u"married", u"1885"}, {u"divorced", u"1999"}}},
        {true, {{u"child born", u"stillborn"}, {u"child died", u"1960"}}},
        {true, {{u"child born", u"1950"}}},
        {false, {{u"child born", u"1900"}}},
        {true, {{u"married", u"1960"}}},
        {false, {{u"married", u"1900"}}},
        {true, {{u"married", u"after 1930"}}},
        {false, {{u"Marriage Banns", u"1685"}}},
        {true, {{u"LDS Sealing to Spouse", u"1685"}}},
        {true, {{u"father born", u"1930"}}},
        {false, {{u"father born", u"1830"}}},
        {false, {{u"father died", u"1850"}, {u"father born", u"1800"}}},
        {false, {{u"father died", u"1850"}}},
        {true, {{u"wife born", u"1950"}}},
        {true, {{u"wife born", u"1912"}}},  // she may be living, so he may
        {false, {{u"wife born", u"1850"}}},
    };
    const LifeEstimator estimator = Est_LoadTables();
    for (const auto& [may_live, known] : cases) {
        const RecordNo n = Person(u"Jo Berg"), father = Person(u"Father Berg"), wife = Person(u"Wife Berg"),
                       child = Person(u"Child Berg"), brother = Person(u"Brother Berg"),
                       grandfather = Person(u"Grandfather Berg"), grandchild = Person(u"Grandchild Berg"),
                       nephew = Person(u"Nephew Berg"), daughter = Person(u"Daughter Berg");
        const RecordNo parents = Family(father, 0, {n, brother});
        const RecordNo marriage = Family(n, wife, {child, daughter});
        Family(grandfather, 0, {father});
        Family(child, 0, {grandchild});
        Family(brother, 0, {nephew});
        std::string told;
        for (const auto& [fact, date, place] : known) {
            told +=
                ToUtf8(std::u16string(fact) + u" " + std::u16string(date) + std::u16string(place) + u"; ");
            const RecordNo who = fact.starts_with(u"father")        ? father
                                 : fact.starts_with(u"wife")        ? wife
                                 : fact.starts_with(u"child")       ? child
                                 : fact.starts_with(u"brother")     ? brother
                                 : fact.starts_with(u"grandfather") ? grandfather
                                 : fact.starts_with(u"grandchild")  ? grandchild
                                 : fact.starts_with(u"nephew")      ? nephew
                                 : fact.starts_with(u"daughter")    ? daughter
                                                                    : n;
            if (fact.ends_with(u"married") || fact == u"divorced" || fact.find(u"Marriage") != fact.npos ||
                fact.ends_with(u"Spouse")) {
                Mrg_SetFactDate(*file, fact.starts_with(u"parents") ? parents : marriage,
                                fact.ends_with(u"married") ? MRG_DATE_0
                                : fact == u"divorced"      ? MRG_DATE_1
                                                           : Field_MrgFactByName(*file, fact),
                                Date(date));
                continue;
            }
            const bool is_birth = fact == u"birth" || fact.ends_with(u"born"),
                       is_death = fact == u"death" || fact.ends_with(u"died");
            const auto part = [&](FIELDCODE birth, FIELDCODE death, FactPart other) {
                return is_birth ? birth : is_death ? death : Fact(fact, other);
            };
            if (!date.empty())
                Ind_SetFactDate(*file, who, part(IND_DATE_0, IND_DATE_1, FactDate), Date(date));
            if (!place.empty()) Ind_SetFactLine(*file, who, part(IND_LINE_0, IND_LINE_1, FactText), place);
        }
        EXPECT_EQ(Privatize_MayBeLiving(estimator, *file, n, Date(u"1 Jan 2020")), may_live) << told;
    }
}

TEST_F(Privacy, AMarriageIsHiddenWithAPartnerWhoStaysBehind) {
    const RecordNo ole = Person(u"Ole Berg", SexMale, u"1960", u"2015");
    for (const auto& [born, died, sons_life, place] :
         {std::tuple{u"1962", u"2000", u"1985", u"Voss"}, {u"1990", u"", u"2012", u"SECRET"}}) {
        const RecordNo wife = Person(u"Liv Moe", SexFemale, born, died),
                       son = Person(u"Per Berg", SexMale, sons_life, sons_life);
        Mrg_SetFactLine(*file, Family(ole, wife, {son}), MRG_LINE_0, place);
        file->marks.Set(son, true);
    }
    file->marks.Set(ole, true);
    const std::string path = File_TempFile("some.vkw");
    std::unique_ptr<FamilyFile> copy = Db_Create(path);
    Privatize_GiveAway(*file, *copy, {.marked_people = true, .hide_living = true});
    std::u16string places;
    for (const RecordNo marriage : Rec_GetMarriages(*copy, 1))
        places += Rec_GetFieldText(*copy, MrgRef(marriage), MRG_LINE_0) + u';';
    EXPECT_EQ(ToUtf8(places), "Voss;;");
    Db_Close(copy);
    File_Delete(path);
}

TEST_F(Privacy, WhereADeadHusbandLivedTheWidowMayLive) {
    const RecordNo karl = Person(u"Karl Berg", SexMale, u"1940", u"2015"),
                   widow = Person(u"Eva Berg", SexFemale, u"1945");
    Mrg_SetFactDate(*file, Family(karl, widow), MRG_DATE_0, Date(u"1970"));
    Ind_SetFactLine(*file, karl, IND_STREET_1, u"12 Elm Street");
    const FIELDCODE home = Fact(u"Residence", FactDate);
    for (const char16_t* year : {u"1960", u"2010"})
        Fact_SetDate(*file, IndRef(karl), home, Fact_Count(*file, IndRef(karl), home), Date(year));
    file->marks.Set(karl, true);
    const std::string path = File_TempFile("karl.vkw");
    std::unique_ptr<FamilyFile> copy = Db_Create(path);
    Privatize_GiveAway(*file, *copy, {.marked_people = true, .hide_living = true});
    const FIELDCODE copied_home = Field_IndFactByName(*copy, u"Residence");
    EXPECT_EQ(Ind_GetFactLine(*copy, 1, IND_STREET_1), 0u);
    EXPECT_EQ(Fact_Count(*copy, IndRef(1), copied_home), 1);
    EXPECT_EQ(Fact_GetDate(*copy, IndRef(1), copied_home, 0), Date(u"1960"));
    Db_Close(copy);
    File_Delete(path);
}

// Titles that name a hidden person go, and others stay: who is meant tell the surname beside a given name, or
// a given name that only the hidden bear.
TEST_F(Privacy, TypedTextsThatNameTheHiddenGo) {
    const RecordNo anna = Person(u"Anna Marie Berg", SexFemale), per = Person(u"Per Moe"),
                   old_per = Person(u"Per Dahl"), chen = Person(u"美玲 陳", SexFemale),
                   jan = Person(u"Jan Carl Peter Hans Lund");
    Person(u"Carla Peters", SexFemale);
    Person(u"Carla Hansen", SexFemale);
    const RecordNo marriage = Family(per, anna);
    Ind_SetName(*file, anna, IND_AKA, Name_SetText(u"Nan Lund"));
    Ind_SetName(*file, anna, IND_NAME, Name_SetText(u"Sofie Berg"), 1);
    MarkSet hidden;
    for (const RecordNo n : {anna, per, chen, jan}) hidden.Set(n, true);
    const std::pair<const char16_t*, bool> texts[] = {
        {u"The Bergs", true},
        {u"ANNA'S BOOK", false},
        {u"For Marie", false},
        {u"Nan", false},
        {u"Sofie", false},
        {u"Annabel's tree", true},
        {u"Per", true},
        {u"Per Dahl", true},
        {u"Per Moe", false},
        {u"Moe, Per", false},
        {u"Per, Ola, Ida and Kari Moe", false},
        {u"Per, Ola, Ida, Liv and Kari Moe", true},
        {u"Moe: Kari, Ida, Ola, Liv, Per", false},
        {u"Moe: Kari, Ida, Ola, Liv, Tor, Per", true},
        {u"Per - 1 - 2 - 3 - 4 - 5 - Moe", false},
        {u"家 美玲", false},
        {u"家", true},
        {u"Annas Geburtstag", false},
        {u"Listy Carlowi", false},
        {u"Carla", true},
        {u"The Peters", true},
        {u"Januar", true},
        {u"Hans' farm", false},
        {u"Hansens farm", true},
        {u"Per Moes farm", false},
        {u"Per Dahls farm", true},
    };
    const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree), book = Book_New(*file, u"Farms");
    for (const auto& [text, stays] : texts) {
        const BookItem item = Book_InsertItem(*file, book, BookKind_FromView(AncestorTree, PermAncestorTree));
        const RecordNo style = Style_CopyToFile(*file, tree, *file);
        Book_SetItemStyle(*file, item, style);
        Book_SetItemTitle(*file, item, text);
        Book_SetItemPerson(*file, item, {old_per});
        Style_SetString(*file, style, Opt::Footnote, text);
    }
    const BookItem of_nobody = Book_InsertItem(*file, Book_New(*file, u"Anna's farm"), BookTimeline);
    Book_SetItemTitle(*file, of_nobody, u"Anna's life");
    const BookItem chapter = Book_InsertItem(*file, of_nobody.book, BookTextItem);
    Book_SetItemTitle(*file, chapter, u"Anna's youth");
    const RecordNo placed = Attch_Create(*file, old_per);
    Attch_SetFlag(*file, placed, ATTCH_STYLE_OWNER, true);
    Attch_SetText(*file, placed, ATTCH_CAPTION, u"Anna at home");
    Attch_SetText(*file, placed, ATTCH_CATEGORY, u"Home");
    Style_SetString(*file, tree, Opt::Title, u"My mother");
    Style_SetValue(*file, tree, Opt::TitleIndividual, anna);
    Style_SetString(*file, tree, Opt::FamilyTitle, u"My parents");
    Style_SetValue(*file, tree, Opt::TitleFamily, marriage);
    Style_SetString(*file, tree, Opt::Footnote, u"My farm");

    Privatize_DropTypedTexts(*file, hidden);
    EXPECT_EQ(ToUtf8(Book_GetItemTitle(*file, chapter)), "Private");
    EXPECT_EQ(Attch_GetText(*file, placed, ATTCH_CAPTION) + Attch_GetText(*file, placed, ATTCH_CATEGORY),
              u"Home");
    EXPECT_EQ(ToUtf8(Book_GetTitle(*file, of_nobody.book) + Book_GetItemTitle(*file, of_nobody)),
              "PrivateTimeline");
    for (std::size_t i = 0; const BookItem& item : Book_GetItems(*file, book)) {
        const auto& [text, stays] = texts[i++];
        const std::u16string own = text;
        EXPECT_EQ(ToUtf8(Book_GetItemTitle(*file, item)),
                  stays ? ToUtf8(own) : "Standard Ancestor Tree of Per Dahl");
        EXPECT_EQ(ToUtf8(Style_GetString(*file, Book_GetItemStyle(*file, item), Opt::Footnote)),
                  stays ? ToUtf8(own) : "")
            << ToUtf8(own);
    }
    EXPECT_EQ(
        ToUtf8(Style_GetString(*file, tree, Opt::Title) + Style_GetString(*file, tree, Opt::FamilyTitle) +
               Style_GetString(*file, tree, Opt::Footnote)),
        "My farm");
}

TEST_F(Privacy, NoByteOfTheCopyTellsOfTheLiving) {
    const RecordNo dead = Person(u"Ole Berg", SexMale, u"1800"),
                   living = Person(u"Liv Berg", SexFemale, u"1990"),
                   widower = Person(u"Per Moe", SexMale, u"1985", u"2015");
    const RecordNo marriage = Family(widower, living);
    const RecordNo shared = Cite_NewSourceWithFields(*file, {.title = u"Parish book"});
    const RecordNo own = Cite_NewSourceWithFields(*file, {.title = u"SECRET"});
    Cite_NewSourceWithFields(*file, {.title = u"SECRET, cited once"});
    Ind_SetFactLine(*file, dead, IND_LINE_0, u"Vossevangen");
    Ind_SetFactLine(*file, dead, Fact(u"Burial", FactText), u"Voss");
    Cite_Add(*file, IndRef(dead), IND_DATE_0, {shared});
    for (const FIELDCODE field : std::initializer_list<FIELDCODE>{
             IND_LINE_0, IND_STREET_1, IND_PHONE, IND_MEDICAL, Fact(u"SECRET voyage", FactText)})
        Ind_SetFactLine(*file, living, field, u"SECRET");
    Ind_SetFactLine(*file, living, IND_LINE_0, u"SECRET", 1);
    Ind_SetName(*file, living, IND_NAME, Name_SetText(u"SECRET"), 1);
    Ind_SetName(*file, living, IND_AKA, Name_SetText(u"SECRET"));
    Ind_SetTitle(*file, living, u"SECRET");
    Ind_SetRefNum(*file, living, u"SECRET");
    Cite_Add(*file, IndRef(living), IND_NAME, {own, u"SECRET"});
    Cite_Add(*file, IndRef(living), IND_DATE_0, {shared, u"SECRET"});
    OnChart(living, u"SECRET");
    OnChart(dead, u"Portrait");
    Mrg_SetStatus(*file, marriage, StatusDivorced);
    for (const FIELDCODE field : {MRG_LINE_0, MRG_LINE_1}) Mrg_SetFactLine(*file, marriage, field, u"SECRET");
    Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"SECRET", 1);
    for (const RecordRef record : {IndRef(living), MrgRef(marriage)}) Note_Set(*file, record, u"SECRET");
    Journal_SetToDoText(*file, Journal(*file).Add(TodoOwn), u"SECRET");

    const std::string copy_path = File_TempFile("copy.vkw");
    std::unique_ptr<FamilyFile> copy = Db_Create(copy_path);
    Privatize_Copy(*file, *copy);
    EXPECT_EQ(Field(IndRef(living), IND_STREET_1), "SECRET");
    Db_Close(copy);
    const std::string bytes = File_ReadAll(copy_path).value();
    EXPECT_EQ(bytes.find(std::string("S\0E\0C\0R\0E\0T", 11)), bytes.npos);
    EXPECT_NE(bytes.find(std::string("V\0o\0s\0s\0e\0v", 11)), bytes.npos);

    Db_Close(file);
    file = Db_Open(copy_path);
    const RecordRef hidden = MrgRef(Rec_GetPrefMarriage(*file, living));
    EXPECT_EQ(Name(living) + Field(IndRef(living), IND_AKA) + Field(IndRef(living), IND_DATE_0),
              "Liv BergPrivate");
    EXPECT_EQ(Field(hidden, MRG_KIND) + Field(hidden, MRG_STATUS) + Field(hidden, MRG_DATE_0),
              "PrivatePrivatePrivate");
    EXPECT_EQ(Field(IndRef(dead), IND_DATE_1) + Field(IndRef(widower), IND_DATE_1), "Dead2015");
    EXPECT_EQ(Field(IndRef(dead), Fact(u"Burial", FactDate)), "Dead");
    EXPECT_EQ(Cite_ListSources(*file).size(), 1u);
    const std::vector<PlacedPicture> left = BoxDelta_LoadPictures(*file, Chart());
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(Attch_GetText(*file, left[0].attachment, ATTCH_CAPTION), u"Portrait");
    TearDown();
    Db_Close(file);
    File_Delete(copy_path);
}

}  // namespace
