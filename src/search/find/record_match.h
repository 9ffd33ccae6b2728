#pragma once
// Who and what in a family file meets a criterion. A field of marriages, or of the scrapbook, finds the
// people who have such a marriage or picture; asking for an empty one also finds those who have none at all.

#include <vector>

#include "model/people/record_ref.h"
#include "search/find/criterion.h"
#include "storage/family_file.h"

// The next individual behind `after` in the order of the records; 0 at the end. Both show the progress box.
RecordNo Crit_FindNextInd(const FamilyFile& file, const SearchCriterion& criterion, RecordNo after);
std::vector<RecordNo> Crit_FindAll(const FamilyFile& file, const SearchCriterion& criterion);

RecordNo Crit_FirstMatchingMrg(const FamilyFile& file, const SearchCriterion& criterion, RecordNo individual);
// For a field of a fact: which occurrence meets it. 0 is the one that the family page shows; -1: none.
int Crit_FirstMatchingOccurrence(const FamilyFile& file, const SearchCriterion& criterion,
                                 RecordNo individual);
// A position of the record's scrapbook, from 10 on.
bool Crit_TestAttchSlot(const FamilyFile& file, const SearchCriterion& criterion, RecordRef record, int slot);
