#pragma once
// Text from elsewhere, for a field that has a limit (EM_LIMITTEXT).

#include <string_view>

#include "platform/ui/windows/window.h"

// In place of the selection. When only a part fits, the user is asked whether it shall come in; that part ends
// with a whole word. What is pasted or dropped into a field comes this way by itself.
void Edit_Insert(Window edit, std::u16string_view text);
