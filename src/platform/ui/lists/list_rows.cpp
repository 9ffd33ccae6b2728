/*
 * Holds the rows of a list, either as objects it owns or through the call-backs of a source, and
 * finds places and texts among them. Setting a source first frees the rows held before.
 */
#include "platform/ui/internal/list_rows.h"

#include <algorithm>

#include "platform/base/text/locale.h"

namespace {

char16_t Fold(char16_t c) {
    if (c < 0x80) return c >= u'A' && c <= u'Z' ? c + 0x20 : c;
    return Char_To(c, CharLower);
}

// `wanted` must be folded already, as only the candidate is folded here. The test of sizes keeps
// std::equal from reading past the candidate's end.
bool Matches(const std::u16string& candidate, const std::u16string& wanted, bool whole) {
    if (whole ? candidate.size() != wanted.size() : candidate.size() < wanted.size()) return false;
    return std::equal(wanted.begin(), wanted.end(), candidate.begin(),
                      [](char16_t w, char16_t c) { return w == Fold(c); });
}

}  // namespace

void ListRows::insert(int row, ListRow content) {
    rows_.insert(rows_.begin() + row, new ListRow(std::move(content)));
}

void ListRows::erase(int row) {
    delete rows_[row];
    rows_.erase(rows_.begin() + row);
}

void ListRows::setSource(VListRows source, std::function<LParam(int row)> data) {
    // Must come first, since it empties the source too.
    clear();
    source_ = std::move(source);
    source_data_ = std::move(data);
    recount();
}

int ListRows::countAtSource() const { return std::max(source_.count(), 0); }

void ListRows::clear() {
    for (const ListRow* row : rows_) delete row;
    rows_.clear();
    source_ = {};
    source_data_ = {};
}

int ListRows::sortedPlace(const std::function<int(const ListRow& row)>& compare) const {
    // The rows must be sorted by the same comparison. The place is behind equal rows: b among a,
    // b, b, c gives 3.
    const auto place = std::partition_point(rows_.begin(), rows_.end(),
                                            [&](const ListRow* row) { return compare(*row) <= 0; });
    return static_cast<int>(place - rows_.begin());
}

int ListRows::compareTexts(std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(a, b, IgnoreCase);
}

int ListRows::find(int after, std::u16string_view text, bool whole) const {
    // An empty beginning would match every row, while an empty whole text can be looked for.
    if (text.empty() && !whole) return -1;
    if (source_.find && !whole) return source_.find(text, has(after) ? after : -1);
    std::u16string wanted(text);
    std::transform(wanted.begin(), wanted.end(), wanted.begin(), Fold);
    const int all = count();
    const int start = has(after) ? after : -1;
    // With 5 rows and `after` 3 the order is 4, 0, 1, 2, 3, so the starting row is tried last.
    // Without rows the loop doesn't run and nothing is divided by 0.
    for (int step = 1; step <= all; ++step) {
        const int row = (start + step) % all;
        if (source_.text ? Matches(source_.text(row), wanted, whole)
                         : Matches(rows_[row]->text, wanted, whole))
            return row;
    }
    return -1;
}
