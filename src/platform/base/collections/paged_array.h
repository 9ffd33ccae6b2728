#pragma once
// An array that has every index at once: for what is kept by record number. It takes memory only around the
// elements that were touched, and they never move, so their addresses can be kept.

#include <algorithm>
#include <array>
#include <cstddef>
#include <memory>
#include <vector>

template <typename Element>
struct PagedArray {
    static constexpr std::size_t PerPage = std::max<std::size_t>(4096 / sizeof(Element), 1);
    using Page = std::array<Element, PerPage>;
    std::vector<std::unique_ptr<Page>> pages;
};

// An element that is new is zero, or what its type begins with.
template <typename Element>
Element& PagedArray_At(PagedArray<Element>& array, std::size_t index) {
    using Array = PagedArray<Element>;
    const std::size_t page = index / Array::PerPage;
    if (page >= array.pages.size()) array.pages.resize(page + 1);
    if (!array.pages[page]) array.pages[page] = std::make_unique<typename Array::Page>();
    return (*array.pages[page])[index % Array::PerPage];
}

// As new again, before the end of its scope.
template <typename Element>
void PagedArray_Free(PagedArray<Element>& array) {
    array = {};
}
