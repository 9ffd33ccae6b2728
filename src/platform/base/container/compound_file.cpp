/*
 * Opens, creates and identifies container files, and turns results into error codes for callers.
 * The calls that take a path get a ByteSource for it and pass it to those that work on a source;
 * these build a Container and wrap its root entry in a Storage. A new file is formatted first and
 * then opened like an existing one. A StgFailure thrown on the way is turned into a result by
 * ResultOf, so it doesn't reach the caller.
 */
#include "platform/base/container/compound_file.h"

#include <unistd.h>

#include "platform/base/container/file_source.h"
#include "platform/base/container/overwriting.h"
#include "platform/base/container/storage.h"
#include "platform/base/container/unfinished_file.h"
#include "platform/base/errors/error_codes.h"

namespace {

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

// What a full disk leaves of a new file goes at once: the next try would take it for somebody's.
template <class Fill>
StgResult Create(const std::string& path, bool replace, Fill fill) {
    std::unique_ptr<ByteSource> source;
    // A path that can't be created returns here, before the unlink, so a file already there isn't
    // deleted.
    if (StgResult result = FileSource_Create(path, replace, source)) return result;
    const StgResult result = fill(std::move(source));
    if (result != S_OK) unlink(path.c_str());
    return result;
}

}  // namespace

ClassId CLSIDFromString(std::string_view text) {
    // Equal digits name the byte that a pair goes to, so the first three groups are stored
    // backwards: "{12345678-" gives the bytes 78 56 34 12.
    constexpr std::string_view kForm = "{33221100-5544-7766-8899-AABBCCDDEEFF}";  // which byte stands where
    ClassId id;
    if (text.size() != kForm.size()) return {};
    for (std::size_t i = 0; i < text.size(); ++i) {
        int place = HexDigit(kForm[i]), digit = HexDigit(text[i]);
        if (place < 0) {
            if (text[i] != kForm[i]) return {};
            continue;
        }
        if (digit < 0) return {};
        // The high digit comes first and is shifted up by the second: A, then 5, gives 0A, then
        // A5.
        id.bytes[place] = static_cast<std::uint8_t>(id.bytes[place] << 4 | digit);
    }
    return id;
}

StgResult StgOpenStorageOnILockBytes(std::unique_ptr<ByteSource> source, int mode,
                                     std::unique_ptr<CompoundStorage>& root) {
    // Compared as whole values: a test for the bit 0x10 of StgRead would also match StgWrite,
    // 0x11.
    bool read_only = mode == StgRead || mode == StgReadShared;
    return ResultOf([&] {
        root = std::make_unique<Storage>(std::make_shared<Container>(std::move(source), read_only),
                                         Directory::kRoot);
    });
}

StgResult StgCreateDocfileOnILockBytes(std::unique_ptr<ByteSource> source,
                                       std::unique_ptr<CompoundStorage>& root) {
    // Formatting borrows the source; ownership passes on only when it has succeeded.
    if (StgResult result = ResultOf([&] { Container::Format(*source); })) return result;
    return StgOpenStorageOnILockBytes(std::move(source), StgReadWrite, root);
}

StgResult StgCreateDocfile(const std::string& path, int mode, std::unique_ptr<CompoundStorage>& root) {
    return Create(path, mode & StgCreate, [&](std::unique_ptr<ByteSource> source) {
        return StgCreateDocfileOnILockBytes(std::move(source), root);
    });
}

StgResult StgCreateUnfinished(const std::string& path, std::unique_ptr<CompoundStorage>& root) {
    return Create(path, false, [&](std::unique_ptr<ByteSource> source) {
        return ResultOf([&] {
            Container::Format(*source);
            const auto container = std::make_shared<Container>(std::move(source), false);
            // Called on the container itself before a Storage holds it, as the root's interface
            // has no such call.
            container->bytes.SkipJournal();
            root = std::make_unique<Storage>(container, Directory::kRoot);
        });
    });
}

StgResult StgOpenStorage(const std::string& path, int mode, std::unique_ptr<CompoundStorage>& root) {
    std::unique_ptr<ByteSource> source;
    if (StgResult result = FileSource_Open(path, mode, source)) return result;
    return StgOpenStorageOnILockBytes(std::move(source), mode, root);
}

StgResult GetClassFile(const std::string& path, ClassId& id) {
    std::unique_ptr<ByteSource> source;
    if (StgResult result = FileSource_Open(path, StgReadShared, source)) return result;
    // Starts at 0, so an empty file is compared as 0 and not as what happened to lie there.
    std::uint64_t magic = 0;
    std::size_t done = 0;
    if (StgResult result = source->ReadAt(0, &magic, sizeof magic, done)) return result;
    // Tested before the container is built, so a file of another kind gets this result and not a
    // fault from its parsing.
    if (magic != kContainerMagic) return MK_E_INVALIDEXTENSION;
    std::unique_ptr<CompoundStorage> root;
    if (StgResult result = StgOpenStorageOnILockBytes(std::move(source), StgReadShared, root)) return result;
    id = root->GetClass();
    return S_OK;
}

int StgErrorCode(StgResult result, bool building) {
    if (result == STG_E_OVERWRITTEN) return ErrorFileLost;
    switch (result) {
        // While building, a missing file has a code of its own; later it is ErrorFileMissing, the
        // same as for a missing folder.
        case STG_E_FILENOTFOUND:
        case MK_E_CANTOPENFILE: return building ? ErrorNoFile : ErrorFileMissing;
        case STG_E_PATHNOTFOUND: return building ? ErrorNoFolder : ErrorFileMissing;
        case STG_E_FILEALREADYEXISTS: return building ? ErrorFileExists : ErrorFileFault;
        case STG_E_INVALIDNAME: return building ? ErrorBadHeader : ErrorFileFault;
        case STG_E_ACCESSDENIED: return ErrorNoPermission;
        case STG_E_DISKISWRITEPROTECTED: return ErrorWriteProtected;
        case STG_E_NOMOREFILES: return ErrorNoMoreFiles;
        case STG_E_SEEKERROR:
        case STG_E_READFAULT: return ErrorReadFault;
        case STG_E_WRITEFAULT: return ErrorWriteFault;
        case STG_E_INVALIDHANDLE: return ErrorFileLost;
        case STG_E_INVALIDHEADER:
        case STG_E_OLDFORMAT: return ErrorBadHeader;
        case STG_E_INSUFFICIENTMEMORY: return ErrorFileMemory;
        case STG_E_MEDIUMFULL: return ErrorDiskFull;
        case STG_E_LOCKVIOLATION:
        case STG_E_INUSE: return ErrorFileHeld;
        case STG_E_TOOMANYOPENFILES: return ErrorTooManyFiles;
        case MK_E_INVALIDEXTENSION: return ErrorNoFamilyFile;
        case STG_E_OLDDLL: return ErrorOldFileLibrary;
        case STG_E_SHAREREQUIRED: return ErrorNoSharing;
        case STG_E_INVALIDFUNCTION:
        case STG_E_INVALIDPOINTER:
        case STG_E_INVALIDPARAMETER:
        case STG_E_INVALIDFLAG:
        case STG_E_ABNORMALAPIEXIT:
        case STG_E_UNKNOWN:
        case STG_E_UNIMPLEMENTEDFUNCTION: return ErrorFileMisused;
        // S_OK ends up here too, so test for success before the call.
        default: return ErrorFileFault;
    }
}
