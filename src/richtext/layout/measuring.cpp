/*
 * Turns character formats into fonts and adds up the sizes of text in them. RichMetrics splits a
 * range by the paragraph's runs, and a run with small capitals again into parts of one size, and
 * asks the TextMeasurer about each part. Font numbers and extents are remembered by format number
 * until ForgetFormats, which must be called when a format has changed in place. Drawing uses the
 * same Rich_Font and Rich_SmallCapitals, so that text is as wide as it was measured.
 */
#include "richtext/layout/measuring.h"

#include <unicode/ustring.h>

#include <algorithm>

#include "platform/base/text/locale.h"

namespace {

// Two points smaller, but eight points are the least that reads well; in smaller print, four fifths.
int SmallCapitalHalfPoints(int half_points) {
    constexpr int kEightPoints = 16;
    // In half points, 24 becomes 20, 18 becomes 16 and 16 becomes 13; the fifths are rounded up.
    return half_points > kEightPoints ? std::max(kEightPoints, half_points - 4) : (half_points * 4 + 4) / 5;
}

}  // namespace

LogFont Rich_Font(const CharFormat& format, bool small_capital) {
    int size = format.size();
    // Scales by the ratio of the half points, so the unit of size() is kept; half_points must not
    // be 0 here.
    if (small_capital) size = size * SmallCapitalHalfPoints(format.half_points) / format.half_points;
    if (format.script != RichScript::Normal) size = size * 2 / 3;
    // Negative, as in a Windows LOGFONT, asks for the height of the characters without internal
    // leading; 0 would mean a default height, hence 1 at least.
    return {.height = -std::max(size, 1),
            .weight = format.bold ? 700 : 400,
            .italic = format.italic,
            .underline = format.underline,
            .strike_out = format.strike_out,
            .char_set = 1,
            .pitch_and_family = format.pitch_and_family,
            .face = format.face};
}

int Rich_Rise(const CharFormat& format) {
    // Parts of the full size, not of the reduced font: at 240, raised text goes up by 80 and
    // lowered text down by 30.
    if (format.script == RichScript::Normal) return 0;
    return format.script == RichScript::Raised ? format.size() / 3 : -format.size() / 8;
}

bool Rich_IsSmallCapital(const CharFormat& format, char16_t c) {
    // Scripts without capitals keep their size, and accents stay with their letters.
    if (!format.small_caps) return false;
    // So "a" and "7" are small and "A" isn't; from U+0370 on only lower-case letters are.
    const int type = Char_Type(c);
    return (type & CharIsLower) || (c < 0x370 && !(type & CharIsUpper));
}

std::u16string Rich_SmallCapitals(std::u16string_view text) {
    // By the rules of Greek; those for other letters are the usual ones.
    std::u16string capitals(text.size() * 3, 0);  // the most that letters grow by
    // ICU does nothing if the code it is given already holds a failure, so it must start at zero.
    UErrorCode error = U_ZERO_ERROR;
    const int length = u_strToUpper(capitals.data(), static_cast<int>(capitals.size()), text.data(),
                                    static_cast<int>(text.size()), "el", &error);
    // The result may be longer than the text ("ß" becomes "SS"), so offsets into one don't hold
    // for the other. After a failure it is empty and measures as no text.
    capitals.resize(U_FAILURE(error) ? 0 : static_cast<std::size_t>(length));
    return capitals;
}

const RichMetrics::Fonts& RichMetrics::FontsOf(std::uint32_t number) {
    // Makes room for formats that were added since. This may move the entries, so a reference from
    // an earlier call must not be kept across it.
    if (number >= fonts_.size()) fonts_.resize(doc_.char_formats.size());
    std::optional<Fonts>& fonts = fonts_[number];
    if (fonts) return *fonts;
    CharFormat format = doc_.char_formats[number];
    fonts.emplace();
    // Both fonts are asked for before the script is reset below, as they need the reduced size;
    // the extent comes from the full size.
    fonts->normal = measurer_.FontNumber(Rich_Font(format));
    fonts->small_capitals = measurer_.FontNumber(Rich_Font(format, format.small_caps));
    format.script = RichScript::Normal;  // a raised number doesn't move the lines apart
    fonts->extent = measurer_.Extent(measurer_.FontNumber(Rich_Font(format)));
    // An object stands on the baseline, so its height counts as ascent only.
    if (format.object.number >= 0)
        fonts->extent.ascent = std::max(fonts->extent.ascent, format.object.height);
    return *fonts;
}

int RichMetrics::RunWidth(std::u16string_view text, std::uint32_t number) {
    const CharFormat& format = doc_.char_formats[number];
    // Each character of such a run stands for the object once.
    if (format.object.number >= 0) return format.object.width * static_cast<int>(text.size());
    const Fonts& fonts = FontsOf(number);
    if (!format.small_caps) return measurer_.Width(fonts.normal, text);
    int width = 0;
    while (!text.empty()) {
        const bool small = Rich_IsSmallCapital(format, text[0]);
        // "Ab7" is measured as "A" in the normal font and "B7" in the small one.
        std::size_t alike = 1;
        while (alike < text.size() && Rich_IsSmallCapital(format, text[alike]) == small) ++alike;
        const std::u16string_view part = text.substr(0, alike);
        width += small ? measurer_.Width(fonts.small_capitals, Rich_SmallCapitals(part))
                       : measurer_.Width(fonts.normal, part);
        text.remove_prefix(alike);
    }
    return width;
}

int RichMetrics::Width(const RichParagraph& paragraph, std::size_t begin, std::size_t end) {
    int width = 0;
    // An empty range never enters the loop, so its width is 0.
    for (std::size_t run = paragraph.RunAt(begin); begin < end; ++run) {
        const std::size_t to = std::min<std::size_t>(end, paragraph.runs[run].end);
        width += RunWidth({paragraph.text.data() + begin, to - begin}, paragraph.runs[run].format);
        begin = to;
    }
    return width;
}

FontExtent RichMetrics::Extent(const RichParagraph& paragraph, std::size_t begin, std::size_t end) {
    FontExtent most;
    // An empty range still passes through once, so that an empty line gets the height of its font.
    for (std::size_t run = paragraph.RunAt(begin); run < paragraph.runs.size(); ++run) {
        const Fonts& fonts = FontsOf(paragraph.runs[run].format);
        const std::size_t to = std::min<std::size_t>(end, paragraph.runs[run].end);
        const int height = measurer_.LineHeight(fonts.normal, {paragraph.text.data() + begin, to - begin});
        // What a substitute font adds in height goes below the baseline: a height of 130 over an
        // ascent of 80 makes the descent at least 50. A LineHeight of 0 changes nothing.
        most = {std::max(most.ascent, fonts.extent.ascent),
                std::max({most.descent, fonts.extent.descent, height - fonts.extent.ascent})};
        if (paragraph.runs[run].end >= end) break;
        begin = to;
    }
    return most;
}
