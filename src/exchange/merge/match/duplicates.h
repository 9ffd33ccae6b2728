#pragma once
// Finds the people and the master sources that a file may hold twice. Both move the progress box, if one is
// open.

#include <span>

#include "exchange/merge/match/match_score.h"

// With `first_appended`, those before it are compared with those from it on; with 0 everybody with everybody.
// The pairs come in the order of the names. Of each kind a person gets 63 at most.
PeoplePairs Dup_FindPeople(const FamilyFile& file, Matcher& matcher, RecordNo first_appended);

// Sources of one title, wherever they came from. One of `old_sources` (ascending) survives a newcomer.
SourcePairs Dup_FindSources(const FamilyFile& file, std::span<const RecordNo> old_sources = {});
