/*
 * Keeps one entry for each id and kind, whether the id was defined or only referred to, and gives
 * access to them singly, sorted or by what is still undefined. The maps don't move their entries
 * when they grow, so pointers from Find and Sorted stay valid after a later Add.
 */
#include "exchange/gedcom/lines/xref.h"

#include <algorithm>
#include <tuple>

void GedXrefs::Add(std::string_view id, GedXrefKind kind, int line, bool defined) {
    if (id.empty() || (id == GedVoid && !defined)) return;
    GedXref& entry = entries_[static_cast<std::size_t>(kind)][id];
    entry.id = id;
    entry.kind = kind;
    if (!entry.line || (defined && !entry.defined)) entry.line = line;
    entry.defined |= defined;
}

GedXref* GedXrefs::Find(std::string_view id, GedXrefKind kind) {
    auto& entries = entries_[static_cast<std::size_t>(kind)];
    const auto found = entries.find(id);
    return found == entries.end() ? nullptr : &found->second;
}

RecordNo GedXrefs::Record(std::string_view id, GedXrefKind kind) {
    const GedXref* entry = Find(id, kind);
    return entry ? entry->record : 0;
}

std::vector<GedXref*> GedXrefs::Sorted() {
    std::vector<GedXref*> sorted;
    for (auto& entries : entries_)
        for (auto& [id, entry] : entries) sorted.push_back(&entry);
    // The maps have no order of their own. By bytes, "I10" comes before "I2".
    std::ranges::sort(sorted, [](const GedXref* a, const GedXref* b) {
        return std::tie(a->id, a->kind) < std::tie(b->id, b->kind);
    });
    return sorted;
}

std::vector<const GedXref*> GedXrefs::Undefined() const {
    std::vector<const GedXref*> undefined;
    for (const auto& entries : entries_)
        for (const auto& [id, entry] : entries)
            if (!entry.defined) undefined.push_back(&entry);
    return undefined;
}

std::size_t GedXrefs::Count(GedXrefKind kind) const {
    return entries_[static_cast<std::size_t>(kind)].size();
}
