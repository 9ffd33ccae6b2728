#pragma once
// MUNGE: prepares the trees that a list names for one CD.

#include "rpx/base/run.h"

RpxError RpxCd_Run(RpxRun& run);  // what ended the run; the operator has read it
