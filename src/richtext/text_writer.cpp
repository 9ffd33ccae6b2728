/*
 * Reduces a document to its text. AppendParagraph walks one paragraph and adds its characters and
 * endnote brackets; its two callers differ in how they join the results. PlainText_Write sends
 * each paragraph to the sink at once, so it holds one at a time, while PlainText_Of gathers them
 * all in one string.
 */
#include "richtext/text_writer.h"

#include "platform/base/resources/texts.h"

namespace {

void AppendParagraph(std::u16string& out, const RichTextDoc& doc, std::size_t number) {
    const RichParagraph& paragraph = doc.paragraphs[number];
    // The first paragraph is left out, so the text doesn't begin with an empty line.
    if (number > 0 && doc.para_formats[paragraph.format].space_before > 0) out += u'\n';
    bool in_endnote_mark = false;
    Rich_Walk(
        paragraph.text, paragraph.runs, paragraph.marks,
        [&](std::u16string_view text, std::uint32_t) {
            for (const char16_t c : text)
                if (c != kRichObject) out += c == kRichLineBreak ? u'\n' : c;
        },
        [&](const RichMark& mark) {
            if (mark.kind != MarkKind::Link && mark.kind != MarkKind::LinkEnd) return;
            // An open bracket is closed at the next link or link end, whichever comes first, so
            // two endnote links without an end between them give [1][2].
            if (in_endnote_mark) out += u']';
            in_endnote_mark = mark.kind == MarkKind::Link && mark.target == LinkTarget::Endnote;
            if (in_endnote_mark) out += u'[';
        });
    if (in_endnote_mark) out += u']';
}

}  // namespace

void PlainText_Write(const RichTextDoc& doc, const ByteSink& sink, const RichProgress& progress) {
    std::u16string line;
    for (std::size_t i = 0; i < doc.paragraphs.size(); ++i) {
        line.clear();
        AppendParagraph(line, doc, i);
        sink(ToUtf8(line += u'\n'));
        if (progress && i % 256 == 0) progress(i, doc.paragraphs.size());
    }
}

std::u16string PlainText_Of(const RichTextDoc& doc) {
    std::u16string text;
    for (std::size_t i = 0; i < doc.paragraphs.size(); ++i) {
        if (i > 0) text += u'\n';
        AppendParagraph(text, doc, i);
    }
    return text;
}
