#pragma once
// INDEX: orders the trees that MUNGE has prepared by their titles, packs them, gives them their names on the
// CD, and writes the lists and the index of individuals.

#include "rpx/base/run.h"

enum RpxIndexField { RpxIndexStep = 100, RpxIndexCount };  // of the progress window

RpxError RpxIndex_Run(RpxRun& run);  // what ended the run; the operator has read it
