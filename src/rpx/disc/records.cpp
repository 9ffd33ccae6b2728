/*
 * Reads and writes the fields of fixed-size records by byte offset, and fetches such records from
 * a file by their index.
 */
#include "rpx/disc/records.h"

void RpxRecord::Put(std::size_t at, std::size_t size, long long number) {
    // The low byte goes first: 0x1234 in two bytes is stored as 34 12, and -1 as FF FF. An offset
    // outside the record raises instead of growing it.
    for (std::size_t i = 0; i < size; ++i) bytes_.at(at + i) = static_cast<char>(number >> 8 * i);
}

void RpxRecord::PutDate(std::size_t at, DateValue date) {
    Put(at, 4, date.first);
    Put(at + 4, 4, date.second);
}

void RpxRecord::PutText(std::size_t at, std::size_t size, const std::string& text) {
    // One byte is kept for the zero, so a field of 64 bytes takes at most 63 of text. The zero
    // itself isn't written but is left from the new record.
    const std::string cut = Rpx_Cut(text, size - 1);
    bytes_.replace(at, cut.size(), cut);
}

std::uint32_t RpxRecord::Get(std::size_t at, std::size_t size) const {
    std::uint32_t number = 0;
    while (size-- > 0) number = number << 8 | static_cast<unsigned char>(bytes_.at(at + size));
    return number;
}

DateValue RpxRecord::GetDate(std::size_t at) const {
    const DateValue date{Get(at, 4), Get(at + 4, 4)};
    return Rpx_IsDateValid(date) ? date : DateEmpty;
}

std::string RpxRecord::GetText(std::size_t at, std::size_t size) const {
    return bytes_.substr(at, size).c_str();
}

RpxRecordFile::RpxRecordFile(const std::string& path, std::size_t record_size, int read_error, int bad_error)
    : path_(path), file_(Rpx_OpenRegular(path)), record_size_(record_size), read_error_(read_error) {
    if (!file_) Rpx_RaiseSystemError(read_error, path);
    const auto size = static_cast<std::size_t>(file_.Size());
    // An empty file would pass the remainder test below, so it is caught first.
    if (size == 0) Rpx_RaiseError(read_error, path);
    if (size % record_size != 0) Rpx_RaiseError(bad_error, path);
    count_ = size / record_size;
}

RpxRecord RpxRecordFile::Read(std::size_t index) const {
    std::optional<std::string> bytes =
        file_.ReadAt(static_cast<std::int64_t>(index * record_size_), record_size_);
    if (!bytes || bytes->size() != record_size_) Rpx_RaiseError(read_error_, path_);
    return RpxRecord(std::move(*bytes));
}
