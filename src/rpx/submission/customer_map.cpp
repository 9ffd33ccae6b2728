/*
 * Reads a binary map of 8-byte customer keys that follow a header of five 32-bit words. The
 * constructor checks the header and keeps the file open; KeyOf then reads one key per call at an
 * offset worked out from the customer number. RpxCustomer_MakeKey builds a key of the same width
 * from a record.
 */
#include "rpx/submission/customer_map.h"

#include <fcntl.h>

#include "platform/base/text/locale.h"
#include "storage/types.h"

namespace {

constexpr std::size_t HeaderBytes = 20, KeyBytes = 8, NameLetters = 3;
constexpr std::uint32_t Magic = 'F' | 'C' << 16, Version = 0x10000;

// Padding and cutting come after the conversion, so length counts bytes of the Windows page and
// not UTF-8 bytes.
std::string KeyPart(const std::string& text, std::size_t length) {
    std::string part = ToWindows(String_Convert(ToUtf16(text), CharUpper));
    part.resize(length, ' ');
    return part;
}

}  // namespace

RpxCustomerMap::RpxCustomerMap(const std::string& path)
    : path_(path), file_(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
    if (!file_) Rpx_RaiseSystemError(RPX_FILE_READ, path);
    const std::string header = file_.ReadAt(0, HeaderBytes).value_or("");
    if (header.size() != HeaderBytes) Rpx_RaiseError(RPX_FILE_READ, path);
    const auto word = [&](int n) {
        return Load32(reinterpret_cast<const std::uint8_t*>(header.data()) + 4 * n);
    };
    mailing_ = static_cast<std::int32_t>(word(2));
    first_ = word(3);
    count_ = word(4);
    if (word(0) != Magic || word(1) != Version || first_ == 0 || mailing_ == RpxUnsolicited ||
        mailing_ == RpxNoMailing)
        Rpx_RaiseError(RPX_FILE_BAD, path);
}

std::string RpxCustomerMap::KeyOf(std::int32_t customer) const {
    // first_ is 64 bits wide, so the subtraction can't overflow. With first_ 100, customer 102 has
    // index 2 and its key lies at 20 + 2 * 8 = 36.
    const std::int64_t index = customer - first_;
    if (index >= 0 && index < count_)
        if (const auto key =
                file_.ReadAt(std::int64_t{HeaderBytes} + index * std::int64_t{KeyBytes}, KeyBytes);
            key && key->size() == KeyBytes)
            return *key;
    return std::string(RpxNoCustomerKey);
}

std::string RpxCustomer_MakeKey(const RpxSubmitData& record, bool north_american) {
    if (record.last.empty() || (record.zip.empty() && north_american)) return std::string(RpxNoCustomerKey);
    // "Lee" with 12345 gives "LEE12345"; "Ng" gives "NG 12345".
    return KeyPart(record.last, NameLetters) +
           KeyPart(record.zip.empty() ? record.country : record.zip, KeyBytes - NameLetters);
}
