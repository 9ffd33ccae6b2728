#pragma once
// Byte arrays of any size, kept in a tree of AUX records: any range is reached in a few steps. The fact
// labels are one, with entries of 59 bytes, the size of a leaf.

#include <span>

#include "storage/records/aux_record.h"

inline constexpr std::size_t AltChainLeafSize = 59;

// `size_hint`: the size that is expected. Returns the root, which names the array.
RecordNo AltChain_Create(FamilyFile& file, std::uint32_t size_hint);
// What was never written reads as zeros.
void AltChain_Read(const FamilyFile& file, RecordNo root, std::uint32_t position,
                   std::span<std::uint8_t> out);
void AltChain_Write(FamilyFile& file, RecordNo root, std::uint32_t position,
                    std::span<const std::uint8_t> data);
std::uint32_t AltChain_GetSize(const FamilyFile& file, RecordNo root);  // 1 for a new array, 0 for none
