/*
 * Packs a family file into a backup and unpacks it again, both as a stream from a reader to a
 * writer, so the whole file is never held here at once. Backup_Run and Backup_RunTo share BackUp,
 * and Backup_Restore goes the other way through RestoreVolumes. All three leave it to
 * Db_TransferFile to provide the file that is written. Inside, failures travel as ProgramError;
 * the public functions turn the milder ones into false and let those above LevelClosesFile pass.
 */
#include "storage/backup/backup.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/message.h"
#include "platform/base/packing/packer.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/backup/backup_volume.h"
#include "storage/file/file_services.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/storage.h"

namespace {

// False when it failed or was stopped. The user has read of it.
template <class Step>
bool Try(Step step) {
    try {
        return step();
    } catch (const ProgramError& error) {
        // Errors above this level end the program, so they must reach the caller.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        return false;
    }
}

void Tell(int text, const std::string& path, int picture) {
    Message_Show(Text_Format(String_Load(static_cast<std::uint32_t>(text)), {ToUtf16(path)}),
                 MessageOk | picture, AnswerOk);
}

// The family file as the packer's source. It owns the handle, shows the progress, and on a failed
// read asks through DBErrorDos before it tries again.
class InputFile {
  public:
    explicit InputFile(const std::string& path) {
        while ((handle_ = File_Open(path, FileRead)) < 0) DBErrorDos(1);
        size_ = File_Length(handle_);
    }
    ~InputFile() { File_Close(handle_); }
    InputFile(const InputFile&) = delete;
    InputFile& operator=(const InputFile&) = delete;

    std::int64_t Size() const { return size_; }
    std::size_t Read(std::uint8_t* buffer, std::size_t wanted) {
        // The end is told by the size taken at opening. That is why a read of 0 bytes further down
        // counts as a failure and not as the end.
        if (done_ >= size_) return 0;
        long count;
        while ((count = File_ReadBytes(handle_, buffer, wanted)) <= 0) {
            DBErrorDos(1);
            // A failed read may have moved the position; without going back, the next try could
            // skip bytes.
            File_Seek(handle_, done_, 0);
        }
        done_ += count;
        WaitBox(done_, size_);
        return static_cast<std::size_t>(count);
    }

  private:
    int handle_;
    std::int64_t size_ = 0, done_ = 0;
};

bool WriteVolumes(const BackupSubject& subject, const std::string& path, const std::string& destination,
                  SafeFile* single) {
    const WaitBoxScope progress(Text::CopyingFamilyFile);
    InputFile input(path);
    // The header has 32 bits for the size: 4294967295 bytes still fit, one more doesn't.
    if (input.Size() > UINT32_MAX) Error(ErrorCantPack);  // more than a backup can tell
    VolumeHeader header = Backup_MakeHeader(subject, destination);
    // This is the size before packing. Restoring checks its result against it.
    header.Set32(VolumeHeader::FileSize, static_cast<std::uint32_t>(input.Size()));
    VolumeWriter volumes(header, destination, subject.name, single);
    const int result =
        implode([&](std::uint8_t* buffer, std::size_t wanted) { return input.Read(buffer, wanted); },
                [&](const std::uint8_t* bytes, std::size_t count) {
                    volumes.Write({bytes, count});
                    return true;
                });
    if (result != PackDone) Error(ErrorCantPack);
    // Only after the packer has delivered everything. Failures up to here leave by exception, so
    // the result is always true.
    volumes.Finish();
    return true;
}

bool BackUp(std::unique_ptr<FamilyFile>& file, const BackupSubject& subject, const std::string& path,
            const std::string& destination) {
    // On a removable drive the volumes put themselves in place, each on its disk.
    const std::string target = File_IsInRemovableMedia(destination) ? "" : destination;
    // An empty target tells Db_TransferFile that there is no single file to put in place.
    return Db_TransferFile(file, target, subject.name, [&](SafeFile* single) {
        return WriteVolumes(subject, path, destination, single);
    });
}

void RestoreVolumes(const std::string& first_volume, SafeFile& to) {
    const WaitBoxScope progress(Text::Restoring);
    VolumeReader volumes(first_volume);
    const std::uint32_t size = volumes.FileSize();
    std::uint32_t written = 0;
    const int result = explode(
        [&](std::uint8_t* buffer, std::size_t wanted) {
            return volumes.Read({buffer, wanted});
        },
        [&](const std::uint8_t* bytes, std::size_t count) {
            // Checked before anything is written. As written never exceeds size, the subtraction
            // can't wrap, while a sum could: with 90 of 100 bytes written, a piece of 11 is
            // refused because only 10 are left.
            if (count > size - written) Error(ErrorWrongVolume);
            to.Write({reinterpret_cast<const char*>(bytes), count});
            written += static_cast<std::uint32_t>(count);
            WaitBox(written, size);
            return true;
        });
    if (result != PackDone) Error(ErrorCantUnpack);
    // The setting forgives a result that is too short or volumes that aren't intact. It doesn't
    // forgive too many bytes or a failed unpacking, which have ended the work above.
    if ((written != size || !volumes.IsIntact()) &&
        !Ini_GetBool(Label(Name::ProgramSection), "IgnoreMFBErrors", false))
        Error(ErrorWrongVolume);
}

}  // namespace

std::string Backup_Extension() { return ToUtf8(String_Load(Text::Extension)); }

BackupSubject Backup_Describe(const FamilyFile& file) {
    return {file.path, Ind_GetCount(file), Db_GetProgramMajor(file), Db_GetProgramMinor(file),
            Db_GetFormatVersion(file)};
}

bool Backup_Run(std::unique_ptr<FamilyFile>& file, const std::string& destination, bool quiet) {
    // Taken before the transfer, because the file may be none afterwards and its path is still
    // needed for the message.
    const BackupSubject subject = Backup_Describe(*file);
    bool done = false;
    try {
        done = BackUp(file, subject, subject.name, destination);
        if (!done) return false;  // the user keeps what is there
    } catch (const ProgramError& error) {
        // Without its file the caller can't go on as if nothing had happened.
        if (!file || ErrorLevel(error.code()) > LevelClosesFile) throw;
    }
    // Success names the backup, failure names the family file.
    if (!quiet)
        Tell(done ? Text::BackupIsDone : Text::BackupNotDone, done ? destination : subject.name,
             MessageNotice);
    return done;
}

bool Backup_RunTo(const BackupSubject& subject, const std::string& path, const std::string& destination) {
    // There is no open file to hand over, so the transfer gets an empty pointer.
    std::unique_ptr<FamilyFile> none;
    return Try([&] { return BackUp(none, subject, path, destination); });
}

bool Backup_Restore(const std::string& target, const std::string& first_volume) {
    std::unique_ptr<FamilyFile> none;
    return Try([&] {
        try {
            return Db_TransferFile(none, target, first_volume, [&](SafeFile* to) {
                RestoreVolumes(first_volume, *to);
                return true;
            });
        } catch (const ProgramError& error) {  // of others the user has read what is wrong
            // Thrown on after the message, so that Try turns it into false like the other errors.
            if (error.code() == ErrorCancelled) Tell(Text::BackupNotRestored, target, MessageWarning);
            throw;
        }
    });
}

bool Backup_IsBackupFile(const std::string& path) {
    VolumeHeader header;
    return Backup_ReadHeader(path, header) && header.IsSound();
}
