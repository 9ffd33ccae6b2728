#include "maps/legend_flow.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

using Length = std::int64_t;  // the lines of a large file add up to miles

constexpr int kBelowHeading = 600;    // stays free for its first fact
constexpr int kLeastBelowMap = 3600;  // of a page, to begin the legend there
constexpr int kLeastWallColumn = 1800;
constexpr int kNarrowestColumn = 600;

int Limited(Length length) { return static_cast<int>(std::min<Length>(length, INT_MAX / 2)); }
Length Needs(const LegendLine& line) {
    return line.height + (line.kind == LegendLine::Heading ? kBelowHeading : 0);
}

// The columns beside the map come first, then those below it.
struct Columns {
    explicit Columns(const LegendRoom& room)
        : step(room.column_width + kLegendGap),
          map_width(room.map.cx + 2 * kMapAir),
          map_height(room.map.cy + kMapAir) {}
    Length TopOf(Length column) const { return column < beside ? 0 : map_height; }

    const Length step, map_width, map_height;
    Length beside = 0, below = 0;
};

Columns WallColumns(const LegendRoom& room, Length total) {
    Columns columns(room);
    if (!total) return columns;
    // A short legend makes a narrow sheet, a long one has the proportions of a page: it would else become a
    // strip, yards wide and a page high.
    const double proportions =
        static_cast<double>(std::min<Length>(total, room.printable.cx)) / std::max(room.printable.cy, 1);
    const double area = static_cast<double>(columns.map_width) * columns.map_height +
                        static_cast<double>(columns.step) * total;
    const double width = std::sqrt(proportions * area);
    columns.beside =
        std::clamp<Length>(static_cast<Length>((width - columns.map_width) / columns.step + 0.99), 0,
                           total / columns.map_height);
    columns.below = (columns.map_width + kLegendGap) / columns.step;
    if (columns.beside + columns.below == 0) columns.below = 1;
    return columns;
}

}  // namespace

int LegendFlow_ColumnWidth(int page_width, int columns) {
    return std::max(page_width / columns - kLegendGap, kNarrowestColumn);
}

LegendFlow LegendFlow_OnPages(std::span<LegendLine> lines, const LegendRoom& room) {
    Columns columns(room);
    const Length count = std::max<Length>((room.page.cx + kLegendGap) / columns.step, 1);
    const int first_height = room.page.cy - room.footnote_height;
    if (const Length spare = room.page.cx - columns.map_width; spare > columns.step)
        columns.beside = spare / columns.step;
    if (room.printable.cy - columns.map_height > kLeastBelowMap) columns.below = count - columns.beside;

    LegendFlow flow;
    int page = room.start_with_map && columns.beside + columns.below > 0 ? 1 : 2;
    Length column = 0, y = page == 1 ? columns.TopOf(0) : 0, used_beside = 0;
    bool used_below = false;
    const auto fits = [&](const LegendLine& line) {
        // What is too high for an empty column fits no other.
        return y + (y == 0 ? line.height : Needs(line)) <= (page == 1 ? first_height : room.page.cy);
    };
    for (LegendLine& line : lines) {
        if (line.height > room.page.cy) break;
        while (!fits(line)) {
            if (++column == count) column = 0, ++page;
            y = page == 1 ? columns.TopOf(column) : 0;
        }
        flow.pages = line.page = page;
        line.corner = {Limited(column * columns.step), Limited(y)};
        y += line.height;
        if (page == 1 && column < columns.beside) used_beside = column + 1;
        used_below |= page == 1 && column >= columns.beside;
        ++flow.placed;
    }
    flow.map = {Limited((room.page.cx - room.map.cx + columns.step * used_beside) / 2),
                used_below ? 0 : (first_height - room.map.cy) / 2};
    return flow;
}

LegendFlow LegendFlow_OnWall(std::span<LegendLine> lines, const LegendRoom& room) {
    Length left = 0;  // to be placed
    for (const LegendLine& line : lines) left += line.height;
    const Columns columns = WallColumns(room, left);
    const Length count = columns.beside + columns.below;
    Length bottom = count ? (columns.below * columns.map_height + left) / count : 0;
    Length column = 0, y = columns.TopOf(0);
    // The columns that follow share what is left evenly, and are never shorter than those before.
    const auto next_column = [&] {
        y = columns.TopOf(++column);
        const Length rest = count - column;
        bottom =
            std::max(bottom, column < columns.beside ? (left + columns.map_height * columns.below) / rest
                                                     : y + std::max<Length>(left / rest, kLeastWallColumn));
    };

    LegendFlow flow{.map = {Limited(columns.step * columns.beside + kMapAir), 0}, .placed = lines.size()};
    flow.sheet = {Limited(columns.step * columns.beside + columns.map_width), Limited(columns.map_height)};
    // A line that doesn't fit stretches its column and moves on to the next by turns.
    bool may_stretch = true;
    for (LegendLine& line : lines) {
        bool stretches = false;
        if (column + 1 < count && y > columns.TopOf(column) && y + Needs(line) > bottom) {
            stretches = may_stretch && line.kind != LegendLine::Heading;
            may_stretch = !may_stretch;
            if (!stretches) next_column();
        }
        line.corner = {Limited(column * columns.step), Limited(y)};
        y += line.height;
        left -= line.height;
        flow.sheet = {std::max(flow.sheet.cx, line.corner.x + room.column_width),
                      std::max(flow.sheet.cy, Limited(y))};
        if (stretches) {
            bottom = y;
            next_column();
        }
    }
    return flow;
}

std::span<const LegendLine> LegendFlow_Find(std::span<const LegendLine> lines, int column_width, int page,
                                            int left, int right) {
    const auto place = [](const LegendLine& line) {
        return std::pair<int, Length>(line.page, line.corner.x);
    };
    return {std::ranges::lower_bound(lines, std::pair(page, Length{left} - column_width), {}, place),
            std::ranges::upper_bound(lines, std::pair(page, Length{right}), {}, place)};
}
