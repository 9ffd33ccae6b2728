#pragma once
// The tree behind the orders of individuals (name_index.h) and of master sources (source_index.h). What
// differs between them stands in a BTreeKind.
//
// Nodes of 1,024 bytes, four to a page. The leaves name the records in order; what the records hold decides
// the order, at every comparison. The nodes above tell for each child how many entries lie below it and the
// key of the last one, so an entry is found by its key or by its position in a few steps. docs/family-file.md
// has every byte.

#include <array>
#include <functional>
#include <span>

#include "storage/family_file.h"

struct BTreeItem {
    RecordNo record = 0;
    int variant = 0;  // tells entries of the same record apart
    bool operator==(const BTreeItem&) const = default;
};

using BTreeKey = std::array<std::uint8_t, 306>;
// -1, 0 or 1: the entry sought against the one with the key at this address.
using BTreeCompare = std::function<int(const std::uint8_t* key)>;

// Capacities, and where things stand in a node. A step leads from one to the next of its kind.
struct BTreeKind {
    FileStream stream;
    int header;                                    // of the tree's seven words
    int leaf_capacity, leaf_size_at, variants_at;  // variants 0: there are none
    int inner_capacity, inner_size_at;
    int child_at, total_at, pair_step;
    int key_at, key_step, key_size;
    BTreeKey (*make_key)(const FamilyFile& file, BTreeItem item);  // from the record as it is now
    BTreeCompare (*seek)(const FamilyFile& file, const BTreeKey& key);

    int ChildAt(int i) const { return child_at + i * pair_step; }
    int TotalAt(int i) const { return total_at + i * pair_step; }
    int KeyAt(int i) const { return key_at + i * key_step; }
};

inline constexpr std::uint32_t BTreeNone = 0xFFFFFFFF;  // no node
// More than any file has room for.
inline constexpr std::uint32_t BTreeMaxNodes = 1 << 19, BTreeMaxHeight = 32;

// Where the tree's words stand, from BTreeKind::header on.
enum BTreeWord : int {
    TreeNodes = 0,
    TreeFreeList = 4,
    TreeRoot = 8,
    TreeFirstLeaf = 12,
    TreeLastLeaf = 16,
    TreeEntries = 20,
    TreeHeight = 24  // levels, the leaves among them
};
// Where the links stand in a leaf. An inner node begins with its parent, a free one with the next free one.
enum BTreeLink : int { LeafNext, LeafPrevious = 4, LeafParent = 8, LeafItems = 12 };

struct BTreePlace {
    std::uint32_t position = 0;
    bool found = false;
};

inline std::uint32_t BTree_GetWord(const FamilyFile& file, const BTreeKind& kind, BTreeWord word) {
    return file.header.Get32(kind.header + word);
}
inline std::uint32_t BTree_GetCount(const FamilyFile& file, const BTreeKind& kind) {
    return BTree_GetWord(file, kind, TreeEntries);
}

// A new tree of entries that are in order; none make it empty. Much faster than entering one after the other.
void BTree_Build(FamilyFile& file, const BTreeKind& kind, std::span<const BTreeItem> items);

// -> where the new entry stands; with `found`, it was there before.
BTreePlace BTree_Insert(FamilyFile& file, const BTreeKind& kind, BTreeItem item);
// -> where the entry stood. Without `found` there was none and nothing has changed.
BTreePlace BTree_Delete(FamilyFile& file, const BTreeKind& kind, BTreeItem item);
// The entry's position, or the one where it would stand.
BTreePlace BTree_Find(const FamilyFile& file, const BTreeKind& kind, const BTreeKey& key);

// The leaf read last. Start with a new one after every change of the tree.
struct BTreeCursor {
    std::uint32_t leaf = 0, first = 0, size = 0;
};
// Positions count from 0, up to the number of entries.
BTreeItem BTree_GetAt(const FamilyFile& file, const BTreeKind& kind, std::uint32_t position,
                      BTreeCursor& cursor);

// A node as it stands in the file. A number or a size that can't be raises ErrorBadRecord.
const std::uint8_t* BTree_GetNode(const FamilyFile& file, const BTreeKind& kind, std::uint32_t node);
BTreeItem BTree_GetItem(const BTreeKind& kind, const std::uint8_t* leaf, int i);
