#pragma once
// The parts of a container file as they lie on the disk, little-endian like every machine that this runs on.

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "platform/base/container/compound_file.h"

static_assert(std::endian::native == std::endian::little);

inline constexpr std::uint64_t kContainerMagic = 0xE11AB1A1E011CFD0;
inline constexpr std::uint32_t kLargeStream = 4096;  // smaller ones lie in units of 64 bytes
inline constexpr std::uint32_t kNoEntry = 0xFFFFFFFF;

struct Header {
    std::uint64_t magic = kContainerMagic;
    ClassId unused{};
    std::uint16_t minor_version = 0x3E, version = 3, byte_order = 0xFFFE, sector_shift = 9, unit_shift = 6;
    std::uint16_t reserved[3] = {};       // the first two: block of a journal, see journal.cpp
    std::uint32_t directory_sectors = 0;  // always 0 with sectors of 512 bytes
    std::uint32_t fat_sectors = 0;
    std::uint32_t first_directory = 0;
    std::uint32_t transaction = 0;  // block of a journal
    std::uint32_t large_stream = kLargeStream;
    std::uint32_t first_unit_table = 0xFFFFFFFE, unit_table_sectors = 0;
    std::uint32_t first_difat = 0xFFFFFFFE, difat_sectors = 0;
    std::uint32_t fat[109];
};
static_assert(sizeof(Header) == 512 && offsetof(Header, transaction) == 52 &&
              offsetof(Header, reserved) == 34);

enum class EntryKind : std::uint8_t { None = 0, Storage = 1, Stream = 2, Root = 5 };

// An element's entry in the directory. The elements of a storage form a red-black tree.
struct DirectoryEntry {
    char16_t name[32] = {};
    std::uint16_t name_size = 0;  // in bytes, with the final 0
    EntryKind kind = EntryKind::None;
    std::uint8_t black = 0;
    std::uint32_t sides[2] = {kNoEntry, kNoEntry};  // before and after it in its tree
    std::uint32_t child = kNoEntry;                 // top of a storage's own tree
    ClassId class_id{};
    std::uint32_t state = 0;
    std::uint32_t created[2] = {}, changed[2] = {};
    std::uint32_t first = 0;  // of a stream's chain
    std::uint32_t size = 0, size_high = 0;

    std::u16string_view Name() const {
        return {name, name_size >= 2 && name_size <= 64 ? name_size / 2u - 1 : 0u};
    }
};
static_assert(sizeof(DirectoryEntry) == 128 && offsetof(DirectoryEntry, first) == 116);
