#pragma once
// Lists every bad word of a tree with the text around it, for a person to judge. It rejects nothing.

#include "rpx/base/append_file.h"
#include "rpx/base/tool_texts.h"
#include "rpx/clean/bogon_rules.h"

void Trigger_CheckTree(const BogonRules& rules, const FamilyFile& file, RpxNumber number,
                       RpxAppendFile& report);
