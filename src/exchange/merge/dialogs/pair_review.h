#pragma once
// The pairs about which the user decides, one after the other.

#include "exchange/merge/dialogs/merge_sheet.h"
#include "storage/records/marks.h"

enum class ReviewEnd { Done, Cancelled, Stopped, Interrupted /* by an error, a Stop or the session's end */ };

class PairReview {
  public:
    enum Subject { People, Sources };
    PairReview(MergeJob& job, Subject subject) : job_(job), subject_(subject) {}

    Subject subject() const { return subject_; }
    // Steps to the first pair, then to the next. False at the end.
    bool Next();
    MergeSheet& sheet() { return sheet_; }  // of the present pair; the user's choices go into it
    // False when it can't be done, and the user knows why.
    bool Merge();
    void KeepApart();

  private:
    bool MergePair();
    PairList& Pairs() const { return subject_ == People ? job_.people.candidates : job_.sources.differing; }

    MergeJob& job_;
    const Subject subject_;
    std::size_t index_ = 0, next_ = 0;
    MarkSet shown_;
    // At first: once these are merged, many others need no question any more.
    bool only_differing_ = true;
    MergeSheet sheet_;
};
