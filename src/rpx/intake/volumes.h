#pragma once
// The stack of volumes that LOAD and IN work through, one at a time, wherever they come from. A volume is
// current from NextVolume until it is accepted or rejected. Steps answer a tool code.

#include <memory>
#include <vector>

#include "rpx/base/run.h"
#include "rpx/intake/feeder.h"
#include "rpx/submission/volume_id.h"

enum class RpxStackKind { Folders, ByHand, Loader };

class RpxStack {
  public:
    // By the run's switches. `prompts`: the stack itself asks for disks that are fed by hand. Raises.
    RpxStack(RpxRun& run, bool prompts);

    RpxStackKind kind() const { return kind_; }
    bool IsChanger() const { return kind_ != RpxStackKind::Folders; }
    std::size_t VolumeCount() const { return volumes_; }

    // Of folders, those are taken whose extension begins with the letter.
    int NextVolume(char letter);
    int Accept();
    int Reject(int code);  // STACK_MANY_REJECTS when that was one too many
    int CheckEnd();        // not 0: the stack can't go on
    void Signal() { feeder_->Beep(); }

    // ---- the current volume ----
    std::string Root() const { return current_ ? feeder_->Root() : ""; }  // changes with a folder's label
    std::vector<std::string> ListFiles() const;
    std::string VolumeName() const { return feeder_->Name(); }
    std::optional<std::string> GetLabel() const { return current_ ? feeder_->GetLabel() : std::nullopt; }
    int SetLabel(const std::string& label);
    int SetId(const RpxVolumeId& id);
    int CheckWritable() const { return current_ ? feeder_->CheckWritable() : RPX_DRIVE_EMPTY; }

    void ShowRejects() const;
    void ClearRejects() { rejects_.clear(); }

  private:
    int Release(bool accepted);

    RpxOperator& op_;
    RpxStackKind kind_;
    std::unique_ptr<RpxFeeder> feeder_;
    bool current_ = false;
    int last_code_ = 0;
    std::size_t volumes_ = 0, reject_limit_;
    std::vector<RpxReject> rejects_;
};
