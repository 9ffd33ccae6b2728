/*
 * Takes one submitted file through loading, munging and compressing within one output folder, and
 * records the result in OUT.INI. RpxAll_Run makes a OneFile and calls its Run, which locks the
 * folder, clears old results, lets Process go through the stages, writes the outcome and empties
 * the work folder. A stage reports failure by raising; Rpx_Try in Run turns that into an RpxError,
 * so the outcome is written and the cleaning done either way. An error that nothing handles goes
 * to AssertExit instead, which does the same closing steps and ends the program.
 */
#include "rpx/one_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <ranges>

#include "platform/base/files/files.h"
#include "platform/base/settings/ini_file.h"
#include "rpx/disc/container.h"
#include "rpx/disc/tree_info.h"
#include "rpx/intake/preprocess.h"
#include "rpx/munge/cd_run.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *WorkFolder = "TEMP", *WorkMarker = ".vinekeep-work", *LockFile = ".vinekeep-run";
constexpr const char *SubInfo = "SubInfo", *ContInfo = "ContInfo", *Outcome = "ERROR",
                     *FileFormat = "VKWFILEFORMAT", *Assertion = "ASSERT";
constexpr std::pair<RpxCdFile, const char*> kReports[] = {{RpxCdFile::BogonReport, "BOGONS.TXT"},
                                                          {RpxCdFile::TriggerReport, "BADWORDS.TXT"}};
// They need no excerpt in the log: what counts in them was handed on.
constexpr RpxCdFile kOwnReports[] = {RpxCdFile::BogonReport, RpxCdFile::TriggerReport,
                                     RpxCdFile::ChangesReport, RpxCdFile::PlaceReport};
// Process picks them by index, so the order matters: the first gets version 28 and the last
// version 30.
constexpr const char* kCopies[] = {"30", "40", "50"};  // in the versions 28, 29 and 30
constexpr int ExcerptLines = 30;
constexpr std::size_t LongestLine = 1023;

class OneFile {
  public:
    // Without an output folder the results go beside the input. The path is made absolute first,
    // so that a bare file name has a folder too.
    explicit OneFile(RpxRun& run)
        : run_(run),
          log_(run.log.run_log),
          input_(run.switches.input),
          output_(Rpx_WithSlash(run.switches.output_folder.empty() ? File_Split(fs::absolute(input_)).folder
                                                                   : run.switches.output_folder)),
          work_(output_ + WorkFolder + "/"),
          ini_path_(output_ + "OUT.INI"),
          ini_(ini_path_) {}

    RpxError Run() {
        log_.Open(run_.switches.log);
        // Nothing in the folder is touched until the lock is held, since another run may be at
        // work there. That is why a failure here returns at once and leaves OUT.INI alone.
        if (const RpxError error = Rpx_Try(RPX_DIR_CREATE, output_, [&] { TakeFolder(); })) return error;
        // The output folder may be one that a stranger has filled: a link would lead our writing elsewhere.
        if (std::error_code missing; !fs::is_regular_file(fs::symlink_status(ini_path_, missing))) {
            // A missing OUT.INI isn't a regular file either and comes this way too.
            if (const RpxError stays =
                    Rpx_Try(RPX_FILE_DELETE, ini_path_, [&] { Rpx_DeleteFile(ini_path_); }))
                return stays;
        } else if (File_Same(ini_path_, input_)) {
            // The input is itself the OUT.INI of this folder. Going on would write over it, so not
            // even an outcome is recorded.
            return {RPX_FILE_WRITE, ini_path_};
        }
        RpxError error = Rpx_Try(RPX_UNKNOWN, input_, [&] {
            log_.Print("Processing file: " + input_);
            // Keys of an earlier run would otherwise stand beside the new ones, for instance an
            // old ContInfo next to a new error.
            for (const char* section : {SubInfo, ContInfo, Outcome, FileFormat, Assertion})
                ini_.RemoveSection(section);
            RemoveOutputs();
            Process();
        });
        if (error.context.starts_with(work_)) error.context = input_;  // our copy will be gone
        // If the removal fails as well, that second error is dropped and the first one stays the
        // result.
        if (error) Rpx_Try(RPX_FILE_DELETE, "", [&] { RemoveOutputs(); });
        // WriteOutcome stands first in the condition so that it runs after an error too. Its own
        // failure becomes the result only when there was no error before.
        if (!WriteOutcome(error) && !error) error = {RPX_FILE_WRITE, ini_path_};
        if (owns_work_) CleanWorkFolder();
        log_.Print(error ? "Error, submission rejected" : "No Error");
        log_.Print("Finished processing " + input_);
        return error;
    }

    // The program has found a fault of its own and can't go on.
    [[noreturn]] void AssertExit(const std::string& text) {
        Rpx_Try(RPX_FILE_DELETE, "", [&] { RemoveOutputs(); });
        // Goes in before WriteOutcome, which finishes by mending the line ends of the whole file.
        ini_.Put(Assertion, "MESSAGE", text);
        WriteOutcome({RPX_UNKNOWN, text});
        log_.Print("ASSERT (" + text + ")");
        if (owns_work_) CleanWorkFolder();
        // No destructor runs after _Exit, so the cleaning has to be done by hand above. The lock
        // goes with the process; its file may stay, and the next run simply opens it again.
        std::_Exit(RPX_UNKNOWN);
    }

  private:
    // What a run leaves is called the same each time, so a folder takes one run at a time. The system gives
    // it free when the run ends, however it does.
    void TakeFolder() {
        Rpx_MakeDir(output_);
        const std::string path = output_ + LockFile;
        // A run that opens the file just before its predecessor deletes it gets a lock on a file
        // without a name, which the next run would never meet. The link count is then 0, and the
        // loop opens the path again to get a file that others can see.
        for (struct stat found{}; found.st_nlink == 0;) {  // none: the run before has just deleted it
            lock_ = RpxDescriptor(open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
            if (!lock_) Rpx_RaiseSystemError(RPX_FILE_CREATE, path);
            // LOCK_NB makes a second run give up at once instead of waiting for the first.
            if (flock(lock_.get(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
                Rpx_Refuse(run_.op, Rpx_Text(RpxName::FolderInUse, output_));
            if (fstat(lock_.get(), &found) != 0) break;
        }
        // Listed for deletion only once the lock is held; a run that was refused would otherwise
        // delete the lock file of the one at work.
        lock_file_.Add(path);
    }

    std::string Work(const std::string& name) const { return work_ + name + "." + Rpx_FamilyExtension(); }
    std::string Container(const char* copy) const { return output_ + copy + "." + Rpx_ContainerExtension(); }

    // Whoever finds containers beside an error would take them for this submission's.
    void RemoveOutputs() const {
        std::vector<std::string> paths;
        for (const char* copy : kCopies) paths.push_back(Container(copy));
        for (const auto& [report, name] : kReports) paths.push_back(output_ + name);
        for (const std::string& path : paths) {
            // The input may lie in the output folder under one of these names, and then the run is
            // refused rather than the input deleted.
            if (File_Same(path, input_)) Rpx_RaiseError(RPX_FILE_WRITE, path);
            Rpx_DeleteFile(path);
        }
    }

    // Only a real folder with our marker in it is ours to empty.
    void MakeWorkFolder(const std::string& input) {
        std::error_code missing;
        // symlink_status doesn't follow links, so a link to a folder isn't taken for a folder in
        // the test below.
        if (const fs::file_status found = fs::symlink_status(output_ + WorkFolder, missing);
            fs::exists(found)) {
            // The input must not lie in the folder about to be emptied. The comparison needs both
            // paths in canonical form, and the slash at the end keeps "TEMP2/a" from matching
            // "TEMP".
            if (!fs::is_directory(found) || !Rpx_OpenRegular(work_ + WorkMarker) ||
                input.starts_with(fs::canonical(work_).string() + "/"))
                Rpx_RaiseError(RPX_DIR_CREATE, work_);
            // What an earlier run left behind still gets its excerpts in the log before it is
            // deleted.
            CleanWorkFolder();
        }
        Rpx_MakeDir(work_);
        // Until this is set, Run and AssertExit leave the folder alone, as it may belong to
        // somebody else. It is set before the marker is made, so that a failure there still gets
        // the new folder removed.
        owns_work_ = true;
        RpxAppendFile(work_ + WorkMarker, RPX_DIR_CREATE).Create();
    }

    void CleanWorkFolder() const {
        for (const std::string& path : Rpx_ListFiles(work_))
            if (std::ranges::none_of(kOwnReports, [&](RpxCdFile report) {
                    return Rpx_FileName(path) == Rpx_FileName(RpxCd_Path(work_, report, 0));
                }))
                LogExcerpt(path);
        // With an error code remove_all doesn't throw for a file that can't be deleted, so a
        // leftover doesn't upset a run whose outcome is already written.
        std::error_code left;
        fs::remove_all(output_ + WorkFolder, left);
    }

    void LogExcerpt(const std::string& path) const {
        // 31 lines of 1024 bytes, line end included, make 31744 bytes: room for 30 lines of full
        // length and one more, which shows that the file goes on.
        std::string text = Rpx_ReadStart(path, (ExcerptLines + 1) * (LongestLine + 1)).value_or("");
        if (text.empty() || text.find('\0') != text.npos) return;  // no text
        log_.Print("The following information was pulled from the file:");
        log_.Print(path);
        // Without this the line end of the last line would count as one more, empty line. A text
        // of nothing but line ends becomes empty, since npos + 1 is 0.
        text.erase(text.find_last_not_of("\r\n") + 1);
        int count = 0;
        for (const auto line : std::views::split(text, '\n')) {
            if (++count > ExcerptLines)
                return log_.Print("... (and more - the rest of the file was deleted) ...");
            log_.Print(Rpx_Cut(std::string(line.begin(), line.end()), LongestLine));
        }
    }

    void Process() {
        // The operator's own path may lead through links.
        std::error_code missing;
        // If the path can't be resolved, the result is empty and the check below raises
        // RPX_FILE_NOT_FOUND.
        const std::string input = fs::canonical(input_, missing);
        if (!Rpx_OpenRegular(input)) Rpx_RaiseError(RPX_FILE_NOT_FOUND, input_);
        File_SetReadOnly(input, true);
        MakeWorkFolder(input);

        const std::string copy = work_ + "load." + Rpx_WorkExtension(input_);
        // From here on the stages work on this copy in the work folder, and the submitted file
        // stays as it came. The target is the first argument, as in Rpx_MoveFile.
        Rpx_CopyFileKeepTime(copy, input);
        RpxSubmitData record = RpxSubmitData_Init(RpxNoNumber);
        record.original_file = RpxSubmitData_Slot(Rpx_FileName(input_));
        record.original_size = RpxSubmitData_Size(Rpx_FileSize(input));
        const RpxPreResult loaded =
            RpxPre_Run(copy, Rpx_WithExtension(copy, Rpx_CheckLogExtension()), record);
        // Asked only after a good load, because otherwise there may be no tree to measure.
        if (!loaded.error) record.family_file_size = RpxSubmitData_Size(Rpx_FileSize(Work("load")));
        // Written before the errors below are raised, so that OUT.INI tells about the submission
        // even when it is rejected.
        WriteSubInfo(record);
        if (loaded.error)
            Rpx_RaiseError(RPX_LOADING, input_ + ": " + std::string(Rpx_ErrorName(loaded.error.code)));
        // Nobody looks at what is left of a damaged tree before it goes out.
        if (record.status & RpxCheckFailed)
            Rpx_RaiseError(RPX_OMNICHECK_FAILED, input_ + ": " + record.warnings);
        ini_.Put(FileFormat, "PRE50", loaded.is_old ? "TRUE" : "FALSE");
        log_.Print("Finished Load Stage");

        const std::string tree = Work("premng");
        Rpx_MoveFile(tree, Work("load"));
        record.entered = true;
        RpxSubmit_WriteFile(tree, record, false);
        log_.Print("Finished In Stage");

        Munge({tree, {Work(kCopies[0]), Work(kCopies[1]), Work(kCopies[2])}, loaded.is_old});
        log_.Print("Finished Munge Stage");

        for (const auto& [report, name] : kReports) {
            const std::string made = RpxCd_Path(work_, report, 0);
            // Makes sure that the report exists even if munging had nothing to put in it; the move
            // below needs a file.
            RpxAppendFile(made, RPX_FILE_CREATE).Create();
            Rpx_MoveFile(output_ + name, made);
        }
        for (const char* version : kCopies) RpxBox_Compress(Container(version), Work(version), 0);
        WriteContInfo(RpxTreeInfo_FromRecord(RpxTreeInfo_OpenRead(RpxTreeInfo_PathOf(work_, 0)).Read(0)));
        log_.Print("Finished Compressing CMV files");

        for (const auto& [folder, file] : {std::pair("pre/", tree), std::pair("post/", Work(kCopies[2]))}) {
            Rpx_MakeDir(work_ + folder);
            Rpx_MoveFile(Work(std::string(folder) + "1"), file);
        }
        log_.Print("Finished TVD Extraction");
    }

    void Munge(const RpxTree& tree) {
        RpxStageLog counting;
        RpxCdRun cd(run_, {.folder = work_, .working = work_, .is_automatic = true}, counting);
        // Preparing comes before processing, and an error from either has to leave through
        // Rpx_Check, or Process would go on to compress.
        Rpx_Check(RpxCd_PrepareTree(cd, tree));
        Rpx_Check(RpxCd_ProcessTree(cd, tree));
        run_.log.Write(RpxLogFileDone);
    }

    using Keys = std::vector<std::pair<std::string, std::string>>;
    // Stops at the first key that can't be written and returns false; the keys after it are then
    // missing.
    bool Put(const char* section, const Keys& keys) {
        return std::ranges::all_of(keys,
                                   [&](const auto& key) { return ini_.Put(section, key.first, key.second); });
    }

    void WriteSubInfo(const RpxSubmitData& record) {
        using std::to_string;
        Keys keys = {{"RpxAllVer", Rpx_Text(RpxName::ToolVersion)}};
        if (record.mailing != RpxNoMailing)
            keys.emplace_back("Mailing", RpxSubmitData_MailingText(record.mailing));
        // A record that doesn't say whether it is primary counts as FALSE.
        keys.insert(keys.end(), {{"Master", record.primary.value_or(false) ? "TRUE" : "FALSE"},
                                 {"ProcessDate", record.received},
                                 {"SubmitDate", record.submitted}});
        // The keys come from the table of address fields, each with a pointer to its member, so a
        // field added there appears here by itself.
        for (const RpxAddressField& field : RpxAddressFields)
            keys.emplace_back(field.ini_key, record.*field.text);
        keys.insert(keys.end(), {{"FileSize", to_string(record.family_file_size)},
                                 {"NumInds", to_string(record.individuals)},
                                 {"OrigId", record.original_id},
                                 {"OrigFile", record.original_file},
                                 {"OrigFormat", record.original_format},
                                 {"OrigCreator", record.original_creator},
                                 {"OrigSize", to_string(record.original_size)},
                                 {"Warnings", record.warnings},
                                 {"Status", RpxStatus_ToLetters(record.status)}});
        Put(SubInfo, keys);
    }

    void WriteContInfo(const RpxTreeInfo& info) {
        using std::to_string;
        Keys keys = {{"Name", info.title},
                     {"SubmissionDate", Rpx_MonthDayYear(info.date)},
                     {"NumInds", to_string(info.individuals)},
                     {"NumMoreAbt", to_string(info.with_data)},
                     {"NumNotes", to_string(info.with_notes)},
                     {"NumScrapbook", to_string(info.scrapbook_items)},
                     {"CommonSurnames", Rpx_JoinList(info.surnames)},
                     {"CommonLocsUS", Rpx_LocalitiesText(info.localities)},
                     {"CommonLocsNonUs", Rpx_LocalitiesText(info.foreign)},
                     {"DateRange", info.YearRange()}};
        // The number of keys is fixed, whatever the tree holds. With only 1750 and 1762 known,
        // DateEarly0 and DateEarly1 get them and any further key is empty.
        for (std::size_t i = 0; i < RpxFirstYears; ++i)
            keys.emplace_back("DateEarly" + to_string(i),
                              i < info.first_years.size() ? to_string(info.first_years[i]) : "");
        Put(ContInfo, keys);
    }

    // True only if all keys were written and the line ends mended. It has to be the last to write
    // to OUT.INI, since a later Put could bring in other line ends.
    bool WriteOutcome(const RpxError& error) {
        return Put(Outcome, {{"ID", std::to_string(error.code)},
                             {"INTERNAL_ID", std::string(Rpx_ErrorName(error.code))},
                             {"DESCRIPTION", error ? error.Text() : "No Error"},
                             {"REFERENCE", error.context}}) &&
               !Rpx_Try(RPX_FILE_WRITE, ini_path_, [&] { MendLineEnds(); });
    }

    // A new settings file gets the line ends of this system, but OUT.INI has those of all our files.
    void MendLineEnds() const {
        std::string text = File_ReadAll(ini_path_).value();
        // Dropping each '\r' first brings mixed line ends down to '\n', so none is doubled when
        // the loop puts in the full line end.
        std::erase(text, '\r');
        SafeFile file(ini_path_);
        for (const char& c : text) file.Write(c == '\n' ? Label(Name::LineEnd) : std::string_view(&c, 1));
        file.Commit();
    }

    RpxRun& run_;
    RpxRunLog& log_;
    // Members are initialized in the order of declaration, and each of these paths is built from
    // one before it, as ini_ is from ini_path_. Don't reorder them.
    const std::string input_, output_, work_, ini_path_;
    IniFile ini_;
    RpxDescriptor lock_;
    // Declared after lock_ and so destroyed before it: the lock file is deleted while the lock is
    // still held.
    RpxScratchFiles lock_file_;
    bool owns_work_ = false;
};

}  // namespace

RpxError RpxAll_Run(RpxRun& run) {
    if (run.switches.input.empty()) return {RPX_FILE_NOT_FOUND, "-INFILE:"};
    // A terminate handler is a plain function without captures, so it can reach the job only
    // through a static variable.
    static OneFile* running = nullptr;
    OneFile job(run);
    running = &job;
    const std::terminate_handler before =
        std::set_terminate([] { running->AssertExit("an error that nothing handles"); });
    const RpxError error = job.Run();
    // The old handler must be back before job is destroyed, because running would then point to an
    // object that is gone.
    std::set_terminate(before);
    return error;
}
