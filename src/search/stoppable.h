#pragma once

#include "platform/base/errors/error.h"

// Does work that shows the progress box, from a dialog that is to stay open when the user stops it. False
// then.
template <class Work>
bool WaitBox_Stoppable(Work work) {
    try {
        work();
        return true;
    } catch (const ProgramError& error) {
        if (error.code() != ErrorCancelled) throw;
        return false;
    }
}
