#pragma once
// Errors: one exception type that carries a code. Codes, levels and texts stand in one table,
// resources/texts/errors.tsv.

#include <exception>
#include <functional>
#include <string>

#include "platform/base/errors/error_codes.h"

// Thrown by Error and ErrorLongJmp. Catch it by const reference, only where something is really handled.
class ProgramError : public std::exception {
  public:
    explicit ProgramError(int code) : code_(code), what_("error " + std::to_string(code)) {}
    int code() const { return code_; }
    const char* what() const noexcept override { return what_.c_str(); }

  private:
    int code_;
    std::string what_;
};

// Shows the text of the code (unless it is silent or a quiet scope is open) and throws.
[[noreturn]] void Error(int code);
// With retry 1 the user may choose Retry: then the call RETURNS and the caller repeats the failed step.
// Cancel, retry 0, or a run without a user throws.
void Error(int code, int retry);
// Passes a caught error on to the next handler: no message.
[[noreturn]] void ErrorLongJmp(int code);

// 1-2 dropped by a view, 3-4 ends a command, 5 closes the family file, 6 and more end the program.
int ErrorLevel(int code);
// What the user reads about the code.
std::u16string ErrorText(int code);

int Error_Initialize();  // non-zero when ready
// What the program ends with after an error, 0 for none: the system keeps 8 bits of it, so the log gets it in
// full.
int Error_ExitCode(int code);

// No message boxes while it lives, for callers that report by themselves.
class ErrorQuiet {
  public:
    ErrorQuiet();
    ~ErrorQuiet();
    ErrorQuiet(const ErrorQuiet&) = delete;
    ErrorQuiet& operator=(const ErrorQuiet&) = delete;
};

// Does what may well fail, without message boxes. False when it raised an error. Errors of level 6 and more
// go on.
bool Error_Try(const std::function<void()>& work);

// How an error is shown: set by platform/ui. Returns true for Retry. Without one nothing is shown and
// nothing is retried.
using ErrorBox = std::function<bool(const std::u16string& text, bool can_retry)>;
void Error_SetBox(ErrorBox box);

// The last failed file operation: 2 file not found, 3 path not found, 4 too many open, 5 denied or read-only,
// 8 disk full, 32 held by another opener, 80 exists, 31 anything else; 0 none.
int DBErrorDosCode();
void DBErrorDosClear();
void DBErrorDosSet(int errno_value);  // for the file layer: translates errno and keeps it
// Shows the last file error; returns when the user retries, else raises the code that stands for it.
void DBErrorDos(int retry);
