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

}  // namespace
