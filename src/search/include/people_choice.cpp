/*
 * Keeps a choice of people in memory and answers the questions asked of it by row. PeopleChoice
 * holds a set of who is chosen, their order of adding, and the rows derived from both; Add, Remove
 * and SetOrder each end by deriving the rows again, so row numbers from before such a call no
 * longer count. The functions below it collect relatives over the family links, starting from a
 * root, and copy people between a group of the file and a plain list.
 */
#include "search/include/people_choice.h"

#include <algorithm>
#include <iterator>

#include "model/kin/family_links.h"

namespace {

// The set answers quickly whether somebody was met, the list keeps the order of first meeting.
// Number 0 is refused, so callers may pass a missing parent or spouse untested.
struct PeopleMet {
    bool Add(RecordNo individual) {
        if (!individual || has.Has(individual)) return false;
        has.Set(individual, true);
        list.push_back(individual);
        return true;
    }
    MarkSet has;
    std::vector<RecordNo> list;
};

}  // namespace

PeopleChoice::PeopleChoice(const FamilyFile& file, std::span<const RecordNo> members, GroupOrder order)
    : file_(file) {
    // Adds while the order is still Stored; SetOrder then fetches everybody if the order needs it
    // and lists the rows anew.
    Add(members);
    SetOrder(order);
}

int PeopleChoice::RowOf(RecordNo individual) const {
    return has_.Has(individual) ? static_cast<int>(std::ranges::find(rows_, individual) - rows_.begin()) : -1;
}

void PeopleChoice::SetOrder(GroupOrder order) {
    order_ = order;
    if (order != GroupOrder::Stored) {
        const bool by_birth = order == GroupOrder::BirthUp || order == GroupOrder::BirthDown;
        // A snapshot of the whole file in that order. Add and Remove only filter it again, so it
        // is as current as the last SetOrder.
        everybody_ = People_Everybody(file_, by_birth ? IndOrder::ByBirth : IndOrder::ByName);
        if (order == GroupOrder::NameDown || order == GroupOrder::BirthDown) std::ranges::reverse(everybody_);
    }
    ListRows();
}

void PeopleChoice::ListRows() {
    rows_.clear();
    std::ranges::copy_if(order_ != GroupOrder::Stored ? everybody_ : members_, std::back_inserter(rows_),
                         [&](RecordNo individual) { return has_.Has(individual); });
}

std::vector<RecordNo> PeopleChoice::Add(std::span<const RecordNo> people) {
    std::vector<RecordNo> added;
    for (const RecordNo individual : people) {
        // Marking within the loop also catches repeats in the input: 5, 5, 0 adds 5 once.
        if (!individual || has_.Has(individual)) continue;
        has_.Set(individual, true);
        added.push_back(individual);
    }
    members_.insert(members_.end(), added.begin(), added.end());
    ListRows();
    return added;
}

std::vector<RecordNo> PeopleChoice::Remove(std::span<const RecordNo> people) {
    std::vector<RecordNo> removed;
    for (const RecordNo individual : people) {
        if (!has_.Has(individual)) continue;
        has_.Set(individual, false);
        removed.push_back(individual);
    }
    // Works by the marks just taken away, so the rest keep their order of adding.
    std::erase_if(members_, [&](RecordNo member) { return !has_.Has(member); });
    ListRows();
    return removed;
}

std::vector<RecordNo> People_Ancestors(const FamilyFile& file, RecordNo root) {
    PeopleMet met;
    met.Add(root);
    // The list is its own queue: it grows while it is walked, giving the root, the parents, then
    // the father's parents before the mother's. It ends even if the links form a circle, as nobody
    // is added twice.
    for (std::size_t next = 0; next < met.list.size(); ++next) {
        met.Add(Rec_GetFather(file, met.list[next], false));
        met.Add(Rec_GetMother(file, met.list[next], false));
    }
    return std::move(met.list);
}

std::vector<RecordNo> People_Descendants(const FamilyFile& file, RecordNo root, bool with_spouses) {
    struct Step {
        RecordNo individual;
        bool descends;
    };
    PeopleMet met;
    MarkSet walked;  // not all who were met: a spouse may turn out to be a descendant, too
    for (std::vector<Step> steps{{root, true}}; !steps.empty();) {
        const Step step = steps.back();
        steps.pop_back();
        met.Add(step.individual);
        // A spouse's step stops here without a mark in walked, so a later step as a descendant
        // still goes on to the children.
        if (!step.individual || !step.descends || walked.Has(step.individual)) continue;
        walked.Set(step.individual, true);
        const auto before = std::ssize(steps);
        for (const RecordNo marriage : Rec_GetMarriages(file, step.individual)) {
            if (with_spouses) steps.push_back({Rec_GetSpouse(file, step.individual, marriage), false});
            for (const RecordNo child : Rec_GetChildren(file, marriage)) steps.push_back({child, true});
        }
        // The last step pushed is popped first. Turned round, a marriage with children A and B
        // gives the spouse, A with A's whole line, then B.
        std::reverse(steps.begin() + before, steps.end());
    }
    return std::move(met.list);
}

std::vector<RecordNo> People_Everybody(const FamilyFile& file, IndOrder order) {
    std::vector<RecordNo> people;
    const std::uint32_t count = NameNdx_GetCount(file, IndList::All, order);
    // Variant entries are further names of somebody, so leaving them out lists a person once.
    for (std::uint32_t i = 0; i < count; ++i)
        if (const IndEntry entry = NameNdx_GetAt(file, i, IndList::All, order); !entry.variant)
            people.push_back(entry.individual);
    return people;
}

std::vector<RecordNo> Group_ListMembers(FamilyFile& file, GroupNo group) {
    if (group == GroupEveryone) return People_Everybody(file);
    // Must come before the reading, since members are fetched by their position in the current
    // order.
    Group_SetOrder(file, group, GroupOrder::Stored);
    std::vector<RecordNo> members(Group_GetSize(file, group));
    for (std::uint32_t i = 0; i < members.size(); ++i)
        members[i] = Group_GetMember(file, group, i).individual;
    return members;
}

void Group_SetMembers(FamilyFile& file, GroupNo group, std::span<const RecordNo> members) {
    Group_Clear(file, group);
    for (const RecordNo member : members) Group_AddMember(file, group, member);
}
