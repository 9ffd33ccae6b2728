/*
 * Keeps rows in separate allocations that the vector owns through plain pointers: insert makes
 * them, erase and clear free them. sortedPlace finds the index to pass to insert. find compares
 * texts with case folded on both sides.
 */
#include "platform/ui/internal/list_rows.h"

#include <algorithm>

#include "platform/base/locale.h"

namespace {

char16_t Fold(char16_t c) {
    if (c < 0x80) return c >= u'A' && c <= u'Z' ? c + 0x20 : c;
    return Char_To(c, CharLower);
}

}  // namespace

void ListRows::insert(int row, ListRow content) {
    rows_.insert(rows_.begin() + row, new ListRow(std::move(content)));
}

void ListRows::erase(int row) {
    delete rows_[row];
    rows_.erase(rows_.begin() + row);
}

void ListRows::clear() {
    for (const ListRow* row : rows_) delete row;
    rows_.clear();
}

// The rows must already be in this order. Equal rows count as earlier, so a second "b" among a, b,
// c goes to 2.
int ListRows::sortedPlace(const std::function<int(const ListRow& row)>& compare) const {
    const auto place = std::partition_point(rows_.begin(), rows_.end(), [&](const ListRow* row) { return compare(*row) <= 0; });
    return static_cast<int>(place - rows_.begin());
}

int ListRows::compareTexts(std::u16string_view a, std::u16string_view b) { return Locale_StringCompare(Locale_Id(), 1, a, b); }

// Starts behind `after`, wraps round and tries `after` itself last: of 3 rows, after 1 come 2, 0,
// 1.
int ListRows::find(int after, std::u16string_view text, bool whole) const {
    if (text.empty() && !whole) return -1;
    std::u16string wanted(text);
    std::transform(wanted.begin(), wanted.end(), wanted.begin(), Fold);
    const int all = count();
    const int start = has(after) ? after : -1;
    for (int step = 1; step <= all; ++step) {
        const int row = (start + step) % all;
        const std::u16string& candidate = rows_[row]->text;
        if (whole ? candidate.size() != wanted.size() : candidate.size() < wanted.size()) continue;
        if (std::equal(wanted.begin(), wanted.end(), candidate.begin(), [](char16_t w, char16_t c) { return w == Fold(c); })) return row;
    }
    return -1;
}
