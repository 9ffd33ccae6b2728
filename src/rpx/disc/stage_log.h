#pragma once
// What MUNGE and INDEX share: the log of what went wrong with single trees, and how a run begins and ends.

#include <chrono>
#include <string>

#include "rpx/base/append_file.h"
#include "rpx/base/tool_error.h"
#include "rpx/base/tool_texts.h"

class RpxStageLog {
  public:
    RpxStageLog() = default;                        // only counts
    explicit RpxStageLog(const std::string& path);  // raises LOG_WRITE

    // Neither raises: a log that can't be written is switched off.
    void Add(RpxNumber number, RpxError error, bool is_warning);
    void AddLine(const std::string& line);

    std::size_t Count() const { return count_; }
    // With a tool text that takes hours, tenths, the count and the log's path.
    void TellTime(RpxOperator& op, int text, std::size_t count) const;
    // Shows the log if anything was added to it. An empty one is deleted.
    void Finish(RpxOperator& op);

  private:
    std::string path_;
    RpxAppendFile file_;
    std::size_t count_ = 0;
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

// The CD's work folder from the settings, else that of a family file which the operator chooses.
std::optional<std::string> RpxCd_ChooseFolder(RpxOperator& op, int title);
// The stage answers an error that it has told; one that it raises is told here.
RpxError RpxCd_Telling(RpxOperator& op, const std::function<RpxError()>& stage);
