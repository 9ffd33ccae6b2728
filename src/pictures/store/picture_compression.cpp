#include "pictures/store/picture_compression.h"

namespace {

struct Setting {
    unsigned ratio;
    int loss;  // twice what is taken off the JPEG quality
};
constexpr Setting kSettings[CompressionSettings] = {{1, 2},   {4, 3},   {8, 11},  {10, 20}, {12, 28},
                                                    {14, 35}, {16, 40}, {20, 67}, {24, 77}, {28, 85}};
constexpr int kSmallestSide = 8;

const Setting& SettingOf(int setting) { return kSettings[std::clamp(setting, 0, CompressionSettings - 1)]; }

bool IsTiffOfSeveralPages(std::string_view file) {
    if (!file.starts_with("II") && !file.starts_with("MM")) return false;
    const auto number = [&](std::uint64_t at, int length) {
        std::uint64_t value = 0;
        for (int i = 0; i < length && at + length <= file.size(); ++i)
            value = value << 8 | static_cast<unsigned char>(file[at + (file[0] == 'M' ? i : length - 1 - i)]);
        return value;
    };
    // A page's directory is a count, its entries, and the place of the next one.
    constexpr int first_directory_at = 4, entry_size = 12;
    const std::uint64_t directory = number(first_directory_at, 4);
    return number(directory + 2 + entry_size * number(directory, 2), 4) != 0;
}

// A JPEG would keep only what is shown: the first page of a scanned letter, or the small picture in front of
// a camera's raw data.
bool HoldsMoreThanIsShown(const PictureFile& picture) {
    constexpr int deepest_pixels = 3;  // 16 bits a colour, transparency and a head take no more than that
    const std::string& bytes = *picture.bytes();
    return IsTiffOfSeveralPages(bytes) ||
           (picture.info().media_type == "image/tiff" &&
            bytes.size() > deepest_pixels * PicCompress_MemorySize(picture.info().size));
}

}  // namespace

std::uint64_t PicCompress_MemorySize(Size pixels) { return std::uint64_t{3} * pixels.cx * pixels.cy; }

std::uint64_t PicCompress_Estimate(std::uint64_t memory_size, std::uint64_t file_size, int setting) {
    if (setting <= 0) return file_size;
    return std::min(file_size, std::max<std::uint64_t>(1, memory_size / SettingOf(setting).ratio));
}

bool PicCompress_LosesDetail(const PictureFile& picture, int setting) {
    if (!picture) return false;
    const ImageInfo& info = picture.info();
    const std::uint64_t size = picture.bytes()->size();
    if (PicCompress_Estimate(PicCompress_MemorySize(info.size), size, setting) == size) return false;
    if (info.two_colors || std::min(info.size.cx, info.size.cy) < kSmallestSide) return false;
    if (HoldsMoreThanIsShown(picture)) return false;
    return info.media_type == "image/jpeg" || !Image_IsTransparent(picture.Render());
}

PictureFile PicCompress_Apply(const PictureFile& picture, int setting) {
    if (!PicCompress_LosesDetail(picture, setting)) return picture;
    const PictureFile smaller(
        Obj_Share(Image_EncodeJpeg(picture.Render(), 100 - SettingOf(setting).loss / 2)));
    return smaller && smaller.bytes()->size() < picture.bytes()->size() ? smaller : picture;
}
