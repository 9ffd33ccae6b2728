#include "platform/base/collections/sort_items.h"

#include <algorithm>
#include <bit>
#include <optional>

#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "texts/labels.h"
#include "texts/shared.h"

namespace {

class Sorter {
  public:
    Sorter(std::size_t count, const CompareItems& compare, const SwapItems& swap, bool progress)
        : compare_(compare),
          swap_(swap),
          progress_(progress),
          expected_swaps_(static_cast<long long>(count * std::bit_width(count))) {}

    // From `first` to before `end`. Where the partitions stay lopsided, `tries` run out and the heap takes
    // over.
    void Quicksort(std::size_t first, std::size_t end, std::size_t tries) {
        if (end - first < 2) return;
        if (tries == 0) return Heapsort(first, end - first);
        const std::size_t pivot = Partition(first, end - 1);
        Quicksort(first, pivot, tries - 1);
        Quicksort(pivot + 1, end, tries - 1);
    }

    void Heapsort(std::size_t first, std::size_t count) {
        for (std::size_t parent = count / 2; parent-- > 0;) SiftDown(first, parent, count);
        for (; count > 1; --count) {
            Swap(first, first + count - 1);
            SiftDown(first, 0, count - 1);
        }
    }

  private:
    void Swap(std::size_t a, std::size_t b) {
        if (a == b) return;
        swap_(a, b);
        constexpr int between_reports = 128;
        if (progress_ && ++swaps_ % between_reports == 0) WaitBox(swaps_, std::max(expected_swaps_, swaps_));
    }

    // The middle item gets its place, and that is answered. It can't be held aside, so it moves along when
    // one side runs out. Every round narrows the range, whatever the comparison says. Items equal to it
    // change sides, too: so they end up on both, and many of them cost no more than few.
    std::size_t Partition(std::size_t low, std::size_t high) {
        std::size_t pivot = low + (high - low) / 2;
        for (;;) {
            while (pivot < high && compare_(high, pivot) > 0) --high;
            while (low < pivot && compare_(low, pivot) < 0) ++low;
            if (low == high) return pivot;
            if (low == pivot) {
                Swap(high, ++pivot);
                Swap(low++, pivot);
            } else if (high == pivot) {
                Swap(low, --pivot);
                Swap(high--, pivot);
            } else {
                Swap(low++, high--);
            }
        }
    }

    // The heap's places count from `first`.
    void SiftDown(std::size_t first, std::size_t parent, std::size_t count) {
        for (std::size_t child; (child = 2 * parent + 1) < count; parent = child) {
            if (child + 1 < count && compare_(first + child + 1, first + child) > 0) ++child;
            if (compare_(first + parent, first + child) >= 0) return;
            Swap(first + parent, first + child);
        }
    }

    const CompareItems& compare_;
    const SwapItems& swap_;
    const bool progress_;
    const long long expected_swaps_;
    long long swaps_ = 0;
};

}  // namespace

void Sort_Items(std::size_t count, const CompareItems& compare, const SwapItems& swap, bool progress) {
    std::optional<WaitBoxScope> box;
    if (progress) box.emplace(Text::SortingPeople);
    Sorter sorter(count, compare, swap, progress);
    if (Ini_GetBool(Label(Name::ProgramSection), "UseHeapSort", false))
        sorter.Heapsort(0, count);
    else
        sorter.Quicksort(0, count, 2 * std::bit_width(count));
}
