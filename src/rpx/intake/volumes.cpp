/*
 * Leads a run through its volumes, whatever feeder supplies them, and keeps count of the rejected
 * ones. One volume is current at a time and must be released before the next is fetched. The last
 * code is remembered, so the end check reports an earlier failure before it asks the feeder.
 */
#include "rpx/intake/volumes.h"

#include <algorithm>

#include "rpx/base/work_files.h"
#include "texts/labels.h"

namespace {

constexpr long UsualRejectLimit = 10, MostRejects = 15;

}  // namespace

RpxStack::RpxStack(RpxRun& run, bool prompts) : op_(run.op) {
    const long limit = Rpx_Setting(Name::RejectLimitKey, UsualRejectLimit);
    // A setting below 1 means 15, not no limit; 12 stays 12, and 40 is cut to 15.
    reject_limit_ = static_cast<std::size_t>(limit < 1 ? MostRejects : std::min(limit, MostRejects));
    const std::string& source = run.switches.source;
    if (run.switches.folders) {
        kind_ = RpxStackKind::Folders;
        feeder_ = RpxFeeder_Folders(source, run.folders_taken);
    } else if (!source.empty()) {
        kind_ = RpxStackKind::ByHand;
        feeder_ = RpxFeeder_ByHand(op_, source, prompts);
    } else {
        kind_ = RpxStackKind::Loader;
        feeder_ = RpxFeeder_Loader(op_);
    }
}

int RpxStack::NextVolume(char letter) {
    last_code_ = current_ ? RPX_STACK_SEQUENCE : feeder_->InsertNext(letter);
    if (last_code_ == RPX_NONE) {
        current_ = true;
        ++volumes_;
    }
    return last_code_;
}

int RpxStack::Release(bool accepted) {
    if (!current_) return RPX_STACK_SEQUENCE;
    last_code_ = feeder_->Release(accepted);
    // A volume that couldn't be released stays current, so the release can be tried again.
    current_ = last_code_ != RPX_NONE;
    return last_code_;
}

int RpxStack::Accept() { return Release(true); }

int RpxStack::Reject(int code) {
    // The name is fetched while the volume is still current, since the feeder may not know it
    // after the release.
    const std::string name = current_ ? VolumeName() : "";
    if (const int failed = Release(false)) return failed;
    rejects_.push_back({Rpx_OneLine(name), code});
    // With a limit of 10 the tenth reject gives this code, although that volume is already
    // released and listed.
    if (rejects_.size() >= reject_limit_) last_code_ = RPX_STACK_MANY_REJECTS;
    return last_code_;
}

int RpxStack::CheckEnd() { return last_code_ ? last_code_ : feeder_->CheckEnd(); }

std::vector<std::string> RpxStack::ListFiles() const { return Rpx_ListFiles(Root()); }

int RpxStack::SetLabel(const std::string& label) {
    if (!current_) return RPX_DRIVE_EMPTY;
    return label.size() > RpxLabelLength ? RPX_DISK_CANT_VOLUME : feeder_->SetLabel(label);
}

int RpxStack::SetId(const RpxVolumeId& id) {
    const std::optional<std::string> label = RpxVolId_Build(id);
    return label ? SetLabel(*label) : RPX_VOLUME_CANT_CREAT;
}

void RpxStack::ShowRejects() const {
    if (!rejects_.empty()) op_.ShowRejects(rejects_, !IsChanger());
}
