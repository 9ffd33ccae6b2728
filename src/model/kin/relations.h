#pragma once
// Ancestors, and how two people are related.
//
// Siblings whose parents nobody knows are related all the same: a marriage without partners stands in for the
// parents.

#include <set>
#include <span>
#include <vector>

#include "storage/family_file.h"

// Over all parents, by birth or not. Everyone is an ancestor of himself here.
bool Kin_IsAncestor(const FamilyFile& file, RecordNo individual, RecordNo candidate);
bool Kin_IsEitherAncestor(const FamilyFile& file, RecordNo a, RecordNo b);
bool Kin_ShareAncestor(const FamilyFile& file, RecordNo a, RecordNo b);
// These people and all their ancestors; 0 is nobody.
std::vector<RecordNo> Kin_ListAncestors(const FamilyFile& file, std::initializer_list<RecordNo> people);
// One person of each ring of ancestors, among these people and all above them. Such links are kept, since
// only the user knows which of them is wrong.
std::set<RecordNo> Kin_FindOwnAncestors(const FamilyFile& file, std::span<const RecordNo> people);
// Gives the work mark IND_TEMP_1 to the individual and all its ancestors, and takes it from everyone else.
void Kin_MarkAncestors(FamilyFile& file, RecordNo individual);

// How somebody is related to the root. The root's parent is (1, 0), a child (0, 1), a sibling (1, 1), a niece
// (1, 2), a cousin (2, 2), the spouse (0, 0).
enum class RelationKind : std::uint8_t { Blood, SpouseOfRelative, RelativeOfSpouse };
struct Relation {
    RecordNo individual = 0;
    RelationKind kind = RelationKind::Blood;
    // Generations from the root, or its spouse, to the common ancestor, and from there.
    int up = 0, down = 0;
    bool half = false;         // the two lines have only one of the ancestor's partners in common
    bool not_natural = false;  // by adoption or the like
    RecordNo marriage = 0;     // the one through which it runs; 0 for blood relatives
    RecordNo ancestor = 0;     // the nearest common one, maybe one of the two; 0 when nobody knows who it was
    bool operator==(const Relation&) const = default;
};

struct RelationOptions {
    // Leaves out who is this many generations above or below the root's, or a cousin of this degree plus 1;
    // 0: nobody.
    int ancestors = 0, descendants = 0, cousins = 0;
    bool natural_only = false;
    bool closest_only = false;  // one relation for each person
};

// Everyone who is related to one person, as the family was when this was made.
struct Relations {
    std::vector<Relation> all;  // by individual
};
// Blood first, then the spouse, other relations by marriage last; the nearest first.
std::span<const Relation> Kin_FindRelation(const Relations& relations, RecordNo individual);
// Divorced or annulled: the partners are former ones.
bool Kin_StatusClass(const FamilyFile& file, RecordNo marriage);

// Parents left out of trees and reports don't count. Shows the progress box, gives the work mark IND_TEMP_1
// to all relatives and takes it from everyone else. Ancestors who lead back to themselves raise
// ErrorAncestorLoop, descendants ErrorDescendantLoop.
Relations Kin_BuildRelations(FamilyFile& file, RecordNo root, const RelationOptions& options = {});
