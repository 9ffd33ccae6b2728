#include "platform/base/container/container.h"

#include <algorithm>
#include <cstring>
#include <set>

Container::Container(std::unique_ptr<ByteSource> source, bool read_only)
    : read_only(read_only),
      bytes(std::move(source), read_only),
      sectors(bytes),
      directory(sectors, bytes.Get<std::uint32_t>(offsetof(Header, first_directory))),
      units(bytes, sectors,
            SectorTable::OffsetOf(bytes.Get<std::uint32_t>(offsetof(Header, first_directory)))),
      cut_short(sectors.IsCutShort()) {
    if (directory.Get(Directory::kRoot).kind != EntryKind::Root) throw StgFailure{STG_E_INVALIDHEADER};
    if (read_only) return;
    sectors.PrepareWriting();
    if (ResultOf([&] { MendUnits(); })) has_losses = true;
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

std::vector<Container::StreamChain> Container::ChainsIn(ChainTable& table) {
    std::vector<StreamChain> chains;
    if (&table == &sectors) {
        chains.push_back({kNoEntry, {directory.First(), directory.Sectors()}});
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

OwnedChain Container::ChainOf(const DirectoryEntry& entry) {
    const std::uint64_t size = SizeOf(entry), place = TableFor(size).place_size;
    return {size ? entry.first : kChainEnd, static_cast<std::uint32_t>(RoundUp(size, place) / place)};
}

// Answers where the chain begins now.
std::uint32_t Container::Mend(ChainTable& table, const OwnedChain& chain) {
    const TableWalk walk = Walk(table);
    const std::vector<std::uint32_t> places = walk.PlacesOf(chain);
    const bool is_alone = walk.IsAlone(chain);
    std::uint32_t first = chain.first;
    ++mended;
    if (places.size() == chain.length && is_alone) {
        Change([&] {
            table.SetNext(places.back(), kChainEnd);
            for (const std::uint32_t place : walk.Surplus(chain)) table.Free({place, 1});
        });
    } else if (const std::optional<TableWalk::Link> lost = walk.FindLostLink(chain)) {
        Change([&] { table.SetNext(lost->place, lost->next); });
    } else {
        has_losses = true;
        if (is_alone) return first;  // it only ends too early
        const auto count = static_cast<std::uint32_t>(places.size());
        std::vector<std::uint8_t> content(std::size_t{count} * table.place_size);
        for (std::uint32_t i = 0; i < count; ++i)
            table.Read(std::uint64_t{places[i]} * table.place_size,
                       &content[std::size_t{i} * table.place_size], table.place_size);
        table.Reserve(count);
        Change([&] {
            Chain own(table, kChainEnd);
            own.Resize(count);
            own.Write(0, content.data(), content.size());
            first = own.First();
        });
    }
    return first;
}

bool Container::HasRightLength(std::uint32_t id) {
    const DirectoryEntry entry = directory.Get(id);
    const OwnedChain chain = ChainOf(entry);
    return chain.length == 0 || hopeless_.contains(id) ||
           Chain(TableFor(SizeOf(entry)), chain.first).HasLength(chain.length);
}

void Container::MendStream(std::uint32_t id) {
    DirectoryEntry entry = directory.Get(id);
    const std::uint32_t first = Mend(TableFor(SizeOf(entry)), ChainOf(entry));
    if (first != entry.first) {
        entry.first = first;
        Change([&] { directory.Put(id, entry); });
    }
    if (!HasRightLength(id)) hopeless_.insert(id);
}

// All small streams lie in the same two chains. Whatever is written to one of them goes through these.
void Container::MendUnits() {
    std::array<std::uint32_t, 2> first{};
    for (std::size_t i = 0; i < first.size(); ++i) {
        const OwnedChain chain = units.Chains()[i];
        const bool is_sound = chain.length == 0 || Chain(sectors, chain.first).HasLength(chain.length);
        first[i] = is_sound ? chain.first : Mend(sectors, chain);
    }
    if (mended) units.Reload(first);
}

// The stream keeps the places that it has. Small ones lie in another table.
void Container::CutShort(std::uint32_t id) {
    DirectoryEntry entry = directory.Get(id);
    ChainTable& table = TableFor(SizeOf(entry));
    const std::vector<std::uint32_t> places = Walk(table).PlacesOf(ChainOf(entry));
    std::vector<std::uint8_t> content(places.size() * table.place_size);
    for (std::size_t i = 0; i < places.size(); ++i)
        table.Read(std::uint64_t{places[i]} * table.place_size, &content[i * table.place_size],
                   table.place_size);
    ChainTable& now = TableFor(content.size());
    now.Reserve(content.size() / now.place_size);
    Change([&] {
        for (const std::uint32_t place : places) table.Free({place, 1});
        Chain chain(now, kChainEnd);
        chain.Resize(static_cast<std::uint32_t>(content.size() / now.place_size));
        chain.Write(0, content.data(), content.size());
        entry.first = chain.First();
        entry.size = static_cast<std::uint32_t>(content.size());
        entry.size_high = static_cast<std::uint32_t>(std::uint64_t{content.size()} >> 32);
        directory.Put(id, entry);
    });
    hopeless_.erase(id);
    ++mended;
}

void Container::MendAll() {
    for (ChainTable* table : {static_cast<ChainTable*>(&sectors), static_cast<ChainTable*>(&units)}) {
        // Of two that meet, the one with a wrong length is led into the other.
        for (const bool only_wrong_length : {true, false}) {
            const TableWalk walk = Walk(*table);
            for (const auto& [id, chain] : ChainsIn(*table))
                if (id != kNoEntry && !walk.IsSound(chain) && !(only_wrong_length && HasRightLength(id)))
                    MendStream(id);
        }
        for (const std::uint32_t id : std::set(hopeless_.begin(), hopeless_.end()))
            if (!open.contains(id) && &TableFor(SizeOf(directory.Get(id))) == table) CutShort(id);
        const std::vector<std::uint32_t> strays = Walk(*table).Strays();
        Change([&] {
            for (const std::uint32_t place : strays) table->Free({place, 1});
        });
    }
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
    // Else places of another stream would be free afterwards.
    for (std::uint32_t element : all)
        if (!HasRightLength(element)) MendStream(element);
    Change([&] {
        directory.Remove(storage, id);
        for (std::uint32_t element : all) {
            hopeless_.erase(element);
            DirectoryEntry entry = directory.Get(element);
            if (std::uint64_t size = SizeOf(entry)) Chain(TableFor(size), entry.first).Resize(0);
            directory.Erase(element);
        }
    });
}
