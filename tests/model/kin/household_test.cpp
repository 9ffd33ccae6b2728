/*
 * Checks what is worked out for people who live together: whose address holds for whom, how its
 * lines are put together, and which title a person gets. The tests share one family of husband,
 * wife and child, and change addresses, dates and the state of the marriage step by step, so later
 * expectations rest on earlier changes.
 */
#include "model/kin/household.h"

#include "model/model_test.h"
#include "storage/file/preferences.h"

namespace {

struct HouseholdTest : ModelTest {
    // The birth is put on the first of January, `age` years before the current year, so the age is
    // the same on whatever day the test runs. An age of 0 leaves the birth undated.
    RecordNo Person(Sex sex, std::u16string_view name, int age = 0) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        if (age)
            Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(DateGetYear(DateSystem()) - age, 1, 1, DatePlain));
        return n;
    }
    void SetCity(RecordNo n, std::u16string_view city) { Ind_SetFactLine(*file, n, IND_CITY, city); }

    const RecordNo husband = Person(SexMale, u"John Smith", 50), wife = Person(SexFemale, u"Mary Jones", 48);
    // Members are initialized in the order of their declaration, so the marriage has to stay
    // behind the three people whom it links.
    const RecordNo child = Person(SexMale, u"Tim Smith", 9), marriage = [this] {
        const RecordNo made = Rec_NewMrg(*file);
        Rec_AddMarriage(*file, husband, made, true);
        Rec_AddMarriage(*file, wife, made, false);
        Rec_AddChild(*file, child, {made});
        return made;
    }();
};

TEST_F(HouseholdTest, WhoeverLivesTogetherSharesAnAddress) {
    EXPECT_EQ(Rec_AddressHolder(*file, child), 0u);
    EXPECT_FALSE(Rec_SameAddress(*file, child, wife));
    // A city alone makes an address. One partner's address then holds for the other and for the
    // child, until somebody nearer has one: with Oslo entered for the wife, the child goes by the
    // mother.
    SetCity(husband, u"Bergen");
    EXPECT_EQ(Rec_AddressHolder(*file, wife), husband);
    EXPECT_EQ(Rec_AddressHolder(*file, child), husband);
    EXPECT_TRUE(Rec_SameAddress(*file, child, wife));
    SetCity(wife, u"Oslo");
    EXPECT_EQ(Rec_AddressHolder(*file, child), wife);
    EXPECT_FALSE(Rec_SameAddress(*file, husband, child));
    SetCity(wife, u"Bergen");
    EXPECT_TRUE(Rec_SameAddress(*file, husband, child)) << "the same lines";
    Ind_SetFactDate(*file, wife, IND_DATE_1, DateSet(2000, 0, 0, DatePlain));
    EXPECT_TRUE(Rec_SameAddress(*file, husband, wife)) << "she died there";
    SetCity(wife, u"");
    Mrg_SetStatus(*file, marriage, 1);
    EXPECT_EQ(Rec_AddressHolder(*file, wife), 0u) << "they have parted";
}

TEST_F(HouseholdTest, AnAddressNamesTheStateWhereverThePostalCodeStands) {
    // Each call writes all four lines of the wife's address, so nothing is left over from the case
    // before.
    const auto city_line = [&](std::u16string_view zip, std::u16string_view city, std::u16string_view state,
                               std::u16string_view country) {
        SetCity(wife, city);
        Ind_SetFactLine(*file, wife, IND_ZIP, zip);
        Ind_SetFactLine(*file, wife, IND_STATE, state);
        Ind_SetFactLine(*file, wife, IND_COUNTRY, country);
        return Rec_AddressText(*file, wife, IND_ZIPCITY);
    };
    EXPECT_EQ(city_line(u"44100", u"Guadalajara", u"Jalisco", u"México"), u"44100 Guadalajara, Jalisco");
    EXPECT_EQ(city_line(u"62701", u"Springfield", u"Illinois", u"USA"), u"Springfield, Illinois  62701");
    EXPECT_EQ(city_line(u"0150", u"Oslo", u"", u"Norway"), u"0150 Oslo");
}

TEST_F(HouseholdTest, TitlesFollowSexAgeAndMarriage) {
    // The expected titles are read from the preferences of the file and not spelled out, so the
    // test holds for whatever words stand there.
    const auto title = [&](int which) { return DBPrefsGetTitleText(file.get(), which); };
    EXPECT_EQ(Rec_TitleText(*file, husband, marriage, false), title(TitleMarriedMan));
    EXPECT_EQ(Rec_TitleText(*file, wife, marriage, true), title(TitleMarriedWoman));
    EXPECT_EQ(Rec_TitleText(*file, wife, marriage, false), title(TitleWoman));
    EXPECT_EQ(Rec_TitleText(*file, child, 0, false), title(TitleBoy));
    // Without a birth date the grown-up title is taken, not that of a girl.
    EXPECT_EQ(Rec_TitleText(*file, Person(SexFemale, u"X"), 0, false), title(TitleWoman)) << "of unknown age";
    // A title entered for the person goes before those that are chosen by sex and age.
    Ind_SetTitle(*file, child, u"Sir");
    EXPECT_EQ(Rec_TitleText(*file, child, 0, false), u"Sir");
}

}  // namespace
