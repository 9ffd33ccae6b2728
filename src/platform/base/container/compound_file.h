#pragma once
// Container files: streams and folders of streams in one file, changed all-or-nothing at each commit of the
// root. The calls answer result codes; they don't throw.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum StgResult : std::uint32_t {
    S_OK = 0,
    STG_E_INVALIDFUNCTION = 0x80030001,
    STG_E_FILENOTFOUND = 0x80030002,
    STG_E_PATHNOTFOUND = 0x80030003,
    STG_E_TOOMANYOPENFILES = 0x80030004,
    STG_E_ACCESSDENIED = 0x80030005,
    STG_E_INVALIDHANDLE = 0x80030006,
    STG_E_INSUFFICIENTMEMORY = 0x80030008,
    STG_E_INVALIDPOINTER = 0x80030009,
    STG_E_NOMOREFILES = 0x80030012,
    STG_E_DISKISWRITEPROTECTED = 0x80030013,
    STG_E_SEEKERROR = 0x80030019,
    STG_E_WRITEFAULT = 0x8003001D,
    STG_E_READFAULT = 0x8003001E,
    STG_E_LOCKVIOLATION = 0x80030021,
    STG_E_FILEALREADYEXISTS = 0x80030050,
    STG_E_INVALIDPARAMETER = 0x80030057,
    STG_E_MEDIUMFULL = 0x80030070,
    STG_E_ABNORMALAPIEXIT = 0x800300FA,
    STG_E_INVALIDHEADER = 0x800300FB,
    STG_E_INVALIDNAME = 0x800300FC,
    STG_E_UNKNOWN = 0x800300FD,
    STG_E_UNIMPLEMENTEDFUNCTION = 0x800300FE,
    STG_E_INVALIDFLAG = 0x800300FF,
    STG_E_INUSE = 0x80030100,
    STG_E_OLDFORMAT = 0x80030104,
    STG_E_OLDDLL = 0x80030105,
    STG_E_SHAREREQUIRED = 0x80030106,
    MK_E_CANTOPENFILE = 0x800401EA,
    MK_E_INVALIDEXTENSION = 0x800401E6,
};

struct ClassId {
    std::uint8_t bytes[16] = {};
    bool operator==(const ClassId&) const = default;
};
ClassId CLSIDFromString(std::string_view text);  // the null id when it doesn't parse

enum StgMode {
    StgRead = 0x10,
    StgWrite = 0x11,
    StgReadWrite = 0x12,
    StgReadShared = 0x20,
    StgCreate = 0x1000
};

// Where a container's bytes lie. The container touches the file only through this.
class ByteSource {
  public:
    virtual ~ByteSource() = default;
    // Fewer bytes than asked are read only at the end of the source.
    virtual StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) = 0;
    virtual StgResult WriteAt(std::uint64_t offset, const void* bytes, std::size_t count,
                              std::size_t& done) = 0;
    // To the disk: what was written before it outlasts a power cut. What comes after may reach the disk in
    // any order, or in part.
    virtual StgResult Flush() = 0;
    // The same for these bytes; the others may wait.
    virtual StgResult FlushRange(std::uint64_t offset, std::uint64_t count) {
        return (void)offset, (void)count, Flush();
    }
    virtual StgResult SetSize(std::uint64_t size) = 0;  // growing takes the space and fills it with zeros
    virtual StgResult Size(std::uint64_t& size) = 0;
};

class CompoundStream {
  public:
    virtual ~CompoundStream() = default;
    // Success may move fewer bytes at the end of the stream: test `done`. The grown area reads as zeros.
    virtual StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) = 0;
    virtual StgResult WriteAt(std::uint64_t offset, const void* bytes, std::size_t count,
                              std::size_t& done) = 0;
    virtual StgResult SetSize(std::uint64_t size) = 0;  // really takes the space
    virtual std::uint64_t Size() const = 0;
};

struct CompoundElement {
    std::u16string name;
    int kind = 0;  // 1 storage, 2 stream
    std::uint64_t size = 0;
};

// A folder of streams, or the root. An element is open once at a time: a second open gives
// STG_E_ACCESSDENIED, and so does destroying, replacing or renaming an open one. Destroying the object closes
// it; with the root, what wasn't committed is dropped and everything still open below it is dead.
// Names have 1 to 31 units without / \ : ! and are compared without case.
class CompoundStorage {
  public:
    virtual ~CompoundStorage() = default;
    virtual StgResult SetClass(const ClassId& id) = 0;
    virtual ClassId GetClass() const = 0;
    // Without `replace` they fail when the name exists and never touch the element.
    virtual StgResult CreateStream(std::u16string_view name, bool replace,
                                   std::unique_ptr<CompoundStream>& out) = 0;
    virtual StgResult CreateStorage(std::u16string_view name, bool replace,
                                    std::unique_ptr<CompoundStorage>& out) = 0;
    virtual StgResult OpenStream(std::u16string_view name, std::unique_ptr<CompoundStream>& out) = 0;
    virtual StgResult OpenStorage(std::u16string_view name, std::unique_ptr<CompoundStorage>& out) = 0;
    virtual StgResult DestroyElement(std::u16string_view name) = 0;
    virtual StgResult RenameElement(std::u16string_view old_name, std::u16string_view new_name) = 0;
    virtual std::vector<CompoundElement> Elements() const = 0;  // a snapshot; shorter names first
    virtual StgResult CopyTo(CompoundStorage& other) = 0;       // replaces elements of the same name
    // At the root: everything since the last commit, all or nothing, on the disk when it returns. Below the
    // root: nothing to do. Commit as often as you like: it costs one flush and writes what has changed (in
    // sectors of 512 bytes, twice), whatever the size of the file; nothing when nothing has changed.
    // When it fails (STG_E_MEDIUMFULL) the changes are still there, and it may be called again.
    virtual StgResult Commit() = 0;
    virtual bool ReadOnly() const = 0;
};

StgResult GetClassFile(const std::string& path, ClassId& id);
StgResult StgCreateDocfile(const std::string& path, int mode, std::unique_ptr<CompoundStorage>& root);
StgResult StgOpenStorage(const std::string& path, int mode, std::unique_ptr<CompoundStorage>& root);
StgResult StgOpenStorageOnILockBytes(std::unique_ptr<ByteSource> source, int mode,
                                     std::unique_ptr<CompoundStorage>& root);
// The same with a new, empty container in the source.
StgResult StgCreateDocfileOnILockBytes(std::unique_ptr<ByteSource> source,
                                       std::unique_ptr<CompoundStorage>& root);

// The error code that callers raise for a result; `building` while a file is being made or opened.
int StgErrorCode(StgResult result, bool building = false);
