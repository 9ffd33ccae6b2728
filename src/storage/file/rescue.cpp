/*
 * Keeps an open family file usable when its path no longer leads to it. Db_Rescue compares the
 * path, the place of the open storage and the home where the user opened the file; then it takes
 * over what stands at home, follows a move or writes the family anew. MoveTo does the writing and
 * keeps storage, place, path and home in step, while a followed move changes the path alone. Both
 * go through SetPath, which tells the guard, if there is one.
 */
#include "storage/file/rescue.h"

#include <algorithm>
#include <utility>

#include "platform/base/container/overwriting.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/file_place.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "storage/backup/backup_copy.h"
#include "storage/file/file_services.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/user_changes.h"

namespace {

struct Guarded {
    FileGuard* by = nullptr;
};

// Where the user opened the file: a copy that he puts there is his family from then on.
struct Home {
    std::string path;
};

// Programs that keep old versions, and the wastebasket, move files to hidden folders or call them otherwise:
// nobody looks for his family there.
bool IsMovedByUser(const std::string& before, const std::string& now) {
    if (now.empty() || File_Split(now).extension != File_Split(before).extension) return false;
    // Only the path from the first changed folder on is searched for hidden names, so a family
    // that was in a hidden folder all along can still be followed: from /u/.f/a.x to /u/.f/b/a.x
    // the search starts at "/b" and finds none.
    const auto differs = std::ranges::mismatch(before, now).in2;
    const std::size_t folder = now.rfind('/', static_cast<std::size_t>(differs - now.begin()));
    return now.find("/.", folder) == std::string::npos;
}

FileGuard* GuardOf(const FamilyFile& file) { return File_State<Guarded>(file).by; }

// Beside the file, or in the guard's folder when its own is gone, too.
std::string FreeNameNear(const FamilyFile& file) {
    FileName name = File_Split(file.path);
    const FileGuard* guard = GuardOf(file);
    if (guard && File_WriteAccess(name.folder) != FileAccess::Ok) name.folder = guard->folder;
    return BackupCopy_FreeName(File_Build(name));
}

// One that can't be looked at counts: it is in use, perhaps here. Nobody is asked, since this happens all the
// time.
bool MayBeFamilyFile(const std::string& path) {
    const ErrorQuiet no_messages;
    const FileKind kind = Db_ClassifyFile(path);
    return kind == FileKind::FamilyFile || kind == FileKind::Unknown;
}

bool IsOverwritten(const FamilyFile& file) { return file.storage && Stg_IsOverwritten(*file.storage); }

void SetPath(FamilyFile& file, const std::string& path, bool is_new) {
    if (path == file.path) return;
    const std::string before = std::exchange(file.path, path);
    if (FileGuard* guard = GuardOf(file)) guard->moves.push_back({before, path, is_new});
}

StgResult MoveTo(FamilyFile& file, const std::string& path, bool is_new) {
    FilePlace& place = File_State<FilePlace>(file);
    // Asked before the move, since place is replaced below. An overwritten file has no old path to
    // close.
    const std::string left = IsOverwritten(file) ? "" : place.Path();
    const StgResult result = Stg_MoveTo(*file.storage, path);
    // Place, path and home are still untouched here, so after an error they stand as before.
    if (result != S_OK) return result;
    place = FilePlace(path);
    SetPath(file, path, is_new);
    File_State<Home>(file).path = path;
    if (!left.empty()) Db_CloseCopy(left);
    return S_OK;
}

StgResult MoveToNew(FamilyFile& file, const std::string& path) {
    // A copy, because MoveTo replaces the state and the permissions have to come from the old
    // file.
    const FilePlace before = File_State<FilePlace>(file);
    const StgResult result = MoveTo(file, path, true);
    if (result == S_OK) File_KeepPermissions(before.Link(), file.path);
    return result;
}

}  // namespace

void Db_Guard(FamilyFile& file, FileGuard& guard) {
    File_State<Guarded>(file).by = &guard;
    Db_ContinueCopy(file);
}

void Db_ContinueCopy(FamilyFile& file) {
    if (FileGuard* guard = GuardOf(file); guard && file.storage)
        guard->is_copying = Stg_ContinueCopy(*file.storage, File_Split(file.path).folder);
}

bool Db_IsInPlace(const FamilyFile& file) {
    return !IsOverwritten(file) && File_State<FilePlace>(file).Is(file.path);
}

bool Db_IsDeleted(const FamilyFile& file) {
    return IsOverwritten(file) || File_State<FilePlace>(file).IsDeleted();
}

StgResult Db_Rescue(FamilyFile& file, bool also_unchanged) {
    if (file.read_only || file.building || !file.storage) return S_OK;
    Home& home_of_file = File_State<Home>(file);
    // Following a move leaves home alone: a file opened as /a/f and moved to /b/f has the path
    // /b/f and the home /a/f. Once something exists at /a/f again, the next call moves there.
    if (home_of_file.path.empty()) home_of_file.path = file.path;
    const std::string home = home_of_file.path;
    const bool is_taken = File_Exists(home);
    if (Db_IsInPlace(file) && (file.path == home || !is_taken)) return S_OK;
    if (is_taken && MoveTo(file, home, false) == S_OK) return S_OK;
    // When home couldn't be taken over, a file that is still in its place stays there.
    if (Db_IsInPlace(file)) return S_OK;

    const FilePlace place = File_State<FilePlace>(file);
    const bool is_replaced = File_Exists(file.path);
    if (const std::string path = place.Path(); !is_replaced && IsMovedByUser(file.path, path)) {
        SetPath(file, path, false);
        return S_OK;
    }
    // Whatever may be a family at the path counts as a successor; without one, even an unchanged
    // file that was deleted is written anew.
    const bool is_last_copy = Db_IsDeleted(file) && (!is_replaced || !MayBeFamilyFile(file.path));
    if (!also_unchanged && !is_last_copy && !UserChanges_Any(file)) return S_OK;
    return MoveToNew(file, FreeNameNear(file));
}

StgResult Db_GoOnIn(FamilyFile& file, const std::string& folder) {
    FileName name = File_Split(file.path);
    name.folder = folder;
    // This also makes the new path the home, so a later Db_Rescue doesn't go back to the old
    // folder.
    return MoveToNew(file, BackupCopy_FreeName(File_Build(name)));
}
