#pragma once
// What the three files of LOAD share: load_stage.cpp runs the stack, load_volume.cpp takes one volume in, and
// load_submission.cpp one of its files.

#include "rpx/base/run.h"
#include "rpx/intake/volumes.h"
#include "rpx/submission/submit_data.h"

// Fields of the progress window.
enum RpxLoadField { RpxLoadStarted = 101, RpxLoadProcessed, RpxLoadWorkingOn, RpxLoadSince };

inline constexpr char RpxSubmittedLetter = 'S';  // with it begins the extension of folders that wait for LOAD

struct RpxLoadState {
    RpxRun& run;
    RpxStack& stack;
    std::int32_t mailing = RpxNoMailing;
    RpxNumber first = RpxNoNumber, last = RpxNoNumber;  // of this stack
    RpxStatus status = 0;                               // of what the current volume gave
};

// Takes the current volume in and labels it. After an error its files have been taken back.
RpxError RpxLoad_Volume(RpxLoadState& state);

// A file of the volume, of which a copy lies among the originals.
struct RpxLoadFile {
    std::string original;  // our copy; of a backup on several disks, that of the first piece
    std::string name;      // its path within the volume
    std::string volume;    // the volume's name before it got its id
    bool is_primary = false;
    bool among_other_files = false;
};
// Leaves a family file and a data file. After an error all its files have been set aside, unless it ends the
// run.
RpxError RpxLoad_StageOne(RpxLoadState& state, RpxSubmitData record, const RpxLoadFile& file);
