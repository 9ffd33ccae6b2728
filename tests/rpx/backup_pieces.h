#pragma once
// A backup on several disks, as contributors send it.

#include <string>
#include <vector>

#include "platform/base/packing/packer.h"
#include "storage/backup/backup_volume.h"

// The pieces of a family file's backup; [0] is disk 1.
inline std::vector<std::string> BackupPieces(const std::string& family, std::size_t count,
                                             const std::string& name) {
    const Bytes packed = Pack({reinterpret_cast<const std::uint8_t*>(family.data()), family.size()});
    VolumeHeader header = Backup_MakeHeader({name}, "/media/disk/berg.fbc");
    header.Set32(VolumeHeader::FileSize, static_cast<std::uint32_t>(family.size()));
    header.Set32(VolumeHeader::Flags, VolumeHeader::Complete);
    std::vector<std::string> pieces;
    for (std::size_t i = 0, total = 0; i < count; ++i) {
        const std::string data(packed.begin() + packed.size() * i / count,
                               packed.begin() + packed.size() * (i + 1) / count);
        header.Set32(VolumeHeader::Crc, ~crc32(data.data(), data.size(), 0xFFFFFFFF));
        header.Set32(VolumeHeader::VolumeBytes, VolumeHeader::Size + data.size());
        header.Set32(VolumeHeader::RunningTotal, total += VolumeHeader::Size + data.size());
        header.Set16(VolumeHeader::VolumeNumber, i + 1);
        header.Set16(VolumeHeader::VolumeCount, i + 1 == count ? count : 0);
        pieces.push_back(std::string(header.bytes.begin(), header.bytes.end()) + data);
    }
    return pieces;
}
