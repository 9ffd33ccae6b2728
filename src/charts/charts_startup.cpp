/*
 * Ties each chart class to the kinds of view it draws: one class may serve several kinds, with cue
 * cards, and for some kinds commands it can't do, given by kind.
 */
#include "charts/charts_startup.h"

#include "charts/all_in_one/all_in_one_view.h"
#include "charts/fan/fan_view.h"
#include "charts/upright/hourglass_view.h"
#include "storage/styles/view_type.h"

void Charts_Startup() {
    ChartView_Enter<FanView>(AncestorFan, {16}, {CommandPeopleToInclude});
    ChartView_Enter<FanView>(DescendantFan, {17});
    ChartView_Enter<FanView>(HourglassFan, {18});
    ChartView_Enter<HourglassView>(HourglassTree, {20});
    ChartView_Enter<HourglassView>(VerticalTree, {27});
    ChartView_Enter<AllInOneView>(AllInOneTree, {22}, {CommandPeopleToInclude, CommandFormat});
}
