/*
 * Serves two B-trees of entries for individuals, one sorted by name and one by birth, along with a
 * marked list per order. Newcomers are only noted in a waiting set kept with the open file;
 * counting, reading by position or finding in the full orders first goes through Index_Settle,
 * which sorts them in. Removal acts on the trees at once. Each change to the name tree must be
 * matched in the name tabs, and a cursor must not outlive a change of its tree. The hooks set at
 * start-up tie this to creating, opening, committing, undoing and redoing.
 */
#include "storage/indexes/name_index.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/base/progress.h"
#include "storage/check/index_check.h"
#include "storage/file/file_hooks.h"
#include "storage/file/preferences.h"
#include "storage/indexes/index_builder.h"
#include "storage/indexes/index_trees.h"
#include "storage/indexes/name_tabs.h"
#include "storage/indexes/source_index.h"
#include "storage/records/ind_record.h"
#include "storage/records/marks.h"
#include "texts/storage.h"

namespace {

constexpr IndOrder both_orders[] = {IndOrder::ByName, IndOrder::ByBirth};
// The enum value is the index into the two-element arrays of IndexState: ByName 0, ByBirth 1.
constexpr std::size_t Slot(IndOrder order) { return static_cast<std::size_t>(order); }

struct IndexState {
    std::uint64_t revision = 0;
    // One per order, kept from one NameNdx_GetAt to the next; ForgetCursors resets them once a
    // tree changes.
    BTreeCursor cursors[2];
    std::vector<IndEntry> marked[2];
    MarkSet waiting;             // who is in neither order yet
    MarkSet undone_waiting;      // the same, while the pending action is undone
    FamilyFile* file = nullptr;  // for entering them when an order is read; set while somebody waits
};

// Hands out writable state even for a const file, so that functions that only read can still
// settle the waiting and move cursors.
IndexState& StateOf(const FamilyFile& file) { return File_State<IndexState>(file); }

void ForgetCursors(const FamilyFile& file) {
    for (BTreeCursor& cursor : StateOf(file).cursors) cursor = {};
}

// Needs the record complete, since entries, keys and tab texts are taken from it. Leaves the
// cursors to the caller.
void InsertNow(FamilyFile& file, RecordNo individual) {
    for (const IndEntry entry : Index_GetEntries(file, individual)) {
        for (const IndOrder order : both_orders) {
            const BTreePlace place =
                BTree_Insert(file, Index_GetTree(order), {entry.individual, entry.variant});
            // Tabs exist for the name order alone. An entry that was there already moves nobody,
            // so counting it again would push the tabs above it one too far.
            if (order == IndOrder::ByName && !place.found) NameTab_Inserted(file, entry, place.position);
        }
    }
}

// Enters whoever waits.
void Settle(FamilyFile& file) {
    // Emptied first because NameNdx_GetCount and NameNdx_GetAt below settle too: with people still
    // in the set they would come back here without end.
    const MarkSet waiting = std::exchange(StateOf(file).waiting, {});
    if (waiting.Count() == 0) return;
    // Sorting everybody anew costs as much as entering one in ten.
    if (waiting.Count() < BTree_GetCount(file, Index_GetTree(IndOrder::ByName)) / 10) {
        // With 5000 entries up to 499 people are entered singly, 500 cause a new build. Below ten
        // entries the quotient is 0, so there it is always a new build.
        for (std::uint32_t i = 0; i < waiting.Count(); ++i) InsertNow(file, waiting.Nth(i));
        ForgetCursors(file);
        return;
    }
    IndexBuilder all(file);
    for (std::uint32_t i = 0; i < NameNdx_GetCount(file); ++i) {
        const IndEntry entry = NameNdx_GetAt(file, i);
        // Somebody with an alternate name stands in the order twice; taking variant 0 alone adds
        // each person once. Those waiting follow in the next loop.
        if (entry.variant == 0 && !waiting.Has(entry.individual)) all.Add(entry.individual);
    }
    for (std::uint32_t i = 0; i < waiting.Count(); ++i) all.Add(waiting.Nth(i));
    // Reading above has moved the name cursor, so it is reset after the loop and not before.
    ForgetCursors(file);
    all.Build();
}

// Finds at once what no sound file has; the whole check would read every name.
bool LooksSound(const FamilyFile& file) {
    const std::uint32_t people = Ind_GetCount(file);
    for (const IndOrder order : both_orders) {
        const std::uint32_t entries = BTree_GetCount(file, Index_GetTree(order));
        // Everyone has one or two entries: 1000 people need 1000 to 2000 in each tree, and a file
        // without people needs none.
        if (entries < people || entries > 2 * people) return false;
    }
    return true;
}

void OnCreate(FamilyFile& file, const NewFile&) {
    for (const IndOrder order : both_orders) BTree_Build(file, Index_GetTree(order), {});
    BTree_Build(file, source_tree, {});
}

void OnOpen(FamilyFile& file, const OpenedFile& how) {
    const bool doubtful = how.unclean || how.rebuild_styles;
    const bool reordered = DBPrefsOrderChanged(file);
    // The full check runs only for a doubtful file that passed the cheap tests; otherwise the
    // order of the conditions spares it.
    if (reordered || !LooksSound(file) || (doubtful && !NameNdx_Check(file, false))) NameNdx_Rebuild(file);
    if (reordered || (doubtful && !SourceNdx_Check(file, false))) SourceNdx_Rebuild(file);
}

// The first position in [from, end) whose name begins with the text, else `end`. Accents needn't be typed,
// but a name that has the very letters comes before others.
std::uint32_t FindBeginning(const FamilyFile& file, std::u16string_view text, IndList list,
                            std::uint32_t from, std::uint32_t end) {
    const auto name_at = [&](std::uint32_t position) {
        return Index_GetText(file, NameNdx_GetAt(file, position, list));
    };
    // Binary search: all before `low` sort below the bound, all from `high` on don't. Gives `end`
    // when every name sorts below it.
    const auto first_not_below = [&](std::u16string_view bound) {
        std::uint32_t low = from, high = end;
        while (low < high) {
            const std::uint32_t middle = low + (high - low) / 2;
            if (DBPrefsCompareText(file, bound, name_at(middle)) > 0) {
                low = middle + 1;
            } else {
                high = middle;
            }
        }
        return low;
    };
    // This character sorts behind all letters.
    constexpr char16_t last = 0xFFFF;
    // Names beginning with the text lie between the text itself and the text followed by that last
    // character, so two searches enclose them.
    const std::uint32_t first = first_not_below(text), behind = first_not_below(std::u16string(text) + last);
    // Where ü sorts with u, "Mull" encloses Müllen and then Muller. Müllen comes first, but its
    // first four characters differ from the typed ones, so Muller is returned; without Muller it
    // would be Müllen.
    for (std::uint32_t i = first; i < behind; ++i) {
        if (DBPrefsCompareText(file, text, name_at(i).substr(0, text.size())) == 0) return i;
    }
    return first < behind ? first : end;
}

}  // namespace

// Touches no tree, so repeating it costs next to nothing. The revision rises here already, and
// settling later doesn't raise it again.
void NameNdx_Insert(FamilyFile& file, RecordNo individual) {
    IndexState& state = StateOf(file);
    state.waiting.Set(individual, true);
    state.file = &file;
    ++state.revision;
}

// The record must still hold the old names and date: they tell which entries exist and where the
// trees have them.
void NameNdx_Delete(FamilyFile& file, RecordNo individual) {
    IndexState& state = StateOf(file);
    ++state.revision;
    // Who still waits has no entry to take out; leaving the set is enough.
    if (state.waiting.Has(individual)) return state.waiting.Set(individual, false);
    for (const IndEntry entry : Index_GetEntries(file, individual)) {
        for (const IndOrder order : both_orders) {
            const BTreePlace place =
                BTree_Delete(file, Index_GetTree(order), {entry.individual, entry.variant});
            // Without a removed entry no position has moved, so the tabs must stay as they are.
            if (!place.found) continue;
            ForgetCursors(file);
            // Comes after the removal from the tree, because the tab may have to read who has
            // moved up to this position.
            if (order == IndOrder::ByName) NameTab_Deleted(file, place.position);
        }
    }
}

// Goes by the records alone and never reads the old trees, so their state doesn't matter.
void NameNdx_Rebuild(FamilyFile& file) {
    const WaitBoxScope box(Text::Rebuilding);
    WaitBox_SetRange(0, 100);
    IndexBuilder all(file);
    const RecordNo size = Ind_GetTableSize(file);
    for (RecordNo n = 1; n < size; ++n) {
        if (n % 4096 == 0) WaitBox(n, size);
        if (Ind_IsInUse(file, n)) all.Add(n);
    }
    // So far the waiting set and the trees are as before. From here the set is emptied ahead of
    // the build, and a stop in between would lose those people.
    const WaitBoxHold unstoppable;
    StateOf(file).waiting.Clear();
    ++StateOf(file).revision;
    ForgetCursors(file);
    all.Build();
}

// The stored pointer gives the write access that a const file lacks. It is followed only when
// somebody waits, as it is null before the first insertion.
void Index_Settle(const FamilyFile& file) {
    const IndexState& state = StateOf(file);
    if (state.waiting.Count()) Settle(*state.file);
}

std::uint32_t NameNdx_GetCount(const FamilyFile& file, IndList list, IndOrder order) {
    // The marked list is a copy, so nobody needs to be entered for it.
    if (list == IndList::Marked) return static_cast<std::uint32_t>(StateOf(file).marked[Slot(order)].size());
    Index_Settle(file);
    return BTree_GetCount(file, Index_GetTree(order));
}

IndEntry NameNdx_GetAt(const FamilyFile& file, std::uint32_t position, IndList list, IndOrder order) {
    // This count also settles, which has to happen before the cursor is used below.
    if (position >= NameNdx_GetCount(file, list, order)) return {};
    IndexState& state = StateOf(file);
    if (list == IndList::Marked) return state.marked[Slot(order)][position];
    const BTreeItem item = BTree_GetAt(file, Index_GetTree(order), position, state.cursors[Slot(order)]);
    return {item.record, item.variant};
}

std::uint32_t NameNdx_Find(const FamilyFile& file, IndEntry entry, IndList list, IndOrder order) {
    if (list == IndList::Marked) {
        const std::vector<IndEntry>& marked = StateOf(file).marked[Slot(order)];
        // A linear search; when nothing matches, the distance to the end is the count.
        return static_cast<std::uint32_t>(std::ranges::find(marked, entry) - marked.begin());
    }
    if (entry.variant == 1 && !Index_GetPeople().has_aka(file, entry.individual)) {
        return NameNdx_GetCount(file, list, order);
    }
    Index_Settle(file);
    const BTreeKind& tree = Index_GetTree(order);
    // The key comes from the record as it is now, not from what the tree holds.
    return BTree_Find(file, tree, tree.make_key(file, {entry.individual, entry.variant})).position;
}

// Drops one character after another from the end until something fits. With "Smyx" typed after
// "Smy", only "Smyx" is tried: the next shorter text is the previous one, and the count is
// returned.
std::uint32_t NameNdx_FindPrefix(const FamilyFile& file, std::u16string_view typed,
                                 std::u16string_view previous, IndList list) {
    // Must precede the use of the tabs, which don't settle by themselves and would give positions
    // without the newcomers.
    const std::uint32_t count = NameNdx_GetCount(file, list);
    for (; !typed.empty() && typed != previous; typed.remove_suffix(1)) {
        std::uint32_t from = 0, end = count;
        // The tab narrows the search to one letter. The marked list has no tabs and is searched
        // whole.
        if (list == IndList::All) {
            const int tab = NameTab_Of(file, typed);
            from = NameTab_GetPosition(file, tab);
            end = NameTab_GetPosition(file, tab + 1);
        }
        const std::uint32_t found = FindBeginning(file, typed, list, from, end);
        if (found < end) return found;
    }
    return count;
}

std::uint32_t NameNdx_BuildMarkedList(const FamilyFile& file, IndOrder order) {
    std::vector<IndEntry> marked;
    // Without any mark the whole order needn't be read.
    const std::uint32_t count = file.marks.Count() ? NameNdx_GetCount(file, IndList::All, order) : 0;
    for (std::uint32_t i = 0; i < count; ++i) {
        const IndEntry entry = NameNdx_GetAt(file, i, IndList::All, order);
        if (file.marks.Has(entry.individual)) marked.push_back(entry);
    }
    // Later changes of marks or names don't reach this copy; it keeps its entries until built anew
    // or freed.
    StateOf(file).marked[Slot(order)] = std::move(marked);
    ++StateOf(file).revision;
    return NameNdx_GetCount(file, IndList::Marked, order);
}

void NameNdx_FreeMarkedList(const FamilyFile& file, IndOrder order) {
    StateOf(file).marked[Slot(order)] = {};
    ++StateOf(file).revision;
}

std::uint64_t NameNdx_GetRevision(const FamilyFile& file) { return StateOf(file).revision; }

// Undo moves the waiting set aside and redo brings it back, so that nobody is entered whose
// insertion was undone. With Settle as the commit hook, nobody is left waiting by a commit.
void NameNdx_Startup() {
    const auto undo = [](FamilyFile& file) {
        IndexState& state = StateOf(file);
        state.undone_waiting = std::exchange(state.waiting, {});
        ++state.revision;
        ForgetCursors(file);
    };
    const auto redo = [](FamilyFile& file) {
        IndexState& state = StateOf(file);
        state.waiting = std::exchange(state.undone_waiting, {});
        ++state.revision;
        ForgetCursors(file);
    };
    File_SetHooks(FileModule::Indexes,
                  {.create = OnCreate, .open = OnOpen, .commit = Settle, .undo = undo, .redo = redo});
}
