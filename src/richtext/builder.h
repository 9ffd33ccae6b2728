#pragma once
// Writes a document from its start to its end.
//
//   RichBuilder out(doc);
//   out.BeginParagraph({.align = ParaAlign::Center}, Rich_CharFormat(FontCache_GetLogFont(font)));
//   out.Add(title);

#include <array>
#include <optional>

#include "richtext/document.h"
#include "richtext/piece.h"

class RichBuilder {
  public:
    explicit RichBuilder(RichTextDoc& doc) : doc_(doc) {}

    void BeginParagraph(const ParaFormat& format, const CharFormat& font);
    void SetFont(const CharFormat& font);  // for what follows in the paragraph

    // Takes plain texts too, from anywhere. A tab goes to the next stop. CR, LF and CR LF each end the
    // paragraph and begin one like it, without the space or page break before. Other control characters are
    // dropped.
    void Add(const RichPiece& piece);
    void AddObject(const RichObject& object);

  private:
    std::uint32_t FormatFor(std::uint32_t emphasis);
    RichParagraph& Current();
    void AddText(std::u16string_view text, std::uint32_t format);
    void ContinueParagraph();

    RichTextDoc& doc_;
    CharFormat font_;
    std::array<std::optional<std::uint32_t>, 16> formats_;  // of font_, by emphasis
    bool after_return_ = false;
};
