#pragma once
// A family file that can be shown to others: who may be living keeps the name, and nothing else.

#include <string>

#include "model/kin/life_estimate.h"
#include "storage/family_file.h"

// No date or place of death or burial speaks against it, nor the dates of the family.
bool Privatize_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                           DateValue today);

// Clears the living and their marriages, drops the sources that nobody else cites, and gives the others
// "Dead" for a missing date of death. Commits as it goes, under the progress box. What is cleared can still
// be read in the file's bytes: only for a copy that nobody else gets.
void Privatize_Run(FamilyFile& file);
// The same for those who are known to be living.
void Privatize_Hide(FamilyFile& file, const MarkSet& living);

// Fills a new file with such a copy, in which no byte tells of what was hidden. Words typed before, the
// research journal and what searches found stay behind. Uses the work marks of `source`.
void Privatize_Copy(FamilyFile& source, FamilyFile& target);
