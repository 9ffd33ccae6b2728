#pragma once
// The lines that the four lists of a CD have for a tree.

#include <string>

#include "rpx/disc/tree_info.h"

std::string RpxTreeList_FormatLine(const RpxTreeInfo& info);
std::string RpxBookList_FormatLine(const RpxTreeInfo& info);  // empty for a tree without books
std::string RpxTreeDb_FormatLine(const RpxTreeInfo& info);
std::string RpxFileList_FormatLine(const RpxTreeInfo& info);
