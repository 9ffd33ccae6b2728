#pragma once
// For everybody in a file the nearest relative with a date, however far off, found in one walk: an estimate
// that went from relative to relative for each person would take the square of a long line's time.

#include <optional>
#include <vector>

#include "platform/base/dates/date.h"
#include "storage/family_file.h"

// Of a date that is good for reckoning: no range, no estimate and no word.
std::optional<int> Life_YearOf(DateValue date);

class DatedKin {
  public:
    explicit DatedKin(const FamilyFile& file);

    struct Birth {
        int year = 0, spread = 0;  // roughly so many years earlier or later
    };
    // Somebody's own year where it is known. None where no date leads to him.
    std::optional<Birth> BirthOf(RecordNo individual) const;
    std::size_t CountPeople() const { return people_; }

  private:
    struct Guess {
        bool is_made = false;
        int year = 0;
        int variance = 0;
    };
    std::size_t people_;
    std::vector<Guess> guesses_;
};
