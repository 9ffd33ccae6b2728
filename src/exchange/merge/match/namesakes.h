#pragma once
// People by their surnames and given names, so that each is compared only with those who can be the same.

#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "exchange/merge/match/match_score.h"

class Namesakes {
  public:
    Namesakes(Matcher& matcher, std::span<const RecordNo> people);

    // Whoever of those people has a higher number, and may have his name and his birth; the Matcher tells for
    // sure. Those with an exact birth come first, by its year, then the others, each in the order of
    // `people`. Quickest when people of one name follow each other.
    std::vector<RecordNo> FindAfter(RecordNo individual);

  private:
    struct Place {
        bool vague;  // born in an unknown year, or within many years
        int year;    // otherwise the first that the birth may mean
        std::uint32_t position;
        RecordNo individual;
        auto operator<=>(const Place&) const = default;
    };
    using Bucket = std::vector<Place>;  // those of one surname and given name
    using Word = SimilarNames::Word;
    using GivenNames = std::unordered_map<Word, Bucket>;

    // Those whose names may be similar.
    const std::vector<const Bucket*>& FindBuckets(RecordNo individual);

    Matcher& matcher_;
    std::unordered_map<std::u16string, std::unordered_map<Word, GivenNames>> groups_;  // by surname
    // What was looked for last, and found.
    std::optional<std::pair<Word, Sex>> last_name_;
    std::vector<const Bucket*> buckets_;
};
