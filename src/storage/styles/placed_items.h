#pragma once
// What the user moved or placed in a tree: the lists under Opt::MovedBoxes and Opt::PlacedPictures of its
// style. docs/family-file.md has their bytes. Lengths are 1/2400 inch.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "storage/family_file.h"

// Moves belong to one layout of the tree, and mean nothing in another.
enum class PlacedKind { Descendants = 0, DescendantColumn = 1, Ancestors = 2, Pictures = 3 };
inline constexpr std::size_t PlacedMostRecords = 2520;  // a chain holds no more

struct BoxMove {
    int dx = 0;
    int dy = 0;
    bool operator==(const BoxMove&) const = default;
};
struct MovedBox {
    RecordNo individual = 0;
    std::uint32_t occurrence = 1;  // which of the individual's boxes
    int occurrences = 1;           // how many there were: with another count they are other boxes
    BoxMove alone = {};
    BoxMove with_branch = {};  // moves what hangs from it as well
    bool operator==(const MovedBox&) const = default;
};
struct PlacedPicture {
    RecordNo attachment = 0;
    std::uint32_t number = 0;  // from 1, in the order of placing
    int scale = 100;           // percent
    int x = 0;
    int y = 0;
    int width = 0;  // of its box as laid out; not stored
    int height = 0;
};

// A damaged list, and moves of another kind, read as none. Sorted by individual and occurrence, or by number.
std::vector<MovedBox> BoxDelta_LoadBoxes(const FamilyFile& file, RecordNo style, PlacedKind kind);
std::vector<PlacedPicture> BoxDelta_LoadPictures(const FamilyFile& file, RecordNo style);
// For which layout boxes were moved; none when there are no moves.
std::optional<PlacedKind> BoxDelta_GetLayout(const FamilyFile& file, RecordNo style);
// An empty list removes the stored one. More than PlacedMostRecords raise an error, and nothing is changed.
void BoxDelta_StoreBoxes(FamilyFile& file, RecordNo style, PlacedKind kind, std::vector<MovedBox> boxes);
void BoxDelta_StorePictures(FamilyFile& file, RecordNo style, const std::vector<PlacedPicture>& pictures);
// Removes both lists, and the pictures with theirs.
void BoxDelta_Clear(FamilyFile& file, RecordNo style);

// The attachment of a picture that a style showed. One that a damaged style names wrongly is left alone.
void Style_DeletePicture(FamilyFile& file, RecordNo attachment);

// Occurrence 0 finds the individual's first. Null for none.
const MovedBox* BoxDelta_FindBox(std::span<const MovedBox> boxes, RecordNo individual,
                                 std::uint32_t occurrence);
// Adds the moves of `move` to those that the box has.
void BoxDelta_MoveBox(FamilyFile& file, RecordNo style, PlacedKind kind, const MovedBox& move);

// ---- the stored form ----

inline constexpr std::size_t PlacedHeadSize = 10, PlacedRecordSize = 26;
inline constexpr std::size_t PlacedKindAt = 2;   // 16 bits
inline constexpr std::size_t PlacedCountAt = 8;  // 16 bits
// In a record
inline constexpr std::size_t PlacedSubjectAt = 0;  // 32 bits: a box's individual, a picture's attachment
inline constexpr std::size_t PlacedNumberAt = 4;   // 32 bits: the occurrence; the picture's number
inline constexpr std::size_t PlacedSizeAt = 18;    // 8 bytes, of a picture

// Is it a whole list of boxes, or of pictures? No bytes are no list, which is fine.
bool BoxDelta_CheckChain(std::span<const std::uint8_t> bytes, bool pictures);
