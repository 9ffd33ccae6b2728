#pragma once
// The steps by which lifecycle.cpp brings an older file up to date.

#include "storage/file/file_hooks.h"

bool Db_HasSourceIndex(int version);
// Puts every field of the header in its present place. The version stays.
void Db_UpgradeHeader(DbHeader& header, const OpenedFile& how);
// The same with records and stored objects. All of it is part of the commit that follows.
void Db_UpgradeRecords(FamilyFile& file, const OpenedFile& how);
