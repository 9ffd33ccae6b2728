/*
 * Copies a tree's people into new database files, either to replace the tree itself or to write it
 * in three format versions. Both ways go through Copy, which marks everybody before copying. Files
 * still being made are listed in an RpxScratchFiles, so that a failure doesn't leave them behind.
 */
#include "rpx/munge/versions.h"

#include "model/copy/copy_people.h"
#include "platform/base/files/files.h"
#include "rpx/base/family_files.h"
#include "rpx/base/work_files.h"
#include "rpx/munge/fold_facts.h"
#include "storage/file/lifecycle.h"
#include "storage/file/old_formats.h"
#include "storage/file/preferences.h"

namespace {

constexpr int FirstWithFreeFacts = 30;

void Copy(FamilyFile& file, FamilyFile& copy, int version) {
    Rpx_MarkAll(file);
    Db_CopyForOthers(file, copy, {.version = version, .people_alone = true});
}

void WriteVersion(FamilyFile& file, const std::string& path, int version) {
    if (File_Exists(path)) Rpx_RaiseError(RPX_CD_50PROCESSING, path);  // two versions in one folder
    Rpx_Guard(RPX_CD_50PROCESSING, path, [&] {
        std::unique_ptr<FamilyFile> copy = Db_CreateVersion(path, version >= FirstWithFreeFacts, version);
        Copy(file, *copy, version);
        Db_CloseAsVersion(copy, version);
    });
}

}  // namespace

void RpxCd_RebuildTree(std::unique_ptr<FamilyFile>& file) {
    // Held by value, because file.reset() below destroys the object it comes from.
    const std::string path = file->path;
    RpxScratchFiles scratch;
    const std::string temporary = scratch.Add(Rpx_TempName(path));
    Rpx_DeleteFile(temporary);
    std::unique_ptr<FamilyFile> copy = Db_Create(temporary);
    Copy(*file, *copy, CurrentFormatVersion);
    Db_Close(copy);
    file.reset();
    Rpx_DeleteFile(path);
    Rpx_MoveFile(path, temporary);
    file = Db_Open(path);
}

std::vector<RecordRef> RpxCd_WriteVersions(FamilyFile& file, const RpxVersionPaths& paths, bool is_old) {
    // Checked for all three before the first is written, because the steps below change the file
    // itself.
    for (const std::string& path : paths.All())
        if (File_Exists(path)) Rpx_RaiseError(RPX_CD_50PROCESSING, path);
    RpxScratchFiles unfinished;
    WriteVersion(file, unfinished.Add(paths.v30), 30);
    // The newest version goes first: version 30 must be written before the facts are fitted, and
    // 29 before the name sources are folded, or it would get data already reduced for an older
    // format.
    std::vector<RecordRef> shortened = RpxCd_FitFacts(file, is_old);
    WriteVersion(file, unfinished.Add(paths.v29), 29);
    RpxCd_FoldNameSources(file);
    WriteVersion(file, unfinished.Add(paths.v28), 28);
    unfinished.Keep();
    return shortened;
}

// The first three characters of the name give way to "tmp": "x/family.dat" becomes "x/tmpily.dat".
// The minimum keeps substr in range when the name is shorter.
std::string Rpx_TempName(const std::string& path) {
    const std::string name = Rpx_FileName(path);
    return path.substr(0, path.size() - name.size()) + "tmp" +
           name.substr(std::min<std::size_t>(name.size(), 3));
}
