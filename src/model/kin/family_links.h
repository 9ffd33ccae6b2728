#pragma once
// Who belongs to whom: partners, children and parents. family_ops.h changes it.
//
// Marriages, children and parents' families are lists; positions count from 1, and 0 is the last. Past the
// end, and where there is nobody, the answer is 0.

#include <cstdint>
#include <vector>

#include "storage/family_file.h"

// The child's tie to one parent. Natural means by birth; the words of the others are field values.
enum Parentage : std::uint8_t {
    ParentageNone = 0,
    ParentageNatural = 1,
    ParentageAdopted = 2,
    ParentageFoster = 3,
    ParentageStep = 4,
    ParentageMember = 5  // of the family, without more
};
struct ParentSide {
    std::uint8_t parentage = ParentageNatural;  // 0 to 7
    bool left_out = false;                      // of trees and reports
    bool operator==(const ParentSide&) const = default;
};
// One family in which someone is a child.
struct ParentLink {
    RecordNo marriage = 0;
    ParentSide father, mother;
    bool operator==(const ParentLink&) const = default;
};

// A marriage's members
RecordNo Rec_GetHusband(const FamilyFile& file, RecordNo marriage);
RecordNo Rec_GetWife(const FamilyFile& file, RecordNo marriage);
// The wife when the individual is the husband, else the husband; with 0, whoever is there.
RecordNo Rec_GetSpouse(const FamilyFile& file, RecordNo individual, RecordNo marriage);
int Rec_GetChildCount(const FamilyFile& file, RecordNo marriage);
RecordNo Rec_GetChild(const FamilyFile& file, RecordNo marriage, int position);
std::vector<RecordNo> Rec_GetChildren(const FamilyFile& file, RecordNo marriage);
// The child's position, 0 when it isn't there.
int Rec_FindChild(const FamilyFile& file, RecordNo marriage, RecordNo individual);

// An individual's marriages
int Rec_GetMarriageCount(const FamilyFile& file, RecordNo individual);
RecordNo Rec_GetMarriage(const FamilyFile& file, RecordNo individual, int position);
std::vector<RecordNo> Rec_GetMarriages(const FamilyFile& file, RecordNo individual);
int Rec_FindMarriage(const FamilyFile& file, RecordNo marriage, RecordNo individual);
// The preferred one, at first the first: Ind_SetNumber(file, individual, IND_PREF_MRG, position) chooses it.
RecordNo Rec_GetPrefMarriage(const FamilyFile& file, RecordNo individual);
RecordNo Ind_GetPrefSpouse(const FamilyFile& file, RecordNo individual);

// An individual's parents' families; the first is the preferred one
int Rec_GetParentsCount(const FamilyFile& file, RecordNo individual);
RecordNo Rec_GetParents(const FamilyFile& file, RecordNo individual, int position);
RecordNo Rec_GetFirstParents(const FamilyFile& file, RecordNo individual);
ParentLink Rec_GetParentLink(const FamilyFile& file, RecordNo individual, int position);
std::vector<ParentLink> Rec_GetParentLinks(const FamilyFile& file, RecordNo individual);
int Rec_FindParents(const FamilyFile& file, RecordNo marriage, RecordNo individual);

// Parents. `natural`: by birth, over all parents' families; else those of the first family.
RecordNo Rec_GetFather(const FamilyFile& file, RecordNo individual, bool natural);
RecordNo Rec_GetMother(const FamilyFile& file, RecordNo individual, bool natural);
// Of one parents' family. `filter`: not a parent by adoption and the like who is left out of trees and
// reports.
RecordNo Rec_GetFatherIn(const FamilyFile& file, RecordNo individual, bool filter, int position);
RecordNo Rec_GetMotherIn(const FamilyFile& file, RecordNo individual, bool filter, int position);
RecordNo Rec_GetNaturalFather(const FamilyFile& file, RecordNo individual);
RecordNo Rec_GetNaturalMother(const FamilyFile& file, RecordNo individual);
// The family in which both are parents by birth.
RecordNo Rec_GetNaturalParents(const FamilyFile& file, RecordNo individual);
bool Rec_IsChildOf(const FamilyFile& file, RecordNo child, RecordNo person);
// 0 when the person is no parent.
int Rec_ParentageTo(const FamilyFile& file, RecordNo child, RecordNo person);
// 2 father, 3 mother, 4 father's father, 5 father's mother and so on; 1 is the individual.
RecordNo Rec_AncestorByNumber(const FamilyFile& file, RecordNo individual, std::uint64_t number,
                              bool natural);

// Whether they are children of one family.
bool Rec_AreSiblings(const FamilyFile& file, RecordNo a, RecordNo b);
// The next or previous child of a parents' family.
RecordNo Rec_GetSibling(const FamilyFile& file, RecordNo individual, int position, bool next);
