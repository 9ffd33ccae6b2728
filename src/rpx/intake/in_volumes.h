#pragma once
// How entering and inspecting get their next volume, and tell of what went wrong.

#include "rpx/intake/volumes.h"

struct RpxNextVolume {
    int code = RPX_NONE;   // STACK_EMPTY: the operator leaves. STACK_NO_DISK: the stack has none.
    bool by_hand = false;  // it can't be read, so its submitter is typed from the envelope
};
// `first`: the disk loader, too, waits for the operator's word.
RpxNextVolume RpxEntry_NextVolume(RpxOperator& op, RpxStack& stack, bool first);

void RpxEntry_TellError(RpxOperator& op, const RpxError& error);
