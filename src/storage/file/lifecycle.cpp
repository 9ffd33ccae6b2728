#include "storage/file/lifecycle.h"

#include <algorithm>
#include <utility>

#include "platform/base/container/cut_short.h"
#include "platform/base/container/overwriting.h"
#include "platform/base/container/table_check.h"
#include "platform/base/container/unfinished_file.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/file_place.h"
#include "platform/base/files/files.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "storage/backup/compressed_file.h"
#include "storage/books/books.h"
#include "storage/check/check_context.h"
#include "storage/file/format.h"
#include "storage/file/lineage.h"
#include "storage/file/old_formats.h"
#include "storage/file/old_formats_open.h"
#include "storage/file/preferences.h"
#include "storage/file/rescue.h"
#include "storage/file/streams.h"
#include "storage/file/switches.h"
#include "storage/indexes/groups.h"
#include "storage/indexes/name_index.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/saved_action.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/storage.h"

namespace {

constexpr int ProgramMajor = 8;

// By FileStream.
constexpr const char* stream_names[FileStreamCount] = {"IND.DB",   "AUX.DB",    "GENERAL.DB",
                                                       "NAME.NDX", "BIRTH.NDX", "SOURCE.NDX"};

// Empty streams that stand in the file while it is open for writing. Where one is found, the file wasn't
// closed.
constexpr const char* open_marks[] = {"EXTRA.DB", "SPILLINDEX.B", "SPILLLIST.DB"};

std::unique_ptr<FamilyFile> NewHandle(const std::string& path) {
    auto file = std::make_unique<FamilyFile>();
    file->path = path;
    file->default_locale =
        Locale_StringCompare(String_Load(Text::Locale), String_Load(Text::DefaultLocale), IgnoreCase) == 0;
    return file;
}

bool IsBlockCompressed() { return Db_IsSwitchedOn("FileIsBlockCompressed"); }

// A file that is taken hold of again is the same one, whatever lies at its path by then.
std::string PathToOpen(const FilePlace& place, const std::string& path) {
    return place.Is(path) ? path : place.Link();
}

void OpenContainer(FamilyFile& file) {
    const bool own_copy = !file.private_copy.empty();
    FilePlace& place = File_State<FilePlace>(file);
    const FilePlace before = place;  // the path may lead through it
    const std::string path = PathToOpen(before, file.path);
    Db_Retry(file, [&] {
        if (own_copy) return StgOpenStorage(file.private_copy, StgReadWrite, file.storage);
        place = FilePlace(path);
        if (!IsBlockCompressed())
            return StgOpenStorage(path, file.read_only ? StgReadShared : StgReadWrite, file.storage);
        std::unique_ptr<ByteSource> blocks = CreateMyILockBytes(path);
        if (!blocks) Error(ErrorCompressedFile);
        return StgOpenStorageOnILockBytes(std::move(blocks), StgReadShared, file.storage);
    });
    const ClassId found = file.storage->GetClass();
    if (found != ClassId{} && found != FamilyFileClass()) Error(ErrorBadHeader);
}

void OpenStream(FamilyFile& file, FileStream stream) {
    Db_Retry(file, [&] {
        const StgResult result =
            file.storage->OpenStream(ToUtf16(stream_names[stream]), file.streams[stream]);
        if (result == STG_E_FILENOTFOUND) Error(ErrorBadHeader);
        return result;
    });
}

void OpenStreams(FamilyFile& file) {
    for (int i = 0; i < FileStreamCount; ++i) {
        if (!file.streams[i]) OpenStream(file, static_cast<FileStream>(i));
    }
}

bool HasOpenMark(FamilyFile& file) {
    return std::any_of(std::begin(open_marks), std::end(open_marks), [&](const char* name) {
        std::unique_ptr<CompoundStream> stream;
        return file.storage->OpenStream(ToUtf16(name), stream) == S_OK;
    });
}

// From here on others can tell that the file is open, and what is written belongs to a new state of it.
void BeginWriting(FamilyFile& file) {
    Lineage_Begin(file);
    for (const char* name : open_marks) {
        std::unique_ptr<CompoundStream> stream;
        Db_Retry(file, [&] { return file.storage->CreateStream(ToUtf16(name), true, stream); });
    }
}

void CloseStreams(FamilyFile& file) {
    File_RunRelease(file);
    for (auto& stream : file.streams) stream.reset();
}

// Lets go of a file on disk, with all its data committed. A failure only means that the next open asks.
bool CloseContainer(std::unique_ptr<CompoundStorage>& storage) {
    bool done = true;
    if (!storage->ReadOnly()) {
        for (const char* name : open_marks) storage->DestroyElement(ToUtf16(name));
        done = storage->Commit() == S_OK;
    }
    storage.reset();
    return done;
}

// The same for one that was let go of as if the program had failed. What its handle learned of it last isn't
// in it yet.
bool CloseLeft(const std::string& path, const FamilyFile* handle = nullptr) {
    std::unique_ptr<CompoundStorage> storage;
    if (StgOpenStorage(path, StgReadWrite, storage) != S_OK) return false;
    if (handle) Lineage_Write(*handle, *storage);
    return CloseContainer(storage);
}

void WriteNotice(DbHeader& header) {
    for (std::size_t i = 0; i < FormatNotice.size(); ++i)
        header.Set16(HdrFormatNotice + 2 * static_cast<int>(i), FormatNotice[i]);
}

void ReadHeader(FamilyFile& file, bool repairing) {
    std::size_t done = 0;
    Db_Retry(file,
             [&] { return file.streams[StreamGeneral]->ReadAt(0, file.header.At(0), HeaderSize, done); });
    // Before anything else is believed or changed: is the file for this program at all?
    const int version = Db_GetFormatVersion(file);
    if (done < HdrFormatNotice) Error(ErrorFileFault);
    if (version > CurrentFormatVersion) Error(ErrorNewerFormat);
    if (!Db_IsReadable(version)) Error(ErrorFormatTooOld);
    if (done < static_cast<std::size_t>(Db_HeaderSize(version))) Error(ErrorFileFault);
    if (repairing) return WriteNotice(file.header);  // what follows may be the very damage
    if (file.header.Get16(HdrCompatibility) != 0) Error(ErrorNeedsNewerProgram);
    for (std::size_t i = 0; i < FormatNotice.size(); ++i) {
        const char16_t expected = FormatNotice[i];
        if (expected >= u'0' && expected <= u'9') continue;
        if (file.header.Get16(HdrFormatNotice + 2 * static_cast<int>(i)) != expected) Error(ErrorForeignFile);
    }
}

// A new container with the same in it. Without it, when something fails.
std::unique_ptr<CompoundStorage> CopyContainer(const FamilyFile& file, const std::string& path, int mode) {
    std::unique_ptr<CompoundStorage> root;
    Db_Retry(file, [&] { return StgCreateDocfile(path, mode, root); });
    try {
        Db_Retry(file, [&] { return root->SetClass(file.storage->GetClass()); });
        Db_Retry(file, [&] { return file.storage->CopyTo(*root); });
        Db_Retry(file, [&] { return root->Commit(); });
    } catch (const ProgramError&) {
        root.reset();
        File_Delete(path);
        throw;
    }
    return root;
}

// A read-only file can't take new streams and names. They go into a copy that only this handle sees.
void WorkOnCopy(FamilyFile& file) {
    CloseStreams(file);
    file.private_copy = File_GetTempFileName("VKW");
    file.storage = CopyContainer(file, file.private_copy, StgReadWrite | StgCreate);
    OpenStream(file, StreamGeneral);
}

// Brings an older file up to date. On disk it stays as it was until the open's commit.
void Upgrade(FamilyFile& file, const OpenedFile& how) {
    if (!Db_HasSourceIndex(how.version)) {
        if (file.read_only) WorkOnCopy(file);
        Db_DestroyElement(file, stream_names[StreamSourceIndex]);
        file.streams[StreamSourceIndex] = Db_CreateStream(file, stream_names[StreamSourceIndex]);
    }
    Db_UpgradeHeader(file.header, how);
}

// How many records there are, the streams tell themselves. With a damaged number people would be out of
// reach, and new ones written over them.
void MendTableSizes(FamilyFile& file) {
    const auto mend = [&](FileStream stream, HeaderField field, std::size_t record_size) {
        const std::uint64_t size = file.streams[stream]->Size();
        if (size % PageSize == 0) file.header.Set32(field, static_cast<std::uint32_t>(size / record_size));
    };
    mend(StreamInd, HdrIndTableSize, IndRecordSize);
    mend(StreamAux, HdrAuxTableSize, AuxRecordSize);
}

void BeginHeader(FamilyFile& file) {
    DbHeader& header = file.header;
    header.Set16(HdrProgramMajor, ProgramMajor);
    header.Set16(HdrFormatVersion, CurrentFormatVersion);
    WriteNotice(header);
    header.SetFileId(HdrNextFileId, 1);
    header.SetFileId(HdrCommittedFileId, 1);
}

// Did nobody else change the file while it was let go of? What is in memory would be written over that.
bool IsAsCommitted(const FamilyFile& file) {
    DbHeader stored;
    std::size_t done = 0;
    Db_Retry(file, [&] { return file.streams[StreamGeneral]->ReadAt(0, stored.At(0), HeaderSize, done); });
    return stored == file.undo.committed && Cache_IsCurrent(file);
}

using MakeContainer = StgResult (*)(const std::string& path, std::unique_ptr<CompoundStorage>& root);

std::unique_ptr<FamilyFile> Create(const std::string& path, MakeContainer make, const NewFile& kind) {
    std::unique_ptr<FamilyFile> file = NewHandle(path);
    file->building = true;
    Db_Retry(*file, [&] {
        const StgResult result = make(path, file->storage);
        if (result == STG_E_ACCESSDENIED) Error(ErrorCantCreate);  // the folder's fault: there is no file yet
        return result;
    });
    File_State<FilePlace>(*file) = FilePlace(path);
    try {
        Db_Retry(*file, [&] { return file->storage->SetClass(FamilyFileClass()); });
        for (int i = 0; i < FileStreamCount; ++i) file->streams[i] = Db_CreateStream(*file, stream_names[i]);
        BeginWriting(*file);
        BeginHeader(*file);
        File_RunCreate(*file, kind);
        Cache_MarkChanged(*file);
        Cache_Commit(*file);
    } catch (...) {
        file.reset();
        File_Delete(path);
        throw;
    }
    file->building = false;
    return file;
}

}  // namespace

void Db_Startup() {
    Cache_Init();
    ObjStore_Startup();
    DBPrefs_Startup();
    Group_Startup();
    Style_Startup();
    NameNdx_Startup();
    Check_Startup();
    Book_Startup();
}

std::unique_ptr<FamilyFile> Db_Create(const std::string& path) {
    return Db_CreateVersion(path, true, CurrentFormatVersion);
}

std::unique_ptr<FamilyFile> Db_CreateVersion(const std::string& path, bool full, int version) {
    const auto make = [](const std::string& at, std::unique_ptr<CompoundStorage>& root) {
        return StgCreateDocfile(at, StgReadWrite, root);
    };
    return Create(path, make, {version, full});
}

std::unique_ptr<FamilyFile> Db_CreateWork(const std::string& path, int version) {
    return Create(path, StgCreateUnfinished, {version, true});
}

std::unique_ptr<FamilyFile> Db_Open(const std::string& path) {
    if (Db_IsSwitchedOn("OpenDashNine")) {
        Ini_PutString(Db_IniSection(), "OpenDashNine", u"FALSE");
        std::unique_ptr<FamilyFile> file = Db_Repair(path);
        if (!file) ErrorLongJmp(ErrorNotOpened);  // the user has read why
        return file;
    }
    return Db_OpenWith(path, {});
}

std::unique_ptr<FamilyFile> Db_OpenWith(const std::string& path, OpenedFile how) {
    std::unique_ptr<FamilyFile> file = NewHandle(path);
    file->read_only = how.read_only || IsBlockCompressed() || File_WriteAccess(path) == FileAccess::Denied;
    file->building = true;
    OpenContainer(*file);
    const bool is_cut_short = StgIsCutShort(*file->storage);
    if (is_cut_short && !how.cut_short) Error(ErrorCutShort);
    OpenStream(*file, StreamGeneral);
    ReadHeader(*file, static_cast<bool>(how.converts));
    how.version = Db_GetFormatVersion(*file);
    DbHeader& header = file->header;
    if (!file->read_only) {
        how.unclean = HasOpenMark(*file);
        if (how.unclean && !Db_RunsAsBatch() &&
            Message_Show(String_Load(Text::Unclean), MessageOkCancel | MessageWarning, AnswerOk) !=
                AnswerOk) {
            Error(ErrorNotOpened);
        }
        BeginWriting(*file);
        if (is_cut_short) Lineage_NoteDamage(*file);
    }
    Upgrade(*file, how);
    OpenStreams(*file);
    MendTableSizes(*file);
    file->undo.committed = header;
    if (how.version == CurrentFormatVersion) SavedAction_Recover(*file);
    header.Set16(HdrOpenVersion, static_cast<std::uint16_t>(how.version));
    header.Set16(HdrFormatVersion, CurrentFormatVersion);
    if (header.Get16(HdrProgramMajor) < ProgramMajor) {
        header.Set16(HdrProgramMajor, ProgramMajor);
        header.Set16(HdrProgramMinor, 0);
    }
    header.SetFileId(HdrCommittedFileId, header.GetFileId(HdrNextFileId));
    header.Set32(HdrTakenFileIds, 0);
    header.Set32(HdrPendingFileIds, 0);
    if (how.unclean) {
        header.Set16(HdrUncleanCloses,
                     static_cast<std::uint16_t>(std::min(header.Get16(HdrUncleanCloses) + 1, 65535)));
    }
    // One commit for all of it: a file that was half brought up to date would never open again.
    Cache_SetHold(*file, how.version < CurrentFormatVersion);
    Db_UpgradeRecords(*file, how);
    if (!file->private_copy.empty()) Db_Retry(*file, [&] { return file->storage->Commit(); });
    File_RunOpen(*file, how);
    Cache_SetHold(*file, false);
    if (Attch_GetClipboard(*file)) Attch_SetClipboard(*file, 0);
    Cache_MarkChanged(*file);
    Cache_Commit(*file);
    file->undo.state = UndoNothing;  // a read-only file keeps in memory what its opening changed
    file->building = false;
    return file;
}

void Db_Close(std::unique_ptr<FamilyFile>& file) {
    if (!file) return;
    File_RunClose(*file);
    Lineage_End(*file);
    Db_CloseStorage(*file);
    file.reset();
}

void Db_Abandon(FamilyFile& file) noexcept {
    if (!file.storage) return;
    CloseStreams(file);
    const bool is_ours = !Stg_IsOverwritten(*file.storage);
    file.storage.reset();
    if (is_ours && !file.building && !file.read_only)
        CloseLeft(PathToOpen(File_State<FilePlace>(file), file.path), &file);
}

void Db_CloseStorage(FamilyFile& file) {
    Cache_SetHold(file, false);
    Cache_Commit(file);
    Db_Retry(file, [&] { return Db_Rescue(file); });  // it may have lost its place while it was written
    CloseStreams(file);
    if (Lineage_IsDamaged(file)) Lineage_NoteDamage(file, true);
    if (!file.read_only) Lineage_Write(file, *file.storage);
    CloseContainer(file.storage);
}

void Db_ReopenStorage(FamilyFile& file) {
    if (file.storage) {
        if (Stg_IsOverwritten(*file.storage)) Db_Retry(file, [&] { return Db_Rescue(file, true); });
        CloseStreams(file);
    }
    file.storage.reset();
    OpenContainer(file);
    OpenStreams(file);
    const bool was_lent = !file.undo.half_written;  // else it was let go of for a moment, by an undo
    if (was_lent && !file.read_only && !IsAsCommitted(file)) Error(ErrorFileLost);
    if (!file.read_only && !HasOpenMark(file)) {
        BeginWriting(file);
        Db_Retry(file, [&] { return file.storage->Commit(); });
    }
    file.undo.half_written = false;
    Db_ContinueCopy(file);  // the last one went with the container
}

bool Db_CloseCopy(const std::string& path) { return CloseLeft(path); }

void Db_ShowFileInfo(const FamilyFile& file) {
    const std::vector<TextArg> numbers = {static_cast<long long>(file.header.Get16(HdrUncleanCloses)),
                                          static_cast<long long>(Db_GetFormatVersion(file)),
                                          static_cast<long long>(Db_GetOpenVersion(file))};
    Message_Show(Text_Format(String_Load(Text::FileInfo), numbers), MessageOk | MessageNotice, AnswerOk);
}
