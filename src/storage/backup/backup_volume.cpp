/*
 * Writes a backup as a chain of volumes, each a header followed by data, and reads the chain back
 * as one stream. VolumeWriter carries one header from volume to volume: BeginVolume writes it
 * marked incomplete, Write adds data until the room is used up, and EndVolume writes it again with
 * the checksum and the complete mark. Finish has to come last, as it puts in the number of volumes
 * by which VolumeReader knows the end. VolumePlace finds the path again for both of them after a
 * disk was changed.
 */
#include "storage/backup/backup_volume.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "platform/base/dates/clock.h"
#include "platform/base/dates/date.h"
#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/packing/packer.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/storage.h"

namespace {

// What the user reads about the disks of a backup and of a restore.
struct DiskTexts {
    int insert, wrong_disk, confirm_cancel;
};
constexpr DiskTexts backup_texts{Text::InsertBackupDisk, Text::BackupDiskFull, Text::AskCancelBackup},
    restore_texts{Text::InsertRestoreDisk, Text::RestoreDiskUnreadable, Text::AskCancelRestore};

// The running value before the first byte. The header gets the complement of the final value, so a
// volume without data has checksum 0.
constexpr std::uint32_t crc_start = 0xFFFFFFFF;

BackupDisks disks;

// A file system needs some of the room for itself.
std::uint64_t RoomFor(const std::string& path) { return disks.free_space(path) / 128 * 127; }

// What can't be packed grows by a bit for each byte.
std::uint64_t LargestVolume(const VolumeHeader& header) {
    // Taken in 64 bits, as nine times the size may not fit in 32. A file of 800000 bytes gives
    // 900000 + 2360.
    return std::uint64_t{header.Get32(VolumeHeader::FileSize)} * 9 / 8 + 2 * VolumeHeader::Size;
}

// F0012310001 is the first disk of 31 December 2000.
std::string VolumeLabel(const VolumeHeader& header) {
    // The remainders keep the label at 11 characters, which is all that a FAT disk takes: disk
    // 1001 is shown as 0001 again.
    const DateValue date = DateNew(header.Get32(VolumeHeader::Date));
    return ToUtf8(Text_Format(
        u"F%02u%02u%02u%04u",
        {DateGetYear(date) % 100LL, static_cast<long long>(DateGetMonth(date)),
         static_cast<long long>(DateGetDay(date)), header.Get16(VolumeHeader::VolumeNumber) % 1000LL}));
}

// Returns when the disk is in; raises ErrorCancelled when the user gives up.
void AskForDisk(int text, int picture, int number, const DiskTexts& texts) {
    const std::u16string question =
        Text_Format(String_Load(static_cast<std::uint32_t>(text)), {static_cast<long long>(number)});
    while (Message_Show(question, MessageOkCancel | picture, AnswerCancel) != AnswerOk) {
        const std::u16string sure = String_Load(static_cast<std::uint32_t>(texts.confirm_cancel));
        if (Message_Show(sure, MessageYesNo | MessageSecondIsDefault | MessageQuestion, AnswerYes) ==
            AnswerYes)
            Error(ErrorCancelled);
    }
}

// Nothing lies beside the file but what systems put on every disk.
bool IsAlone(const std::string& path) {
    // The file itself needn't exist. A folder that can't be listed counts as not alone, and
    // TakeDisk then refuses the disk.
    const std::string folder = File_Split(path).folder;
    std::error_code failed;
    for (std::filesystem::directory_iterator at(folder, failed), end; !failed && at != end;
         at.increment(failed)) {
        const std::string name = at->path().filename().string();
        if (folder + name != path && name[0] != '.' && name != "lost+found" &&
            name != "System Volume Information" && name != "$RECYCLE.BIN")
            return false;
    }
    return !failed;
}

// Backups are given away, and folders tell who the user is.
void PutName(VolumeHeader& header, VolumeHeader::Field field, std::size_t most,
             const std::filesystem::path& path) {
    // `most` is one less than the field holds (520 bytes are 260 units, 512 are 256), and the
    // header starts as zeros, so a zero still ends the longest text.
    const std::u16string text = ToUtf16(path.filename().string()).substr(0, most);
    for (std::size_t i = 0; i < text.size(); ++i) Store16(&header.bytes[field + 2 * i], text[i]);
}

bool ReadHeader(int handle, VolumeHeader& header) {
    return File_ReadBytes(handle, header.bytes.data(), header.bytes.size()) == VolumeHeader::Size;
}

std::string_view AsText(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace

void Backup_SetDisks(const BackupDisks& instead) { disks = instead; }

// Bits 0 and 2 of the flags tell the state: 1 & 5 is 1 for a finished volume, 5 & 5 is 5 for one
// that was broken off. The bounds on the sizes keep the subtractions in VolumeReader::Open from
// going below zero.
bool VolumeHeader::IsSound() const {
    return Get16(HeaderBytes) == Size && Get32(HeaderVersion) <= 1 &&
           (Get32(Flags) & Incomplete) == Complete && Get16(VolumeNumber) >= 1 &&
           Get32(VolumeBytes) >= Size && Get32(RunningTotal) >= Get32(VolumeBytes);
}

// Compares bytes 102 to 1155, from the name to the format version, with date, time and file size
// among them. What differs between the volumes of one backup lies behind, so nothing in this range
// may change once the first volume is begun.
bool VolumeHeader::IsOfSameBackup(const VolumeHeader& other) const {
    return std::equal(&bytes[Name], &bytes[HeaderVersion], &other.bytes[Name]);
}

bool Backup_ReadHeader(const std::string& path, VolumeHeader& header) {
    const int handle = File_Open(path, FileRead);
    if (handle < 0) return false;
    const bool done = ReadHeader(handle, header);
    File_Close(handle);
    return done;
}

// FileSize is left 0 for the caller to set. The volume count stays 0, which tells the reader that
// more volumes follow, and BeginVolume raises the number from 0 to 1.
VolumeHeader Backup_MakeHeader(const BackupSubject& subject, const std::string& destination) {
    VolumeHeader header;
    const std::string signature = ToUtf8(String_Load(Text::Signature)).substr(0, VolumeHeader::HeaderBytes);
    std::copy(signature.begin(), signature.end(), header.bytes.begin());
    header.Set16(VolumeHeader::HeaderBytes, VolumeHeader::Size);
    PutName(header, VolumeHeader::Name, 259, subject.name);
    header.Set32(VolumeHeader::Individuals, subject.individuals);
    PutName(header, VolumeHeader::Destination, 255, destination);
    header.Set32(VolumeHeader::Date, DateOld(DateSystem()));
    header.Set32(VolumeHeader::Time, Clock_Now());
    header.Set16(VolumeHeader::ProgramMajor, static_cast<std::uint16_t>(subject.program_major));
    header.Set16(VolumeHeader::ProgramMinor, static_cast<std::uint16_t>(subject.program_minor));
    header.Set16(VolumeHeader::FormatVersion, static_cast<std::uint16_t>(subject.format_version));
    header.Set32(VolumeHeader::HeaderVersion, 1);
    return header;
}

VolumePlace::VolumePlace(const std::string& path) : path_(path), removable_(File_IsInRemovableMedia(path)) {
    if (!removable_) return;
    // Links are resolved, and the path needn't exist yet. Among the drive folders that it starts
    // with the longest wins: with "/" and "/media/disk/" it is the second.
    const std::string real = std::filesystem::weakly_canonical(path).string();
    std::size_t longest = 0;
    for (int i = 0; i < Drive_NumInSystem(); ++i) {
        const char letter = static_cast<char>('A' + i);
        const std::string folder = Drive_Folder(letter);
        if (folder.size() <= longest || !real.starts_with(folder) || Drive_GetType(letter) == DriveNone)
            continue;
        longest = folder.size();
        drive_ = letter;
        below_drive_ = real.substr(longest);
    }
}

char Drive_PresentOrNewest(char drive) {
    if (drive == 0 || Drive_GetType(drive) != DriveNone) return drive;
    for (int i = Drive_NumInSystem(); i-- > 0;) {
        const char letter = static_cast<char>('A' + i);
        if (Drive_GetType(letter) != DriveNone) return letter;
    }
    return drive;
}

std::string VolumePlace::Path() const {
    const char drive = Drive_PresentOrNewest(drive_);
    if (drive == drive_) return path_;
    // The same folder is used on the new disk if it has one; otherwise the file goes to the top:
    // "/media/a/copies/x" becomes "/media/b/copies/x" or "/media/b/x".
    const std::string folder = Drive_Folder(drive), same_place = folder + below_drive_;
    if (std::filesystem::is_directory(File_Split(same_place).folder)) return same_place;
    return folder + std::filesystem::path(path_).filename().string();
}

char VolumePlace::WholeDrive() const {
    const char drive = Drive_PresentOrNewest(drive_);
    return drive && File_Same(File_Split(Path()).folder, Drive_Folder(drive)) ? drive : '\0';
}

// Without `single` the destination must be on a removable medium, since only TakeDisk makes a file
// then. The first volume is begun at once, so the header must be filled in before, and the user
// may be asked for a disk here.
VolumeWriter::VolumeWriter(VolumeHeader header, const std::string& destination, const std::string& original,
                           SafeFile* single)
    : header_(std::move(header)), place_(destination), original_(original), volume_(single) {
    if (single) header_.Set16(VolumeHeader::VolumeCount, 1);
    BeginVolume();
}

void VolumeWriter::Write(std::span<const std::uint8_t> bytes) {
    while (!bytes.empty()) {
        const std::uint32_t used = header_.Get32(VolumeHeader::VolumeBytes);
        // A new volume is begun only when there are bytes for it. With room for 10000, the header
        // takes 1180, 8820 bytes of data follow, and the rest goes to the next one.
        if (used >= room_) {
            EndVolume();
            BeginVolume();
            continue;
        }
        const std::size_t count = std::min<std::uint64_t>(bytes.size(), room_ - used);
        const std::uint32_t total = header_.Get32(VolumeHeader::RunningTotal);
        // The total over all volumes has only 32 bits in the header.
        if (count > UINT32_MAX - total) Error(ErrorCantPack);
        volume_->Write(AsText(bytes.first(count)));
        header_.Set32(VolumeHeader::Crc, crc32(bytes.data(), count, header_.Get32(VolumeHeader::Crc)));
        header_.Set32(VolumeHeader::VolumeBytes, static_cast<std::uint32_t>(used + count));
        header_.Set32(VolumeHeader::RunningTotal, static_cast<std::uint32_t>(total + count));
        bytes = bytes.subspan(count);
    }
}

void VolumeWriter::Finish() {
    header_.Set16(VolumeHeader::VolumeCount, header_.Get16(VolumeHeader::VolumeNumber));
    EndVolume();
}

void VolumeWriter::BeginVolume() {
    // Raised first, because TakeDisk asks for the disk by this number and UseDisk puts it in the
    // label.
    header_.Set16(VolumeHeader::VolumeNumber,
                  static_cast<std::uint16_t>(header_.Get16(VolumeHeader::VolumeNumber) + 1));
    if (place_.IsRemovable() && (own_ || !volume_)) TakeDisk();
    header_.Set32(VolumeHeader::RunningTotal, header_.Get32(VolumeHeader::RunningTotal) + VolumeHeader::Size);
    header_.Set32(VolumeHeader::VolumeBytes, VolumeHeader::Size);
    header_.Set32(VolumeHeader::Crc, crc_start);
    header_.Set32(VolumeHeader::Flags, VolumeHeader::Incomplete);
    volume_->Write(AsText(header_.bytes));
}

void VolumeWriter::EndVolume() {
    header_.Set32(VolumeHeader::Crc, ~header_.Get32(VolumeHeader::Crc));
    header_.Set32(VolumeHeader::Flags, VolumeHeader::Complete);
    // Comes after all the data, so a volume broken off earlier still says incomplete and fails
    // IsSound.
    volume_->Rewrite(0, AsText(header_.bytes));
    if (own_) own_->Commit();
}

void VolumeWriter::TakeDisk() {
    const int number = header_.Get16(VolumeHeader::VolumeNumber);
    // The first disk is tried as it is. `insert` is cleared after the wrong-disk message, which
    // has asked for a change already; each `continue` leads to a fresh request.
    for (bool insert = number > 1;;) {
        if (insert) AskForDisk(backup_texts.insert, MessageWarning, number, backup_texts);
        insert = true;
        const std::string path = place_.Path();
        if (!File_IsInRemovableMedia(path)) continue;  // taken out: its folder may still be there
        const bool alone = IsAlone(path), replaces = alone && HoldsOtherBackup(path);
        if (replaces) {
            const std::u16string question =
                Text_Format(String_Load(Text::AskReplaceOtherBackup), {ToUtf16(path)});
            constexpr int style = MessageYesNo | MessageSecondIsDefault | MessageWarning;
            if (Message_Show(question, style, AnswerNo) != AnswerYes) continue;
            // It stays until the new one is complete, unless its room may be needed.
            if (RoomFor(path) < LargestVolume(header_))
                while (!File_Delete(path)) DBErrorDos(1);
        }
        const std::uint64_t room = RoomFor(path);
        // A file that lies alone and isn't to be replaced is a volume of this very backup, written
        // a moment ago, so its disk is refused.
        if (alone && (replaces || !File_Exists(path)) && room > 2 * VolumeHeader::Size)
            return UseDisk(path, room);
        AskForDisk(backup_texts.wrong_disk, MessageStop, number, backup_texts);
        insert = false;
    }
}

// A file whose header can't be read counts as another backup, so the user is asked before it goes.
bool VolumeWriter::HoldsOtherBackup(const std::string& path) const {
    VolumeHeader found;
    return File_Exists(path) && !(Backup_ReadHeader(path, found) && header_.IsOfSameBackup(found));
}

void VolumeWriter::UseDisk(const std::string& path, std::uint64_t room) {
    room_ = std::min<std::uint64_t>(room, UINT32_MAX);
    own_ = std::make_unique<SafeFile>(path, original_);
    volume_ = own_.get();
    // A disk that has other folders keeps its name.
    if (const char drive = place_.WholeDrive()) disks.set_label(drive, VolumeLabel(header_));
}

VolumeReader::VolumeReader(const std::string& first_volume) : place_(first_volume) { NextVolume(); }

// `place_` is declared before `pieces_`, so it reads the first path before the vector is moved
// away. An empty list throws at once.
VolumeReader::VolumeReader(std::vector<std::string> pieces)
    : place_(pieces.at(0)), pieces_(std::move(pieces)) {
    NextVolume();
}

VolumeReader::~VolumeReader() { Close(); }

void VolumeReader::Close() {
    if (handle_ >= 0) File_Close(std::exchange(handle_, -1));
}

// False while any of the volume is still unread. Read doesn't check the last volume, so the caller
// has to ask here once it gets 0.
bool VolumeReader::IsIntact() const { return left_ == 0 && ~crc_ == header_.Get32(VolumeHeader::Crc); }

std::size_t VolumeReader::Read(std::span<std::uint8_t> bytes) {
    // A loop, since a volume may hold nothing but its header. Fewer bytes than asked for may come
    // back where a volume ends.
    while (left_ == 0) {
        if (header_.Get16(VolumeHeader::VolumeCount) != 0) return 0;
        NextVolume();
    }
    const std::size_t wanted = std::min<std::size_t>(bytes.size(), left_);
    const long count = File_ReadBytes(handle_, bytes.data(), wanted);
    if (count <= 0) Error(ErrorWrongVolume);
    crc_ = crc32(bytes.data(), static_cast<std::size_t>(count), crc_);
    left_ -= static_cast<std::uint32_t>(count);
    return static_cast<std::size_t>(count);
}

void VolumeReader::NextVolume() {
    if (!pieces_.empty()) {
        // With two pieces the third call finds number_ at 2, which isn't below 2, and fails. A
        // damaged piece ends it before the number is raised.
        const bool goes_on = (number_ == 0 || IsIntact()) && number_++ < std::ssize(pieces_);
        Close();
        if (goes_on && Open()) return;
        Close();
        Error(ErrorWrongVolume);
    }
    if (handle_ >= 0 && !IsIntact() && !Ini_GetBool(Label(Name::ProgramSection), "IgnoreCRCFailure", false))
        Error(ErrorWrongVolume);
    ++number_;
    for (bool insert = number_ > 1;;) {
        Close();
        if (insert) AskForDisk(restore_texts.insert, MessageWarning, number_, restore_texts);
        if (Open()) return;
        if (!place_.IsRemovable()) Error(ErrorWrongVolume);
        // A sound volume is just another one than is wanted.
        insert = handle_ >= 0;
        if (!insert) AskForDisk(restore_texts.wrong_disk, MessageStop, number_, restore_texts);
    }
}

bool VolumeReader::Open() {
    handle_ =
        File_Open(pieces_.empty() ? place_.Path() : pieces_[static_cast<std::size_t>(number_ - 1)], FileRead);
    VolumeHeader found;
    if (handle_ < 0) return false;
    if (!ReadHeader(handle_, found) || !found.IsSound() ||
        File_Length(handle_) != found.Get32(VolumeHeader::VolumeBytes)) {
        Close();
        return false;
    }
    // header_ still describes the volume before. If the total was 10000 there and this one has
    // 5000 bytes, its own total must be 15000. A mismatch returns with the handle open, by which
    // NextVolume tells a sound volume from a bad one.
    const std::uint32_t before = number_ == 1 ? 0 : header_.Get32(VolumeHeader::RunningTotal);
    if (found.Get16(VolumeHeader::VolumeNumber) != number_ ||
        (number_ > 1 && !found.IsOfSameBackup(header_)) ||
        found.Get32(VolumeHeader::RunningTotal) - found.Get32(VolumeHeader::VolumeBytes) != before)
        return false;
    header_ = found;
    left_ = found.Get32(VolumeHeader::VolumeBytes) - VolumeHeader::Size;
    crc_ = crc_start;
    return true;
}
