#pragma once
// Where the tests find the source tree.

#include <string>

const std::string& SourceFolder();  // without a slash at the end
