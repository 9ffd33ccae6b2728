/*
 * Finds the kind of value behind a style key and the key behind a name, both from one table that
 * STYLE_KEYS fills at compile time.
 */
#include "storage/styles/style_keys.h"

#include <algorithm>

namespace {

struct KeyRow {
    std::string_view name;
    StyleKey key;
    StyleKind kind;
};

// Ascending by key.
constexpr KeyRow rows[] = {
#define STYLE_KEY(name, number, kind) {#name, number, StyleKind::kind},
    STYLE_KEYS(STYLE_KEY)
#undef STYLE_KEY
};

}  // namespace

StyleKind Style_KindOf(StyleKey key) {
    // Footnote holds a text under its bare key alone; with a sub-index its value is a number.
    if (Style_Property(key) == Opt::Footnote && key != Opt::Footnote) return StyleKind::Number;
    const KeyRow* row = std::ranges::lower_bound(rows, Style_Property(key), {}, &KeyRow::key);
    return row != std::end(rows) && row->key == Style_Property(key) ? row->kind : StyleKind::Number;
}

std::optional<StyleKey> Style_KeyByName(std::string_view name) {
    const KeyRow* row = std::ranges::find(rows, name, &KeyRow::name);
    if (row == std::end(rows)) return std::nullopt;
    return row->key;
}
