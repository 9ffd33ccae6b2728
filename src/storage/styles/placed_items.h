#pragma once
// Stored lists of what the user moved or placed in a tree (Opt::MovedBoxes, Opt::PlacedPictures): a head of
// 10 bytes, then records of 26 bytes.

#include <cstddef>

inline constexpr std::size_t PlacedHeadSize = 10, PlacedRecordSize = 26;
inline constexpr std::size_t PlacedKindAt = 2;   // 16 bits: 0 to 2 boxes, 3 pictures
inline constexpr std::size_t PlacedCountAt = 8;  // 16 bits
// In a record
inline constexpr std::size_t PlacedSubjectAt = 0;  // 32 bits: a box's individual, a picture's attachment
inline constexpr std::size_t PlacedNumberAt =
    4;  // 32 bits: which of the individual's boxes; the picture's number
inline constexpr std::size_t PlacedSizeAt = 18;  // 8 bytes, of a picture: as it was laid out last
