#pragma once
// Two records for one person: noticed while a name or birth is typed, or picked by the user.
//
// No windows. Both answer who remains of `person` after a merge, and 0 when nobody was merged.

#include <functional>

#include "editors/family/family_entry.h"
#include "editors/relations/relation_questions.h"

// Lets the user merge the first into the second, as an action of that code. He may give up.
using MergePair = std::function<void(RecordNo first, RecordNo second, int action)>;

// Offers everybody with the same name and birth date. Whom the user turns down isn't offered again.
RecordNo Rel_CheckDuplicates(FamilyFile& file, const ShownFamily& family, RecordNo person,
                             RelationQuestions& ask, const MergePair& merge);
// Merge Specific Individuals: `person` and somebody whom the user chooses.
RecordNo Rel_MergeSpecific(FamilyFile& file, const ShownFamily& family, RecordNo person,
                           RelationQuestions& ask, const MergePair& merge);
