#pragma once
// One run over the trees of a CD: its settings, reports and record files. MUNGE gives it a list of trees,
// RPXALL a single one.

#include <array>
#include <string>

#include "model/kin/life_estimate.h"
#include "rpx/base/run.h"
#include "rpx/clean/bogon_rules.h"
#include "rpx/disc/stage_log.h"
#include "rpx/munge/cd_options.h"
#include "rpx/munge/versions.h"

// Fields of the status window.
enum RpxCdField {
    RpxCdNumber = 100,
    RpxCdStarted,
    RpxCdRange,
    RpxCdIndividuals,
    RpxCdFiles,
    RpxCdProcessed,
    RpxCdSkipped,
    RpxCdErrors,
    RpxCdWarnings,
    RpxCdBogus,
    RpxCdBogusLabel,
    RpxCdTree,
    RpxCdTreeSince,
    RpxCdTreeSize = 114,
    RpxCdOptionsText = 116,
    RpxCdStep = 118,
};

struct RpxCdJob {
    int cd = 0;
    RpxCdOptions options;
    std::string folder;         // the CD's work folder
    std::string working;        // for the copy that is worked on
    std::string books = {};     // where trees with books are kept whole; empty: nowhere
    bool is_automatic = false;  // trees have no numbers, and there is no list of those done
};

struct RpxCdLimits {
    RpxCdLimits();  // from the settings
    std::size_t data_error_percent, names, animals, young_parent_percent, largest_file, fewest_individuals;
};

struct RpxCdRun {
    // Loads the rules and settles the files that are there already with the operator. Raises.
    RpxCdRun(RpxRun& whole_run, RpxCdJob what, RpxStageLog& stage_log);
    ~RpxCdRun();  // reports without a line are deleted
    RpxCdRun(const RpxCdRun&) = delete;
    RpxCdRun& operator=(const RpxCdRun&) = delete;

    void Log(RpxNumber number, const RpxError& error, bool is_warning);
    // A bogus or odd tree is only a warning unless the operator chose to reject such; then it is answered.
    RpxError Soften(RpxNumber number, const RpxError& error);
    void Count(std::size_t& counter, RpxCdField field, std::size_t more = 1);

    RpxRun& run;
    const RpxCdJob job;
    const RpxCdLimits limits;
    RpxStageLog& log;
    const BogonRules rules;
    const LifeEstimator estimator;
    RpxAppendFile bogon_report, trigger_report, changes_report, place_report;
    RpxAppendFile individuals, trees, done;  // switched off in a run that writes reports only
    std::size_t individual_count = 0, warning_count = 0, bogus_count = 0;
};

inline bool Rpx_IsBogusCode(int code) { return code >= RPX_TREE_BOGON_DATA && code <= RPX_TREE_BOGON_ANIMAL; }

struct RpxTree {
    std::string source;     // is only read
    RpxVersionPaths paths;  // of the three copies
    bool is_old = false;    // see RpxPreResult
};
// Why the tree isn't to be processed, if there is a reason.
RpxError RpxCd_PrepareTree(RpxCdRun& cd, const RpxTree& tree);
// Checks, cleans, strips and copies it, and appends its records. When that fails, nothing of it is left.
RpxError RpxCd_ProcessTree(RpxCdRun& cd, const RpxTree& tree);
