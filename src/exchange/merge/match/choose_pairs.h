#pragma once
// Whoever may be the same as several others is merged with one of them at most: the best.

#include "exchange/merge/match/match_score.h"
#include "model/kin/ancestry.h"

// `pairs.sure` and `pairs.candidates` hold whatever a search has found. Afterwards nobody is in more than one
// pair of the two together, `pairs.overlaps` has the rest, and relatives of the sure ones are asked about.
void Dup_ChoosePairs(const FamilyFile& file, Matcher& matcher, Ancestry& ancestry, PeoplePairs& pairs);
