#pragma once
// What LOAD notes about the volume that it is taking in (load.running, in the root): the counter as it was,
// how many numbers the volume takes, and which ids its disks get. The next start takes a volume back by it
// when the run was killed.

#include "rpx/base/run.h"
#include "rpx/intake/volumes.h"

void RpxMarker_Begin(RpxRun& run);
// Each is noted before it is done.
void RpxMarker_AddNumbers(const RpxRun& run, std::size_t count);
void RpxMarker_AddId(const RpxRun& run, const RpxStack& stack, const RpxVolumeId& id);
// The volume's folders, or the disk in the drive, wait for LOAD again.
void RpxMarker_TakeIdsBack(RpxRun& run);

// After a run that was killed, offers to set the files of its last volume aside, which then waits for LOAD
// again. Refuses the start when the counter is missing, too much is in doubt, or the operator wants to look
// first.
void Rpx_CheckLoadSequence(RpxRun& run);
