/*
 * Backs up a family file into one file or over several disks, restores it and compares the two.
 * BackupTest fills the file with bytes that don't compress and answers the program's messages.
 * BackupDisksTest adds a pretended removable drive, whose disks are folders that are changed while
 * a message asks for the next one. Failures matter as much as success: a backup or a file already
 * in place must survive until the new one is complete. Where the tests compare the bytes of the
 * family file, it is closed first.
 */
#include "storage/backup/backup.h"

#include <functional>
#include <random>
#include <vector>

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "storage/backup/backup_volume.h"
#include "storage/family_test.h"
#include "storage/file/file_services.h"
#include "storage/objects/object_store.h"
#include "support/full_disk.h"

namespace {

constexpr std::uint64_t small_disk = 4000;
// The room that the pretended disk reports and the labels it was given. The two functions handed
// to Backup_SetDisks work on these, so they are set anew for each test with disks.
std::uint64_t disk_room = 0;
std::vector<std::string> labels;

// Holds a file with one large object, a folder for what the tests make, and the record of messages
// shown. A test steers the answers through yes_no and ok_cancel and can act while a message is up
// through on_message.
struct BackupTest : FamilyTest {
    BackupTest() {
        // Random bytes, so that compressing doesn't shrink the backup to one disk.
        std::mt19937 random(7);
        Bytes bytes(9000);
        for (auto& byte : bytes) byte = static_cast<std::uint8_t>(random());
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Stream);
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        EXPECT_EQ(file->storage->OpenStream(ObjStore_StreamName(id), stream), S_OK);
        EXPECT_EQ(stream->WriteAt(0, bytes.data(), bytes.size(), done), S_OK);
        // The stream is let go before the file is committed.
        stream.reset();
        Cache_Commit(*file);
        Message_SetWindow([this](const std::u16string& text, int style, const std::u16string&) {
            messages.push_back(text);
            // Called before the answer is returned, so a test can change the disk while the
            // program is still waiting.
            if (on_message) on_message(text);
            return (style & 7) == MessageYesNo      ? yes_no
                   : (style & 7) == MessageOkCancel ? ok_cancel
                                                    : AnswerOk;
        });
    }
    ~BackupTest() override { std::filesystem::remove_all(folder); }

    static std::string Contents(const std::string& path) { return File_ReadAll(path).value_or("missing"); }
    static void Put(const std::string& path, const std::string& bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
    }
    // Closes the file first, so that its contents are complete on disk. After that, file can no
    // longer be used by the test.
    std::string ClosedFile() {
        Db_Close(file);
        return Contents(path);
    }
    bool Restore() { return Backup_Restore(restored, backup); }

    const std::string folder = File_TempFile("backup/"), backup = folder + "Smith.fbc",
                      restored = folder + "new.vkw";
    // A member, so that the folder exists before any constructor body runs. It has to stand after
    // folder, because members are initialized in the order of their declaration.
    const bool made = std::filesystem::create_directories(folder);
    std::vector<std::u16string> messages;
    std::function<void(const std::u16string&)> on_message;
    MessageAnswer yes_no = AnswerYes, ok_cancel = AnswerOk;
};

TEST_F(BackupTest, OneFileComesBackByteForByte) {
    ASSERT_TRUE(Backup_Run(file, backup));
    ASSERT_EQ(messages, std::vector{Text_Format(String_Load(4254), {ToUtf16(backup)})});
    EXPECT_TRUE(Backup_IsBackupFile(backup));
    EXPECT_FALSE(Backup_IsBackupFile(path));
    ASSERT_TRUE(Restore());
    std::unique_ptr<FamilyFile> copy = Db_Open(restored);
    EXPECT_EQ(Db_GetFormatVersion(*copy), CurrentFormatVersion);
    Db_Close(copy);

    const std::string bytes = ClosedFile();
    // This time the file is closed and is given by its path. The name in the header differs from
    // that path, which must make no difference to the bytes that come back.
    ASSERT_TRUE(Backup_RunTo({.name = "/home/ann/Smith.vkw"}, path, backup));
    ASSERT_TRUE(Restore());
    EXPECT_TRUE(Contents(restored) == bytes);
}

TEST_F(BackupTest, WhoeverCantReadTheFileCantReadItsCopies) {
    using std::filesystem::perms;
    // Only the owner may read and write. The backup, the restored file and both kinds of copy must
    // come out with just these rights.
    std::filesystem::permissions(path, perms::owner_read | perms::owner_write);
    const std::string copy = folder + "copy.vkw", plain = folder + "plain.vkw";
    ASSERT_TRUE(Backup_Run(file, backup, true) && Restore() && Db_CopyTo(file, copy));
    Db_Close(file);
    // The other three were made from the open file; this one is copied from the closed one.
    ASSERT_TRUE(Db_CopyFile(plain, path));
    for (const std::string& made : {backup, restored, copy, plain})
        EXPECT_EQ(std::filesystem::status(made).permissions(), perms::owner_read | perms::owner_write)
            << made;
}

TEST_F(BackupTest, ADamagedBackupReplacesNothing) {
    ASSERT_TRUE(Backup_Run(file, backup, true));
    const std::string sound = Contents(backup);
    Put(restored, "precious");
    // Puts the given bytes in place of the backup and tries to restore over a file that is already
    // there. That file must stay as it was, and the last message must be a more exact one than
    // 4259.
    const auto broken = [&](const char* what, const std::string& bytes) {
        Put(backup, bytes);
        messages.clear();
        EXPECT_FALSE(Restore()) << what;
        EXPECT_EQ(Contents(restored), "precious") << what;
        EXPECT_NE(messages.back(), Text_Format(String_Load(4259), {ToUtf16(restored)}))
            << what << ": the user has read more already";
    };
    broken("cut short", sound.substr(0, sound.size() - 100));
    broken("too short for its header", sound.substr(0, 1000));
    // What a changed byte further on does depends on all that is in the file.
    const std::size_t places[] = {VolumeHeader::Flags, VolumeHeader::RunningTotal, VolumeHeader::FileSize + 1,
                                  VolumeHeader::Crc, VolumeHeader::Size + 1};
    for (const std::size_t at : places) {
        std::string bytes = sound;
        // Flips a single bit, so 1 would become 5. The places are fields of the header and one
        // byte shortly after it; at() throws if the backup is too short for one of them.
        bytes.at(at) ^= 4;
        broken(std::to_string(at).c_str(), bytes);
    }
}

// A removable drive into which the test puts one disk after the other.
struct BackupDisksTest : BackupTest {
    BackupDisksTest() {
        std::filesystem::create_directories(drive);
        std::filesystem::create_directories(folder + "proc/self");
        std::filesystem::create_directories(folder + "sys/dev/block/8:17");
        Put(folder + "sys/dev/block/8:17/removable", "1\n");
        MountAt(drive);
        // From here on the mounts and devices are looked up in the test's own folder, where the
        // files written above describe the drive as removable.
        Drive_SetSystemFolder(folder);
        disk_room = small_disk;
        labels.clear();
        Backup_SetDisks({[](const std::string&) { return disk_room; },
                         [](char, std::string_view label) { labels.emplace_back(label); }});
        // Acts as the user who is asked for a disk: the text is compared with both requests for
        // the numbers 1 to 20, and the disk that matches is put in.
        on_message = [this](const std::u16string& text) {
            for (int number = 1; number <= 20; ++number)
                if (text == Text_Format(String_Load(4251), {static_cast<long long>(number)}) ||
                    text == Text_Format(String_Load(4257), {static_cast<long long>(number)}))
                    Insert(number);
        };
    }
    // Both settings outlast the test object, so they are put back for the tests that follow.
    ~BackupDisksTest() override {
        Drive_SetSystemFolder("/");
        Backup_SetDisks();
    }
    void MountAt(const std::string& place) const {
        // Two lines in the form of Linux's mountinfo: the root on device 8:1 and the drive on
        // 8:17, the number under which the constructor put its removable mark. Mount points are
        // listed without a slash at the end, so it is cut off.
        Put(folder + "proc/self/mountinfo", "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n40 21 8:17 / " +
                                                place.substr(0, place.size() - 1) +
                                                " rw - vfat /dev/sdb1 rw\n");
    }
    std::string Disk(int number) const { return folder + "disk" + std::to_string(number); }
    // Changing a disk means renaming folders: the one in the drive goes back to its own name, then
    // the wanted one takes its place. A number that wasn't used before starts as an empty disk.
    // last keeps the highest number, which tells how many disks were needed.
    void Insert(int number) {
        if (inserted) std::filesystem::rename(drive, Disk(inserted));
        std::filesystem::create_directories(Disk(number));
        std::filesystem::rename(Disk(number), drive);
        inserted = number;
        last = std::max(last, number);
    }

    const std::string drive = folder + "stick/", on_disk = drive + "Smith.fbc";
    int inserted = 0, last = 0;
};

TEST_F(BackupDisksTest, GoesOnFromDiskToDisk) {
    Insert(1);
    Put(drive + ".Trash-1000", "what desktops leave on every disk");
    ASSERT_TRUE(Backup_Run(file, on_disk, true));
    // The object alone has 9000 bytes that don't shrink and a disk takes 4000, so two can't be
    // enough.
    ASSERT_GE(last, 3);
    const std::string bytes = ClosedFile();
    for (int number = 1; number <= last; ++number) {
        // The disk that was put in last is still in the drive; the others lie in their own
        // folders.
        const std::string volume = Contents((number == inserted ? drive : Disk(number) + "/") + "Smith.fbc");
        EXPECT_LE(volume.size(), disk_room);
        const DateValue date = DateNew(Load32(reinterpret_cast<const std::uint8_t*>(&volume[1142])));
        // Year, month and day with two digits each, then the disk: number 2 of 5 March 2009 is
        // "F0903050002". That makes eleven characters, as many as a label on a FAT disk can have.
        char label[48];
        std::snprintf(label, sizeof label, "F%02d%02d%02d%04d", DateGetYear(date) % 100, DateGetMonth(date),
                      DateGetDay(date), number);
        EXPECT_EQ(labels.at(static_cast<std::size_t>(number - 1)), label);
        EXPECT_EQ(volume[1172], number == last ? last : 0) << "only the last one knows how many there are";
    }
    Insert(2);  // the wrong one to begin with
    ASSERT_TRUE(Backup_Restore(restored, on_disk));
    std::unique_ptr<FamilyFile> copy = Db_Open(restored);
    Db_Close(copy);

    Insert(2);
    std::string volume = Contents(on_disk);
    // Changes the last byte of the second disk. The first one is still good, so the restoring gets
    // under way before it fails, and must leave no half-finished file behind.
    volume.back() ^= 1;
    Put(on_disk, volume);
    Insert(1);
    File_Delete(restored);
    EXPECT_FALSE(Backup_Restore(restored, on_disk));
    EXPECT_FALSE(File_Exists(restored));
}

TEST_F(BackupDisksTest, TheLastBackupStaysUntilTheNewOneIsComplete) {
    Insert(1);
    // The disk reports plenty of room, so the attempt isn't refused beforehand; it fails in the
    // middle of writing, when the limit set by FullDisk is reached.
    disk_room = 1 << 30;
    std::filesystem::create_directory(drive + "family");
    const std::string in_folder = drive + "family/Smith.fbc";
    Put(in_folder, "the last good one");
    // Answers the question that comes with the failure, so that the program gives up instead of
    // trying again.
    ok_cancel = AnswerCancel;

    Db_Close(file);
    {
        const FullDisk full(small_disk);
        EXPECT_FALSE(Backup_RunTo({}, path, in_folder));
    }
    EXPECT_EQ(Contents(in_folder), "the last good one") << "a backup that fails";

    EXPECT_TRUE(Backup_RunTo({}, path, in_folder));
    EXPECT_TRUE(Backup_IsBackupFile(in_folder));
    EXPECT_TRUE(labels.empty()) << "a disk with other folders keeps its name";
}

// As desktops do it that name the folder after the disk. The user chose his through a link.
TEST_F(BackupDisksTest, EachDiskMayAppearInAnotherFolder) {
    const std::string link = folder + "backups", chosen = link + "/Smith.fbc";
    const auto folder_of = [&](int number) {
        return Disk(number) + (number <= 2 ? "/family/" : "/");  // the others have no such folder
    };
    // No folder is renamed here: each disk has its own, and only the list of mounts says which one
    // is in the drive.
    const auto insert = [&](int number) {
        std::filesystem::create_directories(folder_of(number));
        MountAt(Disk(number) + "/");
        last = std::max(last, number);
    };
    on_message = [&](const std::u16string& text) {
        for (int number = 1; number <= 20; ++number)
            if (text == Text_Format(String_Load(4251), {static_cast<long long>(number)}) ||
                text == Text_Format(String_Load(4257), {static_cast<long long>(number)}))
                insert(number);
    };
    insert(1);
    // The link points into the first disk and stays that way, so from the second disk on the
    // program has to find the right folder by itself.
    std::filesystem::create_directory_symlink(folder_of(1), link);
    ASSERT_TRUE(Backup_Run(file, chosen, true));
    ASSERT_GE(last, 3);
    for (int number = 1; number <= last; ++number)
        EXPECT_TRUE(Backup_IsBackupFile(folder_of(number) + "Smith.fbc")) << number;
    // Disks 1 and 2 have the folder "family" and the others are empty, so with three disks just
    // one label is written.
    EXPECT_EQ(labels.size(), static_cast<std::size_t>(last - 2)) << "a disk with folders keeps its name";
    insert(1);
    ASSERT_TRUE(Backup_Restore(restored, chosen));
    std::unique_ptr<FamilyFile> copy = Db_Open(restored);
    Db_Close(copy);
}

TEST_F(BackupDisksTest, ADiskThatIsFullOrHoldsOtherThingsIsLeftAlone) {
    Insert(1);
    ok_cancel = AnswerCancel;
    for (const bool full : {true, false}) {
        // First there are only 1000 bytes, too few even for the header; then there is plenty of
        // room, but a photo lies on the disk. In both rounds the program must object to disk 1 and
        // write nothing.
        disk_room = full ? 1000 : 1 << 30;
        if (!full) Put(drive + "photo.jpg", "mine");
        messages.clear();
        EXPECT_FALSE(Backup_Run(file, on_disk, true));
        EXPECT_EQ(messages.front(), Text_Format(String_Load(4252), {1LL}));
        EXPECT_FALSE(File_Exists(on_disk));
    }
    EXPECT_EQ(Contents(drive + "photo.jpg"), "mine");
    ASSERT_TRUE(file) << "the family file is open again";
    // A change that is committed shows that the file isn't just there but can be worked with
    // again.
    Cache_MarkChanged(*file);
    Cache_Commit(*file);
}

}  // namespace
