#pragma once
// Merge Individuals and Merge Sources: two records side by side, and the choice of what to keep.

#include "exchange/merge/dialogs/pair_review.h"
#include "viewkit/app_state.h"

// From the review's present pair on. A `single` pair is merged or cancelled, nothing else.
ReviewEnd MergeDlg_Run(Window owner, const MergeJob& job, PairReview& review, bool single = false);

// Asks about two people of the workspace's file. If the user merges them, `gone` is deleted, as an action of
// that code. Answers the ties to parents that the user has to settle then; that is a part of it.
std::vector<RecordMerger::DroppedTie> MergeDlg_MergePair(Window owner, AppState& app, RecordNo gone,
                                                         RecordNo survivor, int action);

// Asks whether the user really wants to give up all that was done.
bool MergeDlg_ConfirmCancel(Window owner);
