#pragma once
// Going through all records of a family file.

#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

std::vector<RecordNo> Rpx_ListIndividuals(const FamilyFile& file);
std::vector<RecordNo> Rpx_ListMarriages(const FamilyFile& file);
std::vector<RecordRef> Rpx_ListRecords(const FamilyFile& file);  // the individuals, then the marriages
void Rpx_MarkAll(FamilyFile& file);                              // for Db_CopyMarked

// Whom a report names for a marriage: the husband if he has a name, else the wife. May be 0.
RecordNo Rpx_PersonOf(const FamilyFile& file, RecordRef record);
