#pragma once
// Records of IND.DB as the storage sees them: 128 bytes each, numbered from 1, in use or free. What stands in
// a record is the model's.

#include "storage/family_file.h"

inline constexpr std::size_t IndRecordSize = 128;
inline constexpr RecordNo IndMaxRecords = 2000000;

inline constexpr int IndNextFreeOffset = 20;                  // of a free record: the next free one
inline constexpr int IndFlagsOffset = 76;                     // 16 bits
inline constexpr std::uint16_t IndDeletedFlag = 1 << 4;       // the record is free
inline constexpr std::uint16_t IndCommonGroupFlag = 1 << 13;  // member of the common group

// The record's bytes; how long the address holds good: page_cache.h. A number that doesn't exist raises
// ErrorBadRecord.
const std::uint8_t* Ind_Get(const FamilyFile& file, RecordNo n);
std::uint8_t* Ind_GetForWrite(FamilyFile& file, RecordNo n);

// Records 1 to size - 1 exist, in use or free.
inline RecordNo Ind_GetTableSize(const FamilyFile& file) { return file.header.Get32(HdrIndTableSize); }
inline RecordNo Ind_GetCount(const FamilyFile& file) { return file.header.Get32(HdrIndCount); }

// An individual that exists: neither free nor beyond the table.
bool Ind_IsInUse(const FamilyFile& file, RecordNo n);

// A record for a new individual, cleared. The table grows when none is free; a full one raises
// ErrorTooManyPeople.
RecordNo Ind_TakeRecord(FamilyFile& file);
// `count` new records in a row, cleared -> the first; 0 for none.
RecordNo Ind_TakeBlock(FamilyFile& file, RecordNo count);
// The individual is deleted. Its record is used again only after the next commit, so that undo finds it
// whole.
void Ind_ReleaseRecord(FamilyFile& file, RecordNo n);
// The commit's part of it: the individuals deleted by the pending action, and their records' way to the free
// list.
std::vector<RecordNo> Ind_GetReleased(const FamilyFile& file);
void Ind_FreeReleased(FamilyFile& file);
