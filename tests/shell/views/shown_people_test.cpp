// Whom each kind of view shows: they are marked for export and deletion, and each of them can be clicked.

#include <optional>
#include <set>

#include "platform/base/resources/texts.h"
#include "shell/views/family_to_show.h"
#include "storage/pages/page_cache.h"
#include "storage/styles/view_type.h"
#include "viewkit/view/view_state.h"

namespace {

// Opens each kind of view in the table on the family from FamilyToShow and compares the given
// names found there with the expected ones. Marked has the view flag its people in the file and
// collects those flagged; Clicked sends clicks all over the view and asks after each one who was
// hit. Both collect names in a set, so the strings are in alphabetical order and somebody shown
// twice counts once.
const std::string kUp = "Adam Knut Liv Nils Odd Olga Otto Per Rut Sara Tone ",
                  kDown = "Adam Berta Clara Dag Eva Finn Gerd Gus Hanna Ida Kai Mons ",
                  // Odd and Tone are a generation further up.
    kBoth = "Adam Berta Clara Dag Eva Finn Gerd Gus Hanna Ida Kai Knut Liv Mons Nils Olga Otto Per Rut Sara ",
                  kRelatives =
                      "Adam Berta Clara Dag Eva Finn Gerd Gus Hanna Ida Kai Knut Liv Mons Nils Odd "
                      "Olga Otto Per Rut Sara Tone Ulf ",
                  kEverybody = " " + kRelatives;  // with two who have no names
// An empty `clicked` differs from a missing one: for CalendarView it says that no click finds
// anybody, while without a value the clicks must find the same people as the marks.
const struct {
    int kind;
    std::string people;
    std::optional<std::string> clicked = {};  // when these are others
} kShown[] = {
    {AncestorTree, kUp},
    {DescendantTree, kDown},
    {OutlineTree, kDown},
    {TimelineView, kEverybody},
    {AncestorFan, kUp},
    {DescendantFan, kDown},
    {HourglassFan, kBoth},
    {HourglassTree, kBoth},
    {VerticalTree, "Adam Berta Clara Knut Liv Nils Olga Otto Per Rut Sara "},
    {AllInOneTree, kRelatives},
    {CustomReport, kEverybody},
    {KinshipReport,
     "Adam Berta Clara Dag Eva Finn Gerd Gus Hanna Ida Kai Knut Liv Nils Odd Olga Otto Per Rut Sara Tone "
     "Ulf "},
    {CalendarView, "Ida Kai ", ""},
    {LabelsView, " Adam Finn Gerd Gus Hanna Ida Kai Knut Liv Nils Odd Olga Otto Per Rut Sara Tone Ulf "},
    {DataErrorsReport, "Ida "},
    {MedicalReport, "Adam "},
    {AddressReport, "Adam Berta Clara Dag Eva Ida Mons "},
    {BirthdayReport, "Ida Kai "},
    {MarriageReport,
     "Adam Berta Clara Dag Eva Finn Gerd Gus Hanna Knut Liv Nils Odd Olga Otto Per Rut Sara Tone ",
     "Adam Dag Finn Gus Knut Nils Odd Otto Per "},
    {ParentageReport, kEverybody},
    {AlternateFactsReport, "Adam "},
};

class ShownPeople : public FamilyToShow {
  protected:
    std::set<std::string> Marked() {
        // Flags from the kind before would count for this one, too.
        Cache_ClearMarks(*main.app.file);
        Window_SendMessage(main.chart->window, VIEW_MARK_SELECTED, IND_TEMP_1);
        std::set<std::string> names;
        for (RecordNo n = 1; n < Ind_GetTableSize(*main.app.file); ++n)
            if (Ind_GetFlag(*main.app.file, n, IND_TEMP_1)) names.insert(NameOf(n));
        return names;
    }
    // By clicks an eighth of an inch apart, all over the view.
    std::set<std::string> Clicked() {
        constexpr int step = ViewInch / 8;
        ViewState& view = *main.chart;
        std::set<std::string> names;
        // A paged view is searched from page 1 to its last page within the printable area. Any
        // other gets a single round as page 0 over its whole content.
        for (int page = view.paged ? 1 : 0; page <= (view.paged ? view.pages_down : 0); ++page)
            for (int y = 0; y < (view.paged ? view.page_metrics.printable.cy : view.content.cy); y += step)
                for (int x = 0; x < (view.paged ? view.page_metrics.printable.cx : view.content.cx);
                     x += step) {
                    const ViewPoint at{view.origin.x + x, view.origin.y + y, page};
                    // The address of a local point can be passed, because a sent message has been
                    // handled by the time the call returns.
                    Window_SendMessage(view.window, VIEW_CLICK, WM_LBUTTONDOWN, AsParam(&at));
                    if (const auto n = Window_SendMessage(view.window, VIEW_GET_INDIVIDUAL))
                        names.insert(NameOf(static_cast<RecordNo>(n)));
                }
        return names;
    }
    std::string NameOf(RecordNo n) const {
        // Somebody without a name gives an empty string. The set keeps it once and sorts it first,
        // so two such people become the single space at the start of kEverybody.
        return ToUtf8(Name_GetPart(Ind_GetName(*main.app.file, n), NameGiven)).substr(0, 5);
    }
    static std::string Joined(const std::set<std::string>& names) {
        std::string all;
        for (const std::string& name : names) all += name + ' ';
        return all;
    }
};

TEST_F(ShownPeople, AreMarkedAndCanBeClicked) {
    for (const auto& [kind, people, clicked] : kShown) {
        SCOPED_TRACE(ToUtf8(String_Load(1184 + kind)));
        Main_ShowView(main, kind);
        Run();
        // Marked and Clicked both use the chart, so there is no going on without one.
        ASSERT_TRUE(main.chart);
        EXPECT_EQ(Joined(Marked()), people);
        EXPECT_EQ(Joined(Clicked()), clicked.value_or(people));
    }
}

}  // namespace
