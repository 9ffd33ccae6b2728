#pragma once
// LOAD: takes stacks of contributed volumes in, until the operator leaves or something ends the run.

#include "rpx/base/run.h"

// What ended the run; the operator has read it.
RpxError RpxLoad_Run(RpxRun& run);
