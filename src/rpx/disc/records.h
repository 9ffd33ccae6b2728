#pragma once
// Files of records that all have one size, and the fields of such a record.

#include <string>

#include "platform/base/dates/date.h"
#include "rpx/base/work_files.h"

// Numbers are little-endian; a text is UTF-8 with a zero behind it.
class RpxRecord {
  public:
    explicit RpxRecord(std::size_t size) : bytes_(size, '\0') {}
    explicit RpxRecord(std::string bytes) : bytes_(std::move(bytes)) {}
    const std::string& bytes() const { return bytes_; }

    void Put(std::size_t at, std::size_t size, long long number);
    void PutDate(std::size_t at, DateValue date);
    void PutText(std::size_t at, std::size_t size, const std::string& text);  // cut to fit
    std::uint32_t Get(std::size_t at, std::size_t size) const;
    std::int32_t GetSigned(std::size_t at) const { return static_cast<std::int32_t>(Get(at, 4)); }
    DateValue GetDate(std::size_t at) const;  // the empty date for bytes that are none
    std::string GetText(std::size_t at, std::size_t size) const;

  private:
    std::string bytes_;
};

class RpxRecordFile {
  public:
    // Raises FILE_NOT_FOUND; `read_error` for an empty file; `bad_error` for one that ends within a record.
    RpxRecordFile(const std::string& path, std::size_t record_size, int read_error, int bad_error);

    std::size_t Count() const { return count_; }
    RpxRecord Read(std::size_t index) const;

  private:
    std::string path_;
    RpxDescriptor file_;
    std::size_t record_size_, count_ = 0;
    int read_error_;
};
