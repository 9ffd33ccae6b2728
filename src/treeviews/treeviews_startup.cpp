#include "treeviews/treeviews_startup.h"

#include "treeviews/format/format_dialogs.h"

void Treeviews_Startup() { ViewFmt_EnterDialogs(); }
