#pragma once
// The window of the research journal and of the name search's report: selection, keys and menus. What the
// rows are and do is list_content.h, how they look list_layout_view.h.

void NsView_Startup();
