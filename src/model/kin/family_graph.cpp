#include "model/kin/family_graph.h"

#include <algorithm>

#include "model/kin/link_lists.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"
#include "storage/records/ind_record.h"

namespace {

// Takes out of the list, from `begin` on, what fails the test.
template <class T, class Test>
void KeepOnly(std::vector<T>& list, std::size_t begin, Test test) {
    const auto from = list.begin() + static_cast<std::ptrdiff_t>(begin);
    list.erase(std::remove_if(from, list.end(), [&](const T& entry) { return !test(entry); }), list.end());
}

}  // namespace

FamilyGraph::FamilyGraph(const FamilyFile& file)
    : people_(Ind_GetTableSize(file) + 1), families_(2), family_of_(Aux_GetCount(file)) {
    std::vector<bool> in_use(people_.size());
    for (RecordNo n = 0; n < people_.size(); ++n) {
        WaitBox_CheckAbort();
        const PersonRow row{static_cast<std::uint32_t>(parents_.size()),
                            static_cast<std::uint32_t>(marriages_.size())};
        people_[n] = row;
        in_use[n] = Ind_IsInUse(file, n);
        if (!in_use[n]) continue;
        Links_Read(file, n, parents_, marriages_);
        KeepOnly(parents_, row.parents,
                 [&](const ParentLink& link) { return ReadFamily(file, link.marriage); });
        KeepOnly(marriages_, row.marriages, [&](RecordNo marriage) { return ReadFamily(file, marriage); });
    }
    const auto clear = [&](RecordNo& member) {
        if (member >= in_use.size() || !in_use[member]) member = 0;
    };
    for (FamilyRow& family : families_) {
        clear(family.husband);
        clear(family.wife);
    }
    std::for_each(children_.begin(), children_.end(), clear);
}

bool FamilyGraph::ReadFamily(const FamilyFile& file, RecordNo marriage) {
    if (marriage < family_of_.size() && family_of_[marriage]) return true;
    if (!Mrg_IsMrg(file, marriage)) return false;
    FamilyRow& row = families_.back();
    family_of_[marriage] = static_cast<std::uint32_t>(families_.size() - 1);
    Links_ReadFamily(file, marriage, row.husband, row.wife, children_);
    families_.push_back({0, 0, static_cast<std::uint32_t>(children_.size())});
    return true;
}
