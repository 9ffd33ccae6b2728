#include "storage/backup/backup_dialog.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "driver/drive.h"
#include "platform/base/files/files.h"

namespace {

TEST(BackupDialog, AsksWhereTo) {
    const std::string folder = File_TempFile("R&D papers/"), family_file = folder + "Smith.vkw";
    std::filesystem::create_directories(folder + "backups");
    Drive_Play("expect \"Smith.fbc\"\nclick OK");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), folder + "Smith.fbc");
    Drive_Finish();
    Drive_Play("click #301\nfile " + folder + "backups/Monday.txt\nanswer OK\nfile " + folder +
               "backups/Monday\nexpect \"Monday.fbc\"\nclick OK");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), folder + "backups/Monday.fbc");
    Drive_Finish();
    Drive_Play("click Cancel");
    EXPECT_EQ(Backup_AskDestination(nullptr, family_file), "");
    Drive_Finish();
    std::filesystem::remove_all(folder);
}

}  // namespace
