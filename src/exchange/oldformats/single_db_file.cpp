/*
 * Lists the blocks of each record type when the file is opened, then uses these lists to turn
 * record numbers into file offsets. The file is divided into sections of 64 MB, each with a map
 * that gives the type of its blocks. Records are read from the file at each call; only the header
 * and the lists are kept.
 */
#include "exchange/oldformats/single_db_file.h"

#include <unordered_set>

#include "exchange/oldformats/db_common.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"

namespace {

constexpr std::size_t kRecordSizes[] = {0, 269, 298, 110, 256, 39, 127, 479, 299};  // by type
constexpr std::size_t kStringType = 1, kStringAt = 13;
constexpr std::uint64_t kSectionSize = 64 << 20, kBlockSize = 8192, kFirstBlock = 4096;
constexpr std::size_t kSectionTable = 2048, kSections = 93, kSectionEntry = 2 * SingleDbFile::TypeCount;

}  // namespace

SingleDbFile::SingleDbFile(const std::string& path)
    : file_(path, CodePage::Windows, ErrorDatabaseNotOpened, ErrorDatabaseCut),
      header_(file_.Read(0, SingleDbHeaderSize)) {
    const FileRecord table = file_.Read(kSectionTable, kSections * kSectionEntry);
    for (std::size_t section = 0; section < kSections; ++section) {
        std::array<int, TypeCount> wanted{};
        int left = 0;
        for (std::size_t type = Person; type <= Repository; ++type)
            left += wanted[type] = table.Word(section * kSectionEntry + 2 * type);
        if (!left) continue;
        // Section 1 starts at 67108864 + 4096 = 67112960. Its first block is the map, with one
        // byte for each block.
        const std::uint64_t start = section * kSectionSize + kFirstBlock;
        const FileRecord map = file_.Read(start, kBlockSize);
        // A map that has fewer blocks than the table says raises the error at its end.
        for (std::size_t block = 0; left; ++block)
            if (const std::size_t type = map.Byte(block); type < TypeCount && wanted[type]) {
                // Blocks must be added in file order, because record numbers count through them.
                blocks_[type].push_back(start + block * kBlockSize);
                --wanted[type], --left;
            }
    }
}

FileRecord SingleDbFile::Read(Type type, std::uint32_t number) const {
    const std::size_t size = kRecordSizes[type], in_block = kBlockSize / size,
                      block = (number - 1) / in_block;
    // Persons have 298 bytes, 27 to a block, so number 30 lies in the second block at 2 * 298 =
    // 596. Number 0 would wrap in the subtraction and is refused before the list is used.
    if (!number || block >= blocks_[type].size()) file_.Fail();
    return file_.Read(blocks_[type][block] + (number - 1) % in_block * size, size);
}

std::u16string SingleDbFile::String(std::uint32_t offset) const {
    const std::size_t size = kRecordSizes[kStringType];
    return offset ? file_.Read(offset, size).Text(kStringAt, size) : u"";
}

void SingleDbFile::ForEachInChain(Type type, std::uint32_t first, std::size_t next_at, bool may_close,
                                  const std::function<void(const FileRecord&)>& each) const {
    std::unordered_set<std::uint32_t> seen;
    for (std::uint32_t number = first; number;) {
        if (!seen.insert(number).second) file_.Fail();
        WaitBox_CheckAbort();
        const FileRecord record = Read(type, number);
        each(record);
        number = record.Long(next_at);
        // Comes before the next test for repeats: 5, 8, 5 ends here, while 5, 8, 9, 8 still fails.
        if (may_close && number == first) break;
    }
}
