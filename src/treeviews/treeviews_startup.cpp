#include "treeviews/treeviews_startup.h"

#include "storage/styles/view_type.h"
#include "treeviews/ancestor/ancestor_view.h"
#include "treeviews/descendant/descendant_view.h"
#include "treeviews/format/format_dialogs.h"

void Treeviews_Startup() {
    ChartView_Enter<AncestorView>(AncestorTree, {2, 28}, {CommandPeopleToInclude});
    ChartView_Enter<DescendantView>(DescendantTree, {3, 29});
    ViewFmt_EnterDialogs();
}
