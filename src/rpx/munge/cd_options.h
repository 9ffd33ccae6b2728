#pragma once
// What a run of MUNGE does.

#include <string>

struct RpxCdOptions {
    // Without these two a finding is a warning.
    bool reject_bogus = false, reject_insane = false;
    bool estimate = true;
    // The living are stripped. Without that nothing may be published, so the run writes reports only.
    bool standardize = true;
    bool collect = true;  // the index entries, and what the lists say of a tree
    bool verify_submitter = true;
    bool bogon_report = true, trigger_report = true, changes_report = true, place_report = true;
    bool convert_format = false;  // asked for, but no step reads it: all three versions are always written
};

// In the order of their boxes.
inline constexpr bool RpxCdOptions::*RpxCdSwitches[] = {
    &RpxCdOptions::reject_bogus, &RpxCdOptions::reject_insane,  &RpxCdOptions::estimate,
    &RpxCdOptions::standardize,  &RpxCdOptions::collect,        &RpxCdOptions::verify_submitter,
    &RpxCdOptions::bogon_report, &RpxCdOptions::trigger_report, &RpxCdOptions::changes_report,
    &RpxCdOptions::place_report, &RpxCdOptions::convert_format};

inline constexpr RpxCdOptions RpxPreliminaryRun{.estimate = false, .standardize = false, .collect = false};
inline constexpr RpxCdOptions RpxProductionRun{
    .bogon_report = false, .trigger_report = false, .changes_report = false, .place_report = false};

std::string RpxCdOptions_Summary(const RpxCdOptions& options);  // "All processing; No reports"
