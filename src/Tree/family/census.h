#pragma once
// The count that is kept while one chart is built: who has a box already, the numbers that tell the reader
// that two boxes are the same person, and the guard against charts that nobody could wait for.

#include <algorithm>
#include <cstdint>
#include <unordered_map>

#include "storage/family_file.h"

// What a box tells about.
struct ChartPerson {
    RecordNo individual = 0;  // 0: nobody
    RecordNo marriage = 0;    // whose facts the box shows
    int repeat = 0;           // the same number in all boxes of someone who has several; else 0
    bool natural = true;      // the parents shown are those by birth
};

inline constexpr int ChartMostGenerations = 99;  // on either side, the root's own among them
// A number of generations as a file has it.
inline int Chart_Generations(std::uint32_t stored) {
    return std::clamp<int>(stored & 0xFFFF, 1, ChartMostGenerations);
}

class ChartCensus {
  public:
    static constexpr int BoxesToAsk = 10000;  // with more the user is asked whether to go on
    static constexpr int MostBoxes = 100000;

    explicit ChartCensus(const FamilyFile& file) : file_(file) {}

    // Counts a box. Its repeat number is only known when all are counted: RepeatNumber.
    ChartPerson AddBox(RecordNo individual, RecordNo marriage);
    bool IsPlaced(RecordNo individual) const { return placed_.Has(individual); }
    int RepeatNumber(RecordNo individual) const;

    // Whoever adds boxes asks before. Asks the user once, and says once that the limit is reached; after a
    // no it stays no. Serves the progress box.
    bool MayGrow();
    bool IsLarge() const { return boxes_ > BoxesToAsk; }
    bool WasStopped() const { return stopped_; }

  private:
    const FamilyFile& file_;
    MarkSet placed_;
    std::unordered_map<RecordNo, int> repeats_;
    int boxes_ = 0;
    bool asked_ = false;
    bool stopped_ = false;
};
