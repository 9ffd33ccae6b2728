#pragma once
// Ancestors, and how two people are related.
//
// Siblings whose parents nobody knows are still related: a marriage without partners takes the parents' place. It
// counts as a person, with a number beyond the last individual's.

#include <functional>
#include <span>
#include <vector>

#include "storage/family_file.h"

bool Kin_IsFamilyNode(const FamilyFile& file, RecordNo node);

struct KinStep {
    RecordNo node = 0;   // an individual or a family node
    RecordNo child = 0;  // one step nearer to the start; 0 at the start
    int generation = 0;  // from the start, 0
    bool not_natural = false;  // somewhere on the way the child isn't the parent's by birth
};
enum class KinWalk { Everyone, InTrees, InTreesNatural };  // InTrees: but for parents left out of trees and reports
enum class KinNext { Stop, SkipAncestors, GoOn };
// Visits the start and its ancestors, each line up to its end before the next. Somebody reached by several lines comes
// once for each generation. A loop of parents, or 254 generations, raises 427.
void Kin_WalkAncestors(const FamilyFile& file, RecordNo start, KinWalk walk,
                       const std::function<KinNext(const KinStep&)>& visit);

// Everyone is an ancestor of himself here. A loop raises 427.
bool Kin_IsAncestor(const FamilyFile& file, RecordNo individual, RecordNo candidate);
bool Kin_IsEitherAncestor(const FamilyFile& file, RecordNo a, RecordNo b);
bool Kin_ShareAncestor(const FamilyFile& file, RecordNo a, RecordNo b);
// Gives the work mark IND_TEMP_1 to the individual and all its ancestors, and takes it from all others.
void Kin_MarkAncestors(FamilyFile& file, RecordNo individual);

// How somebody is related to the root. The root's parent is (1, 0), a child (0, 1), a sibling (1, 1), a niece (1, 2), a
// cousin (2, 2).
enum class RelationKind { Blood, SpouseOfRelative, RelativeOfSpouse };
struct Relation {
    RecordNo individual = 0;
    RelationKind kind = RelationKind::Blood;
    int up = 0, down = 0;  // generations from the root, or its spouse, to the common ancestor, and from there
    bool half = false;         // the two lines have only one of the ancestor's partners in common
    bool not_natural = false;  // by adoption or the like
    RecordNo marriage = 0;  // the one through which it runs; 0 for blood relatives
    RecordNo ancestor = 0;  // the nearest common one, who may be one of the two
    bool operator==(const Relation&) const = default;
};

struct RelationOptions {
    // Leaves out who is this many generations above or below the root's, or a cousin of this degree plus 1; 0: nobody.
    int ancestors = 0, descendants = 0, cousins = 0;
    bool natural_only = false;
    bool closest_only = false;  // one relation for each person
};

// Everyone who is related to one person, as the family was when this was made.
class Relations {
  public:
    explicit Relations(std::vector<Relation> all);
    std::size_t Count() const { return all_.size(); }
    // Blood before marriage, the nearest first.
    std::span<const Relation> Find(RecordNo individual) const;

  private:
    std::vector<Relation> all_;  // by individual
};
// Shows the progress box, gives the work mark IND_TEMP_1 to all relatives and takes it from everyone else. A descent of
// 254 generations raises 428.
Relations Kin_BuildRelations(FamilyFile& file, RecordNo root, const RelationOptions& options = {});
// Marriages are worded apart by their end: true with status 0 or 2.
bool Kin_StatusClass(const FamilyFile& file, RecordNo marriage);
