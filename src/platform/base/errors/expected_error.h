#pragma once

// No message box for one error that the caller expects and handles. Of all others the user reads, and may
// retry.
class ErrorExpected {
  public:
    explicit ErrorExpected(int code);
    ~ErrorExpected();
    ErrorExpected(const ErrorExpected&) = delete;
    ErrorExpected& operator=(const ErrorExpected&) = delete;

  private:
    const int before_;
};
