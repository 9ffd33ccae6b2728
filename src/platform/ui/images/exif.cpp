#include "platform/ui/images/exif.h"

#include <cstddef>

namespace {

std::size_t NumberAt(std::string_view data, std::size_t at, std::size_t length, bool big_end_first) {
    std::size_t value = 0;
    for (std::size_t i = 0; i < length; ++i) {
        const std::size_t place = at + (big_end_first ? i : length - 1 - i);
        value = value << 8 | (place < data.size() ? static_cast<unsigned char>(data[place]) : 0u);
    }
    return value;
}

}  // namespace

int Exif_Orientation(std::string_view data) {
    constexpr std::size_t entry_size = 12, orientation_tag = 0x112;
    const auto number = [&](std::size_t at, std::size_t length) {
        return NumberAt(data, at, length, data.starts_with("MM"));
    };
    const std::size_t list = number(4, 4);
    for (std::size_t i = 0, count = list < data.size() ? number(list, 2) : 0; i < count; ++i)
        if (const std::size_t entry = list + 2 + i * entry_size; number(entry, 2) == orientation_tag)
            return static_cast<int>(number(entry + 8, 2));
    return 0;
}

// Both kinds of files are lists of chunks: a length, a name of four letters, and the data. In WebP the name
// comes first, and data of odd length are filled up; in PNG a check sum follows.
std::string_view Exif_Find(std::string_view file) {
    constexpr std::size_t head = 8, png_begins = 8, webp_begins = 12, check_sum = 4;
    constexpr std::string_view title("Exif\0\0", 6);  // of some writers, as in JPEG files
    const bool is_png = file.starts_with("\x89PNG");
    if (!is_png && !file.starts_with("RIFF")) return {};
    for (std::size_t at = is_png ? png_begins : webp_begins; at + head <= file.size();) {
        const std::size_t length = NumberAt(file, is_png ? at : at + 4, 4, is_png);
        if (file.substr(is_png ? at + 4 : at, 4) == (is_png ? "eXIf" : "EXIF")) {
            const std::string_view data = file.substr(at + head, length);
            return data.starts_with(title) ? data.substr(title.size()) : data;
        }
        at += head + length + (is_png ? check_sum : length % 2);
    }
    return {};
}
