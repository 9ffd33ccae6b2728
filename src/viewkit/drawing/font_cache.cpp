/*
 * Converts point heights to view units before fonts are created, looks descriptions up by handle,
 * and bounds the characters in a line.
 */
#include "viewkit/drawing/font_cache.h"

#include <algorithm>

#include "viewkit/view/view_state.h"

Font FontCache_Intern(LogFont in_points) {
    constexpr int largest = 999;  // that the user can choose; a damaged file may ask for anything
    in_points.height = Font32_HeightFromPoints(std::clamp(in_points.height, 1, largest), ViewInch);
    return Font32_Create(in_points);
}

const LogFont& FontCache_GetLogFont(Font font) {
    return Font32_GetLogFont(font ? font : Font32_Stock(DEVICE_DEFAULT_FONT));
}

std::size_t FontCache_CharsForWidth(const RenderContext& context, int width) {
    const int average = std::max(DC_GetTextMetrics(context.measuring).average_width, 1);
    // An average width of 50 gives 60 * 4 + 16 = 256 characters for 3000 units.
    return static_cast<std::size_t>(std::max(width, 0) / average) * 4 + 16;
}
