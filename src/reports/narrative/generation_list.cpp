/*
 * Builds the lists of people that the genealogy reports number and write. Build works through the
 * list as a queue: it starts with the root and lets a callback append the children or parents of
 * each entry, so that entries stand in order of generation. Beside the entries, first_ maps a
 * person and generation to an index, which serves the reports' lookups and keeps people from being
 * followed twice.
 */
#include "reports/narrative/generation_list.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "platform/base/progress.h"

namespace {

// `expand` gets a copy of each entry whose generation isn't the last, and adds those that follow from it.
template <typename Expand>
GenerationList Build(RecordNo root, int generations, Expand expand) {
    GenerationList list;
    list.Add({root});
    // Goes by index because `expand` appends to the list while it is read, which would break
    // iterators. As generations only rise, the first entry of the last one can end the loop.
    for (std::size_t i = 0; i < list.entries().size() && list.entries()[i].generation < generations; ++i) {
        WaitBox(list.entries()[i].generation, generations);
        expand(list, GenerationEntry(list.entries()[i]));
    }
    return list;
}

bool HasChildren(const FamilyFile& file, RecordNo individual) {
    return std::ranges::any_of(Rec_GetMarriages(file, individual), [&](RecordNo marriage) {
        return !Narrative_ChildrenOf(file, marriage).empty();
    });
}

}  // namespace

std::optional<std::size_t> GenerationList::IndexOf(RecordNo individual) const {
    // Keys sort by person, then generation, so this finds the earliest: for person 12 in
    // generations 3 and 5, the entry in 3.
    const auto found = first_.lower_bound({individual, 0});
    if (found == first_.end() || found->first.first != individual) return {};
    return found->second;
}

std::optional<std::size_t> GenerationList::FindInGeneration(RecordNo individual, int generation) const {
    const auto found = first_.find({individual, generation});
    if (found == first_.end()) return {};
    return found->second;
}

void GenerationList::Add(GenerationEntry entry) {
    // The size before push_back is the new entry's index. A repeat within a generation keeps the
    // first index, and an unknown person, 0, isn't indexed.
    if (entry.individual) first_.try_emplace({entry.individual, entry.generation}, entries_.size());
    entries_.push_back(std::move(entry));
}

GenerationList GenerationList_Descendants(const FamilyFile& file, RecordNo root, int generations) {
    // A child is added once, however many lines lead to it, so intermarriage can't repeat a
    // branch. Those without children get no entry.
    return Build(root, generations, [&](GenerationList& list, const GenerationEntry& parent) {
        for (const RecordNo marriage : Rec_GetMarriages(file, parent.individual))
            for (const RecordNo child : Narrative_ChildrenOf(file, marriage))
                if (!list.IndexOf(child) && HasChildren(file, child))
                    list.Add({child, parent.generation + 1, BigNum_Increment(list.entries().back().number)});
    });
}

GenerationList GenerationList_Ancestors(const FamilyFile& file, RecordNo root, int generations) {
    return Build(root, generations, [&](GenerationList& list, const GenerationEntry& child) {
        const RecordNo family = child.individual ? Rec_GetFirstParents(file, child.individual) : 0;
        if (!family) return;
        const RecordNo parents[] = {Rec_GetHusband(file, family), Rec_GetWife(file, family)};
        // Goes on only if a known parent is new. Otherwise an ancestor reached by two lines would
        // bring the same forebears in again.
        if (std::ranges::none_of(parents, [&](RecordNo parent) { return parent && !list.IndexOf(parent); }))
            return;
        // Child 5 gives 10 and 11. A parent already listed as 8 keeps 8, but the count still moves
        // on, so the mother is 11. Both are added even if one is unknown, which keeps the pairs
        // whole.
        BigNum number = BigNum_Double(child.number);
        for (const RecordNo parent : parents) {
            const std::optional<std::size_t> first = list.IndexOf(parent);
            list.Add({parent, child.generation + 1, first ? list.entries()[*first].number : number, family});
            number = BigNum_Increment(number);
        }
    });
}

std::vector<RecordNo> Narrative_ChildrenOf(const FamilyFile& file, RecordNo marriage) {
    std::vector<RecordNo> children = Rec_GetChildren(file, marriage);
    std::erase_if(children, [&](RecordNo child) {
        // A child with several sets of parents counts only with the first: if that is marriage 4,
        // the child is dropped from marriage 9. One without first parents stays.
        const RecordNo first = Rec_GetFirstParents(file, child);
        return first != 0 && first != marriage;
    });
    return children;
}
