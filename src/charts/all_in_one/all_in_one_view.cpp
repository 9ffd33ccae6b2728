/*
 * Builds the chart that shows a whole family forest on one sheet. Build tries the wanted scope,
 * then smaller ones until Forest_Build no longer stops early, and settles for a part if none will
 * do. The forest is then laid out, framed and moved to its place on the sheet. It stays in the
 * view afterwards, because AllInOne_AreConnected searches it for paths.
 */
#include "charts/all_in_one/all_in_one_view.h"

#include <algorithm>
#include <utility>

#include "charts/all_in_one/forest_build.h"
#include "charts/all_in_one/forest_layout.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "texts/charts.h"
#include "texts/labels.h"

namespace {

constexpr StyleKey kGenerations[] = {Opt::AncestorGenerations, Opt::DescendantGenerations};

// Fewer generations of the root's tree alone. False when there is no less to ask for.
bool AskForLess(AllInOneView& view) {
    const bool every_tree = view.Setting(Opt::EveryTree);
    if (every_tree) Style_SetValue(view.file(), view.style, Opt::EveryTree, 0);
    // The first call may both drop the other trees and lower the generations. Dropping the trees
    // is less already, so it returns true even if the generations can't go down.
    return ChartView_LowerGenerations(view, kGenerations, true) || every_tree;
}

// So many generations would give the same tree again.
bool LeavesNobodyOut(const ForestScope& scope, const Forest& forest) {
    // Ancestors have negative generations. With 3 ancestor generations asked for, a box at -2
    // passes and one at -3 doesn't, as it lies at the limit. Boxes without an individual don't
    // count.
    return std::ranges::all_of(forest.boxes, [&](const ForestBox& box) {
        return !box.who.individual ||
               (-box.generation < scope.ancestors && box.generation < scope.descendants);
    });
}

// False when it has to be cut however few generations are asked for: marriages may lead on from family to
// family within a single one.
bool BuildWhole(AllInOneView& view) {
    const ForestScope wanted = Forest_ReadScope(view.file(), view.style);
    view.forest = Forest_Build(view.file(), view.primary_individual, wanted);
    bool unrelated = wanted.unrelated;
    while (view.forest.stopped && AskForLess(view)) {
        const ForestScope scope = Forest_ReadScope(view.file(), view.style);
        // A scope that cuts nobody off would stop again, so the build is skipped and less is asked
        // for. If unrelated people were wanted, the first round builds regardless: AskForLess has
        // just changed EveryTree, which the test on generations can't see.
        if (std::exchange(unrelated, false) || !LeavesNobodyOut(scope, view.forest))
            view.forest = Forest_Build(view.file(), view.primary_individual, scope);
    }
    return !view.forest.stopped;
}

void BuildPart(AllInOneView& view) {
    ForestScope scope = Forest_ReadScope(view.file(), view.style);
    scope.partly = true;
    view.forest = Forest_Build(view.file(), view.primary_individual, scope);
    ChartView_Ask(view, Text::OnlyAPart, MB_OK | MB_ICONEXCLAMATION);
}

}  // namespace

bool AllInOneView::Build() {
    const WaitBoxScope progress(Text::BuildingTree);
    WaitBox_SetRange(0, 30);
    // Kept because AskForLess writes lower numbers into the style. If even those fail, the part is
    // built with the numbers first asked for.
    const std::uint32_t ancestors = Setting(Opt::AncestorGenerations),
                        descendants = Setting(Opt::DescendantGenerations);
    if (!BuildWhole(*this)) {
        Style_SetValue(file(), style, Opt::AncestorGenerations, ancestors);
        Style_SetValue(file(), style, Opt::DescendantGenerations, descendants);
        BuildPart(*this);
    }

    WaitBox_SetLabel(Text::Arranging);
    WaitBox_SetRange(30, 100);
    SheetMeasurer measurer(*this);
    const std::string_view section = Label(Name::ProgramSection);
    const ForestSettings settings{.also_down = Ini_GetBool(section, Label(Name::AlsoDownKey), false),
                                  .path = RelationPath_GetEnds(file(), style)};
    ForestChart chart = Forest_Layout(forest, measurer, settings);
    const std::optional<Point> corner = ChartView_FrameChart(*this, chart.size);
    // Without a corner the build fails before any sheet is added.
    if (!corner) return false;
    // The layout doesn't know its place on the page; the corner shifts it there before the sheet
    // is handed over.
    chart.sheet.Move(corner->x, corner->y);
    sheets.push_back(std::move(chart.sheet));
    thick_frame = Setting(Opt::ThickRoot) ? primary_individual : 0;
    item_count = forest.generations;
    return true;
}

void AllInOneView::Clear() {
    SheetView::Clear();
    // The forest goes with the sheets made from it, so no connection is looked up in a chart that
    // is gone.
    forest = {};
}

bool AllInOne_AreConnected(const ViewState& view, RecordNo a, RecordNo b) {
    const auto* chart = dynamic_cast<const AllInOneView*>(&view);
    // Another kind of view gives false, and so do two people without a path between them in the
    // forest.
    return chart && !Forest_FindPath(chart->forest, {a, b}).empty();
}
