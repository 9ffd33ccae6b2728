// In which order a report lists its people, for everything that its dialog offers.

#include "model/people/included_people.h"

#include "model/model_test.h"
#include "storage/styles/style.h"

namespace {

// Builds four people whose orders by name, alternate name and birth differ, then gives the list's
// style one sort after another and writes each report as a string of first letters.
TEST_F(ModelTest, AReportListsItsPeopleAsItIsSorted) {
    std::vector<RecordNo> people;
    for (const auto& [name, aka, born] : {std::tuple(u"Carl Young", u"", 1850),
                                          {u"Anna Voss", u"Zoe Aal", 0},
                                          {u"Bert Adams", u"Bo Zorn", 1830},
                                          {u"Dora Lund", u"", 1820}}) {
        const RecordNo n = people.emplace_back(Rec_NewInd(*file, SexMale));
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        Ind_SetName(*file, n, IND_AKA, Name_SetText(aka));
        // A zero leaves the second person without a birth, which puts her first when births go up
        // and last when they go down.
        if (born) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
    }
    const GroupNo three = Group_CreateList(*file);
    for (const std::size_t i : {3, 1, 0}) Group_AddMember(*file, three, people[i]);
    const RecordNo style = Style_GetPermanent(*file, PermList);
    // The letter comes from the main name even when the order goes by alternate names, so the B at
    // the end of ADCB stands for Bo Zorn.
    const auto letters = [&](const std::vector<RecordNo>& listed) {
        std::string text;
        for (const RecordNo n : listed) text += ToUtf8(Ind_GetName(*file, n).text.substr(0, 1));
        return text;
    };
    // Everybody, and by their alternate names; then those of the group in the same two ways.
    std::string all;
    // Nobody has a city, so with this field they tie. They then stand by name or by alternate
    // name, and turning the direction round changes nothing.
    for (const auto& [name, field] :
         {std::pair("name", FIELDCODE{IND_NAME}), {"birth", IND_DATE_0}, {"none", IND_CITY}})
        for (const bool up : {true, false}) {
            all += std::string("\n") + name + (up ? " up:" : " down:");
            Style_SetValue(*file, style, Opt::SortField, static_cast<std::uint32_t>(field));
            Style_SetValue(*file, style, Opt::SortAscending, up);
            for (const GroupNo group : {GroupNo{GroupEveryone}, three}) {
                Style_SetValue(*file, style, Opt::Group, group);
                all += " " + letters(Style_IncludedPeople(*file, style)) + " " +
                       letters(Style_IncludedPeopleByAka(*file, style));
            }
        }
    EXPECT_EQ(all, R"(
name up: BDAC ADCB DAC DAC
name down: CADB BCDA CAD CAD
birth up: ADBC ADBC ADC ADC
birth down: CBDA CBDA CDA CDA
none up: BDAC ADCB DAC DAC
none down: BDAC ADCB DAC DAC)");
    // Sorting a report must not reorder the group itself: its members still come as they were
    // added, 3, 1, 0.
    EXPECT_EQ(letters(Group_People(*file, three, GroupOrder::Stored)), "DAC") << "as before";
}

}  // namespace
