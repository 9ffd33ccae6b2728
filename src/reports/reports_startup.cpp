/*
 * Starts the report modules one after the other, first the four kinds of views and then the two
 * sets of dialogs, keeping no state itself.
 */
#include "reports/reports_startup.h"

#include "reports/calendar/calendar_view.h"
#include "reports/columns/column_view.h"
#include "reports/document/source_report_dialogs.h"
#include "reports/fgs/sheet_view.h"
#include "reports/labels/label_view.h"
#include "reports/narrative/genealogy_dialogs.h"

void Reports_Startup() {
    ColRpt_Startup();
    FgsView_Startup();
    CalView_Startup();
    LabelView_Startup();
    GenealogyReports_Enter();
    SourceReports_Enter();
}
