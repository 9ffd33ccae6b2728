/*
 * Makes character formats from fonts, and keeps a paragraph's runs in step with its text as it
 * grows. Append and RunAt both rely on run ends that ascend up to the length of the text.
 */
#include "richtext/document.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/text/composing.h"

CharFormat Rich_CharFormat(const LogFont& font, std::uint32_t color) {
    constexpr int kBoldWeight = 700;
    CharFormat format;
    if (!font.face.empty()) format.face = font.face;
    format.pitch_and_family = font.pitch_and_family;
    // There are 144 half points to the inch, so a height of -400 gives (57600 + 1200) / 2400 = 24.
    // Height 0 keeps the default.
    if (font.height != 0)
        format.half_points =
            std::max(1, (std::abs(font.height) * 144 + kRichUnitsPerInch / 2) / kRichUnitsPerInch);
    format.bold = font.weight >= kBoldWeight;
    format.italic = font.italic;
    format.underline = font.underline;
    format.strike_out = font.strike_out;
    format.color = color > 0xFFFFFF ? 0 : color;  // "no colour" writes black
    return format;
}

void RichParagraph::Append(std::u16string_view more, std::uint32_t char_format) {
    if (more.empty() && !runs.empty()) return;
    // The run that only gave an empty paragraph its font goes away with the first text.
    if (text.empty()) runs.clear();
    Text_AppendComposed(text, more);  // may grow by less than is added
    const auto end = static_cast<std::uint32_t>(text.size());
    // An accent that has joined the letter before it has that letter's format.
    const bool joined = !more.empty() && !runs.empty() && runs.back().end >= end;
    if (runs.empty() || (!joined && runs.back().format != char_format)) runs.push_back({0, char_format});
    runs.back().end = end;
}

std::size_t RichParagraph::RunAt(std::size_t offset) const {
    // With runs ending at 3 and 7, offset 3 is in the second, and so is 7. There must be a run.
    const auto run = std::ranges::upper_bound(runs, offset, {}, &RichRun::end);
    return std::min<std::size_t>(run - runs.begin(), runs.size() - 1);
}
