/*
 * Finds the folder of the archive disc and makes an id for what lies in it, trying drive letters
 * from A upwards for both.
 */
#include "cddb/cd_disc.h"

#include <filesystem>

#include "platform/base/files/files.h"
#include "platform/base/packing/packer.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"

namespace {

template <class Test>
char FindLetter(Test fits) {
    for (int i = 0, count = Drive_NumInSystem(); i < count; ++i)
        if (const auto letter = static_cast<char>('A' + i); fits(letter)) return letter;
    return 0;
}

}  // namespace

std::string CdDisc_FindDrive() {
    // A configured folder is taken as it stands, without a look at whether it exists.
    const std::string configured = ToUtf8(Ini_GetString("Archive", "Drive", {}));
    if (!configured.empty()) return configured;
    const char letter = FindLetter([](char each) { return Drive_GetType(each) == DriveCdRom; });
    return letter ? Drive_Folder(letter) : std::string();
}

std::optional<std::u16string> CdDisc_GetVolumeId(const std::string& folder) {
    std::error_code failure;
    std::filesystem::directory_iterator entry(folder, failure), end;
    if (failure || entry == end) return {};  // where a disc would be mounted, there is an empty folder
    // A label counts only if the folder is exactly a drive's own. A folder below one, or a drive
    // without a label, goes on to the sum.
    if (const char letter = FindLetter([&](char each) { return Drive_Folder(each) == folder; }))
        if (const std::string label = Drive_GetLabel(letter); !label.empty()) return ToUtf16(label);
    std::uint32_t sum = 0;  // the same in whatever order the files are listed
    for (; !failure && entry != end; entry.increment(failure)) {
        std::error_code no_size;
        // A size that can't be read, as for a folder, throws nothing here: the entry still counts,
        // with the error value of file_size in its text.
        const std::string text =
            entry->path().filename().string() + std::to_string(entry->file_size(no_size));
        sum += crc32(text.data(), text.size(), ~0u);
    }
    return ToUtf16(std::to_string(sum));
}
