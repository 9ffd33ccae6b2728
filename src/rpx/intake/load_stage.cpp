/*
 * Works through one stack after another: it opens the stack, asks for the mailing, and lets
 * StackRun take volumes until the stack gives no more or an error ends the run. The result of the
 * current volume stands in error_ and the state of the stack in end_; both steer the loop and the
 * closing message. A marker is begun before a volume is loaded and deleted after it was accepted
 * or rejected.
 */
#include "rpx/intake/load_stage.h"

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/intake/load_marker.h"
#include "rpx/intake/load_state.h"
#include "texts/batch.h"

namespace {

class StackRun {
  public:
    StackRun(RpxRun& run, RpxStack& stack, std::int32_t mailing)
        : run_(run), stack_(stack), state_{run, stack, mailing} {}

    RpxError Run() {
        run_.log.Write(RpxLogStackBegun);
        run_.op.ShowStatus(RpxLoadStarted, {Rpx_Text(RpxName::Started, Rpx_TimeText())});
        // TakeVolume sets error_ itself; what it throws besides, for instance from CheckStop, is
        // merged in without hiding a worse error.
        while (error_.Severity() < RpxEndsRun && end_ == RPX_NONE)
            error_.KeepWorse(Rpx_Try(RPX_UNKNOWN, "", [&] { TakeVolume(); }));
        if (error_.code == RPX_KILLED)
            run_.log.Write(RpxLogStopped, static_cast<long long>(stack_.VolumeCount()));

        const bool took_any = state_.last != RpxNoNumber && state_.last >= state_.first;
        const std::size_t count = took_any ? static_cast<std::size_t>(state_.last - state_.first + 1) : 0;
        // Without numbers first is still RpxNoNumber; max keeps a negative value out of the log,
        // and the count is 0.
        const RpxNumber first = std::max(state_.first, 0);
        error_.KeepWorse(
            run_.log.WriteStackDone(stack_.VolumeCount(), count, first, took_any ? state_.last : first));
        run_.log.AddCounts({rejects_, count, stack_.VolumeCount(), 1});
        Signal();
        TellEnd();
        stack_.ShowRejects();
        if (took_any)
            run_.op.Tell(
                Rpx_Text(RpxName::TakenIn, Rpx_NumberText(state_.first), Rpx_NumberText(state_.last)),
                MessageNotice);
        return error_;
    }

  private:
    void TakeVolume() {
        if ((end_ = stack_.NextVolume(RpxSubmittedLetter))) return;
        RpxMarker_Begin(run_);
        error_ = RpxLoad_Volume(state_);
        if ((end_ = stack_.CheckEnd())) return;  // the marker stays, for the next start to ask about
        // A volume with a lesser error has got its id in Volume::Finish and is accepted. One
        // processed already is rejected whatever its severity.
        const bool rejected = error_.Severity() >= RpxRejectsVolume || error_.code == RPX_PROCESSED_ALREADY;
        end_ = rejected ? stack_.Reject(error_.code) : stack_.Accept();
        rejects_ += rejected;
        Rpx_DeleteFile(run_.folders.LoadMarker());
        // Asked after the marker is gone, so a stop at this point leaves no volume half taken in.
        if (error_.Severity() < RpxEndsRun) run_.op.CheckStop();
    }

    void Signal() {
        constexpr int signals = 3, pause = 250;
        for (int i = 0; i < signals && stack_.IsChanger(); ++i) {
            run_.op.Pause(pause);
            stack_.Signal();
            run_.op.Pause(pause);
        }
    }

    void TellEnd() {
        std::string why;
        // StopSet has told the operator what lies behind RPX_MFBC_STOPPED, so it isn't told or
        // logged twice.
        if (error_.Severity() == RpxEndsRun && error_.code != RPX_KILLED && error_.code != RPX_MFBC_STOPPED) {
            why = error_.Text();
            run_.log.WriteError(error_, state_.last);
        } else if (end_ != RPX_NONE && (end_ != RPX_STACK_EMPTY || stack_.VolumeCount() == 0)) {
            why = RpxError{end_}.Text();
        }
        if (why.empty()) return;
        run_.op.Tell(error_.code == RPX_DRIVE_EMPTY
                         ? Rpx_Text(RpxName::EndedWith, why, stack_.VolumeCount())
                         : Rpx_Text(RpxName::StoppedBefore, why, stack_.VolumeCount() + 1),
                     MessageStop);
    }

    RpxRun& run_;
    RpxStack& stack_;
    RpxLoadState state_;
    RpxError error_;      // of the last volume
    int end_ = RPX_NONE;  // why the stack gives no more
    std::size_t rejects_ = 0;
};

}  // namespace

RpxError RpxLoad_Run(RpxRun& run) {
    for (;;) {
        // Building the stack may throw, and the stack must outlive the Rpx_Try: hence the
        // optional, filled within it.
        std::optional<RpxStack> stack;
        if (const RpxError error =
                Rpx_Try(RPX_UNKNOWN, run.switches.source, [&] { stack.emplace(run, true); })) {
            if (error.code != RPX_STACK_INTERNAL)
                run.op.Tell(error.Text(), MessageStop);  // the loader has said so
            return error;
        }
        const RpxStackKind kind = stack->kind();
        const std::optional<std::int32_t> mailing =
            run.op.AskMailing(kind == RpxStackKind::Folders  ? RpxName::LoadFolders
                              : kind == RpxStackKind::ByHand ? RpxName::LoadByHand
                                                             : 0);
        if (!mailing) return {};
        const RpxStatusScope status(run.op, RpxStatusWindow::Load);
        // Lesser errors belong to single volumes, and the loop goes on with a fresh stack.
        if (const RpxError error = StackRun(run, *stack, *mailing).Run(); error.Severity() == RpxEndsRun)
            return error;
    }
}
