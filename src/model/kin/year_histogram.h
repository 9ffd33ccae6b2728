#pragma once
// How likely each year is: whole-number weights of the years from `first` on.

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

struct YearBounds {
    int low = 0, high = 0;
    bool operator==(const YearBounds&) const = default;
};

class YearHistogram {
  public:
    YearHistogram() = default;
    YearHistogram(int first, std::vector<std::uint32_t> weights)
        : first_(first), weights_(std::move(weights)) {}

    static YearHistogram Uniform(int first, int last);  // each year as likely as the others

    bool IsEmpty() const { return Total() == 0; }
    std::uint64_t Total() const;
    int First() const { return first_; }
    int Last() const { return first_ + static_cast<int>(weights_.size()) - 1; }
    std::uint32_t At(int year) const;

    void Shift(int years) { first_ += years; }
    // The difference the other way round: a child's age from its father's.
    YearHistogram Mirrored() const;
    // It can't have been later, or at or before the year: the weight there goes to the others, in proportion.
    // Where nothing would be left, above changes nothing.
    void TruncateAbove(int year);
    void TruncateBelow(int year);
    // Each year with each difference.
    void Convolve(const YearHistogram& differences);
    // The average of several.
    static YearHistogram Mix(std::span<const YearHistogram> several);
    void Scale(int from, int to, double factor);

    double Probability(int from, int to) const;  // of these years together, 0 to 1
    // The years that hold the central share; none when a single year or nothing is left.
    std::optional<YearBounds> Bounds(double percent) const;

  private:
    void Spread(std::uint64_t removed);  // over what is left

    int first_ = 0;
    std::vector<std::uint32_t> weights_;
};
