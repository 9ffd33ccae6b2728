#pragma once
// Message boxes.

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/base/texts.h"
#include "platform/ui/window.h"

enum : unsigned {
    MB_OK = 0, MB_OKCANCEL = 1, MB_YESNOCANCEL = 3, MB_YESNO = 4, MB_RETRYCANCEL = 5,
    MB_ICONSTOP = 16, MB_ICONQUESTION = 32, MB_ICONEXCLAMATION = 48, MB_ICONINFORMATION = 64,
    MB_DEFBUTTON2 = 256, MB_SYSTEMMODAL = 0x1000, MB_TASKMODAL = 0x2000,
};

// The answer is IDOK 1, IDCANCEL 2, IDRETRY 4, IDYES 6 or IDNO 7; Esc and the close box mean Cancel, or No where
// there is no Cancel. The title is the program's name unless one is given.
int MsgBox_StringId(Window owner, std::uint32_t text, unsigned style, std::u16string_view title = {},
                    const std::vector<TextArg>& arguments = {});
int MsgBox_String(Window owner, std::u16string_view text, unsigned style, std::u16string_view title = {});
// A user text with an exclamation mark and OK.
void MsgBox_Warning(Window owner, std::uint32_t text);
// Tells the user that a long job is done, when another program is active.
void MsgBox_TaskComplete();

void MessageBeep(int kind);  // 0, an MB_ICON... or -1
