/*
 * Lets the user choose how a picture is compressed and at which resolution, for a file, a Photo CD
 * or the preferences. The three dialogs share Run and differ in their template, the highest
 * resolution and the estimate. With an estimate, a change of the choice shows the expected size
 * and how many such pictures the free space holds.
 */
#include "pictures/edit/compression_dialog.h"

#include "pictures/store/picture_compression.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "texts/pictures.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

enum Control { KeepOriginal = 110, FirstResolution = 201, SizeText = 301, RoomText = 302 };
constexpr int kResolutions = 6;

using Estimate = std::function<std::uint64_t(const CompressionChoice&)>;

std::u16string Grouped(std::uint64_t number) {
    std::string digits = std::to_string(number);
    // From the right, so that a comma never shifts a place still to come: 1234567 gets one at 4,
    // then at 1, and becomes 1,234,567.
    for (auto at = std::ssize(digits) - 3; at > 0; at -= 3) digits.insert(static_cast<std::size_t>(at), 1, ',');
    return ToUtf16(digits);
}

void ShowEstimate(const OptionDialog& dialog, std::uint64_t bytes, std::uint64_t free_bytes) {
    // Kilobytes are rounded up, so 1025 bytes are told as 2.
    Window_SetText(dialog.Item(SizeText), bytes > 1023
                                              ? Text_Format(String_Load(Text::Kilobytes),
                                                            {Grouped(bytes), Grouped((bytes + 1023) / 1024)})
                                              : Text_Format(String_Load(Text::Bytes), {Grouped(bytes)}));
    // An estimate of 0 can't be divided by; it counts as no room.
    const std::uint64_t room = bytes ? free_bytes / bytes : 0;
    Window_SetText(dialog.Item(RoomText),
                   room > 1 ? Text_Format(String_Load(Text::RoomForMany), {Grouped(room)})
                            : String_Load(room ? Text::RoomForOne : Text::NoRoomForPicture));
}

bool Run(Window owner, const std::string& name, CompressionChoice& choice, int highest_resolution,
         const Estimate& estimate = {}, std::uint64_t free_bytes = 0) {
    std::vector<OptionEntry> settings;
    // The controls count downward from KeepOriginal: setting 0 is control 110, setting 1 is 109.
    for (int setting = 0; setting < CompressionSettings; ++setting)
        settings.push_back({setting, KeepOriginal - setting});
    // Changes the caller's choice at once, even if the dialog is then cancelled.
    // highest_resolution must not be below 1, or clamp has no valid range.
    choice.resolution = std::clamp(choice.resolution, 1, highest_resolution);
    const auto changed = [&](OptionDialog& dialog, int) {
        // With a highest resolution of 5 only control 206, the sixth, is disabled.
        for (int beyond = highest_resolution; beyond < kResolutions; ++beyond)
            Window_Enable(dialog.Item(FirstResolution + beyond), false);
        const CompressionChoice shown{static_cast<int>(dialog.Number(KeepOriginal, 0)),
                                      static_cast<int>(dialog.Number(FirstResolution, 1))};
        if (estimate) ShowEstimate(dialog, estimate(shown), free_bytes);
    };
    return OptionDlg_Run(owner, nullptr, 0,
                         {.dialog = name,
                          .options = {Option_Choice(settings, &choice.setting),
                                      Option_Choice(FirstResolution, kResolutions, &choice.resolution, 1)},
                          .changed = changed});
}

}  // namespace

// Stored values out of range are drawn to the nearest end: a resolution of 0 becomes 1, one of 9
// becomes 6.
CompressionChoice PicCompress_Preferred(const FamilyFile& file) {
    return {std::clamp(DBPrefsGetPicCompression(&file), 0, CompressionSettings - 1),
            std::clamp(DBPrefsGetPhotoCdResolution(&file), 1, kResolutions)};
}

bool PicCompress_RunForFile(Window owner, const FamilyFile& file, CompressionChoice& choice, Size pixels,
                            std::uint64_t file_size) {
    const auto estimate = [&](const CompressionChoice& shown) {
        return PicCompress_Estimate(PicCompress_MemorySize(pixels), file_size, shown.setting);
    };
    return Run(owner, "VKWDLGCOMPRESSPIX", choice, kResolutions, estimate, File_FreeSpace(file.path));
}

bool PicCompress_RunForPhotoCd(Window owner, const FamilyFile& file, CompressionChoice& choice,
                               int highest_resolution) {
    const auto estimate = [](const CompressionChoice& shown) {
        // Each step doubles both sides: resolution 1 is 192 by 128 pixels, 3 is 768 by 512.
        const std::uint64_t memory = PicCompress_MemorySize({96 << shown.resolution, 64 << shown.resolution});
        return PicCompress_Estimate(memory, memory / 3,
                                    shown.setting);  // without loss a photo packs to about a third
    };
    return Run(owner, "VKWDLGCOMPRESSCOMPLETE", choice, highest_resolution, estimate,
               File_FreeSpace(file.path));
}

bool PicCompress_RunForPreferences(Window owner, CompressionChoice& choice) {
    // Without a picture there is no estimate, so Run leaves the size and room texts untouched.
    return Run(owner, "VKWDLGCOMPRESSPREFERENCE", choice, kResolutions);
}
