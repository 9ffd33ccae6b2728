/*
 * Keeps entries in order in a tree of nodes that live in cached pages, with the tree's own words
 * in the file header. Tree reads: Find goes down by key and records its path, while BTree_GetAt
 * goes down by position. ChangingTree writes: Insert and Delete take a path that Find has just
 * made, change the leaf, then climb the same path, splitting or merging nodes and rewriting what
 * the parent says about its child. Build lays out a whole tree from sorted entries; BTree_Insert
 * uses it too once the tree has grown too tall.
 */
#include "storage/indexes/btree.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

#include "storage/file/streams.h"
#include "storage/pages/page_cache.h"

namespace {

// Node n lies in page n / 4 at byte n % 4 * 1024: node 6 is in page 1 at 2048.
constexpr std::uint32_t node_size = 1024, nodes_per_page = PageSize / node_size;

enum class Level { Leaf, Inner };

int Capacity(const BTreeKind& kind, Level level) {
    return level == Level::Leaf ? kind.leaf_capacity : kind.inner_capacity;
}
int SizeAt(const BTreeKind& kind, Level level) {
    return level == Level::Leaf ? kind.leaf_size_at : kind.inner_size_at;
}
int ParentAt(Level level) { return level == Level::Leaf ? LeafParent : 0; }

// What a node says about one of its children.
struct Branch {
    std::uint32_t child = 0, total = 0;
    BTreeKey key{};
};

// The way down to a leaf: the nodes passed, and the child taken at each.
struct Step {
    std::uint32_t node;
    int branch;
};
struct Path {
    std::array<Step, BTreeMaxHeight> steps;
    int length = 0;
    std::uint32_t leaf = 0;
    int slot = 0;
    BTreePlace place;
};

// The first of `count` entries that isn't below the one sought.
template <class KeyOf>
BTreePlace Search(int count, const BTreeCompare& sought, KeyOf key_of) {
    // Entries before `low` are below the one sought, entries from `high` on are above it. With
    // five entries and a key between the third and the fourth, low and high go 0,5 then 3,5 then
    // 3,4 then 3,3, and the result is 3.
    int low = 0, high = count;
    while (low < high) {
        const int middle = (low + high) / 2;
        const int order = sought(key_of(middle));
        if (order == 0) return {static_cast<std::uint32_t>(middle), true};
        if (order < 0) {
            high = middle;
        } else {
            low = middle + 1;
        }
    }
    return {static_cast<std::uint32_t>(low), false};
}

struct Tree {
    const FamilyFile& file;
    const BTreeKind& kind;

    std::uint32_t Word(BTreeWord word) const { return BTree_GetWord(file, kind, word); }
    int Height() const {
        const std::uint32_t height = Word(TreeHeight);
        // The root is an inner node even in an empty tree, hence at least 2 levels. The upper
        // limit keeps a path within its array of steps.
        if (height < 2 || height > BTreeMaxHeight) Db_RaiseBadRecord(file);
        return static_cast<int>(height);
    }

    const std::uint8_t* Read(std::uint32_t node) const { return BTree_GetNode(file, kind, node); }
    int Size(std::uint32_t node, Level level) const {
        const int size = Load16(Read(node) + SizeAt(kind, level));
        if (size > Capacity(kind, level)) Db_RaiseBadRecord(file);
        return size;
    }
    BTreeItem Item(std::uint32_t leaf, int i) const { return BTree_GetItem(kind, Read(leaf), i); }
    std::uint32_t Child(std::uint32_t node, int i) const { return Load32(Read(node) + kind.ChildAt(i)); }
    std::uint32_t Total(std::uint32_t node, int i) const { return Load32(Read(node) + kind.TotalAt(i)); }
    Branch GetBranch(std::uint32_t node, int i) const {
        const std::uint8_t* bytes = Read(node);
        Branch branch{Load32(bytes + kind.ChildAt(i)), Load32(bytes + kind.TotalAt(i)), {}};
        std::memcpy(branch.key.data(), bytes + kind.KeyAt(i), static_cast<std::size_t>(kind.key_size));
        return branch;
    }

    // What the parent must say about a node of that size.
    Branch Describe(std::uint32_t node, Level level, int size) const {
        // An empty node has no last entry to take a key from, so it gets total 0 and a key of
        // zeros.
        if (size == 0) return {node, 0, {}};
        if (level == Level::Leaf) {
            return {node, static_cast<std::uint32_t>(size), kind.make_key(file, Item(node, size - 1))};
        }
        // The key of the last child is the last key of the whole node. The branch also brings that
        // child's total along, and the loop adds the others: totals 5, 7 and 4 start at 4 and end
        // at 16.
        Branch branch = GetBranch(node, size - 1);
        branch.child = node;
        for (int i = 0; i + 1 < size; ++i) branch.total += Total(node, i);
        return branch;
    }

    // Where a node holds only two children, a split leaves one half full again: entries that all come at the
    // same end add a level with every new leaf.
    bool IsLopsided() const {
        constexpr int spare_levels = 8;
        // The number of leaves if they were all half full. With a capacity of 200, 1,000 entries
        // give 10 leaves, whose bit width is 4, so a height of up to 12 is put up with.
        const std::uint32_t leaves = Word(TreeEntries) / static_cast<std::uint32_t>(kind.leaf_capacity / 2);
        return Height() > static_cast<int>(std::bit_width(leaves)) + spare_levels;
    }

    Path Find(const BTreeKey& key) const {
        const BTreeCompare sought = kind.seek(file, key);
        Path path;
        std::uint32_t node = Word(TreeRoot);
        for (int level = Height(); level > 1; --level) {
            const int size = Size(node, Level::Inner);
            // Without a child there is nowhere to go down to, and the search below would get a
            // count of -1.
            if (size == 0) Db_RaiseBadRecord(file);
            // The last child takes whatever comes after the others.
            const BTreePlace branch =
                Search(size - 1, sought, [&](int i) { return Read(node) + kind.KeyAt(i); });
            const int taken = static_cast<int>(branch.position);
            // Everything below the children passed over comes before the entry. With totals 5 and
            // 7 passed and slot 2 in the leaf, the position is 14.
            for (int i = 0; i < taken; ++i) path.place.position += Total(node, i);
            path.steps[static_cast<std::size_t>(path.length++)] = {node, taken};
            node = Child(node, taken);
        }
        path.leaf = node;
        // Making a key may read many pages, so the leaf is asked for each time.
        BTreeKey other;
        const BTreePlace in_leaf = Search(Size(node, Level::Leaf), sought, [&](int i) {
            // Stored outside the lambda, because the comparison uses the returned address after
            // the lambda has ended.
            other = kind.make_key(file, Item(node, i));
            return other.data();
        });
        path.slot = static_cast<int>(in_leaf.position);
        path.place.position += in_leaf.position;
        path.place.found = in_leaf.found;
        return path;
    }
};

// `file` and `target` are the same file. The functions of Tree read through the const one, and
// whatever changes the header or a page goes through the other.
struct ChangingTree : Tree {
    FamilyFile& target;

    ChangingTree(FamilyFile& file, const BTreeKind& kind) : Tree{file, kind}, target(file) {}

    void SetWord(BTreeWord word, std::uint32_t value) { target.header.Set32(kind.header + word, value); }
    std::uint8_t* Write(std::uint32_t node) {
        if (node >= Word(TreeNodes)) Db_RaiseBadRecord(file);
        return Cache_PageForWrite(target, kind.stream, node / nodes_per_page) +
               node % nodes_per_page * node_size;
    }
    void SetSize(std::uint32_t node, Level level, int size) {
        Store16(Write(node) + SizeAt(kind, level), static_cast<std::uint16_t>(size));
    }

    // Free nodes are used up before the file's node count grows. The node comes back with its
    // parent set; size and entries are up to the caller.
    std::uint32_t TakeNode(Level level, std::uint32_t parent) {
        std::uint32_t node = Word(TreeFreeList);
        if (node != BTreeNone) {
            std::uint8_t* bytes = Write(node);
            // The link to the next free node stands in the node's first word, so it must be read
            // before the node is cleared.
            SetWord(TreeFreeList, Load32(bytes));
            std::memset(bytes, 0, node_size);
        } else {
            node = Word(TreeNodes);
            // Raised before the node is touched, as Write refuses a number that isn't below the
            // count.
            SetWord(TreeNodes, node + 1);
            // Node 8 is the first of page 2 and brings the page with it; nodes 9 to 11 find it
            // there and clear their own part.
            if (node % nodes_per_page == 0) {
                Cache_NewPage(target, kind.stream, node / nodes_per_page);
            } else {
                std::memset(Write(node), 0, node_size);
            }
        }
        Store32(Write(node) + ParentAt(level), parent);
        return node;
    }

    void FreeNode(std::uint32_t node, Level level) {
        // The free list's link goes where LeafNext stands, so the neighbours have to be joined
        // before it is written.
        if (level == Level::Leaf) Link(Load32(Read(node) + LeafPrevious), Load32(Read(node) + LeafNext));
        Store32(Write(node), Word(TreeFreeList));
        SetWord(TreeFreeList, node);
    }

    // Makes two leaves neighbours. BTreeNone stands for the ends of the chain.
    void Link(std::uint32_t left, std::uint32_t right) {
        // Both sides are always set: Link(BTreeNone, 5) makes leaf 5 the first one and also gives
        // it BTreeNone as its previous leaf.
        if (left == BTreeNone) {
            SetWord(TreeFirstLeaf, right);
        } else {
            Store32(Write(left) + LeafNext, right);
        }
        if (right == BTreeNone) {
            SetWord(TreeLastLeaf, left);
        } else {
            Store32(Write(right) + LeafPrevious, left);
        }
    }

    void SetItem(std::uint32_t leaf, int i, BTreeItem item) {
        std::uint8_t* bytes = Write(leaf);
        Store32(bytes + LeafItems + 4 * i, item.record);
        if (kind.variants_at) bytes[kind.variants_at + i] = static_cast<std::uint8_t>(item.variant);
    }
    // Moves the items in [from, size) by one place, up or down.
    void ShiftItems(std::uint32_t leaf, int from, int size, int by) {
        // The ranges overlap, hence memmove. The size is left to the caller. Shifting a full leaf
        // up uses one place beyond its capacity until SplitIfFull has run.
        std::uint8_t* bytes = Write(leaf);
        const auto count = static_cast<std::size_t>(size - from);
        std::memmove(bytes + LeafItems + 4 * (from + by), bytes + LeafItems + 4 * from, 4 * count);
        if (!kind.variants_at) return;
        std::memmove(bytes + kind.variants_at + from + by, bytes + kind.variants_at + from, count);
    }

    void SetBranch(std::uint32_t node, int i, const Branch& branch) {
        std::uint8_t* bytes = Write(node);
        Store32(bytes + kind.ChildAt(i), branch.child);
        Store32(bytes + kind.TotalAt(i), branch.total);
        std::memcpy(bytes + kind.KeyAt(i), branch.key.data(), static_cast<std::size_t>(kind.key_size));
    }
    void InsertBranch(std::uint32_t node, int at, const Branch& branch) {
        const int size = Size(node, Level::Inner);
        // Runs from the end, so that each branch is copied before it is overwritten. A full node
        // ends up with one branch too many, which Insert puts right by calling SplitIfFull next.
        for (int i = size; i > at; --i) SetBranch(node, i, GetBranch(node, i - 1));
        SetBranch(node, at, branch);
        SetSize(node, Level::Inner, size + 1);
    }
    void RemoveBranch(std::uint32_t node, int at) {
        const int size = Size(node, Level::Inner);
        for (int i = at; i + 1 < size; ++i) SetBranch(node, i, GetBranch(node, i + 1));
        SetSize(node, Level::Inner, size - 1);
    }

    // Appends what one node holds, from `first` to `end`, to another that holds `size`.
    void MoveTail(std::uint32_t from, int first, int end, std::uint32_t to, int size, Level level) {
        // Entries of `to` from `size` on are overwritten, so the caller must know that the sum
        // fits. With `first` 0, as in a merge, `from` is left empty.
        for (int i = first; i < end; ++i, ++size) {
            if (level == Level::Leaf) {
                SetItem(to, size, Item(from, i));
            } else {
                SetBranch(to, size, GetBranch(from, i));
            }
        }
        SetSize(from, level, first);
        SetSize(to, level, size);
    }

    // A node that holds one too many gives its right half to a new one -> that, or BTreeNone when it holds no
    // more than it may.
    std::uint32_t SplitIfFull(std::uint32_t node, Level level) {
        // Read directly, because Size would take the one entry too many for damage.
        const int size = Load16(Read(node) + SizeAt(kind, level));
        if (size <= Capacity(kind, level)) return BTreeNone;
        const std::uint32_t right = TakeNode(level, Load32(Read(node) + ParentAt(level)));
        if (level == Level::Leaf) {
            // The new leaf gets its right neighbour first, while the old one still names it. The
            // other way round, LeafNext would already lead to the new leaf and it would be linked
            // to itself.
            Link(right, Load32(Read(node) + LeafNext));
            Link(node, right);
        }
        // The left half keeps the odd one: of 5 entries, 3 stay and 2 move.
        MoveTail(node, (size + 1) / 2, size, right, 0, level);
        return right;
    }

    // `level` is that of the children, as it decides where their parent word stands. `node` itself
    // is an inner node, and there must be no more children than it can hold.
    void FillParent(std::uint32_t node, std::span<const Branch> children, Level level) {
        for (std::size_t i = 0; i < children.size(); ++i) {
            SetBranch(node, static_cast<int>(i), children[i]);
            Store32(Write(children[i].child) + ParentAt(level), node);
        }
        SetSize(node, Level::Inner, static_cast<int>(children.size()));
    }
    void SetRoot(std::uint32_t node, int height) {
        SetWord(TreeRoot, node);
        SetWord(TreeHeight, static_cast<std::uint32_t>(height));
    }

    // Expects a path on which the entry wasn't found. The leaf takes the entry even when it is
    // full and is split afterwards.
    void Insert(const Path& path, BTreeItem item) {
        std::uint32_t node = path.leaf;
        Level level = Level::Leaf;
        const int size = Size(node, level);
        ShiftItems(node, path.slot, size, 1);
        SetItem(node, path.slot, item);
        SetSize(node, level, size + 1);
        SetWord(TreeEntries, Word(TreeEntries) + 1);
        std::uint32_t right = SplitIfFull(node, level);

        for (int i = path.length; i-- > 0;) {
            const auto [parent, branch] = path.steps[static_cast<std::size_t>(i)];
            // Needed without a split too: the total has gone up, and the new entry may be the last
            // of its node, which changes the key. After a split this describes the left half, and
            // the right one is entered just behind it.
            SetBranch(parent, branch, Describe(node, level, Size(node, level)));
            if (right != BTreeNone)
                InsertBranch(parent, branch + 1, Describe(right, level, Size(right, level)));
            level = Level::Inner;
            node = parent;
            // The parent has gained a branch only if its child was split, so otherwise it can't be
            // too full. Its size is over the limit for just this moment, before Describe reads it
            // on the next round.
            right = right == BTreeNone ? BTreeNone : SplitIfFull(node, level);
        }
        // A half left over here comes from the old root. A new root takes both halves as its
        // children, and this is where an insertion makes the tree higher.
        if (right == BTreeNone) return;
        const Branch halves[] = {Describe(node, level, Size(node, level)),
                                 Describe(right, level, Size(right, level))};
        const std::uint32_t root = TakeNode(Level::Inner, BTreeNone);
        FillParent(root, halves, level);
        SetRoot(root, Height() + 1);
    }

    // Expects a path on which the entry was found. On the way up a node is merged with a neighbour
    // if they fit together, and the parent's branch is brought up to date after that.
    void Delete(const Path& path) {
        std::uint32_t node = path.leaf;
        Level level = Level::Leaf;
        const int before = Size(node, level);
        ShiftItems(node, path.slot + 1, before, -1);
        SetSize(node, level, before - 1);
        SetWord(TreeEntries, Word(TreeEntries) - 1);

        for (int i = path.length; i-- > 0;) {
            auto [parent, branch] = path.steps[static_cast<std::size_t>(i)];
            // A merge with the left neighbour moves the entries to branch - 1, so the branch is
            // taken from the result before anything else uses it.
            branch = MergeNeighbours(parent, branch, level);
            node = Child(parent, branch);
            const int size = Size(node, level);
            // An empty node fits together with any neighbour, so one that is still empty had none.
            // Removing it empties its parent, which goes in the next round. When the last entry of
            // the tree is gone, the nodes stay, so that the root still leads to a leaf.
            if (size == 0 && Word(TreeEntries) != 0) {
                FreeNode(node, level);
                RemoveBranch(parent, branch);
            } else {
                SetBranch(parent, branch, Describe(node, level, size));
            }
            level = Level::Inner;
            node = parent;
        }
        // A root with a single child only adds a level, so the child takes its place. At height 2
        // the child is a leaf, and the root has to remain an inner node.
        while (Height() > 2 && Size(node, Level::Inner) == 1) {
            const std::uint32_t child = Child(node, 0);
            FreeNode(node, Level::Inner);
            SetRoot(child, Height() - 1);
            node = child;
        }
    }

    // Two neighbours become one as soon as they fit into one. -> where the child's entries are now
    int MergeNeighbours(std::uint32_t parent, int branch, Level level) {
        // The left neighbour is tried first, then the right one, and at most one merge is made.
        // With room for 10 entries, 4 and 6 become one node while 5 and 6 stay apart. The total
        // and key of the branch that remains are out of date until Delete rewrites them.
        for (const int left : {branch - 1, branch}) {
            if (left < 0 || left + 1 >= Size(parent, Level::Inner)) continue;
            const std::uint32_t into = Child(parent, left), from = Child(parent, left + 1);
            const int size = Size(into, level), more = Size(from, level);
            if (size + more > Capacity(kind, level)) continue;
            MoveTail(from, 0, more, into, size, level);
            FreeNode(from, level);
            RemoveBranch(parent, left + 1);
            return left;
        }
        return branch;
    }

    void Build(std::span<const BTreeItem> items) {
        // Numbering starts again at 0 and the old nodes are overwritten. Entries that come from
        // this tree must have been copied out before, as BTree_Insert does. The free list has to
        // go too, or TakeNode would hand out nodes of the old tree.
        SetWord(TreeNodes, 0);
        SetWord(TreeFreeList, BTreeNone);
        SetWord(TreeEntries, static_cast<std::uint32_t>(items.size()));
        // Taken first, so the root is node 0. Leaves and inner nodes name it as their parent until
        // FillParent enters the right one.
        const std::uint32_t root = TakeNode(Level::Inner, BTreeNone);

        // Level by level from below. Nodes are filled alike, with room for what comes later.
        const auto nodes_for = [](std::size_t count, int capacity) {
            // Three quarters full: a capacity of 200 is filled with 150, so 1,000 entries take 7
            // leaves. No entries still take one, which stays empty.
            const auto fill = static_cast<std::size_t>(capacity - capacity / 4);
            return std::max<std::size_t>(1, (count + fill - 1) / fill);
        };
        std::vector<Branch> row(nodes_for(items.size(), kind.leaf_capacity));
        std::uint32_t previous = BTreeNone;
        std::size_t next = 0;
        for (std::size_t n = 0; n < row.size(); ++n) {
            const std::uint32_t leaf = TakeNode(Level::Leaf, root);
            int size = 0;
            // Multiplying before dividing spreads the remainder: 1,000 entries in 7 leaves end at
            // 142, 285, 428 and so on up to 1,000, so sizes differ by one at most.
            for (const std::size_t end = items.size() * (n + 1) / row.size(); next < end; ++next) {
                SetItem(leaf, size++, items[next]);
            }
            SetSize(leaf, Level::Leaf, size);
            Link(previous, leaf);
            row[n] = Describe(leaf, Level::Leaf, size);
            previous = leaf;
        }
        Link(previous, BTreeNone);

        Level level = Level::Leaf;
        int height = 2;
        // Goes on until the row fits into the root, which may be filled completely. Each row above
        // needs far fewer nodes, and the height counts the leaves and the root from the start.
        for (; row.size() > static_cast<std::size_t>(kind.inner_capacity); ++height) {
            std::vector<Branch> above(nodes_for(row.size(), kind.inner_capacity));
            next = 0;
            for (std::size_t n = 0; n < above.size(); ++n) {
                const std::size_t end = row.size() * (n + 1) / above.size();
                const std::uint32_t node = TakeNode(Level::Inner, root);
                FillParent(node, std::span(row).subspan(next, end - next), level);
                above[n] = Describe(node, Level::Inner, static_cast<int>(end - next));
                next = end;
            }
            row = std::move(above);
            level = Level::Inner;
        }
        FillParent(root, row, level);
        SetRoot(root, height);
    }
};

}  // namespace

const std::uint8_t* BTree_GetNode(const FamilyFile& file, const BTreeKind& kind, std::uint32_t node) {
    if (node >= BTree_GetWord(file, kind, TreeNodes)) Db_RaiseBadRecord(file);
    return Cache_PageForRead(file, kind.stream, node / nodes_per_page) + node % nodes_per_page * node_size;
}

BTreeItem BTree_GetItem(const BTreeKind& kind, const std::uint8_t* leaf, int i) {
    return {Load32(leaf + LeafItems + 4 * i), kind.variants_at ? leaf[kind.variants_at + i] : 0};
}

void BTree_Build(FamilyFile& file, const BTreeKind& kind, std::span<const BTreeItem> items) {
    ChangingTree(file, kind).Build(items);
}

// Looks first, so that an entry already there changes nothing. Normally the path found goes on to
// Insert; a tree that is too tall is read out in order and built anew with the entry in its place.
BTreePlace BTree_Insert(FamilyFile& file, const BTreeKind& kind, BTreeItem item) {
    ChangingTree tree(file, kind);
    const Path path = tree.Find(kind.make_key(file, item));
    if (path.place.found) return path.place;
    if (tree.IsLopsided()) {
        std::vector<BTreeItem> items(BTree_GetCount(file, kind));
        BTreeCursor cursor;
        for (std::uint32_t i = 0; i < items.size(); ++i) items[i] = BTree_GetAt(file, kind, i, cursor);
        // The position comes from the totals in the nodes, the number of items from the header.
        // The smaller one is taken, so that the iterator stays in range if they disagree.
        items.insert(items.begin() + std::min<std::ptrdiff_t>(path.place.position, std::ssize(items)), item);
        tree.Build(items);
    } else {
        tree.Insert(path, item);
    }
    return path.place;
}

// The key is made from the record as it is now. Take the entry out before changing what its order
// depends on, or the search goes to the wrong place and finds nothing.
BTreePlace BTree_Delete(FamilyFile& file, const BTreeKind& kind, BTreeItem item) {
    ChangingTree tree(file, kind);
    const Path path = tree.Find(kind.make_key(file, item));
    if (path.place.found) tree.Delete(path);
    return path.place;
}

BTreePlace BTree_Find(const FamilyFile& file, const BTreeKind& kind, const BTreeKey& key) {
    return Tree{file, kind}.Find(key).place;
}

BTreeItem BTree_GetAt(const FamilyFile& file, const BTreeKind& kind, std::uint32_t position,
                      BTreeCursor& cursor) {
    // Unsigned, so a position before the leaf wraps round: 3 - 10 is far above any size. A new
    // cursor has size 0 and always leads to a search from the root.
    if (position - cursor.first >= cursor.size) {  // also when it lies before the leaf
        const Tree tree{file, kind};
        std::uint32_t node = tree.Word(TreeRoot), rest = position;
        for (int level = tree.Height(); level > 1; --level) {
            const int size = tree.Size(node, Level::Inner);
            int i = 0;
            // `rest` is the position within the child reached. Position 13 with totals 5, 7 and 4
            // becomes 8, then 1: the second entry of the third child.
            for (; i < size && rest >= tree.Total(node, i); ++i) rest -= tree.Total(node, i);
            if (i == size) Db_RaiseBadRecord(file);
            node = tree.Child(node, i);
        }
        const auto size = static_cast<std::uint32_t>(tree.Size(node, Level::Leaf));
        if (rest >= size) Db_RaiseBadRecord(file);
        // The leaf's first entry stands `rest` places before the one asked for. Neighbouring
        // positions are then answered without going down again.
        cursor = {node, position - rest, size};
    }
    return BTree_GetItem(kind, BTree_GetNode(file, kind, cursor.leaf),
                         static_cast<int>(position - cursor.first));
}
