#pragma once
// An open family file: the handle through which everything else reaches the family data.
//
// A family file is one container (platform/base/container/compound_file.h). Individuals, auxiliary records
// and the indexes lie in streams of 4,096-byte pages, reached through page_cache.h; the header is kept here,
// whole, and changed in place. Every change belongs to an undoable action (undo.h). lifecycle.h creates,
// opens and closes.

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/container/compound_file.h"
#include "storage/records/marks.h"
#include "storage/types.h"

// The streams of the file, in the order in which they are made and written.
enum FileStream {
    StreamInd,          // IND.DB: individuals
    StreamAux,          // AUX.DB: marriages, chains, texts, attachments, sources, styles
    StreamGeneral,      // GENERAL.DB: the header
    StreamNameIndex,    // NAME.NDX
    StreamBirthIndex,   // BIRTH.NDX
    StreamSourceIndex,  // SOURCE.NDX
    FileStreamCount
};

// Where the header's fields stand. Preferences, style slots, indexes and so on belong to their own modules,
// which name the places inside them.
enum HeaderField : int {
    HdrProgramMajor = 4,        // 16 bits: version of the program that last wrote the file
    HdrProgramMinor = 6,        // 16
    HdrFormatVersion = 8,       // 16
    HdrFormatNotice = 12,       // 600 bytes: 16-bit text that names the format
    HdrCompatibility = 614,     // 16: a file with another value than 0 isn't for this program
    HdrIndTableSize = 616,      // 32: record slots, whether in use or free
    HdrIndCount = 620,          // 32: individuals in use
    HdrIndFreeList = 624,       // 32
    HdrAuxTableSize = 628,      // 32
    HdrAuxCount = 632,          // 32: records in use
    HdrAuxFreePages = 636,      // 32
    HdrNameIndex = 640,         // 28 bytes
    HdrBirthIndex = 668,        // 28 bytes
    HdrNameTabs = 696,          // 28 tabs of 116 bytes
    HdrNextFileId = 3944,       // FILEID
    HdrFileIdLimit = 3950,      // FILEID
    HdrCommittedFileId = 3956,  // FILEID
    HdrChunkCount = 3962,       // 16
    HdrTakenFileIds = 3964,     // 32
    HdrFreedFileIds = 3968,     // 32
    HdrPendingFileIds = 3972,   // 32
    HdrUncleanCloses = 3976,    // 16
    HdrOpenVersion = 3978,      // 16: format version when the file was last opened
    HdrClipboardAttch = 3980,   // 32
    HdrPendingAttch = 3984,     // 32: attachment that the next commit deletes
    HdrBookRoot = 3988,         // 32
    HdrBookField = 3992,        // 32
    HdrGroupList = 3996,        // 32
    HdrGroupStamp = 4000,       // 32
    HdrSourceIndex = 4004,      // 28 bytes
    HdrSourceCursor = 4032,     // 10 bytes
    HdrCitationCounter = 4042,  // 32
    HdrPreferences = 4046,      // 512 bytes, of which the preferences take 178
    HdrPermanentStyles = 4558,  // 98 record numbers
    HdrRevertStyle = 4950,      // 32
    HdrRevertNumber = 4954,     // 16
    HdrParkedStyle = 4958,      // 32
    HdrExtension = 4962,        // 1,754 bytes
    HdrJournalList = 4962,      // 32
    HdrFactLabels = 4966,       // 32
    HeaderSize = 6716
};

inline constexpr int CurrentFormatVersion = 33;

// The image of GENERAL.DB.
struct DbHeader {
    std::array<std::uint8_t, HeaderSize> bytes{};

    std::uint8_t* At(int offset) { return bytes.data() + offset; }
    const std::uint8_t* At(int offset) const { return bytes.data() + offset; }
    std::uint16_t Get16(int offset) const { return Load16(At(offset)); }
    std::uint32_t Get32(int offset) const { return Load32(At(offset)); }
    FILEID GetFileId(int offset) const { return LoadFileId(At(offset)); }
    void Set16(int offset, std::uint16_t value) { Store16(At(offset), value); }
    void Set32(int offset, std::uint32_t value) { Store32(At(offset), value); }
    void SetFileId(int offset, FILEID id) { StoreFileId(At(offset), id); }
    bool operator==(const DbHeader&) const = default;
};

enum UndoState {
    UndoNothing = 0,     // nothing pending
    UndoChanged = 1,     // changed since the last commit
    UndoUndone = 2,      // the pending action is undone
    UndoRedone = 3,      // the undone action is redone
    UndoCommitting = 4,  // a commit step writes pages of its own
};

// The pending action, for undo.h.
struct UndoLog {
    UndoState state = UndoNothing;
    int action = 0;             // its code, 0 for one without a name
    bool held = false;          // further actions join it
    bool finished = false;      // it is complete and only waits to be saved
    bool half_written = false;  // a commit failed: the streams hold part of it
    bool redo_lost = false;     // it is undone, and part of it is gone for good
    bool unsaved = false;       // it changed since Undo_Save
    bool saved = false;         // the container may hold a copy of it (saved_action.h)
    bool save_failed = false;   // and the user was told
    int commits = 0;     // since the file was opened; a module's notes for undo hold until the next one
    DbHeader committed;  // the header as it was committed last
    DbHeader undone;     // as the action left it, while it is undone
};

struct PageCache;

struct FamilyFile {
    FamilyFile();
    // Abandons what wasn't committed and lets go of the file. Db_Close is the way to close it.
    ~FamilyFile();
    FamilyFile(const FamilyFile&) = delete;
    FamilyFile& operator=(const FamilyFile&) = delete;

    bool IsReadOnly() const { return read_only; }
    std::uint8_t* GetPrefs() { return header.At(HdrPreferences); }
    const std::uint8_t* GetPrefs() const { return header.At(HdrPreferences); }

    // Whoever changes only the header calls Cache_MarkChanged, so that the next commit writes it.
    DbHeader header;
    std::string path;
    // The container, for modules that keep streams of their own in it. None while the file is let go of for a
    // copy.
    std::unique_ptr<CompoundStorage> storage;
    std::array<std::unique_ptr<CompoundStream>, FileStreamCount> streams;

    bool read_only = false;
    std::string
        private_copy;  // where an older file that is read-only is brought up to date; removed with the handle
    bool building = false;  // being made or opened: a missing or existing file is then an error of its own
    bool default_locale = false;  // opened under the program's default locale

    // Individuals deleted since the last commit, linked through IND_NEXT_FREE. The commit puts them on the
    // free list.
    RecordNo deleted_individuals = 0;
    MarkSet marks;  // individuals that carry the work mark IND_TEMP_1

    // The insides of page_cache.h, undo.h and File_State.
    std::unique_ptr<PageCache> pages;
    UndoLog undo;
    mutable std::vector<std::shared_ptr<void>> states;
};

inline int Db_GetFormatVersion(const FamilyFile& file) { return file.header.Get16(HdrFormatVersion); }
inline int Db_GetOpenVersion(const FamilyFile& file) { return file.header.Get16(HdrOpenVersion); }
inline int Db_GetProgramMajor(const FamilyFile& file) { return file.header.Get16(HdrProgramMajor); }
inline int Db_GetProgramMinor(const FamilyFile& file) { return file.header.Get16(HdrProgramMinor); }
// The generation of programs that wrote the file as it was found: 1.0, 1.1 or 2.0.
struct FormatGeneration {
    int major, minor;
};
inline FormatGeneration Db_GetFormatGeneration(const FamilyFile& file) {
    const int version = Db_GetOpenVersion(file) ? Db_GetOpenVersion(file) : Db_GetFormatVersion(file);
    return version > 17 ? FormatGeneration{2, 0} : FormatGeneration{1, version == 17};
}
inline bool Db_IsDefaultLocale(const FamilyFile& file) { return file.default_locale; }

// State that a module keeps with each open file: a struct of the module's own, made when first asked for and
// destroyed with the handle. It survives commit, undo and redo; file_hooks.h tells when to refresh it.
std::size_t File_NewStateSlot();
template <class T>
T& File_State(const FamilyFile& file) {
    static const std::size_t slot = File_NewStateSlot();
    if (file.states.size() <= slot) file.states.resize(slot + 1);
    if (!file.states[slot]) file.states[slot] = std::make_shared<T>();
    return *static_cast<T*>(file.states[slot].get());
}
