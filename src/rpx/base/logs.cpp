/*
 * Writes the log lines of a stage, opening the file anew for each. Entries meet in WriteEntry,
 * which sends the same line to the run log and to the tool log; AppendLine turns whatever is
 * raised on the way into a returned RpxError. RpxLog::Open sets the folder, title and start time
 * that later lines use, so it comes before the entries. AddCounts collects the totals that the
 * summaries print at the end.
 */
#include "rpx/base/logs.h"

#include <chrono>
#include <cstring>

#include "platform/base/dates/date.h"
#include "rpx/base/append_file.h"
#include "rpx/base/tool_texts.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// By RpxLogKind: the tool texts of its name and of what follows the head.
constexpr struct {
    // A kind is used as the index, so a new one needs its row at the same place as in RpxLogKind.
    // The error kind has body 0 because WriteError brings a finished text.
    int name, body;
} kKinds[] = {{RpxName::StartKind, RpxName::StartedOn},
              {RpxName::EndKind, RpxName::EndedOn},
              {RpxName::StackKind, RpxName::StackBegun},
              {RpxName::StackDoneKind, RpxName::StackFinished},
              {RpxName::VolumeKind, RpxName::VolumeBegun},
              {RpxName::VolumeDoneKind, RpxName::VolumeFinished},
              {RpxName::FileKind, RpxName::FileBegun},
              {RpxName::FileDoneKind, RpxName::FileFinished},
              {RpxName::EntryKind, RpxName::EntryBegun},
              {RpxName::EntryDoneKind, RpxName::EntryFinished},
              {RpxName::ErrorKind, 0},
              {RpxName::StoppedKind, RpxName::StoppedOn},
              {RpxName::AssertKind, RpxName::AssertAt},
              {RpxName::CopyKind, RpxName::TreeNotCopied},
              {RpxName::SystemKind, RpxName::SystemErrorAt}};

RpxError AppendLine(const std::string& path, const std::string& line) {
    // The line end goes into the same Append as the line, so a failed write can't leave a line
    // without its end.
    return Rpx_Try(RPX_LOG_WRITE, path,
                   [&] { RpxAppendFile(path, RPX_LOG_WRITE).Append(line + Label(Name::LineEnd)); });
}

// "Jan 05 14:03:07. 42 - ", in English whatever the desktop speaks.
std::string Stamp() {
    using namespace std::chrono;
    const auto now = system_clock::now();
    const std::tm time = Rpx_LocalTime(system_clock::to_time_t(now));
    char text[40];
    // tm_mon counts from 0, while the month's name is asked for by 1 to 12. The milliseconds are
    // what is left after whole seconds, padded with blanks to three places.
    std::snprintf(text, sizeof text, "%s %02d %02d:%02d:%02d.%3d - ",
                  ToUtf8(DateMonthString(time.tm_mon + 1, false)).c_str(), time.tm_mday, time.tm_hour,
                  time.tm_min, time.tm_sec,
                  static_cast<int>(duration_cast<milliseconds>(now.time_since_epoch()).count() % 1000));
    return text;
}

}  // namespace

std::string RpxLog_Path(const std::string& folder, const std::string& title) {
    return folder + title + "." + Label(Name::LogExtension);
}

void RpxRunLog::Open(const std::string& path) {
    path_ = path;
    // The path must be set by now, because Print does nothing without one. The line is appended,
    // so earlier runs stay in the file.
    Print("STARTING LOG");
}

void RpxRunLog::Print(const std::string& text) const {
    // Rpx_OneLine keeps an entry to a single line. The answer of AppendLine is dropped, so a run
    // log that can't be written doesn't disturb the stage.
    if (!path_.empty()) AppendLine(path_, Stamp() + Rpx_OneLine(text));
}

void RpxLog::Open(const std::string& folder, const std::string& title) {
    folder_ = folder;
    title_ = title;
    // Starts the clock anew: this time appears in the head of each entry and as the start in the
    // summary.
    start_ = std::time(nullptr);
}

RpxError RpxLog::WriteEntry(RpxLogKind kind, long long value, const std::string& body) {
    // The date comes from start_, so entries written after midnight still carry the day on which
    // the stage began. A negative value is written as 0.
    const std::string line =
        Rpx_Text(RpxName::Head, Rpx_Text(kKinds[kind].name), title_, Rpx_DateText(Rpx_LocalTime(start_)),
                 Rpx_TimeText(), std::max(value, 0LL)) +
        body;
    run_log.Print(line);
    // Only the tool log's failure is answered; without a folder the answer is no error.
    return folder_.empty() ? RpxError() : AppendLine(RpxLog_Path(folder_, title_), line);
}

RpxError RpxLog::Write(RpxLogKind kind, long long value) {
    const int body = kKinds[kind].body;
    // The text for a stop takes the date alone, the others the title and the date, so the
    // arguments must match the tool text of the kind.
    return WriteEntry(
        kind, value,
        kind == RpxLogStopped ? Rpx_Text(body, Rpx_DateText()) : Rpx_Text(body, title_, Rpx_DateText()));
}

RpxError RpxLog::WriteStackDone(std::size_t volumes, std::size_t submissions, int first, int last) {
    // The number of volumes goes into the head as the entry's value, the other figures into the
    // body.
    return WriteEntry(RpxLogStackDone, static_cast<long long>(volumes),
                      Rpx_Text(kKinds[RpxLogStackDone].body, submissions, first, std::to_string(last)));
}

RpxError RpxLog::WriteError(const RpxError& error, long long value) {
    // An error about writing a log isn't logged, as that would lead straight back to a log.
    if (error.code == RPX_LOG_WRITE) return {};
    const auto write_place = [&](RpxLogKind kind, const std::string& detail) {
        // Keeps the file name without its folders. Without a slash rfind gives npos, and npos + 1
        // wraps round to 0, so the whole name stays.
        const std::string_view source = error.where.file_name();
        WriteEntry(
            kind, 0,
            Rpx_Text(kKinds[kind].body, source.substr(source.rfind('/') + 1), error.where.line(), detail));
    };
    // A system error, or an unknown error that knows its source line, gets a line of its own ahead
    // of the error's entry. A line number of 0 means that no place is known. The answer for this
    // extra line is dropped, and the caller gets that of the entry itself.
    if (error.system_error)
        write_place(RpxLogSystemError,
                    Rpx_Text(RpxName::SystemDetail, std::string(std::strerror(error.system_error)),
                             error.system_error));
    else if (error.code == RPX_UNKNOWN && error.where.line())
        write_place(RpxLogAssert, std::string(Rpx_ErrorName(error.code)));
    return WriteEntry(RpxLogError, value, error.Text());
}

void RpxLog::AddCounts(const RpxLogCounts& more) {
    counts_.troubles += more.troubles;
    counts_.files += more.files;
    counts_.volumes += more.volumes;
    counts_.stacks += more.stacks;
}

// The start and the end, each as date and time, come first in the text, then the counts in the
// order given, which must be the order that `format` expects.
template <class... Counts>
RpxError RpxLog::WriteSummary(const std::string& folder, int format, const Counts&... counts) {
    // This tests the log's own folder, not the argument: a log that was opened without one writes
    // no summary either.
    if (folder_.empty()) return {};
    const std::tm start = Rpx_LocalTime(start_);
    return AppendLine(folder + title_ + "." + Rpx_Text(RpxName::SummaryExtension),
                      Rpx_Text(format, Rpx_DateText(start), Rpx_TimeText(start), Rpx_DateText(),
                               Rpx_TimeText(), counts...));
}

RpxError RpxLog::WriteLoadSummary(const std::string& folder) {
    return WriteSummary(folder, RpxName::LoadSummary, counts_.stacks, counts_.volumes, counts_.files,
                        counts_.troubles);
}

RpxError RpxLog::WriteInSummary(const std::string& folder, bool stopped) {
    // Here the last place takes a word for stopped or complete, not a number.
    return WriteSummary(folder, RpxName::InSummary, counts_.files, counts_.troubles,
                        Rpx_Text(stopped ? RpxName::Stopped : RpxName::Complete));
}

RpxError RpxLog::WriteMungeSummary() {
    return WriteSummary(folder_, RpxName::MungeSummary, counts_.stacks, counts_.volumes, counts_.files,
                        counts_.troubles);
}
