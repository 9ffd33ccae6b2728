#pragma once
// What a merge does with the data of two individuals or two marriages. Their links: merge_records.h.

#include <span>
#include <string>

#include "exchange/merge/match/differences.h"

// Gives the survivor the `taken` fields, a reference number that it lacks, and all facts and citations that
// it doesn't have. A fact that differs becomes an alternate; one that is `taken` comes first.
void Merge_Fields(FamilyFile& file, RecordRef gone, RecordRef survivor, std::span<const FIELDCODE> taken);
bool Merge_CitationsFit(const FamilyFile& file, RecordRef gone, RecordRef survivor);

// The other's text follows the survivor's after an empty line; true then. `head` is what an append wrote
// before the notes that it brought: a note isn't new for that alone.
bool Merge_Notes(FamilyFile& file, RecordRef gone, RecordRef survivor, std::u16string_view head = {});

// Moves the pictures and objects that the survivor lacks. True when the scrapbooks weren't the same.
bool Merge_Scrapbooks(FamilyFile& file, RecordRef gone, RecordRef survivor);
int Merge_CountJoinedScrapbook(const FamilyFile& file, RecordRef gone, RecordRef survivor);
// Alike in all that is said about them, and in every byte that they show.
bool Merge_SameAttachment(const FamilyFile& file, RecordNo a, RecordNo b);
