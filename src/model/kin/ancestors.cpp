/*
 * Answers questions about ancestors by walking up the parent links, with a stack of its own
 * instead of recursion. FindAncestor does the walk for all but the last function; its callers
 * differ in what they do with a node and whether they stop there. The walk begins with the person
 * himself, so he counts among his own ancestors. Kin_FindOwnAncestors needs to know which people
 * are still on the way up, and so walks by itself.
 */
#include "model/kin/family_links.h"
#include "model/kin/relations.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"

namespace {

// Calls back with the individual and each ancestor once, until one answers true. `seen` tells who was there
// already. A marriage that stands in for unknown parents has a number beyond the last individual's.
template <class Visit>
bool FindAncestor(const FamilyFile& file, RecordNo individual, MarkSet& seen, Visit visit) {
    // With 100 places in the table, marriage 7 is node 107. Siblings whose parents are both
    // unknown meet there, and so turn out to be related.
    const RecordNo family_nodes = Ind_GetTableSize(file);
    std::vector<RecordNo> open;
    const auto reach = [&](RecordNo node) {
        if (!node || seen.Has(node)) return;
        // Marked when put on the stack, not when taken off, so nobody is on it twice and a loop in
        // the family comes to an end.
        seen.Set(node, true);
        open.push_back(node);
    };
    reach(individual);
    while (!open.empty()) {
        const RecordNo node = open.back();
        open.pop_back();
        if (visit(node)) return true;
        // A marriage node has no parent links to read.
        if (node >= family_nodes) continue;
        for (const ParentLink& link : Rec_GetParentLinks(file, node)) {
            const RecordNo father = Rec_GetHusband(file, link.marriage),
                           mother = Rec_GetWife(file, link.marriage);
            reach(father);
            reach(mother);
            // One known parent is enough to join the children, so the marriage is needed only
            // without both.
            if (!father && !mother) reach(family_nodes + link.marriage);
        }
    }
    return false;
}

}  // namespace

bool Kin_IsAncestor(const FamilyFile& file, RecordNo individual, RecordNo candidate) {
    MarkSet seen;
    // True also when both are the same person. Nobody has number 0, so 0 is never found.
    return FindAncestor(file, individual, seen, [&](RecordNo node) { return node == candidate; });
}

bool Kin_IsEitherAncestor(const FamilyFile& file, RecordNo a, RecordNo b) {
    return Kin_IsAncestor(file, a, b) || Kin_IsAncestor(file, b, a);
}

std::vector<RecordNo> Kin_ListAncestors(const FamilyFile& file, std::initializer_list<RecordNo> people) {
    std::vector<RecordNo> all;
    // One set for all the walks: ancestors that several people share are listed once, and the
    // later walks stop at them.
    MarkSet seen;
    for (const RecordNo person : people)
        FindAncestor(file, person, seen, [&](RecordNo node) {
            if (node < Ind_GetTableSize(file)) all.push_back(node);  // the others stand for unknown parents
            return false;
        });
    return all;
}

bool Kin_ShareAncestor(const FamilyFile& file, RecordNo a, RecordNo b) {
    MarkSet of_a, of_b;
    // Never stopping, this walk fills `of_a` with everybody above a, and with a himself.
    FindAncestor(file, a, of_a, [](RecordNo) { return false; });
    // As both walks include their start, this is also true when one is the other's ancestor.
    return FindAncestor(file, b, of_b, [&](RecordNo node) { return of_a.Has(node); });
}

void Kin_MarkAncestors(FamilyFile& file, RecordNo individual) {
    Cache_ClearMarks(file);
    // Kept apart from the file's marks because it also holds marriage nodes, which must not be
    // marked as people.
    MarkSet seen;
    FindAncestor(file, individual, seen, [&](RecordNo node) {
        if (node < Ind_GetTableSize(file)) file.marks.Set(node, true);
        return false;
    });
}

std::set<RecordNo> Kin_FindOwnAncestors(const FamilyFile& file, std::span<const RecordNo> people) {
    enum State : std::uint8_t { Unseen, OnTheWay, Done };
    // Kept across all the starts, so a branch that is done isn't walked again. Each start must be
    // a number within the table.
    std::vector<State> states(Ind_GetTableSize(file), Unseen);
    std::set<RecordNo> found;
    struct Step {
        RecordNo person;
        bool back;  // all his ancestors were seen
    };
    std::vector<Step> steps;
    for (const RecordNo start : people) {
        for (steps.push_back({start, false}); !steps.empty();) {
            const auto [person, back] = steps.back();
            steps.pop_back();
            if (back) states[person] = Done;
            // Somebody can be put on the stack by two children before his turn comes; the second
            // time he is dropped here. A step back ends here too.
            if (states[person] != Unseen) continue;
            states[person] = OnTheWay;
            // Put below the parents, so it comes up only after everything above this person is
            // done.
            steps.push_back({person, true});
            for (const ParentLink& link : Rec_GetParentLinks(file, person))
                for (const RecordNo parent :
                     {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)}) {
                    // A parent still on the way is also a descendant, so a loop closes at him. If
                    // A and B are each other's parents and the walk starts at A, then A is found
                    // from B; B isn't listed.
                    if (parent && states[parent] == OnTheWay) found.insert(parent);
                    if (parent && states[parent] == Unseen) steps.push_back({parent, false});
                }
        }
    }
    return found;
}
