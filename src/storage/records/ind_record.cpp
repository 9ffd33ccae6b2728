/*
 * Hands out and takes back the records of individuals, which are reached through the page cache.
 * Two lists run through the same link field of records marked as deleted: the free list, headed in
 * the file's header, and the released records, headed in file.deleted_individuals.
 * Ind_ReleaseRecord fills the second, Ind_FreeReleased moves it to the first, and Ind_TakeRecord
 * takes from the first alone.
 */
#include "storage/records/ind_record.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "storage/file/streams.h"
#include "storage/file/test_hook.h"
#include "storage/pages/page_cache.h"

namespace {

constexpr RecordNo per_page = PageSize / IndRecordSize;

void PutOnFreeList(FamilyFile& file, RecordNo n) {
    if (TestHook_Check(TestBadFreeLink)) Db_RaiseBadRecord(file);
    std::uint8_t* record = Ind_GetForWrite(file, n);
    Store32(record + IndNextFreeOffset, file.header.Get32(HdrIndFreeList));
    // Replaces all flags, so nothing of the former individual's remains in them.
    Store16(record + IndFlagsOffset, IndDeletedFlag);
    file.header.Set32(HdrIndFreeList, n);
}

// Adds pages of cleared records until the table has `size` records or more.
void Grow(FamilyFile& file, RecordNo size) {
    if (size > IndMaxRecords) Error(ErrorTooManyPeople);
    for (RecordNo old = Ind_GetTableSize(file); old < size; old += per_page) {
        Cache_NewPage(file, StreamInd, old / per_page);
        // Raised page by page, after the page is there, so the size never covers a page that
        // couldn't be added.
        file.header.Set32(HdrIndTableSize, old + per_page);
    }
}

}  // namespace

const std::uint8_t* Ind_Get(const FamilyFile& file, RecordNo n) {
    if (n == 0 || n >= Ind_GetTableSize(file)) Db_RaiseBadRecord(file);
    return Cache_PageForRead(file, StreamInd, n / per_page) + n % per_page * IndRecordSize;
}

std::uint8_t* Ind_GetForWrite(FamilyFile& file, RecordNo n) {
    if (n == 0 || n >= Ind_GetTableSize(file)) Db_RaiseBadRecord(file);
    return Cache_PageForWrite(file, StreamInd, n / per_page) + n % per_page * IndRecordSize;
}

bool Ind_IsInUse(const FamilyFile& file, RecordNo n) {
    // The range is tested first because Ind_Get raises an error for a number outside it.
    return n != 0 && n < Ind_GetTableSize(file) &&
           !(Load16(Ind_Get(file, n) + IndFlagsOffset) & IndDeletedFlag);
}

RecordNo Ind_TakeRecord(FamilyFile& file) {
    if (TestHook_Check(TestTableFull)) Error(ErrorTooManyPeople);
    RecordNo n = file.header.Get32(HdrIndFreeList);
    // A damaged list may lead to someone's record: it ends there.
    if (n == 0 || n >= Ind_GetTableSize(file) || Ind_IsInUse(file, n)) {
        const RecordNo first = Ind_GetTableSize(file);
        Grow(file, first + 1);
        file.header.Set32(HdrIndFreeList, 0);
        // Goes downwards so that the lowest number ends on top and is taken first. With 8 records
        // to a page and a table of 16, 23 to 16 are put on the list and 16 is taken. Record 0 is
        // left out, as 0 means none.
        for (RecordNo i = Ind_GetTableSize(file); i-- > std::max<RecordNo>(first, 1);) PutOnFreeList(file, i);
        n = file.header.Get32(HdrIndFreeList);
    }
    std::uint8_t* record = Ind_GetForWrite(file, n);
    // The link must be read before the record is cleared, which also removes the deleted flag.
    file.header.Set32(HdrIndFreeList, Load32(record + IndNextFreeOffset));
    file.header.Set32(HdrIndCount, Ind_GetCount(file) + 1);
    std::fill_n(record, IndRecordSize, std::uint8_t{0});
    return n;
}

RecordNo Ind_TakeBlock(FamilyFile& file, RecordNo count) {
    if (count == 0) return 0;
    if (count > IndMaxRecords || TestHook_Check(TestTableFull)) Error(ErrorTooManyPeople);
    // The block always comes from new pages, since free records needn't lie in a row.
    const RecordNo first = std::max<RecordNo>(Ind_GetTableSize(file), 1);
    Grow(file, first + count);
    // What is left of the last page becomes free: with 8 to a page, a table of 16 and a count of
    // 3, the block is 16 to 18 and 19 to 23 go on the list.
    for (RecordNo i = Ind_GetTableSize(file); i-- > first + count;) PutOnFreeList(file, i);
    file.header.Set32(HdrIndCount, Ind_GetCount(file) + count);
    return first;
}

void Ind_ReleaseRecord(FamilyFile& file, RecordNo n) {
    std::uint8_t* record = Ind_GetForWrite(file, n);
    // A second release would lower the count again and link the record into the list twice.
    if (Load16(record + IndFlagsOffset) & IndDeletedFlag) return;
    Store32(record + IndNextFreeOffset, file.deleted_individuals);
    Store16(record + IndFlagsOffset, Load16(record + IndFlagsOffset) | IndDeletedFlag);
    file.deleted_individuals = n;
    file.header.Set32(HdrIndCount, Ind_GetCount(file) - 1);
}

std::vector<RecordNo> Ind_GetReleased(const FamilyFile& file) {
    std::vector<RecordNo> released;
    MarkSet seen;
    for (RecordNo n = file.deleted_individuals; n != 0; n = Load32(Ind_Get(file, n) + IndNextFreeOffset)) {
        // A damaged list may lead to someone's record, or round in a circle.
        if (n >= Ind_GetTableSize(file) || Ind_IsInUse(file, n) || seen.Has(n)) break;
        seen.Set(n, true);
        released.push_back(n);
    }
    return released;
}

void Ind_FreeReleased(FamilyFile& file) {
    // The whole list is collected first, because PutOnFreeList overwrites the link that leads to
    // the next record.
    for (const RecordNo n : Ind_GetReleased(file)) PutOnFreeList(file, n);
    file.deleted_individuals = 0;
}
