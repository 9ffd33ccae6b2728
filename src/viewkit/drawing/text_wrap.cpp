/*
 * Splits text into paragraphs, measures it and finds where its lines end. A line break is first
 * sought among the possible ends that the break rule allows; only when even the first of these is
 * too wide is the text cut between characters. Shortening for an ellipsis uses the same search by
 * characters. Both searches halve the range, which keeps the number of measurements small.
 */
#include "viewkit/drawing/text_wrap.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "platform/base/text/line_ends.h"
#include "platform/base/text/locale.h"
#include "viewkit/drawing/font_cache.h"

namespace {

int Measure(const RenderContext& context, std::u16string_view text) {
    return G32_GetTextExtentPoint(context.measuring, text).cx;
}

std::vector<WrappedLine> PossibleEnds(std::u16string_view text, const BreakRule& rule) {
    std::vector<WrappedLine> ends;
    for (const LineEnd& end : Text_LineEnds(text, rule.after, rule.before))
        ends.push_back({end.length, end.taken, 0});
    return ends;
}

}  // namespace

Paragraph TextWrap_Paragraph(std::u16string_view text) {
    const auto found = std::ranges::find_if(text, [](char16_t c) { return c == u'\r' || c == u'\n'; });
    if (found == text.end()) return {text, 0};
    const auto end = static_cast<std::size_t>(found - text.begin());
    return {text.substr(0, end), text.substr(end).starts_with(u"\r\n") ? std::size_t{2} : std::size_t{1}};
}

int TextWrap_LineHeight(const RenderContext& context, std::u16string_view text) {
    return G32_GetLineHeight(context.measuring, text);
}

int TextWrap_Width(const RenderContext& context, std::u16string_view text, int most) {
    return text.size() > FontCache_CharsForWidth(context, most) ? std::numeric_limits<int>::max()
                                                                : Measure(context, text);
}

WrappedLine TextWrap_Line(const RenderContext& context, std::u16string_view paragraph, int target, int most,
                          const BreakRule& rule) {
    const std::u16string_view text = paragraph.substr(0, FontCache_CharsForWidth(context, most));
    std::vector<WrappedLine> ends = PossibleEnds(text, rule);
    ends.push_back({text.size(), text.size(), 0});
    const auto width_of = [&](WrappedLine& end) {
        // Width 0 means not measured yet, so only the ends that the search touches cost a
        // measurement.
        if (!end.width) end.width = Measure(context, text.substr(0, end.length));
        return end.width;
    };

    // Finds the first end beyond `target`, then steps back to the last one within it. With ends at
    // 40, 90 and 130 and a target of 100, that is 90. The whole text was added as the last end, so
    // the list is never empty.
    auto wide = std::partition_point(ends.begin(), ends.end(),
                                     [&](WrappedLine& end) { return width_of(end) <= target; });
    if (wide != ends.begin()) --wide;
    if (width_of(*wide) <= most) return *wide;
    const std::size_t fits = TextBlock_FitChars(context, text, most);
    return {fits, fits, Measure(context, text.substr(0, fits))};
}

std::size_t TextBlock_FitChars(const RenderContext& context, std::u16string_view text, int width) {
    // The first `fits` characters always fit, and `too_many` never do. Starting one past the size
    // lets the whole text be the result.
    std::size_t fits = 0, too_many = text.size() + 1;
    while (too_many - fits > 1) {
        const std::size_t middle = fits + (too_many - fits) / 2;
        (Measure(context, text.substr(0, middle)) <= width ? fits : too_many) = middle;
    }
    return Text_CharacterStart(text, fits);
}

std::u16string TextWrap_EndInEllipsis(const RenderContext& context, std::u16string_view text, int width) {
    constexpr std::u16string_view ellipsis = u"\u2026";
    const int room = width - Measure(context, ellipsis);
    if (room <= 0) return std::u16string(text);
    text = text.substr(0, TextBlock_FitChars(context, text, room));
    // For a text of nothing but blanks, npos + 1 wraps to 0 and only the ellipsis remains.
    text = text.substr(0, text.find_last_not_of(u' ') + 1);
    return std::u16string(text).append(ellipsis);
}
