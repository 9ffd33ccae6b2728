/*
 * Plays a user's steps in the dialog that asks where a backup goes, and checks the path it
 * returns. The steps are queued with Drive_Play before Backup_AskDestination opens the dialog, and
 * Drive_Finish ends them afterwards. One test works with folders and typed names; the other builds
 * a small system folder that makes disks seem plugged in.
 */
#include "storage/backup/backup_dialog.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "platform/base/files/files.h"

namespace {

TEST(BackupDialog, AsksWhereTo) {
    // The folder's name has an ampersand and a space, which must survive being shown and returned.
    const std::string folder = File_TempFile("R&D papers/"), family_file = folder + "Smith.vkw";
    std::filesystem::create_directories(folder + "backups");
    Drive_Play("expect \"Smith.fbc\"\nclick OK");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), folder + "Smith.fbc");
    Drive_Finish();
    // A name ending in .txt is answered with a message and the file question returns; a name
    // without an ending gets .fbc.
    Drive_Play("click #301\nfile " + folder + "backups/Monday.txt\nanswer OK\nfile " + folder +
               "backups/Monday\nexpect \"Monday.fbc\"\nclick OK");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), folder + "backups/Monday.fbc");
    Drive_Finish();
    Drive_Play("click Cancel");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), "");
    Drive_Finish();
    std::filesystem::remove_all(folder);
}

TEST(BackupDialog, OffersTheDisksThatAreIn) {
    const std::string folder = File_TempFile("machine/"), family_file = folder + "Smith.vkw";
    std::filesystem::create_directories(folder + "proc/self");
    std::filesystem::create_directories(folder + "sys/dev/block/8:17");
    std::ofstream(folder + "sys/dev/block/8:17/removable") << "1\n";
    // Writes the mount table anew. The fixed disk and the read-only CD are listed each time and
    // must never be offered.
    const auto mount = [&](std::initializer_list<const char*> places) {
        std::ofstream mounts(folder + "proc/self/mountinfo");
        mounts << "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n40 21 11:0 / /media/cd ro - iso9660 /dev/sr0 ro\n";
        for (const char* place : places) mounts << "41 21 8:17 / " << place << " rw - vfat /dev/sdb1 rw\n";
    };
    const auto choose = [&](const char* steps) {
        Drive_SetSystemFolder(folder);
        Drive_Play(steps);
        const std::string chosen = Backup_AskDestination(nullptr, family_file);
        Drive_Finish();
        return chosen;
    };
    mount({});
    EXPECT_EQ(choose("grey #201\ngrey #202\nclick OK"), folder + "Smith.fbc");
    mount({"/media/blue"});
    EXPECT_EQ(choose("expect \"/media/blue/\"\ngrey #202\nclick #201\nclick OK"), "/media/blue/Smith.fbc");
    mount({"/media/blue", "/media/red", "/media/white"});
    EXPECT_EQ(choose("click #202\nclick OK"), "/media/red/Smith.fbc");
    // The real system folder is restored before the made-up one is deleted.
    Drive_SetSystemFolder("/");
    std::filesystem::remove_all(folder);
}

}  // namespace
