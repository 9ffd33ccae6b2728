// What each setting of the trees and the timeline changes on paper, compared with tests/looks.

#include "charts/chart_view_test.h"
#include "support/kept_text.h"
#include "treeviews/treeviews_startup.h"

namespace {

// Each test draws one chart with a list of named variants and compares the result with a kept text
// of its own. The relatives are married cousins: their child reaches the grandfather by two ways,
// so the settings for duplicates and for lines between two people have something to change.
struct TreeSettingsTest : ChartViewTest {
    TreeSettingsTest() { Treeviews_Startup(); }
    // Members are initialised after the base class and before the constructor's body, so the
    // family is in the file before Treeviews_Startup runs.
    const Cousins family = NamedCousins();
};

TEST_F(TreeSettingsTest, OfTheAncestorTree) {
    // Has to be set before the variants are drawn, so that a question asked on the way gets yes
    // for an answer.
    answer = IDYES;
    // Most variants combine this format with one setting more, so what differs from "custom" is
    // due to that setting. The variants for formats 0 and 2 leave it out, as they set the same key
    // themselves.
    const std::pair<StyleKey, std::uint32_t> custom{Opt::TreeFormat, 1};
    ExpectAsKept("ancestor_tree_settings",
                 OnPaper(AncestorTree, family.child,
                         {{"fitted to the page", {{Opt::TreeFormat, 0}}},
                          {"custom", {custom}},
                          {"in pages", {{Opt::TreeFormat, 2}}},
                          {"overlapping", {custom, {Opt::Connections, 1}}},
                          {"fishtail", {custom, {Opt::Connections, 2}}},
                          {"perfect", {custom, {Opt::AncestorSpacing, 0}}},
                          {"squished", {custom, {Opt::AncestorSpacing, 2}}},
                          {"boxes alike", {custom, {Opt::VariableBoxes, 0}}},
                          {"three generations, empty branches",
                           {custom, {Opt::Generations, 3}, {Opt::EmptyBranches, 1}}},
                          {"with siblings", {custom, {Opt::RootSiblings, 1}}},
                          {"duplicates once", {custom, {Opt::Duplicates, 0}}},
                          {"labelled generations", {custom, {Opt::LabelGenerations, 1}}},
                          {"numbered", {custom, {Opt::StandardNumber | 1, 1}}},
                          {"at the corner", {custom, {Opt::CenterOnPage, 0}}},
                          {"the way to a grandfather",
                           {custom,
                            {Opt::HighlightRelation, 1},
                            {Opt::RelationFrom, family.child},
                            {Opt::RelationTo, family.grandfather},
                            {Opt::RelationColor, 0x0000FF}}}}));
}

// Starts from the grandfather, so the child is found twice, once through each of the cousins. The
// two variants with a line run from him to the child and differ only in LineSiblings, while the
// highlighted way leaves the tree complete and just colours the relation.
TEST_F(TreeSettingsTest, OfTheDescendantTree) {
    ExpectAsKept(
        "descendant_tree_settings",
        OnPaper(
            DescendantTree, family.grandfather,
            {{"in rows", {{Opt::DescendantLayout, 1}}},
             {"in columns", {{Opt::DescendantLayout, 2}}},
             {"in pages", {{Opt::DescendantBook, 1}}},
             {"boxes alike", {{Opt::VariableBoxes, 0}}},
             {"three generations", {{Opt::Generations, 3}}},
             {"duplicates once", {{Opt::Duplicates, 0}}},
             {"labelled generations", {{Opt::LabelGenerations, 1}}},
             {"only the line to a great-grandchild",
              {{Opt::AllDescendants, 0}, {Opt::LineRoot, family.grandfather}, {Opt::LineEnd, family.child}}},
             {"with the siblings of the line",
              {{Opt::AllDescendants, 0},
               {Opt::LineRoot, family.grandfather},
               {Opt::LineEnd, family.child},
               {Opt::LineSiblings, 1}}},
             {"the way to him",
              {{Opt::HighlightRelation, 1},
               {Opt::RelationFrom, family.grandfather},
               {Opt::RelationTo, family.child},
               {Opt::RelationColor, 0x0000FF}}}}));
}

TEST_F(TreeSettingsTest, OfTheTimeline) {
    // Switches the historical events off, so that the other settings are seen on the bars of the
    // people alone. The last two variants do without it: they turn the events on, with the same
    // categories, and differ only in whether the events stand among the people or below them.
    const std::pair<StyleKey, std::uint32_t> quiet{Opt::HistoricalEvents, 0};
    // The scales here are the settings 0 and 2, for 20 and 100 years to the inch. Both sorted
    // variants run backwards, so a chart that ignored SortAscending would differ from the kept
    // text.
    ExpectAsKept(
        "timeline_settings",
        OnPaper(TimelineView, family.child,
                {{"without events", {quiet}},
                 {"20 years to the inch", {quiet, {Opt::YearsPerInch, 0}}},
                 {"100 years to the inch", {quiet, {Opt::YearsPerInch, 2}}},
                 {"a mark for each decade", {quiet, {Opt::TickDecades, 1}}},
                 {"from right to left", {quiet, {Opt::RightToLeft, 1}}},
                 {"estimated dates like all others", {quiet, {Opt::EstimatedDates, 0}}},
                 {"by name, backwards", {quiet, {Opt::SortField, IND_NAME}, {Opt::SortAscending, 0}}},
                 {"by birth, backwards", {quiet, {Opt::SortField, IND_DATE_0}, {Opt::SortAscending, 0}}},
                 {"events among the people",
                  {{Opt::HistoricalEvents, 1}, {Opt::EventCategories, 1}, {Opt::EventsAtBottom, 0}}},
                 {"events below them",
                  {{Opt::HistoricalEvents, 1}, {Opt::EventCategories, 1}, {Opt::EventsAtBottom, 1}}}}));
}

}  // namespace
