// Every option does something, and Undo takes it back. The whole program runs: in each kind of view one
// control after the other is set otherwise in the dialogs of options, and what the view draws is compared.

#include "platform/ui/images/image.h"
#include "shell/views/family_to_show.h"
#include "shell/views/option_controls.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_paint.h"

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
    {LabelsView, ""},
    {RegisterReport, ""},
    {AhnentafelReport, ""},
    {DocumentedEventsReport, "O1002 "},
    {BibliographyReport, ""},
};

class OptionEffects : public FamilyToShow, public testing::WithParamInterface<View> {
  protected:
    void OnDialog(Window dialog) override {
        const std::vector<Window> controls = ControlsOf(dialog);
        if (dialog == done) return Press(dialog, IDCANCEL);
        done = dialog;
        count = static_cast<int>(controls.size());
        if (prepared) {
            const auto found = std::ranges::find(controls, prepared, Window_Id);
            if (found != controls.end()) Change(*found);
            return Press(dialog, IDOK);
        }
        changed = wanted < count && Change(controls[wanted]);
        if (wanted < count) control = Window_Id(controls[wanted]);
        Press(dialog, changed ? IDOK : IDCANCEL);
    }
    static void Press(Window dialog, int button) {
        Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
    }
    static bool Change(Window control) {
        const int id = Window_Id(control);
        if (IsSwitch(control)) {
            const bool before = Button_GetCheck(control);
            Window_SendMessage(control, BM_CLICK);
            return Button_GetCheck(control) != before;
        }
        if (IsField(control)) {
            std::u16string text = Window_GetText(control);
            const bool is_number = !text.empty() && text[0] >= u'0' && text[0] <= u'9';
            text = !is_number ? text + u" x" : text == u"1" ? u"2" : u"1";
            Window_SetText(control, text);
            return true;
        }
        const int rows = Combo_Count(control);
        if (rows < 2) return false;
        Combo_SetSel(control, (Combo_GetSel(control) + rows / 2) % rows);
        Window_SendCommand(Window_Parent(control), id, CBN_SELCHANGE, control);
        return true;
    }

    std::string Drawn() {
        const MetaFilePict picture = View_MakeMetafile(*main.chart);
        if (!picture.picture) return {};
        const Rect paper{0, 0, picture.width / 30 + 1, picture.height / 30 + 1};
        return Image_EncodePng(Image_Draw({paper.right, paper.bottom},
                                          [&](Device device) { MetaFile_Play(device, paper, picture); }));
    }

    int prepared = 0;  // a control to set before all else
    int wanted = 0, count = 0, control = 0;
    bool changed = false;
    Window done = nullptr;
};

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
