#pragma once

#include <array>

#include "storage/family_file.h"

// Whose a picture on a chart is: the individual, or the partners of the marriage, from whose scrapbook it was
// taken. It may have been changed or deleted there since. 0 for nobody.
using AttchOrigin = std::array<RecordNo, 2>;
AttchOrigin Attch_GetOrigin(const FamilyFile& file, RecordNo attachment);
void Attch_SetOrigin(FamilyFile& file, RecordNo attachment, const AttchOrigin& origin);
