/*
 * Keeps a style's entries as one sorted vector in memory and converts them to and from a stored
 * form hashed into 63 buckets. Lookups and Set search the vector by binary search, so the order by
 * key and qualifier must hold after every change. Store deals the entries out to buckets, and Load
 * gathers them again and sorts them through Replace. FindFaults reads the same bytes as Load but
 * names what is wrong.
 */
#include "storage/styles/style_table.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "platform/base/errors/error.h"

namespace {

// Places in the stored form.
constexpr std::size_t ParentAt = 0, SelfAt = 4, RoomAt = 8, UsedAt = 12, CountAt = 16, BucketCountAt = 20,
                      BitmapOffsetAt = 24, TableOffsetAt = 28, BitmapAt = 32, TableAt = 96;
// The entries begin at 96 + 4 * 63 = 348, right behind the bucket table, so no valid run starts
// below that.
constexpr std::size_t BucketCount = 63, EntrySize = 16, EntriesAt = TableAt + 4 * BucketCount;
constexpr std::size_t RoomStep = 1024, MaxRoom = 63 * RoomStep;
constexpr std::uint32_t LastOfRun = 0x80000000;

// The low 11 bits of the key stay out of the hash, so keys that differ only there share a bucket.
// Key 0x10800 with qualifier {0, 0} gives 1 + 2048 + 1 + 1 = 2051, which is bucket 35. Changing
// the sum changes where Store puts entries in the file.
std::size_t BucketOf(const StyleEntry& entry) {
    const std::uint32_t hash = (entry.key >> 16 & 0x7FFF) + (entry.key & 0xF800);
    return (hash + (entry.qualifier.b == 0) + (entry.qualifier.a < 2)) % BucketCount;
}

// Gives 0 to 510, which fits the 64 bytes between the bitmap and the table. This is the stored
// bitmap's numbering, not that of properties_.
std::size_t BitOf(StyleKey key) { return (Style_Property(key) >> 9) % 511; }

// Rounds up to whole steps: 42 entries take 348 + 672 = 1020 bytes and fit in 1024, while 43 need
// 2048.
std::size_t RoomFor(std::size_t entries) {
    return (EntriesAt + EntrySize * entries + RoomStep - 1) / RoomStep * RoomStep;
}

auto Order(StyleKey key, StyleQualifier qualifier) { return std::tuple(key, qualifier.a, qualifier.b); }
auto Order(const StyleEntry& entry) { return Order(entry.key, entry.qualifier); }

// Nothing when a bucket leads out of the part in use.
std::optional<std::vector<StyleEntry>> ReadEntries(std::span<const std::uint8_t> bytes) {
    // The caller must have made sure of at least EntriesAt bytes, since the header and the whole
    // table are read unchecked. A size in use beyond the real end is cut to it.
    const std::size_t used = std::min<std::size_t>(Load32(&bytes[UsedAt]), bytes.size());
    std::vector<StyleEntry> entries;
    for (std::size_t b = 0; b < BucketCount; ++b) {
        std::size_t at = Load32(&bytes[TableAt + 4 * b]);
        // An offset of 0 marks an empty bucket. A run has no stored length: it goes on until an
        // entry whose key carries the top bit, which is taken off before the key is kept.
        for (bool last = at == 0; !last; at += EntrySize) {
            // Runs that lie in each other would come to more entries than there is room for.
            if (at < EntriesAt || at + EntrySize > used || entries.size() * EntrySize > used)
                return std::nullopt;
            const std::uint32_t key = Load32(&bytes[at + 8]);
            entries.push_back(
                {key & ~LastOfRun, {Load32(&bytes[at]), Load32(&bytes[at + 4])}, Load32(&bytes[at + 12])});
            last = key & LastOfRun;
        }
    }
    return entries;
}

}  // namespace

// The first entry not below the wanted one, or the size when all are below; Set inserts there to
// keep the order.
std::size_t StyleTable::Position(StyleKey key, StyleQualifier qualifier) const {
    const auto at = std::ranges::lower_bound(entries_, Order(key, qualifier), {},
                                             [](const StyleEntry& e) { return Order(e); });
    return static_cast<std::size_t>(at - entries_.begin());
}

// Points into entries_, so Set or Replace can leave the result dangling.
const StyleEntry* StyleTable::Find(StyleKey key, StyleQualifier qualifier) const {
    const std::size_t at = Position(key, qualifier);
    return at < entries_.size() && Order(entries_[at]) == Order(key, qualifier) ? &entries_[at] : nullptr;
}

const StyleEntry* StyleTable::FindNearest(StyleKey key, StyleQualifier qualifier) const {
    const StyleKey property = Style_Property(key);
    // A clear bit rules the property out, but a set one may come from another property with the
    // same low 9 bits. Set and Replace mark bits from the key and this tests the property, so both
    // must have the same bits 11 to 19.
    if (!properties_[property >> 11 & 511]) return nullptr;
    // The qualifier outranks the key: for {7, 3} the key and then its property are tried under {7,
    // 3}, then both under {7, 0}, then under the empty qualifier. With b at 0 the second step
    // equals the first and is skipped.
    const std::array<StyleQualifier, 3> qualifiers{qualifier, {qualifier.a, 0}, {}};
    for (std::size_t i = 0; i < qualifiers.size(); ++i) {
        if (i > 0 && qualifiers[i] == qualifiers[i - 1]) continue;
        if (const StyleEntry* entry = Find(key, qualifiers[i])) return entry;
        if (key != property)
            if (const StyleEntry* entry = Find(property, qualifiers[i])) return entry;
    }
    return nullptr;
}

void StyleTable::Set(StyleKey key, StyleQualifier qualifier, std::uint32_t value) {
    const std::size_t at = Position(key, qualifier);
    if (at < entries_.size() && Order(entries_[at]) == Order(key, qualifier)) {
        entries_[at].value = value;
        return;
    }
    // Checked before the insertion, so that a full table stays as it was. 63 steps hold 4010
    // entries; replacing an existing value needs no room and never gets here.
    if (RoomFor(entries_.size() + 1) > MaxRoom) Error(ErrorTableFull);
    entries_.insert(entries_.begin() + static_cast<std::ptrdiff_t>(at), {key, qualifier, value});
    properties_.set(key >> 11 & 511);
}

void StyleTable::Replace(std::vector<StyleEntry> entries) {
    // The sort must be stable: equal entries keep the order they were given in, so the loop below
    // can drop the earlier one and leave the last.
    std::ranges::stable_sort(entries, {}, [](const StyleEntry& e) { return Order(e); });
    entries_.clear();
    properties_.reset();
    for (const StyleEntry& entry : entries) {
        if (!entries_.empty() && Order(entries_.back()) == Order(entry)) entries_.pop_back();
        entries_.push_back(entry);
        properties_.set(entry.key >> 11 & 511);
    }
}

Bytes StyleTable::Store(RecordNo self) const {
    const std::size_t used = EntriesAt + EntrySize * entries_.size();
    // All bytes start as 0, which leaves unused buckets marked empty. A style loaded from 2048
    // bytes is stored in 2048 again, even if 10 entries are left.
    Bytes bytes(std::max(room_, RoomFor(entries_.size())));
    Store32(&bytes[ParentAt], parent);
    Store32(&bytes[SelfAt], self);
    Store32(&bytes[RoomAt], static_cast<std::uint32_t>(bytes.size()));
    Store32(&bytes[UsedAt], static_cast<std::uint32_t>(used));
    Store32(&bytes[CountAt], static_cast<std::uint32_t>(entries_.size()));
    Store32(&bytes[BucketCountAt], BucketCount);
    Store32(&bytes[BitmapOffsetAt], BitmapAt);
    Store32(&bytes[TableOffsetAt], TableAt);

    std::array<std::vector<const StyleEntry*>, BucketCount> buckets;
    for (const StyleEntry& entry : entries_) {
        buckets[BucketOf(entry)].push_back(&entry);
        bytes[BitmapAt + BitOf(entry.key) / 8] |= static_cast<std::uint8_t>(1 << BitOf(entry.key) % 8);
    }
    // The runs follow each other without gaps, in bucket order. The last entry of each must carry
    // the top bit, or a reader would run on into the next bucket; keys must therefore leave that
    // bit free.
    std::size_t at = EntriesAt;
    for (std::size_t b = 0; b < BucketCount; ++b) {
        if (buckets[b].empty()) continue;
        Store32(&bytes[TableAt + 4 * b], static_cast<std::uint32_t>(at));
        for (const StyleEntry* entry : buckets[b]) {
            Store32(&bytes[at], entry->qualifier.a);
            Store32(&bytes[at + 4], entry->qualifier.b);
            Store32(&bytes[at + 8], entry->key | (entry == buckets[b].back() ? LastOfRun : 0));
            Store32(&bytes[at + 12], entry->value);
            at += EntrySize;
        }
    }
    return bytes;
}

std::vector<StyleFault> StyleTable::FindFaults(std::span<const std::uint8_t> bytes, RecordNo self) {
    // The first four checks return at once because the later ones read the places that these vouch
    // for. From here on faults are collected.
    if (bytes.size() < BitmapAt) return {{50103, "Short style header"}};
    if (bytes.size() < EntriesAt || Load32(&bytes[SelfAt]) != self) return {{50102, "Cannot load style"}};
    if (Load32(&bytes[BitmapOffsetAt]) != BitmapAt) return {{50104, "Misplaced bitfield"}};
    if (Load32(&bytes[TableOffsetAt]) != TableAt) return {{50105, "Misplaced hash table"}};
    std::vector<StyleFault> faults;
    const std::size_t count = Load32(&bytes[CountAt]), used = Load32(&bytes[UsedAt]);
    // Three entries must come to 348 + 48 = 396 bytes in use.
    if (Load32(&bytes[BucketCountAt]) != BucketCount || EntriesAt + EntrySize * count != used)
        faults.push_back({50106, "Number of entries disagrees with style size"});
    const auto entries = ReadEntries(bytes);
    if (!entries) faults.push_back({50107, "Hash table entry references past end of style"});
    if (entries && entries->size() != count)
        faults.push_back({50108, "Number of entries found disagrees with style count"});
    return faults;
}

std::optional<StyleTable> StyleTable::Load(std::span<const std::uint8_t> bytes, RecordNo self) {
    // A wrong entry count or size in use is no reason to refuse by itself: the runs decide which
    // entries there are, and only FindFaults reports the difference.
    if (bytes.size() < EntriesAt || Load32(&bytes[SelfAt]) != self ||
        Load32(&bytes[BucketCountAt]) != BucketCount || Load32(&bytes[BitmapOffsetAt]) != BitmapAt ||
        Load32(&bytes[TableOffsetAt]) != TableAt)
        return std::nullopt;
    auto entries = ReadEntries(bytes);
    if (!entries) return std::nullopt;
    StyleTable table;
    table.parent = Load32(&bytes[ParentAt]);
    // Taken from the bytes at hand, not from the stored room field.
    table.room_ = std::min(bytes.size(), MaxRoom);
    // Entries arrive in bucket order; Replace sorts them and rebuilds properties_, so the stored
    // bitmap isn't read.
    table.Replace(std::move(*entries));
    return table;
}
