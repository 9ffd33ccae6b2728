/*
 * Keeps an ordered list in one chain: a 32-byte header, then slots of equal size, tied by 16-bit
 * slot numbers into the list itself and into a list of free slots. A call loads the whole chain
 * into a List, works on the bytes in memory and, if it changes something, ends with Save, so a
 * failed check leaves the file as it was. The order is edited as a plain vector: Order reads the
 * links, the caller changes the vector, SetOrder writes the links and the count anew.
 */
#include "storage/records/chain_list.h"

#include <algorithm>

#include "platform/base/errors/error.h"

namespace {

constexpr std::size_t max_entries = 512;
// The 14 bytes ahead of an entry's data are more than links: four links take 8, the value 4 and
// the word 2.
constexpr std::size_t header_size = 32, links_size = 14;

// Bytes of the header, and of an entry. Bytes 4-7 of an entry and 10-11 and 28-29 of the header belong to a
// second order that nothing builds; a change empties it.
enum {
    version_at = 4,
    second_order_at = 10,
    // The size of the data alone, without the 14 bytes before it.
    size_at = 20,
    count_at = 22,
    free_count_at = 24,
    first_at = 26,
    second_first_at = 28,
    first_free_at = 30
};
// The free list runs through previous_at and next_at as well, so a slot can be in one of the two
// lists only.
enum { previous_at = 0, next_at = 2, value_at = 8, word_at = 12, data_at = 14 };

// A list in memory. It is read whole for each call and written back where it changed.
class List {
  public:
    List(const FamilyFile& file, RecordNo head) : head_(head), bytes_(Chain_Read(file, head)) {
        // The length must be tested first, because Get reads without a check of its own.
        if (bytes_.size() < header_size || Get(version_at) < 2) Error(ErrorFileMissing);
        entry_size_ = Get(size_at) + links_size;
        const std::size_t slots = std::size_t{Get(count_at)} + Get(free_count_at);
        // Used and free slots must fill the chain exactly: with 10 bytes of data, 3 used slots and
        // 1 free, that is 32 + 4 x 24 = 128 bytes.
        if (slots > max_entries || bytes_.size() != header_size + slots * entry_size_)
            Error(ErrorFileMissing);
    }

    void Save(FamilyFile& file) {
        Set(second_order_at, 0);
        Set(second_first_at, NoSlot);
        Chain_Write(file, head_, bytes_, Aux_GetType(file, head_), 0);
    }

    std::uint16_t Get(std::size_t at) const { return Load16(&bytes_[at]); }
    void Set(std::size_t at, std::size_t value) { Store16(&bytes_[at], static_cast<std::uint16_t>(value)); }

    std::size_t Slots() const { return (bytes_.size() - header_size) / entry_size_; }
    std::size_t DataSize() const { return entry_size_ - links_size; }
    // The pointer leads into bytes_ and is void once Take has made the list longer. NoSlot fails
    // the test too, as there are 512 slots at most.
    std::uint8_t* Entry(std::uint16_t slot) {
        if (slot >= Slots()) Error(ErrorFileMissing);
        return &bytes_[header_size + slot * entry_size_];
    }
    std::uint16_t Next(std::uint16_t slot) { return Load16(Entry(slot) + next_at); }

    // The slots in list order.
    std::vector<std::uint16_t> Order() {
        std::vector<std::uint16_t> order;
        for (std::uint16_t slot = Get(first_at); slot != NoSlot; slot = Next(slot)) {
            // Links that run in a circle would never reach NoSlot; the count puts an end to the
            // walk.
            if (order.size() == Get(count_at)) Error(ErrorFileMissing);
            order.push_back(slot);
        }
        if (order.size() != Get(count_at)) Error(ErrorFileMissing);
        return order;
    }

    void SetOrder(const std::vector<std::uint16_t>& order) {
        for (std::size_t i = 0; i < order.size(); ++i) {
            Store16(Entry(order[i]) + previous_at, i ? order[i - 1] : NoSlot);
            Store16(Entry(order[i]) + next_at, i + 1 < order.size() ? order[i + 1] : NoSlot);
        }
        // Take and Release change only the free count. This is the other half: without it the
        // header would no longer match the chain's length, and the next load would fail.
        Set(count_at, order.size());
        Set(first_at, order.empty() ? NoSlot : order.front());
    }

    // A free slot, or a new one at the end; NoSlot when no further one fits.
    std::uint16_t Take() {
        std::uint16_t slot = Get(first_free_at);
        if (slot != NoSlot) {
            // The link has to be read before Clear wipes it.
            Set(first_free_at, Next(slot));
            Set(free_count_at, Get(free_count_at) - 1u);
            if (Get(first_free_at) != NoSlot) Store16(Entry(Get(first_free_at)) + previous_at, NoSlot);
        } else {
            // Large entries meet the chain's limit before 512: with 200 bytes of data an entry
            // takes 214, and 306 of them fill 32 + 65,484 = 65,516 bytes; one more would pass
            // 65,535.
            if (Slots() == max_entries || bytes_.size() + entry_size_ > ChainMaxLength) return NoSlot;
            slot = static_cast<std::uint16_t>(Slots());
            bytes_.resize(bytes_.size() + entry_size_);
        }
        Clear(slot);
        return slot;
    }

    // Puts the slot at the front of the free list. The caller must have taken it out of the order
    // before.
    void Release(std::uint16_t slot) {
        Clear(slot);
        Store16(Entry(slot) + word_at, NoSlot);
        const std::uint16_t next = Get(first_free_at);
        Store16(Entry(slot) + next_at, next);
        if (next != NoSlot) Store16(Entry(next) + previous_at, slot);
        Set(first_free_at, slot);
        Set(free_count_at, Get(free_count_at) + 1u);
    }

  private:
    void Clear(std::uint16_t slot) {
        // Eight bytes of 0xFF are four links of NoSlot.
        std::fill_n(Entry(slot), 8, std::uint8_t{0xFF});
        std::fill_n(Entry(slot) + 8, entry_size_ - 8, std::uint8_t{0});
    }

    RecordNo head_;
    Bytes bytes_;
    std::size_t entry_size_ = 0;
};

std::size_t Find(const std::vector<std::uint16_t>& order, std::uint16_t slot) {
    const auto found = std::find(order.begin(), order.end(), slot);
    // NoSlot is never in the order, so it yields the order's size, which the callers use as the
    // place after the last entry.
    if (found == order.end() && slot != NoSlot) Error(ErrorFileMissing);
    return static_cast<std::size_t>(found - order.begin());
}

}  // namespace

RecordNo ChainList_Create(FamilyFile& file, std::size_t data_size) {
    std::uint8_t header[header_size] = {};
    Store16(header + version_at, 2);
    Store16(header + size_at, static_cast<std::uint16_t>(data_size));
    // Zero won't do here, since 0 is a valid slot.
    for (int at : {first_at, second_first_at, first_free_at}) Store16(header + at, NoSlot);
    return Chain_Write(file, 0, header, FIELDCODE_NONE, 0);
}

void ChainList_Free(FamilyFile& file, RecordNo list) { Chain_Free(file, list); }

std::size_t ChainList_GetCount(const FamilyFile& file, RecordNo list) {
    return List(file, list).Get(count_at);
}

std::uint16_t ChainList_GetNth(const FamilyFile& file, RecordNo list, std::size_t position) {
    const std::vector<std::uint16_t> order = List(file, list).Order();
    if (position > order.size()) Error(ErrorFileMissing);
    return position == order.size() ? NoSlot : order[position];
}

std::vector<ChainListEntry> ChainList_GetEntries(const FamilyFile& file, RecordNo list) {
    List read(file, list);
    std::vector<ChainListEntry> entries;
    for (const std::uint16_t slot : read.Order()) {
        const std::uint8_t* entry = read.Entry(slot);
        entries.push_back({slot, Load32(entry + value_at), Load16(entry + word_at),
                           Bytes(entry + data_at, entry + data_at + read.DataSize())});
    }
    return entries;
}

std::size_t ChainList_PositionOf(const FamilyFile& file, RecordNo list, std::uint16_t slot) {
    return Find(List(file, list).Order(), slot);
}

std::uint16_t ChainList_InsertBefore(FamilyFile& file, RecordNo head, std::uint32_t value, std::uint16_t word,
                                     std::span<const std::uint8_t> data, std::uint16_t before) {
    List list(file, head);
    std::vector<std::uint16_t> order = list.Order();
    const std::size_t position = Find(order, before);
    const std::uint16_t slot = list.Take();
    if (slot == NoSlot) return NoSlot;
    // Asked for only after Take, which may have moved the bytes.
    std::uint8_t* entry = list.Entry(slot);
    Store32(entry + value_at, value);
    Store16(entry + word_at, word);
    // Data that is too long is cut; behind shorter data the zeros from Clear remain.
    std::copy_n(data.begin(), std::min(data.size(), list.DataSize()), entry + data_at);
    // With the order 4, 1 and `before` 1, the position is 1 and a new slot 2 gives 4, 2, 1.
    order.insert(order.begin() + static_cast<std::ptrdiff_t>(position), slot);
    list.SetOrder(order);
    list.Save(file);
    return slot;
}

std::uint16_t ChainList_Append(FamilyFile& file, RecordNo list, std::uint32_t value, std::uint16_t word,
                               std::span<const std::uint8_t> data) {
    return ChainList_InsertBefore(file, list, value, word, data, NoSlot);
}

void ChainList_Delete(FamilyFile& file, RecordNo head, std::uint16_t slot) {
    List list(file, head);
    std::vector<std::uint16_t> order = list.Order();
    // Find would accept NoSlot and return the end, which must not be erased.
    if (slot == NoSlot) Error(ErrorFileMissing);
    order.erase(order.begin() + static_cast<std::ptrdiff_t>(Find(order, slot)));
    list.SetOrder(order);
    // The chain doesn't get shorter: the slot waits for the next Take, and the other entries keep
    // their numbers.
    list.Release(slot);
    list.Save(file);
}

void ChainList_MoveBefore(FamilyFile& file, RecordNo head, std::uint16_t slot, std::uint16_t before) {
    // Otherwise `before` would be gone from the order when it is looked up below.
    if (slot == before) return;
    List list(file, head);
    std::vector<std::uint16_t> order = list.Order();
    if (slot == NoSlot) Error(ErrorFileMissing);
    order.erase(order.begin() + static_cast<std::ptrdiff_t>(Find(order, slot)));
    // The position is looked up after the erasure, which moves later entries forward. In 5, 7, 9,
    // moving 5 before 9 leaves 7, 9, finds 9 at 1 and gives 7, 5, 9.
    order.insert(order.begin() + static_cast<std::ptrdiff_t>(Find(order, before)), slot);
    list.SetOrder(order);
    list.Save(file);
}

std::uint32_t ChainList_GetValue(const FamilyFile& file, RecordNo list, std::uint16_t slot) {
    // The temporary List lives to the end of the statement, so the pointer holds good for the
    // load. Entry tests only the range: the slot must be one that is in the list.
    return Load32(List(file, list).Entry(slot) + value_at);
}

std::uint16_t ChainList_GetWord(const FamilyFile& file, RecordNo list, std::uint16_t slot) {
    return Load16(List(file, list).Entry(slot) + word_at);
}

Bytes ChainList_GetData(const FamilyFile& file, RecordNo head, std::uint16_t slot) {
    List list(file, head);
    const std::uint8_t* data = list.Entry(slot) + data_at;
    return Bytes(data, data + list.DataSize());
}

void ChainList_SetValue(FamilyFile& file, RecordNo head, std::uint16_t slot, std::uint32_t value) {
    List list(file, head);
    Store32(list.Entry(slot) + value_at, value);
    list.Save(file);
}

void ChainList_SetData(FamilyFile& file, RecordNo head, std::uint16_t slot,
                       std::span<const std::uint8_t> data) {
    List list(file, head);
    std::uint8_t* place = list.Entry(slot) + data_at;
    // Clears the old data first, so that none of it stays behind a shorter new one.
    std::fill_n(place, list.DataSize(), std::uint8_t{0});
    std::copy_n(data.begin(), std::min(data.size(), list.DataSize()), place);
    list.Save(file);
}
