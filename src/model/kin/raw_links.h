#pragma once
// Lists of links as they are stored, with their gaps and what stands behind them, for the check of a file and
// its repair. Everyone else reads family_links.h and attachment_list.h, where a gap ends a list.

#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

std::vector<RecordNo> Raw_Marriages(const FamilyFile& file, RecordNo individual);
std::vector<RecordNo> Raw_Children(const FamilyFile& file, RecordNo marriage);
std::vector<RecordNo> Raw_Attchs(const FamilyFile& file, RecordRef record);
// The marriage or individual that an attachment names as its owner; 0 when it names the other kind.
RecordNo Raw_AttchOwner(const FamilyFile& file, RecordNo n, bool marriage);
