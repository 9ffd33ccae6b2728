#pragma once
// The operator at the screen.

#include <memory>

#include "rpx/base/operator.h"

std::unique_ptr<RpxOperator> RpxOperator_WithWindows();  // starts the window system, and ends it
