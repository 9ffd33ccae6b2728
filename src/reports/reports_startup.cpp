#include "reports/reports_startup.h"

#include "reports/document/source_report_dialogs.h"
#include "reports/narrative/genealogy_dialogs.h"

void Reports_Startup() {
    GenealogyReports_Enter();
    SourceReports_Enter();
}
