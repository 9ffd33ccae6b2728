#pragma once
// Versions 28 and 29 hold birth, death, marriage and a few facts in fixed places, each once. So that nothing
// is lost there, the facts are written out into the notes.

#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

// Chooses the facts for the fixed places of such a copy, in the file's own style for that. A file that came
// in one of those versions keeps its facts if they still fit; any other gets them folded, and "See Note Page"
// in the first place. -> whose notes had to be shortened to make room for them.
std::vector<RecordRef> RpxCd_FitFacts(FamilyFile& file, bool is_old);

// Version 28 has no place for the sources of a name, which are those of the person himself.
void RpxCd_FoldNameSources(FamilyFile& file);
