// How a chart is cut into pages: joined on endless paper, with a strip in common, in the middle of its paper,
// and after a box was moved over the edge. All that follows from it, across and down.

#include <gtest/gtest.h>

#include <sstream>

#include "support/kept_text.h"
#include "viewkit/box_view.h"

namespace {

// Cuts six charts into pages on four kinds of paper, centred or not, and gathers the results as
// lines of one text. The view and its window are shared by the whole run: a round first replaces
// the paper, then gives the view an extent and, except for the endless chart, a content rectangle
// that begins left of and above zero. PagesOf reads the outcome back from the view, so it has to
// follow the call it reports on.
std::string PagesOf(const ViewState& view) {
    std::ostringstream text;
    text << view.pages_across << " x " << view.pages_down << " pages, " << view.total_width << " x "
         << view.total_height << " with their margins, moved by " << view.centring.x << ", "
         << view.centring.y << (view.too_wide ? ", too wide" : "") << (view.too_tall ? ", too tall" : "");
    return text.str();
}

TEST(PageGeometry, OfChartsOnEachKindOfPaper) {
    BoxView view;
    MainWindow main;
    View_InitState(view, 3, &main.owner);
    View_CreateWindow(view, BoxView_WndProc);
    const struct {
        const char* name;
        Size size;
    } charts[] = {{"small", {9000, 7000}},           {"wide", {60000, 7000}},
                  {"tall", {9000, 70000}},           {"a page", {18000, 24000}},
                  {"a little more", {18001, 24001}}, {"endless", {2'000'000'000, 2'000'000'000}}};
    std::ostringstream all;
    for (const char* paper : {"sheets", "overlapping sheets", "joined across", "joined down"}) {
        for (const bool centred : {false, true}) {
            all << paper << (centred ? ", centred" : "") << "\n";
            const std::string kind = paper;
            // Assigning a fresh value puts the overlap and both joins back to their defaults, so
            // nothing of the paper before remains.
            PageMetrics& page = view.page_metrics = {.margins = {1000, 1300, 1400, 1100}};
            if (kind == "overlapping sheets") page.overlap = {600, 500};
            page.join_across = kind == "joined across";
            page.join_down = kind == "joined down";
            view.center_across = view.center_down = centred;
            for (const auto& chart : charts) {
                View_SetExtent(view, chart.size.cx, chart.size.cy);
                all << "  " << chart.name << ": " << PagesOf(view) << "\n";
                if (chart.size.cx > 1'000'000) continue;
                // A third of the width and a quarter of the height: the small chart then runs from
                // -3000, -1750 to 6000, 5250 and keeps its size.
                const Size over{chart.size.cx / 3, chart.size.cy / 4};
                View_SetContentRect(view,
                                    {-over.cx, -over.cy, chart.size.cx - over.cx, chart.size.cy - over.cy});
                all << "    moved over the edge: " << PagesOf(view) << "\n";
            }
        }
    }
    ExpectAsKept("page_geometry", all.str());
}

}  // namespace
