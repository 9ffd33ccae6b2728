#pragma once
// All individuals in order, by name and by birth date: counted, read by position and found by a typed name
// without sorting anything.
//
// Everyone has an entry for the name and, with an alternate name, a second one for that. The order is that of
// the records as they are: take an individual out before the name, alternate name or birth date changes, and
// put it back afterwards.

#include <array>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "storage/family_file.h"

struct IndEntry {
    RecordNo individual = 0;
    int variant = 0;  // which name the entry stands for: 0 the name, 1 the alternate name
    bool operator==(const IndEntry&) const = default;
};

enum class IndOrder { ByName, ByBirth };

enum class IndList {
    All,
    Marked,  // whoever had the work mark IND_TEMP_1 when NameNdx_BuildMarkedList was called
};

// Both take all entries of the individual, in both orders. Taking out somebody who isn't in changes nothing.
//
// Newcomers wait until somebody reads an order, or until the commit, and are then sorted in together. So it
// costs little to make a hundred thousand people, or to change one ten times, when no order is read
// meanwhile.
void NameNdx_Insert(FamilyFile& file, RecordNo individual);
void NameNdx_Delete(FamilyFile& file, RecordNo individual);

// Both orders anew, from the records: for a damaged index, or when names sort differently than before.
void NameNdx_Rebuild(FamilyFile& file);

// Positions count from 0.
std::uint32_t NameNdx_GetCount(const FamilyFile& file, IndList list = IndList::All,
                               IndOrder order = IndOrder::ByName);
// Past the end: individual 0.
IndEntry NameNdx_GetAt(const FamilyFile& file, std::uint32_t position, IndList list = IndList::All,
                       IndOrder order = IndOrder::ByName);
// The entry's position. One that isn't there: the position where it would stand; in the marked list, and for
// an alternate name that the individual doesn't have, the count.
std::uint32_t NameNdx_Find(const FamilyFile& file, IndEntry entry, IndList list = IndList::All,
                           IndOrder order = IndOrder::ByName);

// Find as you type: the first name that begins with as much as possible of `typed`. The count when there is
// none, or when only the beginning fits that was searched for before (`previous`): the user sees that result
// already.
std::uint32_t NameNdx_FindPrefix(const FamilyFile& file, std::u16string_view typed,
                                 std::u16string_view previous = {}, IndList list = IndList::All);

// The marked list is kept with the file, one for each order, until it is built anew or freed. -> its length
std::uint32_t NameNdx_BuildMarkedList(const FamilyFile& file, IndOrder order = IndOrder::ByName);
void NameNdx_FreeMarkedList(const FamilyFile& file, IndOrder order = IndOrder::ByName);

// Another number after every change of the orders, undo and redo included, and with each marked list.
std::uint64_t NameNdx_GetRevision(const FamilyFile& file);

// What the orders must know of individuals. The model fills it in at start-up.
using StoredNameBytes = std::array<std::uint8_t, 106>;
struct IndexedPeople {
    StoredNameBytes (*name)(const FamilyFile& file, IndEntry entry) = nullptr;  // as the record stores it
    // Such a name as text, surname first; empty for a name without parts.
    std::u16string (*text)(std::span<const std::uint8_t> name) = nullptr;
    bool (*has_aka)(const FamilyFile& file, RecordNo individual) = nullptr;
    std::uint32_t (*birth)(const FamilyFile& file, RecordNo individual) = nullptr;  // first half of the date
};
void NameNdx_SetPeople(const IndexedPeople& people);

void NameNdx_Startup();  // Db_Startup calls it
