/*
 * Keeps sources sorted by title in a B-tree of their own. Unlike individuals they don't wait: each
 * insertion or deletion changes the tree at once, and a file without this tree gets one at the
 * first insertion or rebuild. Keys are made from the source's present title.
 */
#include "storage/indexes/source_index.h"

#include <algorithm>

#include "storage/file/preferences.h"
#include "storage/indexes/index_trees.h"
#include "storage/records/aux_record.h"

namespace {

// While this is null, no source counts as deleted.
bool (*is_deleted)(const FamilyFile&, RecordNo) = nullptr;

// An older file that never had a source has no tree yet.
bool HasTree(const FamilyFile& file) { return BTree_GetWord(file, source_tree, TreeHeight) != 0; }

}  // namespace

void SourceNdx_Insert(FamilyFile& file, RecordNo source) {
    if (!HasTree(file)) BTree_Build(file, source_tree, {});
    BTree_Insert(file, source_tree, {source});
}

void SourceNdx_Delete(FamilyFile& file, RecordNo source) {
    if (HasTree(file)) BTree_Delete(file, source_tree, {source});
}

void SourceNdx_Rebuild(FamilyFile& file) {
    std::vector<std::pair<std::u16string, RecordNo>> sources;
    // The title is taken back out of the key, so that sorting sees it cut just as the tree does.
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (Aux_GetType(file, n) == AUX_SRC && !(is_deleted && is_deleted(file, n)))
            sources.emplace_back(Index_GetTitle(source_tree.make_key(file, {n}).data()), n);
    // Sources were collected by rising number, and a stable sort keeps that order among equal
    // titles, as the tree expects.
    std::ranges::stable_sort(sources, [&](const auto& a, const auto& b) {
        return DBPrefsCompareText(file, a.first, b.first) < 0;
    });
    std::vector<BTreeItem> items;
    for (const auto& source : sources) items.push_back({source.second});
    BTree_Build(file, source_tree, items);
}

void SourceNdx_SetDeletedTest(bool (*test)(const FamilyFile&, RecordNo)) { is_deleted = test; }

std::uint32_t SourceNdx_GetCount(const FamilyFile& file) { return BTree_GetCount(file, source_tree); }

RecordNo SourceNdx_GetAt(const FamilyFile& file, std::uint32_t position) {
    if (position >= SourceNdx_GetCount(file)) return 0;
    // A new cursor for each call: nothing is remembered that a change of the tree could make
    // stale.
    BTreeCursor cursor;
    return BTree_GetAt(file, source_tree, position, cursor).record;
}

SourcePlace SourceNdx_Find(const FamilyFile& file, RecordNo source) {
    if (!HasTree(file)) return {};
    const BTreePlace place = BTree_Find(file, source_tree, source_tree.make_key(file, {source}));
    return {place.position, place.found};
}

SourcePlace SourceNdx_FindTitle(const FamilyFile& file, std::u16string_view title) {
    if (!HasTree(file)) return {};
    // Numbers begin at 1, so a key with number 0 stands before every source of that title and
    // leads to the first of them.
    const std::uint32_t position = BTree_Find(file, source_tree, Index_MakeTitleKey(title, 0)).position;
    const RecordNo source = SourceNdx_GetAt(file, position);
    if (!source) return {position, false};
    // Compares again with the number of the source that was met, so that only the title can
    // differ. For a title held by sources 7 and 12 the search stops at 7, and the key with 7
    // matches.
    const BTreeCompare sought = source_tree.seek(file, Index_MakeTitleKey(title, source));
    return {position, sought(source_tree.make_key(file, {source}).data()) == 0};
}
