#pragma once
// Ordered lists of up to 512 entries of one size, kept in a chain. An entry is named by its slot, which it
// keeps as long as it lives, wherever it moves in the list. The books are such lists. A damaged list raises
// ErrorFileMissing.

#include <span>

#include "storage/records/chain.h"

inline constexpr std::uint16_t NoSlot = 0xFFFF;

// An entry holds a 32-bit value, a 16-bit word and `data_size` bytes. Returns the list.
RecordNo ChainList_Create(FamilyFile& file, std::size_t data_size);
void ChainList_Free(FamilyFile& file, RecordNo list);

std::size_t ChainList_GetCount(const FamilyFile& file, RecordNo list);
// Positions count from 0. NoSlot for the position after the last; beyond it raises ErrorFileMissing.
std::uint16_t ChainList_GetNth(const FamilyFile& file, RecordNo list, std::size_t position);
std::size_t ChainList_PositionOf(const FamilyFile& file, RecordNo list,
                                 std::uint16_t slot);  // the count for NoSlot

struct ChainListEntry {
    std::uint16_t slot;
    std::uint32_t value;
    std::uint16_t word;
    Bytes data;
};
// In their order. Every other function reads the whole list, too: this one is for loops.
std::vector<ChainListEntry> ChainList_GetEntries(const FamilyFile& file, RecordNo list);

// `before`: NoSlot for the end. Empty data means zeros. Returns NoSlot, and changes nothing, when the list is
// full.
std::uint16_t ChainList_InsertBefore(FamilyFile& file, RecordNo list, std::uint32_t value, std::uint16_t word,
                                     std::span<const std::uint8_t> data, std::uint16_t before);
std::uint16_t ChainList_Append(FamilyFile& file, RecordNo list, std::uint32_t value, std::uint16_t word,
                               std::span<const std::uint8_t> data);
void ChainList_Delete(FamilyFile& file, RecordNo list, std::uint16_t slot);
void ChainList_MoveBefore(FamilyFile& file, RecordNo list, std::uint16_t slot, std::uint16_t before);

std::uint32_t ChainList_GetValue(const FamilyFile& file, RecordNo list, std::uint16_t slot);
std::uint16_t ChainList_GetWord(const FamilyFile& file, RecordNo list, std::uint16_t slot);
Bytes ChainList_GetData(const FamilyFile& file, RecordNo list, std::uint16_t slot);
void ChainList_SetValue(FamilyFile& file, RecordNo list, std::uint16_t slot, std::uint32_t value);
void ChainList_SetData(FamilyFile& file, RecordNo list, std::uint16_t slot,
                       std::span<const std::uint8_t> data);
