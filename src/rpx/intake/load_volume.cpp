/*
 * Takes one volume in, from the check of its label to its new id. Load sends it to LoadFiles or,
 * for a backup on several disks, to LoadSet; both assign numbers, copy the files into Stage3 and
 * pass each submission through Stage. Errors are thrown up to Load, and Finish then decides
 * whether the files stay or are undone. The range first_ to last_ ties the steps together: files
 * are named, searched and deleted by it. A volume with a minor error still gets an id and a data
 * file.
 */
#include <algorithm>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/intake/load_marker.h"
#include "rpx/intake/load_state.h"
#include "rpx/intake/pieces.h"
#include "rpx/intake/volume_files.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/sequence.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

class Volume {
  public:
    explicit Volume(RpxLoadState& state)
        : state_(state), op_(state.run.op), stack_(state.stack), folders_(state.run.folders) {}

    RpxError Load() {
        RpxLog& log = state_.run.log;
        name_ = stack_.VolumeName();
        state_.status = 0;
        RpxError error = Rpx_Try(RPX_UNKNOWN, name_, [&] {
            Rpx_Check(log.Write(RpxLogVolumeBegun, Place()));
            ShowLine(Rpx_Text(RpxName::Reading), true);
            CheckVolume();
            const std::vector<std::string> paths = stack_.ListFiles();
            const auto piece = paths.size() == 1 ? RpxMfbc_ReadHeader(paths[0]) : std::nullopt;
            // A total of 0 also means a set: this disk doesn't tell how many there are, and
            // LoadSet waits for one that does.
            is_set_ = piece && piece->Total() != 1;
            is_set_ ? LoadSet(*piece) : LoadFiles(paths);
        });
        // Its id is all that ties the disk to the submissions that it gave.
        if (error.code != RPX_PROCESSED_ALREADY)
            Finish(error);
        else if (first_ != RpxNoNumber)  // it lay among the disks of a backup
            error.KeepWorse(Rpx_Try(RPX_FILE_DELETE, name_, [&] { Undo(); }));
        op_.ShowStatus(RpxLoadWorkingOn, {});
        op_.ShowStatus(RpxLoadSince, {});
        ShowLine(error ? RpxStatus_TextOfCode(error.code) : RpxStatus_Text(state_.status), false,
                 Rpx_TimeText());
        if (error.Severity() == RpxEndsVolume || error.Severity() == RpxRejectsVolume)
            log.WriteError(error, first_);
        // Once the set is whole, a lesser error is handled like that of an ordinary volume; before
        // that it leaves disks without the rest of their backup, and the run stops.
        if (is_set_ && (error.Severity() >= RpxRejectsVolume || (error && !set_is_whole_)))
            return StopSet(error);
        if (error.Severity() < RpxEndsVolume) log.Write(RpxLogVolumeDone, Place());
        return error;
    }

  private:
    long long Place() const { return static_cast<long long>(stack_.VolumeCount()); }

    void ShowLine(const std::string& status, bool is_new, const std::string& end = {}) {
        op_.ShowVolumeLine(Rpx_Text(RpxName::LoadLogLine, Place(), Rpx_NumberText(first_),
                                    Rpx_NumberText(last_), start_, end, status),
                           is_new);
    }

    void Need(int code) const {
        if (code != RPX_NONE) Rpx_RaiseError(code, name_);
    }

    void GiveId(const RpxVolumeId& id) {
        // The marker notes the label and the folder's name that are still there, so SetId must
        // come second.
        RpxMarker_AddId(state_.run, stack_, id);
        Need(stack_.SetId(id));
    }

    void CheckVolume() {
        Need(stack_.CheckWritable());
        op_.CheckStop();
        const std::optional<std::string> label = stack_.GetLabel();
        if (!label) Rpx_RaiseError(RPX_DISK_BAD);
        // Later disks of a backup carry a Multi id and may come again; an id of another kind shows
        // that the volume has been loaded.
        if (const auto id = RpxVolId_Parse(*label);
            id && id->kind != RpxTitleMulti && !Rpx_SwitchIsOn(Name::LoadAgainKey))
            Rpx_RaiseError(RPX_PROCESSED_ALREADY, *label);
        if (!stack_.IsChanger()) return;
        // A trial write: a changer's disk whose label can't be written fails here, before its
        // files are copied, and not at the end when it gets its id.
        Need(stack_.SetLabel(Label(RpxTitleLoad)));
        Need(stack_.SetLabel(*label));
    }

    // The numbers become the volume's only when nothing has them yet: its files are deleted by them.
    void AssignNumbers(std::size_t count) {
        RpxMarker_AddNumbers(state_.run, count);
        const RpxNumber first = RpxSeq_Allocate(state_.run, count),
                        last = first + static_cast<RpxNumber>(count) - 1;
        for (RpxNumber n = first; n <= last; ++n)
            for (const std::string& folder : {folders_.Stage3(n), folders_.Stage2(n), folders_.Incoming(),
                                              folders_.Held(), folders_.Extra()})
                if (!Rpx_FilesOfNumber(folder, n).empty())
                    Rpx_RaiseError(RPX_SEQ_SYNC, Rpx_NumberedPath(folder, n, "*"));
        first_ = first;
        last_ = last;
        if (state_.first == RpxNoNumber) state_.first = first;
        for (RpxNumber n = first; n <= last; ++n) Rpx_MakeDir(folders_.Stage3(n));
    }

    static void CopyIn(const std::string& target, const std::string& source, int read_error = RPX_DISK_READ) {
        RpxError error = Rpx_Try(RPX_DISK_READ, source, [&] { Rpx_CopyFileKeepTime(target, source); });
        // A failed read gets the code that the caller asks for; other failures, such as one in
        // writing, keep theirs.
        if (error.code == RPX_FILE_READ) error.code = read_error;
        Rpx_Check(error);
    }

    void CopyInfoFile() const {
        const std::vector<std::string> paths = stack_.ListFiles();
        const auto info = std::ranges::find_if(paths, Rpx_IsInfoFile);
        if (info != paths.end() && !File_Exists(folders_.InfoCopy(first_)))
            CopyIn(folders_.InfoCopy(first_), *info);
    }

    // The path must begin with the root: with a root of 3 characters, A:\DATA\X becomes DATA\X.
    std::string Within(const std::string& path) const { return path.substr(stack_.Root().size()); }

    void LoadFiles(const std::vector<std::string>& paths) {
        const RpxFileTable table = RpxLoad_ClassifyFiles(paths, Rpx_SwitchIsOn(Name::OtherFilesKey));
        op_.CheckStop();
        AssignNumbers(table.submissions.size());
        std::vector<RpxLoadFile> files;
        for (const RpxVolumeFile& file : table.submissions) {
            const RpxNumber n = first_ + static_cast<RpxNumber>(files.size());
            files.push_back({Rpx_NumberedPath(folders_.Stage3(n), n, Rpx_WorkExtension(file.path)),
                             Within(file.path), name_, n == first_, table.has_other_files});
            CopyIn(files.back().original, file.path);
        }
        CopyInfoFile();
        // Begins after the last file is copied, so a read error comes up before a submission has
        // been converted. The vector no longer grows, so the references handed to Stage stay
        // valid.
        for (std::size_t i = 0; i < files.size(); ++i) {
            RpxSubmitData record = RpxSubmitData_Init(first_ + static_cast<RpxNumber>(i));
            for (const std::string& duplicate : table.submissions[i].duplicates)
                RpxSubmitData_AddWarning(record, Rpx_Text(RpxName::Duplicate, Rpx_Decode(Within(duplicate))));
            Stage(record, files[i]);
        }
    }

    void Stage(const RpxSubmitData& record, const RpxLoadFile& file) {
        op_.CheckStop();
        op_.ShowStatus(RpxLoadWorkingOn, {Rpx_Text(RpxName::WorkingOn, Rpx_NumberText(record.sequence))});
        op_.ShowStatus(RpxLoadSince, {Rpx_Text(RpxName::Since, Rpx_TimeText())});
        ShowLine(Rpx_Text(RpxName::Loading), false);
        const RpxError error = RpxLoad_StageOne(state_, record, file);
        // StageOne has set this one aside itself, and Finish must know it so as not to undo a
        // volume of one file. An error that ends the run sets nothing aside.
        if (error && error.Severity() < RpxEndsRun) failed_ = record.sequence;
        Rpx_Check(error);
        op_.CheckStop();
        op_.ShowStatus(RpxLoadProcessed, {Rpx_Text(RpxName::FilesProcessed, Rpx_NumberText(state_.first),
                                                   Rpx_NumberText(record.sequence))});
    }

    // ---- a backup on several disks: one submission, and the first disk gets its id ----

    void LoadSet(const RpxPiece& first_read) {
        AssignNumbers(1);
        RpxSubmitData record = RpxSubmitData_Init(first_);
        RpxLoadFile file{Rpx_NumberedPath(folders_.Stage3(first_), first_, Label(Name::CompressedExtension)),
                         "", "", true};
        // Disk 1 must come last, as it is the one left in place for the final id; the others may
        // come in a different order. The total stays 0 until a disk tells it.
        for (std::size_t total = 0;;) {
            const std::vector<std::string> paths = stack_.ListFiles();
            const auto piece = paths.size() == 1 ? RpxMfbc_ReadHeader(paths[0]) : std::nullopt;
            if (!piece) Rpx_RaiseError(RPX_MFBC_INCOMPLETE, name_);
            if (disks_.contains(piece->Disk())) Rpx_RaiseError(RPX_MFBC_FILE_ORDER, name_);
            if (!piece->header.IsOfSameBackup(first_read.header)) Rpx_RaiseError(RPX_MFBC_MISMATCH, name_);
            if (piece->Total() != 0) {
                total = static_cast<std::size_t>(piece->Total());
                record.original_size = RpxSubmitData_Size(piece->SetSize());
            }
            // With a total of 3, disk 1 must find 2 disks taken: 2 + 1 = 3. While the total is
            // still 0 it is refused, too.
            if (piece->Disk() == 1 && disks_.size() + 1 != total)
                Rpx_RaiseError(RPX_MFBC_FIRST_NOT_END, name_);
            op_.CheckStop();
            CopyIn(RpxMfbc_PiecePath(file.original, piece->Disk()), paths[0],
                   stack_.kind() == RpxStackKind::Loader ? RPX_MAY_ADL_FAULT : RPX_DISK_READ);
            disks_.insert(piece->Disk());
            file.name = Within(paths[0]);
            if (disks_.size() == total) break;
            NextDiskOfSet(piece->Disk());
        }
        // The numbers differ from one another, so the highest equals their count when none is left
        // out: 1, 2 and 4 give 4 against 3.
        if (*disks_.rbegin() != std::ssize(disks_)) Rpx_RaiseError(RPX_MFBC_PROBLEM, name_);
        // Set before Stage, so that a lesser failure there doesn't stop the run as a broken set
        // would.
        set_is_whole_ = true;
        file.volume = name_;
        Stage(record, file);
    }

    void NextDiskOfSet(int disk) {
        // The range tells the disk and takes no further numbers: the backup keeps the one that
        // LoadSet assigned.
        GiveId({first_, first_ + disk - 1, false, RpxTitleMulti});
        Need(stack_.Accept());
        ++accepted_;
        const int code = stack_.NextVolume(RpxSubmittedLetter);
        Need(code == RPX_STACK_EMPTY ? RPX_MFBC_INCOMPLETE : code);
        name_ = stack_.VolumeName();
        ShowLine(Rpx_Text(RpxName::Reading), false);
        CheckVolume();
    }

    // Disks of the set lie in the wrong bin, so the operator must look before anything else is loaded.
    // Folders get their names back by themselves.
    RpxError StopSet(const RpxError& error) {
        constexpr int beeps = 5, pause = 500;
        if (error.Severity() >= RpxRejectsVolume && !stack_.IsChanger()) {
            RpxMarker_TakeIdsBack(state_.run);
            // The ids are taken back, so the message leaves out the request to fetch the accepted
            // disks.
            accepted_ = 0;
        }
        if (error.code == RPX_KILLED || first_ == RpxNoNumber) return error;
        // Logged here, as RPX_MFBC_STOPPED replaces the error and TellEnd passes over that code.
        if (error.Severity() == RpxEndsRun) state_.run.log.WriteError(error, first_);
        for (int i = 0; i < beeps; ++i) {
            op_.Beep();
            op_.Pause(pause);
        }
        op_.Tell(Rpx_Text(RpxName::SetFailed, error.Text()) +
                     (accepted_ ? Rpx_Text(RpxName::TakeBack, accepted_) : "") +
                     Rpx_Text(RpxName::KeepTogether),
                 MessageStop);
        return {RPX_MFBC_STOPPED, name_};
    }

    // ---- the end ----

    // Unless the volume is rejected it gets its id, and then one data file at least waits for IN.
    void Finish(RpxError& error) {
        // Runs a step while the volume isn't rejected, and keeps the step's own failure: one
        // failing step can thus reject the volume and skip the rest.
        const auto attempt = [&](const std::function<void()>& work) {
            if (error.Severity() < RpxRejectsVolume) error.KeepWorse(Rpx_Try(RPX_UNKNOWN, name_, work));
        };
        const RpxError cause = error;
        // A volume that failed before it got numbers takes one, so that it can have a data file
        // and an id.
        attempt([&] {
            if (first_ == RpxNoNumber) AssignNumbers(1);
        });
        // The only file of a volume has been set aside by itself.
        const bool undone =
            error.Severity() >= RpxEndsVolume || (error && (first_ < last_ || failed_ != first_));
        const auto undo = [&] { error.KeepWorse(Rpx_Try(RPX_FILE_DELETE, name_, [&] { Undo(); })); };
        // With 120 to 122 an error undoes the whole volume, including files that went well. With
        // 120 alone, a minor error leaves it as it is if StageOne has set 120 aside, which makes
        // failed_ equal to first_.
        if (first_ != RpxNoNumber && undone) {
            // Read before the undo, and from the first cause, since the steps here may make the
            // error worse.
            const RpxSubmitData record = RecordOfFailure(cause ? cause : error);
            undo();
            attempt([&] {
                RpxSubmitData_Save(folders_.DataFile(first_), record, true);
                Rpx_Try(RPX_DISK_READ, name_, [&] { CopyInfoFile(); });
            });
        }
        // With it the volume counts as loaded, so it comes last.
        attempt([&] { GiveId({first_, last_, undone, RpxTitleLoad}); });
        if (first_ == RpxNoNumber) return;
        if (error.Severity() < RpxRejectsVolume) {
            state_.last = last_;
            return;
        }
        undo();
        // StageOne may have raised last within this volume. A stack that began at 115 goes back to
        // 119 when 120 to 122 are rejected; if this was its first volume, nothing counts as taken
        // in.
        if (state_.last >= first_) state_.last = state_.first < first_ ? first_ - 1 : RpxNoNumber;
    }

    RpxSubmitData RecordOfFailure(const RpxError& error) const {
        RpxSubmitData record = RpxSubmitData_Init(first_);
        record.mailing = state_.mailing;
        // Without a data file this fails quietly and the fresh record stays.
        Rpx_Try(RPX_DAT_READ, "", [&] { record = RpxSubmitData_Load(folders_.DataFile(first_)); });
        record.family_file_size = record.individuals = RpxNoSize;
        record.status |= RpxStatus_OfFailure(error.code);
        record.original_id = RpxSubmitData_Slot(name_);
        if (first_ < last_) {
            constexpr std::size_t room = 40;
            // Leaves 40 bytes of the slot for the note that follows, for which a full slot would
            // have no room.
            record.warnings = Rpx_Cut(record.warnings, RpxSlotBytes - room);
            RpxSubmitData_AddWarning(record, Rpx_Text(RpxName::OneOf, last_ - first_ + 1));
        }
        return record;
    }

    // Held and Extra stay out of it, so what StageOne has set aside survives. The numbers must
    // have been assigned.
    void Undo() const {
        for (RpxNumber n = first_; n <= last_; ++n)
            for (const std::string& folder : {folders_.Stage3(n), folders_.Stage2(n), folders_.Incoming()})
                for (const std::string& path : Rpx_FilesOfNumber(folder, n)) Rpx_DeleteFile(path);
    }

    RpxLoadState& state_;
    RpxOperator& op_;
    RpxStack& stack_;
    const RpxFolders& folders_;
    const std::string start_ = Rpx_TimeText();
    std::string name_;
    RpxNumber first_ = RpxNoNumber, last_ = RpxNoNumber;
    RpxNumber failed_ = RpxNoNumber;  // the submission that was set aside

    bool is_set_ = false, set_is_whole_ = false;
    std::set<int> disks_;
    int accepted_ = 0;
};

}  // namespace

RpxError RpxLoad_Volume(RpxLoadState& state) { return Volume(state).Load(); }
