// Which ids are given out, and what becomes of released ones.
//
// Every id that can be given out next has an empty stream already, and "chunk" streams hold space for more:
// so notes can still be written when the disk is nearly full. An id is free when its stream is empty; what
// the counters say comes second.
#include "storage/objects/object_store.h"

#include <algorithm>
#include <set>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/file/switches.h"
#include "storage/objects/object_journal.h"
#include "storage/pages/undo.h"
#include "storage/records/aux_record.h"
#include "texts/labels.h"
#include "texts/storage.h"

namespace {

constexpr std::uint64_t BytesPerId = 128;  // space that a chunk keeps for one stream
constexpr FILEID MaxFileId = (FILEID{1} << 48) - 1;

// A record of released ids: the next record, six ids, how many of them are used. Only the first one may be
// part full.
constexpr int ListIdsAt = 4, ListCountAt = 40, IdsPerRecord = 6;

ObjectHooks hooks;

// Contents before the pending action, and after it while it is undone.
struct ObjectUndo {
    std::unique_ptr<ObjectJournal> before, after;
    std::set<FILEID> unjournaled;  // new objects that only the container holds
    std::vector<FILEID> released;  // by a commit that hasn't succeeded yet
    int commits = 0;               // when the action began: an older one's copies are of no use
    bool reverted = false;         // the container went back by itself, to the last commit or Undo_Save
};

struct PicturePolicy {
    bool only_shown = false;
};

ObjectUndo& UndoOf(const FamilyFile& file) {
    ObjectUndo& undo = File_State<ObjectUndo>(file);
    if (undo.commits != file.undo.commits) undo = {.commits = file.undo.commits};
    return undo;
}

long Setting(int label, long fallback, long most) {
    return std::clamp(Ini_GetLong(Db_IniSection(), Label(label), fallback), 0L, most);
}

void PushId(FamilyFile& file, HeaderField list, FILEID id) {
    RecordNo first = file.header.Get32(list);
    std::uint8_t* record = first ? Aux_GetForWrite(file, first) : nullptr;
    if (!record || record[ListCountAt] >= IdsPerRecord) {
        const RecordNo next = std::exchange(first, Aux_Alloc(file, FILEID_FIDFREE, 0));
        record = Aux_GetForWrite(file, first);
        Store32(record, next);
        file.header.Set32(list, first);
    }
    StoreFileId(record + ListIdsAt + 6 * record[ListCountAt]++, id);
}

// The id added last, 0 when there is none.
FILEID PopId(FamilyFile& file, HeaderField list) {
    const RecordNo first = file.header.Get32(list);
    if (first == 0) return 0;
    const bool sound = first < Aux_GetCount(file) && Aux_GetType(file, first) == FILEID_FIDFREE;
    const int count = sound ? Aux_Get(file, first)[ListCountAt] : 0;
    if (count < 1 || count > IdsPerRecord) {
        file.header.Set32(list, 0);  // damaged: the ids in it are lost, nothing else
        return 0;
    }
    std::uint8_t* record = Aux_GetForWrite(file, first);
    const FILEID id = LoadFileId(record + ListIdsAt + 6 * (count - 1));
    record[ListCountAt] = static_cast<std::uint8_t>(count - 1);
    if (count == 1) {
        file.header.Set32(list, Load32(record));
        Aux_Free(file, first);
    }
    return id;
}

// The ids added last, the newest first.
std::vector<FILEID> NewestIds(const FamilyFile& file, HeaderField list, std::uint32_t wanted) {
    std::vector<FILEID> ids;
    for (RecordNo n = file.header.Get32(list); n != 0 && n < Aux_GetCount(file) && ids.size() < wanted;) {
        const std::uint8_t* record = Aux_Get(file, n);
        for (int i = std::min<int>(record[ListCountAt], IdsPerRecord); i-- > 0 && ids.size() < wanted;)
            ids.push_back(LoadFileId(record + ListIdsAt + 6 * i));
        n = Load32(record);
    }
    return ids;
}

std::u16string ChunkName(int n) { return Text_Format(u"CHUNK%05d", {static_cast<long long>(n)}); }

void SetSize(const FamilyFile& file, CompoundStream& stream, std::uint64_t size) {
    const StgResult result = stream.SetSize(size);
    if (result == STG_E_MEDIUMFULL) Error(ErrorCantGrow);
    if (result != S_OK) Db_RaiseStorageError(file, result, 0);
}

// Makes empty streams for the ids behind the limit, which moves up. An element that is there already is left
// alone: its id won't be given out. A full disk ends it early; when nothing was made, it is ErrorCantGrow.
void Reserve(FamilyFile& file, std::uint64_t count) {
    const WaitBoxScope box(Text::Reserving);
    WaitBox_SetRange(0, 100);
    const FILEID from = file.header.GetFileId(HdrFileIdLimit) + 1;
    FILEID id = from;
    for (bool full = false; id < from + count; ++id) {
        std::unique_ptr<CompoundStream> stream;
        Db_Retry(file, [&] {
            const StgResult result = file.storage->CreateStream(ObjStore_StreamName(id), false, stream);
            full = result == STG_E_MEDIUMFULL;
            return full || result == STG_E_FILEALREADYEXISTS ? S_OK : result;
        });
        if (full) break;
        WaitBox(static_cast<long long>(id - from), static_cast<long long>(count));
    }
    if (id == from) Error(ErrorCantGrow);
    file.header.SetFileId(HdrFileIdLimit, id - 1);
}

void FillChunks(FamilyFile& file) {
    const std::uint64_t size =
        static_cast<std::uint64_t>(Setting(Name::ObjectChunkSizeKey, 400, 100000)) * BytesPerId;
    for (int i = 0; i < file.header.Get16(HdrChunkCount); ++i) {
        std::unique_ptr<CompoundStream> chunk;
        if (file.storage->OpenStream(ChunkName(i), chunk) == S_OK) SetSize(file, *chunk, size);
    }
}

// More ids: from the space of a chunk when one is left, else a new block, with the chunks filled up again.
void ReserveMore(FamilyFile& file) {
    for (int i = 0; i < file.header.Get16(HdrChunkCount); ++i) {
        std::unique_ptr<CompoundStream> chunk;
        if (file.storage->OpenStream(ChunkName(i), chunk) != S_OK || chunk->Size() < BytesPerId) continue;
        const std::uint64_t ids = chunk->Size() / BytesPerId;
        SetSize(file, *chunk, 0);
        Reserve(file, ids);
        return;
    }
    Reserve(file, static_cast<std::uint64_t>(std::max(Setting(Name::ObjectIdsAheadKey, 400, 100000), 1L)));
    FillChunks(file);
}

void CreateChunks(FamilyFile& file) {
    const int count = static_cast<int>(Setting(Name::ObjectChunksKey, 5, 100));
    file.header.Set16(HdrChunkCount, static_cast<std::uint16_t>(count));
    for (int i = 0; i < count; ++i) {
        std::unique_ptr<CompoundStream> chunk;
        Db_Retry(file, [&] { return file.storage->CreateStream(ChunkName(i), true, chunk); });
    }
    ReserveMore(file);
}

// Leaves an empty stream in the object's place: the id can be given out again.
void Empty(FamilyFile& file, FILEID id) {
    if (id == 0) return;
    if (hooks.drop) hooks.drop(file, id);
    std::unique_ptr<CompoundStream> stream;
    Db_Retry(file, [&] { return file.storage->CreateStream(ObjStore_StreamName(id), true, stream); });
}

bool IsFree(const FamilyFile& file, FILEID id) {
    const std::u16string name = ObjStore_StreamName(id);
    std::unique_ptr<CompoundStorage> storage;
    if (file.storage->OpenStorage(name, storage) == S_OK) return false;
    std::unique_ptr<CompoundStream> stream;
    const StgResult result = file.storage->OpenStream(name, stream);
    if (result == S_OK) return stream->Size() == 0;
    return result == STG_E_FILENOTFOUND && id > file.header.GetFileId(HdrFileIdLimit);
}

void OnCreate(FamilyFile& file, const NewFile&) {
    if (!Db_RunsAsBatch()) CreateChunks(file);
}

void OnCommit(FamilyFile& file) {
    const UndoState state = Cache_GetUndoState(file);
    if (state != UndoChanged && state != UndoRedone) return;
    std::vector<FILEID>& released = UndoOf(file).released;
    while (const FILEID id = PopId(file, HdrPendingFileIds)) {
        PushId(file, HdrFreedFileIds, id);
        released.push_back(id);
    }
    for (const FILEID id : released) Empty(file, id);
    file.header.SetFileId(HdrCommittedFileId, file.header.GetFileId(HdrNextFileId));
    file.header.Set32(HdrTakenFileIds, 0);
}

// What the undone action created is dropped. The list of freed ids is back as it was before.
void OnGiveUp(FamilyFile& file) {
    DbHeader& header = file.header;
    const auto drop = [&](FILEID id) {
        Empty(file, id);
        // Whoever takes the action back once more would bring its content back.
        if (UndoOf(file).before) UndoOf(file).before->Forget(id);
    };
    for (FILEID id = header.GetFileId(HdrCommittedFileId); id < header.GetFileId(HdrNextFileId); ++id) drop(id);
    for (const FILEID id : NewestIds(file, HdrFreedFileIds, header.Get32(HdrTakenFileIds))) drop(id);
    header.SetFileId(HdrNextFileId, header.GetFileId(HdrCommittedFileId));
    header.Set32(HdrTakenFileIds, 0);
    UndoOf(file).released.clear();
    UndoOf(file).unjournaled.clear();
}

// A failure, of which the user has read, mustn't keep other modules from taking part in the undo. What can't
// be saved first is not overwritten.
template <class Step>
bool Shielded(Step step) {
    try {
        step();
        return true;
    } catch (const ProgramError&) {
        return false;
    }
}

void SaveAfter(FamilyFile& file, ObjectUndo& undo) {
    undo.after = std::make_unique<ObjectJournal>();
    for (const auto& [id, copy] : undo.before->Copies()) undo.after->Save(file, id);
}

void OnUndo(FamilyFile& file) {
    ObjectUndo& undo = UndoOf(file);
    if (!undo.before) return;
    const bool reverted = std::exchange(undo.reverted, false);
    Shielded([&] {
        if (!reverted) SaveAfter(file, undo);
        if (!reverted || file.undo.saved) undo.before->Restore(file);
    });
}

void OnRedo(FamilyFile& file) {
    const ObjectUndo& undo = UndoOf(file);
    if (undo.after) Shielded([&] { undo.after->Restore(file); });
}

// The undo after a failed commit opens the container again as it was committed last. Redo is left with what
// the journal could take; with less than all there is none.
void OnRelease(FamilyFile& file) {
    if (!file.undo.half_written || file.undo.state == UndoUndone) return;
    ObjectUndo& undo = UndoOf(file);
    undo.reverted = undo.before != nullptr;
    const bool kept = !undo.before || Shielded([&] { SaveAfter(file, undo); });
    if (!kept || !undo.unjournaled.empty()) file.undo.redo_lost = true;
}

// Streams in an object's storage that an id of its own goes with begin with this character.
char16_t PartMark() { return ToUtf16(Label(Name::AttachmentStream)).at(0); }

}  // namespace

void ObjStore_Startup() {
    File_SetHooks(FileModule::Objects, {.create = OnCreate,
                                        .commit = OnCommit,
                                        .undo = OnUndo,
                                        .redo = OnRedo,
                                        .give_up = OnGiveUp,
                                        .release = OnRelease});
}

void ObjStore_TakeOnlyWhatIsShown(FamilyFile& target) { File_State<PicturePolicy>(target).only_shown = true; }
bool ObjStore_TakesOnlyWhatIsShown(const FamilyFile& target) {
    return File_State<PicturePolicy>(target).only_shown;
}

void ObjStore_SetHooks(const ObjectHooks& functions) { hooks = functions; }
const ObjectHooks& ObjStore_GetHooks() { return hooks; }

FILEID ObjStore_NewFileId(FamilyFile& file, ObjKind kind) {
    DbHeader& header = file.header;
    Cache_MarkChanged(file);
    // A file that never reserved ids has used all those below the next one.
    if (header.GetFileId(HdrFileIdLimit) == 0)
        header.SetFileId(HdrFileIdLimit, header.GetFileId(HdrNextFileId) - 1);
    ObjectUndo& undo = UndoOf(file);
    // What a failed commit put on the list may still come back with an undo.
    const bool reuses = kind == ObjKind::Stream && undo.released.empty();
    for (;;) {
        FILEID id = reuses ? PopId(file, HdrFreedFileIds) : 0;
        if (id != 0) {
            header.Set32(HdrTakenFileIds, header.Get32(HdrTakenFileIds) + 1);
        } else {
            id = header.GetFileId(HdrNextFileId);
            if (id >= MaxFileId) Error(ErrorTooManyObjects);
            header.SetFileId(HdrNextFileId, id + 1);
            // The parts of a storage object come next.
            while (id + (kind == ObjKind::Storage ? 3 : 0) > header.GetFileId(HdrFileIdLimit))
                ReserveMore(file);
        }
        if (!IsFree(file, id)) continue;
        if (kind == ObjKind::Stream) {
            std::unique_ptr<CompoundStream> stream;
            Db_Retry(file, [&] { return file.storage->CreateStream(ObjStore_StreamName(id), true, stream); });
        } else {
            file.storage->DestroyElement(ObjStore_StreamName(id));
        }
        undo.unjournaled.insert(id);
        return id;
    }
}

void ObjStore_FreeFileId(FamilyFile& file, FILEID id) {
    if (id == 0) return;
    if (hooks.drop) hooks.drop(file, id);
    PushId(file, HdrPendingFileIds, id);
}

void ObjStore_JournalObject(FamilyFile& file, FILEID id) {
    if (id == 0) return;
    Cache_MarkChanged(file);
    ObjectUndo& undo = UndoOf(file);
    if (!undo.before) undo.before = std::make_unique<ObjectJournal>();
    undo.before->Save(file, id);
    undo.unjournaled.erase(id);
}

FILEID ObjStore_CopyObject(const FamilyFile& source, FILEID id, FamilyFile& target, bool is_storage) {
    if (id == 0) return 0;
    const std::u16string name = ObjStore_StreamName(id);
    if (!is_storage) {
        std::unique_ptr<CompoundStream> from, to;
        Db_Retry(source, [&] { return source.storage->OpenStream(name, from); });
        Bytes bytes(from->Size());
        std::size_t done = 0;
        Db_Retry(source, [&] { return from->ReadAt(0, bytes.data(), bytes.size(), done); });
        if (done < bytes.size()) Error(ErrorFileFault);
        const FILEID copy = ObjStore_NewFileId(target, ObjKind::Stream);
        Db_Retry(target, [&] { return target.storage->OpenStream(ObjStore_StreamName(copy), to); });
        Db_Retry(target, [&] { return to->WriteAt(0, bytes.data(), bytes.size(), done); });
        if (done < bytes.size()) Error(ErrorFileFault);
        return copy;
    }
    if (hooks.drop) hooks.drop(source, id);
    std::unique_ptr<CompoundStorage> from, to;
    Db_Retry(source, [&] { return source.storage->OpenStorage(name, from); });
    const FILEID copy = ObjStore_NewFileId(target, ObjKind::Storage);
    for (const CompoundElement& element : from->Elements())
        if (element.kind == 2 && element.name[0] == PartMark()) ObjStore_NewFileId(target, ObjKind::Part);
    Db_Retry(target, [&] { return target.storage->CreateStorage(ObjStore_StreamName(copy), true, to); });
    Db_Retry(target, [&] { return from->CopyTo(*to); });
    return copy;
}

void ObjStore_RenameOldStreams(FamilyFile& file) {
    const WaitBoxScope box(Text::Renaming);
    FILEID highest = 0;
    for (const CompoundElement& element : file.storage->Elements()) {
        const auto known = [&](std::optional<FILEID> id) {
            return id && *id < file.header.GetFileId(HdrNextFileId);
        };
        if (const auto id = ObjStore_ParsePlainName(element.name); known(id)) {
            highest = std::max(highest, *id);
            Db_Retry(file,
                     [&] { return file.storage->RenameElement(element.name, ObjStore_StreamName(*id)); });
        } else if (const auto renamed = ObjStore_ParseStreamName(element.name); known(renamed)) {
            highest = std::max(highest, *renamed);
        }
    }
    file.header.SetFileId(HdrFileIdLimit, highest);
    file.header.SetFileId(HdrNextFileId, highest + 1);
    file.header.Set32(HdrFreedFileIds, 0);
    CreateChunks(file);
}

void ObjStore_RenameSubStreams(FamilyFile& file) {
    for (const CompoundElement& element : file.storage->Elements()) {
        std::unique_ptr<CompoundStorage> object;
        if (element.kind != 1 || !ObjStore_ParseStreamName(element.name)) continue;
        if (file.storage->OpenStorage(element.name, object) != S_OK) continue;
        for (const char16_t* name : {u"OBJSITE.DB", u"THUMBNAIL.DB", u"OBJATTCH.DB", u"IMAGE.DB"})
            object->RenameElement(name, PartMark() + std::u16string(name));
    }
}
