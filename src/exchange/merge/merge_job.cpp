#include "exchange/merge/merge_job.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "exchange/merge/match/duplicates.h"
#include "model/kin/family_links.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "texts/exchange.h"

namespace {

std::vector<RecordNo> CollectRelatives(const FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> relatives;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        relatives.push_back(Rec_GetSpouse(file, individual, marriage));
        std::ranges::copy(Rec_GetChildren(file, marriage), std::back_inserter(relatives));
    }
    for (const ParentLink& link : Rec_GetParentLinks(file, individual))
        relatives.insert(relatives.end(),
                         {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)});
    return relatives;
}

// Now that the two are one, more is known of their relatives.
void RescoreRelatives(MergeJob& job, RecordNo survivor) {
    for (const RecordNo relative : CollectRelatives(job.file, survivor)) {
        const auto index = job.candidate_of.find(relative);
        if (index == job.candidate_of.end()) continue;
        PairEntry& pair = job.people.candidates[index->second];
        if (!pair.InUse() || pair.flags || pair.has_rival) continue;
        if (!job.matcher->Dup_ScorePair(pair.first, pair.second).score.certain) continue;
        job.people.sure.push_back(pair);
        pair.Clear();
    }
}

// Whoever isn't in a pair yet. Who was kept apart from a namesake may still be somebody else's double.
bool IsFree(const MergeJob& job, RecordNo individual) {
    const auto index = job.candidate_of.find(individual);
    return index == job.candidate_of.end() ? !job.sure_people.Has(individual)
                                           : job.people.candidates[index->second].flags == PairKeptApart;
}

void AddCandidate(MergeJob& job, const PairEntry& pair) {
    job.candidate_of[pair.first] = job.candidate_of[pair.second] = job.people.candidates.size();
    job.people.candidates.push_back(pair);
    job.asked.insert({pair.first, pair.second});
}

void AddRelatives(MergeJob& job, const PairList& relatives) {
    for (const PairEntry& pair : relatives)
        if (IsFree(job, pair.first) && IsFree(job, pair.second) &&
            !job.asked.contains({pair.first, pair.second}))
            AddCandidate(job, pair);
}

bool MergePair(MergeJob& job, PairEntry& pair, const std::vector<TakenField>& taken) {
    if (const std::u16string obstacle = job.merger.FindObstacle(pair.second, pair.first); !obstacle.empty()) {
        const WaitBoxHold no_box;
        Message_Show(obstacle, MessageOk | MessageWarning, AnswerOk);
        return false;
    }
    const PairList relatives =
        job.matcher ? job.matcher->FindInSamePlace(pair.first, pair.second) : PairList();
    const RecordNo survivor = pair.first;
    pair.flags |= job.merger.Merge_Individuals(pair.second, survivor, taken);
    if (!job.matcher) return true;
    job.matcher->ForgetName(survivor);
    AddRelatives(job, relatives);
    RescoreRelatives(job, survivor);
    return true;
}

}  // namespace

void Append_FindDuplicates(MergeJob& job) {
    const WaitBoxScope progress(Text::SearchingDuplicates);
    job.matcher = std::make_unique<Matcher>(job.file, job.first_appended);
    WaitBox_SetRange(0, 10);
    if (!job.appends || job.people_before || !job.old_sources.empty())
        job.sources = Dup_FindSources(job.file, job.old_sources);
    WaitBox_SetRange(10, 100);
    if (!job.appends || job.people_before)
        job.people = Dup_FindPeople(job.file, *job.matcher, job.first_appended);
    for (const PairEntry& pair : std::exchange(job.people.candidates, {})) AddCandidate(job, pair);
    for (const PairEntry& pair : job.people.sure)
        for (const RecordNo member : {pair.first, pair.second}) job.sure_people.Set(member, true);
}

bool Append_HasMatches(const MergeJob& job) {
    return !job.people.candidates.empty() || !job.people.sure.empty() || !job.sources.differing.empty() ||
           !job.sources.identical.empty();
}

bool Merge_HasMerged(const MergeJob& job) {
    const auto has_merged = [](const PairList* pairs) {
        return std::ranges::any_of(*pairs, [](const PairEntry& pair) { return pair.flags & PairMerged; });
    };
    return std::ranges::any_of(
        std::array{&job.people.sure, &job.people.candidates, &job.sources.identical, &job.sources.differing},
        has_merged);
}

void Merge_AutoMergeSure(MergeJob& job) {
    const WaitBoxScope progress(Text::MergingRecords);
    for (PairList& sure = job.people.sure; job.sure_done < sure.size(); ++job.sure_done) {
        WaitBox(static_cast<long long>(job.sure_done), std::ssize(sure));
        PairEntry pair = sure[job.sure_done];
        const bool to_ask = Merge_LinksNeedChoice(job.file, pair.second, pair.first);
        if (!to_ask && Merge_MayMerge(job.file, pair.first, pair.second) && MergePair(job, pair, {})) {
            sure[job.sure_done] = pair;  // the list may have grown
            continue;
        }
        if (!to_ask) pair.flags |= PairKeptApart;
        AddCandidate(job, pair);
        sure[job.sure_done].Clear();
    }
}

bool Merge_Candidate(MergeJob& job, std::size_t index, const std::vector<TakenField>& taken) {
    PairEntry pair = job.people.candidates[index];
    if (!MergePair(job, pair, taken)) return false;
    job.people.candidates[index] = pair;  // the list may have grown
    Merge_AutoMergeSure(job);
    return true;
}

void Merge_KeepApart(MergeJob& job, std::size_t index) {
    job.people.candidates[index].flags |= PairKeptApart;
    if (!job.appends) return;
    const PairEntry pair = job.people.candidates[index];  // the list may grow
    for (const RecordNo member : {pair.first, pair.second})
        for (const RecordNo relative : CollectRelatives(job.file, member))
            if (relative) AddRelatives(job, job.matcher->FindInSamePlace(relative, relative));
}

void MergeSrc_ApplyMerges(MergeJob& job) {
    SourceMap survivors;
    for (PairEntry& pair : job.sources.identical) pair.flags = PairMerged;
    for (const PairList* list : {&job.sources.identical, &job.sources.differing})
        for (const PairEntry& pair : *list)
            if (pair.flags == PairMerged && !Source_IsDeleted(job.file, pair.second))
                survivors[pair.second] = pair.first;
    if (survivors.empty()) return;
    for (auto& [gone, survivor] : survivors)
        while (survivors.contains(survivor)) survivor = survivors.at(survivor);

    FamilyFile& file = job.file;
    const WaitBoxScope progress(Text::MergingRecords);
    const RecordNo people = Ind_GetTableSize(file), records = Aux_GetCount(file);
    // What came with an append is cited only by those who came with it.
    const bool all_new = std::ranges::none_of(survivors, [&](const auto& merged) {
        return std::ranges::binary_search(job.old_sources, merged.first);
    });
    for (RecordNo n = std::max<RecordNo>(all_new ? job.first_appended : 0, 1); n < people; ++n) {
        WaitBox(n, people + records);
        if (Ind_IsInUse(file, n)) Cite_ReplaceSources(file, IndRef(n), survivors);
    }
    for (RecordNo n = 1; n < records; ++n) {
        if (!Mrg_IsMrg(file, n)) continue;
        WaitBox(people + n, people + records);
        Cite_ReplaceSources(file, MrgRef(n), survivors);
    }
    // Deleting a source that is still cited would take the citations along.
    for (const auto& [gone, survivor] : survivors)
        if (Source_GetUseCount(file, gone) == 0) Cite_DeleteSource(file, gone);
}
