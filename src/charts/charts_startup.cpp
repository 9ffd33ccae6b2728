#include "charts/charts_startup.h"

#include "charts/all_in_one/all_in_one_view.h"
#include "charts/fan/fan_view.h"
#include "charts/upright/hourglass_view.h"
#include "storage/styles/view_type.h"
#include "viewkit/view/view_registry.h"

namespace {

template <class View>
void Enter(ViewType kind, int cue_card, std::set<int> lacks = {}) {
    const auto record = [lacks](int type, AppState& workspace) -> std::unique_ptr<ViewState> {
        auto view = std::make_unique<View>();
        ChartView_Init(*view, type, workspace);
        view->unsupported.insert(lacks.begin(), lacks.end());
        return view;
    };
    ViewKind_SetMaker({kind}, {.record = record, .create = [cue_card](ViewState& view) {
                                   return ChartView_CreateWindow(view, cue_card);
                               }});
}

}  // namespace

void Charts_Startup() {
    Enter<FanView>(AncestorFan, 16, {CommandPeopleToInclude});
    Enter<FanView>(DescendantFan, 17);
    Enter<FanView>(HourglassFan, 18);
    Enter<HourglassView>(HourglassTree, 20);
    Enter<HourglassView>(VerticalTree, 27);
    Enter<AllInOneView>(AllInOneTree, 22, {CommandPeopleToInclude, CommandFormat});
}
