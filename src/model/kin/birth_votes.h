#pragma once
// Since when somebody may have been born, by all dates around him: his own, and those of the nearest
// relatives who have any, however far off. One walk over the file asks for everybody.

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "model/kin/year_histogram.h"
#include "storage/family_file.h"

class BirthVotes {
  public:
    explicit BirthVotes(const FamilyFile& file);

    // Any date may be a slip of the finger, and any child stand in the wrong family. So nobody is older for
    // one date alone: it takes two more that say so than say the opposite, or all there are.
    bool MayBeBornSince(RecordNo individual, int year) const;
    std::size_t CountPeople() const { return people_; }

  private:
    // A date, and between which years it has somebody born.
    struct Vote {
        RecordNo source = 0;      // whose date it is
        RecordNo through = 0;     // which relative passed it on
        YearBounds born;          // as far as the date is none of a single year
        int fewer = 0, more = 0;  // years that it may be beside, squared
        YearBounds Born() const;
    };
    static constexpr std::size_t most_votes = 8, most_through_one = 3;
    std::span<const Vote> ListVotes(RecordNo individual) const;

    std::size_t people_;
    std::vector<std::uint8_t> counts_;  // of votes, by person
    std::vector<std::array<Vote, most_votes>> votes_;
};
