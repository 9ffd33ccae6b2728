#pragma once
// Judges a tree by the rules for bogus data, and writes a line for each finding.

#include "rpx/base/append_file.h"
#include "rpx/base/tool_error.h"
#include "rpx/clean/bogon_rules.h"
#include "rpx/submission/submit_data.h"

// So many findings of a kind make a tree bogus. One bad word does.
struct BogonLimits {
    std::size_t names = 1, animals = 1, young_parents = 1;
};

// TREE_BOGON_TRIGGER, _FICTIONAL or _ANIMAL, the last whose limit is reached; else no error. The findings
// count also when the report is switched off.
RpxError Bogon_CheckTree(const BogonRules& rules, const FamilyFile& file, RpxNumber number,
                         const RpxSubmitData* submitter, const BogonLimits& limits, RpxAppendFile& report);

// A line of this report and of the report of changes: what kind it is, by a tool text, and the message.
std::string Rpx_ReportLine(int kind, const std::string& message);
std::string Rpx_PersonText(const FamilyFile& file, RecordNo individual);  // "(no name)" for 0
