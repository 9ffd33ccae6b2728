#pragma once
// What the program's own checks find, for its developers. The run goes on in any case.

// Formats as printf does and writes to the log. A text "!OBNOXIOUS!TITLE!what" is shown in a message box,
// too; Cancel there stops in the debugger, if one is attached.
[[gnu::format(printf, 1, 2)]] void Dbg_Report(const char* format, ...);
