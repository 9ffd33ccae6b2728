#pragma once
// A message with a picture of the user's next step, and OK.

#include <string_view>

#include "platform/ui/windows/window.h"

void PicMsgBox_Show(Window owner, std::u16string_view text, std::u16string_view title,
                    std::u16string_view bitmap);
