/*
 * Tries the repair on a temporary copy, closes and reopens that copy and checks it again. The
 * repair holds if the second check finds no more than the first left.
 */
#include <filesystem>

#include "platform/base/files/files.h"
#include "storage/check/check_context.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

namespace {

struct TrialFile {
    ~TrialFile() { File_Delete(path); }
    const std::string path = File_TempFile("repaired.vkw");
};

}  // namespace

bool Check_RepairHolds(FamilyFile& file) {
    Cache_Commit(file);
    const TrialFile trial;
    // A plain copy: the file is held by this program.
    std::error_code failed;
    std::filesystem::copy_file(file.path, trial.path, std::filesystem::copy_options::overwrite_existing,
                               failed);
    // The copy was taken from an open file and may carry its open marks; Db_CloseCopy removes
    // them, so Db_Open doesn't take it for unclean.
    if (failed || !Db_CloseCopy(trial.path)) return false;
    std::size_t left = 0, found = 1;
    const auto repair = [&] {
        std::unique_ptr<FamilyFile> copy = Db_Open(trial.path);
        left = Check_RunFix(*copy).left.count;
        Db_Close(copy);
        copy = Db_Open(trial.path);
        found = Check_Run(*copy).count;
        Db_Close(copy);
    };
    return Check_Attempt(repair) && found <= left;
}
