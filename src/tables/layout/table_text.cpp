/*
 * Turns a table into tab-separated text or into RTF. Both go through EachRow, which hands over the
 * headings and then row after row as plain cells, while the progress box is open. The two differ
 * in how they treat line breaks: the text keeps them inside a quoted cell, and RTF spreads them
 * over several paragraphs.
 */
#include "tables/layout/table_text.h"

#include "platform/base/progress.h"
#include "platform/base/text/direction.h"
#include "richtext/builder.h"
#include "richtext/rtf/rtf_writer.h"
#include "texts/tables.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/drawing/text_wrap.h"

namespace {

using Cells = std::vector<std::u16string>;

// The headings, if there are any, then each row.
void EachRow(const RowLayout& table, const std::function<void(const Cells&)>& take) {
    const WaitBoxScope progress(Text::WritingReport);
    // One buffer serves all rows, so `take` must be done with the cells, and with views into them,
    // when it returns.
    Cells cells;
    for (const RptColumn& column : table.columns()) cells.push_back(column.heading);
    if (!std::ranges::all_of(cells, &std::u16string::empty)) take(cells);
    const std::size_t count = table.rows().Count();
    for (std::size_t row = 0; row < count; ++row) {
        RowLayout_Progress(row, count);
        for (int column = 0; column < std::ssize(cells); ++column)
            cells[column] = Text_WithoutPieces(table.ExportedCell(row, column));
        take(cells);
    }
}

void AppendQuoted(std::u16string& line, std::u16string_view cell) {
    if (cell.find_first_of(u"\t\r\n\"") == cell.npos) return void(line += cell);
    line += u'"';
    // A cell 6" tall becomes "6"" tall" in the file.
    for (const char16_t c : cell) line.append(c == u'"' ? 2 : 1, c);
    line += u'"';
}

CharFormat FormatOf(const TextItem& look) {
    return Rich_CharFormat(FontCache_GetLogFont(look.font), look.color);
}

}  // namespace

void Table_WriteText(const RowLayout& table, std::u16string_view title,
                     const std::function<void(std::u16string_view)>& write) {
    std::u16string line;
    const auto write_cells = [&](const Cells& cells) {
        line.clear();
        for (const std::u16string& cell : cells) {
            if (&cell != cells.data()) line += u'\t';
            AppendQuoted(line, cell);
        }
        write(line += u"\r\n");
    };
    // The title is written as a row of one cell, so it is quoted by the same rules.
    if (!title.empty()) write_cells({std::u16string(title)});
    EachRow(table, write_cells);
}

std::string Table_RichText(const RowLayout& table, const TextItem& title) {
    // The font below comes from the first column, so there has to be one.
    if (table.columns().empty()) return {};
    RichTextDoc doc;
    RichBuilder out(doc);
    if (!title.text.empty()) {
        out.BeginParagraph({.align = ParaAlign::Center, .space_after = 480}, FormatOf(title));
        out.Add(std::u16string(title.text));
    }
    ParaFormat paragraph;
    int x = 0;
    // A stop stands where the next column begins. Widths 1000 and 2000 with gaps of 100 give stops
    // at 1100 and 3200. A column with width 0 adds none.
    for (const RptColumn& column : table.columns())
        if (column.width) paragraph.tabs.push_back({x += column.width + column.gap});
    const CharFormat font = FormatOf(table.columns().front().look);
    EachRow(table, [&](const Cells& cells) {
        // The second lines of all cells make a line of their own, so that each stays in its column.
        std::vector<std::u16string_view> rest(cells.begin(), cells.end());
        // Runs at least once, so a row of empty cells still gets its paragraph.
        do {
            std::u16string line;
            for (std::u16string_view& cell : rest) {
                const Paragraph first = TextWrap_Paragraph(cell);
                // A tab inside a cell would push the rest into the next column.
                std::ranges::replace_copy(first.text, std::back_inserter(line), u'\t', u' ');
                line += u'\t';
                cell.remove_prefix(first.text.size() + first.end);
            }
            // Tabs after the last text are cut off. If there is no text at all, npos + 1 is 0 and
            // the whole line goes.
            line.erase(line.find_last_not_of(u'\t') + 1);
            out.BeginParagraph(paragraph, font);
            out.Add(line);
        } while (!std::ranges::all_of(rest, &std::u16string_view::empty));
    });
    return Rtf_Text(doc);
}
