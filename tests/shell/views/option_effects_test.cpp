// Every option does something, and Undo takes it back. The whole program runs: in each kind of view one
// control after the other is set otherwise in the dialogs of options, and what the view draws is compared.

#include <map>
#include <set>

#include "model/facts/facts.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/ui/images/image.h"
#include "shell/views/option_controls.h"
#include "shell/whole_program.h"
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
    {VerticalTree, "O1003 "},  // two generations fewer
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

class OptionEffects : public WholeProgram, public testing::WithParamInterface<View> {
  protected:
    // A family with something to show for most options.
    OptionEffects() {
        std::unique_ptr<FamilyFile> file = Db_Open(main.first_file);
        const auto person = [&](std::u16string_view name, Sex sex, int born, int died,
                                std::u16string_view place) {
            const RecordNo n = Rec_NewInd(*file, sex);
            Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
            Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 3, 4, DatePlain));
            if (died) Ind_SetFactDate(*file, n, IND_DATE_1, DateSet(died, 0, 0, DateAbout));
            Ind_SetFactLine(*file, n, IND_LINE_0, place);
            return n;
        };
        const auto family = [&](RecordNo husband, RecordNo wife, int year,
                                std::initializer_list<RecordNo> children) {
            const RecordNo marriage = Rec_NewMrg(*file);
            Rec_AddMarriage(*file, husband, marriage, true);
            Rec_AddMarriage(*file, wife, marriage, false);
            Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(year, 5, 6, DatePlain));
            for (const RecordNo child : children) Rec_AddChild(*file, child, {marriage});
            return marriage;
        };
        const RecordNo adam = person(u"Adam Paul Berg", SexMale, 1850, 1920, u"Boston, Massachusetts"),
                       berta = person(u"Berta Dahl", SexFemale, 1852, 1880, u"Oslo, Norway"),
                       clara = person(u"Clara Eng", SexFemale, 1860, 1930, u"Boston, Massachusetts"),
                       dag = person(u"Dag Berg", SexMale, 1875, 1950, u"Bergen, Norway"),
                       eva = person(u"Eva Berg", SexFemale, 1885, 1960, u"Cambridge, Massachusetts"),
                       finn = person(u"Finn Berg", SexMale, 1900, 0, u"Boston, Massachusetts"),
                       gerd = person(u"Gerd Holm", SexFemale, 1876, 1970, u"Oslo, Norway"),
                       ida = person(u"Ida Berg", SexFemale, 1990, 0, u"Boston, Massachusetts"),
                       otto = person(u"Otto Berg", SexMale, 1820, 1890, u"Voss, Norway"),
                       olga = person(u"Olga Voll", SexFemale, 1825, 1899, u"Voss, Norway"),
                       ulf = person(u"Ulf Berg", SexMale, 1853, 1900, u"Voss, Norway"),
                       gus = person(u"Gus Lund", SexMale, 1880, 1940, u"Oslo, Norway"),
                       hanna = person(u"Hanna Lund", SexFemale, 1905, 1999, u"Oslo, Norway"),
                       kai = person(u"Kai Berg", SexMale, 1930, 0, u"Oslo, Norway"),
                       per = person(u"Per Voll", SexMale, 1790, 1860, u"Voss, Norway"),
                       sara = person(u"Sara Voll", SexFemale, 1792, 1870, u"Voss, Norway"),
                       nils = person(u"Nils Berg", SexMale, 1785, 1850, u"Voss, Norway"),
                       rut = person(u"Rut Moe", SexFemale, 1795, 1871, u"Voss, Norway"),
                       knut = person(u"Knut Voll", SexMale, 1760, 1820, u"Voss, Norway"),
                       liv = person(u"Liv Aas", SexFemale, 1765, 1830, u"Voss, Norway"),
                       odd = person(u"Odd Voll", SexMale, 1730, 1800, u"Voss, Norway"),
                       tone = person(u"Tone Vik", SexFemale, 1735, 1801, u"Voss, Norway");
        // Cousins married, both above and below him; and a child in each line was adopted.
        family(odd, tone, 1759, {knut});
        family(knut, liv, 1785, {per, sara});
        family(nils, sara, 1818, {otto});
        Rec_AddChild(*file, olga, {family(per, rut, 1820, {}), {ParentageAdopted}, {ParentageAdopted}});
        family(otto, olga, 1849, {adam, ulf});
        const RecordNo wedding = family(adam, berta, 1874, {dag});
        const RecordNo second = family(adam, clara, 1884, {eva});
        family(gus, eva, 1904, {hanna});
        family(finn, hanna, 1928, {kai});
        Rec_AddChild(*file, person(u"Mons Lie", SexMale, 1887, 1950, u"Oslo, Norway"),
                     {second, {ParentageAdopted}, {ParentageAdopted}});
        family(dag, gerd, 1899, {finn, ida});
        Ind_SetTitle(*file, adam, u"Dr.");
        Ind_SetName(*file, adam, IND_AKA, Name_SetText(u"Paul Hill"));
        Ind_SetRefNum(*file, adam, u"R7");
        Ind_SetFactDate(*file, adam, IND_DATE_0, DateSet(1851, 0, 0, DatePlain), 1);
        Ind_SetFactLine(*file, adam, IND_DEATH_CAUSE, u"Fever");
        Ind_SetFactLine(*file, adam, IND_STREET_1, u"Main St.");
        Ind_SetFactLine(*file, ida, IND_STREET_1, u"High St.");
        Note_Set(*file, IndRef(adam), u"He kept bees.");
        Note_Set(*file, MrgRef(wedding), u"It rained.");
        const RecordNo source =
            Cite_NewSourceWithFields(*file, {.title = u"Wills", .author = u"Abel", .comments = u"Torn"});
        Cite_Add(*file, IndRef(adam), IND_DATE_0, {.source = source, .text = u"the boy", .page = u"3"});
        Cite_Add(*file, MrgRef(wedding), MRG_DATE_0, {.footnote = u"Told by Olga."});
        DBPrefsSetCurrentInd(*file, adam);
        Db_Close(file);
    }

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
