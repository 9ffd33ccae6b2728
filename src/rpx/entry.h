#pragma once
// The command line of the batch processor, and the run of one stage.

#include <string>
#include <vector>

#include "rpx/base/run.h"

enum class RpxMode { None = 0, Load, In, Munge, Index, All = 8, Convert, SkeletonTree };

struct RpxCommandLine {
    RpxMode mode = RpxMode::None;
    RpxSwitches switches;
    std::vector<std::string> ignored;
};
// The stage's keyword, in any case, and then its switches.
RpxCommandLine Rpx_ParseCommandLine(const std::vector<std::string>& arguments);
// These show dialogs, and don't run beside the main program.
inline bool Rpx_NeedsOperator(RpxMode mode) { return mode >= RpxMode::Load && mode <= RpxMode::Index; }

// The edition, its settings, and family files. False when the program's texts are missing.
bool Rpx_Startup();
RpxError Rpx_RunStage(RpxMode mode, RpxRun& run);
int Rpx_ExitCode(const RpxError& error);
