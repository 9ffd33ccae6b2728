#include "search/index/people_list.h"

#include "search/search_test.h"

namespace {

using Index = SearchTest;

TEST_F(Index, WivesStandInOrderUnderTheirHusbandsSurname) {
    const RecordNo husband = Person(u"Adam Smith");
    for (const char16_t* wife : {u"Zoe Abel", u"Mary Berg", u"Beth Cole"})
        Family(husband, Person(wife, SexFemale));
    Person(u"Tom Young");
    IndexOptions options{.married_names = true};
    const PeopleList list(*file, options);
    People rows;
    for (int row = 3; row < list.Count(); ++row) rows.push_back(list.At(row).individual);
    EXPECT_EQ(rows, (People{husband, 4, 3, 2, 5}));
    EXPECT_EQ(list.FindBeginning(u"smith, m"), 5);
    EXPECT_EQ(list.FindBeginning(u"y"), 7);
    EXPECT_EQ(list.FindBeginning(u"tom young"), 7);
    EXPECT_EQ(list.FindBeginning(u"mary smith"), 5);
    EXPECT_EQ(list.FindPerson(3, PersonRow::Married), 5);
    EXPECT_EQ(list.FindPerson(3, PersonRow::Aka), 1);
    IndexOptions by_birth{.by_birth = true};
    EXPECT_EQ(PeopleList(*file, by_birth).FindBeginning(u"smith"), -1);
}

// Without the order of the locale, names that begin with letters such as "Ł" come last.
TEST_F(Index, WivesStandInTheOrderOfTheFile) {
    DBPrefsClearLocaleSort(*file);
    for (const char16_t* name : {u"Jan Łoś", u"Ola Łoś", u"Pia Łoś", u"Rolf Łoś"}) Person(name);
    for (const char16_t* husband : {u"Adam Smith", u"Ben Smith-Lund", u"Carl Young"})
        Family(Person(husband), Person(u"Mary Berg", SexFemale));
    IndexOptions options{.married_names = true};
    const PeopleList list(*file, options);
    for (int row = 1; row < list.Count(); ++row)
        EXPECT_LE(DBPrefsCompareText(*file, list.NameAt(row - 1), list.NameAt(row)), 0) << row;
    EXPECT_EQ(ToUtf8(list.NameAt(list.FindBeginning(u"young, m"))), "Young, Mary Berg");
}

}  // namespace
