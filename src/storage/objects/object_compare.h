#pragma once

#include "storage/family_file.h"

// Whether two pictures or embedded objects of a file hold the same bytes. Where a picture came from doesn't
// count. False when one of them is missing or can't be read.
bool ObjStore_SameContent(const FamilyFile& file, FILEID a, FILEID b);
