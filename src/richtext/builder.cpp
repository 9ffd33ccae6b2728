/*
 * Appends formatted text to the last paragraph of a document. Add goes through a piece in
 * stretches of one emphasis, FormatFor turns the emphasis into a format number of the document,
 * and AddText breaks the stretch at line ends. The current font and the memory of a carriage
 * return carry over from one call to the next.
 */
#include "richtext/builder.h"

#include <utility>

void RichBuilder::BeginParagraph(const ParaFormat& format, const CharFormat& font) {
    // Must come first, because FormatFor(0) builds on font_.
    SetFont(font);
    doc_.paragraphs.push_back({.runs = {{0, FormatFor(0)}}, .format = doc_.para_formats.Add(format)});
    after_return_ = false;
}

void RichBuilder::SetFont(const CharFormat& font) {
    if (font == font_) return;
    font_ = font;
    formats_ = {};
}

std::uint32_t RichBuilder::FormatFor(std::uint32_t emphasis) {
    // Holds numbers for the current font only, hence the reset in SetFont. An emphasis above 15
    // makes at() throw.
    std::optional<std::uint32_t>& known = formats_.at(emphasis);
    if (!known) {
        CharFormat format = font_;
        if (emphasis & RichBold) format.bold = true;
        if (emphasis & RichItalic) format.italic = true;
        if (emphasis & RichRaised) format.script = RichScript::Raised;
        if (emphasis & RichSmallCaps) format.small_caps = true;
        known = doc_.char_formats.Add(format);
    }
    return *known;
}

RichParagraph& RichBuilder::Current() {
    if (doc_.paragraphs.empty()) BeginParagraph({}, font_);
    return doc_.paragraphs.back();
}

void RichBuilder::ContinueParagraph() {
    ParaFormat format = doc_.para_formats[Current().format];
    format.space_before = 0;
    format.page_break_before = false;
    BeginParagraph(format, font_);
}

void RichBuilder::AddText(std::u16string_view text, std::uint32_t format) {
    constexpr char16_t kParagraphSeparator = 0x2029;
    std::size_t begin = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const char16_t c = text[at];
        const bool after_return = std::exchange(after_return_, false);
        if ((c >= u' ' || c == u'\t') && c != kRichObject && c != kParagraphSeparator) continue;
        Current().Append(text.substr(begin, at - begin), format);
        begin = at + 1;
        if (c == u'\r' || c == kParagraphSeparator || (c == u'\n' && !after_return)) ContinueParagraph();
        // Set after ContinueParagraph, which clears it. In CR LF the CR begins the paragraph and
        // the LF then adds none, even when it comes with the next call.
        after_return_ = c == u'\r';
    }
    Current().Append(text.substr(begin), format);
}

void RichBuilder::Add(const RichPiece& piece) {
    Rich_Walk(
        piece.text(), piece.runs(), piece.marks(),
        [&](std::u16string_view text, std::uint32_t emphasis) { AddText(text, FormatFor(emphasis)); },
        [&](RichMark mark) {
            // Dropped characters, joined accents and new paragraphs shift places, so the mark is
            // placed by what has been written so far.
            mark.at = static_cast<std::uint32_t>(Current().text.size());
            Current().marks.push_back(mark);
        });
}

void RichBuilder::AddObject(const RichObject& object) {
    CharFormat format = font_;
    format.object = object;
    Current().Append({&kRichObject, 1}, doc_.char_formats.Add(format));
}
