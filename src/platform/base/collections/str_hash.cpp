/*
 * Numbers texts in the order they are first added, ignoring case. Adding one again, even in other
 * capitals, answers its first number and keeps the first spelling.
 */
#include "platform/base/collections/str_hash.h"

#include "platform/base/text/locale.h"

bool StrHash::WithoutCase::operator()(std::u16string_view a, std::u16string_view b) const {
    return Locale_StringCompare(a, b, IgnoreCase) < 0;
}

int StrHash::Add(std::u16string_view text) {
    const auto [entry, is_new] = entries_.try_emplace(std::u16string(text), Count());
    if (is_new) texts_.push_back(entry->first);
    return entry->second;
}

int StrHash::Find(std::u16string_view text) const {
    const auto found = entries_.find(text);
    return found == entries_.end() ? None : found->second;
}
