/*
 * Converts between text positions and points on a page. Both ways find the line first, have
 * Rich_PlaceLine split it into fragments, and then measure within one fragment by Rich_OffsetX.
 * Nothing is kept between calls, so the line is placed anew each time.
 */
#include "richtext/layout/caret.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/base/text/locale.h"
#include "richtext/layout/fragments.h"

namespace {

// How far `at` is outside of from..to, where `to` is already outside: for 10 to 20, 8 gives 2, 19
// gives 0 and 20 gives 1.
int Distance(int at, int from, int to) { return at < from ? from - at : at >= to ? at - to + 1 : 0; }

}  // namespace

CaretPlace Rich_CaretAt(const RichLayout& layout, RichPosition position) {
    const std::size_t page = layout.PageOf(position);
    const std::vector<PageLine> lines = layout.LinesOf(page);
    const auto start_of = [](const PageLine& line) { return RichPosition{line.paragraph, line.begin}; };
    // The last line that begins at or before the position.
    const PageLine& line = *(std::ranges::upper_bound(lines, position, {}, start_of) - 1);

    RichMetrics& metrics = layout.metrics();
    const RichParagraph& paragraph = metrics.doc().paragraphs[line.paragraph];
    const std::vector<Fragment> fragments = Rich_PlaceLine(metrics, paragraph, line);
    // A position behind the line's end but before the next line's begin is shown at the line's
    // end.
    const std::size_t offset = std::min(position.offset, line.end);
    // Fragments stand in the order seen, not that of the text, so each is tested. The end of the
    // line belongs to the fragment that ends there.
    const auto fragment = std::ranges::find_if(fragments, [&](const Fragment& f) {
        return f.begin <= offset && (offset < f.end || f.end == line.end);
    });
    return {page, line.column_left + Rich_OffsetX(metrics, paragraph, *fragment, offset), line.top,
            line.height};
}

RichPosition Rich_PositionAt(const RichLayout& layout, std::size_t page, int x, int y) {
    const std::vector<PageLine> lines = layout.LinesOf(std::min(page, layout.page_count() - 1));
    // The column counts first and the height only within it, so a point below a short column stays
    // in that column.
    const PageLine& line = *std::ranges::min_element(lines, {}, [&](const PageLine& l) {
        return std::pair(Distance(x, l.column_left, l.column_left + layout.shape().column_width()),
                         Distance(y, l.top, l.top + l.height));
    });
    x -= line.column_left;

    RichMetrics& metrics = layout.metrics();
    const RichParagraph& paragraph = metrics.doc().paragraphs[line.paragraph];
    const Fragment fragment =
        std::ranges::min(Rich_PlaceLine(metrics, paragraph, line), {},
                         [&](const Fragment& f) { return Distance(x, f.x, f.x + f.width); });
    const auto distance = [&](std::size_t offset) {
        return std::abs(Rich_OffsetX(metrics, paragraph, fragment, offset) - x);
    };
    std::size_t nearest = fragment.begin;
    // Offsets inside a character are passed over. At equal distance the earlier offset wins.
    for (std::size_t offset = fragment.begin + 1; offset <= fragment.end; ++offset)
        if (Text_CharacterStart(paragraph.text, offset) == offset && distance(offset) < distance(nearest))
            nearest = offset;
    return {line.paragraph, nearest};
}
