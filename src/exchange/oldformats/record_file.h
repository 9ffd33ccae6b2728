#pragma once
// Reads foreign files whose counts, offsets and lengths can't be trusted. Whatever lies outside the file or
// the record raises the error that the file was opened with. Numbers are little-endian.

#include <string>

#include "platform/base/text/locale.h"

class FileRecord {
  public:
    FileRecord(std::string bytes, CodePage page, int error)
        : bytes_(std::move(bytes)), page_(page), error_(error) {}

    const std::string& bytes() const { return bytes_; }
    std::uint8_t Byte(std::size_t at) const;
    std::uint16_t Word(std::size_t at) const {
        return static_cast<std::uint16_t>(Byte(at) | Byte(at + 1) << 8);
    }
    std::uint32_t Long(std::size_t at) const { return Word(at) | std::uint32_t{Word(at + 2)} << 16; }
    // Up to a NUL or the record's end, and `most` characters. Control characters become blanks.
    std::u16string Text(std::size_t at, std::size_t most) const;
    char16_t Decode(std::uint8_t byte) const { return CodePage_Decode(page_, byte); }

  private:
    std::string bytes_;
    CodePage page_;
    int error_;
};

class RecordFile {
  public:
    // When it can't be opened, the user may try again; giving up raises `open_error`.
    RecordFile(const std::string& path, CodePage page, int open_error, int read_error);
    ~RecordFile();
    RecordFile(const RecordFile&) = delete;
    RecordFile& operator=(const RecordFile&) = delete;

    std::uint64_t size() const { return size_; }
    FileRecord Read(std::uint64_t offset, std::size_t size) const;
    [[noreturn]] void Fail() const;

  private:
    int handle_ = -1;
    std::uint64_t size_ = 0;
    const CodePage page_;
    const int error_;
};
