/*
 * Gives another program a file of its own to work on and finds out whether it was changed. Each
 * copy has a folder of its own, and beside it a note with the fingerprint of the bytes last taken.
 * Changes are judged by that note, while the file's stamp tells when a save is finished. A folder
 * with changes outlives its WorkCopy, and WorkCopy_CleanUp finds it by the note in a later run.
 */
#include "pictures/objects/work_copy.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <utility>

#include "pictures/store/object_streams.h"
#include "platform/base/dates/clock.h"
#include "platform/base/dates/date.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"

namespace {

constexpr char kNote[] = ".taken";  // the fingerprint, and on a second line the file's name
constexpr std::uint32_t kRestMilliseconds = 1000;

std::string Home() { return Config_Folder() + "objects/"; }

std::string Fingerprint(std::string_view bytes) {
    return std::to_string(bytes.size()) + ' ' + std::to_string(std::hash<std::string_view>()(bytes));
}

std::pair<std::string, std::string> ReadNote(const std::string& folder) {
    const std::string note = File_ReadAll(folder + kNote).value_or("");
    const std::size_t end = note.find('\n');
    // Without a full note both parts are empty. No file matches them, so whatever visible file
    // lies in the folder counts as a change.
    return end == std::string::npos ? std::pair<std::string, std::string>()
                                    : std::pair(note.substr(0, end), note.substr(end + 1));
}

// By path, not by the open file: most editors save by putting a new file in its place.
std::string StampOf(const std::string& path) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return {};
    return std::to_string(info.st_ino) + ' ' + std::to_string(info.st_size) + ' ' +
           std::to_string(info.st_mtim.tv_sec) + ' ' + std::to_string(info.st_mtim.tv_nsec);
}

// The file itself, or one that the user saved beside it under another name. What editors keep for themselves
// is hidden, or ends in a tilde.
bool HoldsChanges(const std::string& folder) {
    const auto [taken, name] = ReadNote(folder);
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator(folder, failed)) {
        const std::string found = entry.path().filename();
        if (found.starts_with('.') || found.ends_with('~')) continue;
        const std::optional<std::string> bytes =
            found == name ? File_ReadAll(entry.path(), ObjMostBytes + 1) : std::nullopt;
        // A file that can't be read counts as changed, so that it isn't deleted.
        if (!bytes || Fingerprint(*bytes) != taken) return true;
    }
    return false;
}

void Remove(const std::string& folder) {
    std::error_code failed;
    // The folder goes before the note: if this is cut short, the note still leads WorkCopy_CleanUp
    // to what is left.
    std::filesystem::remove_all(folder, failed);
    std::filesystem::remove(folder + kNote, failed);
}

void WriteFile(const std::string& path, std::string_view bytes) {
    SafeFile file(path);
    file.Write(bytes);
    file.Commit();
    chmod(path.c_str(), S_IRUSR | S_IWUSR);
}

}  // namespace

WorkCopy::WorkCopy(const std::string& name) : folder_(Home() + "XXXXXX") {
    // The result isn't checked, as the folder mostly exists already; if it can't be made, mkdtemp
    // fails next. That call replaces the six X in folder_ itself.
    mkdir(Home().c_str(), S_IRWXU);
    if (!mkdtemp(folder_.data())) Error(ErrorCantCreate);
    path_ = folder_ + '/' + name;
}

WorkCopy::~WorkCopy() {
    // After Disown folder_ is empty, and nothing is removed.
    if (!folder_.empty() && !HasChanges()) Remove(folder_);
}

void WorkCopy::Write(std::string_view bytes) {
    // The note comes first: a folder without one would never be found by WorkCopy_CleanUp.
    MarkTaken(bytes);
    WriteFile(path_, bytes);
    // Both stamps are set, so that this write isn't taken for a save by the user.
    stamp_ = rested_stamp_ = StampOf(path_);
}

void WorkCopy::MarkTaken(std::string_view bytes) {
    WriteFile(folder_ + kNote, Fingerprint(bytes) + '\n' + path_.substr(folder_.size() + 1));
}

bool WorkCopy::Differs(std::string_view bytes) const { return ReadNote(folder_).first != Fingerprint(bytes); }
bool WorkCopy::HasChanges() const { return HoldsChanges(folder_); }

bool WorkCopy::HasComeToRest() {
    if (const std::string stamp = StampOf(path_); stamp != stamp_) stamp_ = stamp, since_ = GetTickCount();
    // A stamp first seen at 5000 and unchanged since is reported from 6000 on, and just once;
    // another save at 5250 moves that to 6250. An empty stamp means that the file is missing,
    // perhaps while an editor replaces it.
    if (stamp_.empty() || stamp_ == rested_stamp_ || GetTickCount() - since_ < kRestMilliseconds)
        return false;
    rested_stamp_ = stamp_;
    return true;
}

void WorkCopy::Disown() { File_Delete(std::exchange(folder_, {}) + kNote); }

// Must run while no WorkCopy is alive: it would remove the folder of one without changes.
std::vector<std::string> WorkCopy_CleanUp() {
    std::vector<std::string> folders, kept;
    std::error_code failed;
    // The folders are collected first, so that nothing is deleted while the directory is being
    // read.
    for (const auto& entry : std::filesystem::directory_iterator(Home(), failed))
        if (entry.path().extension() == kNote) folders.push_back(Home() + entry.path().stem().string());
    for (const std::string& folder : folders) {
        if (HoldsChanges(folder)) {
            // The name comes from the note, so it is read before the note is deleted. Without its
            // note the folder stays, but isn't reported again.
            kept.push_back(folder + '/' + ReadNote(folder).second);
            File_Delete(folder + kNote);
        } else {
            Remove(folder);
        }
    }
    return kept;
}
