/*
 * Presents folders and drives as volumes that are inserted, labelled, tested and released one
 * after the other. For a folder the name itself is the label, so labelling means renaming. A drive
 * keeps its label in a file in the root, with the volume's own label to fall back on. The drive
 * code asks Drive() and Root() anew at each step, since the disk may have been changed or taken
 * out in between.
 */
#include "rpx/intake/feeder.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/submission/volume_id.h"
#include "storage/backup/backup_volume.h"
#include "texts/batch.h"

namespace {

constexpr const char* LabelFile = ".vinekeep-volume";
constexpr std::size_t NameLength = 8;

// Never through a link, and never over a file of the contributor's.
RpxDescriptor CreateNew(const std::string& path) {
    return RpxDescriptor(open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
}

// The set of taken names belongs to the caller and must outlive the feeder.
class FolderFeeder : public RpxFeeder {
  public:
    FolderFeeder(const std::string& folder, std::set<std::string>& taken)
        : folder_(Rpx_WithSlash(folder)), taken_(taken) {}

    // The letter is compared with the extension in capitals, so it must be a capital itself. A
    // name goes into the set only after its letter has matched, which leaves other folders free
    // for a later call with another letter.
    int InsertNext(char letter) override {
        for (const std::string& name : Rpx_ListFolders(folder_))
            if (Rpx_Upper(Rpx_Extension(name)).starts_with(letter) && taken_.insert(name).second) {
                name_ = name;
                return RPX_NONE;
            }
        return RPX_STACK_EMPTY;
    }

    std::string Root() const override { return folder_ + name_ + "/"; }
    std::string Name() const override { return name_; }

    std::optional<std::string> GetLabel() const override {
        if (!Rpx_IsDirectory(Root())) return {};
        const std::size_t dot = name_.find('.');
        std::string label = name_.substr(0, dot);
        // Pads or cuts the name to eight, so that the extension always starts at the same place:
        // "103.L4$" becomes "103", five blanks and "L4$". Rpx_LabelAsName goes the other way.
        label.resize(NameLength, ' ');
        return (dot == name_.npos ? label : label + name_.substr(dot + 1)).substr(0, RpxLabelLength);
    }

    int SetLabel(const std::string& label) override {
        if (label.empty()) return RPX_DISK_CANT_VOLUME;
        const std::string name = Rpx_LabelAsName(label);
        // A folder that can't be renamed is its own trouble, not that of the whole run.
        if (Rpx_Try(RPX_FILE_RENAME, name, [&] { Rpx_MoveFile(folder_ + name, folder_ + name_); }))
            return RPX_DISK_CANT_VOLUME;
        // Changed only after the folder has been renamed, so Root() goes on naming a folder that
        // exists when the renaming fails.
        name_ = name;
        return RPX_NONE;
    }

  private:
    const std::string folder_;
    std::set<std::string>& taken_;
    std::string name_;
};

class HandFeeder : public RpxDriveFeeder {
  public:
    // Looks for the drive whose folder is the mount point. If several match, the last letter
    // counts.
    HandFeeder(RpxOperator& op, const std::string& mount_point, bool prompts) : op_(op), prompts_(prompts) {
        for (int i = 0; i < Drive_NumInSystem(); ++i)
            if (const char letter = static_cast<char>('A' + i);
                Drive_GetType(letter) != DriveNone && File_Same(Drive_Folder(letter), mount_point))
                drive_ = letter;
        if (!drive_) Rpx_RaiseError(RPX_STACK_SUB_ILLEGAL, mount_point);
    }

    int InsertNext(char) override {
        if (prompts_ && Say(RpxName::NextDisk, MessageOkCancel) != AnswerOk) return RPX_STACK_EMPTY;
        // An empty root means that there is no disk. The operator is told, and the answer is the
        // same as when he cancels: no more volumes.
        if (!Root().empty()) return RPX_NONE;
        Say(RpxName::NoDisk, MessageStop);
        return RPX_STACK_EMPTY;
    }

    int Release(bool accepted) override {
        // Written out before the message, because the operator may take the disk out as soon as he
        // reads it.
        Flush();
        if (!accepted) Say(RpxName::DiskRejected, MessageWarning);
        return RPX_NONE;
    }

    void Beep() override { op_.Beep(); }

  private:
    char Drive() const override { return Drive_PresentOrNewest(drive_); }
    int Say(int text, int style) { return op_.Ask(Rpx_Text(text), style, Rpx_Text(RpxName::LoaderTitle)); }

    RpxOperator& op_;
    const bool prompts_;
    char drive_ = 0;
};

}  // namespace

std::string RpxDriveFeeder::Root() const {
    const char drive = Drive();
    return drive && Drive_GetType(drive) != DriveNone ? Drive_Folder(drive) : "";
}

std::string RpxDriveFeeder::Name() const { return Rpx_LabelAsName(GetLabel().value_or("")); }

std::optional<std::string> RpxDriveFeeder::GetLabel() const {
    const std::string root = Root();
    if (root.empty() || access(root.c_str(), R_OK | X_OK) != 0) return {};
    const std::string label =
        Rpx_ReadStart(root + LabelFile, RpxLabelLength).value_or(Drive_GetLabel(Drive()));
    return Rpx_OneLine(Rpx_Cut(Rpx_Decode(label), RpxLabelLength));
}

int RpxDriveFeeder::SetLabel(const std::string& label) {
    constexpr int tries = 3;
    const std::string root = Root(), path = root + LabelFile;
    // Each try starts by removing the file, so one that was only half written by the last try
    // doesn't stand in the way of CreateNew.
    for (int i = 0; i < tries && !root.empty(); ++i) {
        unlink(path.c_str());
        // With our file gone, GetLabel answers the volume's own label. If that is already right,
        // no file is needed.
        if (GetLabel() == label) return RPX_NONE;  // the volume's own
        if (const RpxDescriptor file = CreateNew(path); file && file.Write(label) && fsync(file.get()) == 0)
            return RPX_NONE;
    }
    return RPX_DISK_CANT_VOLUME;
}

// Tests by creating a small file and removing it again. A name that is in use is passed over for
// the next number, and if all 39 are in use the disk counts as writable.
int RpxDriveFeeder::CheckWritable() const {
    constexpr int names = 39;
    if (!GetLabel()) return RPX_DISK_BAD;
    const std::string& word = Label(RpxTitleLoad);
    for (int n = 1; n <= names; ++n) {
        const std::string path = Root() + word + std::to_string(n);
        const RpxDescriptor file = CreateNew(path);
        if (!file && errno == EEXIST) continue;
        // A full disk is what every disk of a backup but the last one is.
        if (!file && errno == ENOSPC) return RPX_NONE;
        // A refusal for lack of rights or on a read-only volume is told apart from a disk with
        // other troubles.
        if (!file) return errno == EACCES || errno == EROFS ? RPX_DISK_WRITE_PROTECTED : RPX_DISK_BAD;
        // errno is looked at here, before unlink can change it.
        const bool written = file.Write(word) || errno == ENOSPC;
        unlink(path.c_str());
        return written ? RPX_NONE : RPX_DISK_BAD;
    }
    return RPX_NONE;
}

void RpxDriveFeeder::Flush() const {
    // Writes out the whole file system, not just our file. Without a disk the path is empty, the
    // open fails and nothing is done.
    if (const RpxDescriptor root{open(Root().c_str(), O_RDONLY | O_CLOEXEC)}) syncfs(root.get());
}

std::unique_ptr<RpxFeeder> RpxFeeder_Folders(const std::string& folder, std::set<std::string>& taken) {
    if (!Rpx_IsDirectory(folder)) Rpx_RaiseError(RPX_STACK_SUB_ILLEGAL, folder);
    return std::make_unique<FolderFeeder>(folder, taken);
}

std::unique_ptr<RpxFeeder> RpxFeeder_ByHand(RpxOperator& op, const std::string& mount_point, bool prompts) {
    return std::make_unique<HandFeeder>(op, mount_point, prompts);
}

std::string Rpx_LabelAsName(const std::string& label) {
    // "00000103L4$" becomes "00000103.L4$". The rest starts right behind what was cut off, so a
    // label of up to eight characters gets no dot.
    const std::string first = Rpx_Cut(label, NameLength), rest = Rpx_Trim(label.substr(first.size()));
    return Rpx_Trim(first) + (rest.empty() ? "" : "." + rest);
}
