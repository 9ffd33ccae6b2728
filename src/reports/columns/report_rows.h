#pragma once
// The twelve reports of columns: each is a function from the file and a style to rows. None of them stores
// anything; the user may stop them (ErrorCancelled).

#include "tables/layout/row_layout.h"

struct ReportSource {
    FamilyFile& file;
    RecordNo style;
    RecordNo root = 0;  // whose relatives
};

struct ReportTable {
    std::unique_ptr<RptRows> rows = {};  // they read the file when they are asked
    std::vector<std::u16string> headings = {};
    std::vector<std::size_t> relatives = {};  // of the name index's marked list: where each one's rows begin
};

// These two leave the relatives in the name index's marked list, where the toolbar's name box looks for them.
ReportTable Kinship_Table(const ReportSource& source);       // with civil and canon degrees
ReportTable Relationship_Table(const ReportSource& source);  // with birth dates

// Their columns are the style's items.
ReportTable Custom_Table(const ReportSource& source);
ReportTable Medical_Table(const ReportSource& source);
ReportTable Address_Table(const ReportSource& source);
ReportTable Birthday_Table(const ReportSource& source);
ReportTable Parentage_Table(const ReportSource& source);
ReportTable LdsOrdinance_Table(const ReportSource& source);
ReportTable Marriage_Table(const ReportSource& source);
ReportTable LdsSealing_Table(const ReportSource& source);

ReportTable AlternateFacts_Table(const ReportSource& source);
ReportTable DataErrors_Table(const ReportSource& source);
