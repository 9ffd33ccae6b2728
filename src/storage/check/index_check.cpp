/*
 * Checks the B-trees that keep individuals and sources in order, and has the orders of individuals
 * rebuilt if they are damaged. A Check first walks the tree from the root, then the free list,
 * then the chain of leaves; this order matters, because each walk relies on the marks that earlier
 * ones left in seen. Broken rules are numbered and clear sound, and a walk goes on where the
 * damage lets it. CheckOrder adds what is special to individuals: whom the entries name and where
 * the name tabs point.
 */
#include "storage/check/index_check.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check_context.h"
#include "storage/file/preferences.h"
#include "storage/file/streams.h"
#include "storage/indexes/index_trees.h"
#include "storage/indexes/name_tabs.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/storage.h"

namespace {

constexpr std::uint32_t max_individual_nodes = 20000;

// A node leaves Nowhere once, for Free, Leaf or Inner; only a Leaf moves on, to ChainedLeaf.
// Meeting a node in any other state means that two links lead to it, or a link of the wrong kind.
enum class Seen : std::uint8_t { Nowhere, Free, Leaf, Inner, ChainedLeaf };

// Serves for one check of one tree, since its marks and counts are not reset between walks.
struct Check {
    const FamilyFile& file;
    const BTreeKind& kind;
    bool report;
    int half = 1;  // of the progress

    bool sound = true;
    // The stored number of nodes may itself be damaged, so it is capped before memory is taken.
    // Node numbers are compared with the size of this vector before they are used.
    std::vector<Seen> seen = std::vector<Seen>(std::min(BTree_GetWord(file, kind, TreeNodes), BTreeMaxNodes));
    std::uint32_t entries[2] = {0, 0};  // found in the leaves, by variant
    std::optional<BTreeKey> last;       // whatever comes next must sort behind it
    long long visited = 0;              // leaves, each of which is seen twice

    // Returns whether the rule holds, so that a caller can stop where going on would read outside
    // a node or run in circles.
    bool Rule(int number, bool holds) {
        if (Db_Verify(holds, number, !report)) sound = false;
        return holds;
    }

    void ShowProgress() {
        const long long all = 2 * std::ssize(seen);
        // With 10 nodes, all is 20 and the full scale 40: the order by name moves within the first
        // 20, the order by birth within the second.
        WaitBox(half * all + std::min(++visited, all), 2 * all);
    }

    int Order(const BTreeKey& a, const BTreeKey& b) const { return kind.seek(file, a)(b.data()); }
    // Strictly ascending: an equal key breaks the order too.
    bool Follows(const BTreeKey& key) const { return !last || Order(*last, key) < 0; }
    BTreeKey KeyOf(const std::uint8_t* node, int i) const {
        BTreeKey key{};
        std::copy_n(node + kind.KeyAt(i), kind.key_size, key.begin());
        return key;
    }

    // Each node once, however the damaged ones are linked.
    void Node(std::uint32_t node, std::uint32_t level, std::uint32_t expected,
              const std::optional<BTreeKey>& upper) {
        // expected is the number of entries that the parent records for this subtree, and upper
        // the parent's key for it. The range test must stand first, as the second rule indexes
        // seen; that one also stops links that lead back up.
        if (!Rule(601, node < seen.size()) || !Rule(602, seen[node] == Seen::Nowhere)) return;
        if (level > 1) {
            Inner(node, level, expected, upper);
        } else {
            Leaf(node, expected, upper);
        }
    }

    void Leaf(std::uint32_t node, std::uint32_t expected, const std::optional<BTreeKey>& upper) {
        seen[node] = Seen::Leaf;
        ShowProgress();
        const int size = Load16(BTree_GetNode(file, kind, node) + kind.leaf_size_at);
        // Only a leaf that is both first and last, as in an empty tree, may have no entries.
        Rule(604, size != 0 || (node == BTree_GetWord(file, kind, TreeFirstLeaf) &&
                                node == BTree_GetWord(file, kind, TreeLastLeaf)));
        // A size beyond the capacity would make the loop read past the node.
        if (!Rule(605, size <= kind.leaf_capacity)) return;
        Rule(606, static_cast<std::uint32_t>(size) == expected);
        for (int i = 0; i < size; ++i) {
            const BTreeItem item = BTree_GetItem(kind, BTree_GetNode(file, kind, node), i);
            ++entries[item.variant != 0];
            const BTreeKey key = kind.make_key(file, item);
            Rule(607, Follows(key));
            last = key;
        }
        // The parent's key must equal the last key in the leaf, not merely lie above it.
        if (upper && size) Rule(608, Order(*last, *upper) == 0);
    }

    void Inner(std::uint32_t node, std::uint32_t level, std::uint32_t expected,
               const std::optional<BTreeKey>& upper) {
        seen[node] = Seen::Inner;
        const int size = Load16(BTree_GetNode(file, kind, node) + kind.inner_size_at);
        Rule(610, size != 0);
        if (!Rule(611, size <= kind.inner_capacity)) return;
        std::uint32_t sum = 0;
        std::optional<BTreeKey> key;
        for (int i = 0; i < size; ++i) {
            const std::uint8_t* bytes = BTree_GetNode(file, kind, node);
            const std::uint32_t child = Load32(bytes + kind.ChildAt(i)),
                                total = Load32(bytes + kind.TotalAt(i));
            if (upper) {
                key = KeyOf(bytes, i);
                // At this point last is still the key of the previous child, so the keys of the
                // children are compared with each other before the descent changes it.
                Rule(612, Follows(*key));
            }
            Node(child, level - 1, total, key);
            // Whatever the child held, its neighbour is measured against the key given here, so
            // one bad leaf doesn't upset the rest.
            last = key;
            sum += total;
        }
        if (upper && key) Rule(613, Order(*key, *upper) == 0);
        // Children with totals of 30 and 25 need 55 in the parent, or as the tree's count if this
        // is the root.
        Rule(614, sum == expected);
    }

    void FreeList() {
        for (std::uint32_t node = BTree_GetWord(file, kind, TreeFreeList); node != BTreeNone;) {
            if (!Rule(505, node < seen.size()) || !Rule(506, seen[node] == Seen::Nowhere)) return;
            // Marked before moving on, so a list that runs in a circle breaks rule 506 and ends.
            // The first four bytes of a free node lead to the next.
            seen[node] = Seen::Free;
            node = Load32(BTree_GetNode(file, kind, node));
        }
    }

    // Calls each(entry, position) along the chain of leaves.
    template <class Each>
    void Chain(Each each) {
        // The chain starts again at the smallest key, so the last key of the tree walk must be
        // forgotten.
        last.reset();
        std::uint32_t previous = BTreeNone, position = 0;
        for (std::uint32_t leaf = BTree_GetWord(file, kind, TreeFirstLeaf); leaf != BTreeNone;) {
            // Only leaves that the tree walk reached are accepted, and each once, as the mark
            // changes below. So Nodes has to run before this.
            if (!Rule(508, leaf < seen.size()) || !Rule(509, seen[leaf] == Seen::Leaf)) return;
            seen[leaf] = Seen::ChainedLeaf;
            ShowProgress();
            Rule(510, Load32(BTree_GetNode(file, kind, leaf) + LeafPrevious) == previous);
            // An oversized leaf was reported as rule 605 but still comes by here, hence the limit.
            const int size = std::min<int>(Load16(BTree_GetNode(file, kind, leaf) + kind.leaf_size_at),
                                           kind.leaf_capacity);
            for (int i = 0; i < size; ++i) {
                const BTreeItem item = BTree_GetItem(kind, BTree_GetNode(file, kind, leaf), i);
                const BTreeKey key = kind.make_key(file, item);
                Rule(511, Follows(key));
                last = key;
                each(item, position++);
            }
            previous = leaf;
            leaf = Load32(BTree_GetNode(file, kind, leaf) + LeafNext);
        }
        Rule(516, previous == BTree_GetWord(file, kind, TreeLastLeaf));
    }

    void Nodes() {
        const std::uint32_t count = BTree_GetCount(file, kind), root = BTree_GetWord(file, kind, TreeRoot);
        std::optional<BTreeKey> upper;
        // The root has no parent to give its upper key, so its own last key is used. Its size is
        // tested here without a rule, since Inner reports it later.
        if (count && root < seen.size()) {
            const std::uint8_t* bytes = BTree_GetNode(file, kind, root);
            const int size = Load16(bytes + kind.inner_size_at);
            if (size > 0 && size <= kind.inner_capacity) upper = KeyOf(bytes, size - 1);
        }
        const std::uint32_t height = BTree_GetWord(file, kind, TreeHeight);
        // Leaves are level 1 and the root is an inner node even above a single leaf, so the least
        // height is 2. The upper limit also bounds the recursion.
        if (Rule(601, height >= 2 && height <= BTreeMaxHeight)) Node(root, height, count, upper);
        Rule(502, entries[0] + entries[1] == count);
    }

    void AllNodes() {
        FreeList();
        // A node that is neither in the tree nor in the free list is lost.
        Rule(507, std::ranges::find(seen, Seen::Nowhere) == seen.end());
    }
};

bool CheckOrder(const FamilyFile& file, IndOrder order, bool report) {
    Check check{file, Index_GetTree(order), report, order == IndOrder::ByBirth};
    check.Rule(501, BTree_GetWord(file, check.kind, TreeNodes) < max_individual_nodes);
    check.Nodes();
    check.Rule(503, Ind_GetCount(file) >= check.entries[0]);
    check.Rule(504, Ind_GetCount(file) >= check.entries[1]);
    check.AllNodes();
    MarkSet listed[2];  // by variant
    const auto everybody_once = [&](BTreeItem item) {
        MarkSet& marks = listed[item.variant != 0];
        // An individual may stand once under each variant, so the marks are kept apart.
        if (check.Rule(519, Ind_IsInUse(file, item.record) && !marks.Has(item.record)))
            marks.Set(item.record, true);
    };
    if (order == IndOrder::ByBirth) {
        check.Chain([&](BTreeItem item, std::uint32_t) { everybody_once(item); });
        return check.sound;
    }
    // tab is the next one to confirm. With entries 0 and 1 in tab 0 and entry 2 in tab 3, tabs 1,
    // 2 and 3 must all give position 2, but only tab 3 names a first individual; the empty ones
    // hold 0.
    int tab = 0;
    std::uint32_t count = 0;
    check.Chain([&](BTreeItem item, std::uint32_t position) {
        everybody_once(item);
        const IndEntry entry{item.record, item.variant};
        const int here = NameTab_Of(file, Index_GetText(file, entry));
        // A further entry of the same tab finds tab at here + 1; anything higher means that the
        // names went back to an earlier tab.
        check.Rule(512, tab <= here + 1);
        for (; tab <= here; ++tab) {
            check.Rule(513, NameTab_GetPosition(file, tab) == position);
            const IndEntry first = NameTab_GetFirst(file, tab);
            if (tab == here) {
                check.Rule(514, first == entry);
            } else {
                check.Rule(515, first.individual == 0);
            }
        }
        count = position + 1;
    });
    // Tabs behind the last name are empty and point just past the final entry.
    for (; tab < NameTabCount; ++tab) {
        check.Rule(517, NameTab_GetPosition(file, tab) == count);
        check.Rule(518, NameTab_GetFirst(file, tab).individual == 0);
    }
    return check.sound;
}

// Damage elsewhere, such as a name whose text can't be read, ends a check.
template <class Work>
bool Try(Work work) {
    // Stays false if the work is broken off before it gives a result.
    bool sound = false;
    return Check_Attempt([&] { sound = work(); }) && sound;
}

}  // namespace

bool NameNdx_Check(const FamilyFile& file, bool report) {
    bool by_name = false, by_birth = false;
    {
        const WaitBoxScope box(Text::CheckingFamilyFile);
        by_name = Try([&] {
            Index_Settle(file);
            return CheckOrder(file, IndOrder::ByName, report);
        });
        // Tried separately, so that damage which ends the check by name doesn't keep the order by
        // birth from being looked at.
        by_birth = Try([&] { return CheckOrder(file, IndOrder::ByBirth, report); });
    }
    if (report) Message_Show(String_Load(Text::IndexCheckDone), MessageOk | MessageNotice, AnswerOk);
    return by_name && by_birth;
}

bool SourceNdx_Check(const FamilyFile& file, bool report) {
    // Without this, the height of 0 would break rule 601.
    if (BTree_GetWord(file, source_tree, TreeHeight) == 0 && BTree_GetCount(file, source_tree) == 0)
        return true;  // there never was a source
    return Try([&] {
        Check check{file, source_tree, report};
        check.Nodes();
        check.AllNodes();
        check.Chain([](BTreeItem, std::uint32_t) {});
        return check.sound;
    });
}

bool NameNdx_CheckAndRepair(FamilyFile& file, bool report) {
    if (NameNdx_Check(file, report)) return true;
    if (file.IsReadOnly()) return false;
    const UndoAction action(file, 0);
    NameNdx_Rebuild(file);
    Undo_BeginAction(file, 0);
    // The rebuilt orders are checked once more, without messages, and that result is what the
    // caller gets.
    return NameNdx_Check(file, false);
}
