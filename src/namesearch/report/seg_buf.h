#pragma once
// One buffer in which many items each have a piece. The owner keeps where they lie. A piece that grows moves
// to the end, unless it is there; the room that it leaves is dead until Compact.

#include <ranges>

#include "namesearch/report/report_bytes.h"

struct Segment {
    std::uint32_t offset = 0;
    std::uint32_t length = 0;
};

class SegBuf {
  public:
    SegBuf() = default;
    explicit SegBuf(Bytes data) : data_(std::move(data)) {}

    ByteSpan All() const { return data_; }
    ByteSpan At(Segment segment) const { return All().subspan(segment.offset, segment.length); }
    std::span<std::uint8_t> At(Segment segment) {
        return std::span(data_).subspan(segment.offset, segment.length);
    }

    void Reserve(Segment& segment, std::size_t length);  // makes it at least so long
    void Rewrite(Segment& segment, ByteSpan bytes);      // they become all of it
    void Insert(Segment& segment, std::size_t at, ByteSpan bytes);
    void Erase(Segment& segment, std::size_t at, std::size_t count);

    // Lays the items' pieces one behind the other, in the items' order.
    template <class Items, class Item = std::ranges::range_value_t<Items>>
    void Compact(Items& items, Segment Item::*piece) {
        Bytes data;
        for (const Item& item : items) Bytes_Put(data, At(item.*piece));
        std::uint32_t offset = 0;
        for (Item& item : items) {
            (item.*piece).offset = offset;
            offset += (item.*piece).length;
        }
        data_ = std::move(data);
    }

  private:
    Bytes data_;
};
