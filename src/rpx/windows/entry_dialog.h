#pragma once
// The dialog in which the operator completes a submitter, with the contributor's own words beside it.

#include "rpx/base/operator.h"

bool RpxEntryDlg_Run(RpxEntry& entry);  // false: he leaves, and the entry is as it was
