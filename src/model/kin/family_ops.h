#pragma once
// Makes and changes families. Every link stands on both sides, with the individual and with the marriage;
// these functions keep the two sides in agreement. They run inside the caller's undoable action.

#include <span>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"

RecordNo Rec_NewInd(FamilyFile& file, Sex sex);
RecordNo Rec_NewMrg(FamilyFile& file);  // a marriage proper, without members

// Joins someone to a marriage, in the place of the husband or the wife. Marriages stand in order of their
// dates, those without a time where they were put; the preferred one stays preferred. Children already there
// take on the tie they have to this person in other families; with `propagate` their tie in this family
// counts instead, and goes into the others.
void Rec_AddMarriage(FamilyFile& file, RecordNo individual, RecordNo marriage, bool as_husband,
                     bool propagate = false);
void Rec_RemoveMarriage(FamilyFile& file, RecordNo individual, RecordNo marriage);

// Adds a child to the marriage named by the link, at a position among the marriage's children and one among
// the child's parents' families; 0 is the end. The ties go into the child's other families with the same
// parents.
void Rec_AddChild(FamilyFile& file, RecordNo child, const ParentLink& link, int place_in_marriage = 0,
                  int place_in_child = 0);
void Rec_RemoveChild(FamilyFile& file, RecordNo marriage, RecordNo child);
void Rec_MoveChildren(FamilyFile& file, RecordNo from, RecordNo to);
// Changes one of the child's parents' families; nothing else changes, neither the marriages nor the child's
// ties in its other families (Rec_SyncParentLinks).
void Rec_SetParentLink(FamilyFile& file, RecordNo child, int position, const ParentLink& link);
void Rec_MakeParentsFirst(FamilyFile& file, RecordNo child, int position);
// Gives the tie to the father or mother of one parents' family to all others in which that person is a
// parent.
void Rec_SyncParentLinks(FamilyFile& file, RecordNo child, int position, bool father_side);

// Those without a date that tells a time ("Unknown", "Married") keep their places.
void Rec_SortChildrenByBirth(FamilyFile& file, RecordNo marriage);
void Rec_SortMarriagesByDate(FamilyFile& file, RecordNo individual);
// The order that somebody chose. Marriages that it doesn't name follow.
void Rec_OrderMarriages(FamilyFile& file, RecordNo individual, std::span<const RecordNo> order);
// After the marriage's date changed: its new place in the lists of both partners.
void Rec_ResortMarriage(FamilyFile& file, RecordNo marriage);

// Exchanges the partners when a woman stands in the husband's place or a man in the wife's.
void Rec_FixSpouseSexes(FamilyFile& file, RecordNo marriage);
void Rec_FixMarriagesSexes(FamilyFile& file, RecordNo individual);  // after a change of sex

// A family of which one member or none is left is no family. True when it was deleted.
bool Rec_DissolveIfAlone(FamilyFile& file, RecordNo marriage);
// The individual, and the families of which less than two members remain.
void Rec_DeleteWithLinks(FamilyFile& file, RecordNo individual);
// Deletes every individual that carries the flag, and the families of which less than two members remain.
// Shows the progress box; an error, or the user's Stop, takes everything back.
void Rec_DeleteMarked(FamilyFile& file, FIELDCODE flag);

// Two records for one person? Not for somebody and his own ancestor or partner.
bool Rec_CanMerge(const FamilyFile& file, RecordNo a, RecordNo b);
// The others with the same name and birth date.
std::vector<RecordNo> Rec_ListLookAlikes(const FamilyFile& file, RecordNo individual);
// One of them that may be merged with this one, unless the user said that both are different people. 0 for
// none.
RecordNo Rec_FindMergeCandidate(const FamilyFile& file, RecordNo individual);
