#pragma once
// What an open family file has to do with its name-search report, without anybody looking at it: who has hits
// worth a star, who was deleted, copies and checks.

#include "namesearch/report/report_stream.h"

bool NsFile_HasReport(const FamilyFile& file);  // of a search that has at least begun, and not an old one
// Discards it and commits, also when it is damaged. The journal stays.
void NsReport_Reset(FamilyFile& file);

// The most urgent kind of the person's hits that have the stars which the settings ask for. Never raises: in
// a damaged report nobody has any.
enum NsHitClass { NsNoHits, NsDoneHits, NsOldHits, NsNewHits };
NsHitClass NsFile_IndHitLevel(const FamilyFile& file, RecordNo individual);
int NsFile_LeastStars();                        // that the settings ask for
void NsFile_FreeCache(const FamilyFile& file);  // of those answers

// Counts how often the hits may have got other positions while the file is open.
int NsFile_GetRevision(const FamilyFile& file);
// For NsFile::Save: the stream has these people now, and lists nobody as deleted.
void NsFile_NoteRewritten(const FamilyFile& file, std::span<const NsIndEntry> entries);

void NsFile_Check(struct CheckContext& context);  // report_check.cpp

void NsFile_Startup();
