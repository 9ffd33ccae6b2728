/*
 * Leads the user through the pairs of a job and carries out the decision on each. Next() must have
 * returned true before Merge() or KeepApart(), which act on the pair and sheet it prepared. It
 * makes two rounds: of four pairs where 1 and 3 differ, it offers 1, 3, 0, 2, leaving out those
 * decided meanwhile.
 */
#include "exchange/merge/dialogs/pair_review.h"

#include <utility>

#include "model/sources/sources.h"
#include "storage/pages/undo.h"

bool PairReview::Next() {
    for (;;) {
        if (next_ == Pairs().size()) {
            if (!std::exchange(only_differing_, false)) return false;
            next_ = 0;
            continue;
        }
        index_ = next_++;
        const PairEntry& pair = Pairs()[index_];
        // Earlier merges may have made them parent and child, or a couple.
        if (!pair.InUse() || pair.flags || (only_differing_ && !pair.differs) || shown_.Has(index_) ||
            (subject_ == People && !Merge_MayMerge(job_.file, pair.first, pair.second)))
            continue;
        shown_.Set(index_, true);
        sheet_ = subject_ == People ? MergeSheet_OfPeople(job_, pair) : MergeSheet_OfSources(job_, pair);
        return true;
    }
}

bool PairReview::Merge() {
    const UndoAction action(job_.file, job_.action);
    const bool merged = MergePair();
    if (job_.matcher) Undo_BeginAction(job_.file, 0);  // one of many is finished; a single one can be undone
    return merged;
}

void PairReview::KeepApart() {
    if (subject_ == People) return Merge_KeepApart(job_, index_);
    Pairs()[index_].flags |= PairKeptApart;
}

bool PairReview::MergePair() {
    if (subject_ == People) return Merge_Candidate(job_, index_, sheet_.Taken());
    PairEntry& pair = Pairs()[index_];
    // Copied before the merges are applied, while both sources still stand as the sheet showed
    // them. The flag then makes Next() pass this pair over.
    for (const TakenField& taken : sheet_.Taken())
        Cite_CopySourceField(job_.file, pair.second, pair.first, taken.field);
    pair.flags = PairMerged;
    MergeSrc_ApplyMerges(job_);
    return true;
}
