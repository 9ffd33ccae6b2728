/*
 * Opens a file and hands out checked copies of byte ranges as records, which decode numbers and
 * text from their own bytes without going back to the file.
 */
#include "exchange/oldformats/record_file.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"

std::uint8_t FileRecord::Byte(std::size_t at) const {
    if (at >= bytes_.size()) Error(error_);
    return static_cast<std::uint8_t>(bytes_[at]);
}

std::u16string FileRecord::Text(std::size_t at, std::size_t most) const {
    std::u16string text;
    for (; at < bytes_.size() && bytes_[at] && text.size() < most; ++at)
        text += std::max(Decode(Byte(at)), u' ');
    return text;
}

RecordFile::RecordFile(const std::string& path, CodePage page, int open_error, int read_error)
    : page_(page), error_(read_error) {
    while ((handle_ = File_Open(path, FileRead)) < 0) Error(open_error, 1);
    // A length reported as negative counts as 0, so a read of one byte or more fails.
    size_ = static_cast<std::uint64_t>(std::max<std::int64_t>(File_Length(handle_), 0));
}

RecordFile::~RecordFile() { File_Close(handle_); }

void RecordFile::Fail() const { Error(error_); }

FileRecord RecordFile::Read(std::uint64_t offset, std::size_t size) const {
    // Compares with what is left, since offset + size could wrap: of 100 bytes, 20 from 90 exceed
    // the 10 left.
    if (offset > size_ || size > size_ - offset) Fail();
    std::string bytes(size, '\0');
    if (size && (File_Seek(handle_, static_cast<std::int64_t>(offset), 0) < 0 ||
                 File_ReadBytes(handle_, bytes.data(), size) != std::ssize(bytes)))
        Fail();
    return {std::move(bytes), page_, error_};
}
