/*
 * Turns the layout chosen in a style into cells on the page, and picks the items that fill them.
 * ScrapFmt_StoreLayout works out the cells from a preset or a grid and keeps them in the style, on
 * a scale of 0 to 10,000. ScrapFmt_LoadCells only scales these to a real area and doesn't look at
 * the layout again, so a changed layout has no effect until it is stored.
 */
#include "scrapbook/printed/print_layout.h"

#include <utility>

#include "pictures/store/object_records.h"
#include "platform/base/text/locale.h"
#include "scrapbook/scrapbook_list.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"

namespace {

constexpr int kWhole = 10000, kCellBytes = 8;

// A tenth of the length goes to the gaps. In whole numbers, so that no edge depends on how a fraction is
// rounded.
int EdgeOf(int cell, int cells, bool far_edge) {
    // Three cells have four gaps of 250 and widths of 3000. The middle one begins at (2000 * 3 +
    // 9000 * 4) / 12 = 3500 and ends at (2000 * 3 + 18000 * 4) / 12 = 6500.
    const int gaps = (cell + 1) * 1000, filled = (cell + far_edge) * 9000;
    return (gaps * cells + filled * (cells + 1)) / (cells * (cells + 1));
}

// Type and category must both match. The word for all types, as a category, lets every category
// pass.
bool PassesFilter(const FamilyFile& file, RecordNo item, RecordNo style) {
    if (!Style_GetValue(file, style, Opt::ScrapFilter)) return true;
    const std::u16string category = Style_GetString(file, style, Opt::ScrapCategory);
    const auto type = static_cast<int>(Style_GetValue(file, style, Opt::ScrapType));
    return (type <= ObjTypeAll || type == Attch_GetObjType(file, item)) &&
           (category == String_Load(ObjTypeNames + ObjTypeAll) ||
            Locale_StringCompare(category, Attch_GetText(file, item, ATTCH_CATEGORY), IgnoreCase) == 0);
}

}  // namespace

std::vector<Rect> ScrapFmt_Grid(int across, int down) {
    // At least one cell comes out, whatever the numbers are.
    across = std::clamp(across, 1, ScrapMostAcross), down = std::clamp(down, 1, ScrapMostAcross);
    std::vector<Rect> cells;
    for (int row = 0; row < down; ++row)
        for (int column = 0; column < across; ++column)
            cells.push_back({EdgeOf(column, across, false), EdgeOf(row, down, false),
                             EdgeOf(column, across, true), EdgeOf(row, down, true)});
    return cells;
}

std::vector<Rect> ScrapFmt_Preset(int layout) {
    constexpr Size grids[ScrapPresets] = {{3, 2}, {2, 2}, {2, 2}, {2, 3}, {3, 3}};
    constexpr int two_above_one = 2;
    std::vector<Rect> cells = ScrapFmt_Grid(grids[layout].cx, grids[layout].cy);
    // The fourth cell goes, and the third moves to the middle. It is 4500 wide, so its left edge
    // goes from 333 to (10000 - 4500) / 2 = 2750.
    if (layout == two_above_one) {
        cells.pop_back();
        cells.back() = cells.back().moved((kWhole - cells.back().width()) / 2 - cells.back().left, 0);
    }
    return cells;
}

void ScrapFmt_StoreLayout(FamilyFile& file, RecordNo style) {
    const auto setting = [&](StyleKey key) {
        return static_cast<int>(Style_GetValue(file, style, key) & 0xFFFF);
    };
    const std::vector<Rect> cells = setting(Opt::ScrapLayout) < ScrapPresets
                                        ? ScrapFmt_Preset(setting(Opt::ScrapLayout))
                                        : ScrapFmt_Grid(setting(Opt::ScrapAcross), setting(Opt::ScrapDown));
    Bytes bytes(cells.size() * kCellBytes);
    // ScrapFmt_LoadCells reads the edges in this same order. None exceeds 10,000, so 16 bits hold
    // them.
    for (std::uint8_t* at = bytes.data(); const Rect& cell : cells)
        for (const int edge : {cell.left, cell.top, cell.right, cell.bottom})
            Store16(std::exchange(at, at + 2), static_cast<std::uint16_t>(edge));
    Style_SetValue(file, style, Opt::ScrapCellCount, static_cast<std::uint32_t>(cells.size()));
    Style_SetBytes(file, style, Opt::ScrapCells, bytes);
}

std::vector<Rect> ScrapFmt_LoadCells(const FamilyFile& file, RecordNo style, const Rect& area) {
    const Bytes bytes = Style_GetBytes(file, style, Opt::ScrapCells);
    // The smaller of the two counts, so that a style with too few bytes gives fewer cells, or
    // none, and nothing is read past the end.
    std::vector<Rect> cells(
        std::min<std::size_t>(Style_GetValue(file, style, Opt::ScrapCellCount), bytes.size() / kCellBytes));
    for (const std::uint8_t* at = bytes.data(); Rect & cell : cells) {
        const auto edge = [&](int n, int length) {
            // In an area 600 wide, an edge of 2750 lands at 165. The cap keeps larger values
            // within the area.
            return MulDiv(std::min<int>(Load16(at + 2 * n), kWhole), length, kWhole);
        };
        cell =
            Rect{edge(0, area.width()), edge(1, area.height()), edge(2, area.width()), edge(3, area.height())}
                .moved(area.left, area.top);
        at += kCellBytes;
    }
    return cells;
}

std::vector<PrintedItem> ScrapTable_GetItems(const FamilyFile& file, RecordRef owner, RecordNo style) {
    std::vector<PrintedItem> printed;
    for (int number = 1; const RecordNo item : Scrap_GetItems(file, owner)) {
        if (Attch_GetFlag(file, item, ATTCH_IN_SCRAPBOOK) && PassesFilter(file, item, style))
            printed.push_back({item, number});
        // Counts the items left out too: when the second of three is filtered out, 1 and 3 remain.
        ++number;
    }
    return printed;
}
