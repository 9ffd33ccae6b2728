/*
 * Turns a document into RTF in one pass: the head, the font and colour tables, the paper, then
 * each paragraph in turn. Tables must run before the paragraphs, because it fills font_of_ and
 * color_of_, through which a run's format number becomes an index into the written tables.
 * Rich_Walk drives each paragraph, calling Run for text and Mark for marks, and both append to the
 * same buffer. That buffer goes to the sink in pieces, so the sink must join what it gets in
 * order.
 */
#include "richtext/rtf/rtf_writer.h"

#include <algorithm>
#include <utility>

#include "richtext/rtf/rtf_words.h"

namespace {

// Only Text tests this, after a whole character, so a piece may be somewhat longer and never ends
// inside an escape.
constexpr std::size_t kBufferSize = 1 << 16;

class RtfWriter {
  public:
    RtfWriter(const RichTextDoc& doc, const ByteSink& sink) : doc_(doc), sink_(sink) {}

    void Write(const std::optional<RtfPaper>& paper, const RichProgress& progress) {
        out_ = "{\\rtf1\\ansi\\ansicpg1252\\uc1\\deff0";
        Tables();
        Length("deftab", kRichDefaultTab);
        if (paper) Paper(*paper);
        for (std::size_t i = 0; i < doc_.paragraphs.size(); ++i) {
            out_ += i ? "\\par\n" : "\n";
            Paragraph(doc_.paragraphs[i]);
            // For 600 paragraphs this reports 0, 256 and 512; the total itself is never reported
            // as done.
            if (progress && i % 256 == 0) progress(i, doc_.paragraphs.size());
        }
        out_ += "}\n";
        sink_(out_);
    }

  private:
    using Font = std::pair<std::u16string, std::uint8_t>;

    void Word(std::string_view word) { (out_ += '\\') += word; }
    void Word(std::string_view word, long long number) {
        Word(word);
        out_ += std::to_string(number);
    }
    // Leaves out zero, which is what \pard has already set for indents and spaces.
    void Length(std::string_view word, int length) {
        if (length != 0) Word(word, Rich_ToTwips(length));
    }
    void Switch(std::string_view word, bool on) {
        if (on) Word(word);
    }

    // In the font table a semicolon would end the name.
    void Text(std::u16string_view text, bool is_font_name = false) {
        for (const char16_t c : text) {
            if (c == u'\\' || c == u'{' || c == u'}') {
                (out_ += '\\') += static_cast<char>(c);
            } else if (c == u'\t' || c == kRichLineBreak) {
                // The blank ends the control word and is swallowed by the reader, so it doesn't
                // show up in the text.
                out_ += c == u'\t' ? "\\tab " : "\\line ";
            } else if (c >= u' ' && c < 0x7F && !(is_font_name && c == u';')) {
                out_ += static_cast<char>(c);
            } else {
                Word("u", static_cast<std::int16_t>(c));
                out_ += '?';
            }
            if (out_.size() >= kBufferSize) {
                sink_(out_);
                out_.clear();
            }
        }
    }

    void Tables() {
        colors_.Add(0);  // the table's first, empty entry: the reader's own colour for text
        for (std::size_t i = 0; i < doc_.char_formats.size(); ++i) {
            const CharFormat& format = doc_.char_formats[i];
            font_of_.push_back(fonts_.Add({format.face, format.pitch_and_family}));
            color_of_.push_back(colors_.Add(format.color));
        }
        out_ += "{\\fonttbl";
        for (std::size_t i = 0; i < fonts_.size(); ++i) {
            // The high four bits choose the family and the low four the pitch: 0x22 gives \fswiss
            // and \fprq2. A family beyond the list, such as 6 from 0x60, falls back to \fnil.
            const std::size_t family = fonts_[i].second >> 4;
            out_ += '{';
            Word("f", i);
            Word(kRtfFamilyWords[family < kRtfFamilyWords.size() ? family : 0]);
            Word("fprq", fonts_[i].second & 0x0F);
            out_ += ' ';
            Text(fonts_[i].first, true);
            out_ += ";}";
        }
        out_ += "}{\\colortbl;";
        // Starts at 1, because the lone semicolon behind \colortbl already stands for entry 0.
        for (std::size_t i = 1; i < colors_.size(); ++i) {
            // Red is the lowest byte: 0x0080FF gives red 255, green 128 and blue 0.
            Word("red", colors_[i] & 0xFF);
            Word("green", colors_[i] >> 8 & 0xFF);
            Word("blue", colors_[i] >> 16 & 0xFF);
            out_ += ';';
        }
        out_ += '}';
    }

    void Paper(const RtfPaper& paper) {
        Length("paperw", paper.width);
        Length("paperh", paper.height);
        // Margins are written even when they are 0, since a missing word would leave the reader's
        // default margin in place.
        Word("margl", Rich_ToTwips(paper.left));
        Word("margr", Rich_ToTwips(paper.right));
        Word("margt", Rich_ToTwips(paper.top));
        Word("margb", Rich_ToTwips(paper.bottom));
        Switch("landscape", paper.width > paper.height);
        if (paper.columns > 1) Word("cols", paper.columns);
    }

    void ParagraphFormat(const ParaFormat& format) {
        // The two resets keep the paragraph before from showing through, so below only what
        // departs from the defaults needs a word.
        out_ += "\\pard\\plain";
        Word(kRtfAlignWords[static_cast<int>(format.align)]);
        Length("li", format.left_indent);
        Length("ri", format.right_indent);
        Length("fi", format.first_indent);
        Length("sb", format.space_before);
        Length("sa", format.space_after);
        if (format.line_spacing != 100) {
            // Line spacing is a percentage: 150 gives 360 and 115 gives 276, with the 50 added for
            // rounding. \slmult1 makes readers take the number as a multiple of single spacing and
            // not as a height.
            Word("sl", (format.line_spacing * kRtfSingleSpacing + 50) / 100);
            Word("slmult", 1);
        }
        for (const TabStop& tab : format.tabs) {
            // RTF wants a tab's alignment and leader ahead of its \tx, which completes the tab.
            Switch("tqr", tab.align == TabAlign::Right);
            Switch("tqc", tab.align == TabAlign::Center);
            Switch("tldot", tab.dots);
            Word("tx", Rich_ToTwips(tab.position));
        }
        Switch("pagebb", format.page_break_before);
        Switch("keepn", format.keep_with_next);
    }

    void FontAndSize(std::uint32_t format) {
        Word("f", font_of_[format]);
        Word("fs", doc_.char_formats[format].half_points);
    }

    void CharacterFormat(std::uint32_t number) {
        const CharFormat& format = doc_.char_formats[number];
        FontAndSize(number);
        // Nothing has to be switched off here: each run's group inherits the state after \plain,
        // to which the paragraph adds just a font and a size.
        Switch("b", format.bold);
        Switch("i", format.italic);
        Switch("ul", format.underline);
        Switch("strike", format.strike_out);
        Switch("scaps", format.small_caps);
        Switch("super", format.script == RichScript::Raised);
        Switch("sub", format.script == RichScript::Lowered);
        if (color_of_[number] != 0) Word("cf", color_of_[number]);
        // Without this blank, text that starts with a digit would be read into the last word's
        // number, as in \fs24 before 1900.
        out_ += ' ';
    }

    void Run(std::u16string_view text, std::uint32_t format) {
        out_ += '{';
        CharacterFormat(format);
        // Each character of an object's run becomes a group with the object's number, and the
        // characters themselves aren't written. The \* lets readers that don't know the word skip
        // the group.
        if (const int object = doc_.char_formats[format].object.number; object >= 0) {
            for (std::size_t i = 0; i < text.size(); ++i)
                out_ += "{\\*\\vkwobject " + std::to_string(object) + "}";
        } else {
            Text(text);
        }
        out_ += '}';
    }

    // Closes the groups of \fldrslt and \field. Without an open link it does nothing, so it can be
    // called wherever a link might still be open.
    void EndLink() {
        if (std::exchange(in_link_, false)) out_ += "}}";
    }

    void Mark(const RichMark& mark) {
        const auto name = [&] {
            return std::string(kRtfAnchorNames[static_cast<int>(mark.target)]) + std::to_string(mark.value);
        };
        switch (mark.kind) {
            case MarkKind::Person:
                // 100000 gives 3 and 1696, and 3 * 32768 + 1696 is 100000 again.
                Word("vkwindhi", mark.value >> kRtfPersonLowBits);
                Word("vkwindlo", mark.value & ((1 << kRtfPersonLowBits) - 1));
                break;
            case MarkKind::Anchor:
                // Start and end stand together, so the bookmark marks a point and spans no text.
                out_ += "{\\*\\bkmkstart " + name() + "}{\\*\\bkmkend " + name() + "}";
                break;
            case MarkKind::Link:
                // A link that is still open ends here, so fields never nest.
                EndLink();
                // The backslash of the field's \l switch is itself escaped for RTF. The quoted
                // name must be spelled as the Anchor case spells it, such as entry12, or the link
                // finds no bookmark.
                out_ += "{\\field{\\*\\fldinst HYPERLINK \\\\l \"" + name() + "\"}{\\fldrslt";
                in_link_ = true;
                break;
            case MarkKind::LinkEnd: EndLink(); break;
            case MarkKind::Piece:
            case MarkKind::PieceEnd: break;
            // The result of find is used untested, so a mark kind without a case above must have a
            // row in kRtfNameWords.
            default: Word(std::ranges::find(kRtfNameWords, mark.kind, &RtfMarkWord::kind)->word);
        }
    }

    // All text stands in groups, so no word needs a blank to end it.
    void Paragraph(const RichParagraph& paragraph) {
        ParagraphFormat(doc_.para_formats[paragraph.format]);
        // With no text to carry it, the whole format is set on the paragraph itself. Even an empty
        // paragraph must therefore have a first run.
        if (paragraph.text.empty())
            CharacterFormat(paragraph.runs[0].format);
        else
            FontAndSize(paragraph.runs[0].format);  // word processors give the paragraph's end a height too
        Rich_Walk(
            paragraph.text, paragraph.runs, paragraph.marks,
            [&](std::u16string_view text, std::uint32_t format) { Run(text, format); },
            [&](const RichMark& mark) { Mark(mark); });
        // A link left open would draw the next \par into its group.
        EndLink();
    }

    // Document and sink are held by reference, so both must outlive the writer.
    const RichTextDoc& doc_;
    const ByteSink& sink_;
    std::string out_;
    FormatTable<Font> fonts_;
    FormatTable<std::uint32_t> colors_;
    std::vector<std::uint32_t> font_of_, color_of_;  // by character format
    bool in_link_ = false;
};

}  // namespace

void Rtf_Write(const RichTextDoc& doc, const ByteSink& sink, const std::optional<RtfPaper>& paper,
               const RichProgress& progress) {
    RtfWriter(doc, sink).Write(paper, progress);
}

std::string Rtf_Text(const RichTextDoc& doc, const std::optional<RtfPaper>& paper,
                     const RichProgress& progress) {
    std::string rtf;
    Rtf_Write(
        doc, [&](std::string_view bytes) { rtf += bytes; }, paper, progress);
    return rtf;
}
