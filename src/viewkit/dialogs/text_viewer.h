#pragma once
// Shows a text to be read: a log, a report of what was imported, terms to agree to.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

enum class ViewerButtons { Ok, YesNo };
// IDOK, IDYES or IDNO. With `columns` the lines stand in a font of equal widths, in which so many characters
// fit.
int TextView_Show(Window owner, std::u16string_view title, std::u16string_view text, int columns = 0,
                  ViewerButtons buttons = ViewerButtons::Ok);
// The same with a text file, in UTF-8. 0 when it can't be read.
int TextView_ShowFile(Window owner, std::u16string_view title, const std::string& path, int columns = 0,
                      ViewerButtons buttons = ViewerButtons::Ok);
