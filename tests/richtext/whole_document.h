#pragma once
// A document as text, with all that it holds: a line for each paragraph and its format, and below it its
// texts with theirs, and its marks.

#include <algorithm>
#include <string>
#include <vector>

#include "platform/base/resources/texts.h"
#include "richtext/document.h"

inline std::string InWords(const ParaFormat& format) {
    constexpr const char* aligns[] = {"left", "centre", "right", "justified"};
    std::string all = aligns[static_cast<int>(format.align)];
    const std::pair<const char*, int> lengths[] = {
        {" indent ", format.left_indent},        {" right indent ", format.right_indent},
        {" first ", format.first_indent},        {" before ", format.space_before},
        {" after ", format.space_after},         {" spacing ", format.line_spacing - 100},
        {" new page", format.page_break_before}, {" with the next", format.keep_with_next}};
    for (const auto& [name, value] : lengths)
        if (value != 0) all += name + (value != 1 ? std::to_string(value) : "");
    for (const TabStop& tab : format.tabs)
        all += " tab " + std::to_string(tab.position) + "LRC"[static_cast<int>(tab.align)] +
               (tab.dots ? "..." : "");
    return all;
}

inline std::string InWords(const CharFormat& format) {
    std::string all = ToUtf8(format.face) + " " + std::to_string(format.half_points);
    const std::pair<const char*, int> parts[] = {{" family ", format.pitch_and_family},
                                                 {" bold", format.bold},
                                                 {" italic", format.italic},
                                                 {" underlined", format.underline},
                                                 {" struck out", format.strike_out},
                                                 {" small capitals", format.small_caps},
                                                 {" raised", format.script == RichScript::Raised},
                                                 {" lowered", format.script == RichScript::Lowered},
                                                 {" colour ", static_cast<int>(format.color)},
                                                 {" object ", format.object.number + 1}};
    for (const auto& [name, value] : parts)
        if (value != 0) all += name + (value > 1 ? std::to_string(value) : "");
    return all;
}

inline std::string InWords(const RichTextDoc& doc) {
    std::string all;
    for (const RichParagraph& paragraph : doc.paragraphs) {
        all += InWords(doc.para_formats[paragraph.format]) + "\n";
        Rich_Walk(
            paragraph.text, paragraph.runs, paragraph.marks,
            [&](std::u16string_view text, std::uint32_t format) {
                all += "  \"" + ToUtf8(text) + "\"  " + InWords(doc.char_formats[format]) + "\n";
            },
            [&](const RichMark& mark) {
                all += "  mark " + std::to_string(static_cast<int>(mark.kind)) + " of " +
                       std::to_string(mark.value) + " to " + std::to_string(static_cast<int>(mark.target)) +
                       "\n";
            });
    }
    return all;
}

// Shorter: a line for each paragraph, whose texts are *bold*, /italic/, ^small capitals^ or 'raised'. Behind
// a size stands what is larger or smaller than the text before; {7 ...} is the name of person 7, #2.1 an
// anchor, and >1.2 leads to one.
inline std::vector<std::string> InLines(const RichTextDoc& doc) {
    std::vector<std::string> lines;
    for (const RichParagraph& paragraph : doc.paragraphs) {
        std::string& line = lines.emplace_back(InWords(doc.para_formats[paragraph.format]) + ": ");
        int size = 0;
        Rich_Walk(
            paragraph.text, paragraph.runs, paragraph.marks,
            [&](std::u16string_view text, std::uint32_t number) {
                const CharFormat& format = doc.char_formats[number];
                if (std::exchange(size, format.half_points) != format.half_points)
                    line += std::to_string(size) + " ";
                const std::string around = std::string(format.bold ? "*" : "") + (format.italic ? "/" : "") +
                                           (format.small_caps ? "^" : "") +
                                           (format.script == RichScript::Raised ? "'" : "");
                line += around + ToUtf8(text) + std::string(around.rbegin(), around.rend());
            },
            [&](const RichMark& mark) {
                const std::string place =
                    std::to_string(static_cast<int>(mark.target)) + "." + std::to_string(mark.value) + " ";
                if (mark.kind == MarkKind::Person) line += "{" + std::to_string(mark.value) + " ";
                if (mark.kind == MarkKind::NameEnd) line += "}";
                if (mark.kind == MarkKind::Anchor) line += "#" + place;
                if (mark.kind == MarkKind::Link) line += ">" + place;
            });
        std::ranges::replace(line, '\n', '|');
    }
    return lines;
}
