// The work on one tree, step by step.

#include <algorithm>
#include <chrono>

#include "model/people/individual.h"
#include "platform/base/files/files.h"
#include "rpx/base/family_files.h"
#include "rpx/clean/bogon_report.h"
#include "rpx/clean/estimates.h"
#include "rpx/clean/standards.h"
#include "rpx/clean/trigger_report.h"
#include "rpx/disc/index_entry.h"
#include "rpx/munge/cd_run.h"
#include "rpx/munge/tree_summary.h"
#include "rpx/submission/sequence.h"
#include "rpx/submission/submit_stream.h"
#include "storage/books/books.h"
#include "storage/check/check.h"
#include "storage/check/index_check.h"
#include "storage/file/lifecycle.h"
#include "storage/indexes/source_index.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// The last four follow EstimatingDates by one each, so Closing is EstimatingDates + 4. Their texts
// must stand in that order behind it.
enum StepText {
    Opening = RpxName::OpeningTree,
    Checking = RpxName::CheckingTree,
    Triggers = RpxName::LookingForTriggers,
    Estimating = RpxName::EstimatingDates,
    Individuals,
    Marriages,
    Title,
    Closing
};
// Columns of the timing line.
enum Phase {
    OpenPhase,
    ResetPhase,
    StandardsPhase,
    EstimatePhase,
    MarriagePhase = 5,
    FinishPhase,
    ClosePhase,
    Phases
};

// Takes one tree from its source to the three copies. The work is done in a scratch copy, and an
// error raised in any step leaves Run at once. Nothing goes into the folders of the versions or
// into the record files before Publish, the last step that changes files there.
class TreeWork {
  public:
    TreeWork(RpxCdRun& cd, const RpxTree& tree)
        : cd_(cd),
          options_(cd.job.options),
          tree_(tree),
          number_(cd.job.is_automatic ? RpxNoNumber : RpxSeq_FromFileName(tree.source)) {}

    void Run() {
        if (!cd_.job.is_automatic && number_ == RpxNoNumber) Rpx_RaiseError(RPX_TREE_SEQ_BAD);
        cd_.run.op.ShowStatus(RpxCdTree, {Rpx_NumberText(number_)});
        cd_.run.op.ShowStatus(RpxCdTreeSince, {Rpx_DateText(), Rpx_TimeText()});
        cd_.run.op.ShowStatus(RpxCdOptionsText, {RpxCdOptions_Summary(options_)});
        Show(Opening);
        Timed(OpenPhase, [&] { Open(); });
        // Both are counted before the first rebuild, so that the record tells what the tree came
        // with.
        const std::size_t extra_books = KeepBooks(), sources = SourceNdx_GetCount(*file_);
        Copying([&] { RpxCd_RebuildTree(file_); });

        Show(Checking);
        CheckSanity();
        RpxError checked = CheckTree();
        // A bad index gets a rebuild and the work goes on; any other failed check ends it here.
        // The check before publishing shows whether the rebuild helped.
        if (checked.code == RPX_INDEXCHECK_FAILED)
            Copying([&] { RpxCd_RebuildTree(file_); });
        else
            Rpx_Check(checked);
        // A bogus tree is standardized all the same, for the report to be whole.
        RpxError bogus = cd_.Soften(number_, ScanBogus());
        // Standardize runs whatever ScanBogus found, and both findings are softened or kept on
        // their own. If both are kept, the first is raised.
        if (const RpxError errors = cd_.Soften(number_, Standardize()); !bogus) bogus = errors;
        Rpx_Check(bogus);
        DropEmptyIndividuals();

        RpxTreeInfo info = Collect();
        info.extra_books = static_cast<std::int32_t>(extra_books);
        info.sources = static_cast<std::int32_t>(sources);
        Show(Closing);
        Cache_Commit(*file_);
        // The steps since the first check have changed the tree. This time a bad index isn't
        // rebuilt either: whatever fails, the tree isn't published.
        if (CheckTree()) Rpx_RaiseError(RPX_TREE_SANITY_PASS2);
        if (options_.standardize) Publish(info);
        if (cd_.run.switches.timing) LogTiming();
    }

  private:
    // What was done to somebody's data so that the tree could go on.
    void LogPerson(int code, RecordRef record) {
        cd_.Log(number_, {code, Rpx_PersonText(*file_, Rpx_PersonOf(*file_, record))}, true);
    }

    void Show(StepText step) { cd_.run.op.ShowStatus(RpxCdStep, {Rpx_Text(step)}); }

    void Timed(Phase phase, const std::function<void()>& work) {
        using namespace std::chrono;
        const auto start = steady_clock::now();
        work();
        // Adds up, so a phase may be timed in several pieces. Work that raises leaves its time
        // out.
        times_[phase] += duration_cast<milliseconds>(steady_clock::now() - start).count();
    }

    void LogTiming() {
        std::vector<TextArg> columns = {ToUtf16(Rpx_NumberText(number_))};
        columns.insert(columns.end(), times_.begin(), times_.end());
        cd_.log.AddLine(Rpx_FormatText(RpxName::TimingLine, columns));
    }

    void Copying(const std::function<void()>& work) {
        // The error is held just long enough to note the failed copy in the run's log, then raised
        // again.
        const RpxError error = Rpx_Try(RPX_CD_PROCESSING, "", work);
        if (error && number_ != RpxNoNumber) cd_.run.log.Write(RpxLogCopyFailed, number_);
        Rpx_Check(error);
    }

    void Open() {
        // The name is given to scratch_ before the copy is made, so a copy that breaks off halfway
        // is cleared away too.
        const std::string working = scratch_.Add(
            cd_.job.working + Rpx_WithExtension(Rpx_FileName(tree_.source), Rpx_UnfinishedExtension()));
        Rpx_CopyFileKeepTime(working, tree_.source);
        // Without verification the number from the file name stays, and just the status is taken
        // from the submission, for the contributor's wish in CheckSanity. With it the whole of
        // submitter_ is replaced.
        submitter_.sequence = number_;
        if (options_.verify_submitter)
            submitter_ = RpxSubmit_ReadFile(tree_.source);
        else if (RpxSubmit_ExistsFile(tree_.source))
            submitter_.status = RpxSubmit_ReadFile(tree_.source).status;
        file_ = Db_Open(working);
        cd_.run.op.ShowStatus(RpxCdTreeSize, {std::to_string(Ind_GetCount(*file_))});
    }

    // No copy takes books along, so a tree that has some is kept as it came, where there is a folder for it.
    std::size_t KeepBooks() const {
        // One book is normal: none or one gives 0 and three give 2. Without max a tree with no
        // book would wrap around to a huge number.
        const std::size_t extra = std::max<std::size_t>(Book_Count(*file_), 1) - 1;
        if (extra > 0 && options_.standardize && !cd_.job.books.empty())
            Rpx_CopyFileKeepTime(cd_.job.books + Rpx_FileName(tree_.source), tree_.source);
        return extra;
    }

    void CheckSanity() {
        // With the usual limit 19 individuals are too few and 20 are enough. The operator's
        // options decide through Soften whether that ends the work.
        if (Ind_GetCount(*file_) < cd_.limits.fewest_individuals)
            Rpx_Check(cd_.Soften(number_, {RPX_TREE_SANITY_SMALL, tree_.source}));
        // The contributor's wish counts whatever the operator has switched off.
        if (submitter_.status & RpxContributorForbids)
            Rpx_RaiseError(RPX_TREE_SANITY_STATUS,
                           tree_.source + ": " + RpxStatus_Text(RpxContributorForbids));
        // What follows needs the submission's own data, which Open read in full just for this
        // option.
        if (!options_.verify_submitter) return;
        if (!cd_.job.is_automatic && submitter_.sequence != number_) Rpx_RaiseError(RPX_TREE_SANITY_SEQUENCE);
        if (!submitter_.entered) Rpx_RaiseError(RPX_TREE_SANITY_NOT_PROCESSED);
        // An incomplete address and the format flags don't keep a tree off the CD; any other bit
        // that is set does.
        if (const RpxStatus grave = submitter_.status & ~(RpxIncompleteAddress | RpxFormatFlags))
            Rpx_RaiseError(RPX_TREE_SANITY_STATUS, tree_.source + ": " + RpxStatus_Text(grave));
        if (submitter_.status & RpxGedcomProblems)
            cd_.Log(number_, {RPX_FAIL_GEDCOM, submitter_.warnings}, true);
        if (submitter_.status & RpxExtraFiles) cd_.Log(number_, {RPX_FILE_NON_SUBMISSION}, true);
    }

    RpxError CheckTree() {
        // The first check that fails decides the code. It is returned and not raised, so that Run
        // can treat a bad index apart from the rest.
        return Rpx_Try(RPX_CD_CHECKING, "", [&] {
            if (!Cache_Check(file_.get(), false)) Rpx_RaiseError(RPX_CACHECHECK_FAILED);
            if (!NameNdx_CheckAndRepair(*file_, false)) Rpx_RaiseError(RPX_INDEXCHECK_FAILED);
            if (!Check_Run(*file_).IsClean()) Rpx_RaiseError(RPX_OMNICHECK_FAILED);
        });
    }

    std::size_t Percent(std::size_t percent) const {
        // Never 0, since zero findings would then reach the limit and make a tree bogus. 15
        // percent of 20 people is 3, and of 5 people 0, which becomes 1.
        return std::max<std::size_t>(Ind_GetCount(*file_) * percent / 100, 1);
    }

    RpxError ScanBogus() {
        const BogonLimits limits{cd_.limits.names, cd_.limits.animals,
                                 Percent(cd_.limits.young_parent_percent)};
        return Bogon_CheckTree(cd_.rules, *file_, number_, options_.verify_submitter ? &submitter_ : nullptr,
                               limits, cd_.bogon_report);
    }

    RpxError Standardize() {
        // An optional, so that setting it up is timed apart from the checks and it still lives on
        // after that.
        std::optional<RpxStandards> standards;
        Timed(ResetPhase, [&] { standards.emplace(*file_, number_, cd_.bogon_report, cd_.changes_report); });
        Timed(StandardsPhase, [&] {
            for (const RecordRef record : Rpx_ListRecords(*file_)) {
                if (record.marriage)
                    standards->CheckMarriage(record.number);
                else if (!standards->CheckIndividual(record.number))
                    LogPerson(RPX_STANDARDS_NAME, record);
                Cache_CommitIfSpilled(*file_);
            }
        });
        // Written out before the findings are judged, so the reports are whole for a tree that is
        // then rejected.
        cd_.bogon_report.Flush();
        cd_.changes_report.Flush();
        // At 15 percent and 100 people, 14 findings pass and 15 don't.
        return {standards->FindingCount() >= Percent(cd_.limits.data_error_percent) ? RPX_TREE_BOGON_DATA
                                                                                    : RPX_NONE};
    }

    // The index names people by their record numbers, and one of the copies would close the gaps.
    void DropEmptyIndividuals() {
        // Listed beforehand, because the loop deletes from what it goes over.
        const std::vector<RecordNo> everybody = Rpx_ListIndividuals(*file_);
        for (const RecordNo n : everybody)
            if (RpxIndiv_IsEmpty(*file_, n)) Ind_Delete(*file_, n);
        // Raised without Soften: a tree with nobody left goes no further, whatever the options.
        if (Ind_GetCount(*file_) == 0) Rpx_RaiseError(RPX_TREE_SANITY_SMALL, tree_.source);
        // The list is the one from before the deletions. Without gaps its last number equals the
        // count. If number 3 of 5 was deleted, 5 stands against 4 and a rebuild closes the gap.
        if (!everybody.empty() && everybody.back() != Ind_GetCount(*file_))
            Copying([&] { RpxCd_RebuildTree(file_); });
    }

    RpxTreeInfo Collect() {
        RpxPlaceCoder places(*file_, submitter_.sequence, cd_.place_report);
        RpxTreeSummary summary(*file_, submitter_, places, options_.verify_submitter);
        // The living are looked for before dates are estimated and before anything is stripped,
        // since both change what the search goes by. The marks are still used after that. Without
        // standardize the set is empty and nobody is marked.
        const MarkSet living = options_.standardize ? Estimate_FindLiving(cd_.estimator, *file_) : MarkSet();
        if (options_.estimate) {
            Show(Estimating);
            Timed(EstimatePhase,
                  [&] { Rpx_Guard(RPX_ESTIMATE_CANT, "", [&] { Estimate_Dates(cd_.estimator, *file_); }); });
        }
        Show(Individuals);
        // Comes after the estimates, which can still draw on the data of the living, and before
        // the entries and the summary, which must not.
        if (options_.standardize) Estimate_StripLiving(*file_, living);
        if (options_.collect) {
            for (const RecordNo n : Rpx_ListIndividuals(*file_)) {
                // A person may have no entry and is added to the summary all the same. The entries
                // wait in memory, so a tree that fails later has put none into the record file.
                if (const auto entry =
                        RpxIndivEntry_Build(*file_, places, submitter_.sequence, n, living.Has(n)))
                    entries_ += RpxIndivEntry_ToRecord(*entry).bytes();
                summary.AddIndividual(n, living.Has(n));
            }
            Show(Marriages);
            Timed(MarriagePhase, [&] {
                for (const RecordNo marriage : Rpx_ListMarriages(*file_)) summary.AddMarriage(marriage);
            });
            cd_.place_report.Flush();
        }
        if (cd_.trigger_report.IsOn()) Show(Triggers);
        // Reads the tree after the strip, so with standardize on it no longer sees what was taken
        // from the living.
        Trigger_CheckTree(cd_.rules, *file_, number_, cd_.trigger_report);
        Show(Title);
        return summary.Finish();
    }

    // The tree gets its name in the CD's folder last: who finds it there may rely on all the rest.
    void Publish(const RpxTreeInfo& info) {
        RpxVersionPaths paths = tree_.paths;
        // Version 28 is written under a passing name, while the other two get their own at once.
        paths.v28 = Rpx_WithExtension(paths.v28, "new");
        // While this file is there, so may be copies that a killed run had begun.
        const std::string begun = Rpx_WithExtension(paths.v28, "begun");
        if (File_Exists(begun)) std::ranges::for_each(paths.All(), Rpx_DeleteFile);
        // Made before the first copy and deleted by scratch_ when the tree is finished or fails.
        // So it is found above only if a run was killed in between.
        RpxAppendFile(scratch_.Add(begun), RPX_CD_PROCESSING).Create();
        Copying([&] {
            for (const RecordRef record : RpxCd_WriteVersions(*file_, paths, tree_.is_old))
                LogPerson(RPX_NOTE_OVERFLOW, record);
        });
        // From here on an error deletes the three copies, until Keep is called.
        RpxScratchFiles copies;
        for (const std::string& path : paths.All()) copies.Add(path);
        // LogPerson reads names from the file, so nothing after this may call it.
        Timed(ClosePhase, [&] { file_.reset(); });

        // Taken before the first record is added, so that all three files can be cut back to where
        // they stood.
        const std::pair<RpxAppendFile*, std::int64_t> before[] = {
            {&cd_.individuals, cd_.individuals.Length()},
            {&cd_.trees, cd_.trees.Length()},
            {&cd_.done, cd_.done.Length()}};
        const RpxError error = Rpx_Try(RPX_CD_SAVING, "", [&] {
            Timed(FinishPhase, [&] {
                cd_.individuals.Append(entries_);
                cd_.trees.Append(RpxTreeInfo_ToRecord(info).bytes());
                // A run that was killed here may have got as far.
                if (const std::string line = Rpx_NumberText(number_) + Label(Name::LineEnd);
                    Rpx_ReadStart(cd_.done.path(), SIZE_MAX).value_or("").find(line) == std::string::npos)
                    cd_.done.Append(line);
                // The records are secured before the move, because the name it gives is what
                // RpxCd_PrepareTree takes as the sign of a finished tree.
                for (const auto& [file, length] : before) file->Secure();
                Rpx_MoveFile(tree_.paths.v28, paths.v28);
            });
        });
        if (error) {
            // Takes out whatever part of the records was added. The throw then has the copies
            // deleted as well.
            for (const auto& [file, length] : before) file->CutBack(length);
            throw error;
        }
        copies.Keep();
        // The records all have the same size, so the length gives the number of entries. It is
        // counted here, when they are sure to stay.
        cd_.Count(cd_.individual_count, RpxCdIndividuals, entries_.size() / RpxIndivEntrySize);
    }

    RpxCdRun& cd_;
    const RpxCdOptions& options_;
    const RpxTree& tree_;
    const RpxNumber number_;
    RpxSubmitData submitter_;
    RpxScratchFiles scratch_;  // the working copy: the living are in it, if only in freed sectors
    // Stands after scratch_, so it is destroyed first: the file is closed before its working copy
    // is deleted.
    std::unique_ptr<FamilyFile> file_;
    std::string entries_;
    std::array<long long, Phases> times_{};
};

}  // namespace

RpxError RpxCd_ProcessTree(RpxCdRun& cd, const RpxTree& tree) {
    // The TreeWork ends inside the try, whether Run returns or raises, so the working copy is
    // cleared away before the caller gets the answer.
    return Rpx_Try(RPX_CD_PROCESSING, tree.source, [&] { TreeWork(cd, tree).Run(); });
}
