#pragma once
// The tool log of a stage, with its summary line, and the run log of RPXALL. Neither ever raises.

#include <array>
#include <ctime>
#include <string>

#include "rpx/base/tool_error.h"

// Lines with the time of day, for whoever calls RPXALL. Without a path nothing is written.
class RpxRunLog {
  public:
    RpxRunLog() = default;
    ~RpxRunLog() { Print("ENDING LOG"); }
    RpxRunLog(const RpxRunLog&) = delete;
    RpxRunLog& operator=(const RpxRunLog&) = delete;

    void Open(const std::string& path);
    void Print(const std::string& text) const;

  private:
    std::string path_;
};

enum RpxLogKind {
    RpxLogStart,
    RpxLogEnd,
    RpxLogStackBegun,
    RpxLogStackDone,
    RpxLogVolumeBegun,
    RpxLogVolumeDone,
    RpxLogFileBegun,
    RpxLogFileDone,
    RpxLogEntryBegun,
    RpxLogEntryDone,
    RpxLogError,
    RpxLogStopped,
    RpxLogAssert,
    RpxLogCopyFailed,
    RpxLogSystemError,
};

// What the summary line adds up.
struct RpxLogCounts {
    std::size_t troubles = 0, files = 0, volumes = 0, stacks = 0;
};

std::string RpxLog_Path(const std::string& folder, const std::string& title);

class RpxLog {
  public:
    // Without a folder, entries reach only the run log.
    void Open(const std::string& folder, const std::string& title);

    // Each answers LOG_WRITE, or what the system said, when the line can't be written.
    RpxError Write(RpxLogKind kind, long long value = 0);  // kinds without texts of the caller's
    RpxError WriteStackDone(std::size_t volumes, std::size_t submissions, int first, int last);
    RpxError WriteError(const RpxError& error, long long value = 0);
    RpxError WriteLoadSummary(const std::string& folder);
    RpxError WriteInSummary(const std::string& folder, bool stopped);
    RpxError WriteMungeSummary();

    void AddCounts(const RpxLogCounts& more);

    RpxRunLog run_log;

  private:
    RpxError WriteEntry(RpxLogKind kind, long long value, const std::string& body);
    template <class... Counts>
    RpxError WriteSummary(const std::string& folder, int format, const Counts&... counts);

    std::string folder_, title_;
    std::time_t start_ = std::time(nullptr);
    RpxLogCounts counts_;
};
