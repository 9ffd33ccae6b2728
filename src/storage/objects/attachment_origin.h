#pragma once

#include <array>

#include "storage/family_file.h"

// Whose a picture on a chart is: the individual, or the partners of the marriage, from whose scrapbook it was
// taken. It may have been changed or deleted there since. Nobody: it was never in a scrapbook, or was placed
// before this was noted. When the last of them left the file, OriginGone stands there.
using AttchOrigin = std::array<RecordNo, 2>;
inline constexpr RecordNo OriginGone = 0xFFFFFFFF;
AttchOrigin Attch_GetOrigin(const FamilyFile& file, RecordNo attachment);
void Attch_SetOrigin(FamilyFile& file, RecordNo attachment, const AttchOrigin& origin);
