/*
 * Saves the pending action as one stream of the container, so that it outlasts a program that ends
 * before the commit. SavedAction_Write has Fill lay down the state, the header, the changed pages
 * and the group changes, then commits the container. SavedAction_Load has Load check such a stream
 * and make its contents the pending action again, by way of the page cache, and
 * SavedAction_Recover commits that.
 */
#include "storage/pages/saved_action.h"

#include <algorithm>
#include <span>

#include "platform/base/resources/texts.h"
#include "storage/file/streams.h"
#include "storage/indexes/group_store.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"

namespace {

constexpr const char* stream_name = "PENDING.DB";

// First the state, the first deleted individual, the number of changed pages, and the header. Then the pages,
// in blocks of the container as they lie in their own streams. Then 32-bit numbers: stream and number of each
// page, and the groups.
constexpr int StateAt = 0, DeletedAt = 4, PagesAt = 8, HeaderAt = 12;
// Three pages lie at 8,192, 12,288 and 16,384. The numbers follow at 20,480: 24 bytes for the
// pages, the rest for the groups.
constexpr std::uint64_t FirstPageAt = 2 * PageSize;
static_assert(HeaderAt + HeaderSize <= FirstPageAt);

// A write that ends early with S_OK counts as failed, which keeps SavedAction_Write from
// committing a stream that was cut short.
StgResult Put(CompoundStream& stream, std::uint64_t at, const void* bytes, std::size_t size) {
    std::size_t done = 0;
    const StgResult result = stream.WriteAt(at, bytes, size, done);
    return result == S_OK && done < size ? STG_E_WRITEFAULT : result;
}

StgResult Fill(const FamilyFile& file, CompoundStream& stream) {
    // An undone action has only a header: it tells which objects to remove.
    const bool undone = file.undo.state == UndoUndone;
    const std::vector<ChangedPage> pages = undone ? std::vector<ChangedPage>{} : Cache_GetChangedPages(file);
    Bytes first(FirstPageAt);
    Store32(&first[StateAt], undone ? UndoUndone : UndoChanged);
    Store32(&first[DeletedAt], undone ? 0 : file.deleted_individuals);
    Store32(&first[PagesAt], static_cast<std::uint32_t>(pages.size()));
    std::copy(file.header.bytes.begin(), file.header.bytes.end(), &first[HeaderAt]);

    std::vector<std::uint32_t> numbers;
    for (const ChangedPage& page : pages)
        numbers.insert(numbers.end(), {static_cast<std::uint32_t>(page.stream), page.number});
    if (!undone) {
        const std::vector<std::uint32_t> groups = Group_PackChanges(file);
        numbers.insert(numbers.end(), groups.begin(), groups.end());
    }
    Bytes last(4 * numbers.size());
    for (std::size_t i = 0; i < numbers.size(); ++i) Store32(&last[4 * i], numbers[i]);

    const std::uint64_t last_at = FirstPageAt + pages.size() * PageSize;
    // The size comes first, so that a full disk shows before a byte is written. It must be exact,
    // because Load takes everything after the page numbers for groups.
    StgResult result = stream.SetSize(last_at + last.size());
    if (result == S_OK) result = Put(stream, 0, first.data(), first.size());
    for (std::size_t i = 0; i < pages.size() && result == S_OK; ++i)
        result = Put(stream, FirstPageAt + i * PageSize, pages[i].bytes, PageSize);
    // Nothing follows for an undone action: its stream ends after 8,192 bytes.
    return result == S_OK && !last.empty() ? Put(stream, last_at, last.data(), last.size()) : result;
}

StgResult Get(CompoundStream& stream, std::uint64_t at, void* to, std::size_t size) {
    std::size_t done = 0;
    const StgResult result = stream.ReadAt(at, to, size, done);
    return result == S_OK && done < size ? STG_E_READFAULT : result;
}

// False, and nothing done, for a stream that isn't sound.
bool Load(FamilyFile& file, CompoundStream& stream) {
    const auto read = [&](std::uint64_t at, void* to, std::size_t size) {
        Db_Retry(file, [&] { return Get(stream, at, to, size); });
    };
    const std::uint64_t size = stream.Size();
    // This also turns away a stream that SavedAction_Write emptied after a failure.
    if (size < FirstPageAt) return false;
    Bytes first(FirstPageAt);
    read(0, first.data(), first.size());
    const std::uint32_t state = Load32(&first[StateAt]), pages = Load32(&first[PagesAt]);
    const std::uint64_t last_at = FirstPageAt + std::uint64_t{pages} * PageSize;
    // The sum is made in 64 bits, so a wrong page count can't wrap round and pass. Three pages
    // need at least 20,480 + 24 = 20,504 bytes.
    if ((state != UndoChanged && state != UndoUndone) || size < last_at + 8 * std::uint64_t{pages})
        return false;
    Bytes last(size - last_at);
    if (!last.empty()) read(last_at, last.data(), last.size());
    std::vector<std::uint32_t> numbers(last.size() / 4);
    for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = Load32(&last[4 * i]);
    // All pairs are checked before the header or a page is touched, because a refusal must leave
    // the file as it was.
    for (std::size_t i = 0; i < pages; ++i)
        if (numbers[2 * i] >= FileStreamCount || numbers[2 * i + 1] >= EndOfPages) return false;

    std::copy_n(&first[HeaderAt], HeaderSize, file.header.At(0));
    for (std::size_t i = 0; i < pages; ++i) {
        std::uint8_t* page = Cache_NewPage(file, static_cast<FileStream>(numbers[2 * i]), numbers[2 * i + 1]);
        read(FirstPageAt + i * PageSize, page, PageSize);
    }
    Group_UnpackChanges(file, std::span(numbers).subspan(2 * std::size_t{pages}));
    file.deleted_individuals = Load32(&first[DeletedAt]);
    // This follows the pages, because Cache_NewPage marks the file as changed and would replace
    // the state.
    file.undo.state = static_cast<UndoState>(state);
    return true;
}

}  // namespace

StgResult SavedAction_Write(FamilyFile& file) {
    std::unique_ptr<CompoundStream> stream;
    StgResult result = file.storage->CreateStream(ToUtf16(stream_name), true, stream);
    if (result == S_OK) result = Fill(file, *stream);
    if (result == S_OK) result = file.storage->Commit();
    if (result != S_OK && stream) stream->SetSize(0);  // the next commit may need the room
    return result;
}

// Cache_Commit calls it after writing the pages and before committing the container, so that both
// belong to the same commit.
void SavedAction_Remove(FamilyFile& file) { Db_DestroyElement(file, stream_name); }

bool SavedAction_Load(FamilyFile& file) {
    const std::unique_ptr<CompoundStream> stream = Db_OpenStream(file, stream_name);
    // Set even if Load then refuses the stream, so that the next commit with something to write
    // removes it, too.
    file.undo.saved = stream && !file.read_only;
    return stream && Load(file, *stream);
}

void SavedAction_Recover(FamilyFile& file) {
    // An undone action goes this way as well: Cache_Commit gives it up, and it can't be redone.
    if (SavedAction_Load(file) && !file.read_only) Cache_Commit(file);
}
