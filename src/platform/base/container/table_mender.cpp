#include "platform/base/container/table_mender.h"

#include <algorithm>
#include <optional>

namespace {

std::vector<std::uint8_t> ReadPlaces(ChainTable& table, const std::vector<std::uint32_t>& places) {
    std::vector<std::uint8_t> content(places.size() * table.place_size);
    for (std::size_t i = 0; i < places.size(); ++i)
        table.Read(std::uint64_t{places[i]} * table.place_size, &content[i * table.place_size],
                   table.place_size);
    return content;
}

Chain WriteAnew(ChainTable& table, const std::vector<std::uint8_t>& content) {
    Chain chain(table, kChainEnd);
    chain.Resize(static_cast<std::uint32_t>(content.size() / table.place_size));
    chain.Write(0, content.data(), content.size());
    return chain;
}

}  // namespace

void TableMender::Mend() {
    for (const auto& [sector, mark] : container_.sectors.Marks())
        if (container_.sectors.Next(sector) != mark) SetNext(container_.sectors, sector, mark);
    for (ChainTable* table : container_.Tables()) {
        while (!repeats_ && MendOne(*table)) {
        }
        container_.has_losses |= repeats_;
        repeats_ = false;
        made_.clear();
        tried_.clear();
        FreeCutOff(*table);
        container_.Change([&] { container_.units.FitToChains(); });
    }
}

// Where something else follows in it; kChainEnd when all are entries.
std::uint32_t TableMender::LastOfDirectory(const TableWalk& walk) {
    Directory& directory = container_.directory;
    if (directory.HasWholeTrees()) return kChainEnd;
    const std::vector<std::uint32_t> places = walk.PlacesOf({directory.First(), directory.Sectors()});
    std::uint32_t count = 1;
    while (count < places.size() && directory.HoldsEntries(count)) ++count;
    return count < places.size() ? places[count - 1] : kChainEnd;
}

bool TableMender::MendOne(ChainTable& table) {
    const TableWalk walk = container_.Walk(table);
    const std::uint32_t last = &table == &container_.sectors ? LastOfDirectory(walk) : kChainEnd;
    // Between two places that hold no entries it would be led back and forth for ever.
    if (const std::optional<TableWalk::Link> link = walk.FindWrongLink(WasTried(last) ? kChainEnd : last)) {
        if (link->place == last) tried_.push_back(last);
        SetNext(table, link->place, link->next);
        return true;
    }
    if (last != kChainEnd && !walk.IsAlone({table.Next(last), 1})) {
        container_.has_losses = true;
        SetNext(table, last, kChainEnd);
        return true;
    }
    std::vector<StreamChain> wrong = container_.ChainsIn(table);
    std::erase_if(wrong, [&](const StreamChain& each) {
        return walk.IsSound(each.chain) ||
               (each.id == kNoEntry && each.chain.first == container_.directory.First());
    });
    // Of two that meet, the one with a wrong length is led into the other.
    std::ranges::partition(wrong, [&](const StreamChain& each) { return !walk.HasRightLength(each.chain); });
    // All at once: other programs give each stream more than it needs.
    bool has_cut = false;
    for (const StreamChain& stream : wrong) has_cut |= CutEnd(table, walk, stream);
    if (has_cut) return true;
    for (const Step step : {&TableMender::EndEarly, &TableMender::MoveAside})
        for (const StreamChain& stream : wrong)
            if ((this->*step)(table, walk, stream)) return true;
    return false;
}

// It goes on behind its end. What follows there may be what another one has lost.
bool TableMender::CutEnd(ChainTable& table, const TableWalk& walk, const StreamChain& stream) {
    const std::vector<std::uint32_t> places = walk.PlacesOf(stream.chain);
    if (places.size() != stream.chain.length || !walk.IsAlone(stream.chain)) return false;
    if (const std::uint32_t next = table.Next(places.back()); next < table.Capacity())
        cut_off_.push_back(next);
    SetNext(table, places.back(), kChainEnd);
    return true;
}

// It leads to a free place, which somebody else may get.
bool TableMender::EndEarly(ChainTable& table, const TableWalk& walk, const StreamChain& stream) {
    const std::vector<std::uint32_t> places = walk.PlacesOf(stream.chain);
    container_.has_losses = true;
    if (places.empty() || !walk.IsAlone(stream.chain) || table.Next(places.back()) == kChainEnd) return false;
    SetNext(table, places.back(), kChainEnd);
    return true;
}

bool TableMender::MoveAside(ChainTable& table, const TableWalk& walk, const StreamChain& stream) {
    // Where the directory runs in a ring, a stream has two entries, and never is alone.
    if (walk.IsAlone(stream.chain) || WasTried(stream.chain.first)) return false;
    const std::vector<std::uint8_t> content = ReadPlaces(table, walk.PlacesOf(stream.chain));
    table.Reserve(content.size() / table.place_size);
    container_.Change([&] {
        tried_.push_back(WriteAnew(table, content).First());
        SetFirst(stream, tried_.back());
    });
    return true;
}

bool TableMender::WasTried(std::uint32_t place) const {
    return std::ranges::find(tried_, place) != tried_.end();
}

void TableMender::SetNext(ChainTable& table, std::uint32_t place, std::uint32_t next) {
    repeats_ |= !made_.emplace(place, next).second;
    container_.Change([&] { table.SetNext(place, next); });
    ++container_.mended;
    if (&table != &container_.sectors) return;
    container_.directory.Reload();
    container_.units.Reload();
}

void TableMender::SetFirst(const StreamChain& stream, std::uint32_t first) {
    ++container_.mended;
    if (stream.id == kNoEntry) return container_.units.MoveChain(stream.chain.first, first);
    DirectoryEntry entry = container_.directory.Get(stream.id);
    entry.first = first;
    container_.directory.Put(stream.id, entry);
}

// Unless something is still missing somewhere.
void TableMender::FreeCutOff(ChainTable& table) {
    if (!cut_off_.empty() && !container_.has_losses) {
        const TableWalk walk = container_.Walk(table);
        container_.Change([&] {
            for (const std::uint32_t head : cut_off_)
                for (const std::uint32_t place : walk.UnclaimedFrom(head)) table.Free({place, 1});
        });
    }
    cut_off_.clear();
}

void TableMender::TidyUp() {
    for (ChainTable* table : container_.Tables()) {
        const TableWalk walk = container_.Walk(*table);
        for (const StreamChain& stream : container_.ChainsIn(*table))
            if (stream.id != kNoEntry && !walk.HasRightLength(stream.chain) &&
                !container_.open.contains(stream.id))
                CutShort(stream);
        const std::vector<std::uint32_t> strays = container_.Walk(*table).Strays();
        container_.Change([&] {
            for (const std::uint32_t place : strays) table->Free({place, 1});
        });
    }
}

// The stream keeps the places that it has. Small ones lie in another table.
void TableMender::CutShort(const StreamChain& stream) {
    DirectoryEntry entry = container_.directory.Get(stream.id);
    ChainTable& table = container_.TableFor(container_.SizeOf(entry));
    const std::vector<std::uint32_t> places = container_.Walk(table).PlacesOf(stream.chain);
    const std::vector<std::uint8_t> content = ReadPlaces(table, places);
    ChainTable& now = container_.TableFor(content.size());
    now.Reserve(content.size() / now.place_size);
    container_.Change([&] {
        for (const std::uint32_t place : places) table.Free({place, 1});
        entry.first = WriteAnew(now, content).First();
        entry.size = static_cast<std::uint32_t>(content.size());
        entry.size_high = static_cast<std::uint32_t>(std::uint64_t{content.size()} >> 32);
        container_.directory.Put(stream.id, entry);
    });
    ++container_.mended;
}
