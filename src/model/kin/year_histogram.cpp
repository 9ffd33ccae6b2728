#include "model/kin/year_histogram.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr std::uint64_t standard_total = 65535;  // of every distribution

// Brings weights to the standard total; what rounding leaves goes to the next year.
std::vector<std::uint32_t> Rescale(const std::vector<std::uint64_t>& weights) {
    const std::uint64_t total = std::accumulate(weights.begin(), weights.end(), std::uint64_t{0});
    std::vector<std::uint32_t> scaled(weights.size());
    std::uint64_t carry = 0;
    for (std::size_t i = 0; total && i < weights.size(); ++i) {
        if (!weights[i]) continue;
        const std::uint64_t share = weights[i] * standard_total + carry;
        scaled[i] = static_cast<std::uint32_t>(share / total);
        carry = share % total;
    }
    return scaled;
}

}  // namespace

YearHistogram YearHistogram::Uniform(int first, int last) {
    return {first,
            Rescale(std::vector<std::uint64_t>(static_cast<std::size_t>(std::max(last - first + 1, 0)), 1))};
}

std::uint64_t YearHistogram::Total() const {
    return std::accumulate(weights_.begin(), weights_.end(), std::uint64_t{0});
}

std::uint32_t YearHistogram::At(int year) const {
    return year < first_ || year > Last() ? 0 : weights_[static_cast<std::size_t>(year - first_)];
}

YearHistogram YearHistogram::Mirrored() const {
    YearHistogram mirrored(-Last() - 1, {weights_.rbegin(), weights_.rend()});
    return mirrored;
}

void YearHistogram::Spread(std::uint64_t removed) {
    if (!removed) return;
    const std::uint64_t left = Total();
    std::uint64_t carry = 0;
    for (std::uint32_t& weight : weights_) {
        if (!left) break;
        const std::uint64_t share = removed * weight + carry;
        weight += static_cast<std::uint32_t>(share / left);
        carry = share % left;
    }
}

void YearHistogram::TruncateAbove(int year) {
    if (year < first_ || year >= Last()) return;
    const std::uint64_t before = Total();
    weights_.resize(static_cast<std::size_t>(year - first_ + 1));
    Spread(before - Total());
}

void YearHistogram::TruncateBelow(int year) {
    if (year <= first_ || year > Last()) return;
    const std::uint64_t before = Total();
    std::fill_n(weights_.begin(), year - first_ + 1, 0u);
    Spread(before - Total());
}

void YearHistogram::Convolve(const YearHistogram& differences) {
    if (weights_.empty() || differences.weights_.empty()) return;
    std::vector<std::uint64_t> sums(weights_.size() + differences.weights_.size() - 1);
    for (std::size_t i = 0; i < weights_.size(); ++i)
        for (std::size_t k = 0; weights_[i] && k < differences.weights_.size(); ++k)
            sums[i + k] += std::uint64_t{weights_[i]} * differences.weights_[k];
    // Products of two distributions take up to 32 bits; scaling needs room above them.
    for (std::uint64_t& sum : sums) sum /= standard_total;
    first_ += differences.first_;
    weights_ = Rescale(sums);
}

YearHistogram YearHistogram::Mix(std::span<const YearHistogram> several) {
    if (several.empty()) return {};
    const auto earliest = std::ranges::min_element(several, {}, &YearHistogram::First);
    const auto latest = std::ranges::max_element(several, {}, &YearHistogram::Last);
    std::vector<std::uint64_t> sums(static_cast<std::size_t>(latest->Last() - earliest->First() + 1));
    for (const YearHistogram& one : several)
        for (std::size_t i = 0; i < one.weights_.size(); ++i)
            sums[static_cast<std::size_t>(one.first_ - earliest->First()) + i] += one.weights_[i];
    return {earliest->First(), Rescale(sums)};
}

void YearHistogram::Scale(int from, int to, double factor) {
    for (int year = std::max(from, first_); year <= std::min(to, Last()); ++year) {
        std::uint32_t& weight = weights_[static_cast<std::size_t>(year - first_)];
        weight = static_cast<std::uint32_t>(weight * factor);
    }
}

double YearHistogram::Probability(int from, int to) const {
    std::uint64_t sum = 0;
    for (int year = std::max(from, first_); year <= std::min(to, Last()); ++year) sum += At(year);
    return static_cast<double>(sum) / standard_total;
}

std::optional<YearBounds> YearHistogram::Bounds(double percent) const {
    const auto cut = static_cast<std::uint64_t>(static_cast<double>(Total()) * (100 - percent) / 200);
    int low = first_, high = Last();
    while (low < high && !At(low)) ++low;
    while (low < high && !At(high)) --high;
    const int lowest = low;
    for (std::uint64_t sum = 0; sum < cut && high > lowest; --high) sum += At(high);
    for (std::uint64_t sum = 0; sum < cut && low < high; ++low) sum += At(low);
    if (weights_.empty() || low == high) return {};
    return YearBounds{low, high};
}
