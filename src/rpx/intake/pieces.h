#pragma once
// Backups as contributors send them: one piece on each disk. A contribution package is such a backup.

#include <optional>
#include <string>
#include <vector>

#include "platform/base/dates/date.h"
#include "storage/backup/backup_volume.h"

struct RpxPiece {
    VolumeHeader header;

    int Disk() const { return header.Get16(VolumeHeader::VolumeNumber); }
    int Total() const { return header.Get16(VolumeHeader::VolumeCount); }  // only the last piece knows it
    std::uint32_t SetSize() const { return header.Get32(VolumeHeader::RunningTotal); }  // up to this piece
    bool IsOfPackage() const;
};

std::optional<RpxPiece> RpxMfbc_ReadHeader(const std::string& path);  // none: the file is no piece
// Where piece `disk` lies beside the first: x.fbc, x.f02, x.f03.
std::string RpxMfbc_PiecePath(const std::string& first, int disk);
// The pieces from the first to the one that is marked last. Raises MFBC_FILE or MFBC_FILE_ORDER.
std::vector<std::string> RpxMfbc_ListPieces(const std::string& first);
// Makes the family file again, and nothing unless it is whole. Never writes more than the header announces.
void RpxMfbc_Join(const std::vector<std::string>& pieces, const std::string& output);

// The label that Backup gives a disk: F2612310002 is disk 2 of 31 December 2026. Older ones have no number.
struct RpxDatedName {
    DateValue date;
    int disk = 0;
};
std::optional<RpxDatedName> Rpx_ParseDatedName(std::string_view label);
