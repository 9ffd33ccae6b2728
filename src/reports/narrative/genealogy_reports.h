#pragma once
// The three genealogy reports of the input's root.

#include <memory>

#include "reports/document/report_doc.h"

// Descendants. Those with children are numbered and have a paragraph of their own.
std::unique_ptr<ReportDoc> RegisterRpt_Create(const ReportInput& input);
// Descendants. All are numbered; "+" marks those who have a paragraph of their own.
std::unique_ptr<ReportDoc> NgsRpt_Create(const ReportInput& input);
// Ancestors, couple by couple: the father of n is 2n, the mother 2n + 1.
std::unique_ptr<ReportDoc> AhnentafelRpt_Create(const ReportInput& input);
