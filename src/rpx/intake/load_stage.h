#pragma once
// LOAD: takes stacks of contributed volumes in, until the operator leaves or something ends the run.

#include "rpx/base/run.h"

// After a run that was killed, offers to set the files of its last volume aside. Refuses the start when the
// counter is missing, too much is in doubt, or the operator wants to look first.
void Rpx_CheckLoadSequence(RpxRun& run);
// What ended the run; the operator has read it.
RpxError RpxLoad_Run(RpxRun& run);
