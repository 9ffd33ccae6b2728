#pragma once
// Errors of the batch processor. They are thrown, and kept as values where a stage weighs one against
// another. The program's own errors (ProgramError) have other numbers: Rpx_Try turns them into these.

#include <functional>
#include <source_location>
#include <string>
#include <string_view>

#include "rpx/base/tool_codes.h"

// How far an error reaches. It has nothing to do with the size of its number.
enum RpxSeverity { RpxHarmless, RpxEndsItem, RpxEndsVolume, RpxRejectsVolume, RpxEndsRun };

// A stage that may not start. No tool code: its context is the whole reason.
inline constexpr int RpxRefused = 602;

int Rpx_ErrorSeverity(int code);
std::string_view Rpx_ErrorName(int code);  // "SEQ_SYNC"

struct RpxError {
    int code = RPX_NONE;
    std::string context = {};  // the path or number concerned
    int system_error = 0;      // errno, when the system refused something
    std::source_location where = {};

    explicit operator bool() const { return code != RPX_NONE; }
    int Severity() const { return Rpx_ErrorSeverity(code); }
    std::string Text() const;  // the message, with the context in it
    void KeepWorse(const RpxError& other) {
        if (other.Severity() > Severity()) *this = other;
    }
};

[[noreturn]] void Rpx_RaiseError(int code, std::string context = {},
                                 std::source_location where = std::source_location::current());
// Right after a call of the system has failed: raises what errno stands for, else the fallback.
[[noreturn]] void Rpx_RaiseSystemError(int fallback, std::string context,
                                       std::source_location where = std::source_location::current());
int Rpx_OsErrorCode(int fallback);
// Throws the error on when it is at least so severe.
void Rpx_Check(const RpxError& error, int severity = RpxEndsItem);

// The tool code for an error of the program.
int Rpx_MapErrorCode(int program_error, int fallback);
// Does the work without message boxes and answers what it raised. The context is for errors that bring none.
RpxError Rpx_Try(int fallback, const std::string& context, const std::function<void()>& work);
// The same, but the error is thrown on.
void Rpx_Guard(int fallback, const std::string& context, const std::function<void()>& work);
