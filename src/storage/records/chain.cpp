/*
 * Keeps data of varying length in linked AUX records of 50 data bytes each, named by the number of
 * the first, the head. The length in the head, not a link of 0, says where the data ends. Reading
 * and writing share one walk that cuts a range into the parts held by each record. All writing
 * goes through Chain_WriteAt, which first fits the number of records to the new length, then
 * clears what has become visible, and puts the data in last.
 */
#include "storage/records/chain.h"

#include <algorithm>
#include <cstring>

#include "platform/base/errors/error.h"
#include "storage/file/streams.h"

namespace {

// A record of a chain: bytes 0-3 the next one, 4-7 the length of all data in the head, 8-57 data.
constexpr std::size_t length_offset = 4, data_offset = 8, data_size = 50;

// Rounds up: 0 bytes need no record, 50 need one, 51 need two.
std::size_t RecordsFor(std::size_t length) { return (length + data_size - 1) / data_size; }

RecordNo Next(const FamilyFile& file, RecordNo n) { return Load32(Aux_Get(file, n)); }

// Calls back with each record that holds data from `offset` to `end`, and with the part of the data that it
// holds.
template <class Each>
void ForEachPart(const FamilyFile& file, RecordNo head, std::size_t offset, std::size_t end, Each each) {
    // For offset 70 and end 120 the head is passed over, the second record gives 30 bytes from its
    // byte 28, and the third 20 bytes from its byte 8. The link of the last record needed isn't
    // followed.
    RecordNo n = head;
    for (std::size_t start = 0; start < end; start += data_size) {
        if (start) n = Next(file, n);
        const std::size_t from = std::max(offset, start), to = std::min(end, start + data_size);
        if (from < to) each(n, data_offset + from - start, from, to - from);
    }
}

void Put(FamilyFile& file, RecordNo n, std::size_t at, const std::uint8_t* bytes, std::size_t count) {
    // What is there already needn't be written again.
    if (std::memcmp(Aux_Get(file, n) + at, bytes, count) != 0)
        std::memcpy(Aux_GetForWrite(file, n) + at, bytes, count);
}

void PutNumber(FamilyFile& file, RecordNo n, std::size_t at, std::uint32_t value) {
    std::uint8_t bytes[4];
    Store32(bytes, value);
    Put(file, n, at, bytes, 4);
}

void PutData(FamilyFile& file, RecordNo head, std::size_t offset, const std::uint8_t* data,
             std::size_t count) {
    ForEachPart(file, head, offset, offset + count,
                [&](RecordNo n, std::size_t at, std::size_t from, std::size_t size) {
                    Put(file, n, at, data + (from - offset), size);
                });
}

// At most `limit` records: a damaged chain may run in a circle, or out of the table.
void FreeFrom(FamilyFile& file, RecordNo n, std::size_t limit) {
    for (; n && n < Aux_GetCount(file) && limit; --limit) {
        // A circle leads back to a record that has just been freed, and ends here.
        if (Aux_IsFree(file, n)) return;
        // Read before Aux_Free, which overwrites the first bytes, where the link is.
        const RecordNo next = Next(file, n);
        Aux_Free(file, n);
        n = next;
    }
}

}  // namespace

std::size_t Chain_GetLength(const FamilyFile& file, RecordNo head) {
    if (!head) return 0;
    const std::uint32_t length = Load32(Aux_Get(file, head) + length_offset);
    if (length > ChainMaxLength) Db_RaiseBadRecord(file);
    return length;
}

Bytes Chain_Read(const FamilyFile& file, RecordNo head) {
    Bytes data(Chain_GetLength(file, head));
    Chain_ReadAt(file, head, 0, data);
    return data;
}

// A range that reaches beyond the data gives false and leaves `out` untouched; so does head 0,
// even for an empty range.
bool Chain_ReadAt(const FamilyFile& file, RecordNo head, std::size_t offset, std::span<std::uint8_t> out) {
    if (!head || offset + out.size() > Chain_GetLength(file, head)) return false;
    ForEachPart(file, head, offset, offset + out.size(),
                [&](RecordNo n, std::size_t at, std::size_t from, std::size_t size) {
                    std::memcpy(out.data() + (from - offset), Aux_Get(file, n) + at, size);
                });
    return true;
}

RecordNo Chain_Write(FamilyFile& file, RecordNo head, std::span<const std::uint8_t> data, FIELDCODE type,
                     RecordNo owner) {
    return Chain_WriteAt(file, head, 0, data, data.size(), type, owner);
}

// The caller must store the number returned: it is new when head was 0, and 0 when the new length
// is 0, as the chain is then freed. Type and owner go only to records that are added; those
// already there keep theirs.
RecordNo Chain_WriteAt(FamilyFile& file, RecordNo head, std::size_t offset,
                       std::span<const std::uint8_t> data, std::size_t new_length, FIELDCODE type,
                       RecordNo owner) {
    if (new_length > ChainMaxLength || offset + data.size() > new_length) Error(ErrorUnknown);
    if (new_length == 0) {
        Chain_Free(file, head);
        return 0;
    }
    // Taken before the new length overwrites it.
    const std::size_t old_length = Chain_GetLength(file, head);
    if (!head) head = Aux_Alloc(file, type, owner);
    PutNumber(file, head, length_offset, static_cast<std::uint32_t>(new_length));

    // The head exists even when the length is 0, so `had` is at least 1. Cutting 120 bytes to 30
    // gives had 3 and needs 1: the loop is skipped, and the two records behind the head are freed.
    const std::size_t had = std::max<std::size_t>(RecordsFor(old_length), 1), needs = RecordsFor(new_length);
    RecordNo last = head;
    for (std::size_t i = 1; i < needs; ++i) {
        if (i < had) {
            last = Next(file, last);
            continue;
        }
        const RecordNo added = Aux_Alloc(file, type, owner);
        PutNumber(file, last, 0, added);
        last = added;
    }
    if (needs < had) {
        const RecordNo surplus = Next(file, last);
        PutNumber(file, last, 0, 0);
        FreeFrom(file, surplus, had - needs);
    }
    if (new_length > old_length) {
        // Old bytes may stand behind a chain that was cut.
        const std::uint8_t zeros[data_size] = {};
        // Only the old records need clearing. Growing from 30 bytes to 120 clears bytes 30-49 of
        // the data. It is never more than the 50 zeros at hand, as the old data ends within the
        // last old record.
        const std::size_t end = std::min(new_length, had * data_size);
        if (end > old_length) PutData(file, head, old_length, zeros, end - old_length);
    }
    PutData(file, head, offset, data.data(), data.size());
    return head;
}

// The length is read directly, because Chain_GetLength raises an error for one that is too large,
// and here the head is still to be freed.
void Chain_Free(FamilyFile& file, RecordNo head) {
    if (head == 0 || head >= Aux_GetCount(file)) return;
    // A link behind the last record leads to somebody else's; with a length that can't be, no link is
    // trusted.
    const std::size_t length = Load32(Aux_Get(file, head) + length_offset);
    FreeFrom(file, head, length == 0 || length > ChainMaxLength ? 1 : RecordsFor(length));
}

// The copy takes its type from the source's head, while `owner` is a number in the target. A chain
// of length 0 gives 0.
RecordNo Chain_CopyToFile(const FamilyFile& source, RecordNo head, FamilyFile& target, RecordNo owner) {
    if (!head) return 0;
    const Bytes data = Chain_Read(source, head);
    return Chain_Write(target, 0, data, Aux_GetType(source, head), owner);
}

void Chain_SetType(FamilyFile& file, RecordNo head, FIELDCODE type) {
    // Counts records by the length, so a head with length 0 keeps its type.
    for (std::size_t left = RecordsFor(Chain_GetLength(file, head)); left; --left) {
        Aux_SetType(file, head, type);
        head = Next(file, head);
    }
}
