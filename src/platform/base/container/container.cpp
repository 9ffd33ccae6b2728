#include "platform/base/container/container.h"

#include <algorithm>
#include <cstring>

Container::Container(std::unique_ptr<ByteSource> source, bool read_only)
    : read_only(read_only),
      bytes(std::move(source), read_only),
      sectors(bytes),
      directory(sectors, bytes.Get<std::uint32_t>(offsetof(Header, first_directory))),
      units(bytes, sectors,
            SectorTable::OffsetOf(bytes.Get<std::uint32_t>(offsetof(Header, first_directory)))),
      cut_short(sectors.IsCutShort()) {
    if (directory.Get(Directory::kRoot).kind != EntryKind::Root) throw StgFailure{STG_E_INVALIDHEADER};
    if (!read_only) sectors.PrepareWriting();
}

void Container::Format(ByteSource& source) {
    // The table's first sector behind the header, the directory in the next block.
    constexpr std::uint32_t kTable = 0, kDirectory = 7;
    std::vector<std::uint8_t> file(SectorTable::OffsetOf(kDirectory + 1));
    Header header;
    header.fat_sectors = 1;
    header.first_directory = kDirectory;
    std::fill(std::begin(header.fat), std::end(header.fat), kFreePlace);
    header.fat[0] = kTable;
    std::uint32_t table[kSectorSize / 4];
    std::fill(std::begin(table), std::end(table), kFreePlace);
    table[kTable] = kFatPlace;
    table[kDirectory] = kChainEnd;
    DirectoryEntry entries[kSectorSize / sizeof(DirectoryEntry)];
    constexpr std::u16string_view kRootName = u"Root Entry";
    std::copy(kRootName.begin(), kRootName.end(), entries[0].name);
    entries[0].name_size = (kRootName.size() + 1) * 2;
    entries[0].kind = EntryKind::Root;
    entries[0].black = true;
    entries[0].first = kChainEnd;
    std::memcpy(file.data(), &header, sizeof header);
    std::memcpy(file.data() + SectorTable::OffsetOf(kTable), table, sizeof table);
    std::memcpy(file.data() + SectorTable::OffsetOf(kDirectory), entries, sizeof entries);
    std::size_t done = 0;
    StgResult result = source.SetSize(0);
    if (!result) result = source.WriteAt(0, file.data(), file.size(), done);
    if (!result && done != file.size()) result = STG_E_MEDIUMFULL;
    if (!result) result = source.Flush();  // a first commit without changes writes nothing more
    if (result) throw StgFailure{result};
}

std::uint64_t Container::SizeOf(const DirectoryEntry& entry) const {
    if (entry.kind != EntryKind::Stream) return 0;
    // Some writers leave rubbish in the upper half.
    std::uint64_t size = std::uint64_t{entry.size_high} << 32 | entry.size;
    return size > std::uint64_t{sectors.Capacity()} * kSectorSize ? entry.size : size;
}

ChainTable& Container::TableFor(std::uint64_t size) {
    if (size < kLargeStream) return units;
    return sectors;
}

void Container::Commit() {
    if (read_only) return;
    Change([&] { units.Trim(); });
    bytes.Commit(sectors.End());
}

void Container::Close() {
    bytes.Close();
    broken_ = STG_E_INVALIDHANDLE;
}

void Container::Destroy(std::uint32_t storage, std::uint32_t id) {
    std::vector<std::uint32_t> all{id};
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (open.contains(all[i])) throw StgFailure{STG_E_ACCESSDENIED};
        if (directory.Get(all[i]).kind != EntryKind::Storage) continue;
        std::vector<std::uint32_t> children = directory.Children(all[i]);
        all.insert(all.end(), children.begin(), children.end());
        if (all.size() > std::size_t{sectors.Capacity()} * 4)
            throw StgFailure{STG_E_READFAULT};  // it holds itself
    }
    Change([&] {
        directory.Remove(storage, id);
        for (std::uint32_t element : all) {
            DirectoryEntry entry = directory.Get(element);
            if (std::uint64_t size = SizeOf(entry)) Chain(TableFor(size), entry.first).Resize(0);
            directory.Erase(element);
        }
    });
}
