#pragma once
// The location check as the user meets it: what was found, and the dialogs that correct what wasn't.

#include "platform/ui/windows/window.h"
#include "search/location/location_check.h"

// Location Check: gives the counts, and offers to go through the places that weren't found.
void LocCheck_Run(Window owner, LocCheck& check);

// For a map: tells the user that places are missing, and lets him correct them; then it calls `collect`
// again. Closing the check's dialogs ends only the check.
void LocCheck_TellMissing(Window owner, LocCheck& check, LocTally tally,
                          const std::function<LocTally()>& collect);
