#pragma once
// A file that only grows: a log, a report, a list, a row of records. It never keeps half of what was
// appended.

#include <cstdint>
#include <string>
#include <string_view>

#include "rpx/base/operator.h"

class RpxAppendFile {
  public:
    RpxAppendFile() = default;  // a report that is switched off: nothing is done
    // The codes to raise when it can't be written, and when it can't even be cut back then.
    RpxAppendFile(std::string path, int write_error, int corrupt_error = 0)
        : path_(std::move(path)),
          write_error_(write_error),
          corrupt_error_(corrupt_error ? corrupt_error : write_error) {}

    bool IsOn() const { return !path_.empty(); }
    const std::string& path() const { return path_; }

    // Makes the file when it is missing.
    void Create();
    // The same, but the operator is first asked about one that is there, with a tool text. Cancel raises.
    void CreateOrKeep(RpxOperator& op, int question);      // Enter keeps it
    void CreateAnewOrKeep(RpxOperator& op, int question);  // Enter deletes it
    void CreateAnew(RpxOperator& op, int question);

    void Append(std::string_view bytes);  // at once
    void Add(std::string_view bytes);     // for many small lines: they may wait for Flush
    void Flush() { Append({}); }
    void Secure();  // what was appended survives a power cut: before something that relies on it

    std::int64_t Length() const;
    void CutBack(std::int64_t length);
    void CutBackToRecord(std::int64_t size) { CutBack(Length() - Length() % size); }
    void DeleteIfEmpty();

  private:
    void Write(std::string_view bytes);
    void Settle(RpxOperator& op, int question, int style);

    std::string path_, waiting_;
    int write_error_ = 0, corrupt_error_ = 0;
};
