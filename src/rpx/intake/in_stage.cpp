/*
 * Takes the operator through the loaded volumes, one by one, and stores what he types for their
 * submissions. RpxEntry_Run takes the lock and opens the stack, the rows file and the customer
 * map; EnterVolumes then fetches volume after volume and gives each a VolumeEntry of its own. That
 * one loads the submissions, has them edited, writes them and at last labels the disk, and Release
 * sends the disk to the accepted or the rejected ones. The order of writing in Finish matters,
 * because WasEntered reads from it how far a run that was broken off had come.
 */
#include "rpx/intake/in_stage.h"

#include <fcntl.h>

#include <algorithm>

#include "platform/base/files/files.h"
#include "rpx/intake/entry_checks.h"
#include "rpx/intake/in_volumes.h"
#include "rpx/submission/daily_rows.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// The submissions of the current volume.
class VolumeEntry {
  public:
    VolumeEntry(RpxRun& run, RpxStack& stack, const RpxCustomerMap& customers, const std::string& rows_path)
        : run_(run), folders_(run.folders), stack_(stack), customers_(customers), rows_path_(rows_path) {}

    // Raised errors are caught here, logged and told, and then answered, so that Release can still
    // put the disk away. A label that can't be read leads to typing by hand, just as by_hand does.
    RpxError Run(bool by_hand) {
        const RpxError error = Rpx_Try(RPX_UNKNOWN, stack_.VolumeName(), [&] {
            const std::optional<std::string> label = by_hand ? std::nullopt : stack_.GetLabel();
            label ? EnterLoaded(*label) : EnterByHand();
        });
        // Edit empties the records when the operator leaves a volume, so such a volume adds
        // nothing to the counts.
        if (!records_.empty()) {
            const auto flagged =
                std::ranges::count_if(records_, [](const auto& record) { return record.status; });
            // The flagged ones come first, then all: three submissions of which one has a status
            // count as 1 and 3.
            run_.log.AddCounts({static_cast<std::size_t>(flagged), records_.size()});
        }
        // Without an id there are no numbers to report: a volume typed by hand, a foreign label or
        // a later disk.
        if (id_ && !left_) Report(error);
        if (error) run_.log.WriteError(error, id_ ? id_->first : 0);
        RpxEntry_TellError(run_.op, error);
        return error;
    }

    // A volume is worth keeping when one of its submissions was loaded without any trouble.
    bool IsRejected() const { return rejected_; }
    RpxStatus status() const { return status_; }

  private:
    void EnterByHand() {
        RpxSubmitData record = RpxSubmitData_Init(RpxNoNumber);
        record.status = RpxBadDisk;
        if (Rpx_SwitchIsOn(Name::AllPrimaryKey)) record.primary = true;
        if (!Edit(record)) return;
        QaDb_WriteRows(folders_, rows_path_, records_);
        // Raised on success too: the rows are written by now, but the disk itself couldn't be
        // read. rejected_ is still true, so Release rejects the disk whatever the severity of this
        // error.
        Rpx_RaiseError(RPX_DISK_BAD);
    }

    void EnterLoaded(const std::string& label) {
        const std::optional<RpxVolumeId> id = RpxVolId_Parse(label);
        if (!id) Rpx_RaiseError(RPX_PROCESSED_NOT, label);
        if (id->kind == RpxTitleIn) Rpx_RaiseError(RPX_PROCESSED_ALREADY, label);
        // A later disk of a submission has nothing to enter. It is accepted, and as id_ stays
        // unset there is no report for it.
        if (id->kind == RpxTitleMulti) {
            rejected_ = false;
            return run_.op.Tell(Rpx_Text(RpxName::LaterDiskTyped, Rpx_NumberText(id->first)), MessageNotice);
        }
        id_ = id;
        // All that is left to do then is to delete data files and write the label. records_ is
        // empty, so Finish leaves the streams and rows alone.
        if (WasEntered()) return Finish();
        info_ = RpxSubmitData_LoadInfoText(folders_.InfoCopy(id->first));
        // The whole range is loaded before the first dialog, so a missing file shows up before the
        // operator has typed anything.
        std::vector<RpxSubmitData> loaded = LoadRange();
        // Found out before the loop, because a flag on the last file must also reach the first.
        const bool any_format_flag =
            std::ranges::any_of(loaded, [](const auto& record) { return record.status & RpxFormatFlags; });
        for (RpxSubmitData& record : loaded) {
            // Looked at before the flag below is added: a file without trouble of its own keeps
            // the volume from being rejected, even when its neighbour is flagged.
            if (record.status == 0) rejected_ = false;
            if (Rpx_SwitchIsOn(Name::AllPrimaryKey))
                record.primary = true;
            else if (!records_.empty())
                RpxSubmitData_TakeSubmitter(record, records_.back());
            // If 104 in the range 103 to 105 has a format flag, 103 and 105 get
            // RpxOtherFileFlagged.
            if (any_format_flag && !(record.status & RpxFormatFlags)) record.status |= RpxOtherFileFlagged;
            // A volume that is left stays as it was loaded, and will be entered again from its first file.
            if (!Edit(record)) return;
            // Edit has put the operator's version into the record, so this also sees a bad disk
            // that came back from the dialog. The submissions after it aren't shown any more.
            if (record.status & RpxBadDisk) break;
            if (records_.size() == 1 && loaded.size() > 1)
                run_.op.Tell(Rpx_Text(RpxName::Several, loaded.size()), MessageNotice);
        }
        Finish();
    }

    // Whether a run was broken off, or the disk taken out, when all was written but the volume's label. The
    // streams come first then, the rows of the whole volume next, and the data files go after them.
    bool WasEntered() {
        const std::string family = folders_.LoadedFile(id_->first);
        // A stream that isn't marked as entered settles it: the volume is still to be done. If it
        // is marked and the data file is gone, the rows must have been written, since Finish
        // deletes only after that. If the data file is still there, or there is no stream, only a
        // row in the daily file proves it.
        const bool has_stream = RpxSubmit_ExistsFile(family);
        if (has_stream && !RpxSubmit_ReadFile(family).entered) return false;
        if ((!has_stream || File_Exists(folders_.DataFile(id_->first))) && !QaDb_HasRow(folders_, id_->first))
            return false;
        rejected_ = false;
        return true;
    }

    std::vector<RpxSubmitData> LoadRange() const {
        std::vector<RpxSubmitData> loaded;
        // Both ends belong to the range; a single submission has the same number twice.
        for (RpxNumber n = id_->first; n <= id_->last; ++n) {
            const std::string data = folders_.DataFile(n), family = folders_.LoadedFile(n);
            // Whatever goes wrong in reading is raised as a missing data file.
            if (Rpx_Try(RPX_DAT_READ, data, [&] { loaded.push_back(RpxSubmitData_Load(data)); }))
                Rpx_RaiseError(RPX_DAT_MISSING, data);
            if (loaded.back().status & ~RpxFormatFlags) continue;  // its files may have been set aside
            if (!File_Exists(family)) Rpx_RaiseError(RPX_OUT_MISSING, family);
            RpxSubmit_ReadFile(family);
            std::vector<std::string> originals = Rpx_FilesOfNumber(folders_.Stage3(n), n);
            // The copy of the information file bears the same number but isn't an original. Left
            // in the list, it would hide that the originals are missing.
            std::erase(originals, folders_.InfoCopy(n));
            if (originals.empty())
                Rpx_RaiseError(RPX_ORIG_MISSING, Rpx_NumberedPath(folders_.Stage3(n), n, "*"));
        }
        return loaded;
    }

    // False: the operator leaves the volume.
    bool Edit(RpxSubmitData& record) {
        run_.log.Write(RpxLogEntryBegun, record.sequence);
        // The dialog works on a copy, so the record changes only when the entry is accepted. The
        // information text goes back and forth with it, so a note made at one submission is there
        // at the next.
        RpxEntry entry{record, id_ ? folders_.InfoCopy(id_->first) : "", info_, customers_};
        if (!run_.op.EditSubmission(entry)) {
            // Takes back what a good submission may have set before, so a volume that is left is
            // always rejected.
            rejected_ = true;
            records_.clear();
            // With a changer the stage can go on to the next disk; without one, leaving the volume
            // stops the run.
            left_ = stack_.IsChanger();
            if (left_) return false;
            run_.log.Write(RpxLogStopped, record.sequence);
            Rpx_RaiseError(RPX_KILLED);
        }
        record = entry.record;
        info_ = entry.info;
        // Collects the flags of all submissions of the volume, for the report and for the code it
        // is rejected with.
        status_ |= record.status;
        records_.push_back(record);
        run_.log.Write(RpxLogEntryDone, record.sequence);
        return true;
    }

    // The data files go only when what was typed is safe elsewhere.
    void Finish() {
        // Only numbers that have a stream get it written again. A submission without one is kept
        // by its row alone.
        for (const RpxSubmitData& record : records_)
            if (const std::string family = folders_.LoadedFile(record.sequence); RpxSubmit_ExistsFile(family))
                RpxSubmit_WriteFile(family, record, false);
        if (!records_.empty()) QaDb_WriteRows(folders_, rows_path_, records_);
        // Covers the whole range, also numbers that weren't entered because the disk turned out
        // bad.
        for (RpxNumber n = id_->first; n <= id_->last; ++n) Rpx_DeleteFile(folders_.DataFile(n));
        // A bad disk gets no new label.
        if (status_ & RpxBadDisk) return;
        AwaitSameDisk();
        // With this label on it, the volume is refused as already processed when it is inserted
        // again.
        Rpx_Check({stack_.SetId({id_->first, id_->last, id_->single, RpxTitleIn}), stack_.VolumeName()});
    }

    // He may have taken it out to read its envelope.
    void AwaitSameDisk() const {
        // Returns only when the disk in the drive has the numbers of this volume and isn't a later
        // disk, so that the label can't go on another one. Without a changer the first mismatch
        // raises an error; with one, the operator is told what is wrong and the label is read
        // again.
        const RpxSubmitData record = records_.empty() ? RpxSubmitData() : records_.back();
        const std::string first = Rpx_NumberText(id_->first);
        // The stop is checked after each message, not before the first look.
        for (;; run_.op.CheckStop()) {
            const std::optional<std::string> label = stack_.GetLabel();
            const std::optional<RpxVolumeId> id = RpxVolId_Parse(label.value_or(""));
            if (id && id->first == id_->first && id->last == id_->last && id->kind != RpxTitleMulti) return;
            if (!stack_.IsChanger()) Rpx_RaiseError(RPX_DISK_CANT_VOLUME);
            if (!label)
                run_.op.Tell(Rpx_Text(RpxName::NoLabel, root_), MessageStop);
            else if (id && id->first == id_->first && id->kind == RpxTitleMulti)
                run_.op.Tell(Rpx_Text(RpxName::LaterDiskTyped, first), MessageWarning);
            else
                run_.op.Tell(Rpx_Text(RpxName::OtherDisk, record.first, record.middle, record.last, first),
                             MessageWarning);
        }
    }

    void Report(const RpxError& error) const {
        // A run that the operator stopped is still reported, unlike one that ended with another
        // error.
        if (error && error.code != RPX_KILLED) return;  // its own message says more
        run_.op.Tell(Rpx_Text(RpxName::Report, Rpx_NumberText(id_->first), Rpx_NumberText(id_->last),
                              stack_.GetLabel().value_or(""), RpxStatus_Text(status_ & ~RpxOperatorFlags)),
                     MessageNotice);
    }

    RpxRun& run_;
    const RpxFolders& folders_;
    RpxStack& stack_;
    const std::string root_ = stack_.Root();  // names the drive also when the disk has been taken out
    const RpxCustomerMap& customers_;
    const std::string& rows_path_;
    // Set only once the label has proved to be that of a loaded first disk. Until then errors are
    // logged with the number 0.
    std::optional<RpxVolumeId> id_;
    std::vector<RpxSubmitData> records_;
    std::optional<std::string> info_;  // the contributor's, with what the operator noted in it
    RpxStatus status_ = 0;
    // A volume counts as rejected until something proves it good, so an error on the way needs no
    // care of its own. left_ is set only with a changer.
    bool rejected_ = true, left_ = false;
};

bool RpxEntry_HasWaiting(const RpxFolders& folders) {
    std::string found;
    return File_FindFirst(folders.Incoming(), "*." + Rpx_DataExtension(), found) == FindResult::Found;
}

// The end of the stack is checked first, and trouble there is raised before the disk is moved. An
// error that ends the volume gives the code for the reject; otherwise the worst flag of the
// submissions does.
void Release(RpxStack& stack, const VolumeEntry& entry, const RpxError& error) {
    Rpx_Check({stack.CheckEnd()});
    const int code = error.Severity() >= RpxEndsVolume ? stack.Reject(error.code)
                     : entry.IsRejected()              ? stack.Reject(RpxStatus_WorstCode(entry.status()))
                                                       : stack.Accept();
    // Only the loader has a bin that fills.
    if (stack.kind() == RpxStackKind::Loader)
        Rpx_Check({code});
    else
        stack.ClearRejects();
}

// Answers the error that ended the stage and has been told.
RpxError EnterVolumes(RpxRun& run, RpxStack& stack, const RpxCustomerMap& customers,
                      const std::string& rows_path) {
    // first is true for the first request, and again after a request that found no disk.
    for (bool first = true;;) {
        // Asked before each volume, so the operator isn't sent for another disk when nothing is
        // left to enter.
        if (!RpxEntry_HasWaiting(run.folders)) {
            run.op.Tell(Rpx_Text(RpxName::NothingWaits), MessageNotice);
            return {};
        }
        const RpxNextVolume next = RpxEntry_NextVolume(run.op, stack, std::exchange(first, false));
        if (next.code == RPX_STACK_EMPTY) return {};
        if (next.code == RPX_NONE) {
            VolumeEntry entry(run, stack, customers, rows_path);
            const RpxError error = entry.Run(next.by_hand);
            // Comes before the severity is looked at, so the disk is put away also when its error
            // ends the run.
            Release(stack, entry, error);
            if (error.Severity() == RpxEndsRun) return error;
            continue;
        }
        // When there was no disk there is nothing to reject. With a drive fed by hand the request
        // is simply made again, without a message from here.
        first = next.code == RPX_STACK_NO_DISK;
        if (first && stack.kind() == RpxStackKind::ByHand) continue;
        if (!first) stack.Reject(next.code);
        const RpxError error{next.code, stack.VolumeName()};
        const bool fatal = error.Severity() == RpxEndsRun;
        run.log.WriteError(error);
        const int answer = run.op.Ask(error.Text(), MessageOkCancel | (fatal ? MessageStop : MessageWarning));
        // Cancelling for want of a disk is a normal end once a volume has been processed; before
        // that the error goes back to the caller. A fatal error ends the loop whatever the answer.
        if (fatal || answer == AnswerCancel) return first && stack.VolumeCount() > 0 ? RpxError() : error;
    }
}

// A daily run refuses this stage outright, but for our own marker the operator decides, and with
// OK the existing one is taken over. O_EXCL lets only one of two runs that start together create
// it.
void TakeLock(RpxRun& run) {
    const std::string marker = run.folders.InMarker();
    if (File_Exists(run.folders.DailyMarker())) Rpx_Refuse(run.op, Rpx_Text(RpxName::DailyRuns));
    if (File_Exists(marker)) {
        if (run.op.Ask(Rpx_Text(RpxName::InRuns), MessageOkCancel | MessageWarning) != AnswerOk)
            throw RpxError{RpxRefused, Rpx_Text(RpxName::Cancelled)};
    } else if (!RpxDescriptor(open(marker.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666))) {
        Rpx_Refuse(run.op, Rpx_Text(RpxName::CantCreate, Rpx_FileName(marker)));
    }
}

}  // namespace

RpxError RpxEntry_Run(RpxRun& run) {
    TakeLock(run);
    // Takes charge of the marker only after TakeLock has returned, so a start that was refused
    // doesn't touch the marker of another run.
    RpxScratchFiles lock;
    lock.Add(run.folders.InMarker());
    const std::string map = run.folders.CustomerMap();
    // A map that is missing or empty stops the stage before any volume is asked for.
    if (Rpx_FileSize(map) < 1) Rpx_Refuse(run.op, Rpx_Text(RpxName::NoMap, map));

    // Holds an error that EnterVolumes has already dealt with, so it is answered below without
    // being logged and told again.
    RpxError told;
    const RpxError error = Rpx_Try(RPX_UNKNOWN, run.switches.source, [&] {
        RpxStack stack(run, false);
        const std::string rows_path = QaDb_PrepareFile(run);
        const RpxCustomerMap customers(map);
        // Caught on its own so that the rejects are shown even after a failure. Rpx_Check then
        // raises it again for the outer Rpx_Try, which passes it on to the log and the operator.
        const RpxError failed = Rpx_Try(RPX_UNKNOWN, run.switches.source,
                                        [&] { told = EnterVolumes(run, stack, customers, rows_path); });
        stack.ShowRejects();
        Rpx_Check(failed);
    });
    if (!error) return told;
    run.log.WriteError(error);
    RpxEntry_TellError(run.op, error);
    // An empty stack is told like the others, but counts as a normal end for the caller.
    return error.code == RPX_STACK_EMPTY ? RpxError() : error;
}
