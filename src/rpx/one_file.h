#pragma once
// RPXALL: one submitted file from end to end, with nobody at hand. The output folder gets the three
// containers, two reports and OUT.INI, which tells how it went.

#include "rpx/base/run.h"

RpxError RpxAll_Run(RpxRun& run);
