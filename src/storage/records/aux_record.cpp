/*
 * Hands out, frees and reaches the fixed-size records of the AUX stream through the page cache. A
 * new record goes to the page of the last one, to a recently used page of its owner, to a page
 * from a linked list of those with room, or to a page added to the table, in this order. The head
 * of that list, the table size and the number in use stand in the file header and have to change
 * together with the records. A freed record keeps its number and waits, marked AUX_DELETED, to be
 * used again.
 */
#include "storage/records/aux_record.h"

#include <algorithm>
#include <array>

#include "platform/base/dates/date.h"
#include "platform/base/errors/error.h"
#include "storage/file/streams.h"
#include "storage/pages/page_cache.h"

namespace {

constexpr RecordNo records_per_page = PageSize / AuxRecordSize;
constexpr int type_offset = 59, owner_offset = 60;

// A page with this many free records is worth listing: whoever takes the page has room to grow in it.
constexpr int roomy = 16;

// Free records: bytes 0-1 hold 1 in the one that lists its page, and then the owner bytes name the next
// listed one. That record isn't handed out.
bool IsListed(const std::uint8_t* record) {
    return record[type_offset] == AUX_DELETED && Load16(record) == 1;
}

// Scan compares this besides the owner number, so that a marriage and another owner with the same
// number aren't taken for one. The type of an attachment doesn't tell, so the low four bits of its
// byte 30 do.
bool BelongsToMarriage(const std::uint8_t* record) {
    const FIELDCODE type = record[type_offset];
    if (type == AUX_ATTCH) return (record[30] & 15) == 1;
    return (type >= MRG_HUSBAND && type <= MRG_GROUP_N) || type == MRG_GROUP_O;
}

struct Placement {
    RecordNo last = 0;  // allocated last
};

struct PageScan {
    int free = 0;
    bool has_owner = false;
    bool listed = false;
    RecordNo first = 0, second = 0;  // lowest free records that don't list the page; 0 for none
};

// Looks at all records of one page. With owner 0, has_owner stays false.
PageScan Scan(const FamilyFile& file, std::uint32_t page, RecordNo owner = 0, bool marriage = false) {
    PageScan scan;
    const std::uint8_t* record = Cache_PageForRead(file, StreamAux, page);
    for (RecordNo n = page * records_per_page, end = n + records_per_page; n < end;
         ++n, record += AuxRecordSize) {
        // Number 0 means "none", so the first place of page 0 is neither counted nor handed out.
        if (n == 0) continue;
        if (record[type_offset] != AUX_DELETED) {
            if (owner && Load32(record + owner_offset) == owner && BelongsToMarriage(record) == marriage) {
                scan.has_owner = true;
            }
            continue;
        }
        ++scan.free;
        // The listing record counts as free but never becomes `first` or `second`: handing it out
        // would overwrite the link to the next listed page.
        if (IsListed(record)) {
            scan.listed = true;
        } else if (!scan.first) {
            scan.first = n;
        } else if (!scan.second) {
            scan.second = n;
        }
    }
    return scan;
}

// Puts the page at the head of the list. The record must be free and its page not listed yet,
// because its owner bytes are overwritten with the link.
void List(FamilyFile& file, RecordNo n) {
    std::uint8_t* record = Aux_GetForWrite(file, n);
    Store16(record, 1);
    Store32(record + owner_offset, file.header.Get32(HdrAuxFreePages));
    file.header.Set32(HdrAuxFreePages, n);
}

// A free record on a listed page, 0 when no page is listed any more.
RecordNo TakeFromList(FamilyFile& file) {
    while (const RecordNo listed = file.header.Get32(HdrAuxFreePages)) {
        if (listed >= Aux_GetCount(file) || !IsListed(Aux_Get(file, listed))) {
            file.header.Set32(HdrAuxFreePages, 0);  // a damaged list ends here
            return 0;
        }
        // Pages that have filled up leave the list only here, when their turn comes. With 15 free
        // records the page is dropped and its listing record becomes an ordinary free one; the
        // next Aux_Free there makes 16 and lists it again.
        const PageScan page = Scan(file, listed / records_per_page);
        if (page.free >= roomy && page.first) return page.first;
        std::uint8_t* record = Aux_GetForWrite(file, listed);
        file.header.Set32(HdrAuxFreePages, Load32(record + owner_offset));
        Store16(record, 0);
    }
    return 0;
}

RecordNo GrowTable(FamilyFile& file) {
    const RecordNo count = Aux_GetCount(file);
    // Checked before anything changes, so a full table stays as it was.
    if (count + records_per_page > AuxMaxRecords) Error(ErrorTableFull);
    std::uint8_t* page = Cache_NewPage(file, StreamAux, count / records_per_page);
    for (RecordNo i = 0; i < records_per_page; ++i) page[i * AuxRecordSize + type_offset] = AUX_DELETED;
    // The table size must grow before List, since Aux_GetForWrite refuses numbers at or above it.
    // The last record lists the page and the first is handed out, or record 1 in an empty table.
    file.header.Set32(HdrAuxTableSize, count + records_per_page);
    List(file, count + records_per_page - 1);
    return std::max<RecordNo>(count, 1);
}

// A new record goes near the others of its owner, so that one page holds most of what a person needs: to the
// page of the last new record, else to one where the owner's records were just in use.
RecordNo FindFree(FamilyFile& file, RecordNo last, RecordNo owner, bool marriage) {
    if (last && last < Aux_GetCount(file)) {
        const PageScan page = Scan(file, last / records_per_page, owner, marriage);
        // A page that is nearly full is left to the owners who already have records there.
        if (page.first && (page.has_owner || page.free >= roomy)) return page.first;
    }
    for (const std::uint32_t recent : Cache_RecentAuxPages(file)) {
        // The page may lie behind the end of the table, and without an owner there is nothing to
        // be near to.
        if (!owner || recent >= Aux_GetCount(file) / records_per_page) continue;
        const PageScan page = Scan(file, recent, owner, marriage);
        if (!page.has_owner) continue;
        if (page.first) return page.first;
        // Only the first recent page with records of this owner is tried; when it is full, the
        // list comes next.
        break;
    }
    if (const RecordNo n = TakeFromList(file)) return n;
    return GrowTable(file);
}

void CheckNumber(const FamilyFile& file, RecordNo n) {
    if (n == 0 || n >= Aux_GetCount(file)) Db_RaiseBadRecord(file);
}

}  // namespace

std::array<std::uint8_t, AuxBodySize> Aux_EmptyBody(FIELDCODE type) {
    struct Dates {
        FIELDCODE type;
        int count;
        std::uint32_t empty;
    };
    constexpr Dates groups[] = {{IND_GROUP_A, 7, Date1stHalfEmpty},
                                {IND_GROUP_B, 6, Date1stHalfEmpty},
                                {IND_GROUP_I, 13, Date2ndHalfEmpty},
                                {IND_GROUP_J, 2, Date2ndHalfEmpty}};
    std::array<std::uint8_t, AuxBodySize> body{};
    for (const Dates& group : groups) {
        if (group.type != type) continue;
        // The dates fill the body from its start, four bytes each: the 7 of IND_GROUP_A take bytes
        // 0-27, the 13 of IND_GROUP_I bytes 0-51.
        for (int i = 0; i < group.count; ++i) Store32(&body[4 * i], group.empty);
    }
    return body;
}

const std::uint8_t* Aux_Get(const FamilyFile& file, RecordNo n) {
    CheckNumber(file, n);
    return Cache_PageForRead(file, StreamAux, n / records_per_page) + n % records_per_page * AuxRecordSize;
}

std::uint8_t* Aux_GetForWrite(FamilyFile& file, RecordNo n) {
    CheckNumber(file, n);
    return Cache_PageForWrite(file, StreamAux, n / records_per_page) + n % records_per_page * AuxRecordSize;
}

// The record is built apart first, because the search for a place needs its type, and is then
// copied as a whole, so nothing of a freed record's old content remains.
RecordNo Aux_Alloc(FamilyFile& file, FIELDCODE type, RecordNo owner) {
    Placement& placement = File_State<Placement>(file);
    std::uint8_t fresh[AuxRecordSize] = {};
    const auto body = Aux_EmptyBody(type);
    std::copy(body.begin(), body.end(), fresh);
    fresh[type_offset] = Aux_StoredType(type);
    Store32(fresh + owner_offset, owner);
    const RecordNo n = FindFree(file, placement.last, owner, BelongsToMarriage(fresh));
    std::copy_n(fresh, AuxRecordSize, Aux_GetForWrite(file, n));
    file.header.Set32(HdrAuxCount, Aux_GetInUse(file) + 1);
    placement.last = n;
    return n;
}

void Aux_Free(FamilyFile& file, RecordNo n) {
    if (n == 0 || Aux_IsFree(file, n)) return;
    std::uint8_t* record = Aux_GetForWrite(file, n);
    record[type_offset] = AUX_DELETED;
    // Old data that happens to begin with 1 would otherwise make this free record look like one
    // that lists its page.
    Store16(record, 0);
    file.header.Set32(HdrAuxCount, Aux_GetInUse(file) - 1);
    const PageScan page = Scan(file, n / records_per_page);
    // With 16 free records and none listing, `second` is never 0. Taking it leaves the lower
    // `first` to be handed out.
    if (page.free >= roomy && !page.listed) List(file, page.second);
}

FIELDCODE Aux_GetType(const FamilyFile& file, RecordNo n) { return Aux_Get(file, n)[type_offset]; }
void Aux_SetType(FamilyFile& file, RecordNo n, FIELDCODE type) {
    Aux_GetForWrite(file, n)[type_offset] = Aux_StoredType(type);
}
RecordNo Aux_GetOwner(const FamilyFile& file, RecordNo n) { return Load32(Aux_Get(file, n) + owner_offset); }
void Aux_SetOwner(FamilyFile& file, RecordNo n, RecordNo owner) {
    Store32(Aux_GetForWrite(file, n) + owner_offset, owner);
}
bool Aux_IsFree(const FamilyFile& file, RecordNo n) { return n != 0 && Aux_GetType(file, n) == AUX_DELETED; }
