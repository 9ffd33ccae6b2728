#pragma once
// Arrays whose length is set, and whose indexes may come from a file: a wrong one throws std::out_of_range.

#include <cstddef>
#include <cstdint>
#include <vector>

template <typename Element>
class BufArray {
  public:
    std::size_t Count() const { return elements_.size(); }
    void SetCount(std::size_t count) { elements_.resize(count); }  // new elements are zero
    Element& At(std::size_t index) { return elements_.at(index); }
    const Element& At(std::size_t index) const { return elements_.at(index); }
    void Free() { std::vector<Element>().swap(elements_); }

    auto begin() { return elements_.begin(); }
    auto end() { return elements_.end(); }
    auto begin() const { return elements_.begin(); }
    auto end() const { return elements_.end(); }

  private:
    std::vector<Element> elements_;
};

using DwordArray = BufArray<std::uint32_t>;
using QwordArray = BufArray<std::uint64_t>;
