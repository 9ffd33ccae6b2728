/*
 * Keeps the attachments of a person or marriage as a list of record numbers, four bytes each, in a
 * chain that the owner's record points to. The first AttchFixedPositions places have a set meaning
 * and are emptied with 0, while those behind them form the scrapbook and close up when one is
 * removed. Changes read the whole list, edit it and write it back through Rec_SetAttchs.
 */
#include "model/people/attachment_list.h"

#include <algorithm>
#include <vector>

#include "model/people/side_record.h"
#include "storage/records/chain.h"

namespace {

FieldPlace ListOf(RecordRef record) { return {FIELDCODE_NONE, record.marriage ? MrgAttchs : IndAttchs}; }

std::vector<RecordNo> Read(const FamilyFile& file, RecordRef record) {
    const Bytes entries = Chain_Read(file, Side_GetWord(file, record, ListOf(record)));
    // Bytes at the end that don't make up a whole entry are ignored.
    std::vector<RecordNo> list(entries.size() / 4);
    for (std::size_t i = 0; i < list.size(); ++i) list[i] = Load32(&entries[4 * i]);
    return list;
}

// Empties the fixed places that hold the attachment.
void Forget(std::vector<RecordNo>& list, RecordNo attachment) {
    // The list may be shorter than the fixed places. Writing 0 instead of erasing keeps the others
    // at their positions.
    const auto end = list.begin() + std::min<std::ptrdiff_t>(std::ssize(list), AttchFixedPositions);
    std::replace(list.begin(), end, attachment, RecordNo{0});
}

}  // namespace

std::vector<RecordNo> Rec_GetAttchs(const FamilyFile& file, RecordRef record) { return Read(file, record); }

void Rec_SetAttchs(FamilyFile& file, RecordRef record, const std::vector<RecordNo>& list) {
    Bytes entries(4 * list.size());
    for (std::size_t i = 0; i < list.size(); ++i) Store32(&entries[4 * i], list[i]);
    const RecordNo old = Side_GetWord(file, record, ListOf(record));
    // The record has to take the number that Chain_Write returns, as that is where the list is
    // found from now on.
    Side_SetWord(file, record, ListOf(record),
                 Chain_Write(file, old, entries, record.marriage ? MRG_ATTCHS : IND_ATTCHS, record.number));
}

int Rec_GetAttchCount(const FamilyFile& file, RecordRef record) {
    return static_cast<int>(Chain_GetLength(file, Side_GetWord(file, record, ListOf(record))) / 4);
}

RecordNo Rec_GetAttch(const FamilyFile& file, RecordRef record, int position) {
    // Positions count from 1, and 0 asks for the last one. In an empty list that stays 0, and the
    // result is 0.
    if (position == 0) position = Rec_GetAttchCount(file, record);
    const RecordNo list = Side_GetWord(file, record, ListOf(record));
    std::uint8_t entry[4];
    return position > 0 && Chain_ReadAt(file, list, std::size_t{4} * (position - 1), entry) ? Load32(entry)
                                                                                            : 0;
}

void Rec_SetAttch(FamilyFile& file, RecordRef record, int position, RecordNo attachment) {
    std::vector<RecordNo> list = Read(file, record);
    // 0 or less appends. A position past the end fills the gap with zeros: setting 5 in a list of
    // two leaves 3 and 4 empty.
    if (position <= 0) position = static_cast<int>(list.size()) + 1;
    if (position > static_cast<int>(list.size())) list.resize(position);
    list[position - 1] = attachment;
    Rec_SetAttchs(file, record, list);
}

void Rec_TruncateAttchs(FamilyFile& file, RecordRef record, int count) {
    std::vector<RecordNo> list = Read(file, record);
    while (static_cast<int>(list.size()) > count) {
        const RecordNo last = list.back();
        // An attachment cut from the scrapbook may also stand in a fixed place, which is emptied
        // with it. `count` must be 0 or more, because back() needs an entry.
        if (last && static_cast<int>(list.size()) > AttchFixedPositions) Forget(list, last);
        list.pop_back();
    }
    Rec_SetAttchs(file, record, list);
}

bool Rec_HasNote(const FamilyFile& file, RecordRef record) {
    return Rec_GetAttch(file, record, AttchNotePosition) != 0;
}

int Rec_GetScrapbookCount(const FamilyFile& file, RecordRef record) {
    return std::max(0, Rec_GetAttchCount(file, record) - AttchFixedPositions);
}

void Rec_DetachAttch(FamilyFile& file, RecordNo attachment) {
    // The owners are asked for before the deletion, while the attachment still tells whose it is.
    const RecordNo individual = Attch_GetIndOwner(file, attachment),
                   marriage = Attch_GetMrgOwner(file, attachment);
    Attch_Delete(file, attachment);
    if (!individual && !marriage) return;
    const RecordRef owner = individual ? IndRef(individual) : MrgRef(marriage);
    std::vector<RecordNo> list = Read(file, owner);
    Forget(list, attachment);
    if (list.size() > AttchFixedPositions) {
        // Only the part behind the fixed places is searched, so that erasing doesn't shift those.
        const auto found = std::find(list.begin() + AttchFixedPositions, list.end(), attachment);
        if (found != list.end()) list.erase(found);
    }
    Rec_SetAttchs(file, owner, list);
}
