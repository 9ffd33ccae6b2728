/*
 * Builds the paths and names that the stages work with, from folder settings, tool texts, labels
 * and numbers. RpxFolders reads the root once, when it is made, and puts each of its folders and
 * files below it; folders outside the root are read from the settings at each call. Building a
 * path touches no disk, except that the customer map is looked for in two places. CheckAll and
 * RpxDir_Checked are the steps that test whether folders exist, so a stage calls them before it
 * relies on the paths.
 */
#include "rpx/base/work_folders.h"

#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "rpx/base/work_files.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr RpxNumber GroupSize = 500;

std::string FolderSetting(int key) {
    // A setting that is missing stays empty, without a slash, so it can't turn into the root of
    // the disk.
    return Rpx_WithSlash(ToUtf8(Ini_GetString(Label(Name::LastFolderSection), Label(key), {})));
}

void CheckDir(RpxOperator& op, const std::string& path, const std::string& name) {
    if (!Rpx_IsDirectory(path)) Rpx_Refuse(op, Rpx_Text(RpxName::MissingFolder, name, path));
}

std::string Group(RpxNumber number) {
    // The whole division rounds down to the first number of the group: 1234 / 500 is 2, so the
    // group is 1000. Numbers below 500 lie in group 0, which needs Rpx_Text here, as
    // Rpx_NumberText gives nothing for 0. A negative number, such as RpxNoNumber, means the folder
    // above the groups.
    return number < 0 ? "" : Rpx_Text(RpxName::NumberFormat, number / GroupSize * GroupSize) + "/";
}

}  // namespace

std::string RpxDir_Setting(RpxFolderKey key) { return FolderSetting(key); }

std::string RpxDir_Checked(RpxOperator& op, RpxFolderKey key) {
    const std::string folder = FolderSetting(key);
    CheckDir(op, folder, Label(key));
    return folder;
}

std::string RpxDir_Dated(const std::string& folder) {
    // The clock is read once, so month and day can't come from two sides of midnight.
    const std::tm now = Rpx_LocalTime();
    return folder + Rpx_Padded(now.tm_mon + 1, 2) + Rpx_Padded(now.tm_mday, 2) + Rpx_Padded(now.tm_year, 2) +
           "/";
}

RpxFolders::RpxFolders() : root_(FolderSetting(Name::RootKey)) {}

void RpxFolders::CheckAll(RpxOperator& op) const {
    // An empty root is caught here, too, since an empty path is no directory. Without this check
    // the names would be looked for in the current directory.
    CheckDir(op, root_, Label(Name::RootKey));
    for (const int name : {RpxName::LoadedFolder, RpxName::IncomingFolder, RpxName::OriginalsFolder,
                           RpxName::HeldFolder, RpxName::ExtraFolder})
        CheckDir(op, In(name), Rpx_Text(name));
}

// Adds no slash, as it serves files as well as folders; those that return a folder append it.
std::string RpxFolders::In(int name) const { return root_ + Rpx_Text(name); }
std::string RpxFolders::Incoming() const { return In(RpxName::IncomingFolder) + "/"; }
std::string RpxFolders::Stage2(RpxNumber number) const {
    return In(RpxName::LoadedFolder) + "/" + Group(number);
}
std::string RpxFolders::Stage3(RpxNumber number) const {
    return In(RpxName::OriginalsFolder) + "/" + Group(number);
}
std::string RpxFolders::Held() const { return In(RpxName::HeldFolder) + "/"; }
std::string RpxFolders::Extra() const { return In(RpxName::ExtraFolder) + "/"; }
std::string RpxFolders::Counter() const { return In(RpxName::CounterName); }
std::string RpxFolders::LoadMarker() const { return In(RpxName::LoadMarkerName); }
std::string RpxFolders::InMarker() const { return In(RpxName::InMarkerName); }
std::string RpxFolders::DailyMarker() const { return In(RpxName::DailyMarkerName); }

std::string RpxFolders::CustomerMap() const {
    const std::string own = In(RpxName::CustomerMapName),
                      shipped = File_ModulePath() + Rpx_Text(RpxName::CustomerMapName);
    // The own map wins if it is there. If there is neither, the answer is still the path in the
    // root, so the caller must be ready for a missing file.
    return File_Exists(own) || !File_Exists(shipped) ? own : shipped;
}

std::string RpxFolders::DailyRows(int backup) const {
    const std::tm now = Rpx_LocalTime();
    // Stage2 without a number, so the file lies beside the groups and not in one of them. Backup 0
    // takes the plain name; any other value becomes part of the name.
    return Stage2() +
           (backup ? Rpx_Text(RpxName::DailyBackupName, now.tm_mon + 1, now.tm_mday, now.tm_year, backup)
                   : Rpx_Text(RpxName::DailyName, now.tm_mon + 1, now.tm_mday, now.tm_year));
}

std::string RpxFolders::DataFile(RpxNumber number) const {
    // Without a number the name would be just a dot and the extension, the same for all
    // submissions.
    if (number <= 0) Rpx_RaiseError(RPX_DAT_WRITE);
    return Rpx_NumberedPath(Incoming(), number, Rpx_DataExtension());
}

std::string RpxFolders::LoadedFile(RpxNumber number) const {
    // Folder and name come from the same number: 1234 lies in the group of 1000.
    return Rpx_NumberedPath(Stage2(number), number, Rpx_FamilyExtension());
}

std::string RpxFolders::InfoCopy(RpxNumber number) const {
    // The copy takes its extension from the tool text of the info file's name, so it follows a
    // change there.
    return Rpx_NumberedPath(Stage3(number), number, Rpx_Extension(Rpx_Text(RpxName::InfoName)));
}

std::string RpxFolders::RemovedList(RpxNumber number) const {
    return Rpx_NumberedPath(Held(), number, Rpx_RemovedExtension());
}

std::string Rpx_NumberedPath(const std::string& folder, RpxNumber number, const std::string& extension) {
    return folder + Rpx_NumberText(number) + "." + extension;
}

bool Rpx_IsInfoFile(const std::string& path) {
    return Rpx_SameText(Rpx_FileName(path), Rpx_Text(RpxName::InfoName));
}
// Rpx_Extension gives lower case, so the tool text must be in lower case, too, or nothing matches.
bool Rpx_IsZipFile(const std::string& path) { return Rpx_Extension(path) == Rpx_Text(RpxName::ZipExtension); }
// "bin" is the answer for an unknown extension, so it can't serve as a submission's extension even
// if it were listed.
bool Rpx_IsSubmissionFile(const std::string& path) { return Rpx_WorkExtension(path) != "bin"; }

std::string Rpx_WorkExtension(const std::string& path) {
    const std::string extension = Rpx_Extension(path);
    // The list is searched in capitals. Going through capitals here gives the listed spelling in
    // lower case, even if a foreign letter shares its capital with a plain one.
    return Rpx_IsListed(RpxName::SubmissionExtensions, extension) ? Rpx_Lower(Rpx_Upper(extension)) : "bin";
}

const std::string& Rpx_FamilyExtension() { return Label(Name::FamilyExtension); }
const std::string& Rpx_DataExtension() { return Rpx_LoadString(RpxName::DataExtension); }
const std::string& Rpx_UnfinishedExtension() { return Rpx_LoadString(RpxName::UnfinishedExtension); }
const std::string& Rpx_PackedExtension() { return Rpx_LoadString(RpxName::PackedExtension); }
const std::string& Rpx_ContainerExtension() { return Label(Name::ContainerLabel); }
const std::string& Rpx_CheckLogExtension() { return Label(Name::CheckLogLabel); }
const std::string& Rpx_RemovedExtension() { return Label(Name::RemovedLabel); }

std::string RpxCd_Path(const std::string& folder, RpxCdFile file, int cd) {
    // The value of the enum is itself the number of the text, so a new kind of file needs only a
    // text and an entry there.
    return folder + Rpx_Text(static_cast<int>(file), cd);
}

std::string IndvInfo_Path(const std::string& folder, int cd) {
    // Same folder and name as the index text, with another extension, so the two stay side by side
    // if the name's text changes.
    return Rpx_WithExtension(RpxCd_Path(folder, RpxCdFile::IndexText, cd),
                             Rpx_Text(RpxName::RecordsExtension));
}

std::string RpxTreeInfo_PathOf(const std::string& folder, int cd) {
    return Rpx_WithExtension(RpxCd_Path(folder, RpxCdFile::TreeList, cd),
                             Rpx_Text(RpxName::RecordsExtension));
}

std::string RpxCd_ContainerName(int cd, int position) {
    // A bare name without a folder; the caller puts one in front.
    return Rpx_Text(RpxName::TreeName, cd, position) + "." + Rpx_ContainerExtension();
}
