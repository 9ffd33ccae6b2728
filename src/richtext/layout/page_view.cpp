/*
 * Draws a laid-out page and measures fonts for the layout. Rich_DrawPage takes the page's lines
 * from the layout, has each split into placed fragments, and passes these to DrawFragment with a
 * point on the line's baseline. DrawFragment relies on the text alignment and background mode that
 * Rich_DrawPage has set. DeviceMeasurer works on a screen device of its own and knows fonts by
 * their index in its list.
 */
#include "richtext/layout/page_view.h"

#include <algorithm>

#include "platform/base/text/locale.h"
#include "richtext/layout/fragments.h"

namespace {

// The dots of all lines stand under one another, and keep clear of the words.
void DrawLeader(Device device, int left, int right, int top) {
    // The step is a divisor below, so it must not be 0.
    const int step = std::max(G32_GetTextExtentPoint(device, u". ").cx, 1);
    // The dots stand at multiples of the step from the device's origin, not from the tab. With a
    // step of 40, a left of 100 and a right of 290, they begin at 160, more than half a step clear
    // of the left, and three pairs end at 280.
    const int first = (left + step / 2) / step + 1;
    std::u16string dots;
    for (int i = first; (i + 1) * step <= right; ++i) dots += u". ";
    DC_ExtTextOut(device, first * step, top, 0, nullptr, dots);
}

bool IsLetter(char16_t c) { return Char_Type(c) & CharIsLetter; }

void DrawFragment(Device device, std::u16string_view text, const CharFormat& format, const Fragment& fragment,
                  Point at, const RichDrawing& how) {
    if (const RichObject& object = format.object; object.number >= 0) {
        // Keeps what the callback changes on the device from reaching the fragments that follow.
        const SavedDevice saved(device);
        // The object's bottom is on the baseline; without a callback its place stays empty.
        if (how.draw_object)
            how.draw_object(object.number, {at.x, at.y - object.height, at.x + object.width, at.y});
        return;
    }
    DC32_SelectFont(device, Font32_Create(Rich_Font(format, fragment.small_capitals)));
    DC_SetTextColor(device, how.use_color ? format.color : 0);
    // The font must be selected by now, as the ascent is that of the current one. Text is placed
    // by its top and y grows downwards: a baseline at 1000 with a rise of 80 and an ascent of 150
    // gives 770.
    const int top = at.y - Rich_Rise(format) - DC_GetTextMetrics(device).ascent;
    if (text == u"\t") {
        if (fragment.dots) DrawLeader(device, at.x, at.x + fragment.width, top);
    } else if (text == u" ") {  // it may be stretched, and underlined
        // Widens the one blank to the fragment's width, so an underline runs through all of it.
        DC_SetTextJustification(device, fragment.width - G32_GetCharWidth(device, u' '), 1);
        DC_ExtTextOut(device, at.x, top, 0, nullptr, text);
        // The setting stays with the device and would widen the blanks of later text.
        DC_SetTextJustification(device, 0, 0);
    } else {
        constexpr char16_t right_to_left_mark = 0x200F;  // a bracket alone doesn't tell how it is turned
        std::u16string shown = fragment.small_capitals ? Rich_SmallCapitals(text) : std::u16string(text);
        if (fragment.right_to_left && std::ranges::none_of(text, IsLetter))
            shown.insert(0, 1, right_to_left_mark);
        DC_ExtTextOut(device, at.x, top, 0, nullptr, shown);
    }
}

}  // namespace

int DeviceMeasurer::FontNumber(const LogFont& description) {
    const Font font = Font32_Create(description);
    const auto number = static_cast<std::size_t>(std::ranges::find(fonts_, font) - fonts_.begin());
    // Fonts are only ever added, so the numbers that RichMetrics remembers stay valid.
    if (number == fonts_.size()) fonts_.push_back(font);
    return static_cast<int>(number);
}

FontExtent DeviceMeasurer::Extent(int font) {
    DC32_SelectFont(device_, fonts_[font]);
    const TextMetrics metrics = DC_GetTextMetrics(device_);
    // The gap below counts as descent: a height of 120 with an ascent of 90 and a leading of 5
    // gives 35.
    return {metrics.ascent, metrics.height - metrics.ascent + metrics.external_leading};
}

int DeviceMeasurer::Width(int font, std::u16string_view text) {
    // The device is shared by all fonts, so each measurement selects its own first.
    DC32_SelectFont(device_, fonts_[font]);
    return G32_GetTextExtentPoint(device_, text).cx;
}

int DeviceMeasurer::LineHeight(int font, std::u16string_view text) {
    DC32_SelectFont(device_, fonts_[font]);
    return G32_GetLineHeight(device_, text);
}

void Rich_DrawPage(Device device, const RichLayout& layout, std::size_t page, const RichDrawing& how) {
    // Stands before the first change, so that the caller's device gets its settings back.
    const SavedDevice saved(device);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextAlign(device, TA_LEFT | TA_TOP);
    const RichTextDoc& doc = layout.metrics().doc();
    // A page number past the end gives no lines, and nothing is drawn.
    for (const PageLine& line : layout.LinesOf(page)) {
        if (line.begin == line.end) continue;
        const RichParagraph& paragraph = doc.paragraphs[line.paragraph];
        std::vector<Fragment> fragments = Rich_PlaceLine(layout.metrics(), paragraph, line);
        std::ranges::sort(fragments, {}, &Fragment::begin);  // a PDF file is read in the order of drawing
        for (const Fragment& fragment : fragments) {
            // All fragments of a line share this baseline, whatever their sizes; DrawFragment goes
            // up from it by each font's own ascent.
            const Point on_baseline{how.origin.x + line.column_left + fragment.x,
                                    how.origin.y + line.top + line.ascent};
            DrawFragment(
                device,
                std::u16string_view(paragraph.text).substr(fragment.begin, fragment.end - fragment.begin),
                doc.char_formats[fragment.format], fragment, on_baseline, how);
        }
    }
}
