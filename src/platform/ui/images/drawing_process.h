#pragma once
// SVG drawings may come with somebody else's family file, and a small one can keep a computer busy for hours. So
// the program draws them in a process of its own, with a limit of time.

#include <string_view>

#include "platform/ui/images/image.h"

// The program's main function calls it first. True: this run was started to draw, and has done so.
bool Drawing_IsDone(int count, char** arguments);

// For image_file.cpp. Without that call, as in tests, drawings are drawn at once.
bool Drawing_HasProcess();
Size Drawing_AskSize(std::string_view svg);
PicImage Drawing_Ask(std::string_view svg, Size size);  // none when it takes too long
