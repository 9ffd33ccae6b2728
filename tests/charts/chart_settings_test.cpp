// What each setting of the other charts changes on paper, compared with tests/looks.

#include "charts/chart_view_test.h"
#include "support/kept_text.h"

namespace {

// The family is made as each test's fixture is built, after the startup in the base class and
// before the first chart takes the file away.
struct ChartSettingsTest : ChartViewTest {
    const Cousins family = NamedCousins();
};

TEST_F(ChartSettingsTest, OfTheHourglassAndTheVerticalTree) {
    // OnPaper applies each variant to the style the chart had at first, so that "boxes alike", for
    // example, isn't perfect as well, though "perfect" comes before it.
    const std::vector<std::pair<std::string, Settings>> variants{
        {"custom", {{Opt::TreeFormat, 0}}},
        {"in pages", {{Opt::TreeFormat, 1}}},
        {"perfect", {{Opt::TreeFormat, 0}, {Opt::AncestorSpacing, 0}}},
        {"boxes alike", {{Opt::TreeFormat, 0}, {Opt::VariableBoxes, 0}}},
        {"two generations up, one down",
         {{Opt::TreeFormat, 0}, {Opt::AncestorGenerations, 2}, {Opt::DescendantGenerations, 1}}},
        {"labelled generations", {{Opt::TreeFormat, 0}, {Opt::LabelGenerations, 1}}},
        {"with empty branches",
         {{Opt::TreeFormat, 0}, {Opt::EmptyBranches, 1}, {Opt::AncestorGenerations, 3}}}};
    // The hourglass needs somebody with ancestors and descendants. The vertical tree goes upwards
    // only, so it starts one generation lower, at the child.
    ExpectAsKept("hourglass_settings", OnPaper(HourglassTree, family.he, variants));
    ExpectAsKept("vertical_tree_settings", OnPaper(VerticalTree, family.child, variants));
}

TEST_F(ChartSettingsTest, OfTheAllInOneTree) {
    // A parent with a child makes a tree of its own, and the last person has no relatives at all.
    // Without these two, the variants with other trees and with everybody would have nobody to
    // add.
    const RecordNo stranger = Person();
    Family(stranger, 0, {Person()});
    Person();
    ExpectAsKept(
        "all_in_one_settings",
        OnPaper(AllInOneTree, family.child,
                {{"as in a new file", {}},
                 {"a root like all others", {{Opt::ThickRoot, 0}}},
                 {"with other trees", {{Opt::UnrelatedTrees, 1}, {Opt::EveryTree, 1}}},
                 {"with everybody", {{Opt::UnrelatedTrees, 1}, {Opt::SolitaryBoxes, 1}, {Opt::EveryTree, 1}}},
                 {"two generations up, one down",
                  {{Opt::AncestorGenerations, 2}, {Opt::DescendantGenerations, 1}}}}));
}

TEST_F(ChartSettingsTest, OfTheFans) {
    // Unlike the trees above, fans take 1 here: with 0 a fan is fitted to the page, which could
    // change the very settings that are compared.
    const std::pair<StyleKey, std::uint32_t> custom{Opt::TreeFormat, 1};
    ExpectAsKept("ancestor_fan_settings", OnPaper(AncestorFan, WithAncestors(4),
                                                  {{"generous", {custom}},
                                                   {"squished", {custom, {Opt::FanDensity, 3}}},
                                                   {"turned to its middle", {custom, {Opt::FanRotate, 1}}}}));
    // So many children that they fill whatever they get.
    Close();
    // People can be added only after Close(): OnPaper leaves its last chart shown, and until then
    // the main window has the file.
    const RecordNo father = Person();
    const std::vector<RecordNo> children = People(12);
    // With the same name in every child's box, the angle is what makes the three pictures differ.
    for (const RecordNo child : children) Ind_SetName(*file, child, IND_NAME, Name_SetText(u"Child"));
    Family(father, 0, children);
    ExpectAsKept("descendant_fan_settings", OnPaper(DescendantFan, father,
                                                    {{"a quarter", {custom, {Opt::FanDegrees, 90}}},
                                                     {"a half", {custom, {Opt::FanDegrees, 180}}},
                                                     {"a whole circle", {custom, {Opt::FanDegrees, 360}}}}));
    // He has people above and below him, so both halves of the fan are filled and the separate
    // density of the lower one shows.
    ExpectAsKept("hourglass_fan_settings",
                 OnPaper(HourglassFan, family.he,
                         {{"first shape", {custom, {Opt::FanShape, 0}}},
                          {"second shape", {custom, {Opt::FanShape, 1}}},
                          {"condensed above, squished below",
                           {custom, {Opt::FanDensity, 2}, {Opt::FanDensityDown, 3}}},
                          {"texts never upside down", {custom, {Opt::FanFlipText, 1}}}}));
}

}  // namespace
