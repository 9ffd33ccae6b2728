// Making and freeing styles, and the slots of the permanent ones.
#include <set>

#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style_store.h"

RecordNo Style_Create(FamilyFile& file, RecordNo parent) {
    // The stored form names its own record, so that one must be there first.
    const RecordNo style = Chain_Write(file, 0, Bytes(1), StyleChainType, 0);
    StyleTable table;
    table.parent = parent;
    // Goes to the number just given out, over the one byte that held its place.
    Style_Save(file, style, table);
    return style;
}

// Deletes a picture that served the style alone; one that an individual or a marriage owns stays.
// A number that is 0, past the end or no attachment is passed over.
void Style_DeletePicture(FamilyFile& file, RecordNo attachment) {
    if (attachment == 0 || attachment >= Aux_GetCount(file) || !Attch_IsAttch(file, attachment)) return;
    if (!Attch_GetIndOwner(file, attachment) && !Attch_GetMrgOwner(file, attachment))
        Attch_Delete(file, attachment);
}

// The order matters: what the entries stand for goes first, while the style can still be read,
// then its chain. The loaded table is forgotten last, so that it can't answer for a later record
// with the same number.
void Style_Free(FamilyFile& file, RecordNo style) {
    const StyleTable* table = Style_Load(file, style);
    if (!table) return;
    std::set<GroupNo> groups;
    // Runs over a copy, so that nothing called in the loop can change the list under it.
    for (const StyleEntry& entry : std::vector(table->Entries())) {
        // Every copy of a style has pictures of its own.
        if (entry.key == Opt::PlacedPictures && entry.value)
            for (const PlacedPicture& picture : BoxDelta_LoadPictures(file, style))
                Style_DeletePicture(file, picture.attachment);
        if (Style_KindOf(entry.key) == StyleKind::Attachment) Style_DeletePicture(file, entry.value);
        Style_FreeValue(file, entry);
        // Several keys may name the same group; the set has it deleted once.
        if (Style_KindOf(entry.key) == StyleKind::Group && Group_IsList(entry.value))
            groups.insert(entry.value);
    }
    // In a read-only file copies share the groups of their source.
    if (!file.IsReadOnly())
        for (const GroupNo group : groups) Group_Delete(file, group);
    Chain_Free(file, style);
    Style_Forget(file, style);
}

// Slots are 4 bytes each, so slot 3 stands 12 bytes after the first. A number out of range gives
// 0, like an empty slot.
RecordNo Style_GetPermanent(const FamilyFile& file, int number) {
    return number >= 0 && number < PermanentStyleCount ? file.header.Get32(HdrPermanentStyles + 4 * number)
                                                       : 0;
}

void Style_SetPermanent(FamilyFile& file, int number, RecordNo style) {
    if (Style_GetPermanent(file, number) == style) return;
    file.header.Set32(HdrPermanentStyles + 4 * number, style);
    Cache_MarkChanged(file);
}

LentSlot Style_GetLentSlot(const FamilyFile& file) {
    // The parked style decides: while it is 0 no slot is lent, and the other two fields are not
    // looked at.
    const RecordNo parked = file.header.Get32(HdrRevertStyle);
    if (parked == 0) return {};
    return {file.header.Get16(HdrRevertNumber), parked, file.header.Get32(HdrParkedStyle)};
}

void Style_SetLentSlot(FamilyFile& file, const LentSlot& lent) {
    file.header.Set32(HdrRevertStyle, lent.parked);
    file.header.Set16(HdrRevertNumber, static_cast<std::uint16_t>(lent.number));
    file.header.Set32(HdrParkedStyle, lent.snapshot);
    Cache_MarkChanged(file);
}

// Puts the parked style back into its slot and frees the snapshot. The empty record written at the
// end marks the slot as no longer lent, so a second call does nothing.
void Style_ReturnLentSlot(FamilyFile& file) {
    const LentSlot lent = Style_GetLentSlot(file);
    if (lent.parked == 0) return;
    Style_Free(file, lent.snapshot);
    Style_SetPermanent(file, lent.number, lent.parked);
    Style_SetLentSlot(file, {});
}

// Number 0 stands for whichever slot is lent. With slot 5 lent, 0 and 5 restore it, while 3
// answers false and changes nothing. Unlike Style_ReturnLentSlot, this commits too.
bool Style_RestoreLentSlot(FamilyFile& file, int number) {
    const LentSlot lent = Style_GetLentSlot(file);
    if (lent.parked == 0 || (number != 0 && number != lent.number)) return false;
    Style_ReturnLentSlot(file);
    Cache_Commit(file);
    return true;
}
