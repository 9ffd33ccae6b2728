/*
 * Supplies the parts of the operator that do real work with nobody there: a pause that blocks the
 * calling thread, and two ways of ending a stage by an exception.
 */
#include "rpx/base/operator.h"

#include <chrono>
#include <thread>

#include "rpx/base/tool_error.h"

void RpxOperator::Pause(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void RpxOperator::CheckStop() {
    if (WantsStop()) Rpx_RaiseError(RPX_KILLED);
}

void Rpx_Refuse(RpxOperator& op, const std::string& reason) {
    op.Tell(reason, MessageStop);
    // Thrown directly, because Rpx_RaiseError may show a message of its own and the reason has
    // just been told.
    throw RpxError{RpxRefused, reason};
}
