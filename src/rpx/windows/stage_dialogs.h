#pragma once
// The small dialogs of the stages. operator.h tells what they answer.

#include "platform/ui/windows/window.h"
#include "rpx/base/operator.h"

std::optional<std::int32_t> RpxStack_LoadDialog(int instructions);
void RpxStack_ShowRejects(Window owner, const std::vector<RpxReject>& rejects, bool by_name);
RpxDiskAnswer RpxDiskRequest_Run();
RpxDailyAnswer RpxQaExists_Run(const std::string& name, bool may_overwrite);
std::optional<int> RpxCdNumber_Run(int title);
bool RpxCdOptions_Run(RpxCdOptions& options);
