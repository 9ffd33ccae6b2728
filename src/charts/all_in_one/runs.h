#pragma once
// A value for each place along a line, kept as runs of the same value.

#include <limits>
#include <map>

template <class Value>
class Runs {
  public:
    explicit Runs(Value everywhere) : values_{{std::numeric_limits<int>::min(), everywhere}} {}

    // Of each run that [from, to) touches.
    void ForEach(int from, int to, auto visit) const {
        for (auto run = std::prev(values_.upper_bound(from)); run != values_.end() && run->first < to; ++run)
            visit(run->second);
    }
    void Set(int from, int to, Value value) {
        const auto end = values_.upper_bound(to);
        const Value behind = std::prev(end)->second;
        values_.erase(values_.lower_bound(from), end);
        values_[from] = value;
        values_[to] = behind;
    }

  private:
    std::map<int, Value> values_;  // from each place on
};
