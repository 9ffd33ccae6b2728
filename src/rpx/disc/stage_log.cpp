/*
 * Keeps the log of a stage's troubles with single trees, and holds what frames a run: the choice
 * of the folder and the telling of the error that ended it. A log with a path creates its file at
 * once, gathers entries while the stage works, and is shown or deleted at the end.
 */
#include "rpx/disc/stage_log.h"

#include "platform/base/files/files.h"
#include "rpx/base/work_folders.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr std::int64_t LongestShown = 16384;

}  // namespace

RpxStageLog::RpxStageLog(const std::string& path) : path_(path), file_(path, RPX_LOG_WRITE) {
    file_.Create();
}

void RpxStageLog::Add(RpxNumber number, RpxError error, bool is_warning) {
    ++count_;
    if (error.context.empty()) error.context = Rpx_NumberText(number);
    const int kind = is_warning                      ? RpxName::Warning
                     : error.Severity() < RpxEndsRun ? RpxName::Error
                                                     : RpxName::Fatal;
    AddLine(Rpx_Text(RpxName::Entry, Rpx_NumberText(number), Rpx_DateText(), Rpx_TimeText(), Rpx_Text(kind),
                     error.Text()));
}

void RpxStageLog::AddLine(const std::string& line) {
    // After a failed write the file object is replaced by an empty one, while the count in Add
    // goes on.
    if (Rpx_Try(RPX_LOG_WRITE, path_, [&] { file_.Append(line + Label(Name::LineEnd)); })) file_ = {};
}

void RpxStageLog::TellTime(RpxOperator& op, int text, std::size_t count) const {
    // Seconds are rounded up, then minutes to the nearest: 89 seconds make 1 minute, 90 make 2.
    const long long seconds =
                        std::chrono::ceil<std::chrono::seconds>(std::chrono::steady_clock::now() - start_)
                            .count(),
                    minutes = (seconds + 30) / 60;
    // Tenths of an hour are rounded too, so 90 minutes read as 1 and 5. From 57 minutes on the
    // rounding would give 10 tenths, which the limit holds at 9.
    op.Tell(Rpx_Text(text, minutes / 60, std::min(9LL, (minutes % 60 * 10 + 30) / 60), count, path_),
            MessageNotice);
}

void RpxStageLog::Finish(RpxOperator& op) {
    // A log over the limit isn't opened at all; the operator gets its path instead, as when
    // showing it fails.
    if (count_ > 0 && (file_.Length() > LongestShown || !op.ShowFile(path_)))
        op.Tell(Rpx_Text(RpxName::ReadLog, path_), MessageWarning);
    file_.DeleteIfEmpty();
}

std::optional<std::string> RpxCd_ChooseFolder(RpxOperator& op, int title) {
    if (!RpxDir_Setting(RpxCdFolder).empty()) return RpxDir_Checked(op, RpxCdFolder);
    const std::optional<std::string> file = op.ChooseFile(title, RpxName::FamilyFilesFilter);
    return file ? std::optional(File_Split(*file).folder) : std::nullopt;
}

RpxError RpxCd_Telling(RpxOperator& op, const std::function<RpxError()>& stage) {
    RpxError told;
    const RpxError error = Rpx_Try(RPX_UNKNOWN, "", [&] { told = stage(); });
    if (error && error.code != RpxRefused && error.code != RPX_KILLED) op.Tell(error.Text(), MessageStop);
    return error ? error : told;
}
