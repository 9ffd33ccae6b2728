#pragma once
// How wide and how high formatted text is.

#include <optional>
#include <string_view>
#include <vector>

#include "richtext/document.h"

struct FontExtent {
    int ascent = 0;
    int descent = 0;  // with the gap to the next line
};

// All that the layout needs of real fonts, in 1/2400 inch. DeviceMeasurer (page_view.h) is the program's.
class TextMeasurer {
  public:
    virtual ~TextMeasurer() = default;
    virtual int FontNumber(const LogFont& font) = 0;
    virtual FontExtent Extent(int font) = 0;
    virtual int Width(int font, std::u16string_view text) = 0;
    // Of a line of the text: letters that the font lacks may come from a higher one.
    virtual int LineHeight(int, std::u16string_view) { return 0; }
};

// The font that a format's letters are drawn in: smaller when they are raised, lowered or small capitals.
LogFont Rich_Font(const CharFormat& format, bool small_capital = false);
int Rich_Rise(const CharFormat& format);  // above the baseline
// Under small capitals everything but a capital is drawn small, and as a capital.
bool Rich_IsSmallCapital(const CharFormat& format, char16_t c);
// The capitals for such a part of a text: without the accents of Greek, which its capitals don't bear.
std::u16string Rich_SmallCapitals(std::u16string_view text);

// Measures the text of one document, and remembers the fonts of its formats.
class RichMetrics {
  public:
    RichMetrics(const RichTextDoc& doc, TextMeasurer& measurer) : doc_(doc), measurer_(measurer) {}
    const RichTextDoc& doc() const { return doc_; }
    void ForgetFormats() { fonts_.clear(); }

    // Of characters without tabs and line breaks.
    int Width(const RichParagraph& paragraph, std::size_t begin, std::size_t end);
    // Of the highest and the deepest among them; of the font that stands there when there are none.
    FontExtent Extent(const RichParagraph& paragraph, std::size_t begin, std::size_t end);

  private:
    struct Fonts {
        int normal = 0;
        int small_capitals = 0;
        FontExtent extent;
    };
    const Fonts& FontsOf(std::uint32_t format);
    int RunWidth(std::u16string_view text, std::uint32_t format);

    const RichTextDoc& doc_;
    TextMeasurer& measurer_;
    std::vector<std::optional<Fonts>> fonts_;  // by character format
};
