#pragma once
// The volumes of a backup, one after the other, as one stream of bytes. backup.h is the way to use them.

#include <array>
#include <memory>
#include <span>
#include <string>

#include "platform/base/files/files.h"
#include "storage/backup/backup.h"

// What every volume begins with.
struct VolumeHeader {
    enum Field {
        Signature = 0,
        HeaderBytes = 100,
        Name = 102,
        Individuals = 622,
        FileSize = 626,
        Destination = 630,
        Date = 1142,
        Time = 1146,
        ProgramMajor = 1150,
        ProgramMinor = 1152,
        FormatVersion = 1154,
        HeaderVersion = 1156,
        Crc = 1160,
        RunningTotal = 1164,
        VolumeBytes = 1168,
        VolumeCount = 1172,
        VolumeNumber = 1174,
        Flags = 1176,
        Size = 1180
    };
    static constexpr std::uint32_t Complete = 1, Incomplete = 5;

    std::array<std::uint8_t, Size> bytes{};

    std::uint16_t Get16(Field field) const { return Load16(&bytes[field]); }
    std::uint32_t Get32(Field field) const { return Load32(&bytes[field]); }
    void Set16(Field field, std::uint16_t value) { Store16(&bytes[field], value); }
    void Set32(Field field, std::uint32_t value) { Store32(&bytes[field], value); }
    bool IsSound() const;
    bool IsOfSameBackup(const VolumeHeader& other) const;
};
// False when the file is too short or can't be read.
bool Backup_ReadHeader(const std::string& path, VolumeHeader& header);

VolumeHeader Backup_MakeHeader(const BackupSubject& subject, const std::string& destination);

// That drive or, when its disk was taken out, the one that appeared last: the disk that was just put in.
char Drive_PresentOrNewest(char drive);

// Where the volumes of a backup lie. On a removable drive the next one is on another disk, which may appear
// in another folder than the first.
class VolumePlace {
  public:
    explicit VolumePlace(const std::string& path);
    bool IsRemovable() const { return removable_; }
    std::string Path() const;
    // The drive in whose top folder the volume lies; 0 when it lies further down.
    char WholeDrive() const;

  private:
    std::string path_, below_drive_;
    char drive_ = 0;
    bool removable_;
};

class VolumeWriter {
  public:
    // With `single` there is one volume, and the caller puts it in its place. Whoever can't read the original
    // can't read the others.
    VolumeWriter(VolumeHeader header, const std::string& destination, const std::string& original,
                 SafeFile* single);
    void Write(std::span<const std::uint8_t> bytes);
    void Finish();

  private:
    void BeginVolume();
    void EndVolume();
    void TakeDisk();
    bool HoldsOtherBackup(const std::string& path) const;
    void UseDisk(const std::string& path, std::uint64_t room);

    VolumeHeader header_;
    VolumePlace place_;
    std::string original_;
    SafeFile* volume_;
    std::unique_ptr<SafeFile> own_;
    std::uint64_t room_ = UINT64_MAX;
};

class VolumeReader {
  public:
    explicit VolumeReader(const std::string& first_volume);
    // Volumes that lie ready, each in a file of its own. Nobody is asked, and no wrong checksum is let pass.
    explicit VolumeReader(std::vector<std::string> pieces);
    ~VolumeReader();
    VolumeReader(const VolumeReader&) = delete;
    VolumeReader& operator=(const VolumeReader&) = delete;

    std::uint32_t FileSize() const { return header_.Get32(VolumeHeader::FileSize); }
    std::size_t Read(std::span<std::uint8_t> bytes);  // 0 at the end
    bool IsIntact() const;                            // the volume read last, as far as it was read

  private:
    void NextVolume();
    bool Open();  // leaves a sound volume open even when it is another than the wanted one
    void Close();

    VolumePlace place_;
    std::vector<std::string> pieces_;
    VolumeHeader header_;
    int handle_ = -1;
    int number_ = 0;
    std::uint32_t left_ = 0;
    std::uint32_t crc_ = 0;
};
