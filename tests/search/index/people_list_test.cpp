/*
 * Builds the sorted list of names over a small file and looks up rows in it by typed text and by
 * person. Options decide which rows there are, such as a second row for a wife under her husband's
 * surname. Row numbers follow from the sorted names, record numbers from the order in which people
 * were entered, so a new person in a test can shift both.
 */
#include "search/index/people_list.h"

#include "model/people/record_layout.h"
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
    // Rows 0 to 2 are the wives' own names, Abel, Berg and Cole. Records count up from the
    // husband's 1, so Beth, Mary and Zoe are 4, 3 and 2.
    for (int row = 3; row < list.Count(); ++row) rows.push_back(list.At(row).individual);
    EXPECT_EQ(rows, (People{husband, 4, 3, 2, 5}));
    EXPECT_EQ(list.FindTyped(u"smith, m"), 5);
    EXPECT_EQ(list.FindTyped(u"y"), 7);
    EXPECT_EQ(list.FindTyped(u"tom young"), 7);
    EXPECT_EQ(list.FindTyped(u"mary smith"), 5);
    EXPECT_EQ(list.FindPerson(3, PersonRow::Married), 5);
    // Mary has no row of this kind, so her own name's row is given.
    EXPECT_EQ(list.FindPerson(3, PersonRow::Aka), 1);
    IndexOptions by_birth{.by_birth = true};
    EXPECT_EQ(PeopleList(*file, by_birth).FindTyped(u"smith"), -1);
}

// Everybody whose name has all the words, each from its beginning; nobody for what fits no name.
TEST_F(Index, NamesAreFoundByAnyOfTheirWords) {
    for (const char16_t* name : {u"Anna Maria Adams", u"Ren\u00e9e van der Berg", u"John Paul Smith-Lund",
                                 u"Pat Zu\u2019bi\u2010Li"})
        Person(name);
    IndexOptions options;
    const PeopleList list(*file, options);
    // The rows are Adams, Smith-Lund, van der Berg and Zu’bi‐Li. Typed marks find their
    // typographic forms.
    const std::pair<std::u16string_view, int> typed[] = {
        {u"maria", 0},      {u"ad mar", 0}, {u"renee", 2},  {u"berg", 2},     {u"paul sm", 1},
        {u"lund, john", 1}, {u"smith", 1},  {u"aria", -1},  {u"adams p", -1}, {u"x", -1},
        {u"smithers", -1},  {u",", -1},     {u"zu'bi-l", 3}};
    for (const auto& [text, row] : typed) EXPECT_EQ(list.FindTyped(text), row) << ToUtf8(text);

    // Once everything is read ahead, the same texts must still lead to the same rows.
    const PeopleList read(*file);
    while (read.ReadAhead()) {
    }
    for (const auto& [text, row] : typed) EXPECT_EQ(read.FindTyped(text), row) << ToUtf8(text);
}

TEST_F(Index, ANameThatCannotBeReadLeavesItsRowEmpty) {
    const RecordNo n = Person(u"Anna Maria Magdalena Wilhelmine Adams");
    // No record has the number 999999, and not even the beginning of the name may be shown.
    Store32(Ind_GetForWrite(*file, n) + IndNameOverflow, 999999);
    damaged = true;
    EXPECT_EQ(ToUtf8(PeopleList(*file).NameAt(0)), "");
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
    EXPECT_EQ(ToUtf8(list.NameAt(list.FindTyped(u"young, m"))), "Young, Mary Berg");
}

}  // namespace
