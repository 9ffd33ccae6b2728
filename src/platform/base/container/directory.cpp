/*
 * Keeps the container's entries as fixed-size records in a chain of sectors, and those of each
 * storage as a red-black tree linked by entry numbers. Get answers a copy: a change lasts only
 * after Put, and a copy taken before Link, Rotate or Paint may be stale. Descend records the way
 * down, and the changes to a tree use that path to reach the places above. Add only fills a free
 * record, which Insert then puts in a tree; Remove must come before Erase, because it finds the
 * entry by its name.
 */
#include "platform/base/container/directory.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <utility>

namespace {

// The order of a tree: shorter names first, then by capital letters.
int Compare(std::u16string_view a, std::u16string_view b) {
    // Length decides before any letter does: "Z" comes before "AB" because 1 < 2. Names that
    // differ only in case are equal.
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    for (std::size_t i = 0; i < a.size(); ++i) {
        if (a[i] == b[i]) continue;
        auto first = static_cast<char16_t>(u_toupper(a[i])), second = static_cast<char16_t>(u_toupper(b[i]));
        if (first != second) return first < second ? -1 : 1;
    }
    return 0;
}

}  // namespace

DirectoryEntry Directory::Get(std::uint32_t id) {
    DirectoryEntry entry;
    chain_.Read(Offset(id), &entry, sizeof entry);
    return entry;
}

std::uint32_t Directory::Find(std::uint32_t storage, std::u16string_view name) {
    Path path;
    return Descend(storage, name, path);
}

// When the name is found, the path leads to its entry without containing it; else it leads to the
// empty place where the name belongs. Remove relies on the first, Insert on the second.
std::uint32_t Directory::Descend(std::uint32_t storage, std::u16string_view name, Path& path) {
    std::uint32_t id = Get(storage).child;
    while (id != kNoEntry) {
        DirectoryEntry entry = Get(id);
        int order = Compare(name, entry.Name());
        if (order == 0) return id;
        if (path.size() > MostEntries()) throw StgFailure{STG_E_READFAULT};
        path.push_back({id, order > 0});
        id = entry.sides[order > 0];
    }
    return kNoEntry;
}

// Walks in order without recursion; `above` holds entries whose left side is being visited. A ring
// of left links makes `above` grow, one of right links `children`, so the limit on their sum ends
// both.
std::vector<std::uint32_t> Directory::Children(std::uint32_t storage) {
    std::vector<std::uint32_t> children, above;
    for (std::uint32_t id = Get(storage).child; id != kNoEntry || !above.empty();) {
        if (id != kNoEntry) {
            above.push_back(id);
            id = Get(id).sides[0];
        } else {
            children.push_back(above.back());
            id = Get(above.back()).sides[1];
            above.pop_back();
        }
        if (children.size() + above.size() > MostEntries()) throw StgFailure{STG_E_READFAULT};
    }
    return children;
}

bool Directory::HoldsEntries(std::uint32_t sector) {
    const auto is_entry = [](const DirectoryEntry& entry) {
        if (entry.kind == EntryKind::None)
            return entry.name_size == 0 && entry.size == 0 && entry.child == kNoEntry;
        return entry.kind <= EntryKind::Root && !entry.Name().empty() && entry.black <= 1;
    };
    for (std::uint32_t id = sector * kInSector; id < (sector + 1) * kInSector; ++id)
        if (!is_entry(Get(id))) return false;
    return true;
}

bool Directory::IsWhole() {
    return chain_.IsWhole() && std::ranges::all_of(chain_.EndsOfRuns(), [&](std::uint32_t sector) {
               return HoldsEntries(sector);
           });
}

// No entry may be named twice, and in the end the named ones must be exactly those in use. The
// root is left out of `is_used`, so a link to it fails that comparison, as does one to an empty
// entry.
bool Directory::HasWholeTrees() {
    std::vector<bool> is_used(Count()), is_named(is_used.size());
    for (std::uint32_t id = 0; id < is_used.size(); ++id) {
        const DirectoryEntry entry = Get(id);
        if (entry.kind == EntryKind::None) continue;
        is_used[id] = id != kRoot;
        const bool is_storage = entry.kind != EntryKind::Stream;
        for (const std::uint32_t named :
             {entry.sides[0], entry.sides[1], is_storage ? entry.child : kNoEntry}) {
            if (named == kNoEntry) continue;
            if (named >= is_named.size() || is_named[named]) return false;
            is_named[named] = true;
        }
    }
    return is_used == is_named;
}

void Directory::Reload() {
    chain_ = Chain(sectors_, First());
    free_.clear();
    scanned_.reset();
}

bool Directory::HasRoom() {
    constexpr std::uint32_t kAtOnce = 32;
    const std::uint32_t count = Count();
    // Free entries are mostly at the end; the others are found little by little.
    if (!scanned_) {
        scanned_ = 0;
        // Of 100 entries this looks at 99 down to 68, so the lowest free one is at the back and
        // handed out first.
        for (std::uint32_t id = count; id-- > count - std::min(count, kAtOnce);)
            if (Get(id).kind == EntryKind::None) free_.push_back(id);
    }
    // Goes on only while the list is empty, so no entry is listed twice. An answer of false means
    // that none was found yet; Add then grows the chain.
    for (std::uint32_t i = 0; free_.empty() && i < kAtOnce && *scanned_ < count; ++i, ++*scanned_)
        if (Get(*scanned_).kind == EntryKind::None) free_.push_back(*scanned_);
    return !free_.empty();
}

std::uint32_t Directory::Add(const DirectoryEntry& entry) {
    if (!HasRoom()) {
        const std::uint32_t count = Count();
        chain_.Resize(count / kInSector + 1);
        for (std::uint32_t id = count + kInSector; id-- > count;) {
            Put(id, {});
            free_.push_back(id);
        }
    }
    std::uint32_t id = free_.back();
    free_.pop_back();
    Put(id, entry);
    return id;
}

void Directory::Erase(std::uint32_t id) {
    Put(id, {});
    if (scanned_) free_.push_back(id);  // else the first Add finds it
}

// Puts an entry at the place that the first `depth` steps lead to.
void Directory::Link(std::uint32_t storage, const Path& path, std::size_t depth, std::uint32_t id) {
    std::uint32_t above = depth ? path[depth - 1].id : storage;
    DirectoryEntry entry = Get(above);
    (depth ? entry.sides[path[depth - 1].side] : entry.child) = id;
    Put(above, entry);
}

// Moves the entry at that place down to `side`; the one that comes up is answered.
std::uint32_t Directory::Rotate(std::uint32_t storage, const Path& path, std::size_t depth, std::uint32_t top,
                                int side) {
    // The entry at `sides[!side]` must exist. Colours stay with their entries and the path isn't
    // updated: callers see to both.
    DirectoryEntry down = Get(top);
    std::uint32_t up_id = down.sides[!side];
    DirectoryEntry up = Get(up_id);
    down.sides[!side] = up.sides[side];
    up.sides[side] = top;
    Put(top, down);
    Put(up_id, up);
    Link(storage, path, depth, up_id);
    return up_id;
}

void Directory::Paint(std::uint32_t id, bool black) {
    DirectoryEntry entry = Get(id);
    if (entry.black == black) return;
    entry.black = black;
    Put(id, entry);
}

// A new entry is red, which leaves the number of black ones on each way down as it was. If the
// name were there already, Link would put the new entry over the old one's place and cut that off.
void Directory::Insert(std::uint32_t storage, std::uint32_t id) {
    DirectoryEntry entry = Get(id);
    entry.sides[0] = entry.sides[1] = kNoEntry;
    entry.black = false;
    Put(id, entry);
    Path path;
    Descend(storage, entry.Name(), path);
    Link(storage, path, path.size(), id);
    path.push_back({id, 0});
    RepairAfterInsert(storage, std::move(path));
}

// The last entry of the path is red: its parent must not be.
void Directory::RepairAfterInsert(std::uint32_t storage, Path path) {
    // With A, B and C inserted in turn, C finds B red and no uncle: B turns black, A red, and A
    // goes down to the left, which leaves B above both.
    while (path.size() >= 3 && IsRed(path[path.size() - 2].id)) {
        std::size_t top = path.size() - 3;
        auto [grandparent, side] = path[top];
        auto [parent, inner_side] = path[top + 1];
        std::uint32_t uncle = Get(grandparent).sides[!side];
        if (IsRed(uncle)) {
            Paint(parent, true);
            Paint(uncle, true);
            Paint(grandparent, false);
            // The grandparent is red now and may clash with its own parent, so the check goes on
            // from there.
            path.resize(top + 1);
            continue;
        }
        // A bend, as when B comes in below C below A, is made straight first: B comes up and
        // stands in for the parent.
        if (inner_side != side) parent = Rotate(storage, path, top + 1, parent, side);
        Paint(parent, true);
        Paint(grandparent, false);
        Rotate(storage, path, top, grandparent, !side);
        return;
    }
    if (path.size() <= 2) Paint(path[0].id, true);
}

void Directory::Remove(std::uint32_t storage, std::uint32_t id) {
    DirectoryEntry entry = Get(id);
    Path path;
    if (Descend(storage, entry.Name(), path) != id) throw StgFailure{STG_E_READFAULT};
    std::size_t depth = path.size();
    bool black = entry.black;
    std::uint32_t follower = entry.sides[entry.sides[0] == kNoEntry];  // takes the empty place
    if (entry.sides[0] != kNoEntry && entry.sides[1] != kNoEntry) {
        // The next entry in the order moves here, so the empty place is that one's.
        path.push_back({id, 1});
        std::uint32_t next = entry.sides[1];
        for (std::uint32_t before; (before = Get(next).sides[0]) != kNoEntry; next = before) {
            path.push_back({next, 0});
            if (path.size() > MostEntries()) throw StgFailure{STG_E_READFAULT};
        }
        DirectoryEntry moved = Get(next);
        follower = moved.sides[1];
        Link(storage, path, path.size(), follower);
        // Read again: if the next entry was the direct right child, Link has just changed this
        // one's sides.
        entry = Get(id);
        std::copy_n(entry.sides, 2, moved.sides);
        // The moved entry takes the colour of its new place; what the tree loses is the colour of
        // its old one.
        black = std::exchange(moved.black, entry.black);
        Put(next, moved);
        Link(storage, path, depth, next);
        path[depth].id = next;
    } else {
        Link(storage, path, depth, follower);
    }
    if (!black) return;
    if (IsRed(follower))
        Paint(follower, true);
    else
        RepairAfterRemove(storage, std::move(path));
}

// The place that the path leads to lacks a black entry above its leaves.
void Directory::RepairAfterRemove(std::uint32_t storage, Path path) {
    while (!path.empty()) {
        std::size_t depth = path.size() - 1;
        auto [parent, side] = path.back();
        std::uint32_t sibling = Get(parent).sides[!side];
        if (IsRed(sibling)) {
            Paint(sibling, true);
            Paint(parent, false);
            Rotate(storage, path, depth, parent, side);
            // The parent is a level lower after the turn, so the path gains a step.
            path.back() = {sibling, side};
            path.push_back({parent, side});
            continue;
        }
        // Trees of other programs may have none: there is nothing to balance then.
        DirectoryEntry beside = sibling == kNoEntry ? DirectoryEntry() : Get(sibling);
        if (!IsRed(beside.sides[0]) && !IsRed(beside.sides[1])) {
            // Now both sides lack a black entry. A red parent makes up for it by turning black;
            // else the lack moves up a level, and at the top it is the same for the whole tree.
            if (sibling != kNoEntry) Paint(sibling, false);
            if (IsRed(parent)) {
                Paint(parent, true);
                return;
            }
            path.pop_back();
            continue;
        }
        if (!IsRed(beside.sides[!side])) {
            // Only the near child is red. This turn brings it up, so that the far side has the red
            // one that the last turn needs.
            Path to_sibling = path;
            to_sibling.back().side = !side;
            std::uint32_t red = Rotate(storage, to_sibling, depth + 1, sibling, !side);
            Paint(sibling, false);
            sibling = red;
        }
        // The sibling will take the parent's place, so it takes its colour too, read before the
        // parent turns black.
        Paint(sibling, Get(parent).black);
        Paint(parent, true);
        Paint(Get(sibling).sides[!side], true);
        Rotate(storage, path, depth, parent, side);
        return;
    }
}
