#pragma once
// The table of contents and the index of a book, as reports in running text. Neither needs a window.

#include <memory>

#include "reports/document/report_doc.h"

// The items behind it, with the numbers that they got last.
std::unique_ptr<ReportDoc> BookContentsReport_New(const ReportInput& input, RecordNo book);
// Of the last pagination (index_data.h).
std::unique_ptr<ReportDoc> BookIndexReport_New(const ReportInput& input, RecordNo book);
