/*
 * Keeps one entry for each id and kind, whether the id was met as a reference or as a definition
 * first. Records are looked up by both, and the entries can be listed in a fixed order, if wanted
 * only those still undefined.
 */
#include "exchange/gedcom/xref.h"

#include <algorithm>
#include <tuple>

void GedXrefs::Add(std::string_view id, GedXrefKind kind, bool defined) {
    // A mere reference to GedVoid leads nowhere and must not show up as undefined.
    if (id.empty() || (id == GedVoid && !defined)) return;
    GedXref& entry = entries_[static_cast<std::size_t>(kind)][id];
    entry.id = id;
    entry.kind = kind;
    // A later reference must not undo an earlier definition.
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

std::vector<GedXref*> GedXrefs::Sorted(bool only_undefined) {
    std::vector<GedXref*> sorted;
    for (auto& entries : entries_)
        for (auto& [id, entry] : entries)
            if (!only_undefined || !entry.defined) sorted.push_back(&entry);
    std::ranges::sort(sorted, [](const GedXref* a, const GedXref* b) {
        return std::tie(a->id, a->kind) < std::tie(b->id, b->kind);
    });
    return sorted;
}

std::size_t GedXrefs::Count(GedXrefKind kind) const {
    return entries_[static_cast<std::size_t>(kind)].size();
}
