#pragma once
// Whether somebody may have been born since some year. His own dates vote on it, and those of the nearest
// relatives who have any, however far off. One walk over the file gathers the votes for everybody.

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "model/kin/year_histogram.h"
#include "storage/family_file.h"

class BirthVotes {
  public:
    explicit BirthVotes(const FamilyFile& file);

    // Any date may be a slip of the finger, and any child stand in the wrong family. So he is older only if
    // two votes more agree on an earlier year than on one since then. His own dates have two votes; a
    // relative's that is the only one decides alone. Without any he may be that young. A second wife may be
    // much younger than all her relatives: no relative outvotes a wedding of one's own.
    bool MayBeBornSince(RecordNo individual, int year) const;
    std::size_t CountPeople() const { return people_; }

  private:
    // A date, and between which years it has somebody born.
    struct Vote {
        RecordNo source = 0;      // whose date it is; marriages are numbered on behind the people
        RecordNo through = 0;     // which relative passed it on
        YearBounds born;          // if all relatives between them were of the usual age
        int fewer = 0, more = 0;  // how much earlier or later it may be, squared: so the steps add up
        YearBounds Born() const;  // with that
    };
    static constexpr std::size_t most_votes = 8, most_through_one = 3;
    std::span<const Vote> ListVotes(RecordNo individual) const;

    std::size_t people_;
    std::vector<std::uint8_t> counts_;  // of votes, by person
    std::vector<std::array<Vote, most_votes>> votes_;
};
