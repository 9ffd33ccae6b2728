#pragma once
// A table as other programs take it. Both show the progress box, where the user may stop them.

#include <functional>

#include "tables/layout/row_layout.h"

// Line by line: the title unless it is empty, the headings, the rows. Tabs part the cells, and lines end in
// CR LF. A cell that holds a tab, a line break or a quote stands in quotes, with its own quotes doubled.
void Table_WriteText(const RowLayout& table, std::u16string_view title,
                     const std::function<void(std::u16string_view line)>& write);

// RTF: a paragraph for each line of a row, with tab stops where the columns are.
std::string Table_RichText(const RowLayout& table, const TextItem& title);
