/*
 * Asks the operator for the CD, the list, the folder and the options, then takes the listed trees
 * one after another. AskAndRun builds the job and ListRun carries it out, keeping the counts and
 * the status window. A tree that fails is logged and passed over, unless the error would hit the
 * next one as well; then it is thrown out of RunTrees and caught in Run. The run can be stopped
 * between two trees.
 */
#include "rpx/munge/munge_stage.h"

#include <algorithm>
#include <ranges>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/munge/cd_run.h"
#include "rpx/submission/sequence.h"
#include "texts/batch.h"

namespace {

// Whether the next tree would fail as well. Some errors are that grave in other stages, but here they are
// about one tree.
bool EndsRun(const RpxError& error) {
    constexpr int of_one_tree[] = {RPX_TREE_SEQ_BAD, RPX_SUBMIT_READ, RPX_SUBMIT_BAD, RPX_ESTIMATE_CANT};
    return error.Severity() >= RpxRejectsVolume && std::ranges::count(of_one_tree, error.code) == 0;
}

// A path on each line; one that begins with "#" is a comment.
std::vector<std::string> ReadList(RpxOperator& op, const std::string& path) {
    std::string text = Rpx_ReadWaiting(op, path, RPX_CD_INPUT);
    // Line ends of either kind, or both together, will do. "\r\n" leaves an empty line between,
    // which is dropped below.
    std::ranges::replace(text, '\r', '\n');
    std::vector<std::string> trees;
    for (const auto part : std::views::split(text, '\n')) {
        std::string line(part.begin(), part.end());
        // " ,;a/b \t" becomes "a/b". On a line of blanks alone the search finds nothing, and the
        // whole line is erased.
        line.erase(0, line.find_first_not_of(" ,;"));
        line.erase(line.find_last_not_of(" \t") + 1);
        // A path without a leading "/" is taken from the folder of the list, not from the current
        // one.
        if (!line.empty() && line[0] != '#')
            trees.push_back(line[0] == '/' ? line : File_Split(path).folder + line);
    }
    return trees;
}

class ListRun {
  public:
    ListRun(RpxRun& run, RpxCdJob job, std::string v29, std::string v30)
        : run_(run), op_(run.op), job_(std::move(job)), v29_(std::move(v29)), v30_(std::move(v30)) {}

    RpxError Run(const std::string& list) {
        const RpxStatusScope status(op_, RpxStatusWindow::Munge);
        op_.ShowStatus(RpxCdOptionsText, {RpxCdOptions_Summary(job_.options)});
        RpxStageLog log(RpxCd_Path(job_.folder, RpxCdFile::MungeLog, job_.cd));
        // Built inside the try, because its constructor raises, and ended by hand below, before
        // the log is finished.
        std::optional<RpxCdRun> cd;
        const RpxError error = Rpx_Try(RPX_LOG_WRITE, "", [&] {
            cd.emplace(run_, job_, log);
            RunTrees(*cd, ReadList(op_, list));
        });
        // Must be read before cd is reset. If the constructor raised, cd is empty and there are no
        // counts to add.
        const std::size_t troubles =
            failed_ + (cd ? cd->warning_count + (job_.options.bogon_report ? 0 : cd->bogus_count) : 0);
        // The destructor writes out the reports and deletes the empty ones.
        cd.reset();
        ClearTreeAndCaptions();
        run_.log.AddCounts({troubles, processed_});
        if (error)
            op_.Tell(error.Text(), MessageStop);
        else
            log.TellTime(op_, RpxName::ProcessingTook, troubles);
        log.Finish(op_);
        op_.AwaitStatusRead();
        return error;
    }

  private:
    void ShowRun(const std::vector<std::string>& trees) {
        op_.ShowStatus(RpxCdNumber, {std::to_string(job_.cd)});
        op_.ShowStatus(RpxCdStarted, {Rpx_DateText(), Rpx_TimeText()});
        // Runs over the enum from 103 to 108, so a counter that is to start at 0 belongs between
        // these two fields. The number of files is overwritten below.
        for (int field = RpxCdIndividuals; field < RpxCdBogus; ++field) op_.ShowStatus(field, {"0"});
        if (job_.options.reject_bogus || job_.options.bogon_report)
            op_.ShowStatus(RpxCdBogus, {"0"});
        else
            for (const int field : {RpxCdBogus, RpxCdBogusLabel}) op_.DisableStatus(field);
        // Files without a number in their name are processed like the others, but are left out of
        // the count and the range shown.
        std::vector<RpxNumber> numbers;
        for (const std::string& tree : trees)
            if (const RpxNumber number = RpxSeq_FromFileName(tree); number > 0) numbers.push_back(number);
        op_.ShowStatus(RpxCdFiles, {std::to_string(numbers.size())});
        if (!numbers.empty())
            op_.ShowStatus(RpxCdRange, {Rpx_NumberText(std::ranges::min(numbers)),
                                        Rpx_NumberText(std::ranges::max(numbers))});
        op_.ShowStatus(RpxCdStep, {Rpx_Text(RpxName::Starting)});
    }

    void ClearTree() {
        for (const int field : {RpxCdTree, RpxCdTreeSince, RpxCdTreeSize, RpxCdOptionsText, RpxCdStep})
            op_.ShowStatus(field, {});
    }
    void ClearTreeAndCaptions() {
        ClearTree();
        // The captions are the fields 113, 115 and 117, one below their values. The enum leaves
        // these numbers free.
        for (const int field : {RpxCdTreeSize, RpxCdOptionsText, RpxCdStep}) op_.ShowStatus(field - 1, {});
    }

    // A tree that can't be processed is passed over.
    void RunTrees(RpxCdRun& cd, const std::vector<std::string>& trees) {
        ShowRun(trees);
        for (const std::string& path : trees) {
            const RpxNumber number = RpxSeq_FromFileName(path);
            // A numbered tree gets a name made from its number, another keeps its file name. The
            // three copies share it, each in its own folder.
            const std::string name =
                number > 0 ? Rpx_NumberedPath("", number, Rpx_FamilyExtension()) : Rpx_FileName(path);
            const RpxTree tree{path, {job_.folder + name, v29_ + name, v30_ + name}};
            run_.log.Write(RpxLogFileBegun, number);
            // error is set up after unfit in the same declaration, so a tree that is unfit never
            // gets to RpxCd_ProcessTree.
            const RpxError unfit = RpxCd_PrepareTree(cd, tree),
                           error = unfit ? unfit : RpxCd_ProcessTree(cd, tree);
            // Not a failure: a list can be given again after a run that was cut short, and what is
            // done already is passed over.
            if (error.code == RPX_TREE_PROCESSED) {
                cd.Log(number, error, true);
                cd.Count(skipped_, RpxCdSkipped);
            } else if (error) {
                cd.Log(number, error, false);
                cd.Count(failed_, RpxCdErrors);
                // An error from preparing is about that one file, however grave its code. The
                // throw comes after logging and counting, so Run still has this tree in its
                // totals.
                if (!unfit && EndsRun(error)) throw error;
            } else {
                run_.log.Write(RpxLogFileDone, number);
                cd.Count(processed_, RpxCdProcessed);
            }
            ClearTree();
            op_.CheckStop();
        }
    }

    RpxRun& run_;
    RpxOperator& op_;
    const RpxCdJob job_;
    const std::string v29_, v30_;
    std::size_t processed_ = 0, skipped_ = 0, failed_ = 0;
};

RpxError AskAndRun(RpxRun& run) {
    RpxOperator& op = run.op;
    const std::optional<int> number = op.AskCdNumber(RpxName::MungeTitle);
    // An answer the operator didn't give ends the stage without an error, here and below.
    if (!number) return {};
    RpxCdJob job{.cd = *number, .working = RpxDir_Checked(op, RpxWorkingFolder)};
    RpxDir_Checked(op, RpxBookListFolder);
    job.books = RpxDir_Dated(RpxDir_Checked(op, RpxBooksFolder));
    const std::string v29 = RpxDir_Checked(op, RpxVersion29Folder),
                      v30 = RpxDir_Checked(op, RpxVersion30Folder);
    Rpx_MakeDir(job.books);

    const std::optional<std::string> list = op.ChooseFile(RpxName::TreeListTitle, RpxName::ListFilter);
    // The folder is asked for only once a list is chosen.
    const std::optional<std::string> folder =
        list ? RpxCd_ChooseFolder(op, RpxName::MungeFolderTitle) : std::nullopt;
    // The options start from their defaults, and the operator's choice is written straight into
    // the job.
    if (!folder || !op.AskOptions(job.options)) return {};
    job.folder = *folder;
    return ListRun(run, std::move(job), v29, v30).Run(*list);
}

}  // namespace

RpxError RpxCd_Run(RpxRun& run) {
    return RpxCd_Telling(run.op, [&] { return AskAndRun(run); });
}
