#include "tables/layout/cell_text.h"

#include "platform/base/text/direction.h"
#include "platform/base/text/line_ends.h"
#include "platform/base/text/locale.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/drawing/text_wrap.h"

namespace {

int LineHeight(const RenderContext& context, Font font) {
    Gfx_SelectMeasureFont(context, font);
    return TextWrap_LineHeight(context);
}

}  // namespace

CellText::CellText(const RenderContext& context, Font font)
    : context_(context), font_(font), line_height_(LineHeight(context, font)) {}

int CellText::line_height(std::u16string_view text) const {
    if (text.empty()) return line_height_;
    DC32_SelectFont(context_.measuring, font_);
    return TextWrap_LineHeight(context_, text);
}

int CellText::WordWidth(std::u16string_view text) const {
    DC32_SelectFont(context_.measuring, font_);
    int widest = 0;
    while (!text.empty()) {
        const auto [line, end] = TextWrap_Paragraph(text);
        std::vector<LineEnd> ends = Text_LineEnds(line, BreakRule().after, BreakRule().before);
        ends.push_back({line.size(), line.size()});
        std::size_t begin = 0;
        for (const auto& [length, taken] : ends) {
            const std::u16string_view word = line.substr(begin, length - begin);
            widest = std::max(widest, static_cast<int>(G32_GetTextExtentPoint(context_.measuring, word).cx));
            begin = taken;
        }
        text.remove_prefix(line.size() + end);
    }
    return widest;
}

const CellLines& CellText::Wrap(std::u16string_view text, int width, int most_lines, int hanging) {
    lines_.lines.clear();
    lines_.line_height = line_height(text);
    lines_.width = 0;
    int indent = 0;
    Paragraph paragraph = TextWrap_Paragraph(text);  // what is left of it
    while (!text.empty() && std::ssize(lines_.lines) < most_lines) {
        const int room = std::max(1, width - indent);
        // No letter is narrower than this, so a very long text needn't be measured to its end.
        const bool may_fit = std::ssize(paragraph.text) <= room / std::max(1, line_height_ / 32);
        WrappedLine line{
            paragraph.text.size(), paragraph.text.size(),
            may_fit ? G32_GetTextExtentPoint(context_.measuring, paragraph.text).cx : Unlimited + 1};
        if (line.width > room) {
            line = TextWrap_Line(context_, paragraph.text, room, room, {});
            if (line.taken == 0) {  // a letter wider than the cell, which keeps its accents
                std::size_t letter = 1;
                while (Text_CharacterStart(paragraph.text, letter) != letter) ++letter;
                line = {letter, letter, room};
            }
        }
        lines_.lines.push_back({text.substr(0, line.length), indent, line.width});
        lines_.width = std::max(lines_.width, indent + line.width);
        const std::size_t next =
            std::min(paragraph.text.find_first_not_of(u' ', line.taken), paragraph.text.size());
        const bool ends = next == paragraph.text.size();
        text.remove_prefix(next + (ends ? paragraph.end : 0));
        paragraph = ends ? TextWrap_Paragraph(text) : Paragraph{paragraph.text.substr(next), paragraph.end};
        indent = ends ? 0 : hanging;
    }
    lines_.cut = !text.empty();
    return lines_;
}

int CellText_Draw(const RenderContext& context, const TextItem& item, const Rect& place, int hanging) {
    if (item.text.empty()) return 0;
    CellText cell(context, item.font);
    const CellLines& lines = cell.Wrap(item.text, place.width(),
                                       place.height() / std::max(1, cell.line_height(item.text)), hanging);
    Gfx_SelectFont(context, item.font, item.color);
    DC_SetBkMode(context.drawing, TRANSPARENT);
    DC_SetTextAlign(context.drawing, TA_LEFT);
    int y = place.top;
    for (const CellLines::Line& line : lines.lines) {
        const int room = place.width() - line.indent;
        const bool cut = lines.cut && &line == &lines.lines.back();
        const std::u16string text = cut ? TextWrap_EndInEllipsis(context, line.text, room) : u"";
        const int spare = room - (cut ? TextWrap_Width(context, text, room) : line.width);
        const int x = place.left + line.indent +
                      (item.alignment == TextAlignment::Right      ? spare
                       : item.alignment == TextAlignment::Centered ? spare / 2
                                                                   : 0);
        DC_ExtTextOut(context.drawing, x, y, 0, nullptr, cut ? text : Text_LineOf(item.text, line.text));
        y += lines.line_height;
    }
    return lines.height();
}

void Columns_ShareWidth(std::vector<int*> widths, int room) {
    std::ranges::sort(widths, {}, [](const int* width) { return *width; });
    auto left = static_cast<int>(widths.size());
    for (int* width : widths) {
        *width = std::min(*width, std::max(0, room) / left--);
        room -= *width;
    }
}

Font Font_Bold(Font font) {
    LogFont description = FontCache_GetLogFont(font);
    description.weight = 700;
    return Font32_Create(description);
}
