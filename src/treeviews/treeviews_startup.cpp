/*
 * Ties each chart class to its view type, so a new kind of tree needs its own call here. The
 * commands passed along differ: the timeline has four, the ancestor tree one, the descendant tree
 * none.
 */
#include "treeviews/treeviews_startup.h"

#include "storage/styles/view_type.h"
#include "treeviews/ancestor/ancestor_view.h"
#include "treeviews/descendant/descendant_view.h"
#include "treeviews/format/format_dialogs.h"
#include "treeviews/outline/outline_view.h"
#include "treeviews/timeline/timeline_view.h"

void Treeviews_Startup() {
    ChartView_Enter<AncestorView>(AncestorTree, {2, 28}, {CommandPeopleToInclude});
    ChartView_Enter<DescendantView>(DescendantTree, {3, 29});
    ChartView_Enter<TimelineChart>(
        TimelineView, {19},
        {CommandGenerations, CommandOptions, CommandMaximumWidths, CommandBackgroundPicture});
    Outline_EnterView();
    ViewFmt_EnterDialogs();
}
