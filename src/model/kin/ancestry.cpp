/*
 * Works out once how long the longest lines above and below everybody are, then uses these to cut
 * searches short. The constructor repeats Lengthen until nothing grows. IsAncestor then climbs
 * from the lower person and leaves every branch whose lengths rule the candidate out. Each search
 * has a number in place of a cleared list of people met, so many pairs can be asked about cheaply.
 */
#include "model/kin/ancestry.h"

#include <algorithm>
#include <utility>

#include "platform/base/progress.h"
#include "storage/records/ind_record.h"

namespace {

constexpr std::uint8_t kLongest = 255;  // and longer; a loop is endless

// -> whether it grew
bool Outgrow(std::uint8_t& line, std::uint8_t next) {
    // The sum is an int, so 255 + 1 is cut back to 255 and doesn't wrap to 0. This is also what
    // ends the growth in a loop.
    const auto length = static_cast<std::uint8_t>(std::min(next + 1, int{kLongest}));
    return line < length && (line = length);
}

}  // namespace

// Everybody starts with lengths of 0. They only grow and stop at 255, so the repeated looks come
// to an end.
Ancestry::Ancestry(const FamilyFile& file)
    : graph_(file), lines_(Ind_GetTableSize(file)), met_(lines_.size()) {
    while (Lengthen()) WaitBox_CheckAbort();
}

template <class Visit>
void Ancestry::ForEachParent(RecordNo individual, Visit visit) const {
    for (const ParentLink& link : graph_.ParentsOf(individual)) {
        const FamilyGraph::Family family = graph_.FamilyOf(link.marriage);
        if (family.husband) visit(family.husband);
        if (family.wife) visit(family.wife);
    }
}

// One look at everybody in both directions, since parents may have lower or higher numbers.
bool Ancestry::Lengthen() {
    bool grew = false;
    const auto look_at = [&](RecordNo child) {
        ForEachParent(child, [&](RecordNo parent) {
            grew |= Outgrow(lines_[child].up, lines_[parent].up);
            grew |= Outgrow(lines_[parent].down, lines_[child].down);
        });
    };
    // If 1 is the parent of 2 and 2 of 3, this direction gives 3 its full line up in one look; the
    // other one does so for lines numbered the opposite way.
    for (RecordNo n = 0; n < lines_.size(); ++n) look_at(n);
    for (RecordNo n = static_cast<RecordNo>(lines_.size()); n-- > 0;) look_at(n);
    return grew;
}

bool Ancestry::MayBeAncestor(RecordNo individual, RecordNo candidate) const {
    const Lines &of_one = lines_[individual], &of_other = lines_[candidate];
    // Somebody with 3 up and 0 down may descend from one with 2 up and 1 down, but not from one
    // with 3 up. At 255 the true length is unknown, so that comparison rules nobody out.
    return (of_other.up < of_one.up || of_one.up == kLongest) &&
           (of_one.down < of_other.down || of_other.down == kLongest);
}

bool Ancestry::IsAncestor(RecordNo individual, RecordNo candidate) {
    // A new number makes all the entries in met_ out of date at once.
    ++search_;
    open_.assign(1, individual);
    for (bool found = false; !open_.empty();) {
        const RecordNo person = open_.back();
        open_.pop_back();
        // Tested for each person on the way, not just the first, so hopeless branches end early.
        if (!MayBeAncestor(person, candidate)) continue;
        ForEachParent(person, [&](RecordNo parent) {
            // Only parents are compared, so nobody is his own ancestor here unless a loop leads
            // back to him.
            found |= parent == candidate;
            // Notes the parent as met and puts him on the stack only the first time in this
            // search.
            if (std::exchange(met_[parent], search_) != search_) open_.push_back(parent);
        });
        if (found) return true;
    }
    return false;
}

bool Ancestry::AreCouple(RecordNo a, RecordNo b) const {
    // Looks through a's marriages only, as each names both partners. Anybody with a marriage forms
    // a couple with himself here.
    return std::ranges::any_of(graph_.MarriagesOf(a), [&](RecordNo marriage) {
        const FamilyGraph::Family family = graph_.FamilyOf(marriage);
        return family.husband == b || family.wife == b;
    });
}
