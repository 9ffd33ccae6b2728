#pragma once
// The attachments of an individual or a marriage. Position 1 is the note, 2 to 9 are preferred pictures, and
// from 10 on stands the scrapbook, where the preferred ones stand as well. Positions count from 1; 0 reads
// the last and appends.

#include <vector>

#include "model/people/record_ref.h"
#include "storage/objects/attachment.h"

inline constexpr int AttchNotePosition = 1;
inline constexpr int AttchFixedPositions = 9;

int Rec_GetAttchCount(const FamilyFile& file, RecordRef record);
RecordNo Rec_GetAttch(const FamilyFile& file, RecordRef record, int position);
std::vector<RecordNo> Rec_GetAttchs(const FamilyFile& file, RecordRef record);  // all of them
// Fills a gap before the position with empty places. 0 empties the place.
void Rec_SetAttch(FamilyFile& file, RecordRef record, int position, RecordNo attachment);
void Rec_SetAttchs(FamilyFile& file, RecordRef record, const std::vector<RecordNo>& list);  // all of them
// Forgets what stands beyond `count`; a preferred picture leaves its place when it leaves the scrapbook.
void Rec_TruncateAttchs(FamilyFile& file, RecordRef record, int count);
bool Rec_HasNote(const FamilyFile& file, RecordRef record);
int Rec_GetScrapbookCount(const FamilyFile& file, RecordRef record);

// Deletes an attachment and takes it out of its owner's list.
void Rec_DetachAttch(FamilyFile& file, RecordNo attachment);
