#include "platform/base/text/named_pages.h"

#include <unicode/ucnv.h>

#include <memory>

std::optional<std::u16string> Text_FromPage(std::string_view name, std::string_view bytes) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UConverter, decltype(&ucnv_close)> converter(
        ucnv_open(std::string(name).c_str(), &error), &ucnv_close);
    if (U_FAILURE(error)) return {};
    std::u16string text(bytes.size() * 2, u' ');
    const std::int32_t length =
        ucnv_toUChars(converter.get(), text.data(), static_cast<std::int32_t>(text.size()), bytes.data(),
                      static_cast<std::int32_t>(bytes.size()), &error);
    if (U_FAILURE(error)) return {};
    text.resize(static_cast<std::size_t>(length));
    return text;
}
