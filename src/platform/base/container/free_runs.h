#pragma once
// Free places of a table as runs, joined where they touch.

#include <algorithm>
#include <cstdint>
#include <map>

struct PlaceRun {
    std::uint32_t first = 0, count = 0;
};

class FreeRuns {
  public:
    void Add(PlaceRun run) {
        total_ += run.count;
        auto next = runs_.lower_bound(run.first);
        if (next != runs_.begin()) {
            auto before = std::prev(next);
            if (before->first + before->second == run.first) {
                run = {before->first, before->second + run.count};
                runs_.erase(before);
            }
        }
        if (next != runs_.end() && run.first + run.count == next->first) {
            run.count += next->second;
            runs_.erase(next);
        }
        runs_[run.first] = run.count;
    }

    // Up to `wanted` places in a row: at `near` if they are free, else the next run that is long enough, else
    // the longest seen. The search is cut short: a long list of crumbs must not slow down every call.
    PlaceRun Take(std::uint32_t wanted, std::uint32_t near) {
        if (runs_.empty()) return {};
        auto at = runs_.upper_bound(near);
        if (at != runs_.begin() && std::prev(at)->first + std::prev(at)->second > near)
            return Cut(std::prev(at), near, wanted);
        auto best = runs_.end();
        for (int tries = 0; tries < 32; ++tries, ++at) {
            if (at == runs_.end()) at = runs_.begin();
            if (best == runs_.end() || at->second > best->second) best = at;
            if (best->second >= wanted) break;
        }
        return Cut(best, best->first, wanted);
    }

    // Takes away the run that ends there; an empty one when that place is in use.
    PlaceRun TakeLast(std::uint32_t end) {
        if (runs_.empty()) return {};
        auto last = std::prev(runs_.end());
        if (last->first + last->second != end) return {};
        return Cut(last, last->first, last->second);
    }

    bool Contains(std::uint32_t place) const {
        auto next = runs_.upper_bound(place);
        return next != runs_.begin() && std::prev(next)->first + std::prev(next)->second > place;
    }

    std::uint32_t Total() const { return total_; }

  private:
    using Runs = std::map<std::uint32_t, std::uint32_t>;  // first place -> count

    PlaceRun Cut(Runs::iterator run, std::uint32_t from, std::uint32_t wanted) {
        std::uint32_t end = run->first + run->second, count = std::min(wanted, end - from);
        if (from + count < end) runs_[from + count] = end - from - count;
        if (from > run->first)
            run->second = from - run->first;
        else
            runs_.erase(run);
        total_ -= count;
        return {from, count};
    }

    Runs runs_;
    std::uint32_t total_ = 0;
};
