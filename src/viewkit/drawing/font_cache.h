#pragma once
// The fonts of charts and reports. Box formats and text items name a font by its handle, which stays good for
// the whole run and on every device: none runs out, and none has to be given back. Null is the default font.

#include <cstddef>

#include "viewkit/drawing/gfx.h"

// A font as styles keep it, with its height in points, for drawing in a view's units. Equal descriptions give
// the same font.
Font FontCache_Intern(LogFont in_points);
// Its height is in the view's units, and negative: that of the characters.
const LogFont& FontCache_GetLogFont(Font font);

// More characters than a line of that width holds, even of the narrowest letters with their accents. In the
// font that the measuring device has selected.
std::size_t FontCache_CharsForWidth(const RenderContext& context, int width);
