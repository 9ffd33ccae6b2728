/*
 * Puts the questions of an append or a duplicate search to the user. The choice of people comes
 * first, then AppendDialog with the counts and the report, then the pair dialog, and at the end
 * the report again with a closing message. Whether the job appends decides on templates, texts and
 * the need to confirm a cancel. Dialog results are the enum values themselves, and a negative one
 * counts as a cancel.
 */
#include "exchange/merge/dialogs/append_dialogs.h"

#include "exchange/merge/dialogs/merge_dialog.h"
#include "exchange/merge/report/report_dialog.h"
#include "model/sources/sources.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/session.h"
#include "search/include/include_dialog.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "texts/labels.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

enum Controls {
    ReportButton = 1002,
    MergeButton = 1003,
    AppendOnlyButton = 1004,
    SourceName = 1005,
    SourceCount = 1006,
    TargetName = 1007,
    TargetCount = 1008,
    OwnName = 1010,
    OwnCount = 1011,
};

// Tells how many people there are and lets the user merge, only append, or cancel. The report can
// be opened any number of times without leaving the dialog.
class AppendDialog : public DialogObject {
  public:
    AppendDialog(AppState& app, MergeJob& job) : app_(app), job_(job) {}

  private:
    void OnOpen() override {
        const auto set_count = [&](int id, RecordNo count) { SetText(id, ToUtf16(std::to_string(count))); };
        const RecordNo people = Ind_GetCount(job_.file);
        SetText(job_.appends ? TargetName : OwnName, File_Title(job_.file.path));
        set_count(job_.appends ? TargetCount : OwnCount, job_.appends ? job_.people_before : people);
        SetText(SourceName, job_.source_title);
        // The newcomers are already in the file, so their number is a difference: 1250 people now
        // and 1200 before make 50.
        set_count(SourceCount, people - job_.people_before);
        // Without matches the other buttons still work, so an append can be finished.
        Enable({MergeButton}, Append_HasMatches(job_));
    }

    void OnClick(int id) override {
        // Yes turns the click into one on the report button, and the dialog stays open. No goes on
        // to the merge. Once the report was opened, the question doesn't come again.
        if (id == MergeButton && !report_seen_ &&
            MsgBox_StringId(window(), Text::AskReportFirst, MB_YESNO | MB_ICONQUESTION) == IDYES)
            id = ReportButton;
        switch (id) {
            case ReportButton: report_seen_ = true; return MergeRpt_Run(window(), app_, job_, false);
            case MergeButton: return Finish(AppendChoice::Merge);
            case AppendOnlyButton: return Finish(AppendChoice::AppendOnly);
            case IDCANCEL:
                // Cancelling an append throws away the copied people, so it is confirmed. A search
                // for duplicates has changed nothing yet and closes at once.
                if (!job_.appends || MergeDlg_ConfirmCancel(window())) Finish(AppendChoice::Cancel);
        }
    }
    void Finish(AppendChoice choice) { End(static_cast<int>(choice)); }

    AppState& app_;
    MergeJob& job_;
    bool report_seen_ = false;
};

void TellNoMatches(Window owner, const MergeJob& job) {
    // People who fit several others are kept out of the plain message that nobody was found; the
    // user is told how many they are.
    if (const RecordNo people = job.people.in_several_pairs)
        MsgBox_StringId(owner, Text::OnlySeveralMatches, MB_OK | MB_ICONEXCLAMATION, {},
                        {static_cast<long long>(people)});
    else
        MsgBox_Warning(owner, job.appends ? Text::NobodyKnown : Text::NobodyTwice);
}

}  // namespace

std::optional<std::vector<RecordNo>> AppendDialogs::ChoosePeople(FamilyFile& source) {
    // Asks again after an empty choice, until somebody is chosen or the user cancels. A file with
    // sources but no people leaves nobody to choose, so there the empty list is a valid answer.
    for (;;) {
        auto people = IndInc_Choose(owner_, source, {}, {.style = Style_GetGlobal(source)});
        const bool has_sources_only = !Ind_GetCount(source) && !Cite_ListSources(source).empty();
        if (!people || !people->empty() || has_sources_only) return people;
        MsgBox_Warning(owner_, Text::NobodyToAppend);
    }
}

AppendChoice AppendDialogs::AskWhatToDo(MergeJob& job) {
    if (!Append_HasMatches(job)) TellNoMatches(owner_, job);
    const int choice = AppendDialog(app_, job).Run(
        Label(job.appends ? Name::AppendTemplate : Name::DuplicatesTemplate), owner_);
    return choice < 0 ? AppendChoice::Cancel : static_cast<AppendChoice>(choice);
}

ReviewEnd AppendDialogs::Review(MergeJob& job, PairReview& review) {
    return MergeDlg_Run(owner_, job, review);
}

// When the session ends there is no time for a question, and the answer is yes.
bool AppendDialogs::MayGiveUp() { return Session_IsEnding() || MergeDlg_ConfirmCancel(owner_); }

void AppendDialogs::ShowResult(MergeJob& job) {
    MergeRpt_Run(owner_, app_, job, true);
    // The table size is one past the last number. If the first new number lies below it, people
    // were added, and the message is due even without a merge.
    const bool adds_people = job.appends && job.first_appended < Ind_GetTableSize(job.file);
    if (adds_people || Merge_HasMerged(job))
        MsgBox_Warning(owner_, job.appends ? Text::PeopleWereAdded : Text::MergeIsDone);
}
