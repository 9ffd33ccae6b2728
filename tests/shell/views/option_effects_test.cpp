// Every option does something, and Undo takes it back. The whole program runs: in each kind of view one
// control after the other is set otherwise in the dialogs of options, and what the view draws is compared.

#include "shell/views/options_one_by_one.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"

namespace {

// Without these, options of others would show nothing: a shadow, a border, a footnote.
constexpr struct {
    int command, control;
} kPrepared[] = {{CommandBoxStyles, 1006}, {CommandBoxStyles, 1205}, {CommandTitle, 1005}};
constexpr std::pair<char, int> kDialogs[] = {{'O', CommandOptions},
                                             {'F', CommandFormat},
                                             {'T', CommandTitle},
                                             {'G', CommandGenerations},
                                             {'B', CommandBoxStyles}};
// Whose boxes the others are about, and what a picture of the view leaves out: its background.
constexpr int kWhoseBoxes = 1020, kBackground = 1211;

struct View {
    int kind;
    std::string silent;  // options that have nothing to show on the one page of this family
    friend void PrintTo(const View& view, std::ostream* out) { *out << view.kind; }
};
const View kViews[] = {
    {AncestorTree, "F1015 F1017 "},  // where it lies on the paper
    {DescendantTree, "F1006 F1009 F1011 "},
    {OutlineTree, "F1001 F1005 F1007 T1021 B1104 "},
    {TimelineView, "B1021 B1104 "},
    {AncestorFan, "F1010 F1012 F1031 "},  // it needs less than a quarter of the circle
    {DescendantFan, "F1012 "},
    {HourglassFan, "F1011 "},
    {HourglassTree, ""},
    {VerticalTree, "O1003 "},  // one generation fewer
    {AllInOneTree, "O1000 G1020 "},
    {MapView, "F1325 "},
    {CustomReport, "T1021 B1104 "},  // column reports have no lines but the border
    {KinshipReport, "T1021 G1003 B1104 "},
    {CalendarView, ""},
    {GroupSheet, ""},
    {LabelsView, "O103 "},  // no address has an empty row above another
    {RegisterReport, ""},
    {AhnentafelReport, ""},
    {DocumentedEventsReport, "O1002 "},
    {BibliographyReport, ""},
};

class OptionEffects : public OptionsOneByOne, public testing::WithParamInterface<View> {};

TEST_P(OptionEffects, ShowAndAreUndone) {
    Main_ShowView(main, GetParam().kind);
    Run();
    ASSERT_EQ(main.app.view_kind, GetParam().kind);
    ASSERT_TRUE(main.chart);
    for (const auto& [command, control] : kPrepared) {
        if (!Main_IsCommandEnabled(main, command)) continue;
        prepared = control;
        done = nullptr;
        Main_SendCommand(main, command);
        Run();
    }
    prepared = 0;
    const std::string before = Drawn();
    ASSERT_FALSE(before.empty());
    std::string silent, not_undone;
    for (const auto& [letter, command] : kDialogs) {
        if (!Main_IsCommandEnabled(main, command)) continue;
        for (wanted = 0, count = 1; wanted < count; ++wanted) {
            told.clear();
            done = nullptr;
            changed = false;
            Main_SendCommand(main, command);
            Run();
            if (!changed) continue;
            const bool counts =
                command != CommandBoxStyles || (control != kWhoseBoxes && control != kBackground);
            const std::string which = letter + std::to_string(control) + ' ';
            if (told.empty() && counts && Drawn() == before) silent += which;
            if (main.app.view_kind != GetParam().kind)
                Main_ShowView(main, GetParam().kind);  // another genealogy report was chosen
            else if (Undo_CanUndo(*main.app.file))
                Main_SendCommand(main, CommandUndo);
            Run();
            if (Drawn() != before) not_undone += which;
        }
    }
    EXPECT_EQ(silent, GetParam().silent);
    EXPECT_EQ(not_undone, "");
}

INSTANTIATE_TEST_SUITE_P(Views, OptionEffects, testing::ValuesIn(kViews),
                         [](const auto& view) { return "Kind" + std::to_string(view.param.kind); });

}  // namespace
