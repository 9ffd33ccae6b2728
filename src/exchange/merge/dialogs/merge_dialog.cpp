/*
 * Shows one pair of records after another and carries the user's decision to the PairReview. The
 * review owns the position and the sheet; the dialog shows that sheet in two panes, and the lower
 * one writes the choices straight into its rows. Merging and keeping apart both move on to the
 * next pair, and the dialog ends when there is none. MergeDlg_MergePair runs the same dialog on a
 * job that holds a single pair.
 */
#include "exchange/merge/dialogs/merge_dialog.h"

#include "exchange/merge/dialogs/merge_pane_control.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "texts/exchange.h"
#include "texts/labels.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

enum Controls {
    LeftHeading = 1001,
    RightHeading = 1002,
    MergeButton = 1003,
    KeepApartButton = 1004,
    StopButton = 1005,
    OverviewPane = 1007,
    Advice = 1008,
    DifferencePane = 1009,
};
constexpr int kHelpWithinFile = 17240000;

class MergeDialog : public DialogObject {
  public:
    MergeDialog(const MergeJob& job, PairReview& review, bool single)
        : job_(job), review_(review), single_(single) {}

  private:
    void OnOpen() override {
        // With a single pair, cancelling already means keeping the two apart, and there is nothing
        // left to stop.
        Enable({KeepApartButton}, !single_);
        Show({StopButton}, !single_);
        if (!job_.appends) SetHelpTopic(kHelpWithinFile);
        ShowPair();
    }

    void OnClick(int id) override {
        switch (id) {
            case MergeButton: return Merge();
            case KeepApartButton: review_.KeepApart(); return Advance();
            case StopButton: return Finish(ReviewEnd::Stopped);
            case IDCANCEL:
                if (MergeDlg_ConfirmCancel(window())) Finish(ReviewEnd::Cancelled);
        }
    }

    void ShowPair() {
        // The columns of both panes follow the headings of the dialog, so the values stand below
        // them and line up between the panes.
        const auto left_of = [&](int id) { return Window_MapPoint(Item(id), window(), {}).x; };
        MergeSheet& sheet = review_.sheet();
        MergePane_Show(Item(OverviewPane), sheet.overview, left_of(LeftHeading), left_of(RightHeading));
        MergePane_Show(Item(DifferencePane), sheet.differences, left_of(LeftHeading), left_of(RightHeading));
        // The advice is greyed only when the job has a matcher and nothing differs.
        Enable({Advice}, !sheet.nothing_differs || !job_.matcher);
        // The arrow keys work on the choices at once, and after a click on a button the focus
        // returns to them.
        Focus(DifferencePane);
    }

    void Merge() {
        // The pane counts as seen when its end has been in view. Only No merges regardless; with
        // Yes the user stays at this pair and can scroll.
        if (!MergePane_WasSeen(Item(DifferencePane)) &&
            MsgBox_StringId(window(), Text::AskLookFirst, MB_YESNO | MB_ICONQUESTION) != IDNO)
            return;
        // If the review doesn't merge, the pair stays on the screen with its choices. The cursor
        // is restored at the end of this statement, before the next pair is shown.
        if (const CursorScope wait; !review_.Merge()) return;
        Advance();
    }

    void Advance() { review_.Next() ? ShowPair() : Finish(ReviewEnd::Done); }
    void Finish(ReviewEnd end) { End(static_cast<int>(end)); }

    const MergeJob& job_;
    PairReview& review_;
    const bool single_;
};

}  // namespace

bool MergeDlg_ConfirmCancel(Window owner) {
    return MsgBox_StringId(owner, Text::AskCancel, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

ReviewEnd MergeDlg_Run(Window owner, const MergeJob& job, PairReview& review, bool single) {
    MergePane_Register();
    const int end =
        MergeDialog(job, review, single)
            .Run(Label(review.subject() == PairReview::People ? Name::PeopleTemplate : Name::SourcesTemplate),
                 owner);
    return end < 0 ? ReviewEnd::Cancelled : static_cast<ReviewEnd>(end);
}

std::vector<RecordMerger::DroppedTie> MergeDlg_MergePair(Window owner, AppState& app, RecordNo gone,
                                                         RecordNo survivor, int action) {
    MergeJob job(*app.file);
    job.action = action;
    // The one who stays comes first, so he stands as the first of the pair.
    job.people.candidates.push_back({survivor, gone});
    // The workspace may show the very person or marriage that is replaced. If 12 is merged into 7
    // and 12 was current, 7 becomes current, so that it doesn't point to a deleted record.
    job.merger.on_replace = [&app](RecordRef replaced, RecordNo by) {
        if (RecordNo& current = replaced.marriage ? app.marriage : app.individual; current == replaced.number)
            current = by;
    };
    if (PairReview review(job, PairReview::People); review.Next()) MergeDlg_Run(owner, job, review, true);
    return job.merger.ListDroppedTies();
}
