#pragma once
// Whether the streams of a container lie where it says. One wrong bit in its table can lead from one into
// another.

#include "platform/base/container/compound_file.h"

struct StgTableFaults {
    int crossed = 0;  // streams that share places with another, or lack some; or did, until it cost them some
    int longer = 0;   // streams with places behind their end: the content is right
    int stray =
        0;  // places that are taken and used by nobody: room lost, but no harm. Old programs left some.
};
StgResult StgCheckTable(const CompoundStorage& root, StgTableFaults& faults);
// Each stream gets the rest of its own content back when it can be found, else it keeps what can be read.
StgResult StgMendTable(CompoundStorage& root);
// Since it was opened, or last mended by that call, something was met that couldn't be found again.
bool StgHasLosses(const CompoundStorage& root);
