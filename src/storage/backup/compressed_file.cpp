/*
 * Stores a file as packed blocks of 64 KB, so that any part can be read without unpacking the
 * rest. WriteBlocks packs block after block into the data file and puts the start of each into the
 * index, with one more entry for the end. CreateMyILockBytes loads and checks that index, then
 * hands out a read-only BlockFile, which turns offsets into blocks and unpacks them on demand.
 */
#include "storage/backup/compressed_file.h"

#include <algorithm>
#include <cstring>
#include <list>
#include <vector>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/packing/packer.h"
#include "storage/types.h"

namespace {

// Part of the file format: a stored length equal to this marks a block that isn't packed.
constexpr std::size_t block_size = 65536;
constexpr std::size_t most_slots = 64;

// Owns the handle. It needs at least two offsets, each above the one before, which
// CreateMyILockBytes checks before it gives the object away.
class BlockFile : public ByteSource {
  public:
    BlockFile(int data, std::vector<std::uint32_t> offsets) : data_(data), offsets_(std::move(offsets)) {}
    ~BlockFile() override { File_Close(data_); }

    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) override {
        done = 0;
        // A read may cross blocks: 10 bytes from 65530 take 6 from block 0 and 4 from block 1. At
        // the end it stops with S_OK, and `done` tells how much came.
        while (done < count && offset + done < Length()) {
            const std::uint64_t at = offset + done;
            const Bytes* block = Block(static_cast<std::size_t>(at / block_size));
            if (!block) return STG_E_READFAULT;
            const std::size_t from = at % block_size, piece = std::min(count - done, block_size - from);
            std::memcpy(static_cast<std::uint8_t*>(buffer) + done, block->data() + from, piece);
            done += piece;
        }
        return S_OK;
    }
    StgResult WriteAt(std::uint64_t, const void*, std::size_t, std::size_t& done) override {
        done = 0;
        return STG_E_ACCESSDENIED;
    }
    StgResult Flush() override { return S_OK; }
    StgResult SetSize(std::uint64_t) override { return STG_E_ACCESSDENIED; }
    StgResult Size(std::uint64_t& size) override {
        size = Length();
        return S_OK;
    }

  private:
    struct Slot {
        std::size_t block;
        Bytes bytes;
    };

    std::size_t BlockCount() const { return offsets_.size() - 1; }
    // Whole blocks only, so a source of 100000 bytes shows as 131072, with zeros behind its end.
    std::uint64_t Length() const { return std::uint64_t{block_size} * BlockCount(); }

    const Bytes* Block(std::size_t block) {
        const auto found = std::ranges::find(slots_, block, &Slot::block);
        if (found != slots_.end()) {
            // Moves the entry to the front without copying its bytes, so the one at the back is
            // the longest unused.
            slots_.splice(slots_.begin(), slots_, found);
        } else {
            Bytes bytes;
            if (!Read(block, bytes)) return nullptr;
            // One is dropped only after the new block was read, so a failed read leaves the cache
            // as it was.
            if (slots_.size() == most_slots) slots_.pop_back();
            slots_.push_front({block, std::move(bytes)});
        }
        return &slots_.front().bytes;
    }

    bool Read(std::size_t block, Bytes& bytes) const {
        Bytes stored(offsets_[block + 1] - offsets_[block]);
        File_Seek(data_, offsets_[block], 0);
        if (File_ReadBytes(data_, stored.data(), stored.size()) != static_cast<long>(stored.size()))
            return false;
        if (stored.size() == block_size) {  // it wouldn't have become shorter
            bytes = std::move(stored);
            return true;
        }
        if (!Unpack(stored, bytes, block_size)) return false;
        // Only the last block may unpack to less; it is then filled up with zeros.
        if (bytes.size() < block_size && block + 1 < BlockCount()) return false;
        bytes.resize(block_size);
        return true;
    }

    const int data_;
    const std::vector<std::uint32_t> offsets_;
    std::list<Slot> slots_;  // the one used last is the first
};

void WriteBlocks(int source, SafeFile& data, SafeFile& index) {
    const auto write = [](SafeFile& to, std::span<const std::uint8_t> bytes) {
        to.Write({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    };
    std::uint64_t offset = 0;
    for (std::int64_t left = File_Length(source);; left -= block_size) {
        // Met once more after the last block, since the end offset must fit in 32 bits too.
        if (offset > UINT32_MAX) Error(ErrorCantPack);
        std::uint8_t entry[4];
        Store32(entry, static_cast<std::uint32_t>(offset));
        write(index, entry);
        if (left <= 0) return;
        // A block that isn't packed is known by its full length, so the last one is filled up with zeros.
        Bytes block(block_size);
        const std::size_t count = std::min(static_cast<std::size_t>(left), block_size);
        if (File_ReadBytes(source, block.data(), count) != static_cast<long>(count)) Error(ErrorReadFault);
        const Bytes packed = Pack({block.data(), count});
        // A block that packs to exactly the full length is stored unpacked, or Read would take the
        // packed bytes for data.
        const Bytes& stored = packed.size() < block_size ? packed : block;
        write(data, stored);
        offset += stored.size();
    }
}

}  // namespace

bool Blk_CompressFile(const std::string& source, const std::string& data, const std::string& index) {
    // While it is held, neither of the two can take its place.
    const int from = File_Open(source, FileReadExclusive);
    if (from < 0) return false;
    // A raised error ends here as false, so the source is closed either way.
    const bool done = Error_Try([&] {
        SafeFile blocks(data), offsets(index);
        WriteBlocks(from, blocks, offsets);
        blocks.Commit();
        offsets.Commit();
    });
    File_Close(from);
    return done;
}

std::unique_ptr<ByteSource> CreateMyILockBytes(const std::string& path) {
    std::optional<std::string> index = File_ReadAll(File_SetExt(path, "IDX"));
    if (!index) index = File_ReadAll(File_SetExt(path, "idx"));
    if (!index || index->size() < 8) return nullptr;
    std::vector<std::uint32_t> offsets(index->size() / 4);
    for (std::size_t i = 0; i < offsets.size(); ++i)
        offsets[i] = Load32(reinterpret_cast<const std::uint8_t*>(index->data()) + 4 * i);
    const int data = File_Open(path, FileRead);
    if (data < 0) return nullptr;
    // Takes over the handle, so an index refused below closes the file as well.
    auto file = std::make_unique<BlockFile>(data, offsets);
    // A block takes no more room than it holds.
    const auto is_wrong = [](std::uint32_t from, std::uint32_t to) {
        return to <= from || to - from > block_size;
    };
    // BlockFile::Read relies on this: stored lengths come out between 1 and 65536, and no block
    // ends behind the data file.
    const bool sound =
        std::ranges::adjacent_find(offsets, is_wrong) == offsets.end() && offsets.back() <= File_Length(data);
    return sound ? std::move(file) : nullptr;
}
