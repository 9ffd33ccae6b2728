// Comparing two Latin names costs at most 3 times as much as comparing their characters as numbers. The
// counter "ratio" tells; both are measured in turn over the same pairs.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <random>
#include <string>
#include <vector>

#include "platform/base/text/locale.h"

namespace {

using Pair = std::pair<std::u16string, std::u16string>;

std::vector<std::u16string> Names() {
    const char16_t* surnames[] = {u"Andersson", u"Baker",       u"Berg",     u"Brown",   u"Carter",
                                  u"Dupont",    u"Garc\u00EDa", u"Jones",    u"Jonsson", u"M\u00FCller",
                                  u"O'Brien",   u"Smith",       u"Smithson", u"Taylor",  u"van der Berg",
                                  u"Williams",  u"Wilson",      u"Young"};
    const char16_t* given[] = {u"Anna",       u"Anna Maria", u"Elizabeth", u"Jean",   u"Jos\u00E9", u"John",
                               u"John Henry", u"Mary",       u"Mary Ann",  u"Thomas", u"William"};
    std::vector<std::u16string> names;
    for (const char16_t* surname : surnames)
        for (const char16_t* name : given) names.push_back(std::u16string(surname) + u", " + name);
    return names;
}

// Any two names, or two that stand close together in the index: most of what a search and a sort compare.
std::vector<Pair> Pairs(bool neighbours) {
    std::vector<std::u16string> names = Names();
    std::sort(names.begin(), names.end());
    std::mt19937 random(1);
    std::vector<Pair> pairs;
    for (int i = 0; i < 4096; ++i) {
        const std::size_t at = random() % (names.size() - 8);
        pairs.emplace_back(names[at], names[neighbours ? at + random() % 8 : random() % names.size()]);
    }
    return pairs;
}

template <class Compare>
double Seconds(const std::vector<Pair>& pairs, Compare compare) {
    const auto start = std::chrono::steady_clock::now();
    for (const auto& [a, b] : pairs) benchmark::DoNotOptimize(compare(a, b));
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void CompareNames(benchmark::State& state) {
    const std::vector<Pair> pairs = Pairs(state.range(0) != 0);
    double plain = 0, ours = 0;
    for (auto _ : state) {
        plain += Seconds(pairs, [](const auto& a, const auto& b) { return a.compare(b); });
        ours += Seconds(pairs,
                        [](const auto& a, const auto& b) { return Locale_StringCompare(a, b, IgnoreCase); });
    }
    state.SetItemsProcessed(static_cast<std::int64_t>(state.iterations() * pairs.size()));
    state.counters["ratio"] = ours / plain;
    state.counters["ns"] = ours * 1e9 / static_cast<double>(state.iterations() * pairs.size());
}
BENCHMARK(CompareNames)->ArgName("neighbours")->Arg(0)->Arg(1);

}  // namespace

BENCHMARK_MAIN();
