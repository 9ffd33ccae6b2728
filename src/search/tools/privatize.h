#pragma once
// A family file for others. All of it that leaves in the program's own format is made here: written anew,
// record by record, so that no byte tells of what was deleted, left out or hidden.

#include <optional>

#include "model/kin/life_estimate.h"
#include "model/user_info.h"
#include "storage/family_file.h"

// No date or place of death or burial speaks against it, nor the dates of the family. Whoever gives people
// away asks here.
bool Privatize_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                           DateValue today);

struct GiveAway {
    // Only those with the work mark, with what belongs to them. Else everybody, with the books and the
    // settings of all views. Words typed before, the research journal and what searches found always stay
    // behind.
    bool marked_people = false;
    // Who may be living keeps the name, and nothing else; what is marked "Private" goes the same way. The
    // others get "Dead" for a missing date of death. What was typed for charts and books and names somebody
    // who is hidden goes, too.
    bool hide_living = false;
    std::optional<UserInfo> sender = {};  // in place of the file's user
};
// Fills a new file. Uses the work marks of `source`, under the progress box.
void Privatize_GiveAway(FamilyFile& source, FamilyFile& target, const GiveAway& what);

// The private copy.
inline void Privatize_Copy(FamilyFile& source, FamilyFile& target) {
    Privatize_GiveAway(source, target, {.hide_living = true});
}
