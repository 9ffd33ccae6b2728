#pragma once
// Chains: data of any length up to 65,535 bytes, kept in linked records of AUX.DB. A chain is named by its
// first record, the head; 0 is an empty chain. The head can change with every write, so store what the call
// returns:
//
//   Store32(place, Chain_Write(file, Load32(place), bytes, IND_GROUP_G, owner));

#include <span>

#include "storage/records/aux_record.h"

inline constexpr std::size_t ChainMaxLength = 65535;

std::size_t Chain_GetLength(const FamilyFile& file, RecordNo head);
Bytes Chain_Read(const FamilyFile& file, RecordNo head);
// Fills `out` from `offset` on. False, and `out` untouched, when the chain doesn't reach that far.
bool Chain_ReadAt(const FamilyFile& file, RecordNo head, std::size_t offset, std::span<std::uint8_t> out);

// Makes `data` the whole chain. Empty data frees it. Returns the head.
RecordNo Chain_Write(FamilyFile& file, RecordNo head, std::span<const std::uint8_t> data, FIELDCODE type,
                     RecordNo owner);
// Puts `data` at `offset` and gives the chain the new length: it is cut there, or filled with zeros up to
// there. `type` and `owner` are for records that are added. Returns the head.
RecordNo Chain_WriteAt(FamilyFile& file, RecordNo head, std::size_t offset,
                       std::span<const std::uint8_t> data, std::size_t new_length, FIELDCODE type,
                       RecordNo owner);
void Chain_Free(FamilyFile& file, RecordNo head);

// A copy in another file (or in the same), with the same types; 0 for 0.
RecordNo Chain_CopyToFile(const FamilyFile& source, RecordNo head, FamilyFile& target, RecordNo owner);
void Chain_SetType(FamilyFile& file, RecordNo head, FIELDCODE type);
