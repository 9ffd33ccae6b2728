#include "charts/all_in_one/all_in_one_view.h"

#include "charts/all_in_one/forest_build.h"
#include "charts/all_in_one/forest_layout.h"
#include "platform/base/progress.h"
#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/styles/style.h"

namespace {

constexpr int kBuildingText = 271, kArrangingText = 273;
constexpr int kPassesKey = 448, kAlsoDownKey = 449;  // of the settings

// Fewer generations of the root's tree alone. False when there is no less to ask for.
bool AskForLess(AllInOneView& view) {
    const bool every_tree = view.Setting(Opt::EveryTree);
    if (every_tree) Style_SetValue(view.file(), view.style, Opt::EveryTree, 0);
    constexpr StyleKey keys[] = {Opt::AncestorGenerations, Opt::DescendantGenerations};
    return ChartView_LowerGenerations(view, keys, true) || every_tree;
}

}  // namespace

bool AllInOneView::Build() {
    const WaitBoxScope progress(kBuildingText);
    WaitBox_SetRange(0, 30);
    do forest = Forest_Build(file(), primary_individual, Forest_ReadScope(file(), style));
    while (forest.stopped && AskForLess(*this));
    if (forest.stopped) return false;

    WaitBox_SetLabel(kArrangingText);
    WaitBox_SetRange(30, 100);
    SheetMeasurer measurer(*this);
    const std::string_view section = Label(ProgramSection);
    const ForestSettings settings{.passes = Ini_GetInt(section, Label(kPassesKey), 0),
                                  .also_down = Ini_GetBool(section, Label(kAlsoDownKey), false),
                                  .path = RelationPath_GetEnds(file(), style)};
    ForestChart chart = Forest_Layout(forest, measurer, settings);
    const std::optional<Point> corner = ChartView_FrameChart(*this, chart.size);
    if (!corner) return false;
    chart.sheet.Move(corner->x, corner->y);
    sheets.push_back(std::move(chart.sheet));
    thick_frame = Setting(Opt::ThickRoot) ? primary_individual : 0;
    item_count = forest.generations;
    return true;
}

void AllInOneView::Clear() {
    SheetView::Clear();
    forest = {};
}

bool AllInOne_AreConnected(const ViewState& view, RecordNo a, RecordNo b) {
    const auto* chart = dynamic_cast<const AllInOneView*>(&view);
    return chart && !Forest_FindPath(chart->forest, {a, b}).empty();
}
