/*
 * Finds the files of a disc by its folder layout and reads its identity and pictures. Opening
 * starts from the info file, goes to the IMAGES folder beside it and collects the numbered files;
 * the other ways to find a disc just work out that path.
 */
#include "pictures/input/photo_cd.h"

#include <filesystem>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t kIdentityAt = 10, kIdentityLength = 12, kMostInfoBytes = 1 << 20,
                      kMostPictureBytes = 64 << 20;

// Empty when there is none.
std::string Below(const std::string& folder, std::string_view name) {
    std::string found;
    // An empty folder gives an empty path again, so calls can be nested without a check between
    // them.
    return !folder.empty() && File_FindFirst(folder + '/', name, found) == FindResult::Found ? found : "";
}

std::string Above(const std::string& path) { return std::filesystem::path(path).parent_path(); }

}  // namespace

std::u16string PhotoCd_ReadIdentity(const std::string& info_path) {
    const std::string info = File_ReadAll(info_path, kMostInfoBytes).value_or("");
    if (info.size() < kIdentityAt + kIdentityLength) return {};
    std::string identity = info.substr(kIdentityAt, kIdentityLength);
    // Whatever isn't printable ASCII becomes a question mark, so the identity can be shown and
    // compared as text.
    std::ranges::replace_if(
        identity, [](char c) { return c < ' ' || c > '~'; }, '?');
    return FromWindows(identity);
}

std::optional<PhotoCd> PhotoCd_Open(const std::string& info_path) {
    PhotoCd disc{info_path, PhotoCd_ReadIdentity(info_path)};
    const std::string images = Below(Above(info_path), "IMAGES");
    if (disc.identity.empty() || images.empty()) return std::nullopt;
    File_Walk(images + '/', "IMG*.PCD", [&](const std::string& path) {
        // "IMG0012.PCD" gives "0012", so 12. A name without digits there gives 0 and is left out;
        // of two files with the same number the first one found stays.
        const int number = std::atoi(File_Split(path).name.substr(3, 4).c_str());
        if (number > 0) disc.pictures.emplace(number, path);
        return true;
    });
    return disc.pictures.empty() ? std::nullopt : std::optional(disc);
}

std::optional<PhotoCd> PhotoCd_FindMounted() {
    for (int drive = 0; drive < Drive_NumInSystem(); ++drive)
        if (auto disc = PhotoCd_Open(
                Below(Below(Drive_Folder(static_cast<char>('A' + drive)), "PHOTO_CD"), "INFO.PCD")))
            return disc;
    return std::nullopt;
}

std::optional<PhotoCd> PhotoCd_OpenAround(const std::string& picture_path) {
    // From PHOTO_CD/IMAGES/IMG0001.PCD two steps up lead to PHOTO_CD.
    return PhotoCd_Open(Below(Above(Above(picture_path)), "INFO.PCD"));
}

int PhotoCd_HighestResolutionOf(const std::string& picture_path) {
    std::error_code failed;
    const std::uintmax_t size = std::filesystem::file_size(picture_path, failed);
    return PhotoCd_HighestResolution(failed ? 0 : size);
}

PictureFile PhotoCd_Load(const std::string& picture_path, int resolution) {
    const std::string bytes = File_ReadAll(picture_path, kMostPictureBytes).value_or("");
    // Capped by the number of bytes that were really read, so a short file isn't asked for a
    // resolution beyond it.
    return PictureFile::FromPhotoCd(bytes, std::min(resolution, PhotoCd_HighestResolution(bytes.size())));
}
