#pragma once
// Hits that are one finding.

#include "namesearch/report/report_file.h"

void NsHits_Sort(const NsFile& report, std::vector<NsHitNo>& hits);  // new ones first, then the later ones
// The hit and, where its source is about couples, those of the spouses, and of their spouses. Sorted.
std::vector<NsHitNo> NsHits_SpouseGroup(const FamilyFile& file, const NsFile& report, NsHitNo hit);
// Who stands for them all: the first born.
RecordNo NsHits_ChooseIndividual(const FamilyFile& file, const NsFile& report, std::span<const NsHitNo> hits,
                                 bool skip_home_person);
