#pragma once
// One start of the batch processor: what every stage is given.

#include <set>
#include <string>

#include "rpx/base/logs.h"
#include "rpx/base/operator.h"
#include "rpx/base/work_folders.h"

struct RpxSwitches {
    // LOAD and IN
    std::string source;    // empty: the disk loader
    bool folders = false;  // its subfolders stand for disks
    bool inspect = false;
    // MUNGE
    bool timing = false;
    // INDEX
    bool no_pack = false, delete_packed = false;
    // RPXALL; CMVCONV has the input alone
    std::string input, output_folder, log;
};

struct RpxRun {
    explicit RpxRun(RpxOperator& who, RpxSwitches given = {}) : op(who), switches(std::move(given)) {}

    RpxOperator& op;
    const RpxSwitches switches;
    const RpxFolders folders;
    RpxLog log;
    std::set<std::string> folders_taken;  // a rejected one keeps its name, and would come again and again
};
