#pragma once
// Message boxes.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/ui/windows/window.h"

enum : unsigned {
    MB_OK = 0,
    MB_OKCANCEL = 1,
    MB_YESNOCANCEL = 3,
    MB_YESNO = 4,
    MB_RETRYCANCEL = 5,
    MB_ICONSTOP = 16,
    MB_ICONQUESTION = 32,
    MB_ICONEXCLAMATION = 48,
    MB_ICONINFORMATION = 64,
    MB_DEFBUTTON2 = 256,
    MB_DEFBUTTON3 = 512,
    MB_SYSTEMMODAL = 0x1000,
    MB_TASKMODAL = 0x2000,
};
enum : int { IDOK = 1, IDCANCEL = 2, IDRETRY = 4, IDYES = 6, IDNO = 7 };

// The answer is one of these; Esc and the close box mean Cancel, or No where
// there is no Cancel. The title is the program's name unless one is given.
int MsgBox_StringId(Window owner, std::uint32_t text, unsigned style, std::u16string_view title = {},
                    const std::vector<TextArg>& arguments = {});
int MsgBox_String(Window owner, std::u16string_view text, unsigned style, std::u16string_view title = {});
// A user text with an exclamation mark and OK.
void MsgBox_Warning(Window owner, std::uint32_t text);
// Tells the user that a long job is done, when another program is active.
void MsgBox_TaskComplete();

// For runs that nobody watches: answers in place of the boxes, errors and questions of code without windows
// included. Without one, they take the button that changes least (Cancel, No, else OK).
using MsgBoxAnswer = std::function<int(const std::u16string& text, unsigned style)>;
void MsgBox_SetAnswer(MsgBoxAnswer answer);

void MessageBeep();
