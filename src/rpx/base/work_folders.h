#pragma once
// Every folder and file name of the stages; docs/batch.md draws the map. Folders end in a slash. Names are
// made of our own numbers and words alone: nothing of a stranger's file name gets into one.

#include <string>

#include "rpx/base/operator.h"
#include "rpx/base/tool_texts.h"
#include "texts/batch.h"
#include "texts/labels.h"

// The stages' titles: labels that name their logs, and the kinds of volume ids.
enum RpxTitle {
    RpxTitleMulti = Name::MultiTitle,
    RpxTitleLoad = Name::LoadTitle,
    RpxTitleIn = Name::InTitle,
    RpxTitleMunge = Name::MungeTitle
};

// Keys in RPX.INI of the folders that don't lie in the root.
enum RpxFolderKey {
    RpxCdFolder = Name::CdFolderKey,  // a CD's trees in version 28, its lists and reports
    RpxWorkingFolder = Name::WorkingFolderKey,
    RpxBooksFolder = Name::BooksFolderKey,
    RpxVersion29Folder = Name::Version29FolderKey,
    RpxVersion30Folder = Name::Version30FolderKey,
    RpxBookListFolder = Name::BookListFolderKey,
};
std::string RpxDir_Setting(RpxFolderKey key);                   // empty when it isn't set
std::string RpxDir_Checked(RpxOperator& op, RpxFolderKey key);  // refuses the start when it is missing
std::string RpxDir_Dated(const std::string& folder);            // today's folder in it

// The root and what lies in it.
class RpxFolders {
  public:
    RpxFolders();
    void CheckAll(RpxOperator& op) const;  // refuses the start when one is missing

    const std::string& Root() const { return root_; }
    std::string Incoming() const;  // data files of submissions that wait for IN
    // The loaded family files, and the files as they came, in groups of 500 numbers.
    std::string Stage2(RpxNumber number = RpxNoNumber) const;
    std::string Stage3(RpxNumber number = RpxNoNumber) const;
    std::string Held() const;   // what was refused
    std::string Extra() const;  // what is too new

    std::string Counter() const;
    std::string LoadMarker() const;  // the counter as it was before the volume that is being loaded
    std::string InMarker() const;
    std::string DailyMarker() const;
    std::string CustomerMap() const;              // in the root, else beside the program
    std::string DailyRows(int backup = 0) const;  // today's

    std::string DataFile(RpxNumber number) const;  // raises DAT_WRITE without a number
    std::string LoadedFile(RpxNumber number) const;
    std::string InfoCopy(RpxNumber number) const;
    std::string RemovedList(RpxNumber number) const;  // who was lost in a repair

  private:
    std::string In(int name) const;
    std::string root_;
};

std::string Rpx_NumberedPath(const std::string& folder, RpxNumber number, const std::string& extension);
bool Rpx_IsInfoFile(const std::string& path);  // what a contributor says about himself
bool Rpx_IsZipFile(const std::string& path);
bool Rpx_IsSubmissionFile(const std::string& path);
// The extension that our copy of a stranger's file gets: one that we know, else "bin".
std::string Rpx_WorkExtension(const std::string& path);

// Extensions, without dot.
const std::string& Rpx_FamilyExtension();
const std::string& Rpx_DataExtension();
const std::string& Rpx_UnfinishedExtension();
const std::string& Rpx_PackedExtension();     // of a container that has no place on the CD yet
const std::string& Rpx_ContainerExtension();  // "CMV"; contribution packages begin with it, too
const std::string& Rpx_CheckLogExtension();
const std::string& Rpx_RemovedExtension();

// The files of one CD. Each value is the tool text of the name.
enum class RpxCdFile {
    IndexText = RpxName::IndexTextName,
    TreeList = RpxName::TreeListName,
    FileList = RpxName::FileListName,
    TreeDatabase = RpxName::TreeDatabaseName,
    DoneList = RpxName::DoneListName,
    BogonReport = RpxName::BogonReportName,
    TriggerReport = RpxName::TriggerReportName,
    ChangesReport = RpxName::ChangesReportName,
    PlaceReport = RpxName::PlaceReportName,
    MungeLog = RpxName::MungeLogName,
    RemovalList = RpxName::RemovalListName,
    IndexLog = RpxName::IndexLogName,
    NamingList = RpxName::NamingListName,  // the trees in their order, while their containers get their names
    BookList = RpxName::BookListName,
};
std::string RpxCd_Path(const std::string& folder, RpxCdFile file, int cd);
std::string IndvInfo_Path(const std::string& folder, int cd);
std::string RpxTreeInfo_PathOf(const std::string& folder, int cd);
std::string RpxCd_ContainerName(int cd, int position);
