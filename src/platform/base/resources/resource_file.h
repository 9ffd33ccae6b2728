#pragma once
// The files below resources/, which the program reads when it needs them. Numbered texts: texts.h.

#include <optional>
#include <string>
#include <string_view>

// Where resources/ lies at run time: $VINEKEEP_RESOURCES, else beside the program, else the source tree.
const std::string& Resource_Folder();
// "data/titles.txt": what the file holds. None when it can't be read.
std::optional<std::string> Resource_ReadFile(std::string_view path);
