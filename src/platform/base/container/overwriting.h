#pragma once
// Other programs can write over a container that is open for writing here, though it is locked. What they
// wrote is never taken for ours nor changed, and with a copy nothing of ours is lost. For the root of a file.

#include <string>

#include "platform/base/container/compound_file.h"

// Another program wrote over the file, and there is no copy yet: all calls answer this.
inline constexpr StgResult STG_E_OVERWRITTEN{0x80030180};

// Makes a copy that nobody else can reach: of most files at the first call, of large ones some milliseconds'
// worth at each, until this answers false. It then follows all changes. Whoever keeps a file open for long
// needs one. It lies in `folder` where the temporary files have no room for it.
bool Stg_ContinueCopy(CompoundStorage& root, const std::string& folder = {});
// True: all goes on in the copy, and ends with it. Move it elsewhere.
bool Stg_IsOverwritten(const CompoundStorage& root);
// Goes on in another file, with all that is open or not committed: a new one, or one with the same bytes.
// STG_E_FILEALREADYEXISTS for any other.
StgResult Stg_MoveTo(CompoundStorage& root, const std::string& path);
