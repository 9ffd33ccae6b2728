/*
 * Gets a picture by running an external scanning program and reading the PNG it writes.
 * Twain_Acquire calls AskAndScan, which lists the devices, lets the user choose one and then scans
 * with it. Both runs go through RunStoppable, which feeds a wait box from the program's error
 * output. The family file is touched only at the end, once there is content to insert.
 */
#include "pictures/input/scanner.h"

#include <ranges>

#include "pictures/edit/shared_change.h"
#include "pictures/input/insert_picture.h"
#include "platform/base/errors/error.h"
#include "platform/base/process.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

constexpr char kProgram[] = "scanimage";
constexpr std::string_view kProgressMark = "Progress: ";
// The type and checksum of the IEND chunk that ends a PNG stream. That chunk carries no data, so
// these eight bytes are the same in any PNG.
constexpr std::string_view kPngEnd = "IEND\xAE\x42\x60\x82";
constexpr int kResolutions[] = {75, 150, 200, 300, 600, 1200};
constexpr int kThreshold = 128;

enum Control { Devices = 101, FirstMode = 102, Resolution = 105 };
enum ScanMode { ScanColor, ScanGrey, ScanBlackAndWhite };

struct Scanner {
    std::string device;
    std::u16string name;
};
struct ScanChoice {
    // An index into the vector from FindScanners, so that vector has to stay unchanged until the
    // scan has begun.
    int scanner = 0;
    int mode = ScanColor;
    int resolution = 300;
};

// Carriage returns count as line ends too, and empty lines are dropped, so "a\r\nb" gives "a" and
// "b".
std::vector<std::string> Lines(std::string text) {
    std::ranges::replace(text, '\r', '\n');
    std::vector<std::string> lines;
    for (const auto line : std::views::split(text, '\n'))
        if (!line.empty()) lines.emplace_back(line.begin(), line.end());
    return lines;
}

// The last mark counts, since older ones may stand before it. Three characters are enough for
// "100", and atoi stops at the point: "Progress: 42.7%" yields "42.", which is 42. Without a mark
// the box shows 0 of 100.
void ShowProgress(std::string_view errors) {
    const std::size_t last = errors.rfind(kProgressMark);
    WaitBox(last == std::string_view::npos
                ? 0
                : std::atoi(std::string(errors.substr(last + kProgressMark.size(), 3)).c_str()),
            100);
}

ProcessResult RunStoppable(int text, std::vector<std::string> arguments) {
    const WaitBoxScope box(text);
    return Process_Run({.arguments = std::move(arguments),
                        .most_output = ObjMostBytes,
                        .last_output = kPngEnd,
                        .waiting = ShowProgress});
}

// The tab in the format divides the device, which scanimage needs back, from the words the user
// reads. A line without a tab is no scanner and is skipped. The exit status isn't looked at, so a
// run that prints nothing simply gives an empty list.
std::vector<Scanner> FindScanners() {
    std::vector<Scanner> scanners;
    for (const std::string& line :
         Lines(RunStoppable(Text::LookingForScanners, {kProgram, "-f", "%d\t%v %m (%t)%n"}).output))
        if (const std::size_t tab = line.find('\t'); tab != std::string::npos)
            scanners.push_back({line.substr(0, tab), ToUtf16(line.substr(tab + 1))});
    return scanners;
}

bool Ask(Window owner, const std::vector<Scanner>& scanners, ScanChoice& choice) {
    std::vector<OptionEntry> devices, resolutions;
    for (const Scanner& scanner : scanners)
        devices.push_back({.value = std::ssize(devices), .text = scanner.name});
    for (const long long each : kResolutions)
        resolutions.push_back({.value = each, .text = Text_Format(String_Load(Text::PerInch), {each})});
    return OptionDlg_Run(owner, nullptr, 0,
                         {.dialog = "VKWDlgScan",
                          .options = {Option_List(Devices, &choice.scanner, devices),
                                      Option_Choice(FirstMode, 3, &choice.mode),
                                      Option_List(Resolution, &choice.resolution, resolutions)},
                          .prepare = [](OptionDialog& dialog) { dialog.MarkChanged(); }});
}

// Black and white is made here, from grey: drivers don't agree on its name.
std::optional<NewContent> Scan(Window owner, const Scanner& scanner, const ScanChoice& choice) {
    ProcessResult scan =
        RunStoppable(Text::Scanning, {kProgram, "--device-name=" + scanner.device, "--format=png",
                                      "--progress", choice.mode == ScanColor ? "--mode=Color" : "--mode=Gray",
                                      "--resolution=" + std::to_string(choice.resolution)});
    if (!scan.succeeded()) {
        // The user is shown the last error line that isn't progress, or an empty reason when
        // nothing else was said.
        std::vector<std::string> told = Lines(scan.errors);
        std::erase_if(told, [](const std::string& line) { return line.starts_with(kProgressMark); });
        MsgBox_StringId(owner, Text::NothingWasScanned, MB_OK | MB_ICONEXCLAMATION, {},
                        {ToUtf16(told.empty() ? "" : told.back())});
        return std::nullopt;
    }
    PictureFile picture(Obj_Share(std::move(scan.output)));
    // The scan was made in grey for this choice. Output that can't be read as a picture isn't
    // rendered.
    if (picture && choice.mode == ScanBlackAndWhite)
        picture = PictureFile::FromPixels(Image_ToTwoColors(picture.Render(), kThreshold));
    return Pic_EditNew(owner, Pic_New(picture), String_Load(Text::Scan));
}

std::optional<NewContent> AskAndScan(Window owner) {
    // This only decides between the two warnings when the list is empty.
    const bool installed = Process_IsInstalled(kProgram);
    const std::vector<Scanner> scanners = FindScanners();
    if (scanners.empty()) MsgBox_Warning(owner, installed ? Text::NoScanner : Text::NotInstalled);
    ScanChoice choice;
    if (scanners.empty() || !Ask(owner, scanners, choice)) return std::nullopt;
    return Scan(owner, scanners[choice.scanner], choice);
}

}  // namespace

// Asking and scanning come before Obj_Insert, so a cancelled scan or dialog changes nothing and
// returns 0. Errors other than ErrorCancelled go on to the caller.
RecordNo Twain_Acquire(FamilyFile& file, RecordNo attachment, Window window) {
    std::optional<NewContent> content;
    try {
        content = AskAndScan(window);
    } catch (const ProgramError& error) {
        if (error.code() != ErrorCancelled) throw;
    }
    return content ? Obj_Insert(file, Undo::Scan, attachment, *content) : 0;
}
