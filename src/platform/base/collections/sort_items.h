#pragma once
// Sorts whatever can be compared and exchanged by position: rows that lie in several arrays, or in a file.
//
// Unlike std::sort it takes comparisons that aren't a strict order, as many of dates and names aren't: it
// always ends, and asks only for positions that exist. Equal items come in any order.

#include <cstddef>
#include <functional>

using CompareItems = std::function<int(std::size_t a, std::size_t b)>;  // above 0: a belongs behind b
using SwapItems = std::function<void(std::size_t a, std::size_t b)>;

// Quicksort, or heapsort with the setting UseHeapSort. `progress` shows the progress box, where the user may
// stop it (ErrorCancelled): all items are still there then.
void Sort_Items(std::size_t count, const CompareItems& compare, const SwapItems& swap, bool progress = false);
