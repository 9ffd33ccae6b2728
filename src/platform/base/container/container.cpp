/*
 * Opens and formats a container, tells in which table and chain a stream lies, and commits or
 * destroys. Streams below kLargeStream lie in units, larger ones in sectors, and the units' own
 * chains lie in sectors too. A chain that looks wrong leads to MakeSure, which has the tables
 * mended and, once that has succeeded, does nothing more. Checks come before Change, because a
 * failure inside it sets broken_, which Run then answers to later calls.
 */
#include "platform/base/container/container.h"

#include <algorithm>
#include <cstring>

#include "platform/base/container/table_mender.h"

// The members are built in the order of their declaration, and the later ones read through those
// before them, so that order has to stay.
Container::Container(std::unique_ptr<ByteSource> source, bool read_only)
    : read_only(read_only),
      bytes(std::move(source), read_only),
      sectors(bytes),
      directory(sectors, bytes.Get<std::uint32_t>(offsetof(Header, first_directory))),
      units(bytes, sectors,
            SectorTable::OffsetOf(bytes.Get<std::uint32_t>(offsetof(Header, first_directory)))),
      cut_short(sectors.IsCutShort()) {
    // Not by way of the directory's chain, which may need mending.
    if (bytes.Get<DirectoryEntry>(SectorTable::OffsetOf(directory.First())).kind != EntryKind::Root)
        throw StgFailure{STG_E_INVALIDHEADER};
    if (read_only) return;
    sectors.PrepareWriting();
    const bool is_whole =
        directory.IsWhole() &&
        std::ranges::all_of(units.Chains(), [&](const OwnedChain& chain) { return IsWhole(sectors, chain); });
    // A failed repair doesn't stop the opening; is_sure_ stays false then, and the next MakeSure
    // tries again.
    if (!is_whole && ResultOf([&] { MakeSure(); })) has_losses = true;
}

void Container::Format(ByteSource& source) {
    // The table's first sector behind the header, the directory in the next block.
    constexpr std::uint32_t kTable = 0, kDirectory = 7;
    // Sector 7 begins at (7 + 1) * 512 = 4,096, as the header takes the first 512 bytes. Sectors 1
    // to 6 between stay free.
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
    // In a file of 1,000 sectors, 512,000 bytes, a low half of 300 with 1 in the upper half gives
    // 4,294,967,596, so 300 is taken.
    return size > std::uint64_t{sectors.Capacity()} * kSectorSize ? entry.size : size;
}

ChainTable& Container::TableFor(std::uint64_t size) {
    if (size < kLargeStream) return units;
    return sectors;
}

std::vector<Container::StreamChain> Container::ChainsIn(ChainTable& table) {
    std::vector<StreamChain> chains;
    if (&table == &sectors) {
        chains.push_back({kNoEntry, {directory.First(), directory.Sectors(), directory.HasWholeTrees()}});
        for (const OwnedChain& own : units.Chains()) chains.push_back({kNoEntry, own});
    }
    for (std::uint32_t id = 0, count = directory.Count(); id < count; ++id) {
        const DirectoryEntry entry = directory.Get(id);
        if (const std::uint64_t size = SizeOf(entry); size && &TableFor(size) == &table)
            chains.push_back({id, ChainOf(entry)});
    }
    return chains;
}

TableWalk Container::Walk(ChainTable& table) {
    std::vector<OwnedChain> chains;
    for (const StreamChain& each : ChainsIn(table)) chains.push_back(each.chain);
    return TableWalk(table, chains);
}

OwnedChain Container::ChainOf(const DirectoryEntry& entry) const {
    const std::uint64_t size = SizeOf(entry), place = size < kLargeStream ? units.place_size : kSectorSize;
    // A stream of 130 bytes in units of 64 is rounded up to 192, so its length is 3. An empty one
    // has no chain, whatever its entry says.
    return {size ? entry.first : kChainEnd, static_cast<std::uint32_t>(RoundUp(size, place) / place)};
}

bool Container::IsWhole(ChainTable& table, const OwnedChain& chain) {
    Chain places(table, chain.first);
    // Length throws on a broken chain, so IsWhole, which catches that, has to be asked first.
    return chain.length == 0 || (places.IsWhole() && places.Length() == chain.length);
}

void Container::MakeSure() {
    if (is_sure_) return;
    TableMender(*this).Mend();
    is_sure_ = true;
}

void Container::MakeSureOf(const DirectoryEntry& entry) {
    if (!is_sure_ && !IsWhole(TableFor(SizeOf(entry)), ChainOf(entry))) MakeSure();
}

void Container::Commit() {
    if (read_only) return;
    // A failure of the trimming sets broken_; one of bytes.Commit lies outside Change and leaves
    // it unset, so the commit can be tried again.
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
        // A sector holds four entries; a longer list must repeat some, and without the limit the
        // loop wouldn't end.
        if (all.size() > std::size_t{sectors.Capacity()} * 4)
            throw StgFailure{STG_E_READFAULT};  // it holds itself
    }
    // Places are about to be freed, so the tables must be right first: a wrong chain would free
    // those of another stream.
    if (std::ranges::any_of(all, [&](std::uint32_t element) { return SizeOf(directory.Get(element)) != 0; }))
        MakeSure();
    Change([&] {
        directory.Remove(storage, id);
        for (std::uint32_t element : all) {
            DirectoryEntry entry = directory.Get(element);
            // The entry tells where the chain starts, so the places are freed before Erase.
            if (std::uint64_t size = SizeOf(entry)) Chain(TableFor(size), entry.first).Resize(0);
            directory.Erase(element);
        }
    });
}
