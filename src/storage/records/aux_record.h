#pragma once
// Records of AUX.DB: 64 bytes each, numbered from 1. Marriages, attachments, sources, fact labels and all
// data of varying length (chain.h) are made of them.
//
// Bytes 0-58 belong to whoever made the record; byte 59 holds its type, a field code, and bytes 60-63 the
// number of the record that owns it.

#include <array>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

inline constexpr std::size_t AuxRecordSize = 64;
inline constexpr std::size_t AuxBodySize = 59;
inline constexpr RecordNo AuxMaxRecords = 4000000;

// The record's bytes; how long the address holds good: page_cache.h. A number that doesn't exist raises
// ErrorBadRecord.
const std::uint8_t* Aux_Get(const FamilyFile& file, RecordNo n);
std::uint8_t* Aux_GetForWrite(FamilyFile& file, RecordNo n);

// What a new record of the type holds: nothing, written as zeros but for the empty dates of groups of dates.
std::array<std::uint8_t, AuxBodySize> Aux_EmptyBody(FIELDCODE type);
// A new record, empty, placed near its owner's others. A full table raises ErrorTableFull.
RecordNo Aux_Alloc(FamilyFile& file, FIELDCODE type, RecordNo owner);
void Aux_Free(FamilyFile& file, RecordNo n);  // 0 and a free record are left alone

// The type byte for a field code: all custom facts share FACTREF_OTHER.
inline std::uint8_t Aux_StoredType(FIELDCODE type) {
    return static_cast<std::uint8_t>(type > FIELDCODE_LAST ? FACTREF_OTHER : type);
}
FIELDCODE Aux_GetType(const FamilyFile& file, RecordNo n);
void Aux_SetType(FamilyFile& file, RecordNo n, FIELDCODE type);  // a custom fact's code becomes FACTREF_OTHER
RecordNo Aux_GetOwner(const FamilyFile& file, RecordNo n);
void Aux_SetOwner(FamilyFile& file, RecordNo n, RecordNo owner);
bool Aux_IsFree(const FamilyFile& file, RecordNo n);

// Records 1 to count - 1 exist, in use or free.
inline RecordNo Aux_GetCount(const FamilyFile& file) { return file.header.Get32(HdrAuxTableSize); }
inline RecordNo Aux_GetInUse(const FamilyFile& file) { return file.header.Get32(HdrAuxCount); }
