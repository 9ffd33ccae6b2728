#pragma once
// The person who runs a stage: all questions, progress and the wish to stop. As it stands here nobody is
// there, as in RPXALL. rpx/windows answers with dialogs, tests with what they were told to say.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/message.h"

struct RpxCdOptions;
struct RpxEntry;

inline constexpr int RpxRetryCancel = 5;  // beside MessageStyle

// The window that shows a stage's progress. Its fields are known by the ids of its template.
enum class RpxStatusWindow { Load, Munge, Index };

enum class RpxDiskAnswer { Inserted, MarkedBad, Exit };
enum class RpxDailyAnswer { Append, Overwrite, Exit };

struct RpxReject {
    std::string name;  // of the volume
    int code = 0;
};

class RpxOperator {
  public:
    virtual ~RpxOperator() = default;

    virtual bool IsPresent() const { return false; }
    // A MessageAnswer. An empty title is the program's name.
    virtual int Ask(const std::string& /*text*/, int /*style*/, const std::string& /*title*/ = {}) {
        return AnswerCancel;
    }
    void Tell(const std::string& text, int picture) { Ask(text, MessageOk | picture); }
    virtual bool ShowFile(const std::string& /*path*/) { return false; }
    virtual void Beep() {}
    virtual void Pause(int milliseconds);
    virtual bool WantsStop() { return false; }  // lets the windows work, too
    void CheckStop();                           // raises KILLED
    virtual bool MainProgramRuns() { return false; }

    // ---- progress ----
    virtual void OpenStatus(RpxStatusWindow /*which*/) {}
    // The texts go into the field's format, where it has one. None empty the field.
    virtual void ShowStatus(int /*field*/, const std::vector<std::string>& /*texts*/) {}
    virtual void DisableStatus(int /*field*/) {}
    virtual void ShowVolumeLine(const std::string& /*line*/, bool /*is_new*/) {}
    virtual void AwaitStatusRead() {}
    virtual void CloseStatus() {}

    // ---- LOAD and IN; none, false and Exit give up ----
    // `instructions`: a tool text, 0 for those of the disk loader. Mailing 0 is unsolicited.
    virtual std::optional<std::int32_t> AskMailing(int /*instructions*/) { return {}; }
    virtual void ShowRejects(const std::vector<RpxReject>& /*rejects*/, bool /*by_name*/) {}
    virtual RpxDiskAnswer AskForDisk() { return RpxDiskAnswer::Exit; }
    virtual RpxDailyAnswer AskDailyFile(const std::string& /*name*/, bool /*may_overwrite*/) {
        return RpxDailyAnswer::Append;
    }
    virtual bool EditSubmission(RpxEntry& /*entry*/) { return false; }

    // ---- MUNGE and INDEX; titles and filters are tool texts ----
    virtual std::optional<int> AskCdNumber(int /*title*/) { return {}; }
    virtual bool AskOptions(RpxCdOptions& /*options*/) { return false; }
    virtual std::optional<std::string> ChooseFile(int /*title*/, int /*filter*/) { return {}; }
};

// The status window, for as long as it lives.
class RpxStatusScope {
  public:
    RpxStatusScope(RpxOperator& op, RpxStatusWindow which) : op_(op) { op.OpenStatus(which); }
    ~RpxStatusScope() { op_.CloseStatus(); }
    RpxStatusScope(const RpxStatusScope&) = delete;
    RpxStatusScope& operator=(const RpxStatusScope&) = delete;

  private:
    RpxOperator& op_;
};

// Tells why the stage doesn't start, and raises RpxRefused.
[[noreturn]] void Rpx_Refuse(RpxOperator& op, const std::string& reason);
