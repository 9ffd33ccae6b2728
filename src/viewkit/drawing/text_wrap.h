#pragma once
// Where lines end. Everything is measured in the font that the measuring device has selected.

#include <string_view>

#include "viewkit/drawing/text_block.h"

// The text up to its first line end, and how many characters that line end has (0: the text has none).
struct Paragraph {
    std::u16string_view text;
    std::size_t end = 0;
};
Paragraph TextWrap_Paragraph(std::u16string_view text);

// Of each line of the text. Where letters come from a higher font, the room that they need is below them: so
// texts in other fonts beside them stand on the same line.
int TextWrap_LineHeight(const RenderContext& context, std::u16string_view text = {});
// The text's width. More than `most` when it can't fit there: then a long text isn't measured to its end.
int TextWrap_Width(const RenderContext& context, std::u16string_view text, int most);

struct WrappedLine {
    std::size_t length = 0;  // characters on the line; 0: not even one fits
    std::size_t taken = 0;   // with those dropped at its end
    int width = 0;
};
// The first line of a paragraph that is wider than `target`. Ends after the last word within `target`; a
// first word that is wider may reach up to `most`, and is cut there.
WrappedLine TextWrap_Line(const RenderContext& context, std::u16string_view paragraph, int target, int most,
                          const BreakRule& rule);

// As much of a text that was cut as leaves room for an ellipsis, and that. Where not even that fits, the text
// stays as it is.
std::u16string TextWrap_EndInEllipsis(const RenderContext& context, std::u16string_view text, int width);
