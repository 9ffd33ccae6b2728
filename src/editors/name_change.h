#pragma once
// Typing another name over somebody's is most often meant to enter somebody else. So the user is asked.

#include <string_view>

#include "platform/ui/window.h"
#include "storage/family_file.h"

// True when the typed name may take the place of the individual's. `marriage` is the family in which it is
// typed: the question names a relative from another one, if possible. Without `interactive` nothing is asked,
// and the answer is no.
bool Name_MayReplace(FamilyFile& file, RecordNo individual, std::u16string_view typed, RecordNo marriage,
                     Window owner, bool interactive);
