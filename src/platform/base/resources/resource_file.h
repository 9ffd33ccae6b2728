#pragma once
// The files below resources/, which the program reads when it needs them. Numbered texts: texts.h.

#include <optional>
#include <string>
#include <string_view>

// Where resources/ lies at run time: $VINEKEEP_RESOURCES, else beside the program, else where `cmake
// --install` puts it, else in the source tree.
const std::string& Resource_Folder();
// "data/titles.txt": what the file holds. None when it can't be read.
std::optional<std::string> Resource_ReadFile(std::string_view path);
// Says on standard error that the folder is missing, without which there are no other texts. The words are
// for a box, too.
std::string Resource_TellMissing();
