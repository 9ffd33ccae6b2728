/*
 * Keeps a small text file while a volume is taken in, by which the next start can undo a killed
 * run. Its lines are the old counter, the count of numbers, and then one for each id.
 * RpxMarker_Begin starts it anew and the Add functions append to it. Rpx_CheckLoadSequence
 * compares it with the present counter, moves the files of the numbers in between to Held, and
 * takes the ids back.
 */
#include "rpx/intake/load_marker.h"

#include <filesystem>
#include <ranges>

#include "platform/base/files/files.h"
#include "rpx/base/append_file.h"
#include "rpx/base/work_files.h"
#include "rpx/submission/daily_rows.h"

namespace {

constexpr std::size_t NumberDigits = 8;

// Empty parts are kept, so an id line without a folder still splits into three; an empty text
// gives no part at all.
std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    for (const auto part : std::views::split(text, separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

std::vector<std::string> ReadLines(const RpxRun& run) {
    constexpr std::size_t longest = 1 << 16;
    return Split(Rpx_ReadStart(run.folders.LoadMarker(), longest).value_or(""), '\n');
}

void AddLine(const RpxRun& run, const std::string& line) {
    RpxAppendFile(run.folders.LoadMarker(), RPX_FILE_CREATE).Append("\n" + line);
}

// The line is the id, the path that a folder had before, or nothing, and the volume's label. Of disks only
// the one in the drive can be reached; the later ones of a backup may be loaded again as they are.
void TakeIdBack(RpxRun& run, const std::vector<std::string>& line) {
    // The counter and the count hold no tab and drop out here.
    if (line.size() != 3) return;
    if (const std::string& folder = line[1]; !folder.empty())
        return Rpx_MoveFile(folder, File_Split(folder).folder + Rpx_LabelAsName(line[0]));
    if (run.switches.source.empty() || run.switches.folders) return;
    const std::unique_ptr<RpxFeeder> drive = RpxFeeder_ByHand(run.op, run.switches.source, false);
    // Another disk may be in the drive by now; without the comparison it would get a foreign
    // label.
    if (drive->GetLabel() == line[0]) drive->SetLabel(line[2]);
}

}  // namespace

void RpxMarker_Begin(RpxRun& run) {
    const std::string counter = Rpx_ReadWaiting(run.op, run.folders.Counter(), RPX_SEQ_BAD);
    Rpx_Guard(RPX_FILE_CREATE, run.folders.LoadMarker(), [&] {
        SafeFile marker(run.folders.LoadMarker());
        marker.Write(counter);
        marker.Commit();
    });
}

void RpxMarker_AddNumbers(const RpxRun& run, std::size_t count) { AddLine(run, std::to_string(count)); }

void RpxMarker_AddId(const RpxRun& run, const RpxStack& stack, const RpxVolumeId& id) {
    // The next run may take its volumes from elsewhere.
    const std::string folder = stack.kind() == RpxStackKind::Folders
                                   ? std::filesystem::absolute(run.switches.source) / stack.VolumeName()
                                   : "";
    AddLine(run, Rpx_Join({RpxVolId_Build(id).value_or(""), folder, stack.GetLabel().value_or("")}, "\t"));
}

void RpxMarker_TakeIdsBack(RpxRun& run) {
    // A line that fails, say because the rename it announces was not done, must not keep the
    // others from being tried.
    for (const std::string& line : ReadLines(run))
        Rpx_Try(RPX_DISK_CANT_VOLUME, "", [&] { TakeIdBack(run, Split(line, '\t')); });
}

void Rpx_CheckLoadSequence(RpxRun& run) {
    const RpxFolders& folders = run.folders;
    if (!File_Exists(folders.Counter())) Rpx_Refuse(run.op, Rpx_Text(RpxName::NoCounter));
    const std::string counter = Rpx_ReadStart(folders.Counter(), NumberDigits).value_or("");
    const std::vector<std::string> lines = ReadLines(run);
    const std::string marker = lines.empty() ? "" : lines[0].substr(0, NumberDigits);
    if (counter.size() != NumberDigits || marker.size() != NumberDigits) return;
    // Marker 00000120 and counter 00000123 give 120 to 122, the numbers handed out since the
    // marker was begun. With equal counters last is 119, below first: no number was taken, and
    // there is nothing to set aside.
    const auto first = static_cast<RpxNumber>(Rpx_LeadingNumber(marker)),
               last = static_cast<RpxNumber>(Rpx_LeadingNumber(counter) - 1);
    if (last < first) return;
    // A volume gets its id last, and only then IN takes it: all of it is there.
    if (QaDb_HasRow(folders, first)) return Rpx_DeleteFile(folders.LoadMarker());
    // Three numbers or more are believed only if the marker's second line gives the same count,
    // here 3 for 120 to 122; otherwise the start is refused.
    const bool is_explained = lines.size() > 1 && Rpx_LeadingNumber(lines[1]) == last - first + 1;
    if (last - first >= 2 && !is_explained) Rpx_Refuse(run.op, Rpx_Text(RpxName::Gap, marker, counter));

    run.op.Tell(Rpx_Text(RpxName::MayBeBad, marker, Rpx_NumberText(last)), MessageWarning);
    const int answer = run.op.Ask(Rpx_Text(RpxName::SetAside), MessageOkCancel | MessageWarning);
    run.op.Tell(Rpx_Text(RpxName::Caution), MessageWarning);
    if (answer != AnswerOk) throw RpxError{RpxRefused, Rpx_Text(RpxName::Cancelled)};
    for (RpxNumber n = first; n <= last; ++n)
        for (const std::string& folder : {folders.Stage3(n), folders.Stage2(n), folders.Incoming()})
            for (const std::string& path : Rpx_FilesOfNumber(folder, n))
                Rpx_MoveFile(File_FreeName(folders.Held() + Rpx_FileName(path)), path);
    RpxMarker_TakeIdsBack(run);
    // The marker goes last, so that a run killed during the steps above finds it again at the next
    // start.
    Rpx_DeleteFile(folders.LoadMarker());
}
