#include "tables/layout/outline_layout.h"

#include "platform/base/text/direction.h"
#include "tables/layout/cell_text.h"

namespace {

constexpr int kLeadingColumns = 2;
constexpr std::u16string_view kBetweenTexts = u"  ";

}  // namespace

OutlineLayout::OutlineLayout(std::unique_ptr<OutlineRows> rows, const OutlineFormat& format)
    : RowLayout(std::move(rows),
                std::vector<RptColumn>(kLeadingColumns + format.texts, {.look = format.look})),
      format(format),
      outline_(static_cast<const OutlineRows&>(*rows_)) {}

std::u16string OutlineLayout::JoinedText(std::size_t row) const {
    std::u16string joined;
    for (int column = 0; column < format.texts; ++column) {
        const std::u16string text = outline_.Cell(row, column);
        if (!text.empty() && !joined.empty()) joined += kBetweenTexts;
        joined += Text_AsPiece(text);
    }
    return joined;
}

// One character less than fits, which leaves a gap before what follows.
std::u16string OutlineLayout::Leader(std::size_t row) const {
    const int width = Indent(row) + (outline_.Number(row).empty() ? number_width_ : 0);
    return format.fill ? std::u16string(std::max(0, width / fill_width_ - 1), format.fill) : u"";
}

int OutlineLayout::Measure(const RenderContext& context, Size page) {
    CellText cell(context, format.look.font);
    const int limit = format.width_limit ? format.width_limit : page.cx;
    const std::size_t count = outline_.Count();
    fill_width_ = std::max(1, G32_GetCharWidth(context.measuring, format.fill));
    const int after_number = G32_GetTextExtentPoint(context.measuring, kBetweenTexts).cx;
    number_width_ = width_ = longest_text_ = 0;
    for (std::size_t row = 0; row < count; ++row)
        if (const std::u16string number = outline_.Number(row); !number.empty())
            number_width_ =
                std::max(number_width_, cell.Wrap(number, CellText::Unlimited).width + after_number);

    int flags = 0;
    sizes_.resize(count);
    for (std::size_t row = 0; row < count; ++row) {
        RowLayout_Progress(row, count);
        const std::u16string text = JoinedText(row);
        const int left = Indent(row) + number_width_;
        const CellLines& lines = cell.Wrap(text, CellText::Unlimited, format.most_lines);
        longest_text_ = std::max(longest_text_, lines.width);
        // A row that is indented past the limit keeps some room all the same, and makes the outline too wide.
        const int room = std::max(limit - left, 4 * cell.line_height());
        if (lines.width > room) cell.Wrap(text, room, format.most_lines);
        sizes_[row] = {left + (lines.cut ? room : lines.width), std::max(lines.height(), cell.line_height())};
        width_ = std::max(width_, sizes_[row].cx);
        if (lines.cut) flags |= RptTextCut;
    }
    for (RptColumn& column : columns_) column.look = format.look;
    return flags | (width_ > limit ? RptTooWide : 0);
}

void OutlineLayout::DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect&,
                            int) const {
    const auto draw = [&](const std::u16string& text, int left, int right) {
        CellText_Draw(context, {text, format.look.font, format.look.color},
                      {left, place.top, right, place.bottom});
    };
    const int number = place.left + Indent(row), texts = number + number_width_;
    draw(Leader(row), place.left, texts);
    draw(outline_.Number(row), number, texts);
    draw(JoinedText(row), texts, place.right);
}

std::u16string OutlineLayout::ExportedCell(std::size_t row, int column) const {
    return column == 0   ? Leader(row)
           : column == 1 ? outline_.Number(row)
                         : outline_.Cell(row, column - kLeadingColumns);
}
