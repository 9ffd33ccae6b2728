#pragma once
// What typing a family in does to the records: a couple and their children, or one person alone. A name typed
// where nobody is makes the person, and a family as soon as there are two.
//
// No windows. The caller begins the undoable action.

#include "model/kin/family_links.h"
#include "model/people/individual.h"

struct ShownFamily {
    RecordNo marriage = 0;  // 0: whoever is there stands alone
    RecordNo husband = 0;
    RecordNo wife = 0;
    RecordNo lone_child = 0;  // without a marriage
    // The ties that the next child gets to its parents here; afterwards they are natural again.
    ParentSide to_father, to_mother;
    bool operator==(const ShownFamily&) const = default;
};

// Without a marriage a woman stands in the wife's place, everybody else in the husband's.
ShownFamily Family_OfMarriage(const FamilyFile& file, RecordNo marriage);
ShownFamily Family_OfPerson(const FamilyFile& file, RecordNo individual);
ShownFamily Family_OfSomebody(const FamilyFile& file);  // of the file's current individual, else of the first
// What is left of a family after the records changed behind it, as by an undo or a deletion.
ShownFamily Family_AsStored(const FamilyFile& file, ShownFamily family);
int Family_ChildCount(const FamilyFile& file, const ShownFamily& family);
RecordNo Family_Child(const FamilyFile& file, const ShownFamily& family,
                      int position);  // from 1; 0 past the end
std::vector<RecordNo> Family_Children(const FamilyFile& file, const ShownFamily& family);
bool Family_HasChild(const FamilyFile& file, const ShownFamily& family, RecordNo person);
// The link that makes somebody a child of the family too. A tie is one, in however many families it shows:
// towards a parent whom the child has already it keeps its own; towards the others it is the chosen one, but
// not by birth where that father or mother is known.
ParentLink Family_LinkFor(const FamilyFile& file, const ShownFamily& family, RecordNo child,
                          const ParentLink& chosen);
int Rel_CountMembers(const FamilyFile& file, const ShownFamily& family);
inline RecordNo Family_Partner(const ShownFamily& family) {
    return family.husband ? family.husband : family.wife;
}

// A record for the family of whoever stands alone, before somebody joins him.
void Family_MakeMarriage(FamilyFile& file, ShownFamily& family);
// A partner who comes late isn't the parent of children whose father or mother by birth is known already. A
// child who has this parent in another family keeps that tie.
void Family_LinkPartner(FamilyFile& file, RecordNo marriage, RecordNo partner, bool as_husband);

// New people, linked to whoever is there.
RecordNo Family_AddPartner(FamilyFile& file, ShownFamily& family, bool as_husband);
RecordNo Family_AddChild(FamilyFile& file, ShownFamily& family);

// A family of `person` with another partner, who isn't there yet. `with_children`: they belong to both.
RecordNo Family_ForNewSpouse(FamilyFile& file, const ShownFamily& family, RecordNo person,
                             bool with_children);

struct NewParents {
    ParentSide to_father, to_mother;
    RecordNo kept_from = 0;  // family whose father or mother is one of the new parents; 0: both are new
    bool keep_father = false;
    bool keep_mother = false;
};
// Other parents for one child of the family, or for all of its children. Answers their family; 0 when there
// is only the child so far: then the family stands when a parent is typed, with the ties of `family`.
RecordNo Family_ForNewParents(FamilyFile& file, ShownFamily& family, RecordNo child,
                              const NewParents& parents, bool with_siblings);

// Has nobody so many parents' families that another one is too much?
bool Family_ChildrenCanGetParents(const FamilyFile& file, const ShownFamily& family);
