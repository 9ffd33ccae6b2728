/*
 * Converts bytes with ICU's converter for the named character set, in a second pass if the first
 * lacks room.
 */
#include "platform/base/text/named_pages.h"

#include <unicode/ucnv.h>

#include <memory>

std::optional<std::u16string> Text_FromPage(std::string_view name, std::string_view bytes) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UConverter, decltype(&ucnv_close)> converter(
        ucnv_open(std::string(name).c_str(), &error), &ucnv_close);
    if (U_FAILURE(error)) return {};
    // Hardly any page makes two characters of a byte: more room at once would only take its time.
    std::u16string text(bytes.size(), u' ');
    const auto convert = [&] {
        // ICU would refuse the second pass with the first one's error still set.
        error = U_ZERO_ERROR;
        return ucnv_toUChars(converter.get(), text.data(), static_cast<std::int32_t>(text.size()),
                             bytes.data(), static_cast<std::int32_t>(bytes.size()), &error);
    };
    std::int32_t length = convert();
    // On overflow ICU still answers with the full length, so one more pass is enough.
    if (error == U_BUFFER_OVERFLOW_ERROR) {
        text.resize(static_cast<std::size_t>(length));
        length = convert();
    }
    if (U_FAILURE(error)) return {};
    text.resize(static_cast<std::size_t>(length));
    return text;
}
