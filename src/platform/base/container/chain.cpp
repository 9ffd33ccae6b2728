/*
 * Gives out and takes back the places of a table, and follows, reads, writes and resizes the
 * chains linked in it. A chain is remembered as runs of adjoining places, as far as it was
 * followed, so reading its start needs no walk to its end. Growing asks Take for places, links
 * them and attaches them; shrinking hands the cut part to Free. SetUsed has to come before the
 * first Take, since it sets where the search for free grains starts and ends.
 */
#include "platform/base/container/chain.h"

#include <algorithm>

PlaceRun ChainTable::Take(std::uint32_t last, std::uint32_t wanted) {
    std::uint32_t near = 0;
    if (last <= kLastPlace) {
        // Stays within the grain of `last`: with grains of 8 and a lead of 1, a chain that ends at
        // place 3 can get 4, 5 and 6, as (7 + 1) % 8 is 0 and place 7 begins the next grain.
        PlaceRun rest{last + 1, 0};
        while (rest.count < wanted && (rest.first + rest.count + lead_) % grain_ != 0 &&
               rest.first + rest.count < Capacity() && Next(rest.first + rest.count) == kFreePlace)
            ++rest.count;
        if (rest.count) return rest;
        near = GrainOf(last) + 1;
    }
    std::uint32_t grains = (wanted + grain_ - 1) / grain_;
    PlaceRun found = free_.Take(grains, near);
    // What earlier sessions freed is used before the file grows. The table of a file of 1 GB is read in some
    // milliseconds, that of a larger one in several steps.
    constexpr int kMostScans = 2048;
    for (int scans = 0; !found.count && scans < kMostScans && Scan(); ++scans)
        found = free_.Take(grains, near);
    if (!found.count) found = Extend(grains);
    // The table of another program's file may end within its last grain.
    const std::uint32_t first = FirstOf(found.first);
    // May be fewer than wanted, so Resize asks again. Of 9 wanted from two grains of 8, the other
    // 7 places stay free for the chain's next growth.
    return {first, std::min({wanted, found.count * grain_, Capacity() - first})};
}

void ChainTable::Free(PlaceRun places) {
    std::uint32_t end = places.first + places.count;
    for (std::uint32_t place = places.first; place < end;) {
        std::uint32_t grain = GrainOf(place);
        bool changed = false;  // a damaged file may free a place twice
        for (; place < end && GrainOf(place) == grain; ++place) {
            if (Next(place) == kFreePlace) continue;
            SetNext(place, kFreePlace);
            changed = true;
        }
        // A grain goes back whole, once its last used place is freed; one that was free before
        // isn't listed a second time.
        if (changed && grain >= lead_ && IsFree(grain)) free_.Add({grain, 1});
    }
}

void ChainTable::SetUsed(std::uint32_t places) {
    end_ = scan_end_ = places ? GrainOf(places - 1) + 1 : lead_;
    scanned_ = lead_;
}

std::uint32_t ChainTable::CutFreeEnd() {
    for (;;) {
        if (PlaceRun last = free_.TakeLast(end_); last.count)
            end_ = last.first;
        else if (end_ > lead_ && IsFree(end_ - 1))
            --end_;  // not scanned yet
        else
            break;
    }
    scan_end_ = std::min(scan_end_, end_);
    std::uint32_t used = end_ == 0 ? 0 : std::min(FirstOf(end_), Capacity());
    while (used && Next(used - 1) == kFreePlace) --used;
    return used;
}

bool ChainTable::Scan() {
    constexpr std::uint32_t kAtOnce = 128;
    std::uint32_t stop = std::min(scan_end_, scanned_ + kAtOnce);
    if (scanned_ >= stop) return false;
    // Free may have listed a grain ahead of the scan; Contains keeps it from being added twice.
    for (; scanned_ < stop; ++scanned_)
        if (!free_.Contains(scanned_) && IsFree(scanned_)) free_.Add({scanned_, 1});
    return true;
}

// Places behind the table's capacity count as free. Not to be asked about grain 0 when the lead is
// 1: FirstOf wraps round there, and the loop would find nothing in use.
bool ChainTable::IsFree(std::uint32_t grain) {
    for (std::uint32_t place = FirstOf(grain); place < FirstOf(grain + 1); ++place)
        if (place < Capacity() && Next(place) != kFreePlace) return false;
    return true;
}

std::uint32_t Chain::Length() {
    while (Follow()) {
    }
    return Known();
}

// Finds the next piece of the chain; false at its end.
bool Chain::Follow() {
    constexpr int kAtOnce = 1024;
    for (int i = 0; i < kAtOnce && !complete_; ++i) {
        std::uint32_t next = runs_.empty() ? first_ : table_->Next(Last());
        if (next == kChainEnd) {
            complete_ = true;
        } else if (Known() >= table_->Capacity()) {  // it runs in a ring
            throw StgFailure{STG_E_READFAULT};
        } else if (next >= table_->Capacity()) {
            // The bad link is met again by the next call, which throws, as i is then 0.
            if (i > 0) return true;  // what was found can be read
            throw StgFailure{STG_E_READFAULT};
        } else {
            Add({next, 1});
        }
    }
    return !complete_;
}

void Chain::Add(PlaceRun places) {
    if (!runs_.empty() && Last() + 1 == places.first)
        runs_.back().count += places.count;
    else
        runs_.push_back({Known(), places.first, places.count});
}

void Chain::Require(std::uint32_t length) {
    // Follow also answers false when it has just reached the end, perhaps with enough places.
    while (Known() < length)
        if (!Follow() && Known() < length) throw StgFailure{STG_E_READFAULT};
}

std::uint32_t Chain::Reach() {
    try {
        return Length();
    } catch (const StgFailure&) {
        return Known();
    }
}

bool Chain::IsWhole() {
    Reach();
    // Place 4 leading to 5 while a run of this chain begins at 5 means that two chains meet there.
    return complete_ && std::ranges::none_of(runs_, [&](const Run& run) {
               return run.first && table_->Next(run.first - 1) == run.first;
           });
}

std::vector<std::uint32_t> Chain::EndsOfRuns() const {
    std::vector<std::uint32_t> ends;
    for (const Run& run : runs_) ends.insert(ends.end(), {run.index, run.index + run.count - 1});
    return ends;
}

const Chain::Run& Chain::Find(std::uint32_t index) {
    Require(index + 1);
    // Unsigned, the difference also gets too large when the index lies before the run, so one test
    // covers both sides.
    if (last_found_ >= runs_.size() || index - runs_[last_found_].index >= runs_[last_found_].count) {
        auto after =
            std::upper_bound(runs_.begin(), runs_.end(), index,
                             [](std::uint32_t wanted, const Run& run) { return wanted < run.index; });
        last_found_ = after - runs_.begin() - 1;
    }
    return runs_[last_found_];
}

void Chain::Resize(std::uint32_t length) {
    try {
        Length();
    } catch (const StgFailure&) {
        if (length > Known()) throw;
        complete_ = true;  // a damaged chain can be shortened, not continued
    }
    while (Known() < length) {
        std::uint32_t last = Last();
        PlaceRun places = table_->Take(last, length - Known());
        // Linked among themselves first: of 4, 5 and 6, the last gets the end mark. This must come
        // before the next Take, which would find them free again.
        for (std::uint32_t i = 0; i < places.count; ++i)
            table_->SetNext(places.first + i, i + 1 < places.count ? places.first + i + 1 : kChainEnd);
        if (last == kChainEnd)
            first_ = places.first;
        else
            table_->SetNext(last, places.first);
        Add(places);
    }
    if (Known() == length) return;
    while (Known() > length) {
        Run& run = runs_.back();
        // Runs of places 9 to 11 and 20, cut to length 2: first 20 goes with its whole run, then
        // keep is 2 and 11 is freed.
        std::uint32_t keep = run.index < length ? length - run.index : 0;
        PlaceRun rest{run.first + keep, run.count - keep};
        if (keep)
            run.count = keep;
        else
            runs_.pop_back();
        table_->Free(rest);
    }
    if (runs_.empty())
        first_ = kChainEnd;
    else
        table_->SetNext(Last(), kChainEnd);
}

template <class Each>
void Chain::ForPieces(std::uint64_t offset, std::size_t count, Each each) {
    const std::uint64_t size = table_->place_size;
    for (std::size_t done = 0; done < count;) {
        std::uint64_t at = offset + done;
        // With sectors of 512 bytes and runs of places 9 to 11 and 20, offset 1,600 is place 3 of
        // the chain, 64 bytes in: position 20 * 512 + 64 = 10,304.
        const Run& run = Find(static_cast<std::uint32_t>(at / size));
        std::uint64_t within = at - run.index * size;
        std::size_t piece = std::min<std::uint64_t>(count - done, run.count * size - within);
        each(run.first * size + within, done, piece);
        done += piece;
    }
}

void Chain::Read(std::uint64_t offset, void* to, std::size_t count) {
    ForPieces(offset, count, [&](std::uint64_t position, std::size_t done, std::size_t piece) {
        table_->Read(position, static_cast<std::uint8_t*>(to) + done, piece);
    });
}

void Chain::Write(std::uint64_t offset, const void* from, std::size_t count) {
    ForPieces(offset, count, [&](std::uint64_t position, std::size_t done, std::size_t piece) {
        table_->Write(position, static_cast<const std::uint8_t*>(from) + done, piece);
    });
}
