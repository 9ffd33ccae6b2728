#pragma once
// "vinekeep --batch STAGE [switches]". Nothing of the main program is started.

#include <string>
#include <vector>

int Rpx_Main(const std::vector<std::string>& arguments);  // those behind "--batch"; answers the exit code
