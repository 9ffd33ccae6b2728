#include "platform/base/container/tables.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>

#include "platform/base/container/layout.h"

namespace {

constexpr std::uint32_t kInHeader = std::size(Header().fat);  // of the list of the table's sectors

}  // namespace

SectorTable::SectorTable(TransactedBytes& bytes)
    : ChainTable(kSectorSize, kBlockSize / kSectorSize, 1), bytes_(bytes) {
    if (bytes_.SourceSize() < 2 * kSectorSize) throw StgFailure{STG_E_INVALIDHEADER};
    Header header = bytes_.Get<Header>(0);
    if (header.magic != kContainerMagic || header.sector_shift != 9 || header.unit_shift != 6 ||
        header.large_stream != kLargeStream)
        throw StgFailure{STG_E_INVALIDHEADER};
    std::uint64_t sectors = RoundUp(bytes_.SourceSize(), kSectorSize) / kSectorSize - 1;
    if (header.fat_sectors > sectors || header.fat_sectors == 0) throw StgFailure{STG_E_INVALIDHEADER};
    auto add = [&](const std::uint32_t* list, std::size_t count) {
        for (std::size_t i = 0; i < count && fat_.size() < header.fat_sectors; ++i) fat_.push_back(list[i]);
    };
    add(header.fat, std::size(header.fat));
    for (std::uint32_t next = header.first_difat; fat_.size() < header.fat_sectors;) {
        if (next >= sectors) throw StgFailure{STG_E_INVALIDHEADER};
        difat_.push_back(next);
        auto list = bytes_.Get<std::array<std::uint32_t, kEntries>>(OffsetOf(next));
        add(list.data(), kEntries - 1);
        next = list.back();
    }
    MendList(static_cast<std::uint32_t>(sectors));
    if (std::ranges::max(fat_) >= sectors) throw StgFailure{STG_E_INVALIDHEADER};
}

// A wrong number in the list takes a sector of somebody's content for one of the table, or one of the table
// for two. The table marks its own, and each lies behind the one before. So when one number is wrong, the
// others leave only one that can have stood there.
void SectorTable::MendList(std::uint32_t sectors) {
    const auto is_marked = [&](std::uint32_t sector) {
        return sector < Capacity() && fat_[sector / kEntries] < sectors && Next(sector) == kFatPlace;
    };
    const auto all_marked = [&] { return std::ranges::all_of(fat_, is_marked); };
    const auto in_order = [&] {
        return std::ranges::adjacent_find(fat_, std::greater_equal()) == fat_.end();
    };
    if (all_marked() && std::set(fat_.begin(), fat_.end()).size() == fat_.size()) return;
    for (std::uint32_t i = 0; i < fat_.size(); ++i) {
        const std::uint32_t listed = std::exchange(fat_[i], i ? fat_[i - 1] + 1 : 0);
        const std::uint32_t end = i + 1 < fat_.size() ? std::min(fat_[i + 1], sectors) : sectors;
        if (in_order())
            for (; fat_[i] < end; ++fat_[i])
                if (is_marked(fat_[i]) && all_marked()) return bytes_.Put(PlaceInList(i), fat_[i]);
        fat_[i] = listed;
    }
    if (in_order()) return;  // a mark is wrong, not the list
    // Several numbers are. In our own files each sector of the table is marked by itself or by one before it,
    // so all can be found in a row.
    const std::vector<std::uint32_t> listed = fat_;
    std::uint32_t found = 0;
    for (std::uint32_t sector = 0; sector < sectors; ++sector) {
        if (found < fat_.size()) fat_[found] = sector;
        found += is_marked(sector);
    }
    if (found != fat_.size() || !all_marked()) fat_ = listed;
    for (std::uint32_t i = 0; i < fat_.size(); ++i)
        if (fat_[i] != listed[i]) bytes_.Put(PlaceInList(i), fat_[i]);
}

std::vector<std::uint32_t> SectorTable::ReadAll() {
    std::vector<std::uint32_t> all(Capacity());
    for (std::size_t at = 0, count = 0; at < fat_.size(); at += count) {
        for (count = 1; at + count < fat_.size() && fat_[at + count] == fat_[at] + count;) ++count;
        bytes_.Read(OffsetOf(fat_[at]), &all[at * kEntries], count * kSectorSize);
    }
    // Only its own sectors have these marks. Elsewhere a wrong bit made one of the end of a chain.
    for (std::uint32_t& next : all)
        if (next == kFatPlace || next == kDifatPlace) next = kLastPlace + 1;
    for (const auto& [sector, mark] : Marks()) all[sector] = mark;
    return all;
}

std::vector<std::pair<std::uint32_t, std::uint32_t>> SectorTable::Marks() const {
    std::vector<std::pair<std::uint32_t, std::uint32_t>> marks;
    for (const std::uint32_t sector : fat_) marks.emplace_back(sector, kFatPlace);
    for (const std::uint32_t sector : difat_) marks.emplace_back(sector, kDifatPlace);
    std::erase_if(marks, [&](const auto& mark) { return mark.first >= Capacity(); });
    return marks;
}

std::uint32_t SectorTable::CountUsed() {
    std::uint32_t used = Capacity();
    while (used && Next(used - 1) == kFreePlace) --used;
    return used;
}

void SectorTable::PrepareWriting() {
    const std::uint32_t used = CountUsed();
    SetUsed(used);
    bytes_.SetEnd(OffsetOf(used));
}

void SectorTable::Reserve(std::uint64_t sectors) {
    // With what the table itself needs to tell of them.
    std::uint64_t blocks = sectors / 8 + sectors / 1000 + 8;
    if ((end_ + blocks) * 8 > kLastPlace) throw StgFailure{STG_E_MEDIUMFULL};
    if (free_.Total() >= blocks) return;
    try {
        bytes_.Reserve((end_ + blocks) * kBlockSize);
    } catch (const StgFailure&) {
        while (free_.Total() < blocks && Scan()) {
        }
        if (free_.Total() < blocks) throw;
    }
}

PlaceRun SectorTable::Extend(std::uint32_t grains) {
    while (Capacity() < FirstOf(end_ + grains)) AddFatSector();
    PlaceRun found{end_, grains};
    end_ += grains;
    return found;
}

// A sector beside the last of its kind, so that many can be read at once.
std::uint32_t SectorTable::TakeForTable(const std::vector<std::uint32_t>& sectors) {
    if (!sectors.empty()) {
        std::uint32_t beside = sectors.back() + 1;
        if (GrainOf(beside) == GrainOf(sectors.back()) &&
            (beside >= Capacity() || Next(beside) == kFreePlace))
            return beside;
    }
    return FirstOf(end_++);
}

// Where the list names the table's sector of that index.
std::uint64_t SectorTable::PlaceInList(std::uint32_t index) const {
    if (index < kInHeader) return offsetof(Header, fat) + index * sizeof index;
    index -= kInHeader;
    return OffsetOf(difat_[index / (kEntries - 1)]) + index % (kEntries - 1) * sizeof index;
}

void SectorTable::AddFatSector() {
    std::uint32_t sector = TakeForTable(fat_), index = static_cast<std::uint32_t>(fat_.size());
    std::array<std::uint32_t, kEntries> entries;
    entries.fill(kFreePlace);
    bytes_.Put(OffsetOf(sector), entries);
    fat_.push_back(sector);
    SetNext(sector, kFatPlace);
    bytes_.Put(offsetof(Header, fat_sectors), index + 1);
    if (index >= kInHeader && (index - kInHeader) % (kEntries - 1) == 0) AddDifatSector();
    bytes_.Put(PlaceInList(index), sector);
}

void SectorTable::AddDifatSector() {
    std::uint32_t sector = TakeForTable(difat_);
    std::array<std::uint32_t, kEntries> list;
    list.fill(kFreePlace);
    list.back() = kChainEnd;
    bytes_.Put(OffsetOf(sector), list);
    SetNext(sector, kDifatPlace);
    bytes_.Put(difat_.empty() ? offsetof(Header, first_difat) : OffsetOf(difat_.back() + 1) - sizeof sector,
               sector);
    difat_.push_back(sector);
    bytes_.Put(offsetof(Header, difat_sectors), static_cast<std::uint32_t>(difat_.size()));
}

UnitTable::UnitTable(TransactedBytes& bytes, SectorTable& sectors, std::uint64_t root_entry)
    : ChainTable(kUnitSize, 1, 0),
      bytes_(bytes),
      sectors_(sectors),
      root_entry_(root_entry),
      table_(sectors, bytes.Get<std::uint32_t>(offsetof(Header, first_unit_table))),
      units_(sectors, bytes.Get<std::uint32_t>(root_entry + offsetof(DirectoryEntry, first))) {
    std::uint64_t size = bytes.Get<std::uint32_t>(root_entry + offsetof(DirectoryEntry, size));
    std::uint64_t told = std::uint64_t{bytes.Get<std::uint32_t>(offsetof(Header, unit_table_sectors))} * 128;
    capacity_ =
        static_cast<std::uint32_t>(std::min({size / kUnitSize, told, bytes.SourceSize() / kUnitSize}));
    SetUsed(capacity_);
}

std::uint32_t UnitTable::Next(std::uint32_t unit) {
    std::uint32_t next;
    table_.Read(unit * sizeof next, &next, sizeof next);
    return next;
}

std::vector<std::uint32_t> UnitTable::ReadAll() {
    std::vector<std::uint32_t> all(capacity_);
    table_.Read(0, all.data(), all.size() * sizeof(std::uint32_t));
    return all;
}

PlaceRun UnitTable::Extend(std::uint32_t grains) {
    PlaceRun found{end_, grains};
    SetCapacity(end_ + grains);
    end_ += grains;
    return found;
}

std::array<OwnedChain, 2> UnitTable::Chains() {
    const auto size = bytes_.Get<std::uint32_t>(root_entry_ + offsetof(DirectoryEntry, size));
    return {{{table_.First(), bytes_.Get<std::uint32_t>(offsetof(Header, unit_table_sectors))},
             {units_.First(), static_cast<std::uint32_t>(RoundUp(size, kSectorSize) / kSectorSize)}}};
}

void UnitTable::Reload() {
    table_ = Chain(sectors_, table_.First());
    units_ = Chain(sectors_, units_.First());
}

void UnitTable::MoveChain(std::uint32_t from, std::uint32_t to) {
    const bool is_table = table_.First() == from;
    (is_table ? table_ : units_) = Chain(sectors_, to);
    bytes_.Put(is_table ? offsetof(Header, first_unit_table) : root_entry_ + offsetof(DirectoryEntry, first),
               to);
}

void UnitTable::FitToChains() {
    const std::uint32_t there = std::min(table_.Length() * 128, units_.Length() * 8);
    if (there >= capacity_) return;
    SetCapacity(there);
    SetUsed(there);
}

void UnitTable::Trim() {
    std::uint32_t used = CutFreeEnd();
    if (used < capacity_) SetCapacity(used);
}

void UnitTable::SetCapacity(std::uint32_t units) {
    constexpr std::uint32_t kEntries = kSectorSize / sizeof(std::uint32_t);
    std::uint32_t length = table_.Length(), needed = (units + kEntries - 1) / kEntries;
    if (needed > length) {
        table_.Resize(needed);
        std::array<std::uint32_t, kEntries> entries;
        entries.fill(kFreePlace);
        for (std::uint32_t sector = length; sector < needed; ++sector)
            table_.Write(sector * kSectorSize, entries.data(), sizeof entries);
        bytes_.Put(offsetof(Header, first_unit_table), table_.First());
        bytes_.Put(offsetof(Header, unit_table_sectors), needed);
    }
    units_.Resize((units + 7) / 8);
    capacity_ = units;
    bytes_.Put(root_entry_ + offsetof(DirectoryEntry, first), units_.First());
    bytes_.Put(root_entry_ + offsetof(DirectoryEntry, size), std::uint64_t{units} * kUnitSize);
}
