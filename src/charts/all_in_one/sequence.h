#pragma once
// Numbers in an order that new ones can be put into anywhere, and that tells at once which of two comes
// first.

#include <cstdint>
#include <vector>

class Sequence {
  public:
    static constexpr int None = -1;

    int First() const { return first_; }
    int Last() const { return last_; }
    int Next(int item) const { return items_[item].next; }
    int Previous(int item) const { return items_[item].previous; }
    bool Precedes(int a, int b) const { return items_[a].key < items_[b].key; }

    // -> the new one; they are numbered 0, 1, 2 ... as they come. `next`: None puts it last.
    int Insert(int next) {
        const int item = static_cast<int>(items_.size()), previous = next == None ? last_ : Previous(next);
        items_.push_back({previous, next});
        (previous == None ? first_ : items_[previous].next) = item;
        (next == None ? last_ : items_[next].previous) = item;
        const std::int64_t before =
            previous == None ? next == None ? 0 : items_[next].key - 2 * kApart : items_[previous].key;
        const std::int64_t behind = next == None ? before + 2 * kApart : items_[next].key;
        items_[item].key = before + (behind - before) / 2;
        if (items_[item].key == before) Spread();
        return item;
    }

  private:
    static constexpr std::int64_t kApart = std::int64_t{1} << 30;

    void Spread() {
        std::int64_t key = 0;
        for (int item = first_; item != None; item = Next(item)) items_[item].key = key += kApart;
    }

    struct Item {
        int previous, next;
        std::int64_t key = 0;
    };
    std::vector<Item> items_;
    int first_ = None, last_ = None;
};
