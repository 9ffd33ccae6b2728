// Text in a rectangle: lines, words that wrap, marks for keys.

#include <algorithm>
#include <vector>

#include "platform/base/text/direction.h"
#include "platform/ui/drawing/device.h"

namespace {

// A stretch of the text with its marks already taken out, as offsets into it. The line break, and
// the blanks at which a line was wrapped, belong to no line.
struct Line {
    std::size_t begin = 0;
    std::size_t length = 0;
};

// Takes the "&" marks out; `mark` is the place of the marked letter.
std::u16string WithoutMarks(std::u16string_view text, std::size_t& mark) {
    std::u16string plain;
    // "&&" writes one "&", and a single "&" at the very end stays as it is. Of several marks the
    // last one counts. "Save && E&xit" becomes "Save & Exit" with `mark` 8, the place of the x;
    // without a mark the caller's value stays.
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && i + 1 < text.size()) {
            ++i;
            if (text[i] != u'&') mark = plain.size();
        }
        plain.push_back(text[i]);
    }
    return plain;
}

// Adds the lines of one paragraph.
void Wrap(Device device, std::u16string_view text, std::size_t begin, std::size_t end, int width,
          std::vector<Line>& lines) {
    // Sees `begin` by reference, so after each cut it measures from the start of the new line.
    const auto measure = [&](std::size_t to) {
        return G32_GetTextExtentPoint(device, text.substr(begin, to - begin)).cx;
    };
    while (measure(end) > width) {
        // The last blank that still leaves the line short enough.
        std::size_t cut = std::u16string_view::npos;
        for (std::size_t blank = text.find(u' ', begin); blank < end; blank = text.find(u' ', blank + 1)) {
            // The first blank is taken unmeasured, so a word that is too wide gets a line to
            // itself. After that the search stops at the first blank that lies too far: with
            // blanks at 60, 90 and 130 and a width of 100 the line is cut at 90.
            if (cut != std::u16string_view::npos && measure(blank) > width) break;
            cut = blank;
        }
        if (cut == std::u16string_view::npos) break;  // one long word stays whole
        lines.push_back({begin, cut - begin});
        // The blanks at the cut vanish. If nothing but blanks is left, the paragraph ends here
        // without an empty line after it.
        begin = std::min(text.find_first_not_of(u' ', cut), end);
        if (begin == end) return;
    }
    // Also reached with an empty paragraph, which so keeps its height as an empty line.
    lines.push_back({begin, end - begin});
}

std::vector<Line> LinesOf(Device device, std::u16string_view text, int width, int format) {
    if (format & DT_SINGLELINE) return {{0, text.size()}};
    std::vector<Line> lines;
    // "<=" gives an empty text one line, and a text that ends in a break an empty last one:
    // "a\r\n" yields {0, 1} and {3, 0}. The result therefore has at least one line, on which
    // DrawText relies.
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(u"\r\n", begin), text.size());
        if (format & DT_WORDBREAK)
            Wrap(device, text, begin, end, width, lines);
        else
            lines.push_back({begin, end - begin});
        begin = end + (text.substr(end, 2) == u"\r\n" ? 2 : 1);
    }
    return lines;
}

// One letter of a line whose base begins at `start`.
void Underline(Device device, Point start, std::u16string_view line, std::size_t letter) {
    // The letters before it give the left edge. The stroke leaves one `thin` free below the base,
    // and `thin` is at least 1 so that it can't vanish where a pixel is less than a unit.
    const int left = start.x + G32_GetTextExtentPoint(device, line.substr(0, letter)).cx;
    const int thin = std::max(1, G32_LogicalHgt(device, 1));
    G32_FillRect(device,
                 {left, start.y + thin, left + G32_GetCharWidth(device, line[letter]), start.y + 2 * thin},
                 Brush_Create(DC_GetTextColor(device)));
}

}  // namespace

int DrawText(Device device, std::u16string_view given, Rect& rect, int format) {
    std::size_t mark = std::u16string_view::npos;
    // Marks go before anything is measured, as they take no width. The lines hold offsets into
    // this copy.
    const std::u16string text = format & DT_NOPREFIX ? std::u16string(given) : WithoutMarks(given, mark);
    std::vector<Line> lines = LinesOf(device, text, rect.width(), format);
    const TextMetrics metrics = DC_GetTextMetrics(device);
    const int line_height = metrics.height;
    // Counts the lines before any are dropped, so the result is the height of the whole text even
    // if only part of it is drawn.
    const int height = line_height * static_cast<int>(lines.size());
    const auto line_text = [&](const Line& line) {
        return std::u16string_view(text).substr(line.begin, line.length);
    };

    // The given width decides where lines wrap; then the right edge moves to the widest line,
    // which a long word can push beyond that width.
    if (format & DT_CALCRECT) {
        int width = 0;
        for (const Line& line : lines)
            width = std::max(width, G32_GetTextExtentPoint(device, line_text(line)).cx);
        rect.right = rect.left + width;
        rect.bottom = rect.top + height;
        return height;
    }

    // Only whole lines count: a height of 50 with lines of 16 has room for 3. At least one line is
    // kept, however low the rectangle.
    const auto room = static_cast<std::size_t>(std::max(1, rect.height() / std::max(1, line_height)));
    if ((format & DT_END_ELLIPSIS) && lines.size() > room) {
        // The last line that has room takes the rest of its paragraph, and is cut.
        lines.resize(room);
        Line& last = lines.back();
        last.length = std::min(text.find_first_of(u"\r\n", last.begin), text.size()) - last.begin;
    }

    int y = rect.top;
    if (format & DT_SINGLELINE) {
        if (format & DT_VCENTER)
            y = rect.top + (rect.height() - height) / 2;
        else if (format & DT_BOTTOM)
            y = rect.bottom - height;
    }
    const int options = format & DT_NOCLIP ? 0 : ETO_CLIPPED;
    // The loop works out x from the left edge itself, so another alignment would shift the text
    // twice. The caller's is put back at the end.
    const int align = DC_SetTextAlign(device, TA_LEFT);
    for (const Line& line : lines) {
        if (y >= rect.bottom && options) break;
        // With a width of 100 and a text of 60, 40 are spare: centred text starts 20 in,
        // right-aligned text 40. Negative when the text is too wide; centred text then sticks out
        // on both sides, unless an ellipsis makes it start at the left edge.
        const int spare = rect.width() - G32_GetTextExtentPoint(device, line_text(line)).cx;
        const bool cuts = (format & DT_END_ELLIPSIS) && spare < 0;
        const int x = cuts ? rect.left
                           : rect.left + (format & DT_CENTER  ? spare / 2
                                          : format & DT_RIGHT ? spare
                                                              : 0);
        if (cuts)
            DC_ExtTextOutClipWithEllipsis(device, x, y, options, rect, Text_LineOf(text, line_text(line)));
        else
            DC_ExtTextOut(device, x, y, options, &rect, Text_LineOf(text, line_text(line)));
        // Without a mark `mark` is npos, which lies beyond the end of every line. A shortened line
        // gets no stroke, since its letter may have given way to the ellipsis.
        if (mark >= line.begin && mark < line.begin + line.length && !cuts)
            Underline(device, {x, y + metrics.ascent}, line_text(line), mark - line.begin);
        y += line_height;
    }
    DC_SetTextAlign(device, align);
    return height;
}
