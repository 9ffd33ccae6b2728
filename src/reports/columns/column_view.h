#pragma once
// The one view that shows the twelve reports of report_rows.h.

void ColRpt_Startup();
