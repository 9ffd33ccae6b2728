/*
 * Copies family files and plain files, and tells what kind of file lies at a path. Db_TransferFile
 * is the frame for work that needs an open file's bytes on disk: it settles whether the target may
 * be replaced, lets go of the container, runs the writer and opens the container again. Db_CopyTo
 * passes it a byte copy as the writer; Db_CopyFile uses the same copy loop without a handle. Both
 * write through a SafeFile, which is committed last.
 */
#include "storage/file/file_services.h"

#include <filesystem>

#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/backup/backup.h"
#include "storage/file/format.h"
#include "storage/file/lifecycle.h"
#include "texts/storage.h"

namespace {

constexpr std::size_t block_size = 61440;

// False after an error. One that ends the program goes on.
template <class Step>
bool Try(Step step) {
    try {
        step();
        return true;
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        return false;
    }
}

void CopyBytes(const std::string& source, SafeFile& to, int progress_text = Text::CopyingFamilyFile) {
    WaitBoxScope progress(progress_text);
    int from;
    while ((from = File_Open(source, FileRead)) < 0) DBErrorDos(1);
    // Closes the handle on every way out, also when a write throws.
    const std::unique_ptr<int, void (*)(int*)> closer(&from, [](int* handle) { File_Close(*handle); });
    const std::int64_t size = File_Length(from);
    std::string block(block_size, '\0');
    // Advances by what was really read, so short reads do no harm. With full reads, 100,000 bytes
    // take one block of 61,440 and one of 38,560.
    for (std::int64_t done = 0; done < size;) {
        const long count = File_ReadBytes(from, block.data(), block.size());
        if (count <= 0) {
            DBErrorDos(1);
            // A failed read may have moved the position; the next try starts right after the last
            // byte written.
            File_Seek(from, done, 0);
            continue;
        }
        to.Write(std::string_view(block.data(), static_cast<std::size_t>(count)));
        done += count;
        WaitBox(done, size);
    }
}

bool MayReplace(const std::string& target) {
    // A missing target and a family file pass without a question here; a path that couldn't be
    // classified is refused.
    switch (Db_ClassifyFile(target)) {
        case FileKind::Unknown: return false;
        case FileKind::Other:
            return Message_Show(
                       Text_Format(String_Load(Backup_IsBackupFile(target) ? Text::ReplaceBackup
                                                                           : Text::AskReplaceForeignFile),
                                   {File_Title(target)}),
                       MessageYesNo | MessageSecondIsDefault | MessageWarning, AnswerNo) == AnswerYes;
        default: return true;
    }
}

}  // namespace

std::uint64_t Db_GetFileSize(const FamilyFile& file) {
    std::error_code failed;
    const std::uintmax_t size = std::filesystem::file_size(file.path, failed);
    return failed ? 0 : size;
}

bool Db_TransferFile(std::unique_ptr<FamilyFile>& file, const std::string& target,
                     const std::string& original, const FileWriter& write) {
    if (!target.empty()) {
        if (file && File_Same(file->path, target)) Error(ErrorFileExists);
        if (!MayReplace(target)) return false;
    }
    const auto work = [&] {
        if (target.empty()) return write(nullptr);
        SafeFile to(target, original);
        if (!write(&to)) return false;
        to.Commit();
        return true;
    };
    if (!file) return work();

    const auto take_hold_again = [&] {
        // When reopening fails, the caller is left without a handle rather than with one whose
        // streams are gone.
        try {
            Db_ReopenStorage(*file);
        } catch (const ProgramError&) {
            file.reset();
            throw;
        }
    };
    // This commits pending changes first, so the writer reads the file's latest state.
    Db_CloseStorage(*file);
    bool done;
    try {
        done = work();
    } catch (const ProgramError&) {
        // The file is opened again before the error goes on. If that fails too, the caller gets
        // the second error.
        take_hold_again();
        throw;
    }
    take_hold_again();
    return done;
}

bool Db_CopyTo(std::unique_ptr<FamilyFile>& file, const std::string& target) {
    const std::string source = file->path;
    return Db_TransferFile(file, target, source, [&](SafeFile* to) {
        CopyBytes(source, *to);
        return true;
    });
}

FileKind Db_ClassifyFile(const std::string& path) {
    FileKind kind = FileKind::Unknown;
    Try([&] {
        for (;;) {
            ClassId found;
            const StgResult result = GetClassFile(path, found);
            switch (result) {
                case S_OK: kind = found == FamilyFileClass() ? FileKind::FamilyFile : FileKind::Other; return;
                case STG_E_FILENOTFOUND:
                case STG_E_PATHNOTFOUND:
                case MK_E_CANTOPENFILE: kind = FileKind::Missing; return;
                case STG_E_OLDFORMAT:
                case STG_E_INVALIDHEADER:
                case MK_E_INVALIDEXTENSION: kind = FileKind::Other; return;
                case STG_E_INUSE:
                case STG_E_ACCESSDENIED:
                // Where Error returns, the loop looks at the file again; where it throws, the kind
                // stays Unknown.
                case STG_E_LOCKVIOLATION: Error(ErrorFileInUse, 1); break;
                default: Error(StgErrorCode(result), 1);
            }
        }
    });
    return kind;
}

std::optional<DbHeader> Db_PeekHeader(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    DbHeader header;
    std::size_t done = 0;
    // Twelve bytes are enough, since they reach past the format version at offset 8. What a
    // shorter header lacks stays 0.
    if (StgOpenStorage(path, StgReadShared, root) != S_OK ||
        root->OpenStream(u"GENERAL.DB", stream) != S_OK ||
        stream->ReadAt(0, header.At(0), HeaderSize, done) != S_OK || done < HdrFormatNotice)
        return std::nullopt;
    return header;
}

bool Db_CopyFile(const std::string& target, const std::string& source, int progress_text) {
    return Try([&] {
        if (File_Same(target, source)) Error(ErrorFileExists);
        SafeFile to(target, source);
        CopyBytes(source, to, progress_text);
        to.Commit();
    });
}
