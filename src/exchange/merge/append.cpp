/*
 * Brings people and sources into a family file and merges duplicates, with each entry point run
 * inside InSteps, which decides what stays after a cancel or an error. An import first fills a
 * temporary file and then takes the same way as a family file: choose, copy, find pairs, ask,
 * review. A MergeJob carries the state from the copy to the result, above all the number from
 * which people are new. Sources are reviewed and merged before people.
 */
#include "exchange/merge/append.h"

#include <algorithm>

#include "model/copy/copy_people.h"
#include "model/facts/fact_labels.h"
#include "model/sources/sources.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/file/switches.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/exchange.h"

namespace {

// Runs the work and keeps it unless it was cancelled. Until the user begins to decide about pairs it is one
// action; from then on each step is finished for itself.
AppendOutcome InSteps(FamilyFile& file, const std::function<AppendOutcome()>& work) {
    const UndoAction before_steps(file, 0);
    const int commits = file.undo.commits;
    // Once something has been committed, taking back the open action no longer restores the file
    // as it was. Both the error handling and the outcome depend on this.
    const auto has_steps = [&] { return file.undo.commits != commits; };
    AppendOutcome outcome = AppendOutcome::Cancelled;
    try {
        // The hold ends with this block, also when the work throws, so it is gone before anything
        // is taken back or committed below.
        const CacheHold hold(file);
        outcome = work();
    } catch (const ProgramError& error) {
        const bool cancelled = error.code() == ErrorCancelled;
        // Errors above LevelClosesFile go to the caller in any case. Before the first commit only
        // a cancel and a full disk are handled here; after it, all milder errors are. A full disk
        // during the copy thus leaves the outcome at Cancelled, and the copy is taken back.
        if (ErrorLevel(error.code()) > LevelClosesFile ||
            !(has_steps() || cancelled || error.code() == ErrorDiskFull))
            throw;
        // An error after finished steps counts as a merge that ended early. A cancel keeps the
        // outcome Cancelled and becomes GivenUp below.
        if (has_steps() && !cancelled) outcome = AppendOutcome::Merged;
        UndoAction(file).TakeBack();  // what was merged by halves
    }
    if (outcome == AppendOutcome::Cancelled) {
        // The steps already committed can't be taken back here, so the caller has to learn that
        // the file has changed.
        if (has_steps()) return AppendOutcome::GivenUp;
        UndoAction(file).TakeBack();
    }
    try {
        Cache_Commit(file);
    } catch (const ProgramError& error) {
        if (!has_steps() || ErrorLevel(error.code()) > LevelClosesFile) throw;
        // The caller keeps the way back: what was finished stays. The next commit goes on.
    }
    return outcome;
}

// Marks everybody from first_appended on as new and all others as earlier. With 120 as the first,
// 119 becomes ImportEarlier and 120 ImportAppended. Records that have the right status already are
// not written again.
void SetImportStatus(FamilyFile& file, RecordNo first_appended) {
    WaitBox_SetLabel(Text::MarkingNew);
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        WaitBox(n, Ind_GetTableSize(file));
        const ImportStatus status = n < first_appended ? ImportEarlier : ImportAppended;
        if (Ind_IsInUse(file, n) && Ind_GetImportStatus(file, n) != status)
            Ind_SetImportStatus(file, n, status);
    }
}

// Copies the chosen people by way of the source file's marks, then adds their source citations and
// their import status. The three steps take 80, 10 and 10 percent of the progress bar.
void Copy(MergeJob& job, const AppendSource& source, const std::vector<RecordNo>& people) {
    const WaitBoxScope progress(Text::Adding);
    // Marks left from other work would bring people into the copy whom nobody chose.
    source.file.marks.Clear();
    for (const RecordNo individual : people) source.file.marks.Set(individual, true);
    WaitBox_SetRange(0, 80);
    const RecordNo first =
        Db_CopyMarked(source.file, job.file, {.label = Text::Adding, .appending = true}).first_individual;
    // If nobody was copied, `first` is 0, and the limit goes to the end of the table, one past the
    // last number, but at least to 1. No person then counts as new.
    job.first_appended = first ? first : std::max<RecordNo>(Ind_GetTableSize(job.file), 1);
    job.merger.first_appended = job.first_appended;
    // Without new people there is nobody to cite the source, and no status to set.
    if (!first) return;
    WaitBox_SetRange(80, 90);
    job.merger.note_head = source.contribution
                               ? Contrib_AddIdsAndSources(&source.file, job.file, first, *source.contribution)
                               : CmvSrc_AddSources(job.file, first, source.title);
    WaitBox_SetRange(90, 100);
    SetImportStatus(job.file, first);
}

// All until here is finished, and so is each pair.
ReviewEnd Review(MergeJob& job, PairReview::Subject subject, AppendQuestions& ask) {
    // The hold and the single action served to make the copy reversible as a whole. They have to
    // end before the first pair, so that each can be finished for itself.
    Cache_SetHold(job.file, false);
    Undo_BeginAction(job.file, 0);
    PairReview review(job, subject);
    // Without a pair of this kind the user isn't asked, and the caller goes on as after a full
    // review.
    if (!review.Next()) return ReviewEnd::Done;
    try {
        return ask.Review(job, review);
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        // The error stops the review but not the outcome: MatchAndMerge answers Merged without
        // showing a result.
        return ReviewEnd::Interrupted;
    }
}

AppendOutcome MatchAndMerge(MergeJob& job, AppendQuestions& ask) {
    Append_FindDuplicates(job);
    const AppendChoice choice = ask.AskWhatToDo(job);
    if (choice == AppendChoice::AppendOnly) return AppendOutcome::Appended;
    if (choice == AppendChoice::Cancel) return AppendOutcome::Cancelled;
    // Stands until this function returns, so it covers both reviews and the automatic merges
    // between them.
    const WaitBoxQuestion before_stopping([&] { return ask.MayGiveUp(); });
    ReviewEnd end = Review(job, PairReview::Sources, ask);
    // Stopping among the sources ends only their review; the decisions made are applied and the
    // people still follow. A cancel or an interruption skips the people.
    if (end == ReviewEnd::Done || end == ReviewEnd::Stopped) {
        MergeSrc_ApplyMerges(job);
        Merge_AutoMergeSure(job);
        end = Review(job, PairReview::People, ask);
    }
    if (end == ReviewEnd::Cancelled) return AppendOutcome::Cancelled;
    if (end != ReviewEnd::Interrupted) ask.ShowResult(job);
    return AppendOutcome::Merged;
}

AppendOutcome ChooseCopyAndMerge(FamilyFile& target, const AppendSource& source, AppendQuestions& ask) {
    const std::optional<std::vector<RecordNo>> people = ask.ChoosePeople(source.file);
    // Nobody chosen is acceptable only if the other file has sources, which are then all that
    // there is to copy.
    if (!people || (people->empty() && Cite_ListSources(source.file).empty()))
        return AppendOutcome::Cancelled;
    MergeJob job(target);
    job.appends = true;
    job.source_title = source.title;
    // The count and the list of sources must be taken before Copy, which mixes old and new in the
    // target.
    job.people_before = Ind_GetCount(target);
    job.old_sources = Cite_ListSources(target);
    std::ranges::sort(job.old_sources);
    Copy(job, source, *people);
    return MatchAndMerge(job, ask);
}

// The family file that an import fills. It has the target's facts, so that the user is offered his own, and
// reads dates and measures as the target does.
class ImportFile {
  public:
    explicit ImportFile(const FamilyFile& target) {
        // A file left behind by a run that broke off would be in the way of the new one.
        File_RemoveTempFile(path_);
        file_ = Db_CreateWork(path_);
        DBPrefsCopy(target, *file_);
        for (const bool marriage : {false, true})
            for (const FactLabel& label : FactLabel_List(target, marriage))
                if (label.number < FactMarriageKind) FactLabel_MapToFile(target, label.number, *file_);
    }
    ~ImportFile() {
        // The file has to be closed before it can be deleted, so this can't be left to the
        // member's own destruction, which comes after this body.
        file_.reset();
        File_RemoveTempFile(path_);
    }
    FamilyFile& file() const { return *file_; }

  private:
    const std::string path_ = File_TempFile("TEMP.VKW");
    std::unique_ptr<FamilyFile> file_;
};

}  // namespace

AppendOutcome Append_File(FamilyFile& target, const AppendSource& source, AppendQuestions& ask) {
    return InSteps(target, [&] { return ChooseCopyAndMerge(target, source, ask); });
}

AppendOutcome Append_File(FamilyFile& target, const std::string& path, AppendQuestions& ask) {
    // Stays open for the whole append, as AppendSource only refers to it.
    const std::unique_ptr<FamilyFile> source = Db_OpenWith(path, {.read_only = true});
    return Append_File(target, {*source, File_Title(path)}, ask);
}

AppendOutcome Append_Import(FamilyFile& target, const std::string& path,
                            const std::function<void(FamilyFile&)>& fill, AppendQuestions& ask) {
    return InSteps(target, [&] {
        if (!Db_IsSwitchedOn("ImportUseTempFile", true)) {
            fill(target);
            return AppendOutcome::Appended;
        }
        const ImportFile imported(target);
        fill(imported.file());
        // A file with sources but no people is still worth importing. The error comes before
        // anything was written to the target.
        if (!Ind_GetCount(imported.file()) && Cite_ListSources(imported.file()).empty())
            Error(ErrorNobodyToImport);
        Cache_Commit(imported.file());
        return ChooseCopyAndMerge(target, {imported.file(), File_Title(path)}, ask);
    });
}

AppendOutcome Merge_Duplicates(FamilyFile& file, AppendQuestions& ask) {
    return InSteps(file, [&] {
        MergeJob job(file);
        const AppendOutcome outcome = MatchAndMerge(job, ask);
        // If no pair was merged, the answer is Cancelled whatever the user chose, so InSteps takes
        // back the open action instead of committing it.
        return Merge_HasMerged(job) ? outcome : AppendOutcome::Cancelled;
    });
}
