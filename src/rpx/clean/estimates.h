#pragma once
// Fills in the missing dates of a tree as spans of years, and strips those who may be living.

#include "model/kin/life_estimate.h"
#include "storage/family_file.h"

LifeEstimator Estimate_Open();  // raises ESTIMATE_INIT

// Who may be living or is marked private. Comes before the other two: of somebody whose death is dated
// "Deceased", an estimate would tell less.
MarkSet Estimate_FindLiving(const LifeEstimator& estimator, const FamilyFile& file);
void Estimate_Dates(const LifeEstimator& estimator, FamilyFile& file);
// Strips them, and marriages that are marked private. The others get "Dead" for a missing date of death.
// Raises ESTIMATE_REMOVING.
void Estimate_StripLiving(FamilyFile& file, const MarkSet& living);
