/*
 * Reads and writes attachments as byte fields at fixed places in auxiliary records. Attachments
 * that show the same stored object are linked in a ring, each holding the number of the next; the
 * object is freed only when the last one showing it is deleted. Texts lie in a chain that each
 * attachment has for itself. Duplicating within a file shares the object and joins the ring, while
 * copying to another file starts a new ring and copies the object separately.
 */
#include "storage/objects/attachment.h"

#include <algorithm>
#include <array>

#include "storage/check/check_context.h"
#include "storage/file/streams.h"
#include "storage/objects/attachment_origin.h"
#include "storage/objects/object_store.h"
#include "storage/records/line.h"

namespace {

// Where the fields stand in the record.
enum {
    // The next attachment in the ring; one that is alone holds its own number.
    ring_at = 0,
    text_at = 4,
    date_at = 8,
    height_at = 12,
    width_at = 16,
    type_at = 20,
    // Six bytes, up to the object type at 28.
    object_at = 22,
    object_type_at = 28,
    flags_at = 30,
    contrast_at = 31,
    second_date_at = 32,
    // Two numbers of four bytes each.
    origin_at = 36
};

// The low four bits of the flags byte hold the kind of owner, the high four one flag each.
constexpr std::uint8_t kind_mask = 15;
// These values are stored in records, so their order must not change.
enum OwnerKind : std::uint8_t { OwnedByIndividual, OwnedByMarriage, OwnedByClipboard, OwnedByStyle };
enum : std::uint8_t {
    in_scrapbook = 1 << 4,
    not_in_show = 1 << 5,
    show_caption = 1 << 6,
    is_picture_caption = 1 << 7
};

// May be null. Attch_Delete calls it while the attachment is still whole.
void (*forget)(FamilyFile&, RecordNo) = nullptr;

// 0 for any other field: reading such a flag then gives false, and setting it changes nothing.
std::uint8_t FlagBit(FIELDCODE field) {
    switch (field) {
        case ATTCH_IN_SCRAPBOOK: return in_scrapbook;
        case ATTCH_NOT_IN_SHOW: return not_in_show;
        case ATTCH_SHOW_CAPTION: return show_caption;
        case ATTCH_IS_PICCAPT: return is_picture_caption;
        default: return 0;
    }
}

OwnerKind GetOwnerKind(const FamilyFile& file, RecordNo n) {
    return static_cast<OwnerKind>(Aux_Get(file, n)[flags_at] & kind_mask);
}

void SetOwner(FamilyFile& file, RecordNo n, OwnerKind kind, RecordNo owner) {
    std::uint8_t* record = Aux_GetForWrite(file, n);
    // Replaces the kind and keeps the flags: 80, scrapbook and caption, becomes 81 for a marriage.
    record[flags_at] = static_cast<std::uint8_t>((record[flags_at] & ~kind_mask) | kind);
    Aux_SetOwner(file, n, owner);
}

// `others` must be the ring as Attch_GetRing returns it, starting behind n. In the ring n, a, b
// the last one, b, is linked to a, and n to itself; a single other one is linked to itself.
void LeaveRing(FamilyFile& file, RecordNo n, const std::vector<RecordNo>& others) {
    if (!others.empty()) Attch_SetObjOther(file, others.back(), others.front());
    Attch_SetObjOther(file, n, n);
}

// n must be alone, as its old link is overwritten. It takes over the link of `other` before that
// is changed; the other way round n would point to itself.
void EnterRingAfter(FamilyFile& file, RecordNo n, RecordNo other) {
    Attch_SetObjOther(file, n, Attch_GetObjOther(file, other));
    Attch_SetObjOther(file, other, n);
}

}  // namespace

void Attch_SetForget(void (*function)(FamilyFile&, RecordNo)) { forget = function; }

// All others of the ring in their order, without n; empty when n is alone.
std::vector<RecordNo> Attch_GetRing(const FamilyFile& file, RecordNo n) {
    std::vector<RecordNo> ring;
    const RecordNo count = Aux_GetCount(file);
    for (RecordNo at = Attch_GetObjOther(file, n); at != n; at = Attch_GetObjOther(file, at)) {
        // A broken link ends the walk instead of leading outside the table. The limit on the size
        // also ends a loop that never comes back to n.
        if (at == 0 || at >= count || !Attch_IsAttch(file, at) || ring.size() >= count) break;
        if (!ring.empty() && at == ring.front()) break;
        ring.push_back(at);
    }
    return ring;
}

RecordNo Attch_Create(FamilyFile& file, RecordNo owner_hint) {
    const RecordNo n = Aux_Alloc(file, AUX_ATTCH, owner_hint);
    std::uint8_t* record = Aux_GetForWrite(file, n);
    // A ring of one: the walk through it ends at once.
    Store32(record + ring_at, n);
    Store32(record + date_at, Date1stHalfEmpty);
    Store32(record + second_date_at, Date2ndHalfEmpty);
    record[flags_at] = in_scrapbook | show_caption;
    // The hint is for Aux_Alloc alone. The new record has no owner until the caller sets one.
    Aux_SetOwner(file, n, 0);
    return n;
}

void Attch_Delete(FamilyFile& file, RecordNo n) {
    if (!n) return;
    // Has to come first, while record, texts and ring can still be read.
    if (forget) forget(file, n);
    const FILEID object = Attch_GetObj(file, n);
    const std::vector<RecordNo> others = Attch_GetRing(file, n);
    // Being in the ring isn't enough: the object stays only if another member really has the same
    // one.
    const bool shown_elsewhere = std::any_of(others.begin(), others.end(),
                                             [&](RecordNo at) { return Attch_GetObj(file, at) == object; });
    // Before the record is freed, or its neighbour would go on pointing to it.
    LeaveRing(file, n, others);
    Chain_Free(file, Attch_GetTextChain(file, n));
    if (!shown_elsewhere) ObjStore_FreeFileId(file, object);
    Aux_Free(file, n);
}

RecordNo Attch_Duplicate(FamilyFile& file, RecordNo n, RecordNo owner_hint) {
    const RecordNo copy = Attch_Create(file, owner_hint);
    const RecordNo texts = Chain_CopyToFile(file, Attch_GetTextChain(file, n), file, copy);
    std::array<std::uint8_t, AuxBodySize> body;
    std::copy_n(Aux_Get(file, n), AuxBodySize, body.begin());
    // A chain of its own; with a shared one, deleting either attachment would free the texts of
    // both.
    Store32(&body[text_at], texts);
    // The copied body holds the link of the original, so the copy must be made a ring of one
    // before it enters.
    Store32(&body[ring_at], copy);
    body[flags_at] &= static_cast<std::uint8_t>(~not_in_show);
    std::copy(body.begin(), body.end(), Aux_GetForWrite(file, copy));
    EnterRingAfter(file, copy, n);
    return copy;
}

// `to` must already be an attachment in the target. Its body is overwritten, the kind of owner
// included.
void Attch_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to) {
    std::array<std::uint8_t, AuxBodySize> body;
    std::copy_n(Aux_Get(source, n), AuxBodySize, body.begin());
    Store32(&body[text_at], Chain_CopyToFile(source, Load32(&body[text_at]), target, to));
    Store32(&body[ring_at], to);
    // An object's number means nothing in another file; Attch_CopyObject sets the new one.
    StoreFileId(&body[object_at], 0);
    std::copy(body.begin(), body.end(), Aux_GetForWrite(target, to));
    Attch_SetOrigin(target, to, {});  // the numbers are those of the source
}

void Attch_CopyObject(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to) {
    const FILEID object = Attch_GetObj(source, n);
    if (!object) return;
    const auto copy_shown = ObjStore_GetHooks().copy_shown;
    // When the target takes only what is shown, the hook may do the copying itself. If it reports
    // success, neither the object is copied nor the `copied` hook called.
    if (ObjStore_TakesOnlyWhatIsShown(target) && copy_shown && copy_shown(source, n, target, to)) return;
    const bool is_storage = Attch_GetType(source, n) != AttchNote;
    Attch_SetObj(target, to, ObjStore_CopyObject(source, object, target, is_storage));
    if (ObjStore_GetHooks().copied) ObjStore_GetHooks().copied(target, to);
}

RecordNo Attch_CreateInFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo owner_hint) {
    const RecordNo copy = Attch_Create(target, owner_hint);
    Attch_CopyToFile(source, n, target, copy);
    Attch_CopyObject(source, n, target, copy);
    return copy;
}

AttchOrigin Attch_GetOrigin(const FamilyFile& file, RecordNo n) {
    const std::uint8_t* record = Aux_Get(file, n);
    return {Load32(record + origin_at), Load32(record + origin_at + 4)};
}
void Attch_SetOrigin(FamilyFile& file, RecordNo n, const AttchOrigin& origin) {
    std::uint8_t* record = Aux_GetForWrite(file, n);
    Store32(record + origin_at, origin[0]);
    Store32(record + origin_at + 4, origin[1]);
}

void Attch_JoinObjectRing(FamilyFile& file, RecordNo n, RecordNo other) {
    if (n == other) return;
    // Fetched before the rings change. With `other` 0, n ends up alone and without an object.
    const FILEID object = other ? Attch_GetObj(file, other) : 0;
    // The object that n had is not freed here, even if n was the last to show it.
    LeaveRing(file, n, Attch_GetRing(file, n));
    Attch_SetObj(file, n, object);
    if (object) EnterRingAfter(file, n, other);
}

void Attch_DeleteList(FamilyFile& file, RecordNo list, RecordNo individual, RecordNo marriage) {
    const Bytes entries = Chain_Read(file, list);
    // Counts from 1 and runs backwards. In a list of 40 bytes the entries 10 and 1 are deleted,
    // while 2 to 9 are passed over.
    for (std::size_t position = entries.size() / 4; position > 0; --position) {
        const RecordNo n = Load32(&entries[4 * (position - 1)]);
        if (!n || (position >= 2 && position <= 9)) continue;
        // One of the two owners is always 0, because an attachment has a single kind. So the
        // caller passes 0 for the one that doesn't apply.
        if (!Attch_IsAttch(file, n) || Attch_GetIndOwner(file, n) != individual ||
            Attch_GetMrgOwner(file, n) != marriage) {
            Db_RaiseBadRecord(file);
        }
        Attch_Delete(file, n);
    }
}

RecordNo Attch_GetClipboard(const FamilyFile& file) { return file.header.Get32(HdrClipboardAttch); }
void Attch_SetClipboard(FamilyFile& file, RecordNo n) {
    // The former clipboard attachment is noted as pending before its place is overwritten; in the
    // other order n itself would be noted.
    file.header.Set32(HdrPendingAttch, Attch_GetClipboard(file));
    file.header.Set32(HdrClipboardAttch, n);
}

bool Attch_IsAttch(const FamilyFile& file, RecordNo n) { return Aux_GetType(file, n) == AUX_ATTCH; }
RecordNo Attch_GetObjOther(const FamilyFile& file, RecordNo n) { return Load32(Aux_Get(file, n) + ring_at); }
int Attch_GetType(const FamilyFile& file, RecordNo n) { return Load16(Aux_Get(file, n) + type_at); }
int Attch_GetObjType(const FamilyFile& file, RecordNo n) { return Load16(Aux_Get(file, n) + object_type_at); }
FILEID Attch_GetObj(const FamilyFile& file, RecordNo n) { return LoadFileId(Aux_Get(file, n) + object_at); }
RecordNo Attch_GetTextChain(const FamilyFile& file, RecordNo n) { return Load32(Aux_Get(file, n) + text_at); }

DateValue Attch_GetDate(const FamilyFile& file, RecordNo n) {
    const std::uint8_t* record = Aux_Get(file, n);
    DateValue date{Load32(record + date_at), Date2ndHalfEmpty};
    // Only a range uses the second half. Otherwise it reads as empty, whatever is stored, so that
    // comparing with DateEmpty works.
    if (DateGetQualifier(date) == DateRange) date.second = Load32(record + second_date_at);
    return date;
}

int Attch_GetOwnerKind(const FamilyFile& file, RecordNo n) { return GetOwnerKind(file, n); }
// 0 when the owner is of another kind, so that a marriage's number can't pass for an individual's.
RecordNo Attch_GetIndOwner(const FamilyFile& file, RecordNo n) {
    return GetOwnerKind(file, n) == OwnedByIndividual ? Aux_GetOwner(file, n) : 0;
}
RecordNo Attch_GetMrgOwner(const FamilyFile& file, RecordNo n) {
    return GetOwnerKind(file, n) == OwnedByMarriage ? Aux_GetOwner(file, n) : 0;
}

std::u16string Attch_GetText(const FamilyFile& file, RecordNo n, FIELDCODE field) {
    return Line_ReadPart(file, Attch_GetTextChain(file, n), field);
}

std::uint32_t Attch_GetNumber(const FamilyFile& file, RecordNo n, FIELDCODE field) {
    const std::uint8_t* record = Aux_Get(file, n);
    switch (field) {
        case ATTCH_HEIGHT: return Load32(record + height_at);
        case ATTCH_WIDTH: return Load32(record + width_at);
        case ATTCH_CONTRAST: return record[contrast_at];
        default: return 0;
    }
}

bool Attch_GetFlag(const FamilyFile& file, RecordNo n, FIELDCODE field) {
    if (field == ATTCH_CLIPBOARD_OWNER) return GetOwnerKind(file, n) == OwnedByClipboard;
    if (field == ATTCH_STYLE_OWNER) return GetOwnerKind(file, n) == OwnedByStyle;
    return Aux_Get(file, n)[flags_at] & FlagBit(field);
}

// Any text chain counts here, whichever field it holds; Attch_HasMoreAbout looks at category and
// description alone.
bool Attch_HasCaptionText(const FamilyFile& file, RecordNo n) {
    return Attch_GetDate(file, n) != DateEmpty || Attch_GetTextChain(file, n) != 0;
}

bool Attch_HasMoreAbout(const FamilyFile& file, RecordNo n) {
    return Attch_GetDate(file, n) != DateEmpty || !Attch_GetText(file, n, ATTCH_CATEGORY).empty() ||
           !Attch_GetText(file, n, ATTCH_DESCRIPTION).empty();
}

void Attch_SetObjOther(FamilyFile& file, RecordNo n, RecordNo next) {
    Store32(Aux_GetForWrite(file, n) + ring_at, next);
}
void Attch_SetType(FamilyFile& file, RecordNo n, int type) {
    Store16(Aux_GetForWrite(file, n) + type_at, static_cast<std::uint8_t>(type));
}
void Attch_SetObjType(FamilyFile& file, RecordNo n, int type) {
    Store16(Aux_GetForWrite(file, n) + object_type_at, static_cast<std::uint16_t>(type));
}
void Attch_SetObj(FamilyFile& file, RecordNo n, FILEID id) {
    StoreFileId(Aux_GetForWrite(file, n) + object_at, id);
}
void Attch_SetDate(FamilyFile& file, RecordNo n, DateValue date) {
    std::uint8_t* record = Aux_GetForWrite(file, n);
    Store32(record + date_at, date.first);
    Store32(record + second_date_at, date.second);
}
// Replaces whatever owner there was, of any kind: a record has room for one.
void Attch_SetIndOwner(FamilyFile& file, RecordNo n, RecordNo individual) {
    SetOwner(file, n, OwnedByIndividual, individual);
}
void Attch_SetMrgOwner(FamilyFile& file, RecordNo n, RecordNo marriage) {
    SetOwner(file, n, OwnedByMarriage, marriage);
}

void Attch_SetText(FamilyFile& file, RecordNo n, FIELDCODE field, std::u16string_view text) {
    const RecordNo texts = Line_WritePart(file, n, Attch_GetTextChain(file, n), field, text);
    // Writing may give the chain another first record, so the returned number is stored each time.
    Store32(Aux_GetForWrite(file, n) + text_at, texts);
}

// Drops the reference only; the chain itself is not freed.
void Attch_ForgetTexts(FamilyFile& file, RecordNo n) { Store32(Aux_GetForWrite(file, n) + text_at, 0); }

void Attch_SetNumber(FamilyFile& file, RecordNo n, FIELDCODE field, std::uint32_t value) {
    std::uint8_t* record = Aux_GetForWrite(file, n);
    switch (field) {
        case ATTCH_HEIGHT: return Store32(record + height_at, value);
        case ATTCH_WIDTH: return Store32(record + width_at, value);
        case ATTCH_CONTRAST: record[contrast_at] = static_cast<std::uint8_t>(value);
    }
}

void Attch_SetFlag(FamilyFile& file, RecordNo n, FIELDCODE field, bool on) {
    if (field == ATTCH_CLIPBOARD_OWNER || field == ATTCH_STYLE_OWNER) {
        // Clipboard and style have no owner number, hence 0. Switching off does nothing: the kind
        // changes only when another owner is set.
        if (on) SetOwner(file, n, field == ATTCH_CLIPBOARD_OWNER ? OwnedByClipboard : OwnedByStyle, 0);
        return;
    }
    std::uint8_t& flags = Aux_GetForWrite(file, n)[flags_at];
    // Switching the caption off turns 80 into 16; the kind of owner in the low bits isn't touched.
    flags = static_cast<std::uint8_t>(on ? flags | FlagBit(field) : flags & ~FlagBit(field));
}
