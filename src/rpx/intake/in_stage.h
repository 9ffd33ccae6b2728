#pragma once
// IN: the operator completes the submitter of each volume that LOAD has labelled. Both functions answer what
// ended them; the operator has read it.

#include "rpx/base/run.h"

// Refuses the start beside the daily run, and asks when another IN seems to be at work.
RpxError RpxEntry_Run(RpxRun& run);
// Only tells what each volume holds.
RpxError RpxEntry_InspectDisks(RpxRun& run);
