/*
 * Holds what the trees of one run share: limits, report and record files, counters, and the choice
 * between a warning and a rejection. The constructor begins the files before a tree is touched.
 * RpxCd_PrepareTree then judges a tree by its files alone, and findings go through Soften and Log.
 * The destructor finishes the reports.
 */
#include "rpx/munge/cd_run.h"

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/clean/estimates.h"
#include "rpx/disc/index_entry.h"
#include "rpx/disc/tree_info.h"
#include "rpx/submission/sequence.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

std::size_t Limit(int key, long usual) {
    // A setting of zero or less counts as 1. Without that, -5 would become a huge unsigned limit.
    return static_cast<std::size_t>(std::max(Rpx_Setting(key, usual), 1L));
}

}  // namespace

RpxCdLimits::RpxCdLimits()
    : data_error_percent(Limit(Name::DataErrorPercentKey, 15)),
      names(Limit(Name::FictionalLimitKey, 1)),
      animals(Limit(Name::AnimalLimitKey, 1)),
      young_parent_percent(Limit(Name::YoungParentPercentKey, 50)),
      largest_file(Limit(Name::LargestFileKey, 4194304)),
      fewest_individuals(Limit(Name::FewestIndividualsKey, 20)) {}

RpxCdRun::RpxCdRun(RpxRun& whole_run, RpxCdJob what, RpxStageLog& stage_log)
    : run(whole_run), job(std::move(what)), log(stage_log), estimator(Estimate_Open()) {
    const RpxCdOptions& options = job.options;
    const auto report = [&](bool is_on, RpxCdFile file, int error) {
        // A report that is off is an RpxAppendFile without a path, so the steps can use it without
        // asking. Publish does so with done, which is off in an automatic run.
        return is_on ? RpxAppendFile(RpxCd_Path(job.folder, file, job.cd), error) : RpxAppendFile();
    };
    bogon_report = report(options.bogon_report, RpxCdFile::BogonReport, RPX_BOGON_WRITE);
    trigger_report = report(options.trigger_report, RpxCdFile::TriggerReport, RPX_BOGON_WRITE);
    changes_report = report(options.changes_report, RpxCdFile::ChangesReport, RPX_STANDARDS_WRITE);
    place_report = report(options.place_report, RpxCdFile::PlaceReport, RPX_APPROX_CANT);
    done = report(options.standardize && !job.is_automatic, RpxCdFile::DoneList, RPX_DIDIT_ADD);
    // Publish is what appends to these two, and it runs only with standardize on.
    if (options.standardize) {
        individuals = {IndvInfo_Path(job.folder, job.cd), RPX_INDIV_INFO_WRITE, RPX_INDIV_INFO_CORRUPT};
        trees = {RpxTreeInfo_PathOf(job.folder, job.cd), RPX_TREE_INFO_WRITE, RPX_TREE_INFO_CORRUPT};
    }
    // A file that can't be begun has another code than one that can't be added to.
    const auto open = [&](const RpxAppendFile& file, int error, int question = 0) {
        // A second object for the same path carries the code for beginning the file, while the
        // member keeps the one for adding to it.
        RpxAppendFile begun(file.path(), error);
        question ? begun.CreateOrKeep(run.op, question) : begun.Create();
    };
    open(bogon_report, RPX_BOGON_INIT, RpxName::AnewBogons);
    open(trigger_report, RPX_BOGON_INIT);
    open(changes_report, RPX_STANDARDS_INIT);
    open(place_report, RPX_APPROX_INIT);
    open(individuals, RPX_INDIV_INFO_WRITE, RpxName::AnewIndividuals);
    open(trees, RPX_TREE_INFO_WRITE, RpxName::AnewList);
    open(done, RPX_DIDIT_BAD, RpxName::AnewDoneList);
    // A run that was killed may have left a part of its last record.
    individuals.CutBackToRecord(RpxIndivEntrySize);
    trees.CutBackToRecord(RpxTreeInfoSize);
}

RpxCdRun::~RpxCdRun() {
    for (RpxAppendFile* report : {&bogon_report, &trigger_report, &changes_report, &place_report}) {
        // A raised error must not leave a destructor, since that would end the program. Each
        // report has its own try, so one that fails doesn't hold up the next.
        Rpx_Try(RPX_CD_OUTPUT, "", [&] { report->Flush(); });
        report->DeleteIfEmpty();
    }
}

void RpxCdRun::Count(std::size_t& counter, RpxCdField field, std::size_t more) {
    counter += more;
    run.op.ShowStatus(field, {std::to_string(counter)});
}

void RpxCdRun::Log(RpxNumber number, const RpxError& error, bool is_warning) {
    // A softened bogus finding counts as bogus and as a warning. For an error the caller counts
    // the failure itself.
    if (Rpx_IsBogusCode(error.code)) Count(bogus_count, RpxCdBogus);
    if (is_warning) Count(warning_count, RpxCdWarnings);
    log.Add(number, error, is_warning);
    run.log.run_log.Print(error.Text());
}

RpxError RpxCdRun::Soften(RpxNumber number, const RpxError& error) {
    // Just the bogus codes and these two about size can be softened. Any other code goes back to
    // the caller unchanged, whatever the options.
    const bool is_odd = error.code == RPX_TREE_SANITY_LARGE || error.code == RPX_TREE_SANITY_SMALL;
    const bool softened =
        Rpx_IsBogusCode(error.code) ? !job.options.reject_bogus : is_odd && !job.options.reject_insane;
    if (!softened) return error;
    Log(number, error, true);
    return {};
}

RpxError RpxCd_PrepareTree(RpxCdRun& cd, const RpxTree& tree) {
    const std::string& path = tree.source;
    if (Rpx_Extension(path) != Rpx_FamilyExtension()) return {RPX_FILE_NON_SUBMISSION, path};
    const std::int64_t size = Rpx_FileSize(path);
    if (size < 0) return {RPX_FILE_NOT_FOUND, path};
    // One file under any of these extensions is enough. Looking at version 28 will do, since
    // Publish gives that copy its name after all else is in place.
    for (const std::string& extension :
         {Rpx_FamilyExtension(), Rpx_UnfinishedExtension(), Rpx_PackedExtension(), Rpx_ContainerExtension()})
        if (const std::string made = Rpx_WithExtension(tree.paths.v28, extension); File_Exists(made))
            return {RPX_TREE_PROCESSED, made};
    // Negative sizes have returned above, so the cast can't make a huge number of them. With the
    // usual limit, 4194304 bytes still pass and 4194305 go to Soften.
    if (static_cast<std::size_t>(size) <= cd.limits.largest_file) return {};
    return cd.Soften(RpxSeq_FromFileName(path), {RPX_TREE_SANITY_LARGE, path});
}
