#pragma once
// Asks the questions of an append or a search for duplicates by dialogs.

#include "exchange/merge/append.h"
#include "viewkit/app_state.h"

class AppendDialogs : public AppendQuestions {
  public:
    AppendDialogs(Window owner, AppState& app) : owner_(owner), app_(app) {}

    std::optional<std::vector<RecordNo>> ChoosePeople(FamilyFile& source) override;
    AppendChoice AskWhatToDo(MergeJob& job) override;
    ReviewEnd Review(MergeJob& job, PairReview& review) override;
    bool MayGiveUp() override;
    void ShowResult(MergeJob& job) override;

  private:
    const Window owner_;
    AppState& app_;
};
