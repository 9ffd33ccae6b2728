// Where the All-in-One tree and the fans put each box and line of a family that has everything, compared with
// tests/looks.

#include <cmath>

#include "Tree/knotted_family.h"
#include "charts/all_in_one/forest_build.h"
#include "charts/all_in_one/forest_layout.h"
#include "charts/fan/fan_layout.h"
#include "support/kept_text.h"

namespace {

struct ChartPlacesTest : KnottedFamily {
    std::string text;
};

TEST_F(ChartPlacesTest, AllInOne) {
    const struct {
        const char* heading;
        const char* root;
        ForestScope scope;
        bool also_down;
    } cases[] = {
        {"from the eldest", "Ingo", {}, false},
        {"from the cousins' child, boxes down", "Xaver", {}, true},
        {"with step-families, in the family's order",
         "Dora",
         {.step_families = true, .family_order = true},
         true},
        {"two generations up, three down",
         "Carl",
         {.ancestors = 2, .descendants = 3, .step_families = true},
         false},
    };
    // Strangers, some of them alone.
    Add("Theo + Lisa: Rudi");
    // Somebody without any family, who only appears when solitary people are asked for.
    Person();
    TestMeasurer measurer;
    for (const auto& [heading, root, scope, also_down] : cases)
        for (const bool strangers : {false, true}) {
            // The cases are constant, so each one is copied before the strangers are switched on.
            // Every case is thus noted twice, and the two texts show what the strangers change.
            ForestScope wanted = scope;
            wanted.unrelated = wanted.solitary = strangers;
            Forest forest = Forest_Build(*file, (*this)[root], wanted);
            // The path between the two relatives is the same in all cases, so its lines are part
            // of the kept places as well.
            const ForestChart chart = Forest_Layout(
                forest, measurer, {.also_down = also_down, .path = {(*this)["Xaver"], (*this)["Quirin"]}});
            text += std::string(heading) + (strangers ? ", and strangers" : "") + ": " +
                    std::to_string(chart.size.width) + "x" + std::to_string(chart.size.height) + ", " +
                    std::to_string(forest.generations) + " generations\n" + Text(chart.sheet);
        }
    ExpectAsKept("places_of_all_in_one", text);
}

TEST_F(ChartPlacesTest, Fans) {
    // In tenths.
    const auto degrees = [](double angle) {
        // A right angle, pi / 2, becomes 900. Rounding to whole tenths keeps tiny differences in
        // floating point out of the kept text.
        return std::to_string(std::lround(angle * 1800 / std::numbers::pi));
    };
    const auto note = [&](const FanChart& fan) {
        for (const FanSegment& box : fan.segments)
            text += "  " + std::to_string(box.generation) + " " + Name(box.who) + " " +
                    degrees(box.shape.start) + "-" + degrees(box.shape.end) + " at " +
                    std::to_string(std::lround(box.shape.inner)) + "-" +
                    std::to_string(std::lround(box.shape.outer)) + (box.inwards ? " inwards" : "") + "\n";
        // Ordinary lines and the marked path are written in separate rows, so a stroke that moves
        // from one to the other shows up as a change.
        for (const auto& [kind, strokes] : {std::pair("lines", &fan.lines), {"path", &fan.path}}) {
            text += std::string("  ") + kind + ":";
            for (const FanStroke& stroke : *strokes)
                text += "  " + degrees(stroke.angle1) + "@" + std::to_string(std::lround(stroke.radius1)) +
                        "-" + degrees(stroke.angle2) + "@" + std::to_string(std::lround(stroke.radius2));
            text += "\n";
        }
    };
    // The fan takes its box sizes as floating point numbers, so the whole sizes of the common test
    // measurer are converted here.
    const auto measure = [](const ChartPerson& who) {
        const Extent size = TestMeasurer().Box(who);
        return FanBoxSize{static_cast<double>(size.width), static_cast<double>(size.height)};
    };
    // The names are looked up by the number of the kind, so they must stand in the order of
    // FanKind.
    static constexpr const char* kinds[] = {"ancestors", "descendants", "both"};
    for (const FanKind kind : {FanKind::Ancestors, FanKind::Descendants, FanKind::Hourglass})
        for (const FanDensity density : {FanDensity::Generous, FanDensity::Condensed, FanDensity::Squished}) {
            const int n = static_cast<int>(density);
            // The root depends on the kind and the density, so that the fans do not all show the
            // same people. Blank spouses are only asked for in the fan that goes both ways.
            Lineage lineage(*file,
                            (*this)[kind == FanKind::Ancestors         ? "Anton"
                                    : density == FanDensity::Condensed ? "Ulf"
                                                                       : "Adam"],
                            {.ancestors = kind == FanKind::Descendants ? 1 : 9,
                             .descendants = kind == FanKind::Ancestors ? 0 : 9,
                             .blank_spouses = kind == FanKind::Hourglass});
            // The path has to be marked before the layout, which gets nothing but the lineage to
            // tell it which strokes belong to the path.
            Lineage_MarkPath({&lineage.root()},
                             kind == FanKind::Ancestors ? RelationEnds{(*this)["Xaver"], (*this)["Berta"]}
                                                        : RelationEnds{(*this)["Dora"], (*this)["Max"]},
                             WayToMother::OverFather);
            // For n from 1 to 3 the shift gives 90, 180 and 360 degrees. The three switches each
            // differ for another n, so every one of them is seen both on and off without trying
            // all combinations.
            const FanSettings settings{.kind = kind,
                                       .degrees = 90 << (n - 1),
                                       .shape = n - 1,
                                       .density = density,
                                       .density_below = density,
                                       .same_depth = n == 2,
                                       .centred = n != 3,
                                       .flip_text = n != 1};
            text += std::string(kinds[static_cast<int>(kind)]) + ", density " + std::to_string(n) + "\n";
            note(Fan_Layout(lineage, settings, measure));
        }
    // Branches that are wide near the root, far from it, or nowhere.
    for (const char* family :
         {"Root + -: Ann Ben Cid Dan Eli", "Ann + -: Fay Gil Hal Ian Jim Kay Lee Meg Ned", "Ben + -: Oz",
          "Oz + -: Pam", "Pam + -: Quy Ron Sue Ted Una Vic Wim", "Cid + -: Xia", "Eli + Zoe: Yul Abe",
          "Abe + -: Bob Cal", "Cal + -: Deb"})
        Add(family);
    // The same family is laid out in each angle and density, so that differences in the kept text
    // come from these two alone. From Root it goes down four generations, as by Ben, Oz and Pam to
    // Quy, so a limit of 9 cuts nobody off.
    for (const int degrees : {90, 180, 360})
        for (const FanDensity density : {FanDensity::Condensed, FanDensity::Squished}) {
            text += "branches, " + std::to_string(degrees) + " degrees, density " +
                    std::to_string(static_cast<int>(density)) + "\n";
            // The lineage is a temporary that lives until the whole statement ends, so the people
            // in the segments can still be read while they are noted.
            note(Fan_Layout(Lineage(*file, (*this)["Root"], {.descendants = 9}),
                            {.kind = FanKind::Descendants, .degrees = degrees, .density = density}, measure));
        }
    // All fans are compared in one go at the end, so one run shows every place that has moved.
    ExpectAsKept("places_of_fans", text);
}

}  // namespace
