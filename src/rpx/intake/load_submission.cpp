/*
 * Turns one copied original into a family file and a data file. The original stays untouched in
 * Stage3 while a copy in Stage2 is converted, so that a failure can set the original aside as it
 * came. Stage drives the steps and catches what they throw; record_ gathers what is learned on the
 * way and is saved after success and after failure alike. The caller must have allocated the
 * number and put the original in place.
 */
#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/intake/load_state.h"
#include "rpx/intake/pieces.h"
#include "rpx/intake/preprocess.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "texts/batch.h"

namespace {

constexpr std::size_t LongestInfoLine = 65535;

void MoveInto(const std::string& folder, const std::string& path) {
    Rpx_MoveFile(File_FreeName(folder + Rpx_FileName(path)), path);
}

class Submission {
  public:
    // Members are set in the order of their declaration: record has been moved from by then, so
    // number_ reads record_, and input_ needs number_. The file is held by reference and must
    // outlive the object.
    Submission(RpxLoadState& state, RpxSubmitData record, const RpxLoadFile& file)
        : state_(state),
          folders_(state.run.folders),
          file_(file),
          record_(std::move(record)),
          number_(record_.sequence),
          input_(folders_.Stage2(number_) + Rpx_FileName(file.original)) {}

    RpxError Stage() {
        RpxError error = Rpx_Try(RPX_UNKNOWN, file_.original, [&] {
            Rpx_Check(state_.run.log.Write(RpxLogFileBegun, number_));
            Describe();
            Convert();
            RpxSubmitData_Save(folders_.DataFile(number_), record_);
            RpxSubmit_WriteFile(folders_.LoadedFile(number_), record_, true);
        });
        // Nothing is set aside here; Volume::Finish deletes the files of the volume's numbers
        // instead.
        if (error.Severity() == RpxEndsRun) return error;
        // The steps may end without an error and yet leave a file out, so the results are looked
        // for before the submission counts.
        if (!error) error = FindMissing();
        if (!error) {
            state_.last = number_;
            state_.status |= record_.status;
            // A failed check is no failure of the submission: it is logged, and the submission
            // still counts as done.
            if (record_.status & RpxCheckFailed)
                state_.run.log.WriteError({RPX_OMNICHECK_FAILED, record_.warnings}, number_);
            return state_.run.log.Write(RpxLogFileDone, number_);
        }
        error.KeepWorse(Rpx_Try(RPX_UNKNOWN, file_.original, [&] { SetAside(error); }));
        // Heavier errors are logged by Volume::Load or StackRun.
        if (error.Severity() == RpxEndsItem) state_.run.log.WriteError(error, number_);
        return error;
    }

  private:
    // What is known before the file is opened: one that fails has it in its data file, too.
    void Describe() {
        record_.mailing = state_.mailing;
        record_.primary = file_.is_primary;
        record_.original_file = RpxSubmitData_Slot(file_.name);
        record_.original_id = RpxSubmitData_Slot(file_.volume);
        // LoadSet has already given the size of the whole backup, whereas the original is just its
        // first piece.
        if (record_.original_size == RpxNoSize)
            record_.original_size = RpxSubmitData_Size(Rpx_FileSize(file_.original));
        if (!file_.among_other_files) return;
        // Puts the notice of other files in front of the duplicates that the volume has noted.
        const std::string duplicates = std::exchange(record_.warnings, RpxStatus_Text(RpxExtraFiles));
        RpxSubmitData_AddWarning(record_, duplicates);
        record_.status |= RpxExtraFiles;
    }

    void Convert() {
        if (state_.run.op.MainProgramRuns()) {
            state_.run.op.Tell(Rpx_Text(RpxName::MainProgramRunsLoad), MessageStop);
            // RPX_KILLED gets no second message from TellEnd, as the operator has just read one.
            Rpx_RaiseError(RPX_KILLED);
        }
        Rpx_MakeDir(folders_.Stage2(number_));
        Rpx_CopyFileKeepTime(input_, file_.original);
        // Pieces are copied up to the first number that is missing: a backup on disks 1 to 3 gives
        // rounds for 2 and 3, a single file none.
        for (int disk = 2; File_Exists(RpxMfbc_PiecePath(file_.original, disk)); ++disk)
            Rpx_CopyFileKeepTime(RpxMfbc_PiecePath(input_, disk), RpxMfbc_PiecePath(file_.original, disk));

        const std::string check_log = Rpx_WithExtension(folders_.DataFile(number_), Rpx_CheckLogExtension());
        const RpxPreResult result = RpxPre_Run(input_, check_log, record_);
        if (!state_.stack.IsChanger())
            if (const auto info = Rpx_ReadStart(folders_.InfoCopy(number_), LongestInfoLine))
                RpxSubmitData_MergeInfo(record_, *info);
        // Checked after the merge, so that a file that failed still carries its info into
        // SetAside.
        Rpx_Check(result.error);

        // The logs of the import and of the check are for the operator.
        const std::string loaded = folders_.LoadedFile(number_);
        for (const std::string& folder : {folders_.Stage2(number_), folders_.Incoming()})
            for (const std::string& path : Rpx_FilesOfNumber(folder, number_))
                if (path != loaded) MoveInto(folders_.Held(), path);
        record_.family_file_size = RpxSubmitData_Size(Rpx_FileSize(loaded));
    }

    RpxError FindMissing() const {
        for (const auto& [path, code] : {std::pair(file_.original, RPX_ORIG_MISSING),
                                         std::pair(folders_.LoadedFile(number_), RPX_OUT_MISSING),
                                         std::pair(folders_.DataFile(number_), RPX_DAT_MISSING)})
            if (!File_Exists(path)) return {code, path};
        return {};
    }

    void SetAside(const RpxError& error) {
        const std::string folder = error.code == RPX_FILE_TOO_NEW ? folders_.Extra() : folders_.Held();
        record_.status |= RpxStatus_OfFailure(error.code);
        // What was gathered up to the failure goes along with the files.
        RpxSubmitData_Save(Rpx_NumberedPath(folder, number_, Rpx_DataExtension()), record_);
        if (const std::string removed = RpxPre_RemovedList(input_); File_Exists(removed))
            Rpx_CopyFileKeepTime(folders_.RemovedList(number_), removed);

        // The originals go there, and none of the copies that were worked on.
        Rpx_DeleteFile(folders_.LoadedFile(number_));
        Rpx_DeleteFile(folders_.DataFile(number_));
        for (const std::string& path : Rpx_FilesOfNumber(folders_.Stage3(number_), number_)) {
            // The copy in Stage2 has the original's name and would otherwise be moved along by the
            // next loop.
            Rpx_DeleteFile(folders_.Stage2(number_) + Rpx_FileName(path));
            MoveInto(folder, path);
        }
        for (const std::string& from : {folders_.Stage2(number_), folders_.Incoming()})
            for (const std::string& path : Rpx_FilesOfNumber(from, number_)) MoveInto(folder, path);
        // The contributor is entered all the same.
        if (error.Severity() <= RpxEndsVolume) RpxSubmitData_Save(folders_.DataFile(number_), record_);
    }

    RpxLoadState& state_;
    const RpxFolders& folders_;
    const RpxLoadFile& file_;
    RpxSubmitData record_;
    const RpxNumber number_;
    const std::string input_;
};

}  // namespace

RpxError RpxLoad_StageOne(RpxLoadState& state, RpxSubmitData record, const RpxLoadFile& file) {
    return Submission(state, std::move(record), file).Stage();
}
