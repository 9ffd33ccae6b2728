#pragma once
// The two reports about the sources of the people to include. Making one reads them all, and advances the
// progress box.

#include <memory>

#include "reports/document/report_doc.h"

// Each cited master source once, by author; then, on request, the citations that name none.
std::unique_ptr<ReportDoc> BiblioRpt_Create(const ReportInput& input);

// People, then their marriages, with each fact and what is cited for it.
std::unique_ptr<ReportDoc> DocEvtRpt_Create(const ReportInput& input);
// The values of Opt::DocumentedWhom and Opt::DocumentedWhat.
enum Documented : std::uint32_t { DocumentedOnly, UndocumentedOnly, DocumentedOrNot };
