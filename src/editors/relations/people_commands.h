#pragma once
// The People menu's work on a family: mending wrong links, and inserting, moving, sorting and deleting
// people.
//
// No windows. Each command asks its questions first, then begins one undoable action. True: the records have
// changed, and `family` is what is to be shown now; it may be another one, or somebody alone.

#include <functional>

#include "editors/family/family_entry.h"
#include "editors/relations/relation_questions.h"
#include "model/people/record_ref.h"

// The most children of a family, and marriages or parents' families of a person, that can be entered.
inline constexpr int MostRelatives = 99;

// Something that was entered about the family itself, and would go with it.
bool Rel_HoldsData(const FamilyFile& file, RecordNo marriage);

// ---- attach.cpp: somebody who is in the file already ----

bool Rel_AttachChild(FamilyFile& file, ShownFamily& family, RelationQuestions& ask);
bool Rel_AttachSpouse(FamilyFile& file, ShownFamily& family, RelationQuestions& ask);

// ---- detach.cpp: `person` is who has the focus, or 0 ----

bool Rel_DetachChild(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask);
bool Rel_DetachSpouse(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask);
bool Rel_DeleteFocused(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask);
// For the question before: scrapbooks go with their owners, also what texts of books show of them. Empty when
// none does.
std::u16string Rel_WarnOfTexts(const FamilyFile& file, const std::function<bool(RecordRef owner)>& goes);

// ---- children.cpp: `position` is that of the child row with the focus, from 1; 0 when it is elsewhere ----

// Somebody without a name, who takes that position.
bool Rel_InsertChild(FamilyFile& file, ShownFamily& family, int position, RelationQuestions& ask);
// Two steps: the first remembers the child, the second puts it before the one at the position.
struct ChildMove {
    RecordNo child = 0;  // 0: none is under way
    RecordNo marriage = 0;
};
bool Rel_MoveChild(FamilyFile& file, const ShownFamily& family, int position, ChildMove& move,
                   RelationQuestions& ask);
bool Rel_SortChildren(FamilyFile& file, const ShownFamily& family, RelationQuestions& ask);
