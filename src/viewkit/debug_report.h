#pragma once
// Reports for developers, of things that can't happen.

#include <string_view>

// A text that begins with "!OBNOXIOUS!TITLE!" shows a box with that title; Cancel stops in the debugger when there is
// one. Any other text goes to the log.
void Dbg_Report(std::string_view text);
