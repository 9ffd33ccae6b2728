#include "storage/file/lineage.h"

#include <algorithm>
#include <random>
#include <utility>

#include "platform/base/container/table_check.h"
#include "platform/base/packing/packer.h"
#include "storage/file/file_services.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"

namespace {

constexpr std::u16string_view stream_name = u"LINEAGE.DB";
constexpr std::size_t most_states = 100;
constexpr std::uint32_t damaged_flag = 1;

std::uint32_t NewNumber() { return std::random_device()() | 1; }  // never 0

// The number of a file that was last written by a version without lineages.
std::uint32_t NumberOf(const DbHeader& header) { return ~crc32(header.At(0), HeaderSize, ~0u); }

// What a stream holds: 32-bit flags, then the numbers. It always has room for all of them: then opening a
// file takes no places in it.
std::optional<FileLineage> Read(CompoundStorage& root) {
    std::unique_ptr<CompoundStream> stream;
    if (root.OpenStream(stream_name, stream) != S_OK) return std::nullopt;
    Bytes bytes(4 * (1 + most_states));
    std::size_t done = 0;
    if (stream->ReadAt(0, bytes.data(), bytes.size(), done) != S_OK || done < 4) return std::nullopt;
    FileLineage found{.damaged = (Load32(bytes.data()) & damaged_flag) != 0};
    for (std::size_t at = 4; at + 4 <= done && Load32(&bytes[at]); at += 4)
        found.states.push_back(Load32(&bytes[at]));
    return found;
}

// The last state has its number already.
struct Ended {
    bool yes = false;
};

void AddState(FileLineage& own) {
    own.states.insert(own.states.begin(), NewNumber());
    own.states.resize(std::min(own.states.size(), most_states));
}

// With the next commit. At once when nothing else waits for one: nobody may change anything any more.
void Store(const FamilyFile& file) {
    if (file.read_only || !file.storage) return;
    if (Lineage_Write(file, *file.storage) == S_OK && !file.building && !file.undo.half_written &&
        Undo_IsSaved(file))
        file.storage->Commit();
}

// A new first state, and no way back to those before it.
void BreakOff(const FamilyFile& file, bool damaged, bool stored_later = false) {
    File_State<FileLineage>(file) = {damaged, {NewNumber()}};
    if (!stored_later) Store(file);
}

}  // namespace

bool FileLineage::HasGrownFrom(const FileLineage& older) const {
    return !older.states.empty() && std::ranges::find(states, older.states.front()) != states.end();
}

std::optional<FileLineage> Lineage_Of(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    if (StgOpenStorage(path, StgReadShared, root) != S_OK) return std::nullopt;
    if (std::optional<FileLineage> found = Read(*root)) return found;
    const std::optional<DbHeader> header = Db_PeekHeader(path);
    return header ? std::optional(FileLineage{.states = {NumberOf(*header)}}) : std::nullopt;
}

void Lineage_NoteDamage(const FamilyFile& file, bool stored_later) {
    if (!File_State<FileLineage>(file).damaged) BreakOff(file, true, stored_later);
}

bool Lineage_IsDamaged(const FamilyFile& file) {
    return File_State<FileLineage>(file).damaged || (file.storage && StgHasLosses(*file.storage));
}

void Lineage_NoteRepair(const FamilyFile& file, bool sound) { BreakOff(file, !sound); }

void Lineage_BeginForBackup(const FamilyFile& file) {
    if (Lineage_IsDamaged(file)) Lineage_NoteDamage(file, true);
    AddState(File_State<FileLineage>(file));
    Store(file);
}

void Lineage_End(const FamilyFile& file) {
    if (!std::exchange(File_State<Ended>(file).yes, true)) AddState(File_State<FileLineage>(file));
}

void Lineage_Inherit(const FamilyFile& from, const FamilyFile& to) {
    Lineage_End(from);  // its backup copy may still be written, and is then older than the new file
    File_State<FileLineage>(to) = File_State<FileLineage>(from);
}

void Lineage_Begin(FamilyFile& file) {
    File_State<Ended>(file).yes = false;
    FileLineage& own = File_State<FileLineage>(file);
    const bool is_new = Db_GetFormatVersion(file) == 0;
    if (own.states.empty() && !is_new)
        own = Read(*file.storage).value_or(FileLineage{.states = {NumberOf(file.header)}});
    AddState(own);
    Db_Retry(file, [&] { return Lineage_Write(file, *file.storage); });
}

StgResult Lineage_Write(const FamilyFile& file, CompoundStorage& to) {
    const FileLineage& own = File_State<FileLineage>(file);
    Bytes bytes(4 * (1 + most_states));
    Store32(bytes.data(), own.damaged ? damaged_flag : 0);
    for (std::size_t i = 0; i < own.states.size(); ++i) Store32(&bytes[4 * (1 + i)], own.states[i]);
    std::unique_ptr<CompoundStream> stream;
    StgResult made = to.OpenStream(stream_name, stream);
    if (made == STG_E_FILENOTFOUND) made = to.CreateStream(stream_name, false, stream);
    std::size_t done = 0;
    return made == S_OK ? stream->WriteAt(0, bytes.data(), bytes.size(), done) : made;
}
