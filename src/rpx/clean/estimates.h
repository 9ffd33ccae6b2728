#pragma once
// Fills in the missing dates of a tree as spans of years, and strips those who may be living.

#include "model/kin/life_estimate.h"
#include "storage/family_file.h"

LifeEstimator Estimate_Open();  // raises ESTIMATE_INIT

void Estimate_Dates(const LifeEstimator& estimator, FamilyFile& file);

// Strips whoever may be living or is marked private, and marriages that are marked so. The others get "Dead"
// for a missing date of death. Answers who was stripped. Raises ESTIMATE_REMOVING.
MarkSet Estimate_StripLiving(const LifeEstimator& estimator, FamilyFile& file);
