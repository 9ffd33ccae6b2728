#pragma once
// Pairs of records that may describe the same person or the same source.

#include <cstdint>
#include <vector>

#include "storage/types.h"

// How alike two people are, or one side of them.
struct MatchScore {
    std::uint32_t points = 0;
    bool certain = false;   // nothing speaks against it: nobody needs to be asked
    bool excluded = false;  // they can't be the same
    bool asked = false;     // worth a question, however few the points

    MatchScore operator+(const MatchScore& other) const {
        return {points + other.points, certain && other.certain, excluded || other.excluded,
                asked || other.asked};
    }
    // Worth a question.
    bool IsCandidate() const {
        constexpr std::uint32_t most_of_weak_pair = 17;
        return !excluded && (certain || asked || points > most_of_weak_pair);
    }
    bool operator==(const MatchScore&) const = default;
};

// What became of a pair.
enum PairFlags : unsigned {
    PairMerged = 1,
    PairKeptApart = 2,
    PairNotesJoined = 4,
    PairScrapbooksDiffered = 8,
    PairParentDropped = 16,
};

struct PairEntry {
    RecordNo first = 0;   // survives a merge; in an append it is the one that was there
    RecordNo second = 0;  // goes
    MatchScore score = {};
    unsigned flags = 0;
    // Only the user can tell, whatever becomes of their relatives:
    bool differs = false;    // the two aren't described alike, or hardly at all
    bool alike = false;      // nothing that is known of them differs
    bool has_rival = false;  // a brother or sister of one of them fits as well

    // An emptied entry keeps its place, so that those of the others hold.
    bool InUse() const { return first && second; }
    void Clear() { first = second = 0; }
};
using PairList = std::vector<PairEntry>;

// Nobody is in more than one pair of `candidates` and `sure` together.
struct PeoplePairs {
    PairList candidates;  // the user is asked
    PairList sure;        // merged without a question
    // Only reported:
    PairList overlaps;              // one of the two has a better pair, or one that is nearly as good
    RecordNo in_several_pairs = 0;  // how many people that is
    PairList weak;                  // too little speaks for it
    PairList conflicts;             // their relatives speak against it
};

// Master sources of one title.
struct SourcePairs {
    PairList differing;  // the user is asked
    PairList identical;  // merged without a question
    // Three or more are only reported: the first two, and each further one with the first.
    PairList group_heads, group_rest;
};
